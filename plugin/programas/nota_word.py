"""Un texto en Markdown, como documento de Word.

nota_word.py --desde - --docx RUTA [--encabezado TEXTO]

Si corre en la carpeta de una auditoría, arriba de cada página va de qué empresa y ejercicio es. Una copia no tiene
carpeta: lo dice con `--encabezado`.
"""

import sys
from pathlib import Path

from comun import Falla, correr_sola, donde, entrada, exigir, opciones, responder


def _de_cual() -> str:
    from expediente import ficha

    try:
        trabajo, ejercicio = donde({})
        return f"{ficha.razon_social(trabajo)} · Ejercicio {ejercicio}"
    except Falla:
        return ""


def nota(args: list[str]) -> None:
    from cimientos.formato.documento import escribir

    dadas = opciones(args, ["desde", "docx", "encabezado"])
    desde, docx = exigir(dadas, "desde", "docx")
    try:
        texto = entrada() if desde == "-" else Path(desde).read_text(encoding="utf-8-sig")
    except (OSError, ValueError) as error:
        raise Falla("No se pudo leer lo que va en el documento.") from error
    if not texto.strip():
        raise Falla("No hay nada que poner en el documento.")
    escribir(Path(docx), texto, dadas.get("encabezado") or _de_cual())
    responder({"ok": True})


if __name__ == "__main__":
    correr_sola(nota, sys.argv[1:])
