"""Lo que la empresa saca de sus programas de contabilidad, facturación, almacén y nómina: hojas de cálculo sin adornos.

Cada cifra que cita un papel está escrita aquí, también las sumas: quien abre la fuente la encuentra.
"""

from collections.abc import Iterable
from copy import copy
from datetime import date, datetime, time
from io import BytesIO
from typing import Any, NamedTuple

from openpyxl import Workbook
from openpyxl.styles import Alignment, Font
from openpyxl.utils import get_column_letter
from openpyxl.worksheet.worksheet import Worksheet

from auditorias.ejemplo.cfdi import LA_EMPRESA, Recibida, folio_fiscal, recibidas
from auditorias.ejemplo.empresa import ADMINISTRADORA, BANCOS, CONTADORA, CUENTAS, LENTO, NOMBRE, PLANTILLA, PRODUCTOS
from auditorias.ejemplo.fechas import Fechas
from auditorias.ejemplo.libros import ESTIMACION, Factura, Libros, pesos
from expediente.dias import MESES

Renglones = list[list[Any]]
TODOS = (*PRODUCTOS, LENTO)
# Sin su nombre, cada programa escoge otra letra, y una suma puede no caber.
NEGRITAS = Font(name="Calibri", size=11, bold=True)
# Un texto no se pega a la cifra de antes.
A_LA_IZQUIERDA = Alignment(horizontal="left", indent=1)
FORMAS = {float: "#,##0.00", str: "General", date: "dd/mm/yyyy", datetime: "dd/mm/yyyy hh:mm"}


class Tabla(NamedTuple):
    nombre: str
    titulos: list[str]
    renglones: Renglones
    anchos: list[int]
    suma: str = ""
    """Las letras de las columnas que llevan total."""


def _libro(*tablas: Tabla) -> bytes:
    libro = Workbook()
    libro.remove(libro.worksheets[0])
    for tabla in tablas:
        hoja = libro.create_sheet(tabla.nombre)
        hoja.append([NOMBRE])
        hoja.append([])
        hoja.append(tabla.titulos)
        for renglon in [*tabla.renglones, *([_total(tabla)] if tabla.suma else [])]:
            hoja.append(renglon)
        for n, ancho in enumerate(tabla.anchos, 1):
            hoja.column_dimensions[get_column_letter(n)].width = ancho
        _dar_forma(hoja)
        for titulo, suya in zip(hoja[3], hoja[4], strict=True):
            titulo.alignment = Alignment(horizontal="right") if isinstance(suya.value, int | float) else A_LA_IZQUIERDA
        for celda in [*hoja[3], *(hoja[hoja.max_row] if tabla.suma else ())]:
            celda.font = NEGRITAS
        hoja.freeze_panes, hoja.print_title_rows = "A4", "$3:$3"
    hecho = BytesIO()
    libro.save(hecho)
    return hecho.getvalue()


def _dar_forma(hoja: Worksheet) -> None:
    """Cada clase de dato se arma una vez y las demás celdas la copian: son miles."""
    hechas: dict[type, Any] = {}
    for celda in (celda for fila in hoja.iter_rows(min_row=4) for celda in fila):
        clase = type(celda.value)
        if clase in hechas:
            celda._style = copy(hechas[clase])
        elif clase in FORMAS:
            celda.number_format = FORMAS[clase]
            if clase is not float:
                celda.alignment = A_LA_IZQUIERDA
            hechas[clase] = celda._style


def _total(tabla: Tabla) -> list[Any]:
    def suma(columna: int) -> Any:
        return round(sum(renglon[columna] or 0 for renglon in tabla.renglones), 2)

    letras = (get_column_letter(n + 1) for n in range(1, len(tabla.titulos)))
    return ["Total", *(suma(n) if letra in tabla.suma else None for n, letra in enumerate(letras, 1))]


def _mes(mes: int) -> str:
    return MESES[mes - 1]


# ---- Contabilidad ----


def balanza(libros: Libros) -> bytes:
    renglones: Renglones = []
    for cuenta, (nombre, _) in CUENTAS.items():
        inicial, final = libros.iniciales.get(cuenta, 0), libros.saldo(cuenta)
        if inicial or final or libros.cargos(cuenta):
            movimientos = (libros.cargos(cuenta), libros.abonos(cuenta))
            renglones.append([cuenta, nombre, *map(pesos, (inicial, *movimientos, final))])
    titulos = ["Cuenta", "Nombre", "Saldo inicial", "Cargos", "Abonos", "Saldo final"]
    resumen = [
        ["Activo", pesos(libros.saldo("1"))],
        ["Pasivo", -pesos(libros.saldo("2"))],
        ["Capital, sin la utilidad del ejercicio", -pesos(libros.saldo("3"))],
        ["Ventas", -pesos(libros.saldo("4"))],
        ["Utilidad antes de ISR y PTU", pesos(libros.fiscal.utilidad)],
        ["Utilidad del ejercicio", pesos(libros.utilidad())],
    ]
    return _libro(
        Tabla("Balanza", titulos, renglones, [12, 44, 18, 18, 18, 18], "DE"),
        Tabla("Resumen", ["Concepto", "Importe"], resumen, [44, 18]),
    )


def auxiliar_de_bancos(libros: Libros) -> bytes:
    renglones: Renglones = []
    for cuenta in BANCOS:
        saldo = libros.iniciales[cuenta]
        for m in libros.movimientos(cuenta):
            saldo += m.importe
            renglones.append([cuenta, m.fecha, m.poliza, m.concepto, pesos(m.importe), pesos(saldo)])
    titulos = ["Cuenta", "Fecha", "Póliza", "Concepto", "Importe", "Saldo"]
    return _libro(Tabla("Auxiliar", titulos, renglones, [12, 12, 12, 70, 18, 18]))


def diario(libros: Libros) -> bytes:
    """Todas las pólizas, con quién las capturó y cuándo."""
    renglones = [
        [
            m.fecha,
            m.poliza,
            cuenta,
            CUENTAS[cuenta].nombre,
            m.concepto,
            pesos(m.importe) if m.importe > 0 else None,
            pesos(-m.importe) if m.importe < 0 else None,
            # La contadora las lleva; la estimación la pidió y la capturó la administradora.
            ADMINISTRADORA if m.concepto == ESTIMACION else CONTADORA,
            datetime.combine(m.fecha, time(17, 30)),
        ]
        for cuenta, movimientos in libros.diario.items()
        for m in movimientos
    ]
    renglones.sort(key=lambda renglon: (renglon[0], renglon[1]))
    titulos = ["Fecha", "Póliza", "Cuenta", "Nombre de la cuenta", "Concepto", "Cargo", "Abono", "Usuario", "Capturada"]
    return _libro(Tabla("Diario", titulos, renglones, [12, 10, 10, 38, 70, 15, 15, 20, 17], "FG"))


def auxiliar_por_mes(libros: Libros) -> bytes:
    meses, impuestos = libros.meses(), []
    for mes in meses:
        entregado = sum(m.importe for m in libros.movimientos("2103", mes) if m.importe > 0)
        cifras = (-libros.del_mes("4101", mes), *libros.iva_del_mes[mes], entregado)
        impuestos.append([_mes(mes), *map(pesos, cifras)])
    resultados = [
        [cuenta, suya.nombre, *(pesos(libros.del_mes(cuenta, mes)) for mes in meses), pesos(libros.saldo(cuenta))]
        for cuenta, suya in CUENTAS.items()
        if cuenta >= "4" and libros.saldo(cuenta)
    ]
    titulos = ["Mes", "Ventas", "IVA cobrado", "IVA pagado", "ISR retenido que se entregó"]
    de_cada_mes = [_mes(mes).capitalize() for mes in meses]
    return _libro(
        Tabla("Por mes", titulos, impuestos, [14, 18, 18, 18, 28], "BCDE"),
        Tabla(
            "Resultados",
            ["Cuenta", "Nombre", *de_cada_mes, "Acumulado"],
            resultados,
            [10, 40, *[16] * len(meses), 18],
        ),
    )


# ---- Clientes y proveedores ----


def cartera(facturas: list[Factura], quien: str, corte: date) -> bytes:
    renglones = sorted([f.de.nombre, f.folio, f.fecha, f.vence, pesos(f.total)] for f in facturas)
    de_cada_quien = []
    for nombre in dict.fromkeys(renglon[0] for renglon in renglones):
        suyas = [f for f in facturas if f.de.nombre == nombre]
        vencidas = sum(f.total for f in suyas if (corte - f.vence).days > 60)
        de_cada_quien.append([nombre, pesos(sum(f.total for f in suyas)), pesos(vencidas)])
    return _libro(
        Tabla("Saldos", [quien, "Factura", "Fecha", "Vence", "Saldo"], renglones, [48, 14, 12, 12, 18], "E"),
        Tabla("Por nombre", [quien, "Saldo", "Vencido de más de 60 días"], de_cada_quien, [48, 18, 26], "BC"),
    )


def emitidas(libros: Libros) -> bytes:
    ano, por_mes, por_producto = libros.fechas.ano, [], []
    ventas = [v for v in libros.ventas if v.fecha.year == ano]
    renglones = [
        [v.folio, v.fecha, v.de.rfc, v.de.nombre, v.piezas, *map(pesos, (v.subtotal, v.iva, v.total))]
        + ["Vigente", folio_fiscal(v.folio, LA_EMPRESA)]
        for v in ventas
    ]
    for mes in libros.meses():
        suyas = [v for v in ventas if v.fecha.month == mes]
        sumas = (sum(getattr(v, que) for v in suyas) for que in ("subtotal", "iva", "total"))
        por_mes.append([_mes(mes), suyas[0].folio, suyas[-1].folio, len(suyas), *map(pesos, sumas)])
        for producto, (piezas, importe) in libros.vendido(mes).items():
            por_producto.append([_mes(mes), producto.clave, producto.nombre, piezas, pesos(importe)])
    for producto, (piezas, importe) in libros.vendido().items():
        por_producto.append(["Acumulado", producto.clave, producto.nombre, piezas, pesos(importe)])
    titulos = ["Folio", "Fecha", "RFC", "Cliente", "Piezas", "Subtotal", "IVA", "Total", "Estado", "Folio fiscal"]
    cifras = ["Facturas", "Subtotal", "IVA", "Total"]
    return _libro(
        Tabla("Emitidas", titulos, renglones, [10, 12, 16, 48, 10, 16, 16, 16, 10, 40], "EFGH"),
        Tabla("Por mes", ["Mes", "Del folio", "Al folio", *cifras], por_mes, [14, 12, 12, 10, 18, 18, 18], "DEFG"),
        Tabla(
            "Por producto",
            ["Mes", "Clave", "Producto", "Piezas", "Subtotal"],
            por_producto,
            [14, 10, 44, 10, 18],
        ),
    )


def compradas(libros: Libros) -> bytes:
    todas = recibidas(libros)

    def cifras(suyas: Iterable[Recibida]) -> list[float]:
        suyas = list(suyas)
        return [pesos(sum(getattr(una, que) for una in suyas)) for que in ("subtotal", "iva", "total")]

    renglones = [
        [una.folio, una.fecha, una.de.rfc, una.de.nombre, una.concepto, *cifras([una]), folio_fiscal(una.folio, una.de)]
        for una in todas
    ]
    de_quien = dict.fromkeys((una.de, una.concepto) for una in todas)
    por_emisor = [
        [de.nombre, concepto, *cifras(una for una in todas if (una.de, una.concepto) == (de, concepto))]
        for de, concepto in de_quien
    ]
    titulos = ["Folio", "Fecha", "RFC", "Emisor", "Concepto", "Subtotal", "IVA", "Total", "Folio fiscal"]
    return _libro(
        Tabla("Recibidas", titulos, renglones, [12, 12, 16, 46, 32, 16, 16, 16, 40], "FGH"),
        Tabla(
            "Por emisor", ["Emisor", "Concepto", "Subtotal", "IVA", "Total"], por_emisor, [46, 32, 18, 18, 18], "CDE"
        ),
    )


# ---- Almacén y activo fijo ----


def existencias(libros: Libros) -> bytes:
    return _valuadas([(p, libros.piezas[p.clave], libros.valor[p.clave]) for p in TODOS])


def existencias_iniciales() -> bytes:
    """Las que se contaron y se valuaron en la auditoría del año pasado."""
    return _valuadas([(p, p.existencia, p.existencia * p.costo) for p in TODOS])


def _valuadas(hay: Iterable[tuple[Any, int, int]]) -> bytes:
    renglones = [[p.clave, p.nombre, n, pesos(round(valor / n)), pesos(valor)] for p, n, valor in hay]
    titulos = ["Clave", "Producto", "Piezas", "Costo promedio", "Importe"]
    return _libro(Tabla("Existencias", titulos, renglones, [10, 46, 10, 16, 18], "CE"))


def movimientos_del_almacen(libros: Libros) -> bytes:
    todos = [
        [producto.clave, dia, que, folio, piezas, pesos(importe)]
        for producto in TODOS
        for que, suyos in (("Entrada", libros.entradas), ("Salida", libros.salidas))
        for dia, folio, piezas, importe in suyos[producto.clave]
    ]
    por_factura: dict[tuple[str, date, str], list[int]] = {}
    for _, dia, que, folio, piezas, importe in todos:
        suya = por_factura.setdefault((que, dia, folio), [0, 0])
        suya[0] += piezas
        suya[1] += round(importe * 100)
    resumen = []
    for p in TODOS:
        cifras: list[Any] = [p.existencia, pesos(p.existencia * p.costo)]
        for suyos in (libros.entradas[p.clave], libros.salidas[p.clave]):
            cifras += [sum(m[2] for m in suyos), pesos(sum(m[3] for m in suyos))]
        resumen.append([p.clave, *cifras, libros.piezas[p.clave], pesos(libros.valor[p.clave])])
    de_dos = (
        f"{que}, {cual}" for que in ("Al empezar", "Entradas", "Salidas", "Al corte") for cual in ("piezas", "importe")
    )
    return _libro(
        Tabla("Resumen", ["Clave", *de_dos], resumen, [10, *[20] * 8], "BCDEFGHI"),
        Tabla(
            "Por factura",
            ["Movimiento", "Factura", "Fecha", "Piezas", "Costo"],
            [[que, folio, dia, n, pesos(costo)] for (que, dia, folio), (n, costo) in sorted(por_factura.items())],
            [12, 14, 12, 10, 18],
        ),
        Tabla(
            "Movimientos",
            ["Clave", "Fecha", "Movimiento", "Factura", "Piezas", "Costo"],
            sorted(todos, key=lambda r: r[:2]),
            [10, 12, 12, 14, 10, 18],
        ),
    )


def activo_fijo(libros: Libros) -> bytes:
    renglones = []
    for activo in libros.activos:
        antes, este = libros.depreciacion(activo)
        compra = f"{_mes(activo.compra[1])} {libros.fechas.ano - activo.compra[0]}"
        usados = libros.meses_de_uso(activo)
        renglones.append([activo.nombre, compra, pesos(activo.costo), activo.tasa, usados, pesos(antes), pesos(este)])
    titulos = ["Bien", "Compra", "Costo", "% anual", "Meses del ejercicio", "Depreciación anterior", "Del ejercicio"]
    return _libro(Tabla("Activo fijo", titulos, renglones, [44, 18, 16, 10, 20, 22, 18], "CFG"))


# ---- Nómina ----


def nomina(libros: Libros) -> bytes:
    renglones, por_mes = [], []
    retenciones = {m.poliza: -m.importe for m in libros.movimientos("2103")}
    for m in libros.movimientos("6101"):
        retenido = retenciones[m.poliza]
        renglones.append([m.fecha, m.concepto, pesos(m.importe), pesos(retenido), pesos(m.importe - retenido)])
    for mes in libros.meses():
        suyos = [renglon for renglon in renglones if renglon[0].month == mes]
        por_mes.append([_mes(mes), *(round(sum(r[n] for r in suyos), 2) for n in (2, 3, 4))])
    cifras = ["Sueldos", "ISR retenido", "Neto pagado"]
    return _libro(
        Tabla("Nómina", ["Fecha", "Periodo", *cifras], renglones, [12, 44, 16, 16, 16], "CDE"),
        Tabla("Por mes", ["Mes", *cifras], por_mes, [14, 16, 16, 16], "BCD"),
    )


def plantilla(fechas: Fechas) -> bytes:
    renglones: Renglones = [[area, n, pesos(sueldo), pesos(n * sueldo)] for area, n, sueldo in PLANTILLA]
    titulos = ["Área", "Personas", "Sueldo mensual", "Total al mes"]
    return _libro(Tabla(f"Plantilla {fechas.ano}", titulos, renglones, [30, 12, 18, 18], "BD"))


# ---- El legajo del año pasado ----


def balanza_dictaminada(libros: Libros) -> bytes:
    renglones: Renglones = [
        [cuenta, CUENTAS[cuenta].nombre, pesos(saldo)] for cuenta, saldo in sorted(libros.iniciales.items())
    ]
    return _libro(Tabla("Balanza", ["Cuenta", "Nombre", "Saldo"], renglones, [12, 48, 18]))
