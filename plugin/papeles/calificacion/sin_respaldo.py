"""Lo que un papel cita y no está, y los ajustes que proponía y ya no. Se le dice a quien lo hace, pero si no hace caso nadie más lo sabría."""

import os
import re
from contextlib import suppress
from pathlib import Path

from expediente import Falla
from expediente.nombres import plano
from expediente.papel import Papel
from papeles.hechura import entregas
from papeles.hechura.fuentes import en_las_copias, fuentes
from papeles.revision.cuadre import en_palabras, fuera_del_alcance
from papeles.revision.sin_contar import ya_no_propone

_DE_INTERNET = re.compile(r"https?://|\bwww\.|\.(?:gob|org|com)(?:\.mx)?/", re.IGNORECASE)


def _es_de_consulta(documento: str) -> bool:
    """Una página, o de la biblioteca una ley o el tipo de cambio: no llegan en ninguna carpeta de la auditoría."""
    nombre = plano(documento.replace("\\", "/").rpartition("/")[2])
    de_las_normas = (
        uno for _, _, archivos in os.walk(os.environ.get("VAREMO_NORMAS") or os.devnull) for uno in archivos
    )
    return bool(_DE_INTERNET.search(documento)) or nombre in map(plano, de_las_normas)


def lo_que_no_esta(trabajo: Path, ejercicio: str, papel: Papel) -> list[str]:
    """Nadie lo va a poder abrir. De una corrida dañada no se sabe."""
    with suppress(Falla):
        corrida = papel.get("corrida", "")
        if archivo := entregas.papel_de(trabajo, corrida):
            sin_copia = [
                una["archivo"]
                for una in fuentes(trabajo, corrida)
                if not una["ruta"] and not _es_de_consulta(una["archivo"])
            ]
            # Lo que contó el despacho no tiene copia, y está.
            faltan = (
                [uno for uno, lugares in en_las_copias(trabajo, ejercicio, sin_copia).items() if not lugares]
                if sin_copia
                else []
            )
            documentos = [f"No están en las copias de las carpetas: {'; '.join(faltan)}."] if faltan else []
            return [
                *documentos,
                *fuera_del_alcance(trabajo, ejercicio, archivo),
                *ya_no_propone(trabajo, corrida, archivo),
            ]
    return []


def para_quien_lo_revisa(trabajo: Path, ejercicio: str, papel: Papel) -> str:
    dichas = lo_que_no_esta(trabajo, ejercicio, papel)
    with suppress(Falla):
        if archivo := entregas.papel_de(trabajo, papel.get("corrida")):
            dichas += en_palabras(trabajo, ejercicio, papel, archivo)
    return "\n- ".join(["Ya se vio esto; pásaselo al revisor:", *dichas]) if dichas else ""


def exigir_que_este(trabajo: Path, ejercicio: str, papel: Papel) -> None:
    if dichas := lo_que_no_esta(trabajo, ejercicio, papel):
        raise Falla(
            f"Así no pasa limpio. {' '.join(dichas)} Con `calificar_papel`, di en “corregir” qué debe citar o proponer; si así está"
            " bien, pásalo con salvedad y dile en “nota” a la persona por qué, o dónde lo ve."
        )
