"""El legajo cerrado en un solo PDF. Corre en la carpeta de la auditoría, y a él no lo toca.

legajo_pdf.py armar --salida RUTA

Acepta --ejercicio; sin él, es el único que sigue abierto.
"""

from pathlib import Path

from comun import correr, donde, exigir, opciones, responder


def armar(args: list[str]) -> None:
    from firma.legajo.en_pdf.armar import armar as armar_el_pdf

    dadas = opciones(args, ["ejercicio", "salida"])
    (salida,) = exigir(dadas, "salida")
    responder({"ok": True, **armar_el_pdf(*donde(dadas), Path(salida))})


if __name__ == "__main__":
    correr({"armar": armar})
