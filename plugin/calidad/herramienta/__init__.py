"""Lo que un despacho necesita para aprobar esta herramienta: cómo se prueba, qué cuida y lo que ya se vio de ella en sus
auditorías, sin datos de sus clientes.
"""

import json
from pathlib import Path
from typing import Any

from calidad.herramienta.reunir import Reunido
from cimientos import PLUGIN
from expediente.dias import dia, larga

OTRA = "otra_version"
NO = "no_aprobada"
SIN = "sin_aprobar"
SI = "aprobada"


def version() -> str:
    return json.loads(Path(PLUGIN, ".claude-plugin", "plugin.json").read_text(encoding="utf-8"))["version"]


def _estado(suya: str, aprobaciones: list[dict[str, Any]], quien: str | None) -> tuple[str, str]:
    de_esta = [una for una in aprobaciones if una.get("version") == suya]
    if de_esta:
        ultima = de_esta[-1]
        fecha = dia(ultima.get("fecha"))
        cuando = f" el {larga(fecha)}" if fecha else ""
        quien_fue = ultima.get("quien") or "Quien administra la licencia"
        if ultima.get("decision") == NO:
            return NO, f"{quien_fue} dijo{cuando} que la {suya} todavía no se aprueba."
        return SI, f"{quien_fue} aprobó la {suya}{cuando}."
    toca = f"Falta que la apruebe {quien}." if quien else "Falta que la apruebe quien responde por la calidad."
    # De cada versión vale lo último que se dijo.
    ultimas = {str(una.get("version")): una.get("decision") for una in aprobaciones}
    otras = [cual for cual, decision in ultimas.items() if decision != NO]
    if otras:
        return OTRA, f"Tu despacho aprobó la {otras[-1]}, y hoy usas la {suya}. {toca}"
    return SIN, f"Tu despacho todavía no aprueba la {suya}, que es la que usas. {toca}"


def ver(hecho: Reunido, dicho: dict[str, Any]) -> dict[str, Any]:
    suya = version()
    aprobaciones = [una for una in dicho.get("aprobaciones") or [] if isinstance(una, dict)]
    estado, texto = _estado(suya, aprobaciones, dicho.get("quien_aprueba"))
    cuenta = {"papeles": len(hecho.fichas), "proveedor": len(hecho.en_las_pruebas), "despacho": len(hecho.comparados)}
    return {"estado": estado, "version": suya, "texto": texto, "cuenta": cuenta}
