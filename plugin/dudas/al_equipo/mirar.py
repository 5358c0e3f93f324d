"""Mira en las copias lo que sólo el equipo puede arreglar. De lo que no se pudo leer no dice nada."""

import os
import re
import time
from collections.abc import Iterable, Iterator
from contextlib import suppress
from pathlib import Path, PurePosixPath
from typing import Any

from auditorias.copias.estado import como_va
from cimientos.de_nadie import es_de_nadie
from cimientos.formato.contrasena import la_pide
from dudas.al_equipo import filtro, reportes
from dudas.al_equipo.escondidas import de_otra_empresa
from expediente import alta, avance, integridad
from expediente.nombres import plano
from fuentes.polizas.electronica import NOMBRE
from fuentes.sat import bajada

CARPETAS = ("equipo", "cliente")
VERSION = 4
"""Sube si se mira otra cosa: lo ya visto se vuelve a ver."""
OFFICE = (".xlsx", ".xlsm", ".docx", ".docm", ".pptx")
SE_ABREN = (*OFFICE, ".pdf", ".zip")
CADA = 60.0
"""Los segundos entre que se guarda lo que va: con miles de archivos, la primera vez se puede cortar."""
_CARTA = re.compile(r"\bcarta\b.*\b(?:encargo|compromiso|convenio)\b|\bcontrato\b.*\bauditoria\b")
_SIN_FIRMAR = re.compile(r"\b(?:borrador|propuesta|proyecto|machote|formato|plantilla|sin firm\w*|por firmar)\b")
_FIRMADO = (".pdf", ".jpg", ".jpeg", ".png", ".tif", ".tiff", ".heic")

Suyos = dict[str, os.stat_result]
"""Los archivos de una copia, por su ruta en ella."""


def _recorrer(copia: Path) -> Suyos:
    """Falla si algo de ella no se deja leer."""

    def falla(error: OSError) -> None:
        raise error

    suyos: Suyos = {}
    if copia.is_dir() and not (copia / "archivos").exists():
        return suyos  # La de una carpeta todavía vacía.
    for casa, carpetas, nombres in os.walk(copia / "archivos", onerror=falla):
        carpetas[:] = sorted(una for una in carpetas if not una.startswith("."))
        for nombre in sorted(nombres):
            lugar = Path(casa, nombre)
            if not (nombre.startswith(".") or es_de_nadie(nombre) or lugar.is_symlink()):
                suyos[lugar.relative_to(copia / "archivos").as_posix()] = lugar.stat()
    return suyos


def _es_la_carta(ruta: str, ejercicio: str) -> bool:
    """La firmada de este año. Una sin año en su nombre puede serlo; una de otro año, no."""
    lugar = Path(ruta)
    nombre = re.sub(r"[\W_]+", " ", plano(lugar.stem))
    firmada = lugar.suffix.lower() in _FIRMADO or re.search(r"\bfirmad[ao]s?\b", nombre)
    anos = re.findall(r"(?<!\d)20\d\d(?!\d)", nombre)
    de_este = not anos or max(anos) >= ejercicio
    return bool(_CARTA.search(nombre) and firmada and de_este and not _SIN_FIRMAR.search(nombre))


def _mirar(ruta: Path, rfc: str | None) -> dict[str, Any]:
    if la_pide(ruta, ruta.suffix.lower()):
        return {"contrasena": True}
    hojas = de_otra_empresa(ruta, rfc) if ruta.suffix.lower() in (".xlsx", ".xlsm") else []
    return {"hojas": hojas} if hojas else {}


def _el_rfc(trabajo: Path, ejercicio: str, hay: Iterable[Suyos]) -> str | None:
    """El de la empresa auditada: el de su e.firma, o el único de lo que le mandó al SAT."""
    if suyo := (bajada.leer(trabajo, ejercicio) or {}).get("rfc"):
        return str(suyo)
    enviados = (NOMBRE.fullmatch(PurePosixPath(ruta).name) for suyos in hay for ruta in suyos)
    rfcs = {uno["rfc"].upper() for uno in enviados if uno}
    return rfcs.pop() if len(rfcs) == 1 else None


def _los_que_se_abren(
    copia: Path, suyos: Suyos, antes: dict[str, Any], rfc: str | None, llegaron: dict[str, Any], hoy: int
) -> Iterator[tuple[str, list[Any]]]:
    for ruta, datos in suyos.items():
        if not ruta.lower().endswith(SE_ABREN):
            continue
        como = [datos.st_size, datos.st_mtime_ns]
        if (ya := antes.get(ruta)) and ya[:2] == como:
            yield ruta, ya
            continue
        try:
            hallado = _mirar(copia / "archivos" / ruta, rfc)
        except OSError:
            continue  # Puede ser su disco: se intenta la próxima vez.
        except Exception:  # Uno dañado falla de muchas maneras.
            hallado = {}
        era: list[Any] = llegaron.get(ruta) or [None, None]
        yield ruta, [*como, {**hallado, "llego": era[2].get("llego", 0) if era[:2] == como else hoy}]


def _abrirlos(
    trabajo: Path, ejercicio: str, copias: dict[str, Path], hay: dict[str, Suyos], con: list[Any]
) -> dict[str, dict[str, Any]]:
    """Lo que se vio en cada archivo, y cuándo por primera vez. Si se corta, la siguiente sigue donde ésta iba."""
    antes, hoy = integridad.leer(trabajo, ejercicio), time.time_ns()
    sabidos = [una.get("archivos") or {} for una in (antes, antes.get("van") or {}) if una.get("con") == con]
    van = {de: {ruta: visto for sabido in sabidos for ruta, visto in sabido.get(de, {}).items()} for de in hay}
    archivos: dict[str, dict[str, Any]] = {de: {} for de in hay}
    guardado = time.monotonic()
    for de, suyos in hay.items():
        for ruta, visto in _los_que_se_abren(copias[de], suyos, van[de], con[1], antes["archivos"].get(de, {}), hoy):
            archivos[de][ruta] = van[de][ruta] = visto
            if time.monotonic() - guardado > CADA:
                integridad.anotar(trabajo, ejercicio, {**antes, "van": {"con": con, "archivos": van}})
                guardado = time.monotonic()
    return archivos


def filtrar(trabajo: Path, ejercicio: str) -> None:
    """Antes de hacer un papel: lo que acaba de llegar puede no haberse mirado todavía."""
    espejo = alta.del_ano(trabajo, ejercicio)["espejos"].get("equipo")
    if espejo:
        with suppress(OSError):
            filtro.revisar(trabajo, ejercicio, Path(espejo), _recorrer(Path(espejo)))


def revisar(trabajo: Path, ejercicio: str) -> None:
    if not avance.sigue_abierto(avance.leer(trabajo, ejercicio)):
        return
    espejos = alta.del_ano(trabajo, ejercicio)["espejos"]
    copias = {de: Path(espejos[de]) for de in CARPETAS if espejos.get(de)}
    van = [*map(como_va, copias.values())]
    if any(una.get("en_curso") for una in van):
        return  # Al acabar se mira otra vez.
    antes = integridad.leer(trabajo, ejercicio)
    try:
        hay = {de: _recorrer(copia) for de, copia in copias.items()}
    except OSError:
        return  # Su disco no está: queda lo último que se vio.
    if "equipo" in hay:
        filtro.revisar(trabajo, ejercicio, copias["equipo"], hay["equipo"])
    rfc = _el_rfc(trabajo, ejercicio, hay.values())
    con = [VERSION, rfc]
    sabido = antes if antes.get("con") == con else {}
    archivos = _abrirlos(trabajo, ejercicio, copias, hay, con)
    # Sólo si tienen todo lo de sus originales se sabe que algo no está.
    se_sabe = "equipo" in copias and all(una.get("termino") and not una.get("error") for una in van)
    esta = any(_es_la_carta(ruta, ejercicio) for suyos in hay.values() for ruta in suyos)
    balanzas = reportes.revisar(trabajo, ejercicio, copias.values(), sabido.get("balanzas") or {})
    visto = {"con": con, "falta_carta": se_sabe and not esta, "archivos": archivos, "balanzas": balanzas}
    if visto != antes:
        integridad.anotar(trabajo, ejercicio, visto)
