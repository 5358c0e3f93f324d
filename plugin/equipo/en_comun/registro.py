"""Lo que esta compu sabe de lo que es de toda la auditoría, y lo que hay que decirle a su persona.

    {"version": 1, "ejercicios": {"2026": {
      "lugares": {"visitas/decidida": {"vale": {versión}, "nacio": ["2026-10-09T18:00:00.000Z", "0a1b2c3d4e5f", 0],
                                       "aqui": {"huella": …, "cuando": …, "de": …, "vio": {…}}}},
      "cambiado": [{"cuando": …, "de": {"compu": …, "persona": …}, "que": "visitas", …}],
      "conflictos": ["0a1b2c3d4e5f/estado (1).json"]}}}

`vale` es la versión que queda, con lo que dice; `aqui`, la que reflejan los registros de esta compu. Si no son la misma, falta
ponerla: se anota antes de tocar nada, y si algo lo corta se pone en la siguiente vuelta. `enteros`, desde cuándo no se daña ninguno.
"""

from collections.abc import Iterator
from pathlib import Path
from typing import Any

from equipo.en_comun import calidad, legajo, riesgos
from equipo.en_comun.auditable import SE_PUEDE
from equipo.en_comun.calidad import DONDE as DE_CALIDAD
from equipo.en_comun.firma import SOCIO
from equipo.en_comun.incorrecciones import SIN_CORREGIR
from equipo.en_comun.marcha import DEL_SOCIO
from equipo.en_comun.nombres import DECIDIDA, SE_QUEDA, del_papel
from equipo.en_comun.pedido import LIGA
from expediente import alcance, firma, materialidad, sellos
from expediente.ajeno import DE_VAREMO
from expediente.auditable import AUDITABLE
from expediente.calidad import CLASE, de_cual
from expediente.comprobados import Decide
from expediente.incorrecciones import INCORRECCIONES
from expediente.legajo import CAMBIO
from expediente.marcha import MARCHA
from expediente.registro import Registro

ABIERTA = "visitas/abierta"
# Lo que decide una persona: con qué sello cuenta cada lugar, y dónde dice ahí lo que decidió.
SE_SELLA: dict[str, tuple[Decide, str]] = {
    ABIERTA: ("abrir", "visita"),
    LIGA: ("poner_liga", "liga"),
    DECIDIDA: (materialidad.CLASE, materialidad.CLASE),
    "legajo/fechar": ("fechar", "legajo"),
    "legajo/cerrar": ("cerrar", "legajo"),
    SE_PUEDE: (AUDITABLE.clase, AUDITABLE.campo),
    DEL_SOCIO: (MARCHA.clase, MARCHA.campo),
    SIN_CORREGIR: (INCORRECCIONES.clase, INCORRECCIONES.campo),
    SOCIO: (firma.CLASE, "socio"),
    **{lugar: (CLASE, "dicho") for lugar in DE_CALIDAD},
}


def _sano(dato: dict[str, Any]) -> bool:
    ejercicios = dato.get("ejercicios")
    return isinstance(ejercicios, dict) and all(
        isinstance(uno, dict) and isinstance(uno.get("lugares", {}), dict) and isinstance(uno.get("cambiado", []), list)
        for uno in ejercicios.values()
    )


def vale(lugares: dict[str, Any], lugar: str) -> dict[str, Any]:
    """Lo que dice ese lugar; vacío si no está, o si lo que dejó otra compu no tiene su forma."""
    suyo: Any = lugares.get(lugar)
    for campo in ("vale", "valor"):
        suyo = suyo.get(campo) if isinstance(suyo, dict) else None
    return suyo if isinstance(suyo, dict) else {}


def _se_abrio(lugares: dict[str, Any]) -> bool:
    return vale(lugares, ABIERTA).get("abierta") == "final" and "preliminar" in vale(lugares, "visitas/decidida")


def _lo_sello(sello: dict[str, Any] | None, lugares: dict[str, Any], lugar: str) -> bool:
    """Una persona, y así como está; de la visita basta que la abriera."""
    _, campo = SE_SELLA[lugar]
    if lugar == ABIERTA:
        return sello is not None or not _se_abrio(lugares)
    dicho = vale(lugares, lugar)
    return sello is not None and sello["que"][campo] == (firma.socio_de(dicho) if lugar == SOCIO else dicho or None)


def _sellados(trabajo: Path, lugar: str) -> dict[str, Any] | None:
    """El último sello de ese lugar, por su ejercicio."""
    if lugar not in DE_CALIDAD:
        return sellos.el_de_cada(trabajo, SE_SELLA[lugar][0], lambda que: que["ejercicio"])
    suyos = sellos.el_de_cada(trabajo, CLASE, de_cual)
    return suyos and {ejercicio: sello for (ejercicio, cual), sello in suyos.items() if lugar == f"calidad/{cual}"}


def _sin_concluir(trabajo: Path, ejercicio: str, lugares: dict[str, Any]) -> set[str]:
    """Lo que dice haberse decidido de un riesgo, o revisado de la calidad, y aquí no lo selló nadie así."""
    sin: set[str] = set()
    for de_que, registro in (((*riesgos.DECIDIDO,), riesgos), (calidad.PUNTO, calidad)):
        suyas = {lugar for lugar in lugares if lugar.startswith(de_que)}
        selladas = registro.leer(trabajo, ejercicio) if suyas else {}
        sin |= {lugar for lugar in suyas if vale(lugares, lugar) != selladas.get(lugar, (None,))[0]}
    return sin


def _sin_sacar(trabajo: Path, ejercicio: str, lugares: dict[str, Any]) -> set[str]:
    """El papel que dice haber salido del alcance, y aquí no lo sacó nadie así."""
    suyos = {
        lugar: valor["fuera"]
        for lugar in lugares
        if lugar.startswith("papel/") and (valor := vale(lugares, lugar)).get("fuera")
    }
    sellado = alcance.sellado(trabajo, ejercicio) if suyos and "sacar" in sellos.recibidas(trabajo) else None
    return {lugar for lugar, fuera in suyos.items() if sellado and fuera not in sellado.fuera.values()}


def _sin_escoger(trabajo: Path, ejercicio: str, lugares: dict[str, Any]) -> set[str]:
    """Con cuál papel se queda el equipo, y aquí no lo escogió nadie así."""
    suyos = {lugar for lugar in lugares if lugar.startswith(f"{SE_QUEDA}/")}
    sellados = (
        sellos.el_de_cada(trabajo, SE_QUEDA, lambda que: (que["ejercicio"], del_papel(que["escogido"])))
        if suyos
        else None
    )
    if sellados is None:
        return set()
    dichos = {lugar: sellados.get((ejercicio, f"papel/{lugar.partition('/')[2]}")) for lugar in suyos}
    return {lugar for lugar, sello in dichos.items() if not sello or sello["que"]["escogido"] != vale(lugares, lugar)}


def _sin_abrir(trabajo: Path, ejercicio: str, lugares: dict[str, Any]) -> set[str]:
    """El cambio al legajo cerrado que aquí no abrió nadie así."""
    suyos = {lugar for lugar in lugares if lugar.startswith(legajo.CAMBIO)}
    sellados = sellos.el_de_cada(trabajo, CAMBIO, lambda que: que["id"]) if suyos else None
    if sellados is None:
        return set()
    dichos = [sello["que"]["cambio"] for sello in sellados.values() if sello["que"]["ejercicio"] == ejercicio]
    return {lugar for lugar in suyos if vale(lugares, lugar) not in dichos}


def _cuentan(trabajo: Path, dato: dict[str, Any]) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    """Lo que decide una persona y nadie selló no sale de aquí ni se pone: si es de otra compu, ella lo vuelve a decir."""
    todos = {ejercicio: suyo.get("lugares") or {} for ejercicio, suyo in dato["ejercicios"].items()}
    estan = {lugar for lugares in todos.values() for lugar in SE_SELLA.keys() & lugares.keys()}
    sellados = {lugar: _sellados(trabajo, lugar) for lugar in estan}
    for ejercicio, lugares in todos.items():
        sin_sello = {
            lugar
            for lugar, suyos in sellados.items()
            if suyos is not None and lugar in lugares and not _lo_sello(suyos.get(ejercicio), lugares, lugar)
        }
        for sin in (_sin_concluir, _sin_sacar, _sin_escoger, _sin_abrir):
            sin_sello |= sin(trabajo, ejercicio, lugares)
        if sin_sello:
            yield lugares, {lugar: uno for lugar, uno in lugares.items() if lugar not in sin_sello}


EN_COMUN = Registro("en_comun.json", {"version": 1, "ejercicios": {}}, _sano, _cuentan, ajeno=DE_VAREMO)


def del_ano(dato: dict[str, Any], ejercicio: str) -> dict[str, Any]:
    suyo: dict[str, Any] = dato["ejercicios"].setdefault(ejercicio, {})
    for parte, vacia in (("lugares", {}), ("cambiado", []), ("conflictos", [])):
        suyo.setdefault(parte, vacia)
    return suyo


def cambiado(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Lo que se le dice a la persona; lo que había aquí, entero, se queda en el registro."""
    return [
        {**uno, **({"versiones": [_sin_lo_de_antes(una) for una in uno["versiones"]]} if "versiones" in uno else {})}
        for uno in del_ano(EN_COMUN.leer(trabajo), ejercicio)["cambiado"]
    ]


def _sin_lo_de_antes(version: dict[str, Any]) -> dict[str, Any]:
    return {campo: valor for campo, valor in version.items() if campo != "antes"}
