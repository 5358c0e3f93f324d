"""Los indicadores que se comparan con los del giro: cómo se calculan, en qué se dicen y qué esperar de cada uno."""

from collections.abc import Callable
from typing import Any, NamedTuple

from dudas.cliente.palabras import enumerar
from expediente.dinero import con_comas, pesos
from expediente.giro import CIFRAS
from firma.contexto.cifras import Cifras, Fuente
from firma.contexto.tabla import Tipico


class Indicador(NamedTuple):
    clave: str
    nombre: str
    forma: str
    """“pct”, “dias”, “veces” o “pesos”."""
    usa: tuple[str, ...]
    calcular: Callable[[Cifras], float]
    analitico: str
    """El que lo explica."""
    anual: bool = False
    """Compara lo de un año con un saldo: de medio año sale otra cosa."""


INDICADORES = (
    Indicador(
        "margen_bruto",
        "Margen bruto",
        "pct",
        ("ingresos", "costo"),
        lambda c: (c["ingresos"] - c["costo"]) / c["ingresos"],
        "ingresos y costo de ventas",
    ),
    Indicador(
        "margen_operacion",
        "Margen de operación",
        "pct",
        ("ingresos", "utilidad_operacion"),
        lambda c: c["utilidad_operacion"] / c["ingresos"],
        "gastos de operación",
    ),
    Indicador(
        "dias_inventario",
        "Días de inventario",
        "dias",
        ("costo", "inventarios"),
        lambda c: c["inventarios"] / c["costo"] * 365,
        "inventarios",
        anual=True,
    ),
    Indicador(
        "rotacion_activo_fijo",
        "Ingresos por cada peso de activo fijo",
        "veces",
        ("ingresos", "activo_fijo"),
        lambda c: c["ingresos"] / c["activo_fijo"],
        "activo fijo",
        anual=True,
    ),
    Indicador(
        "nomina_ingresos",
        "Nómina entre ingresos",
        "pct",
        ("ingresos", "nomina"),
        lambda c: c["nomina"] / c["ingresos"],
        "nómina",
    ),
)
_MUCHO = 0.2
_DE_TODO_EL_ANO = ("ingresos", "costo")


def en_palabras(valor: float, forma: str) -> str:
    if forma == "pct":
        return con_comas(valor * 100, 1).removesuffix(".0") + " %"
    if forma == "dias":
        dias = con_comas(valor, 0)
        return f"{dias} {'día' if dias == '1' else 'días'}"
    return f"{con_comas(valor, 1)} veces" if forma == "veces" else pesos(valor, 0)


def rango(tipico: Tipico, forma: str) -> str | None:
    """“de 28 a 45 días”; si sólo se sabe lo del país, eso."""
    desde, hasta, pais = tipico
    if desde is None or hasta is None:
        return None if pais is None else en_palabras(pais, forma)
    una, otra = en_palabras(desde, forma), en_palabras(hasta, forma)
    if forma in ("dias", "veces"):
        una = una.split(" ")[0]
    return f"de {una} a {otra}".replace(".0 ", " ")


def _en_un_ano(cifras: Cifras, meses: int) -> Cifras:
    return {cual: cifra * 12 / meses if cual in _DE_TODO_EL_ANO else cifra for cual, cifra in cifras.items()}


def _calcular(uno: Indicador, cifras: Cifras) -> float | None:
    if any(cual not in cifras for cual in uno.usa):
        return None
    try:
        return round(uno.calcular(cifras), 6)
    except ZeroDivisionError:
        return None


def de_la_empresa(uno: Indicador, fuentes: list[Fuente]) -> dict[str, Any]:
    """El suyo de este año y del anterior, con la primera fuente que tenga todo."""
    for fuente in fuentes:
        if uno.anual and fuente.meses is None:
            continue
        cifras = _en_un_ano(fuente.este, fuente.meses or 12) if uno.anual else fuente.este
        if (este := _calcular(uno, cifras)) is not None:
            parte = uno.anual and fuente.meses != 12
            meses = "un mes" if fuente.meses == 1 else f"{fuente.meses} meses"
            nota = {"nota": f"Con lo de {meses}, llevado a un año completo."} if parte else {}
            return {"empresa": este, "anterior": _calcular(uno, fuente.anterior), "de": fuente.archivo, **nota}
    return {}


def estado(valor: float | None, tipico: Tipico) -> str:
    desde, hasta, _ = tipico
    if valor is None:
        return "sin_cifra"
    if desde is None or hasta is None:
        return "sin_rango"
    return "arriba" if valor > hasta else "abajo" if valor < desde else "dentro"


def sin_que(uno: Indicador, fuentes: list[Fuente]) -> str:
    """Las cifras que faltan para calcularlo; si ninguna, es que no están juntas."""
    faltan = [cual for cual in uno.usa if not any(cual in fuente.este for fuente in fuentes)]
    return enumerar([CIFRAS[cual] for cual in faltan or uno.usa])


def lectura(uno: Indicador, como: str, contra: str, cambio: float | None, falta: str) -> str:
    """Qué esperar en su analítico; una cifra fuera de lo típico no es un hallazgo."""
    if como == "sin_cifra":
        return f"Falta la cifra de la empresa para calcularlo: {falta}"
    if como in ("arriba", "abajo"):
        return (
            f"{como.capitalize()} de lo típico {contra}: que el analítico de {uno.analitico} lo explique con evidencia"
        )
    if como == "sin_rango":
        return "Se compara con el año anterior: del giro sólo se sabe lo de todo el país"
    if cambio is not None and abs(cambio) > _MUCHO:
        return f"Dentro de lo típico, pero cambió mucho contra el año anterior: que el analítico de {uno.analitico} diga por qué"
    return f"Dentro de lo típico {contra}: basta con que el analítico de {uno.analitico} lo compare con el año anterior"
