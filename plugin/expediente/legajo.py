"""El informe fechado y el legajo cerrado de cada ejercicio. Los decide una persona: cuentan como ella los selló, diga lo que
diga el avance.

    "legajo": {"fechado": {"fecha": "2027-03-28", "quien": "Laura Campos", "anotado": "2027-03-29T18:00:00.000Z"},
               "cerrado": "2027-05-20T18:00:00.000Z", "cerro": "Laura Campos", "huella": "9f…",
               "cambios": [{"id": "X1", "estado": "abierto", "que": …, "razon": …, "quien": …, "fecha": …}]}

`fechado` trae también la `materialidad` con que se fechó y, si ese día se anotó mal, `corregido`: lo que decía antes, quién lo
corrigió y cuándo. `huella` es la de lo que se selló al cerrarlo. Los `cambios` son los que se le hacen ya cerrado; `copiado` es que ya están en
la carpeta del equipo, y `en_otra`, que las demás compus saben que ya se hicieron. Cada uno lo abre una persona, como se lee en `cambio_del_legajo.py`.
"""

from collections.abc import Callable, Iterator, Mapping
from pathlib import Path
from typing import Any, Literal, NotRequired

from cimientos.forma import Forma
from expediente import sellos
from expediente.comprobados import Decide, Sello

CAMBIO: Decide = "cambiar"
DEL_CAMBIO = ("que", "razon", "quien", "fecha")
"""Lo que leyó quien lo abrió. Su número es de cada compu."""
DECIDE: dict[Decide, tuple[str, ...]] = {"fechar": ("fechado",), "cerrar": ("cerrado", "cerro", "huella")}


class Fechado(Forma, closed=True):
    """El informe."""

    fecha: str
    quien: NotRequired[str]
    anotado: NotRequired[str]
    materialidad: NotRequired[dict[str, Any]]
    corregido: NotRequired[dict[str, str]]


class Cambio(Forma, closed=True):
    """Lo que se le hace ya cerrado."""

    id: str
    estado: Literal["abierto", "hecho"]
    que: str
    razon: str
    quien: str
    fecha: str
    desde: NotRequired[str]
    """La misma hora, en el reloj de esta compu."""
    termino: NotRequired[str]
    hasta: NotRequired[str]
    copiado: NotRequired[bool]
    en_otra: NotRequired[bool]
    de_otra: NotRequired[bool]


class Legajo(Forma, closed=True):
    fechado: NotRequired[Fechado]
    cerrado: NotRequired[str]
    cerro: NotRequired[str]
    huella: NotRequired[str]
    cambios: NotRequired[list[Cambio]]


Sella = Callable[[Path, Decide, str, dict[str, Any]], Any]


def _de_cada_ano(trabajo: Path) -> dict[str, dict[str, dict[str, Any]]] | None:
    """De cada ejercicio, lo último que se selló de cada decisión; None para quien no lo puede comprobar."""
    suyos = sellos.de(trabajo, *DECIDE)
    if suyos is None:
        return None
    dichos: dict[str, dict[str, dict[str, Any]]] = {}
    for sello in suyos:
        dichos.setdefault(str(sello["que"]["ejercicio"]), {})[sello["decide"]] = sello["que"]["legajo"]
    return dichos


def por_sellar(ejercicio: str, cambio: Mapping[str, Any]) -> dict[str, Any]:
    """Qué se cambia, por qué y quién lo abrió. En qué va no lo decide nadie."""
    return {
        "ejercicio": ejercicio,
        "id": f"{ejercicio} {cambio['id']}",
        "cambio": {campo: cambio.get(campo) for campo in DEL_CAMBIO},
    }


def abrir(trabajo: Path, ejercicio: str, legajo: Legajo, dicho: dict[str, str], sellar: Sella = sellos.sellar) -> str:
    """Con el avance abierto para cambiarlo. Contesta cómo se llama en esta compu."""
    suyos = legajo.setdefault("cambios", [])
    suyo = Cambio(
        id=f"X{len(suyos) + 1}",
        que=dicho["que"],
        razon=dicho["razon"],
        quien=dicho["quien"],
        fecha=dicho["fecha"],
        estado="abierto",
    )
    if desde := dicho.get("desde"):
        suyo["desde"] = desde
    sellar(trabajo, CAMBIO, suyo["quien"], por_sellar(ejercicio, suyo))
    suyos.append(suyo)
    return suyo["id"]


def _los_que_abrio_alguien(ejercicio: str, escritos: list[Cambio], suyos: dict[str, Sello]) -> list[Cambio]:
    return [
        uno
        for uno in escritos
        if (suyo := suyos.get(f"{ejercicio} {uno.get('id')}")) and suyo["que"] == por_sellar(ejercicio, uno)
    ]


def cuentan(trabajo: Path, ejercicios: dict[str, Any]) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    """El de cada año como está escrito y como cuenta."""
    sellados = _de_cada_ano(trabajo)
    if sellados is None:
        return
    escritos = {ejercicio for ejercicio, del_ano in ejercicios.items() if del_ano.get("legajo")}
    # Lo que la auditoría traía vale como está escrito mientras no se selle.
    recibidas = sellos.recibidas(trabajo) if escritos else set()
    hay = any(cambios(ejercicios[ejercicio].get("legajo") or {}) for ejercicio in escritos)
    abrieron = sellos.el_de_cada(trabajo, CAMBIO, lambda que: que["id"]) if hay else None
    for ejercicio in sorted(escritos | (sellados.keys() & ejercicios.keys())):
        escrito = ejercicios[ejercicio].setdefault("legajo", {})
        cuenta = dict(escrito)
        for decide, campos in DECIDE.items():
            suyo = sellados.get(ejercicio, {}).get(decide)
            if suyo or decide in recibidas:
                cuenta = {campo: valor for campo, valor in cuenta.items() if campo not in campos} | (suyo or {})
        if abrieron is not None and "cambios" in cuenta:
            cuenta["cambios"] = _los_que_abrio_alguien(ejercicio, cambios(cuenta), abrieron)
        yield escrito, cuenta


def anotar(trabajo: Path, ejercicio: str, del_ano: Mapping[str, Any], decide: Decide, quien: str, suyo: Legajo) -> None:
    """Con el avance abierto para cambiarlo. Primero el sello: si algo lo corta ahí, ya está decidido."""
    sellos.sellar(trabajo, decide, quien, {"ejercicio": ejercicio, "legajo": suyo})
    del_ano["legajo"].update(suyo)


def cambios(legajo: Mapping[str, Any]) -> list[Cambio]:
    """Los que se le han hecho, y el que se le hace."""
    suyos = legajo.get("cambios")
    return [*filter(lambda uno: isinstance(uno, dict), suyos)] if isinstance(suyos, list) else []


def abiertos(legajo: Mapping[str, Any]) -> list[Cambio]:
    """Los cambios que se le están haciendo ya cerrado. Es uno, salvo que dos compus sin verse abrieran cada una el suyo."""
    return [uno for uno in cambios(legajo) if uno.get("estado") == "abierto"]


def abierto(legajo: Mapping[str, Any]) -> Cambio | None:
    return next(iter(abiertos(legajo)), None)


def sigue_abierto(legajo: Mapping[str, Any]) -> bool:
    """Se trabaja en él: no se ha cerrado, o se le está haciendo un cambio."""
    return not legajo.get("cerrado") or bool(abierto(legajo))


def llego(legajo: Mapping[str, Any], cambio: str) -> bool:
    """Si aquí ya se sabe del cambio que se abrió a esa hora, en ésta o en otra compu, siga abierto o no."""
    return cambio in (uno.get("fecha") for uno in cambios(legajo))


def hechos(legajo: Mapping[str, Any]) -> list[dict[str, Any]]:
    """Los que se le hicieron ya cerrado: qué cambió cada uno, por qué, quién lo abrió y quién dijo que ya. En su orden, aunque lleguen en otro."""
    suyos = sorted(
        (uno for uno in cambios(legajo) if uno.get("estado") == "hecho"), key=lambda uno: str(uno.get("hasta"))
    )
    return [{campo: uno.get(campo) for campo in ("id", "termino", *DEL_CAMBIO)} for uno in suyos]


def por_copiar(legajo: Mapping[str, Any], *, de_otra: bool = False) -> Cambio | None:
    """
    El que está abierto, o el que ya se terminó y todavía no llega a la carpeta del equipo. Dos compus sin verse pudieron abrir cada
    una el suyo: `de_otra` escoge el que no se abrió en ésta.
    """
    suyos = [uno for uno in cambios(legajo) if not uno.get("copiado")]
    return next((uno for uno in suyos if de_otra and uno.get("de_otra")), next(iter(suyos), None))
