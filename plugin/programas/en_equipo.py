"""Lo que las compus de una auditoría comparten por la carpeta de su equipo.

en_equipo.py ver --equipo CARPETA --json                    las auditorías que otras compus dejaron ahí
en_equipo.py buscar --equipo CARPETA --ejercicio Y (--huella H | --identidad I) [--carpeta REL]… --json
en_equipo.py publicar --json [--espera N]                   deja lo que decidió esta compu
en_equipo.py tomas --json                                   lo que las demás están contando
en_equipo.py traer --json [--espera N] [--sin-nombre]       trae lo de las demás, y deja lo de ésta
"""

from pathlib import Path
from typing import Any

from comun import Falla, correr, donde, exigir, opciones, responder

from cimientos.nube import acceso


def ver(args: list[str]) -> None:
    from equipo.entre_compus.buscar import ver

    (equipo,) = exigir(opciones(args, ["equipo"]), "equipo")
    responder(ver(Path(equipo), acceso.leer()))


def buscar(args: list[str]) -> None:
    from equipo.entre_compus.buscar import buscar

    # `--carpeta` va una vez antes de todos los lugares, o antes de cada uno.
    desde = args.index("--carpeta") if "--carpeta" in args else len(args)
    lugares = [lugar for lugar in args[desde:] if lugar not in ("--carpeta", "--json")]
    dadas = opciones(args[:desde], ["equipo", "ejercicio", "huella", "identidad"])
    equipo, ejercicio = exigir(dadas, "equipo", "ejercicio")
    responder(buscar(Path(equipo), ejercicio, acceso.leer(), dadas.get("huella"), dadas.get("identidad"), lugares))


def _compartir(args: list[str], que: str) -> None:
    from equipo import vuelta
    from equipo.entre_compus import compartir

    dadas = opciones(args, ["espera", "ejercicio"], ["sin-nombre"])
    suyo = acceso.leer()
    if suyo is None or not suyo.compu:
        return responder({"ok": False, "razon": "sin_nube"})
    trabajo, ejercicio = donde(dadas)
    try:
        espera = float(dadas.get("espera", 0))
    except ValueError:
        raise Falla("La espera va en segundos.") from None
    if que == "publicar":
        dicho = compartir.publicar(trabajo, ejercicio, suyo, espera)
    else:
        dicho = compartir.traer(trabajo, ejercicio, suyo, espera, "sin-nombre" not in dadas)
    if dicho["ok"] and "sin_publicar" not in dicho:
        # Lo que esta compu lleva, para que las demás lo vean sin esperar a la siguiente vuelta.
        publicado = vuelta.publicar(trabajo, suyo)
        if not publicado["ok"]:
            dicho = publicado if que == "publicar" else {**dicho, "sin_publicar": publicado}
    responder(dicho)


def tomas(args: list[str]) -> None:
    from equipo.entre_compus.papeles import las_demas

    # Lo último que llegó: la carpeta del equipo puede no estar o no contestar, y lo que se cuenta aquí no la espera.
    otras = las_demas(*donde(opciones(args, [])))

    def como_se_ve(una: dict[str, Any], otra: dict[str, Any]) -> dict[str, Any]:
        dicha = {**una, "persona": otra.get("persona")}
        if otra.get("sin_acceso"):
            return {**dicha, "sin_acceso": True}
        # Lo contado se lee en la compu que lo tiene, mientras entre.
        dicha.pop("cifras", None)
        return dicha

    responder([como_se_ve(una, otra) for otra in otras for una in otra.get("tomas") or []])


if __name__ == "__main__":
    correr(
        {
            "ver": ver,
            "buscar": buscar,
            "tomas": tomas,
            "publicar": lambda args: _compartir(args, "publicar"),
            "traer": lambda args: _compartir(args, "traer"),
        }
    )
