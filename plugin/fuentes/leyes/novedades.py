"""Qué cambió en las leyes, como lo lee una persona."""

import re
from datetime import date
from pathlib import Path
from typing import Any

from expediente.archivos import escribir

MESES = "enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre".split()


def en_letra(fecha: str) -> str:
    try:
        dia = date.fromisoformat(fecha)
    except ValueError:
        return ""
    return f"{dia.day} de {MESES[dia.month - 1]} de {dia.year}"


def _limpio(texto: str) -> str:
    """Un título viene de una página: aquí es sólo texto."""
    return re.sub(r"[\[\]`*_<>|~\\]", " ", " ".join(texto.split())).strip()


def _renglon(una: dict[str, Any]) -> str:
    cuando = en_letra(una["fecha"])
    partes = [f"**{_limpio(una['titulo'])}**{f', del {cuando}' if cuando else ''}.", una.get("cambio") or ""]
    # Un paréntesis en la dirección acabaría la liga antes.
    url = una["url"].replace("(", "%28").replace(")", "%29").replace(" ", "%20")
    return f"- {' '.join(filter(None, partes))} [Liga oficial]({url})"


def escribir_novedades(base: Path, hoy: date, fuentes: dict[str, dict[str, Any]]) -> str | None:
    """La nota de hoy; sin nada nuevo, la última que hubo."""
    carpeta = base / "novedades"
    todas = [una for fuente in fuentes.values() for una in fuente["novedades"]]
    avisos = [aviso for fuente in fuentes.values() for aviso in fuente["avisos"]]
    partes = [
        ("Lo que cambió", [_renglon(una) for una in todas if not una.get("inicial")]),
        ("Lo que se bajó por primera vez", [_renglon(una) for una in todas if una.get("inicial")]),
        ("Lo que no se pudo revisar", [f"- {_limpio(aviso)}" for aviso in avisos]),
    ]
    ultima = max(carpeta.glob("*.md"), key=lambda una: una.stem, default=None)
    if not todas and ultima:
        return str(ultima)
    if not any(renglones for _, renglones in partes):
        return None
    secciones = [f"## {titulo}\n\n" + "\n".join(renglones) for titulo, renglones in partes if renglones]
    texto = "\n\n".join([f"# Novedades del {en_letra(hoy.isoformat())}", *secciones]) + "\n"
    archivo = carpeta / f"{hoy.isoformat()}.md"
    n = 1
    while archivo.exists():
        n += 1
        archivo = carpeta / f"{hoy.isoformat()}-{n:02}.md"
    escribir(archivo, texto.encode())
    return str(archivo)
