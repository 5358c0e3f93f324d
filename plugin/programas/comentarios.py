"""Revisa lo que sale de esta compu hacia quien hace Varemo, para que no lleve datos de clientes, y lo manda.

comentarios.py revisar --desde - --json [--trabajo …]… [--despacho …]     un comentario, como saldría, o lo que hay que quitarle
comentarios.py enviar --desde - --json [--trabajo …]…         uno ya revisado; contesta su folio
comentarios.py diagnostico --desde - --json [--trabajo …]…    el mismo, sin los renglones que nombran a alguien
"""

from pathlib import Path
from typing import Any

from comun import Falla, correr, exigir, leer_desde, opciones, responder

from soporte.revisor.comentario import limpiar, solo_lo_tecnico
from soporte.revisor.comentario import revisar as revisado
from soporte.revisor.nombres import Nombre, de_las_auditorias


def _pedido(args: list[str]) -> tuple[dict[str, Any], list[Nombre]]:
    """
    Lo que no se puede nombrar: las auditorías de `--trabajo`, los clientes de `--cliente`, de los que aquí sólo se sabe cómo
    se llaman, y el despacho. Los dos primeros pueden venir varias veces.
    """
    varios: dict[str, list[str]] = {"--trabajo": [], "--cliente": []}
    resto, quedan = [], iter(args)
    for arg in quedan:
        if arg in varios:
            varios[arg].append(next(quedan, ""))
        else:
            resto.append(arg)
    dadas = opciones(resto, ["desde", "despacho"])
    pedido = leer_desde(*exigir(dadas, "desde"))
    if not isinstance(pedido, dict):
        raise Falla("No se pudo leer lo que se pidió.")
    trabajos = [Path(uno) for uno in varios["--trabajo"]]
    return pedido, de_las_auditorias(trabajos, dadas.get("despacho", ""), varios["--cliente"])


def revisar(args: list[str]) -> None:
    try:
        responder(revisado(*_pedido(args)))
    except Falla as falla:
        responder({"ok": False, "error": str(falla)})


def enviar(args: list[str]) -> None:
    from soporte.revisor.enviar import enviar as mandar

    pedido, nombres = _pedido(args)
    # Su imagen ya se leyó al revisarlo. El texto sí se revisa otra vez: pudo esperar días a que hubiera internet.
    sale = revisado(pedido, nombres, con_imagen=False)
    if not sale["ok"]:
        return responder(sale)
    captura = pedido["captura"] if sale["captura"] else None
    campos = ("tipo", "texto", "contexto", "diagnostico")
    try:
        responder(mandar({campo: sale[campo] for campo in campos if campo in sale}, captura))
    except Falla as falla:
        responder({"ok": False, "error": str(falla)})


def diagnostico(args: list[str]) -> None:
    pedido, nombres = _pedido(args)
    limpio, quitados = limpiar(pedido, nombres)
    tecnico = solo_lo_tecnico(limpio)
    quitados += len(limpio.get("corrida") or []) - len(tecnico.get("corrida") or [])
    responder({"ok": True, "diagnostico": tecnico, "quitados": quitados})


if __name__ == "__main__":
    correr({"revisar": revisar, "enviar": enviar, "diagnostico": diagnostico})
