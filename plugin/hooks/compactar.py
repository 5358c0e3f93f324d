"""Cuando la conversación se alarga, le recuerda al asistente guardar por dónde va.

Claude Code la compacta solo, cuando él decide: lo que cabe depende del modelo y no lo dice antes. Se le
recuerda cada tanto que crece; lo guardado se lo devuelve el gancho de inicio.
"""

import json
import os
from pathlib import Path

# Menos de lo que cabe en la ventana más chica.
CADA = 130_000


def recordatorio() -> str | None:
    carpeta = Path(os.environ.get("VAREMO_COMPACT") or os.devnull)
    avisado = carpeta / "avisado"
    try:
        van = int(json.loads((carpeta / "contexto.json").read_text(encoding="utf-8"))["tokens"])
        # La primera vez no está.
        avisado.touch()
        antes = int(avisado.read_text(encoding="utf-8") or 0)
        if van - antes < CADA:
            return None
        avisado.write_text(str(van), encoding="utf-8")
    except (OSError, ValueError, KeyError, TypeError):
        return None
    return (
        "Tu conversación ya es larga y se va a compactar sola. Guarda ahora con guardar_retomar qué haces, "
        "qué terminaste y qué sigue, y continúa."
    )
