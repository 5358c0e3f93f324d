"""La ficha de la empresa. Corre en la auditoría.

ficha.py encabezado       que diga quién la cambia y quién revisa lo que entra solo
"""

from pathlib import Path

from comun import correr, opciones, responder

from expediente import alta, ficha


def encabezado(args: list[str]) -> None:
    opciones(args, [])
    responder({"ok": True, "estado": ficha.poner_encabezado(alta.auditoria_de(Path.cwd()))})


if __name__ == "__main__":
    correr({"encabezado": encabezado})
