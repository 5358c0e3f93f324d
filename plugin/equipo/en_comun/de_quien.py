"""Quién decidió en otra compu algo que es de toda la auditoría: la fecha del informe, la planeación, lo que se concluyó de un riesgo.

Todas las compus del despacho tienen su llave, y en la carpeta del equipo escribe cualquiera: que algo venga firmado no dice de
quién es. Eso lo sabe la nube, por la cuenta con que llegó su huella. Mientras no lo diga no se pone aquí, y se dice que espera.
"""

import json
from collections.abc import Iterator
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.nube import firmas
from cimientos.nube.pedir import Negado, NoContesta
from equipo.en_comun import lugares, riesgos
from equipo.en_comun.pedido import LIGA
from equipo.en_comun.registro import ABIERTA, EN_COMUN, SE_SELLA, del_ano, vale
from equipo.en_comun.versiones import sana
from equipo.entre_compus.lugar import Auditoria
from expediente import Falla, alta, sellos
from expediente.archivos import agregar_renglones
from expediente.derechos import puede, si_la_firma
from expediente.nombres import plano
from expediente.persona import hay_persona, la_persona
from expediente.tiempos import ahora

POR_COMPROBAR = "por_comprobar"
DECISION = "calidad/decision"
Version = dict[str, Any]


class Decidido(NamedTuple):
    clase: str
    """Con qué sello cuenta."""
    dicho: Any
    """Lo que ese sello dice."""
    quien: str
    derecho: str | None
    """Lo que tiene que poder quien lo decidió. Sin él basta saber de quién es: lo pudo decidir quien la trabajaba solo."""


class Espera(NamedTuple):
    lugar: str
    version: Version
    porque: str


_DERECHOS = {
    "legajo/fechar": "fechar_y_cerrar",
    "legajo/cerrar": "fechar_y_cerrar",
    DECISION: "firmar",
    "calidad/planeacion": "firmar",
    "calidad/terminada": "revisar_la_calidad",
}


def lo_decide(lugar: str, valor: Any) -> Decidido | None:
    """None si eso no lo decide una persona."""
    if not isinstance(valor, dict):
        return None
    if fuera := valor.get(lugares.FUERA) if lugar.startswith("papel/") else None:
        return Decidido("sacar", fuera, str(fuera.get("quien") or ""), "firmar") if isinstance(fuera, dict) else None
    if lugar == ABIERTA:
        return Decidido("abrir", "final", str(valor.get("abrio") or ""), None) if valor.get("abierta") == "final" else None
    if lugar.startswith(riesgos.CONCLUSION):
        return Decidido("riesgo", valor, str(valor.get("quien") or ""), None)
    if lugar not in SE_SELLA:
        return None
    fechado = valor.get("fechado") if isinstance(valor.get("fechado"), dict) else {}
    # El mismo campo que se lee después: uno de más no puede decir que fue otra persona.
    dicen = {"legajo": fechado.get("quien") or valor.get("cerro"), "calidad": valor.get("nombre")}
    quien = dicen.get(lugares.clase(lugar), valor.get("quien"))
    return Decidido(SE_SELLA[lugar][0], valor or None, str(quien or ""), _DERECHOS.get(lugar))


def _la_abren(valor: dict[str, Any], *suyos: dict[str, Any]) -> bool:
    """Con una sola visita, la final está abierta sin que nadie la abra; la que dice quién, cuenta con su sello."""
    return bool(valor.get("abrio")) or any("preliminar" in vale(uno, "visitas/decidida") for uno in suyos)


def _huella(donde: Auditoria, lugar: str, version: Version) -> str:
    """De esa vez: lo mismo, dicho otra vez más tarde, es otra decisión."""
    dicho = [donde.huella, donde.ejercicio, lugar, *(version[campo] for campo in ("valor", "cuando", "de"))]
    return sha256(json.dumps(dicho, ensure_ascii=False, sort_keys=True).encode()).hexdigest()


# ---- Lo que se decidió aquí ----


def _registradas(trabajo: Path) -> Path:
    return sellos.junto_a_la_llave(trabajo, ".nube.txt")


def _ya_estan(trabajo: Path) -> set[str]:
    with suppress(OSError):
        return set(_registradas(trabajo).read_text(encoding="ascii").split())
    return set()


def _de_esta_persona(trabajo: Path, decidido: Decidido, yo: str) -> bool:
    """Quien lo selló es quien hoy usa esta compu: la nube lo guarda a su nombre."""
    suyos = (uno for uno in reversed(sellos.buenos(trabajo) or []) if uno["decide"] == decidido.clase)
    sello = next((uno for uno in suyos if decidido.dicho in uno["que"].values()), None)
    return sello is not None and "vez" in sello and sello.get("persona") in (None, yo)


def registrar(donde: Auditoria, suyos: dict[str, Any]) -> bool:
    """Le dice a la nube lo que esta persona decidió aquí. Contesta si algo se quedó sin decir."""
    de_aqui = {
        _huella(donde, lugar, uno["vale"]): decidido
        for lugar, uno in suyos.items()
        if uno["vale"]["de"] in donde.mias
        and (decidido := lo_decide(lugar, uno["vale"]["valor"]))
        and (lugar != ABIERTA or _la_abren(uno["vale"]["valor"], suyos))
    }
    faltan = de_aqui.keys() - _ya_estan(donde.trabajo) if de_aqui else set()
    if not faltan:
        return False
    yo = ((la_persona().cuenta if hay_persona() else None) or {}).get("id")
    if not yo:
        return True
    registradas, espera = [], False
    for huella in sorted(faltan):
        if not _de_esta_persona(donde.trabajo, de_aqui[huella], str(yo)):
            continue
        try:
            firmas.registrar(donde.acceso, huella, donde.huella, donde.ejercicio, False)
        except NoContesta:
            espera = True
            break
        except Falla:
            continue  # La nube no la toma: en las demás sigue esperando, y ahí se dice.
        registradas.append(huella)
    if registradas:
        with suppress(OSError, Falla):
            _registradas(donde.trabajo).parent.mkdir(mode=0o700, parents=True, exist_ok=True)
            agregar_renglones(_registradas(donde.trabajo), registradas)
    return espera


# ---- Lo que se decidió en otra ----


class _Nube:
    """Lo que contesta en esta vuelta; si no contesta, no se le pregunta más."""

    def __init__(self, donde: Auditoria) -> None:
        self.donde, self.sabidas, self.calla, self.no_sabe = donde, {}, False, False
        self.firma = alta.leer(donde.trabajo)["ejercicios"][donde.ejercicio].get("socio_firma")

    def _cuenta(self, huella: str) -> dict[str, Any] | None:
        if huella not in self.sabidas:
            self.sabidas[huella] = firmas.de_quien(self.donde.acceso, huella, aunque_se_fue=True)
        return self.sabidas[huella]

    def porque_no(self, lugar: str, version: Version, decidido: Decidido, revisor: str) -> str | None:
        """None si lo decidió quien dice. `revisor`: quien revisa la calidad de ésta."""
        if self.calla:
            return "La nube no contesta"
        try:
            cuenta = None if self.no_sabe else self._cuenta(_huella(self.donde, lugar, version))
        except NoContesta:
            self.calla = True
            return "La nube no contesta"
        except Negado as falla:
            # Una nube que todavía no guarda de quién es cada cosa: se trabaja como antes.
            self.no_sabe = falla.codigo == 404
            cuenta = None
        if self.no_sabe:
            return None
        if cuenta is None:
            return "Su compu todavía no le dice a la nube quién lo decidió"
        if not decidido.quien and decidido.clase == "riesgo":
            return "No dice quién lo decidió"
        if decidido.quien and plano(decidido.quien) != plano(cuenta["nombre"]):
            return f"Lo mandó la cuenta de {cuenta['nombre']}"
        la_revisa = ["revision"] if revisor and revisor == str(cuenta["id"]) else []
        suya = [*(cuenta.get("porque") or ()), *si_la_firma(cuenta, self.firma), *la_revisa]
        if decidido.derecho and not puede(decidido.derecho, cuenta, suya):
            return f"A {cuenta['nombre']} no le toca decidirlo"
        return None


def _decididos(suyos: dict[str, Any], aqui: dict[str, Any]) -> Iterator[tuple[str, Version, Decidido]]:
    for lugar, dicho in suyos.items():
        version = dicho.get("vale") if isinstance(dicho, dict) else None
        # Uno sin su forma tampoco se junta.
        if not sana(version) or not lugares.sano(lugar, version["valor"]) or (
            lugar == ABIERTA and not _la_abren(version["valor"], aqui, suyos)
        ):
            continue
        if decidido := lo_decide(lugar, version["valor"]):
            yield lugar, version, decidido


def comprobar(donde: Auditoria, otras: list[dict[str, Any]]) -> tuple[list[dict[str, Any]], list[Espera]]:
    """Lo que dejaron las demás, sin lo que todavía no se sabe quién decidió; y eso, aparte."""
    aqui = del_ano(EN_COMUN.leer(donde.trabajo), donde.ejercicio)["lugares"]
    nube, quedan, esperan = _Nube(donde), [], {}
    for una in otras:
        sin_saber = set()
        revisa = (vale(aqui, DECISION) or vale(una["lugares"], DECISION)).get("revisor")
        revisor = str(revisa.get("persona_id") or "") if isinstance(revisa, dict) else ""
        # Quién la revisa se sabe antes que si la terminó.
        for lugar, version, decidido in sorted(_decididos(una["lugares"], aqui), key=lambda uno: uno[0]):
            # Lo que aquí ya está sellado así no se vuelve a preguntar.
            if (aqui.get(lugar) or {}).get("vale", {}).get("valor") == version["valor"]:
                continue
            if porque := nube.porque_no(lugar, version, decidido, revisor):
                sin_saber.add(lugar)
                if lugar == DECISION and not vale(aqui, DECISION):
                    revisor = ""
                esperan[_huella(donde, lugar, version)] = Espera(lugar, version, porque)
        quedan.append({**una, "lugares": {lugar: uno for lugar, uno in una["lugares"].items() if lugar not in sin_saber}})
    return quedan, list(esperan.values())


def decir(donde: Auditoria, esperan: list[Espera], quienes: dict[str, Any]) -> None:
    """Lo que espera se lee junto a lo demás que pasó con las otras compus, mientras espere."""
    antes = [uno for uno in del_ano(EN_COMUN.leer(donde.trabajo), donde.ejercicio)["cambiado"] if uno["que"] == POR_COMPROBAR]
    dichas: dict[str, dict[str, Any]] = {}
    for lugar, version, porque in esperan:
        de = version["de"]
        base = {"cuando": ahora(), "de": quienes.get(de) or {"compu": de}, "que": POR_COMPROBAR, "versiones": []}
        dice = {"donde": lugares.donde(lugar, version["valor"]), "quedo": lugares.en_palabras(lugar, version["valor"]), "aqui": porque}
        dichas.setdefault(de, base)["versiones"].append(dice)
    # Lo mismo de antes no es otra noticia.
    nuevas = [next((uno for uno in antes if {**uno, "cuando": una["cuando"]} == una), una) for una in dichas.values()]
    if nuevas != antes:
        with EN_COMUN.cambiar(donde.trabajo) as dato:
            suyo = del_ano(dato, donde.ejercicio)
            suyo["cambiado"] = [*(uno for uno in suyo["cambiado"] if uno["que"] != POR_COMPROBAR), *nuevas]
