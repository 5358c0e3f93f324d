from auditorias.ejemplo import visita
from auditorias.ejemplo.cedulas.caso import Caso, Pedido, datos, de, f, hoja, papel, renglon, resta, sumas
from auditorias.ejemplo.empresa import ALMACENISTA, AUXILIAR, LENTO
from auditorias.ejemplo.libros import dinero, pesos
from auditorias.ejemplo.reportes import TODOS
from cimientos.formato.fuentes import Fuente
from expediente.dias import larga

# Cuántas entradas al almacén se comparan con su factura.
REVISADAS = 25


def toma_fisica(caso: Caso) -> Pedido:
    d, libros = caso.documentos, caso.libros
    recontado = round(100 * sum(libros.valor[uno.producto.clave] for uno in visita.RECUENTOS) / libros.saldo("1110"))
    return papel(
        f"Comprobar que la mercancía {caso.fechas.al_corte} existe.",
        [
            f"{AUXILIAR} presenció el conteo completo, el {larga(caso.fechas.corte)}, {visita.CONTEO}, con "
            f"{ALMACENISTA}, el jefe del almacén, y sin movimientos.",
            f"Volvió a contar {len(visita.RECUENTOS)} productos, escogidos en el momento: son el {recontado}% del "
            "importe.",
            "Lo contado se comparó con las existencias de los libros.",
            "Se apuntaron la última entrada y la última salida, para el corte de documentos.",
        ],
        f"Lo contado coincide con los libros, salvo una pieza de {dinero(LENTO.costo)}, menos que lo trivial: el "
        "almacén dice que está en reparación, y su vale sigue pendiente.",
        hoja(
            "Conteo",
            ["Clave", "Producto", "En libros", "Contadas", "Diferencia"],
            [
                renglon(
                    Fuente(d.conteo, p.clave),
                    p.clave,
                    p.nombre,
                    de(Fuente(d.existencias, p.clave), libros.piezas[p.clave]),
                    visita.contadas(libros, p),
                    resta("D", "C"),
                )
                for p in TODOS
            ],
            cuentan=["En libros", "Contadas", "Diferencia"],
            marcas="F",
        ),
        datos("Quién contó", Fuente(d.conteo, "firmas"), visita.del_conteo(libros)),
        hoja(
            "Recuentos",
            ["Clave", "Primer conteo", "Recuento", "Diferencia", "Qué pasó", "Recontó"],
            [
                renglon(
                    Fuente(d.conteo, f"recuento de {uno.producto.clave}"),
                    uno.producto.clave,
                    visita.contadas(libros, uno.producto) - uno.de_menos,
                    visita.contadas(libros, uno.producto),
                    resta("C", "B"),
                    uno.nota,
                    AUXILIAR,
                )
                for uno in visita.RECUENTOS
            ],
            total=False,
            cuentan=["Primer conteo", "Recuento", "Diferencia"],
            marcas="F",
        ),
    )


def valuacion(caso: Caso) -> Pedido:
    d, libros = caso.documentos, caso.libros
    renglones = [
        renglon(
            Fuente(d.movimientos, p.clave),
            p.clave,
            de(Fuente(d.existencias_anteriores, p.clave), pesos(p.existencia * p.costo)),
            pesos(sum(m[3] for m in libros.entradas[p.clave])),
            pesos(sum(m[3] for m in libros.salidas[p.clave])),
            f("=B{fila}+C{fila}-D{fila}"),
            de(Fuente(d.existencias, p.clave), pesos(libros.valor[p.clave])),
            resta("E", "F"),
        )
        for p in TODOS
    ]
    compras = [una for una in libros.compras if una.fecha.year == caso.fechas.ano]
    mayores = sorted(compras, key=lambda una: -una.subtotal)[:REVISADAS]
    cubren = round(100 * sum(una.subtotal for una in mayores) / sum(una.subtotal for una in compras))
    return papel(
        "Comprobar que el inventario vale lo que dicen los libros, a costo promedio.",
        [
            "De cada producto se tomó lo que había, según la auditoría del año pasado, lo que entró y lo que salió.",
            "Se volvió a calcular su importe y se comparó con el de las existencias valuadas.",
            f"Las {len(mayores)} entradas mayores, de {len(compras)}, se compararon con su factura: son el {cubren}% "
            "de lo comprado.",
        ],
        "El costo promedio está bien calculado en los ocho productos y suma lo mismo que la balanza.",
        hoja(
            "Valuación",
            ["Clave", "Al empezar el año", "Entradas", "Salidas", "Calculado", "Existencias", "Diferencia"],
            renglones,
            marcas="R",
        ),
        hoja(
            "Costo promedio",
            ["Clave", "Importe", "Piezas", "Calculado", "Según el almacén", "Diferencia"],
            [
                renglon(
                    Fuente(d.existencias, p.clave),
                    p.clave,
                    f(f"={{Valuación!E:{p.clave}}}"),
                    libros.piezas[p.clave],
                    f("=ROUND(B{fila}/C{fila},2)"),
                    pesos(round(libros.valor[p.clave] / libros.piezas[p.clave])),
                    resta("D", "E"),
                )
                for p in TODOS
            ],
            total=False,
            cuentan=["Piezas"],
            marcas="R",
        ),
        caso.contra_su_factura("Entradas revisadas", sorted(mayores, key=lambda una: una.fecha)),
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
                    Fuente(d.movimientos, f"Resumen, {p.clave}"),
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
                renglon(
                    Fuente(caso.documentos.movimientos, "Resumen, total de entradas"),
                    "Más compras",
                    pesos(compras),
                    marcas="✓",
                ),
                renglon(caso.balanza("1110"), "Menos inventario del corte", -caso.saldo("1110"), marcas="B"),
            ],
        ),
        caso.cruce("5101", "{Costo!B}"),
    )
