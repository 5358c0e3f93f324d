"""La empresa inventada: con quién trata, qué vende y qué cuentas lleva. Importes en centavos."""

from typing import NamedTuple

NOMBRE = "Comercializadora Ejemplo, S.A. de C.V."
RFC = "CEJ140318AB1"
GIRO = "Venta al mayoreo de equipo de refrigeración para tiendas y restaurantes"
DOMICILIO = "Av. de los Ejemplos 100, Col. Industrial, León, Guanajuato"


# Los del despacho. Los papeles los prepara el asistente; el auxiliar cuenta y pide, y no aprueba.
AUXILIAR = "Diego Ramos"
ENCARGADA = "Laura Campos"
SOCIO = "Jorge Medina"
# Los de la empresa. Quien guarda el fondo de caja no lleva la contabilidad.
ADMINISTRADORA = "Elena Muestra Ruiz"
CONTADORA = "Rosa Ejemplo"
CAJERA = "Marta Supuesta"
ALMACENISTA = "Raúl Inventado"
AYUDANTE = "Iván Ficticio"
COBRANZA = "Nora Figurada"


class Tercero(NamedTuple):
    nombre: str
    rfc: str
    plazo: int


CLIENTES = (
    Tercero("Abarrotes del Centro Ejemplar, S.A. de C.V.", "ACE090412KL3", 30),
    Tercero("Cadena Comercial Muestra, S.A. de C.V.", "CCM010922TR8", 45),
    Tercero("Hoteles Vista Inventada, S.A. de C.V.", "HVI121105PQ2", 60),
    Tercero("Restaurantes El Supuesto, S.A. de C.V.", "RES150630DF4", 30),
    Tercero("Tiendas de Barrio Figurado, S.C.", "TBF180214MN7", 30),
    Tercero("Comedores Industriales Modelo, S.A. de C.V.", "CIM110708AS5", 45),
    Tercero("Paletería La Fantasía, S.A. de C.V.", "PFA160401GH9", 30),
    Tercero("Carnes y Embutidos Imaginarios, S.A. de C.V.", "CEI070119VB6", 60),
)
MOROSO = CLIENTES[6]

PROVEEDORES = (
    Tercero("Refrigeración Hipotética, S.A. de C.V.", "RHI050315ZX1", 30),
    Tercero("Vitrinas y Cámaras Ficticias, S.A. de C.V.", "VCF080827CV3", 45),
    Tercero("Compresores Simulados de México, S.A. de C.V.", "CSM130510BN8", 30),
)
ARRENDADOR = Tercero("Naves Industriales Supuestas, S.A. de C.V.", "NIS030226JK4", 0)
TRANSPORTISTA = Tercero("Fletes Imaginados del Bajío, S.A. de C.V.", "FIB141201LM2", 0)
ABOGADOS = Tercero("Despacho Legal Inventado, S.C.", "DLI060606QW9", 0)
PARQUE = Tercero("Parque Industrial Figurado, S.A. de C.V.", "PIF990315TY2", 0)
ASESORES = Tercero("Asesores Contables Supuestos, S.C.", "ACS100420UI7", 0)
ASEGURADORA = Tercero("Seguros Imaginarios, S.A.", "SIM880101OP5", 0)
# Lo que se gasta con factura: su cuenta, quién la da y de qué es.
SERVICIOS = (
    ("6103", ARRENDADOR, "Renta de la bodega"),
    ("6104", TRANSPORTISTA, "Fletes"),
    ("6105", PARQUE, "Luz, agua e internet"),
    ("6106", ASESORES, "Honorarios contables y legales"),
    ("1115", ASEGURADORA, "Póliza anual de seguros"),
)


class Producto(NamedTuple):
    clave: str
    nombre: str
    costo: int
    precio: int
    existencia: int
    """Con la que empieza el año, y la que procura tener."""
    proveedor: Tercero


PRODUCTOS = (
    Producto("RV-02", "Refrigerador vertical de 2 puertas", 21_400_00, 31_900_00, 64, PROVEEDORES[0]),
    Producto("RV-01", "Refrigerador vertical de 1 puerta", 12_850_00, 18_900_00, 90, PROVEEDORES[0]),
    Producto("CH-15", "Congelador horizontal de 15 pies", 9_760_00, 14_500_00, 84, PROVEEDORES[0]),
    Producto("VM-20", "Vitrina mostrador de 2 metros", 34_300_00, 49_800_00, 40, PROVEEDORES[1]),
    Producto("CF-10", "Cámara fría modular de 10 m²", 118_500_00, 172_000_00, 14, PROVEEDORES[1]),
    Producto("CP-34", "Compresor de ¾ HP", 4_180_00, 6_450_00, 130, PROVEEDORES[2]),
    Producto("MH-80", "Máquina de hielo de 80 kg", 27_900_00, 40_500_00, 26, PROVEEDORES[2]),
)
# Ya casi no se vende.
LENTO = Producto("RB-05", "Refrigerador de barril, modelo anterior", 8_900_00, 11_200_00, 38, PROVEEDORES[0])


class Activo(NamedTuple):
    nombre: str
    cuenta: str
    costo: int
    compra: tuple[int, int]
    """Años antes del ejercicio y mes."""
    tasa: int
    """Por ciento al año."""


ACTIVOS = (
    Activo("Camión de reparto de 3.5 toneladas", "1201", 684_000_00, (2, 3), 25),
    Activo("Camioneta de servicio", "1201", 412_000_00, (1, 6), 25),
    Activo("Racks y anaqueles del almacén", "1202", 296_000_00, (4, 2), 10),
    Activo("Mobiliario de oficina", "1202", 188_500_00, (3, 9), 10),
    Activo("Servidor y equipo de cómputo", "1203", 154_000_00, (1, 1), 30),
)
MONTACARGAS = Activo("Montacargas eléctrico", "1201", 465_000_00, (0, 4), 25)
LAPTOPS = Activo("Seis computadoras portátiles", "1203", 132_600_00, (0, 2), 30)


class Cuenta(NamedTuple):
    nombre: str
    area: str
    """El área de la auditoría que la revisa."""


CUENTAS = {
    "1101": Cuenta("Caja", "500"),
    "1102-01": Cuenta("Banco del Valle Inventado, cuenta 4521", "500"),
    "1102-02": Cuenta("Banco Norteño de Ejemplo, cuenta 7788", "500"),
    "1105": Cuenta("Clientes", "510"),
    "1106": Cuenta("Estimación para cuentas de cobro dudoso", "510"),
    "1108": Cuenta("IVA acreditable", "700"),
    "1109": Cuenta("IVA pendiente de acreditar", "700"),
    "1110": Cuenta("Inventarios", "520"),
    "1115": Cuenta("Seguros pagados por anticipado", "600"),
    "1116": Cuenta("Pagos provisionales de ISR", "700"),
    "1201": Cuenta("Equipo de transporte", "530"),
    "1202": Cuenta("Mobiliario y equipo", "530"),
    "1203": Cuenta("Equipo de cómputo", "530"),
    "1209": Cuenta("Depreciación acumulada", "530"),
    "2101": Cuenta("Proveedores", "600"),
    "2103": Cuenta("ISR retenido a los empleados", "700"),
    "2104": Cuenta("IVA trasladado cobrado", "700"),
    "2105": Cuenta("IVA trasladado por cobrar", "700"),
    "2106": Cuenta("IVA por pagar", "700"),
    "2107": Cuenta("ISR del ejercicio por pagar", "700"),
    "2108": Cuenta("PTU por pagar", "700"),
    "2109": Cuenta("Cuotas del IMSS por pagar", "600"),
    "2110": Cuenta("Préstamo bancario", "600"),
    "3101": Cuenta("Capital social", "600"),
    "3102": Cuenta("Reserva legal", "600"),
    "3103": Cuenta("Resultados de ejercicios anteriores", "600"),
    "4101": Cuenta("Ventas", "800"),
    "4102": Cuenta("Devoluciones y descuentos sobre ventas", "800"),
    "5101": Cuenta("Costo de ventas", "800"),
    "6101": Cuenta("Sueldos", "800"),
    "6102": Cuenta("Cuotas del IMSS", "800"),
    "6103": Cuenta("Renta de la bodega", "800"),
    "6104": Cuenta("Fletes", "800"),
    "6105": Cuenta("Luz, agua e internet", "800"),
    "6106": Cuenta("Honorarios", "800"),
    "6107": Cuenta("Seguros", "800"),
    "6108": Cuenta("Depreciación", "800"),
    "6109": Cuenta("Cuentas de cobro dudoso", "800"),
    "6110": Cuenta("Multas y gastos sin comprobante", "800"),
    "6111": Cuenta("PTU del ejercicio", "800"),
    "7101": Cuenta("Intereses y comisiones bancarias", "800"),
    "8101": Cuenta("ISR del ejercicio", "800"),
}
AREAS = {
    "100": "Planeación",
    "500": "Efectivo en caja y bancos",
    "510": "Clientes",
    "520": "Inventarios y costo de ventas",
    "530": "Activo fijo",
    "600": "Proveedores, otros pasivos y capital",
    "700": "Impuestos",
    "800": "Ingresos, gastos y estados financieros",
}
BANCOS = ("1102-01", "1102-02")
# Cada área, cuántos son y lo que gana cada quien al mes.
PLANTILLA = (
    ("Dirección", 1, 38_000_00),
    ("Administración", 2, 38_000_00),
    ("Contabilidad y cobranza", 4, 27_500_00),
    ("Ventas", 8, 24_000_00),
    ("Almacén y reparto", 14, 16_500_00),
    ("Servicio técnico", 5, 19_000_00),
)
# El recibo que llegó después del corte y es de antes.
HONORARIOS_TARDE = 80_000_00
