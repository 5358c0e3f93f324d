"""La planeación que aprueba el socio que firma, si su despacho lo pide: mientras, lo que prueba saldos no corre."""

from pathlib import Path
from typing import Any

from expediente import alta, avance, calidad, politicas, riesgos
from expediente.auditable import es_general
from expediente.dias import dia
from expediente.leido import huella
from expediente.nombres import plano
from expediente.pendientes import PENDIENTES

CIFRAS = ("global", "ejecucion")


def la_pide(trabajo: Path, fechado: object = None) -> bool:
    """Las reglas del despacho las deja la aplicación en cada auditoría: las que cambiaron ya fechado su informe no se le pidieron."""
    reglas = politicas.exigir(trabajo)
    desde, informe = dia(reglas.get("desde")), dia(fechado)
    return reglas.get("aprobar_planeacion") is True and not (desde and informe and desde > informe)


def como_esta(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Lo que se aprueba, como va hoy, y su huella."""
    del_ano = avance.leer(trabajo, ejercicio)
    decidida = (PENDIENTES.leer(trabajo).get("materialidades") or {}).get(ejercicio) or {}
    materialidad = {cual: decidida[cual] for cual in CIFRAS if decidida.get(cual)}
    significativos, con_repetidos = riesgos.como_se_leen(trabajo, ejercicio, del_ano)
    programa = sorted(f"{plano(uno.get('rubro') or '')}|{plano(uno['nombre'])}" for uno in del_ano["papeles"])
    dicha = {"materialidad": materialidad, "riesgos": significativos, "programa": len(programa)}
    return {**dicha, "huella": huella(materialidad, sorted(con_repetidos), programa)}


def espera(trabajo: Path, ejercicio: str, rubro: str) -> bool:
    """Si ese papel no arranca hasta que se apruebe. Con el informe fechado, o en una de prueba, ya no hay quién la apruebe."""
    if not la_pide(trabajo) or alta.leer(trabajo).get("prueba"):
        return False
    del_ano = avance.leer(trabajo, ejercicio)
    if es_general(del_ano, rubro) or del_ano["legajo"].get("fechado"):
        return False
    aprobada = calidad.del_ano(trabajo, ejercicio).get("planeacion") or {}
    return aprobada.get("vio") != como_esta(trabajo, ejercicio)["huella"]
