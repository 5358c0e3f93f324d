from auditorias.ejemplo.cedulas.caso import Caso, Pedido, dinero, en_su_sumaria, f, hoja, papel, renglon
from auditorias.ejemplo.empresa import AUXILIAR, DOMICILIO, ENCARGADA, GIRO, NOMBRE, RFC, SOCIO
from auditorias.ejemplo.libros import pesos
from cimientos.formato.fuentes import Fuente


def conocimiento(caso: Caso) -> Pedido:
    d = caso.documentos
    return papel(
        "Conocer a la empresa y su entorno para saber dónde puede haber errores importantes.",
        [
            "Se leyeron el acta, los contratos vigentes y el informe del auditor del año pasado.",
            "Se platicó con la administradora y con el contador.",
            "Se recorrió la bodega el día del conteo.",
        ],
        "Es una empresa chica con pocos clientes grandes. Lo que más pesa es cobrar a tiempo y tener bien "
        "contado "
        "el almacén; ahí va el mayor trabajo.",
        hoja(
            "Empresa",
            ["Qué", "Lo que se sabe"],
            [
                renglon(Fuente(d.acta, "primera página"), "Razón social", NOMBRE),
                renglon(Fuente(d.acta, "primera página"), "RFC", RFC),
                renglon(Fuente(d.acta, "primera página"), "A qué se dedica", GIRO),
                renglon(Fuente(d.acta, "primera página"), "Domicilio", DOMICILIO),
                renglon(Fuente(d.acta, "accionistas"), "Dueños", "Elena y Tomás Muestra Ruiz, 60% y 40%"),
                renglon(
                    Fuente(d.renta, "cláusulas primera y segunda"),
                    "Bodega",
                    "Rentada, con renta fija hasta el año que entra",
                ),
                renglon(
                    Fuente(d.credito, "cláusula tercera"),
                    "Deuda",
                    "El banco pide un capital mayor que dos veces lo que se le debe",
                ),
                renglon(
                    Fuente(d.dictamen, "asunto para seguir"),
                    "Del año pasado",
                    "La estimación de cobro dudoso usa un porcentaje fijo",
                ),
            ],
            total=False,
            marcas="✓",
        ),
    )


def materialidad(caso: Caso) -> Pedido:
    ventas = -caso.saldo("41")
    return papel(
        "Fijar desde qué importe un error cambiaría lo que decide quien lee los estados financieros.",
        [
            "Se compararon tres bases: ventas, activos y utilidad antes de impuestos.",
            "Se escogieron las ventas: son lo más estable de un año a otro y lo que miran el banco y los "
            "dueños.",
            "La de ejecución es el 70%, porque el año pasado hubo pocos ajustes.",
        ],
        f"La materialidad global es de {dinero(caso.materialidad)}, la de ejecución de "
        f"{dinero(caso.ejecucion)} y "
        f"lo menor de {dinero(caso.trivial)} no se acumula.",
        hoja(
            "Materialidad",
            ["Concepto", "Base", "Porcentaje", "Importe", "Se usa"],
            [
                renglon(
                    caso.balanza("4101"), "Global", ventas, "1%", f("=B{fila}*1%"), pesos(caso.materialidad)
                ),
                renglon(
                    "Materialidad global",
                    "De ejecución",
                    pesos(caso.materialidad),
                    "70%",
                    f("=B{fila}*70%"),
                    pesos(caso.ejecucion),
                ),
                renglon(
                    "Materialidad global",
                    "Trivial",
                    pesos(caso.materialidad),
                    "5%",
                    f("=B{fila}*5%"),
                    pesos(caso.trivial),
                ),
            ],
            total=False,
            nota="La global se baja a decenas de miles cerradas.",
        ),
    )


RIESGOS = (
    (
        "Clientes",
        "Que haya cuentas que ya no se van a cobrar",
        "Alto",
        "Antigüedad, estimación y cobros posteriores",
    ),
    (
        "Ingresos",
        "Que se registren ventas antes de entregar",
        "Alto",
        "Corte de ventas y facturas contra remisiones",
    ),
    (
        "Inventarios",
        "Que falte mercancía o valga menos de lo que dice",
        "Medio",
        "Conteo, costo promedio y lento movimiento",
    ),
    ("Pasivos", "Que falten gastos del periodo", "Medio", "Pagos y recibos posteriores al corte"),
    ("Impuestos", "Que la base de ISR no incluya todo", "Medio", "Conciliación contable y fiscal"),
    ("Efectivo", "Que haya depósitos sin identificar", "Bajo", "Conciliaciones y confirmaciones"),
    ("Activo fijo", "Que haya compras sin factura", "Bajo", "Altas del ejercicio contra su factura"),
)


def riesgos(caso: Caso) -> Pedido:
    d = caso.documentos
    return papel(
        "Decidir en qué áreas puede haber un error importante y qué prueba lo encontraría.",
        [
            "Se partió de lo que se sabe de la empresa y de los ajustes del año pasado.",
            "Cada riesgo se midió por lo probable que es y por lo que pesa frente a la materialidad.",
            "A cada uno se le puso la prueba que lo cubre.",
        ],
        "Los dos riesgos altos son cobrar a los clientes y el corte de las ventas. Se revisan completos, "
        "no por muestra.",
        hoja(
            "Riesgos",
            ["Área", "Qué puede salir mal", "Riesgo", "Con qué se cubre"],
            [
                renglon(Fuente(d.dictamen, "asunto para seguir") if a == "Clientes" else None, a, *b)
                for a, *b in RIESGOS
            ],
            total=False,
        ),
    )


def analitica(caso: Caso) -> Pedido:
    meses, libros = caso.fechas.corte.month, caso.libros
    cuentas = ("4101", "5101", "6101", "6103", "6104", "6105", "6106", "7101")
    from auditorias.ejemplo.empresa import CUENTAS

    return papel(
        "Buscar meses que se salgan de lo normal en ventas, costo y gastos.",
        [
            f"Se tomó lo acumulado de {meses} meses y se sacó el promedio mensual.",
            f"Se comparó el mes de {caso.fechas.mes} con ese promedio.",
            "Lo que se aparta más de la materialidad de ejecución se explica en su papel.",
        ],
        "Las ventas cambian de un mes a otro por los pedidos grandes, y el costo se mueve con ellas. En "
        "los gastos "
        "no hay nada fuera de lo normal.",
        hoja(
            "Por cuenta",
            [
                "Cuenta",
                "Acumulado",
                "Promedio mensual",
                f"Mes de {caso.fechas.mes}",
                "Diferencia",
                "% del promedio",
            ],
            [
                renglon(
                    caso.balanza(c),
                    CUENTAS[c].nombre,
                    abs(caso.saldo(c)),
                    f(f"=B{{fila}}/{meses}"),
                    pesos(abs(sum(m.importe for m in libros.movimientos(c, meses)))),
                    f("=D{fila}-C{fila}"),
                    f("=E{fila}/C{fila}", tipo="porcentaje"),
                    marcas="B",
                    va_a=en_su_sumaria(c),
                )
                for c in cuentas
            ],
            total=False,
        ),
    )


def memorandum(caso: Caso) -> str:
    fechas = caso.fechas
    riesgos = "\n".join(f"| {area} | {que} | {cuanto} |" for area, que, cuanto, _ in RIESGOS)
    return f"""# Memorándum de planeación

**{NOMBRE}** · Ejercicio {fechas.ejercicio}, con cifras {fechas.al_corte}

## Qué se audita

Los estados financieros de una empresa que vende equipo de refrigeración al mayoreo.
Los leen sus dos dueños y el banco que le presta.

## Cuánto es importante

| Materialidad | Importe |
|---|---|
| Global | {dinero(caso.materialidad)} |
| De ejecución | {dinero(caso.ejecucion)} |
| Trivial | {dinero(caso.trivial)} |

## Dónde puede haber errores

| Área | Qué puede salir mal | Riesgo |
|---|---|---|
{riesgos}

## Cómo se va a trabajar

1. Clientes y ventas se revisan completos.
2. El almacén se cuenta con el cliente y se valúa producto por producto.
3. Lo demás se revisa por muestra, y todo lo que pase de la materialidad de ejecución.

## Quién participa

El asistente de Varemo prepara los papeles y {AUXILIAR} cuenta en la empresa. {ENCARGADA} los revisa.
{SOCIO} aprueba la planeación y firma.
Nadie revisa lo que él mismo preparó.
"""
