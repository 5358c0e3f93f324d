"""El programa de trabajo en Excel, al día con el avance. Corre en la carpeta de trabajo.

programa_trabajo.py crear          lo arma con los papeles que haya
programa_trabajo.py sincronizar    pone cada papel en su renglón: {"estado": "al_dia" | "abierto" | "no_abre", "por_anotar"}

`no_abre`: el libro está dañado o tiene contraseña, y nada se le anota.

Los dos aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, opciones, responder

from papeles.lista import programa


def crear(args: list[str]) -> None:
    ruta = programa.crear(*donde(opciones(args, ["ejercicio"])))
    responder({"ok": True, "libro": ruta.name})


def sincronizar(args: list[str]) -> None:
    suya = donde(opciones(args, ["ejercicio"]))
    try:
        responder(programa.sincronizar(*suya))
    except programa.NoAbre:
        responder({"estado": "no_abre", "por_anotar": 0})


if __name__ == "__main__":
    correr({"crear": crear, "sincronizar": sincronizar})
