from auditorias.ejemplo.cedulas.caso import Caso, Pedido, dinero, f, hoja, papel, renglon, resta, sumas
from auditorias.ejemplo.empresa import ABOGADOS, HONORARIOS_TARDE
from auditorias.ejemplo.libros import INTERES_MENSUAL, pesos
from cimientos.formato.fuentes import Fuente
from expediente.dias import MESES


def sumaria(caso: Caso) -> Pedido:
    return caso.sumaria(
        "600",
        "Los saldos son los de la balanza. Lo que se debe a proveedores y al banco ya se comprobó, y el capital no se "
        "movió en el año. Faltan las cuotas del IMSS y lo que no esté registrado.",
    )


def proveedores(caso: Caso) -> Pedido:
    facturas = sorted(caso.libros.por_pagar(), key=lambda una: (una.de.nombre, una.fecha))
    return papel(
        f"Comprobar que lo que se debe a proveedores {caso.fechas.al_corte} es lo que suman sus facturas.",
        [
            "Se tomó la relación de facturas por pagar y se sumó contra la balanza.",
            "Se revisó que cada una tuviera su entrada al almacén.",
        ],
        "La relación suma lo mismo que la balanza, y toda la mercancía entró antes del corte.",
        hoja(
            "Facturas",
            ["Proveedor", "Factura", "Fecha", "Vence", "Saldo"],
            [
                renglon(
                    Fuente(caso.documentos.proveedores, f"factura {una.folio}"),
                    una.de.nombre,
                    una.folio,
                    una.fecha.isoformat(),
                    una.vence.isoformat(),
                    pesos(una.total),
                )
                for una in facturas
            ],
            marcas="✓",
        ),
        caso.cruce("2101", "{Facturas!E}", -1),
    )


def no_registrados(caso: Caso) -> Pedido:
    d = caso.documentos
    return papel(
        "Encontrar gastos del periodo que los libros todavía no tienen.",
        [
            "Se revisaron los recibos que llegaron en los diez días siguientes al corte.",
            "De cada uno se vio de qué mes es el servicio.",
        ],
        f"Falta registrar un recibo de {dinero(HONORARIOS_TARDE)} de {ABOGADOS.nombre}: se propone el "
        f"ajuste.",
        hoja(
            "Recibos",
            ["De quién", "Concepto", "Mes del servicio", "Importe", "¿En libros?"],
            [
                renglon(
                    Fuente(d.abogado, "total"),
                    ABOGADOS.nombre,
                    "Asesoría legal",
                    caso.fechas.mes,
                    pesos(HONORARIOS_TARDE * 116 // 100),
                    "No",
                )
            ],
            nota="El importe va con IVA.",
            marcas="✓",
        ),
    )


def prestamo(caso: Caso) -> Pedido:
    libros, saldo, renglones = caso.libros, -caso.libros.iniciales["2110"], []
    for mes in libros.meses():
        interes = next(m.importe for m in libros.movimientos("7101", mes) if "préstamo" in m.concepto)
        renglones.append(
            renglon(
                Fuente(caso.documentos.estado_de_cuenta("1102-02", mes), "día 20"),
                MESES[mes - 1].capitalize(),
                pesos(saldo),
                100_000,
                f(f"=ROUND(B{{fila}}*{INTERES_MENSUAL:.2%},2)"),
                pesos(interes),
                resta("D", "E"),
                resta("B", "C"),
            )
        )
        saldo -= 100_000_00
    return papel(
        f"Comprobar lo que se debe al banco {caso.fechas.al_corte} y los intereses del año.",
        [
            f"Se leyó el contrato ({caso.documentos.credito}): pagos iguales de $100,000.00 e interés de "
            f"1.15% mensual.",
            "Se volvieron a calcular los intereses de cada mes y se compararon con lo pagado.",
            "Se revisó la condición del contrato: un capital mayor que dos veces la deuda.",
        ],
        "El saldo y los intereses están bien. La empresa cumple la condición del contrato.",
        hoja(
            "Préstamo",
            [
                "Mes",
                "Debía",
                "Pago a capital",
                "Interés calculado",
                "Interés pagado",
                "Diferencia",
                "Quedó a deber",
            ],
            renglones,
            total=[*sumas(" CDEF"), f("=G{ultima}")],
            marcas="R ✓",
        ),
        caso.cruce("2110", "{Préstamo!G}", -1),
    )
