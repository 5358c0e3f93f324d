"""El borrador de la carta de encargo, con lo que la auditoría ya sabe. Lo demás queda entre corchetes, para completarlo."""

from collections.abc import Mapping
from datetime import date
from pathlib import Path
from typing import Any

from cimientos.formato.documento import tal_cual
from equipo.entre_compus.papeles import las_demas
from expediente import Falla, alta, avance, ficha, grupo, saldos
from expediente.dias import dia, larga, meses
from expediente.dinero import pesos
from expediente.firma import el_responsable
from expediente.nombres import con_siglas
from expediente.visitas import cierre as el_cierre

DE = {"cobrado": "Nuestros honorarios son", "cotizador": "Los honorarios que proponemos son"}

# Una asociación o institución que no busca ganar: sus estados son otros (NIF B-16).
SIN_LUCRO = (" ac", " iap", " abp", " asistencia privada", " beneficencia privada")


def _estados(empresa: str, al: str, es_nueva: bool) -> str:
    los_demas = (
        "de actividades y de flujos de efectivo"
        if con_siglas(empresa).endswith(SIN_LUCRO)
        else "de resultado integral, de cambios en el capital contable y de flujos de efectivo"
    )
    de = "periodo" if es_nueva else "año"
    return (
        f"el estado de situación financiera al {al} y los {los_demas} del {de} que termina en esa fecha, con sus notas"
    )


def _honorarios(valor: str | None, de: str | None) -> str:
    if valor is None:
        return "Nuestros honorarios son de **[monto]**, más el impuesto al valor agregado, y se pagan **[cuándo]**."
    try:
        monto = float(valor)
    except ValueError:
        monto = 0.0
    if not 0 < monto < 1e12 or de not in DE:
        raise Falla("Los honorarios van como una cantidad, con de dónde salen.")
    return f"{DE[de]} de {pesos(monto)}, más el impuesto al valor agregado, y se pagan **[cuándo]**."


def _visitas(visitas: Mapping[str, Any]) -> str:
    plan, dichas = visitas.get("decidida") or {}, []
    # Si alguien ya la abrió, la final empezó ese día, y no el que se había dicho.
    abrio = dia(visitas.get("abierta_desde")) if visitas.get("abrio") else None
    for cual in ("preliminar", "final"):
        if suya := plan.get(cual):
            empieza = (abrio if cual == "final" else None) or dia(suya.get("fecha"))
            cuando = f"empieza el {larga(empieza)} y " if empieza else ""
            dichas.append(f"la {cual} {cuando}cubre de {meses(suya['desde'], suya['hasta'])}")
    if not dichas:
        return "El trabajo empieza el **[fecha]**."
    if len(dichas) == 1:
        return f"El trabajo se hace en una visita: {dichas[0].removeprefix('la final ')}."
    return f"El trabajo se hace en dos visitas: {dichas[0]}, y {dichas[1]}."


def _entrega(fechas: dict[str, Any]) -> str:
    informe = dia((fechas.get("informe") or {}).get("fecha"))
    return (
        f"Entregaremos el informe a más tardar el {larga(informe)}"
        if informe
        else "Entregaremos el informe el **[fecha]**"
    )


def _del_fisco(fechas: dict[str, Any]) -> list[str]:
    dictamen = dia((fechas.get("dictamen") or {}).get("fecha"))
    if not dictamen:
        return []
    return [
        f"También presentaremos el dictamen de los estados financieros para efectos fiscales, a más tardar el {larga(dictamen)} "
        "(Código Fiscal de la Federación, artículos 32-A y 52).",
        "",
    ]


def markdown(trabajo: Path, ejercicio: str, hoy: date, honorarios: str | None = None, de: str | None = None) -> str:
    suya, del_ano = alta.leer(trabajo), avance.leer(trabajo, ejercicio)
    formal = ficha.razon_social(trabajo, suya)
    empresa = tal_cual(formal)
    visitas, fechas = del_ano["visitas"], del_ano["fechas"]
    cierre = el_cierre(del_ano, ejercicio)
    estados = _estados(formal, larga(cierre), saldos.es_nueva(trabajo, ejercicio))
    cuales = grupo.estados(trabajo, ejercicio, las_demas(trabajo, ejercicio))
    socio = tal_cual(el_responsable(trabajo, ejercicio)) or "**[socio que firma]**"
    return "\n".join(
        [
            f"# Carta de encargo: auditoría de {ejercicio}",
            "",
            larga(hoy),
            "",
            f"A la dirección de {empresa}:",
            "",
            f"Nos pidieron auditar los {cuales} de {empresa}, que son {estados}. Con esta carta confirmamos "
            "que aceptamos el encargo y en qué consiste.",
            "",
            "## Para qué es la auditoría",
            "",
            "Nuestro objetivo es obtener una seguridad razonable de que los estados financieros en su conjunto están libres de "
            "incorrecciones materiales, por fraude o por error, y emitir un informe con nuestra opinión. Una seguridad razonable "
            "es un grado alto de seguridad, pero no garantiza que una auditoría detecte siempre una incorrección material. Las "
            "incorrecciones son materiales si, solas o juntas, se puede prever que influyan en las decisiones económicas de "
            "quienes usan los estados financieros.",
            "",
            "## De qué respondemos nosotros",
            "",
            "Haremos la auditoría conforme a las Normas Internacionales de Auditoría, que nos exigen cumplir los requerimientos de "
            "ética, ser independientes de la empresa, aplicar nuestro juicio y mantener una actitud de escepticismo profesional. "
            "También:",
            "",
            "- Identificamos y valoramos los riesgos de incorrección material, y respondemos a ellos con procedimientos que nos "
            "den evidencia suficiente y adecuada.",
            "- Conocemos el control interno que importa para la auditoría, sin opinar sobre su eficacia. Les comunicaremos por "
            "escrito las deficiencias significativas que encontremos.",
            "- Evaluamos las políticas contables, las estimaciones y lo que se revela en las notas.",
            "- Concluimos sobre el uso de la base contable de empresa en funcionamiento y si hay una incertidumbre material.",
            "",
            "Por las limitaciones propias de una auditoría y del control interno, hay un riesgo inevitable de que no se detecten "
            "algunas incorrecciones materiales, aunque la auditoría se planee y se haga bien.",
            "",
            "## De qué responde la dirección",
            "",
            "Haremos la auditoría sobre la base de que la dirección reconoce y entiende que es responsable de:",
            "",
            "- Preparar y presentar razonablemente los estados financieros conforme a las Normas de Información Financiera mexicanas.",
            "- El control interno que considere necesario para que estén libres de incorrecciones materiales, por fraude o por error.",
            "- Darnos acceso a toda la información que conozca y que sea relevante para prepararlos, a la que además le pidamos, y "
            "sin restricciones a las personas de la empresa de quienes necesitemos obtener evidencia.",
            "",
            "Al terminar les pediremos que confirmen por escrito lo que nos hayan dicho para la auditoría.",
            "",
            "## El informe",
            "",
            "El informe tendrá la forma y el contenido que piden las Normas Internacionales de Auditoría: nuestra opinión, su "
            "fundamento y las responsabilidades de cada parte. Puede cambiar según lo que encontremos.",
            "",
            *_del_fisco(fechas),
            "## Cuándo y cuánto",
            "",
            f"{_visitas(visitas)} {_entrega(fechas)}, si recibimos a tiempo lo que les pidamos.",
            "",
            _honorarios(honorarios, de),
            "",
            "Les pedimos que firmen esta carta para confirmar que la recibieron y que están de acuerdo con las condiciones del "
            "encargo, incluidas las responsabilidades de cada parte.",
            "",
            "| Por el despacho | Por la empresa |",
            "| --- | --- |",
            f"| <br><br><br>{socio}<br>Responsable de la auditoría | <br><br><br>**[nombre]**<br>**[cargo]** |",
            "| Fecha: | Fecha: |",
        ]
    )
