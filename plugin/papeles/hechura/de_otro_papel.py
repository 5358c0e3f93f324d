"""Los papeles de un área entregan en la misma carpeta: con el nombre de lo de otro, uno tomaría su lugar."""

import os
from collections.abc import Iterable, Mapping, Sequence
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.vedado import parejo
from papeles.hechura import entregas
from papeles.hechura.entregas import MARCA, nombre_de_archivo


def _se_llaman(papel: str) -> set[str]:
    """Su papel y su nota, sin la clase de archivo."""
    return {parejo(f"{nombre_de_archivo(papel)}{MARCA}"), parejo(f"REVISION_{nombre_de_archivo(papel)}")}


def exigir_su_archivo(papel: Mapping[str, Any], todos: Sequence[Mapping[str, Any]]) -> None:
    """Dos de un área con el mismo archivo: el segundo en entregarse tomaría el lugar del primero."""
    suyos = _se_llaman(str(papel["nombre"]))
    for otro in todos:
        if (
            otro is not papel
            and str(otro.get("rubro")) == str(papel["rubro"])
            and _se_llaman(str(otro.get("nombre", ""))) == suyos
        ):
            raise Falla(
                f"“{papel['nombre']}” quedaría en el mismo archivo que “{otro['nombre']}”. Si es el mismo papel, llámalo igual; si es"
                " otro, ponle al principio una palabra que lo distinga."
            )


def _de_quienes(trabajo: Path, destino: Path, rubro: str, demas: Iterable[Mapping[str, Any]]) -> dict[str, str]:
    """De cada nombre que ya ocupa otro papel en esa carpeta, de cuál es: lo que entregó, y lo que tiene en su mesa."""
    casa, suyos = Path(os.path.realpath(trabajo / destino)), dict[str, str]()
    for otro in demas:
        nombre, corrida = str(otro.get("nombre", "")), otro.get("corrida")
        # De uno de antes puede ya no saberse qué entregó.
        with suppress(Falla, OSError):
            for ruta in (una for una in entregas.entregados(trabajo, corrida) if una.parent == casa):
                suyos[parejo(ruta.stem if entregas.hay_papel([ruta.name]) else ruta.name)] = nombre
        if str(otro.get("rubro")) == rubro:
            # En el legajo, su papel no lleva la marca.
            suyos |= dict.fromkeys((*_se_llaman(nombre), parejo(nombre_de_archivo(nombre))), nombre)
            with suppress(Falla, OSError):
                suyos |= {parejo(uno): nombre for uno in entregas.terminados(trabajo, corrida)} if corrida else {}
    return suyos


def de_otros(
    trabajo: Path, destino: Path, nombres: Iterable[str], suyo: Mapping[str, Any], demas: Iterable[Mapping[str, Any]]
) -> dict[str, str]:
    """Los que ya son de otro papel en la carpeta a la que van, y de cuál. `suyo`, la corrida de quien los deja."""
    propios, ocupados = _se_llaman(str(suyo["papel"])), _de_quienes(trabajo, destino, str(suyo["rubro"]), demas)
    halladas = ((uno, ocupados.get(parejo(Path(uno).stem)) or ocupados.get(parejo(uno))) for uno in nombres)
    return {uno: de for uno, de in halladas if de and parejo(Path(uno).stem) not in propios}
