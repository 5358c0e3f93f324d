"""Qué tan fuerte es la evidencia de cada papel terminado: la de su fuente más fuerte.

A cada fuente se le hacen tres preguntas (NIA 500): si es de un tercero o del despacho, si es original y si la obtuvo el
auditor. Lo que nadie dijo cuenta como lo más débil, y se dice.
"""

from pathlib import PurePosixPath
from typing import Any

from dudas.cliente.palabras import enumerar
from equipo.entre_compus.papeles import sus_papeles
from expediente import Falla, excelencia, origenes
from expediente.de_un_papel import el_papel
from expediente.origenes import VIENE
from expediente.saldos import SE_LLAMA
from firma.caso import Caso, en_su_compu
from firma.evidencia.citado import Citado
from firma.evidencia.escrito import arriba, de_un_papel, sin_extension

DONDE = {
    "cliente": "Carpeta del cliente",
    "equipo": "Carpeta del equipo",
    "legajo": "Legajo del año pasado",
    "conteo": "Lo que se contó",
}
DE = {"tercero": "De un tercero", "empresa": "De la empresa", "despacho": "Del despacho"}
FORMA = {"original": "original", "copia": "copia (escaneada o en imagen)"}
COMO = {"obtenida": "obtenida por el auditor", "entregada": "entregada por la empresa"}
SIN_HALLAR = "Sin hallar"
NIVELES = ("debil", "media", "fuerte")
TERMINADOS = ("listo", "revisado")


def _nivel(puntos: int) -> str:
    return NIVELES[max(0, puntos - 1)]


def fuente(
    lugar: str, dicho: dict[str, Any] | None, es_copia: bool, en_sat: dict[str, Any] | None, de_antes: bool = False
) -> dict[str, Any]:
    """La de un archivo de las copias: con lo que se dijo de él, con lo que se ve en él y con lo que sabe el SAT. `de_antes`: el papel
    comprueba justo lo del año pasado."""
    carpeta = lugar.partition("/")[0]
    nombre = lugar.partition("/")[2] if carpeta == "conteo" else PurePosixPath(lugar).name
    suya: dict[str, Any] = {"nombre": nombre, "donde": DONDE.get(carpeta, f"Carpeta del {carpeta}")}
    if carpeta == "legajo" and not de_antes:
        return {**suya, "cuenta": False, "texto": "Del año pasado: no es evidencia de este año.", "supuesto": []}
    if carpeta == "conteo":
        dicho = {"viene": "despacho"}
    de, como = VIENE[dicho["viene"]] if dicho else ("empresa", "entregada")
    mas = ""
    if en_sat:
        # Quién la hizo y si vale lo dice el SAT, no quien la entregó.
        de = en_sat["de"]
        como = "obtenida" if en_sat["vigente"] else "entregada"
        mas = " (comprobada en lo que bajó del SAT)." if en_sat["vigente"] else ". El SAT la tiene cancelada."
    forma = "copia" if (dicho or {}).get("copia", es_copia) else "original"
    supuesto = [] if dicho or en_sat else ["de"]
    puntos = (de != "empresa") + (forma == "original") + (como == "obtenida")
    supone = " (se supone)" if supuesto else ""
    return {
        **suya,
        "cuenta": True,
        "de": de,
        "forma": forma,
        "como": como,
        "puntos": puntos,
        "nivel": _nivel(puntos),
        "texto": f"{DE[de]}{supone}, {FORMA[forma]}, {COMO[como]}{mas or '.'}",
        "supuesto": supuesto,
        **({"cancelada": True} if en_sat and not en_sat["vigente"] else {}),
    }


def _sin_hallar(documento: str) -> dict[str, Any]:
    texto = "No está en las copias de esta auditoría: no se sabe de dónde viene."
    return {"nombre": documento, "donde": SIN_HALLAR, "cuenta": False, "texto": texto, "supuesto": []}


def _la_mas_debil(iguales: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """De varios que se llaman igual no se sabe cuál leyó: los que valen más que otro no cuentan."""
    menos = min((una["puntos"] for una in iguales if una["cuenta"]), default=0)
    texto = "Hay otro que se llama igual y vale menos: el papel no dice cuál usó."
    return [
        {"nombre": una["nombre"], "donde": una["donde"], "cuenta": False, "texto": texto, "supuesto": []}
        if una.get("puntos", 0) > menos
        else una
        for una in iguales
    ]


def _por_que(fuentes: list[dict[str, Any]]) -> tuple[str, str]:
    """Su nivel, y la frase que lo explica."""
    cuentan = [una for una in fuentes if una["cuenta"]]
    if any(una["donde"] == SIN_HALLAR for una in fuentes) and not cuentan:
        return "debil", "Lo que cita de este año no está en las copias de esta auditoría."
    if not cuentan:
        return "debil", "No cita fuentes de este año: sus cifras no dicen de dónde salen."
    mejor = max(cuentan, key=lambda una: una["puntos"])
    if mejor["nivel"] == "debil":
        n = len(cuentan)
        return "debil", "Su única fuente no llega a media." if n == 1 else f"Ninguna de sus {n} fuentes llega a media."
    nombre = sin_extension(mejor["nombre"])
    return mejor["nivel"], f"Lo más fuerte, “{nombre}”: {mejor['texto'][:1].lower()}{mejor['texto'][1:]}"


def de_los_papeles(caso: Caso, significativo: dict[tuple[str, str], str]) -> list[dict[str, Any]]:
    """`significativo` dice, por su rubro y su nombre, el riesgo significativo que cubre un papel."""
    terminados = [papel for papel in caso.papeles if papel.get("estado") in TERMINADOS]
    citado = Citado(caso.trabajo, caso.ejercicio)
    # Lo que se sella, o con lo que se decide, no depende de qué tan ocupada esté la compu.
    citan = citado.de(terminados, completo=caso.abre)
    dichos = origenes.leer(caso.trabajo, caso.ejercicio)
    todas = {lugar for cita in citan.values() for lugares in cita.values() for lugar in lugares}
    del_sat = citado.en_el_sat(todas)
    vistas = {
        (lugar, de_antes): fuente(
            lugar, dichos.get(lugar), citado.archivos.get(lugar, {}).get("copia", False), del_sat.get(lugar), de_antes
        )
        for lugar in todas
        for de_antes in (False, True)
    }
    papeles = []
    for papel in terminados:
        cita = citan.get(str(papel.get("corrida") or ""))
        if cita is None:
            continue
        de_antes = el_papel([papel], SE_LLAMA) is not None
        fuentes = [
            suya
            for documento, lugares in cita.items()
            for suya in _la_mas_debil([vistas[uno, de_antes] for uno in lugares]) or [_sin_hallar(documento)]
        ]
        nivel, texto = _por_que(fuentes)
        cual = str(papel.get("rubro", "")), str(papel.get("nombre", ""))
        riesgo = significativo.get(cual)
        papeles.append(
            {
                "rubro": cual[0],
                "papel": cual[1],
                "estado": papel["estado"],
                "riesgo": riesgo,
                "nivel": nivel,
                "pide_mas": bool(riesgo) and nivel != "fuerte",
                "texto": texto,
                "fuentes": fuentes,
                "se_supuso": sorted({que for una in fuentes for que in una["supuesto"]}),
            }
        )
    return sorted(papeles, key=lambda uno: (not uno["pide_mas"], NIVELES.index(uno["nivel"])))


def para_las_demas(caso: Caso) -> list[dict[str, Any]]:
    """La matriz de riesgos la sella la compu que cierra, que puede no haber hecho ningún papel."""

    def dicho(uno: dict[str, Any]) -> dict[str, Any]:
        canceladas = [una["nombre"] for una in uno["fuentes"] if una.get("cancelada")]
        return {
            **{campo: uno[campo] for campo in ("rubro", "papel", "nivel")},
            **({"canceladas": canceladas} if canceladas else {}),
        }

    try:
        return [dicho(uno) for uno in de_los_papeles(caso, {})]
    except (Falla, OSError):
        # Se dice en «Antes de firmar»: no detiene lo demás que esta compu les deja, ni lo que ellas le contestan.
        return []


def en_las_demas(caso: Caso) -> list[dict[str, Any]]:
    """Lo que dijo cada una, de los papeles que sigue llevando."""
    return [
        uno
        for papel, otra in sus_papeles(caso.las_demas)
        for uno in otra.get("evidencia") or []
        if uno.get("nivel") in NIVELES
        and (papel.get("rubro"), papel.get("nombre")) == (uno.get("rubro"), uno.get("papel"))
    ]


def de_otras(caso: Caso) -> str:
    """De los papeles que hicieron las demás compus aquí no se sabe qué citan: se dice dónde se ve."""
    de_alla = {
        excelencia.cual(uno) for uno in caso.papeles_de_todas if uno.get("va_en_otra") and uno["estado"] in TERMINADOS
    }
    if not de_alla:
        return ""
    compus = (
        en_su_compu(otra)
        for otra in caso.las_demas
        if any(excelencia.cual(uno) in de_alla for uno in otra.get("papeles") or [])
    )
    donde = enumerar([*dict.fromkeys(compus)])
    faltan = "Falta el papel que se hizo" if len(de_alla) == 1 else f"Faltan los {len(de_alla)} papeles que se hicieron"
    return f"{faltan} {donde}: ahí se ve lo suyo."


def ver(papeles: list[dict[str, Any]], ejercicio: str, faltan: str) -> dict[str, Any] | None:
    """`faltan`, lo que dice `de_otras`."""
    if not papeles and not faltan:
        return None
    # Quien junta las copias de varias compus acomoda lo escrito de cada papel entre los demás.
    entrada, escritos = arriba(ejercicio), [{**uno, "escrito": de_un_papel(uno)} for uno in papeles]
    cuantos = {nivel: sum(uno["nivel"] == nivel for uno in papeles) for nivel in reversed(NIVELES)}
    return {
        "ejercicio": ejercicio,
        "papeles": escritos,
        "cuantos": cuantos,
        "arriba": entrada,
        "pide_mas": sum(uno["pide_mas"] for uno in papeles),
        "de_otras": faltan,
        "markdown": "\n\n".join([entrada, *([faltan] if faltan else []), *(uno["escrito"] for uno in escritos)]) + "\n",
    }
