"""Las lecciones del año y lo que opinó el cliente. Corre en la carpeta de la auditoría.

lecciones.py ver            las de este ejercicio, lo que dejó el año pasado y el mensaje para el cliente
lecciones.py anotar --bien T --mal T --cambiar T --quien Q
lecciones.py copiada --quien Q          alguien copió el mensaje, para mandárselo al cliente
lecciones.py respuestas --trato N --tiempos N --utilidad N --comentario T --quien Q       del 1 al 5

Las anota sólo una persona, desde la aplicación.
"""

from comun import correr, donde, opciones, responder


def ver(args: list[str]) -> None:
    from firma import lecciones

    responder(lecciones.ver(*donde(opciones(args, ["ejercicio"]))))


def anotar(args: list[str]) -> None:
    from firma import lecciones

    dadas = opciones(args, ["ejercicio", "bien", "mal", "cambiar", "quien"])
    lecciones.anotar(*donde(dadas), dadas, dadas.get("quien", ""))
    responder({"ok": True})


def copiada(args: list[str]) -> None:
    from firma import lecciones

    dadas = opciones(args, ["ejercicio", "quien"])
    lecciones.copio(*donde(dadas), dadas.get("quien", ""))
    responder({"ok": True})


def respuestas(args: list[str]) -> None:
    from firma import lecciones

    dadas = opciones(args, ["ejercicio", *lecciones.PREGUNTAS, "comentario", "quien"])
    lecciones.contesto(*donde(dadas), dadas, dadas.get("quien", ""))
    responder({"ok": True})


if __name__ == "__main__":
    correr({"ver": ver, "anotar": anotar, "copiada": copiada, "respuestas": respuestas})
