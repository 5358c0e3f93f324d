"""Lo que ya se vio de la herramienta en las auditorías de esta compu y en las copias de las demás.

De un papel salen su nombre y su ficha si no dicen de quién es: ni una palabra del nombre de una empresa, ni una cifra larga. Los
demás sólo se cuentan.
"""

import json
import re
from contextlib import suppress
from dataclasses import dataclass, field
from pathlib import Path
from typing import Any

from cimientos import PLUGIN
from expediente import Falla, alta, ficha
from expediente.archivos import leer_json
from expediente.nombres import DE_SOCIEDAD, palabras, plano
from papeles.tutor.fichas import Ficha, de_varemo, todas

APROBADO = "revisado"
_CIFRA_LARGA = re.compile(r"\d{4}|\d,\d{3}")
_DE_TODAS = {
    "sociedad",
    "anonima",
    "capital",
    "variable",
    "empresa",
    "compania",
    "servicios",
    "grupo",
    "mexico",
    *DE_SOCIEDAD,
    "de",
    "del",
    "el",
    "la",
    "los",
    "las",
    "en",
    "con",
    "por",
    "para",
    "sin",
    "al",
    "su",
}
_DENTRO = 5
"""Desde cuántas letras una palabra se busca también pegada a otras: «VentasEspiga»."""


def nombra(texto: str, empresas: set[str]) -> bool:
    """Si dice algo del nombre de alguna."""
    dicho, suyas = (
        plano(texto),
        {palabra for empresa in empresas for palabra in palabras(empresa) if len(palabra) > 1} - _DE_TODAS,
    )
    sueltas = {*palabras(texto.replace("_", " "))}
    return any(una in sueltas or (len(una) >= _DENTRO and una in dicho) for una in suyas)


def sin_datos(texto: str, empresas: set[str]) -> bool:
    return not _CIFRA_LARGA.search(texto) and not nombra(texto, empresas)


@dataclass
class DeUnPapel:
    nombre: str
    comparado: int = 0
    """En cuántas auditorías se comparó con el del equipo."""
    iguales: int = 0
    aprobado: int = 0
    corregido: int = 0


@dataclass
class Reunido:
    auditorias: set[tuple[str, str]] = field(default_factory=set)
    """Cada empresa con su año."""
    contados: set[tuple[str, ...]] = field(default_factory=set)
    fichas: dict[str, Ficha] = field(default_factory=dict)
    papeles: dict[str, DeUnPapel] = field(default_factory=dict)
    en_las_pruebas: list[dict[str, Any]] = field(default_factory=list)
    """Lo que se comparó antes de publicar esta versión."""
    empresas: set[str] = field(default_factory=set)
    sin_leer: set[Path] = field(default_factory=set)
    """Las que no se encuentran, no contestan o tienen algo dañado."""

    @property
    def comparados(self) -> list[DeUnPapel]:
        return [uno for uno in self.papeles.values() if uno.comparado]


def _anios(hecho: Reunido, carpeta: Path, registro: str) -> dict[str, dict[str, Any]]:
    """Una auditoría que no se deja leer no se lleva a las demás."""
    dicho: Any = None
    try:
        dicho = leer_json(carpeta / "_control" / registro)
    except (Falla, OSError):
        hecho.sin_leer.add(carpeta)
    anios = dicho.get("ejercicios") if isinstance(dicho, dict) else None
    return {ano: suyo for ano, suyo in anios.items() if isinstance(suyo, dict)} if isinstance(anios, dict) else {}


def _papeles(suyo: dict[str, Any]) -> list[dict[str, Any]]:
    lista = suyo.get("papeles")
    return [uno for uno in lista if isinstance(uno, dict)] if isinstance(lista, list) else []


def _sumar(hecho: Reunido, carpeta: Path) -> bool:
    """Contesta si se puede usar lo suyo: sin saber cómo se llama su empresa, cualquiera de sus papeles podría decirlo."""
    suya: Any = []
    with suppress(Falla, OSError):
        suya = leer_json(carpeta / "_control" / "alta.json") or {}
    if not isinstance(suya, dict):
        hecho.empresas.add(carpeta.name)
        hecho.sin_leer.add(carpeta)
        return False
    empresa = str(suya.get("empresa") or carpeta.name)
    # Sus papeles pueden decir el nombre de antes, o el completo.
    hecho.empresas |= {empresa, ficha.razon_social(carpeta, suya), *alta.nombres(suya)}

    def de(que: str, ano: str, papel: dict[str, Any]) -> DeUnPapel | None:
        """Una vez cada uno: la auditoría que llevan dos compus llega por las dos."""
        nombre = str(papel.get(que) or "")
        cual = (que, plano(empresa), ano, str(papel.get("rubro")), plano(nombre))
        if not plano(nombre) or cual in hecho.contados:
            return None
        hecho.contados.add(cual)
        return hecho.papeles.setdefault(plano(nombre), DeUnPapel(nombre))

    for ano, suyo in _anios(hecho, carpeta, "avance.json").items():
        hecho.auditorias.add((plano(empresa), ano))
        for papel in _papeles(suyo):
            if papel.get("estado") == APROBADO and (uno := de("nombre", ano, papel)):
                uno.aprobado += 1
                uno.corregido += bool(papel.get("corregido"))
    for ano, suyo in _anios(hecho, carpeta, "contra_equipo.json").items():
        for papel in _papeles(suyo):
            comparacion = papel.get("comparacion")
            if isinstance(comparacion, dict) and comparacion.get("estado") and (uno := de("papel", ano, papel)):
                uno.comparado += 1
                uno.iguales += not comparacion.get("diferencias") and not comparacion.get("solo_uno")
    return True


def reunir(trabajos: list[Path], copias: list[Path], ausentes: list[Path]) -> Reunido:
    """De las `ausentes`, que no se encuentran o no contestan, sólo se sabe cómo se llama su carpeta."""
    hecho = Reunido(empresas={una.name for una in ausentes}, sin_leer={*ausentes})
    for carpeta in (*trabajos, *copias):
        if _sumar(hecho, carpeta) and carpeta in trabajos:
            hecho.fichas = todas(carpeta) | hecho.fichas
    # Quien aprueba la herramienta puede no llevar ninguna auditoría en su compu.
    hecho.fichas = de_varemo() | hecho.fichas
    try:
        probado = json.loads(Path(PLUGIN, "comparados_en_pruebas.json").read_text(encoding="utf-8"))
    except (OSError, ValueError):
        probado = {}
    hecho.en_las_pruebas = probado.get("papeles", []) if isinstance(probado, dict) else []
    return hecho
