"""Las fechas de la auditoría que dice una persona; las demás salen de las visitas y de lo que se pide.

    "fechas": {"informe": {"fecha": "2027-03-31", "quien": "Laura Campos", "anotada": …},
               "independencia": {"fecha": "2026-10-05", "de": ["Luis Mora"], "demas": [{"fecha": "2026-06-10", "de": ["Eva Luna"]}], …}},
    "fechas_quitadas": {"asamblea": "2026-10-09T18:00:00.000Z"}, "fechas_que_eran": {"asamblea": "2027-04-28"}
"""

from datetime import date
from pathlib import Path
from typing import Any

from expediente import Falla, avance, visitas
from expediente.del_ano import DelAno
from expediente.dias import dia, exigir_dia, larga
from expediente.nombres import plano
from expediente.tiempos import ahora

CUALES = {
    "carta": "el día en que se firmó la carta de encargo",
    "independencia": "el día en que el equipo confirmó su independencia",
    "informe": "para cuándo se prometió el informe",
    "asamblea": "el día de la asamblea que aprueba los estados financieros",
    "dictamen": "para cuándo es el dictamen fiscal",
    "presentado": "el día en que se presentó el dictamen fiscal",
}
SE_DICE = {
    "carta": "La carta de encargo se firmó el {}.",
    "independencia": "El equipo confirmó su independencia el {}.",
    "informe": "El informe se prometió para el {}.",
    "asamblea": "La asamblea que aprueba los estados financieros es el {}.",
    "dictamen": "El dictamen fiscal es para el {}.",
    "presentado": "El dictamen fiscal se presentó el {}.",
}
# Con ellas se fechó el informe: las demás siguen corriendo después de cerrar el legajo.
DEL_LEGAJO = ("carta", "independencia")
# Con ellas se deja de decir que algo falta: no valen por adelantado.
_YA_PASO = {
    "carta": "la carta ya esté firmada",
    "independencia": "el equipo ya la haya confirmado",
    "presentado": "el dictamen ya se haya presentado",
}


def _exigir_que_cambie(del_ano: DelAno, cual: str) -> None:
    if cual in DEL_LEGAJO:
        avance.exigir_abierto(del_ano)


def _las_demas(antes: dict[str, Any], de: list[str]) -> list[dict[str, Any]]:
    """Las declaraciones de antes, de quienes ahora no se nombran: la de quien llega después no quita la de nadie."""
    ahora_de = set(map(plano, de))
    dichas = []
    for una in (antes, *antes.get("demas", [])):
        if "de" not in una:
            # No dice de quiénes: es de todos los de entonces.
            dichas.append({"fecha": una["fecha"]})
        elif quienes := [uno for uno in una["de"] if plano(uno) not in ahora_de]:
            dichas.append({"fecha": una["fecha"], "de": quienes})
    return dichas


def anotar(
    trabajo: Path, ejercicio: str, cual: str, fecha: str, quien: str, hoy: date, de: list[str] | None = None
) -> dict[str, Any]:
    """`de`: de quiénes son las declaraciones de independencia; a quien llegue después le falta la suya."""
    if cual not in CUALES:
        raise Falla(f"Di cuál fecha es: {', '.join(CUALES)}.")
    suyo = exigir_dia(fecha)
    if cual in _YA_PASO and suyo > hoy:
        raise Falla(f"Ese día todavía no llega: anótalo cuando {_YA_PASO[cual]}.")
    anotada = {"fecha": suyo.isoformat(), "quien": quien, "anotada": ahora(), **({"de": de} if de else {})}
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        _exigir_que_cambie(del_ano, cual)
        if cual == "informe" and (fechado := dia((del_ano["legajo"].get("fechado") or {}).get("fecha"))):
            # El día en que se fechó es otro: quien pidió cambiarlo creería que ya cambió.
            raise Falla(
                f"El informe ya se fechó, el {larga(fechado)}: para cuándo se prometió ya no se cambia. Si ese día se anotó mal, lo"
                " corrige una persona en el calendario, antes de cerrar el legajo."
            )
        if cual == "informe" and del_ano["visitas"].get("decidida"):
            # Antes de decidirlas todavía no se sabe si su año acaba en otro mes.
            visitas.exigir_despues_del_cierre(del_ano, ejercicio, suyo)
        fechas = del_ano.setdefault("fechas", {})
        if cual == "informe":
            era = (fechas.get(cual) or {}).get("fecha") or (del_ano.get("fechas_que_eran") or {}).get(cual)
            if (fechas.get(cual) or {}).get("cambio") or (era and era != anotada["fecha"]):
                # Quien confirmó al equipo antes de que hubiera una sólo lo confirma otra vez si después cambia.
                anotada["cambio"] = True
        if de and cual in fechas and (demas := _las_demas(fechas[cual], de)):
            anotada["demas"] = demas
        fechas[cual] = anotada
    return anotada


def sacar(del_ano: DelAno, cual: str) -> bool:
    """Se recuerda qué día era: quien lo llevó a su calendario todavía lo tiene ahí."""
    if habia := del_ano.setdefault("fechas", {}).pop(cual, None):
        del_ano.setdefault("fechas_que_eran", {})[cual] = habia.get("fecha")
    return habia is not None


def quitar(trabajo: Path, ejercicio: str, cual: str) -> None:
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        _exigir_que_cambie(del_ano, cual)
        if not sacar(del_ano, cual):
            raise Falla("Esa fecha no estaba anotada.")
        # Si las demás compus lo saben días después, no le gana a la que alguien anotó mientras.
        del_ano.setdefault("fechas_quitadas", {})[cual] = ahora()
