"""Lo que se tarda en revisar los papeles. Corre en la carpeta de la auditoría.

tiempo.py sumar --desde -    {"20261009-170000": 30}: los segundos que cada papel por revisar estuvo abierto

De uno que se ve en la copia de una auditoría del despacho, fuera de cualquier carpeta de trabajo:

tiempo.py de_copia --papel NOMBRE --segundos N --normal RUTA [--sin-fuentes] [--abierta]    la pregunta, si es muy aprisa;
    `--abierta`: la persona la abrió, aunque no se haya podido medir cuánto
tiempo.py aprender --papel NOMBRE --segundos N --normal RUTA                    su aprobación ya salió
"""

from pathlib import Path

from comun import Falla, correr, donde, exigir, leer_desde, opciones, responder

from papeles.revision import tiempo as revision


def sumar(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "desde"])
    trabajo, ejercicio = donde(dadas)
    segundos = leer_desde(*exigir(dadas, "desde"))
    if not isinstance(segundos, dict) or not all(isinstance(s, int | float) for s in segundos.values()):
        raise Falla("Los segundos van por corrida, con número.")
    revision.sumar(trabajo, ejercicio, segundos)
    responder({"ok": True})


def _de_su_copia(args: list[str]) -> tuple[str, float, Path, dict[str, str]]:
    dadas = opciones(args, ["papel", "segundos", "normal"], ["sin-fuentes", "abierta"])
    papel, segundos, normal = exigir(dadas, "papel", "segundos", "normal")
    return papel, float(segundos), Path(normal), dadas


def de_copia(args: list[str]) -> None:
    papel, segundos, normal, dadas = _de_su_copia(args)
    aprisa = revision.muy_aprisa(segundos, papel, normal, "abierta" not in dadas, de_copia=True)
    responder({"rapido": bool(aprisa), "pregunta": revision.por_confirmar(aprisa, "sin-fuentes" in dadas)})


def aprender(args: list[str]) -> None:
    papel, segundos, normal, _ = _de_su_copia(args)
    revision.aprender(normal, papel, segundos)
    responder({"ok": True})


if __name__ == "__main__":
    correr({"sumar": sumar, "de_copia": de_copia, "aprender": aprender})
