"""Los documentos del cliente, del equipo y del año pasado: archivos chicos de verdad, sacados de los libros.

Los papeles los citan por el nombre que les da `Documentos`, así que citan los que hay.
"""

from collections.abc import Iterator
from datetime import date

from auditorias.ejemplo import cfdi, escritos, observaciones, reportes, visita
from auditorias.ejemplo.borrador import Estados
from auditorias.ejemplo.empresa import (
    ABOGADOS,
    BANCOS,
    CUENTAS,
    ENCARGADA,
    HONORARIOS_TARDE,
    LAPTOPS,
    MOROSO,
    NOMBRE,
    RFC,
)
from auditorias.ejemplo.fechas import fin_de_mes
from auditorias.ejemplo.libros import ANUALES, COMISION, DEPOSITO_SIN_DUENO, Factura, Libros, Movimiento
from auditorias.ejemplo.pdf import cifra, pdf
from expediente.dias import MESES, larga

Archivos = Iterator[tuple[str, bytes]]


class Documentos:
    def __init__(self, libros: Libros) -> None:
        self.libros, self.fechas = libros, libros.fechas
        de = f"{self.fechas.mes} {self.fechas.ano}"
        self.balanza = f"Balanza {de}.xlsx"
        self.auxiliar = f"Auxiliar de bancos {self.fechas.ano}.xlsx"
        self.diario = f"Libro diario {self.fechas.ano}.xlsx"
        self.por_mes = f"Auxiliar por mes {self.fechas.ano}.xlsx"
        self.clientes = f"Clientes por factura {de}.xlsx"
        self.proveedores = f"Proveedores por factura {de}.xlsx"
        self.existencias = f"Existencias {de}.xlsx"
        self.movimientos = f"Almacén {self.fechas.ano}.xlsx"
        self.activo = f"Relación de activo fijo {de}.xlsx"
        self.emitidas = f"Facturas emitidas {self.fechas.ano}.xlsx"
        self.recibidas = f"Facturas recibidas {self.fechas.ano}.xlsx"
        self.nomina = f"Resumen de nómina {self.fechas.ano}.xlsx"
        self.plantilla = f"Plantilla de personal {self.fechas.ano}.xlsx"
        self.renta = "Contrato de arrendamiento de la bodega.pdf"
        self.credito = "Contrato de crédito 7788.pdf"
        self.acta = "Acta constitutiva y poderes.pdf"
        self.laptops = f"Factura {LAPTOPS.nombre.lower()}.xml"
        self.encargo = f"Carta de encargo {self.fechas.ano}.pdf"
        self.plan = f"Plan de la visita {de}.pdf"
        self.conteo = f"Conteo físico del almacén {de}.pdf"
        self.arqueo = f"Arqueo de caja {de}.pdf"
        self.carta = "Carta del abogado.pdf"
        self.abogado = f"Recibo de {ABOGADOS.nombre.replace('.', '')}.pdf"
        self.posteriores = "Movimientos posteriores 4521.pdf"
        self.confirmacion = "Confirmación Banco del Valle Inventado.pdf"
        self.dictamen = f"Informe del auditor {self.fechas.ano - 1}.pdf"
        self.balanza_anterior = f"Balanza dictaminada {self.fechas.ano - 1}.xlsx"
        self.existencias_anteriores = f"Existencias {self.fechas.ano - 1}.xlsx"
        self.diferencias = f"Resumen de diferencias {self.fechas.ano - 1}.pdf"
        self.observaciones = f"Carta de observaciones {self.fechas.ano - 1}.pdf"
        self.borrador = f"Borrador de los estados financieros {de}.xlsx"
        self.primer_borrador = f"Primer borrador de los estados financieros {de}.xlsx"
        self.primeras_notas = f"Primer borrador de las notas {de}.docx"
        self.notas = f"Notas a los estados financieros {de}.docx"
        self.dictaminados = f"Estados financieros dictaminados {self.fechas.ano - 1}.pdf"

        # Hace cuántos días hábiles; los demás, desde el principio.
        self.llegaron = {self.posteriores: 7, self.carta: 3, self.nomina: 2, self.confirmacion: 2}
        self.llegaron |= {self.primer_borrador: 9, self.primeras_notas: 9, self.notas: 4, self.borrador: 1}

    def estado_de_cuenta(self, cuenta: str, mes: int) -> str:
        return f"Estado de cuenta {CUENTAS[cuenta].nombre[-4:]} {MESES[mes - 1]} {self.fechas.ano}.pdf"

    def declaracion(self, mes: int) -> str:
        return f"Declaración de impuestos {MESES[mes - 1]} {self.fechas.ano}.pdf"

    def anual(self, ano: int) -> str:
        return f"Declaración anual {ano}.pdf"

    def _llego(self, documento: str) -> str:
        return larga(date.fromisoformat(self.fechas.hace(self.llegaron[documento])[:10]))

    def factura(self, factura: Factura) -> str:
        return f"Factura {factura.folio}.xml"

    # ---- Los del cliente ----

    def del_cliente(self) -> Archivos:
        libros, corte = self.libros, self.fechas.corte
        yield f"Contabilidad/{self.balanza}", reportes.balanza(libros)
        yield f"Contabilidad/{self.auxiliar}", reportes.auxiliar_de_bancos(libros)
        yield f"Contabilidad/{self.diario}", reportes.diario(libros)
        yield f"Contabilidad/{self.por_mes}", reportes.auxiliar_por_mes(libros)
        estados, primeros = Estados(libros), Estados(libros, con_errores=False)
        yield f"Contabilidad/{self.primer_borrador}", primeros.borrador()
        yield f"Contabilidad/{self.primeras_notas}", primeros.notas()
        yield f"Contabilidad/{self.borrador}", estados.borrador()
        yield f"Contabilidad/{self.notas}", estados.notas()
        for cuenta in BANCOS:
            for mes in libros.meses():
                yield f"Bancos/{self.estado_de_cuenta(cuenta, mes)}", self._estado_de_cuenta(cuenta, mes)
        yield f"Bancos/{self.posteriores}", self._posteriores()
        yield f"Clientes/{self.clientes}", reportes.cartera(libros.por_cobrar(), "Cliente", corte)
        yield f"Clientes/{self.emitidas}", reportes.emitidas(libros)
        for venta in libros.ventas[-6:]:
            yield f"Clientes/Facturas/{self.factura(venta)}", cfdi.de_venta(venta)
        yield f"Proveedores/{self.proveedores}", reportes.cartera(libros.por_pagar(), "Proveedor", corte)
        yield f"Proveedores/{self.recibidas}", reportes.compradas(libros)
        yield f"Almacén/{self.existencias}", reportes.existencias(libros)
        yield f"Almacén/{self.movimientos}", reportes.movimientos_del_almacen(libros)
        yield f"Activo fijo/{self.activo}", reportes.activo_fijo(libros)
        yield f"Activo fijo/{self.laptops}", cfdi.de_las_laptops(self.fechas.ano)
        for antes in ANUALES:
            ano = self.fechas.ano - antes
            yield f"Impuestos/{self.anual(ano)}", escritos.anual(ano, ANUALES[antes])
        for mes in libros.meses():
            if mes < corte.month:
                yield f"Impuestos/{self.declaracion(mes)}", escritos.declaracion(libros, mes)
        yield f"Nómina/{self.plantilla}", reportes.plantilla(self.fechas)
        yield f"Nómina/{self.nomina}", reportes.nomina(libros)
        yield f"Contratos/{self.renta}", escritos.renta(self.fechas.ano)
        yield f"Contratos/{self.credito}", escritos.credito(self.fechas.ano)
        yield f"Contratos/{self.acta}", escritos.acta()

    def en_el_banco(self, cuenta: str, mes: int) -> list[tuple[date, str, int]]:
        """Los movimientos como los vio el banco ese mes."""
        suyos = [
            (m.en_el_banco, _como_lo_dice_el_banco(m), m.importe)
            for m in self.libros.movimientos(cuenta)
            if m.en_el_banco.month == mes and m.en_el_banco <= self.fechas.corte
        ]
        if cuenta == BANCOS[0] and mes == self.fechas.corte.month:
            suyos.append((date(self.fechas.ano, mes, 22), "Depósito en efectivo, suc. León", DEPOSITO_SIN_DUENO))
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
            f"{'':<7}{'Saldo anterior':<68}{cifra(saldo):>18}",
        ]
        for dia, concepto, importe in movimientos:
            saldo += importe
            renglones.append(f"{dia:%d/%m}  {concepto[:49]:<50}{cifra(importe):>18}{cifra(saldo):>18}")
        renglones += ["-" * 93, f"{'':<7}{f'Saldo al {larga(ultimo)}':<68}{cifra(saldo):>18}"]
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
                *(f"{m.en_el_banco:%d/%m}  {_como_lo_dice_el_banco(m)[:60]:<62}{cifra(m.importe):>18}" for m in suyos),
            ],
        )

    # ---- Los del equipo de auditoría ----

    def del_equipo(self) -> Archivos:
        corte = self.fechas.corte
        yield f"Encargo/{self.encargo}", escritos.encargo(self.fechas)
        yield f"Visita del corte/{self.plan}", pdf("Plan de la visita", [NOMBRE, *visita.plan(corte)])
        yield f"Visita del corte/{self.conteo}", escritos.conteo(self.libros)
        yield f"Visita del corte/{self.arqueo}", escritos.arqueo(corte)
        posterior = fin_de_mes(corte.year + corte.month // 12, corte.month % 12 + 1).replace(day=6)
        yield (
            f"Confirmaciones/{self.confirmacion}",
            pdf(
                "Confirmación de saldos",
                [
                    f"De: Banco del Valle Inventado   A: {ENCARGADA}, del despacho",
                    f"Cliente: {NOMBRE}   Fecha: {self._llego(self.confirmacion)}",
                    "",
                    f"Cuenta terminación 4521, saldo {self.fechas.al_corte}: "
                    f"${cifra(self.saldo_en_el_banco(BANCOS[0], corte.month))}",
                    "Créditos: ninguno.   Garantías: ninguna.",
                ],
            ),
        )
        yield (
            f"Confirmaciones/{self.carta}",
            pdf(
                "Carta del abogado",
                [
                    f"De: {ABOGADOS.nombre}   A: {ENCARGADA}, del despacho",
                    f"Cliente: {NOMBRE}   Fecha: {self._llego(self.carta)}",
                    "",
                    "A esta fecha llevamos un asunto: cobrarle por la vía legal a",
                    f"{MOROSO.nombre} sus facturas. No conocemos demandas contra la empresa.",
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
                    f"{'Honorarios':<40}{cifra(HONORARIOS_TARDE):>16}",
                    f"{'IVA':<40}{cifra(HONORARIOS_TARDE * 16 // 100):>16}",
                    f"{'Total':<40}{cifra(HONORARIOS_TARDE * 116 // 100):>16}",
                ],
            ),
        )

    # ---- El legajo del año pasado ----

    def del_legajo(self) -> Archivos:
        antes = self.fechas.ano - 1
        yield self.dictamen, escritos.dictamen(antes)
        yield self.dictaminados, Estados(self.libros).dictaminados()
        yield self.diferencias, escritos.diferencias(antes)
        yield self.observaciones, observaciones.escrita(antes)
        yield self.balanza_anterior, reportes.balanza_dictaminada(self.libros)
        yield self.existencias_anteriores, reportes.existencias_iniciales()


def _como_lo_dice_el_banco(m: Movimiento) -> str:
    return m.concepto.replace("Cobro de la factura", "Depósito fact.").replace("Pago de la factura", "SPEI fact.")
