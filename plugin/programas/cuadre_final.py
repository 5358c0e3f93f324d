"""El borrador final de los estados financieros contra sus sumas, sus papeles, sus notas y lo dictaminado el año pasado.
Corre en la carpeta de trabajo.

cuadre_final.py ver                          en qué va; `anterior_guardado`: el año pasado se cuadró aquí
cuadre_final.py cuadrar --estados EXCEL [--notas WORD|PDF] [--anterior EXCEL|PDF] [--guardar]
    sólo lee esos archivos. Con --guardar queda anotado, y lo hace una persona desde la aplicación

Las dos aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date
from pathlib import Path

from comun import correr, donde, exigir, la_persona, opciones, responder

from expediente import Falla


def _exigir_prendido() -> None:
    from cimientos.candados import prendido
    from firma.cuadre.visto import CANDADO

    if not prendido(CANDADO):
        raise Falla("Esta versión todavía no cuadra el borrador final de los estados.")


def ver(args: list[str]) -> None:
    from firma.caso import Caso
    from firma.cuadre import visto

    _exigir_prendido()
    responder(visto.ver(Caso(*donde(opciones(args, ["ejercicio"])), date.today())).datos)


def cuadrar(args: list[str]) -> None:
    from expediente import avance, cuadre_final
    from firma.cuadre.cuadrar import Archivos, cuadrar
    from firma.cuadre.visto import situacion_de, texto_de

    dadas = opciones(args, ["ejercicio", "estados", "notas", "anterior"], ["guardar"])
    _exigir_prendido()
    if "guardar" in dadas:
        la_persona("El cuadre final lo anota una persona, desde la aplicación.")
    (estados,) = exigir(dadas, "estados")
    trabajo, ejercicio = donde(dadas)
    if "guardar" in dadas:
        # El último es con el que se firmó.
        avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    notas, anterior = (Path(dadas[cual]) if dadas.get(cual) else None for cual in ("notas", "anterior"))
    dicho = cuadrar(trabajo, ejercicio, Archivos(Path(estados), notas, anterior))
    if "guardar" in dadas:
        cuadre_final.guardar(trabajo, ejercicio, dicho)
    situacion = situacion_de(dicho)
    responder({"situacion": situacion, "texto": texto_de(dicho, situacion), "diferencias": dicho["diferencias"]})


if __name__ == "__main__":
    correr({"ver": ver, "cuadrar": cuadrar})
