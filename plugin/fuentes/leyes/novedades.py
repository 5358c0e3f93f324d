"""Qué cambió en las leyes, como lo lee una persona."""

import re
from datetime import date
from pathlib import Path
from typing import Any, NamedTuple

from expediente.archivos import escribir, escribir_json, leer_si_sirve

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


class Novedad(NamedTuple):
    fuente: str
    titulo: str
    fecha: str
    url: str
    inicial: bool
    """Se bajó por primera vez: no es que haya cambiado."""
    cambio: str = ""


_DATOS = {"dicha", *Novedad._fields} - Novedad._field_defaults.keys()


class Novedades:
    """
    Las de hoy, de todas sus revisiones, y las que una revisión cortada no alcanzó a decir. Cada una se guarda al
    hallarla: con la ley ya puesta, la siguiente revisión no vería que cambió.
    """

    def __init__(self, carpeta: Path, hoy: date) -> None:
        self.carpeta, self.archivo, self.hoy = carpeta, carpeta / "del_dia.json", hoy.isoformat()
        # Una sin sus datos no se puede decir, y detendría todas las revisiones.
        suyas = (una for una in leer_si_sirve(self.archivo, []) if isinstance(una, dict) and _DATOS <= una.keys())
        self.todas: list[dict[str, Any]] = [una for una in suyas if una.get("dicha") in (None, self.hoy)]

    def anotar(self, una: Novedad) -> None:
        """La que se halla otra vez, porque su revisión se cortó antes de ponerla en la biblioteca, es la misma."""
        cual = {"fuente": una.fuente, "titulo": una.titulo, "fecha": una.fecha, "url": una.url, "dicha": None}
        if not any(cual.items() <= ya.items() for ya in self.todas):
            self.todas.append({**una._asdict(), "dicha": None})
            escribir_json(self.archivo, self.todas)

    def de(self, fuente: str) -> list[dict[str, Any]]:
        return [una for una in self.todas if una["fuente"] == fuente]

    def escribir(self, avisos: list[str]) -> str | None:
        """La nota de hoy; sin nada nuevo, la última que hubo."""
        partes = [
            ("Lo que cambió", [_renglon(una) for una in self.todas if not una["inicial"]]),
            ("Lo que se bajó por primera vez", [_renglon(una) for una in self.todas if una["inicial"]]),
            ("Lo que no se pudo revisar", [f"- {_limpio(aviso)}" for aviso in avisos]),
        ]
        ultima = max(self.carpeta.glob("*.md"), key=lambda una: una.stem, default=None)
        if not self.todas and ultima:
            return str(ultima)
        if not any(renglones for _, renglones in partes):
            return None
        secciones = [f"## {titulo}\n\n" + "\n".join(renglones) for titulo, renglones in partes if renglones]
        nota = self.carpeta / f"{self.hoy}.md"
        escribir(nota, ("\n\n".join([f"# Novedades del {en_letra(self.hoy)}", *secciones]) + "\n").encode())
        escribir_json(self.archivo, [{**una, "dicha": self.hoy} for una in self.todas])
        return str(nota)
