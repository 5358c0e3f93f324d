"""Revisa lo que sale de esta compu hacia quien hace Varemo, para que no lleve datos de clientes, y lo manda.

comentarios.py revisar --desde - --json [--trabajo …]… [--despacho …]     un comentario, como saldría, o lo que hay que quitarle
comentarios.py enviar --desde - --json [--trabajo …]…         uno ya revisado; contesta su folio
comentarios.py diagnostico --desde - --json [--trabajo …]…    el mismo, sin los renglones que nombran a alguien
comentarios.py en_claro --desde - --json [--trabajo …]…       lo que alguien escribió para el registro de su despacho
"""

from pathlib import Path
from typing import Any, NamedTuple

from comun import Falla, correr, exigir, leer_desde, opciones, responder

from soporte.revisor.comentario import limpiar, solo_lo_tecnico
from soporte.revisor.comentario import revisar as revisado
from soporte.revisor.en_claro import por_quitar
from soporte.revisor.nombres import Nombre, de_las_auditorias, gente_de_las_auditorias


class _Pedido(NamedTuple):
    dicho: dict[str, Any]
    trabajos: list[Path]
    clientes: list[str]
    despacho: str

    def nombres(self) -> list[Nombre]:
        return de_las_auditorias(self.trabajos, self.despacho, self.clientes)


def _leer(args: list[str]) -> _Pedido:
    """
    Con lo que no se puede nombrar: las auditorías de `--trabajo`, los clientes de `--cliente`, de los que aquí sólo se sabe
    cómo se llaman, y el despacho. Los dos primeros pueden venir varias veces.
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
    return _Pedido(pedido, trabajos, varios["--cliente"], dadas.get("despacho", ""))


def _pedido(args: list[str]) -> tuple[dict[str, Any], list[Nombre]]:
    pedido = _leer(args)
    return pedido.dicho, pedido.nombres()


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


def en_claro(args: list[str]) -> None:
    """`escrito` es cada campo con lo que dice; `gente`, la de hoy del despacho."""
    pedido = _leer(args)
    escrito = [(str(campo), str(texto)) for campo, texto in pedido.dicho["escrito"]]
    try:
        gente = [*pedido.dicho["gente"], *gente_de_las_auditorias(pedido.trabajos)]
        quitar = por_quitar(escrito, pedido.nombres(), pedido.despacho, gente)
        responder({"ok": not quitar, "quitar": [uno._asdict() for uno in quitar]})
    except Falla as falla:
        responder({"ok": False, "error": str(falla)})


if __name__ == "__main__":
    correr({"revisar": revisar, "enviar": enviar, "diagnostico": diagnostico, "en_claro": en_claro})
