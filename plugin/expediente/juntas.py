"""Qué carpetas pueden ir juntas: lo que se deja en una lo ve todo el que la comparte.

Sólo se comparan los nombres: el disco de otra auditoría puede no contestar.
"""

from collections.abc import Iterator
from typing import Any

from expediente.nombres import con_siglas, misma_empresa
from expediente.vedado import adentro, al_dia, lugares, parejo

# Según la que se está escogiendo.
LO_VE_EL_CLIENTE = {
    "equipo": "El cliente vería ahí los papeles antes de que alguien los apruebe: elige una carpeta que sea sólo de tu equipo.",
    "cliente": "Ahí quedan los papeles de tu equipo, y el cliente los vería antes de que alguien los apruebe: elige una carpeta "
    "que sea sólo del cliente.",
}


def _en(una: str, otra: str) -> bool:
    """Es la misma o está adentro."""
    return any(adentro(lugar, casa) for lugar in lugares(una) for casa in lugares(otra))


def lo_ve_el_cliente(cliente: str | None, equipo: str | None) -> bool:
    """En la del equipo quedan los papeles por aprobar."""
    return _en(equipo, cliente) if cliente and equipo else False


def _de_otras(trabajo: str | None, nombres: list[str]) -> Iterator[dict[str, Any]]:
    """Las auditorías de esta compu que son de otra empresa."""
    try:
        todas = al_dia()["auditorias"]
    except FileNotFoundError:
        return  # Esta compu todavía no tiene ninguna.
    suyos = [con_siglas(nombre) for nombre in nombres]
    for otra in todas:
        # Una que ya se quitó de la lista no dice de quién era.
        de = otra.get("nombres") or []
        if not de or (trabajo and parejo(otra["trabajo"]) == parejo(trabajo)):
            continue
        if not any(con_siglas(nombre) in suyos for nombre in de):
            yield otra


def es_otro_cliente(empresa: str, trabajo: str, nombres: list[str]) -> bool:
    """Si así se llama otra que se audita en esta compu."""
    return any(misma_empresa(nombre, empresa) for otra in _de_otras(trabajo, nombres) for nombre in otra["nombres"])


def es_el_equipo_de_otra(equipo: str, trabajo: str, nombres: list[str]) -> bool:
    """Las de un grupo pueden tener la misma carpeta del equipo."""
    return any(
        lugares(equipo) & lugares(suya) for otra in _de_otras(trabajo, nombres) for suya in otra.get("equipo") or []
    )


def de_otro_cliente(carpeta: str, trabajo: str | None, nombres: list[str]) -> str | None:
    """
    Si en esa carpeta está la del cliente o la del equipo de otra auditoría, o al revés, una frase que lo
    dice. `nombres` son los de esta empresa: sus demás años comparten las suyas.
    """
    for otra in _de_otras(trabajo, nombres):
        for rol in ("cliente", "equipo"):
            cual = f"la carpeta del {rol} de “{otra['nombres'][0]}”, otra auditoría de esta compu."
            for suya in otra.get(rol) or []:
                if _en(carpeta, suya):
                    return f"{'Es' if _en(suya, carpeta) else 'Está dentro de'} {cual}"
                if _en(suya, carpeta):
                    return f"Adentro está también {cual}"
    return None
