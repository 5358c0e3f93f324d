"""
Lo que esta compu dejó en el legajo. Nunca se toca lo que no está aquí.

    _control/legajo.json    {"2026": {"500 EFECTIVO/Bancos.xlsx": {"tipo": "papel", "de": "Bancos (500)", …}}}

`puesto` es la huella de como se dejó, y `por_dentro` la de lo que trae: con otras, alguien lo cambió. `visto` es su
original, para no leerlo otra vez. Un papel lleva además su `corrida`, la `liga` con que se abre en el navegador, las de sus
fuentes (`ligas`), los renglones de otros papeles que abre (`cruces`), quién lo revisó y lo aprobó (`firmas`), la versión de
cada una de sus `fuentes`, la huella de la carpeta en que está (`en`), la forma de su copia (`derivado`), la `marca` que ésta
lleva por dentro, cómo quedó su entrega al traerle lo que se corrigió en la copia (`recogida`) y la última copia aprobada que
alguien cambió (`apartada`). Una fuente, si está `marcada`: sin cambiarle lo que dice, alguien le puso color o negritas.

`sello` es todo eso, firmado con la llave de la aplicación: lo que aquí diga es lo que se abre al revisar un papel, también en
las demás compus, y el asistente también escribe en esta carpeta.
"""

import hmac
import json
import os
from collections.abc import Iterator, Mapping
from hashlib import sha256
from itertools import count, takewhile
from pathlib import Path
from typing import Any
from unicodedata import normalize

from expediente import alta, juntas
from expediente.ajeno import DE_VAREMO
from expediente.persona import llaves
from expediente.registro import Registro
from papeles.hechura import entregas

POR_APROBAR = "Por aprobar"
FUENTES = "Fuentes"
# Como se llama la copia aprobada que alguien cambió, junto a la buena: en ninguna compu es parte de lo que se cierra.
CAMBIADO = "cambiado después de aprobarse"
# La de una entrega a la que ya siguió otra.
VERSION_ANTERIOR = "versión anterior"
# La que dejó encima de un papel sellado una compu que no sabía que el legajo ya se había cerrado.
TRAS_EL_CIERRE = "después del cierre"
Entradas = dict[str, dict[str, Any]]


def _sano(dato: dict[str, Any]) -> bool:
    return all(isinstance(uno, dict) and all(isinstance(e, dict) for e in uno.values()) for uno in dato.values())


INDICE = Registro("legajo.json", {}, _sano, ajeno=DE_VAREMO)


def casa(trabajo: Path, ejercicio: str) -> Path | None:
    """None si la auditoría no tiene carpeta del equipo, o la que tiene también la ve el cliente."""
    suyo = alta.del_ano(trabajo, ejercicio)
    carpetas = suyo["carpetas"]
    equipo = carpetas.get("equipo")
    if not equipo or juntas.lo_ve_el_cliente(carpetas.get("cliente"), equipo):
        return None
    return Path(equipo, alta.nombre_del_legajo(ejercicio, suyo))


def leer(trabajo: Path, ejercicio: str) -> Entradas:
    return INDICE.leer(trabajo).get(ejercicio) or {}


def _sello(llave: bytes, relativa: str, una: dict[str, Any]) -> str:
    dicho = {campo: valor for campo, valor in una.items() if campo != "sello"}
    return hmac.new(llave, json.dumps([relativa, dicho], sort_keys=True).encode(), sha256).hexdigest()


def sellada(relativa: str, una: dict[str, Any]) -> dict[str, Any]:
    suyas = llaves()
    return {**una, "sello": _sello(suyas[0], relativa, una)} if suyas else una


def es_de_la_aplicacion(relativa: str, una: dict[str, Any]) -> bool:
    """Quien no alcanza la llave no lo puede comprobar: para él vale como está escrito."""
    suyas, dicho = llaves(), str(una.get("sello"))
    return suyas is None or any(hmac.compare_digest(_sello(llave, relativa, una), dicho) for llave in suyas)


def cambiada(relativa: str, antes: dict[str, Any], hoy: dict[str, Any]) -> dict[str, Any]:
    """Sigue siendo de la aplicación si ya lo era."""
    return sellada(relativa, hoy) if es_de_la_aplicacion(relativa, antes) else hoy


def comprobadas(trabajo: Path, ejercicio: str) -> Entradas:
    return {relativa: una for relativa, una in leer(trabajo, ejercicio).items() if es_de_la_aplicacion(relativa, una)}


def recibir(trabajo: Path) -> None:
    """
    La auditoría llegó de otra compu, como del disco en que la respaldó quien trabaja sin despacho: lo que ella dejó en el legajo es de
    ésta. Aquí no se comprueba su sello, y sin eso cada papel por aprobar quedaba dos veces. Una ruta nunca sale del legajo.
    """
    if INDICE.leer(trabajo):
        with INDICE.cambiar(trabajo) as dato:
            for entradas in dato.values():
                entradas |= {
                    r: sellada(r, una)
                    for r, una in entradas.items()
                    if not Path(r).anchor and ".." not in Path(r).parts
                }


def guardar(trabajo: Path, ejercicio: str, entradas: Entradas) -> None:
    with INDICE.cambiar(trabajo) as dato:
        dato[ejercicio] = dict(entradas)


def anotar(trabajo: Path, copia: Path, entrada: dict[str, Any]) -> None:
    with INDICE.cambiar(trabajo) as dato:
        for ejercicio, entradas in dato.items():
            suya = casa(trabajo, ejercicio)
            for relativa in entradas if suya else ():
                if os.path.realpath(os.path.join(str(suya), relativa)) == str(copia):
                    entradas[relativa] = cambiada(relativa, entradas[relativa], entrada)


def quien(papel: Mapping[str, Any]) -> str:
    return f"{papel.get('papel') or papel.get('nombre')} ({papel.get('rubro')})"


def sus_anexos(entradas: Entradas, papel: Mapping[str, Any]) -> list[str]:
    """Las copias de lo que se aprueba con él; de uno listo, las de hoy y no las de su versión aprobada."""
    suyos = [
        relativa for relativa, una in entradas.items() if (una.get("tipo"), una.get("de")) == ("anexo", quien(papel))
    ]
    return [
        relativa for relativa in suyos if relativa.startswith(f"{POR_APROBAR}/") == (papel.get("estado") == "listo")
    ]


def de_su_entrega(entradas: Entradas, papel: Mapping[str, Any]) -> list[str]:
    """
    Las copias de lo que ese papel entregó. La aprobada de uno que alguien cambió después sigue en su lugar, y es de la misma
    corrida: ya no es la suya.
    """
    es_suya = {"tipo": "papel", "de": quien(papel), "corrida": papel.get("corrida")}
    suyas = [relativa for relativa, una in entradas.items() if es_suya.items() <= una.items()]
    if papel.get("estado") == "listo":
        return [relativa for relativa in suyas if relativa.startswith(f"{POR_APROBAR}/")]
    # De uno que se acaba de aprobar, la que estaba por aprobar puede seguir ahí.
    return sorted(suyas, key=lambda relativa: relativa.startswith(f"{POR_APROBAR}/"))


def carpeta_del_rubro(rubro: str, nombre: str) -> str:
    return entregas.nombre_de_archivo(f"{rubro} {nombre}".upper())


def adentro(casa: Path, relativa: str) -> bool:
    """Es un archivo del legajo: una ruta que dejó otra compu no lleva a otro lado."""
    ruta, arriba = os.path.realpath(casa / relativa), os.path.realpath(casa)
    return ruta.startswith(arriba + os.sep) and os.path.isfile(ruta)


def lugar(relativa: str) -> str:
    """
    Igual aunque en el disco se lea de otro modo: una Mac separa los acentos de su letra, y a una carpeta alguien le puede
    cambiar las mayúsculas.
    """
    return normalize("NFC", relativa).casefold()


def _al_apartar(ruta: Path, por: str) -> Iterator[Path]:
    """«Bancos (después del cierre).xlsx», «Bancos (después del cierre 2).xlsx»…"""
    return (ruta.with_name(f"{ruta.stem} ({por}{f' {n}' if n > 1 else ''}){ruta.suffix}") for n in count(1))


def apartadas(ruta: Path, por: str) -> list[Path]:
    """Las versiones que ya se apartaron de ahí."""
    return [*takewhile(Path.is_file, _al_apartar(ruta, por))]


def donde_apartar(ruta: Path, por: str) -> Path:
    return next(una for una in _al_apartar(ruta, por) if not una.exists())


def huella(ruta: Path) -> str:
    suma = sha256()
    with open(ruta, "rb") as archivo:
        while tramo := archivo.read(2**20):
            suma.update(tramo)
    return suma.hexdigest()


def huella_si_se_lee(ruta: Path) -> str:
    """Vacía si otro programa no lo suelta, o si está en la nube y hoy no baja."""
    try:
        return huella(ruta)
    except OSError:
        return ""


def visto(ruta: Path) -> list[int]:
    datos = ruta.stat()
    return [datos.st_size, datos.st_mtime_ns]
