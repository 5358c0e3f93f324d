"""Lo que parece que ya llegó para los papeles que esperan. Corre en la carpeta de trabajo.

esperas.py revisar [--ejercicio A]    {"papeles": [{rubro, nombre, archivo, ruta, de, mas, en_copia}]}; con `deOtra`,
                                      el de un papel que lleva otra compu

Sólo ve los nombres de los archivos: si uno es lo que faltaba lo dice quien lo abre, con `avance.py llego`.
"""

import os
from collections.abc import Iterator
from contextlib import suppress
from functools import partial
from pathlib import Path
from typing import Any

from comun import Falla, correr, donde, opciones, responder

from auditorias.copias.espejo import Espejo, SinPermiso, espejo_de
from cimientos.lecturas import leyo
from cimientos.nube import acceso
from expediente import esperas
from fila.turnos.silencio import Silencio


def _de_otras(trabajo: Path) -> list[dict[str, Any]]:
    suyo = acceso.leer()
    if suyo is None:
        return []
    from equipo.espera import leer_espera

    compus = (leer_espera(trabajo, suyo) or {}).get("compus", [])
    return [papel for una in compus for papel in una.get("papeles") or []]


def _la_que_contesta(trabajo: Path, rol: str) -> Espejo | None:
    with suppress(Falla):
        espejo = espejo_de(trabajo, rol)
        if os.path.isdir(espejo.origen):
            return espejo
    return None


def _por_copiar(trabajo: Path) -> Iterator[tuple[str, str, int]]:
    """
    Lo que alguien subió desde la última copia. Mientras no haya una entera, no se distingue de lo demás. Sólo se recorre si algún
    papel espera algo.
    """
    for rol in esperas.CARPETAS:
        # De una que no contesta o no se deja leer basta su copia.
        with suppress(Falla, SinPermiso, OSError):
            espejo = Silencio().preguntar(rol, partial(_la_que_contesta, trabajo, rol))
            if espejo is None or not (espejo.estado().get("copia") or {}).get("termino"):
                continue
            arbol = espejo.recorrer()
            for carpeta in arbol.carpetas:
                leyo(Path(espejo.origen, carpeta))
            que = espejo.comparar(arbol)
            movidos = espejo.se_movieron(que)
            yield from [(rol, pedido.archivo, pedido.bytes) for pedido in que.faltan if pedido.archivo not in movidos]


def revisar(args: list[str]) -> None:
    trabajo, ejercicio = donde(opciones(args, ["ejercicio"]))
    responder({"papeles": esperas.revisar(trabajo, ejercicio, _de_otras(trabajo), _por_copiar(trabajo))})


if __name__ == "__main__":
    correr({"revisar": revisar})
