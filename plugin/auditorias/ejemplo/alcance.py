"""Los papeles del ejemplo y en qué va cada uno. De todos los estados, menos los de algo que corre.

Van en el orden en que los aceptaría quien revisa: ninguno se aprueba antes que aquellos en los que se apoya.
"""

from collections.abc import Callable
from typing import Any, NamedTuple

from auditorias.ejemplo.cedulas import (
    activo_fijo,
    analitica,
    clientes,
    efectivo,
    en_toda,
    impuestos,
    inventarios,
    pasivos,
    planeacion,
    resultados,
    revelaciones,
    sumarias,
)
from auditorias.ejemplo.cedulas.caso import SUMARIAS, Caso
from auditorias.ejemplo.empresa import ENCARGADA, MOROSO


class Papel(NamedTuple):
    nombre: str
    estado: str
    hacer: Callable[[Caso], Any] | None = None
    """Su libro; un texto es un documento de Word."""
    hace: int = 0
    """Hace cuántos días se hizo, o desde cuándo está así."""
    ver: str = ""
    """Lo que conviene que vea una persona."""
    campos: dict[str, Any] = {}
    rubro: str = ""


def _sumaria(area: str, hace: int) -> Papel:
    return Papel(SUMARIAS[area], "listo", sumarias.de(area), hace)


def _sin_hacer(nombre: str, *procedimientos: str, estado: str = "pendiente", hace: int = 0, **campos: Any) -> Papel:
    return Papel(nombre, estado, hace=hace, campos={"procedimientos": list(procedimientos), **campos})


def _espera(nombre: str, hace: int, nota: str, cierra: str, *procedimientos: str, **campos: Any) -> Papel:
    return _sin_hacer(nombre, *procedimientos, estado="espera", hace=hace, nota=nota, cierra=cierra, **campos)


def alcance(caso: Caso) -> list[Papel]:
    areas = {
        "100": _planeacion(),
        "500": _efectivo(caso),
        "510": _clientes(caso),
        "520": [
            _sumaria("520", 2),
            Papel("Toma física", "revisado", inventarios.toma_fisica, 14),
            Papel("Valuación a costo promedio", "revisado", inventarios.valuacion, 12),
            Papel("Mercancía de lento movimiento", "listo", inventarios.lento, 3),
            Papel("Costo de ventas", "revisado", inventarios.costo, 10),
        ],
        "530": _activo_fijo(),
        "600": _pasivos(caso),
        "700": [
            _sumaria("700", 5),
            Papel("IVA por mes", "revisado", impuestos.iva, 9),
            Papel("Pagos provisionales de ISR", "revisado", impuestos.provisionales, 9),
            Papel("Conciliación contable y fiscal", "por_corregir", impuestos.fiscal, 2),
            Papel("ISR retenido a los empleados", "por_calificar", impuestos.retenciones, 1),
        ],
        "800": _resultados(),
    }
    return [papel._replace(rubro=area) for area, suyos in areas.items() for papel in suyos]


def _planeacion() -> list[Papel]:
    junta = {"procedimientos": ["Juntar lo decidido en la planeación para que el socio lo apruebe"]}
    return [
        Papel("Conocimiento de la empresa", "revisado", planeacion.conocimiento, 20),
        Papel("Materialidad", "revisado", planeacion.materialidad, 20),
        Papel("Evaluación de riesgos", "revisado", planeacion.riesgos, 18),
        Papel("Memorándum de planeación", "revisado", planeacion.memorandum, 16, campos=junta),
        Papel("Revisión analítica", "listo", analitica.analitica, 6),
        Papel("Control interno", "revisado", en_toda.control_interno, 18),
        Papel("Preguntas sobre fraude", "revisado", en_toda.fraude, 19),
        Papel("Partes relacionadas", "revisado", en_toda.relacionadas, 17),
    ]


def _efectivo(caso: Caso) -> list[Papel]:
    sin_dueno = "El depósito en efectivo sin identificar: si es de una venta, falta facturarla."
    return [
        _sumaria("500", 4),
        Papel("Conciliaciones bancarias", "listo", efectivo.conciliaciones, 5, sin_dueno),
        Papel("Arqueo de caja", "revisado", efectivo.arqueo, 14),
        _espera(
            "Confirmaciones de bancos",
            9,
            "Falta la confirmación del Banco Norteño de Ejemplo, cuenta 7788.",
            "La confirmación de la cuenta 7788, que el banco manda directo al despacho",
            "Pedirle a cada banco que confirme por escrito saldos, créditos y garantías",
            "Comparar lo que contesten con la conciliación",
            no_es=[{"archivo": caso.documentos.confirmacion, "razon": "Es la del otro banco, cuenta 4521."}],
        ),
    ]


def _clientes(caso: Caso) -> list[Papel]:
    significativo = {"riesgo": planeacion.RIESGOS[0][1]}
    pregunta = f"{MOROSO.nombre}: conviene preguntar si hay algo firmado para que pague."
    firma = {"primera_firma": {"quien": ENCARGADA, "fecha": caso.fechas.hace(4, 17)}, **significativo}
    return [
        _sumaria("510", 3),
        Papel("Antigüedad de saldos", "listo", clientes.antiguedad, 5, pregunta, firma),
        Papel("Estimación de cobro dudoso", "por_corregir", clientes.estimacion, 4, campos=significativo),
        _espera(
            "Confirmaciones de clientes",
            8,
            "Faltan las respuestas de 3 clientes.",
            "Las tres confirmaciones, que los clientes mandan directo al despacho",
            "Pedirles a los clientes con más saldo que lo confirmen",
            "Revisar cobros y entregas de los que no contesten",
            **significativo,
        ),
        _espera(
            "Cobros posteriores al corte",
            7,
            "Falta el estado de cuenta del mes siguiente al corte.",
            "El estado de cuenta completo de la cuenta 4521 del mes siguiente",
            "Buscar en el banco los cobros del mes siguiente",
            "Comparar cada uno con la factura que se debía al corte",
            **significativo,
        ),
    ]


def _activo_fijo() -> list[Papel]:
    sin_factura = "La factura del montacargas: sin ella, no se puede deducir."
    return [
        _sumaria("530", 5),
        Papel("Altas del ejercicio", "listo", activo_fijo.altas, 7, sin_factura),
        Papel("Cálculo de la depreciación", "listo", activo_fijo.depreciacion, 6),
        _espera(
            "Propiedad de los vehículos",
            6,
            "Faltan las tarjetas de circulación del camión y de la camioneta.",
            "Las dos tarjetas de circulación vigentes",
            "Comparar las tarjetas de circulación con la relación de activo fijo",
        ),
    ]


def _pasivos(caso: Caso) -> list[Papel]:
    reserva = "La reserva legal: falta el acta de la asamblea que aplicó la utilidad del año pasado."
    return [
        _sumaria("600", 2),
        Papel("Proveedores por factura", "revisado", pasivos.proveedores, 12),
        Papel("Pasivos no registrados", "por_corregir", pasivos.no_registrados, 3),
        Papel("Préstamo bancario", "revisado", pasivos.prestamo, 11),
        Papel("Capital contable", "listo", pasivos.capital, 3, reserva),
        _sin_hacer(
            "Juicios y contingencias",
            "Leer la carta del abogado, con la lista de los juicios y lo que se espera de cada uno",
            "Ver si hay que registrarlos o decirlos en las notas",
            hace=3,
            nota="Ya llegó la carta del abogado.",
        ),
        _sin_hacer(
            "Cuotas del IMSS",
            "Comparar las cuotas con la nómina y con lo pagado al IMSS",
            estado="por_instruir",
            hace=10,
            nota="Varemo no tiene el instructivo de tu despacho.",
        ),
    ]


def _resultados() -> list[Papel]:
    sin_ajustes = "Los ajustes propuestos todavía no están en estas cifras."
    return [
        _sumaria("800", 4),
        Papel("Ingresos contra facturas", "revisado", resultados.ingresos, 12),
        _sin_hacer(
            "Corte de ventas",
            "Comparar las últimas ventas antes del corte y las primeras después con su entrega",
            hace=2,
            nota=(
                "Se pausó en orden: gastaba más del doble de lo que suele gastar este papel (pudo atorarse "
                "repitiendo lo mismo). Revisa su avance y vuelve a pedirlo si hace falta."
            ),
        ),
        _sin_hacer(
            "Gastos de operación",
            "Revisar los gastos mayores con su factura y su pago",
            "Comparar la renta con su contrato",
        ),
        _sin_hacer(
            "Asientos de diario",
            "Buscar los asientos hechos a mano en el cierre, en fin de semana o sin documento",
            "Preguntar quién los pidió y verlos con su comprobante",
        ),
        _sin_hacer(
            "Notas de crédito posteriores",
            "Buscar devoluciones del mes siguiente que sean de ventas de antes del corte",
        ),
        Papel("Estados financieros y sus notas", "listo", resultados.estados_financieros, 1, sin_ajustes),
        _sin_hacer(
            "Hechos posteriores",
            "Leer actas, cobros y pagos hasta el día del informe",
            "Preguntar a la administradora qué cambió desde el corte",
        ),
        Papel("Revelaciones contra las NIF", "revisado", revelaciones.contra_las_nif, 3),
    ]
