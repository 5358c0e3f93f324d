"""
El índice, el programa y los documentos del cierre los escribe Varemo en cualquier compu, y una a la que todavía no le llega que el
legajo se cerró les escribe encima, o también lo cierra; también a los papeles que ella lleva. La que lo vigila guarda cómo se
sellaron, en `_control`, y los vuelve a dejar así.
"""

import re
from collections.abc import Callable
from contextlib import suppress
from hashlib import sha256
from io import BytesIO
from pathlib import Path
from zipfile import ZipFile

from cimientos.formato.comprimido import NO_SE_LEE
from cimientos.formato.partes import por_dentro
from expediente import Falla
from expediente.archivos import CONTROL, escribir, leer
from fuentes.ligas import indice
from papeles.revision.abierto import abierto

PAPELES = "Papeles sellados"
Sellada = tuple[str | None, str | None]
"""La huella con que se selló, y la de lo que traía."""


def _donde(trabajo: Path, ejercicio: str, que: str = "Sellado") -> Path:
    return Path(trabajo, CONTROL, f"{que} {ejercicio}.zip")


def solo_de_varemo(relativa: str, ruta: Path) -> bool:
    """Lo que alguien completó o corrigió es suyo."""
    from firma.cierre.dejado import sin_completar
    from fuentes.ligas.en_excel import sin_tocar

    return sin_completar(ruta) or ("/" not in relativa and sin_tocar(ruta))


def _lo_guardo_alguien(ruta: Path) -> bool:
    """Su programa dice ahí quién: sin escribirle nada pudo cambiarle la letra, o ponerle su firma digital."""
    with ZipFile(ruta) as partes:
        firmado = any(una.startswith("_xmlsignatures/") for una in partes.namelist())
        return firmado or bool(re.search(r"lastModifiedBy>(?!Varemo<)[^<]", partes.read("docProps/core.xml").decode()))


def _juntar(donde: Path, suyos: dict[str, Path]) -> None:
    junto = BytesIO()
    with ZipFile(junto, "w") as todos:
        for relativa, ruta in suyos.items():
            todos.writestr(relativa, ruta.read_bytes())
    escribir(donde, junto.getvalue())


def guardar(trabajo: Path, ejercicio: str, suyos: dict[str, Path]) -> None:
    _juntar(_donde(trabajo, ejercicio), suyos)


def guardar_papeles(trabajo: Path, ejercicio: str, sellados: dict[str, Path]) -> None:
    """Los que llevan las demás compus. Van aparte: pesan mucho más que lo otro, y casi nunca hacen falta."""
    from fuentes.ligas.de_quien import de_las_demas

    lugares = {indice.lugar(uno) for uno in de_las_demas(trabajo, ejercicio)}
    if suyos := {relativa: ruta for relativa, ruta in sellados.items() if indice.lugar(relativa) in lugares}:
        _juntar(_donde(trabajo, ejercicio, PAPELES), suyos)


def reponer_papel(trabajo: Path, ejercicio: str, relativa: str, ruta: Path, sellada: Sellada) -> bool:
    """
    El que dejó encima otra compu, que no sabía que ya se cerraba: ella dice que ése es el suyo. Queda junto al sellado, porque
    puede ser la única copia de lo que ahí se aprobó. Lo que cambió una persona no lo dice ninguna, y se queda.
    """
    from fuentes.ligas.de_quien import de_las_demas, es_la_misma

    copias = {indice.lugar(uno): una for uno, una in de_las_demas(trabajo, ejercicio).items()}
    if not (suya := copias.get(indice.lugar(relativa))):
        return False
    huella, trae = str(suya.get("sha256")), suya.get("por_dentro")
    with suppress(Falla, *NO_SE_LEE):
        if not es_la_misma(ruta, huella, trae) or abierto(ruta):
            return False
        with ZipFile(BytesIO(leer(_donde(trabajo, ejercicio, PAPELES)))) as todos:
            como_se_sello = todos.read(relativa)
        if not _es(como_se_sello, sellada):
            return False
        # Primero la otra: si algo lo corta, ninguna falta.
        encima = ruta.read_bytes()
        if not any(es_la_misma(una, huella, trae) for una in indice.apartadas(ruta, indice.TRAS_EL_CIERRE)):
            escribir(indice.donde_apartar(ruta, indice.TRAS_EL_CIERRE), encima)
        if ruta.read_bytes() == encima:
            escribir(ruta, como_se_sello)
            return True
    return False


def _guardados(trabajo: Path, ejercicio: str) -> dict[str, bytes]:
    with suppress(Falla, *NO_SE_LEE), ZipFile(BytesIO(leer(_donde(trabajo, ejercicio)))) as todos:
        return {relativa: todos.read(relativa) for relativa in todos.namelist()}
    return {}


def _es(contenido: bytes, sellada: Sellada) -> bool:
    """SharePoint cambia la huella de un archivo, y no la de lo que trae."""
    huella, trae = sellada
    return sha256(contenido).hexdigest() == huella or bool(trae and trae == por_dentro(contenido))


def guardar_si_faltan(
    trabajo: Path, ejercicio: str, siguen: dict[str, Path], como_se_sello: Callable[[str], Sellada]
) -> None:
    """
    Los de la que relevó a quien lo cerró, o lo cerró con una versión que no los guardaba. `siguen`: los que hoy están como se
    sellaron.
    """
    from firma.cierre.dejado import CARPETA

    if any(_es(contenido, como_se_sello(relativa)) for relativa, contenido in _guardados(trabajo, ejercicio).items()):
        return
    # Lo demás del legajo puede estar sólo en la nube.
    podrian = {
        relativa: ruta for relativa, ruta in siguen.items() if "/" not in relativa or relativa.startswith(f"{CARPETA}/")
    }
    with suppress(Falla, OSError):
        if suyos := {relativa: ruta for relativa, ruta in podrian.items() if solo_de_varemo(relativa, ruta)}:
            guardar(trabajo, ejercicio, suyos)


def reponer(trabajo: Path, ejercicio: str, relativa: str, ruta: Path, sellada: Sellada) -> bool:
    """Contesta si lo que ahí cambió no lo cambió nadie. Mientras alguien lo tiene abierto, se queda así."""
    como_se_sello = _guardados(trabajo, ejercicio).get(relativa, b"")
    with suppress(*NO_SE_LEE):
        if _es(como_se_sello, sellada) and solo_de_varemo(relativa, ruta) and not _lo_guardo_alguien(ruta):
            # Si no cabe en el disco, o no se deja escribir, tampoco lo cambió nadie.
            with suppress(Falla, OSError):
                if not abierto(ruta):
                    escribir(ruta, como_se_sello)
            return True
    return False
