"""Dos tarjetas inventadas, para las fotos."""

from typing import Any

_NORMA = (
    "Lo que pide la NIA 505: pedirle directo a un tercero, como el banco, que confirme un saldo por escrito. Las"
    " otras dos son de otras normas: la NIA 560, sobre hechos posteriores al cierre, y la NIA 550, sobre partes"
    " relacionadas."
)

CASOS: dict[str, dict[str, Any]] = {
    "ficha": {
        "hay": True,
        "probo": "Que el saldo de cada cuenta de banco existe, es de la empresa y es el que dicen los libros.",
        "norma": "La NIA 505, sobre confirmaciones externas, y la NIA 520, sobre procedimientos analíticos;"
        " además, la NIF C-1",
        "normas": ["NIA 505", "NIA 520", "NIF C-1"],
        "por_verificar": True,
        "de_donde": "ficha",
        "pregunta": {
            "id": "norma-ejemplo",
            "texto": "Este papel cita la NIA 505, confirmaciones externas. ¿Qué pide esa norma?",
            "opciones": [
                "Buscar lo que pasó después del cierre y que cambia las cifras",
                "Pedirle directo a un tercero, como el banco, que confirme un saldo por escrito",
                "Encontrar las operaciones con dueños y empresas del mismo grupo",
            ],
        },
        "_respuesta": {"buena": 1, "explicacion": _NORMA},
    },
    "lector": {
        "hay": True,
        "probo": "Se revisaron las facturas de los últimos cinco días del año contra la entrega de la mercancía.",
        "norma": "La NIA 330, sobre las respuestas a los riesgos",
        "normas": ["NIA 330"],
        "por_verificar": False,
        "concluyo": "El corte de ventas es razonable, sin ninguna venta en el año que no era.",
        "de_donde": "lector",
        "pregunta": {
            "id": "probo-ejemplo",
            "texto": "¿Qué comprobó este papel?",
            "opciones": [
                "Que cada venta quedó en el año en que se entregó la mercancía",
                "Que los clientes deben lo que dicen los libros",
                "Que la mercancía contada es la que dice el almacén",
            ],
        },
        "_respuesta": {
            "buena": 0,
            "explicacion": "Comprobó esto: que cada venta quedó en el año en que se entregó la mercancía. Las otras dos"
            " son de otros papeles de la auditoría.",
        },
    },
}
