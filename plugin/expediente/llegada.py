"""La carpeta de una auditoría de otra compu se puede abrir aquí mientras todavía se copia, o baja de la nube."""

import time
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import CONTROL, leer_json
from expediente.comprobados import recibidas
from expediente.persona import llaves
from expediente.tiempos import en_texto

# Con tanto sin que llegue nada, ya no va a llegar.
UN_RATO = 15 * 60
TODAVIA_LLEGA = "Parece que la carpeta de esta auditoría todavía se está copiando: espera unos minutos."


def _leido(registro: Path) -> Any:
    """None si no está, o llegó a medias."""
    with suppress(Falla):
        return leer_json(registro)
    return None


def _lo_que_hay(control: Path) -> dict[str, Path]:
    """Con qué se sabe que trae cada registro: él mismo, o como estaba antes. Del avance basta un alta de hace tiempo."""
    # Los que empiezan con un punto los deja la Mac en los discos de otros.
    hay = {uno.name: uno for uno in (*control.glob("anteriores/[!.]*.json"), *control.glob("[!.]*.json"))}
    ejercicios = (_leido(control / "alta.json") or {}).get("ejercicios", {}).values()
    if "" < min((str(uno.get("desde") or "") for uno in ejercicios), default="") < en_texto(time.time() - UN_RATO):
        hay.setdefault("avance.json", control / "alta.json")
    return hay


def exigir(trabajo: Path, *cuales: str) -> None:
    """
    Antes de recibir lo que trae, o de anotar en un registro (`cuales`) que falta o está a medias: del que llegara
    después, nada de lo que traía decidido volvería a contar.
    """
    if not llaves() or recibidas(trabajo):
        return
    control = Path(trabajo, CONTROL)
    faltan = [
        uno
        for nombre, uno in _lo_que_hay(control).items()
        if (not cuales or nombre in cuales) and _leido(control / nombre) is None
    ]
    # Entre un registro y otro pueden llegar todas sus corridas.
    llego = max((uno.lstat().st_ctime for uno in (*faltan, control / "corridas") if uno.exists()), default=0)
    if faltan and 0 <= time.time() - llego < UN_RATO:
        raise Falla(TODAVIA_LLEGA)
