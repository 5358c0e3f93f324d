"""Las dos listas como un documento del despacho, en Markdown: para copiarlas y para su Word."""

import re
from typing import Any

from dudas.cliente.palabras import en_medio, enumerar, seguida, sin_punto
from expediente.dias import dia, larga
from expediente.dinero import pesos as en_pesos

NIVEL = {"fuerte": "fuerte", "media": "media", "debil": "débil"}
ESTADO = {
    "sin_respuesta": "sin respuesta",
    "sin_conclusion": "sin conclusión",
    # Se lee también en el legajo cerrado, donde ya nada está en curso.
    "en_curso": "con papeles sin aprobar",
    "concluido": "concluido",
}

POR_DECIDIR = "por decidir"
INDICIO = {
    "propuesto": POR_DECIDIR,
    "ya_nombrado": POR_DECIDIR,
    "en_la_matriz": "en la matriz",
    "descartado": "descartado",
}


def sin_extension(nombre: str) -> str:
    """“Almacén No. 3” no tiene."""
    return re.sub(r"(?<=.)\.\w+$", "", nombre)


def quien_y_cuando(conclusion: dict[str, Any]) -> str:
    cuando = dia(conclusion.get("fecha"))
    return f"{conclusion['quien']}, {larga(cuando)}" if cuando else str(conclusion["quien"])


def _una_fuente(una: dict[str, Any]) -> str:
    texto = f"{NIVEL[una['nivel']].capitalize()}: {seguida(una['texto'])}" if una["cuenta"] else una["texto"]
    return f"- {sin_extension(una['nombre'])} ({una['donde'].lower()}). {texto}"


def arriba(ejercicio: str) -> str:
    return (
        f"# Lo fuerte de la evidencia, ejercicio {ejercicio}\n\n"
        "De cada papel terminado, qué tan fiable es la evidencia en que se apoya (NIA 500) y si alcanza para el riesgo que cubre (NIA 330)."
    )


def de_un_papel(uno: dict[str, Any]) -> str:
    rubro = f" (rubro {uno['rubro']})" if uno["rubro"] else ""
    partes = [f"## {uno['papel']}{rubro}: {NIVEL[uno['nivel']]}"]
    if uno["pide_mas"]:
        partes.append(f"**Pide más:** cubre un riesgo significativo ({uno['riesgo']}).")
    partes.append(uno["texto"])
    if uno["fuentes"]:
        partes.append("\n".join(map(_una_fuente, uno["fuentes"])))
    return "\n\n".join(partes)


def _lo_que_responde(respuesta: list[dict[str, Any]]) -> str:
    if not respuesta:
        return "ningún papel del alcance lo prueba"

    def uno(papel: dict[str, Any]) -> str:
        evidencia = f", evidencia {NIVEL[papel['evidencia']]}" if papel["evidencia"] else ""
        return f"“{papel['papel']}” ({'aprobado' if papel['aprobado'] else 'sin aprobar'}{evidencia})"

    return "; ".join(map(uno, respuesta))


def _de_las_polizas(indicios: dict[str, Any]) -> list[str]:
    altas, poblacion = indicios["altas"], f"{indicios['poblacion']:,}"
    tienen, estan = ("tiene", "está") if altas == 1 else ("tienen", "se juntan")
    pesos = indicios["pesos"]
    cuando = dia(pesos.get("desde")) if pesos else None
    el_dia = f" el {larga(cuando)}" if cuando else ""
    de_quien = (
        f" Los pesos son los del despacho: los puso {pesos.get('quien') or 'alguien del despacho'}{el_dia}."
        if pesos
        else ""
    )
    mas, llegan = indicios["mas"], f" {indicios['hasta_donde']}".rstrip()
    las_demas = f" Son las que más pesan: de menos peso hay {'otra' if mas == 1 else f'otras {mas:,}'}." if mas else ""
    partes = [
        "# Lo que proponen las pólizas",
        f"{altas:,} de las {poblacion} pólizas del año {tienen} puntaje alto ({indicios['umbral']} de 100 o más).{llegan} Aquí se ve en"
        f" qué cuentas {estan}, con su aseveración (NIA 240 y NIA 315).{las_demas}{de_quien}",
    ]
    for uno in indicios["indicios"]:
        n, decision = uno["polizas"], uno["decision"] or {}
        porque = f" ({sin_punto(decision['porque'])})" if decision.get("porque") else ""
        quien = f", lo decidió {decision['quien']}{porque}" if decision else ""
        estado = INDICIO[uno["estado"]]
        # La razón que dio es de las que vio.
        antes = f"{decision.get('polizas') or 0:,} de hasta {decision.get('puntaje_max') or 0} de 100"
        se_decidio = f"Antes se descartó:** con {antes}" if estado == POR_DECIDIR else f"Se decidió:** {estado}"
        partes += [
            f"## {uno['cuenta']} {uno['nombre']} · {uno['aseveracion']}: {estado}",
            f"- **Por qué:** {n:,} {'póliza' if n == 1 else 'pólizas'} de puntaje alto (hasta {uno['puntaje_max']} de 100), por"
            f" {en_pesos(uno['importe'])}.\n- **Sus señales:** {enumerar(uno['senales'])}.\n"
            f"- **La que más suma:** {uno['ejemplos'][0]['poliza']}, {uno['ejemplos'][0]['por_que']}."
            + (f"\n- **{se_decidio}{quien}." if quien else ""),
        ]
    return partes


def de_los_riesgos(riesgos: list[dict[str, Any]], ejercicio: str, indicios: dict[str, Any] | None) -> str:
    partes = [
        f"# La matriz de riesgos ligada a sus papeles, ejercicio {ejercicio}",
        "Cada riesgo de la auditoría, con los papeles que lo prueban y lo que se concluyó (NIA 330).",
    ]
    for uno in riesgos:
        significativo = " Es significativo." if uno["significativo"] else ""
        renglones = [f"- **De dónde sale:** {uno['donde']}.{significativo}"]
        if uno["afirmacion"]:
            renglones.append(f"- **Afirmación:** {sin_punto(uno['afirmacion'])}.")
        renglones.append(f"- **Lo que le responde:** {_lo_que_responde(uno['respuesta'])}.")
        if conclusion := uno["conclusion"]:
            renglones.append(f"- **Se concluyó:** {sin_punto(conclusion['texto'])}. ({quien_y_cuando(conclusion)})")
        if uno.get("polizas"):
            renglones.append(f"- **Lo que señalan las pólizas:** {uno['polizas']}")
        if uno["cambio"]:
            que = "El riesgo" if uno["es_otro"] else "Uno de sus papeles"
            renglones.append(f"- {que} cambió después de la conclusión, y no se ha vuelto a concluir.")
        partes += [f"## {en_medio(uno['riesgo'])}: {ESTADO[uno['estado']]}", "\n".join(renglones)]
    if indicios and indicios["indicios"]:
        partes += _de_las_polizas(indicios)
    return "\n\n".join(partes) + "\n"
