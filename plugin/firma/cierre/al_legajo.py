"""Los documentos del cierre en el legajo, desde que se abre la visita final."""

from datetime import date
from hashlib import sha256
from pathlib import Path
from typing import Any

from firma.caso import Caso
from firma.cierre import TIPO, en_la_final
from firma.cierre.escritos import para_el_legajo
from fuentes.ligas.armar import Legajo, lo_que_se_lee

CARPETA = "Cierre del encargo"


def _poner(legajo: Legajo, documento: dict[str, Any]) -> None:
    from cimientos.formato.documento import escribir

    titulo, markdown = documento["titulo"], documento["markdown"]
    de_cual = f"{legajo.alta.get('empresa', '')} · Ejercicio {legajo.ejercicio}"

    version = sha256(markdown.encode()).hexdigest()[:12]
    entrada = {"tipo": TIPO, "de": titulo, "origen": None, "version": version}
    # Junto al que ya completó una persona, otro borrador sólo estorba, y se sellaría con él.
    if legajo.lo_sigue_alguien(CARPETA, entrada):
        return

    def en_word(destino: Path) -> None:
        escribir(destino, markdown, de_cual)
        entrada["decia"] = lo_que_se_lee(destino)

    legajo.dejar(CARPETA, f"{titulo}.docx", entrada, en_word)


def los_del_cierre(legajo: Legajo) -> None:
    caso = Caso(legajo.trabajo, legajo.ejercicio, date.today())
    if not en_la_final(caso):
        return
    suya = legajo.casa / CARPETA
    son_de_aqui = any(una.get("tipo") == TIPO for una in legajo.antes.values())
    # Los de otra compu de la misma auditoría: ella los pone al día.
    if not son_de_aqui and suya.is_dir() and any(suya.glob("*.docx")):
        return
    for documento in para_el_legajo(caso):
        _poner(legajo, documento)
