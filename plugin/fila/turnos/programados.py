"""Lo que el asistente deja pedido para después: a una hora, o para cuando termine un papel.

Vive en la carpeta de la fila, así que no se pierde con su sesión. La aplicación se lo entrega cuando
toca y entonces lo quita.
"""

import os
import re
import time
from collections.abc import Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import en_medio, seguida
from expediente import Falla, alta, avance
from expediente.archivos import escribir_json, leer_json
from expediente.nombres import plano
from fila.turnos.entradas import carpeta
from papeles.hechura import corridas

ES_ID = re.compile(r"[A-Za-z0-9_-]{1,80}")


def _ruta(cual: str) -> Path:
    return carpeta() / "programados" / f"{cual}.json"


def _segundos(cuando: str | float) -> float:
    """Segundos desde 1970, o la hora local: `2026-10-09T18:07` o sólo `18:07`, la próxima vez que sea."""
    from datetime import datetime, timedelta

    texto = str(cuando).strip()
    if re.fullmatch(r"\d{9,}(\.\d+)?", texto):
        return float(texto)
    ahora = datetime.now().astimezone()
    try:
        if re.fullmatch(r"\d{1,2}:\d{2}", texto):
            hora, minuto = map(int, texto.split(":"))
            toca = ahora.replace(hour=hora, minute=minuto, second=0, microsecond=0)
            return (toca if toca > ahora else toca + timedelta(days=1)).timestamp()
        toca = datetime.fromisoformat(texto).astimezone()
    except ValueError as error:
        raise Falla(
            f"No se entiende para cuándo es “{texto}”: di la hora como 18:07 o, de otro día, como {ahora:%Y-%m-%dT%H:%M}."
        ) from error
    if toca < ahora - timedelta(minutes=5):
        raise Falla(f"Eso ya pasó: ahora son las {ahora:%H:%M} del {ahora:%Y-%m-%d}.")
    return toca.timestamp()


def _tras(trabajo: Path, cual: str) -> dict[str, str]:
    """Por su corrida o por el nombre de su papel."""
    suyos = [
        papel
        for papel in avance.leer(trabajo, alta.ejercicio_actual(trabajo))["papeles"]
        if papel.get("corrida") == cual or plano(papel.get("nombre", "")) == plano(cual)
    ]
    # Dos de distinto rubro pueden llamarse igual: se espera al que se está haciendo.
    suyos.sort(key=lambda papel: papel.get("estado") not in ("en_fila", "elaborando"))
    papel = next(iter(suyos), {})
    corrida = papel.get("corrida", cual)
    estado = corridas.leer(trabajo, corrida) if re.fullmatch(r"[\w.-]{1,160}", corrida) else {}
    if not estado:
        raise Falla(f"“{cual}” no es un papel que se esté haciendo: lánzalo primero.")
    return {"tras": corrida, "tras_papel": str(estado.get("papel") or papel.get("nombre", ""))}


def _como_la_conoce(trabajo: Path) -> str:
    """Por su ruta en la aplicación, que es quien lo entrega: por una liga se llega a la misma carpeta."""
    suya = os.environ.get("VAREMO_TRABAJO")
    with suppress(OSError):
        if suya and os.path.samefile(suya, trabajo):
            return suya
    return str(trabajo)


def programar(
    trabajo: Path,
    que: str,
    pedido: str,
    *,
    cuando: str | float | None = None,
    tras: str | None = None,
    motivo: str | None = None,
    **de_quien: str,
) -> dict[str, Any]:
    if not que.strip() or not pedido.strip():
        raise Falla("Di qué se deja para después y el pedido completo.")
    if cuando is None and not tras:
        raise Falla("Di para cuándo: una hora, o tras cuál papel.")
    registro: dict[str, Any] = {
        "id": f"{time.strftime('%Y%m%d-%H%M%S', time.gmtime())}-{os.urandom(4).hex()}",
        "trabajo": _como_la_conoce(trabajo),
        # Para entonces puede verse otro.
        "ejercicio": alta.ejercicio_actual(trabajo),
        # Van dentro de otras frases.
        "que": en_medio(que),
        "pedido": pedido.strip(),
    }
    if cuando is not None:
        registro["cuando"] = _segundos(cuando)
    if tras:
        registro.update(_tras(trabajo, tras))
    if motivo:
        registro["motivo"] = seguida(en_medio(motivo))
    registro.update({campo: valor for campo, valor in de_quien.items() if valor})
    carpeta().mkdir(parents=True, exist_ok=True, mode=0o700)
    escribir_json(_ruta(registro["id"]), registro)
    return registro


def todos() -> Iterator[tuple[Path, dict[str, Any]]]:
    """Cada uno con su archivo; el que está dañado no estorba a los demás."""
    for ruta in sorted((carpeta() / "programados").glob("*.json")):
        try:
            uno = leer_json(ruta)
        except Falla:
            continue
        if isinstance(uno, dict):
            yield ruta, uno


def quitar(cual: str) -> bool:
    """Ya se le pidió al asistente, o la persona ya no lo quiere. Contesta si seguía ahí."""
    if not ES_ID.fullmatch(cual):
        raise Falla("Ese pedido ya no está programado.")
    try:
        os.unlink(_ruta(cual))
    except FileNotFoundError:
        return False
    return True
