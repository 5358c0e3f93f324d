"""El contexto de la empresa: su giro contra los datos del INEGI, lo que el despacho suele encontrar en él y lo que cambió
entre borradores. Sirve para saber qué esperar: nada de esto detiene la fecha del informe."""

from expediente.borradores import CLASES, del_ejercicio
from firma.caso import Caso, Dicho


def ver(caso: Caso) -> Dicho:
    from firma.contexto import aprendido, sector

    suyas = del_ejercicio(caso.trabajo, caso.ejercicio)
    comparaciones = [
        {campo: valor for campo, valor in suyas[clase].items() if campo != "borrador"}
        for clase in CLASES
        if clase in suyas
    ]
    datos = {
        "sector": sector.ver(caso),
        "aprendido": aprendido.ver(caso.trabajo),
        "borradores": {"comparaciones": comparaciones},
    }
    return Dicho({clave: valor for clave, valor in datos.items() if valor is not None})
