"""La revisión de cada día de una auditoría que llevan varias compus: la hace una sola.

Quien la aparta la renueva mientras no la hace; si esa compu se apaga, al rato le toca a otra.
"""

from datetime import date
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.cual import cual
from cimientos.nube.pedir import pedir
from expediente.dias import corta, exigir_dia


def _cual(acceso: Acceso, trabajo: Path) -> dict[str, str] | None:
    suya = cual(acceso, trabajo)
    return suya and {"auditoria": suya.empresa, "ejercicio": suya.ejercicio}


def apartar(acceso: Acceso, trabajo: Path, fecha: str) -> dict[str, Any]:
    """`ok` si le toca a ésta; si no, hasta cuándo espera o quién ya la hizo."""
    cual = _cual(acceso, trabajo)
    if cual is None:
        return {"ok": True}
    dicho = pedir(acceso, "/v1/rutina/apartar", {**cual, "fecha": fecha})
    if dicho.get("ok") is True:
        return {"ok": True}
    quien = dicho.get("persona")
    quien = f"{quien}, en su compu" if isinstance(quien, str) and quien else "otra compu del despacho"
    # En sábado se pregunta por la del viernes, si se perdió: que ésa ya se hizo no lo dice de la de hoy.
    suyo = exigir_dia(fecha)
    la_de = "La revisión de hoy" if suyo == date.today() else f"La revisión del {corta(suyo)}"
    if isinstance(dicho.get("hasta"), str):
        mensaje = f"{la_de} la hace {quien}. Si no puede, le toca a ésta."
        return {"ok": False, "espera": True, "desde": dicho["hasta"], "mensaje": mensaje}
    return {"ok": False, "mensaje": f"{la_de} ya la hizo {quien}."}


def terminar(acceso: Acceso, trabajo: Path, fecha: str) -> None:
    if cual := _cual(acceso, trabajo):
        pedir(acceso, "/v1/rutina/terminar", {**cual, "fecha": fecha})
