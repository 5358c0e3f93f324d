"""El respaldo de las auditorías de esta compu, y cómo se regresan en otra del despacho.

respaldo.py estado --trabajo T …                    cómo va el de cada una
respaldo.py respaldar [--forzar] --trabajo T …      el de las que ya les toca; con --forzar, el de todas
respaldo.py entregado --trabajo T [--fallo PORQUÉ]  lo que se armó en `--armar-en` ya está en su lugar, o no se pudo
respaldo.py simulacro --trabajo T …                 los regresa a una carpeta aparte, los compara y la borra
respaldo.py destino [--onedrive O] [--trabajo T …]  dónde va, y las carpetas que también ven las demás compus; en
                                                    `sin_donde`, las auditorías que no tienen dónde guardarlo
respaldo.py destino --elegir CARPETA                desde ahora va ahí

Quien da soporte, en la compu nueva:

respaldo.py guardados --de CARPETA                  las auditorías que se pueden regresar de ahí
respaldo.py regresar --de CARPETA --a NUEVA [--cual 20261224-031000]
"""

import sys
from pathlib import Path
from typing import Any

from comun import con_auditorias, correr, exigir, opciones, responder

from expediente import Falla


def _dadas(args: list[str], *con_valor: str, banderas: tuple[str, ...] = ()) -> tuple[dict[str, str], list[str]]:
    trabajos, resto = con_auditorias(args)
    return opciones(resto, ["onedrive", *con_valor], banderas), trabajos


def estado(args: list[str]) -> None:
    from soporte.respaldos import corrida, paciencia

    dadas, trabajos = _dadas(args)
    responder(corrida.estados(trabajos, dadas.get("onedrive", "")))
    paciencia.salir()


def respaldar(args: list[str]) -> None:
    from soporte.respaldos import corrida, paciencia

    dadas, trabajos = _dadas(args, "version", "armar-en", banderas=("forzar",))
    pedido = corrida.Pedido(
        dadas.get("version", ""), "forzar" in dadas, dadas.get("onedrive", ""), dadas.get("armar-en", "")
    )
    corrida.sin_estorbar()
    responder([corrida.respaldar(trabajo, pedido) for trabajo in trabajos])
    paciencia.salir()


def entregado(args: list[str]) -> None:
    from soporte.respaldos import corrida, paciencia

    dadas, trabajos = _dadas(args, "fallo")
    if len(trabajos) != 1:
        raise Falla("Di de cuál auditoría es lo que se entregó.")
    responder(corrida.entregado(trabajos[0], dadas.get("fallo", "")))
    paciencia.salir()


def simulacro(args: list[str]) -> None:
    from soporte.respaldos import corrida, paciencia, simulacro

    corrida.sin_estorbar()
    responder([simulacro.probar(trabajo) for trabajo in _dadas(args)[1]])
    paciencia.salir()


def destino(args: list[str]) -> None:
    from expediente.vedado import al_dia
    from soporte.respaldos import lugar

    dadas, trabajos = _dadas(args, "elegir")
    if "elegir" in dadas:
        try:
            conocidas = [str(una["trabajo"]) for una in al_dia()["auditorias"]]
        except FileNotFoundError:
            conocidas = []  # Esta compu todavía no tiene ninguna.
        lugar.elegir(exigir(dadas, "elegir")[0], conocidas)
    responder(lugar.contestar(dadas.get("onedrive", "").strip(), trabajos))


def _con_su_llave() -> Any:
    from soporte.respaldos import hacer, lugar

    try:
        return hacer.cerradura()
    except lugar.NoHay as no:
        raise Falla(no.texto) from no


def guardados(args: list[str]) -> None:
    from soporte.respaldos import regresar

    (de,) = exigir(opciones(args, ["de"]), "de")
    responder(regresar.guardadas(_con_su_llave(), Path(de)))


def regresar(args: list[str]) -> None:
    from soporte.respaldos import regresar

    dadas = opciones(args, ["de", "a", "cual"])
    de, a = exigir(dadas, "de", "a")
    hecho = regresar.a_una_carpeta(_con_su_llave(), Path(de), dadas.get("cual", ""), Path(a).absolute())
    responder(hecho)
    sys.exit(0 if hecho["ok"] else 1)


if __name__ == "__main__":
    acciones = (estado, respaldar, entregado, simulacro, destino, guardados, regresar)
    correr({accion.__name__: accion for accion in acciones})
