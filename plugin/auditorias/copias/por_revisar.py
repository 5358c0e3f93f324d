"""Lo que llegó a una copia y el asistente todavía no sabe.

`_control/por_revisar.jsonl` sólo crece, hasta que una revisión dice hasta dónde supo.
"""

import os
from collections import Counter
from collections.abc import Callable
from pathlib import Path
from typing import Any

from auditorias.copias.marcha import Pedido
from expediente.archivos import agregar, escribir, renglones
from expediente.candado import candado_en
from expediente.tiempos import ahora

# Los demás se dicen por carpeta: una lista más larga no se lee.
CABEN = 100
CARPETAS = 20
# De los que tienen que ver con un papel ya hecho caben más; si son miles, de los demás se dicen sus papeles.
DE_UN_PAPEL = 300

QuienUsa = Callable[[dict[str, bool]], dict[str, list[str]]]
"""De cada archivo, los papeles que lo citan; de uno nuevo, y por eso va en cierto, los que citan otra versión suya."""


class PorRevisar:
    def __init__(self, control: Path, archivos: str) -> None:
        self._ruta, self._archivos = control / "por_revisar.jsonl", archivos
        self._candado = control / ".por_revisar"

    def dejar(self, pedidos: list[Pedido], estaban: dict[str, str]) -> None:
        """`estaban`: de lo que ya usó un papel y cambió o se quitó, dónde quedó como estaba."""
        van = {p.archivo: "cambio" if p.cambio else "nuevo" for p in pedidos}
        if not van and not estaban:
            return
        cuando = ahora()
        llegan = (
            {"archivo": archivo, "que": van.get(archivo, "quitado"), "cuando": cuando}
            | ({"antes": estaban[archivo]} if archivo in estaban else {})
            for archivo in [*van, *(estaban.keys() - van.keys())]
        )
        with candado_en(self._candado):
            agregar(self._ruta, *llegan)

    def dejar_movidos(self, movidos: dict[str, str]) -> None:
        """De cada uno, dónde estaba."""
        if movidos:
            cuando = ahora()
            with candado_en(self._candado):
                agregar(
                    self._ruta,
                    *({"archivo": a, "que": "lugar", "de": de, "cuando": cuando} for a, de in movidos.items()),
                )

    def archivos(self) -> set[str]:
        faltan: set[str] = set()
        with candado_en(self._candado):
            for uno in renglones(self._ruta):
                if "de" not in uno or uno["de"] in faltan:
                    faltan.add(uno["archivo"])
        return faltan

    def resumen(self, quien_usa: QuienUsa | None = None) -> dict[str, Any]:
        """`hasta` se le regresa a `ya`. Lo que al final no llegó no cuenta."""
        with candado_en(self._candado):
            hasta = os.path.getsize(self._ruta) if self._ruta.exists() else 0
            que: dict[str, str] = {}
            antes: dict[str, str] = {}
            estaban: dict[str, str] = {}
            for uno in renglones(self._ruta):
                archivo, de = uno["archivo"], uno.get("de")
                # Como estaba la última vez que se revisó.
                if estaba := (de and antes.pop(de, None)) or uno.get("antes"):
                    antes.setdefault(archivo, estaba)
                if de is None:
                    que.setdefault(archivo, uno["que"])
                elif de in que:
                    # Tampoco se había revisado donde estaba.
                    que.setdefault(archivo, que[de])
                else:
                    estaban[archivo] = estaban.pop(de, de)
        estan = [archivo for archivo in que if os.path.exists(os.path.join(self._archivos, archivo))]
        quitados = antes.keys() - {*estan}
        van = {uno: uno not in antes and que.get(uno) == "nuevo" for uno in (*estan, *quitados)}
        papeles = quien_usa(van) if quien_usa and van else {}
        # Primero lo que tiene que ver con un papel ya hecho.
        llegaron = sorted(estan, key=lambda archivo: archivo not in antes and not papeles.get(archivo))
        de_un_papel = sum(archivo in antes or bool(papeles.get(archivo)) for archivo in llegaron)
        caben = max(CABEN, min(DE_UN_PAPEL, de_un_papel))
        movidos = Counter(
            (os.path.dirname(de), os.path.dirname(archivo))
            for archivo, de in estaban.items()
            if archivo != de and archivo not in que and os.path.exists(os.path.join(self._archivos, archivo))
        )
        demas = Counter(os.path.dirname(archivo) for archivo in llegaron[caben:])

        def dicho(archivo: str, **como: str) -> dict[str, Any]:
            suyos = {"papeles": papeles[archivo]} if papeles.get(archivo) else {}
            return {"archivo": archivo, **como, **suyos}

        return {
            "hasta": hasta,
            "cuantos": len(llegaron),
            "en": self._archivos,
            "archivos": [
                dicho(archivo, que="cambio", antes=antes[archivo])
                if archivo in antes
                else dicho(archivo, que=que[archivo])
                for archivo in llegaron[:caben]
            ],
            "quitados": [dicho(archivo, antes=antes[archivo]) for archivo in quitados],
            "demas": [{"carpeta": carpeta, "cuantos": n} for carpeta, n in demas.most_common(CARPETAS)],
            "papeles_de_las_demas": [
                *dict.fromkeys(papel for archivo in llegaron[caben:] for papel in papeles.get(archivo, ()))
            ],
            "movidos": [{"de": de, "a": a, "cuantos": n} for (de, a), n in movidos.most_common(CARPETAS)],
            "movidos_en_total": movidos.total(),
        }

    def ya(self, hasta: int) -> None:
        with candado_en(self._candado):
            if self._ruta.exists():
                escribir(self._ruta, self._ruta.read_bytes()[hasta:])
