"""Lo que el plugin nombra y nadie define. Python no lo dice hasta que alguien pasa por ahí."""

import ast
import builtins
import sys
from pathlib import Path
from symtable import symtable

DE_PYTHON = {*dir(builtins), "__file__"}


def sin_definir(ruta: Path) -> list[str]:
    dicho = ruta.read_text(encoding="utf-8")
    tablas, hay, usan = [symtable(dicho, ruta.name, "exec")], {*DE_PYTHON}, set()
    for tabla in tablas:
        tablas += tabla.get_children()
        for uno in tabla.get_symbols():
            if uno.is_global() and uno.is_referenced():
                usan.add(uno.get_name())
            if (tabla is tablas[0] or uno.is_declared_global()) and (uno.is_assigned() or uno.is_imported()):
                hay.add(uno.get_name())
    if not (faltan := usan - hay):
        return []
    donde = (nodo for nodo in ast.walk(ast.parse(dicho)) if isinstance(nodo, ast.Name) and nodo.id in faltan)
    return [f"{ruta.as_posix()}({nodo.lineno},{nodo.col_offset + 1}): nadie define “{nodo.id}”." for nodo in donde]


if __name__ == "__main__":
    faltas = [falta for ruta in sorted(Path("plugin").rglob("*.py")) for falta in sin_definir(ruta)]
    sys.exit("\n".join(faltas) or None)
