"""Lo que comparten los programas del plugin: sus opciones, su respuesta y sus archivos."""

import json
import os
import sys
import tempfile
from collections.abc import Callable, Iterable
from pathlib import Path
from typing import Any


class Falla(Exception):
    """Lo que no se pudo hacer, en una frase para la persona."""


def opciones(
    args: Iterable[str], con_valor: Iterable[str], banderas: Iterable[str] = ("json",)
) -> dict[str, str]:
    """Lee `--nombre valor` y `--nombre=valor`. El valor es de la persona: puede empezar con guion."""
    con_valor, banderas = set(con_valor), set(banderas)
    dadas: dict[str, str] = {}
    quedan = iter(args)
    for arg in quedan:
        nombre, igual, valor = arg.removeprefix("--").partition("=")
        if not arg.startswith("--") or nombre not in con_valor | banderas:
            raise Falla(f"Este programa no conoce la opción {arg}.")
        if nombre in con_valor and not igual:
            siguiente = next(quedan, None)
            if siguiente is None:
                raise Falla(f"A la opción {arg} le falta su valor.")
            valor = siguiente
        dadas[nombre] = valor
    return dadas


def responder(dato: Any) -> None:
    """La respuesta que lee la aplicación: un solo renglón de JSON, siempre el último."""
    print(json.dumps(dato), flush=True)


def leer_desde(desde: str) -> Any:
    """El pedido de `--desde`: un archivo o, con `-`, la entrada del programa."""
    try:
        texto = sys.stdin.read() if desde == "-" else Path(desde).read_text(encoding="utf-8")
        return json.loads(texto)
    except (OSError, ValueError) as error:
        raise Falla("No se pudo leer lo que se pidió.") from error


def leer_json(ruta: Path) -> Any:
    """El contenido del archivo, o None si no existe. Uno dañado es una falla: no se da por vacío."""
    try:
        return json.loads(ruta.read_text(encoding="utf-8"))
    except FileNotFoundError:
        return None
    except (OSError, ValueError) as error:
        raise Falla(f"No se pudo leer {ruta.name}: está dañado o no hay permiso.") from error


def escribir_json(ruta: Path, dato: Any) -> None:
    """Escribe el archivo completo y hasta entonces lo pone en su lugar: nunca se ve a medias."""
    ruta.parent.mkdir(parents=True, exist_ok=True)
    numero, provisional = tempfile.mkstemp(dir=ruta.parent, prefix=f"{ruta.name}.", suffix=".tmp")
    try:
        with os.fdopen(numero, "w", encoding="utf-8") as archivo:
            json.dump(dato, archivo, ensure_ascii=False, indent=1)
            archivo.flush()
            os.fsync(archivo.fileno())
        os.replace(provisional, ruta)
    except BaseException:
        Path(provisional).unlink(missing_ok=True)
        raise


def correr(acciones: dict[str, Callable[[list[str]], None]]) -> None:
    """Corre la acción que diga el primer argumento. Una falla es su frase y código 1."""
    accion = acciones.get(sys.argv[1] if len(sys.argv) > 1 else "")
    try:
        if accion is None:
            raise Falla(f"Dile qué hacer: {', '.join(acciones)}.")
        accion(sys.argv[2:])
    except Falla as falla:
        print(falla, file=sys.stderr)
        sys.exit(1)
