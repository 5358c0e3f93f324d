"""De qué tamaño es la empresa, como los cuenta el INEGI: lo que contestó una persona o, si nadie, lo de su nómina timbrada."""

from collections import defaultdict
from collections.abc import Mapping
from datetime import timedelta
from pathlib import Path
from typing import Any

from cimientos.candados import prendido
from expediente import Falla, alta
from expediente.ajeno import DE_VAREMO
from expediente.dias import dia
from expediente.giro import ESTRATOS, PREGUNTA
from expediente.persona import ALGUIEN
from expediente.registro import Registro
from expediente.tiempos import ahora

CANDADO = "tamano_del_giro"

NOMINA = Registro(
    "nomina_personas.json",
    {"version": 1, "ejercicios": {}},
    lambda dato: isinstance(dato.get("ejercicios"), dict),
    ajeno=DE_VAREMO,
)


def estrato_de(personas: float) -> str:
    return next(cual for cual, hasta in ESTRATOS.items() if hasta is None or personas <= hasta)


def contar(trabajo: Path, ejercicio: str) -> int | None:
    """Las personas con recibo de nómina, en promedio al mes. None si del SAT no se ha bajado ninguno."""
    from fuentes.sat import bajada
    from fuentes.sat.comparar import lo_bajado

    por_mes: dict[str, set[str]] = defaultdict(set)
    for lado, uno in lo_bajado(trabajo, ejercicio):
        if lado == "emitidos" and uno.es_nomina and uno.vigente:
            por_mes[uno.fecha[:7]].add(uno.receptor)
    # De un mes que no acaba falta a quien todavía no se le paga.
    hasta = dia((bajada.leer(trabajo, ejercicio) or {}).get("hasta"))
    if hasta and (hasta + timedelta(days=1)).day != 1 and len(por_mes) > 1:
        por_mes.pop(f"{hasta:%Y-%m}", None)
    personas = round(sum(map(len, por_mes.values())) / len(por_mes)) if por_mes else None
    if personas != NOMINA.leer(trabajo)["ejercicios"].get(ejercicio):
        with NOMINA.cambiar(trabajo) as dato:
            dato["ejercicios"][ejercicio] = personas
    return personas


def anotar(trabajo: Path, ejercicio: str, estrato: str, quien: str | None) -> None:
    if not prendido(CANDADO):
        raise Falla("Esta versión todavía no compara con las empresas de su tamaño.")
    if estrato not in ESTRATOS:
        raise Falla("Elige uno de los tamaños.")
    with alta.cambiar(trabajo) as suya:
        dicho = {"estrato": estrato, "quien": quien or ALGUIEN, "fecha": ahora()}
        suya["ejercicios"][ejercicio]["tamano"] = dicho


def _palabras(estrato: str) -> str:
    """Las empresas “de hasta 10 personas”."""
    texto = PREGUNTA[estrato].removeprefix("De ")
    return f"de {texto[:1].lower()}{texto[1:]} personas"


def ver(trabajo: Path, del_alta: Mapping[str, Any], ejercicio: str) -> dict[str, Any]:
    dicho = del_alta["ejercicios"].get(ejercicio, {}).get("tamano") or {}
    personas = NOMINA.leer(trabajo)["ejercicios"].get(ejercicio)
    base = {"pregunta": [{"estrato": cual, "texto": texto} for cual, texto in PREGUNTA.items()]}
    if dicho.get("estrato") in ESTRATOS:
        quien = dicho.get("quien") or ALGUIEN
        suyo = {"fuente": "respuesta", "de": f"lo contestó {ALGUIEN.lower() if quien == ALGUIEN else quien}"}
        return {**base, **suyo, "estrato": dicho["estrato"], "palabras": _palabras(dicho["estrato"])}
    if personas:
        cuantas = "1 persona" if personas == 1 else f"{personas:,} personas"
        suyo = {"fuente": "nomina", "personas": personas, "de": f"de la nómina timbrada: {cuantas} en promedio al mes"}
        return {**base, **suyo, "estrato": estrato_de(personas), "palabras": _palabras(estrato_de(personas))}
    return {**base, "estrato": "", "texto": "Falta su tamaño: cuántas personas trabajan en la empresa."}
