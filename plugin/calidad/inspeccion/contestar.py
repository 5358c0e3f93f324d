"""Lo que el legajo de una auditoría terminada ya dice de cada punto de su inspección. Lo contesta quien la inspecciona."""

from collections.abc import Callable, Sequence
from datetime import date
from pathlib import Path
from typing import Any, NamedTuple

from calidad.inspeccion.legajo import Legajo, Registro, leer
from dudas.cliente.palabras import con_mayuscula, en_medio, enumerar, sin_punto
from expediente.dias import dia, larga
from expediente.nombres import plano

CUMPLE = "cumple"
HALLAZGO = "hallazgo"
NO_APLICA = "no_aplica"
SE_NOMBRAN = 3


class Punto(NamedTuple):
    dato: str
    sugerencia: str | None = None
    """None: sólo lo puede juzgar quien la inspecciona."""


def _segun(bien: bool, dato: str) -> Punto:
    return Punto(dato, CUMPLE if bien else HALLAZGO)


def _algunos(nombres: Sequence[str]) -> str:
    """Los primeros por su nombre, y cuántos más."""
    demas = len(nombres) - SE_NOMBRAN
    mas = [] if demas <= 0 else ["otro más" if demas == 1 else f"otros {demas}"]
    return enumerar([*(f"“{en_medio(uno)}”" for uno in nombres[:SE_NOMBRAN]), *mas])


def _el(fecha: object) -> str:
    suya = dia(fecha)
    return f" el {larga(suya)}" if suya else ""


def _despues(fecha: object, legajo: Legajo) -> bool:
    suya = dia(fecha)
    return bool(suya and legajo.informe and suya > legajo.informe)


def _independencia(legajo: Legajo) -> Punto:
    renglon = legajo.independencia
    gente = (renglon.get("equipo") or {}).get("personas") or []
    tarde = [una["nombre"] for una in gente if _despues(una.get("confirmo"), legajo)]
    if tarde:
        return _segun(
            False,
            f"{enumerar(tarde)} la {'confirmó' if len(tarde) == 1 else 'confirmaron'} después de la fecha del informe.",
        )
    hecho = renglon.get("estado") == "hecho" and not _despues(renglon.get("fecha"), legajo)
    return _segun(hecho, str(renglon.get("texto") or "No consta que el equipo la confirmara."))


def _planeacion(legajo: Legajo) -> Punto:
    planeacion, equipo = (legajo.calidad.get(cual) or {} for cual in ("planeacion", "equipo"))
    socio = (legajo.calidad.get("socio_firma") or {}).get("nombre") or "quien la firmó"
    aprobada, confirmado = planeacion.get("aprobada"), equipo.get("confirmado")
    # Lo pudo hacer quien la firmaba antes.
    de_cada_quien: dict[str, list[str]] = {}
    for dicho, hizo in ((aprobada, "aprobó la planeación"), (confirmado, "confirmó el equipo y su tiempo")):
        if dicho:
            de_cada_quien.setdefault(dicho.get("quien") or socio, []).append(f"{hizo}{_el(dicho['fecha'])}")
    consta = f"Consta que {', y que '.join(f'{quien} {enumerar(suyos)}' for quien, suyos in de_cada_quien.items())}"
    # Aprobar la planeación es una regla que cada despacho prende.
    faltan = [
        *(["aprobara la planeación"] if planeacion.get("politica") and not aprobada else []),
        *([] if confirmado else ["confirmara el equipo y su tiempo"]),
    ]
    if not faltan:
        cambiaron = [
            que
            for que, suyo in (("la planeación", planeacion), ("el equipo, quien firma o la fecha del informe", equipo))
            if suyo.get("cambio")
        ]
        return (
            Punto(f"{consta}. Después cambió {', y también '.join(cambiaron)}.")
            if cambiaron
            else _segun(True, f"{consta}.")
        )
    if de_cada_quien:
        return _segun(False, f"{consta}, y no que {enumerar(faltan)}.")
    return _segun(False, f"No consta que {socio} {enumerar(faltan)}.")


def _evidencia(legajo: Legajo) -> Punto:
    if not legajo.riesgos:
        return _segun(False, "No consta ningún riesgo significativo, y toda auditoría tiene los que la norma presume.")
    faltan = [str(uno["riesgo"]) for uno in legajo.riesgos if uno.get("estado") != "concluido"]
    n = len(legajo.riesgos)
    if not faltan:
        return _segun(
            True,
            "Se concluyó su riesgo significativo." if n == 1 else f"Se concluyeron sus {n} riesgos significativos.",
        )
    de_cuantos = "De su riesgo significativo" if n == 1 else f"De sus {n} riesgos significativos"
    return _segun(False, f"{de_cuantos} faltó concluir {_algunos(faltan)}.")


def _aprobaciones(legajo: Legajo) -> Punto:
    if not legajo.papeles:
        return _segun(False, "El legajo no tiene papeles.")
    sin_aprobar = [str(uno["nombre"]) for uno in legajo.papeles if uno.get("estado") != "revisado"]
    aprobados = [uno for uno in legajo.papeles if uno.get("estado") == "revisado"]
    tarde = [str(uno["nombre"]) for uno in aprobados if _despues((uno.get("aprobacion") or {}).get("fecha"), legajo)]
    n = len(legajo.papeles)
    if not sin_aprobar and not tarde:
        todos = "Su papel está aprobado" if n == 1 else f"Sus {n} papeles están aprobados, todos"
        return _segun(True, f"{todos} a más tardar el día del informe.")
    dichos = [
        *(
            [f"{'De su papel' if n == 1 else f'De sus {n} papeles'} faltó aprobar {_algunos(sin_aprobar)}."]
            if sin_aprobar
            else []
        ),
        *(
            [f"Después de la fecha del informe {'se aprobó' if len(tarde) == 1 else 'se aprobaron'} {_algunos(tarde)}."]
            if tarde
            else []
        ),
    ]
    return _segun(False, " ".join(dichos))


def _pendientes(legajo: Legajo) -> Punto:
    quedo = "Quedó abierto" if len(legajo.abiertos) == 1 else "Quedaron abiertos"
    dichos = [
        *([f"{quedo} {_algunos([str(uno['titulo']) for uno in legajo.abiertos])}."] if legajo.abiertos else []),
        *(
            f"El {quien} no decidió {'una corrección' if n == 1 else f'{n} correcciones'}."
            for quien, n in legajo.esperan.items()
            if n
        ),
    ]
    return _segun(not dichos, " ".join(dichos) or "No quedó ningún pendiente abierto ni nada por decidir.")


def _revision_de_calidad(legajo: Legajo) -> Punto:
    suya = legajo.calidad
    decision, terminada = suya.get("decision") or {}, suya.get("terminada")
    if terminada:
        dato = f"{terminada['quien']} la terminó{_el(terminada['fecha'])}. Su conclusión: “{terminada['conclusion']}”"
        a_tiempo = not _despues(terminada["fecha"], legajo)
        if cambio := suya.get("cambio_despues"):
            return Punto(f"{dato} {con_mayuscula(cambio)}.", None if a_tiempo else HALLAZGO)
        return _segun(a_tiempo, dato)
    if decision.get("lleva"):
        return _segun(False, f"La revisaba {(decision.get('revisor') or {}).get('nombre')}, y no consta que terminara.")
    if decision:
        return Punto(f"{decision['quien']} decidió que no la llevara. Su razón: “{decision['razon']}”", NO_APLICA)
    propone = (suya.get("propuesta") or {}).get("lleva")
    return (
        Punto("Había razones para hacerla y nadie lo decidió.", HALLAZGO)
        if propone
        else Punto("Nada la pedía.", NO_APLICA)
    )


def _cambio(uno: Registro) -> str:
    return f"“{sin_punto(str(uno['que']))}” ({uno['quien']}{_el(uno['fecha'])}: “{sin_punto(str(uno['razon']))}”)"


def _cambios(hechos: list[Registro], abiertos: list[Registro]) -> str:
    """Lo que se le cambia ya cerrado, que lleva su razón."""
    cuantos = "hizo un cambio" if len(hechos) == 1 else f"hicieron {len(hechos)} cambios"
    ya = f" Después se le {cuantos}: {enumerar(list(map(_cambio, hechos)))}." if hechos else ""
    tiene = "un cambio abierto" if len(abiertos) == 1 else f"{len(abiertos)} cambios abiertos"
    return f"{ya} Tiene {tiene}: {enumerar(list(map(_cambio, abiertos)))}." if abiertos else ya


def _cierre(legajo: Legajo) -> Punto:
    cerrado, limite = dia(legajo.fechas.get("cerrado")), dia(legajo.fechas.get("limite"))
    if not cerrado:
        return _segun(False, "El legajo no se ha cerrado.")
    hasta = f"; podía cerrarse hasta el {larga(limite)}" if limite else ""
    cambiados = legajo.fechas.get("cambiados") or []
    cambio = f" Ya cerrado cambió, sin que nadie dijera por qué, {_algunos(cambiados)}." if cambiados else ""
    abiertos = [uno for uno in (legajo.fechas.get("cambio"), *(legajo.fechas.get("otros_cambios") or [])) if uno]
    cambio = _cambios(legajo.fechas.get("hechos") or [], abiertos) + cambio
    return _segun(not cambiados and not (limite and cerrado > limite), f"Se cerró el {larga(cerrado)}{hasta}.{cambio}")


def _consultas(legajo: Legajo) -> Punto:
    discutido = next(
        (uno["texto"] for uno in legajo.calidad.get("puntos") or [] if uno.get("clave") == "discutido"), ""
    )
    return Punto(f"{discutido} Busca a quién se le consultó y si se hizo lo que se concluyó.".strip())


def _juicios(_: Legajo) -> Punto:
    return Punto(
        "Lee lo que se concluyó de los riesgos significativos y de las estimaciones, y si se buscó lo que lo contradijera."
    )


def _informe(_: Legajo) -> Punto:
    return Punto(
        "Compara la opinión con los ajustes que la empresa no aceptó y con lo que se concluyó de que siga operando."
    )


PUNTOS: dict[str, Callable[[Legajo], Punto]] = {
    "independencia": _independencia,
    "planeacion": _planeacion,
    "evidencia": _evidencia,
    "aprobaciones": _aprobaciones,
    "pendientes": _pendientes,
    "revision_calidad": _revision_de_calidad,
    "cierre": _cierre,
    "consultas": _consultas,
    "juicios": _juicios,
    "informe": _informe,
}


def _por_que_no(legajo: Legajo, nombre: str, id: str) -> list[str]:
    """Por qué esa persona no la puede inspeccionar."""
    suya, fuera = legajo.calidad, legajo.calidad.get("excluye") or {}

    def es(otra: Registro | None) -> bool:
        otra = otra or {}
        mismo_id = bool(id) and str(otra.get("persona_id") or otra.get("id") or "") == id
        return mismo_id or bool(plano(nombre)) and plano(str(otra.get("nombre") or "")) == plano(nombre)

    if es(suya.get("socio_firma")):
        return ["la firmó"]
    gente = [
        *({"nombre": una} for una in fuera.get("equipo") or []),
        *((legajo.independencia.get("equipo") or {}).get("personas") or []),
    ]
    aprobo = [{"nombre": (uno.get("aprobacion") or {}).get("quien")} for uno in legajo.papeles]
    revisores = [(suya.get("decision") or {}).get("revisor"), {"nombre": (suya.get("terminada") or {}).get("quien")}]
    return [
        *(["estuvo en su equipo"] if any(map(es, [*gente, *aprobo])) else []),
        *(["hizo su revisión de calidad"] if any(map(es, revisores)) else []),
    ]


def contestar(carpeta: Path, ejercicio: str | None, hoy: date, nombre: str = "", id: str = "") -> dict[str, Any]:
    legajo = leer(carpeta, ejercicio, hoy)
    razones = _por_que_no(legajo, nombre, id)
    dichos = {clave: ver(legajo) for clave, ver in PUNTOS.items()}
    return {
        "objetividad": {"puede": not razones, "por_que": razones},
        "puntos": {
            clave: {"dato": uno.dato, **({"sugerencia": uno.sugerencia} if uno.sugerencia else {})}
            for clave, uno in dichos.items()
        },
    }
