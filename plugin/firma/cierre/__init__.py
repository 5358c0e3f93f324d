"""Los cinco documentos con que se cierra una auditoría, con lo que ella guarda. Son borradores: los revisa, los firma o
los manda una persona. Informan: no detienen la fecha."""

from pathlib import Path

from firma.caso import Caso, Dicho
from fuentes.ligas import indice

TIPO = "cierre"
"""El de sus copias en el legajo."""


def en_la_final(caso: Caso) -> bool:
    """Desde entonces van también al legajo. Un informe fechado es de la final, aunque nadie la haya abierto."""
    return caso.fechado or caso.avance["visitas"].get("abierta") == "final"


def los_dejo(trabajo: Path, ejercicio: str) -> bool:
    """Ésta es la compu que los lleva en el legajo."""
    return any(una.get("tipo") == TIPO for una in indice.leer(trabajo, ejercicio).values())


def ver(caso: Caso) -> Dicho:
    if not caso.papeles:
        return Dicho()
    from firma.cierre import del_informe, para_la_empresa
    from firma.cierre.sabido import Sabido

    sabido = Sabido(caso)
    documentos = [
        del_informe.memorandum(sabido),
        para_la_empresa.gobierno(sabido),
        del_informe.socio(sabido),
        para_la_empresa.manifestaciones(sabido),
        para_la_empresa.junta(sabido),
    ]
    # Al cerrarlo los deja ahí la compu que lo cierra.
    cerrado = bool(caso.avance["legajo"].get("cerrado"))
    ya_estan = los_dejo(caso.trabajo, caso.ejercicio) or any(otra.get("dejo_el_cierre") for otra in caso.las_demas)
    al_legajo = cerrado or (en_la_final(caso) and ya_estan)
    return Dicho({"al_legajo": al_legajo, "documentos": documentos})
