from auditorias.ejemplo.cedulas.caso import Caso, Pedido, de, f, hoja, papel, renglon, resta
from auditorias.ejemplo.empresa import (
    ADMINISTRADORA,
    AUXILIAR,
    CONTADORA,
    CUENTAS,
    DOMICILIO,
    ENCARGADA,
    GIRO,
    NOMBRE,
    RFC,
    SOCIO,
)
from auditorias.ejemplo.libros import dinero, pesos
from cimientos.formato.fuentes import Fuente
from expediente.dias import larga


def conocimiento(caso: Caso) -> Pedido:
    d = caso.documentos
    return papel(
        "Conocer a la empresa y su entorno para saber dónde puede haber errores importantes.",
        [
            "Se leyeron el acta, los contratos vigentes y el informe del auditor del año pasado.",
            f"{AUXILIAR} platicó con {ADMINISTRADORA}, la administradora, y con {CONTADORA}, la contadora, y recorrió la bodega "
            "en la visita del corte.",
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
                renglon(
                    Fuente(d.encargo, "primera página"),
                    "El encargo",
                    f"Se firmó el {larga(caso.fechas.encargo)}; ese día el equipo confirmó su independencia",
                ),
                renglon(Fuente(d.acta, "accionistas"), "Dueños", "Elena y Tomás Muestra Ruiz, 60% y 40%"),
                renglon(
                    Fuente(d.renta, "cláusulas primera y segunda"),
                    "Bodega",
                    "Rentada por un año, sin opción de renovar: la renta va al gasto (NIF D-5)",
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
                renglon(
                    f"Plática con {ADMINISTRADORA}, {caso.dia(20)}",
                    "Quién autoriza",
                    "Ella firma cada pago y pone los precios; nadie más puede dar crédito",
                    marcas="P",
                ),
                renglon(
                    f"Plática con {CONTADORA}, {caso.dia(20)}",
                    "La contabilidad",
                    "Se cierra a los diez días de cada mes. El fondo de caja y el almacén los llevan otras personas",
                    marcas="P",
                ),
                renglon(
                    f"Plática con {CONTADORA}, {caso.dia(20)}",
                    "Las prestaciones",
                    "El aguinaldo y la prima vacacional se pagan por partes, en cada quincena: al corte no se deben",
                    marcas="P",
                ),
                renglon(
                    Fuente(d.conteo, "cómo está"),
                    "La bodega",
                    "Una sola, con llave; la mercancía está acomodada por clave",
                    marcas="F",
                ),
            ],
            total=False,
            marcas="✓",
        ),
    )


def materialidad(caso: Caso) -> Pedido:
    d, libros = caso.documentos, caso.libros
    resumen = Fuente(d.balanza, "Resumen")
    bases = (
        ("Ventas", -libros.saldo("4"), 0.5, "Sí: es lo más estable de un año a otro y lo que miran los dueños"),
        ("Activo", libros.saldo("1"), 1, "No: lo que deben los clientes cambia mucho de un mes a otro"),
        ("Utilidad antes de ISR y PTU", libros.fiscal.utilidad, 5, "No: todavía le faltan los ajustes del cierre"),
    )
    a_miles = f("=ROUND(D{fila}/10000-0.5,0)*10000")
    return papel(
        "Fijar desde qué importe un error cambiaría lo que decide quien lee los estados financieros.",
        [
            "Se calcularon tres bases: ventas, activo y utilidad antes de impuestos.",
            "Se escogieron las ventas, al 0.5%: quedan cerca de las otras dos y no dependen de los ajustes del cierre.",
            "Se tomó lo vendido en todo el año."
            if caso.fechas.es_final
            else "Se tomó lo vendido hasta el corte, sin suponer lo que falta del año. Al cierre se vuelve a calcular.",
            "La de ejecución es el 70%: el año pasado hubo dos diferencias, y sólo una se registró.",
        ],
        f"La materialidad global es de {dinero(caso.materialidad)}, la de ejecución de {dinero(caso.ejecucion)} y "
        f"lo menor de {dinero(caso.trivial)} no se acumula.",
        hoja(
            "Materialidad",
            ["Concepto", "Base", "Porcentaje", "Importe", "Se usa"],
            [
                renglon(resumen, "Global", -caso.saldo("4"), "0.5%", f("=B{fila}*0.5%"), a_miles, marcas="B R"),
                *(
                    renglon(
                        "Materialidad global",
                        que,
                        f("=E{primera}"),
                        f"{cuanto}%",
                        f(f"=B{{fila}}*{cuanto}%"),
                        f("=D{fila}"),
                    )
                    for que, cuanto in (("De ejecución", 70), ("Trivial", 5))
                ),
            ],
            total=False,
            nota="La global se baja a decenas de miles cerradas.",
            marcas="R",
        ),
        hoja(
            "Bases",
            ["Base", "Según la balanza", "Porcentaje", "Resulta", "¿Se usa?"],
            [
                renglon(resumen, que, pesos(cuanto), f"{por}%", f(f"=B{{fila}}*{por}%"), razon, marcas="B R")
                for que, cuanto, por, razon in bases
            ],
            total=False,
        ),
        hoja(
            "Por qué",
            ["Qué se decidió", "Con qué"],
            [
                renglon(
                    Fuente(d.credito, "cláusula tercera"),
                    "Quién lee",
                    "Dos dueños y el banco, que pide un capital mínimo",
                ),
                renglon(
                    Fuente(d.diferencias, "las dos"),
                    "Ejecución, 70%",
                    "El año pasado hubo dos diferencias: una registrada y una trivial",
                ),
                renglon(
                    Fuente(d.dictamen, "opinión"), "Sin bajarla más", "La opinión del año pasado no tuvo salvedades"
                ),
            ],
            total=False,
            marcas="✓",
        ),
    )


# Los altos son los significativos.
RIESGOS = (
    (
        "Clientes",
        "Que haya cuentas que ya no se van a cobrar",
        "valuación",
        "Alto",
        "Antigüedad, estimación y cobros posteriores",
    ),
    (
        "Ingresos",
        "Que se registren ventas antes de entregar",
        "ocurrencia y corte",
        "Alto",
        "Corte de ventas y facturas contra salidas del almacén",
    ),
    (
        "Inventarios",
        "Que falte mercancía o valga menos de lo que dice",
        "existencia y valuación",
        "Medio",
        "Conteo, costo promedio y lento movimiento",
    ),
    ("Pasivos", "Que falten gastos del periodo", "integridad", "Medio", "Pagos y recibos posteriores al corte"),
    ("Impuestos", "Que la base de ISR no incluya todo", "integridad", "Medio", "Conciliación contable y fiscal"),
    (
        "IVA",
        "Que el IVA pagado no sea el que sale de los libros",
        "integridad",
        "Bajo",
        "IVA de cada mes contra su declaración",
    ),
    (
        "Préstamo",
        "Que la empresa no cumpla el capital que le pide el banco",
        "presentación",
        "Bajo",
        "La condición, calculada otra vez",
    ),
    ("Efectivo", "Que haya depósitos sin identificar", "existencia", "Bajo", "Conciliaciones y confirmaciones"),
    ("Activo fijo", "Que haya compras sin factura", "existencia", "Bajo", "Altas del ejercicio contra su factura"),
    (
        "Toda la empresa",
        "Que la dirección cambie registros por encima de los controles",
        "todas",
        "Alto",
        "Asientos de diario",
    ),
)


def riesgos(caso: Caso) -> Pedido:
    d, libros = caso.documentos, caso.libros
    de_donde = {
        "Clientes": Fuente(d.dictamen, "asunto para seguir"),
        "Ingresos": "NIA 240: en las ventas se presume",
        "Inventarios": Fuente(d.existencias, "total"),
        "Pasivos": Fuente(d.diferencias, "comisiones sin registrar"),
        "Impuestos": Fuente(d.anual(caso.fechas.ano - 1), "ISR causado"),
        "IVA": Fuente(d.por_mes, "IVA cobrado y pagado"),
        "Préstamo": Fuente(d.credito, "cláusula tercera"),
        "Efectivo": Fuente(d.auxiliar, "cobros"),
        "Activo fijo": Fuente(d.activo, "compras del año"),
        "Toda la empresa": "NIA 240: está en toda auditoría",
    }
    de_balance = {
        "1105": "Clientes",
        "1110": "Inventarios",
        "2101": "Pasivos",
        "2107": "Impuestos",
        "1201": "Activo fijo",
    }
    return papel(
        "Decidir en qué áreas puede haber un error importante y qué prueba lo encontraría.",
        [
            "Se partió de lo que se sabe de la empresa y de las diferencias del año pasado.",
            "Se compararon los saldos del corte con los del cierre anterior, para ver dónde hubo más cambios.",
            "Cada riesgo se midió por lo probable que es y por lo que pesa frente a la materialidad.",
            "A cada uno se le puso la prueba que lo cubre.",
        ],
        "Los riesgos altos son cobrar a los clientes, el corte de las ventas y lo que la dirección registre por "
        "encima de los controles: son los significativos (NIA 315 (Revisada)). De clientes y ventas se ven todas las facturas, no una muestra.",
        hoja(
            "Riesgos",
            ["Área", "Qué puede salir mal", "Afirmación", "Riesgo", "Con qué se cubre"],
            [renglon(de_donde[area], area, *dicho) for area, *dicho in RIESGOS],
            total=False,
        ),
        hoja(
            "Comparación",
            ["Cuenta", "Cierre anterior", "Al corte", "Cambio", "A qué riesgo lleva"],
            [
                renglon(
                    caso.balanza(cuenta),
                    CUENTAS[cuenta].nombre,
                    de(Fuente(d.balanza_anterior, f"cuenta {cuenta}"), pesos(libros.iniciales.get(cuenta, 0))),
                    caso.saldo(cuenta),
                    resta("C", "B"),
                    area,
                    marcas="B D",
                )
                for cuenta, area in de_balance.items()
            ],
            total=False,
        ),
    )


def memorandum(caso: Caso) -> str:
    fechas = caso.fechas
    riesgos = "\n".join(
        f"| [{area}](papel:Evaluación de riesgos#{area}) | {que} | {cuanto} |" for area, que, _, cuanto, _ in RIESGOS
    )
    # Lo que se contó antes del cierre se sigue hasta él.
    al_cierre = (
        "" if fechas.es_final else " Lo que entre y salga de ahí al cierre se prueba en la visita final (NIA 501)."
    )
    return f"""# Memorándum de planeación

**{NOMBRE}** · Ejercicio {fechas.ejercicio}, con cifras {fechas.al_corte}

## Qué se audita

Los estados financieros de una empresa que vende equipo de refrigeración al mayoreo.
Los leen sus dos dueños y el banco que le presta.

## Cuánto es importante

| Materialidad | Importe |
|---|---|
| Global | [{dinero(caso.materialidad)}](papel:Materialidad#Global) |
| De ejecución | [{dinero(caso.ejecucion)}](papel:Materialidad#De ejecución) |
| Trivial | [{dinero(caso.trivial)}](papel:Materialidad#Trivial) |

## Dónde puede haber errores

| Área | Qué puede salir mal | Riesgo |
|---|---|---|
{riesgos}

## Cómo se va a trabajar

1. De clientes y ventas se ven todas las facturas; las ventas mayores se siguen hasta su salida del almacén.
2. El almacén se contó con el cliente el día del corte y se valúa producto por producto.{al_cierre}
3. Lo demás se revisa por muestra, y todo lo que pase de la materialidad de ejecución.
4. En ningún control se confía para probar menos: el enfoque es sólo sustantivo.

## Cuándo

| Qué | Día |
|---|---|
| Carta de encargo e independencia del equipo | {larga(fechas.encargo)} |
| Visita del corte: arqueo, conteo y bienes | {larga(fechas.corte)} |
| Preparación de los papeles | desde el {caso.dia(20)} |
| Visita final: las cifras del cierre | desde el {larga(fechas.visita_final)} |
| Informe | a más tardar el {larga(fechas.informe)} |

## Quién participa

El asistente de Varemo prepara los papeles y {AUXILIAR} hace las visitas a la empresa.
{SOCIO} revisa y aprueba la planeación, y firma el informe. {ENCARGADA} revisa y aprueba los demás papeles.
Nadie revisa lo que él mismo preparó.
"""
