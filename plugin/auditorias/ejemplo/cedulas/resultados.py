from auditorias.ejemplo.cedulas.caso import (
    SUMARIAS,
    Caso,
    Pedido,
    de,
    en_su_sumaria,
    f,
    hoja,
    papel,
    renglon,
    resta,
    sumas,
)
from auditorias.ejemplo.empresa import CUENTAS
from auditorias.ejemplo.libros import PAGO_A_CAPITAL, dinero, pesos
from cimientos.formato.fuentes import Fuente
from expediente.dias import MESES

# Cuántas ventas se siguen hasta el almacén.
REVISADAS = 20


def ingresos(caso: Caso) -> Pedido:
    libros, d, por_mes, folios = caso.libros, caso.documentos, [], []
    ventas = [v for v in libros.ventas if v.fecha.year == caso.fechas.ano]
    for mes in libros.meses():
        suyas, nombre = [v for v in ventas if v.fecha.month == mes], MESES[mes - 1]
        emitidas = Fuente(d.emitidas, f"Por mes, {nombre}")
        por_mes.append(
            renglon(
                emitidas,
                nombre.capitalize(),
                len(suyas),
                pesos(sum(v.subtotal for v in suyas)),
                de(Fuente(d.por_mes, nombre), pesos(-libros.del_mes("4101", mes))),
                resta("C", "D"),
            )
        )
        primero, ultimo = (int(v.folio.split("-")[1]) for v in (suyas[0], suyas[-1]))
        folios.append(
            renglon(
                emitidas,
                nombre.capitalize(),
                suyas[0].folio,
                suyas[-1].folio,
                f(f"={ultimo}-{primero}+1"),
                len(suyas),
                resta("D", "E"),
            )
        )
    mayores = sorted(ventas, key=lambda una: -una.subtotal)[:REVISADAS]
    cubren = round(100 * sum(una.subtotal for una in mayores) / sum(una.subtotal for una in ventas))
    salieron = {folio: dia for suyas in libros.salidas.values() for dia, folio, *_ in suyas}
    return papel(
        "Comprobar que todas las ventas facturadas están en los libros, y al revés.",
        [
            "Las facturas vigentes de cada mes se sumaron y se compararon con las ventas registradas.",
            "Se revisó que los folios fueran seguidos, mes por mes.",
            f"Las {len(mayores)} ventas mayores, el {cubren}% del ingreso, se compararon con su salida del almacén.",
        ],
        "Lo facturado es lo registrado en todos los meses y no falta ningún folio. Lo que se facturó en las ventas "
        "mayores salió del almacén el mismo día.",
        hoja(
            "Ingresos",
            ["Mes", "Facturas", "Facturado", "En libros", "Diferencia"],
            por_mes,
            cuentan=["Facturas"],
            marcas="✓",
        ),
        hoja(
            "Folios",
            ["Mes", "Del folio", "Al folio", "Folios", "Facturas", "Faltan"],
            folios,
            total=sumas("  DEF"),
            cuentan=["Folios", "Facturas", "Faltan"],
            marcas="✓",
        ),
        hoja(
            "Ventas mayores",
            ["Factura", "Se facturó", "Salió", "Sin IVA", "Piezas facturadas", "Salieron", "Diferencia"],
            [
                renglon(
                    Fuente(d.emitidas, una.folio),
                    una.folio,
                    una.fecha.isoformat(),
                    de(Fuente(d.movimientos, una.folio), salieron[una.folio].isoformat()),
                    pesos(una.subtotal),
                    una.piezas,
                    de(Fuente(d.movimientos, una.folio), una.piezas),
                    resta("E", "F"),
                )
                for una in sorted(mayores, key=lambda una: una.fecha)
            ],
            cuentan=["Piezas facturadas", "Salieron", "Diferencia"],
            marcas="✓",
        ),
        caso.cruce("4101", "{Ingresos!D}", -1),
    )


# Renglón, cuentas, signo con que se presenta y de qué renglón de una sumaria viene.
SITUACION = (
    ("Efectivo", ("1101", "1102"), 1, (SUMARIAS["500"], "Total")),
    ("Clientes, neto", ("1105", "1106"), 1, (SUMARIAS["510"], "Total")),
    ("Inventarios", ("1110",), 1, (SUMARIAS["520"], "Total")),
    ("Pagos anticipados", ("1115",), 1, en_su_sumaria("1115")),
    ("Activo fijo, neto", ("1201", "1202", "1203", "1209"), 1, (SUMARIAS["530"], "Total")),
    ("Proveedores", ("2101",), -1, en_su_sumaria("2101")),
    (
        "Impuestos y PTU por pagar, neto",
        ("1108", "1109", "1116", "2103", "2104", "2105", "2106", "2107", "2108"),
        -1,
        (SUMARIAS["700"], "Total"),
    ),
    ("Cuotas del IMSS por pagar", ("2109",), -1, en_su_sumaria("2109")),
    ("Préstamo bancario", ("2110",), -1, en_su_sumaria("2110")),
    ("Capital social", ("3101",), -1, en_su_sumaria("3101")),
    ("Reserva legal", ("3102",), -1, en_su_sumaria("3102")),
    ("Resultados de ejercicios anteriores", ("3103",), -1, en_su_sumaria("3103")),
)
RESULTADOS = (
    ("Ventas", ("41",)),
    ("Costo de ventas", ("51",)),
    ("Gastos de operación", ("61",)),
    ("Intereses y comisiones", ("71",)),
    ("ISR del ejercicio", ("81",)),
)


# Los que en la balanza van en negativo y aquí no.
POR_PAGAR = {nombre for nombre, _, signo, _ in SITUACION if signo < 0} | {nombre for nombre, _ in RESULTADOS}


def estados_financieros(caso: Caso) -> Pedido:
    def suma(nombre: str) -> dict[str, str]:
        """Las cuentas de ese renglón, como están en las notas."""
        return f(f"=SUMIF(Notas!$A$1:$A$80,A{{fila}},Notas!$C$1:$C$80)*{'-1' if nombre in POR_PAGAR else '1'}")

    notas = [
        (nombre, cuenta)
        for nombre, cuentas, *_ in (*SITUACION, *RESULTADOS)
        for cuenta in CUENTAS
        if cuenta.startswith(cuentas) and caso.libros.saldo(cuenta)
    ]
    situacion = [
        renglon(
            "Notas",
            nombre,
            suma(nombre) if signo > 0 else None,
            None if signo > 0 else suma(nombre),
            soporte=sumaria,
        )
        for nombre, _, signo, sumaria in SITUACION
        if nombre in {suyo for suyo, _ in notas}
    ]
    utilidad = ("Utilidad del ejercicio", None, f("={Resultados!B}"))
    situacion.append(renglon("Estado de resultados", *utilidad, soporte=(SUMARIAS["800"], "Total")))
    return papel(
        f"Armar los estados financieros {caso.fechas.al_corte} y sus notas a partir de la balanza.",
        [
            "Las notas traen cada cuenta de la balanza, con el renglón al que va.",
            "Cada renglón de los estados suma sus cuentas de las notas.",
            "Se comprobó que lo que tiene la empresa es igual a lo que debe más su capital.",
        ],
        "Los estados cuadran y salen de la balanza. Todavía no llevan los ajustes propuestos, y faltan el de flujos de "
        "efectivo y el de cambios en el capital.",
        hoja(
            "Situación financiera",
            ["Renglón", "Activo", "Pasivo y capital"],
            situacion,
            nota="Al ISR por pagar se le restan sus pagos provisionales (NIF D-4), y al IVA de las ventas, el de las compras.",
        ),
        hoja(
            "Resultados",
            ["Renglón", "Importe"],
            [renglon("Notas", nombre, suma(nombre)) for nombre, _ in RESULTADOS],
            total=sumas("B", "Utilidad del ejercicio"),
        ),
        hoja(
            "Notas",
            ["Renglón", "Cuenta", "Importe"],
            [
                renglon(caso.balanza(c), nombre, CUENTAS[c].nombre, caso.saldo(c), marcas="B", soporte=en_su_sumaria(c))
                for nombre, c in notas
            ],
            total=False,
        ),
        hoja(
            "Notas escritas",
            ["De qué", "Lo que dice"],
            [renglon(fuente, *dicho) for fuente, *dicho in _notas_escritas(caso)],
            total=False,
        ),
    )


def _notas_escritas(caso: Caso) -> list[tuple[Fuente | str, str, str]]:
    d, debe = caso.documentos, -caso.libros.saldo("2110")
    pronto = min(12 * PAGO_A_CAPITAL, debe)
    return [
        ("NIF A-1", "Cómo se prepararon", "Con las Normas de Información Financiera mexicanas, en pesos"),
        (
            Fuente(d.existencias, "Costo promedio"),
            "Inventarios",
            "A costo promedio, sin pasar de lo que dejaría venderlos",
        ),
        (
            Fuente(d.activo, "% anual"),
            "Activo fijo",
            "En línea recta: transporte 25%, mobiliario 10% y cómputo 30% al año",
        ),
        (
            Fuente(d.credito, "las cuatro cláusulas"),
            "Préstamo bancario",
            f"{dinero(pronto)} a corto plazo y {dinero(debe - pronto)} a largo. Interés de 1.15% mensual, con prenda "
            "sobre el equipo de transporte",
        ),
        ("Se escribe al acabar “Conciliación contable y fiscal”", "ISR diferido", "Por escribir"),
        ("Se escribe al acabar “Juicios y contingencias”", "Juicios", "Por escribir"),
        ("Se escribe al acabar “Hechos posteriores”", "Después del corte", "Por escribir"),
    ]
