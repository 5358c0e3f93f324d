"""Los números con que se nombra lo de una auditoría (P12, Q3, M1…): ninguno se da dos veces."""

import os
import re
import time
from collections.abc import Iterable, Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.ajeno import DE_VAREMO
from expediente.archivos import leer_json
from expediente.registro import Registro

NUMEROS = Registro("numeros.json", {}, lambda dato: all(isinstance(uno, int) for uno in dato.values()), ajeno=DE_VAREMO)

# Dónde está lo que lleva cada letra, si es de un solo ejercicio.
_DE_UN_ANO = {
    "P": "pendientes.json",
    "S": "solicitudes.json",
    "U": "supuestos.json",
    "O": "observaciones.json",
    "L": "litigios.json",
    "G": "grupo.json",
}


def numero_de(letra: str, nombre: object) -> int:
    """El 12 de "P12"; 0 si no es un nombre de esos."""
    texto = str(nombre)
    resto = texto[len(letra) :]
    return int(resto) if texto.startswith(letra) and resto.isascii() and resto.isdigit() else 0


def nuevos(trabajo: Path, letra: str, ya: Iterable[object], cuantos: int = 1) -> list[str]:
    """
    Los siguientes nombres de esa letra. `ya` son los que tiene su registro: cuentan aunque falte la
    lista de números. Un número que no se llegó a usar no regresa.
    """
    with NUMEROS.cambiar(trabajo) as dados:
        ultimo = max([dados.get(letra, 0), *(numero_de(letra, nombre) for nombre in ya)])
        dados[letra] = ultimo + cuantos
    return [f"{letra}{ultimo + n}" for n in range(1, cuantos + 1)]


def ya_se_dieron(trabajo: Path, nombres: Iterable[str]) -> None:
    """Aunque ningún registro los tenga ya."""
    if suyos := set(nombres):
        with NUMEROS.cambiar(trabajo) as dados:
            for nombre in suyos:
                dados[nombre[0]] = max(dados.get(nombre[0], 0), numero_de(nombre[0], nombre))


def dejar_lugar(trabajo: Path) -> None:
    """Regresó de un respaldo: los que se dieron después siguen en correos, en papeles y en otras compus. De P12 sigue P101."""
    if NUMEROS.ruta(trabajo).is_file():
        with NUMEROS.cambiar(trabajo) as dados:
            dados.update({letra: (ultimo + 149) // 100 * 100 for letra, ultimo in dados.items()})


def _con_su_ano(dato: Any, ejercicio: str | None = None) -> Iterator[tuple[Any, Any]]:
    """Cada cosa con número de un registro, y el ejercicio que dice o en el que está."""
    if isinstance(dato, list):
        yield from ((una.get("id"), ejercicio or una.get("ejercicio")) for una in dato if isinstance(una, dict))
    elif isinstance(dato, dict):
        for clave, suyo in dato.items():
            yield from _con_su_ano(suyo, clave if clave.isdigit() else ejercicio)


def ano_de(trabajo: Path, nombre: str | None) -> str | None:
    """El ejercicio de lo que se llama así, se vea el que se vea: su número no se repite en otro."""
    dicho = (nombre or "").strip().upper()
    registro = _DE_UN_ANO.get(dicho[:1]) if numero_de(dicho[:1], dicho) else None
    # De uno dañado no se sabe: quien lo ocupe sigue del de antes.
    with suppress(Falla):
        dato = registro and leer_json(trabajo / "_control" / registro)
        return next((str(suyo) for id, suyo in _con_su_ano(dato) if id == dicho and suyo), None)
    return None


def en_otra(numero: str, compu: str) -> str:
    """Cómo se llama aquí el pendiente de otra compu de la auditoría: en ésta hay otro con su mismo número. «P4-0a1b2c3d4e5f»."""
    return f"{numero}-{compu}"


def de_cual(nombre: str) -> tuple[str, str]:
    """Su número y de qué compu es; vacía, si de ésta."""
    numero, _, compu = nombre.partition("-")
    return numero, compu


# Los mismos que reconoce la página.
_CORRIDA = re.compile(r"(?!\.+$)[\w.-]{1,160}", re.ASCII)


def es_corrida(dicha: object) -> bool:
    return isinstance(dicha, str) and bool(_CORRIDA.fullmatch(dicha))


def carpeta_de_corrida(trabajo: str | Path, corrida: str) -> Path:
    """La suya. El nombre viene de un registro: uno que no lo sea llevaría a otro lado."""
    if not es_corrida(corrida):
        raise Falla("Así no se llama ninguna vez que se hizo un papel.", por="corrida")
    return Path(trabajo, "_control", "corridas", corrida)


def nueva_corrida(trabajo: Path) -> str:
    """
    `20261009-180000`, con su carpeta ya hecha en `_control/corridas`: es de quien la creó. La hora es
    UTC, para que ordenarlas como texto sea ordenarlas en el tiempo.
    """
    corridas = Path(trabajo, "_control", "corridas")
    corridas.mkdir(parents=True, exist_ok=True)
    base = time.strftime("%Y%m%d-%H%M%S", time.gmtime())
    for n in range(1, 1000):
        nombre = base if n == 1 else f"{base}-{n:03d}"
        try:
            os.mkdir(corridas / nombre)
        except FileExistsError:
            continue
        return nombre
    raise Falla("No se pudo empezar otro papel en este momento: vuelve a intentarlo.")
