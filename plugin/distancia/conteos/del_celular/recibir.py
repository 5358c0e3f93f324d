"""Lo que se contó en un celular, anotado en su auditoría.

Primero queda aquí, con su identidad, y hasta entonces se le dice a la nube que lo borre: si algo lo corta, la siguiente vez se ve
que ya está y sólo se borra. Lo que ya no tiene dónde ir queda aparte, entero, en la misma auditoría.
"""

from base64 import b64decode
from collections import Counter
from collections.abc import Iterator
from contextlib import suppress
from datetime import datetime
from pathlib import Path
from time import time
from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella
from cimientos.nube.cual import de_esta_compu
from cimientos.nube.pedir import NoContesta, exigir_acceso
from distancia.conteos import anotar, fotos
from distancia.conteos.cifras import cifra, con_comas, en_pesos
from distancia.conteos.del_celular import buzon
from expediente import Falla
from expediente.archivos import escribir
from expediente.candado import Ocupado
from expediente.derechos import puede
from expediente.tiempos import ahora, en_texto
from expediente.tomas import TOMAS, la

NO_LE_TOCA = "Lo mandó alguien que no cuenta en esta auditoría"
SE_DANO = "Llegó dañado y no se pudo abrir"
DE_OTRA_COMPU = "Su lista estaba en otra compu"
# Lo que espera en la nube a que la compu que tiene su lista regrese de su respaldo, en segundos.
POR_REGRESAR = 14 * 24 * 3600


def _cuando(dicho: Any, llego: str) -> str:
    """La hora del celular, en la forma de siempre. Su reloj puede ir adelante: nunca después de que llegó."""
    try:
        suya = en_texto(datetime.fromisoformat(str(dicho).replace("Z", "+00:00")).timestamp())
    except (ValueError, OverflowError):
        return llego
    return min(suya, llego)


def _con_su_foto(trabajo: Path, id: str, dicho: dict[str, Any]) -> dict[str, Any]:
    """La foto, en su archivo. Siempre queda en el mismo: otra vez no la repite."""
    foto = dicho.get("foto")
    if not isinstance(foto, str) or not foto:
        return {**dicho, "foto": ""}
    try:
        contenido = b64decode(foto, validate=True)
    except ValueError:
        contenido = foto.encode(errors="surrogatepass")
    return {**dicho, "foto": fotos.guardar(trabajo, contenido, f"celular {id[:8]}")}


def _sin_abrir(trabajo: Path, id: str, pieza: Any) -> dict[str, str]:
    """La que no se pudo abrir, como llegó y en su archivo: puede ser grande."""
    lugar = Path("_control", "conteos_aparte", f"{id}.pieza")
    escribir(trabajo / lugar, str(pieza).encode())
    return {"archivo": lugar.as_posix()}


def _poner(trabajo: Path, dato: dict[str, Any], dicho: dict[str, Any], conto: dict[str, str], iba_a_otra: bool) -> None:
    """Falla, con la frase que dice por qué, si ya no tiene dónde ir."""
    toma = str(dicho.get("toma"))
    if iba_a_otra and all(una["id"] != toma for una in (*dato["tomas"], *dato["quitadas"])):
        raise Falla(DE_OTRA_COMPU)
    anotar.exigir_abierta(trabajo, dato, toma)
    if isinstance(dicho.get("cosa"), dict):
        anotar.cosa(trabajo, dato, toma, {**dicho["cosa"], "foto": dicho["foto"]}, conto)
    elif isinstance(dicho.get("caja"), dict):
        anotar.caja(dato, toma, {**dicho["caja"], "foto": dicho["foto"]}, conto)
    else:
        anotar.renglon(dato, toma, dicho.get("renglon"), dicho, conto)


def _cuenta(uno: dict[str, Any]) -> dict[str, Any]:
    return uno["de"] if isinstance(uno.get("de"), dict) else {}


def _quien(uno: dict[str, Any]) -> str:
    return str(_cuenta(uno).get("nombre") or "Alguien del despacho")


def _iba_a_otra(acceso: Acceso, uno: dict[str, Any]) -> bool:
    return uno.get("compu") not in [huella(acceso.llave, "compu", una or "") for una in (acceso.compu, *acceso.antes)]


def _la_puede_tener_otra(acceso: Acceso, trabajo: Path, uno: dict[str, Any]) -> bool:
    """Aquí quedó aparte, pero su lista está en otra compu, o en la que apenas regrese de su respaldo: la nube no lo borra todavía."""
    if (
        not _iba_a_otra(acceso, uno)
        or TOMAS.leer(trabajo)["aparte"].get(str(uno["id"]), {}).get("por_que") != DE_OTRA_COMPU
    ):
        return False
    return _cuando(uno.get("llego"), ahora()) > en_texto(time() - POR_REGRESAR)


def _uno(acceso: Acceso, trabajo: Path, uno: dict[str, Any]) -> tuple[str | None, str | None]:
    """De qué año es la lista donde se anotó ahora, y por qué quedó aparte."""
    id, cuenta = str(uno["id"]), _cuenta(uno)
    pieza = buzon.traer(acceso, id)
    dicho = buzon.abrir(acceso, uno, pieza)
    llego = _cuando(uno.get("llego"), ahora())
    conto = {"quien": _quien(uno), "desde": "celular", "cuando": llego}
    if dicho is not None:
        dicho = _con_su_foto(trabajo, id, dicho)
        conto["cuando"] = _cuando(dicho.get("cuando"), llego)
    queda = _sin_abrir(trabajo, id, pieza) if dicho is None else dicho
    with anotar.cambiar(trabajo) as dato:
        if id in dato["recibidos"]:
            return None, None
        dato["recibidos"][id] = ahora()
        try:
            if dicho is None:
                raise Falla(SE_DANO)
            if not puede("contar_desde_el_celular", cuenta, cuenta.get("porque") or ()):
                raise Falla(NO_LE_TOCA)
            _poner(trabajo, dato, dicho, conto, _iba_a_otra(acceso, uno))
        except Falla as falla:
            if isinstance(falla, Ocupado) or isinstance(falla.__cause__, OSError):
                raise
            dato["aparte"][id] = {**conto, "por_que": str(falla), "dicho": queda}
            return None, str(falla)
        return str((la(dato, str((dicho or {}).get("toma"))) or {}).get("ejercicio") or ""), None


def _lo_de_la_caja(caja: dict[str, Any]) -> str:
    """Pieza por pieza, como se escribe en un arqueo; vacío si no se entiende."""
    with suppress(AttributeError, LookupError, TypeError, ValueError):
        de_mas_a_menos = sorted(caja["denominaciones"].items(), key=lambda una: -float(una[0]))
        tenia = [f"{int(piezas):,} de {en_pesos(valor)}" for valor, piezas in de_mas_a_menos if int(piezas)]
        for cual in ("vale", "comprobante"):
            tenia += [f"{cual} “{uno['concepto']}” de {en_pesos(uno['importe'])}" for uno in caja.get(f"{cual}s") or []]
        return f"una caja con {', '.join(tenia)}" if tenia else "una caja vacía"
    return ""


def _lo_que_conto(trabajo: Path, id: str) -> dict[str, str]:
    """De lo que quedó aparte: quién y qué, para escribirlo donde vaya. Quien contó ya no está en el almacén."""
    dato = TOMAS.leer(trabajo)
    suyo = dato["aparte"][id]
    dicho = suyo["dicho"]
    if isinstance(dicho.get("caja"), dict):
        return {"quien": suyo["quien"], "que": _lo_de_la_caja(dicho["caja"])}
    cosa = dicho.get("cosa")
    if not isinstance(cosa, dict):
        listas = (una for una in (*dato["tomas"], *dato["quitadas"]) if una["id"] == dicho.get("toma"))
        cosa = next(
            (uno for una in listas for uno in una["renglones"] if str(uno["n"]) == str(dicho.get("renglon"))), {}
        )
        cosa = {**cosa, "contado": dicho.get("contado")}
    que, contado = cosa.get("descripcion") or cosa.get("codigo"), cosa.get("contado")
    cuanto = con_comas(str(contado)) if cifra(contado) is not None else contado
    return {"quien": suyo["quien"], **({"que": f"{que}: {cuanto}"} if que and cuanto else {})}


def _donde_va(acceso: Acceso, uno: dict[str, Any], de_esa: list[Path]) -> Path:
    """Cada año de una empresa puede tener su carpeta: de cuál es lo dice la lista en que se contó."""
    if len(de_esa) == 1:
        return de_esa[0]
    suyas = {trabajo: TOMAS.leer(trabajo) for trabajo in de_esa}
    if ya := next((trabajo for trabajo, dato in suyas.items() if uno["id"] in dato["recibidos"]), None):
        return ya
    dicho = buzon.abrir(acceso, uno, buzon.traer(acceso, str(uno["id"]))) or {}
    return next((trabajo for trabajo, dato in suyas.items() if la(dato, str(dicho.get("toma")))), de_esa[-1])


def _de_cada_una(acceso: Acceso, trabajos: list[Path]) -> Iterator[tuple[Path, list[dict[str, Any]]]]:
    esperan = sorted(buzon.por_recibir(acceso), key=lambda uno: str(uno.get("llego")))
    suyas = list(de_esta_compu(acceso, trabajos)) if esperan else []
    van: dict[Path, list[dict[str, Any]]] = {}
    for uno in esperan:
        # De una que no contesta, lo suyo espera a la siguiente vez.
        with suppress(Falla, OSError):
            if de_esa := [trabajo for empresa, trabajo in suyas if empresa == uno.get("empresa")]:
                van.setdefault(_donde_va(acceso, uno, de_esa), []).append(uno)
    yield from van.items()


def _recibir_en(acceso: Acceso, trabajo: Path, esperan: list[dict[str, Any]]) -> dict[str, Any]:
    por_ano, quienes, no, ya_estan = Counter[str](), [], [], []
    try:
        for uno in esperan:
            id = str(uno["id"])
            try:
                if id not in TOMAS.leer(trabajo)["recibidos"]:
                    ejercicio, por_que = _uno(acceso, trabajo, uno)
                    if ejercicio is not None:
                        por_ano[ejercicio] += 1
                        quienes.append(_quien(uno))
                    if por_que is not None:
                        no.append({"id": id, "por_que": por_que, "aparte": True, **_lo_que_conto(trabajo, id)})
                if not _la_puede_tener_otra(acceso, trabajo, uno):
                    ya_estan.append(id)
            except NoContesta:
                break
            except (Falla, OSError) as falla:
                # Algo no contesta: éste espera a la siguiente vez.
                no.append(
                    {
                        "id": id,
                        "por_que": str(falla) if isinstance(falla, Falla) else "No se pudo guardar en su carpeta",
                    }
                )
    finally:
        # Si la nube no se entera, la siguiente vez se borran.
        if ya_estan:
            with suppress(Falla):
                buzon.llegaron(acceso, ya_estan)
    return {"recibidos": sum(por_ano.values()), "por_ano": por_ano, "quienes": list(dict.fromkeys(quienes)), "no": no}


def recibir(trabajos: list[Path]) -> dict[str, Any]:
    acceso = exigir_acceso()
    cada_una = {
        str(trabajo): _recibir_en(acceso, trabajo, esperan) for trabajo, esperan in _de_cada_una(acceso, trabajos)
    }
    return {
        "recibidos": sum(suya["recibidos"] for suya in cada_una.values()),
        "no": [uno for suya in cada_una.values() for uno in suya["no"]],
        "trabajos": [trabajo for trabajo, suya in cada_una.items() if suya["recibidos"]],
        "por_trabajo": {trabajo: suya for trabajo, suya in cada_una.items() if suya["recibidos"] or suya["no"]},
    }
