"""Lo que sigue ante un posible fraude o incumplimiento. Corre en la carpeta de la auditoría.

indicios.py anotar    a cada pendiente abierto que lo dice en `indicio` le abre el del socio que firma, una sola vez

Acepta --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, opciones, responder


def anotar(args: list[str]) -> None:
    from dudas import indicios

    responder({"ok": True, "ids": indicios.anotar(*donde(opciones(args, ["ejercicio"])))})


if __name__ == "__main__":
    correr({"anotar": anotar})
