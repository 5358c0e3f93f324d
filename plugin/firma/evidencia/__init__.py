"""Qué tan fuerte es la evidencia de cada papel, y los riesgos con lo que les respondió. Informan: no detienen la fecha."""

from datetime import date
from pathlib import Path

from expediente import Falla
from expediente import riesgos as matriz
from firma.caso import Caso, Dicho
from firma.evidencia import fuerza, indicios, riesgos
from firma.marcha.regla import cierre_de


def ver(caso: Caso) -> Dicho:
    # Sin alcance todavía no hay qué responder.
    if not caso.papeles:
        return Dicho()
    registro = matriz.leer(caso.trabajo, caso.ejercicio)
    suyos = riesgos.de_la_auditoria(registro, caso.avance_de_todas)
    papeles = fuerza.de_los_papeles(caso, riesgos.significativos(suyos))
    niveles = {(uno["rubro"], uno["papel"]): uno["nivel"] for uno in (*fuerza.en_las_demas(caso), *papeles)}
    polizas = indicios.el_puntaje(caso.trabajo, caso.ejercicio, caso.las_demas)
    cierre = cierre_de(caso)
    senalan = indicios.ver(polizas, registro, suyos, cierre)
    datos = {
        "semaforo": fuerza.ver(papeles, caso.ejercicio, fuerza.de_otras(caso)),
        "riesgos": riesgos.ver(caso, suyos, niveles, senalan, indicios.en_una_frase(polizas, cierre)),
    }
    return Dicho(datos, mas=riesgos.por_saber(suyos))


def escrita(trabajo: Path, ejercicio: str, cual: str) -> str:
    """Una de sus dos listas, como se copia."""
    suya = (ver(Caso(trabajo, ejercicio, date.today())).datos or {}).get(cual)
    if suya is None:
        raise Falla("Todavía no hay papeles terminados: aquí se verán cuando los haya.")
    return str(suya["markdown"])
