"""Lo que entregó un papel, en texto: para quien lo lee sin haberlo hecho."""

from collections.abc import Mapping
from contextlib import closing
from pathlib import Path
from typing import Any

from cimientos.formato.abrir import abrir_libro
from cimientos.formato.comprimido import NO_SE_LEE, NoCabe
from cimientos.formato.leer import leer as en_texto
from expediente import Falla
from expediente.ficha import lo_que_dice
from papeles.hechura import entregas

# Lo que cabe en una respuesta; lo demás se pide hoja por hoja.
CABE = 40_000


def _hojas(libro: Path) -> list[str]:
    try:
        with closing(abrir_libro(libro, read_only=True)) as abierto:
            return abierto.sheetnames
    except NoCabe:
        raise
    except NO_SE_LEE as error:
        raise Falla(f"“{libro.name}” no se pudo abrir: está dañado o tiene contraseña.") from error


def _sin_indice(dicho: str) -> str:
    """Cada hoja empieza diciendo cuáles hay: basta una vez."""
    return dicho.partition("\n")[2].strip()


def _el_libro(libro: Path) -> str:
    dichas, quedan = [], CABE
    for hoja in _hojas(libro):
        suya = _sin_indice(en_texto(libro, hoja))
        quedan -= len(suya)
        dichas.append(suya if quedan > 0 else f"## {hoja}\n(No cabe aquí: pídela en “hoja”.)")
    return "\n\n".join(dichas)


def leer(trabajo: Path, papel: Mapping[str, Any], hoja: str | None = None, desde: int = 1) -> str:
    entregados = entregas.entregados(trabajo, papel.get("corrida"))
    if not entregados:
        raise Falla(f"“{papel['nombre']}” no tiene una entrega en esta compu.")
    principal, suyos = entregados[0], entregas.su_apoyo(trabajo, papel.get("corrida"))
    if hoja:
        return en_texto(principal, hoja, desde, caben=CABE)
    van = [ruta for ruta in entregados if ruta.relative_to(trabajo.resolve()).as_posix() in suyos]
    partes = [
        f"# {archivo.name}\n\n"
        + (
            lo_que_dice(archivo)
            if archivo.suffix == ".md"
            else _el_libro(archivo)
            if archivo.suffix in (".xlsx", ".xlsm")
            else en_texto(archivo)
        )
        for archivo in entregados
        if archivo not in van
    ]
    if van:
        partes.append(f"# Va con él\n\nÁbrelo con `leer_documento`: {'; '.join(map(str, van))}")
    return "\n\n".join(partes)
