"""Las cifras de la empresa que se comparan con las de su giro: del último borrador de los estados, del cuadre final, de la
balanza que se anotó con el alcance y, lo que ahí no esté, de lo que anotó el asistente.

Un indicador sale de una sola de esas fuentes: dos pueden ser de fechas distintas.
"""

import re
from collections.abc import Iterator
from typing import NamedTuple

from expediente import borradores, cuadre_final, cuentas, giro
from expediente.nombres import plano
from firma.caso import Caso
from firma.cuadre.estados import RESULTADOS, SITUACION
from firma.cuadre.nombres import nombre

Cifras = dict[str, float]
_DE_OPERACION = re.compile(
    r"(?:utilidad|perdida|resultado)(?: \(?(?:utilidad|perdida)\)?)? (?:(?:de|en) operacion|operativ[ao])"
)
_TOTAL = re.compile(r"^(?:total|sumas?)(?: del?)?(?: los)? ")
_ES_TOTAL = re.compile(r"^(?:total|sumas?)\b|\bnet[oa]s?\b")
_LE_RESTA = re.compile("devoluci|descuento|rebaja|bonificaci|estimacion|reserva|deterioro|depreciacion")
# Las cuentas que son de eso sin nombrarlo.
_TAMBIEN = {
    "ventas": re.compile(r"(?:devolucion|descuento|rebaja|bonificacion)(?!.*compra)"),
    "fijo": re.compile(r"terreno|edificio|construccion|maquinaria|mobiliario|equipo|vehiculo|herramienta|depreciacion"),
}
_COSTOS_Y_GASTOS = re.compile(r"(?:total|sumas?)\b.*\bcostos?\b")
_NOMINA = re.compile(
    r"sueldos?|salarios?|nominas?|imss|infonavit|aguinaldos?|vacacion\w*|prestaciones|\bptu\b|trabajadores"
)
_TODOS_LOS_GASTOS = ("gastos de operacion", "gastos generales", "gastos")


class Fuente(NamedTuple):
    archivo: str | None
    meses: int | None
    """Cuántos meses del año suma; None si no se sabe."""
    este: Cifras
    anterior: Cifras


def _es_de(titulo: str, tema: str) -> bool:
    dicho, llano = nombre(titulo), plano(titulo)
    if dicho.otros or "financier" in llano:
        return False
    if not dicho.temas and tema in _TAMBIEN:
        return bool(_TAMBIEN[tema].match(dicho.limpio)) and not _ES_TOTAL.search(llano)
    # Lo que se le vendió a una parte relacionada también se vendió.
    return dicho.temas - {"relacionadas"} == frozenset({tema})


def _cuanto(renglones: list[tuple[str, str, float]], clase: str, tema: str) -> float | None:
    """De los que hablan sólo de eso, su total; si no lo trae, lo que suman: “Ventas nacionales” y “Ventas de exportación”."""
    suyas = {(plano(titulo), abs(cifra)) for suya, titulo, cifra in renglones if suya == clase and _es_de(titulo, tema)}
    if totales := [cifra for titulo, cifra in suyas if _ES_TOTAL.search(titulo)]:
        return max(totales)
    suman = [cifra for titulo, cifra in suyas if not _LE_RESTA.search(titulo)]
    if not suman:
        return None
    resta = sum(cifra for titulo, cifra in suyas if _LE_RESTA.search(titulo))
    junto = sum(suman) - resta
    # El total puede no decir que lo es, y venir antes o después de lo que se le resta.
    if abs(sum(suman) - 2 * max(suman)) < 1:
        return max(suman) - resta
    return next((cifra for cifra in suman if abs(junto - 2 * cifra) < 1), junto)


def _de_operacion(renglones: list[tuple[str, str, float]], ingresos: float, costo: float | None) -> float | None:
    de_resultados = [(plano(titulo), cifra) for clase, titulo, cifra in renglones if clase == RESULTADOS]
    for titulo, cifra in de_resultados:
        if _DE_OPERACION.search(titulo):
            # Una “Pérdida de operación” puede ir escrita sin su signo.
            return -abs(cifra) if "perdida" in titulo and not re.search("utilidad|resultado", titulo) else cifra
    if costo is None and any(re.search(r"\bcostos?\b(?!.*financi)", titulo) for titulo, _ in de_resultados):
        # Los tiene, y no se supo cuánto suman.
        return None
    # “Total de gastos” ya trae los de arriba: vale como “Gastos”.
    gastos = {
        _TOTAL.sub("", titulo): abs(cifra)
        for titulo, cifra in de_resultados
        if "gastos" in nombre(titulo).temas and not _COSTOS_Y_GASTOS.match(titulo)
    }
    total = next((gastos[uno] for uno in _TODOS_LOS_GASTOS if uno in gastos), sum(gastos.values()))
    return ingresos - (costo or 0) - total if gastos else None


def _de_los_estados(renglones: list[tuple[str, str, float]]) -> Cifras:
    dichas = {
        "ingresos": _cuanto(renglones, RESULTADOS, "ventas"),
        "costo": _cuanto(renglones, RESULTADOS, "costo"),
        "inventarios": _cuanto(renglones, SITUACION, "inventarios"),
        "activo_fijo": _cuanto(renglones, SITUACION, "fijo"),
    }
    if dichas["ingresos"]:
        dichas["utilidad_operacion"] = _de_operacion(renglones, dichas["ingresos"], dichas["costo"])
    return {cual: cifra for cual, cifra in dichas.items() if cifra is not None}


def _del_borrador(caso: Caso) -> Iterator[Fuente]:
    suyo = borradores.del_ejercicio(caso.trabajo, caso.ejercicio).get("cifras")
    if suyo and (dicho := suyo.get("borrador")):
        este, anterior = (
            _de_los_estados([(uno[0], uno[1], uno[n]) for uno in dicho["renglones"] if uno[n] is not None])
            for n in (2, 3)
        )
        yield Fuente(suyo["ahora"], dicho.get("meses"), este, anterior)


def _del_cuadre(caso: Caso) -> Iterator[Fuente]:
    if suyo := cuadre_final.del_ejercicio(caso.trabajo, caso.ejercicio):
        por = suyo["borrador"]["por"]
        renglones = [(clase, titulo, cifra * por) for _, clase, titulo, cifra in suyo["borrador"]["renglones"]]
        # Uno que se cuadró antes de que acabara el año no trae los doce meses.
        meses = 12 if suyo["fecha"][:4] > caso.ejercicio else None
        yield Fuente(suyo["archivos"]["estados"], meses, _de_los_estados(renglones), {})


def _de_la_balanza(caso: Caso) -> Iterator[Fuente]:
    suyas = [una for rubro in caso.avance["rubros"] for una in cuentas.del_rubro(rubro)]
    sumas: Cifras = {}
    for una in suyas:
        titulo = re.sub(r"^[\d.\- ]+", "", una["cuenta"])
        temas = nombre(titulo).temas
        # Las de resultados empiezan con 4, 5 o 6; “IMSS por pagar” es lo que se debe.
        de_resultados = una["cuenta"].lstrip()[:1] in "4567"
        if de_resultados and _NOMINA.search(plano(titulo)):
            cual = "nomina"
        elif de_resultados:
            cual = "costo" if "costo" in temas else "ingresos" if "ventas" in temas and "gastos" not in temas else ""
        else:
            cual = ""
        if cual:
            sumas[cual] = sumas.get(cual, 0) + una["saldo"]
    if sumas.get("ingresos"):
        yield Fuente(None, None, {cual: abs(suma) for cual, suma in sumas.items()}, {})


def _anotadas(caso: Caso) -> Iterator[Fuente]:
    if suyo := giro.cifras_de(caso.trabajo, caso.ejercicio):
        este, anterior = (
            {cual: una[campo] for cual, una in suyo["cifras"].items() if campo in una} for campo in ("este", "anterior")
        )
        yield Fuente(suyo.get("archivo"), suyo.get("meses"), este, anterior)


def fuentes(caso: Caso) -> list[Fuente]:
    """De la que más se prefiere a la que menos."""
    todas = (*_del_borrador(caso), *_anotadas(caso), *_del_cuadre(caso), *_de_la_balanza(caso))
    return [una for una in todas if una.este]
