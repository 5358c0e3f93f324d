"""Lo que una auditoría trae ya decidido, sellado una vez. Lo corre la aplicación cuando una persona la abre aquí.

sellos.py recibir     sella lo aprobado y lo autorizado que no lleve un sello de esta compu; el sello lo dice
"""

from pathlib import Path

from comun import correr, la_persona, opciones, responder


def recibir(args: list[str]) -> None:
    from expediente import alta
    from expediente.candado import candado
    from papeles.revision.recibir import sellar_lo_que_trae

    opciones(args, [])
    la_persona()
    trabajo = alta.auditoria_de(Path.cwd())
    with candado(trabajo):
        responder({"ok": True, "sellados": sellar_lo_que_trae(trabajo)})


if __name__ == "__main__":
    correr({"recibir": recibir})
