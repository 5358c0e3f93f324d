"""Las preguntas que el asistente le deja a la persona. Corre en la carpeta de trabajo.

preguntas.py contestar --id Q12 --eleccion E --quien Q [--texto T] [--vez V] [--leyo H]
                                                             sólo una persona, desde la aplicación; `leyo`, la huella de lo que
                                                             decía su tarjeta, si con ella se anota algo
preguntas.py con_un_clic --cual carta|independencia|presentado --quien Q
                                                             lo que ya dijo con un botón; el asistente le pone su fecha
preguntas.py pedir_quitar --id Q12 --quien Q [--razon R] [--vez V]
                                                             pide quitar de la ficha lo que entró
preguntas.py propuestas                                      las que siguen en los mapas, sin pasar a la ficha
preguntas.py por_hacer                                       las que esperan su dictamen, y lo que piden quitar o corregir
preguntas.py dictamen --id Q12 [--duda D]                    lo que dijo el asistente revisor de una para la ficha
preguntas.py quitar --id Q12 | dejar --id Q12                lo que decidió el asistente al revisarlo
"""

from collections.abc import Callable
from pathlib import Path

from comun import Falla, correr, donde, exigir, la_persona, opciones, responder

from expediente import alta
from expediente import contestar as lo_contestado
from expediente import por_confirmar, preguntas
from expediente.propuestas import en_los_mapas


def _quien(escrito: str) -> str:
    return la_persona("Esto lo contesta una persona, desde la aplicación.").nombre(escrito)


def _le_toca(trabajo: Path) -> Callable[[str], bool]:
    def suya(decide: str) -> bool:
        from cimientos.nube import acceso
        from equipo.visor import le_toca

        return le_toca(decide, trabajo, la_persona().cuenta, acceso.leer())

    return suya


def contestar(args: list[str]) -> None:
    dadas = opciones(args, ["id", "eleccion", "quien", "texto", "vez", "leyo"])
    id, eleccion, escrito = exigir(dadas, "id", "eleccion", "quien")
    quien, trabajo = _quien(escrito), alta.auditoria_de(Path.cwd())
    texto, vez, leyo = (dadas.get(c, "").strip() for c in ("texto", "vez", "leyo"))
    le_toca = _le_toca(trabajo)
    responder(lo_contestado.contestar(trabajo, id, eleccion, quien, texto, vez, le_toca=le_toca, leyo=leyo or None))


def con_un_clic(args: list[str]) -> None:
    from firma.independencia.equipo import sin_cuenta

    dadas = opciones(args, ["cual", "quien"])
    cual, escrito = exigir(dadas, "cual", "quien")
    quien, (trabajo, ejercicio) = _quien(escrito), donde(dadas)
    if not _le_toca(trabajo)("fechar_y_cerrar"):
        raise Falla("Lo anota el encargado o el socio de la auditoría.", por="no_le_toca")
    # Las declaraciones que se anotan son de quienes no la confirman en su cuenta.
    de = sin_cuenta(trabajo, ejercicio) if cual == "independencia" else []
    por_confirmar.con_un_clic(trabajo, ejercicio, cual, quien, de)
    responder({"ok": True})


def pedir_quitar(args: list[str]) -> None:
    dadas = opciones(args, ["id", "quien", "razon", "vez"])
    id, escrito = exigir(dadas, "id", "quien")
    quien, trabajo = _quien(escrito), alta.auditoria_de(Path.cwd())
    razon, vez = (dadas.get(c, "").strip() for c in ("razon", "vez"))
    responder(lo_contestado.pedir_quitar(trabajo, id, quien, razon, vez))


def _resolver(args: list[str], se_quita: bool) -> None:
    (id,) = exigir(opciones(args, ["id"]), "id")
    lo_contestado.resolver_quitar(alta.auditoria_de(Path.cwd()), id, se_quita)
    responder({"ok": True})


def propuestas(args: list[str]) -> None:
    opciones(args, [])
    responder(en_los_mapas(alta.auditoria_de(Path.cwd())))


def por_hacer(args: list[str]) -> None:
    opciones(args, [])
    responder(preguntas.por_hacer(alta.auditoria_de(Path.cwd())))


def dictamen(args: list[str]) -> None:
    dadas = opciones(args, ["id", "duda"])
    (id,) = exigir(dadas, "id")
    preguntas.dictaminar(alta.auditoria_de(Path.cwd()), id, dadas.get("duda", "").strip() or None)
    responder({"ok": True})


if __name__ == "__main__":
    correr(
        {
            "contestar": contestar,
            "con_un_clic": con_un_clic,
            "pedir_quitar": pedir_quitar,
            "propuestas": propuestas,
            "por_hacer": por_hacer,
            "dictamen": dictamen,
            "quitar": lambda args: _resolver(args, True),
            "dejar": lambda args: _resolver(args, False),
        }
    )
