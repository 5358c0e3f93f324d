"""Lo que toma revisar un papel: el tiempo que estuvo abierto en esta compu mientras alguien la usaba.

    _control/tiempo.json    {"2026": {"papeles": {"20261009-170000": 412.5}, "medidos": 3, "segundos": 5400, "rapidos": 1}}

`papeles` son los que esperan revisión, por su corrida; `de_equipo`, los que hizo otra compu y se revisan aquí
en su copia, por su llave (`compu|corrida`). Al aprobar uno, su tiempo se junta con los demás y ya no se sabe de
cuál fue ni de quién: por eso no queda copia de cómo estaba. Lo que suele tomar cada papel va aparte, en la
carpeta de datos de esta compu: sólo minutos, por su nombre.
"""

import json
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.ajeno import DE_VAREMO
from expediente.archivos import escribir, leer_si_sirve
from expediente.nombres import plano
from expediente.registro import Registro
from papeles.revision.aprobacion import PorConfirmar

TIEMPO = Registro(
    "tiempo.json",
    {},
    lambda dato: all(isinstance(uno, dict) for uno in dato.values()),
    sin_rastro=True,
    ajeno=DE_VAREMO,
)

PREGUNTA = "¿Ya revisaste sus cifras contra su fuente? Si sí, apruébalo."
SIN_FUENTES = "No abriste ninguna de sus fuentes desde aquí, aunque pudiste verlas desde el papel."
CONFIRMAR = "Sí, ya las revisé: aprobar"
# Menos de una cuarta parte de lo normal, o de tres minutos si no se sabe lo normal, es muy aprisa.
RAPIDO = 0.25
MINIMO = 180
# Con menos que esto no se cuenta como visto.
VISTO = 30
MUESTRAS = 15
BASTAN = 3
MUESTRA = 60
# De menos, lo que suele tomar una revisión diría cuánto se tardó alguien.
DE_TODOS = 10


def _minutos(segundos: float) -> int:
    return max(1, int(segundos / 60 + 0.5))


def _unos(minutos: int) -> str:
    return "un minuto" if minutos == 1 else f"unos {minutos} minutos"


def _muestras(normal: Path | None) -> dict[str, Any]:
    return leer_si_sirve(normal, {}) if normal else {}


def lo_normal(normal: Path | None, papel: str) -> float | None:
    """En minutos; None mientras no haya con qué saberlo."""
    dichas = None
    # Uno que no se lee no detiene una aprobación.
    with suppress(Falla):
        dichas = _muestras(normal).get(plano(papel))
    suyas = sorted(m for m in dichas if isinstance(m, int | float) and m > 0) if isinstance(dichas, list) else []
    if len(suyas) < BASTAN:
        return None
    mitad = len(suyas) // 2
    return float(suyas[mitad] if len(suyas) % 2 else (suyas[mitad - 1] + suyas[mitad]) / 2)


def muy_aprisa(
    segundos: float, papel: str, normal: Path | None, sin_abrir: bool = True, *, de_copia: bool = False
) -> str | None:
    """Lo que se le dice a quien lo aprueba, o None si se tomó su tiempo. `de_copia` es que sólo tiene su copia."""
    # Hay programas en que no se ve si un papel está abierto: si lo abrió desde aquí, se le cree.
    if segundos == 0 and not sin_abrir:
        return None
    suele = lo_normal(normal, papel)
    if segundos >= (suele * 60 * RAPIDO if suele else MINIMO):
        return None
    minutos = _minutos(suele * 60) if suele else 0
    normal_es = "lo normal para este papel es revisarlo en"
    if segundos < VISTO:
        no_vi = f"No vi abierta tu copia de “{papel}”" if de_copia else f"No vi “{papel}” abierto en esta compu"
        return f"{no_vi}{f', y {normal_es} {_unos(minutos)}' if suele else ''}."
    que = f"{normal_es} unos {minutos}" if suele else "es mucho menos de lo que suele tomar revisar un papel"
    tuviste = f"Tuviste tu copia de “{papel}” abierta" if de_copia else f"Tuviste “{papel}” abierto"
    return f"{tuviste} {_unos(_minutos(segundos))}; {que}."


def por_confirmar(aprisa: str | None, sin_fuentes: bool) -> PorConfirmar | None:
    """Lo que se le pregunta antes de aprobarlo, o None si no hay qué preguntar."""
    dudas = [duda for duda in (aprisa, SIN_FUENTES if sin_fuentes else None) if duda]
    return {"confirmar": True, "texto": " ".join([*dudas, PREGUNTA]), "boton": CONFIRMAR} if dudas else None


def _donde(cual: str) -> str:
    return "de_equipo" if "|" in cual else "papeles"


def del_papel(trabajo: Path, ejercicio: str, cual: str) -> float:
    """`cual` es su corrida, o la llave de uno de otra compu."""
    segundos = 0
    # Sin saberlo, se aprueba igual.
    with suppress(Falla):
        segundos = TIEMPO.leer(trabajo).get(ejercicio, {}).get(_donde(cual), {}).get(cual, 0)
    return float(segundos) if isinstance(segundos, int | float) else 0


def aprisa(trabajo: Path, ejercicio: str) -> int:
    """Cuántos se aprobaron muy aprisa. Cuáles y quién no se guarda."""
    n = TIEMPO.leer(trabajo).get(ejercicio, {}).get("rapidos", 0)
    return n if isinstance(n, int) else 0


def _al_de_todos(del_ano: dict[str, Any], corrida: str, alla: float = 0) -> float:
    segundos = float(del_ano.setdefault("papeles", {}).pop(corrida, 0)) + alla
    if segundos > 0:
        del_ano["medidos"] = del_ano.get("medidos", 0) + 1
        del_ano["segundos"] = round(del_ano.get("segundos", 0) + segundos)
    return segundos


def _en_camino(trabajo: Path) -> set[str]:
    """Las llaves de los de otra compu que ya se aprobaron aquí: su tiempo va con su aprobación hasta que allá se aplica."""
    from equipo.decisiones.registro import DEL_EQUIPO

    mandadas = DEL_EQUIPO.leer(trabajo)["mandadas"].values()
    return {
        f"{una['para']}|{una['vio'].get('corrida')}" for una in mandadas if "segundos" in una and not una.get("negada")
    }


def sumar(trabajo: Path, ejercicio: str, segundos: dict[str, float]) -> None:
    from papeles.revision.aprobados import cambiados

    with TIEMPO.cambiar(trabajo) as dato:
        del_ano = dato.setdefault(ejercicio, {})
        medidas = segundos.keys() | del_ano.get("papeles", {}).keys()
        todos = avance.leer(trabajo, ejercicio)["papeles"]
        revisados = [papel for papel in todos if papel["estado"] == "revisado" and str(papel.get("corrida")) in medidas]
        # El que alguien cambió después de aprobarse se revisa otra vez.
        otra_vez = [uno["papel"] for uno in cambiados(trabajo, ejercicio, revisados)]
        aprobadas = {str(papel.get("corrida")) for papel in revisados if papel not in otra_vez}
        for cual, suyos in segundos.items():
            # Lo que llega tarde diría cuánto se tardó quien ya lo aprobó.
            if cual not in (_en_camino(trabajo) if "|" in cual else aprobadas):
                llevan = del_ano.setdefault(_donde(cual), {})
                llevan[cual] = round(llevan.get(cual, 0) + suyos, 1)
        # Y lo de una aprobación que se cortó antes de juntarlo.
        for corrida in aprobadas & del_ano.get("papeles", {}).keys():
            _al_de_todos(del_ano, corrida)


def de_cada_una(trabajos: list[str]) -> float | None:
    """Los minutos que toma revisar un papel, de todas esas auditorías juntas; None mientras no se sepa."""
    medidos = segundos = 0
    for trabajo in trabajos:
        # Una que no se lee no detiene a las demás.
        with suppress(Falla):
            for del_ano in TIEMPO.leer(Path(trabajo)).values():
                medidos += del_ano.get("medidos", 0)
                segundos += del_ano.get("segundos", 0)
    return round(segundos / medidos / 60, 1) if medidos >= DE_TODOS else None


def aprobado(trabajo: Path, ejercicio: str, corrida: str, aprisa: bool, alla: Any = 0) -> float:
    """Su tiempo pasa al de todos, con el que dice haberlo tenido abierto `alla` quien lo aprobó de lejos; contesta cuánto fue."""
    with TIEMPO.cambiar(trabajo) as dato:
        del_ano = dato.setdefault(ejercicio, {})
        segundos = _al_de_todos(del_ano, corrida, alla if isinstance(alla, int) and alla > 0 else 0)
        if aprisa:
            del_ano["rapidos"] = del_ano.get("rapidos", 0) + 1
    return segundos


def aprobado_de_equipo(trabajo: Path, ejercicio: str, llave: str) -> None:
    """Lo que se tardó ya va con su aprobación a la compu que lo hizo: aquí no queda."""
    with TIEMPO.cambiar(trabajo) as dato:
        del_ano = dato.get(ejercicio, {})
        llevan = del_ano.get("de_equipo", {})
        if llevan.pop(llave, None) is not None and not llevan:
            del del_ano["de_equipo"]


def aprender(normal: Path, papel: str, segundos: float) -> None:
    """Lo que tomó éste también dice lo que suele tomar el siguiente."""
    if segundos < MUESTRA:
        return
    todas = _muestras(normal)
    dichas = todas.get(plano(papel))
    suyas = dichas if isinstance(dichas, list) else []
    while len(suyas) >= MUESTRAS:
        from random import randrange

        # Deja su lugar cualquiera: si fuera siempre la menor, lo normal sólo subiría.
        suyas.pop(randrange(len(suyas)))
    todas[plano(papel)] = sorted([*suyas, _minutos(segundos)])
    escribir(normal, json.dumps(todas, ensure_ascii=False, separators=(",", ":")).encode(), asentar=False)
