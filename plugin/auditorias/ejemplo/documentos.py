"""Los documentos del cliente, del equipo y del año pasado: archivos chicos de verdad, sacados de los libros.

Los papeles los citan por el nombre que les da `Documentos`, así que citan los que hay.
"""

from collections.abc import Iterator
from datetime import date
from io import BytesIO
from typing import Any

from openpyxl import Workbook
from openpyxl.styles import Font

from auditorias.ejemplo import cfdi, escritos
from auditorias.ejemplo.empresa import (
    ABOGADOS,
    AUXILIAR,
    BANCOS,
    BILLETES,
    COMPROBANTES,
    CUENTAS,
    FONDO,
    HONORARIOS_TARDE,
    LAPTOPS,
    LENTO,
    MOROSO,
    NOMBRE,
    PRODUCTOS,
    RFC,
)
from auditorias.ejemplo.fechas import fin_de_mes
from auditorias.ejemplo.libros import COMISION, DEPOSITO_SIN_DUENO, Factura, Libros, Movimiento, pesos
from auditorias.ejemplo.pdf import pdf
from expediente.dias import MESES, larga

Archivos = Iterator[tuple[str, bytes]]


def _dinero(centavos: int) -> str:
    return f"{centavos / 100:,.2f}"


def _libro(hoja: str, titulos: list[str], renglones: list[list[Any]], anchos: list[int]) -> bytes:
    """Como sale de un programa de contabilidad: sin adornos."""
    libro = Workbook()
    activa = libro.active
    activa.title = hoja
    activa.append([NOMBRE])
    activa.append([])
    activa.append(titulos)
    for celda in activa[3]:
        celda.font = Font(bold=True)
    for renglon in renglones:
        activa.append(renglon)
    for letra, ancho in zip("ABCDEFGHIJ", anchos, strict=False):
        activa.column_dimensions[letra].width = ancho
    for fila in activa.iter_rows(min_row=4):
        for celda in fila:
            if isinstance(celda.value, float):
                celda.number_format = "#,##0.00"
            elif isinstance(celda.value, date):
                celda.number_format = "dd/mm/yyyy"
    activa.freeze_panes = "A4"
    hecho = BytesIO()
    libro.save(hecho)
    return hecho.getvalue()


class Documentos:
    def __init__(self, libros: Libros) -> None:
        self.libros, self.fechas = libros, libros.fechas
        de = f"{self.fechas.mes} {self.fechas.ano}"
        self.balanza = f"Balanza de comprobación {de}.xlsx"
        self.auxiliar = f"Auxiliar de bancos {self.fechas.ano}.xlsx"
        self.por_mes = f"Auxiliar por mes {self.fechas.ano}.xlsx"
        self.clientes = f"Clientes por factura {de}.xlsx"
        self.proveedores = f"Proveedores por factura {de}.xlsx"
        self.existencias = f"Existencias valuadas {de}.xlsx"
        self.movimientos = f"Entradas y salidas del almacén {self.fechas.ano}.xlsx"
        self.activo = f"Relación de activo fijo {de}.xlsx"
        self.emitidas = f"Facturas emitidas {self.fechas.ano}.xlsx"
        self.nomina = f"Resumen de nómina {self.fechas.ano}.xlsx"
        self.renta = "Contrato de arrendamiento de la bodega.pdf"
        self.credito = "Contrato de crédito 7788.pdf"
        self.acta = "Acta constitutiva y poderes.pdf"
        self.laptops = f"Factura {LAPTOPS.nombre.lower()}.xml"
        self.conteo = f"Conteo físico del almacén {de}.pdf"
        self.arqueo = f"Arqueo de caja {de}.pdf"
        self.carta = "Carta del abogado.pdf"
        self.abogado = f"Recibo de {ABOGADOS.nombre.replace('.', '')}.pdf"
        self.posteriores = "Movimientos posteriores 4521.pdf"
        self.confirmacion = "Confirmación Banco del Valle Inventado.pdf"
        self.dictamen = f"Informe del auditor {self.fechas.ano - 1}.pdf"
        self.balanza_anterior = f"Balanza dictaminada {self.fechas.ano - 1}.xlsx"

    def estado_de_cuenta(self, cuenta: str, mes: int) -> str:
        return f"Estado de cuenta {CUENTAS[cuenta].nombre[-4:]} {MESES[mes - 1]} {self.fechas.ano}.pdf"

    def declaracion(self, mes: int) -> str:
        return f"Declaración de impuestos {MESES[mes - 1]} {self.fechas.ano}.pdf"

    def factura(self, factura: Factura) -> str:
        return f"Factura {factura.folio}.xml"

    # ---- Los del cliente ----

    def del_cliente(self) -> Archivos:
        libros = self.libros
        yield f"Contabilidad/{self.balanza}", self._balanza()
        yield f"Contabilidad/{self.auxiliar}", self._auxiliar()
        yield f"Contabilidad/{self.por_mes}", self._por_mes()
        for cuenta in BANCOS:
            for mes in libros.meses():
                yield f"Bancos/{self.estado_de_cuenta(cuenta, mes)}", self._estado_de_cuenta(cuenta, mes)
        yield f"Bancos/{self.posteriores}", self._posteriores()
        yield f"Clientes/{self.clientes}", self._cartera(libros.por_cobrar(), "Cliente")
        yield f"Clientes/{self.emitidas}", self._emitidas()
        for venta in libros.ventas[-6:]:
            yield f"Clientes/Facturas/{self.factura(venta)}", cfdi.de_venta(venta)
        yield f"Proveedores/{self.proveedores}", self._cartera(libros.por_pagar(), "Proveedor")
        yield f"Almacén/{self.existencias}", self._existencias()
        yield f"Almacén/{self.movimientos}", self._movimientos()
        yield f"Activo fijo/{self.activo}", self._activo()
        yield f"Activo fijo/{self.laptops}", cfdi.de_las_laptops(self.fechas.ano)
        for mes in libros.meses():
            if mes < self.fechas.corte.month:
                yield f"Impuestos/{self.declaracion(mes)}", self._declaracion(mes)
        yield f"Nómina/{self.nomina}", self._nomina()
        yield f"Contratos/{self.renta}", escritos.renta(self.fechas.ano)
        yield f"Contratos/{self.credito}", escritos.credito()
        yield f"Contratos/{self.acta}", escritos.acta()

    def _balanza(self) -> bytes:
        renglones = []
        for cuenta, (nombre, _) in CUENTAS.items():
            inicial, final = self.libros.iniciales.get(cuenta, 0), self.libros.saldo(cuenta)
            if not (inicial or final or self.libros.cargos(cuenta)):
                continue
            mov = (self.libros.cargos(cuenta), self.libros.abonos(cuenta))
            renglones.append([cuenta, nombre, *map(pesos, (inicial, *mov, final))])
        titulos = ["Cuenta", "Nombre", "Saldo inicial", "Cargos", "Abonos", "Saldo final"]
        return _libro("Balanza", titulos, renglones, [12, 44, 18, 18, 18, 18])

    def _auxiliar(self) -> bytes:
        renglones = []
        for cuenta in BANCOS:
            saldo = self.libros.iniciales[cuenta]
            for m in self.libros.movimientos(cuenta):
                saldo += m.importe
                renglones.append([cuenta, m.fecha, m.poliza, m.concepto, pesos(m.importe), pesos(saldo)])
        titulos = ["Cuenta", "Fecha", "Póliza", "Concepto", "Importe", "Saldo"]
        return _libro("Auxiliar", titulos, renglones, [12, 12, 12, 70, 18, 18])

    def _por_mes(self) -> bytes:
        libros, renglones = self.libros, []
        for mes in libros.meses():
            ventas = libros.ingresos(mes) - (libros.ingresos(mes - 1) if mes > 1 else 0)
            entregado = sum(m.importe for m in libros.movimientos("2103", mes) if m.importe > 0)
            renglones.append([MESES[mes - 1], *map(pesos, (ventas, *libros.iva_del_mes[mes], entregado))])
        titulos = ["Mes", "Ventas", "IVA cobrado", "IVA pagado", "ISR retenido que se entregó"]
        return _libro("Por mes", titulos, renglones, [14, 18, 18, 18, 28])

    def en_el_banco(self, cuenta: str, mes: int) -> list[tuple[date, str, int]]:
        """Los movimientos como los vio el banco ese mes."""
        suyos = [
            (m.en_el_banco, _como_lo_dice_el_banco(m), m.importe)
            for m in self.libros.movimientos(cuenta)
            if m.en_el_banco.month == mes and m.en_el_banco <= self.fechas.corte
        ]
        if cuenta == BANCOS[0] and mes == self.fechas.corte.month:
            suyos.append(
                (date(self.fechas.ano, mes, 22), "Depósito en efectivo, suc. León", DEPOSITO_SIN_DUENO)
            )
            suyos.append((self.fechas.corte, "Comisión por manejo de cuenta", -COMISION))
        return sorted(suyos, key=lambda m: m[0])

    def saldo_en_el_banco(self, cuenta: str, mes: int) -> int:
        hasta = (self.en_el_banco(cuenta, m) for m in range(1, mes + 1))
        return self.libros.iniciales[cuenta] + sum(importe for suyos in hasta for _, _, importe in suyos)

    def _estado_de_cuenta(self, cuenta: str, mes: int) -> bytes:
        banco = CUENTAS[cuenta].nombre.split(",")[0]
        movimientos = self.en_el_banco(cuenta, mes)
        saldo = self.saldo_en_el_banco(cuenta, mes) - sum(importe for _, _, importe in movimientos)
        ultimo = fin_de_mes(self.fechas.ano, mes)
        renglones = [
            f"Cliente: {NOMBRE}   RFC {RFC}",
            f"Cuenta de cheques con terminación {CUENTAS[cuenta].nombre[-4:]}, en pesos",
            f"Periodo: del 1 al {larga(ultimo)}",
            "",
            f"{'Fecha':<7}{'Concepto':<50}{'Importe':>18}{'Saldo':>18}",
            "-" * 93,
            f"{'':<7}{'Saldo anterior':<68}{_dinero(saldo):>18}",
        ]
        for dia, concepto, importe in movimientos:
            saldo += importe
            renglones.append(f"{dia:%d/%m}  {concepto[:49]:<50}{_dinero(importe):>18}{_dinero(saldo):>18}")
        renglones += ["-" * 93, f"{'':<7}{f'Saldo al {larga(ultimo)}':<68}{_dinero(saldo):>18}"]
        return pdf(f"{banco} · Estado de cuenta", renglones)

    def _posteriores(self) -> bytes:
        """Los primeros días después del corte: ahí aparece lo que estaba en camino."""
        suyos = [m for m in self.libros.movimientos(BANCOS[0]) if m.en_el_banco > self.fechas.corte]
        return pdf(
            "Banco del Valle Inventado · Movimientos de la cuenta 4521",
            [
                f"Cliente: {NOMBRE}",
                f"Periodo: del 1 al 6 de {MESES[self.fechas.corte.month % 12]}",
                "",
                *(
                    f"{m.en_el_banco:%d/%m}  {_como_lo_dice_el_banco(m)[:60]:<62}{_dinero(m.importe):>18}"
                    for m in suyos
                ),
            ],
        )

    def _cartera(self, facturas: list[Factura], quien: str) -> bytes:
        renglones = [[f.de.nombre, f.folio, f.fecha, f.vence, pesos(f.total)] for f in facturas]
        titulos = [quien, "Factura", "Fecha", "Vence", "Saldo"]
        return _libro("Saldos", titulos, sorted(renglones), [48, 14, 12, 12, 18])

    def _emitidas(self) -> bytes:
        renglones = [
            [
                f.folio,
                f.fecha,
                f.de.rfc,
                f.de.nombre,
                pesos(f.subtotal),
                pesos(f.iva),
                pesos(f.total),
                "Vigente",
            ]
            for f in self.libros.ventas
            if f.fecha.year == self.fechas.ano
        ]
        titulos = ["Folio", "Fecha", "RFC", "Cliente", "Subtotal", "IVA", "Total", "Estado"]
        return _libro("Emitidas", titulos, renglones, [10, 12, 16, 48, 16, 16, 16, 10])

    def _existencias(self) -> bytes:
        piezas, valor = self.libros.piezas, self.libros.valor
        renglones = [
            [
                p.clave,
                p.nombre,
                piezas[p.clave],
                pesos(round(valor[p.clave] / piezas[p.clave])),
                pesos(valor[p.clave]),
            ]
            for p in (*PRODUCTOS, LENTO)
        ]
        titulos = ["Clave", "Producto", "Piezas", "Costo promedio", "Importe"]
        return _libro("Existencias", titulos, renglones, [10, 44, 10, 18, 18])

    def _movimientos(self) -> bytes:
        renglones = [
            [producto.clave, dia, que, folio, piezas, pesos(importe)]
            for producto in (*PRODUCTOS, LENTO)
            for que, suyos in (("Entrada", self.libros.entradas), ("Salida", self.libros.salidas))
            for dia, folio, piezas, importe in suyos[producto.clave]
        ]
        titulos = ["Clave", "Fecha", "Movimiento", "Factura", "Piezas", "Costo"]
        return _libro(
            "Movimientos", titulos, sorted(renglones, key=lambda r: r[:2]), [10, 12, 12, 14, 10, 18]
        )

    def _activo(self) -> bytes:
        renglones = []
        for activo in self.libros.activos:
            antes, este = self.libros.depreciacion(activo)
            compra = f"{MESES[activo.compra[1] - 1]} {self.fechas.ano - activo.compra[0]}"
            renglones.append(
                [activo.nombre, compra, pesos(activo.costo), activo.tasa, pesos(antes), pesos(este)]
            )
        titulos = ["Bien", "Compra", "Costo", "% anual", "Depreciación anterior", "Del ejercicio"]
        return _libro("Activo fijo", titulos, renglones, [44, 18, 16, 10, 22, 18])

    def _declaracion(self, mes: int) -> bytes:
        trasladado, acreditable = self.libros.iva_del_mes[mes]
        return pdf(
            "Declaración provisional o definitiva de impuestos federales",
            [
                f"{NOMBRE}   RFC {RFC}",
                f"Periodo: {MESES[mes - 1]} de {self.fechas.ano}   Tipo: Normal",
                "",
                f"{'IVA trasladado cobrado':<60}{_dinero(trasladado):>20}",
                f"{'IVA acreditable pagado':<60}{_dinero(acreditable):>20}",
                f"{'IVA a cargo (a favor)':<60}{_dinero(trasladado - acreditable):>20}",
                "",
                f"{'Ingresos nominales acumulados':<60}{_dinero(self.libros.ingresos(mes)):>20}",
                f"{'Pago provisional de ISR':<60}{_dinero(self.libros.provisional(mes)):>20}",
                "",
                "Documento de ejemplo: no es una declaración presentada.",
            ],
        )

    def _nomina(self) -> bytes:
        renglones = [
            [m.fecha, m.concepto, pesos(m.importe), pesos(retenido), pesos(m.importe - retenido)]
            for m in self.libros.movimientos("6101")
            for retenido in (
                -next(r.importe for r in self.libros.diario if (r.poliza, r.cuenta) == (m.poliza, "2103")),
            )
        ]
        titulos = ["Fecha", "Periodo", "Sueldos", "ISR retenido", "Neto pagado"]
        return _libro("Nómina", titulos, renglones, [12, 44, 16, 16, 16])

    # ---- Los del equipo de auditoría ----

    def del_equipo(self) -> Archivos:
        corte, piezas = self.fechas.corte, self.libros.piezas
        contados = [
            f"{p.clave:<8}{p.nombre:<48}{piezas[p.clave] - (p == LENTO):>8}" for p in (*PRODUCTOS, LENTO)
        ]
        yield (
            f"Visita al almacén/{self.conteo}",
            pdf(
                "Conteo físico del almacén",
                [
                    f"{NOMBRE}, bodega de León. Conteo del {larga(corte)}, al cierre de operaciones.",
                    f"Contaron: dos personas del almacén; presenció: {AUXILIAR}, del despacho.",
                    "",
                    f"{'Clave':<8}{'Producto':<48}{'Piezas':>8}",
                    *contados,
                    "",
                    "El refrigerador que falta está en reparación con un técnico; hay vale firmado.",
                ],
            ),
        )
        yield (
            f"Caja/{self.arqueo}",
            pdf(
                "Arqueo de caja",
                [
                    f"{NOMBRE}. Fondo fijo de $25,000.00. {larga(corte)}, 17:30 horas.",
                    f"Responsable del fondo: Rosa Ejemplo. Contó: {AUXILIAR}, del despacho.",
                    "",
                    *(f"{n:>4} billetes de {de:>4}{n * de:>16,.2f}" for de, n in BILLETES),
                    f"{'Comprobantes por reponer':<22}{_dinero(COMPROBANTES):>16}",
                    f"{'Total':<22}{_dinero(FONDO):>16}",
                ],
            ),
        )
        posterior = fin_de_mes(corte.year + corte.month // 12, corte.month % 12 + 1).replace(day=6)
        yield (
            f"Confirmaciones/{self.confirmacion}",
            pdf(
                "Confirmación de saldos",
                [
                    "De: Banco del Valle Inventado   A: Laura Campos, del despacho",
                    f"Cliente: {NOMBRE}",
                    "",
                    f"Cuenta terminación 4521, saldo {self.fechas.al_corte}: "
                    f"${_dinero(self.saldo_en_el_banco(BANCOS[0], corte.month))}",
                    "Créditos: ninguno.   Garantías: ninguna.",
                ],
            ),
        )
        yield (
            f"Confirmaciones/{self.carta}",
            pdf(
                "Carta del abogado",
                [
                    f"De: {ABOGADOS.nombre}   A: Laura Campos, del despacho",
                    f"Cliente: {NOMBRE}",
                    "",
                    f"{self.fechas.al_corte.capitalize()} llevamos un asunto: el cobro por la vía legal de "
                    f"las facturas",
                    f"de {MOROSO.nombre}. No conocemos demandas contra la empresa.",
                ],
            ),
        )
        yield (
            f"Pagos posteriores/{self.abogado}",
            pdf(
                "Recibo de honorarios",
                [
                    f"De: {ABOGADOS.nombre}   RFC {ABOGADOS.rfc}",
                    f"A: {NOMBRE}   RFC {RFC}",
                    f"Fecha: {larga(posterior)}",
                    f"Concepto: asesoría legal de {self.fechas.mes} de {self.fechas.ano}",
                    "",
                    f"{'Honorarios':<40}{_dinero(HONORARIOS_TARDE):>16}",
                    f"{'IVA':<40}{_dinero(HONORARIOS_TARDE * 16 // 100):>16}",
                    f"{'Total':<40}{_dinero(HONORARIOS_TARDE * 116 // 100):>16}",
                ],
            ),
        )

    # ---- El legajo del año pasado ----

    def del_legajo(self) -> Archivos:
        antes = self.fechas.ano - 1
        yield (
            self.dictamen,
            escritos.dictamen(antes),
        )
        renglones = [
            [cuenta, CUENTAS[cuenta].nombre, pesos(saldo)]
            for cuenta, saldo in sorted(self.libros.iniciales.items())
        ]
        yield (
            self.balanza_anterior,
            _libro("Balanza", ["Cuenta", "Nombre", "Saldo"], renglones, [12, 48, 18]),
        )


def _como_lo_dice_el_banco(m: Movimiento) -> str:
    return m.concepto.replace("Cobro de la factura", "Depósito fact.").replace(
        "Pago de la factura", "SPEI fact."
    )
