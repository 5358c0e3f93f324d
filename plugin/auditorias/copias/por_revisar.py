"""Lo que llegó a una copia y el asistente todavía no sabe.

`_control/por_revisar.jsonl` sólo crece, hasta que una revisión dice hasta dónde supo.
"""

import os
from collections import Counter
from pathlib import Path
from typing import Any

from auditorias.copias.marcha import Pedido
from expediente.archivos import agregar, escribir, renglones
from expediente.candado import candado_en
from expediente.tiempos import ahora

# Los demás se dicen por carpeta: una lista más larga no se lee.
CABEN = 100
CARPETAS = 20


class PorRevisar:
    def __init__(self, control: Path, archivos: str) -> None:
        self._ruta, self._archivos = control / "por_revisar.jsonl", archivos
        self._candado = control / ".por_revisar"

    def dejar(self, pedidos: list[Pedido]) -> None:
        if not pedidos:
            return
        cuando = ahora()
        llegan = ({"archivo": p.archivo, "que": "cambio" if p.cambio else "nuevo", "cuando": cuando} for p in pedidos)
        with candado_en(self._candado):
            agregar(self._ruta, *llegan)

    def dejar_movidos(self, movidos: dict[str, str]) -> None:
        """De cada uno, dónde estaba."""
        if movidos:
            cuando = ahora()
            with candado_en(self._candado):
                agregar(self._ruta, *({"archivo": a, "que": "lugar", "de": de, "cuando": cuando} for a, de in movidos.items()))

    def resumen(self) -> dict[str, Any]:
        """`hasta` se le regresa a `ya`. Lo que al final no llegó no cuenta."""
        with candado_en(self._candado):
            hasta = os.path.getsize(self._ruta) if self._ruta.exists() else 0
            que: dict[str, str] = {}
            estaban: dict[str, str] = {}
            for uno in renglones(self._ruta):
                archivo, de = uno["archivo"], uno.get("de")
                if de is None:
                    que.setdefault(archivo, uno["que"])
                elif de in que:
                    # Tampoco se había revisado donde estaba.
                    que.setdefault(archivo, que[de])
                else:
                    estaban[archivo] = estaban.pop(de, de)
        llegaron = [archivo for archivo in que if os.path.exists(os.path.join(self._archivos, archivo))]
        movidos = Counter(
            (os.path.dirname(de), os.path.dirname(archivo))
            for archivo, de in estaban.items()
            if archivo != de and archivo not in que and os.path.exists(os.path.join(self._archivos, archivo))
        )
        demas = Counter(os.path.dirname(archivo) for archivo in llegaron[CABEN:])
        return {
            "hasta": hasta,
            "cuantos": len(llegaron),
            "en": self._archivos,
            "archivos": [{"archivo": archivo, "que": que[archivo]} for archivo in llegaron[:CABEN]],
            "demas": [{"carpeta": carpeta, "cuantos": n} for carpeta, n in demas.most_common(CARPETAS)],
            "movidos": [{"de": de, "a": a, "cuantos": n} for (de, a), n in movidos.most_common(CARPETAS)],
        }

    def ya(self, hasta: int) -> None:
        with candado_en(self._candado):
            if self._ruta.exists():
                escribir(self._ruta, self._ruta.read_bytes()[hasta:])
