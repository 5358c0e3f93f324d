"""De qué estado es una empresa, por su domicilio: las leyes de ése van siempre en la biblioteca."""

import re

from expediente.nombres import plano

ENTIDADES = (
    "Aguascalientes,Baja California,Baja California Sur,Campeche,Coahuila,Colima,Chiapas,Chihuahua,"
    "Ciudad de México,Durango,Guanajuato,Guerrero,Hidalgo,Jalisco,Estado de México,Michoacán,Morelos,Nayarit,"
    "Nuevo León,Oaxaca,Puebla,Querétaro,Quintana Roo,San Luis Potosí,Sinaloa,Sonora,Tabasco,Tamaulipas,Tlaxcala,"
    "Veracruz,Yucatán,Zacatecas"
).split(",")
"""En el orden oficial, que es también su número."""
CORTAS = {"cdmx": "ciudad-de-mexico", "edo. de mexico": "estado-de-mexico", "edomex": "estado-de-mexico"}


def clave(nombre: str) -> str:
    return plano(nombre).replace(" ", "-")


def entidad_de(domicilio: str) -> str | None:
    """La que va al final: antes puede haber una calle o un municipio que se llame como otra."""
    nombres = {plano(nombre): clave(nombre) for nombre in ENTIDADES} | CORTAS
    cualquiera = "|".join(re.escape(uno) for uno in sorted(nombres, key=len, reverse=True))
    halladas = re.findall(rf"(?<!\w)(?:{cualquiera})(?!\w)", plano(domicilio))
    return nombres[halladas[-1]] if halladas else None
