"""Los celulares que ya entraron: cuáles hay, quitarles el acceso y cambiar la llave de las copias."""

from typing import Any

from cimientos.nube.pedir import exigir_acceso, pedir
from distancia.copias.epoca import DE_ANTES, LlaveDeAntes, exigir, sabida


def lista() -> dict[str, Any]:
    return pedir(exigir_acceso(), "/v1/celulares")


def quitar(id: str) -> dict[str, Any]:
    pedir(exigir_acceso(), "/v1/celulares/quitar", {"id": id})
    return {"ok": True}


def cambiar_llave() -> dict[str, Any]:
    """Las copias salen otra vez con la época nueva, y de ésa ningún celular de antes tiene la llave."""
    acceso, quitados = exigir_acceso(), 0
    antes = sabida(acceso)
    # Una nube que regresó a una copia suya de antes vuelve a pasar por las que ya se usaron.
    for _ in range(antes + 1):
        dicho = pedir(acceso, "/v1/celulares/llave", {})
        quitados += dicho["quitados"]
        if dicho["epoca"] > antes:
            return {"epoca": exigir(acceso, dicho["epoca"]), "celulares_quitados": quitados}
    raise LlaveDeAntes(DE_ANTES)
