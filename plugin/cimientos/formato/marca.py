"""La marca que una copia lleva por dentro: dice cuál es aunque alguien la corrija y la guarde en otro programa.

En un libro es un nombre escondido; en un documento, un marcador. Ninguno se ve ni cambia lo que dice.
"""

import re
from contextlib import suppress
from io import BytesIO
from pathlib import Path
from zipfile import ZipFile

from cimientos.formato.comprimido import NO_SE_LEE, Comprimido
from cimientos.formato.partes import la_principal, reescribir

NOMBRE = "_Varemo"
# Sin prefijo, como los escriben Excel, Word y LibreOffice.
_EN_LIBRO = re.compile(rf'<definedName\b[^>]*\bname="{NOMBRE}"[^>]*>(?:"|&quot;)?(\w+)(?:"|&quot;)?</definedName>')
_EN_DOCUMENTO = re.compile(rf'<w:bookmarkStart\b[^>]*\bw:name="{NOMBRE}_(\w+)"[^>]*/>')
# Un nombre va después de las hojas y antes de cómo se calcula.
_ANTES_DE_LOS_NOMBRES = ("</externalReferences>", "<externalReferences/>", "</functionGroups>", "</sheets>")
# Word numera los suyos desde cero.
_NUMERO = 987654321


def _parte(libro: ZipFile) -> str:
    suya = la_principal(libro, "")
    return suya if suya in libro.namelist() and (_es_libro(suya) or suya.startswith("word/")) else ""


def _es_libro(parte: str) -> bool:
    return parte.startswith("xl/")


def _en_el_libro(dicho: str, marca: str) -> str:
    suyo = f'<definedName name="{NOMBRE}" hidden="1">"{marca}"</definedName>'
    if "</definedNames>" in dicho:
        return dicho.replace("</definedNames>", f"{suyo}</definedNames>", 1)
    dicho = re.sub(r"<definedNames\s*/>", "", dicho)
    lugar = next((una for una in _ANTES_DE_LOS_NOMBRES if una in dicho), "")
    return dicho.replace(lugar, f"{lugar}<definedNames>{suyo}</definedNames>", 1) if lugar else dicho


def _en_el_documento(dicho: str, marca: str) -> str:
    suyo = f'<w:bookmarkStart w:id="{_NUMERO}" w:name="{NOMBRE}_{marca}"/><w:bookmarkEnd w:id="{_NUMERO}"/>'
    lugar = max(dicho.rfind("<w:sectPr"), 0) or dicho.rfind("</w:body>")
    # Lo último del cuerpo dice cómo es la hoja; el de un párrafo, sólo si no hay más.
    if "</w:p>" in dicho[lugar:]:
        lugar = dicho.rfind("</w:body>")
    return f"{dicho[:lugar]}{suyo}{dicho[lugar:]}" if lugar > 0 else dicho


def _sin_la_de_antes(parte: str, dicho: str) -> str:
    if _es_libro(parte):
        return re.sub(r"<definedNames>\s*</definedNames>", "", _EN_LIBRO.sub("", dicho))
    for una in _EN_DOCUMENTO.finditer(dicho):
        numero = re.search(r'\bw:id="(\d+)"', una[0])
        dicho = dicho.replace(una[0], "", 1)
        dicho = re.sub(rf'<w:bookmarkEnd\b[^>]*\bw:id="{numero[1]}"[^>]*/>', "", dicho, count=1) if numero else dicho
    return dicho


def marcar(contenido: bytes, marca: str, rama: str = "") -> bytes:
    """Con `marca`, y sin la que tuviera; vacía, sin ninguna. La `rama` distingue a las que llevan la misma."""
    suya = f"{marca}_{rama}" if marca and rama else marca

    def nuevas(libro: ZipFile) -> dict[str, str]:
        parte = _parte(libro)
        if not parte:
            return {}
        antes = libro.read(parte).decode()
        dicho = _sin_la_de_antes(parte, antes)
        if marca:
            dicho = (_en_el_libro if _es_libro(parte) else _en_el_documento)(dicho, suya)
        return {parte: dicho} if dicho != antes else {}

    return reescribir(contenido, nuevas)


def _la_que_dice(libro: ZipFile, parte: str) -> str:
    hallada = (_EN_LIBRO if _es_libro(parte) else _EN_DOCUMENTO).search(libro.read(parte).decode())
    return hallada[1] if hallada else ""


def _la_suya(contenido: bytes) -> str | None:
    with suppress(*NO_SE_LEE), Comprimido(BytesIO(contenido)) as libro:
        if (parte := _parte(libro)) and not libro.testzip():
            return _la_que_dice(libro, parte)
    return None


def marca_de(contenido: bytes) -> str | None:
    """La que lleva, vacía si ninguna; None si el archivo no está entero."""
    suya = _la_suya(contenido)
    return suya and suya.partition("_")[0]


def rama_de(contenido: bytes) -> str:
    """Vacía si no dice ninguna."""
    return (_la_suya(contenido) or "").partition("_")[2]


def marca_a_la_vista(ruta: Path) -> str:
    """Para buscar una entre muchos archivos: de cada uno se lee sólo la parte en que va."""
    with suppress(*NO_SE_LEE), Comprimido(ruta) as libro:
        if parte := _parte(libro):
            return _la_que_dice(libro, parte).partition("_")[0]
    return ""
