"""Un registro que sólo cambia la aplicación: cuenta como ella lo dejó, escriba quien escriba en su archivo.

    ALTA = DeLaAplicacion("alta.json", {}, sano, ajeno=DE_VAREMO)

Una sesión del asistente no le puede escribir, pero un comando que ya corría lo alcanza cuando la aplicación pone otro en su
lugar. Por eso lleva cuántas veces ha cambiado y una HMAC de lo que dice, y el último queda también junto a la llave:

    {"empresa": …, "sello": {"van": 12, "de": "9f…"}}

Empieza con `adoptar`, al abrir la auditoría en esta compu: hasta entonces vale como está escrito.
"""

import json
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import CONTROL, en_json, escribir
from expediente.junto_a_la_llave import cambiar_si_es_otra, firma_de, junto_a_la_llave, lo_dejo_la_aplicacion, van_en
from expediente.persona import llaves
from expediente.registro import Registro


class DeLaAplicacion(Registro):
    def _guardado(self, trabajo: Path) -> Path:
        return junto_a_la_llave(trabajo, f" {self.nombre}")

    def _como_lo_dejo(self, trabajo: Path) -> bytes | None:
        """Uno dañado es como si no estuviera: vale el de la auditoría, y al abrirla se repone."""
        with suppress(OSError):
            guardado = self._guardado(trabajo).read_bytes()
            # El que dice lo mismo que el de la auditoría ya se leyó.
            if guardado == self._leido[0] or self._contenido(guardado) is not None:
                return guardado
        return None

    def _abrir(self, ruta: Path) -> tuple[bytes | None, Any]:
        dicho, dato = super()._abrir(ruta)
        # Quien no alcanza la llave lo lee como está.
        guardado = self._como_lo_dejo(ruta.parent.parent) if ruta.parent.name == CONTROL and llaves() else None
        if guardado is None or guardado == dicho:
            return dicho, dato
        suyo, trabajo = json.loads(guardado), ruta.parent.parent
        if cambiar_si_es_otra(trabajo, self.nombre, suyo, dato):
            return dicho, dato
        # Uno más nuevo viene de otra compu del despacho, con toda su carpeta.
        es_mas_nuevo = lo_dejo_la_aplicacion(self.nombre, dato) and van_en(dato) > van_en(suyo)
        return dicho, dato if es_mas_nuevo else suyo

    def _guardar(self, trabajo: Path, dato: dict[str, Any]) -> None:
        suyas = llaves()
        if not suyas or "sello" not in dato:
            return super()._guardar(trabajo, dato)
        van = van_en(dato) + 1
        dato["sello"] = {"van": van, "de": firma_de(suyas[0], self.nombre, van, dato)}
        super()._guardar(trabajo, dato)
        # Si no se puede, lo deja el siguiente cambio: el archivo ya lo dice.
        with suppress(OSError, Falla):
            escribir(self._guardado(trabajo), en_json(dato))

    def adoptar(self, trabajo: Path) -> None:
        """Desde ahora cuenta como lo deje la aplicación. Si alguien más le escribió, lo regresa a como estaba."""
        if llaves() and self.hay(trabajo):
            with self.cambiar(trabajo) as dato:
                if self._como_lo_dejo(trabajo) is None:
                    dato["sello"] = {"van": van_en(dato)}
