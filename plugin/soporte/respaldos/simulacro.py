"""La prueba de un respaldo: se regresa a una carpeta aparte, se compara byte por byte y se borra."""

import shutil
import tempfile
from collections.abc import Callable
from pathlib import Path
from typing import Any

from expediente import Falla, alta
from expediente.archivos import SIN_LUGAR
from expediente.tiempos import ahora
from soporte.respaldos.cerradura import NoAbre
from soporte.respaldos.empacar import PEDAZO
from soporte.respaldos.hacer import a_la_mano, cerradura, sigue_ahi
from soporte.respaldos.lugar import NoHay, callado
from soporte.respaldos.memoria import PRUEBA, Memoria
from soporte.respaldos.paciencia import NoContesta, con_paciencia
from soporte.respaldos.recorrido import Lector, recorrer
from soporte.respaldos.regresar import Guardada, Regreso

SIN_RESPALDO = "Todavía no hay un respaldo guardado que probar."
NO_CABE = "No hay lugar en el disco de esta compu para probar el respaldo: libera espacio e intenta otra vez."
NO_SE_PROBO = "No se pudo leer el respaldo para probarlo: revisa que su carpeta esté a la mano e intenta otra vez."


def _iguales(lector: Lector, ruta: str, regresado: Path) -> bool:
    with lector.abrir(ruta) as suyo, open(regresado, "rb", buffering=0) as otro:
        while dicho := suyo.read(PEDAZO):
            if otro.read(len(dicho)) != dicho:
                return False
        return not otro.read(1)


def _comparar(trabajo: str, regreso: Regreso, a: Path, va: Callable[[], None]) -> dict[str, Any]:
    """Lo que no ha cambiado desde ese respaldo tiene que ser igual; lo demás ya se comprobó al abrirlo."""
    hay, suyos = recorrer(trabajo, va).archivos, regreso.lista["archivos"]
    problemas = [f"{ruta}: {por}" for ruta, por in regreso.problemas.items()]
    cambiaron = 0
    with Lector(trabajo) as lector:
        for ruta in suyos.keys() & hay.keys() - regreso.problemas.keys():
            va()
            try:
                igual = _iguales(lector, ruta, a / ruta)
            except (OSError, Falla):
                continue  # De uno que no se deja leer no hay con qué comparar.
            if igual:
                continue
            # Con su misma fecha y distinto, algo se dañó: aquí o en el respaldo.
            if tuple(suyos[ruta][:3]) == hay[ruta]:
                problemas.append(f"{ruta}: no salió igual")
            else:
                cambiaron += 1
    despues = {"cambiaron": cambiaron, "nuevos": len(hay.keys() - suyos.keys())}
    return {"ok": not problemas, "problemas": problemas, "archivos": len(suyos), "despues": despues}


def _regresarlo(trabajo: str, memoria: Memoria, va: Callable[[], None]) -> dict[str, Any]:
    hecho = memoria.dicho["hecho"]
    if callado(str(Path(hecho["carpeta"]).parents[2])) or not a_la_mano(hecho):
        raise NoContesta
    if not sigue_ahi(hecho):
        return {"ok": False, "razon": "sin_respaldo", "texto": SIN_RESPALDO}
    # Junto a las llaves: mientras esté abierto, tampoco lo alcanza ninguna sesión del asistente.
    aparte = Path(tempfile.mkdtemp(prefix=PRUEBA, dir=memoria.carpeta))
    try:
        guardada = Guardada(cerradura(), Path(hecho["carpeta"]), hecho["instantanea"])
        return {"de": hecho["fecha"], **_comparar(trabajo, guardada.regresar(aparte, va, de_prueba=True), aparte, va)}
    except NoAbre:
        return {"ok": False, "de": hecho["fecha"], "problemas": ["no se pudo abrir"]}
    finally:
        shutil.rmtree(aparte, ignore_errors=True)


def _sin_probar(texto: str) -> dict[str, Any]:
    return {"ok": False, "sin_probar": True, "texto": texto}


def probar(trabajo: str) -> dict[str, Any]:
    memoria = Memoria(trabajo)
    fecha = ahora()
    try:
        with memoria.cambiar() as dicho:
            if not dicho.get("hecho"):
                de_prueba = alta.ALTA.ruta(Path(trabajo)).is_file() and alta.leer(Path(trabajo)).get("prueba")
                razon = "prueba" if de_prueba else "sin_respaldo"
                return {"trabajo": trabajo, "fecha": fecha, "ok": False, "razon": razon, "texto": SIN_RESPALDO}
            try:
                como = con_paciencia(lambda va: _regresarlo(trabajo, memoria, va))
            except (NoContesta, NoHay):
                como = _sin_probar(NO_SE_PROBO)
            except OSError as error:
                como = _sin_probar(NO_CABE if error.errno in SIN_LUGAR else NO_SE_PROBO)
            como = {"fecha": ahora(), **como}
            # No poder probarlo no cambia cómo salió la última vez: de uno que no sirvió no se aprovecha nada.
            if not como.get("sin_probar"):
                dicho["simulacro"] = como
                memoria.guardar()
            return {"trabajo": trabajo, **como}
    except Falla as falla:
        return {"trabajo": trabajo, "fecha": fecha, **_sin_probar(str(falla))}
