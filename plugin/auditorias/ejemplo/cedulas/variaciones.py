"""Por qué cambió tanto una cuenta de balance desde el cierre anterior, y qué documento lo prueba."""

from auditorias.ejemplo.documentos import Documentos
from auditorias.ejemplo.empresa import BANCOS, MONTACARGAS, MOROSO
from auditorias.ejemplo.libros import Libros, dinero
from cimientos.formato.fuentes import Fuente


def causas(libros: Libros, d: Documentos) -> dict[str, tuple[str, Fuente]]:
    fechas, meses = libros.fechas, len(libros.meses())
    moroso = sum(una.total for una in libros.por_cobrar() if una.de == MOROSO)
    por_vencer = sum(una.total for una in libros.por_cobrar() if una.vence > fechas.corte)

    def movido(cuenta: str, que: str) -> tuple[str, Fuente]:
        cifras = {"cargos": dinero(libros.cargos(cuenta)), "abonos": dinero(libros.abonos(cuenta))}
        return que.format(**cifras), Fuente(d.balanza, f"cuenta {cuenta}, cargos y abonos")

    deuda = dinero(libros.iniciales["2101"] - libros.saldo("2101"))
    entraron = f"Entraron {{cargos}} y salieron {{abonos}}. A los proveedores se les deben {deuda} más que antes."
    pagado = "Se pagó lo del año pasado, {cargos}, y se registró lo de éste, {abonos}."
    return {
        **{cuenta: movido(cuenta, entraron) for cuenta in BANCOS},
        "1105": (
            f"{dinero(por_vencer)} son ventas recientes que todavía no vencen. {MOROSO.nombre} dejó de pagar "
            f"{dinero(moroso)}.",
            Fuente(d.clientes, "columna Vence"),
        ),
        "1109": (
            "Es el IVA de las facturas que se les deben a los proveedores; se acredita al pagarlas.",
            Fuente(d.proveedores, "total"),
        ),
        "1110": movido("1110", "Entró mercancía por {cargos} y salió la que se vendió, {abonos} a su costo."),
        "1116": movido("1116", "Son los pagos provisionales del año, {cargos}: se acreditan en la declaración anual."),
        "1201": (f"Se compró un {MONTACARGAS.nombre.lower()}.", Fuente(d.activo, MONTACARGAS.nombre)),
        "1209": (f"Es la depreciación de {meses} meses.", Fuente(d.activo, "columna Del ejercicio")),
        "2101": (
            "Son las compras de las últimas semanas: ninguna factura estaba vencida al corte.",
            Fuente(d.proveedores, "columna Vence"),
        ),
        "2105": (
            "Es el IVA de las facturas por cobrar: se causa al cobrarlas.",
            Fuente(d.clientes, "total"),
        ),
        "2106": (f"El saldo es sólo el IVA de {fechas.mes}: lo anterior ya se pagó.", Fuente(d.por_mes, fechas.mes)),
        "2107": movido("2107", pagado),
        "2108": movido("2108", pagado),
        "2110": (
            f"Son {meses} pagos de $100,000.00 a capital.",
            Fuente(d.credito, "cláusula primera"),
        ),
    }
