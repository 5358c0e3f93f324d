from auditorias.ejemplo.cedulas.caso import Caso, Pedido, de, dinero, f, hoja, papel, renglon, resta, sumas
from auditorias.ejemplo.empresa import LENTO, PRODUCTOS
from auditorias.ejemplo.libros import pesos
from cimientos.formato.fuentes import Fuente

TODOS = (*PRODUCTOS, LENTO)


def sumaria(caso: Caso) -> Pedido:
    return caso.sumaria(
        "520",
        "El inventario es el que dice la balanza. Se contó, y su costo se volvió a calcular. Si algo vale ya menos "
        "se ve en “Mercancía de lento movimiento”.",
    )


def toma_fisica(caso: Caso) -> Pedido:
    d, libros = caso.documentos, caso.libros
    return papel(
        f"Comprobar que la mercancía {caso.fechas.al_corte} existe.",
        [
            "Se presenció el conteo completo del almacén al cierre de operaciones.",
            "Se volvieron a contar tres productos, escogidos en el momento.",
            "Lo contado se comparó con las existencias de los libros.",
        ],
        "Lo contado coincide con los libros, salvo una pieza que está en reparación y tiene su vale firmado.",
        hoja(
            "Conteo",
            ["Clave", "Producto", "En libros", "Contadas", "Diferencia"],
            [
                renglon(
                    Fuente(d.conteo, p.clave),
                    p.clave,
                    p.nombre,
                    de(Fuente(d.existencias, p.clave), libros.piezas[p.clave]),
                    libros.piezas[p.clave] - (p == LENTO),
                    resta("D", "C"),
                )
                for p in TODOS
            ],
            cuentan=["En libros", "Contadas", "Diferencia"],
            marcas="F",
        ),
    )


def valuacion(caso: Caso) -> Pedido:
    d, libros = caso.documentos, caso.libros
    renglones = [
        renglon(
            Fuente(d.movimientos, p.clave),
            p.clave,
            pesos(p.existencia * p.costo),
            pesos(sum(m[3] for m in libros.entradas[p.clave])),
            pesos(sum(m[3] for m in libros.salidas[p.clave])),
            f("=B{fila}+C{fila}-D{fila}"),
            de(Fuente(d.existencias, p.clave), libros.piezas[p.clave]),
            f("=E{fila}/F{fila}"),
            de(Fuente(d.existencias, p.clave), pesos(libros.valor[p.clave])),
            resta("E", "H"),
        )
        for p in TODOS
    ]
    columnas = ["Clave", "Al empezar el año", "Entradas", "Salidas", "Calculado", "Piezas", "Costo promedio"]
    return papel(
        "Comprobar que el inventario vale lo que dicen los libros, a costo promedio.",
        [
            "De cada producto se tomó lo que había, lo que entró y lo que salió.",
            "Se volvió a calcular su importe y se comparó con el de las existencias valuadas.",
            "Las entradas se revisaron contra las facturas de los proveedores.",
        ],
        "El costo promedio está bien calculado en los ocho productos y suma lo mismo que la balanza.",
        hoja(
            "Valuación",
            [*columnas, "Según el almacén", "Diferencia"],
            renglones,
            total=sumas("BCDE  HI"),
            cuentan=["Piezas"],
            marcas="R",
        ),
        caso.cruce("1110", "{Valuación!E}"),
    )


def lento(caso: Caso) -> Pedido:
    d, libros, meses = caso.documentos, caso.libros, caso.fechas.corte.month
    return papel(
        "Encontrar mercancía que casi no se vende y podría valer menos de lo que costó.",
        [
            f"Se contó cuántas piezas de cada producto salieron en {meses} meses.",
            "Se calculó para cuántos meses alcanza lo que hay.",
        ],
        f"Sólo preocupa el {LENTO.nombre.lower()}: lo que hay alcanza para años. Vale "
        f"{dinero(libros.valor[LENTO.clave])} en libros.",
        hoja(
            "Movimiento",
            ["Producto", "Piezas", "Salieron", "Alcanza para (meses)", "Importe"],
            [
                renglon(
                    Fuente(d.movimientos, p.clave),
                    p.nombre,
                    de(Fuente(d.existencias, p.clave), libros.piezas[p.clave]),
                    sum(m[2] for m in libros.salidas[p.clave]),
                    f(f"=B{{fila}}/(C{{fila}}/{meses})"),
                    de(Fuente(d.existencias, p.clave), pesos(libros.valor[p.clave])),
                )
                for p in TODOS
            ],
            total=sumas("   E"),
            cuentan=["Piezas", "Salieron", "Alcanza para (meses)"],
            marcas="✓",
        ),
    )


def costo(caso: Caso) -> Pedido:
    libros = caso.libros
    compras = sum(m[3] for suyas in libros.entradas.values() for m in suyas)
    return papel(
        "Comprobar el costo de lo vendido con lo que había, lo que se compró y lo que quedó.",
        [
            "Se tomó el inventario inicial del año pasado, ya auditado.",
            "Se sumaron las compras del periodo según el almacén.",
            "Se restó el inventario del corte.",
        ],
        "El costo de ventas calculado es el de la balanza.",
        hoja(
            "Costo",
            ["Concepto", "Importe"],
            [
                renglon(
                    Fuente(caso.documentos.balanza_anterior, "cuenta 1110"),
                    "Inventario inicial",
                    pesos(libros.iniciales["1110"]),
                    marcas="D",
                ),
                renglon(Fuente(caso.documentos.movimientos, "entradas"), "Más compras", pesos(compras), marcas="✓"),
                renglon(caso.balanza("1110"), "Menos inventario del corte", -caso.saldo("1110"), marcas="B"),
            ],
        ),
        caso.cruce("5101", "{Costo!B}"),
    )
