"""Le manda un comentario ya revisado a la nube de Varemo, y anota aquí que se mandó."""

import base64
import os
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.nube.pedir import Negado, NoContesta, exigir_acceso, pedir
from expediente import Falla
from expediente.archivos import agregar, renglones
from expediente.tiempos import ahora

ESPERA = 90
"""Con una imagen y un internet lento tarda."""


def _mandados() -> Path:
    return Path(os.environ.get("VAREMO_COMENTARIOS") or Path.home() / ".varemo" / "comentarios.jsonl")


def _anotar(dicho: dict[str, Any], pedido: dict[str, Any]) -> None:
    id, folio = str(dicho["id"]), dicho.get("folio")
    # Ya llegó: que aquí no se pueda anotar no lo cambia.
    with suppress(OSError, Falla):
        if all(uno.get("id") != id for uno in renglones(_mandados())):
            suyo = {"id": id, "folio": folio, "fecha": ahora(), "tipo": pedido["tipo"], "texto": pedido["texto"]}
            agregar(_mandados(), suyo)


def enviar(pedido: dict[str, Any], captura: str | None) -> dict[str, Any]:
    """`pedido` es lo que sale, sin nada más."""
    cuerpo = {**pedido, "captura": None}
    if captura:
        with suppress(OSError):
            cuerpo["captura"] = base64.b64encode(Path(captura).read_bytes()).decode()
    try:
        dicho = pedir(exigir_acceso(), "/v1/comentarios", cuerpo, ESPERA, os.environ.get("VAREMO_ENVIO"))
    except NoContesta as falla:
        # Sin conexión sale en cuanto regrese, y si se cortó a media respuesta ella reconoce que ya lo tenía. Sin causa es
        # que la nube no pudo ahora.
        por = "sin_conexion" if falla.causa == "a_medias" else falla.por
        return {"ok": False, "error": str(falla), "por": por, **({} if falla.causa else {"espera": True})}
    except Negado as falla:
        return {"ok": False, "error": str(falla)}
    if dicho.get("quitar"):
        return {"ok": False, "nube": True, "quitar": dicho["quitar"]}
    if dicho.get("ok") is not True or not dicho.get("id"):
        return {"ok": False, "error": str(dicho.get("error") or "La nube de Varemo no lo recibió. Intenta otra vez.")}
    _anotar(dicho, pedido)
    return {"ok": True, "id": dicho["id"], "folio": dicho.get("folio")}
