"""Cada fecha del calendario de una auditoría, con su estado de hoy: primero lo que ya pasó o falta."""

from collections.abc import Iterable, Mapping
from datetime import date, timedelta
from pathlib import Path
from typing import Any

from agenda.fechas.despues import como_va
from dudas.al_equipo.correo import mandados
from dudas.cliente import puntos
from dudas.cliente.palabras import en_medio, enumerar, seguida
from dudas.cliente.puntos import Punto
from expediente import alta, avance, ficha
from expediente.auditable import no_se_acepto
from expediente.del_ano import DelAno
from expediente.dias import cuando, dia, larga, meses
from expediente.nombres import con_siglas
from expediente.visitas import cierre
from firma.independencia import equipo as del_despacho

Hito = dict[str, Any]

ORDEN = ("falta", "vencida", "hoy", "proxima", "en_curso", "sin_fecha", "lejana", "estimado", "hecho")
LA_UNICA = "La visita"
EN_RIESGO = 14
"""Cuántos días antes de una visita o del informe se dice qué los pone en riesgo."""
PARA_CERRAR = 60
"""Los días que hay para cerrar el legajo desde la fecha del informe."""
AVISA_DEL_INFORME = 15
NO_VAN = ("carta", "independencia", "presentado")
"""Ya pasaron cuando se anotan: a ningún calendario se llevan."""
DEL_CIERRE = "NIA 230, párrafo A21"


def _hito(clave: str, titulo: str, texto: str, fecha: date | None, hoy: date, avisa: int, **mas: Any) -> Hito:
    """
    `avisa`: cuántos días antes se dice arriba del panel. `afuera`, lo que dice en otro calendario, si su texto también pide algo
    que se hace aquí.
    """
    if fecha is None:
        estado = "sin_fecha"
    else:
        dias = (fecha - hoy).days
        estado = "vencida" if dias < 0 else "hoy" if dias == 0 else "proxima" if dias <= avisa else "lejana"
    hito = {"clave": clave, "titulo": titulo, "texto": texto, "estado": estado, **mas}
    if fecha:
        hito |= {"fecha": fecha.isoformat(), "cuando": cuando(fecha, hoy)}
    return {**hito, "aviso": hito["estado"] in ("vencida", "hoy", "proxima")}


def _era(fecha: date | None) -> dict[str, str]:
    """Para cuándo se había prometido lo que ya se hizo: con esa fecha está en el calendario de la gente."""
    return {"era": fecha.isoformat()} if fecha else {}


def _de_las_visitas(visitas: Mapping[str, Any], fechado: date | None, hoy: date) -> list[Hito]:
    plan, abierta = visitas.get("decidida") or {}, visitas.get("abierta", "final")
    if not plan and fechado:
        return []  # Ya no hay qué decidir.
    if not plan:
        texto = "Falta decidir cuántas visitas hay, qué meses cubre cada una y qué día empieza."
        return [_hito("visitas", "Las visitas", texto, None, hoy, 0, estado="falta")]
    hitos = []
    la_final = dia(visitas.get("abierta_desde")) if abierta == "final" and plan.get("preliminar") else None
    for cual in ("preliminar", "final"):
        if cual == "final" and fechado and abierta == "preliminar":
            continue  # Nadie la abrió: ni se hizo, ni ya hay qué esperar de ella.
        if suya := plan.get(cual):
            fecha = dia(suya.get("fecha"))
            texto = f"Cubre de {meses(suya['desde'], suya['hasta'])}."
            mas: dict[str, Any] = {}
            if la_final and fecha and (fecha != la_final if cual == "final" else fecha > la_final):
                # Alguien abrió la final otro día, o antes de que hubiera preliminar: el que se dijo ya no es.
                mas, fecha = _era(fecha), la_final if cual == "final" else None
            elif fechado and fecha and fecha > fechado:
                # Todo se acabó antes de ese día.
                mas, fecha = _era(fecha), None
            if fechado or (cual == "preliminar" and abierta == "final"):
                mas["estado"] = "hecho"
            elif cual == abierta and ((cual == "final" and plan.get("preliminar")) or (fecha and fecha <= hoy)):
                # La final la abre alguien cuando empieza, sea el día que se dijo u otro.
                mas["estado"] = "en_curso"
            elif fecha and fecha < hoy:
                # Una visita nunca vence: como en la agenda, aquí tampoco se pide de más.
                mas |= {"estado": "falta", "afuera": texto}
                texto = f"Falta abrirla, en “Visitas”. {texto}"
            elif not fecha:
                texto += " Falta decirle al asistente qué día empieza."
            titulo = f"La visita {cual}" if plan.get("preliminar") else LA_UNICA
            hitos.append(_hito(f"visita_{cual}", titulo, texto, fecha, hoy, 7, **mas))
    return hitos


def _firmada(clave: str, titulo: str, si: str, no: str, fundamento: str, fecha: date | None, hoy: date) -> Hito:
    """Algo que ya se firmó, o que falta: no espera a ningún día."""
    texto = f"{si} el {larga(fecha)}." if fecha else no
    estado = "hecho" if fecha else "falta"
    return _hito(clave, titulo, texto, fecha, hoy, 0, fundamento=fundamento, estado=estado)


def _de_la_independencia(equipo: dict[str, Any] | None, anotada: date | None, fechado: date | None, hoy: date) -> Hito:
    clave, titulo, norma = "independencia", "La independencia del equipo", "NIA 220 (Revisada), párrafo 21"
    if equipo is None and fechado and not anotada:
        # Esta compu se unió después, o no alcanzó a saberlo: sin la de todos no se fecha.
        return _hito(
            clave, titulo, "La confirmaron antes de fechar el informe.", None, hoy, 0, fundamento=norma, estado="hecho"
        )
    if equipo is None:
        no = "Falta anotar que todo el equipo la confirmó."
        return _firmada(clave, titulo, "La confirmaron", no, norma, anotada, hoy)
    estado = "hecho" if equipo["completa"] else "falta"
    dicho = del_despacho.texto(equipo)
    return _hito(clave, titulo, dicho, None, hoy, 0, fundamento=norma, estado=estado, equipo=equipo)


def _del_cliente(pedidos: list[Punto], hoy: date) -> list[Hito]:
    if not pedidos:
        return []
    con_fecha = [para for uno in pedidos if (para := uno.el_dicho())]
    tarde = sum(uno.vencido(hoy) for uno in pedidos)
    n = len(pedidos)
    texto = "Falta una cosa" if n == 1 else f"Faltan {n} cosas"
    if tarde:
        texto += "; una ya pasó su fecha" if tarde == 1 else f"; {tarde} ya pasaron su fecha"
    titulo = "Lo que se le pide al cliente"
    hito = _hito("solicitudes", titulo, f"{texto}.", min(con_fecha, default=None), hoy, 3)
    # Su fecha es la de lo primero: lo demás puede ir a tiempo.
    return [{**hito, "cuando_aviso": f"lo primero venció {hito['cuando']}"} if tarde and n > 1 else hito]


DEL_RIESGO = {
    "riesgo_visita": {
        "titulo": "Lo que pone en riesgo la visita",
        "para": "encargado",
        "nota": "Para el encargado, que dirige la visita.",
    },
    "riesgo_informe": {
        "titulo": "Lo que pone en riesgo el informe",
        "para": "socio",
        "nota": "Para el socio, que firma el informe.",
        "fundamento": "NIA 705 (Revisada), párrafos 11 a 13",
    },
}


def _como_se_llama(uno: Punto, de: str) -> str:
    """Lo del cliente, como se le pidió; lo del equipo, por su pendiente, que ahí se contesta."""
    return seguida(en_medio(uno.pide)) if de == "del cliente" or not uno.titulo else f"{uno.id}: {en_medio(uno.titulo)}"


def _desde_cuando(uno: Punto, hoy: date) -> str:
    """El día que nadie le dijo no se nombra: apenas se le pidió al abrir la visita."""
    dicho = uno.el_dicho()
    return f"era para el {larga(dicho)}" if dicho else f"se le pide desde el {larga(uno.desde or hoy)}"


def _en_riesgo(que: str, clave: str, fecha: date, cliente: list[Punto], equipo: list[Punto], hoy: date) -> Hito | None:
    """`que`, con su fecha: «la visita final, el»."""
    tarde = [
        (uno, "del cliente")
        for uno in cliente
        if (uno.hacia_falta(hoy) if clave == "riesgo_informe" else uno.vencido(hoy))
    ]
    tarde += [(uno, "del equipo") for uno in equipo if uno.vencido(hoy)]
    if not tarde:
        return None
    tarde.sort(key=lambda par: par[0].para or hoy)
    n = len(tarde)
    cuales = [f"{_como_se_llama(uno, de)} ({de}, {_desde_cuando(uno, hoy)})" for uno, de in tarde]
    falta = "1 cosa sin respuesta pone en riesgo" if n == 1 else f"{n} cosas sin respuesta ponen en riesgo"
    lista = enumerar(cuales, 3)
    texto = f"{falta} {que} {larga(fecha)}: {lista[:1].upper()}{lista[1:]}."
    del_cliente = any(de == "del cliente" for _, de in tarde)
    if clave == "riesgo_informe":
        texto += " Lo ve el socio, que firma el informe."
        texto += " Si lo del cliente no llega, podría limitar la auditoría." if del_cliente else ""
    suyo = dict(DEL_RIESGO[clave])
    return {
        **_hito(clave, suyo.pop("titulo"), texto, fecha, hoy, EN_RIESGO, **suyo),
        "ids": [uno.id for uno, _ in tarde],
        "de_cliente": del_cliente,
        "de_equipo": any(de == "del equipo" for _, de in tarde),
    }


def _de_la_asamblea(empresa: str, cierre: date, dicha: dict[str, Any], fechado: date | None, hoy: date) -> list[Hito]:
    """Sólo una sociedad anónima la tiene: a más tardar cuatro meses después del cierre."""
    fecha, anotada = dia(dicha.get("fecha")), dia(dicha.get("anotada"))
    if fecha is None and not {"sa", "sapi", "sab"} & {*con_siglas(empresa).split()}:
        return []
    # El último día del cuarto mes.
    asamblea = fecha or date(cierre.year + (cierre.month + 4) // 12, (cierre.month + 4) % 12 + 1, 1) - timedelta(days=1)
    limite = "el" if fecha else "a más tardar el"
    texto = f"La asamblea es {limite} {larga(asamblea)}, y los accionistas los reciben 15 días antes."
    # La que se anotó de antemano pudo posponerse: sólo se sabe que ya fue si se dijo después.
    ya_fue = bool(fecha and anotada and fecha <= anotada)
    entrega = asamblea - timedelta(days=15)
    mas = {}
    if ya_fue:
        texto = f"La asamblea fue el {larga(asamblea)}."
    elif entrega < hoy and not fechado:
        mas["afuera"] = texto
        texto += " Si ya fue, o es otro día, falta decírselo al asistente."
    return [
        _hito(
            "asamblea",
            "Los estados financieros, para la asamblea",
            texto,
            entrega,
            hoy,
            15,
            fundamento="LGSM, artículos 173 y 181",
            # Con el informe ya fechado, los estados están listos.
            **({"estado": "hecho"} if fechado or ya_fue else mas),
        )
    ]


def _del_informe(informe: date | None, fechado: date | None, hoy: date) -> Hito:
    if fechado:
        return _hito(
            "informe", "El informe", f"Se fechó el {larga(fechado)}.", fechado, hoy, 0, estado="hecho", **_era(informe)
        )
    falta = "Falta decirle al asistente para cuándo se prometió; después se anota el día en que se feche."
    texto = "Es la fecha comprometida con el cliente." if informe else falta
    return _hito("informe", "El informe", texto, informe, hoy, AVISA_DEL_INFORME)


def _del_dictamen(para: date | None, presentado: date | None, hoy: date) -> list[Hito]:
    clave, titulo, norma = "dictamen", "El dictamen fiscal", "CFF, artículo 32-A"
    if presentado:
        texto = f"Se presentó al SAT el {larga(presentado)}."
        return [_hito(clave, titulo, texto, presentado, hoy, 0, fundamento=norma, estado="hecho", **_era(para))]
    return [_hito(clave, titulo, "Se presenta al SAT.", para, hoy, 30, fundamento=norma)] if para else []


def de_ley(empresa: str, del_ano: DelAno, ejercicio: str, hoy: date) -> list[Hito]:
    """Las que nadie puede mover: la de la asamblea y la del dictamen fiscal."""
    dichas = del_ano["fechas"]
    fechado = dia((del_ano["legajo"].get("fechado") or {}).get("fecha"))
    para, presentado = (dia(dichas.get(cual, {}).get("fecha")) for cual in ("dictamen", "presentado"))
    return [
        *_de_la_asamblea(empresa, cierre(del_ano, ejercicio), dichas.get("asamblea", {}), fechado, hoy),
        *_del_dictamen(para, presentado, hoy),
    ]


def _del_legajo(informe: date | None, fechado: date | None, cerrado: date | None, hoy: date) -> list[Hito]:
    desde = fechado or informe
    hasta = desde + timedelta(days=PARA_CERRAR) if desde else None
    if cerrado:
        texto, como = f"Se cerró el {larga(cerrado)}.", {"estado": "hecho", **_era(hasta)}
        return [_hito("legajo", "El legajo", texto, cerrado, hoy, 0, fundamento=DEL_CIERRE, **como)]
    if not hasta:
        return []
    if not fechado and hasta < hoy:
        return []  # Se contaba desde un informe que todavía no se fecha.
    texto = f"A más tardar el {larga(hasta)}, {PARA_CERRAR} días después de la fecha del informe."
    como = {} if fechado else {"estado": "estimado"}
    return [_hito("legajo", "Cerrar el legajo", texto, hasta, hoy, AVISA_DEL_INFORME, fundamento=DEL_CIERRE, **como)]


def _de_despues(trabajo: Path, ejercicio: str, hoy: date) -> list[Hito]:
    if not (suyo := como_va(trabajo, ejercicio)):
        return []
    norma = "NIA 560, párrafos 10 a 17; NIA 230, párrafo 13"
    estado = "hecho" if suyo.decidido else "falta"
    titulo = "Lo que se supo después del informe"
    hito = _hito("despues", titulo, suyo.texto, suyo.desde, hoy, 0, fundamento=norma, estado=estado)
    return [{**hito, "aviso": not suyo.decidido}]


def limite(del_ano: DelAno) -> date | None:
    """El último día para cerrar el legajo; None si el informe no se ha fechado."""
    fechado = dia((del_ano["legajo"].get("fechado") or {}).get("fecha"))
    return fechado + timedelta(days=PARA_CERRAR) if fechado else None


def hitos(
    trabajo: Path, ejercicio: str, hoy: date, con_riesgos: bool = True, otras: Iterable[dict[str, Any]] = ()
) -> list[Hito]:
    """`otras`, lo que dejaron las demás compus de la auditoría: también le piden cosas al cliente."""
    del_ano = avance.leer(trabajo, ejercicio)
    visitas = del_ano["visitas"]
    dichas = del_ano["fechas"]
    anotadas = {cual: dia(una.get("fecha")) for cual, una in dichas.items()}
    cliente = puntos.del_cliente(trabajo, ejercicio, hoy, otras)
    equipo = puntos.del_equipo(trabajo, ejercicio, mandados(trabajo, ejercicio), hoy)
    informe, legajo = anotadas.get("informe"), del_ano["legajo"]
    fechado = dia((legajo.get("fechado") or {}).get("fecha"))

    def como_va_la_independencia(**como: bool) -> Hito:
        return _de_la_independencia(
            del_despacho.ver(trabajo, ejercicio, hoy, **como), anotadas.get("independencia"), fechado, hoy
        )

    independencia = como_va_la_independencia()
    if independencia.get("equipo", {}).get("me_toca"):
        # En cuanto la confirma, su panel lo dice así, sin esperar a la nube.
        independencia["con_la_mia"] = como_va_la_independencia(con_la_mia=True)

    todos = [
        *_de_las_visitas(visitas, fechado, hoy),
        _firmada(
            "carta",
            "La carta de encargo",
            "Se firmó",
            "Falta anotar que ya se firmó: se firma antes de empezar.",
            "NIA 210, párrafo 10",
            anotadas.get("carta"),
            hoy,
        ),
        independencia,
        # Cerrado el legajo, lo que no llegó ya no se espera.
        *([] if legajo.get("cerrado") else _del_cliente(cliente, hoy)),
        _del_informe(informe, fechado, hoy),
        # En la lista se le puede decir en corto.
        *de_ley(ficha.razon_social(trabajo, alta.leer(trabajo)), del_ano, ejercicio, hoy),
    ]
    todos += _del_legajo(informe, fechado, dia(legajo.get("cerrado")), hoy)
    todos += _de_despues(trabajo, ejercicio, hoy) if fechado else []
    if not fechado and no_se_acepto(trabajo, ejercicio):
        todos = [uno for uno in todos if uno["estado"] == "hecho"]
    todos.sort(key=lambda uno: (ORDEN.index(uno["estado"]), uno.get("fecha", "")))
    riesgos = _riesgos(todos, cliente, equipo, hoy) if con_riesgos else []
    sobra = "solicitudes" if any(uno["de_cliente"] for uno in riesgos) else ""
    return [*riesgos, *(uno for uno in todos if uno["clave"] != sobra)]


def _riesgos(todos: list[Hito], cliente: list[Punto], equipo: list[Punto], hoy: date) -> list[Hito]:
    """Lo que urge del cliente y del equipo se dice junto; con él sobra el renglón de lo que falta."""
    # La que alguien ya abrió otro día no está en riesgo.
    fechas = {uno["clave"]: dia(uno.get("fecha")) for uno in todos if uno["estado"] != "hecho" and "era" not in uno}
    la_final = "la visita final" if any(uno["clave"] == "visita_preliminar" for uno in todos) else "la visita"
    for clave, que, riesgo in (
        ("informe", "el informe, comprometido para el", "riesgo_informe"),
        ("visita_preliminar", "la visita preliminar, el", "riesgo_visita"),
        ("visita_final", f"{la_final}, el", "riesgo_visita"),
    ):
        fecha = fechas.get(clave)
        if fecha and 0 <= (fecha - hoy).days <= EN_RIESGO:
            if suyo := _en_riesgo(que, riesgo, fecha, cliente, equipo, hoy):
                return [suyo]
    return []


def se_quedaron_sin_dia(del_ano: Mapping[str, Any], todos: list[Hito]) -> dict[str, str]:
    """El que tenía la visita que se pospuso, o la fecha que alguien quitó, mientras no tenga otro."""
    visitas = (del_ano.get("visitas") or {}).get("decidida") or {}
    # La única está en los calendarios como la final.
    tenian = {f"visita_{cual.replace('unica', 'final')}": era for cual, era in (visitas.get("tenian") or {}).items()}
    no_fue = {uno["clave"]: uno["era"] for uno in todos if "era" in uno and "fecha" not in uno}
    eran = {**tenian, **no_fue, **(del_ano.get("fechas_que_eran") or {})}
    if informe := dia(eran.get("informe")):
        eran["legajo"] = (informe + timedelta(days=PARA_CERRAR)).isoformat()
    con_dia = {uno["clave"] for uno in todos if uno.get("fecha")}
    return {clave: era for clave, era in eran.items() if clave not in (*con_dia, *NO_VAN)}


def para_la_carta(todos: list[Hito]) -> str | None:
    """La de encargo se firma antes de empezar: la espera la primera visita."""
    return min((uno["fecha"] for uno in todos if uno["clave"].startswith("visita_") and uno.get("fecha")), default=None)


def avisos(todos: list[Hito]) -> list[Hito]:
    """Los que se dicen arriba del panel: lo que está en riesgo, lo vencido y lo que sigue."""
    return [uno for uno in todos if uno["aviso"]]
