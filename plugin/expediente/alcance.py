"""Qué papeles son del alcance, aunque el avance ya no los diga: uno sale sólo si lo decide el socio que firma.

    "fuera": {"500/arqueo de caja chica": {"rubro": "500", "nombre": "Arqueo de caja chica", "n": 3, "correccion": "C4",
                                           "quien": "Julián Ortega", "razon": …, "fecha": …}}

Desde que se entrega el primer papel, cada programa de la aplicación sella los que va habiendo, y los que son de un riesgo
significativo. El que después ya no esté, y nadie haya sacado, falta: así se enseña, y mientras no se fecha el informe ni se
cierra el legajo.
"""

from collections.abc import Iterable, Mapping
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.recorrer import recorrer_entera
from expediente import sellos
from expediente.del_ano import DelAno
from expediente.nombres import plano
from expediente.papel import Papel

Registro = dict[str, Any]

_ENTREGADOS = ("por_calificar", "calificando", "por_corregir", "listo", "revisado")
HACIENDOSE = ("en_fila", "elaborando", "por_calificar", "calificando")


class Alcance(NamedTuple):
    """Como lo dicen los sellos; cada papel, por su área y su nombre."""

    estan: dict[str, Registro]
    fuera: dict[str, Registro]


def cual(papel: Mapping[str, Any]) -> str:
    return f"{plano(papel.get('rubro') or '')}/{plano(papel.get('nombre') or '')}"


def sellado(trabajo: Path, ejercicio: str) -> Alcance | None:
    """None para quien no lo puede comprobar."""
    suyos = sellos.de(trabajo, "alcance", "sacar")
    if suyos is None:
        return None
    alcance = Alcance({}, {})
    for sello in suyos:
        que = sello["que"]
        if que["ejercicio"] != ejercicio:
            continue
        if sello["decide"] == "sacar":
            alcance.estan.pop(cual(que["fuera"]), None)
            alcance.fuera[cual(que["fuera"])] = que["fuera"]
        else:
            alcance.estan.update({cual(uno): uno for uno in que["papeles"]})
    return alcance


def faltan(trabajo: Path, ejercicio: str, papeles: Iterable[Mapping[str, Any]]) -> list[Registro]:
    """Los que eran del alcance y no están en `papeles`, sin que nadie los haya sacado: `[{"rubro": …, "nombre": …}]`."""
    hay, suyo = {cual(uno) for uno in papeles}, sellado(trabajo, ejercicio)
    return [uno for clave, uno in suyo.estan.items() if clave not in hay] if suyo else []


def de_riesgo(trabajo: Path, ejercicio: str, papel: Papel) -> bool:
    """Es de un riesgo significativo, o lo era cuando se selló: eso no se quita escribiendo en el avance."""
    suyo = sellado(trabajo, ejercicio)
    return bool(papel.get("riesgo") or (suyo and suyo.estan.get(cual(papel), {}).get("de_riesgo")))


def salieron(del_ano: Mapping[str, Any]) -> list[Registro]:
    """Los que sacó el socio que firma y no han vuelto a entrar."""
    hay = {cual(uno) for uno in del_ano["papeles"]}
    return [uno for clave, uno in (del_ano.get("fuera") or {}).items() if clave not in hay]


def entregados(del_ano: Mapping[str, Any]) -> list[Papel]:
    return [uno for uno in del_ano["papeles"] if uno.get("estado") in _ENTREGADOS]


def ya_se_entrego(trabajo: Path, ejercicio: str, del_ano: DelAno) -> bool:
    """
    Desde el primero, lo que es del alcance ya no lo quita el asistente. También mientras se hace otra vez: lo que se entregó sigue en
    su carpeta, donde ninguna sesión escribe.
    """
    return bool(entregados(del_ano)) or any(
        nombres for casa, _, nombres in recorrer_entera(Path(trabajo, "entregas")) if Path(casa).name == ejercicio
    )


def _se_hace(papel: Papel) -> bool:
    return papel.get("estado") in HACIENDOSE


def _quitar(del_ano: DelAno, fuera: Registro) -> None:
    """El que se está haciendo sale cuando termine: lo que entregue no tendría a dónde llegar."""
    suya = cual(fuera)
    if not any(cual(uno) == suya and _se_hace(uno) for uno in del_ano["papeles"]):
        del_ano["papeles"] = [uno for uno in del_ano["papeles"] if cual(uno) != suya]
        del_ano.setdefault("fuera", {})[suya] = fuera


def asentar(trabajo: Path, ejercicio: str, del_ano: DelAno) -> None:
    """Con el avance abierto para cambiarlo: saca los que ya se decidió y siguen ahí, y sella los papeles nuevos."""
    suyo = sellado(trabajo, ejercicio)
    if suyo is None:
        return
    for clave, fuera in suyo.fuera.items():
        if clave not in suyo.estan and del_ano["fuera"].get(clave) != fuera:
            _quitar(del_ano, fuera)
    escritos = del_ano["fuera"]
    salieron_ya = escritos
    # Los que la auditoría ya traía fuera valen como están escritos mientras no se sellen.
    if "sacar" in sellos.recibidas(trabajo):
        salieron_ya = {clave: suyo.fuera[clave] for clave in escritos if clave in suyo.fuera}
    if escritos != salieron_ya:
        del_ano["fuera"] = salieron_ya
    # El que espera para salir no entra otra vez.
    nuevos = [
        {campo: str(uno.get(campo) or "") for campo in ("rubro", "nombre")}
        | ({"de_riesgo": True} if uno.get("riesgo") else {})
        for uno in del_ano["papeles"]
        if (
            not suyo.estan[cual(uno)].get("de_riesgo") and uno.get("riesgo")
            if cual(uno) in suyo.estan
            else cual(uno) in salieron_ya or cual(uno) not in suyo.fuera
        )
    ]
    if nuevos and (suyo.estan or ya_se_entrego(trabajo, ejercicio, del_ano)):
        sellos.solo(trabajo, "alcance", {"ejercicio": ejercicio, "papeles": nuevos})


def sacar(trabajo: Path, ejercicio: str, del_ano: DelAno, fuera: Registro) -> None:
    """Con el avance abierto, y la persona que lo decide presente. Primero el sello: si algo lo corta ahí, ya está decidido."""
    sellos.sellar(trabajo, "sacar", fuera["quien"], {"ejercicio": ejercicio, "fuera": fuera})
    _quitar(del_ano, fuera)


def sacado_en_otra(trabajo: Path, ejercicio: str, del_ano: DelAno, fuera: Registro) -> None:
    """Allá lo decidió el socio que firma; aquí cuenta con su sello."""
    sellos.de_otra_compu(trabajo, "sacar", str(fuera.get("quien") or ""), {"ejercicio": ejercicio, "fuera": fuera})
    _quitar(del_ano, fuera)
