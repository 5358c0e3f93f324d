"""La carta que la dirección le manda a su abogado; lo que ella completa va entre corchetes."""

from typing import Any

from dudas.cliente.palabras import con_punto
from expediente.dias import larga
from firma.caso import Caso
from firma.marcha.regla import cierre_de


def escrita(carta: dict[str, Any], caso: Caso) -> str:
    empresa, cierre = caso.alta.get("empresa") or caso.trabajo.name, larga(cierre_de(caso))
    firma = caso.firma
    a_quien = f", a la atención de {firma['nombre']}" if firma.get("nombre") else ""
    asuntos = [f"- {con_punto(uno)}" for uno in carta.get("asuntos") or []]
    ademas = "Si hay otro asunto que no esté aquí, o algo de lo que decimos no es así" if asuntos else "Si no hay ninguno"
    partes = [
        f"# Carta a {carta['abogado']}",
        "**[en papel membretado de la empresa]**",
        "**[lugar y fecha]**",
        f"Nuestros auditores, **[nombre del despacho]**, revisan los estados financieros de {empresa} al {cierre}. Les pedimos que les "
        f"contesten directo a ellos{a_quien}, en **[correo o domicilio del despacho]**, con copia para nosotros, sobre los litigios y "
        "las reclamaciones que llevan o en que nos asesoran.",
        *(["## Los asuntos que conocemos", "\n".join(asuntos)] if asuntos else []),
        "## Qué les pedimos de cada asunto",
        "\n".join(
            [
                "- De qué se trata y cómo va.",
                "- Qué tan posible es que la empresa pierda: probable, posible o remoto.",
                "- Cuánto podría costarle, con gastos y costas.",
                f"- Los honorarios que se les debían al {cierre}.",
            ]
        ),
        f"{ademas}, díganselo también. Cuenten lo que pase hasta el día en que contesten.",
        f"<br><br>**[nombre y firma]**<br>**[cargo]**<br>{empresa}",
    ]
    return "\n\n".join(partes) + "\n"
