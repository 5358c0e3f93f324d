"""Lo que se decidió en esta compu y no ha salido, y lo último que dijo la nube de lo demás.

    {"epoca": 3,
     "por_mandar": {"4f…": {"decision": {…}, "de": "p1a2b3c4", "borrador": true, "error": "…"}},
     "retiradas": {"4f…": {"fecha": …, "razon": …}}, "no_se_retiraron": ["9c…"],
     "sabidas": [lo que se le contestó a la aplicación la última vez]}

Ninguna sesión del asistente llega a esta carpeta: es la de las copias de los clientes.
"""

import json
import os
from collections.abc import Iterator
from contextlib import contextmanager
from pathlib import Path
from typing import Any

from distancia.copias.lugar import carpeta_de_copias
from expediente.archivos import escribir
from expediente.candado import candado_en
from expediente.tiempos import ahora

# Lo que se le dice de cada una a la aplicación.
CAMPOS = (
    "id",
    "tipo",
    "objeto",
    "titulo",
    "auditoria",
    "ejercicio",
    "empresa",
    "compu",
    "decidida",
    "hora",
    "eleccion",
    # Si no queda, lo que escribió no se pierde.
    "nota",
    "texto",
    "razon",
)
OCUPADA = "Otra decisión se está guardando: vuelve a intentarlo en un momento."


def _archivo() -> Path:
    # Junto a las copias y no adentro: ahí sólo hay copias.
    return carpeta_de_copias().with_name("decisiones") / "decisiones.json"


def olvidar() -> None:
    """Esta compu ya no es del despacho: de sus clientes no queda nada."""
    # Tampoco en el que se apartó por dañado, ni en el que algo cortó mientras se escribía.
    for uno in _archivo().parent.glob("*.json*"):
        uno.unlink(missing_ok=True)


def leer() -> dict[str, Any]:
    try:
        dicho = json.loads(_archivo().read_text(encoding="utf-8"))
    except FileNotFoundError:
        dicho = None
    except ValueError:
        # Se aparta: a uno dañado nunca se le escribe encima.
        os.replace(_archivo(), _archivo().with_name(f"{ahora().replace(':', '')} dañado.json"))
        dicho = None
    vacia: dict[str, Any] = {"epoca": 1, "por_mandar": {}, "sabidas": [], "retiradas": {}, "no_se_retiraron": []}
    dato = {**vacia, **(dicho if isinstance(dicho, dict) else {})}
    for id, una in dato["por_mandar"].items():
        # Como la guardaba una versión de antes.
        if retirada := una.pop("retirada", None):
            dato["retiradas"].setdefault(id, retirada)
    return dato


@contextmanager
def cambiar() -> Iterator[dict[str, Any]]:
    """Lo da para cambiarlo y, si nada falló, lo guarda de un solo paso."""
    casa = _archivo().parent
    casa.mkdir(mode=0o700, parents=True, exist_ok=True)
    with candado_en(casa / ".candado", 10, OCUPADA):
        dato = leer()
        yield dato
        escribir(_archivo(), json.dumps(dato, ensure_ascii=False).encode())
