"""Un comentario, tal como saldría, o lo que hay que quitarle. Lo que agrega la aplicación se limpia sin preguntar."""

from pathlib import Path
from typing import Any

from soporte.revisor.hallar import Hallazgo, hallar
from soporte.revisor.imagen import leer
from soporte.revisor.nombres import Nombre

LARGO = 300


def _por_quitar(hallados: list[Hallazgo], donde: str) -> list[dict[str, str]]:
    return [{"que": uno.que[:LARGO], "donde": donde, "porque": uno.porque} for uno in hallados]


def limpiar(dato: Any, nombres: list[Nombre]) -> tuple[Any, int]:
    """El dato sin los renglones que traen algo, y cuántos eran."""
    if isinstance(dato, str):
        return (None, 1) if hallar(dato, nombres) else (dato, 0)
    if isinstance(dato, list):
        partes = [limpiar(uno, nombres) for uno in dato]
        return [limpio for limpio, _ in partes if limpio is not None], sum(n for _, n in partes)
    if isinstance(dato, dict):
        claves = {clave: limpiar(uno, nombres) for clave, uno in dato.items()}
        quedan = {clave: limpio for clave, (limpio, n) in claves.items() if limpio is not None or not n}
        return quedan, sum(n for _, n in claves.values())
    return dato, 0


def revisar(pedido: dict[str, Any], nombres: list[Nombre], con_imagen: bool = True) -> dict[str, Any]:
    texto = str(pedido.get("texto") or "").strip()
    quitar = _por_quitar(hallar(texto, nombres), "texto")
    captura = Path(pedido["captura"]) if pedido.get("captura") else None
    # Una que ya no está no detiene al comentario: sale sin ella.
    captura = captura if captura and captura.is_file() else None
    if captura and con_imagen:
        quitar += _por_quitar(hallar(leer(captura), nombres, leido=True), "captura")
    if quitar:
        return {"ok": False, "quitar": quitar}
    contexto, quitados = limpiar(pedido.get("contexto") or {}, nombres)
    revisado = {"tipo": pedido.get("tipo"), "texto": texto, "contexto": contexto}
    if pedido.get("diagnostico"):
        revisado["diagnostico"], _ = limpiar(pedido["diagnostico"], nombres)
    return {"ok": True, **revisado, "captura": captura is not None, "quitados": quitados}
