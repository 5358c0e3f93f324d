"""Quién aprobó cada papel, cuándo, en qué versión y con qué pendientes abiertos. Un renglón no se cambia nunca.

    {"fecha": "2026-10-09T18:00:00.000Z", "fecha_de": "compu", "rubro": "500", "papel": "Conciliación bancaria",
     "corrida": "20261009-170000", "quien": "Ana", "pendientes": ["P3"], "nota": …, "huella": …}

`huella` es el SHA-256 del archivo que se aprobó; `corrigio`, que lo corrigió quien lo aprueba. Una aprobación existe desde que el avance la dice, que se
guarda de un solo paso; su renglón se escribe a partir de él, y si algo lo corta se escribe en el siguiente
cambio del avance.
"""

from collections.abc import Iterable
from pathlib import Path
from typing import Any

from expediente.archivos import agregar, renglones

CAMPOS = ("fecha", "fecha_de", "rubro", "papel", "corrida", "quien", "pendientes", "nota", "corrigio", "huella")
_DE_CUAL = ("fecha", "rubro", "papel")


def _ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "aprobaciones.jsonl")


def todas(trabajo: Path) -> list[dict[str, Any]]:
    return list(renglones(_ruta(trabajo)))


def asentar(trabajo: Path, papeles: Iterable[dict[str, Any]]) -> None:
    """Escribe el renglón de las aprobaciones que todavía no lo tengan."""
    dichas = [p["aprobacion"] for p in papeles if isinstance(p.get("aprobacion"), dict)]
    dichas = [una for una in dichas if una.get("huella")]
    if not dichas:
        return
    ya = {tuple(map(str, map(una.get, _DE_CUAL))) for una in todas(trabajo)}
    faltan = [una for una in dichas if tuple(map(str, map(una.get, _DE_CUAL))) not in ya]
    agregar(_ruta(trabajo), *({c: una[c] for c in CAMPOS if c in una} for una in faltan))
