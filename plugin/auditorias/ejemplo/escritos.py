"""Los contratos de la empresa y el informe del auditor del año pasado."""

from auditorias.ejemplo.empresa import ARRENDADOR, DOMICILIO, GIRO, NOMBRE, RFC
from auditorias.ejemplo.pdf import pdf


def renta(ano: int) -> bytes:
    return pdf(
        "Contrato de arrendamiento",
        [
            f"Arrendador: {ARRENDADOR.nombre}",
            f"Arrendatario: {NOMBRE}",
            f"Inmueble: bodega de 1,200 m² en {DOMICILIO}",
            "",
            f"PRIMERA. Vigencia: del 1 de enero de {ano - 1} al 31 de diciembre de {ano + 1}.",
            "SEGUNDA. Renta mensual: $138,000.00 más IVA, dentro de los primeros diez días del mes.",
            "TERCERA. La renta no cambia durante la vigencia.",
            "CUARTA. Depósito en garantía: no hay; responde el fiador que firma al calce.",
            "",
            "Documento de ejemplo.",
        ],
    )


def credito() -> bytes:
    return pdf(
        "Contrato de apertura de crédito simple",
        [
            "Acreditante: Banco Norteño de Ejemplo",
            f"Acreditado: {NOMBRE}",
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
            "Accionistas: Elena Muestra Ruiz, 60%; Tomás Muestra Ruiz, 40%.",
            "Administradora única, con poder para actos de administración: Elena Muestra Ruiz.",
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
            "Documento de ejemplo.",
        ],
    )
