"""
Los ajustes que proponen los papeles, los mismos para todos: el índice del legajo los lee de cada libro y aquí se toman de ahí.

Los que el índice todavía no dice se leen al querer fechar el informe, y se recuerdan: lo que entonces lo detiene se ve en el
panel, donde el socio lo concluye.

    _control/ajustes_leidos.json    {"20270110-090000": {"dice": [[…]], "sello": …}}
"""

from typing import Any, NamedTuple

from cimientos.formato.ajustes import CLIENTE
from expediente import Falla
from expediente.registro import Registro
from firma.caso import Caso
from fuentes.ligas import indice

HECHOS = ("listo", "revisado")
ENTREGADOS = ("por_calificar", "calificando", "por_corregir")
LEIDOS = Registro("ajustes_leidos.json", {}, lambda dato: all(isinstance(uno, dict) for uno in dato.values()))


def pesos(importe: float) -> str:
    return f"{'-' if importe < 0 else ''}${abs(importe):,.2f}"


class Ajuste(NamedTuple):
    que: str
    importe: float | None
    utilidad: float
    cliente: str
    """Como en los papeles: `acepta`, `no_acepta` o `falta`."""
    papel: str = ""
    provisional: bool = False
    """Su papel todavía se está corrigiendo."""

    def __str__(self) -> str:
        cuanto = f", {pesos(self.importe)}" if self.importe is not None else ""
        return f"{self.que.rstrip('.')}{cuanto}{' (de un papel que se está corrigiendo)' if self.provisional else ''}"


def _numero(valor: object) -> float | None:
    return float(valor) if isinstance(valor, int | float) and not isinstance(valor, bool) else None


def _ajuste(dice: list[Any], papel: dict[str, Any]) -> Ajuste:
    que, _, _, importe, utilidad, cliente = dice
    como = next((clave for clave, texto in CLIENTE.items() if texto == cliente), "falta")
    provisional = papel.get("estado") not in HECHOS
    dicho = " ".join(str(que or "").split())
    return Ajuste(dicho, _numero(importe), _numero(utilidad) or 0.0, como, str(papel.get("nombre") or ""), provisional)


def _de_sus_libros(caso: Caso, papeles: list[dict[str, Any]]) -> dict[str, list[list[Any]]]:
    """De cada corrida; sin abrirlos, lo que se leyó la última vez que se quiso fechar."""
    if not papeles:
        return {}
    if not caso.abre:
        sabidos = LEIDOS.leer(caso.trabajo)
        return {corrida: una["dice"] for corrida, una in sabidos.items() if indice.es_de_la_aplicacion(corrida, una)}
    from fuentes.ligas import lo_dicho
    from papeles.hechura import entregas

    leidos = {}
    for papel in papeles:
        entrega = entregas.papel_de(caso.trabajo, papel.get("corrida"))
        dicho = lo_dicho.leer(entrega) if entrega else {"ajustes": []}
        if "ajustes" not in dicho:
            raise Falla(f"“{papel.get('nombre')}” no se pudo abrir; si lo tienes abierto en Excel o pide contraseña, ciérralo o quítasela")
        leidos[str(papel.get("corrida"))] = [uno["dice"] for uno in dicho["ajustes"]]
    with LEIDOS.cambiar(caso.trabajo) as dato:
        dato.update({corrida: indice.sellada(corrida, {"dice": dice}) for corrida, dice in leidos.items()})
    return leidos


def leer(caso: Caso) -> tuple[list[Ajuste], int]:
    """Y de cuántos papeles entregados todavía no se sabe."""
    leidos: dict[tuple[Any, Any], list[list[Any]]] = {}
    for una in indice.comprobadas(caso.trabajo, caso.ejercicio).values():
        if una.get("tipo") == "papel" and "ajustes" in (una.get("dice") or {}):
            leidos[una.get("de"), una.get("corrida")] = [uno["dice"] for uno in una["dice"].get("ajustes") or []]
        for suyo in una.get("ajustes") or [] if una.get("tipo") == "indice" else ():
            leidos[suyo["de"], suyo["corrida"]] = suyo["dice"]
    entregados = [p for p in caso.papeles_de_todas if p.get("estado") in (*HECHOS, *ENTREGADOS)]
    dichos = [(papel, leidos.get((indice.quien(papel), papel.get("corrida")))) for papel in entregados]
    de_su_libro = _de_sus_libros(caso, [papel for papel, suyos in dichos if suyos is None and not papel.get("va_en_otra")])
    dichos = [(papel, de_su_libro.get(str(papel.get("corrida"))) if suyos is None else suyos) for papel, suyos in dichos]
    ajustes = [_ajuste(dice, papel) for papel, suyos in dichos for dice in suyos or ()]
    return ajustes, sum(suyos is None for _, suyos in dichos)
