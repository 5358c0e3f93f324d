"""Un PDF sencillo, de puro texto: lo que un banco o un cliente habría mandado."""

from collections.abc import Iterable

ALTO = 792
ANCHO = 612
MARGEN = 46
RENGLON = 12
POR_PAGINA = (ALTO - 2 * MARGEN) // RENGLON - 3


def cifra(centavos: int) -> str:
    return f"{centavos / 100:,.2f}"


def _texto(dicho: str) -> bytes:
    limpio = dicho.encode("cp1252", "replace")
    return b"(" + limpio.replace(b"\\", b"\\\\").replace(b"(", b"\\(").replace(b")", b"\\)") + b")"


def _pagina(titulo: str, renglones: list[str], n: int, de: int) -> bytes:
    partes = [
        b"BT /T 14 Tf %d %d Td %s Tj ET" % (MARGEN, ALTO - MARGEN, _texto(titulo)),
        b"BT /L 8.5 Tf %d TL %d %d Td" % (RENGLON, MARGEN, ALTO - MARGEN - 2 * RENGLON),
        *(_texto(renglon) + b" Tj T*" for renglon in renglones),
        b"ET",
        b"BT /L 7.5 Tf %d %d Td %s Tj ET" % (ANCHO - 130, MARGEN - 20, _texto(f"Página {n} de {de}")),
    ]
    return b"\n".join(partes)


def pdf(titulo: str, renglones: Iterable[str]) -> bytes:
    """En letra de ancho parejo, para que las columnas queden derechas. Caben 100 letras por renglón."""
    todos = list(renglones)
    paginas = [todos[n : n + POR_PAGINA] for n in range(0, len(todos), POR_PAGINA)] or [[]]
    hijas = b" ".join(b"%d 0 R" % (5 + 2 * n) for n in range(len(paginas)))
    letra = b"<</Type/Font/Subtype/Type1/BaseFont/%s/Encoding/WinAnsiEncoding>>"
    objetos = [
        b"<</Type/Catalog/Pages 2 0 R>>",
        b"<</Type/Pages/Count %d/Kids[%s]/MediaBox[0 0 %d %d]/Resources<</Font<</L 3 0 R/T 4 0 R>>>>>>"
        % (len(paginas), hijas, ANCHO, ALTO),
        letra % b"Courier",
        letra % b"Helvetica-Bold",
    ]
    for n, suyos in enumerate(paginas, 1):
        dicho = _pagina(titulo, suyos, n, len(paginas))
        objetos.append(b"<</Type/Page/Parent 2 0 R/Contents %d 0 R>>" % (len(objetos) + 2))
        objetos.append(b"<</Length %d>>stream\n%s\nendstream" % (len(dicho), dicho))
    hecho, lugares = b"%PDF-1.4\n", []
    for n, objeto in enumerate(objetos, 1):
        lugares.append(len(hecho))
        hecho += b"%d 0 obj%s\nendobj\n" % (n, objeto)
    indice = b"".join(b"%010d 00000 n \n" % lugar for lugar in lugares)
    total = len(objetos) + 1
    return hecho + b"xref\n0 %d\n0000000000 65535 f \n%strailer<</Size %d/Root 1 0 R>>\nstartxref\n%d\n%%%%EOF\n" % (
        total,
        indice,
        total,
        len(hecho),
    )
