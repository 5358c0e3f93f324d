"""Lo que llevó cada papel este año contra lo que se esperaba."""

from collections.abc import Mapping, Sequence
from pathlib import Path
from typing import Any

from fila.capacidad import historia, planes
from fila.capacidad.historia import Corrida
from fila.capacidad.papeles import CON_REVISOR, Clave, esfuerzo_de, suele
from fila.turnos.cupo import dicho_de_la_compu

DE_MAS = 1.25


def _horas(corridas: Sequence[Corrida]) -> float:
    """Con lo del revisor en las que calificó, que corre después y no se mide."""
    return sum(
        corrida.get("minutos", 0) * (CON_REVISOR if corrida.get("por") == "juez" else 1) / 60 for corrida in corridas
    )


def _horas_de_un_ano(corridas: Sequence[Corrida]) -> float:
    """De una auditoría que ya lleva varios, lo de uno."""
    anos = {str(corrida.get("ejercicio")) for corrida in corridas if corrida.get("minutos")}
    return _horas(corridas) / max(len(anos), 1)


def _semana(corridas: Sequence[Corrida], suele: Mapping[str, float]) -> tuple[float, int]:
    """Los puntos de la semana, y cuántas corridas los midieron."""
    puntos, medidas = 0.0, 0
    for corrida in corridas:
        uso = corrida.get("uso") or {}
        sola = uso.get("sola") and uso.get("semanal") is not None
        medidas += bool(sola)
        puntos += uso["semanal"] if sola else suele.get(esfuerzo_de(corrida), suele["max"])
        if corrida.get("por") == "juez":
            puntos += suele["max"]
    return puntos, medidas


def costo(
    de_este_ano: Mapping[Clave, Sequence[Corrida]],
    del_anterior: Mapping[Clave, Sequence[Corrida]],
    anterior: str | None,
    del_despacho: Mapping[Clave, Sequence[Sequence[Corrida]]],
    suele: Mapping[str, float],
) -> dict[str, Any]:
    """`suele` es lo que se lleva de la semana un papel de cada esfuerzo."""
    papeles, total = [], {"horas": 0.0, "pct": 0.0, "presupuesto": {"horas": 0.0}}
    for clave, todas in de_este_ano.items():
        hechas = [corrida for corrida in todas if corrida.get("minutos")]
        if not hechas:
            continue
        horas = _horas(hechas)
        pct, medidas = _semana(hechas, suele)
        if antes := _horas(del_anterior.get(clave, ())):
            presupuesto: dict[str, Any] = {"horas": antes, "de": "anterior", "ejercicio": anterior}
        elif otras := [suyas for una in del_despacho.get(clave, ()) if (suyas := _horas_de_un_ano(una))]:
            media = sum(otras) / len(otras)
            presupuesto = {"horas": media, "de": "despacho", "auditorias": len(otras)}
        else:
            horas_de_uno = planes.MINUTOS["max"] * CON_REVISOR / 60
            presupuesto = {"horas": horas_de_uno, "de": "referencia"}
        total["horas"] += horas
        total["pct"] += pct
        total["presupuesto"]["horas"] += presupuesto["horas"]
        papeles.append(
            {
                "rubro": hechas[-1].get("rubro"),
                "papel": hechas[-1].get("papel"),
                "real": {"horas": horas, "pct": pct, "medidas": medidas},
                "presupuesto": presupuesto,
                "arriba": horas > presupuesto["horas"] * DE_MAS,
            }
        )
    return {"papeles": papeles, "arriba": sum(p["arriba"] for p in papeles), "total": total}


def de_la_semana(trabajo: Path, ejercicio: str) -> dict[str, float]:
    """
    Lo que los papeles de ese año se llevaron del límite de Claude de esta compu: `pct_semana`, en puntos de su
    semana. Un plan da `veces` lo de otro; `puntos` es lo mismo en semanas de Pro, que sí se compara entre compus.
    """
    compu = dicho_de_la_compu()
    plan, supuesto = planes.plan_de(compu)
    if plan is None or supuesto:
        return {}  # Sin saber de qué semana se habla, o si la hay, no se dice nada: esto acaba en pesos.
    corridas = historia.leer(trabajo).values()
    hechas = [c for c in corridas if str(c.get("ejercicio")) == ejercicio and c.get("minutos")]
    # Las demás de la compu, como en su tablero.
    otras = [c for una in compu.get("trabajos") or [] if una != str(trabajo) for c in historia.leer(una).values()]
    pct = round(_semana(hechas, suele(corridas, plan, otras))[0], 2)
    return {"pct_semana": pct, "veces": plan.veces, "puntos": round(pct * plan.veces, 2)}
