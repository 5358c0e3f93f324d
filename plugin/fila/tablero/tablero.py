"""El tablero de una auditoría: cómo ha trabajado cada papel, cómo va el siguiente y lo que llevan."""

from collections import defaultdict
from pathlib import Path
from typing import Any

from expediente import Falla, alta, avance, riesgos
from fila.capacidad import historia, planes
from fila.capacidad.costo import costo
from fila.capacidad.esfuerzo import FIRME, estado_de, hoy
from fila.capacidad.papeles import Clave, clave_de, gasto, por_papel, suele, tiempos
from fila.turnos.cupo import dicho_de_la_compu

DE_UNA_CORRIDA = (
    "estado",
    "esfuerzo",
    "esfuerzo_pedido",
    "minutos",
    "resultado",
    "por",
    "nota",
    "revision",
    "regresion",
    "motivo_esfuerzo",
    "motivo_revision",
    "cada",
    "riesgo",
    "corrige",
)


def _del_ano(corridas: dict[str, historia.Corrida], ejercicio: str | None) -> Any:
    return por_papel(c for c in corridas.values() if str(c.get("ejercicio")) == ejercicio)


def _del_despacho(otras: list[str]) -> dict[Clave, list[list[historia.Corrida]]]:
    """Los mismos papeles en las otras auditorías de la compu, cada una con sus corridas."""
    juntas: dict[Clave, list[list[historia.Corrida]]] = defaultdict(list)
    for trabajo in otras:
        for clave, suyas in por_papel(historia.leer(trabajo).values()).items():
            juntas[clave].append(suyas)
    return juntas


def _de_aqui(trabajo: Path, ejercicio: str, corridas: dict[str, historia.Corrida]) -> dict[Clave, dict[str, Any]]:
    """Los que ya corrieron este año; cómo van y cuánto tardan sale de todos, como al formarlos en la fila."""
    del_ano, suyas, de_siempre = (
        avance.leer(trabajo, ejercicio),
        _del_ano(corridas, ejercicio),
        por_papel(corridas.values()),
    )
    prueba = riesgos.de_cada_papel(trabajo, ejercicio, del_ano)
    return {
        clave: {
            "rubro": papel.get("rubro"),
            "papel": papel.get("nombre"),
            **estado_de(todas := de_siempre[clave]),
            "tiempos": tiempos(todas),
            "gasto": gasto(todas),
            "hoy": hoy(todas, prueba.get(clave)),
            "corridas": [{c: hechas[-1][c] for c in DE_UNA_CORRIDA if c in hechas[-1]}],
        }
        for papel in del_ano["papeles"]
        # De uno que nunca ha corrido no hay nada que decir, y del que ahora lleva otra compu lo dice ella.
        if (hechas := suyas.get(clave := clave_de(papel, "nombre"))) and not papel.get("de_otra")
    }


def para_las_demas(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Lo que gasta es del límite de quien lo corrió: no le dice nada a nadie más."""
    suyos = _de_aqui(trabajo, ejercicio, historia.leer(trabajo))
    return [{campo: dicho for campo, dicho in uno.items() if campo != "gasto"} for uno in suyos.values()]


def _de_otras(demas: list[dict[str, Any]]) -> dict[Clave, dict[str, Any]]:
    """Los que corrieron en las otras compus de la auditoría, con de quién son. De cada uno, lo último que se dejó."""
    return {
        clave_de(uno): {**uno, "de_otra": {campo: otra.get(campo) for campo in ("persona", "nombre_compu")}}
        for otra in sorted(demas, key=lambda otra: str(otra.get("publicado")))
        for uno in (otra.get("fondo") or {}).get("tablero") or []
    }


def ver(trabajo: Path, otras: list[str], demas: list[dict[str, Any]]) -> dict[str, Any]:
    """`otras`, las demás auditorías de esta compu; `demas`, lo que dejaron las otras compus de ésta."""
    ejercicio = alta.ejercicio_actual(trabajo)
    corridas = historia.leer(trabajo)
    suyas = _del_ano(corridas, ejercicio)
    de_aqui, de_otras = _de_aqui(trabajo, ejercicio, corridas), _de_otras(demas)
    orden = [clave_de(papel, "nombre") for papel in avance.leer(trabajo, ejercicio)["papeles"]]
    papeles = [uno for clave in orden if (uno := de_aqui.get(clave) or de_otras.get(clave))]
    # Lo que llevó cada uno va en el mismo orden, y al final los que ya no están en el alcance.
    en_orden = {clave: suyas[clave] for clave in [*orden, *suyas] if clave in suyas}
    try:
        anos = sorted(alta.leer(trabajo)["ejercicios"])
        anterior = anos[anos.index(ejercicio) - 1] if anos.index(ejercicio) else None
    except (Falla, ValueError):
        anterior = None
    del_despacho = _del_despacho(otras)
    de_las_otras = [corrida for juntas in del_despacho.values() for una in juntas for corrida in una]
    plan, _ = planes.plan_de(dicho_de_la_compu())
    return {
        "papeles": papeles,
        "medicion": None,
        "umbrales": {"firme": FIRME},
        "consumo": gasto(corridas.values()),
        # Lo que cabe en una semana no es de una auditoría: sale de todas, como en «Tu equipo».
        "consumo_de_la_compu": gasto([*corridas.values(), *de_las_otras]),
        "costo": costo(
            en_orden, _del_ano(corridas, anterior), anterior, del_despacho, suele(corridas.values(), plan, de_las_otras)
        ),
        "despacho": [
            {
                "rubro": rubro,
                "papel": papel,
                "tiempos": tiempos(todas := [c for una in juntas for c in una]),
                "gasto": gasto(todas),
                "auditorias": len(juntas),
            }
            for (rubro, papel), juntas in del_despacho.items()
        ],
    }
