"""Los papeles que se piden desde una copia: los manda la compu que los tiene, cifrados, y quedan aquí sólo para verse."""

import json
import re
from base64 import b64decode, b64encode
from hashlib import sha256
from pathlib import Path
from secrets import token_hex
from typing import Any

from cimientos.nube import piezas
from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella
from cimientos.nube.cual import Cual, de_esta_compu, la_que_lleva
from cimientos.nube.pedir import Negado, NoContesta, exigir_acceso, pedir
from distancia.copias.epoca import exigir, sabida
from distancia.copias.lugar import PAPELES, Lugar, abierto, carpeta_de_copias
from distancia.copias.paquete import Copia, partir
from expediente import Falla, alta
from expediente.archivos import leer

Dicho = dict[str, Any]
ENTREGAS = "calculado/entregas.json"
NO_LLEGO_BIEN = "No llegó bien: pídelo otra vez."
YA_NO_ESTA = "Ese papel ya no está: su compu lo volvió a hacer o lo quitó."
YA_NO_MANDA = "Esa auditoría ya no se ve desde otras compus."
NO_SE_LEYO = "La compu que lo tiene no lo pudo leer: pídelo otra vez en un momento."


# ---- En la compu que lo mira ----


def _de_que_ano(empresa: str, compu: str, papel: str) -> Dicho:
    """De la misma auditoría hay una copia de cada año, y cada una pide los suyos. El que está en dos es del último."""
    lugar = Lugar(carpeta_de_copias())
    suyas = [una for una in lugar.todas() if (una.empresa, una.compu) == (empresa, compu)]
    anos = [una.ejercicio for una in suyas if any(e.get("id") == papel for e in lugar.leer(una, ENTREGAS) or [])]
    return {"ejercicio": max(anos)} if anos else {}


def pedir_papel(empresa: str, compu: str, papel: str) -> Dicho:
    id = token_hex(16)
    cual = {"empresa": empresa, "compu": compu, "papel": papel, **_de_que_ano(empresa, compu, papel)}
    dicho = pedir(exigir_acceso(), "/v1/papeles", {"id": id, **cual})
    return {"id": id, "estado": "pedido", "en_linea": dicho.get("en_linea") is True}


def _abrir(acceso: Acceso, id: str, va: Dicho, tipo: str, pieza: Any, **mas: int) -> bytes:
    espera = _encabezado(tipo, int(va["epoca"]), id, va["compu"], **mas)
    return piezas.descifrar_pieza(piezas.base_pieza(acceso.llave, espera["e"]), b64decode(pieza), espera).contenido


def _encabezado(tipo: str, epoca: int, id: str, compu: str, **mas: int) -> piezas.Encabezado:
    return {"t": tipo, "e": epoca, "d": id, "c": compu, **mas}


def _nombre(archivo: str) -> str:
    """Uno que no lleve a otra carpeta, y que diga que es una copia."""
    suyo = Path(re.sub(r'[/\\:*?"<>|\x00-\x1f]+', " ", archivo).strip(" .") or "Papel")
    extension = suyo.suffix if re.fullmatch(r"\.\w{1,5}", suyo.suffix) else ""
    corto = suyo.name.removesuffix(extension).removesuffix(" (AGENTE)")[:100].strip()
    return f"{corto} (copia para revisar){extension}"


def _guardar(lugar: Lugar, archivo: str, dicho: bytes, de: Dicho) -> Path:
    casa = lugar.casa / PAPELES
    casa.mkdir(mode=0o700, exist_ok=True)
    nombre, vez = Path(_nombre(archivo)), 1
    ruta = casa / nombre
    while ruta.exists():
        vez += 1
        ruta = casa / f"{nombre.stem} {vez}{nombre.suffix}"
    provisional = lugar.aparte("nueva") / "papel"
    provisional.parent.mkdir(parents=True, exist_ok=True)
    provisional.write_bytes(dicho)
    # Lo que alguien le cambie no regresa a la auditoría.
    provisional.chmod(0o444)
    # Antes de que se vea: aunque algo lo corte, se sabe de qué copia es y se borra con ella.
    lugar.sabido["papeles"][ruta.name] = de
    lugar.guardar()
    provisional.rename(ruta)
    return ruta


def _traer(acceso: Acceso, id: str, va: Dicho) -> Dicho:
    contesta = json.loads(_abrir(acceso, id, va, "resultado", va["pieza"]))
    if contesta.get("estado") != "listo":
        return {"estado": "no_esta", "razon": str(contesta["razon"])}
    partes = []
    for numero in range(int(contesta["partes"])):
        suya = pedir(acceso, "/v1/papeles/como-va", {"id": id, "pieza": numero})
        partes.append(_abrir(acceso, id, va, "papel", suya["pieza"], n=numero))
    dicho = b"".join(partes)
    if sha256(dicho).hexdigest() != contesta["sha256"]:
        raise piezas.PiezaMala(NO_LLEGO_BIEN)
    cual = {campo: va[campo] for campo in Copia._fields if campo in va}
    de = {**cual, "pedido": id, "huella": contesta["huella"]}
    with abierto() as lugar:
        return {"estado": "listo", "ruta": str(_guardar(lugar, contesta["archivo"], dicho, de)), "huella": de["huella"]}


def _el_que_llego(id: str) -> Dicho | None:
    """La aplicación se cerró antes de anotarlo."""
    with abierto() as lugar:
        for nombre, de in lugar.sabido["papeles"].items():
            ruta = lugar.casa / PAPELES / nombre
            if de["pedido"] == id and ruta.exists():
                return {"estado": "listo", "ruta": str(ruta), "huella": de["huella"]}
    return None


def como_va(id: str) -> Dicho:
    if llego := _el_que_llego(id):
        return llego
    acceso = exigir_acceso()
    try:
        va = pedir(acceso, "/v1/papeles/como-va", {"id": id})
        if va.get("estado") != "contestado":
            return {"estado": "pedido", "en_linea": va.get("en_linea") is True}
        return _traer(acceso, id, va)
    except Negado as falla:
        return {"estado": "no_esta", "razon": str(falla)}
    except (ValueError, LookupError, TypeError):
        return {"estado": "no_esta", "razon": NO_LLEGO_BIEN}


# ---- En la compu que lo tiene ----


def _el_papel(trabajo: Path, llave: str, suya: Cual, pedido: Dicho) -> tuple[Dicho, list[bytes]]:
    """Qué es, y en cuántas piezas va; al final, las páginas de un PDF."""
    from distancia.copias import entregas
    from distancia.copias.en_pdf import en_pdf
    from papeles.revision import aprobados

    if alta.leer(trabajo).get("copia_socio") is False:
        raise Falla(YA_NO_MANDA)
    papeles = aprobados.leer(trabajo, suya.ejercicio)["papeles"]
    uno = next((uno for uno in entregas.todas(trabajo, llave, suya, papeles) if uno.id == pedido["papel"]), None)
    if uno is None:
        raise Falla(YA_NO_ESTA)
    try:
        dicho = leer(uno.ruta, trabajo.resolve())
    except OSError:
        raise Falla(NO_SE_LEYO) from None
    # La de lo que se manda: si alguien lo guarda en medio, no se aprueba lo que no se vio.
    archivo, version = uno.ruta.name, sha256(dicho).hexdigest()
    paginas: list[bytes] = []
    de_las_paginas = {}
    if pedido.get("pdf"):
        hecho = en_pdf(uno.ruta)
        archivo, dicho, paginas = f"{uno.ruta.stem}.pdf", hecho.pdf, hecho.paginas
        de_las_paginas = {"paginas": len(paginas), "total": hecho.total}
    partes = partir(dicho)
    suyo = {"archivo": archivo, "huella": version, "sha256": sha256(dicho).hexdigest(), "partes": len(partes)}
    return {**suyo, **de_las_paginas}, [*partes, *paginas]


def _mandar(acceso: Acceso, epoca: int, id: str, contesta: Dicho, partes: list[bytes]) -> int | None:
    """Contesta la época de ahora, si mientras cambió la llave."""
    compu, base = huella(acceso.llave, "compu", acceso.compu or ""), piezas.base_pieza(acceso.llave, epoca)
    van = [("papel", {"n": numero}, parte) for numero, parte in enumerate(partes)]
    # Al final: hasta que llega, el papel sigue en camino.
    van.append(("resultado", {}, json.dumps(contesta).encode()))
    for tipo, mas, parte in van:
        pieza = piezas.cifrar_pieza(base, _encabezado(tipo, epoca, id, compu, **mas), parte)
        suya = {"pieza": mas["n"]} if mas else {}
        quedo = pedir(
            acceso, "/v1/papeles/servir", {"id": id, "epoca": epoca, "dicho": b64encode(pieza).decode(), **suya}
        )
        if quedo.get("ok") is not True:
            return exigir(acceso, quedo["epoca"])
    return None


def _servir(acceso: Acceso, trabajo: Path, suya: Cual, pedido: Dicho) -> None:
    try:
        contesta, partes = _el_papel(trabajo, acceso.llave, suya, pedido)
        contesta["estado"] = "listo"
    except Falla as falla:
        contesta, partes = {"estado": "no_esta", "razon": str(falla)}, []
    epoca: int | None = max(int(pedido.get("epoca") or 1), sabida(acceso))
    for _ in range(3):
        if epoca is not None:
            epoca = _mandar(acceso, epoca, pedido["id"], contesta, partes)


def servir(pedidos: Any, trabajos: list[Path]) -> Dicho:
    """A quien no se le pueda contestar ahora se le contesta en la siguiente vuelta."""
    acceso, servidos = exigir_acceso(), 0
    suyas = list(de_esta_compu(acceso, trabajos))
    for pedido in pedidos if isinstance(pedidos, list) else []:
        try:
            trabajo = la_que_lleva(suyas, pedido["empresa"], str(pedido["ejercicio"]))
            if trabajo is not None:
                _servir(acceso, trabajo, Cual(pedido["empresa"], str(pedido["ejercicio"])), pedido)
                servidos += 1
        except NoContesta:
            break
        except (Falla, OSError, LookupError, TypeError, ValueError):
            continue
    return {"servidos": servidos}
