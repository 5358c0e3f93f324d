"""Dónde está una carpeta dentro del OneDrive del despacho."""

import json
import os
import re
import unicodedata


def lugar_en_onedrive(carpeta: str) -> dict[str, str] | None:
    """Dónde queda dentro de OneDrive, para hallarla en otra compu; None si no está en él."""
    # Una Mac separa los acentos de su letra; OneDrive y las demás compus la buscan con ellos juntos.
    partes = [parte for parte in re.split(r"[\\/]", unicodedata.normalize("NFC", carpeta)) if parte]
    raiz = next((i for i, parte in enumerate(partes) if parte.lower().startswith("onedrive")), None)
    if raiz is not None and raiz < len(partes) - 1:
        adentro = partes[raiz + 1 :]
        return {"rel": "/".join(adentro), "nombre": adentro[-1], "lugar": " › ".join(["OneDrive", *adentro[:-1]])}
    # Una biblioteca del despacho no lleva OneDrive en su ruta, y en otra compu puede quedar en otro lado.
    for base in _sincronizadas():
        suyas = [_llana(parte) for parte in re.split(r"[\\/]", base) if parte]
        if suyas and [_llana(parte) for parte in partes[: len(suyas)]] == suyas:
            return {"rel": "", "nombre": partes[-1], "lugar": " › ".join(partes[len(suyas) - 1 : -1] or partes[-1:])}
    return None


def _llana(parte: str) -> str:
    """
    El registro de Windows contesta con las letras de la consola: las que llevan acento llegan cambiadas, o como «?». Sin
    ellas, la misma carpeta se compara igual de los dos lados; así la compara también la aplicación.
    """
    return re.sub(r"[^ -~]|\?", "", unicodedata.normalize("NFC", parte)).lower()


def _sincronizadas() -> list[str]:
    try:
        lista = json.loads(os.environ.get("VAREMO_ONEDRIVE_SINCRONIZA") or "[]")
    except ValueError:
        return []
    return [una for una in lista if isinstance(una, str)] if isinstance(lista, list) else []
