"""A quién se le encarga revisar un papel que no hizo: qué papel es y qué tiene que contestar."""

from pathlib import Path
from typing import Any

from expediente import Falla, avance
from firma.excelencia.papeles import TERMINADOS, Papel


def el_terminado(trabajo: Path, ejercicio: str, rubro: str, nombre: str) -> Papel:
    del_ano = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ano)
    papel = avance.el_papel(del_ano, rubro, nombre)
    if papel.get("de_otra"):
        raise Falla(f"“{papel['nombre']}” lo lleva otra compu del equipo: se atiende allá.")
    if papel.get("estado") not in TERMINADOS or not papel.get("corrida"):
        raise Falla(f"“{papel['nombre']}” todavía no está terminado.")
    return {**papel}


def el_que_se_vio(trabajo: Path, ejercicio: str, dicho: dict[str, Any]) -> Papel:
    """El mismo que se encargó: si mientras cambió, lo que se dijo es de otro."""
    papel = el_terminado(trabajo, ejercicio, dicho["rubro"], dicho["papel"])
    if dicho["version"] != papel["corrida"]:
        raise Falla(f"“{papel['nombre']}” cambió desde que se encargó: encárgalo otra vez.")
    return papel


def encargar(trabajo: Path, ejercicio: str, rubro: str, nombre: str, que: str) -> dict[str, str]:
    papel = el_terminado(trabajo, ejercicio, rubro, nombre)
    del_rubro = avance.nombre_del_rubro(avance.leer(trabajo, ejercicio), rubro)
    donde = f"Papel: {papel['nombre']}\nRubro: {papel['rubro']}{f', {del_rubro}' if del_rubro else ''}\nEjercicio: {ejercicio}"
    return {"encargo": f"{que}\n\n{donde}", "version": papel["corrida"]}
