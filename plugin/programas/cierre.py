"""Los documentos con que se cierra la auditoría, en borrador. Corre en su carpeta.

cierre.py memorandum|gobierno|socio|manifestaciones|junta [--docx ARCHIVO] [--ejercicio E]
    el memorándum de finalización, la comunicación con los encargados del gobierno, el resumen para el socio, la carta de
    manifestaciones, y la junta de cierre con su minuta; lo que les falta va entre corchetes
"""

from functools import partial

from comun import correr, donde, opciones, responder_escrito

CUALES = ("memorandum", "gobierno", "socio", "manifestaciones", "junta")


def escribir(cual: str, args: list[str]) -> None:
    from firma.cierre.escritos import escrito

    dadas = opciones(args, ["ejercicio", "docx"])
    responder_escrito(dadas, escrito(*donde(dadas), cual))


if __name__ == "__main__":
    correr({cual: partial(escribir, cual) for cual in CUALES})
