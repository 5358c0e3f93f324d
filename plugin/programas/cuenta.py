"""La cuenta del despacho, como la ve su nube.

cuenta.py socios --json      quiénes pueden firmar
"""

from comun import correr, opciones, responder

from cimientos.nube.socios import socios


def ver_socios(args: list[str]) -> None:
    opciones(args, [])
    responder({"lista": socios()})


if __name__ == "__main__":
    correr({"socios": ver_socios})
