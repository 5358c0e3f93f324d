"""Un registro que sólo cambia la aplicación: cuenta como ella lo dejó, escriba quien escriba en su archivo.

    ALTA = DeLaAplicacion("alta.json", {}, sano)

Una sesión del asistente no le puede escribir, pero un comando que ya corría lo alcanza cuando la aplicación pone otro en su
lugar. Por eso lleva cuántas veces ha cambiado y una HMAC de lo que dice, y el último queda también junto a la llave:

    {"empresa": …, "sello": {"van": 12, "de": "9f…"}}

Empieza con `adoptar`, al abrir la auditoría en esta compu: hasta entonces vale como está escrito.
"""

import hmac
import json
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, sellos
from expediente.archivos import CONTROL, en_json, escribir
from expediente.candado import candado_en
from expediente.persona import llaves
from expediente.registro import Registro


def _firma(llave: bytes, nombre: str, van: int, dato: dict[str, Any]) -> str:
    dicho = {campo: valor for campo, valor in dato.items() if campo != "sello"}
    return hmac.new(llave, json.dumps([nombre, van, dicho], sort_keys=True).encode(), "sha256").hexdigest()


def _van(dato: Any) -> int:
    """Cuántas veces dice que ha cambiado."""
    sello = dato.get("sello") if isinstance(dato, dict) else None
    van = sello.get("van") if isinstance(sello, dict) else None
    return van if isinstance(van, int) else 0


class DeLaAplicacion(Registro):
    def _guardado(self, trabajo: Path) -> Path:
        return sellos.junto_a_la_llave(trabajo, f" {self.nombre}")

    def _como_lo_dejo(self, trabajo: Path) -> bytes | None:
        """Uno dañado es como si no estuviera: vale el de la auditoría, y al abrirla se repone."""
        with suppress(OSError):
            guardado = self._guardado(trabajo).read_bytes()
            # El que dice lo mismo que el de la auditoría ya se leyó.
            if guardado == self._leido[0] or self._contenido(guardado) is not None:
                return guardado
        return None

    def _es_suyo(self, dato: Any) -> bool:
        van = _van(dato)
        return van > 0 and any(
            hmac.compare_digest(_firma(una, self.nombre, van, dato), str(dato["sello"].get("de")))
            for una in llaves() or []
        )

    def _abrir(self, ruta: Path) -> tuple[bytes | None, Any]:
        dicho, dato = super()._abrir(ruta)
        # Quien no alcanza la llave lo lee como está.
        guardado = self._como_lo_dejo(ruta.parent.parent) if ruta.parent.name == CONTROL and llaves() else None
        if guardado is None or guardado == dicho:
            return dicho, dato
        suyo, trabajo, es_suyo = json.loads(guardado), ruta.parent.parent, self._es_suyo(dato)
        # El nombre permanente no cambia: ahí hay otra auditoría, como cuando dos discos toman la misma letra. La que se selló en
        # otra compu no trae ninguno de los sellos de la de aquí; a la que sí los trae, alguien le escribió.
        son_dos = len({uno.get("identidad") for uno in (dato, suyo) if uno} - {None, ""}) == 2
        if son_dos and (es_suyo or not sellos.trae_los_de_aqui(trabajo)):
            self._cambiar_de_auditoria(trabajo, suyo, dato)
            return dicho, dato
        # Uno más nuevo viene de otra compu del despacho, con toda su carpeta.
        return dicho, dato if es_suyo and _van(dato) > _van(suyo) else suyo

    def _cambiar_de_auditoria(self, trabajo: Path, antes: dict[str, Any], hoy: dict[str, Any]) -> None:
        """Al abrirla corren varios programas: lo hace sólo el primero."""
        guardado = self._guardado(trabajo)
        with candado_en(guardado.with_name(".candado")):
            if json.loads(self._como_lo_dejo(trabajo) or b"null") != antes:
                return
            sellos.de_otra_auditoria(trabajo, antes["identidad"], hoy["identidad"])
            # Sin su alta, al regresar la otra no se sabría que lo demás es de ésta.
            if not guardado.exists():
                escribir(guardado, en_json(hoy))

    def _guardar(self, trabajo: Path, dato: dict[str, Any]) -> None:
        suyas = llaves()
        if not suyas or "sello" not in dato:
            return super()._guardar(trabajo, dato)
        van = _van(dato) + 1
        dato["sello"] = {"van": van, "de": _firma(suyas[0], self.nombre, van, dato)}
        super()._guardar(trabajo, dato)
        # Si no se puede, lo deja el siguiente cambio: el archivo ya lo dice.
        with suppress(OSError, Falla):
            escribir(self._guardado(trabajo), en_json(dato))

    def adoptar(self, trabajo: Path) -> None:
        """Desde ahora cuenta como lo deje la aplicación. Si alguien más le escribió, lo regresa a como estaba."""
        if llaves() and self.hay(trabajo):
            with self.cambiar(trabajo) as dato:
                if self._como_lo_dejo(trabajo) is None:
                    dato["sello"] = {"van": _van(dato)}
