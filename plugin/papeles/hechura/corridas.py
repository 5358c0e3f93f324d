"""Las corridas de una auditoría: cada vez que se hizo un papel, en qué va y cómo acabó."""

from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import escribir_json, leer_json
from expediente.candado import candado
from expediente.numeros import carpeta_de_corrida, es_corrida


def todas(trabajo: str | Path) -> Path:
    return Path(trabajo, "_control", "corridas")


def carpeta(trabajo: str | Path, corrida: str) -> Path:
    return carpeta_de_corrida(trabajo, corrida)


def errores(trabajo: str | Path, corrida: str) -> Path:
    """De qué se quejó lo que hacía el papel; no está si de nada."""
    return carpeta(trabajo, corrida) / "errores.txt"


def exigir(trabajo: str | Path) -> None:
    """Un disco desconectado no se vuelve a crear vacío por anotar algo en él."""
    if not Path(trabajo, "_control").is_dir():
        raise Falla("La carpeta de esa auditoría no está a la mano.")


def leer(trabajo: str | Path, corrida: str) -> dict[str, Any]:
    """En qué va. De lo que no es el nombre de una, nada: un renglón mal escrito no detiene a los demás."""
    if not es_corrida(corrida):
        return {}
    estado = leer_json(carpeta(trabajo, corrida) / "estado.json")
    return estado if isinstance(estado, dict) else {}


def anotar(trabajo: str | Path, corrida: str, **campos: Any) -> dict[str, Any]:
    """Cambia esos campos y deja los demás, también los que anote la aplicación. None quita el suyo."""
    exigir(trabajo)
    with candado(Path(trabajo)):
        antes = leer(trabajo, corrida)
        estado = {c: v for c, v in {**antes, "id": corrida, **campos}.items() if v is not None}
        if estado != antes:
            escribir_json(carpeta(trabajo, corrida) / "estado.json", estado)
    return estado
