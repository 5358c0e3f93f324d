"""Si lo que esta compu puede hacer alcanza para terminar los papeles de cada auditoría a tiempo."""

from collections.abc import Callable, Mapping
from datetime import date
from itertools import count
from pathlib import Path
from typing import Any, NamedTuple

from agenda.fechas.hitos import de_ley
from equipo.entre_compus.papeles import como_van
from expediente import Falla, alta, avance, dias, ficha
from expediente.del_ano import DelAno
from expediente.visitas import cierre, con_cuentas, por_completar, solo_en
from fila.capacidad import historia, planes
from fila.capacidad.papeles import CON_REVISOR, gasto, mediana, suele
from fila.capacidad.reparto import Grupo, Todas, repartir
from fila.turnos.cupo import HASTA, dicho_de_la_compu
from papeles.hechura.corridas import con_la_que_lo_hizo
from papeles.revision.tiempo import de_cada_una

POR_HACER = ("pendiente", "en_fila", "elaborando", "espera", "por_instruir")
MAS_PAPELES = "max_20x"
# Los días que se dice que cambió el plan.
SE_DICE = 30
# Las que pone la ley no se mueven.
DE_LEY = {"asamblea": "LGSM, arts. 172, 173 y 181", "dictamen": "CFF, art. 32-A"}

# El día y cuál es.
Fecha = tuple[date, str]


class Equipo(NamedTuple):
    """Lo que dicen las demás compus del despacho."""

    yo: str
    personas: list[dict[str, Any]]
    auditorias: list[dict[str, Any]]


class Medido:
    """Lo que gastan los papeles de esta compu, de todas sus auditorías."""

    def __init__(self, trabajos: list[str]) -> None:
        self.compu = dicho_de_la_compu()
        self.plan, self.supuesto = planes.plan_de(self.compu)
        self.corridas = [c for trabajo in trabajos for c in historia.leer(trabajo).values()]
        # Como los manda la fila: todos a fondo y con el asistente revisor.
        self.por_papel = CON_REVISOR * suele(self.corridas, self.plan)["max"]
        self.por_esfuerzo = {
            esfuerzo: suyo["semanal"]
            for esfuerzo, suyo in gasto(self.corridas).items()
            if suyo.get("semanal", {}).get("pct")
        }

    @property
    def por_semana(self) -> float:
        """Los papeles que le caben, sin tocar lo de la persona."""
        return HASTA / self.por_papel

    @property
    def sin_limite(self) -> bool:
        return self.compu.get("metodo") == "api_key"

    @property
    def sin_saber(self) -> bool:
        """No hay cuenta de Claude conectada, ni quien diga qué plan va a ser."""
        return self.plan is None and not self.compu.get("metodo", True)

    @property
    def hace_papeles(self) -> bool:
        return self.sin_limite or self.plan is None or self.plan.veces >= planes.HACE_PAPELES


def plan(trabajos: list[str], sola: Callable[[], bool]) -> dict[str, Any]:
    """`sola`: no hay otra compu del despacho que los haga."""
    medido = Medido(trabajos)
    suyos = {cual: {"pct": m["pct"]} for cual, m in medido.por_esfuerzo.items()}
    # Con un plan chico los hace si nadie más los hace, y así se va pronto su semana.
    aunque = medido.plan if medido.plan and not medido.hace_papeles and sola() else None
    aviso = (
        f"Con {aunque.nombre}, cada papel se lleva cerca de {medido.por_papel:.0f} % de tu semana, con su revisión."
        if aunque
        else None
    )
    return {
        "efectivo": {"hace_papeles": medido.hace_papeles or bool(aunque), "aviso": aviso},
        "medido": {
            "corridas": int(sum(m["corridas"] for m in medido.por_esfuerzo.values())),
            **({"por_esfuerzo": suyos} if suyos else {}),
        },
    }


def _dia(valor: Any) -> date | None:
    try:
        return date.fromisoformat(str(valor)[:10])
    except ValueError:
        return None


def _fechas(empresa: str, del_ano: DelAno, ejercicio: str, hoy: date) -> list[Fecha]:
    """Para las que tienen que estar todos: las de ley y la del informe."""
    fechas = [
        (date.fromisoformat(una["fecha"]), una["clave"])
        for una in de_ley(empresa, del_ano, ejercicio, hoy)
        if una["estado"] != "hecho"
    ]
    informe = _dia((del_ano["fechas"].get("informe") or {}).get("fecha"))
    return [*fechas, (informe, "informe")] if informe else fechas


def _vence(fechas: list[Fecha], desde: date) -> tuple[date | None, str]:
    """La primera. A una de ley que pasa antes de empezar no se llega con más compus."""
    return min(((fecha, que) for fecha, que in fechas if fecha >= desde or que == "informe"), default=(None, "informe"))


def _plan(del_ano: Mapping[str, Any]) -> dict[str, Any]:
    visitas = del_ano.get("visitas") or {}
    return visitas.get("decidida") or visitas.get("recomendada") or {}


def _en_la_final(del_ano: Mapping[str, Any]) -> bool:
    return (del_ano.get("visitas") or {}).get("abierta") == "final" or not _plan(del_ano).get("preliminar")


def _visitas(
    del_ano: DelAno,
    faltan: list[dict[str, Any]],
    otra_vez: list[dict[str, Any]],
    las_suyas: list[Fecha],
    hoy: date,
    al_cierre: date,
) -> list[dict[str, Any]]:
    """Lo que falta de cada visita. `otra_vez`: los que en la final se llenan hasta el cierre."""
    plan = _plan(del_ano)
    final = plan.get("final") or {}
    # La que alguien abrió ya empezó, aunque fuera antes del día que se dijo.
    empieza = None if del_ano["visitas"].get("abrio") or not plan else _dia(final.get("fecha")) or al_cierre
    vence, para = _vence(las_suyas, max(hoy, empieza or hoy))
    fechas = {
        "preliminar": (None, _dia(final.get("fecha")), "visita_final"),
        "final": (empieza, vence, para),
    }
    if not plan:
        return [{"visita": None, "papeles": faltan, "desde": None, "hasta": vence, "hasta_que": para}] if faltan else []
    grupos = []
    # El que va en las dos se hace en la primera que falta.
    visitas = ("final",) if _en_la_final(del_ano) else ("preliminar", "final")
    for cual in visitas:
        suyos = [p for p in faltan if (solo_en({"decidida": plan}, p) or visitas[0]) == cual]
        suyos += otra_vez if cual == "final" else []
        desde, hasta, que = fechas[cual]
        # La única no es ni la preliminar ni la final.
        visita = cual if plan.get("preliminar") else None
        grupos.append({"visita": visita, "papeles": suyos, "desde": desde, "hasta": hasta, "hasta_que": que})
    return [grupo for grupo in grupos if grupo["papeles"]]


def _opciones(
    grupo: Grupo, hasta_que: str, medido: Medido, cuenta: bool, revisan: float, todas: Todas
) -> list[dict[str, Any]]:
    """
    Qué se puede hacer. `cuenta`: los que hace esta compu ya están en lo que alcanza. `revisan`: los que harían a la
    semana las que no.
    """
    assert grupo.hasta
    a_mano = {"que": "a_mano", "papeles": grupo.faltan}
    if hasta_que in DE_LEY:
        la_fecha = {"que": "fecha_de_ley", "fundamento": DE_LEY[hasta_que]}
    else:
        a = todas.cuando(grupo)
        la_fecha = {"que": "mover_fecha", "cual": hasta_que, "a": a and a.isoformat()}
    # Para un día que ya pasó, o que llega antes de poder empezar, no alcanza con más compus.
    if grupo.hasta < max(todas.hoy, grupo.desde or todas.hoy):
        return [la_fecha, a_mano]
    ultra = planes.PLANES[-1]
    con_ultra = HASTA / (CON_REVISOR * planes.gasta("max", ultra))
    opciones: list[dict[str, Any]] = []
    if medido.plan and medido.plan.id != MAS_PAPELES:
        mas = con_ultra - (medido.por_semana if cuenta else 0)
        opciones.append(
            {
                "que": "subir_plan",
                "yo": True,
                "de": medido.plan.nombre,
                "a": ultra.nombre,
                "papeles_por_semana": round(mas),
                "alcanza": todas.alcanza(grupo, mas),
            }
        )
    cuantas = next(n for n in count(1) if todas.alcanza(grupo, n * con_ultra))
    opciones.append({"que": "otra_persona", "papeles_por_semana": round(con_ultra), "cuantas": cuantas})
    if round(revisan) > 0:
        opciones.append({"que": "las_que_revisan", "papeles_por_semana": round(revisan)})
    return [*opciones, la_fecha, a_mano]


def _de_la_rutina(medido: Medido, trabajos: list[str]) -> tuple[float, dict[str, Any] | None]:
    """Lo que se lleva cada semana la revisión de cada día, y cómo se dice."""
    rutina = medido.compu.get("rutina") or {}
    veces = len(rutina.get("dias") or []) if rutina.get("modo") == "sola" else 0
    if not veces:
        return 0, None
    from expediente.archivos import renglones

    puntos = [
        uno["semana"]
        for trabajo in trabajos
        for uno in renglones(Path(trabajo, "_control", "rutinas.jsonl"))
        if isinstance(uno.get("semana"), (int, float))
    ]
    if not puntos:
        return 0, {"texto": "Todavía no se mide cuánto se lleva: se aparta al terminar la primera."}
    cada = mediana(puntos)
    texto = f"Se aparta lo que se lleva: cerca de {cada:g} % de la semana cada vez, {veces} a la semana."
    return cada * veces, {"texto": texto, "por_vuelta": cada}


def _de_preparar(medido: Medido) -> float:
    """Lo que se lleva de la semana preparar una auditoría, en el plan de ahora; 0 mientras no se ha medido."""
    medida = medido.compu.get("preparacion") or {}
    con, ahora = medida.get("veces"), medido.plan and not medido.supuesto and medido.plan.veces
    return (medida.get("pct") or 0) * (con / ahora if con and ahora else 1)


def _cambio_de_limites(medido: Medido, hoy: date) -> dict[str, str] | None:
    """Con otro plan de Claude, lo que cabe sale sólo de lo que se ha medido con él. Se dice un mes."""
    acabadas = [corrida for corrida in medido.corridas if "fin" in corrida]
    del_otro = max((una["fin"] for una in acabadas if "otro_plan" in una), default=None)
    if not medido.plan or del_otro is None:
        return None
    con_este = [una["fin"] for una in acabadas if (una.get("uso") or {}).get("plan")]
    desde = dias.dia(min((fin for fin in con_este if fin > del_otro), default=del_otro))
    if desde is None or (hoy - desde).days > SE_DICE:
        return None
    if not con_este:
        como = "es lo que suele dar, hasta medirlo aquí"
    elif min(con_este) < del_otro:
        # Regresó a uno que ya había tenido: lo de entonces también cuenta.
        como = "se cuenta sólo con lo medido en ese plan"
    else:
        como = f"se cuenta sólo con lo medido desde el {dias.larga(desde)}"
    return {"texto": f"Tu plan ahora es {medido.plan.nombre}: lo que cabe {como}."}


def _otra_vez(trabajo: str, del_ano: Mapping[str, Any]) -> list[dict[str, Any]]:
    """Los de la preliminar que en la final se hacen y se revisan otra vez, aunque se vean terminados."""
    if not _en_la_final(del_ano):
        # Para entonces, su preliminar ya se revisó.
        van = {"decidida": _plan(del_ano)}
        return [{**papel, "estado": "revisado"} for papel in con_cuentas(del_ano) if not solo_en(van, papel)]
    papeles = [con_la_que_lo_hizo(trabajo, papel) for papel in del_ano["papeles"]]
    cuales = {(uno["rubro"], uno["papel"]) for uno in por_completar({**del_ano, "papeles": papeles})}
    return [papel for papel in papeles if (str(papel["rubro"]), papel["nombre"]) in cuales]


def _por_hacer(
    trabajo: str, suya: Mapping[str, Any], ejercicio: str, del_ano: DelAno, hoy: date, entre_todas: bool
) -> dict[str, Any]:
    una = {"trabajo": trabajo, "empresa": suya.get("empresa"), "ejercicio": ejercicio}
    if del_ano["preparacion"].get("estado") != "lista" and not del_ano["papeles"]:
        return una
    # El que ya se aprobó en otra compu de la auditoría no espera a nadie.
    todos = como_van(Path(trabajo), ejercicio, del_ano["papeles"])
    otra_vez = _otra_vez(trabajo, {**del_ano, "papeles": todos})
    por_revisar = sum(papel["estado"] != "revisado" for papel in todos)
    por_revisar += sum(papel["estado"] == "revisado" for papel in otra_vez)
    faltan = [papel for papel in todos if papel["estado"] in POR_HACER]
    if not entre_todas:
        faltan, otra_vez = ([papel for papel in cuales if not papel.get("de_otra")] for cuales in (faltan, otra_vez))
    fechas = _fechas(ficha.razon_social(Path(trabajo), suya), del_ano, ejercicio, hoy)
    visitas = _visitas(del_ano, faltan, otra_vez, fechas, hoy, cierre(del_ano, ejercicio))
    return {**una, "por_revisar": por_revisar, "visitas": visitas, "fechas": [fecha for fecha, _ in fechas]}


def por_hacer(trabajo: str, hoy: date, entre_todas: bool) -> list[dict[str, Any]] | None:
    """
    Cada año que todavía se hace, con sus `visitas` y los papeles que les faltan; sin ellas, todavía se prepara. None si su carpeta
    no está a la mano. `entre_todas`: también los que hacen las demás compus de la auditoría.
    """
    try:
        suya = alta.leer(Path(trabajo))
        de_cada_ano = [(uno, avance.leer(Path(trabajo), uno)) for uno in alta.abiertos(Path(trabajo))]
    except (Falla, OSError):
        return None
    if suya.get("ejemplo") or suya.get("prueba"):
        return []  # No es trabajo de nadie.
    return [
        _por_hacer(trabajo, suya, ejercicio, del_ano, hoy, entre_todas)
        for ejercicio, del_ano in de_cada_ano
        # Lo que no se hizo antes de fechar el informe ya no se hace.
        if not any(map((del_ano.get("legajo") or {}).get, ("fechado", "cerrado")))
    ]


def _de_las_demas(equipo: Equipo, cuesta: float) -> list[dict[str, Any]]:
    """Las que llevan otras compus: lo que les falta también ocupa al equipo."""
    return [
        {
            **{campo: una[campo] for campo in ("empresa", "ejercicio")},
            "mia": False,
            "grupos": [
                (
                    Grupo(grupo["corridas"], cuesta, _dia(grupo["desde"]), _dia(grupo["hasta"])),
                    {**grupo, "desde": _dia(grupo["desde"]), "hasta": _dia(grupo["hasta"])},
                )
                for grupo in una["grupos"]
            ],
        }
        for una in equipo.auditorias
    ]


def ver(trabajos: list[str], hoy: date, equipo: Equipo | None = None) -> dict[str, Any]:
    """Con `equipo`, lo que pueden entre todos."""
    medido = Medido(trabajos)
    aparte, rutina = _de_la_rutina(medido, trabajos)
    otras = [una["por_semana"] for una in equipo.personas if una["hace_papeles"]] if equipo else []
    # Si ninguna otra los hace, los hace ésta, con el plan que tenga: la fila también se los acepta.
    cuenta = medido.hace_papeles or not otras
    puntos = max(HASTA - aparte, 0) if cuenta else 0
    revisan = 0 if cuenta else medido.por_semana
    if equipo:
        revisan += sum(una["por_semana"] for una in equipo.personas if not una["hace_papeles"])
    cuesta = medido.por_papel
    # Lo de los demás, en puntos de esta compu: otra con el mismo plan puede lo mismo que ella.
    puntos += sum(otras) * cuesta
    revisar = de_cada_una(trabajos)
    auditorias, preparaciones, todos = [], [], []
    for una in (una for trabajo in trabajos for una in por_hacer(trabajo, hoy, equipo is not None) or ()):
        if "visitas" not in una:
            medida = medido.compu.get("preparacion") or {}
            preparaciones.append(
                {"empresa": una["empresa"], "medida": bool(medida), "minutos": medida.get("tardo_min")}
            )
            continue
        grupos = []
        for visita in una["visitas"]:
            papeles = visita.pop("papeles")
            reparto = Grupo(len(papeles), cuesta, visita["desde"], visita["hasta"], una["fechas"])
            todos.append(reparto)
            estados = [papel["estado"] for papel in papeles]
            esperan = {c: estados.count(c) for c in ("espera", "por_instruir")}
            grupos.append((reparto, {**visita, "corridas": len(papeles), **esperan}))
        auditorias.append(
            {
                **{campo: una[campo] for campo in ("empresa", "ejercicio", "trabajo")},
                "mia": True,
                "revisiones": {"papeles": una["por_revisar"], "minutos": revisar, "medido": revisar is not None},
                "grupos": grupos,
            }
        )
    if equipo:
        suyas = _de_las_demas(equipo, cuesta)
        todos += [reparto for una in suyas for reparto, _ in una["grupos"]]
        auditorias += suyas
    # Se preparan en esta compu, y antes de hacer sus papeles.
    preparar = _de_preparar(medido) * len(preparaciones) if cuenta else 0
    meses = repartir(todos, puntos, hoy, antes=preparar) if not medido.sin_limite else {}
    faltas = []
    for una in auditorias:
        dichos = []
        for reparto, grupo in una["grupos"]:
            dicho = {c: v.isoformat() if isinstance(v, date) else v for c, v in grupo.items() if v is not None}
            if reparto.termina:
                dicho["termina"] = reparto.termina.isoformat()
            if reparto.hasta:
                falta = 0 if medido.sin_limite else reparto.faltan
                dicho |= {"alcanza": falta == 0, "falta_papeles": falta}
                if falta:
                    faltas.append(
                        {
                            **{campo: una[campo] for campo in ("empresa", "ejercicio", "mia")},
                            "visita": grupo["visita"],
                            "para": grupo["hasta_que"],
                            "fecha": reparto.hasta.isoformat(),
                            "falta_papeles": falta,
                            "opciones": _opciones(
                                reparto,
                                grupo["hasta_que"],
                                medido,
                                cuenta,
                                revisan,
                                Todas(todos, puntos, hoy, preparar),
                            ),
                        }
                    )
            dichos.append(dicho)
        una["grupos"] = dichos
    # Con el plan más chico de su familia no alcanza o no se hacen papeles, pero nadie ha dicho que sea ése.
    sin_elegir = medido.sin_saber or (medido.supuesto and (bool(faltas) or not medido.hace_papeles))
    if sin_elegir:
        faltas = []
        grupos = [grupo for una in auditorias for grupo in una["grupos"]]
        for grupo in (uno for uno in grupos if medido.sin_saber or uno.get("alcanza") is False):
            for campo in ("alcanza", "falta_papeles", "termina"):
                grupo.pop(campo, None)
    yo = {
        "yo": True,
        "medido": bool(medido.por_esfuerzo),
        "hace_papeles": cuenta,
        "de": "supuesto" if medido.supuesto else "elegido",
        **({"plan_nombre": medido.plan.nombre} if medido.plan else {}),
    }
    return {
        "hoy": hoy.isoformat(),
        "modo": "equipo" if equipo else "compu",
        "sin_limite": medido.sin_limite,
        "sin_elegir": sin_elegir,
        "papeles_por_semana": puntos / cuesta,
        "personas": [{**yo, "nombre": equipo.yo}, *equipo.personas] if equipo else [yo],
        "auditorias": auditorias,
        "meses": [
            {"mes": mes, **de, **{f"{c}_papeles": de[c] / cuesta for c in ("caben", "se_usan")}}
            for mes, de in list(meses.items())[:8]
        ],
        "faltas": sorted(faltas, key=lambda falta: falta["fecha"]),
        "estimado": "max" not in medido.por_esfuerzo,
        "rutina": rutina,
        "preparaciones": preparaciones,
        "cambio_de_limites": _cambio_de_limites(medido, hoy),
    }
