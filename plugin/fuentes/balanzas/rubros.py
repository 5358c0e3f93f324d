"""Las cuentas de la balanza que ningún área revisa y que no caen solas en una: a cuál van se le pregunta a una persona."""

from collections.abc import Collection, Mapping
from typing import Any

from expediente import cuentas
from expediente.dinero import pesos
from expediente.nombres import plano
from fuentes.balanzas import Balanza, numero
from fuentes.polizas.puntaje import mayor

JUNTAS = 3
"""Las que se preguntan de una vez, las mayores primero."""
# Los grupos del SAT, hasta cuál, y cómo se puede llamar el área que los revisa.
AREAS = (
    (102, ("efectivo", "bancos")),
    (104, ("inversiones", "instrumentos financieros")),
    (108, ("por cobrar", "clientes")),
    (109, ("anticipados", "otros activos")),
    (114, ("impuestos",)),
    (117, ("inventarios",)),
    (119, ("impuestos",)),
    (121, ("anticipados", "otros activos")),
    (172, ("fijo", "propiedades", "inmuebles")),
    (191, ("otros activos", "diferidos", "intangibles")),
    (201, ("proveedores", "por pagar", "pasivos")),
)

Registro = dict[str, Any]


def _mayor(nombre: str) -> str:
    """1102 de «1102-01 Banco del Valle»."""
    return numero(mayor(nombre.partition(" ")[0]))


def _area(rubros: list[Registro], grupo: str) -> Registro | None:
    codigo = grupo.partition(".")[0]
    # 100 y 200 son todo el activo y todo el pasivo: los revisan varias.
    if not codigo.isdigit() or not 101 <= int(codigo) <= AREAS[-1][0] or codigo == "200":
        return None
    nombres = next(suyos for hasta, suyos in AREAS if int(codigo) <= hasta)
    return next((r for uno in nombres for r in rubros if uno in plano(r.get("nombre", ""))), None)


def _tarjeta(nombre: str, saldo: int, area: Registro, balanza: Balanza) -> Registro:
    cuenta = nombre.partition(" ")[0]
    return {
        "tipo": "eleccion",
        "titulo": f"El rubro de la cuenta {cuenta}",
        "pregunta": f"¿A qué rubro va la cuenta {nombre}, con saldo de {pesos(abs(saldo) / 100)}?",
        "recomendacion": f"Al rubro {area['clave']} {area['nombre'][:1].lower()}{area['nombre'][1:]}. Queda anotado en la ficha para los "
        "años que sigan.",
        "evidencia": f"“{balanza.ruta.name}” la trae con saldo, y ningún rubro del alcance la revisa.",
        "fuente": str(balanza.ruta),
    }


def por_preguntar(
    rubros: list[Registro], balanza: Balanza, grupos: Mapping[str, str], trivial: float, ya: Collection[str]
) -> dict[str, Registro]:
    """De cada cuenta de mayor, su tarjeta. Si otra de la misma ya tiene área, es de ésa."""
    con_area = {_mayor(una["cuenta"]) for rubro in rubros for una in cuentas.del_rubro(rubro)}
    halladas: dict[str, Registro] = {}
    # Sin ninguna, el alcance todavía no dice qué revisa cada área.
    for cuenta, saldo in sorted(balanza.cuentas.items(), key=lambda una: -abs(una[1].importe)) if con_area else ():
        nombre = balanza.nombres[cuenta]
        suya = _mayor(nombre)
        area = _area(rubros, grupos.get(cuenta) or grupos.get(suya, ""))
        ya_va = any(suya.startswith(otra) or otra.startswith(suya) for otra in {*con_area, *ya, *halladas})
        if area and not ya_va and abs(saldo.importe) >= trivial * 100 and len(halladas) < JUNTAS:
            halladas[suya] = _tarjeta(nombre, saldo.importe, area, balanza)
    return halladas
