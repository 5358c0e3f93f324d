"""Si un papel sigue como se entregó. Lo que alguien le cambió fuera de Varemo se revisa antes de aprobarlo.

    {"id": "H2", "ejercicio": "2026", "estado": "abierto", "fecha": …, "rubro": "500", "papel": …,
     "corrida": …, "huella": …, "celdas": [{"celda", "clase", "antes", "ahora"}], "total": 2}

Al revisarlo, `estado` pasa a `revisado` con su `razon`: esa versión, y sólo ésa, ya se puede aprobar.
"""

import re
from hashlib import sha256
from pathlib import Path
from typing import Any
from zipfile import BadZipFile, ZipFile

from expediente import Falla
from expediente.lista import Lista
from expediente.tiempos import ahora
from papeles.hechura import entregas

CAMBIOS = Lista("cambios_fuera.json", "cambios", "H", version=1)

# Lo que se guarda para enseñarlo; de ahí en adelante sólo se cuenta.
CELDAS = 200
# Las que caben en la frase para la persona.
EN_LA_FRASE = 3
_CLASES = {
    "sobre_formula": "una cifra tecleada encima de su fórmula",
    "formula": "otra fórmula",
    "formula_nueva": "una fórmula nueva",
    "cifra": "otra cifra",
    "texto": "otro texto",
    "nueva": "algo nuevo",
    "borrada": "borrada",
}


def huella(archivo: Path) -> str:
    try:
        return sha256(archivo.read_bytes()).hexdigest()
    except OSError as error:
        raise Falla(
            f"No se pudo leer “{archivo.stem.removesuffix(entregas.MARCA)}”: ciérralo y vuelve a intentarlo."
        ) from error


def _letras(documento: Path) -> list[str]:
    with ZipFile(documento) as partes:
        texto = partes.read("word/document.xml").decode("utf-8", "replace")
    return [re.sub(r"<[^>]+>", "", parrafo) for parrafo in texto.split("</w:p>")]


def _que_cambio(antes: Path, hoy: Path) -> list[dict[str, str]] | None:
    """Celda por celda si es un libro; None si no se sabe cuáles. Guardarlo igual no es cambiarlo."""
    if hoy.suffix in (".xlsx", ".xlsm"):
        from cimientos.formato.comparar import comparar

        try:
            return comparar(antes, hoy)
        except Falla:
            return None
    if hoy.suffix == ".docx":
        try:
            return [] if _letras(antes) == _letras(hoy) else None
        except (BadZipFile, KeyError, OSError):
            return None
    return None


def _texto(cambio: dict[str, Any]) -> str:
    celdas, total = cambio["celdas"], cambio["total"]
    cuales = [
        f"{lugar} de “{hoja}” ({_CLASES.get(c['clase'], c['clase'])})"
        for c in celdas[:EN_LA_FRASE]
        for hoja, _, lugar in [c["celda"].rpartition("!")]
    ]
    mas = total - len(cuales)
    que = "su contenido" if not cuales else "; ".join(cuales) + (f"; y {mas} más" if mas > 0 else "")
    return (
        f"Después de que Varemo lo entregó, alguien le cambió: {que}. El asistente revisa el cambio contra"
        " su evidencia y la norma; después ya se puede aprobar."
    )


def _mensaje(cambio: dict[str, Any]) -> str:
    celdas = "; ".join(f"{c['celda']}: “{c['antes']}” → “{c['ahora']}”" for c in cambio["celdas"])
    return (
        f"[Cambio fuera de Varemo] {cambio['id']}: alguien cambió el papel “{cambio['papel']}” (rubro"
        f" {cambio['rubro']}) después de que se entregó. {celdas or 'No se sabe en qué lugar.'}\n\nRevísalo"
        " contra su evidencia y la norma, como cualquier corrección que pide una persona. Si está bien, anótalo con"
        f" `huellas.py revisado --id {cambio['id']} --razon …`: así ya se puede aprobar. Si choca con algo, dile"
        " a la persona qué y con qué fuente, y no lo anotes."
    )


def cambio_fuera(trabajo: Path, ejercicio: str, papel: dict[str, Any]) -> dict[str, Any] | None:
    """
    El cambio que falta revisar en lo que se entregó, o None. `mensaje` y `visible` sólo van la primera vez que
    se ve.
    """
    for archivo in entregas.entregados(trabajo, papel.get("corrida")):
        if cambio := _el_cambio(trabajo, ejercicio, papel, archivo):
            return cambio
    return None


def es_la_misma(antes: Path, hoy: Path) -> bool:
    """Dice lo mismo, aunque alguien la haya guardado otra vez."""
    if huella(antes) == huella(hoy):
        return True
    # Guardarla otra vez no la hace crecer: una enorme no se abre para compararla.
    parecida = _por_dentro(hoy) <= 3 * _por_dentro(antes) + 2**20
    return parecida and _que_cambio(antes, hoy) == [] and _formatos(antes) == _formatos(hoy)


def _por_dentro(archivo: Path) -> int:
    """Lo que ocupa sin comprimir."""
    try:
        with ZipFile(archivo) as partes:
            return sum(parte.file_size for parte in partes.infolist())
    except (BadZipFile, OSError):
        return archivo.stat().st_size


def _formatos(libro: Path) -> dict[str, str]:
    """Cómo se ve cada cifra: con otro formato, 100 se lee como 900."""
    if libro.suffix not in (".xlsx", ".xlsm"):
        return {}
    from openpyxl import load_workbook

    celdas = (c for hoja in load_workbook(libro).worksheets for fila in hoja.iter_rows() for c in fila)
    return {f"{c.parent.title}!{c.coordinate}": c.number_format for c in celdas if c.value is not None}


def _el_cambio(trabajo: Path, ejercicio: str, papel: dict[str, Any], archivo: Path) -> dict[str, Any] | None:
    corrida = papel["corrida"]
    antes = entregas.como_se_entrego(trabajo, corrida, archivo.name)
    # De los papeles de antes no hay con qué comparar.
    if not antes.exists():
        return None
    suya = huella(archivo)
    if suya == huella(antes):
        return None
    de_esta = [c for c in CAMBIOS.todas(trabajo) if (c.get("corrida"), c.get("huella")) == (corrida, suya)]
    if any(c.get("estado") == "revisado" for c in de_esta):
        return None
    if de_esta:
        return {"id": de_esta[-1]["id"], "texto": _texto(de_esta[-1])}
    celdas = _que_cambio(antes, archivo)
    if celdas == []:
        return None
    cambio: dict[str, Any] = {
        "ejercicio": ejercicio,
        "estado": "abierto",
        "fecha": ahora(),
        "rubro": papel["rubro"],
        "papel": papel["nombre"],
        "corrida": corrida,
        "huella": suya,
        "celdas": (celdas or [])[:CELDAS],
        "total": len(celdas or []),
    }
    cambio["id"] = CAMBIOS.agregar(trabajo, cambio)[0]
    visible = f"Revisa lo que cambió en “{papel['nombre']}” fuera de Varemo."
    return {"id": cambio["id"], "texto": _texto(cambio), "mensaje": _mensaje(cambio), "visible": visible}


def revisado(trabajo: Path, id: str, razon: str) -> dict[str, Any]:
    with CAMBIOS.cambiar(trabajo) as dato:
        cambio = CAMBIOS.la(dato, id)
        if cambio.get("estado") != "abierto":
            raise Falla(f"{cambio['id']} ya estaba revisado.")
        cambio.update(estado="revisado", razon=razon, revisado=ahora())
    return cambio
