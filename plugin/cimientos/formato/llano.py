"""Lo que dice un Word, como se oía cuando los documentos del cierre empezaron a llevar su huella.

La llevan adentro, y con ella otra compu sabe si alguien les escribió: aunque hoy se oiga más, ésta nunca cambia. No distingue
un tabulador, una marca insertada ni en cuál celda está cada cosa.
"""

import re
from hashlib import sha256
from io import BytesIO
from typing import Any

from cimientos.formato.comprimido import ENTERO, Comprimido
from cimientos.formato.lectura import word
from cimientos.formato.lectura.elementos import dibujos_de, seguido
from cimientos.formato.lectura.word import Parte

_CALLADAS = (word.ESCONDIDA, word.TACHADA, word.BORRADA)


def _textos(parte: Parte) -> list[str]:
    dichos = list[str]()
    for parrafo in parte.parrafos():
        suyos = [""]
        for unas in parrafo.letras:
            if unas.otro_parrafo:
                suyos.append("")
            elif unas.escritas and unas.como not in (*_CALLADAS, word.CAMBIA_SOLA):
                suyos[-1] += unas.texto
        dichos += [re.sub(r"\d{1,3}$", "", uno) if parrafo.del_indice else uno for uno in suyos]
    return [uno for uno in map(seguido, dichos) if uno]


def lo_que_decia(contenido: bytes) -> dict[str, Any]:
    with Comprimido(BytesIO(contenido), ENTERO) as partes:
        cuerpo, *otras = word.leer(partes)
        dibujos = dibujos_de(partes, "word")
    calladas = [
        unas.texto
        for parte in (cuerpo, *otras)
        for p in parte.parrafos()
        for unas in p.letras
        if unas.como in _CALLADAS
    ]

    def de(*clases: str) -> dict[str, bool]:
        return dict.fromkeys((uno for parte in otras if parte.clase in clases for uno in _textos(parte)), True)

    return {
        "celdas": {"texto": _textos(cuerpo)},
        **{parte: {} for parte in ("valores", "formatos", "condicionales", "nombres")},
        "escondido": {"texto": seguido(" ".join(calladas))},
        "comentarios": de("comentario"),
        "encabezados": de("encabezado", "pie"),
        "notas": de("nota al pie", "nota al final"),
        "dibujos": {**dibujos, "formas": sorted(cuerpo.formas)},
        "ligas": {},
    }


def huella(contenido: bytes) -> str:
    return sha256(repr(lo_que_decia(contenido)).encode()).hexdigest()[:12]
