"""Los papeles que se apoyan en lo contado o en otro papel: si después dice otra cosa, que lo sepa también quien los aprueba de lejos."""

from pathlib import Path

from expediente import avance, tomas
from firma.evidencia.citado import Citado
from papeles.revision import cuadre


def preguntar(trabajo: Path, ejercicio: str) -> None:
    """En esta compu se pregunta al abrir cada uno; quien lo aprueba de lejos no lo abre aquí."""
    contadas = {tomas.se_cita(una) for una in tomas.contadas(trabajo, ejercicio)}
    papeles = {
        corrida: papel
        for papel in avance.leer(trabajo, ejercicio)["papeles"]
        if papel.get("estado") in ("listo", "revisado") and (corrida := papel.get("corrida"))
    }
    citan = Citado(trabajo, ejercicio).de([*papeles.values()]) if contadas else {}
    for corrida, papel in papeles.items():
        if papel["estado"] == "listo" or contadas & citan.get(corrida, {}).keys():
            cuadre.revisar(trabajo, ejercicio, papel["nombre"], str(papel["rubro"]), anotar=True)
