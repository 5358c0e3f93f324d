"""Dónde guarda esta compu lo que es de todo el despacho.

respaldo.py destino [--onedrive O] [--trabajo T …]    las carpetas que también ven sus demás compus
"""

from pathlib import Path

from comun import correr, opciones, responder

DE_TRABAJO = ("Library/CloudStorage/OneDrive-*", "OneDrive - *")
"""Las que OneDrive le pone a la cuenta de una organización. La personal no es del despacho."""


def _del_despacho(dicha: str) -> list[str]:
    if dicha:
        return [dicha]
    halladas = [una for patron in DE_TRABAJO for una in sorted(Path.home().glob(patron)) if una.is_dir()]
    return [str(una) for una in halladas if una.name.lower() not in ("onedrive-personal", "onedrive - personal")]


def destino(args: list[str]) -> None:
    dadas = opciones(args, ["onedrive", "trabajo"])
    responder({"del_despacho": [{"carpeta": una} for una in _del_despacho(dadas.get("onedrive", "").strip())]})


if __name__ == "__main__":
    correr({"destino": destino})
