"""
Lo que alguien escribe para el registro de su despacho, que su nube guarda como viene. Habla de la gente del despacho, y nunca
de un cliente.
"""

from collections.abc import Iterable

from expediente.nombres import sin_sociedad
from soporte.revisor.hallar import Hallazgo, hallar
from soporte.revisor.nombres import CLIENTE, DESPACHO, DOMICILIO, PERSONA, RFC, Nombre, de_persona

DE_FUERA = {"a_quien", "curso", "de", "fuente", "fuente_horas", "fuente_presupuesto", "fuente_costo", "fuente_claude"}
"""Ahí se nombra a alguien que no es cliente (a quién se consultó, quién dio un curso) o se dice de dónde salió lo que cobra el
despacho."""
DEL_CLIENTE = {CLIENTE, DOMICILIO, RFC}


def por_quitar(
    escrito: Iterable[tuple[str, str]], nombres: list[Nombre], despacho: str, gente: Iterable[str]
) -> list[Hallazgo]:
    """De cada campo con lo que dice, lo que podría ser de un cliente."""
    suyos = set[tuple[str, ...]]()
    salvo = [Nombre(tuple(sin_sociedad(despacho).split()), DESPACHO)] if despacho else []
    for una in {*gente}:
        como_le_dicen = [*de_persona(una)]
        suyos.update(uno.palabras for uno in como_le_dicen)
        # Por sus puros apellidos también se puede llamar un cliente.
        salvo += [uno for uno in como_le_dicen if uno.palabras[0] == como_le_dicen[0].palabras[0]]
    ajenos = [
        uno for uno in nombres if uno.porque != DESPACHO and not (uno.porque == PERSONA and uno.palabras in suyos)
    ]
    hallados = [
        uno
        for campo, texto in escrito
        for uno in hallar(texto, ajenos, de_persona=True, salvo=salvo)
        if campo not in DE_FUERA or uno.porque in DEL_CLIENTE
    ]
    return list(dict.fromkeys(hallados))
