"""El borrador final de los estados financieros, sus notas y los dictaminados del año pasado.

El borrador lo hizo la empresa y trae errores de los que se hallan al final: no actualizó su estimación de cobro dudoso,
puso un ISR diferido sin su contrapartida, volteó dos cifras de un total, y cambió de lugar algo del año pasado.
"""

from io import BytesIO
from pathlib import Path
from tempfile import TemporaryDirectory
from typing import NamedTuple

from openpyxl import Workbook
from openpyxl.styles import Alignment, Border, Font, Side

from auditorias.ejemplo.empresa import GIRO, LENTO, NOMBRE, PLANTILLA
from auditorias.ejemplo.libros import ANUALES, ISR, PAGO_A_CAPITAL, Libros, pesos
from auditorias.ejemplo.pdf import cifra, pdf
from expediente.dias import larga

_FORMATO = '#,##0.00_);(#,##0.00);"-"??_)'
_MAL_PASADO = 20_000_00
"""De las cuotas del IMSS del año pasado, lo que el borrador cambió de renglón."""
_VOLTEADO = 9_000_00


class Linea(NamedTuple):
    titulo: str
    este: int | None = None
    antes: int | None = None
    nota: int | None = None
    total: bool = False


class _DelAnoPasado(NamedTuple):
    """El estado de resultados que se dictaminó."""

    ventas: int
    costo: int
    gastos: int
    intereses: int
    isr: int

    @property
    def bruta(self) -> int:
        return self.ventas - self.costo

    @property
    def antes_de_isr(self) -> int:
        return self.bruta - self.gastos - self.intereses

    @property
    def neta(self) -> int:
        return self.antes_de_isr - self.isr


def _del_ano_pasado() -> _DelAnoPasado:
    anual = ANUALES[1]
    costo, intereses = anual.ingresos * 71 // 100, 560_000_00
    # Lo que se declaró resta la PTU que se pagó; los estados, la que ganó el personal ese año.
    antes_de_isr = anual.base_de_ptu - anual.ptu
    return _DelAnoPasado(
        anual.ingresos, costo, anual.ingresos - costo - intereses - antes_de_isr, intereses, anual.utilidad * ISR // 100
    )


class Estados:
    def __init__(self, libros: Libros, *, con_errores: bool = True) -> None:
        self.libros, self.fechas, self.pasado = libros, libros.fechas, _del_ano_pasado()
        self.con_errores = con_errores

    def _saldos(self, *cuentas: str) -> tuple[int, int]:
        """Al corte y al empezar el año, sin el signo de lo que se debe."""
        iniciales = self.libros.iniciales
        antes = sum(v for c, v in iniciales.items() if c.startswith(cuentas))
        este, signo = sum(self.libros.saldo(c) for c in cuentas), 1 if cuentas[0] < "2" else -1
        return signo * este, signo * antes

    def _impuestos(self) -> tuple[int, int]:
        """Lo que se debe, menos lo que se acredita."""
        a_favor, por_pagar = (
            self._saldos("1108", "1109", "1116"),
            self._saldos("2103", "2104", "2105", "2106", "2107", "2108"),
        )
        return por_pagar[0] - a_favor[0], por_pagar[1] - a_favor[1]

    def situacion(self) -> list[Linea]:
        de, neta = self._saldos, self.libros.utilidad()
        clientes, prestamo = de("1105", "1106"), de("2110")
        diferido = 0
        if self.con_errores:
            estimada = self._saldos("1106")
            clientes = (clientes[0] - estimada[0] + estimada[1], clientes[1])
            diferido = -estimada[0] * ISR // 100
        pasada = _MAL_PASADO if self.con_errores else 0
        proveedores, imss = de("2101"), de("2109")
        circulante = [
            Linea("Efectivo y equivalentes de efectivo", *de("1101", "1102"), 3),
            Linea("Cuentas por cobrar a clientes, neto", *clientes, 4),
            Linea("Inventarios", *de("1110"), 5),
            Linea("Pagos anticipados", *de("1115")),
        ]
        fijo = [
            Linea("Mobiliario y equipo, neto", *de("12"), 6),
            *([Linea("ISR diferido", diferido, 0)] if diferido else []),
        ]
        pronto = [min(12 * PAGO_A_CAPITAL, suyo) for suyo in prestamo]
        tarde = [suyo - corto for suyo, corto in zip(prestamo, pronto, strict=True)]
        corto = [
            Linea("Proveedores", proveedores[0], proveedores[1] - pasada),
            Linea("Impuestos y PTU por pagar, neto", *self._impuestos()),
            Linea("Cuotas del IMSS por pagar", imss[0], imss[1] + pasada),
        ]
        largo = [Linea("Préstamo bancario", *prestamo, 7)]
        if self.con_errores:
            corto.append(Linea("Préstamo bancario a corto plazo", pronto[0], pronto[1], 7))
            largo = [Linea("Préstamo bancario a largo plazo", tarde[0], tarde[1], 7)]
        acumulados = de("3103")
        capital = [
            Linea("Capital social", *de("3101"), 8),
            Linea("Reserva legal", *de("3102")),
            Linea("Resultados de ejercicios anteriores", acumulados[0], acumulados[1] - self.pasado.neta),
            Linea("Utilidad del ejercicio", neta, self.pasado.neta),
        ]
        return [
            Linea("Activo"),
            Linea("Activo circulante"),
            *circulante,
            _total("Total del activo circulante", circulante),
            *fijo,
            _total("Total del activo", [*circulante, *fijo]),
            Linea("Pasivo"),
            Linea("Pasivo a corto plazo"),
            *corto,
            _total("Total del pasivo a corto plazo", corto),
            *largo,
            _total("Total del pasivo", [*corto, *largo]),
            Linea("Capital contable"),
            *capital,
            _total("Total del capital contable", capital),
            _total("Total del pasivo y el capital contable", [*corto, *largo, *capital]),
        ]

    def resultados(self) -> list[Linea]:
        ventas, costo, gastos, intereses, isr = (abs(self.libros.saldo(c)) for c in ("41", "51", "61", "71", "81"))
        antes_de_isr, pasado = ventas - costo - gastos - intereses, self.pasado
        return [
            Linea("Ventas netas", ventas, pasado.ventas),
            Linea("Costo de ventas", -costo, -pasado.costo, 5),
            Linea("Utilidad bruta", ventas - costo, pasado.bruta, total=True),
            Linea("Gastos de operación", -gastos, -pasado.gastos),
            Linea("Intereses y comisiones", -intereses, -pasado.intereses),
            Linea(
                "Utilidad antes de impuestos a la utilidad",
                antes_de_isr + (_VOLTEADO if self.con_errores else 0),
                pasado.antes_de_isr,
                total=True,
            ),
            Linea("Impuestos a la utilidad", -isr, -pasado.isr),
            Linea("Utilidad neta del ejercicio", self.libros.utilidad(), pasado.neta, total=True),
        ]

    def flujos(self) -> list[Linea]:
        """De la utilidad al efectivo, por lo que cambió cada cosa."""
        cambio = {
            c: self.libros.saldo(c) - sum(v for k, v in self.libros.iniciales.items() if k.startswith(c)) for c in "123"
        }
        efectivo = self._saldos("1101", "1102")
        activos = self._saldos("1201", "1202", "1203")
        depreciacion = self._saldos("1209")
        compras, del_banco = activos[0] - activos[1], self._saldos("2110")[0] - self._saldos("2110")[1]
        depreciada = depreciacion[1] - depreciacion[0]
        de_operacion = efectivo[0] - efectivo[1] + compras - del_banco
        assert cambio["3"] == 0
        return [
            Linea("Utilidad neta del ejercicio", self.libros.utilidad()),
            Linea("Depreciación", depreciada),
            Linea(
                "Cambios en cuentas por cobrar, inventarios y por pagar",
                de_operacion - self.libros.utilidad() - depreciada,
            ),
            Linea("Efectivo de la operación", de_operacion, total=True),
            Linea("Compras de mobiliario y equipo", -compras),
            Linea("Pagos del préstamo bancario", del_banco),
            Linea("Aumento del efectivo", efectivo[0] - efectivo[1], total=True),
        ]

    # ---- Como los escribe cada quien ----

    def borrador(self) -> bytes:
        libro, ano = Workbook(), self.fechas.ano
        libro.remove(libro.worksheets[0])
        al_corte = larga(self.fechas.corte)
        al_cierre = f"al {al_corte} y al 31 de diciembre de {ano - 1}"
        for nombre, titulo, lineas in (
            ("Situación financiera", f"Estados de situación financiera {al_cierre}", self.situacion()),
            ("Resultados", f"Estados de resultados de {ano} y {ano - 1}", self.resultados()),
            ("Flujos de efectivo", f"Estado de flujos de efectivo de {ano}", self.flujos()),
        ):
            hoja = libro.create_sheet(nombre)
            for fila, dicho in enumerate((NOMBRE, titulo, "(Cifras en pesos)"), 1):
                hoja.merge_cells(start_row=fila, end_row=fila, start_column=1, end_column=4)
                hoja.cell(fila, 1, dicho).font = Font(name="Calibri", size=11, bold=fila < 3)
                hoja.cell(fila, 1).alignment = Alignment(horizontal="center")
            for columna, dicho in enumerate((None, "Nota", ano, ano - 1), 1):
                hoja.cell(5, columna, dicho).font = Font(name="Calibri", size=11, bold=True)
            for fila, linea in enumerate(lineas, 6):
                en_pesos = (None if valor is None else pesos(valor) for valor in (linea.este, linea.antes))
                for columna, valor in enumerate((linea.titulo, linea.nota, *en_pesos), 1):
                    celda = hoja.cell(fila, columna, valor)
                    celda.font = Font(name="Calibri", size=11, bold=linea.total or linea.este is None)
                    if columna > 2:
                        celda.number_format = _FORMATO
                        celda.border = Border(top=Side(style="thin")) if linea.total else Border()
            hoja.page_setup.fitToHeight, hoja.sheet_properties.pageSetUpPr.fitToPage = 0, True
            for letra, ancho in zip("ABCD", (54, 8, 20, 20), strict=True):
                hoja.column_dimensions[letra].width = ancho
        hecho = BytesIO()
        libro.save(hecho)
        return hecho.getvalue()

    def notas(self) -> bytes:
        from cimientos.formato import documento

        ano, libros = self.fechas.ano, self.libros
        de, prestamo = self._saldos, self._saldos("2110")
        # Ya sin la pieza que faltó en el conteo; el balance todavía la lleva.
        perdida = round(libros.valor[LENTO.clave] / libros.piezas[LENTO.clave]) if self.con_errores else 0
        estimada = de("1106")
        mercancia = de("1110")

        def tabla(*filas: tuple[str, int, int]) -> str:
            total = ("**Total**", sum(una[1] for una in filas), sum(una[2] for una in filas))
            dichas = [f"| {que} | {_entre(este)} | {_entre(antes)} |" for que, este, antes in (*filas, total)]
            return "\n".join([f"|  | {ano} | {ano - 1} |", "|---|---|---|", *dichas])

        markdown = f"""# Notas a los estados financieros

{NOMBRE}, {self.fechas.al_corte} y al 31 de diciembre de {ano - 1}. Cifras en pesos.

## Nota 1. La empresa

{GIRO}.

## Nota 2. Cómo se prepararon

Con las Normas de Información Financiera mexicanas.

## Nota 3. Efectivo y equivalentes de efectivo

{tabla(("Caja", *de("1101")), ("Bancos", *de("1102")))}

## Nota 4. Cuentas por cobrar a clientes

{tabla(("Clientes", *de("1105")), ("Estimación de cobro dudoso", estimada[self.con_errores], estimada[1]))}

## Nota 5. Inventarios

{tabla(("Equipo de refrigeración", mercancia[0] - perdida, mercancia[1]))}

El costo de ventas fue de ${cifra(libros.saldo("51"))} en {ano} y de ${cifra(self.pasado.costo)} en {ano - 1}.

## Nota 6. Mobiliario y equipo

{tabla(("Costo", *de("1201", "1202", "1203")), ("Depreciación acumulada", *de("1209")))}

## Nota 7. Préstamo bancario

{tabla(*self._a_plazos(prestamo))}

## Nota 8. Capital contable

El capital social es de ${cifra(de("3101")[0])}, en 5,000 acciones.

## Nota 9. Partes relacionadas

El sueldo de la dirección fue de ${cifra(PLANTILLA[0][2] * len(libros.meses()))} en {ano}. No hubo otras operaciones.

## Nota 10. Arrendamiento

La bodega se renta por un año: su renta, de ${cifra(libros.saldo("6103"))} en {ano}, va al gasto.
"""
        with TemporaryDirectory() as aparte:
            ruta = Path(aparte, "notas.docx")
            documento.escribir(ruta, markdown, pie=NOMBRE)
            return ruta.read_bytes()

    @staticmethod
    def _a_plazos(prestamo: tuple[int, int]) -> list[tuple[str, int, int]]:
        pronto = [min(12 * PAGO_A_CAPITAL, suyo) for suyo in prestamo]
        return [
            ("A corto plazo", pronto[0], pronto[1]),
            ("A largo plazo", prestamo[0] - pronto[0], prestamo[1] - pronto[1]),
        ]

    def dictaminados(self) -> bytes:
        antes, buenos = self.fechas.ano - 1, Estados(self.libros, con_errores=False)

        def renglones(lineas: list[Linea]) -> list[str]:
            return [
                linea.titulo if linea.antes is None else f"{linea.titulo:<60}{_entre(linea.antes):>20}"
                for linea in lineas
            ]

        return pdf(
            f"Estados financieros dictaminados de {antes}",
            [
                NOMBRE,
                "(Cifras en pesos)",
                "",
                f"Estado de situación financiera al 31 de diciembre de {antes}",
                f"{'':<60}{antes:>20}",
                *renglones(buenos.situacion()),
                "",
                f"Estado de resultados del 1 de enero al 31 de diciembre de {antes}",
                f"{'':<60}{antes:>20}",
                *renglones(buenos.resultados()),
            ],
        )


def _entre(centavos: int) -> str:
    """Lo negativo, entre paréntesis."""
    return f"({cifra(-centavos)})" if centavos < 0 else cifra(centavos)


def _total(titulo: str, lineas: list[Linea]) -> Linea:
    return Linea(titulo, sum(una.este or 0 for una in lineas), sum(una.antes or 0 for una in lineas), total=True)
