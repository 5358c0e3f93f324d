"""Los ajustes que la empresa no ha aceptado y dejarían de contar contra la materialidad sin que nadie lo supiera: los que un papel ya no
trae al hacerse o corregirse otra vez, y los del que sale del alcance."""

from collections.abc import Callable, Iterator, Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.formato.ajustes import CLIENTE, lo_que_dijo
from expediente import Falla
from expediente.archivos import leer_json
from expediente.dinero import con_comas
from expediente.nombres import palabras, plano
from papeles.hechura import corridas, entregas

Dice = list[Any]


def _una_cuenta(uno: Dice, otro: Dice) -> bool:
    """Del mismo lado, aunque una diga su número y la otra no: al revés, un ajuste hace lo contrario."""
    return any({*palabras(uno[n] or "")} & {*palabras(otro[n] or "")} - {"de", "y", "por"} for n in (1, 2))


# Si lo escribió de otro modo o le corrigió su importe, es el mismo; con su importe y otras cuentas, es otro.
_ES_EL_MISMO: tuple[Callable[[Dice, Dice], bool], ...] = (
    lambda uno, otro: plano(uno[0] or "") == plano(otro[0] or ""),
    lambda uno, otro: uno[3] == otro[3] and _una_cuenta(uno, otro),
    lambda uno, otro: [plano(cuenta or "") for cuenta in uno[1:3]] == [plano(cuenta or "") for cuenta in otro[1:3]],
)


def _de_antes(trabajo: Path, corrida: str, nombre: str) -> Iterator[Path]:
    """Sus versiones anteriores, hasta la última que le llegó a una persona."""
    vistas = {corrida}
    while True:
        suya = corridas.leer(trabajo, corrida)
        de = (suya.get("corrige") or suya.get("completa") or {}).get("de") or suya.get("la_de_antes")
        if not de or de in vistas:
            return
        vistas.add(de)
        # Al entregarse, la nueva tomó el lugar de la otra.
        guardada = corridas.carpeta(trabajo, corrida) / "antes" / nombre
        if archivo := guardada if guardada.is_file() else entregas.papel_de(trabajo, de):
            yield archivo
            if not (leer_json(corridas.carpeta(trabajo, de) / "calificacion.json") or {}).get("corregir"):
                return
        corrida = de


def _los_que_faltan(antes: list[Dice], hoy: list[Dice]) -> list[Dice]:
    faltan, quedan = [*antes], [*hoy]
    for es in _ES_EL_MISMO:
        for uno in [*faltan]:
            if pareja := next((otro for otro in quedan if es(uno, otro)), None):
                faltan.remove(uno)
                quedan.remove(pareja)
    return faltan


def _dicho(uno: Dice) -> str:
    cuanto = f", {con_comas(abs(uno[3]))}" if isinstance(uno[3], int | float) else ""
    return f"“{' '.join(str(uno[0] or uno[1]).split())}”{cuanto}"


def _propone(hecho: Path) -> list[Dice]:
    from fuentes.ligas import lo_dicho

    return [uno["dice"] for uno in lo_dicho.leer(hecho).get("ajustes") or []]


def _abiertos(hecho: Path) -> list[Dice]:
    """Los que aceptó los corrige en sus libros: ya no tienen que estar."""
    return [uno for uno in _propone(hecho) if lo_que_dijo(uno[5]) != "acepta"]


def ya_no_propone(trabajo: Path, corrida: str, hecho: Path) -> list[str]:
    """En una frase."""
    faltan: list[Dice] = []
    with suppress(Falla):  # De una corrida dañada no se sabe cómo estaba.
        for archivo in _de_antes(trabajo, corrida, hecho.name):
            faltan += _los_que_faltan(_abiertos(archivo), [*_propone(hecho), *faltan])
    if not faltan:
        return []
    return [
        f"Antes proponía estos ajustes y ya no, así que dejarían de contar contra la materialidad: {'; '.join(map(_dicho, faltan))}."
    ]


def _ultima_entrega(trabajo: Path, papel: Mapping[str, Any]) -> Path | None:
    return entregas.papel_de(trabajo, entregas.con_su_ultima_entrega(trabajo, papel).get("corrida"))


def ya_propuestos(trabajo: Path, papel: Mapping[str, Any]) -> str:
    """Para quien lo hace otra vez desde el principio: lo que ya dijo el cliente de cada uno no se le vuelve a preguntar."""
    with suppress(Falla):
        if hecho := _ultima_entrega(trabajo, papel):
            return "; ".join(f"{_dicho(uno)} ({uno[5] or CLIENTE['falta']})" for uno in _propone(hecho))
    return ""


def si_sale(trabajo: Path, papel: Mapping[str, Any]) -> str:
    """Para quien decide si ese papel sale del alcance; vacío si no deja ninguno."""
    with suppress(Falla):
        hecho = _ultima_entrega(trabajo, papel)
        if suyos := _abiertos(hecho) if hecho else []:
            return f"Sin él dejan de contar contra la materialidad los ajustes que propone y la empresa no ha aceptado: {'; '.join(map(_dicho, suyos))}."
    return ""
