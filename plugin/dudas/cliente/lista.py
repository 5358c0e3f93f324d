"""Todo lo que se le ha pedido al cliente desde el arranque, por visita, con lo que ya llegó."""

from datetime import date
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import sin_punto
from expediente import solicitudes
from expediente.dias import dia, larga, meses

VISITAS = {"preliminar": "La visita preliminar", "final": "La visita final"}


def _renglon(una: dict[str, Any], hoy: date) -> str:
    desde, hasta = una.get("desde"), una.get("hasta")
    frase = f"- **{una['area']}.** {sin_punto(una['pide'])}"
    if desde and hasta:
        frase += f", de {meses(desde, hasta)}"
    if una["estado"] == "recibida":
        llego = dia(una["llego"]["fecha"])
        con = f": {una['llego']['archivo']}" if una["llego"].get("archivo") else ""
        return f"{frase}. Recibido{f' el {larga(llego)}' if llego else ''}{con}."
    para = dia(una.get("para"))
    if para:
        frase += f" ({'era para' if para < hoy else 'para'} el {larga(para)})"
    return f"{frase}."


def lista(trabajo: Path, ejercicio: str, hoy: date) -> dict[str, Any]:
    pedidas = solicitudes.leer(trabajo, ejercicio)
    todas = [una for una in pedidas["solicitudes"] if una["estado"] != "quitada"]
    partes = [f"Dónde lo sube: {pedidas['liga']['url']}"] if pedidas.get("liga") else []
    for visita, titulo in VISITAS.items():
        suyas = [_renglon(una, hoy) for una in todas if una["visita"] == visita]
        if suyas:
            partes.append(f"## {titulo}\n\n" + "\n".join(suyas))
    faltan = [una for una in todas if una["estado"] == "pendiente"]
    return {
        "total": len(todas),
        "faltan": len(faltan),
        "recibidas": len(todas) - len(faltan),
        "vencidas": sum((dia(una.get("para")) or date.max) < hoy for una in faltan),
        "markdown": "\n\n".join(partes) if todas else "",
    }
