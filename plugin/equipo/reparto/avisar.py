"""Lo que esta compu le avisa a la nube del despacho: cómo está, qué papeles apartó y cuántos puede hacer."""

import time
from collections.abc import Iterable, Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.nube import cifrado
from cimientos.nube.acceso import Acceso
from cimientos.nube.cual import cual
from cimientos.nube.lo_ultimo import Dichas, lo_ultimo
from cimientos.nube.pedir import pedir
from equipo.entre_compus.notas import nombre_de_la_compu
from equipo.llaves import es_de_otra
from equipo.reparto.nombres import cerrar
from expediente import Falla, alta, avance
from fila.turnos import cupo, entradas

APARTA = ("en_fila", "elaborando")


def _apartados(acceso: Acceso, trabajo: Path) -> list[dict[str, Any]]:
    suya = cual(acceso, trabajo)
    if suya is None:
        return []
    empresa = alta.leer(trabajo).get("empresa") or trabajo.name
    if len(alta.abiertos(trabajo)) > 1:
        # Los papeles de cada año se llaman igual.
        empresa = f"{empresa}, {suya.ejercicio}"

    def como(papel: Mapping[str, Any]) -> str | None:
        if papel.get("estado") in APARTA:
            return str(papel["estado"])
        # Al que ya se hizo le puede faltar corregirse: sigue siendo de esta compu.
        return "terminado" if papel.get("corrida") and not avance.sin_empezar(papel) else None

    return [
        {
            **suya._asdict(),
            "papel": cerrar(acceso, rubro=str(papel["rubro"]), papel=str(papel["nombre"]), empresa=empresa),
            "estado": estado,
            "desde": papel.get("desde"),
        }
        for papel in avance.leer(trabajo, suya.ejercicio)["papeles"]
        if not es_de_otra(papel) and (estado := como(papel))
    ]


def _los_de(acceso: Acceso, trabajo: Path) -> Dichas | None:
    """De todos sus años; None si su carpeta no está a la mano."""
    try:
        return [uno for _ in alta.en_cada_ano(trabajo) for uno in _apartados(acceso, trabajo)]
    except (Falla, OSError, LookupError):
        return None


def lo_gastado_aqui() -> dict[str, Any]:
    """De cada límite de Claude de quien usa esta compu; None el que no se sabe."""
    gastado = {uno.cual: uno.pct for uno in cupo.lo_gastado(time.time())}
    return {cual: gastado.get(cual) for cual in ("semana", "cinco")}


def informar(
    acceso: Acceso, trabajos: Iterable[Path], ausentes: Iterable[Path], compu: dict[str, Any] | None
) -> dict[str, Any]:
    """Sin `compu` sólo dice cómo se llama quien la usa: sus otras compus no regresan el nombre que ahí tenía."""
    aviso: dict[str, Any] = {}
    if compu is None:
        aviso["persona"] = acceso.persona
    else:
        aviso["estado"] = {
            **compu,
            "nombre": cifrado.cifrar_nombre(acceso.llave, nombre_de_la_compu()),
            **lo_gastado_aqui(),
            "en_fila": sum(una["estado"] != "corriendo" for una in entradas.todas()),
        }
        leidas = {str(trabajo): _los_de(acceso, trabajo) for trabajo in trabajos} | dict.fromkeys(map(str, ausentes))
        # Lo que apartó en la que hoy no se puede leer sigue siendo suyo; si no se sabe qué era, la nube se queda con lo que tenía.
        with suppress(Falla, OSError):
            aviso["apartados"] = [
                uno for suyos in lo_ultimo(acceso.llave, "apartados", leidas).values() for uno in suyos
            ]
    return pedir(acceso, "/v1/compu/informar", aviso)
