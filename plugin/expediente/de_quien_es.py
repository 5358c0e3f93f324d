"""De quién es lo que escribe una sesión del asistente. Mientras no lo lea una persona es de él, y en ningún registro dice otra cosa.

Todo lo que una sesión puede escribir lo declara, y nada tiene un valor si no se dice: las acciones de `anotar`
(`asistente/acciones.py`), sus herramientas (`@SERVIDOR.herramienta(…, escribe=…)`), lo que escribe a mano (`vedado.ABIERTO`) y lo
que Varemo manda solo con sus palabras (`asistente/sale.py`).

    "visitas": {"recomendar": Accion(ASISTENTE, TARJETA, EQUIPO), "decidir": Accion("abrir_la_visita_final", TARJETA, EQUIPO, …)}
"""

from typing import NamedTuple

ASISTENTE = ""
"""Lo decide él: se anota con él como autor. Lo que no, dice cuál derecho de `derechos.json` hace falta, y deja una tarjeta."""

SIN_CONFIRMAR = "nadie lo ha confirmado: no quita nada de lo que pide la norma"
"""A quien hace un papel, de lo que sólo sabe por otro asistente."""

# Dónde lo lee una persona antes de que cuente.
TARJETA = "tarjeta"
PAPEL = "papel"
"""Al aprobarlo."""
PANEL = "panel"
"""Está a la vista, y ahí se quita o se corrige."""
CERRADAS = "cerradas"
"""Sólo salen palabras de una lista cerrada: no hay qué leer."""
NADIE = "nadie"
"""Le sirve a él para seguir, y no cuenta para nada más."""
LEE = (TARJETA, PAPEL, PANEL, CERRADAS, NADIE)

# Hasta dónde llega.
AUDITORIA = "auditoria"
EQUIPO = "equipo"
"""Todas las compus de la auditoría."""
OTRAS = "otras"
"""Las auditorías de los demás clientes."""
FUERA = "fuera"
ALCANZA = (AUDITORIA, EQUIPO, OTRAS, FUERA)


class DeQuien(NamedTuple):
    decide: str
    lee: str
    alcanza: str
