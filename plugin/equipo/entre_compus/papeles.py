"""Los papeles de una auditoría con los que llevan las demás compus como van allá."""

import os
from collections.abc import Callable, Iterable, Mapping, Sequence
from pathlib import Path
from typing import Any

from cimientos.nube import acceso
from equipo.entre_compus.estados import cual_papel, guardados, los_que_sabe_el_asistente, mio
from equipo.entre_compus.lugar import huella_de
from equipo.entre_compus.notas import sus_nombres
from expediente import avance, visitas
from expediente.tiempos import despues_de
from papeles.hechura.corridas import con_la_que_lo_hizo

Papel = dict[str, Any]


def las_demas(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Lo último que dejó cada una de las otras compus de la auditoría."""
    suyo = acceso.leer()
    if suyo is None and "VAREMO_VEDADO" in os.environ:
        return los_que_sabe_el_asistente(trabajo, ejercicio)
    if suyo is None or not suyo.compu or not Path(trabajo, "_control", "de_otras").is_dir():
        return []
    return guardados(trabajo, suyo.llave, huella_de(trabajo, suyo), ejercicio, sus_nombres(suyo))


def lo_que_aqui_se_perdio(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Ésta, si regresó de su respaldo sin los pendientes que se anotaron después: sólo con ellos."""
    suyo = acceso.leer()
    if suyo is None or not suyo.compu or not Path(trabajo, "_control", "de_otras").is_dir():
        return []
    esta = {"auditoria": huella_de(trabajo, suyo), "ejercicio": ejercicio}
    dichos = (mio(trabajo, suyo.llave, {**esta, "compu": compu}) for compu in sus_nombres(suyo))
    return [{campo: uno.get(campo) for campo in ("persona", "quedaron")} for uno in dichos if uno.get("quedaron")]


def _su_fecha(una: dict[str, Any]) -> str:
    return str(una.get("fecha") or "")


def despues_de_las_demas(
    trabajo: Path, ejercicio: str, campo: str, cuando: Callable[[dict[str, Any]], str] = _su_fecha
) -> str:
    """La hora de algo que se hace otra vez y vale en lugar de lo que `campo` dice de ellas, aunque su reloj vaya adelante."""
    dichos = (otra.get(campo) for otra in las_demas(trabajo, ejercicio))
    suyos = (
        uno for dicho in dichos for uno in (dicho if isinstance(dicho, list) else [dicho]) if isinstance(uno, dict)
    )
    return despues_de(max(map(cuando, suyos), default=""))


def lo_que_preguntan(trabajo: Path, ejercicio: str) -> list[str]:
    """El título de cada pendiente y cada pregunta de las demás, también de los que ya se contestaron."""
    cuales = ("pendientes", "preguntas", "decidido")
    dichos = (uno for otra in las_demas(trabajo, ejercicio) for cual in cuales for uno in otra.get(cual) or [])
    return [str(uno.get("titulo") or "") for uno in dichos]


def cuanto_vale(papel: Papel) -> tuple[int, str]:
    """De uno que hicieron dos compus, el que ya se aprobó; si ninguno, el terminado, y luego el que cambió al último. Así sale en el panel."""
    return {"revisado": 2, "listo": 1}.get(str(papel.get("estado")), 0), str(papel.get("desde") or "")


def sus_papeles(otras: Iterable[dict[str, Any]]) -> list[tuple[Papel, dict[str, Any]]]:
    """Cada uno de los que llevan las demás, con su compu. De los que hicieron dos va al último el que vale."""
    suyos = [(papel, otra) for otra in otras for papel in otra.get("papeles") or []]
    return sorted(suyos, key=lambda uno: cuanto_vale(uno[0]))


def como_van(
    trabajo: Path, ejercicio: str, papeles: Sequence[Mapping[str, Any]], otras: list[dict[str, Any]] | None = None
) -> list[Papel]:
    """El que aquí no se ha empezado y lleva otra, con `va_en_otra`, y `sin_acceso` si ésa ya no entra.

    `otras`: lo que dejaron las demás, si ya se leyó.
    """
    otras = las_demas(trabajo, ejercicio) if otras is None else otras
    alla = {cual_papel(papel): {**papel, "sin_acceso": otra.get("sin_acceso")} for papel, otra in sus_papeles(otras)}

    def como_va(papel: Any) -> Papel:
        este = alla.get(cual_papel(papel)) if papel.get("de_otra") or papel.get("estado") == "pendiente" else None
        if not este:
            return papel
        aprobacion = {
            "quien": este.get("aprobo"),
            "fecha": este.get("aprobado"),
            "pendientes": este.get("aprobado_con") or [],
        }
        firmas: dict[str, Any] = {"aprobacion": aprobacion} if este.get("aprobo") else {}
        if este.get("primera_firma"):
            firmas["primera_firma"] = {"quien": este["primera_firma"]}
        cuales = ("desde", "hecho_en", "arranco", "en_visita", "corregir")
        hecho = {campo: este[campo] for campo in cuales if este.get(campo)}
        donde = {"va_en_otra": True, **({"sin_acceso": True} if este["sin_acceso"] else {})}
        # La nota de aquí sólo dice quién lo lleva.
        de_alla = {campo: este.get(campo) for campo in ("estado", "corrida", "nota")}
        return {**papel, **de_alla, **hecho, **firmas, **donde}

    return [como_va(papel) for papel in papeles]


def por_completar_aqui(trabajo: Path, ejercicio: str) -> list[dict[str, str]]:
    """De la preliminar, los de esta compu; y los de una que ya no entra, que no los completaría nadie."""
    del_ano = avance.leer(trabajo, ejercicio)
    suyos = [
        uno
        for uno in como_van(trabajo, ejercicio, del_ano["papeles"])
        if uno.get("sin_acceso") or not uno.get("va_en_otra")
    ]
    return visitas.por_completar({**del_ano, "papeles": [con_la_que_lo_hizo(trabajo, uno) for uno in suyos]})
