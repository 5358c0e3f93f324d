"""Lo que contesta una persona a las preguntas del asistente, y lo que pide quitar de la ficha."""

import copy
from collections.abc import Callable
from pathlib import Path
from typing import Any

from expediente import Falla, alta, cambio_del_legajo, detenidos, ficha, materialidad, por_confirmar, sellos
from expediente.archivos import agregar, renglones
from expediente.correcciones import retirar
from expediente.preguntas import POR_CORREGIR, PREGUNTAS, SE_ESPERA, solo_ahi
from expediente.tiempos import ahora

# Lo que acepta cada tipo de pregunta.
ELECCIONES = {
    "eleccion": ("asi", "otra"),
    "si_no": ("si", "no"),
    "ficha": ("si", "no"),
    "agregada": ("bien", "corregir"),
    "aviso": ("asi", "retiro", "cambio"),
}
CON_TEXTO = ("otra", "corregir", "cambio")
QUEDA = {"bien": "confirmada", "corregir": POR_CORREGIR}


def _donde(pregunta: dict[str, Any]) -> str:
    propuesta = pregunta.get("ficha") or {}
    partes = [f"sección {propuesta.get('seccion')}"]
    if propuesta.get("papel"):
        partes.append(f"“{propuesta['papel']}”")
    if propuesta.get("que"):
        partes.append(f"renglón “{propuesta['que']}”")
    return ", ".join(partes)


def _en_palabras(pregunta: dict[str, Any], eleccion: str, texto: str) -> str:
    """La respuesta como la diría la persona en el chat."""
    tipo, titulo, seguida = pregunta["tipo"], pregunta.get("titulo", ""), f" {texto}" if texto else ""
    if tipo == "agregada":
        if eleccion == "bien":
            return f"Está bien lo que agregaste a la ficha ({_donde(pregunta)})."
        return f"Corrige lo que agregaste a la ficha ({_donde(pregunta)}): {texto}"
    if tipo == "ficha":
        if eleccion == "si":
            return f"Sí, agrégalo a la ficha ({_donde(pregunta)})."
        return f"No lo agregues a la ficha ({_donde(pregunta)}).{seguida}"
    if tipo == "aviso" and eleccion == "asi":
        con_que = "norma" if (pregunta.get("aviso") or {}).get("tipo") == "norma" else "evidencia"
        return f"Me quedo con lo que dice la {con_que}: la retiro."
    asi = "así, anótalo." if por_confirmar.CLASE in pregunta else "así, como lo recomiendas."
    como = {"asi": asi, "si": f"sí.{seguida}", "no": f"no.{seguida}"}
    return f"{titulo}: {como.get(eleccion, texto)}"


def _es_platica(pregunta: dict[str, Any], eleccion: str) -> bool:
    """No quiso lo recomendado: dice qué prefiere o qué duda tiene, y todavía se revisa."""
    return eleccion == "otra" and bool(pregunta.get("recomendacion"))


def _decide_la_materialidad(pregunta: dict[str, Any], eleccion: str) -> bool:
    """Con otra cifra, el asistente la recomienda así y la vuelve a preguntar."""
    return eleccion == "asi" and materialidad.CLASE in pregunta


NO_LE_TOCA = "Lo decide el encargado o el socio de la auditoría."
QUE_LA_PASE = "Lo decide el encargado o el socio de la auditoría: pásasela."


def _que_decide(pregunta: dict[str, Any], eleccion: str) -> str | None:
    """Lo que hace falta poder para contestar eso; None si lo contesta cualquiera. Lo que se platica no decide nada."""
    if _decide_la_materialidad(pregunta, eleccion):
        return "aprobar"
    return pregunta[por_confirmar.CLASE]["decide"] if eleccion == "asi" and por_confirmar.CLASE in pregunta else None


COMO_SE_CORRIGE = (
    "Revísalo contra su prueba. Si tiene razón, cámbialo con `agregar_ficha` y, cuando entre, ciérralo con `preguntas.py dejar --id {id}`;"
    " si ya no va, `preguntas.py quitar --id {id}`."
)


def _de_que(pregunta: dict[str, Any]) -> str:
    """La pudo dejar quien hacía un papel, o él mismo hace semanas: si no, “así” o “sí” no le dicen nada."""
    if pregunta.get("correccion"):
        return f"\nEs de {pregunta['correccion']}, “{pregunta.get('que')}” (`correcciones.py ver --id {pregunta['correccion']}`)."
    if pregunta["tipo"] in ("ficha", "agregada"):
        decia = f"\nDecía: “{(pregunta.get('ficha') or {}).get('texto')}”"
        como = f" {COMO_SE_CORRIGE.format(id=pregunta['id'])}" if pregunta.get("estado") == POR_CORREGIR else ""
        return "" if pregunta["respuesta"]["eleccion"] == "si" else decia + como
    recomienda = f" Se recomendaba: “{pregunta['recomendacion']}”" if pregunta.get("recomendacion") else ""
    return f"\nSe preguntó: “{pregunta['pregunta']}”{recomienda}" if pregunta.get("pregunta") else ""


def _dicho(trabajo: Path, pregunta: dict[str, Any]) -> dict[str, Any]:
    """Qué decirle al asistente de una respuesta ya anotada, siempre con las mismas palabras."""
    respuesta = pregunta["respuesta"]
    eleccion, visible = respuesta["eleccion"], respuesta["visible"]
    mensaje = f"[{pregunta['id']}] {respuesta['quien']} contestó: {visible}{_de_que(pregunta)}"
    if pregunta["tipo"] == "ficha" and eleccion == "si":
        mensaje += " Ya quedó escrito en la ficha."
    if _decide_la_materialidad(pregunta, eleccion):
        mensaje += " Ya quedó anotada."
    if eleccion == "asi" and por_confirmar.CLASE in pregunta:
        mensaje += f" {por_confirmar.como_quedo(pregunta)}"
    platica = _es_platica(pregunta, eleccion)
    if platica and por_confirmar.CLASE in pregunta:
        mensaje += (
            f"\n{por_confirmar.como_quedo(pregunta)} Revísalo contra la evidencia y la norma y, si es una duda, contéstasela; lo que"
            " falte, pídelo otra vez con `anotar`."
        )
    elif platica:
        mensaje += (
            "\nRevísalo contra la evidencia y la norma antes de seguir. Si es una duda, no ha decidido: contéstasela y"
            " pregúntaselo otra vez con las mismas palabras y tu respuesta en `evidencia`, que también se lee desde otra compu."
        )
    mensaje += alta.dicho_del_ano(trabajo, pregunta.get("ejercicio"))
    if sigue := respuesta.get("sigue"):
        mensaje += f"\n{'Sólo si con eso quedó decidido: ' if platica else ''}{sigue}"
    return {"ok": True, "mensaje": "" if eleccion == "bien" else mensaje, "visible": visible}


def ya_lo_dijo(respuesta: dict[str, Any]) -> str:
    dicho = str(respuesta.get("visible") or respuesta.get("texto") or "").rstrip(". ")
    return f"Ya lo había contestado {respuesta.get('quien') or 'alguien'}" + (f": “{dicho[:300]}”." if dicho else ".")


def dijo_lo_mismo(respuesta: dict[str, Any], otra: dict[str, Any]) -> bool:
    """Si quien contestó después, con `otra`, no dijo nada que no esté ya en la que vale."""
    return respuesta.get("eleccion") == otra.get("eleccion") and (otra.get("texto") or "") in (
        "",
        respuesta.get("texto"),
    )


def ya_no_espera(pregunta: dict[str, Any]) -> str:
    """Quién la contestó antes y qué dijo, o por qué ya no hace falta."""
    if respuesta := pregunta.get("respuesta"):
        return ya_lo_dijo(respuesta)
    razon = (pregunta.get("retirada") or {}).get("razon")
    return f"Esa pregunta ya no espera respuesta{f': {razon}' if razon else '.'}"


def contestar(
    trabajo: Path,
    id: str,
    eleccion: str,
    quien: str,
    texto: str,
    vez: str = "",
    *,
    le_toca: Callable[[str], bool],
    leyo: str | None = None,
) -> dict[str, Any]:
    """La anota y contesta qué decirle al asistente. Lo aceptado para la ficha queda escrito en ella.

    `vez` es de cada clic: quien no supo si se anotó lo vuelve a pedir y recibe lo mismo, sin contestar
    dos veces. `le_toca` dice si esa persona puede lo que con la pregunta se decide, también si se la pasaron; `leyo`, la
    huella de lo que decía su tarjeta, si con ella se anota algo.
    """
    suya = PREGUNTAS.la(PREGUNTAS.leer(trabajo), id)
    if suya.get("estado") in SE_ESPERA and (decide := _que_decide(suya, eleccion)):
        if not le_toca(decide):
            raise Falla(NO_LE_TOCA if solo_ahi(suya) else QUE_LA_PASE, por="no_le_toca")
        if por_confirmar.CLASE in suya:
            por_confirmar.anotar(trabajo, suya, quien, leyo)
    with PREGUNTAS.cambiar(trabajo) as dato:
        pregunta = PREGUNTAS.la(dato, id)
        if vez and (pregunta.get("respuesta") or {}).get("vez") == vez:
            _asentar(trabajo, pregunta)
            return _dicho(trabajo, pregunta)
        if pregunta.get("estado") == POR_CORREGIR:
            raise Falla("Ya pediste corregirlo: el asistente lo está ajustando.")
        if pregunta.get("estado") not in SE_ESPERA:
            raise Falla(ya_no_espera(pregunta))
        if eleccion not in ELECCIONES.get(pregunta.get("tipo", ""), ()):
            raise Falla("Esa respuesta no le corresponde a esta pregunta.")
        if eleccion in CON_TEXTO and not texto:
            que = "qué quito o qué cambio" if eleccion == "corregir" else "qué quieres en su lugar"
            raise Falla(f"Escribe {que}.")
        if eleccion == "asi" and por_confirmar.CLASE in pregunta:
            por_confirmar.exigir_anotado(pregunta)
        if pregunta["tipo"] == "ficha" and eleccion == "si":
            ficha.anotar(trabajo, pregunta["ficha"])
        if pregunta["tipo"] == "aviso" and eleccion != "cambio" and pregunta.get("correccion"):
            retirar(trabajo, pregunta["correccion"], quien)
        if _decide_la_materialidad(pregunta, eleccion):
            suya = pregunta[materialidad.CLASE]
            materialidad.decidir(trabajo, suya["ejercicio"], suya, quien, vez)
        visible = _en_palabras(pregunta, eleccion, texto)
        respuesta = {"quien": quien, "t": ahora(), "eleccion": eleccion, "visible": visible}
        if texto:
            respuesta["texto"] = texto
        if vez:
            respuesta["vez"] = vez
        if eleccion == "si" and "cambio" in pregunta:
            respuesta[
                "sigue"
            ] = f"Ya está abierto: es el cambio {cambio_del_legajo.abrir(trabajo, pregunta['cambio'], quien)}."
        elif sigue := detenidos.soltar(trabajo, dato["preguntas"], pregunta):
            respuesta["sigue"] = sigue
        anotado = {por_confirmar.CLASE: pregunta[por_confirmar.CLASE]} if por_confirmar.CLASE in pregunta else {}
        sellos.sellar(trabajo, "responder", quien, {"id": pregunta["id"], "respuesta": respuesta, **anotado})
        pregunta.update(estado=QUEDA.get(eleccion, "contestada"), respuesta=respuesta)
    if _decide_la_materialidad(pregunta, eleccion):
        materialidad.poner_al_dia(trabajo, pregunta[materialidad.CLASE]["ejercicio"])
    _asentar(trabajo, pregunta)
    return _dicho(trabajo, pregunta)


def _asentar(trabajo: Path, pregunta: dict[str, Any]) -> None:
    """Su renglón entre lo decidido, si no lo tiene: algo pudo cortar después de contestarla."""
    ruta, respuesta = Path(trabajo, "_control", "decisiones.jsonl"), pregunta["respuesta"]
    if all((una.get("id"), una.get("t")) != (pregunta["id"], respuesta["t"]) for una in renglones(ruta)):
        agregar(ruta, {"id": pregunta["id"], **respuesta})


def _dicho_de_quitar(pregunta: dict[str, Any]) -> dict[str, Any]:
    pedido, texto = pregunta["por_quitar"], pregunta["ficha"].get("texto", "").removesuffix(".")
    razon = f"Su razón: “{pedido['razon']}”. " if pedido.get("razon") else ""
    return {
        "ok": True,
        "mensaje": f"[{pregunta['id']}] {pedido['quien']} pide quitar de la ficha ({_donde(pregunta)}): "
        f"“{texto}”. {razon}Revísalo contra su prueba y la norma. Si tiene razón, "
        "quítalo con `preguntas.py quitar`; si la prueba lo sostiene, déjalo con `preguntas.py dejar` y "
        "díselo con su fuente.",
        "visible": f"Pide quitarlo de la ficha: “{texto}”.",
    }


def pedir_quitar(trabajo: Path, id: str, quien: str, razon: str, vez: str = "") -> dict[str, Any]:
    """No se quita hasta que el asistente lo revise contra su prueba. `vez`, como al contestar."""
    with PREGUNTAS.cambiar(trabajo) as dato:
        pregunta = PREGUNTAS.la(dato, id)
        if not pregunta.get("ficha") or pregunta.get("estado") == "quitada":
            raise Falla("Eso ya no está en la ficha.")
        if antes := pregunta.get("por_quitar"):
            if not vez or antes.get("vez") != vez:
                raise Falla("Ya pediste quitarlo: el asistente lo está revisando.")
        else:
            pedido = {"quien": quien, "t": ahora(), "razon": razon, "vez": vez}
            pregunta["por_quitar"] = {campo: valor for campo, valor in pedido.items() if valor}
    return _dicho_de_quitar(pregunta)


def resolver_quitar(trabajo: Path, id: str, se_quita: bool) -> None:
    """
    Lo que decidió el asistente después de revisarlo. Antes de tocar la ficha queda dicho que se está
    quitando: si algo lo corta, o el asistente lo tuvo que quitar a mano, la siguiente vez acaba, aunque ya no esté escrito ahí.
    """

    def anotar(cambio: Callable[[dict[str, Any]], None]) -> dict[str, Any]:
        with PREGUNTAS.cambiar(trabajo) as dato:
            pregunta = PREGUNTAS.la(dato, id)
            if pregunta.get("estado") == POR_CORREGIR and not pregunta.get("por_quitar"):
                # Corregirlo pudo ser quitarlo.
                pregunta["por_quitar"] = {campo: pregunta["respuesta"][campo] for campo in ("quien", "t")}
            if not pregunta.get("por_quitar"):
                raise Falla(f"Nadie ha pedido quitar {pregunta['id']} de la ficha.")
            antes = copy.deepcopy(pregunta)
            cambio(pregunta)
        return antes

    def dejar(pregunta: dict[str, Any]) -> None:
        del pregunta["por_quitar"]
        if pregunta["estado"] == POR_CORREGIR:
            pregunta["estado"] = "confirmada"
            if ficha.sigue_ahi(trabajo, pregunta["ficha"]):
                # Lo sostuvo su prueba, no quien pidió corregirlo.
                pregunta["juez"] = {"dictamen": "aprueba", "t": ahora()}

    if not se_quita:
        anotar(dejar)
        return
    antes = anotar(lambda pregunta: pregunta["por_quitar"].update(quitando=True))
    try:
        ficha.quitar(trabajo, antes["ficha"])
    except Falla as falla:
        if str(falla) != ficha.YA_NO_DICE:
            raise  # Ahí sigue: otro la está cambiando, o no se deja leer.
        if not antes["por_quitar"].get("quitando"):
            raise Falla(
                "En la ficha ya no está escrito así: búscalo, déjala como estaba sin eso y pídelo otra vez."
            ) from None
    quitada = {"quien": antes["por_quitar"]["quien"], "t": ahora()}

    def acabar(pregunta: dict[str, Any]) -> None:
        del pregunta["por_quitar"]
        pregunta.update(estado="quitada", quitada=quitada)

    anotar(acabar)
