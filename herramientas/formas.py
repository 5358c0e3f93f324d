"""Le escribe a la aplicación, en TypeScript, lo que un módulo del plugin describe de lo que cruza entre los dos.

    python3 herramientas/formas.py plugin/papeles/revision/aprobacion.py
"""

import ast
import sys

DE_PYTHON = {"str": "string", "int": "number", "float": "number", "bool": "boolean", "None": "null", "Any": "unknown"}


def tipo(dicho: ast.expr) -> str:
    if isinstance(dicho, ast.BinOp):
        return f"{tipo(dicho.left)} | {tipo(dicho.right)}"
    if isinstance(dicho, ast.Subscript):
        de, dentro = ast.unparse(dicho.value), dicho.slice
        if de == "NotRequired":
            return tipo(dentro)
        if de == "list":
            return f"readonly ({tipo(dentro)})[]" if isinstance(dentro, ast.BinOp) else f"readonly {tipo(dentro)}[]"
        if de == "dict" and isinstance(dentro, ast.Tuple):
            return f"Readonly<Record<{', '.join(map(tipo, dentro.elts))}>>"
        if de == "Literal":
            return " | ".join(map(tipo, dentro.elts if isinstance(dentro, ast.Tuple) else [dentro]))
        raise SystemExit(f"No sé decir {ast.unparse(dicho)} en TypeScript.")
    if isinstance(dicho, ast.Constant) and dicho.value is not None:
        return {True: "true", False: "false"}.get(dicho.value) or repr(dicho.value)
    escrito = ast.unparse(dicho)
    return DE_PYTHON.get(escrito, escrito)


def su_nota(nodo: ast.stmt | None) -> str | None:
    if isinstance(nodo, ast.Expr) and isinstance(nodo.value, ast.Constant) and isinstance(nodo.value.value, str):
        return " ".join(nodo.value.value.split())
    return None


def clase(una: ast.ClassDef) -> list[str]:
    de = [ast.unparse(base) for base in una.bases if ast.unparse(base) != "Forma"]
    renglones = [f"/** {nota} */"] if (nota := su_nota(una.body[0])) else []
    renglones.append(f"export interface {una.name} {f'extends {de[0]} ' if de else ''}{{")
    for campo, sigue in zip(una.body, [*una.body[1:], None], strict=True):
        if not isinstance(campo, ast.AnnAssign):
            continue
        if nota := su_nota(sigue):
            renglones.append(f"  /** {nota} */")
        puede_faltar = campo.value is not None or ast.unparse(campo.annotation).startswith("NotRequired[")
        renglones.append(f"  {ast.unparse(campo.target)}{'?' if puede_faltar else ''}: {tipo(campo.annotation)};")
    return [*renglones, "}"]


def escribir(ruta: str) -> str:
    with open(ruta, encoding="utf-8") as archivo:
        arbol = ast.parse(archivo.read())
    partes = [f"// Lo escribe «npm run forma» de {ruta}: se cambia allá."]
    for nodo in arbol.body:
        if isinstance(nodo, ast.ClassDef):
            partes.append("\n".join(clase(nodo)))
        elif isinstance(nodo, ast.Assign):
            partes.append(f"export type {ast.unparse(nodo.targets[0])} = {tipo(nodo.value)};")
    return "\n\n".join(partes) + "\n"


if __name__ == "__main__":
    sys.stdout.reconfigure(encoding="utf-8")
    sys.stdout.write(escribir(sys.argv[1]))
