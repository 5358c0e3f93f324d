"""Una empresa inventada que dio una balanza y mandó otra, y la cuenta que ningún área revisa. Lo que se dice sale de compararlas."""

from pathlib import Path
from typing import Any

from expediente.tiempos import ahora
from fuentes.balanzas import Balanza, Saldo, numero
from fuentes.balanzas.decir import pendiente
from fuentes.balanzas.revisar import cruzar
from fuentes.balanzas.rubros import por_preguntar

EJERCICIO = "2026"
MATERIALIDAD = {"global": 1_850_000, "ejecucion": 1_295_000, "trivial": 92_500, "base": "El 0.5 % de los ingresos."}
CUENTAS = {
    "1102-01 Banco del Valle": 3_482_115.4,
    "1105 Clientes": 12_904_377.15,
    "1801 Depósitos en garantía": 385_000,
    "2101 Proveedores": -9_118_204.87,
    "4101 Ventas": -7_653_287.68,
}
DE_MAS = {"1105 Clientes": 1_450_000, "4101 Ventas": -1_450_000}
RUBROS = [
    {
        "clave": "500",
        "nombre": "Efectivo en caja y bancos",
        "cuentas": [{"cuenta": "1102-01 Banco del Valle", "saldo": 3_482_115.4}],
    },
    {"clave": "4500", "nombre": "Otros activos y cargos diferidos"},
]


def _balanza(nombre: str, cuentas: dict[str, float], complementaria: bool = False) -> Balanza:
    suyas = {numero(uno.partition(" ")[0]): (uno, round(saldo * 100)) for uno, saldo in cuentas.items()}
    saldos = {cuenta: Saldo(centavos, True) for cuenta, (_, centavos) in suyas.items()}
    return Balanza(Path(nombre), saldos, {cuenta: uno for cuenta, (uno, _) in suyas.items()}, complementaria)


def ejemplo() -> dict[str, Any]:
    con_mas = {uno: saldo + DE_MAS.get(uno, 0) for uno, saldo in CUENTAS.items()}
    meses = {"01": "enero", "02": "febrero", "03": "marzo", "04": "abril", "05": "mayo"}
    dio = {
        mes: _balanza(f"Balanza {nombre} 2026.xlsx", CUENTAS if mes < "03" else con_mas)
        for mes, nombre in meses.items()
    }
    mando = {
        mes: _balanza(f"AAA010101AAA2026{mes}BN.xml", CUENTAS, complementaria=mes == "03")
        for mes in ("01", "02", "03", "04")
    }
    (tarjeta,) = por_preguntar(RUBROS, dio["05"], {"1801": "184"}, MATERIALIDAD["trivial"], ()).values()
    return {
        "pendiente": pendiente(cruzar(EJERCICIO, dio, mando), MATERIALIDAD),
        "tarjeta": tarjeta,
        "materialidad": {**MATERIALIDAD, "desde": ahora()},
    }
