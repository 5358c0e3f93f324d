"""La balanza que dio la empresa contra la que le mandó al SAT, mes por mes y cuenta por cuenta. Corre en la carpeta de la auditoría.

contaelec.py revisar    lo que no coincide queda en un pendiente, siempre el mismo; si puede ser un fraude, el socio que firma
    decide qué sigue
contaelec.py ejemplo    lo que diría de una empresa inventada

Acepta --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, opciones, responder


def revisar(args: list[str]) -> None:
    from dudas import indicios
    from fuentes.balanzas.revisar import revisar as comparar

    trabajo, ejercicio = donde(opciones(args, ["ejercicio"]))
    # Antes de comparar, lo que alguien haya borrado vuelve a su lugar.
    indicios.reponer(trabajo, ejercicio)
    hecho = comparar(trabajo, ejercicio)
    if hecho["no_coinciden"]:
        indicios.anotar(trabajo, ejercicio)
    responder(hecho)


def ejemplo(args: list[str]) -> None:
    from fuentes.balanzas.ejemplo import ejemplo as inventado

    opciones(args, [])
    responder(inventado())


if __name__ == "__main__":
    correr({"revisar": revisar, "ejemplo": ejemplo})
