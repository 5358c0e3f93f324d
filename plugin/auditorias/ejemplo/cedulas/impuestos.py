from typing import Any

from auditorias.ejemplo.cedulas.caso import Caso, Pedido, de, en_su_sumaria, f, hoja, papel, renglon, resta, sumas
from auditorias.ejemplo.empresa import CUENTAS
from auditorias.ejemplo.libros import ANUALES, dinero, pesos
from cimientos.formato.fuentes import Fuente
from expediente.dias import MESES


def iva(caso: Caso) -> Pedido:
    libros, d, ultimo = caso.libros, caso.documentos, caso.fechas.corte.month
    renglones = []
    for mes in libros.meses():
        trasladado, acreditable = libros.iva_del_mes[mes]
        presentada = mes < ultimo
        renglones.append(
            renglon(
                Fuente(d.por_mes, MESES[mes - 1]),
                MESES[mes - 1].capitalize(),
                pesos(trasladado),
                pesos(acreditable),
                resta("B", "C"),
                de(Fuente(d.declaracion(mes), "IVA a cargo"), pesos(trasladado - acreditable)) if presentada else None,
                resta("D", "E") if presentada else None,
                marcas="✓" if presentada else "B",
            )
        )
    return papel(
        "Comprobar el IVA de cada mes contra lo declarado.",
        [
            "Se tomó el IVA cobrado y el pagado de los libros, por mes.",
            "Se comparó lo que resulta con cada declaración, y cada pago con su estado de cuenta.",
            "Lo que sale a favor se acredita en los meses que siguen (LIVA, artículo 6).",
            "El IVA por cobrar y por pagar se calculó con las facturas que se deben.",
            f"La de {caso.fechas.mes} se presenta después del corte: se revisa en la visita final.",
        ],
        "Lo declarado coincide con los libros en todos los meses presentados.",
        hoja(
            "IVA",
            [
                "Mes",
                "Cobrado a clientes",
                "Pagado a proveedores",
                "A cargo (a favor)",
                "Declarado",
                "Diferencia",
            ],
            renglones,
            nota=f"El total de lo declarado no trae {caso.fechas.mes}: su declaración es de después del corte.",
        ),
        _pagos_de_iva(caso),
        hoja(
            "Por cobrar y por pagar",
            ["Cuenta", "Saldo de las facturas", "IVA que llevan", "Según la balanza", "Diferencia"],
            [
                renglon(
                    fuente,
                    CUENTAS[cuenta].nombre,
                    abs(caso.saldo(de_quien)),
                    f("=ROUND(B{fila}*16/116,2)"),
                    de(caso.balanza(cuenta), abs(caso.saldo(cuenta))),
                    resta("C", "D"),
                    va_a=en_su_sumaria(cuenta),
                )
                for cuenta, de_quien, fuente in (
                    ("1109", "2101", Fuente(d.proveedores, "total")),
                    ("2105", "1105", Fuente(d.clientes, "total")),
                )
            ],
            total=False,
            marcas="R B",
        ),
        caso.cruce("2106", f"{{IVA!D:{MESES[ultimo - 1].capitalize()}}}", -1),
    )


def _pagos_de_iva(caso: Caso) -> dict[str, Any]:
    libros, d, anterior, renglones = caso.libros, caso.documentos, "", []
    for mes in list(libros.meses())[:-1]:
        nombre = MESES[mes - 1].capitalize()
        pagado = -sum(m.importe for m in libros.movimientos("1102-01", mes + 1) if "IVA" in m.concepto)
        traia = f"=MIN(0,{{Pagos!B:{anterior}}}+{{Pagos!C:{anterior}}})" if anterior else "=0"
        renglones.append(
            renglon(
                Fuente(d.estado_de_cuenta("1102-01", mes + 1), "día 17") if pagado else "No hubo pago",
                nombre,
                f(f"={{IVA!D:{nombre}}}"),
                f(traia),
                f("=MAX(0,B{fila}+C{fila})"),
                pesos(pagado) if pagado else None,
                resta("D", "E"),
            )
        )
        anterior = nombre
    columnas = ["Mes", "A cargo (a favor)", "A favor de antes", "Por pagar", "Según el banco", "Diferencia"]
    return hoja("Pagos", columnas, renglones, total=sumas("  DEF"), marcas="R ✓")


def provisionales(caso: Caso) -> Pedido:
    libros, d, ano = caso.libros, caso.documentos, caso.fechas.ano
    renglones = [
        renglon(
            Fuente(d.declaracion(mes), "ISR"),
            MESES[mes - 1].capitalize(),
            pesos(libros.ingresos(mes)),
            pesos(libros.ptu_que_resta(mes)),
            f(f"=ROUND((B{{fila}}*{libros.anual(mes).coeficiente}-C{{fila}})*30%,0)"),
            pesos(sum(libros.provisional(m) for m in range(1, mes + 1))),
            resta("D", "E"),
            de(Fuente(d.estado_de_cuenta("1102-01", mes + 1), "día 17"), pesos(libros.provisional(mes))),
        )
        for mes in list(libros.meses())[:-1]
    ]
    return papel(
        "Comprobar los pagos provisionales de ISR.",
        [
            f"El coeficiente de utilidad es el de la última declaración anual presentada: la de {ano - 2} en enero y "
            f"febrero, y después la de {ano - 1} (LISR, artículo 14).",
            "Se aplicó a los ingresos acumulados de cada mes. La PTU que se pagó en el año se restó en partes iguales, de "
            "mayo a diciembre (LISR, artículo 14, fracción II).",
            "El ISR que resulta se comparó con el de su declaración.",
            "Cada pago se buscó en el estado de cuenta del mes siguiente.",
        ],
        "Los pagos provisionales están bien calculados y pagados.",
        hoja(
            "Pagos",
            ["Mes", "Ingresos", "PTU que se resta", "ISR", "Declarado", "Diferencia", "Pagado"],
            renglones,
            total=sumas("    FG"),
            nota=f"Lo pagado es de cada mes; lo demás, acumulado. El pago de {caso.fechas.mes} se revisa en la visita final.",
            marcas="R ✓",
        ),
        hoja(
            "Coeficiente",
            ["Ejercicio", "Utilidad fiscal", "Ingresos nominales", "Calculado", "Declarado", "Se usó"],
            [
                renglon(
                    Fuente(d.anual(ano - antes), "coeficiente de utilidad"),
                    str(ano - antes),
                    pesos(dicha.utilidad),
                    pesos(dicha.ingresos),
                    f("=ROUND(B{fila}/C{fila},4)"),
                    float(dicha.coeficiente),
                    "Desde marzo" if antes == 1 else "Enero y febrero",
                )
                for antes, dicha in ANUALES.items()
            ],
            total=False,
            cuentan=["Calculado", "Declarado"],
            marcas="R ✓",
        )
        | {"decimales": 4},
        caso.cruce("1116", "{Pagos!G}"),
    )


def fiscal(caso: Caso) -> Pedido:
    base = caso.libros.fiscal
    return papel(
        "Pasar de la utilidad contable a la base de ISR y comprobar el impuesto del ejercicio.",
        [
            "Se partió de la utilidad antes de ISR y PTU.",
            "Se sumó lo que no se puede deducir y se restó la PTU pagada en el año.",
            "Al resultado se le aplicó la tasa de 30%.",
        ],
        f"El ISR del ejercicio {caso.fechas.al_corte} es de {dinero(base.isr)}, igual que en los libros.",
        hoja(
            "Conciliación",
            ["Concepto", "Importe"],
            [
                renglon(
                    Fuente(caso.documentos.balanza, "Resumen"),
                    "Utilidad antes de ISR y PTU",
                    pesos(base.utilidad),
                ),
                renglon(caso.balanza("6110"), "Más gastos no deducibles", pesos(base.no_deducibles)),
                renglon(caso.balanza("6109"), "Más estimación de cobro dudoso", pesos(base.estimacion)),
                renglon(
                    Fuente(caso.documentos.balanza, "cuenta 2108, cargos"),
                    "Menos PTU pagada en el año",
                    -pesos(base.ptu_pagada),
                ),
            ],
            total=sumas("B", "Resultado fiscal"),
            marcas="B",
        ),
        hoja(
            "Impuesto",
            ["Concepto", "Calculado", "Según la balanza", "Diferencia"],
            [
                renglon(
                    caso.balanza("8101"),
                    "ISR, 30% del resultado fiscal",
                    f("=ROUND({Conciliación!B}*30%,0)"),
                    caso.saldo("8101"),
                    resta("B", "C"),
                    marcas="R B",
                    va_a=en_su_sumaria("8101"),
                )
            ],
        ),
    )


def retenciones(caso: Caso) -> Pedido:
    libros, renglones = caso.libros, []
    for mes in libros.meses():
        retenido = -sum(m.importe for m in libros.movimientos("2103", mes) if m.importe < 0)
        pagado = sum(m.importe for m in libros.movimientos("2103", mes) if m.importe > 0)
        sueldos = sum(m.importe for m in libros.movimientos("6101", mes))
        renglones.append(
            renglon(
                Fuente(caso.documentos.nomina, f"Por mes, {MESES[mes - 1]}"),
                MESES[mes - 1].capitalize(),
                pesos(sueldos),
                pesos(retenido),
                f("=C{fila}/B{fila}", tipo="porcentaje"),
                de(Fuente(caso.documentos.por_mes, MESES[mes - 1]), pesos(pagado)),
            )
        )
    inicial = -pesos(libros.iniciales["2103"])
    return papel(
        "Comprobar que el ISR retenido a los empleados se entregó completo.",
        ["Se tomó lo retenido de cada nómina.", "Se comparó con lo pagado al mes siguiente."],
        "Todo lo retenido se entregó a tiempo; sólo falta lo del mes del corte, que se paga al siguiente.",
        hoja(
            "Retenciones",
            ["Mes", "Sueldos", "Retenido", "% de los sueldos", "Pagado en el mes"],
            renglones,
            total=sumas("BC E"),
            marcas="✓",
        ),
        hoja(
            "Cruce",
            [
                "Cuenta",
                "Debía al empezar el año",
                "Retenido",
                "Pagado",
                "Debe",
                "Según la balanza",
                "Diferencia",
            ],
            [
                renglon(
                    caso.balanza("2103"),
                    "ISR retenido",
                    inicial,
                    f("={Retenciones!C}"),
                    f("={Retenciones!E}"),
                    f("=B{fila}+C{fila}-D{fila}"),
                    -caso.saldo("2103"),
                    resta("E", "F"),
                    marcas="B",
                    va_a=en_su_sumaria("2103"),
                )
            ],
        ),
    )
