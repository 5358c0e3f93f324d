"""De un papel ya hecho, en qué renglón concluye y qué ajustes propone: como está hoy, aunque alguien lo haya corregido."""

from contextlib import closing, suppress
from pathlib import Path
from typing import Any

from cimientos.formato import ajustes
from cimientos.formato.abrir import abrir_libro
from cimientos.formato.comprimido import NO_SE_LEE
from expediente.nombres import plano

CONCLUSION = ("conclusion", "conclusiones")


def _concluye(libro: Any) -> str:
    for hoja in libro.worksheets:
        for fila in hoja.iter_rows():
            for celda in fila:
                if isinstance(celda.value, str) and plano(celda.value).rstrip(": ") in CONCLUSION:
                    return f"'{hoja.title.replace(chr(39), chr(39) * 2)}'!{celda.coordinate}"
    return ""


def leer(entrega: Path) -> dict[str, Any]:
    """Vacío si no se pudo abrir, como el que Excel tiene abierto o pide contraseña: de ése no se sabe qué propone."""
    if entrega.suffix.lower() not in (".xlsx", ".xlsm"):
        return {"conclusion": "", "ajustes": []}
    with suppress(*NO_SE_LEE), closing(abrir_libro(entrega, read_only=True, data_only=True)) as libro:
        return {"conclusion": _concluye(libro), "ajustes": [*ajustes.leidos(libro)]}
    return {}


def ya_leido(dicho: dict[str, Any] | None) -> dict[str, Any] | None:
    """Lo que dice algo no se lee otra vez; de lo que no se pudo abrir, antes se anotaba que no proponía nada."""
    return dicho if dicho and (dicho.get("conclusion") or dicho.get("ajustes")) else None
