"""Copia las carpetas ajenas de la auditoría en que se está; de las originales sólo lee.

espejo_carpeta.py cliente|equipo --json                 la copia, o la pone al día
espejo_carpeta.py cliente|equipo --sola --json          lo mismo sin nadie enfrente; dice qué queda por revisar
espejo_carpeta.py cliente|equipo --revisado HASTA       de eso, el asistente ya supo lo que había hasta ahí
espejo_carpeta.py legajo --solo-listar ARCHIVO --json   apunta ahí todo lo que hay
espejo_carpeta.py legajo --office-todo --json           copia sus Excel y Word
espejo_carpeta.py traer --archivo A --archivo B         pide lo demás del legajo: archivos o carpetas, como están en su lista
espejo_carpeta.py lo_nuevo --de cliente|equipo          trae lo que acaba de llegar a esa carpeta, que se copia una vez al día
espejo_carpeta.py lo_nuevo --de legajo                  lo mismo del legajo del año pasado, que se copió al dar de alta éste;
    en `cambio_lo_que_citan`, los papeles ya hechos que citan algo que cambió
espejo_carpeta.py pedidos                               copia lo que se pidió así; sólo la aplicación
espejo_carpeta.py cliente|equipo|legajo --de-otro si|no  lo copiado de la carpeta de antes se borra, o se queda aparte
… --pesar                                               cuánto pesa y cuánto falta; no copia nada

Acaba con 3 si la carpeta no se deja leer y con 4 si otra copia de ella está en marcha.
"""

import gc
import sys
from functools import partial
from io import TextIOWrapper
from pathlib import Path
from typing import Any

from comun import Falla, con_su_ano, correr, donde, exigir, opciones, responder, varias

from auditorias.copias import de_antes, legajo
from auditorias.copias.espejo import Espejo, SinPermiso, Sirve, cualquiera, espejo_de, poner_al_dia
from expediente.alta import auditoria_de, ejercicio_actual
from expediente.candado import Ocupado

SIN_PERMISO = 3
OCUPADA = 4


def _por_revisar(trabajo: Path, rol: str, espejo: Espejo) -> dict[str, Any]:
    """Lo que llegó; de lo que ya usó un papel, o es otra versión suya, también cuál."""
    from firma.evidencia.citado import quien_usa

    return espejo.por_revisar.resumen(partial(quien_usa, trabajo, ejercicio_actual(trabajo), rol))


def _del_legajo(trabajo: Path) -> Sirve:
    """Sus papeles y, de lo demás, lo que ya cita uno de este año: en otra compu, el asistente no lo vuelve a pedir."""
    from fuentes.ligas import indice

    ejercicio = ejercicio_actual(trabajo)
    origenes = (
        str(una.get("origen")) for una in indice.leer(trabajo, ejercicio).values() if una.get("tipo") == "fuente"
    )
    citados = {origen.partition(f" (espejos)/{ejercicio}/legajo/archivos/")[2] for origen in origenes}
    return lambda archivo: legajo.es_papel(archivo) or archivo in citados


def _copiar(espejo: Espejo, rol: str, dadas: dict[str, str]) -> dict[str, Any]:
    sola = "sola" in dadas
    trabajo = auditoria_de(Path.cwd())
    archivos, hecho = poner_al_dia(trabajo, rol, _del_legajo(trabajo) if "office-todo" in dadas else cualquiera, sola)
    if hecho.pendientes and not sola:
        raise Falla(hecho.que_falto())
    return {
        "archivos": archivos,
        "cuenta": {"nuevo": len(hecho.nuevos), "cambio": len(hecho.cambiados)},
        "sin_bajar": sorted(hecho.pendientes),
        **({"por_revisar": _por_revisar(trabajo, rol, espejo)} if sola else {}),
        "no_van": [{"archivo": archivo, "por": por} for archivo, por in sorted(hecho.no_van.items())],
    }


def _hacer(rol: str, args: list[str]) -> None:
    dadas = opciones(args, ["solo-listar", "revisado", "de-otro"], ["office-todo", "sola", "pesar"])
    espejo = espejo_de(auditoria_de(Path.cwd()), rol)
    try:
        if lista := dadas.get("solo-listar"):
            responder({"archivos": legajo.apuntar(espejo.recorrer(), Path(lista), espejo.control / legajo.LISTA)})
        elif hasta := dadas.get("revisado"):
            espejo.por_revisar.ya(int(hasta))
            responder({"revisado": True})
        elif "de-otro" in dadas:
            responder(de_antes.decidir(espejo.control, dadas["de-otro"] == "si"))
        elif "pesar" in dadas:
            sirve = _del_legajo(auditoria_de(Path.cwd())) if "office-todo" in dadas else cualquiera
            responder({"pesar": True, **espejo.pesar(sirve)})
        else:
            responder(_copiar(espejo, rol, dadas))
    except SinPermiso:
        responder({"sin_permiso": True})
        sys.exit(SIN_PERMISO)
    except Ocupado:
        responder({"ocupada": True})
        sys.exit(OCUPADA)


def traer(args: list[str]) -> None:
    dadas, args = con_su_ano(args)
    responder(legajo.pedir(*donde(dadas), varias(args, "archivo")))


def lo_nuevo(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "de"])
    (trabajo, ejercicio), (de,) = donde(dadas), exigir(dadas, "de")
    dicho = legajo.pedir_lo_nuevo(trabajo, ejercicio, de)
    if cambiaron := dicho.pop("cambiaron", None):
        from firma.evidencia.citado import quien_usa

        usan = quien_usa(trabajo, ejercicio, de, dict.fromkeys(cambiaron, False))
        dicho["cambio_lo_que_citan"] = {archivo: papeles for archivo, papeles in usan.items() if papeles}
    responder(dicho)


def pedidos(args: list[str]) -> None:
    opciones(args, ())
    responder({"ok": True, "atendidos": legajo.traer(auditoria_de(Path.cwd()))})


if __name__ == "__main__":
    # Una lista de cien mil archivos no deja basura que valga la pena buscar.
    gc.disable()
    # Un nombre que no se puede escribir tampoco detiene la copia.
    if isinstance(sys.stdout, TextIOWrapper):
        sys.stdout.reconfigure(errors="replace")
    copias = {rol: partial(_hacer, rol) for rol in ("cliente", "equipo", "legajo")}
    correr({**copias, "traer": traer, "lo_nuevo": lo_nuevo, "pedidos": pedidos})
