"""Ofrece la forma de los papeles aprobados, con datos inventados, a la biblioteca de todos los despachos.

compartir.py aprobadas --trabajo=A [--trabajo=B …]
"""

from pathlib import Path

from comun import Falla, correr, responder

from cimientos.nube import acceso
from fuentes.plantillas.ofrecer import ofrecer


def aprobadas(args: list[str]) -> None:
    trabajos = [Path(arg.removeprefix("--trabajo=")) for arg in args if arg.startswith("--trabajo=")]
    salieron, fallas = 0, list[str]()
    if not (suyo := acceso.leer()):
        return responder({"ok": True, "salieron": salieron})
    for trabajo in trabajos:
        try:
            salieron += ofrecer(suyo, trabajo)
        except (Falla, OSError) as falla:
            # Una auditoría que no contesta no detiene a las demás.
            fallas.append(str(falla))
    if fallas and not salieron:
        raise Falla(fallas[0])
    responder({"ok": True, "salieron": salieron})


if __name__ == "__main__":
    correr({"aprobadas": aprobadas})
