"""Quién decidió en otra compu algo que es de toda la auditoría: la fecha del informe, la planeación, la materialidad, un riesgo.

Todas las compus del despacho tienen su llave, y en la carpeta del equipo escribe cualquiera: que algo venga firmado no dice de
quién es. Eso lo sabe la nube, por la cuenta con que llegó su huella. Mientras no lo diga no se pone aquí, y se dice que espera.
"""

import json
from collections.abc import Iterator
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any, Literal, NamedTuple

from cimientos.nube import firmas
from cimientos.nube.pedir import Negado, NoContesta
from equipo.decisiones.decision import huella as huella_de
from equipo.decisiones.registro import DEL_EQUIPO
from equipo.en_comun import a_distancia, legajo, lugares, riesgos
from equipo.en_comun.auditable import SE_PUEDE
from equipo.en_comun.calidad import PUNTO
from equipo.en_comun.firma import SOCIO
from equipo.en_comun.incorrecciones import SIN_CORREGIR
from equipo.en_comun.legajo import FECHAR
from equipo.en_comun.marcha import DEL_SOCIO
from equipo.en_comun.materialidad import con_la_que_se_fecho
from equipo.en_comun.nombres import DECIDIDA
from equipo.en_comun.pedido import LIGA
from equipo.en_comun.registro import ABIERTA, EN_COMUN, SE_SELLA, del_ano, vale
from equipo.en_comun.versiones import cual, sana
from equipo.entre_compus.lugar import Auditoria
from expediente import Falla, alta, firma, materialidad, sellos
from expediente.archivos import agregar_renglones
from expediente.comprobados import Decide, Sello
from expediente.derechos import puede, si_la_firma
from expediente.independencia import se_llamaba
from expediente.legajo import CAMBIO
from expediente.nombres import plano
from expediente.persona import hay_persona, la_persona
from expediente.tiempos import ahora, la_que_sigue

POR_COMPROBAR = "por_comprobar"
DECISION = "calidad/decision"
TERMINADA = "calidad/terminada"
Version = dict[str, Any]


class Decidido(NamedTuple):
    clase: Decide | Literal["fecha"]
    """Con qué sello cuenta."""
    dicho: Any
    """Lo que ese sello dice."""
    quien: str
    derecho: str | None
    """Lo que tiene que poder quien lo decidió. Sin él basta saber de quién es."""


NO_CONTESTA = "La nube no contesta"


class Espera(NamedTuple):
    lugar: str
    version: Version
    porque: str


FECHA: Literal["fecha"] = "fecha"
PERIODO = "visitas/decidida"
"""
Las fechas y las visitas no llevan sello, y son de la cuenta de esa compu: en una versión de antes las anota su asistente, con lo que alguien
dice en su chat.
"""
_DERECHOS = {
    ABIERTA: "abrir_la_visita_final",
    LIGA: "poner_liga",
    "legajo/fechar": "fechar_y_cerrar",
    "legajo/cerrar": "fechar_y_cerrar",
    SOCIO: "poner_socio",
    DECISION: "firmar",
    "calidad/planeacion": "firmar",
    "calidad/equipo": "firmar",
    "calidad/familiaridad": "firmar",
    SE_PUEDE: "firmar",
    DEL_SOCIO: "firmar",
    SIN_CORREGIR: "firmar",
    TERMINADA: "revisar_la_calidad",
}


# Antes bastaba saber de quién era: lo pudo decidir quien la trabajaba solo.
_TAMBIEN_SOLA = ("abrir_la_visita_final", "poner_liga", "aprobar")
# Dicen en `nombre` quién los decidió, y llevan la hora en que los decidió.
_CON_NOMBRE_Y_HORA = ("calidad", "auditable", "marcha", "incorrecciones")
_DICEN_QUIEN = ("riesgo", CAMBIO, materialidad.CLASE, lugares.SE_QUEDA)
# Los días que una decisión a distancia espera a la compu que la aplica, en milésimas.
VENCE = 7 * 24 * 60 * 60 * 1000


def _del_chat(lugar: str) -> bool:
    return lugar == PERIODO or lugares.clase(lugar) == FECHA


def _si_es_un_registro(dicho: Any) -> dict[str, Any]:
    return dicho if isinstance(dicho, dict) else {}


def lo_decide(lugar: str, valor: Any) -> Decidido | None:
    """None si eso no lo decide una persona."""
    if not isinstance(valor, dict):
        return None
    if fuera := valor.get(lugares.FUERA) if lugar.startswith("papel/") else None:
        return Decidido("sacar", fuera, str(fuera.get("quien") or ""), "firmar") if isinstance(fuera, dict) else None
    if lugar == ABIERTA:
        la_abrio = str(valor.get("abrio") or "")
        return Decidido("abrir", "final", la_abrio, _DERECHOS[ABIERTA]) if valor.get("abierta") == "final" else None
    if _del_chat(lugar):
        return Decidido(FECHA, valor or None, "", None)
    if lugares.clase(lugar) == lugares.SE_QUEDA:
        return Decidido(lugares.SE_QUEDA, valor, str(valor.get("quien") or ""), "contestar_a_otra_compu")
    if lugar.startswith(legajo.CAMBIO):
        return Decidido(CAMBIO, valor, str(valor.get("quien") or ""), None)
    if lugar.startswith((*riesgos.DECIDIDO,)):
        return Decidido("riesgo", valor, str(valor.get("quien") or ""), "aprobar")
    if lugar == SOCIO:
        # El titular que no ha dicho su nombre tampoco lo tiene en la nube.
        puso = str(valor.get("puso") or "")
        return Decidido(firma.CLASE, firma.socio_de(valor), "" if puso == "el titular" else puso, _DERECHOS[SOCIO])
    # Cada punto lo marca quien después la termina.
    lugar = TERMINADA if lugar.startswith(PUNTO) else lugar
    if lugar not in SE_SELLA:
        return None
    fechado = _si_es_un_registro(valor.get("fechado"))
    # El mismo campo que se lee después: uno de más no puede decir que fue otra persona.
    corrigio = _si_es_un_registro(fechado.get("corregido")).get("quien")
    dicen = {
        "legajo": corrigio or fechado.get("quien") or valor.get("cerro"),
        **dict.fromkeys(_CON_NOMBRE_Y_HORA, valor.get("nombre")),
    }
    quien = dicen.get(lugares.clase(lugar), valor.get("quien"))
    return Decidido(SE_SELLA[lugar][0], valor or None, str(quien or ""), _DERECHOS.get(lugar))


def _la_abren(valor: dict[str, Any], *suyos: dict[str, Any]) -> bool:
    """Con una sola visita, la final está abierta sin que nadie la abra; la que dice quién, cuenta con su sello."""
    return bool(valor.get("abrio")) or any("preliminar" in vale(uno, "visitas/decidida") for uno in suyos)


def _ya_no_vale(version: Version, aqui: dict[str, Any] | None) -> bool:
    """Aquí hay otra más nueva: la que dejó una compu apagada no espera a que alguien diga quién la abrió."""
    return aqui is not None and cual(version) < cual(aqui["vale"])


def _huella(donde: Auditoria, lugar: str, version: Version) -> str:
    """De esa vez: lo mismo, dicho otra vez más tarde, es otra decisión."""
    dicho = [donde.huella, donde.ejercicio, lugar, *(version[campo] for campo in ("valor", "cuando", "de"))]
    return sha256(json.dumps(dicho, ensure_ascii=False, sort_keys=True).encode()).hexdigest()


# ---- Lo que se decidió aquí ----


def _registradas(trabajo: Path) -> Path:
    return sellos.junto_a_la_llave(trabajo, ".nube.txt")


def ya_estan(trabajo: Path) -> set[str]:
    with suppress(OSError):
        return set(_registradas(trabajo).read_text(encoding="ascii").split())
    return set()


def registradas(trabajo: Path, huellas: list[str]) -> None:
    """La nube ya sabe de quién son."""
    if huellas:
        with suppress(OSError, Falla):
            _registradas(trabajo).parent.mkdir(mode=0o700, parents=True, exist_ok=True)
            agregar_renglones(_registradas(trabajo), huellas)


def _su_sello(donde: Auditoria, decidido: Decidido) -> Sello | None:
    # Una fecha no la sella nadie.
    suyos = reversed([*(sellos.de(donde.trabajo, decidido.clase) or ())]) if decidido.clase != FECHA else ()
    # Lo mismo, en otro año, lo pudo decidir alguien más.
    del_ano = (uno for uno in suyos if uno["que"].get("ejercicio") in (None, donde.ejercicio))
    return next((uno for uno in del_ano if decidido.dicho in uno["que"].values()), None)


def de_esta_persona(sello: Sello | None, yo: str) -> bool:
    """Quien lo selló es quien hoy usa esta compu: la nube lo guarda a su nombre."""
    return sello is not None and "vez" in sello and sello.get("persona") in (None, yo)


def _de_aqui(donde: Auditoria, suyos: dict[str, Any]) -> dict[str, tuple[Version, Decidido]]:
    """
    Lo que alguien decidió en esta compu, por su huella. Una fecha que ya está aquí la dice cualquiera: así también llega a quien
    apenas se une la que anotó una compu que ya no está.
    """
    return {
        _huella(donde, lugar, uno["vale"]): (uno["vale"], decidido)
        for lugar, uno in suyos.items()
        if (uno["vale"]["de"] in donde.mias or _del_chat(lugar))
        and (decidido := lo_decide(lugar, uno["vale"]["valor"]))
        and (lugar != ABIERTA or _la_abren(uno["vale"]["valor"], suyos))
    }


def _yo() -> str | None:
    return ((la_persona().cuenta if hay_persona() else None) or {}).get("id")


def por_registrar(donde: Auditoria, suyos: dict[str, Any]) -> bool:
    """Si esta persona decidió aquí algo que la nube todavía no sabe."""
    ya, yo = ya_estan(donde.trabajo), str(_yo())
    return any(
        huella not in ya and de_esta_persona(_su_sello(donde, uno), yo)
        for huella, (_, uno) in _de_aqui(donde, suyos).items()
    )


def registrar(donde: Auditoria, suyos: dict[str, Any]) -> bool:
    """
    Le dice a la nube lo que esta persona decidió aquí. Lo que otra decidió a distancia sale con su decisión. Contesta si algo
    se quedó sin decir.
    """
    de_aqui, ya = _de_aqui(donde, suyos), ya_estan(donde.trabajo)
    faltan = {huella: suya for huella, suya in de_aqui.items() if huella not in ya}
    if not faltan:
        return False
    de_lejos = {
        rid: una["decision"] for rid, una in DEL_EQUIPO.leer(donde.trabajo)["aplicadas"].items() if "decision" in una
    }
    yo = _yo()
    dichas, espera, sin_nube = [], False, False
    for huella, (version, decidido) in sorted(faltan.items(), key=lambda una: una[0]):
        sello = _su_sello(donde, decidido)
        if sello and (decision := de_lejos.get(sello.get("vez"))):
            version["prueba"] = decision
            continue
        if decidido.clase != FECHA and not yo:
            espera = True
            continue
        if sin_nube or (decidido.clase != FECHA and not de_esta_persona(sello, str(yo))):
            continue
        try:
            firmas.registrar(donde.acceso, huella, donde.huella, donde.ejercicio, False)
        except NoContesta:
            espera = sin_nube = True
            continue
        except Falla:
            # La nube no la toma: en las demás sigue esperando, y ahí se dice. Una fecha, porque ya la dijo otra compu.
            if decidido.clase != FECHA:
                continue
        dichas.append(huella)
    registradas(donde.trabajo, dichas)
    return espera


# ---- Lo que se decidió en otra ----


def _cuando_se_dijo(valor: Any) -> str:
    """La hora que lleva lo decidido a distancia."""
    suyo = valor if isinstance(valor, dict) else {}
    return str(suyo.get("fecha") or suyo.get("desde") or (suyo.get("fuera") or {}).get("fecha") or "")


class Nube:
    """Lo que contesta en esta vuelta; si no contesta, no se le pregunta más."""

    def __init__(self, donde: Auditoria) -> None:
        self.donde, self.sabidas, self.calla, self.no_sabe = donde, {}, False, False
        self.quienes: dict[str, str] = {}
        del_ano = alta.leer(donde.trabajo)["ejercicios"][donde.ejercicio]
        self.firma, self.firmaron = del_ano.get("socio_firma"), del_ano.get("firmaron") or []

    def cuenta(self, huella: str, dice: str) -> dict[str, Any] | None:
        """`dice`: quien se dice que lo decidió."""
        if (huella, dice) not in self.sabidas:
            suyas = firmas.cuentas(self.donde.acceso, huella, aunque_se_fue=True)
            self.sabidas[huella, dice] = firmas.la_de(suyas, lambda una: self.es_de(una, dice))
        return self.sabidas[huella, dice]

    def _de_la_version(self, lugar: str, version: Version, dice: str) -> dict[str, Any] | None:
        return self.de_esta(_huella(self.donde, lugar, version), dice)

    def de_esta(self, huella: str, dice: str) -> dict[str, Any] | None:
        suya = self.cuenta(huella, dice)
        # Quien la registró como de otra auditoría, donde puede más, no la decidió en ésta.
        de_esta = suya is None or (
            suya.get("auditoria", self.donde.huella),
            suya.get("ejercicio", self.donde.ejercicio),
        ) == (
            self.donde.huella,
            self.donde.ejercicio,
        )
        return suya if de_esta else None

    def es_de(self, cuenta: dict[str, Any], dice: str) -> bool:
        """También si lo decidió sin internet, y antes de que la nube lo supiera le corrigieron el nombre en su despacho."""
        return plano(dice) == plano(str(cuenta.get("nombre"))) or se_llamaba(
            self.donde.trabajo, str(cuenta["id"]), dice
        )

    def _de_lejos(self, lugar: str, version: Version, dice: str, aqui: Any) -> dict[str, Any] | None:
        """De quién es la decisión que la llevó ahí, si dice justo eso y no es una de antes que alguien volvió a dejar."""
        decision, (empresa, ejercicio) = version.get("prueba"), (self.donde.huella, self.donde.ejercicio)
        if not decision or not a_distancia.lo_dice(lugar, version["valor"], decision, empresa, ejercicio):
            return None
        cuenta = self.cuenta(huella_de(decision), dice)
        if cuenta is None or not cuenta["fecha"] > _cuando_se_dijo(aqui):
            return None
        cuando, vence = _cuando_se_dijo(version["valor"]), la_que_sigue(cuenta["fecha"], VENCE)
        # Lo demás lleva la de cuando se aplicó.
        a_tiempo = cuando == cuenta["fecha"] if lugares.clase(lugar) in _CON_NOMBRE_Y_HORA else cuando < vence
        return cuenta if a_tiempo and version["cuando"] < vence else None

    def porque_no(self, lugar: str, version: Version, decidido: Decidido, revisor: str, aqui: Any) -> str | None:
        """None si lo decidió quien dice. `revisor`: quien revisa la calidad de ésta; `aqui`, lo que hoy vale en ese lugar."""
        if self.calla:
            return NO_CONTESTA
        cuenta, se_sabe_quien_fecho = None, True
        try:
            if not self.no_sabe:
                dice = decidido.quien
                de_lejos = "prueba" in version
                cuenta = (
                    self._de_lejos(lugar, version, dice, aqui)
                    if de_lejos
                    else self._de_la_version(lugar, version, dice)
                )
                se_sabe_quien_fecho = lugar != FECHAR or self._lo_fecho_quien_dice(version, aqui, cuenta)
        except NoContesta:
            self.calla = True
            return NO_CONTESTA
        except Negado as falla:
            # Una nube que todavía no guarda de quién es cada cosa: se trabaja como antes.
            self.no_sabe = falla.codigo == 404
        if self.no_sabe:
            return None
        if cuenta is None:
            return "Su compu todavía no le dice a la nube quién lo decidió"
        if not decidido.quien and decidido.clase in _DICEN_QUIEN:
            return "No dice quién lo decidió"
        if decidido.quien and not self.es_de(cuenta, decidido.quien):
            return f"Lo mandó la cuenta de {cuenta['nombre']}"
        # Sin preliminar, la final queda abierta sin que nadie la abra.
        deja_una = (
            lugar == PERIODO
            and isinstance(aqui, dict)
            and "preliminar" in aqui
            and "preliminar" not in version["valor"]
        )
        if not self.le_toca(_DERECHOS[ABIERTA] if deja_una else decidido.derecho, cuenta, revisor):
            return f"A {cuenta['nombre']} no le toca decidirlo"
        if not se_sabe_quien_fecho:
            return "No se sabe quién fechó el informe que corrige"
        self.quienes[lugar] = cuenta["nombre"]
        return None

    def _lo_fecho_quien_dice(self, version: Version, aqui: Any, cuenta: dict[str, Any] | None) -> bool:
        """
        Una corrección también lleva el nombre de quien lo fechó: es el que ya estaba aquí, el que la nube sabe, o el mismo que
        corrige (`cuenta`). La que él hizo antes de que saliera de su compu no tiene otra de antes.
        """

        def de_la_primera(valor: Any) -> list[Any]:
            fechado = valor.get("fechado") if isinstance(valor, dict) else None
            return [fechado.get(campo) for campo in ("quien", "anotado")] if isinstance(fechado, dict) else []

        quien, primera = de_la_primera(version["valor"]), version.get("antes")
        if "corregido" not in version["valor"]["fechado"] or quien == de_la_primera(aqui):
            return True
        if cuenta and quien and self.es_de(cuenta, str(quien[0])):
            return True
        if not sana(primera) or de_la_primera(primera["valor"]) != quien:
            return False
        cuenta = self._de_la_version(FECHAR, primera, str(quien[0]))
        return cuenta is not None and self.es_de(cuenta, str(quien[0]))

    def le_toca(self, derecho: str | None, cuenta: dict[str, Any], revisor: str = "") -> bool:
        if derecho is None or (derecho in _TAMBIEN_SOLA and "sola" not in cuenta):
            # Una nube que todavía no dice si la trabajaba solo: se trabaja como antes.
            return True
        la_revisa = ["revision"] if revisor and revisor == str(cuenta["id"]) else []
        # Lo que decidió quien la firmaba entonces vale aunque aquí llegue después que el cambio.
        entonces = next(
            (una for una in self.firmaron if str(una.get("hasta") or "") > str(cuenta.get("fecha") or "~")), None
        )
        suya = [
            *(cuenta.get("porque") or ()),
            *si_la_firma(cuenta, self.firma),
            *si_la_firma(cuenta, entonces or self.firma),
            *la_revisa,
        ]
        return puede(derecho, cuenta, [*suya, *(["sola"] if cuenta.get("sola") else [])])


def _decididos(suyos: dict[str, Any], aqui: dict[str, Any]) -> Iterator[tuple[str, Version, Decidido]]:
    for lugar, dicho in suyos.items():
        version = dicho.get("vale") if isinstance(dicho, dict) else None
        # Uno sin su forma tampoco se junta.
        if (
            not sana(version)
            or not lugares.sano(lugar, version["valor"])
            or (
                lugar == ABIERTA
                and (not _la_abren(version["valor"], aqui, suyos) or _ya_no_vale(version, aqui.get(lugar)))
            )
        ):
            continue
        if decidido := lo_decide(lugar, version["valor"]):
            yield lugar, version, decidido


def niega(donde: Auditoria, otras: list[dict[str, Any]]) -> set[str]:
    """De qué lugares la nube contesta que no los decidió quien ahí se dice. Sin respuesta no es que no."""
    return {una.lugar for una in comprobar(donde, otras).esperan if una.porque != NO_CONTESTA} if otras else set()


class Comprobado(NamedTuple):
    otras: list[dict[str, Any]]
    """Lo que dejaron las demás, sin lo que todavía no se sabe quién decidió."""
    esperan: list[Espera]
    quienes: dict[str, str]
    """De quién es lo de cada lugar, como lo dijo la nube: quien lo dejó en la carpeta pudo escribir otro nombre."""


def comprobar(donde: Auditoria, otras: list[dict[str, Any]]) -> Comprobado:
    aqui = del_ano(EN_COMUN.leer(donde.trabajo), donde.ejercicio)["lugares"]
    nube, quedan, esperan = Nube(donde), [], {}
    for una in otras:
        sin_saber = set()
        revisa = (vale(aqui, DECISION) or vale(una["lugares"], DECISION)).get("revisor")
        revisor = str(revisa.get("persona_id") or "") if isinstance(revisa, dict) else ""
        # La materialidad con que se fechó el informe la dice quien lo fechó.
        con = con_la_que_se_fecho(vale(aqui, FECHAR))
        # Quién la revisa se sabe antes que si la terminó, y quién lo fechó, antes que esa materialidad.
        for lugar, version, decidido in sorted(_decididos(una["lugares"], aqui), key=lambda uno: uno[0]):
            # Lo que aquí ya está sellado así no se vuelve a preguntar.
            hoy = (aqui.get(lugar) or {}).get("vale", {}).get("valor")
            if hoy == version["valor"] or (lugar == DECIDIDA and version["valor"] == con):
                continue
            if porque := nube.porque_no(lugar, version, decidido, revisor, hoy):
                sin_saber.add(lugar)
                if lugar == DECISION and not vale(aqui, DECISION):
                    revisor = ""
                # La que aquí ya se juntó, y después cambió, no vuelve a faltar porque no haya internet.
                if (
                    porque == NO_CONTESTA
                    and (aqui.get(lugar) or {}).get("vistas", {}).get(version["de"], "") >= version["cuando"]
                ):
                    continue
                # Si aquí ya firma el mismo, porque también lo puso alguien, a nadie le falta.
                if lugar == SOCIO and firma.socio_de(hoy or {}) == firma.socio_de(version["valor"]):
                    continue
                esperan[_huella(donde, lugar, version)] = Espera(lugar, version, porque)
            elif lugar == FECHAR:
                con = con_la_que_se_fecho(version["valor"])
        quedan.append(
            {**una, "lugares": {lugar: uno for lugar, uno in una["lugares"].items() if lugar not in sin_saber}}
        )
    return Comprobado(quedan, list(esperan.values()), nube.quienes)


def decir(donde: Auditoria, esperan: list[Espera], quienes: dict[str, Any], sin_leer: list[str]) -> None:
    """
    Lo que espera se lee junto a lo demás que pasó con las otras compus, mientras espere. Lo de `sin_leer` está ahí y hoy no se
    dejó leer: sigue como estaba.
    """
    antes = [
        uno for uno in del_ano(EN_COMUN.leer(donde.trabajo), donde.ejercicio)["cambiado"] if uno["que"] == POR_COMPROBAR
    ]
    # Lo que ya se sabía de eso sigue siendo cierto aunque hoy no haya internet.
    sabido = {
        (uno["de"]["compu"], una["donde"], una["quedo"]): una["aqui"] for uno in antes for una in uno["versiones"]
    }
    dichas: dict[str, dict[str, Any]] = {}
    for lugar, version, porque in esperan:
        de, donde_va, quedo = (
            version["de"],
            lugares.donde(lugar, version["valor"]),
            lugares.en_palabras(lugar, version["valor"]),
        )
        aqui = sabido.get((de, donde_va, quedo), porque) if porque == NO_CONTESTA else porque
        base = {"cuando": ahora(), "de": quienes.get(de) or {"compu": de}, "que": POR_COMPROBAR, "versiones": []}
        dichas.setdefault(de, base)["versiones"].append({"donde": donde_va, "quedo": quedo, "aqui": aqui})
    # Lo mismo de antes no es otra noticia.
    nuevas = [next((uno for uno in antes if {**uno, "cuando": una["cuando"]} == una), una) for una in dichas.values()]
    nuevas += [uno for uno in antes if uno["de"]["compu"] in sin_leer and uno["de"]["compu"] not in dichas]
    if nuevas != antes:
        with EN_COMUN.cambiar(donde.trabajo) as dato:
            suyo = del_ano(dato, donde.ejercicio)
            suyo["cambiado"] = [*(uno for uno in suyo["cambiado"] if uno["que"] != POR_COMPROBAR), *nuevas]
