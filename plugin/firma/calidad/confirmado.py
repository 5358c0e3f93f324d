"""Lo que el socio que firma aprueba o confirma como está hoy: la planeación, y el equipo con su tiempo."""

from collections.abc import Iterable
from typing import Any

from expediente import independencia, planeacion
from expediente.leido import huella
from expediente.dias import dia, larga
from expediente.nombres import plano
from firma.caso import Caso

Registro = dict[str, Any]

NORMA_DEL_EQUIPO = "NIA 220 (Revisada), párrafos 25 a 28"


def dia_de(dicho: Registro) -> str | None:
    """El día que era aquí: en una copia se lee igual."""
    suyo = dia(dicho.get("fecha"))
    return suyo.isoformat() if suyo else None


def _como_va(dicho: Registro | None, *vistas: str) -> dict[str, bool]:
    vigente = dicho is not None and dicho["vio"] in vistas
    return {"vigente": vigente, "cambio": dicho is not None and not vigente}


def la_planeacion(caso: Caso, aprobada: Registro | None) -> Registro:
    hoy = planeacion.como_esta(caso.trabajo, caso.ejercicio)
    fechado = caso.avance["legajo"].get("fechado") or {}
    return {
        "politica": planeacion.la_pide(caso.trabajo, None if aprobada else fechado.get("fecha")),
        **_como_va(aprobada, hoy["huella"]),
        "falta": [
            *([] if hoy["materialidad"] else ["la materialidad"]),
            *([] if hoy["programa"] else ["el programa de trabajo"]),
        ],
        "aprobada": aprobada and {"quien": aprobada["nombre"], "fecha": dia_de(aprobada), "razon": aprobada["razon"]},
        **hoy,
    }


def _del_equipo(confirmado: Registro | None, vigente: bool) -> str:
    if confirmado is None:
        return f"El socio que firma confirma que el equipo tiene la competencia y el tiempo ({NORMA_DEL_EQUIPO})."
    if not vigente:
        return f"Cambió el equipo, quien firma o la fecha del informe desde que {confirmado['nombre']} lo confirmó."
    cuando = dia(confirmado["fecha"])
    return f"{confirmado['nombre']} lo confirmó{f' el {larga(cuando)}' if cuando else ''}: “{confirmado['razon']}”"


def el_equipo(caso: Caso, gente: list[str], socio: str | None, confirmado: Registro | None) -> Registro:
    prometida = caso.avance["fechas"].get("informe") or {}
    prometido = dia(prometida.get("fecha"))
    informe = prometido and prometido.isoformat()

    def vista(nombres: Iterable[str], para: str | None = informe) -> str:
        return huella(sorted(map(plano, nombres)), para, socio)

    # A quien sólo se le corrigió el nombre sigue siendo la misma persona que se confirmó.
    foto, antes = independencia.leer(caso.trabajo, caso.ejercicio), (confirmado or {}).get("gente") or []
    entonces = [next((suyo for suyo in independencia.sus_nombres(foto, uno) if suyo in antes), uno) for uno in gente]
    # La primera fecha no cambia nada de lo que confirmó antes de que la hubiera.
    sin_fecha = [] if prometida.get("cambio") else [vista(entonces, None)]
    como_va = _como_va(confirmado, vista(entonces), *sin_fecha)
    # El año que dijo otro socio es el suyo: a quien firma hoy se le ofrece el de él.
    desde = confirmado.get("desde") if confirmado and confirmado.get("persona_id") == socio else None
    return {
        **como_va,
        "texto": _del_equipo(confirmado, como_va["vigente"]),
        "gente": gente,
        "informe": informe,
        "confirmado": confirmado
        and {"quien": confirmado["nombre"], "fecha": dia_de(confirmado), "razon": confirmado["razon"], "desde": desde},
        "huella": vista(gente),
    }
