"""Dónde se guarda el respaldo: la carpeta que eligió la persona o el OneDrive de su despacho."""

import os
import re
from functools import cache
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla
from expediente.vedado import adentro, parejo
from soporte.respaldos import memoria
from soporte.respaldos.paciencia import NoContesta, con_paciencia

CARPETA = "Varemo (respaldos)"
DE_TRABAJO = ("Library/CloudStorage/OneDrive-*", "OneDrive - *")
"""Las que OneDrive le pone a la cuenta de una organización. La personal no es del despacho."""
NO_SON = re.compile(r"onedrive( - |-)(personal|sharedlibraries.*)", re.IGNORECASE)
"""En la segunda sólo caben bibliotecas."""


LO_MAS = 30.0
"""Un disco de red dormido tarda en despertar."""


@cache
def callado(carpeta: str) -> bool:
    """No contesta. Es el mismo lugar para todas las auditorías: se le espera una sola vez."""
    try:
        con_paciencia(lambda va: os.path.isdir(carpeta), LO_MAS)
    except NoContesta:
        return True
    return False


class NoHay(Exception):
    """No se puede respaldar ahí: su razón y lo que se le dice a la persona."""

    def __init__(self, razon: str, texto: str) -> None:
        super().__init__(razon)
        self.razon, self.texto = razon, texto


class Lugar(NamedTuple):
    casa: Path
    """La de `Varemo (respaldos)`."""
    donde: str
    """Como la nombra el sistema."""
    elegido: bool


def onedrive(dicho: str = "") -> str:
    if dicho:
        return dicho
    halladas = (una for patron in DE_TRABAJO for una in sorted(Path.home().glob(patron)))
    return next((str(una) for una in halladas if not NO_SON.fullmatch(una.name) and una.is_dir()), "")


def _del_equipo(trabajo: str) -> str:
    """El OneDrive en que está la carpeta de su equipo."""
    from expediente import alta

    try:
        ejercicios = alta.leer(Path(trabajo))["ejercicios"]
    except (Falla, OSError):
        return ""
    for _, uno in sorted(ejercicios.items(), reverse=True):
        partes = Path(str(uno["carpetas"].get("equipo") or "")).parts
        for van, parte in enumerate(partes):
            if re.match(r"onedrive( - |-|$)", parte, re.IGNORECASE):
                # De una biblioteca compartida, la biblioteca: arriba de ella no se puede escribir.
                hasta = van + (2 if "sharedlibraries" in parte.lower() else 1)
                return str(Path(*partes[:hasta])) if hasta < len(partes) else ""
    return ""


def del_despacho(dicho: str, trabajos: list[str]) -> list[str]:
    """Las carpetas que también ven las demás compus del despacho."""
    if suya := memoria.elegido() or onedrive(dicho):
        return [suya]
    return list(dict.fromkeys(filter(None, map(_del_equipo, trabajos))))


def _en_una_auditoria(carpeta: str) -> bool:
    lugar = Path(os.path.realpath(carpeta))
    return any(
        Path(str(arriba).removesuffix(" (espejos)"), "_control", "alta.json").is_file()
        for arriba in (lugar, *lugar.parents)
    )


def _en_lo_ajeno(carpeta: str, trabajos: list[str]) -> bool:
    """En la del cliente la vería el cliente, y en la del equipo se copiaría con lo demás."""
    from expediente import alta

    lugar = parejo(os.path.realpath(carpeta))
    for trabajo in trabajos:
        try:
            ajenas = alta.vedadas(Path(trabajo))
        except (Falla, OSError):
            continue
        if any(adentro(lugar, parejo(os.path.realpath(una))) for una in ajenas):
            return True
    return False


def prohibido(carpeta: str, trabajos: list[str]) -> bool:
    return _en_una_auditoria(carpeta) or _en_lo_ajeno(carpeta, trabajos)


def elegir(carpeta: str, conocidas: list[str]) -> None:
    """Falla con una frase si ahí no se puede."""
    suya = Path(carpeta)
    # Quien busca dónde guardar pica la de los respaldos que ya tenía, o una de adentro.
    for una in (suya, *suya.parents):
        if una.name == CARPETA:
            suya = una.parent
    if not suya.is_dir():
        raise Falla("Esa carpeta no está: elige otra.")
    if prohibido(str(suya), conocidas):
        raise Falla("Esa carpeta está dentro de una auditoría: elige otra, en otro disco o en tu OneDrive.")
    if not os.access(suya, os.W_OK | os.X_OK):
        raise Falla("En esa carpeta no se puede guardar: elige otra.")
    memoria.elegir(str(suya))


def para(trabajo: str, dicho: str) -> Lugar:
    """El de esa auditoría. Falla con `NoHay`."""
    if elegida := memoria.elegido():
        if callado(elegida) or not os.path.isdir(elegida):
            raise NoHay(
                "sin_destino", "La carpeta que elegiste para el respaldo no está: conecta su disco o elige otro lugar."
            )
        if prohibido(elegida, [trabajo]):
            raise NoHay(
                "destino_prohibido",
                "La carpeta que elegiste para el respaldo está dentro de una auditoría: elige otro lugar.",
            )
        return Lugar(Path(elegida, CARPETA), Path(elegida).name, True)
    suyas = del_despacho(dicho, [trabajo])
    if not suyas:
        raise NoHay(
            "sin_onedrive",
            "Esta compu no tiene OneDrive: elige dónde guardar el respaldo (otro disco o una carpeta de tu despacho).",
        )
    return Lugar(Path(suyas[0], CARPETA), Path(suyas[0]).name, False)


def contestar(dicho: str, trabajos: list[str]) -> dict[str, Any]:
    return {
        "destino": memoria.elegido(),
        "onedrive": onedrive(dicho),
        "del_despacho": [{"carpeta": una} for una in del_despacho(dicho, trabajos)],
        "sin_donde": [trabajo for trabajo in trabajos if not del_despacho(dicho, [trabajo])],
    }
