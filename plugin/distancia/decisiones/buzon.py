"""El buzón de la nube donde las decisiones esperan a la compu que lleva cada auditoría. Todo llega y sale cifrado."""

import json
from base64 import b64decode, b64encode
from typing import Any

from cimientos.nube import cifrado
from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import ESPERA, pedir
from cimientos.nube.piezas import base_pieza, cifrar_pieza, descifrar_pieza
from distancia.copias.epoca import exigir, sabida
from equipo.decisiones.decision import TIEMPO, huella

RUTA = "/v1/decisiones"


def _cifrar(acceso: Acceso, epoca: int, tipo: str, id: str, dicho: dict[str, Any]) -> str:
    base = base_pieza(acceso.llave, epoca, "decision")
    contenido = json.dumps(dicho, ensure_ascii=False).encode()
    return b64encode(cifrar_pieza(base, {"t": tipo, "e": epoca, "d": id}, contenido)).decode()


def abrir(acceso: Acceso, tipo: str, una: dict[str, Any], pieza: Any) -> dict[str, Any] | None:
    """None si se alteró, o no es la de esa decisión."""
    try:
        epoca = int(una["epoca"])
        espera = {"t": tipo, "e": epoca, "d": una["id"]}
        _, contenido = descifrar_pieza(base_pieza(acceso.llave, epoca, "decision"), b64decode(pieza), espera)
        dicho = json.loads(contenido)
        return dicho if isinstance(dicho, dict) else None
    except (LookupError, TypeError, ValueError):
        return None


def dejar(
    acceso: Acceso, epoca: int, ruta: str, decision: dict[str, Any], mas: dict[str, Any], espera: float = ESPERA
) -> dict[str, Any]:
    """Si mientras se cambió la llave de las copias, se cifra con la nueva. Contesta también con cuál salió."""
    epoca, dicho = max(epoca, sabida(acceso)), {}
    for _ in range(3):
        dicho = pedir(
            acceso,
            ruta,
            {
                **mas,
                "id": decision["id"],
                "epoca": epoca,
                "huella": huella(decision),
                "pieza": _cifrar(acceso, epoca, "decision", decision["id"], decision),
            },
            espera,
        )
        if dicho.get("ok") is True or not isinstance(dicho.get("epoca"), int):
            break
        epoca = exigir(acceso, dicho["epoca"])
    return {**dicho, "epoca": epoca}


def tiempo(acceso: Acceso, dicho: dict[str, Any]) -> str:
    """Cuánto se tardó en revisarlo va aparte: en cuanto se aplica, la nube lo borra."""
    return cifrado.cifrar(acceso.llave, json.dumps(dicho))


def tiempo_de(acceso: Acceso, una: dict[str, Any]) -> dict[str, Any]:
    try:
        dicho = json.loads(cifrado.descifrar(acceso.llave, una.get("tiempo")) or "{}")
        return {campo: dicho[campo] for campo in TIEMPO if campo in dicho}
    except (ValueError, TypeError):
        return {}


def mias(acceso: Acceso) -> dict[str, Any]:
    return pedir(acceso, RUTA)


def retirar(acceso: Acceso, id: str, razon: str, *, si_llego: bool = False, espera: float = ESPERA) -> None:
    """`si_llego`: si no llegó, no hay nada que retirar allá."""
    # Lo que escribe una persona tampoco lo lee la nube.
    dicha = cifrado.cifrar(acceso.llave, razon) if razon else None
    pedir(acceso, f"{RUTA}/retirar", {"id": id, "razon": dicha, "si_llego": si_llego}, espera)


def por_aplicar(acceso: Acceso) -> dict[str, Any]:
    return pedir(acceso, f"{RUTA}/por-aplicar")


def tomar(acceso: Acceso, id: str, decision: dict[str, Any]) -> dict[str, Any]:
    """Desde aquí ya no se retira. `firma` es la cuenta con que llegó justo eso; None si nadie la firmó."""
    return pedir(acceso, f"{RUTA}/tomar", {"id": id, "huella": huella(decision)})


def quedo(acceso: Acceso, una: dict[str, Any], resultado: dict[str, Any]) -> None:
    pieza = _cifrar(acceso, int(una["epoca"]), "resultado", una["id"], resultado)
    pedir(acceso, f"{RUTA}/quedo", {"id": una["id"], "estado": resultado["estado"], "resultado": pieza})
