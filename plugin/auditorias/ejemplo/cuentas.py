"""Las cuentas de la balanza del ejemplo: en qué área va cada una, y los papeles que la revisan."""

from typing import Any

from auditorias.ejemplo.cedulas.caso import Caso
from auditorias.ejemplo.empresa import CUENTAS

_GASTOS = ("800", "Gastos de operación")
_ALTAS = "Altas del ejercicio"
_DEPRECIACION = "Cálculo de la depreciación"
_FISCAL = "Conciliación contable y fiscal"
_IVA = "IVA por mes"

_LA_REVISAN: dict[str, tuple[str, ...]] = {
    "1101": ("500", "Arqueo de caja"),
    "1102-01": ("500", "Conciliaciones bancarias", "Confirmaciones de bancos"),
    "1102-02": ("500", "Conciliaciones bancarias", "Confirmaciones de bancos"),
    "1105": ("510", "Antigüedad de saldos", "Confirmaciones de clientes", "Cobros posteriores al corte"),
    "1106": ("510", "Estimación de cobro dudoso"),
    "1108": ("700", _IVA),
    "1109": ("700", _IVA),
    "1110": ("520", "Toma física", "Valuación a costo promedio", "Mercancía de lento movimiento"),
    "1116": ("700", "Pagos provisionales de ISR"),
    "1201": ("530", _ALTAS, _DEPRECIACION, "Propiedad de los vehículos"),
    "1202": ("530", _ALTAS, _DEPRECIACION),
    "1203": ("530", _ALTAS, _DEPRECIACION),
    "1209": ("530", _DEPRECIACION),
    "2101": ("600", "Proveedores por factura", "Pasivos no registrados"),
    "2103": ("700", "ISR retenido a los empleados"),
    "2104": ("700", _IVA),
    "2105": ("700", _IVA),
    "2106": ("700", _IVA),
    "2107": ("700", _FISCAL),
    "2108": ("700", _FISCAL),
    "2109": ("600", "Cuotas del IMSS"),
    "2110": ("600", "Préstamo bancario"),
    "3101": ("600", "Capital contable"),
    "3102": ("600", "Capital contable"),
    "3103": ("600", "Capital contable"),
    "4101": ("800", "Ingresos contra facturas", "Corte de ventas", "Notas de crédito posteriores"),
    "4102": ("800", "Notas de crédito posteriores"),
    "5101": ("520", "Costo de ventas"),
    "6102": ("600", "Cuotas del IMSS"),
    "6108": ("530", _DEPRECIACION),
    "6109": ("510", "Estimación de cobro dudoso"),
    "8101": ("700", _FISCAL),
}


def cuentas_de(area: str, caso: Caso) -> list[dict[str, Any]]:
    """Las demás, que son pocas y chicas, las ve la sumaria de su área o los gastos de operación."""
    dichas = []
    for numero, cuenta in CUENTAS.items():
        suya, *papeles = _LA_REVISAN.get(numero) or (_GASTOS if cuenta.area == "800" else (cuenta.area,))
        if suya == area and (saldo := caso.saldo(numero)):
            dichas.append({"cuenta": f"{numero} {cuenta.nombre}", "saldo": saldo, "papeles": papeles})
    return dichas
