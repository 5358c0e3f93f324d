"""Lo que se supuso sin evidencia. Corre en la carpeta de la auditoría.

supuestos.py ver                 cada uno, con su número y cómo va
supuestos.py markdown [--docx ARCHIVO]
supuestos.py confirmar --id U3 --que T --carpeta C --ruta R [--lugar L]
    se halló el documento que lo confirma: en la copia del cliente, del equipo o del legajo, o en la de trabajo
supuestos.py descartar --id U3 --razon T     no era cierto, ya ninguna conclusión depende de él, o se confirmó con un documento que
    no lo prueba: si sigue haciendo falta, se anota otra vez

Todas aceptan --ejercicio; sin él, es el único que sigue abierto. Se anotan con la herramienta anotar_supuesto.
"""

from comun import correr, donde, exigir, opciones, responder, responder_escrito


def ver(args: list[str]) -> None:
    from expediente import supuestos

    responder(supuestos.del_ejercicio(*donde(opciones(args, ["ejercicio"]))))


def markdown(args: list[str]) -> None:
    from firma.excelencia import supuestos

    dadas = opciones(args, ["ejercicio", "docx"])
    responder_escrito(dadas, supuestos.markdown(*donde(dadas)))


def confirmar(args: list[str]) -> None:
    from auditorias.copias.abierto import el_abierto
    from expediente import supuestos

    dadas = opciones(args, ["ejercicio", "id", "que", "carpeta", "ruta", "lugar"])
    id, que, *_ = exigir(dadas, "id", "que", "carpeta", "ruta")
    fuente = el_abierto(*donde(dadas), dadas)
    supuestos.cerrar(*donde(dadas), id, "confirmado", {"que": que, "fuente": fuente})
    responder({"ok": True})


def descartar(args: list[str]) -> None:
    from expediente import supuestos

    dadas = opciones(args, ["ejercicio", "id", "razon"])
    id, razon = exigir(dadas, "id", "razon")
    supuestos.cerrar(*donde(dadas), id, "descartado", {"razon": razon})
    responder({"ok": True})


if __name__ == "__main__":
    correr({"ver": ver, "markdown": markdown, "confirmar": confirmar, "descartar": descartar})
