"""Cuándo dos renglones son de lo mismo, aunque cada quien los llame a su manera.

“Efectivo y equivalentes de efectivo” es el área “Efectivo en caja y bancos”; “Inmuebles, mobiliario y equipo, neto”,
el “Activo fijo”.
"""

import re
from functools import cache
from typing import NamedTuple

from equipo.comparacion.valores import parecido, raices
from expediente.nombres import plano

_CUALQUIERA = r"(?:,| y| e| maquinaria| mobiliario| planta| propiedades| inmuebles| mejoras)*"
# En este orden: “costo de ventas” no son ventas, ni un anticipo de clientes una cuenta por cobrar.
_DICEN: dict[str, tuple[str, ...]] = {
    "costo": (r"costos? (?:de |por )?(?:l[ao]s? )?(?:ventas?|vendido|servicios?|mercancia)\w*", r"^costos?$"),
    "del ejercicio": (
        r"(?:utilidad|resultado|perdida|remanente)(?: \(?(?:utilidad|perdida)\)?)?,? ?(?:neta |integral |neto )?"
        r"(?:del (?:ejercicio|ano|periodo)|net[ao])",
    ),
    "acumulados": (
        r"(?:utilidad|resultado|perdida)\w* (?:acumulad\w+|retenid\w+|(?:de |por )?(?:aplicar|ejercicios? anterior\w*))",
    ),
    "anticipos de clientes": (r"anticipos? (?:de|a) clientes?",),
    "anticipados": (
        r"(?:pagos?|gastos?|seguros?)(?: pagados?)? (?:por )?anticipad\w+",
        r"pagad\w+ por anticipado",
    ),
    "diferidos": (r"(?:impuestos?|isr)(?: a la utilidad| sobre la renta)? diferid\w+",),
    # El del estado de resultados, no lo que se debe.
    "impuesto": (
        r"(?:impuestos?|isr) (?:a la utilidad|del ejercicio|sobre la renta|causado)(?! por pagar)",
        r"provision (?:de|para) isr",
        r"^isr$",
    ),
    # También es un impuesto: sólo se ve que está.
    "iva": (r"(?=\biva\b|impuesto al valor agregado)",),
    "impuestos": (r"impuestos?", "contribuciones", r"\bisr\b", r"\biva\b"),
    "relacionadas": (r"partes? relacionadas?", r"intercompanias?", r"afiliadas?", "filiales"),
    "beneficios": (r"beneficios? a (?:los )?empleados", "obligaciones laborales"),
    "prestamos": (
        r"(?:prestamos?|creditos?|deuda|documentos por pagar)(?: bancari\w+| (?:con|de|a) (?:instituciones\w*|bancos))?",
        r"pasivos? financier\w+",
    ),
    # “Ingresos por contratos con clientes” son las ventas.
    "clientes": (
        "(?<!contratos con )clientes",
        r"cuentas?(?: y documentos)? por cobrar",
        "deudores comerciales",
        "cartera",
    ),
    "proveedores": ("proveedores", r"cuentas? por pagar", "acreedores comerciales"),
    "inventarios": (r"inventarios?", r"almacen(?:es)?", r"mercancias?"),
    "fijo": (
        r"activos? fijos?",
        rf"(?:propiedad|propiedades|inmuebles|muebles|planta|mobiliario|maquinaria){_CUALQUIERA} ?equipos?",
        r"equipos?(?= de (?:transporte|computo|oficina))",
    ),
    "efectivo": (
        r"efectivo(?: y)?(?: equivalentes)?(?: (?:al|de|en) efectivo)?(?: (?:en )?caja)?(?: y)?(?: bancos)?",
        r"\bcaja(?: y bancos)?\b",
        r"\bbancos\b",
    ),
    "capital social": ("capital social", "capital contribuido"),
    "reserva legal": ("reserva legal",),
    "intereses": (
        r"(?:gastos?|costos?|resultado) (?:integral )?(?:de )?financier\w+",
        "(?:resultado|costo) integral de financiamiento",
        r"intereses(?: y comisiones)?",
    ),
    "gastos": (r"gastos(?: (?:de operacion|generales))?",),
    "ventas": (
        r"ventas?(?: netas?)?",
        r"ingresos?(?: [\w ]*contratos con clientes| (?:por|de) (?:ventas?|servicios?|actividades ordinarias))?",
    ),
}
_TEMAS = tuple((tema, "|".join(dicen)) for tema, dicen in _DICEN.items())
_SOBRAN = re.compile(
    r"\b(?:netos?|netas?|total(?:es)?|sumas?|sumaria|cedula|menos|mas|otr[oa]s|divers[oa]s)\b|[^\w ]|^\d[\d.-]*(?= )"
)
# “Otras cuentas por cobrar” no son las de clientes, ni “Otros ingresos” las ventas.
_OTROS = re.compile(r"(?:(?:total|sumas?|sumaria|cedula)(?: del?)?(?: las?| los)? )?otr[oa]s?\b")
_DE_VENTA = re.compile(r"\bgastos\b.*\bventas?\b")
_PARECIDOS = 0.7


class Nombre(NamedTuple):
    limpio: str
    temas: frozenset[str]
    demas: frozenset[str]
    """Las raíces de lo que no es de ningún tema: “a largo plazo”."""
    otros: bool


@cache
def nombre(titulo: str) -> Nombre:
    queda, temas = plano(titulo), set[str]()
    for tema, dice in _TEMAS:
        if re.search(dice, queda):
            temas.add(tema)
            queda = re.sub(dice, " ", queda)
    if "gastos" in temas and "ventas" in temas and _DE_VENTA.search(plano(titulo)):
        # Los de venta son gastos: los revisa su área, no la de los ingresos. “Ingresos y gastos” son las dos cosas.
        temas, queda = temas - {"ventas"}, f"{queda} ventas"
    limpio = " ".join(_SOBRAN.sub(" ", plano(titulo)).split())
    return Nombre(limpio, frozenset(temas), raices(_SOBRAN.sub(" ", queda)), bool(_OTROS.match(plano(titulo))))


def es_el_mismo(uno: str, otro: str) -> bool:
    a, b = nombre(uno), nombre(otro)
    if a.otros != b.otros:
        return False
    if a.limpio == b.limpio:
        return bool(a.limpio)
    if a.temas or b.temas:
        return a.temas == b.temas and (a.demas == b.demas or parecido(a.demas, b.demas) >= _PARECIDOS)
    return parecido(a.demas, b.demas) >= _PARECIDOS


def son_de_lo_mismo(uno: str, otro: str) -> bool:
    """El renglón y el área que lo revisa, que puede llevar también otras cosas."""
    a, b = nombre(uno), nombre(otro)
    return bool(a.temas & b.temas) or es_el_mismo(uno, otro) or (not a.temas and bool(a.demas & b.demas))
