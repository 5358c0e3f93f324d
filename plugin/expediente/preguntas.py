"""Lo que el asistente le pregunta a la persona mientras trabaja: cada pregunta es una tarjeta del chat.

    {"id": "Q12", "t": …, "tipo": "si_no", "estado": "abierta", "titulo": …, "pregunta": …,
     "recomendacion": "Sí: …", "evidencia": …, "fundamento": …, "fuente": "…/Edo cta.pdf"}

La que detiene a un papel dice a cuál, en `detiene`. Una para la ficha de la empresa lleva además `ficha`: en qué sección va, qué diría y qué dice hoy.
"""

import re
from collections.abc import Iterator
from pathlib import Path
from typing import Any

from expediente import Falla, alta, detenidos, ficha, sellos
from expediente.campos import esconde, textos, uno_de
from expediente.lista import Lista
from expediente.nombres import plano
from expediente.tiempos import ahora

SE_ESPERA = ("abierta", "agregada")
POR_CORREGIR = "por_corregir"
"""Lo que se agregó a la ficha, y una persona dijo qué cambiarle."""


def la_contesto(pregunta: dict[str, Any]) -> bool:
    """Una persona, en su tarjeta; la de una corrección se cierra con lo que se decide de ella."""
    return bool(pregunta.get("respuesta")) and not pregunta.get("correccion")


def se_ve_en(pregunta: dict[str, Any], ejercicio: str) -> bool:
    """Fuera de su chat cada año enseña las suyas. Las de la ficha no son de ninguno: van en todos."""
    suyo = pregunta.get("ejercicio") or (pregunta.get("materialidad") or {}).get("ejercicio")
    return str(suyo or ejercicio) == ejercicio


def solo_ahi(pregunta: dict[str, Any]) -> bool:
    """Se contesta en su compu: la materialidad, que en cada una tiene su tarjeta, y el cambio a un legajo cerrado."""
    return "materialidad" in pregunta or "cambio" in pregunta


def se_contesta_lejos(pregunta: dict[str, Any]) -> bool:
    """También desde su copia; un aviso que choca se platica donde está su conversación, y lo ya agregado se revisa ahí."""
    return pregunta.get("tipo") in ("eleccion", "si_no", "ficha") and not solo_ahi(pregunta)


def se_contesta_en_equipo(pregunta: dict[str, Any]) -> bool:
    """Desde otra compu que también lleva la auditoría: menos un aviso que choca, que se platica donde está su conversación."""
    return pregunta.get("tipo") != "aviso" and not solo_ahi(pregunta)


def de_que_es(pregunta: dict[str, Any]) -> str:
    """Para nombrarla donde no se lee entera: las de la ficha se titulan todas igual."""
    return str((pregunta.get("ficha") or {}).get("texto") or pregunta.get("titulo") or pregunta.get("pregunta") or "")


def _cuentan(trabajo: Path, dato: dict[str, Any]) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    """Sin el sello de quien la contestó, todavía espera."""
    dichas = [una for una in dato["preguntas"] if la_contesto(una)]
    suyos = sellos.el_de_cada(trabajo, "responder", lambda que: que["id"]) if dichas else None
    if suyos is None:
        return
    for una in dichas:
        if sello := suyos.get(una.get("id")):
            yield una, {**una, "respuesta": sello["que"]["respuesta"]}
        else:
            espera = "agregada" if una.get("tipo") == "agregada" else "abierta"
            yield una, {**{c: v for c, v in una.items() if c != "respuesta"}, "estado": espera}


def _ajeno(trabajo: Path, antes: dict[str, Any], despues: dict[str, Any]) -> Iterator[str]:
    """Lo que una persona pidió quitar o corregir de la ficha se hace; que siga como estaba lo confirma alguien."""
    quedan = {una.get("id"): una for una in despues["preguntas"]}
    for era in antes["preguntas"]:
        queda, dice = quedan.get(era.get("id"), era), (era.get("ficha") or {}).get("texto")
        pidio, corrige = era.get("por_quitar"), era.get("estado") == POR_CORREGIR and era["respuesta"]
        if pidio and "por_quitar" not in queda and queda["estado"] != "quitada":
            yield f"{pidio['quien']} pidió quitar de la ficha “{dice}”, y se queda."
        elif corrige and not pidio and "por_quitar" in queda:
            yield f"{corrige['quien']} pidió corregir en la ficha “{dice}” (“{corrige.get('texto')}”), y se quita."
        elif corrige and not pidio and queda["estado"] != POR_CORREGIR and ficha.sigue_ahi(trabajo, era["ficha"]):
            yield f"{corrige['quien']} pidió corregir en la ficha “{dice}” (“{corrige.get('texto')}”), y se queda como está."


PREGUNTAS = Lista("preguntas.json", "preguntas", "Q", _cuentan, _ajeno)
_PORQUES = ("recomendacion", "evidencia", "fundamento", "fuente")


def _revisada(trabajo: Path, pregunta: Any) -> dict[str, Any]:
    limpia = textos(pregunta, ("titulo", "pregunta"), _PORQUES)
    de = textos(pregunta, (), ("papel", "rubro"))
    importa = pregunta.get("importa") or []
    if not isinstance(importa, list) or not all(isinstance(uno, str) for uno in importa):
        raise Falla("“importa” es una lista de textos cortos.")
    # De ahí sale cuál botón se le ofrece primero.
    if pregunta.get("tipo") == "si_no" and not re.match(r"(si|no)\b", plano(limpia.get("recomendacion", "si"))):
        raise Falla(f"Lo que recomiendas en “{limpia['titulo']}” empieza con “Sí” o “No”.")
    return {
        "t": ahora(),
        "tipo": uno_de(pregunta, "tipo", ("eleccion", "si_no")),
        "estado": "abierta",
        # Se contesta cuando se pueda, y para entonces quizá ya se ve otro año.
        **({"ejercicio": alta.ejercicio_actual(trabajo)} if alta.anos(trabajo) else {}),
        **limpia,
        **({"importa": importa} if importa else {}),
        **({"detiene": detenidos.cual(trabajo, de.get("rubro", ""), de["papel"])} if "papel" in de else {}),
    }


ESPERAN = 200
"""Las que alguien puede tener abiertas a la vez."""


def preguntar(trabajo: Path, preguntas: list[Any]) -> list[str]:
    """Las deja todas o ninguna, y contesta sus números. La que ya espera con las mismas palabras no se repite."""
    if not preguntas:
        raise Falla("No dijiste qué preguntar.")
    revisadas = [_revisada(trabajo, una) for una in preguntas]

    def cual(una: dict[str, Any]) -> tuple[object, ...]:
        dicho = [plano(una.get(campo)) for campo in ("titulo", "pregunta", "recomendacion")]
        return *dicho, una.get("ejercicio"), str(una.get("detiene"))

    ya = {cual(una): una["id"] for una in PREGUNTAS.todas(trabajo) if una.get("estado") == "abierta"}
    nuevas = [una for una in revisadas if cual(una) not in ya]
    if len(ya) + len(nuevas) > ESPERAN:
        raise Falla("Ya esperan demasiadas preguntas, y entre tantas no se hallan las que importan: deja sólo ésas.")
    for id, una in zip(PREGUNTAS.agregar(trabajo, *nuevas), nuevas, strict=True):
        ya[cual(una)] = id
        if "detiene" in una:
            detenidos.detener(trabajo, id, una)
    return [ya[cual(una)] for una in revisadas]


def _para_la_ficha(trabajo: Path, propuesta: Any, estado: str) -> dict[str, Any]:
    suya: dict[str, Any] = textos(propuesta, ("texto",), ("papel", "que", "antes"))
    if any(esconde(suya[campo]) for campo in ("texto", "papel", "que") if campo in suya):
        raise Falla("Lo que va en la ficha trae letras que no se ven: escríbelo sin ellas.")
    # En un renglón: otro que trajera no lo leería quien la confirma, ni se iría al quitarla.
    suya |= {campo: " ".join(suya[campo].split()) for campo in ("papel", "que") if campo in suya}
    suya["seccion"] = uno_de(propuesta, "seccion", range(1, 8))
    suya["operacion"] = uno_de(propuesta, "operacion", ("agregar", "cambiar"), "agregar")
    if suya["operacion"] == "cambiar":
        if "antes" not in suya:
            raise Falla("Para cambiar algo de la ficha di en “antes” lo que dice hoy.")
        ficha.exigir_que_diga(trabajo, suya["antes"])
    porques = textos(propuesta, ("evidencia",), ("titulo", "fundamento", "fuente", "duda"))
    return {
        "t": ahora(),
        "tipo": "ficha",
        "estado": estado,
        "titulo": "Para la ficha de la empresa",
        **porques,
        "ficha": suya,
    }


def _rechazada(trabajo: Path, suya: dict[str, Any]) -> dict[str, Any] | None:
    """La misma, si una persona ya dijo que no va en la ficha."""
    dicho = plano(suya["ficha"]["texto"])
    for una in reversed(PREGUNTAS.todas(trabajo)):
        if una.get("tipo") == "ficha" and plano((una.get("ficha") or {}).get("texto")) == dicho:
            return una if (una.get("respuesta") or {}).get("eleccion") == "no" else None
    return None


def _la_que_espera(trabajo: Path, suya: dict[str, Any]) -> str | None:
    """La misma, dicha otra vez porque no se supo si había quedado."""
    for una in PREGUNTAS.todas(trabajo):
        if all(una.get(campo) == suya[campo] for campo in ("estado", "ficha", "evidencia")):
            return str(una["id"])
    return None


def proponer_ficha(trabajo: Path, propuesta: Any) -> str:
    """Una propuesta para la ficha de la empresa, que vale para todos los años."""
    suya = _para_la_ficha(trabajo, propuesta, "abierta")
    if antes := _rechazada(trabajo, suya):
        if all(plano(antes.get(campo)) == plano(suya.get(campo)) for campo in ("evidencia", "fuente")):
            raise Falla(
                f"Una persona ya dijo que eso no va en la ficha ({antes['id']}): propónlo sólo si traes otra prueba."
            )
        suya["rechazada_antes"] = {"t": antes["respuesta"]["t"], "porque": antes["respuesta"].get("texto")}
    return _la_que_espera(trabajo, suya) or PREGUNTAS.agregar(trabajo, suya)[0]


def _lo_que_dijo_alguien(trabajo: Path, cambia: str) -> dict[str, Any] | None:
    """Lo que una persona confirmó para la ficha y se va a cambiar, si ella no pidió corregirlo."""
    for una in PREGUNTAS.todas(trabajo) if cambia else ():
        suyo = " ".join(str((una.get("ficha") or {}).get("texto") or "").split())
        confirmo = (una.get("respuesta") or {}).get("eleccion") in ("si", "bien") and not una.get("por_quitar")
        if confirmo and suyo and (suyo in cambia or cambia in suyo):
            return una
    return None


def agregar_ficha(trabajo: Path, propuesta: Any, de_un_papel: bool = False) -> str:
    """
    Con prueba fuerte la revisa el asistente revisor. Lo que halló quien hacía un papel entra entonces sin preguntarle a nadie; lo de
    quien le pide que lo revise lo confirma además una persona.
    """
    if not propuesta.get("fuente"):
        raise Falla("Di en “fuente” qué documento lo prueba: el asistente revisor lo abre.")
    suya = _para_la_ficha(trabajo, propuesta, "con_el_juez")
    if antes := _rechazada(trabajo, suya):
        raise Falla(
            f"Una persona ya dijo que eso no va en la ficha ({antes['id']}): con otra prueba, propónselo con `proponer_ficha`."
        )
    if dicho := _lo_que_dijo_alguien(trabajo, suya["ficha"].get("antes") or ""):
        raise Falla(f"Eso lo confirmó una persona ({dicho['id']}): si cambió, propónselo con `proponer_ficha`.")
    if de_un_papel:
        suya["de_un_papel"] = True
    return _la_que_espera(trabajo, suya) or PREGUNTAS.agregar(trabajo, suya)[0]


def dictaminar(trabajo: Path, id: str, duda: str | None) -> None:
    """Lo que dijo el asistente revisor: sin duda, entra a la ficha; con ella, la decide una persona."""
    with PREGUNTAS.cambiar(trabajo) as dato:
        pregunta = PREGUNTAS.la(dato, id)
        if pregunta.get("estado") != "con_el_juez":
            raise Falla(f"{pregunta['id']} no espera al asistente revisor.")
        juez = {"dictamen": "duda" if duda else "aprueba", "t": ahora()}
        if duda:
            pregunta.update(estado="abierta", duda=duda, juez=juez)
            return
        ficha.anotar(trabajo, pregunta["ficha"])
        pregunta.update(estado="confirmada", juez=juez)


def por_hacer(trabajo: Path) -> dict[str, list[dict[str, Any]]]:
    """Lo de la ficha que un turno cortado dejó a medias: ni entra ni se va hasta que el asistente lo revise."""
    todas = PREGUNTAS.todas(trabajo)
    campos = ("id", "ficha", "evidencia", "fuente", "por_quitar")

    def dichas(cuales: list[dict[str, Any]]) -> list[dict[str, Any]]:
        return [{campo: una[campo] for campo in campos if campo in una} for una in cuales]

    return {
        "esperan_al_revisor": dichas([una for una in todas if una.get("estado") == "con_el_juez"]),
        "piden_quitar": dichas([una for una in todas if una.get("por_quitar")]),
        "piden_corregir": [
            {**dicha, "pide": una["respuesta"].get("texto")}
            for una in todas
            if una.get("estado") == POR_CORREGIR and not una.get("por_quitar")
            for dicha in dichas([una])
        ],
    }


def retirar_las_de(trabajo: Path, ejercicio: str) -> None:
    """Con su legajo cerrado, ya no hay qué hacer con lo que se conteste. Las de la ficha no son de ningún año."""
    retirada = {"t": ahora(), "razon": f"Ya se cerró el legajo de {ejercicio}."}
    with PREGUNTAS.cambiar(trabajo) as dato:
        for una in dato["preguntas"]:
            suyo = una.get("ejercicio") or (una.get("materialidad") or {}).get("ejercicio")
            if una.get("estado") in SE_ESPERA and una.get("tipo") != "aviso" and str(suyo) == ejercicio:
                una.update(estado="retirada", retirada=retirada)


def retirar_las_del_papel(trabajo: Path, ejercicio: str, rubro: str, nombre: str) -> None:
    """Salió del alcance: lo que lo detenía ya no hace falta."""
    suyo, retirada = (ejercicio, plano(rubro), plano(nombre)), {"t": ahora(), "razon": f"“{nombre}” salió del alcance."}
    with PREGUNTAS.cambiar(trabajo) as dato:
        for una in dato["preguntas"]:
            de = una.get("detiene") or {}
            if (
                una.get("estado") in SE_ESPERA
                and (de.get("ejercicio"), plano(de.get("rubro")), plano(de.get("papel"))) == suyo
            ):
                una.update(estado="retirada", retirada=retirada)


def retirar(trabajo: Path, id: str, razon: str) -> str:
    """El asistente ya no necesita la respuesta. Contesta qué sigue, si un papel la esperaba."""
    with PREGUNTAS.cambiar(trabajo) as dato:
        pregunta = PREGUNTAS.la(dato, id)
        if pregunta.get("estado") not in (*SE_ESPERA, "con_el_juez"):
            raise Falla(f"{pregunta['id']} ya no espera respuesta.")
        if pregunta["estado"] == "agregada":
            raise Falla(
                f"{pregunta['id']} la revisa la persona: eso ya está escrito en la ficha. Si cambió, propónselo con `proponer_ficha`."
            )
        if pregunta.get("correccion"):
            # Sin su tarjeta nadie podría decidir lo que pidió, ni pedirlo otra vez.
            raise Falla(
                f"{pregunta['id']} la contesta la persona: lo que pidió espera a que diga qué hace. Si no chocaba, díselo; con"
                " “Platicarlo” entra."
            )
        # Muchas veces es lo que la persona contestó en el chat, que quien hace el papel no ve.
        pregunta.update(estado="retirada", retirada={"t": ahora(), "razon": razon, "le_sirve_al_papel": True})
        return detenidos.soltar(trabajo, dato["preguntas"], pregunta)
