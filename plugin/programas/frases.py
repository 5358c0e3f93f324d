"""Las frases de la casa, para escribir con la voz del despacho. Corre en la carpeta de la auditoría.

frases.py ver    cada una con lo que se llena entre corchetes
"""

from comun import correr, la_auditoria, responder


def ver(args: list[str]) -> None:
    from papeles.hechura.frases import de_la_casa

    trabajo = la_auditoria()
    responder({"frases": de_la_casa(trabajo)})


if __name__ == "__main__":
    correr({"ver": ver})
