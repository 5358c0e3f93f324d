"""Un PDF que sólo se lee: sus ligas se pican; nada corre, se manda ni se trae al abrirlo."""

from collections.abc import Iterator
from io import BytesIO
from pathlib import Path
from typing import Any

from cimientos.formato.salida.faltas import Falta
from cimientos.formato.salida.formulas import es_liga_llana

# Ir a una página suya, o a una dirección que la persona pica.
_HACEN = {"/GoTo", "/URI", "/Named"}
_CORREN = {
    "/JS": "el JavaScript",
    "/AA": "lo que hace solo",
    "/XFA": "la forma que se llena con un programa",
    "/EmbeddedFiles": "los archivos pegados",
    "/EF": "los archivos pegados",
    "/JavaScript": "el JavaScript",
    "/RichMediaContent": "el video o el sonido",
    "/Movie": "el video o el sonido",
    "/Sound": "el video o el sonido",
}
# Un párrafo también lleva «/Ref», a otro suyo.
_SE_TRAEN = {"/F", "/Ref", "/OPI"}


def lo_que_trae(archivo: Path | BytesIO) -> Iterator[Falta]:
    from pypdf import PdfReader
    from pypdf.generic import ArrayObject, DictionaryObject, IndirectObject, StreamObject

    lector = PdfReader(archivo)
    if lector.is_encrypted:
        lector.decrypt("")
    vistos, faltan = set[tuple[int, int]](), list[Any]([lector.trailer])
    while faltan:
        uno = faltan.pop()
        if isinstance(uno, IndirectObject):
            cual = (uno.idnum, uno.generation)
            if cual in vistos:
                continue
            vistos.add(cual)
            uno = uno.get_object()
        if isinstance(uno, ArrayObject):
            faltan += uno
        if not isinstance(uno, DictionaryObject):
            continue
        yield from (Falta(dice) for clave, dice in _CORREN.items() if clave in uno)
        if isinstance(uno, StreamObject) and _SE_TRAEN & uno.keys():
            yield Falta("lo que trae de otro archivo")
        al_abrir = uno.get("/OpenAction")
        al_abrir = al_abrir.get_object() if al_abrir is not None else None
        if isinstance(al_abrir, DictionaryObject) and (al_abrir.get("/S") != "/GoTo" or "/Next" in al_abrir):
            yield Falta("lo que hace al abrirse")
        if "/URI" in uno and uno.get("/S") == "/URI" and not es_liga_llana(str(uno["/URI"])):
            yield Falta(f"la liga a “{uno['/URI']}”")
        # Una liga, o lo que sigue de otra; en lo demás, «/S» es un estilo.
        hace = [uno.get(una) for una in ("/A", "/Next", "/PA")]
        for suya in (una.get_object() for una in hace if una is not None):
            for cada in suya if isinstance(suya, ArrayObject) else [suya]:
                cada = cada.get_object()
                if isinstance(cada, DictionaryObject) and cada.get("/S", "/GoTo") not in _HACEN and "/S" in cada:
                    yield Falta(f"lo que hace una liga ({str(cada['/S']).lstrip('/')})")
        faltan += uno.values()
