"""Un libro de Excel por dentro."""

from xml.etree.ElementTree import fromstring
from zipfile import ZipFile

from cimientos.formato.lectura.elementos import atributo, relaciones, todos
from cimientos.formato.partes import la_principal


def hojas_de(partes: ZipFile) -> list[tuple[str, str, str]]:
    """De cada una, su nombre, si se ve y su parte."""
    principal = la_principal(partes, "xl/workbook.xml")
    raiz, lleva = fromstring(partes.read(principal)), relaciones(partes, principal)
    return [(h.get("name", ""), h.get("state", "visible"), lleva[atributo(h, "id")][1]) for h in todos(raiz, "sheet")]


def una_por_una(rango: str) -> list[str]:
    """LibreOffice escribe una liga por celda donde había una por renglón."""
    from openpyxl.utils import get_column_letter, range_boundaries

    c1, f1, c2, f2 = range_boundaries(rango)
    if not (c1 and f1 and c2 and f2) or (c2 - c1 + 1) * (f2 - f1 + 1) > 10_000:
        return [rango]
    return [f"{get_column_letter(c)}{f}" for f in range(f1, f2 + 1) for c in range(c1, c2 + 1)]
