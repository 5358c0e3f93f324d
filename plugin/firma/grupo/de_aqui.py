"""Cómo va la auditoría de un componente que lleva esta misma compu. De ella sólo sale cuántos papeles lleva y si su informe
ya se fechó: su trabajo se queda en ella."""

from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.dias import dia, larga
from expediente.grupo import la_de

NO_SE_VE = "En este momento no se puede ver cómo va."


def _su_avance(ruta: str, ejercicio: str) -> dict[str, Any] | None:
    """None si no se deja leer. El disco de otra auditoría puede no contestar nunca, y las fechas de ésta no lo esperan."""
    from fila.turnos.silencio import Silencio

    def leer() -> dict[str, Any] | None:
        from equipo.entre_compus.papeles import como_van

        try:
            suyo = avance.leer(Path(ruta), ejercicio)
            return {**suyo, "papeles": como_van(Path(ruta), ejercicio, suyo["papeles"])}
        except (Falla, OSError):
            return None

    try:
        return Silencio().preguntar(ruta, leer)
    except TimeoutError:
        return None


def como_va(trabajo: Path, componente: dict[str, Any], ejercicio: str) -> str:
    # Cuál es la suya lo dice la lista de esta compu; lo anotado pudo llegar de otra.
    try:
        ruta = la_de(trabajo, componente["nombre"])
    except OSError:
        return NO_SE_VE
    if ruta is None:
        return "No está en la misma compu: se busca por el nombre de la empresa."
    suyo = _su_avance(ruta, ejercicio)
    if suyo is None:
        return NO_SE_VE
    papeles = suyo["papeles"]
    if not papeles:
        return f"Todavía no lleva papeles de {ejercicio}."
    listos = sum(uno.get("estado") in ("listo", "revisado") for uno in papeles)
    fechado = dia(((suyo.get("legajo") or {}).get("fechado") or {}).get("fecha"))
    informe = f"se fechó el {larga(fechado)}" if fechado else "todavía no se fecha"
    return f"{listos} de {len(papeles)} {'papel listo' if len(papeles) == 1 else 'papeles listos'} en su auditoría de {ejercicio}; su informe {informe}."
