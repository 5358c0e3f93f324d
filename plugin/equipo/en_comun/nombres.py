"""Cómo se llama cada lugar de lo que es de toda la auditoría: `papel/500/bancos`."""

from collections.abc import Mapping
from typing import Any

from expediente.comprobados import Decide
from expediente.nombres import plano

SE_QUEDA: Decide = "se_queda"
"""De un papel que hicieron dos compus, con cuál se quedó el equipo. También es la clase de su sello."""
DECIDIDA = "materialidad/decidida"


def clase(lugar: str) -> str:
    return lugar.partition("/")[0]


def del_rubro(rubro: dict[str, Any]) -> str:
    return f"rubro/{plano(rubro.get('clave', ''))}"


def del_papel(papel: Mapping[str, Any]) -> str:
    return f"papel/{plano(papel.get('rubro', ''))}/{plano(papel.get('nombre', ''))}"
