"""Lo que se aprobó en otra compu cuenta aquí como aprobado si la nube dice que lo aprobó esa persona.

Todas las compus del despacho tienen su llave, y en la carpeta del equipo escribe cualquiera: que un papel diga allá que lo aprobó
el socio no basta. Las que ya se comprobaron están junto a la llave, donde ninguna sesión llega.
"""

import json
import time
from collections.abc import Iterable, Iterator
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla, sellos
from expediente.archivos import agregar_renglones, escribir
from expediente.nombres import plano

# Cada cuánto se vuelve a preguntar, en segundos.
RATO = 5 * 60
Estado = dict[str, Any]
Papel = dict[str, Any]


class Firma(NamedTuple):
    """En qué campos del papel dice quién lo firmó, cuándo y, si fue desde otra compu, con qué decisión."""

    quien: str
    cuando: str
    prueba: str


# El que lleva dos firmas está listo con la primera, y aprobado con la del socio.
PRIMERA = Firma("primera_firma", "primera_fecha", "primera_prueba")
ULTIMA = Firma("aprobo", "aprobado", "prueba")


def huella(estado: Estado, papel: Papel, firma: Firma = ULTIMA) -> str:
    """De esa vez: aprobado otra vez, o por alguien más, es otra aprobación. La primera firma no sirve de última."""
    de = [
        estado.get("auditoria"),
        estado.get("ejercicio"),
        firma.cuando,
        plano(papel.get("rubro") or ""),
        plano(papel.get("nombre") or ""),
    ]
    dicho = [*de, *(papel.get(campo) for campo in ("corrida", firma.quien, firma.cuando))]
    return sha256(json.dumps(dicho, ensure_ascii=False).encode()).hexdigest()


def aprobados(estado: Estado) -> Iterator[Papel]:
    return (uno for uno in estado.get("papeles") or [] if uno.get("estado") == "revisado")


def _sus_firmas(papel: Papel) -> list[Firma]:
    """Primero la que vale; ya aprobado, también la de quien lo revisó."""
    ultima = [ULTIMA] if papel.get("estado") == "revisado" else []
    return [*ultima, *([PRIMERA] if papel.get("estado") in ("listo", "revisado") and papel.get(PRIMERA.quien) else [])]


def firmas(estado: Estado) -> Iterator[tuple[str, Papel, Firma]]:
    """Las de cada papel firmado, con su huella."""
    for papel in estado.get("papeles") or []:
        for firma in _sus_firmas(papel):
            yield huella(estado, papel, firma), papel, firma


def _archivo(trabajo: Path) -> Path:
    return sellos.junto_a_la_llave(trabajo, ".aprobados.txt")


def comprobados(trabajo: Path, ejercicio: str) -> set[str] | None:
    """None si de ese año todavía no se comprueba ninguno: valen como están escritos."""
    with suppress(OSError, ValueError):
        suyas = set(_archivo(trabajo).read_text(encoding="ascii").split())
        return suyas if ejercicio in suyas else None
    return None


def anotar(trabajo: Path, huellas: Iterable[str]) -> None:
    with suppress(OSError, Falla):
        _archivo(trabajo).parent.mkdir(mode=0o700, parents=True, exist_ok=True)
        agregar_renglones(_archivo(trabajo), [*huellas])


def _rato() -> int:
    return int(time.time() // RATO)


def _sin_saberse(trabajo: Path, ejercicio: str) -> Path:
    return sellos.junto_a_la_llave(trabajo, f".{ejercicio}.sin_saberse.txt")


def sin_saberse(trabajo: Path, ejercicio: str) -> tuple[int, set[str]]:
    """Los de ese año que la nube todavía no sabe de quién son, y en qué rato se le preguntó."""
    try:
        rato, *huellas = _sin_saberse(trabajo, ejercicio).read_text(encoding="ascii").split()
        return int(rato), {*huellas}
    except (OSError, ValueError):
        return 0, set()


def anotar_sin_saberse(trabajo: Path, ejercicio: str, huellas: set[str]) -> None:
    if huellas or sin_saberse(trabajo, ejercicio)[1]:
        with suppress(OSError, Falla):
            escribir(_sin_saberse(trabajo, ejercicio), " ".join([str(_rato()), *sorted(huellas)]).encode())


def ya_se_pregunto(trabajo: Path, ejercicio: str) -> set[str]:
    """No hace ni un rato: se vuelve a preguntar en el que sigue."""
    rato, huellas = sin_saberse(trabajo, ejercicio)
    return huellas if rato == _rato() else set()


def toca_preguntar(trabajo: Path, ejercicio: str) -> int:
    """Cambia cada rato, mientras alguno falte de saberse."""
    return _rato() if sin_saberse(trabajo, ejercicio)[1] else 0


def como_cuenta(trabajo: Path, estado: Estado) -> Estado:
    """Uno que no se ha comprobado está listo, y nadie lo ha firmado."""
    suyas = comprobados(trabajo, str(estado.get("ejercicio")))
    if suyas is None:
        return estado

    def como_va(papel: Papel) -> Papel:
        firmas = _sus_firmas(papel)
        buenas = [firma for firma in firmas if huella(estado, papel, firma) in suyas]
        if firmas and firmas[0] in buenas:
            sobran = {*PRIMERA, *ULTIMA} - {campo for firma in buenas for campo in (firma.quien, firma.cuando)}
            return {campo: valor for campo, valor in papel.items() if campo not in sobran}
        # Su nota dice quién lo firmó.
        sobran = {*PRIMERA, *ULTIMA, *(["nota"] if firmas else [])}
        queda = {campo: valor for campo, valor in papel.items() if campo not in sobran}
        return queda | {"estado": "listo"} if firmas else queda

    return {**estado, "papeles": [como_va(uno) for uno in estado.get("papeles") or []]}
