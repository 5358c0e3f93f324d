"""Los documentos con que se cierra la auditoría, en borrador. Corre en su carpeta.

cierre.py memorandum|gobierno|socio|manifestaciones|junta [--docx ARCHIVO] [--ejercicio E]
    el memorándum de finalización, la comunicación con los encargados del gobierno, el resumen para el socio, la carta de
    manifestaciones, y la junta de cierre con su minuta; lo que les falta va entre corchetes
cierre.py donde --titulo T [--ejercicio E]      la ruta del que se sella con el legajo, que es el que se completa; null si no está
"""

from functools import partial

from comun import correr, donde, exigir, opciones, responder, responder_escrito

CUALES = ("memorandum", "gobierno", "socio", "manifestaciones", "junta")


def escribir(cual: str, args: list[str]) -> None:
    from firma.cierre.escritos import escrito

    dadas = opciones(args, ["ejercicio", "docx"])
    responder_escrito(dadas, escrito(*donde(dadas), cual))


def en_el_legajo(args: list[str]) -> None:
    from firma.cierre.dejado import CARPETA
    from fuentes.ligas import indice

    dadas = opciones(args, ["ejercicio", "titulo"])
    (titulo,) = exigir(dadas, "titulo")
    casa = indice.casa(*donde(dadas))
    suyos = (casa / CARPETA).glob("*.docx") if casa else ()
    responder({"ruta": next((str(uno) for uno in suyos if uno.stem == titulo), None)})


if __name__ == "__main__":
    correr({**{cual: partial(escribir, cual) for cual in CUALES}, "donde": en_el_legajo})
