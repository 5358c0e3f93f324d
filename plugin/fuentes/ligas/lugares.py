"""En qué parte de su documento está una cifra, para abrirlo ahí: la página de un PDF, el renglón de una balanza.

    "cuenta 1102" de Balanza.xlsx        'Balanza'!A14:F14    el renglón que dice 1102
    "enero" de Facturas.xlsx, $81,200    'Por mes'!A4:E4      de los que dicen enero, el que trae esa cifra
    "enero" de Gastos.xlsx, $48,000      'Gastos'!A9:M9       enero es el título de una columna: el que la trae ahí
    "página 3, saldo final" de un PDF    page=3

Si no se sabe cuál es, el documento se abre desde su principio.
"""

import re
from contextlib import closing
from pathlib import Path
from typing import Any, NamedTuple

from openpyxl.utils import get_column_letter

from cimientos.formato.abrir import para_leer
from cimientos.formato.cifra import cifra
from cimientos.formato.comprimido import NO_SE_LEE
from expediente.nombres import plano

# Uno más grande tarda demasiado en leerse para sólo saber su renglón.
LO_MAS_GRANDE = 4_000_000
_PAGINA = re.compile(r"\b(?:p[áa]gina|p[áa]g\.?|p\.) ?(\d+)\b", re.IGNORECASE)
_SOLO_CELDA = re.compile(r"\bcelda (\$?[A-Z]{1,3}\$?\d+)\b", re.IGNORECASE)
_CELDA = re.compile(r"(?P<hoja>[^!,]+)!(?P<celdas>\$?[A-Z]{1,3}\$?\d+)\b")
_RENGLON = re.compile(r"\brengl[oó]n (\d+)\b", re.IGNORECASE)
# Una cuenta o un folio no llevan centavos.
_CON_CENTAVOS = re.compile(r"\d\.\d\d(?!\d)")

# Su hoja y su número.
Fila = tuple[str, int]


class _Libro(NamedTuple):
    anchos: dict[str, int]
    # En qué filas está lo que dice cada celda, y cada cifra.
    dichos: dict[str, list[Fila]]
    cifras: dict[float, list[Fila]]
    # Las que no traen ninguna cifra: los títulos de una tabla.
    titulos: set[Fila]

    def filas(self, hoja: str, de: int, a: int) -> str:
        return f"'{_citada(hoja)}'!A{de}:{get_column_letter(max(1, self.anchos[hoja]))}{a}"


def _sin_signo(cifra: float) -> float:
    return round(abs(cifra), 2)


def _cifra(valor: Any) -> float | None:
    """También la que un sistema exportó como texto: “$1,234.50”."""
    if isinstance(valor, str) and _CON_CENTAVOS.search(valor) and (dicha := cifra(valor)):
        valor = float(dicha.valor)
    return _sin_signo(valor) if isinstance(valor, int | float) else None


def _citada(hoja: str) -> str:
    return hoja.replace("'", "''")


class Lugares:
    def __init__(self) -> None:
        self._leidos: dict[Path, _Libro] = {}

    def de(self, documento: Path, lugar: str, cifra: float | None = None) -> str:
        """Lo que va después del # en su liga; vacío, desde el principio."""
        if documento.suffix.lower() == ".pdf":
            pagina = _PAGINA.search(lugar)
            return f"page={pagina[1]}" if pagina else ""
        if documento.suffix.lower() not in (".xlsx", ".xlsm") or not lugar:
            return ""
        if documento not in self._leidos:
            self._leidos[documento] = _leer(documento)
        return _en_el_libro(self._leidos[documento], lugar, cifra)


def _nombradas(lugar: str, hojas: dict[str, str]) -> list[str]:
    """Las hojas que se dicen con todas sus letras: “cuenta 1102” no nombra a la “02”, ni “BBVA USD” a la “BBVA”."""
    dicho, suyas = plano(lugar), []
    for nombre in sorted(hojas, key=len, reverse=True):
        entera = re.compile(rf"(?<!\w){re.escape(nombre)}(?!\w)")
        if nombre and entera.search(dicho):
            suyas.append(hojas[nombre])
            dicho = entera.sub(" ", dicho)
    return suyas


def _su_renglon(
    libro: _Libro, lugar: str, cifra: float | None, entre: list[str], hojas: dict[str, str], con_la_cifra: bool
) -> str:
    """En esas hojas, el que dice eso; con `con_la_cifra`, sólo si además la trae."""
    traen = [fila for fila in libro.cifras.get(_sin_signo(cifra), ()) if fila[0] in entre] if cifra is not None else []
    la_unica = traen if cifra and len(traen) == 1 else []
    # Como lo dice, o sin la palabra que dice qué es: “cuenta 1102”, “factura A-1031”. El nombre de una hoja no es un renglón.
    for parte in (parte for parte in (lugar, *lugar.split(",")) if plano(parte) not in hojas):
        for dicho in (plano(parte), plano(parte).partition(" ")[2]):
            filas = [fila for fila in libro.dichos.get(dicho, ()) if fila[0] in entre]
            filas = [fila for fila in filas if fila in traen][:1] or ([] if con_la_cifra else filas)
            if la_unica and libro.titulos.issuperset(filas):
                continue
            if filas and filas[-1] == (filas[0][0], filas[0][1] + len(filas) - 1):
                return libro.filas(filas[0][0], filas[0][1], filas[-1][1])
    return next((libro.filas(hoja, fila, fila) for hoja, fila in la_unica), "")


def _en_el_libro(libro: _Libro, lugar: str, cifra: float | None) -> str:
    hojas = {plano(hoja): hoja for hoja in libro.anchos}
    if (celda := _CELDA.search(lugar)) and (suya := hojas.get(plano(celda["hoja"].strip("“”'\"")))):
        return f"'{_citada(suya)}'!{celda['celdas']}"
    nombradas, todas = _nombradas(lugar, hojas), [*libro.anchos]
    entre = nombradas or todas
    if len(entre) == 1:
        if celda := _SOLO_CELDA.search(lugar):
            return f"'{_citada(entre[0])}'!{celda[1].upper()}"
        if renglon := _RENGLON.search(lugar):
            return libro.filas(entre[0], int(renglon[1]), int(renglon[1]))
    # El que trae la cifra va antes que la hoja que se dice: su nombre puede estar ahí por otra cosa.
    return (
        _su_renglon(libro, lugar, cifra, entre, hojas, con_la_cifra=True)
        or _su_renglon(libro, lugar, cifra, todas, hojas, con_la_cifra=True)
        or _su_renglon(libro, lugar, cifra, entre, hojas, con_la_cifra=False)
        or (f"'{_citada(nombradas[0])}'!A1" if nombradas else "")
    )


def _leer(ruta: Path) -> _Libro:
    leido = _Libro({}, {}, {}, set())
    if not ruta.is_file() or ruta.stat().st_size > LO_MAS_GRANDE:
        return leido
    try:
        _apuntar(ruta, leido)
    except NO_SE_LEE:
        # Leído a medias, una cifra abriría otro renglón.
        return _Libro({}, {}, {}, set())
    return leido


def _apuntar(ruta: Path, leido: _Libro) -> None:
    with closing(para_leer(ruta)) as libro:
        for hoja in libro.worksheets:
            leido.anchos[hoja.title] = 1
            for fila, valores in enumerate(hoja.iter_rows(values_only=True), 1):
                llenas = [(n, valor) for n, valor in enumerate(valores, 1) if valor is not None]
                leido.anchos[hoja.title] = max([leido.anchos[hoja.title], *(n for n, _ in llenas[-1:])])
                for dicho in {plano(valor) for _, valor in llenas}:
                    leido.dichos.setdefault(dicho, []).append((hoja.title, fila))
                cifras = {cifra for _, valor in llenas if (cifra := _cifra(valor)) is not None}
                for cifra in cifras:
                    leido.cifras.setdefault(cifra, []).append((hoja.title, fila))
                if not cifras:
                    leido.titulos.add((hoja.title, fila))
