"""Baja las copias que esta persona puede ver. Lo que la nube ya no le da se borra también de esta compu."""

import json
import re
from base64 import b64decode
from collections import Counter
from collections.abc import Callable
from typing import Any

from cimientos.nube import cifrado
from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import NO_SE_ENTIENDE, Negado, NoContesta, exigir_acceso, pedir
from cimientos.nube.piezas import PiezaMala, base_pieza
from distancia.copias import paquete
from distancia.copias.lugar import ENCABEZADO, Lugar, abierto, carpeta_de_copias, clave_de
from distancia.copias.paquete import RESUMEN, Copia
from distancia.copias.resumen import es_resumen
from expediente import Falla
from expediente.archivos import en_json
from expediente.tiempos import ahora

Dicho = dict[str, Any]
Traer = Callable[[Copia, int, list[str]], dict[str, bytes]]
"""De esa versión, las piezas que se le piden. `Cambio` si ya hay otra."""

MANIFIESTO = "manifiesto"
_DE_LA_LISTA = (
    "hora",
    "en_linea",
    "visto",
    "persona",
    "version_app",
    "porque",
    "sin_socio",
    "se_borra",
    "cerrado",
    "quitada",
    "aparte",
)
NO_SE_ABRIO = "No se pudo abrir su copia: se pide otra vez en la siguiente vuelta."
FALTA = "Su copia todavía se está bajando."
# Si cambia más seguido de lo que baja, sigue la próxima vez.
VECES = 5


class Cambio(Exception):
    """Mientras se bajaba, su compu mandó otra."""


def _de_la_nube(acceso: Acceso) -> Traer:
    se_corto: list[NoContesta] = []
    a_medias: dict[str, bytes] = {}

    def traer(copia: Copia, version: int, nombres: list[str]) -> dict[str, bytes]:
        # Sin internet, las que faltan no esperan cada una a que se acabe su tiempo.
        if se_corto:
            raise se_corto[0]
        traidas = {nombre: a_medias[nombre] for nombre in nombres if nombre in a_medias}
        quedan = [nombre for nombre in nombres if nombre not in traidas]
        while quedan:
            try:
                dicho = pedir(acceso, "/v1/vistas/traer", {**copia._asdict(), "version": version, "piezas": quedan})
            except NoContesta as falla:
                se_corto.append(falla)
                raise
            suyas = dicho.get("piezas")
            if dicho.get("cambio") or not isinstance(suyas, dict) or not suyas.keys() & set(quedan):
                a_medias.update(traidas)
                raise Cambio
            traidas |= {nombre: b64decode(suyas[nombre]) for nombre in quedan if nombre in suyas}
            quedan = [nombre for nombre in quedan if nombre not in traidas]
        return traidas

    return traer


def _de_antes(llave: str, lugar: Lugar, copia: Copia, epoca: int) -> dict[tuple[str, ...], bytes]:
    """Lo que ya está aquí de la versión anterior, por sus piezas: lo que alguien le cambió no es de ninguna."""
    base, hay = base_pieza(llave, epoca), {}
    for uno in (lugar.encabezado(copia) or {}).get("piezas") or []:
        try:
            dicho = (lugar.carpeta(copia) / uno["ruta"]).read_bytes()
        except OSError:
            continue
        hay[tuple(paquete.nombres_de(base, copia.encabezado(uno["tipo"], epoca), dicho))] = dicho
    return hay


def bajar_una(llave: str, lugar: Lugar, una: Dicho, traer: Traer) -> None:
    """Deja en su lugar la versión que dice la lista, entera y comprobada. Falla si algo no es lo que dice ser."""
    copia, epoca, version = la_de(una), int(una["epoca"]), int(una["version"])
    pieza = traer(copia, version, [MANIFIESTO])[MANIFIESTO]
    manifiesto = paquete.abrir_manifiesto(llave, epoca, copia, version, pieza)
    hay = _de_antes(llave, lugar, copia, epoca)
    faltan = {
        p: uno["tipo"] for uno in manifiesto["archivos"] if tuple(uno["piezas"]) not in hay for p in uno["piezas"]
    }
    traidas = traer(copia, version, list(faltan)) if faltan else {}
    veces = Counter(p for uno in manifiesto["archivos"] for p in uno["piezas"])
    abiertas, mide = {}, 0
    for p, tipo in faltan.items():
        abiertas[p] = paquete.abrir_pieza(llave, epoca, copia, tipo, p, traidas[p])
        # Cifrado mide poco lo que aquí llenaría el disco.
        mide += len(abiertas[p]) * veces[p]
        if mide > paquete.COPIA_MAX:
            raise PiezaMala("una copia que no cabe")
    archivos = {
        uno["ruta"]: hay[suyas] if (suyas := tuple(uno["piezas"])) in hay else b"".join(abiertas[p] for p in suyas)
        for uno in manifiesto["archivos"]
    }
    if not es_resumen(json.loads(archivos[RESUMEN])):
        raise PiezaMala("un resumen raro")
    encabezado = {
        "solo_ver": True,
        **{campo: manifiesto.get(campo) for campo in ("empresa", "compu")},
        "ejercicio": copia.ejercicio,
        # La que firmó su compu: la nube no hace pasar por nueva una de antes.
        "hora": min(str(una["hora"]), str(manifiesto.get("mandada") or una["hora"])),
        "version": una.get("app"),
        "app": una.get("app"),
        "huellas": {"empresa": copia.empresa, "compu": copia.compu},
        "piezas": [{campo: uno[campo] for campo in ("tipo", "ruta")} for uno in manifiesto["archivos"]],
        "numero": version,
    }
    lugar.poner(copia, {**archivos, ENCABEZADO: en_json(encabezado)})
    lugar.sabido["versiones"][clave_de(copia)] = version


def la_de(una: Dicho) -> Copia:
    copia = Copia(*(str(una[campo]) for campo in Copia._fields))
    # De ahí sale el nombre de su carpeta.
    if not re.fullmatch(r"[0-9a-f]{32}-\d{4}-[0-9a-f]{32}", clave_de(copia)):
        raise Falla(NO_SE_ENTIENDE)
    return copia


def _bajar_la_de_hoy(acceso: Acceso, lugar: Lugar, una: Dicho, traer: Traer) -> None:
    """La que su compu mandó mientras se bajaba toma su lugar: lo que ya llegó le sirve."""
    for _ in range(VECES):
        try:
            return bajar_una(acceso.llave, lugar, una, traer)
        except Cambio:
            hoy = pedir(acceso, "/v1/vistas", {"tengo": []})["vistas"]
            una = next((otra for otra in hoy if la_de(otra) == la_de(una) and otra["version"] >= una["version"]), una)
    raise Cambio


def _poner_al_dia(acceso: Acceso, lugar: Lugar, una: Dicho, traer: Traer) -> str | None:
    """Contesta por qué no se puede ver, si no hay ni una versión de antes."""
    copia = la_de(una)
    aqui, error = lugar.encabezado(copia), None
    # Una más vieja que la que ya se vio no es la de hoy, diga lo que diga la lista.
    if (aqui or {}).get("numero") != una["version"] and una["version"] >= lugar.sabido["versiones"].get(
        clave_de(copia), 0
    ):
        try:
            _bajar_la_de_hoy(acceso, lugar, una, traer)
        except (Cambio, NoContesta):
            error = FALTA
        except (Negado, ValueError, LookupError, TypeError, OSError):
            error = NO_SE_ABRIO
    return None if lugar.encabezado(copia) else error or NO_SE_ABRIO


def para_la_lista(lugar: Lugar, una: Dicho, llave: str, error: str | None = None) -> Dicho:
    copia = la_de(una)
    encabezado = lugar.encabezado(copia) or {}
    nombre = cifrado.descifrar(llave, una.get("compu_nombre")) or (encabezado.get("compu") or {}).get("nombre")
    dicha = {
        **copia._asdict(),
        **{campo: una[campo] for campo in _DE_LA_LISTA if una.get(campo) is not None},
        **({"compu_nombre": nombre} if nombre else {}),
        "version": encabezado.get("numero") or una["version"],
    }
    if error:
        return {**dicha, "error": error}
    return {
        **dicha,
        # La de la versión que se ve: si la de hoy no se pudo abrir, no es de ahora.
        "hora": encabezado["hora"],
        "nombre": encabezado.get("empresa"),
        "carpeta": str(lugar.carpeta(copia)),
        "resumen": lugar.leer(copia, RESUMEN),
    }


def _sin_copia(llave: str, dichas: list[Dicho]) -> list[Dicho]:
    return [
        {
            **{campo: una[campo] for campo in ("empresa", "ejercicio", "persona", "version_app") if una.get(campo)},
            **{
                campo: cifrado.descifrar(llave, una.get(campo))
                for campo in ("nombre", "compu_nombre")
                if una.get(campo)
            },
        }
        for una in dichas
    ]


def _borrar(lugar: Lugar, copias: list[Copia], cuando: str) -> list[Dicho]:
    for copia in copias:
        lugar.borrar(copia)
    return [{"empresa": copia.empresa, "compu": copia.compu, "cuando": cuando} for copia in copias]


def _lo_de_antes(lugar: Lugar) -> Dicho:
    """Sin la nube nadie sabe qué compu está prendida: lo demás se lee como la última vez."""
    lista = lugar.sabido["lista"]
    vistas = [una for una in lista.get("vistas", []) if lugar.encabezado(la_de(una))]
    return {
        **{campo: lista[campo] for campo in ("copia", "todas") if campo in lista},
        "vistas": vistas,
        "sin_copia": [],
    }


def las_de_aqui() -> Dicho:
    """Lo que ya estaba en esta compu, aunque otra vuelta esté bajando lo de hoy: no le pregunta a la nube ni espera."""
    return {**_lo_de_antes(Lugar(carpeta_de_copias())), "sin_red": True}


def bajar() -> Dicho:
    acceso = exigir_acceso()
    with abierto() as lugar:
        tengo = lugar.todas()
        try:
            dicho = pedir(acceso, "/v1/vistas", {"tengo": [clave_de(copia) for copia in tengo]})
        except NoContesta as falla:
            por_certificado = {"certificados": True} if falla.causa == "certificado" else {}
            return {**_lo_de_antes(lugar), **por_certificado, "sin_red": True, "error": str(falla)}
        except Negado as falla:
            if falla.codigo == 404:
                return {"vistas": [], "sin_servicio": True}
            if falla.codigo != 401:
                raise
            borradas = _borrar(lugar, tengo, ahora())
            lugar.sabido["lista"] = {}
            # Lo que no dice por qué lo dice mejor la aplicación.
            razon = {"error": str(falla)} if "se quit" in str(falla).lower() else {}
            return {"vistas": [], "sin_acceso": True, **razon, "borradas": borradas}
        return _con_lo_que_dijo(acceso, lugar, dicho, tengo)


def _con_lo_que_dijo(acceso: Acceso, lugar: Lugar, dicho: Dicho, tengo: list[Copia]) -> Dicho:
    suyas = {clave_de(la_de(una)): una for una in dicho["vistas"]}
    perdidas = set(dicho.get("perdidas") or [])
    # Quien la apagó o la borró de la nube también la quita de aquí.
    sobran = [copia for copia in tengo if clave_de(copia) not in suyas]
    borradas = _borrar(lugar, [copia for copia in sobran if clave_de(copia) in perdidas], dicho["ahora"])
    _borrar(lugar, [copia for copia in sobran if clave_de(copia) not in perdidas], dicho["ahora"])
    traer = _de_la_nube(acceso)
    errores = {clave: _poner_al_dia(acceso, lugar, una, traer) for clave, una in suyas.items()}
    lista = {
        **{campo: dicho[campo] for campo in ("copia", "todas", "ahora", "no_puede") if campo in dicho},
        "vistas": [para_la_lista(lugar, una, acceso.llave, errores[clave]) for clave, una in suyas.items()],
        "sin_copia": _sin_copia(acceso.llave, dicho["sin_copia"]),
    }
    lugar.sabido["lista"] = lista
    return {**lista, "borradas": borradas}
