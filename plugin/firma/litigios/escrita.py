"""
La carta que la dirección le manda a su abogado; lo que ella completa va entre corchetes. Se lee igual si es uno que si es un
despacho: por su nombre no siempre se sabe.
"""

from typing import Any

from dudas.cliente.palabras import con_punto
from expediente import ficha, grupo
from expediente.dias import larga
from expediente.firma import el_responsable
from firma.caso import Caso
from firma.marcha.regla import cierre_de


def escrita(carta: dict[str, Any], caso: Caso) -> str:
    empresa, cierre = ficha.razon_social(caso.trabajo, caso.alta), larga(cierre_de(caso))
    responsable, estados = el_responsable(caso.trabajo, caso.ejercicio), grupo.estados(
        caso.trabajo, caso.ejercicio, caso.las_demas
    )
    a_quien = f", a la atención de {responsable}" if responsable else ""
    asuntos = [f"- {con_punto(uno)}" for uno in carta.get("asuntos") or []]
    ademas = (
        "Si hay otro asunto que no esté aquí, o algo de lo que decimos no es así" if asuntos else "Si no hay ninguno"
    )
    partes = [
        f"# Carta a {carta['abogado']}",
        "**[en papel membretado de la empresa]**",
        "**[lugar y fecha]**",
        f"Nuestros auditores, **[nombre del despacho]**, revisan los {estados} de {empresa} al {cierre}. Pedimos que su "
        "respuesta, sobre los litigios y las reclamaciones a su cargo o en que contamos con su asesoría, les llegue directo a "
        f"ellos{a_quien}, en **[correo o domicilio del despacho]**, con copia para nosotros.",
        *(["## Los asuntos que conocemos", "\n".join(asuntos)] if asuntos else []),
        "## Qué pedimos de cada asunto",
        "\n".join(
            [
                "- De qué se trata y cómo va.",
                "- Qué tan posible es que la empresa pierda: probable, posible o remoto.",
                "- Cuánto podría costarle, con gastos y costas.",
                f"- Sus honorarios por pagar al {cierre}.",
            ]
        ),
        f"{ademas}, pedimos que también se diga, y que se incluya lo que pase hasta el día de su respuesta.",
        f"<br><br>**[nombre y firma]**<br>**[cargo]**<br>{empresa}",
    ]
    return "\n\n".join(partes) + "\n"
