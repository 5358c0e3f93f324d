"""La independencia del equipo de la auditoría. Corre en su carpeta de trabajo, sólo desde la aplicación.

independencia.py traer    lo que cada quien confirmó este año en la nube del despacho
"""

from comun import correr, la_auditoria, la_persona, opciones, responder


def traer(args: list[str]) -> None:
    from firma.independencia.traer import traer as de_la_nube

    la_persona("Eso lo trae la aplicación.")
    opciones(args, [])
    responder(de_la_nube(la_auditoria()))


if __name__ == "__main__":
    correr({"traer": traer})
