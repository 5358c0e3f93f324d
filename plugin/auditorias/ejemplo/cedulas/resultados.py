from auditorias.ejemplo.cedulas.caso import SUMARIAS, Caso, Pedido, de, en_su_sumaria, f, hoja, papel, renglon, resta, sumas
from auditorias.ejemplo.empresa import CUENTAS
from auditorias.ejemplo.libros import pesos
from cimientos.formato.fuentes import Fuente
from expediente.dias import MESES


def sumaria(caso: Caso) -> Pedido:
    return caso.sumaria(
        "800",
        "Los ingresos y los gastos son los de la balanza. Las ventas y su costo ya se comprobaron. Faltan el corte de "
        "ventas y la revisión de los gastos con sus facturas.",
    )


def ingresos(caso: Caso) -> Pedido:
    libros, renglones = caso.libros, []
    for mes in libros.meses():
        suyas = [v for v in libros.ventas if (v.fecha.year, v.fecha.month) == (caso.fechas.ano, mes)]
        renglones.append(
            renglon(
                Fuente(caso.documentos.emitidas, MESES[mes - 1]),
                MESES[mes - 1].capitalize(),
                len(suyas),
                pesos(sum(v.subtotal for v in suyas)),
                de(
                    Fuente(caso.documentos.por_mes, MESES[mes - 1]),
                    pesos(libros.ingresos(mes) - (libros.ingresos(mes - 1) if mes > 1 else 0)),
                ),
                resta("C", "D"),
            )
        )
    return papel(
        "Comprobar que todas las ventas facturadas están en los libros, y al revés.",
        [
            "Se sumaron las facturas vigentes de cada mes.",
            "Se comparó con las ventas registradas.",
            "Se revisó que no hubiera folios que faltaran.",
        ],
        "Lo facturado es lo registrado en todos los meses, y no falta ningún folio.",
        hoja(
            "Ingresos",
            ["Mes", "Facturas", "Facturado", "En libros", "Diferencia"],
            renglones,
            cuentan=["Facturas"],
            marcas="✓",
        ),
        caso.cruce("4101", "{Ingresos!D}", -1),
    )


# Renglón, cuentas, signo con que se presenta y, si es una sola cifra de allá, la sumaria de donde viene.
SITUACION = (
    ("Efectivo", ("1101", "1102"), 1, (SUMARIAS["500"], "Total")),
    ("Clientes, neto", ("1105", "1106"), 1, (SUMARIAS["510"], "Total")),
    ("Inventarios", ("1110",), 1, (SUMARIAS["520"], "Total")),
    ("Impuestos por recuperar y pagos anticipados", ("1108", "1109", "1115", "1116"), 1, None),
    ("Activo fijo, neto", ("1201", "1202", "1203", "1209"), 1, (SUMARIAS["530"], "Total")),
    ("Proveedores", ("2101",), -1, en_su_sumaria("2101")),
    ("Impuestos y cuotas por pagar", ("2103", "2104", "2105", "2106", "2107", "2108", "2109"), -1, None),
    ("Préstamo bancario", ("2110",), -1, en_su_sumaria("2110")),
    ("Capital social y reserva legal", ("3101", "3102"), -1, None),
    ("Resultados de ejercicios anteriores", ("3103",), -1, en_su_sumaria("3103")),
)
RESULTADOS = (
    ("Ventas", ("41",)),
    ("Costo de ventas", ("51",)),
    ("Gastos de operación", ("61",)),
    ("Intereses y comisiones", ("71",)),
    ("ISR del ejercicio", ("81",)),
)


def estados_financieros(caso: Caso) -> Pedido:
    def suma(cuentas: tuple[str, ...]) -> float:
        return pesos(sum(caso.libros.saldo(c) for c in cuentas))

    def balanza(cuentas: tuple[str, ...]) -> Fuente:
        return Fuente(caso.documentos.balanza, f"cuentas {', '.join(cuentas)}")

    situacion = [
        renglon(
            balanza(cuentas),
            nombre,
            suma(cuentas) if signo > 0 else None,
            None if signo > 0 else -suma(cuentas),
            marcas="B",
            soporte=sumaria,
        )
        for nombre, cuentas, signo, sumaria in SITUACION
    ]
    situacion.append(renglon("Estado de resultados", "Utilidad del ejercicio", None, f("={Resultados!B}")))
    notas = [
        (nombre, cuenta)
        for nombre, cuentas, *_ in SITUACION
        for cuenta in CUENTAS
        if cuenta.startswith(cuentas) and caso.libros.saldo(cuenta)
    ]
    return papel(
        f"Armar los estados financieros {caso.fechas.al_corte} y sus notas a partir de la balanza.",
        [
            "Cada renglón suma sus cuentas de la balanza.",
            "Las notas abren cada renglón por cuenta.",
            "Se comprobó que lo que tiene la empresa es igual a lo que debe más su capital.",
        ],
        "Los estados cuadran y salen de la balanza. Todavía no llevan los ajustes propuestos.",
        hoja("Situación financiera", ["Renglón", "Activo", "Pasivo y capital"], situacion),
        hoja(
            "Resultados",
            ["Renglón", "Importe"],
            [renglon(balanza(cuentas), nombre, -suma(cuentas), marcas="B") for nombre, cuentas in RESULTADOS],
            total=sumas("B", "Utilidad del ejercicio"),
        ),
        hoja(
            "Notas",
            ["Renglón", "Cuenta", "Importe"],
            [
                renglon(
                    caso.balanza(c), nombre, CUENTAS[c].nombre, caso.saldo(c), marcas="B", soporte=en_su_sumaria(c)
                )
                for nombre, c in notas
            ],
            total=False,
        ),
    )
