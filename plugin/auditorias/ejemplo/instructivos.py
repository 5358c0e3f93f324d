"""Cómo se hacen algunos papeles del ejemplo: lo que lee quien los hace y con lo que se explican al revisarlos."""

from pathlib import Path
from typing import NamedTuple


class Instructivo(NamedTuple):
    comprueba: str
    normas: str
    documentos: str
    pasos: tuple[str, ...]
    trampa: str


INSTRUCTIVOS = {
    "Revisión analítica": Instructivo(
        "que ningún mes se sale de lo normal en ventas, costo y gastos sin una razón",
        "NIA 520; NIA 315",
        "La balanza de cada mes del periodo.",
        (
            "Saca el promedio mensual de cada cuenta de resultados.",
            "Compara cada mes con su promedio.",
            "Lo que se aparte más que la materialidad de ejecución se explica con su documento.",
        ),
        "Un gasto anual registrado en un solo mes parece raro y no lo es: búscalo en el año pasado.",
    ),
    "Conciliaciones bancarias": Instructivo(
        "que el saldo de cada cuenta de banco existe, es de la empresa y es el que dicen los libros",
        "NIA 505; NIA 500; NIF C-1",
        "El estado de cuenta del corte, el del mes siguiente y la balanza.",
        (
            "Compara el saldo del banco con el de la balanza, cuenta por cuenta.",
            "Sigue una por una las partidas que están en un lado y no en el otro.",
            "Busca en el mes siguiente lo que el banco todavía no veía.",
        ),
        "Un cheque viejo sin cobrar no está en tránsito: pregunta si se canceló.",
    ),
    "Antigüedad de saldos": Instructivo(
        "que lo que deben los clientes se puede cobrar, según cuánto lleva vencido",
        "NIA 540; NIA 500; NIF C-3",
        "La antigüedad de saldos por factura y la balanza del corte.",
        (
            "Suma las facturas por cliente y compáralas con la balanza.",
            "Acomódalas por los días que llevan vencidas.",
            "Lo que pase de noventa días se pregunta, cliente por cliente.",
        ),
        "Un abono sin aplicar hace ver viejo a un cliente que sí paga.",
    ),
    "Valuación a costo promedio": Instructivo(
        "que la mercancía vale en libros lo que de verdad costó",
        "NIA 500; NIA 501; NIF C-4",
        "Las existencias valuadas, las entradas y salidas del almacén y las facturas de compra.",
        (
            "Escoge los artículos de mayor importe.",
            "Vuelve a calcular su costo promedio con sus facturas.",
            "Compara con el costo de las existencias y persigue la diferencia.",
        ),
        "El flete y los gastos de importación también son costo: si van a gastos, el promedio sale bajo.",
    ),
    "Mercancía de lento movimiento": Instructivo(
        "que no se guarda como buena mercancía que ya nadie compra",
        "NIA 540; NIF C-4",
        "Las entradas y salidas del almacén y las existencias valuadas.",
        (
            "Cuenta cuántas piezas salieron de cada artículo en el periodo.",
            "Compara con las que hay: cuántos meses alcanzarían.",
            "Lo que pase de un año se revisa con quien vende.",
        ),
        "Una refacción obligatoria se mueve poco y no por eso vale menos.",
    ),
    "Altas del ejercicio": Instructivo(
        "que lo que se compró para usarse existe, es de la empresa y no es un gasto",
        "NIA 500; NIF C-6; LISR",
        "El auxiliar de activo fijo, las facturas y el pago de cada compra.",
        (
            "Toma todas las altas mayores que la materialidad de ejecución y una muestra de las demás.",
            "Compara cada una con su factura y su pago.",
            "Revisa que la tasa de depreciación sea la que le toca.",
        ),
        "Una reparación grande no es una compra, aunque la factura lo parezca.",
    ),
    "Préstamo bancario": Instructivo(
        "que se le debe al banco lo que dicen los libros, con sus intereses y en su plazo",
        "NIA 505; NIA 500; NIF C-19",
        "El contrato, la tabla de pagos y los estados de cuenta.",
        (
            "Vuelve a calcular el saldo con la tabla de pagos.",
            "Separa lo que se paga en los próximos doce meses.",
            "Revisa que se cumpla lo que el contrato pide.",
        ),
        "Si la empresa no cumplió algo del contrato, el banco puede cobrar todo de una vez: cambia el plazo.",
    ),
}


def dejar(trabajo: Path) -> None:
    carpeta = trabajo / "instructivos"
    carpeta.mkdir()
    for nombre, uno in INSTRUCTIVOS.items():
        (carpeta / f"{nombre}.md").write_text(_escrito(nombre, uno), encoding="utf-8")


def _escrito(nombre: str, uno: Instructivo) -> str:
    pasos = "\n".join(f"{n}. {paso}" for n, paso in enumerate(uno.pasos, 1))
    return f"""# {nombre}

- **Qué comprueba:** {uno.comprueba}.
- **Normas:** {uno.normas}

## Qué documentos hacen falta

{uno.documentos}

## Los pasos

{pasos}

## En qué se cae

{uno.trampa}
"""
