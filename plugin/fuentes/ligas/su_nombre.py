"""
La carpeta del legajo, o la de un área, a la que alguien le cambió el nombre. Con otro no la hallan ni las demás compus: todo se
dejaría otra vez junto a ella, y lo que alguien corrija en la suya no llegaría a su papel.
"""

from collections.abc import Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.formato.marca import marca_de
from fuentes.ligas.indice import Entradas


def _es_suyo(ruta: Path, una: dict[str, Any]) -> bool:
    """También si alguien lo corrigió."""
    with suppress(OSError):
        return bool(una.get("marca")) and marca_de(ruta.read_bytes()) == una["marca"]
    return False


def _parece(otra: Path, suyos: dict[str, Any]) -> bool:
    """Trae casi todos: con uno solo puede ser una copia que alguien hizo aparte. Por una que no se deja leer se ven las demás."""
    with suppress(OSError):
        estan = [una for relativa, una in suyos.items() if (otra / relativa).is_file()]
        return 2 * len(estan) > len(suyos) and any(_es_suyo(otra / relativa, una) for relativa, una in suyos.items())
    return False


def _carpetas(entradas: Entradas) -> Iterator[tuple[str, dict[str, dict[str, Any]]]]:
    """Primero la de afuera. De cada una, los papeles que lleva, desde ella."""
    papeles = {relativa: una for relativa, una in entradas.items() if una["tipo"] == "papel"}
    todas = {padre.as_posix() for relativa in papeles for padre in Path(relativa).parents}
    for carpeta in sorted(todas, key=lambda una: (una != ".", una)):
        base = "" if carpeta == "." else f"{carpeta}/"
        yield carpeta, {r.removeprefix(base): una for r, una in papeles.items() if r.startswith(base)}


def regresar(casa: Path, entradas: Entradas) -> list[dict[str, str]]:
    """Contesta cuáles, con el nombre que tenían. Si dos parecen ser la misma, ninguna se toca."""
    carpetas, hechas = dict(_carpetas(entradas)), []
    buenas = {casa / carpeta for carpeta in carpetas}
    for carpeta, suyos in carpetas.items():
        buena = casa / carpeta
        if buena.exists() or not buena.parent.is_dir():
            continue
        with suppress(OSError):
            parecen = [otra for otra in sorted(buena.parent.iterdir()) if otra not in buenas and _parece(otra, suyos)]
            if len(parecen) == 1:
                parecen[0].rename(buena)
                hechas.append({"tenia": parecen[0].name, "es": buena.name})
    return hechas
