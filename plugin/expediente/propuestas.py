"""Las propuestas para la ficha de la empresa que siguen escritas en los mapas, sin pasar a la aplicación.

En un mapa van bajo «Para la ficha», un renglón cada una, con su sección y el papel al que le toca:

    - 5 · Conciliación bancaria: El banco manda dos estados de cuenta cada mes.

La que ya se propuso lleva al final su número, (Q12); la que se queda en el mapa, (poca prueba) o (espera
su corrida). La que se revisa hasta que su papel se pruebe desde cero lleva (espera su prueba).
"""

import re
from collections.abc import Iterator
from pathlib import Path
from typing import Any

from expediente.archivos import leer

CABEN = 40
TITULO = re.compile(r"^#+\s*(?:propuestas\s+)?para la ficha\b", re.IGNORECASE)
RENGLON = re.compile(r"^\s*[-*]\s+(?:secci[oó]n\s+)?([1-7])\s*(?:·\s*([^:]+?))?\s*:\s*(.+)$", re.IGNORECASE)
MARCA = re.compile(r"\s*\(([^()]*)\)\s*\.?\s*$")
SE_QUEDA = ("poca prueba", "espera su corrida")
ESPERA = "espera su prueba"


def _donde(archivo: Path) -> str:
    """«Mapa de Bancos, 2026»: el nombre de la nota para la persona."""
    nombre = archivo.stem.replace("_", " ")
    if dicho := re.match(r"MAPA ((?:19|20)\d\d) (.+)", nombre, re.IGNORECASE):
        return f"Mapa de {dicho[2]}, {dicho[1]}"
    return nombre.capitalize() if nombre.isupper() else nombre


def _de(archivo: Path) -> Iterator[tuple[str, dict[str, Any]]]:
    """Cada una con su marca."""
    adentro = False
    texto = leer(archivo).decode("utf-8-sig", "replace")
    for n, renglon in enumerate(texto.splitlines(), 1):
        if renglon.startswith("#"):
            adentro = bool(TITULO.match(renglon))
        # A veces lleva en negritas de qué papel es.
        dicho = RENGLON.match(renglon.replace("**", "")) if adentro else None
        if dicho:
            seccion, papeles, que = dicho.groups()
            hallada = MARCA.search(que)
            marca = hallada[1].strip().lower() if hallada else ""
            es_marca = marca in (*SE_QUEDA, ESPERA) or bool(re.fullmatch(r"q\d+(?:.*)", marca))
            yield marca if es_marca and marca != ESPERA else "", {
                "archivo": archivo.name,
                "renglon": n,
                "donde": _donde(archivo),
                "seccion": seccion,
                "texto": que[: hallada.start()] if hallada and es_marca else que.strip(),
                "papeles": papeles,
                "espera": marca == ESPERA,
            }


def en_los_mapas(trabajo: Path) -> dict[str, Any]:
    todas = [una for mapa in sorted(Path(trabajo).glob("MAPA_*.md")) for una in _de(mapa)]
    por_pasar = [una for marca, una in todas if not marca]
    return {
        "por_pasar": por_pasar[:CABEN],
        "mas": max(0, len(por_pasar) - CABEN),
        "en_espera": sum(marca in SE_QUEDA for marca, _ in todas),
    }
