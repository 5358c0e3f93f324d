"""Los papeles que se apoyan en lo contado: si después se contó otra vez, que lo sepa también quien los aprueba de lejos."""

from pathlib import Path

from expediente import avance, tomas
from firma.evidencia.citado import Citado
from papeles.revision import cuadre


def preguntar(trabajo: Path, ejercicio: str) -> None:
    """En esta compu se pregunta al abrir cada uno; quien lo aprueba de lejos no lo abre aquí."""
    contadas = {tomas.se_cita(una) for una in tomas.contadas(trabajo, ejercicio)}
    if not contadas:
        return
    papeles = {
        str(papel["corrida"]): papel
        for papel in avance.leer(trabajo, ejercicio)["papeles"]
        if papel.get("estado") in ("listo", "revisado") and papel.get("corrida")
    }
    for corrida, cita in Citado(trabajo, ejercicio).de([*papeles.values()]).items():
        if contadas & cita.keys():
            cuadre.revisar(trabajo, ejercicio, papeles[corrida]["nombre"], str(papeles[corrida]["rubro"]), anotar=True)
