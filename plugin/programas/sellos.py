"""Lo que una auditoría trae ya decidido, sellado una vez. Lo corre la aplicación cuando una persona la abre aquí.

sellos.py recibir [--ya-recibida] [--estaba-en CARPETA]    sella lo que una persona ya decidió y no lleva sello; el sello lo
    dice. Con --ya-recibida, la aplicación recuerda que lo aprobado y lo autorizado ya se selló; con --estaba-en, que se movió
    de ahí
sellos.py asentar                    quita de lo escrito lo que no dijo una persona, y acaba lo que algo le cortó
"""

from contextlib import suppress
from pathlib import Path

from comun import correr, la_persona, opciones, responder


def recibir(args: list[str]) -> None:
    from expediente import alta
    from expediente.candado import candado
    from fuentes.ligas.de_quien import anotar_dejado, lo_dejado
    from papeles.revision.recibir import sellar_lo_que_trae

    dadas = opciones(args, ["estaba-en"], ["ya-recibida"])
    la_persona()
    trabajo = alta.auditoria_de(Path.cwd())
    with candado(trabajo):
        if antes := dadas.get("estaba-en"):
            # Una versión de antes que regrese al legajo pasaría por una corrección.
            anotar_dejado(trabajo, *lo_dejado(Path(antes)))
        responder({"ok": True, "sellados": sellar_lo_que_trae(trabajo, "ya-recibida" in dadas)})


def asentar(args: list[str]) -> None:
    from dudas.correcciones import de_un_pendiente
    from expediente import alta, mejoras, pendientes
    from expediente.auditable import AUDITABLE
    from expediente.avance import AVANCE
    from expediente.calidad import CALIDAD
    from expediente.candado import Ocupado
    from expediente.correcciones import CORRECCIONES
    from expediente.cuadre_final import CUADRE
    from expediente.independencia import INDEPENDENCIA
    from expediente.incorrecciones import INCORRECCIONES
    from expediente.lecciones import LECCIONES
    from expediente.marcha import MARCHA
    from expediente.preguntas import PREGUNTAS
    from expediente.riesgos import RIESGOS
    from expediente.solicitudes import SOLICITUDES
    from expediente.tomas import TOMAS

    opciones(args, [])
    trabajo = alta.auditoria_de(Path.cwd())
    # Si alguien anota en ella, se hace la próxima vez.
    with suppress(Ocupado):
        for registro in (alta.ALTA, TOMAS, CUADRE, LECCIONES, INDEPENDENCIA):
            registro.adoptar(trabajo)
        for registro in (PREGUNTAS, CORRECCIONES, RIESGOS, SOLICITUDES, MARCHA, AUDITABLE, INCORRECCIONES, CALIDAD):
            registro.asentar(trabajo)
        AVANCE.reparar(trabajo)
        mejoras.reparar(trabajo)
        pendientes.asentar(trabajo)
        de_un_pendiente.completar(trabajo)
    responder({"ok": True})


if __name__ == "__main__":
    correr({"recibir": recibir, "asentar": asentar})
