"""Las estimaciones contables, todas juntas. Corre en la carpeta de la auditoría.

estimaciones.py anotar --desde - [--ejercicio E]    lo que halló su papel, ya terminado:
    [{"nombre": "Cuentas incobrables", "utilidad": 60000, "revela_mal": true, "indicios": 2}]
    `utilidad`, cuánto sube la utilidad por su incorrección (en negativo, cuánto la baja); `revela_mal`, si las notas no revelan
    bien su incertidumbre; `indicios`, cuántos hay de un posible sesgo de la dirección
"""

from comun import correr, donde, exigir, leer_desde, opciones, responder


def anotar(args: list[str]) -> None:
    from expediente import estimaciones

    dadas = opciones(args, ["desde", "ejercicio"])
    responder({"ok": True, **estimaciones.anotar(*donde(dadas), leer_desde(*exigir(dadas, "desde")))})


if __name__ == "__main__":
    correr({"anotar": anotar})
