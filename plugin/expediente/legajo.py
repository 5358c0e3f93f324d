"""El informe fechado y el legajo cerrado de cada ejercicio. Los decide una persona: cuentan como ella los selló, diga lo que
diga el avance.

    "legajo": {"fechado": {"fecha": "2027-03-28", "quien": "Laura Campos", "anotado": "2027-03-29T18:00:00.000Z"},
               "cerrado": "2027-05-20T18:00:00.000Z", "cerro": "Laura Campos", "huella": "9f…",
               "cambios": [{"id": "X1", "estado": "abierto", "que": …, "razon": …, "quien": …, "fecha": …}]}

`fechado` trae también la `materialidad` con que se fechó y, si ese día se anotó mal, `corregido`: lo que decía antes, quién lo
corrigió y cuándo. `huella` es la de lo que se selló al cerrarlo. Los `cambios` son los que se le hacen ya cerrado; `copiado` es que ya están en
la carpeta del equipo, y `en_otra`, que las demás compus saben que ya se hicieron. Cada uno lo abre una persona, como se lee en `cambio_del_legajo.py`.
"""

from collections.abc import Callable, Iterator
from pathlib import Path
from typing import Any

from expediente import sellos
from expediente.comprobados import Decide, Sello

CAMBIO: Decide = "cambiar"
DEL_CAMBIO = ("que", "razon", "quien", "fecha")
"""Lo que leyó quien lo abrió. Su número es de cada compu."""
DECIDE: dict[Decide, tuple[str, ...]] = {"fechar": ("fechado",), "cerrar": ("cerrado", "cerro", "huella")}
Legajo = dict[str, Any]
Sella = Callable[[Path, Decide, str, dict[str, Any]], Any]


def _de_cada_ano(trabajo: Path) -> dict[str, dict[str, Legajo]] | None:
    """De cada ejercicio, lo último que se selló de cada decisión; None para quien no lo puede comprobar."""
    suyos = sellos.de(trabajo, *DECIDE)
    if suyos is None:
        return None
    dichos: dict[str, dict[str, Legajo]] = {}
    for sello in suyos:
        dichos.setdefault(str(sello["que"]["ejercicio"]), {})[sello["decide"]] = sello["que"]["legajo"]
    return dichos


def por_sellar(ejercicio: str, cambio: Legajo) -> dict[str, Any]:
    """Qué se cambia, por qué y quién lo abrió. En qué va no lo decide nadie."""
    return {
        "ejercicio": ejercicio,
        "id": f"{ejercicio} {cambio['id']}",
        "cambio": {campo: cambio.get(campo) for campo in DEL_CAMBIO},
    }


def abrir(trabajo: Path, ejercicio: str, legajo: Legajo, dicho: Legajo, sellar: Sella = sellos.sellar) -> str:
    """Con el avance abierto para cambiarlo. Contesta cómo se llama en esta compu."""
    cambios = legajo.setdefault("cambios", [])
    suyo = {"id": f"X{len(cambios) + 1}", **dicho}
    sellar(trabajo, CAMBIO, dicho["quien"], por_sellar(ejercicio, suyo))
    cambios.append({**suyo, "estado": "abierto"})
    return str(suyo["id"])


def _los_que_abrio_alguien(ejercicio: str, cambios: list[Legajo], suyos: dict[str, Sello]) -> list[Legajo]:
    return [
        uno
        for uno in cambios
        if (suyo := suyos.get(f"{ejercicio} {uno.get('id')}")) and suyo["que"] == por_sellar(ejercicio, uno)
    ]


def cuentan(trabajo: Path, ejercicios: dict[str, Any]) -> Iterator[tuple[Legajo, Legajo]]:
    """El de cada año como está escrito y como cuenta."""
    sellados = _de_cada_ano(trabajo)
    if sellados is None:
        return
    escritos = {ejercicio for ejercicio, del_ano in ejercicios.items() if del_ano.get("legajo")}
    # Lo que la auditoría traía vale como está escrito mientras no se selle.
    recibidas = sellos.recibidas(trabajo) if escritos else set()
    hay = any(_cambios(ejercicios[ejercicio].get("legajo") or {}) for ejercicio in escritos)
    abrieron = sellos.el_de_cada(trabajo, CAMBIO, lambda que: que["id"]) if hay else None
    for ejercicio in sorted(escritos | (sellados.keys() & ejercicios.keys())):
        escrito = ejercicios[ejercicio].setdefault("legajo", {})
        cuenta = dict(escrito)
        for decide, campos in DECIDE.items():
            suyo = sellados.get(ejercicio, {}).get(decide)
            if suyo or decide in recibidas:
                cuenta = {campo: valor for campo, valor in cuenta.items() if campo not in campos} | (suyo or {})
        if abrieron is not None and "cambios" in cuenta:
            cuenta["cambios"] = _los_que_abrio_alguien(ejercicio, _cambios(cuenta), abrieron)
        yield escrito, cuenta


def anotar(trabajo: Path, ejercicio: str, del_ano: dict[str, Any], decide: Decide, quien: str, suyo: Legajo) -> None:
    """Con el avance abierto para cambiarlo. Primero el sello: si algo lo corta ahí, ya está decidido."""
    sellos.sellar(trabajo, decide, quien, {"ejercicio": ejercicio, "legajo": suyo})
    del_ano.setdefault("legajo", {}).update(suyo)


def _cambios(legajo: Legajo) -> list[Legajo]:
    cambios = legajo.get("cambios")
    return [uno for uno in cambios if isinstance(uno, dict)] if isinstance(cambios, list) else []


def abiertos(legajo: Legajo) -> list[Legajo]:
    """Los cambios que se le están haciendo ya cerrado. Es uno, salvo que dos compus sin verse abrieran cada una el suyo."""
    return [uno for uno in _cambios(legajo) if uno.get("estado") == "abierto"]


def abierto(legajo: Legajo) -> Legajo | None:
    return next(iter(abiertos(legajo)), None)


def llego(legajo: Legajo, cambio: str) -> bool:
    """Si aquí ya se sabe del cambio que se abrió a esa hora, en ésta o en otra compu, siga abierto o no."""
    return cambio in (uno.get("fecha") for uno in _cambios(legajo))


def hechos(legajo: Legajo) -> list[Legajo]:
    """Los que se le hicieron ya cerrado: qué cambió cada uno, por qué y quién lo abrió. En su orden, aunque lleguen en otro."""
    suyos = sorted(
        (uno for uno in _cambios(legajo) if uno.get("estado") == "hecho"), key=lambda uno: str(uno.get("hasta"))
    )
    return [{campo: uno.get(campo) for campo in ("id", *DEL_CAMBIO)} for uno in suyos]


def por_copiar(legajo: Legajo, *, de_otra: bool = False) -> Legajo | None:
    """
    El que está abierto, o el que ya se terminó y todavía no llega a la carpeta del equipo. Dos compus sin verse pudieron abrir cada
    una el suyo: `de_otra` escoge el que no se abrió en ésta.
    """
    suyos = [uno for uno in _cambios(legajo) if not uno.get("copiado")]
    return next((uno for uno in suyos if de_otra and uno.get("de_otra")), next(iter(suyos), None))
