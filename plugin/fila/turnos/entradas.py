"""Los papeles de la fila, uno por archivo, y los candados de los que corren."""

import fcntl
import json
import os
import re
import time
from collections.abc import Iterator
from contextlib import contextmanager, suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import escribir_json, leer_json, quitar
from expediente.candado import candado_en
from expediente.nombres import plano

Entrada = dict[str, Any]

# Sin «.json»: no es un papel en la fila.
POR_NOMBRAR = ".por_nombrar"
DE_LA_COMPU = {"compu.json", "limites.json"}
SIEMPRE = ("id", "estado", "trabajo", "ejercicio", "rubro", "papel", "en_fila_desde")
OCUPADA = "La fila está acomodando otros papeles: vuelve a intentarlo en un momento."
SIGUE_PIDIENDO = 60.0
"""La hoja que cambia el nombre lo intenta otra vez cada 8 segundos."""
ES_LLAVE = re.compile(r"[A-Za-z0-9_.~-]{1,200}")


def carpeta() -> Path:
    return Path(os.environ.get("VAREMO_FILA") or Path.home() / ".varemo" / "fila")


@contextmanager
def acomodar(limite: float = 15.0) -> Iterator[None]:
    """Mientras, nadie más arranca papeles ni cambia los que esperan."""
    carpeta().mkdir(parents=True, exist_ok=True, mode=0o700)
    with candado_en(carpeta() / ".candado", limite, OCUPADA):
        yield


def por_nombrar() -> str | None:
    """La auditoría a la que alguien le está cambiando el nombre: mientras, ningún papel suyo arranca con el de antes."""
    try:
        dicho = leer_json(carpeta() / POR_NOMBRAR) or {}
        return str(dicho["trabajo"]) if 0 < dicho["hasta"] - time.time() <= SIGUE_PIDIENDO else None
    except (Falla, LookupError, TypeError):
        return None


def detener_por_nombre(casa: str, si: bool) -> None:
    """Con la fila tomada. Si nadie lo vuelve a pedir, sus papeles siguen."""
    if si:
        escribir_json(carpeta() / POR_NOMBRAR, {"trabajo": casa, "hasta": time.time() + SIGUE_PIDIENDO})
    elif por_nombrar() == casa:
        quitar(carpeta() / POR_NOMBRAR)


def llave_de(trabajo: Path, ejercicio: str, rubro: str, nombre: str) -> str:
    """La misma para el mismo papel: por eso no puede estar dos veces en la fila."""
    from hashlib import sha256

    letras = re.sub(r"[^a-z0-9]+", "-", plano(nombre)).strip("-")[:60]
    quien = json.dumps([os.path.realpath(trabajo), ejercicio, plano(rubro), plano(nombre)])
    return f"{letras}~{sha256(quien.encode()).hexdigest()[:16]}"


def ruta(llave: str) -> Path:
    if not ES_LLAVE.fullmatch(llave):
        raise Falla("Ese papel ya no está en la fila.")
    return carpeta() / f"{llave}.json"


def _abrir(archivo: str, llave: str) -> Entrada | None:
    try:
        # A secas: con cientos de papeles, lo que `open` prepara de más es la mitad del pase.
        numero = os.open(archivo, os.O_RDONLY)
        try:
            dato = json.loads(os.read(numero, os.fstat(numero).st_size))
        finally:
            os.close(numero)
        completa = all(isinstance(dato[campo], str) for campo in SIEMPRE)
    except (OSError, ValueError, LookupError, TypeError):
        return None
    dato["llave"] = llave
    return dato if completa else None


def leer(llave: str) -> Entrada | None:
    return _abrir(str(ruta(llave)), llave)


def guardar(entrada: Entrada) -> None:
    escribir_json(ruta(entrada["llave"]), entrada)


def todas() -> list[Entrada]:
    """En el orden que espera una persona: lo que pidió a mano y, después, lo que lleva más tiempo."""
    casa = str(carpeta())
    try:
        nombres = os.listdir(casa)
    except FileNotFoundError:
        return []
    entradas = [
        entrada
        for nombre in nombres
        if nombre.endswith(".json")
        and nombre not in DE_LA_COMPU
        and ES_LLAVE.fullmatch(nombre)
        and (entrada := _abrir(f"{casa}/{nombre}", nombre[:-5]))
    ]
    return sorted(entradas, key=lambda e: (not e.get("a_mano"), e.get("desde", ""), e["llave"]))


# Quien corre un papel tiene dos candados: el suyo y el que además hereda su asistente. Si sólo queda
# tomado el segundo, mataron a quien lo cuidaba y el asistente anda suelto.
SUYO = ""
DEL_ASISTENTE = ".asistente"


def _nombre(entrada: Entrada) -> str:
    """Con la llave: en otra auditoría puede haber una corrida del mismo segundo."""
    return f"{entrada['llave']}.{entrada['id']}"


def _tomar(nombre: str) -> int | None:
    donde = carpeta() / "vivos" / nombre
    donde.parent.mkdir(parents=True, exist_ok=True, mode=0o700)
    numero = os.open(donde, os.O_RDWR | os.O_CREAT, 0o600)
    try:
        fcntl.flock(numero, fcntl.LOCK_EX | fcntl.LOCK_NB)
    except BlockingIOError:
        os.close(numero)
        return None
    return numero


def _libre(nombre: str) -> bool:
    candado = _tomar(nombre)
    if candado is not None:
        os.close(candado)
    return candado is not None


def tomar(entrada: Entrada, cual: str = SUYO) -> int | None:
    """El candado de su corrida, o None si alguien vivo lo tiene."""
    return _tomar(f"{_nombre(entrada)}{cual}")


def vive(entrada: Entrada) -> bool:
    return not _libre(_nombre(entrada))


def olvidar_candados(entrada: Entrada) -> None:
    """Su corrida ya acabó: nadie más va a preguntar por ella."""
    for cual in (SUYO, DEL_ASISTENTE):
        with suppress(OSError):
            os.unlink(carpeta() / "vivos" / f"{_nombre(entrada)}{cual}")


def barrer_candados(vigentes: list[Entrada]) -> None:
    """Los que dejó quien murió justo al acabar."""
    suyos = {f"{_nombre(entrada)}{cual}" for entrada in vigentes for cual in (SUYO, DEL_ASISTENTE)}
    with suppress(OSError):
        for nombre in os.listdir(carpeta() / "vivos"):
            if nombre not in suyos and _libre(nombre):
                os.unlink(carpeta() / "vivos" / nombre)
