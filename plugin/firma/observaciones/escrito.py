"""El seguimiento de la carta como un documento del despacho, en Markdown: para copiarlo y para su Word."""

from typing import Any

from dudas.cliente.palabras import con_punto
from expediente import observaciones as carta

ESTADO = {
    "corregida": "corregida",
    "parcial": "corregida en parte",
    "sigue": "sigue igual",
    "ya_no_aplica": "ya no aplica",
    carta.POR_REVISAR: "por revisar",
}


def seguimiento(suyas: list[dict[str, Any]], resumen: str, notas: dict[str, str]) -> str:
    partes = ["# El seguimiento de la carta del año pasado", resumen]
    for una in suyas:
        ultimo = una["seguimiento"][-1] if una["seguimiento"] else {}
        dichos = {
            "Área": una.get("area"),
            "Se observó": una["observado"],
            "Se recomendó": una.get("recomendado"),
            "Este año": ultimo.get("que"),
            "Dónde se ve": ultimo.get("prueba"),
            "Para la carta nueva": notas.get(una["id"]),
        }
        partes.append(f"## {una['titulo']}: {ESTADO[carta.estado(una)]}")
        partes.append("\n".join(f"- **{que}:** {con_punto(dicho)}" for que, dicho in dichos.items() if dicho))
    return "\n\n".join(partes) + "\n"
