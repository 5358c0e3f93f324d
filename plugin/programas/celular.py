"""Los celulares con que cada quien sigue las auditorías del despacho. Sólo lo corre la aplicación.

celular.py emparejar        un código que sirve una sola vez: {qr, vence, liga}
celular.py lista            {todos, epoca, celulares}
celular.py quitar --id ID   ese celular ya no entra, desde este momento
celular.py llave            cambia la de las copias: todos los celulares se emparejan otra vez
celular.py ejemplo          un código que no abre nada
"""

import re
from typing import Any

from comun import Accion, Falla, correr, exigir, o_su_falla, opciones


def _sola(cual: str) -> Accion:
    def accion(args: list[str]) -> None:
        from distancia.celular import celulares, emparejar

        opciones(args, [])
        acciones = {
            "emparejar": emparejar.emparejar,
            "ejemplo": emparejar.ejemplo,
            "lista": celulares.lista,
            "llave": celulares.cambiar_llave,
        }
        o_su_falla(acciones[cual])

    return accion


def quitar(args: list[str]) -> None:
    from distancia.celular import celulares

    (id,) = exigir(opciones(args, ["id"]), "id")

    def hacer() -> dict[str, Any]:
        if not re.fullmatch(r"cel_[0-9a-f]{32}", id):
            raise Falla("No encontré ese celular.")
        return celulares.quitar(id)

    o_su_falla(hacer)


if __name__ == "__main__":
    correr({**{cual: _sola(cual) for cual in ("emparejar", "lista", "llave", "ejemplo")}, "quitar": quitar})
