"""Cuando la conversación se alarga, le recuerda al asistente guardar por dónde va.

Claude Code la compacta solo al llegar al 90 %; lo guardado se lo devuelve el gancho de inicio.
"""

import json
import os
from pathlib import Path

DESDE = 75


def recordatorio() -> str | None:
    """Una vez por compactación."""
    carpeta = Path(os.environ.get("VAREMO_COMPACT") or os.devnull)
    try:
        va = json.loads((carpeta / "contexto.json").read_text(encoding="utf-8"))["pct"]
        if va < DESDE:
            return None
        (carpeta / "avisado").touch(exist_ok=False)
    except (OSError, ValueError, KeyError, TypeError):
        return None
    return (
        f"Tu conversación va al {va:.0f} % y al 90 % se compacta sola. Guarda ahora con guardar_retomar "
        "qué haces, qué terminaste y qué sigue, y continúa."
    )
