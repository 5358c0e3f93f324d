"""Arma y quita la auditoría de ejemplo: una empresa inventada, ya avanzada.

auditoria_ejemplo.py crear --base CARPETA --json [--de-nuevo]   la arma; de nuevo, como la primera vez
auditoria_ejemplo.py quitar --base CARPETA --json               quita sólo lo que armó
"""

from datetime import date
from pathlib import Path

from comun import correr, exigir, opciones, responder

from auditorias.ejemplo import armar


def _base(dadas: dict[str, str]) -> Path:
    return Path(exigir(dadas, "base")[0]).absolute()


def crear(args: list[str]) -> None:
    dadas = opciones(args, ["base"], ["de-nuevo"])
    trabajo = armar.crear(_base(dadas), date.today(), de_nuevo="de-nuevo" in dadas)
    responder({"ok": True, "trabajo": str(trabajo)})


def quitar(args: list[str]) -> None:
    armar.quitar(_base(opciones(args, ["base"])))
    responder({"ok": True})


if __name__ == "__main__":
    correr({"crear": crear, "quitar": quitar})
