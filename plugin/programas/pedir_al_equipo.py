"""El mensaje con lo que se le pide al equipo del despacho. Corre en la carpeta de trabajo de la auditoría.

pedir_al_equipo.py mensaje [--hoy DIA]
pedir_al_equipo.py revisar               mira lo que llegó a las copias; sin nada nuevo no abre ningún archivo
pedir_al_equipo.py mandado [--desde -]    {firma, cosas} del mensaje que se copió; si no, las del de hoy
pedir_al_equipo.py decidir --archivo ARCHIVO --es cliente|despacho    uno que el filtro detuvo
pedir_al_equipo.py aviso [--auditoria NOMBRE] [--legajo CARPETA] [--quien Q]    la carta para un equipo que empieza a usar Varemo

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

import os
from datetime import date
from pathlib import Path
from typing import Any

from comun import Falla, correr, donde, exigir, hoy_de, leer_desde, opciones, responder


def _el_de_hoy(trabajo: Path, ejercicio: str, hoy: date) -> dict[str, Any]:
    from dudas.al_equipo.correo import mensaje as armar
    from equipo.entre_compus.papeles import las_demas

    return armar(trabajo, ejercicio, hoy, las_demas(trabajo, ejercicio))


def mensaje(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "hoy"])
    responder(_el_de_hoy(*donde(dadas), hoy_de(dadas)))


def revisar(args: list[str]) -> None:
    from dudas.al_equipo.mirar import revisar as mirar

    mirar(*donde(opciones(args, ["ejercicio"])))
    responder({"ok": True})


def mandado(args: list[str]) -> None:
    from expediente import pedido_al_equipo

    dadas = opciones(args, ["ejercicio", "quien", "desde"])
    (quien,) = exigir(dadas, "quien")
    trabajo, ejercicio = donde(dadas)
    suyo = leer_desde(dadas["desde"]) if "desde" in dadas else {}
    if not suyo.get("firma"):
        suyo = _el_de_hoy(trabajo, ejercicio, date.today())
        suyo["cosas"] = suyo["ids"]
    if not suyo["firma"]:
        raise Falla("Ya no hay nada que pedirle al equipo.")
    pedido_al_equipo.anotar(trabajo, ejercicio, quien, suyo["firma"], suyo["cosas"])
    responder({"estado": "mandado"})


def decidir(args: list[str]) -> None:
    from dudas.al_equipo.filtro import decidir as anotar
    from dudas.al_equipo.mirar import filtrar

    # Quien hace un papel no platica con nadie: no puede saber lo que decidió la persona.
    if os.environ.get("VAREMO_ROL") == "papel":
        raise Falla("Eso lo decide una persona: dilo en tu nota de revisión.")
    dadas = opciones(args, ["ejercicio", "archivo", "es", "quien"])
    auditoria, dicho = donde(dadas), exigir(dadas, "archivo", "es", "quien")
    # El que detuvo otra compu puede acabar de llegar a la copia de ésta.
    filtrar(*auditoria)
    responder({"aviso": anotar(*auditoria, *dicho)})


def aviso(args: list[str]) -> None:
    from dudas.al_equipo.aviso import carta

    dadas = opciones(args, ["auditoria", "quien", "ejercicio", "legajo"])
    responder({"texto": carta(*(dadas.get(una, "").strip() for una in ("auditoria", "ejercicio", "quien", "legajo")))})


if __name__ == "__main__":
    correr({"mensaje": mensaje, "revisar": revisar, "mandado": mandado, "decidir": decidir, "aviso": aviso})
