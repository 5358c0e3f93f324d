"""El programa de trabajo en Excel: un renglón por papel, al día con el avance.

Lo que alguien agregue en otras columnas, u otras hojas, se queda como está.
"""

from io import BytesIO
from pathlib import Path
from typing import Any

from openpyxl import Workbook, load_workbook
from openpyxl.styles import Alignment, Font, PatternFill

from expediente import Falla, avance
from expediente.archivos import escribir, escribir_json, leer_json
from expediente.nombres import plano
from papeles.revision import aprobados
from papeles.revision.abierto import abierto

HOJA = "Programa de trabajo"
COLUMNAS = {"Clave": 9, "Rubro": 30, "Papel": 46, "Cómo va": 20, "Desde": 13, "Qué falta": 60, "Lo aprobó": 24}
ESTADOS = {
    "pendiente": "Por hacer",
    "espera": "Espera información",
    "por_instruir": "Por instruir",
    "en_fila": "En fila",
    "elaborando": "Elaborando",
    "por_calificar": "Por calificar",
    "calificando": "Calificando",
    "por_corregir": "Por corregir",
    "listo": "Terminado",
    "revisado": "Revisado",
}


def _registro(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "programa.json")


def lugar(trabajo: Path) -> Path:
    """El libro que dice su registro, que siempre está dentro de la carpeta de trabajo."""
    ruta = _registro(trabajo)
    libro = (leer_json(ruta) or {}).get("libro") if ruta.exists() else None
    suyo = Path(trabajo, str(libro or "")).resolve()
    if not libro or not suyo.is_relative_to(Path(trabajo).resolve()) or not suyo.is_file():
        raise Falla("Esta auditoría no tiene su programa de trabajo en Excel.")
    return suyo


def _renglones(trabajo: Path, ejercicio: str) -> list[list[str]]:
    del_ano = aprobados.leer(trabajo, ejercicio)
    return [
        [
            str(papel.get("rubro", "")),
            avance.nombre_del_rubro(del_ano, papel.get("rubro", "")),
            str(papel.get("nombre", "")),
            ESTADOS.get(papel.get("estado"), str(papel.get("estado", ""))),
            str(papel.get("desde", ""))[:10],
            str(papel.get("nota") or ""),
            str((papel.get("aprobacion") or {}).get("quien") or ""),
        ]
        for papel in del_ano["papeles"]
    ]


def _escribir(celda: Any, texto: str) -> None:
    celda.value = texto or None
    # Un nombre o una nota que empieza con «=» es texto, no una fórmula.
    if texto:
        celda.data_type = "s"


def _anotar(libro: Any, renglones: list[list[str]]) -> int:
    """Pone cada papel en su renglón, el que ya tenía o uno nuevo; contesta cuántos cambiaron."""
    hoja = libro[HOJA] if HOJA in libro.sheetnames else libro.worksheets[0]
    lugares = {
        (plano(fila[0].value), plano(fila[2].value)): fila[0].row for fila in hoja.iter_rows(min_row=2, max_col=3)
    }
    cambiaron, siguiente = 0, max([1, *(fila for clave, fila in lugares.items() if any(clave))]) + 1
    for renglon in renglones:
        fila = lugares.get((plano(renglon[0]), plano(renglon[2])))
        if fila is None:
            fila, siguiente = siguiente, siguiente + 1
        celdas = [hoja.cell(fila, columna) for columna in range(1, len(renglon) + 1)]
        if [str(celda.value or "") for celda in celdas] == renglon:
            continue
        cambiaron += 1
        for celda, texto in zip(celdas, renglon, strict=True):
            _escribir(celda, texto)
            celda.alignment = Alignment(vertical="top", wrap_text=True)
    return cambiaron


def _guardar(libro: Any, ruta: Path) -> None:
    contenido = BytesIO()
    libro.save(contenido)
    escribir(ruta, contenido.getvalue())


def crear(trabajo: Path, ejercicio: str) -> Path:
    """Lo arma en la carpeta de trabajo; si ya estaba, se queda el que hay."""
    if _registro(trabajo).exists():
        return lugar(trabajo)
    libro = Workbook()
    hoja = libro.active
    hoja.title = HOJA
    hoja.append(list(COLUMNAS))
    for celda, ancho in zip(hoja[1], COLUMNAS.values(), strict=True):
        celda.font = Font(bold=True)
        celda.fill = PatternFill("solid", fgColor="DCE6FA")
        hoja.column_dimensions[celda.column_letter].width = ancho
    hoja.freeze_panes = "D2"
    _anotar(libro, _renglones(trabajo, ejercicio))
    hoja.auto_filter.ref = hoja.dimensions
    ruta = Path(trabajo, f"Programa de trabajo {ejercicio}.xlsx")
    if ruta.exists():
        raise Falla(f"Ya hay un archivo “{ruta.name}” en la carpeta de trabajo: cámbiale el nombre.")
    _guardar(libro, ruta)
    escribir_json(_registro(trabajo), {"libro": ruta.name})
    return ruta


def sincronizar(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    ruta = lugar(trabajo)
    try:
        libro = load_workbook(ruta)
    except PermissionError:
        return {"estado": "abierto", "por_anotar": 0}
    except Exception as error:
        raise Falla("El programa de trabajo en Excel no se puede leer: revisa que abra.") from error
    cambiaron = _anotar(libro, _renglones(trabajo, ejercicio))
    if not cambiaron:
        return {"estado": "al_dia", "por_anotar": 0}
    if abierto(ruta):
        return {"estado": "abierto", "por_anotar": cambiaron}
    try:
        _guardar(libro, ruta)
    except PermissionError:
        return {"estado": "abierto", "por_anotar": cambiaron}
    return {"estado": "al_dia", "por_anotar": 0, "anotados": cambiaron}
