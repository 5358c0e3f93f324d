"""Las cuentas de la balanza que revisa cada área. El asistente las anota en su rubro, con el alcance:

    "cuentas": [{"cuenta": "1102 Bancos", "saldo": 12450000.0, "papeles": ["Conciliación bancaria"]}]

Sin `papeles`, la revisan todos los del área. La que entra con papeles ya hechos dice `desde` cuándo: ésos no la revisaron.
"""

import re
from collections import Counter
from collections.abc import Callable, Iterable, Iterator, Mapping, Sequence
from math import isfinite
from typing import Any, TypeVar

from expediente import Falla
from expediente.campos import en_numero
from expediente.nombres import plano

Uno = TypeVar("Uno", bound=Mapping[str, Any])


def _sana(una: Any) -> bool:
    if not isinstance(una, dict):
        return False
    cuenta, saldo, papeles = una.get("cuenta"), una.get("saldo"), una.get("papeles", [])
    return (
        isinstance(cuenta, str)
        and bool(cuenta.strip())
        and isinstance(saldo, int | float)
        and not isinstance(saldo, bool)
        and isfinite(saldo)
        and isinstance(papeles, list)
        and all(isinstance(papel, str) for papel in papeles)
    )


def revisadas(cuentas: Any) -> list[dict[str, Any]]:
    """Como se anotan. Falla si a alguna le falta algo."""
    dichas = cuentas if isinstance(cuentas, list) else [None]
    suyas = [{**una, "saldo": en_numero(una.get("saldo"))} for una in dichas if isinstance(una, dict)]
    if len(suyas) < len(dichas) or not all(map(_sana, suyas)):
        raise Falla(
            "Cada cuenta de un área lleva cuenta (su número y su nombre) y saldo, en número; si no la revisan todos, papeles."
        )
    return suyas


def del_rubro(rubro: dict[str, Any]) -> list[dict[str, Any]]:
    cuentas = rubro.get("cuentas")
    return [una for una in cuentas if _sana(una)] if isinstance(cuentas, list) else []


def quienes_la_revisan(cuenta: Mapping[str, Any], rubro: str, papeles: Iterable[Uno]) -> list[Uno]:
    suyos = set(map(plano, cuenta.get("papeles", [])))
    del_area = (papel for papel in papeles if plano(papel.get("rubro", "")) == plano(rubro))
    return [papel for papel in del_area if not suyos or plano(papel.get("nombre", "")) in suyos]


def las_que_se_van(
    antes: Any, despues: Any, papeles: Sequence[Mapping[str, Any]], pesa: Callable[[float], bool]
) -> Iterator[str]:
    """
    Las que pesaban y ya no están en ningún área, ni juntas con otras ni por su detalle, o dicen un saldo que no pesa. También la que
    parecería revisada, porque el papel que le falta ya no es suyo.
    """
    from expediente.dinero import pesos

    eran, quedan = (
        [(_sin_ceros(una["cuenta"]), una, uno["clave"]) for uno in cual for una in del_rubro(uno)]
        for cual in (antes, despues)
    )
    for numero, era, clave in eran:
        suyas = [uno for uno in quedan if uno[0].startswith(numero) or numero.startswith(uno[0])]
        if not pesa(era["saldo"]):
            continue
        if not pesa(sum(abs(una["saldo"]) for _, una, _ in suyas)):
            yield f"La cuenta “{era['cuenta']}”, de {pesos(era['saldo'])}, ya no se contaría entre las importantes del año."
            continue
        faltan = _sin_hacer(quienes_la_revisan(era, clave, papeles))
        siguen = [papel for _, una, rubro in suyas for papel in quienes_la_revisan(una, rubro, papeles)]
        if faltan and siguen and not _sin_hacer(siguen):
            yield f"La cuenta “{era['cuenta']}” se vería como revisada sin que se haga “{'” ni “'.join(faltan)}”."


def _sin_hacer(papeles: Iterable[Mapping[str, Any]]) -> list[str]:
    return [str(papel["nombre"]) for papel in papeles if papel.get("estado") not in ("listo", "revisado")]


def _numero(cuenta: Any) -> str:
    """“1102-01 Bancos” es la misma que “1102 01” y que “1102-01 Banco Uno”."""
    numero = re.match(r"\s*(\d[\d.\-]*(?:\s+[\d.\-]+(?!\S))*)", str(cuenta or ""))
    return re.sub(r"\D", "", numero[1]) if numero else plano(str(cuenta or ""))


def _sin_ceros(cuenta: Any) -> str:
    """Con lo que empiezan las de su detalle: de “1102-000-000 Bancos”, 1102."""
    return _numero(re.sub(r"(?<=\d)([.\- ]0+)+(?![\d.\-])", "", str(cuenta or "")))


def con_lo_nuevo(antes: list[dict[str, Any]], dichas: Any, desde: str = "") -> list[dict[str, Any]]:
    """
    Otra balanza trae otros saldos, o una cuenta más: las que no se nombran se quedan, y de cada una, qué papeles la revisan. La
    que dice `sale` ya no es del área. `desde`: la hora, si el área ya tiene papeles hechos.
    """
    if not isinstance(dichas, list) or not all(isinstance(una, dict) for una in dichas):
        return revisadas(dichas)
    # Hay quien anota varias con el número de la que las junta: a ésas las distingue su nombre.
    veces = [
        Counter(_numero(una.get("cuenta")) for una in cuales if una.get("sale") is not True)
        for cuales in (antes, dichas)
    ]

    def cual(una: dict[str, Any]) -> str:
        numero = _numero(una.get("cuenta"))
        return numero if max(cuantas[numero] for cuantas in veces) < 2 else plano(una.get("cuenta"))

    def es_nueva(una: dict[str, Any]) -> bool:
        """El detalle de una que ya estaba, o la que las junta, no lo es; tampoco las primeras que se anotan."""
        numero, habia = _sin_ceros(una.get("cuenta")), [_sin_ceros(otra.get("cuenta")) for otra in antes]
        return bool(habia) and not any(numero.startswith(otro) or otro.startswith(numero) for otro in habia)

    juntas = {cual(una): una for una in antes}
    for una in dichas:
        suya = cual(una)
        if una.get("sale") is True:
            juntas.pop(suya, None)
            continue
        dicha = {campo: dicho for campo, dicho in una.items() if campo != "desde"}
        queda = {**juntas.get(suya, {}), **dicha, **({"desde": desde} if desde and es_nueva(una) else {})}
        if suya in juntas and re.fullmatch(r"[\d.\-\s]+", str(una["cuenta"])):
            queda["cuenta"] = juntas[suya]["cuenta"]
        juntas[suya] = queda
    return revisadas([*juntas.values()])
