"""Las incorrecciones sin corregir. Corre en la carpeta de trabajo.

Sólo el socio que firma, desde la aplicación:
incorrecciones.py concluir --razon T --vio HUELLA     lo que concluye de las que pasan la materialidad

Acepta --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date

from comun import correr, donde, la_persona, opciones, responder


def concluir(args: list[str]) -> None:
    from firma.incorrecciones.decidir import decidir

    la_persona()
    dadas = opciones(args, ["razon", "vio", "ejercicio"])
    decidir(*donde(dadas), dadas.get("razon", ""), dadas.get("vio", ""), date.today())
    responder({"ok": True, "mensaje": "Quedó con tu nombre lo que concluyes."})


if __name__ == "__main__":
    correr({"concluir": concluir})
