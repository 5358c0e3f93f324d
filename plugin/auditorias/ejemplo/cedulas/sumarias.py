"""Las sumarias: las cuentas de cada área al empezar el año y al corte, y por qué cambiaron. Juntas suman la balanza."""

from collections.abc import Callable
from typing import Any

from auditorias.ejemplo.cedulas.caso import SUMARIAS, Caso, Pedido, f, hoja, papel, renglon, resta, sumas
from auditorias.ejemplo.cedulas.variaciones import causas
from auditorias.ejemplo.empresa import BANCOS, CUENTAS
from auditorias.ejemplo.libros import pesos
from cimientos.formato.fuentes import Fuente

# El papel que comprueba cada cuenta; en él, su renglón se llama como ella.
SOPORTES = {
    "1101": "Arqueo de caja",
    **dict.fromkeys(BANCOS, "Conciliaciones bancarias"),
    "1110": "Valuación a costo promedio",
    **dict.fromkeys(("1201", "1202", "1203"), "Altas del ejercicio"),
    "1209": "Cálculo de la depreciación",
    "2101": "Proveedores por factura",
    "2110": "Préstamo bancario",
    "1116": "Pagos provisionales de ISR",
    **dict.fromkeys(("1109", "2105", "2106"), "IVA por mes"),
    **dict.fromkeys(("3101", "3102", "3103"), "Capital contable"),
    "4101": "Ingresos contra facturas",
    "5101": "Costo de ventas",
    "6108": "Cálculo de la depreciación",
    **dict.fromkeys(("6101", "6103", "6104", "6105", "6106", "7101"), "Revisión analítica"),
}
CONCLUSIONES = {
    "500": "El efectivo es el que dice la balanza, lo mismo que se concilió y se contó, salvo un depósito que los libros "
    "no tienen: está en “Conciliaciones bancarias”. Falta que el banco confirme la cuenta 7788.",
    "510": "El saldo de clientes es el de sus facturas. Todavía no se concluye si se va a cobrar: faltan tres "
    "confirmaciones y los cobros posteriores, y la estimación se está corrigiendo.",
    "520": "El inventario es el que dice la balanza. Se contó, y su costo se volvió a calcular. Si algo vale ya menos "
    "se ve en “Mercancía de lento movimiento”.",
    "530": "El activo fijo es el que dice la balanza. Creció por dos compras. Faltan la factura de una y las tarjetas "
    "de circulación de dos vehículos.",
    "600": "Los saldos son los de la balanza. Ya se comprobaron el capital y lo que se debe a los proveedores y al "
    "banco. Falta registrar el recibo que se halló en “Pasivos no registrados”.",
    "700": "Los saldos son los de la balanza. El IVA y los pagos provisionales se volvieron a calcular. Falta ver si "
    "hay ISR diferido.",
    "800": "Los ingresos y los gastos son los de la balanza. Las ventas, su costo y los gastos mayores ya se "
    "comprobaron. Faltan el corte de ventas y ver los gastos con sus facturas.",
}
assert CONCLUSIONES.keys() == SUMARIAS.keys()


def de(area: str) -> Callable[[Caso], Pedido]:
    return lambda caso: _Sumaria(caso, area).papel()


class _Sumaria:
    def __init__(self, caso: Caso, area: str) -> None:
        self.caso, self.area, libros = caso, area, caso.libros
        del_area = (cuenta for cuenta, suya in CUENTAS.items() if suya.area == area)
        self.cuentas = [cuenta for cuenta in del_area if libros.iniciales.get(cuenta) or libros.saldo(cuenta)]
        # Las de resultados empiezan el año en cero.
        self.de_antes = [cuenta for cuenta in self.cuentas if libros.iniciales.get(cuenta)]
        self.cambiaron = [c for c in self.cuentas if c < "4" and abs(self._variacion(c)) > caso.ejecucion]

    def _variacion(self, cuenta: str) -> int:
        return self.caso.libros.saldo(cuenta) - self.caso.libros.iniciales.get(cuenta, 0)

    def papel(self) -> Pedido:
        hizo = ["Se tomó el saldo de cada cuenta de la balanza del corte."]
        hojas = [self._cuentas()]
        if self.cambiaron:
            hizo.append(self.caso.se_explica("cambió"))
            hojas.append(self._variaciones())
        if self.de_antes:
            hizo.append("El saldo inicial se comparó, cuenta por cuenta, con el cierre dictaminado.")
            hojas.append(self._saldos_iniciales())
        return papel(
            f"Reunir las cuentas del área {self.caso.fechas.al_corte} y ver qué cambió desde el cierre anterior.",
            [*hizo, "Cada cuenta que ya se comprobó dice en qué papel."],
            CONCLUSIONES[self.area] + self._sin_comprobar(),
            *hojas,
        )

    def _sin_comprobar(self) -> str:
        """Las que ningún papel ha comprobado, por su nombre: la conclusión no puede callarlas."""
        *demas, ultima = [CUENTAS[cuenta].nombre for cuenta in self.cuentas if cuenta not in SOPORTES] or [""]
        juntas = f"{', '.join(demas)} {'e' if ultima.startswith('I') else 'y'} {ultima}" if demas else ultima
        return f" Sin comprobar todavía: {juntas}." if ultima else ""

    def _cuentas(self) -> dict[str, Any]:
        renglones = [
            renglon(
                self.caso.balanza(cuenta),
                cuenta,
                CUENTAS[cuenta].nombre,
                pesos(self.caso.libros.iniciales.get(cuenta, 0)),
                self.caso.saldo(cuenta),
                resta("D", "C"),
                None,
                f("=D{fila}+F{fila}") if cuenta in SOPORTES else None,
                marcas="✓ D" if cuenta in self.de_antes else "✓",
                soporte=(SOPORTES[cuenta], CUENTAS[cuenta].nombre) if cuenta in SOPORTES else None,
            )
            for cuenta in self.cuentas
        ]
        al_corte = f"Al corte de {self.caso.fechas.mes}"
        columnas = ["Cuenta", "Nombre", "Al empezar el año", al_corte, "Variación", "Ajustes", "Saldo auditado"]
        return hoja("Sumaria", columnas, renglones, total=sumas(" CDEFG"))

    def _variaciones(self) -> dict[str, Any]:
        por_que = causas(self.caso.libros, self.caso.documentos)
        renglones = [
            renglon(por_que[c][1], c, CUENTAS[c].nombre, f(f"={{Sumaria!E:{c}}}"), por_que[c][0], marcas="✓")
            for c in self.cambiaron
        ]
        return hoja("Variaciones", ["Cuenta", "Nombre", "Variación", "Por qué cambió"], renglones, total=False)

    def _saldos_iniciales(self) -> dict[str, Any]:
        """Contra el cierre que dictaminó el despacho."""
        renglones = [
            renglon(
                Fuente(self.caso.documentos.balanza_anterior, f"cuenta {cuenta}"),
                cuenta,
                CUENTAS[cuenta].nombre,
                f(f"={{Sumaria!C:{cuenta}}}"),
                pesos(self.caso.libros.iniciales[cuenta]),
                resta("C", "D"),
                marcas="D",
            )
            for cuenta in self.de_antes
        ]
        columnas = ["Cuenta", "Nombre", "Al empezar el año", "Cierre dictaminado", "Diferencia"]
        return hoja("Saldos iniciales", columnas, renglones)
