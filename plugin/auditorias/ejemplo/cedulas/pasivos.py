from auditorias.ejemplo.cedulas.caso import (
    Caso,
    Pedido,
    ajuste,
    de,
    en_su_sumaria,
    f,
    hoja,
    papel,
    renglon,
    resta,
    sumas,
)
from auditorias.ejemplo.empresa import ABOGADOS, CUENTAS, HONORARIOS_TARDE
from auditorias.ejemplo.libros import INTERES_MENSUAL, PAGO_A_CAPITAL, dinero, pesos
from cimientos.formato.fuentes import Fuente
from expediente.dias import MESES


def proveedores(caso: Caso) -> Pedido:
    d, facturas = caso.documentos, sorted(caso.libros.por_pagar(), key=lambda una: (una.de.nombre, una.fecha))
    return papel(
        f"Comprobar que lo que se debe a proveedores {caso.fechas.al_corte} es lo que suman sus facturas.",
        [
            "Se tomó la relación de facturas por pagar y se sumó contra la balanza.",
            "Cada una se comparó con su entrada al almacén: que hubiera llegado, cuándo y por cuánto.",
        ],
        f"La relación suma lo mismo que la balanza, y la mercancía de las {len(facturas)} facturas entró antes del "
        "corte.",
        hoja(
            "Facturas",
            ["Proveedor", "Factura", "Fecha", "Vence", "Saldo"],
            [
                renglon(
                    Fuente(d.proveedores, f"factura {una.folio}"),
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
        caso.contra_su_factura("Entradas", facturas),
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
        f"Falta registrar un recibo de {dinero(HONORARIOS_TARDE)} de {ABOGADOS.nombre}: se propone el ajuste.",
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
        ajustes=[
            ajuste(
                f"El recibo de {ABOGADOS.nombre} no está registrado",
                "6106",
                "2101",
                f(f"={{Recibos!D:{ABOGADOS.nombre}}}"),
                "baja",
            )
        ],
    )


def prestamo(caso: Caso) -> Pedido:
    libros, d, meses = caso.libros, caso.documentos, caso.libros.meses()
    debia, pago = -pesos(libros.iniciales["2110"]), pesos(PAGO_A_CAPITAL)
    renglones = [
        renglon(
            Fuente(d.estado_de_cuenta("1102-02", mes), "día 20"),
            MESES[mes - 1].capitalize(),
            de(Fuente(d.balanza_anterior, "cuenta 2110"), debia)
            if mes == 1
            else f("=B{primera}-SUM(C{primera}:C{fila})+C{fila}"),
            de(Fuente(d.credito, "cláusula primera"), pago) if mes == 1 else f("=C{primera}"),
            f(f"=ROUND(B{{fila}}*{INTERES_MENSUAL:.2%},2)"),
            f("=C{fila}+D{fila}"),
            -next(pesos(m.importe) for m in libros.movimientos("1102-02", mes) if "préstamo" in m.concepto),
            resta("E", "F"),
            resta("B", "C"),
        )
        for mes in meses
    ]
    resumen = Fuente(d.balanza, "Resumen")
    plazo, condicion = (Fuente(d.credito, f"cláusula {cual}") for cual in ("primera", "tercera"))
    pronto = min(12 * PAGO_A_CAPITAL, -libros.saldo("2110"))
    dias = caso.fechas.corte.day - 20
    corrido = round(-libros.saldo("2110") * INTERES_MENSUAL * dias / 30)
    es_poco = ": es menos que lo trivial" if corrido < caso.trivial else ""
    return papel(
        f"Comprobar lo que se debe al banco {caso.fechas.al_corte} y los intereses del año.",
        [
            "Se leyó el contrato y se anotó lo que pide.",
            "Se volvieron a calcular los intereses de cada mes, y el pago se comparó con el estado de cuenta.",
            "Se calculó la condición del contrato: un capital contable mayor que dos veces la deuda.",
            "Se separó lo que se paga en los próximos doce meses.",
        ],
        f"El saldo y los intereses pagados están bien, y la empresa cumple la condición del contrato. De lo que se debe, "
        f"{dinero(pronto)} se pagan en los próximos doce meses. El interés de los últimos {dias} días, {dinero(corrido)}, se "
        f"registra al pagarlo{es_poco}. Falta que el banco confirme el saldo.",
        hoja(
            "Préstamo",
            [
                "Mes",
                "Debía",
                "Pago a capital",
                "Interés calculado",
                "Debió pagar",
                "Según el banco",
                "Diferencia",
                "Quedó a deber",
            ],
            renglones,
            total=[*sumas(" CDEFG"), f("=H{ultima}")],
            marcas="R ✓",
        ),
        hoja(
            "Contrato",
            ["Qué pide", "Lo que dice", "Qué se vio"],
            [
                renglon(Fuente(d.credito, f"cláusula {cual}"), *dicho)
                for cual, *dicho in (
                    (
                        "primera",
                        "Importe y plazo",
                        "$6,000,000.00 en 60 pagos mensuales de $100,000.00",
                        "Cada pago, en “Préstamo”",
                    ),
                    (
                        "segunda",
                        "Intereses",
                        "1.15% mensual sobre lo que se debe, cada día 20",
                        "Calculados otra vez, en “Préstamo”",
                    ),
                    (
                        "tercera",
                        "Condición",
                        "Un capital contable mayor que dos veces la deuda",
                        "Se cumple: está en “Condición y plazo”",
                    ),
                    (
                        "cuarta",
                        "Garantía",
                        "Prenda sobre el equipo de transporte",
                        "Va en las notas de los estados financieros",
                    ),
                )
            ],
            total=False,
            marcas="✓",
        ),
        hoja(
            "Condición y plazo",
            ["Concepto", "Importe"],
            [
                renglon(resumen, "Capital, sin la utilidad del ejercicio", -pesos(libros.saldo("3")), marcas="B"),
                renglon(resumen, "Utilidad del ejercicio", pesos(libros.utilidad()), marcas="B"),
                renglon(None, "Capital contable", f("=B{primera}+{Condición y plazo!B:Utilidad del ejercicio}")),
                renglon(condicion, "Dos veces la deuda", f("=2*{Préstamo!H}")),
                renglon(
                    None,
                    "Lo que el capital tiene de más",
                    f("={Condición y plazo!B:Capital contable}-{Condición y plazo!B:Dos veces la deuda}"),
                ),
                renglon(plazo, "Se paga en los próximos doce meses", f(f"=MIN(12*{pago},{{Préstamo!H}})")),
                renglon(
                    plazo,
                    "Se paga después",
                    f("={Préstamo!H}-{Condición y plazo!B:Se paga en los próximos doce meses}"),
                ),
                renglon(
                    Fuente(d.credito, "cláusula segunda"),
                    f"Interés del día 20 al {caso.fechas.corte.day}, sin registrar",
                    f(f"=ROUND({{Préstamo!H}}*{INTERES_MENSUAL:.2%}*{dias}/30,2)"),
                ),
            ],
            total=False,
            marcas="R",
        ),
        caso.cruce("2110", "{Préstamo!H}", -1),
    )


def capital(caso: Caso) -> Pedido:
    libros, d, antes = caso.libros, caso.documentos, caso.fechas.ano - 1
    reserva = Fuente(d.balanza, "cuenta 3102")
    return papel(
        f"Comprobar el capital {caso.fechas.al_corte} y que la reserva legal sea la que pide la ley.",
        [
            "Cada cuenta se comparó con el cierre dictaminado: en el año no se movió ninguna.",
            "El capital social se comparó con el acta constitutiva.",
            "Se calculó cuánto le falta a la reserva legal (LGSM, artículo 20).",
        ],
        f"El capital es el del cierre dictaminado y el del acta. La utilidad de {antes} todavía no separa su 5% para "
        "la reserva legal: falta el acta de la asamblea que la aplicó.",
        hoja(
            "Capital",
            ["Cuenta", "Cierre dictaminado", "Según la balanza", "Diferencia"],
            [
                renglon(
                    caso.balanza(cuenta),
                    CUENTAS[cuenta].nombre,
                    de(Fuente(d.balanza_anterior, f"cuenta {cuenta}"), -pesos(libros.iniciales[cuenta])),
                    -caso.saldo(cuenta),
                    resta("B", "C"),
                    va_a=en_su_sumaria(cuenta),
                )
                for cuenta in ("3101", "3102", "3103")
            ],
            marcas="D B",
        ),
        hoja(
            "Lo que pide la ley",
            ["Concepto", "Importe"],
            [
                renglon(Fuente(d.acta, "capital social"), "Capital según el acta", -caso.saldo("3101"), marcas="✓"),
                renglon("LGSM, artículo 20", "Reserva que debe juntar, la quinta parte", f("=B{primera}/5")),
                renglon(reserva, "Reserva que tiene", -caso.saldo("3102"), marcas="B"),
                renglon(
                    None,
                    "Le falta",
                    f(
                        "={Lo que pide la ley!B:Reserva que debe juntar, la quinta parte}"
                        "-{Lo que pide la ley!B:Reserva que tiene}"
                    ),
                ),
            ],
            total=False,
            marcas="R",
        ),
    )
