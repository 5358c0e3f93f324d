"""Lo que el cliente o el equipo contestaron de un pendiente de otra compu le llega a esa compu, que es quien lo cierra."""

from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.nube import acceso
from equipo.decisiones import mandar
from equipo.espera import auditoria, leer_espera
from expediente import Falla
from expediente.numeros import de_cual
from expediente.respuestas import de_otra, para_otra, sus_numeros


def _texto(respuesta: dict[str, Any], fila: dict[str, Any]) -> str:
    de = "el cliente" if respuesta["de"] == "cliente" else "el equipo"
    mando = f" Mandó “{fila['archivo']}”." if fila.get("archivo") else ""
    return f"A “{fila['pide']}” contestó {de}: “{fila['dice']}”.{mando}"


def decir(trabajo: Path, respuesta: dict[str, Any], quien: str) -> None:
    """La respuesta ya quedó confirmada: si esto no sale, no es una falla de ella, y lo que falte se vuelve a pedir."""
    dichas = ({**una, "id": id} for una in respuesta["filas"] if una.get("dice") for id in sus_numeros(una))
    filas = [fila for fila in dichas if de_otra(fila)]
    suyo = acceso.leer() if filas else None
    if suyo is None:
        return
    with suppress(Falla, OSError):
        suya = auditoria(trabajo, suyo, aunque_no_este=True)
        espera = leer_espera(trabajo, suya.acceso) if suya else None
        if not suya or not espera:
            return
        contesta = True
        for fila in filas:
            id, compu = de_cual(fila["id"])
            dicha = {
                "compu": compu,
                "clase": "pendiente",
                "id": id,
                "eleccion": "platica",
                "texto": _texto(respuesta, fila),
                "quien": quien,
            }
            with suppress(Falla):  # Allá ya se cerró.
                # A una nube que no contesta se le espera una vez.
                mandada = mandar.responder(
                    suya, espera, dicha, con_nube=contesta, contestaron=para_otra(respuesta, fila)
                )
                contesta = mandada.get("en_la_nube") is True
