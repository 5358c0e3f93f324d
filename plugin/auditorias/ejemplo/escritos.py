"""Los contratos, las declaraciones, las hojas de la visita y lo que dejó la auditoría del año pasado."""

from datetime import date, timedelta

from auditorias.ejemplo import visita
from auditorias.ejemplo.empresa import (
    AUXILIAR,
    ENCARGADA,
    SOCIO,
    ADMINISTRADORA,
    ARRENDADOR,
    CONTADORA,
    DOMICILIO,
    GIRO,
    LENTO,
    NOMBRE,
    PRODUCTOS,
    RFC,
)
from auditorias.ejemplo.fechas import Fechas
from auditorias.ejemplo.libros import ISR, Anual, Libros
from auditorias.ejemplo.pdf import cifra, pdf
from expediente.dias import MESES, larga


def renta(ano: int) -> bytes:
    return pdf(
        "Contrato de arrendamiento",
        [
            f"Arrendador: {ARRENDADOR.nombre}",
            f"Arrendatario: {NOMBRE}",
            f"Inmueble: bodega de 1,200 m² en {DOMICILIO}",
            "",
            f"PRIMERA. Vigencia: del 1 de enero al 31 de diciembre de {ano}, sin opción de renovarla.",
            "SEGUNDA. Renta mensual: $138,000.00 más IVA, dentro de los primeros diez días del mes.",
            "TERCERA. La renta no cambia durante la vigencia.",
            "CUARTA. No hay depósito en garantía ni fiador.",
            "",
            "Documento de ejemplo.",
        ],
    )


def credito(ano: int) -> bytes:
    return pdf(
        "Contrato de apertura de crédito simple",
        [
            "Acreditante: Banco Norteño de Ejemplo",
            f"Acreditado: {NOMBRE}",
            f"Fecha: 20 de diciembre de {ano - 3}. Primer pago: 20 de enero de {ano - 2}.",
            "",
            "PRIMERA. Importe: $6,000,000.00, en 60 pagos mensuales iguales de $100,000.00 a capital.",
            "SEGUNDA. Intereses: 1.15% mensual sobre saldos insolutos, cada día 20.",
            "TERCERA. Obligaciones de hacer: mantener un capital contable mayor que dos veces la deuda.",
            "CUARTA. Garantía: prenda sobre el equipo de transporte.",
            "",
            "Documento de ejemplo.",
        ],
    )


def acta() -> bytes:
    return pdf(
        "Acta constitutiva y poderes",
        [
            f"Denominación: {NOMBRE}",
            f"RFC: {RFC}   Domicilio: {DOMICILIO}",
            f"Objeto: {GIRO.lower()}.",
            "Capital social: $5,000,000.00, en 5,000 acciones de $1,000.00.",
            f"Accionistas: {ADMINISTRADORA}, 60%; Tomás Muestra Ruiz, 40%.",
            f"Administradora única, con poder para actos de administración: {ADMINISTRADORA}.",
            "",
            "Documento de ejemplo.",
        ],
    )


def dictamen(ano: int) -> bytes:
    return pdf(
        "Informe de los auditores independientes",
        [
            f"A los accionistas de {NOMBRE}",
            "",
            f"Auditamos los estados financieros al 31 de diciembre de {ano}. En nuestra opinión, presentan",
            "razonablemente, en todos los aspectos materiales, la situación financiera de la empresa, de",
            "conformidad con las Normas de Información Financiera mexicanas.",
            "",
            "Asunto para seguir: la estimación de cobro dudoso se hizo con un porcentaje fijo.",
            "",
            f"León, Guanajuato, 30 de marzo de {ano + 1}.   {SOCIO}, socio.",
            "",
            "Documento de ejemplo.",
        ],
    )


def diferencias(ano: int) -> bytes:
    return pdf(
        f"Resumen de diferencias de la auditoría de {ano}",
        [
            NOMBRE,
            "",
            f"{'Diferencia':<62}{'Importe':>14}  Registrada",
            f"{'Estimación de cobro dudoso, de menos':<62}{cifra(60_000_00):>14}  Sí",
            f"{'Comisiones bancarias del último mes':<62}{cifra(2_180_00):>14}  No: trivial",
            "",
            "No hubo otras. Ninguna cambió la opinión.",
        ],
    )


# ---- Lo que se declara ----


def _declarado(renglones: dict[str, int | float]) -> list[str]:
    return [f"{que:<60}{cifra(cuanto) if isinstance(cuanto, int) else cuanto:>20}" for que, cuanto in renglones.items()]


def declaracion(libros: Libros, mes: int) -> bytes:
    trasladado, acreditable = libros.iva_del_mes[mes]
    favor = libros.favor_de_antes(mes)
    de_antes = sum(libros.provisional(m) for m in range(1, mes))
    return pdf(
        "Declaración provisional o definitiva de impuestos federales",
        [
            f"{NOMBRE}   RFC {RFC}",
            f"Periodo: {MESES[mes - 1]} de {libros.fechas.ano}   Tipo: Normal",
            "",
            *_declarado(
                {
                    "IVA trasladado cobrado": trasladado,
                    "IVA acreditable pagado": acreditable,
                    "IVA a cargo (a favor)": trasladado - acreditable,
                    "Saldo a favor de antes que se acredita": favor,
                    "IVA por pagar": max(0, trasladado - acreditable + favor),
                }
            ),
            "",
            *_declarado(
                {
                    "Ingresos nominales acumulados": libros.ingresos(mes),
                    "Coeficiente de utilidad": libros.anual(mes).coeficiente,
                    "PTU pagada que se resta, acumulada": libros.ptu_que_resta(mes),
                    "ISR causado, acumulado": de_antes + libros.provisional(mes),
                    "Pagos provisionales de los meses anteriores": de_antes,
                    "ISR a cargo del mes": libros.provisional(mes),
                }
            ),
            "",
            "Documento de ejemplo: no es una declaración presentada.",
        ],
    )


def anual(ano: int, dicha: Anual) -> bytes:
    causado = dicha.utilidad * ISR // 100
    return pdf(
        "Declaración anual de personas morales",
        [
            f"{NOMBRE}   RFC {RFC}",
            f"Ejercicio: {ano}   Tipo: Normal",
            "",
            *_declarado(
                {
                    "Ingresos nominales": dicha.ingresos,
                    "PTU pagada en el ejercicio, ya restada": dicha.ptu_pagada,
                    "Utilidad fiscal": dicha.utilidad,
                    "PTU del ejercicio": dicha.ptu,
                    "Coeficiente de utilidad": dicha.coeficiente,
                    "ISR causado": causado,
                    "Pagos provisionales": causado - dicha.a_cargo,
                    "ISR a cargo": dicha.a_cargo,
                }
            ),
            "",
            "Documento de ejemplo: no es una declaración presentada.",
        ],
    )


# ---- El encargo y la visita del corte ----


def encargo(fechas: Fechas) -> bytes:
    return pdf(
        "Carta de encargo",
        [
            f"{NOMBRE}   León, Guanajuato, {larga(fechas.encargo)}",
            "",
            f"Auditaremos los estados financieros de {fechas.ano}, preparados con las NIF, conforme a las NIA. La",
            "dirección responde por ellos, por su control interno y por darnos acceso a todo lo necesario.",
            "Entregaremos nuestro informe y, aparte, lo que encontremos del control interno.",
            "",
            f"Por la empresa: {ADMINISTRADORA}, administradora única.   Por el despacho: {SOCIO}, socio.",
            "",
            f"Independencia. {SOCIO}, {ENCARGADA} y {AUXILIAR} confirmaron ese día que no tienen",
            "con la empresa, sus dueños ni sus directivos ningún interés, parentesco o trabajo que la afecte.",
            "",
            "Documento de ejemplo.",
        ],
    )


def _datos(dichos: dict[str, str]) -> list[str]:
    return [f"{que + ':':<22}{dato}" for que, dato in dichos.items()]


def arqueo(corte: date) -> bytes:
    return pdf(
        "Arqueo de caja",
        [
            f"{NOMBRE}   Fondo fijo de ${cifra(visita.FONDO)}",
            *_datos(visita.del_arqueo(corte)),
            "",
            *(f"{n:>4} billetes de {de:>4}{n * de:>26,.2f}" for de, n in visita.BILLETES),
            "",
            "Comprobantes por reponer, a nombre de la empresa:",
            *(
                f"{vale.folio:<10}{corte - timedelta(days=vale.antes):%d/%m/%Y}"
                f"  {vale.concepto:<42}{cifra(vale.importe):>12}"
                for vale in visita.VALES
            ),
            f"{'Total contado':<64}{cifra(visita.FONDO):>12}",
            "",
            f"Autorizó los comprobantes: {CONTADORA}.",
        ],
    )


def conteo(libros: Libros) -> bytes:
    contadas = [f"{p.clave:<8}{p.nombre:<48}{visita.contadas(libros, p):>8}" for p in (*PRODUCTOS, LENTO)]
    return pdf(
        "Conteo físico del almacén",
        [
            f"{NOMBRE}, bodega de León.",
            *_datos(visita.del_conteo(libros)),
            "",
            f"{'Clave':<8}{'Producto':<48}{'Piezas':>8}",
            *contadas,
            "",
            f"{'Recuento del despacho':<40}{'Primero':>8}{'Recuento':>10}",
            *(
                f"{r.producto.clave:<8}{r.producto.nombre:<32}{visita.contadas(libros, r.producto) - r.de_menos:>8}"
                f"{visita.contadas(libros, r.producto):>10}  {r.nota}"
                for r in visita.RECUENTOS
            ),
            "",
            f"Falta un “{LENTO.nombre}”. Dice el almacén que está en reparación,",
            "con un vale.",
            "",
            "Bienes comprados en el año que se vieron:",
            *(f"{uno.bien.nombre:<36}{uno.serie:<26}{uno.donde}" for uno in visita.VISTOS),
        ],
    )
