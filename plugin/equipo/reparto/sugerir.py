"""El reparto que se sugiere de los papeles por hacer de una auditoría."""

from collections import Counter
from collections.abc import Mapping
from pathlib import Path
from statistics import median
from typing import Any

from cimientos.nube.acceso import Acceso
from equipo.llaves import es_de_otra
from equipo.reparto import aprobado, tablero
from equipo.reparto.repartir import CON_NOCHE, Papel, Persona, como_se_dice, escoger, repartir
from equipo.reparto.siglas import siglas_de
from expediente import avance, reparto
from expediente.nombres import plano
from fila.capacidad.equipo import de_la_nube
from fila.turnos.cupo import HASTA

# Los que hace a la semana quien todavía no ha avisado cuántos.
SIN_SABER = 40.0


def _personas(dicho: dict[str, Any], llevan: list[str], cuantos: int) -> list[Persona]:
    """La gente del despacho, con a quién se le pueden sugerir `cuantos` papeles."""
    compus: dict[str, list[dict[str, Any]]] = {}
    for una in dicho["compus"]:
        compus.setdefault(una["persona_id"], []).append(una)
    # Quien todavía no ha avisado, porque no lleva ninguna, cuenta como los demás.
    sabidos = [una["puede"] for una in dicho["compus"] if una.get("puede")]
    hacen = [uno for uno in sabidos if uno["hace_papeles"]]
    suele = de_la_nube(median(uno["por_semana"] for uno in hacen or sabidos)) if sabidos else SIN_SABER
    como_los_demas = {"hace_papeles": bool(hacen) or not sabidos}

    def como(una: dict[str, Any]) -> Persona:
        suyas = compus.get(una["id"], [])
        # El límite es de la persona: sus compus dicen el mismo, y vale lo más que se haya visto.
        gastado = max((compu["semana"] for compu in suyas if compu.get("semana") is not None), default=None)
        por_semana = max((de_la_nube(c["puede"]["por_semana"]) for c in suyas if c.get("puede")), default=suele)
        noche = any(compu.get("noche") for compu in suyas)
        queda = max(HASTA - (gastado or 0), 0) / HASTA
        return Persona(
            una["id"],
            siglas_de(una["nombre"]),
            por_semana * queda * (CON_NOCHE if noche else 1),
            noche,
            None if gastado is None else 100 - gastado,
            carga=sum(compu.get("en_fila") or 0 for compu in suyas),
        )

    # Quien firma revisa, y un plan chico se va en unos cuantos papeles: les toca sólo si no hay nadie más.
    conectadas = {una["id"] for una in dicho["personas"]} & set(compus)
    socios = {una["id"] for una in dicho["personas"] if una.get("rol") == "socio"}
    chicos = {
        id
        for id, suyas in compus.items()
        if not any((una.get("puede") or como_los_demas)["hace_papeles"] for una in suyas)
    }
    sirven = conectadas - socios - chicos or conectadas - socios or conectadas
    personas = [como(una) for una in dicho["personas"]]
    escoger(personas, sirven, set(llevan), cuantos)
    return personas


def _papeles(trabajo: Path, ejercicio: str, del_reparto: dict[str, Any], programa: dict[str, str]) -> list[Papel]:
    """Los que nadie hace todavía, aquí ni en otra compu."""
    del_ano = avance.leer(trabajo, ejercicio)
    llave = reparto.llave
    tomados = {llave(uno["rubro"], uno["papel"]) for uno in del_reparto["apartados"]}
    eran = {llave(uno["rubro"], uno["papel"]): uno["persona_id"] for uno in del_reparto["reparto"] or []}
    por_hacer = [
        papel
        for papel in del_ano["papeles"]
        if avance.sin_empezar(papel) and not es_de_otra(papel) and llave(papel["rubro"], papel["nombre"]) not in tomados
    ]
    # Los que esperan lo mismo usan lo mismo, aunque sean de otra área.
    esperan = Counter(plano(cierra) for papel in por_hacer if (cierra := papel.get("cierra")))

    def como(papel: Mapping[str, Any]) -> Papel:
        suya, espera = llave(papel["rubro"], papel["nombre"]), papel.get("cierra")
        juntos = bool(espera) and esperan[plano(espera)] > 1
        return Papel(
            str(papel["rubro"]),
            papel["nombre"],
            f"espera {plano(espera)}" if juntos else plano(papel["rubro"]),
            f"lo que espera “{espera}”" if juntos else avance.nombre_del_rubro(del_ano, papel["rubro"]),
            # Lo que ya se aprobó vale más que lo que decía el programa al preparar la auditoría.
            programa.get(suya) or (None if suya in eran else papel.get("lo_hace")),
            eran.get(suya),
        )

    return [como(papel) for papel in por_hacer]


def sugerir(acceso: Acceso, trabajo: Path, programa: dict[str, str]) -> dict[str, Any]:
    """`programa` son las iniciales que alguien escribió en el programa de trabajo, por papel."""
    ejercicio = aprobado.la_auditoria(acceso, trabajo).ejercicio
    del_reparto = aprobado.preguntar(acceso, trabajo)
    dicho = tablero.ver(acceso)
    papeles = _papeles(trabajo, ejercicio, del_reparto, programa)
    repartir(papeles, _personas(dicho, del_reparto["llevan"], len(papeles)))
    return {
        "personas": aprobado.con_sus_siglas(dicho["personas"]),
        "papeles": [como_se_dice(papel) for papel in papeles],
        **{campo: del_reparto[campo] for campo in ("puede", "aprueban")},
        "visto": (del_reparto["aprobado"] or {}).get("fecha", ""),
    }
