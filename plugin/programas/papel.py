"""Escribe el papel que se está haciendo, con el formato de la casa. Lo usa quien lo hace.

papel.py escribir --desde datos.json|-    deja en su mesa el libro y su nota de revisión

Los datos son {objetivo, procedimiento: [pasos], conclusion, revision: [{titulo, texto}],
hojas: [{nombre, columnas, renglones: [{celdas, fuente}], total: true}]}. Una fórmula es
{"formula": "=B{fila}-C{fila}"}.
"""

from pathlib import Path

from comun import correr, exigir, leer_desde, opciones, responder

from expediente.alta import auditoria_de


def escribir(args: list[str]) -> None:
    from papeles.hechura.escribir import escribir_papel

    pedido = leer_desde(*exigir(opciones(args, ["desde"]), "desde"))
    responder({"ok": True, **escribir_papel(auditoria_de(Path.cwd()), pedido)})


if __name__ == "__main__":
    correr({"escribir": escribir})
