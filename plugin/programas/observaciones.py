"""La carta de observaciones del año pasado y cómo va cada una. Corre en la carpeta de la auditoría.

observaciones.py ver                    las de la carta, con su número y cómo van
observaciones.py anotar --desde -       [{titulo, observado, area, recomendado, significativa}]: las que trae la carta del
    año pasado. `significativa`, si la carta la llama deficiencia significativa. Con su `id` se corrige una; la que no era de
    la carta se quita con {id, ya_no: por qué}
observaciones.py seguimiento --id O2 --estado corregida|parcial|sigue|ya_no_aplica --que T --prueba T    cómo va una: qué se
    vio este año, y el papel o el documento donde se ve. --estado por_revisar --que T: lo último que se anotó no era de ella
observaciones.py carta [--docx ARCHIVO]     el seguimiento, escrito

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, exigir, leer_desde, opciones, responder, responder_escrito


def ver(args: list[str]) -> None:
    from expediente import observaciones

    suyas = observaciones.del_ejercicio(*donde(opciones(args, ["ejercicio"])))
    responder([{**una, "estado": observaciones.estado(una)} for una in suyas])


def anotar(args: list[str]) -> None:
    from expediente import observaciones

    dadas = opciones(args, ["ejercicio", "desde"])
    responder({"ok": True, "ids": observaciones.anotar(*donde(dadas), leer_desde(*exigir(dadas, "desde")))})


def seguimiento(args: list[str]) -> None:
    from equipo.entre_compus.papeles import despues_de_las_demas
    from expediente import observaciones

    dadas = opciones(args, ["ejercicio", "id", "estado", "que", "prueba"])
    (id,) = exigir(dadas, "id")
    suya = donde(dadas)
    observaciones.seguir(*suya, id, dadas, despues_de_las_demas(*suya, "observaciones", observaciones.cuando_se_vio))
    responder({"ok": True})


def carta(args: list[str]) -> None:
    from datetime import date

    from firma.caso import Caso
    from firma.observaciones import escrita

    dadas = opciones(args, ["ejercicio", "docx"])
    responder_escrito(dadas, escrita(Caso(*donde(dadas), date.today())))


if __name__ == "__main__":
    correr({"ver": ver, "anotar": anotar, "seguimiento": seguimiento, "carta": carta})
