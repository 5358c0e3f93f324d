"""Los libros de la empresa, movimiento por movimiento, desde enero hasta el corte.

    libros = Libros(Fechas(date.today()))
    libros.saldo("1105")                # en centavos; lo que se debe, en negativo
    libros.movimientos("1102-01")       # los de esa cuenta, por fecha

Siempre salen los mismos para el mismo corte.
"""

from collections import defaultdict
from collections.abc import Callable, Iterable
from datetime import date, timedelta
from random import Random
from typing import NamedTuple

from auditorias.ejemplo.empresa import (
    ACTIVOS,
    ARRENDADOR,
    CLIENTES,
    LAPTOPS,
    LENTO,
    MONTACARGAS,
    MOROSO,
    PRODUCTOS,
    PROVEEDORES,
    TRANSPORTISTA,
    Activo,
    Producto,
    Tercero,
)
from auditorias.ejemplo.fechas import Fechas, fin_de_mes

IVA = 16
ISR = 30
PTU = 10
SUELDOS = 742_000_00
ISR_DE_SUELDOS = 96_460_00
IMSS = 148_400_00
INTERES_MENSUAL = 0.0115
PAGO_A_CAPITAL = 100_000_00
ESTIMACION = "Estimación de cobro dudoso"
# Lo que está en el banco y los libros no tienen.
# La comisión del último mes: las demás sí se asentaron.
COMISION = 2_320_00
DEPOSITO_SIN_DUENO = 46_400_00


class Anual(NamedTuple):
    """Lo que se declaró de un año: de ahí sale el coeficiente de los pagos provisionales."""

    ingresos: int
    utilidad: int
    """La fiscal: ya sin la PTU que se pagó ese año."""
    ptu_pagada: int
    a_cargo: int

    @property
    def coeficiente(self) -> float:
        return round(self.utilidad / self.ingresos, 4)

    @property
    def base_de_ptu(self) -> int:
        """Ahí no se resta la que se pagó."""
        return self.utilidad + self.ptu_pagada

    @property
    def ptu(self) -> int:
        return self.base_de_ptu * PTU // 100


# Por cuántos años hace. La del año pasado se presenta en marzo: antes se usa la de hace dos.
_LA_DE_ANTES = Anual(66_400_000_00, 4_634_720_00, 428_280_00, 301_200_00)
ANUALES = {1: Anual(71_250_000_00, 5_073_000_00, _LA_DE_ANTES.ptu, 386_250_00), 2: _LA_DE_ANTES}
# La del año pasado, que se paga en mayo.
PTU_DE_ANTES = ANUALES[1].ptu


class Movimiento(NamedTuple):
    fecha: date
    poliza: str
    cuenta: str
    concepto: str
    importe: int
    """Cargo; el abono, en negativo."""
    en_el_banco: date
    """Cuándo lo vio el banco."""


class Factura(NamedTuple):
    folio: str
    fecha: date
    de: Tercero
    vence: date
    partidas: tuple[tuple[Producto, int, int], ...]
    """Producto, piezas e importe."""
    subtotal: int
    iva: int

    @property
    def total(self) -> int:
        return self.subtotal + self.iva

    @property
    def piezas(self) -> int:
        return sum(piezas for _, piezas, _ in self.partidas)


class Fiscal(NamedTuple):
    """De la utilidad contable, antes de ISR y PTU, a la base de los dos."""

    utilidad: int
    no_deducibles: int
    estimacion: int
    ptu_pagada: int

    @property
    def base_de_ptu(self) -> int:
        return self.utilidad + self.no_deducibles + self.estimacion

    @property
    def resultado(self) -> int:
        return self.base_de_ptu - self.ptu_pagada

    @property
    def isr(self) -> int:
        """En pesos enteros, como se declara."""
        return round(self.resultado * ISR / 10_000) * 100

    @property
    def ptu(self) -> int:
        return round(self.base_de_ptu * PTU / 10_000) * 100


class Libros:
    def __init__(self, fechas: Fechas) -> None:
        self.fechas = fechas
        self.iniciales: dict[str, int] = defaultdict(int)
        self.diario: dict[str, list[Movimiento]] = defaultdict(list)
        """Los movimientos de cada cuenta."""
        self.ventas: list[Factura] = []
        self.compras: list[Factura] = []
        self.cobradas: dict[str, date] = {}
        self.pagadas: dict[str, date] = {}
        self.piezas: dict[str, int] = {}
        self.valor: dict[str, int] = {}
        self.entradas: dict[str, list[tuple[date, str, int, int]]] = defaultdict(list)
        self.salidas: dict[str, list[tuple[date, str, int, int]]] = defaultdict(list)
        self.activos: list[Activo] = [*ACTIVOS]
        self.iva_del_mes: dict[int, tuple[int, int]] = {}
        self._azar = Random(1410)
        self._agenda: dict[date, list[Callable[[date], None]]] = defaultdict(list)
        self._polizas: dict[str, int] = defaultdict(int)
        self._abrir()
        for dia in self._dias():
            for pendiente in self._agenda.pop(dia, ()):
                pendiente(dia)
            self._del_dia(dia)
        self._cerrar()

    # ---- Lo que se le pregunta ----

    def saldo(self, cuenta: str, hasta: date | None = None) -> int:
        """El de esa cuenta y sus subcuentas."""
        suyos = (m for c, de_ella in self.diario.items() if c.startswith(cuenta) for m in de_ella)
        return sum(v for c, v in self.iniciales.items() if c.startswith(cuenta)) + sum(
            m.importe for m in suyos if hasta is None or m.fecha <= hasta
        )

    def movimientos(self, cuenta: str, mes: int | None = None) -> list[Movimiento]:
        return [m for m in self.diario.get(cuenta, ()) if mes in (None, m.fecha.month)]

    def cargos(self, cuenta: str) -> int:
        return sum(m.importe for m in self.movimientos(cuenta) if m.importe > 0)

    def abonos(self, cuenta: str) -> int:
        return -sum(m.importe for m in self.movimientos(cuenta) if m.importe < 0)

    def del_mes(self, cuenta: str, mes: int) -> int:
        return sum(m.importe for m in self.movimientos(cuenta, mes))

    def vendido(self, mes: int | None = None) -> dict[Producto, tuple[int, int]]:
        """Piezas e importe de cada producto, ese mes o en todo el año."""
        suyas: dict[Producto, tuple[int, int]] = dict.fromkeys((*PRODUCTOS, LENTO), (0, 0))
        for venta in self.ventas:
            if venta.fecha.year == self.fechas.ano and mes in (None, venta.fecha.month):
                for producto, piezas, importe in venta.partidas:
                    suyas[producto] = (suyas[producto][0] + piezas, suyas[producto][1] + importe)
        return suyas

    def utilidad(self) -> int:
        """La del ejercicio, ya con ISR y PTU."""
        return -sum(self.saldo(clase) for clase in "45678")

    def por_cobrar(self) -> list[Factura]:
        return [f for f in self.ventas if f.folio not in self.cobradas]

    def por_pagar(self) -> list[Factura]:
        return [f for f in self.compras if f.folio not in self.pagadas]

    def meses(self) -> range:
        return range(1, self.fechas.corte.month + 1)

    def depreciacion(self, activo: Activo) -> tuple[int, int]:
        """La acumulada al empezar el año y la del ejercicio hasta el corte."""
        mensual, usados = activo.costo * activo.tasa / 1200, self._usados(activo)
        todos = usados + self.meses_de_uso(activo)
        return round(mensual * usados), round(mensual * todos) - round(mensual * usados)

    @staticmethod
    def _usados(activo: Activo) -> int:
        antes, mes = activo.compra
        return min(antes * 12 - mes, 1200 // activo.tasa) if antes else 0

    def meses_de_uso(self, activo: Activo) -> int:
        """Los completos de este ejercicio, mientras le quede algo por depreciar."""
        antes, mes = activo.compra
        estos = self.fechas.corte.month - (0 if antes else mes)
        return max(0, min(estos, 1200 // activo.tasa - self._usados(activo)))

    # ---- Asentar ----

    def _asentar(
        self, dia: date, tipo: str, concepto: str, partidas: dict[str, int], en_el_banco: date | None = None
    ) -> None:
        assert sum(partidas.values()) == 0, (concepto, partidas)
        self._polizas[tipo] += 1
        poliza = f"{tipo}-{self._polizas[tipo]:04d}"
        for cuenta, importe in partidas.items():
            if importe:
                suyo = Movimiento(dia, poliza, cuenta, concepto, importe, en_el_banco or dia)
                self.diario[cuenta].append(suyo)

    def _dias(self) -> Iterable[date]:
        dia = self.fechas.inicio
        while dia <= self.fechas.corte:
            yield dia
            dia += timedelta(days=1)

    def _abrir(self) -> None:
        inicio, iniciales = self.fechas.inicio, self.iniciales
        for producto in (*PRODUCTOS, LENTO):
            self.piezas[producto.clave] = producto.existencia
            self.valor[producto.clave] = producto.existencia * producto.costo
        iniciales["1110"] = sum(self.valor.values())
        for activo in ACTIVOS:
            iniciales[activo.cuenta] += activo.costo
            iniciales["1209"] -= self.depreciacion(activo)[0]
        for n in range(14, 0, -1):
            cliente, producto = CLIENTES[n * 3 % len(CLIENTES)], PRODUCTOS[n % 4]
            fecha, cuantas = inicio - timedelta(days=2 * n + 1), 14 + n
            partidas = ((producto, cuantas, cuantas * producto.precio),)
            self._facturar(f"A-{980 - n}", fecha, cliente, partidas)
        for n, proveedor in enumerate(PROVEEDORES, 1):
            producto = next(p for p in PRODUCTOS if p.proveedor == proveedor)
            cuantas = producto.existencia * 3 // 4
            partidas = ((producto, cuantas, cuantas * producto.costo),)
            fecha = inicio - timedelta(days=6 * n)
            self._comprar(f"{proveedor.rfc[:3]}-{4410 + n}", fecha, proveedor, partidas)
        iniciales["1105"] = sum(f.total for f in self.ventas)
        iniciales["2105"] = -sum(f.iva for f in self.ventas)
        iniciales["2101"] = -sum(f.total for f in self.compras)
        iniciales["1109"] = sum(f.iva for f in self.compras)
        iniciales |= {
            "1101": 25_000_00,
            "1102-01": 4_318_642_17,
            "1102-02": 1_206_905_40,
            "1106": -120_000_00,
            "2103": -ISR_DE_SUELDOS,
            "2106": -214_380_00,
            "2107": -386_250_00,
            "2108": -PTU_DE_ANTES,
            "2109": -IMSS,
            "2110": -3_600_000_00,
            "3101": -5_000_000_00,
            "3102": -640_000_00,
        }
        iniciales["3103"] = -sum(iniciales.values())

    # ---- Cada día ----

    def _del_dia(self, dia: date) -> None:
        mes, ultimo = dia.month, fin_de_mes(dia.year, dia.month)
        if dia.day in (3, 18):
            self._surtir(dia)
        if dia.day in (5, 8, 12, 16, 20, 24, 27):
            self._vender(dia)
        if dia.day == 10:
            self._gastos(dia)
        if dia.day == 15 or dia == ultimo:
            self._nomina(dia)
        if dia.day == 17:
            self._impuestos(dia)
        if dia.day == 20:
            interes = round(-self.saldo("2110") * INTERES_MENSUAL)
            pago = {"2110": PAGO_A_CAPITAL, "7101": interes, "1102-02": -PAGO_A_CAPITAL - interes}
            self._asentar(dia, "E", "Pago del préstamo y sus intereses", pago)
        if dia.day == 21:
            traspaso = {"1102-02": 150_000_00, "1102-01": -150_000_00}
            self._asentar(dia, "D", "Traspaso entre cuentas propias", traspaso)
        for activo, cual in ((LAPTOPS, 2), (MONTACARGAS, 4)):
            if (mes, dia.day) == (cual, 14):
                self.activos.append(activo)
                self._pagar(dia, f"Compra: {activo.nombre.lower()}", {activo.cuenta: activo.costo})
        if (mes, dia.day) == (3, 28):
            pago = {"2107": 386_250_00, "1102-01": -386_250_00}
            self._asentar(dia, "E", "ISR del ejercicio anterior", pago)
        if (mes, dia.day) == (5, 26):
            pago = {"2108": PTU_DE_ANTES, "1102-01": -PTU_DE_ANTES}
            self._asentar(dia, "E", "PTU del ejercicio anterior", pago)
        if dia == ultimo:
            self._fin_de_mes(dia)

    def _pagar(self, dia: date, concepto: str, gasto: dict[str, int], en_el_banco: date | None = None) -> None:
        """De contado, con su IVA."""
        importe = sum(gasto.values())
        iva = round(importe * IVA / 100)
        partidas = {**gasto, "1108": iva, "1102-01": -importe - iva}
        self._asentar(dia, "E", concepto, partidas, en_el_banco)

    def _gastos(self, dia: date) -> None:
        self._pagar(dia, f"Renta de la bodega, {ARRENDADOR.nombre}", {"6103": 138_000_00})
        self._pagar(dia, f"Fletes, {TRANSPORTISTA.nombre}", {"6104": self._azar.randrange(78, 112) * 1000_00})
        self._pagar(dia, "Luz, agua e internet", {"6105": self._azar.randrange(31_000, 44_000) * 100})
        self._pagar(dia, "Honorarios contables y legales", {"6106": 48_000_00})
        if dia.month == 1:
            self._pagar(dia, "Póliza anual de seguros", {"1115": 216_000_00})
        if dia.month in (3, 8):
            multa = {"6110": 18_460_00, "1102-01": -18_460_00}
            self._asentar(dia, "E", "Recargos y gastos sin comprobante", multa)

    def _nomina(self, dia: date) -> None:
        bruto, retenido = SUELDOS // 2, ISR_DE_SUELDOS // 2
        pago = {"6101": bruto, "2103": -retenido, "1102-01": retenido - bruto}
        self._asentar(dia, "N", f"Nómina de la quincena al {dia.day}/{dia.month:02d}", pago)

    def _impuestos(self, dia: date) -> None:
        # A favor, se acredita contra los meses que siguen.
        iva = max(0, -self.saldo("2106"))
        retenido = -self.saldo("2103", date(dia.year, dia.month, 1) - timedelta(days=1))
        self._asentar(dia, "E", "Pago de IVA del mes anterior", {"2106": iva, "1102-01": -iva})
        pago = {"2103": retenido, "2109": IMSS, "1102-01": -retenido - IMSS}
        self._asentar(dia, "E", "ISR retenido y cuotas del IMSS del mes anterior", pago)
        if dia.month > 1:
            provisional = self.provisional(dia.month - 1)
            pago = {"1116": provisional, "1102-01": -provisional}
            self._asentar(dia, "E", "Pago provisional de ISR del mes anterior", pago)

    def ingresos(self, hasta_el_mes: int) -> int:
        hasta = fin_de_mes(self.fechas.ano, hasta_el_mes)
        return -self.saldo("41", hasta)

    @staticmethod
    def anual(mes: int) -> Anual:
        """La última que ya se presentó al hacer el pago provisional de ese mes."""
        return ANUALES[2 if mes < 3 else 1]

    def favor_de_antes(self, mes: int) -> int:
        """El IVA a favor de los meses anteriores que ese mes todavía se acredita, en negativo."""
        favor = 0
        for trasladado, acreditable in (self.iva_del_mes[m] for m in range(1, mes)):
            favor = min(0, favor + trasladado - acreditable)
        return favor

    @staticmethod
    def ptu_que_resta(mes: int) -> int:
        """Lo acumulado hasta ese mes de la que se pagó en el año: se resta en ocho partes, de mayo a diciembre."""
        return PTU_DE_ANTES * max(0, mes - 4) // 8

    def provisional(self, mes: int) -> int:
        """El de ese mes, en pesos enteros: lo acumulado menos lo de los meses anteriores."""

        def acumulado(hasta: int) -> int:
            if not hasta:
                return 0
            utilidad = self.ingresos(hasta) * self.anual(hasta).coeficiente - self.ptu_que_resta(hasta)
            return round(utilidad * ISR / 100 / 100) * 100

        return acumulado(mes) - acumulado(mes - 1)

    # ---- Mercancía ----

    def _facturar(
        self, folio: str, dia: date, cliente: Tercero, partidas: Iterable[tuple[Producto, int, int]]
    ) -> Factura:
        partidas = tuple(partidas)
        subtotal = sum(importe for _, _, importe in partidas)
        vence = dia + timedelta(days=cliente.plazo)
        factura = Factura(folio, dia, cliente, vence, partidas, subtotal, round(subtotal * IVA / 100))
        self.ventas.append(factura)
        if cliente != MOROSO or dia < date(self.fechas.ano, 3, 1):
            tarde = self._azar.choice((0, 2, 5, 9))
            self._agenda[max(vence + timedelta(days=tarde), self.fechas.inicio)].append(
                lambda hoy: self._cobrar(hoy, factura)
            )
        return factura

    def _cobrar(self, dia: date, factura: Factura, en_el_banco: date | None = None) -> None:
        self.cobradas[factura.folio] = dia
        self._asentar(
            dia,
            "I",
            f"Cobro de la factura {factura.folio}, {factura.de.nombre}",
            {"1102-01": factura.total, "1105": -factura.total, "2105": factura.iva, "2104": -factura.iva},
            en_el_banco,
        )

    def _comprar(
        self, folio: str, dia: date, proveedor: Tercero, partidas: Iterable[tuple[Producto, int, int]]
    ) -> Factura:
        partidas = tuple(partidas)
        subtotal = sum(importe for _, _, importe in partidas)
        vence = dia + timedelta(days=proveedor.plazo)
        factura = Factura(folio, dia, proveedor, vence, partidas, subtotal, round(subtotal * IVA / 100))
        self.compras.append(factura)
        self._agenda[vence].append(lambda hoy: self._pagar_compra(hoy, factura))
        return factura

    def _pagar_compra(self, dia: date, factura: Factura) -> None:
        self.pagadas[factura.folio] = dia
        pago = {"2101": factura.total, "1102-01": -factura.total, "1108": factura.iva, "1109": -factura.iva}
        self._asentar(dia, "E", f"Pago de la factura {factura.folio}, {factura.de.nombre}", pago)

    def _surtir(self, dia: date) -> None:
        """Cada proveedor repone lo que se vendió; sube un poco cada mes."""
        for proveedor in PROVEEDORES:
            partidas = []
            for producto in PRODUCTOS:
                faltan = producto.existencia - self.piezas[producto.clave]
                if producto.proveedor == proveedor and faltan > 0:
                    costo = round(producto.costo * (1 + 0.004 * dia.month) / 100) * 100
                    partidas.append((producto, faltan, faltan * costo))
            if not partidas:
                continue
            folio = f"{proveedor.rfc[:3]}-{4500 + dia.month * 7 + dia.day // 6}"
            factura = self._comprar(folio, dia, proveedor, partidas)
            for producto, piezas, importe in partidas:
                self.piezas[producto.clave] += piezas
                self.valor[producto.clave] += importe
                self.entradas[producto.clave].append((dia, folio, piezas, importe))
            compra = {"1110": factura.subtotal, "1109": factura.iva, "2101": -factura.total}
            self._asentar(dia, "D", f"Compra de mercancía, factura {folio}, {proveedor.nombre}", compra)

    def _vender(self, dia: date) -> None:
        cliente = self._azar.choice(CLIENTES)
        if (dia.month, dia.day) == (3, 12):
            cliente = MOROSO  # Fue la última: dejó de pagar.
        elif cliente == MOROSO and dia.month >= 3:
            cliente = CLIENTES[0]
        partidas, costo = [], 0
        folio = f"A-{966 + len(self.ventas)}"
        for producto in self._azar.sample(PRODUCTOS, 3):
            piezas = min(self.piezas[producto.clave], self._azar.randrange(2, 4 + producto.existencia // 4))
            if piezas:
                suyo = self._sacar(producto, piezas, dia, folio)
                partidas.append((producto, piezas, piezas * producto.precio))
                costo += suyo
        if (dia.month, dia.day) == (2, 20):
            partidas.append((LENTO, 3, 3 * LENTO.precio))
            costo += self._sacar(LENTO, 3, dia, folio)
        factura = self._facturar(folio, dia, cliente, partidas)
        venta = {"1105": factura.total, "4101": -factura.subtotal, "2105": -factura.iva}
        self._asentar(dia, "D", f"Venta, factura {folio}, {cliente.nombre}", venta)
        self._asentar(dia, "D", f"Costo de la factura {folio}", {"5101": costo, "1110": -costo})

    def _sacar(self, producto: Producto, piezas: int, dia: date, folio: str) -> int:
        """A costo promedio."""
        clave = producto.clave
        costo = round(self.valor[clave] * piezas / self.piezas[clave])
        self.piezas[clave] -= piezas
        self.valor[clave] -= costo
        self.salidas[clave].append((dia, folio, piezas, costo))
        return costo

    # ---- Al cerrar ----

    def _fin_de_mes(self, dia: date) -> None:
        if dia == self.fechas.corte:
            self._ultimo_dia(dia)
        else:
            comision = {"7101": COMISION, "1102-01": -COMISION}
            self._asentar(dia, "E", "Comisiones bancarias", comision)
        self._asentar(dia, "D", "Cuotas del IMSS del mes", {"6102": IMSS, "2109": -IMSS})
        self._asentar(dia, "D", "Seguro del mes", {"6107": 18_000_00, "1115": -18_000_00})
        trasladado, acreditable = -self.saldo("2104"), self.saldo("1108")
        self.iva_del_mes[dia.month] = (trasladado, acreditable)
        neto = {"2104": trasladado, "1108": -acreditable, "2106": acreditable - trasladado}
        self._asentar(dia, "D", "Determinación del IVA del mes", neto)

    def _ultimo_dia(self, dia: date) -> None:
        """Lo que los libros ya tienen y el banco ve después."""
        cobro = next(f for f in self.por_cobrar() if f.de != MOROSO)
        self._cobrar(dia, cobro, dia + timedelta(days=1))
        cheque = f"Cheque 1187, {TRANSPORTISTA.nombre}"
        self._pagar(dia, cheque, {"6104": 36_500_00}, dia + timedelta(days=4))

    def _cerrar(self) -> None:
        corte = self.fechas.corte
        depreciacion = sum(self.depreciacion(activo)[1] for activo in self.activos)
        self._asentar(corte, "D", "Depreciación del ejercicio", {"6108": depreciacion, "1209": -depreciacion})
        self._asentar(corte, "D", ESTIMACION, {"6109": 60_000_00, "1106": -60_000_00})
        self.fiscal = Fiscal(
            utilidad=-sum(self.saldo(c) for c in "4567"),
            no_deducibles=self.saldo("6110"),
            estimacion=self.saldo("6109"),
            ptu_pagada=self.cargos("2108"),
        )
        isr, ptu = self.fiscal.isr, self.fiscal.ptu
        self._asentar(corte, "D", "Provisión de ISR", {"8101": isr, "2107": -isr})
        self._asentar(corte, "D", "Provisión de PTU", {"6111": ptu, "2108": -ptu})


def pesos(centavos: int) -> float:
    return centavos / 100


def dinero(centavos: int) -> str:
    return f"${centavos / 100:,.2f}"
