"""El nombre que se ve de una auditoría. El permanente, con el que la reconocen las demás compus, no cambia."""

import os
from collections.abc import Iterable
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, alta, ficha
from expediente.tiempos import despues_de


def _haciendose(casa: str) -> list[str]:
    """Los papeles que ahora mismo se escriben con el nombre que tiene."""
    from fila.turnos import entradas

    return [
        str(una["papel"]) for una in entradas.todas() if os.path.realpath(una["trabajo"]) == casa and entradas.vive(una)
    ]


def cambiar(
    trabajo: Path,
    nuevo: str,
    quien: str | None,
    cuando: str | None = None,
    de_antes: Iterable[str] = (),
    trabaja: bool = False,
) -> dict[str, Any]:
    """
    `cuando` se cambió en otra compu, y los que ahí tuvo `de_antes`; sin él, ahora. Mientras se hace un papel o su
    asistente `trabaja`, contesta que está ocupada.
    """
    from fila.turnos import entradas

    nuevo = " ".join(nuevo.split())
    if falla := alta.falla_del_nombre(nuevo):
        raise Falla(falla)
    # Que tampoco arranque uno a la mitad.
    with entradas.acomodar():
        casa = os.path.realpath(trabajo)
        papeles = _haciendose(casa)
        if cuando is None:
            # Si los de la fila siguieran arrancando, como mientras se califica el que acabó, nunca habría un momento sin ninguno.
            entradas.detener_por_nombre(casa, trabaja or bool(papeles))
        if trabaja or papeles:
            return {"ocupada": True, "papeles": papeles}
        with alta.cambiar(trabajo) as suya:
            antes = suya.get("empresa") or trabajo.name
            # A quien se unió con el de hoy le falta saber desde cuándo lo tiene, y los de antes: uno viejo se lo quitaría.
            if antes == nuevo and cuando is None:
                return {"cambio": False, "antes": antes, "ahora": nuevo}
            identidad = suya.setdefault("identidad", antes)
            # El último va al final, aunque ya se hubiera llamado así. El permanente sólo se repite si lo volvió a tener.
            dichos = [identidad, *alta.de_antes(suya), antes, *de_antes]
            otros = [*dict.fromkeys(uno for uno in reversed(dichos) if uno != nuevo)][::-1]
            if otros[:1] == [identidad]:
                del otros[0]
            suya["se_llamo"] = otros
            # El que corrige a otro va después, aunque el reloj de quien puso aquél esté adelantado.
            suya.update(
                empresa=nuevo, nombre_desde=cuando or despues_de(str(suya.get("nombre_desde") or "")), nombre_de=quien
            )
    with suppress(Falla, OSError, ValueError):  # El nombre ya cambió, aunque su ficha no se deje leer.
        ficha.corregir_el_nombre(trabajo)
    return {"cambio": antes != nuevo, "antes": antes, "ahora": nuevo}
