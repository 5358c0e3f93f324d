"""Las auditorías que llevan las compus del despacho.

auditorias.py lista --json                        todas, con quién lleva cada una; con `sin_compu`, ya nadie
auditorias.py anunciar --json [--trabajo T]…      estas son las que lleva esta compu; sin ninguna, no lleva
                       [--ausente=T]…             y éstas, que no se encuentran: se dice lo último que se supo de ellas
"""

from pathlib import Path

from comun import Falla, con_auditorias, correr, opciones, responder, varias

from cimientos.nube import acceso, auditorias
from cimientos.nube.pedir import SIN_NUBE


def lista(args: list[str]) -> None:
    opciones(args, [])
    suyo = acceso.leer()
    if suyo is None:
        return responder({"ok": False, "razon": "sin_nube", "auditorias": []})
    try:
        responder({"ok": True, "auditorias": auditorias.todas(suyo)})
    except Falla as falla:
        responder({"ok": False, "razon": "sin_respuesta", "detalle": str(falla), "auditorias": []})


def anunciar(args: list[str]) -> None:
    trabajos, resto = con_auditorias(args)
    ausentes = varias(resto, "ausente")
    suyo = acceso.leer()
    if suyo is None:
        raise Falla(SIN_NUBE, por="sin_nube")
    responder(auditorias.anunciar(suyo, [*map(Path, trabajos)], [*map(Path, ausentes)]))


if __name__ == "__main__":
    correr({"lista": lista, "anunciar": anunciar})
