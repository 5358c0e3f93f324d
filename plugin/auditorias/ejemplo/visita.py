"""La visita del día del corte: quién contó, con quién y lo que vio. De aquí salen sus hojas firmadas y los papeles."""

from datetime import date, timedelta
from typing import NamedTuple

from auditorias.ejemplo.empresa import (
    ALMACENISTA,
    AUXILIAR,
    AYUDANTE,
    CAJERA,
    CONTADORA,
    LAPTOPS,
    LENTO,
    MONTACARGAS,
    PRODUCTOS,
    SOCIO,
    Activo,
    Producto,
)
from auditorias.ejemplo.libros import Libros
from expediente.dias import larga


class Vale(NamedTuple):
    antes: int
    """Cuántos días antes del arqueo."""
    folio: str
    concepto: str
    importe: int


class Recuento(NamedTuple):
    producto: Producto
    de_menos: int
    """Lo que le faltó al primer conteo."""
    nota: str


class Visto(NamedTuple):
    bien: Activo
    serie: str
    donde: str


# El fondo de caja: de cuánto y cuántos billetes. Lo demás son comprobantes por reponer.
FONDO = 25_000_00
BILLETES = ((500, 22), (200, 38), (100, 31), (50, 14), (20, 10))
VALES = (
    Vale(13, "T-88120", "Gasolina de la camioneta de servicio", 980_00),
    Vale(8, "P-3307", "Papelería de la oficina", 416_50),
    Vale(5, "E-50914", "Paquetería a un cliente", 385_50),
    Vale(2, "C-71026", "Casetas del camión de reparto", 618_00),
)
assert FONDO == sum(de * n * 100 for de, n in BILLETES) + sum(vale.importe for vale in VALES)

RECUENTOS = (
    Recuento(PRODUCTOS[4], 0, "Igual"),
    Recuento(PRODUCTOS[3], 0, "Igual"),
    Recuento(PRODUCTOS[5], 2, "Dos estaban en el mostrador: corregido"),
)
VISTOS = (
    Visto(LAPTOPS, "CP-2207-1 a CP-2207-6", "Oficina"),
    Visto(MONTACARGAS, "ME-4471-25", "Bodega"),
)


def contadas(libros: Libros, producto: Producto) -> int:
    """Falta una, que según el almacén está en reparación."""
    return libros.piezas[producto.clave] - (producto == LENTO)


# A qué hora fue cada cosa, el día del corte.
ARQUEO = "de 5:00 a 5:25 p. m."
CONTEO = "de 6:00 a 9:40 p. m."


def del_arqueo(corte: date) -> dict[str, str]:
    return {
        "Día y hora": f"{larga(corte)}, {ARQUEO}",
        "Contó": f"{AUXILIAR}, del despacho",
        "Estuvo presente": f"{CAJERA}, cajera y responsable del fondo",
        "Firmaron": f"{AUXILIAR}, {CAJERA} y {CONTADORA}, contadora",
    }


def del_conteo(libros: Libros) -> dict[str, str]:
    corte = libros.fechas.corte
    entrada = max((m for suyas in libros.entradas.values() for m in suyas), key=lambda m: m[0])
    salida = max((m for suyas in libros.salidas.values() for m in suyas), key=lambda m: m[0])
    return {
        "Día y hora": f"{larga(corte)}, {CONTEO}, con el almacén cerrado",
        "Contaron": f"{ALMACENISTA}, jefe del almacén, e {AYUDANTE}, su ayudante",
        "Presenció y recontó": f"{AUXILIAR}, del despacho",
        "Cómo está": "Una sola bodega, con llave; la mercancía, acomodada por clave",
        "Última entrada": f"Factura {entrada[1]}, del {larga(entrada[0])}",
        "Última salida": f"Factura {salida[1]}, del {larga(salida[0])}",
        "Firmaron": f"{ALMACENISTA} y {AUXILIAR}",
    }


def plan(corte: date) -> list[str]:
    """Lo que se acordó antes de ir: una visita al cierre no espera a que acabe la planeación."""
    return [
        f"Visita del {larga(corte)}. Plan del {larga(corte - timedelta(days=9))}.",
        f"Va: {AUXILIAR}. Aprobó: {SOCIO}.",
        "",
        "1. Arqueo del fondo fijo, sin avisar antes.",
        "2. Conteo completo del almacén, al cierre de operaciones y sin movimientos.",
        "3. Recuento de tres productos, escogidos ahí mismo.",
        "4. Apuntar la última entrada y la última salida, para el corte de documentos.",
        "5. Ver los bienes que se compraron en el año, con su número de serie.",
    ]
