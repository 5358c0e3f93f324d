"""Lo típico de cada giro, de los Censos Económicos del INEGI. La tabla viene con Varemo, en `sector_inegi.json`, y la hace
`censo.py`:

    {"fuente": "INEGI, Censos Económicos 2024…", "de": "del INEGI",
     "giros": {"4311": {"nombre": "Comercio al por mayor de abarrotes y alimentos",
                        "tipico": {"": {"margen_bruto": [0.17, 0.24, 0.21]}, "2": {…}}}}}

Los tres números son de dónde a dónde va la mitad de sus negocios y lo de todo el país; cuando no se sabe lo primero, va
vacío. “” es de todos los tamaños; los demás son los de `tamano.py`.
"""

import json
from collections.abc import Iterator, Mapping
from pathlib import Path
from typing import Any, NamedTuple

_ARCHIVO = Path(__file__).parents[2] / "sector_inegi.json"
NIVELES = {2: "sector", 3: "subsector", 4: "rama", 5: "subrama", 6: "clase"}
TODOS = ""

Tipico = list[float | None]


class Nivel(NamedTuple):
    codigo: str
    nombre: str
    tipico: dict[str, dict[str, Tipico]]

    @property
    def nivel(self) -> str:
        return NIVELES[len(self.codigo)]


def _leer(ruta: Path) -> dict[str, Any] | None:
    try:
        dicha = json.loads(ruta.read_bytes())
    except (OSError, ValueError):
        return None
    return dicha if isinstance(dicha, dict) and isinstance(dicha.get("giros"), dict) else None


def tabla(alta: Mapping[str, Any]) -> dict[str, Any] | None:
    """None si esta copia de Varemo no la trae. La empresa de ejemplo tiene la suya, inventada como ella."""
    if alta.get("ejemplo") is True:
        return _leer(Path(__file__).parents[2] / "auditorias" / "ejemplo" / "sector.json")
    return _leer(_ARCHIVO)


def niveles(tabla: dict[str, Any], codigo: str) -> Iterator[Nivel]:
    """El del giro y, de ahí, cada vez uno más general."""
    for largo in range(min(len(codigo), 6), 2, -1):
        if suyo := tabla["giros"].get(codigo[:largo]):
            yield Nivel(codigo[:largo], suyo["nombre"], suyo["tipico"])
