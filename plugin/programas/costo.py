"""Lo que los papeles de una auditoría gastaron del límite de Claude. Corre en su carpeta de trabajo.

costo.py resumen [--ejercicio AÑO]      {"ejercicio": "2026", "pct_semana": 38.5, "veces": 10, "puntos": 385}
"""

from comun import correr, donde, opciones, responder


def resumen(args: list[str]) -> None:
    from fila.capacidad.costo import de_la_semana

    trabajo, ejercicio = donde(opciones(args, ["ejercicio"]))
    responder({"ejercicio": ejercicio, **de_la_semana(trabajo, ejercicio)})


if __name__ == "__main__":
    correr({"resumen": resumen})
