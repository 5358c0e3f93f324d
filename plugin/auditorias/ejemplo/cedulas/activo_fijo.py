from auditorias.ejemplo.cedulas.caso import (
    Caso,
    Pedido,
    dinero,
    en_su_sumaria,
    f,
    hoja,
    papel,
    renglon,
    resta,
    sumas,
)
from auditorias.ejemplo.empresa import CUENTAS, LAPTOPS, MONTACARGAS
from auditorias.ejemplo.libros import pesos
from cimientos.formato.fuentes import Fuente
from expediente.dias import MESES

COSTO = ("1201", "1202", "1203")


def sumaria(caso: Caso) -> Pedido:
    return caso.sumaria(
        "530",
        "El activo fijo es el que dice la balanza. Creció por dos compras. Faltan la factura de una y las tarjetas "
        "de circulación de dos vehículos.",
    )


def altas(caso: Caso) -> Pedido:
    d = caso.documentos
    bienes = (
        (LAPTOPS, "Sí", Fuente(d.laptops, "total"), "✓ F"),
        (MONTACARGAS, "Falta", Fuente(d.estado_de_cuenta("1102-01", MONTACARGAS.compra[1]), "día 14"), "F"),
    )
    return papel(
        "Comprobar que lo comprado en el año existe, es de la empresa y está a su costo.",
        [
            "Se tomaron todas las compras del año: son dos.",
            "Cada una se buscó en su factura y en el estado de cuenta.",
            "Los bienes se vieron en la bodega el día del conteo.",
        ],
        f"Los dos bienes existen y se pagaron. Falta la factura del montacargas, de "
        f"{dinero(MONTACARGAS.costo)} más IVA: "
        "ya se le pidió al cliente.",
        hoja(
            "Altas",
            ["Bien", "Mes", "Costo", "Se vio", "Factura"],
            [
                renglon(fuente, bien.nombre, MESES[bien.compra[1] - 1], pesos(bien.costo), "Sí", tiene, marcas=marcas)
                for bien, tiene, fuente, marcas in bienes
            ],
        ),
        hoja(
            "Cruce",
            ["Cuenta", "Al empezar el año", "Al corte", "Aumento"],
            [
                renglon(
                    caso.balanza(c),
                    CUENTAS[c].nombre,
                    pesos(caso.libros.iniciales.get(c, 0)),
                    caso.saldo(c),
                    resta("C", "B"),
                    marcas="B D",
                    va_a=en_su_sumaria(c),
                )
                for c in COSTO
            ],
            nota="El aumento es el total de las altas.",
        ),
    )


def depreciacion(caso: Caso) -> Pedido:
    libros, renglones = caso.libros, []
    for activo in libros.activos:
        meses = caso.fechas.corte.month - (0 if activo.compra[0] else activo.compra[1])
        renglones.append(
            renglon(
                Fuente(caso.documentos.activo, activo.nombre),
                activo.nombre,
                pesos(activo.costo),
                activo.tasa,
                meses,
                f("=ROUND(B{fila}*C{fila}/100/12*D{fila},2)"),
                pesos(libros.depreciacion(activo)[1]),
                resta("E", "F"),
            )
        )
    return papel(
        "Volver a calcular la depreciación del año.",
        [
            "De cada bien se tomó su costo, su tasa y los meses completos de uso.",
            "Lo calculado se comparó con lo registrado, bien por bien.",
            "Las tasas son las mismas del año pasado.",
        ],
        "La depreciación está bien calculada, bien por bien.",
        hoja(
            "Depreciación",
            ["Bien", "Costo", "% anual", "Meses", "Calculada", "Registrada", "Diferencia"],
            renglones,
            total=sumas("B  EFG"),
            cuentan=["% anual", "Meses"],
            marcas="R",
        ),
        caso.cruce("6108", "{Depreciación!F}"),
        hoja(
            "Acumulada",
            ["Cuenta", "Al empezar el año", "Del ejercicio", "Al corte", "Según la balanza", "Diferencia"],
            [
                renglon(
                    caso.balanza("1209"),
                    CUENTAS["1209"].nombre,
                    -pesos(libros.iniciales["1209"]),
                    f("={Depreciación!F}"),
                    f("=B{fila}+C{fila}"),
                    -caso.saldo("1209"),
                    resta("D", "E"),
                    marcas="D B",
                    va_a=en_su_sumaria("1209"),
                )
            ],
            total=False,
        ),
    )
