"""Lo que escribió la preparación y sirve a todas: la ficha de la empresa, las fuentes del año y el mapa de cada rubro."""

import re
import unicodedata
from pathlib import Path
from typing import Any

from expediente import Falla, ficha
from expediente.archivos import escribir
from expediente.candado import candado
from expediente.tiempos import ahora, en_texto

SUYOS = r'(?:ANCLAJE|MAPA)_[^/\\:*?"<>|\x00-\x1f]{1,150}\.md'
FICHA = "EMPRESA"
# Uno más largo no lo escribió la preparación.
TOPE = 2**20


def _nombre(ruta: Path) -> str:
    """En una Mac las letras con acento se guardan de otro modo: es el mismo archivo."""
    return unicodedata.normalize("NFC", ruta.name)


def _rutas(trabajo: Path) -> dict[str, Path]:
    suyas = {_nombre(ruta): ruta for ruta in sorted(trabajo.glob("*.md")) if re.fullmatch(SUYOS, _nombre(ruta))}
    # La ficha lleva el nombre de la empresa, que puede ser otro en cada compu.
    return {FICHA: ficha.archivo(trabajo), **suyas}


def _texto(ruta: Path) -> str | None:
    try:
        return ficha.lo_que_dice(ruta) or None if ruta.stat().st_size <= TOPE else None
    except (OSError, ValueError, Falla):
        return None


def _dice(trabajo: Path, nombre: str, ruta: Path) -> str | None:
    texto = _texto(ruta)
    return ficha.como_todas(trabajo, texto) if texto and nombre == FICHA else texto


def leer(trabajo: Path) -> dict[str, tuple[str, str]]:
    """Lo que dice cada uno, y desde cuándo."""
    return {
        nombre: (texto, en_texto(ruta.stat().st_mtime))
        for nombre, ruta in _rutas(trabajo).items()
        if (texto := _dice(trabajo, nombre, ruta)) is not None
    }


def sano(nombre: str, texto: Any) -> bool:
    return isinstance(texto, str) and 0 < len(texto) <= TOPE and (nombre == FICHA or bool(re.fullmatch(SUYOS, nombre)))


def como_se_llama(trabajo: Path, nombre: str) -> str:
    return _nombre(_rutas(trabajo)[nombre])


def como_se_dice(nombre: str) -> str:
    """Nunca por su archivo: `ANCLAJE_2026.md` es “la guía de fuentes de 2026”."""
    if nombre == FICHA:
        return "la ficha de la empresa"
    dicho = nombre.removesuffix(".md").replace("_", " ")
    if guia := re.fullmatch(r"ANCLAJE .*?(\d{4})", dicho):
        return f"la guía de fuentes de {guia[1]}"
    if mapa := re.fullmatch(r"MAPA .*?((?:19|20)\d\d) (.+)", dicho):
        return f"el mapa del rubro {mapa[2]} ({mapa[1]})"
    return f"“{dicho}”"


def poner(trabajo: Path, nombre: str, antes: str | None, texto: str) -> bool:
    """Sólo si sigue como estaba. Contesta si quedó."""
    with candado(trabajo):
        ruta = _rutas(trabajo).get(nombre) or trabajo / nombre
        # El que no se deja leer, o es enorme, también dice algo.
        sin_leer = antes is None and ruta.exists() and ruta.stat().st_size > 0
        if ruta.is_symlink() or sin_leer or (ruta.exists() and _dice(trabajo, nombre, ruta) != antes):
            return False
        escribir(ruta, (ficha.con_su_nombre(trabajo, texto) if nombre == FICHA else texto).encode())
        if nombre == FICHA:
            ficha.anotar_su_estado(trabajo, texto, antes or "")
    return True


def guardar_copia(trabajo: Path, nombre: str, texto: str) -> str:
    """Lo que decía aquí, completo, antes de que valga lo de otra compu. Contesta dónde quedó."""
    nombre = nombre if nombre.endswith(".md") else f"{nombre}.md"
    suya = f"_control/reemplazados/{ahora().replace(':', '')} {nombre}"
    escribir(Path(trabajo, suya), texto.encode())
    return suya
