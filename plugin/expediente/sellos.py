"""El sello de lo que decide una persona: quién, cuándo y exactamente qué. Un renglón no se cambia nunca.

    {"fecha": "2026-10-09T18:00:00.000Z", "fecha_de": "nube", "decide": "aprobar", "quien": "Ana", "persona": "p1a2b3c4",
     "vez": "4c…", "que": {…}, "sello": "9f…"}

`sello` es la HMAC de todo lo que va antes en el renglón. Los demás registros dicen en qué quedó cada cosa, y
el asistente los cambia con sus programas: una decisión cuenta sólo si aquí está su sello. `recibido` dice que no se selló al
decidirse: ya venía decidido en una auditoría que alguien dio de alta, o de antes de que hubiera sellos.
"""

import hmac
import json
from collections.abc import Iterable
from hashlib import sha256
from pathlib import Path
from typing import Any

from expediente.archivos import agregar_renglones
from expediente.persona import Persona, la_persona, llaves
from expediente.tiempos import ahora, despues_de

_FIN = ', "sello": "'
_leidos: dict[Path, tuple[Any, list[dict[str, Any]]]] = {}


def _ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "sellos.jsonl")


def _firmar(llave: bytes, dicho: str) -> str:
    return hmac.new(llave, dicho.encode(), sha256).hexdigest()


def _renglon(llave: bytes, dato: dict[str, Any]) -> str:
    dicho = json.dumps(dato, ensure_ascii=False)[:-1]
    return f'{dicho}{_FIN}{_firmar(llave, dicho)}"}}'


def _abrir(renglon: str, suyas: list[bytes]) -> dict[str, Any] | None:
    dicho, esta, sello = renglon.rpartition(_FIN)
    if not esta or not any(hmac.compare_digest(f'{_firmar(una, dicho)}"}}', sello) for una in suyas):
        return None
    return json.loads(dicho + "}")


def buenos(trabajo: Path) -> list[dict[str, Any]] | None:
    """Los que puso una persona, en su orden; None para quien no alcanza la llave y no lo puede comprobar."""
    suyas = llaves()
    if suyas is None:
        return None
    ruta = _ruta(trabajo)
    try:
        datos = ruta.stat()
    except OSError:
        return []
    como_esta = datos.st_ino, datos.st_size, datos.st_mtime_ns, datos.st_ctime_ns, tuple(suyas)
    if _leidos.get(ruta, (None,))[0] != como_esta:
        renglones = ruta.read_bytes().decode("utf-8", "replace").split("\n")
        _leidos[ruta] = como_esta, [uno for r in renglones if (uno := _abrir(r, suyas))]
    return _leidos[ruta][1]


def momento(trabajo: Path, despues: str = "") -> dict[str, str]:
    """Cuándo se decide: lo que diga la nube. Sin ella, el reloj de la compu, que en una auditoría nunca va para atrás."""
    persona = la_persona()
    if persona.hora:
        return {"fecha": persona.hora, "fecha_de": persona.hora_de}
    ultimos = buenos(trabajo) or []
    antes = max(despues, str(ultimos[-1]["fecha"]) if ultimos else "")
    return {"fecha": despues_de(antes) if antes else ahora(), "fecha_de": persona.hora_de}


def sellar(
    trabajo: Path, decide: str, quien: str, que: dict[str, Any], cuando: dict[str, str] | None = None
) -> None:
    """
    Todo lo que decide una persona pasa por aquí, antes de anotarse en su registro: si algo lo corta, queda un sello de
    algo que no se hizo, y lo que cuenta es lo que dice el registro con su sello.
    """
    _poner(trabajo, la_persona(), cuando or momento(trabajo), [{"decide": decide, "quien": quien, "que": que}])


def recibir(trabajo: Path, decididas: list[dict[str, Any]]) -> None:
    """Lo que una auditoría trae, de un solo paso. Siempre queda el último, que dice que ya se recibió."""
    ultimo = {"decide": "recibir", "quien": "", "que": {"sellados": len(decididas)}}
    recibidas = [{**una, "recibido": True} for una in decididas]
    _poner(trabajo, la_persona(), momento(trabajo), [*recibidas, ultimo])


def _poner(trabajo: Path, persona: Persona, cuando: dict[str, str], dichos: list[dict[str, Any]]) -> None:
    id = (persona.cuenta or {}).get("id")
    base = {**cuando, **({"persona": id} if id else {}), "vez": persona.vez}
    agregar_renglones(_ruta(trabajo), [_renglon(persona.llave, {**base, **dicho}) for dicho in dichos])


def de(trabajo: Path, *decisiones: str) -> Iterable[dict[str, Any]] | None:
    suyos = buenos(trabajo)
    return None if suyos is None else (uno for uno in suyos if uno["decide"] in decisiones)
