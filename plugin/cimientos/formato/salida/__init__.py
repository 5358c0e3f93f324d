"""Lo que puede salir de las manos de una sesión para que lo abra una persona.

Sus comandos no tienen red; el Excel, el Word y el navegador de quien abra lo que hizo, sí, y por ahí saldrían las cifras del
cliente. Aquí está lo que se puede, y lo demás no sale.
"""

from collections.abc import Iterator
from pathlib import Path

from cimientos.formato.contrasena import la_pide
from cimientos.formato.salida.faltas import Falta, en_palabras
from expediente import Falla

DE_OFFICE = (".xlsx", ".docx")
_EN_TEXTO = (".txt", ".md", ".csv")
# Cómo empieza cada una.
_FOTOS = {
    ".png": (b"\x89PNG\r\n\x1a\n",),
    ".jpg": (b"\xff\xd8\xff",),
    ".jpeg": (b"\xff\xd8\xff",),
    ".gif": (b"GIF87a", b"GIF89a"),
    ".tif": (b"II*\x00", b"MM\x00*"),
    ".tiff": (b"II*\x00", b"MM\x00*"),
}
TIPOS = (*DE_OFFICE, ".pdf", *_EN_TEXTO, *_FOTOS)
_NO_SALE = "no sale de tus borradores: lo que abre una persona va en .xlsx, .docx, .pdf, .txt, .md, .csv, .png, .jpg, .gif o .tif"


def _lo_que_trae(archivo: Path, tipo: str) -> Iterator[Falta]:
    if tipo in _EN_TEXTO:
        from cimientos.formato.salida import en_texto

        return en_texto.lo_que_trae(archivo.read_bytes(), tipo)
    if tipo == ".pdf":
        from cimientos.formato.salida import de_pdf

        return de_pdf.lo_que_trae(archivo)
    from cimientos.formato.salida import de_office

    return de_office.lo_que_trae(archivo)


def exigir(archivo: Path, tipo: str, ligas_a_la_vista: bool = False) -> None:
    """
    `tipo` es como va a acabar su nombre. La falla dice todo lo que hay que arreglarle. `ligas_a_la_vista`: también las de un libro que
    no dicen a dónde van, si lo hizo una sesión.
    """
    if tipo not in TIPOS:
        raise Falla(f"Un archivo {tipo or 'sin tipo'} {_NO_SALE}.")
    if suyas := _FOTOS.get(tipo):
        with archivo.open("rb") as abierto:
            if not abierto.read(8).startswith(suyas):
                raise Falla(f"Ese archivo no es una imagen {tipo}: guárdala otra vez.")
        return
    try:
        if la_pide(archivo, tipo):
            raise Falla("Ese archivo pide contraseña: guárdalo sin ella, y déjalo otra vez.")
        trae = en_palabras(_lo_que_trae(archivo, tipo))
        if not trae and ligas_a_la_vista and tipo == ".xlsx":
            from cimientos.formato.salida.ligas import sin_su_direccion

            trae = en_palabras(sin_su_direccion(archivo))
    except Falla:
        raise
    except Exception as error:  # Uno dañado falla de muchas maneras.
        raise Falla("Ese archivo está dañado: hazlo otra vez.") from error
    if trae:
        raise Falla(
            f"Ese archivo no puede salir así de tus borradores. Arregla esto y déjalo otra vez: {trae}", por="trae"
        )
