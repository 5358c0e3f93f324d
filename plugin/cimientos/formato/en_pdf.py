"""Papeles en PDF, y sus páginas en imagen. Los hace el LibreOffice de la compu, sin estorbar a quien lo tenga abierto."""

import os
import re
import shutil
import signal
import subprocess
import sys
import threading
import time
from collections.abc import Iterable, Iterator
from contextlib import contextmanager, suppress
from pathlib import Path
from tempfile import TemporaryDirectory
from zipfile import ZipFile

from cimientos.formato.comprimido import ENTERO, NO_SE_LEE, Comprimido, NoCabe
from cimientos.formato.partes import la_principal, reescribir
from expediente import Falla

EN_LA_MAC = "/Applications/LibreOffice.app/Contents/MacOS/soffice"
# Cada hoja de un libro, entera en una sola página: en dos libros con distintos márgenes cae en la misma.
_POR_HOJA = 'pdf:calc_pdf_Export:{"SinglePageSheets":{"type":"boolean","value":"true"}}'
_UNA_HORA = 3600
_LIBRE = 50 * 2**20
"""Lo que le hace falta al disco además de lo que ocupen los archivos."""
NO_CABE = "A la compu le falta espacio en su disco para pasarlo a PDF: libera algo e intenta otra vez."
# Lo que abre es de otros: ni corre sus macros ni trae lo que ellos pidan de otro lado.
_AJUSTES = {
    "Common/Security/Scripting": {"DisableMacrosExecution": "true", "BlockUntrustedRefererLinks": "true"},
    "Calc/Content/Update": {"Link": "2"},
    "Writer/Content/Update": {"Link": "2"},
}
_LO_QUE_SE_IMPRIME = re.compile(
    rb'<(?:\w+:)?definedName\b[^>]*\bname="_xlnm\.Print_Area"[^>]*>[^<]*</(?:\w+:)?definedName>'
)


class SinPrograma(Exception):
    """A esta compu le falta el programa."""


@contextmanager
def carpeta_aparte() -> Iterator[Path]:
    """Donde sólo entra quien usa esta compu; se borra al acabar. Las que dejó alguien a quien mataron, también."""
    casa = Path.home() / ".varemo" / "aparte"
    casa.mkdir(parents=True, exist_ok=True, mode=0o700)
    for vieja in casa.iterdir():
        with suppress(OSError):
            if time.time() - vieja.stat().st_mtime > _UNA_HORA:
                shutil.rmtree(vieja, ignore_errors=True)
    with _acabando_bien(), TemporaryDirectory(dir=casa) as carpeta:
        yield Path(carpeta)


@contextmanager
def _acabando_bien() -> Iterator[None]:
    """Si piden que el programa acabe, también borra lo suyo y no deja nada corriendo."""
    if threading.current_thread() is not threading.main_thread():
        yield
        return
    antes = signal.signal(signal.SIGTERM, lambda *_: sys.exit(1))
    try:
        yield
    finally:
        signal.signal(signal.SIGTERM, antes)


def exigir_lugar(aparte: Path, archivos: Iterable[Path] = ()) -> None:
    """Para su copia y su PDF. Sin espacio, LibreOffice no falla: deja de hacerlos, y parecería que no se dejan abrir."""
    if shutil.disk_usage(aparte).free < _LIBRE + 2 * sum(uno.stat().st_size for uno in archivos):
        raise Falla(NO_CABE)


def _perfil(aparte: Path) -> str:
    casa = aparte / "perfil"
    (casa / "user").mkdir(parents=True, exist_ok=True)
    suyos = "".join(
        f'<item oor:path="/org.openoffice.Office.{donde}"><prop oor:name="{cual}" oor:op="fuse">'
        f"<value>{valor}</value></prop></item>"
        for donde, dichos in _AJUSTES.items()
        for cual, valor in dichos.items()
    )
    (casa / "user" / "registrymodifications.xcu").write_text(
        '<?xml version="1.0" encoding="UTF-8"?>\n<oor:items xmlns:oor="http://openoffice.org/2001/registry" '
        'xmlns:xs="http://www.w3.org/2001/XMLSchema" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">'
        f"{suyos}</oor:items>",
        encoding="utf-8",
    )
    return f"-env:UserInstallation={casa.as_uri()}"


def correr(orden: list[str], segundos: float) -> None:
    """Falla con TimeoutError si no acaba; lo que haya abierto se va con él."""
    nada = subprocess.DEVNULL
    hijo = subprocess.Popen(orden, stdin=nada, stdout=nada, stderr=nada, start_new_session=True)
    try:
        hijo.wait(segundos)
    except BaseException as error:
        with suppress(ProcessLookupError, PermissionError):
            os.killpg(hijo.pid, signal.SIGKILL)
        hijo.wait()
        if isinstance(error, subprocess.TimeoutExpired):
            raise TimeoutError(orden[0]) from error
        raise


def _cabe(papel: Path) -> bool:
    """LibreOffice lo carga entero."""
    try:
        Comprimido(papel, ENTERO).close()
    except NoCabe:
        return False
    except NO_SE_LEE:
        pass  # Uno en texto, de los de antes o dañado: eso lo sabe él.
    return True


def para_verlo_entero(papel: Path, copia: Path) -> None:
    """De un libro se imprime todo lo que dice, aunque alguien haya escogido una parte."""

    def nuevas(libro: ZipFile) -> dict[str, bytes]:
        parte = la_principal(libro, "xl/workbook.xml")
        return {parte: _LO_QUE_SE_IMPRIME.sub(b"", libro.read(parte))}

    contenido = papel.read_bytes()
    with suppress(Falla):  # Como esté.
        contenido = reescribir(contenido, nuevas) if papel.suffix.lower() in (".xlsx", ".xlsm") else contenido
    copia.write_bytes(contenido)


def pasar_a_pdf(papeles: Iterable[Path], aparte: Path, segundos: float, *, por_hoja: bool = False) -> list[Path | None]:
    """Dónde quedó cada uno, en `aparte`; None es que no se dejó abrir."""
    programa = shutil.which("soffice") or shutil.which(EN_LA_MAC)
    if programa is None:
        raise SinPrograma("LibreOffice")
    papeles = list(papeles)
    exigir_lugar(aparte)
    como = ["--headless", "--convert-to", _POR_HOJA if por_hoja else "pdf", "--outdir", str(aparte)]
    if caben := [str(papel) for papel in papeles if _cabe(papel)]:
        correr([programa, _perfil(aparte), *como, *caben], segundos)
    hechos = (aparte / f"{papel.stem}.pdf" for papel in papeles)
    dichos = [hecho if hecho.is_file() else None for hecho in hechos]
    if None in dichos:
        exigir_lugar(aparte)
    return dichos
