"""Quiénes trabajan en la auditoría, y si cada quien tiene cubierta su independencia.

Quien tiene cuenta en la nube del despacho la confirma ahí cada año; de quien no la tiene se anota su declaración firmada.
"""

from collections.abc import Callable, Iterable, Mapping
from datetime import date, timedelta
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import enumerar
from equipo.entre_compus.papeles import como_van, las_demas
from expediente import aprobaciones, avance, independencia
from expediente.del_ano import DelAno
from expediente.dias import dia
from expediente.firma import TITULAR_SIN_NOMBRE, la_del_informe
from expediente.nombres import plano
from expediente.persona import ALGUIEN

Persona = dict[str, Any]


def firmaron(
    trabajo: Path, ejercicio: str, papeles: Iterable[dict[str, Any]], otras: Iterable[dict[str, Any]]
) -> list[str]:
    """Quienes firmaron sus papeles, en todas sus compus; también la primera firma o una versión de antes, que el papel ya no dice."""
    dichos = ((uno.get(campo) or {}).get("quien") for uno in papeles for campo in ("aprobacion", "primera_firma"))
    de_otras = (quien for otra in otras for quien in otra.get("aprobaron") or [])
    return [
        str(quien)
        for quien in (*dichos, *aprobaciones.aprobaron(trabajo, ejercicio), *de_otras)
        if quien and quien != ALGUIEN
    ]


def los_del_equipo(firma: Mapping[str, Any], firmas: Iterable[str], foto: dict[str, Any]) -> list[Persona]:
    """Cada persona una vez, con lo primero que se sabe que hace en ella. `firmas`: quienes firmaron un papel."""
    # Sin esto, el titular que no ha dicho su nombre no sería de ningún equipo.
    personas = [{**una, "nombre": una.get("nombre") or TITULAR_SIN_NOMBRE} for una in foto["personas"]]
    por_id = {una["id"]: una for una in personas}
    de_antes = {plano(nombre): por_id[id] for nombre, id in (foto.get("se_llamaban") or {}).items() if id in por_id}
    por_nombre = {**de_antes, **{plano(una["nombre"]): una for una in personas}}
    lleva = foto.get("lleva") or {}
    dichas = [
        (firma.get("persona_id"), firma.get("nombre"), "firma el informe"),
        (lleva.get("id"), lleva.get("nombre"), "lleva la auditoría"),
        (foto.get("dirige"), None, "dirige la auditoría"),
        *((None, nombre, "lleva la auditoría en otra compu") for nombre in foto.get("equipo") or []),
        *((None, nombre, "revisó papeles") for nombre in firmas),
        # Sin su nombre: quien anotó una y ya se fue, si no hizo nada en ella, no le debe su declaración.
        *((una["persona"], None, "es del despacho") for una in foto.get("abiertas") or []),
    ]
    equipo: dict[str, Persona] = {}
    for quien, nombre, papel in dichas:
        suya = por_id.get(str(quien)) or por_nombre.get(plano(nombre or ""))
        nombre = (suya or {}).get("nombre") or nombre
        if nombre:
            suyo = {
                "nombre": nombre,
                "id": (suya or {}).get("id"),
                "papel": papel,
                "confirmo": (suya or {}).get("confirmo"),
            }
            equipo.setdefault(suyo["id"] or plano(nombre), suyo)
    return list(equipo.values())


def _declararon(del_ano: DelAno, anio: str) -> Callable[[str], str | None]:
    """De quien no tiene cuenta, cuándo declaró la de ese año. Lo anotado sin decir de quiénes es de todos los de entonces."""
    suya = del_ano["fechas"].get("independencia") or {}
    de_ese = [
        una for una in (suya, *suya.get("demas", [])) if (cuando := dia(una.get("fecha"))) and str(cuando.year) == anio
    ]

    def declaro(nombre: str) -> str | None:
        return next(
            (str(una["fecha"]) for una in de_ese if una.get("de") is None or plano(nombre) in map(plano, una["de"])),
            None,
        )

    return declaro


def _equipo(trabajo: Path, ejercicio: str, del_ano: DelAno, foto: dict[str, Any]) -> list[Persona]:
    otras = las_demas(trabajo, ejercicio)
    papeles = como_van(trabajo, ejercicio, del_ano.get("papeles") or [], otras)
    siguen = {una["id"] for una in foto["personas"]}
    se_fueron = [una for una in foto.get("se_fueron") or [] if una["id"] not in siguen]
    todos = {**foto, "personas": [*se_fueron, *foto["personas"]]}
    return los_del_equipo(la_del_informe(trabajo, ejercicio), firmaron(trabajo, ejercicio, papeles, otras), todos)


def sin_cuenta(trabajo: Path, ejercicio: str) -> list[str]:
    """De quiénes son las declaraciones firmadas: los demás la confirman en su cuenta."""
    foto = independencia.leer(trabajo, ejercicio)
    if not foto.get("personas"):
        return []
    return [
        str(una["nombre"])
        for una in _equipo(trabajo, ejercicio, avance.leer(trabajo, ejercicio), foto)
        if una["id"] is None
    ]


def _como_esta(una: Persona, anio: str, declaro: Callable[[str], str | None], con_amenaza: set[str]) -> Persona:
    if una["id"] in con_amenaza:
        tambien = "" if una["confirmo"] else f", y todavía no confirma la de {anio}"
        return {"estado": "amenaza", "por_que": f"anotó una amenaza con esta empresa que falta decidir{tambien}"}
    if una["id"] is None:
        if cuando := declaro(str(una["nombre"])):
            return {"estado": "cubierta", "confirmo": cuando}
        return {"estado": "sin_cuenta", "por_que": f"falta anotar su declaración firmada de {anio}"}
    if una["confirmo"]:
        return {"estado": "cubierta"}
    return {"estado": "sin_confirmar", "por_que": f"todavía no confirma la de {anio}"}


def _va_adelante(foto: dict[str, Any]) -> timedelta:
    """La nube cambia de año a la medianoche de México; en otro horario, aquí ya es mañana, y ella todavía no recibe la del que sigue."""
    alla, aqui = dia(foto.get("hoy")), dia(foto.get("traido"))
    return timedelta(days=1 if alla and aqui and (aqui - alla).days == 1 else 0)


def ver(trabajo: Path, ejercicio: str, hoy: date, *, con_la_mia: bool = False) -> dict[str, Any] | None:
    """
    None si la nube del despacho no la lleva: entonces valen las declaraciones de todo el equipo. `con_la_mia`: como quedará en
    cuanto la confirme quien usa esta compu.
    """
    foto = independencia.leer(trabajo, ejercicio)
    if not foto.get("personas"):
        return None
    del_ano = avance.leer(trabajo, ejercicio)
    # Lo que pase después de fechar el informe no cambia con qué se fechó.
    if fechado := del_ano["legajo"].get("fechado"):
        foto, hoy = {**foto, "abiertas": []}, dia(fechado.get("anotado")) or hoy
    anio = max(str(foto["anio"]), str((hoy - _va_adelante(foto)).year))
    if anio != foto["anio"]:
        # Lo que se sabe es del año pasado, y cada año se confirma otra vez.
        foto = {**foto, "personas": [{**una, "confirmo": None} for una in foto["personas"]]}
    if con_la_mia:
        ya = {"confirmo": hoy.isoformat()}
        foto = {**foto, "personas": [{**una, **ya} if una["id"] == foto.get("yo") else una for una in foto["personas"]]}
    declaro = _declararon(del_ano, anio)
    abiertas = foto.get("abiertas") or []
    con_amenaza = {una["persona"] for una in abiertas}

    def como_esta(una: Persona) -> Persona:
        suyo = _como_esta(una, anio, declaro, con_amenaza)
        # Sin la de todos no se fecha: la que aquí no alcanzó a llegar la supo la compu donde se fechó.
        return {"estado": "cubierta"} if fechado and suyo["estado"] != "cubierta" else suyo

    personas = [
        {**una, **como_esta(una), "yo": una["id"] is not None and una["id"] == foto.get("yo")}
        for una in _equipo(trabajo, ejercicio, del_ano, foto)
    ]
    faltan = sum(una["estado"] == "sin_cuenta" or _por_confirmar(una) for una in personas)
    amenazas = sum(una["cuantas"] for una in abiertas)
    return {
        "anio": anio,
        "personas": personas,
        "cubiertas": sum(una["estado"] == "cubierta" for una in personas),
        "faltan": faltan,
        "me_toca": any(una["yo"] and _por_confirmar(una) for una in personas),
        "amenazas": amenazas,
        "completa": faltan == 0 and amenazas == 0,
        "deciden": foto.get("deciden") or [],
        "puede_decidir": foto.get("puede_decidir") is True,
        "declaraciones": bool((del_ano["fechas"].get("independencia") or {}).get("fecha")),
    }


def _por_confirmar(una: Persona) -> bool:
    """Que se decida su amenaza no la confirma."""
    return una["estado"] == "sin_confirmar" or (una["estado"] == "amenaza" and not una["confirmo"])


def en(equipo: dict[str, Any], *estados: str) -> str:
    return enumerar(
        [
            una["nombre"]
            for una in equipo["personas"]
            if una["estado"] in estados or ("sin_confirmar" in estados and _por_confirmar(una))
        ]
    )


def texto(equipo: dict[str, Any]) -> str:
    if equipo["completa"]:
        anos = {str(una["confirmo"] or "")[:4] for una in equipo["personas"]}
        # La de quien llegó con el informe ya fechado puede no constar.
        if "" in anos:
            return "La confirmaron antes de fechar el informe."
        # De quien ya se fue cuenta la última, que puede ser de antes.
        return (
            f"Todo el equipo la confirmó en {equipo['anio']}."
            if anos == {equipo["anio"]}
            else "Todo el equipo la confirmó."
        )
    frases = []
    if n := equipo["faltan"]:
        quienes = en(equipo, "sin_confirmar", "sin_cuenta")
        frases.append(f"{'Falta' if n == 1 else 'Faltan'} {n} de {len(equipo['personas'])}: {quienes}.")
        frases.append("Cada quien confirma la suya una vez al año, y cuenta en todas sus auditorías.")
    if n := equipo["amenazas"]:
        hay = "una amenaza" if n == 1 else f"{n} amenazas"
        # De quién es sólo lo dice la nube a quien trabaja en la auditoría.
        quienes = en(equipo, "amenaza")
        frases.append(f"Hay {hay} con esta empresa sin decidir{f': {quienes}' if quienes else ''}.")
        if deciden := [nombre or TITULAR_SIN_NOMBRE for nombre in equipo["deciden"]]:
            frases.append(
                f"{'La' if n == 1 else 'Las'} {'puede' if len(deciden) == 1 else 'pueden'} decidir {enumerar(deciden)}."
            )
        frases.append("Mientras, el informe no se fecha.")
    return " ".join(frases)
