"""La persona que decide. Quien vio su clic es la aplicación: la presenta en el primer renglón de la entrada.

    varemo-persona {"llave": "9f…", "vez": "4c…", "cuenta": {"id": "p1a2b3c4", "nombre": "Ana", "rol": "encargado"},
                    "con_cuenta": true, "hora": "2026-10-09T18:00:00.000Z", "hora_de": "nube"}

Ese renglón no queda en ningún lado: ni en los argumentos ni en el entorno. Lleva la llave con que se sella lo
que decide, que ninguna sesión del asistente alcanza; sin ella, un programa no le cree a nadie que es una persona.
"""

import hmac
import json
import os
import sys
from collections.abc import Iterator, Mapping
from contextlib import contextmanager
from functools import cache
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla

MARCA = "varemo-persona "
POR_LA_ENTRADA = "--por-la-entrada"
"""En lugar de las opciones de un programa: van en un renglón de su entrada, porque sus argumentos los lee cualquier otra cuenta de la compu."""
SIN_SU_CUENTA = "Para decidir hace falta tu cuenta del despacho, y no se pudo comprobar: revisa tu internet o entra otra vez con tu invitación."
ALGUIEN = "Alguien en esta compu"
"""Quien no dijo su nombre."""
AUTOR = "VAREMO_AUTOR"
"""De quién es lo que un programa anota, si lo corre la puerta del asistente: no se le cree a lo que pida."""
EL_ASISTENTE = "el asistente"


def quien_pidio(dicho: Any) -> str:
    """Su nombre. Lo que sólo anotó el asistente se lo pudo pedir alguien, y sin su clic no se sabe quién: vacío."""
    return "" if dicho in (None, EL_ASISTENTE) else str(dicho)


class Persona(NamedTuple):
    llave: bytes
    """Distingue este clic de los demás."""
    vez: str
    """Quién es en su despacho; None en una compu sin cuenta."""
    cuenta: dict[str, Any] | None
    """La de la nube, si contestó."""
    hora: str | None
    hora_de: str
    """En esta compu se sella con la llave de un despacho: nadie decide sin su cuenta."""
    con_cuenta: bool = False

    def __repr__(self) -> str:
        """Sin la llave: puede acabar en la bitácora."""
        return "Persona"

    def nombre(self, escrito: str) -> str:
        """Con una cuenta, quien decide es su dueño, escriba lo que escriba."""
        return " ".join(str((self.cuenta or {}).get("nombre") or escrito).split())[:120]

    def presentada(self) -> str:
        """El renglón con que la aplicación la presentó, para otro programa que sigue con lo mismo."""
        return f"{MARCA}{json.dumps({**self._asdict(), 'llave': self.llave.hex()})}\n"


class _Entrada(NamedTuple):
    persona: dict[str, Any] | None
    argumentos: list[str]
    texto: str


@cache
def _entrada() -> _Entrada:
    if sys.stdin is None or sys.stdin.closed or sys.stdin.isatty():
        return _Entrada(None, [], "")
    persona, argumentos, texto = None, [], sys.stdin.read()
    if texto.startswith(MARCA):
        presentada, _, texto = texto.partition("\n")
        persona = json.loads(presentada.removeprefix(MARCA))
    if POR_LA_ENTRADA in sys.argv:
        dichos, _, texto = texto.partition("\n")
        argumentos = [str(uno) for uno in json.loads(dichos or "[]")]
    return _Entrada(persona, argumentos, texto)


def entrada() -> str:
    """Lo que se le dio al programa, sin la presentación ni sus opciones."""
    return _entrada().texto


def por_la_entrada(args: list[str]) -> tuple[str, str]:
    """Lo que va en su lugar entre los argumentos, y el renglón con que empieza la entrada, tras la presentación."""
    return POR_LA_ENTRADA, f"{json.dumps(args)}\n"


def con_los_de_la_entrada(args: list[str]) -> list[str]:
    """Los argumentos de un programa, también los que llegaron por su entrada."""
    return [uno for arg in args for uno in (_entrada().argumentos if arg == POR_LA_ENTRADA else [arg])]


def archivo_de_llaves() -> Path:
    return Path(os.environ.get("VAREMO_SELLOS") or Path.home() / ".varemo" / "sellos.json")


def llaves() -> list[bytes] | None:
    """Con las que se ha sellado en esta compu, la de hoy primero; None para quien no las alcanza."""
    try:
        dichas = json.loads(archivo_de_llaves().read_text(encoding="utf-8"))["llaves"]
        return [bytes.fromhex(una) for una in dichas] or None
    except (OSError, ValueError, LookupError, TypeError):
        return None


def hay_persona() -> bool:
    try:
        la_persona()
        return True
    except Falla:
        return False


def quien_lo_hace(escrito: str) -> str:
    """La página recuerda un nombre: el que la persona tenía antes, o el de quien usaba esta compu."""
    if autor := os.environ.get(AUTOR):
        return autor
    # Lo que corre en una sesión no alcanza ninguna llave, y su entrada puede no acabar nunca.
    return la_persona().nombre(escrito) if llaves() and hay_persona() else escrito


_de_otra_compu: list[Persona] = []
_ya_selladas: list[Persona] = []


@contextmanager
def en_nombre_de(cuenta: dict[str, Any], vez: str, hora: str) -> Iterator[None]:
    """Lo que sigue lo decidió esa persona en otra compu, y ya se comprobó. La llave la sigue dando la aplicación."""
    _de_otra_compu.append(Persona(la_persona().llave, vez, cuenta, hora, "nube"))
    try:
        yield
    finally:
        _de_otra_compu.pop()


@contextmanager
def como_lo_sello(sello: Mapping[str, Any]) -> Iterator[None]:
    """Lo que sigue es parte de lo que esa persona ya decidió y selló en esta compu: algo lo cortó antes de acabar."""
    suya = {"id": sello.get("persona"), "nombre": sello.get("quien")} if sello.get("persona") else None
    (llave, *_) = llaves() or [b""]
    _ya_selladas.append(Persona(llave, str(sello.get("vez") or ""), suya, None, "compu"))
    try:
        yield
    finally:
        _ya_selladas.pop()


def en_otra_compu() -> dict[str, Any] | None:
    """La cuenta de quien lo decidió en otra compu, ya comprobada; None si se decide en ésta."""
    return _de_otra_compu[-1].cuenta if _de_otra_compu else None


def por_su_cuenta() -> bool:
    """Trabaja sin despacho: aquí no hay ninguno, ni se ha sellado con la llave de uno."""
    from cimientos.nube import acceso

    return acceso.leer() is None and not la_persona().con_cuenta


def la_persona(si_no: str = "Eso lo decide una persona, desde la aplicación.") -> Persona:
    """Quien decide; falla con `si_no` si no la presentó la aplicación."""
    if suya := _ya_selladas or _de_otra_compu:
        return suya[-1]
    dicha = _entrada().persona or {}
    try:
        llave = bytes.fromhex(dicha.get("llave") or "")
    except (TypeError, ValueError):
        llave = b""
    if not any(hmac.compare_digest(llave, una) for una in llaves() or []):
        raise Falla(si_no)
    cuenta = dicha.get("cuenta")
    return Persona(
        llave,
        str(dicha.get("vez") or ""),
        cuenta if isinstance(cuenta, dict) else None,
        dicha.get("hora") or None,
        str(dicha.get("hora_de") or "compu"),
        dicha.get("con_cuenta") is True,
    )
