"""De dónde salió cada cifra de un papel: los documentos que cita, y su copia en esta compu."""

import os
from pathlib import Path
from typing import Any
from zipfile import BadZipFile

from expediente import alta
from expediente.nombres import plano
from papeles.hechura import corridas, entregas

HOJA = "Fuentes"
# El primero después de los títulos de esa hoja.
PRIMERO = 4
DE = {
    "cliente": "De la carpeta del cliente",
    "equipo": "De la carpeta del equipo",
    "legajo": "Del legajo del año pasado",
}


def _citados(papel: Path) -> list[tuple[str, str]]:
    """Cada documento con el lugar que se tomó de él, como los dice la última hoja del papel."""
    if papel.suffix not in (".xlsx", ".xlsm"):
        return []
    from openpyxl import load_workbook

    try:
        libro = load_workbook(papel, read_only=True, data_only=True)
    except (BadZipFile, KeyError, OSError, ValueError):
        return []
    try:
        if HOJA not in libro.sheetnames:
            return []
        filas = libro[HOJA].iter_rows(min_row=PRIMERO, max_col=2, values_only=True)
        return [(str(d).strip(), str(lugar or "").strip()) for d, lugar in filas if d]
    finally:
        libro.close()


def _copias(trabajo: Path, ejercicio: str) -> dict[str, list[tuple[str, str]]]:
    """Por el nombre de cada archivo copiado, de qué carpeta es y dónde quedó su copia."""
    espejos = alta.leer(trabajo)["ejercicios"].get(ejercicio, {}).get("espejos", {})
    halladas: dict[str, list[tuple[str, str]]] = {}
    for de in filter(espejos.get, DE):
        casa = os.path.join(espejos[de], "archivos")
        for carpeta, carpetas, archivos in os.walk(casa):
            carpetas.sort()
            donde = os.path.relpath(carpeta, casa)
            for archivo in sorted(archivos):
                dicho = DE[de] if donde == "." else f"{DE[de]}, en “{donde}”"
                halladas.setdefault(plano(archivo), []).append((dicho, os.path.join(carpeta, archivo)))
    return halladas


def fuentes(trabajo: Path, corrida: str) -> list[dict[str, Any]]:
    """
    `{archivo, de, lugar, ruta}`; sin `ruta`, su copia no está en esta compu. Un papel cita por nombre: si hay
    varios archivos con el mismo, van todos, cada uno con su carpeta.
    """
    papel = entregas.papel_de(trabajo, corrida)
    citados = _citados(papel) if papel else []
    if not citados:
        return []
    copias = _copias(trabajo, str(corridas.leer(trabajo, corrida).get("ejercicio") or ""))
    return [
        {"archivo": archivo, "de": de, "lugar": lugar, "ruta": ruta}
        for archivo, lugar in citados
        for de, ruta in copias.get(plano(archivo), [("", None)])
    ]
