"""Con el informe cerca, lo que no ha llegado ni se ha contestado: quien firma decide si limita la auditoría."""

from collections.abc import Iterable
from datetime import date

from agenda.fechas.hitos import EN_RIESGO
from dudas.cliente import puntos
from dudas.cliente.palabras import enumerar
from expediente.dias import dia, larga
from firma.caso import Caso, Dicho, Registro, en_su_compu

SE_NOMBRAN = 5


def _del_cliente(caso: Caso) -> list[str]:
    pedidos = puntos.del_cliente(caso.trabajo, caso.ejercicio, caso.hoy, caso.las_demas)
    tarde = sorted(uno.el_dicho() or uno.desde or caso.hoy for uno in pedidos if uno.hacia_falta(caso.hoy))
    if not tarde:
        return []
    n = len(tarde)
    que = (
        "1 cosa que se le pidió al cliente no ha llegado y pone"
        if n == 1
        else f"{n} cosas que se le pidieron al cliente no han llegado y ponen"
    )
    return [
        f"{que} en riesgo el informe (lo primero, desde el {larga(tarde[0])}): ¿limita la auditoría? "
        "Si no hay otra evidencia que alcance, el socio modifica la opinión (NIA 705 (Revisada), párrafos 11 a 13)"
    ]


def _vencidos(pendientes: Iterable[Registro], hoy: date) -> list[str]:
    """Lo que además se le pidió al cliente ya se dijo."""
    suyos = (uno for uno in pendientes if not (uno.get("para_el_cliente") or {}).get("pide"))
    return [str(uno["id"]) for uno in suyos if (vence := dia((uno.get("vence") or {}).get("fecha"))) and vence < hoy]


def _sin_respuesta(ids: list[str], donde: str = "") -> list[str]:
    if not ids:
        return []
    n, cuales = len(ids), enumerar(ids, SE_NOMBRAN)
    que = "1 pendiente vencido sin respuesta pone" if n == 1 else f"{n} pendientes vencidos sin respuesta ponen"
    return [
        f"{donde}{que} en riesgo el informe ({cuales}): sin contestar no se sabe si la evidencia alcanza (NIA 330, párrafo 26)"
    ]


def _sin_contestar(caso: Caso) -> list[str]:
    suyos = (uno for uno in caso.pendientes if uno.get("estado") == "abierta" and not uno.get("respuesta"))
    return _sin_respuesta(_vencidos(suyos, caso.hoy))


def _en_las_demas(caso: Caso) -> list[str]:
    """Cada compu tiene sus pendientes: los de las otras también detienen la evidencia."""
    return [
        frase
        for otra in caso.las_demas
        for frase in _sin_respuesta(
            _vencidos((uno for uno in otra.get("pendientes") or [] if not uno.get("contestada")), caso.hoy),
            f"{en_su_compu(otra)}, ",
        )
    ]


def ver(caso: Caso) -> Dicho:
    informe = dia((caso.avance["fechas"].get("informe") or {}).get("fecha"))
    fechado = caso.avance["legajo"].get("fechado")
    if fechado or informe is None or (informe - caso.hoy).days > EN_RIESGO:
        return Dicho()
    return Dicho(mas=[*_del_cliente(caso), *_sin_contestar(caso), *_en_las_demas(caso)])
