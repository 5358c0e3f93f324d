"""La copia de una auditoría en piezas cifradas, y de regreso a sus archivos.

El manifiesto dice qué versión es y, de cada archivo, cómo se llaman sus piezas. Una pieza se llama como lo que dice: la que no
cambió no vuelve a viajar, y la que alguien cambió por otra no tiene su nombre.
"""

import json
import re
from collections.abc import Callable, Iterator
from typing import Any, NamedTuple

from cimientos.nube import piezas
from cimientos.nube.piezas import PiezaMala

# Cada envío lleva al menos una, y también tiene que llegar a tiempo con el internet de un hotel.
PEDAZO = 2**19
COPIA_MAX = 2**28
"""Lo más que mide una copia ya abierta."""
RESUMEN = "RESUMEN.json"


class Archivo(NamedTuple):
    ruta: str
    """`resumen`, `estado` o `nota`."""
    tipo: str
    dicho: bytes


class Copia(NamedTuple):
    """De cuál se trata, por sus huellas; va en el encabezado de cada pieza, que así no sirve para otra."""

    empresa: str
    ejercicio: str
    compu: str

    def encabezado(self, tipo: str, epoca: int, **mas: Any) -> piezas.Encabezado:
        return {"t": tipo, "e": epoca, "a": self.empresa, "j": self.ejercicio, "c": self.compu, **mas}


class Paquete(NamedTuple):
    """Los archivos de una copia con sus piezas, que se cifran hasta que hacen falta."""

    manifiesto: list[dict[str, Any]]
    piezas: dict[str, Callable[[], bytes]]


def partir(dicho: bytes) -> list[bytes]:
    return [dicho[desde : desde + PEDAZO] for desde in range(0, len(dicho), PEDAZO)] or [b""]


def nombres_de(base: bytes, encabezado: piezas.Encabezado, dicho: bytes) -> list[str]:
    return [piezas.nombre_pieza(base, encabezado, parte) for parte in partir(dicho)]


def empacar(llave: str, epoca: int, copia: Copia, archivos: list[Archivo]) -> Paquete:
    base, manifiesto, suyas = piezas.base_pieza(llave, epoca), [], {}
    for archivo in archivos:
        encabezado, nombres = copia.encabezado(archivo.tipo, epoca), []
        for parte in partir(archivo.dicho):
            nombre = piezas.nombre_pieza(base, encabezado, parte)
            suyas[nombre] = lambda e=encabezado, p=parte: piezas.cifrar_pieza(base, e, p)
            nombres.append(nombre)
        manifiesto.append({"ruta": archivo.ruta, "tipo": archivo.tipo, "piezas": nombres})
    return Paquete(manifiesto, suyas)


def cerrar(llave: str, epoca: int, copia: Copia, version: int, dicho: dict[str, Any]) -> bytes:
    """El manifiesto, cifrado."""
    contenido = json.dumps(dicho, ensure_ascii=False, separators=(",", ":")).encode()
    return piezas.cifrar_pieza(
        piezas.base_pieza(llave, epoca), copia.encabezado("manifiesto", epoca, v=version), contenido
    )


# En Windows llevan a otra carpeta o a otro disco.
_OTRAS_LETRAS = r"[\\:\x00-\x1f]"


def con_letras_de_ruta(nombre: str) -> str:
    return re.sub(_OTRAS_LETRAS, " ", nombre)


def es_ruta(ruta: Any) -> bool:
    """Se queda en la carpeta de su copia."""
    partes = ruta.split("/") if isinstance(ruta, str) else [""]
    return len(partes) < 10 and all(
        parte.strip(" .") and len(parte.encode()) < 256 and not re.search(_OTRAS_LETRAS, parte) for parte in partes
    )


def _es_archivo(uno: Any) -> bool:
    return (
        isinstance(uno, dict)
        and uno.get("tipo") in ("resumen", "estado", "nota")
        and es_ruta(uno.get("ruta"))
        and isinstance(uno.get("piezas"), list)
        and all(isinstance(pieza, str) and re.fullmatch("[0-9a-f]{32}", pieza) for pieza in uno["piezas"])
    )


def abrir_manifiesto(llave: str, epoca: int, copia: Copia, version: int, pieza: bytes) -> dict[str, Any]:
    """Falla si se alteró, o si no es el de esa copia y esa versión."""
    espera = copia.encabezado("manifiesto", epoca, v=version)
    dicho = json.loads(piezas.descifrar_pieza(piezas.base_pieza(llave, epoca), pieza, espera).contenido)
    archivos = dicho.get("archivos") if isinstance(dicho, dict) else None
    if not isinstance(archivos, list) or not all(map(_es_archivo, archivos)):
        raise PiezaMala("un manifiesto raro")
    if not isinstance(dicho.get("empresa") or "", str) or not isinstance(dicho.get("compu") or {}, dict):
        raise PiezaMala("un manifiesto raro")
    if len({uno["ruta"].casefold() for uno in archivos}) != len(archivos):
        raise PiezaMala("dos archivos en el mismo lugar")
    return dicho


def abrir_pieza(llave: str, epoca: int, copia: Copia, tipo: str, nombre: str, pieza: bytes) -> bytes:
    base = piezas.base_pieza(llave, epoca)
    encabezado, contenido = piezas.descifrar_pieza(base, pieza, copia.encabezado(tipo, epoca))
    if piezas.nombre_pieza(base, encabezado, contenido) != nombre:
        raise PiezaMala("no es la pieza que dice el manifiesto")
    return contenido


def por_tandas(nombres: dict[str, Callable[[], bytes]], tope: int = PEDAZO) -> Iterator[dict[str, bytes]]:
    """Cifradas, en grupos que caben en un envío."""
    tanda: dict[str, bytes] = {}
    for nombre, cifrar in nombres.items():
        pieza = cifrar()
        if tanda and sum(map(len, tanda.values())) + len(pieza) > tope:
            yield tanda
            tanda = {}
        tanda[nombre] = pieza
    if tanda:
        yield tanda
