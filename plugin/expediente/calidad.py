"""Lo que la gente decide de la calidad de una auditoría, con su nombre y su día.

    {"version": 1, "ejercicios": {"2026": {
      "decision": {"lleva": "si", "razon": …, "revisor": {"persona_id": "p2", "nombre": …}, "nombre": "Julián", …},
      "terminada": {…}, "vistos": {…}, "planeacion": {…}, "equipo": {…}, "familiaridad": {…},
      "punto/marcha/2026-10-09T18:00:00.000Z": {"punto": "marcha", "nombre": "Rosa", "fecha": …, "nota": …, "vio": "9f…"},
      "junta riesgos": {"asistieron": …, "minuta": …, "quien": "Ana", "fecha": …}}}}

Todo lo decide una persona: cuenta lo que dice su sello, aunque alguien lo cambie o lo quite de lo escrito.
"""

from collections.abc import Callable, Iterator, Mapping
from contextlib import contextmanager
from contextvars import ContextVar
from pathlib import Path
from typing import Any

from expediente import firma, sellos
from expediente.ajeno import SELLADO
from expediente.comprobados import Decide
from expediente.del_socio import por_ejercicio
from expediente.registro import Registro

DelAno = dict[str, dict[str, Any]]

CLASE: Decide = "calidad"
PUNTO = "punto/"
DE_FUERA = "fuera"
"""El número de quien la revisa sin ser del despacho: no tiene cuenta, y lo que hace lo anota quien firma por su cuenta."""
DE_QUIEN_FIRMA = ("decision", "planeacion", "equipo", "familiaridad")
_ENTONCES: ContextVar[str | None] = ContextVar("_ENTONCES", default=None)


def lo_que_se_sella(ejercicio: str, cual: str, dicho: dict[str, Any]) -> dict[str, Any]:
    return {"id": f"{ejercicio} {cual}", "dicho": dicho}


def de_cual(que: dict[str, Any]) -> tuple[str, str]:
    """De qué ejercicio es lo que dice un sello, y qué se decidió."""
    ejercicio, _, cual = que["id"].partition(" ")
    return ejercicio, cual


def _decisiones(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Si la lleva y con quién, cada vez que se decidió, por su hora."""
    suyos = (sello["que"] for sello in sellos.de(trabajo, CLASE) or ())
    return sorted(
        (que["dicho"] for que in suyos if de_cual(que) == (ejercicio, "decision")), key=lambda una: str(una["fecha"])
    )


@contextmanager
def como_se_sabia(cuando: str) -> Iterator[None]:
    """Con quién la revisaba entonces: quien dijo a distancia que terminó no sabía lo que alguien decidió después."""
    antes = _ENTONCES.set(cuando)
    try:
        yield
    finally:
        _ENTONCES.reset(antes)


def _como_cuenta(trabajo: Path, ejercicio: str, escrito: DelAno) -> DelAno:
    suyos = sellos.el_de_cada(trabajo, CLASE, de_cual)
    if suyos is None:
        return escrito
    return {cual: sello["que"]["dicho"] for (ano, cual), sello in suyos.items() if ano == ejercicio}


def la_que_termino(trabajo: Path, ejercicio: str, suyo: DelAno) -> dict[str, Any] | None:
    """
    La decisión con que se terminó, si después alguien escogió otra cosa sin saberlo: terminada, sigue terminada en todas las
    compus. Lo dicen las horas de las dos. A quien se reemplazó antes de que la terminara no le vale.
    """
    decision, terminada = suyo.get("decision"), suyo.get("terminada")
    if not decision or not terminada or terminada["de"] == decision["fecha"]:
        return None
    if terminada["fecha"] > decision["fecha"] or decision.get("supo") == terminada["fecha"]:
        return None
    # Antes no llevaba con cuál.
    return terminada.get("con") or next(
        (una for una in _decisiones(trabajo, ejercicio) if una["fecha"] == terminada["de"]), None
    )


def sigue_abierta(trabajo: Path, ejercicio: str, suyo: DelAno, fechado: Mapping[str, Any] | None) -> bool:
    """
    El informe se fechó sin saber que alguien ya tenía que revisarla: la fecha se queda, y falta que termine. La que se decidió
    después de fecharlo no la cambia.
    """
    decision, terminada = suyo.get("decision"), suyo.get("terminada")
    if not fechado or not decision or decision["lleva"] != "si":
        return False
    if (terminada and terminada["de"] == decision["fecha"]) or la_que_termino(trabajo, ejercicio, suyo):
        return False
    return decision.get("ya_fechado") is True or decision["fecha"] < str(fechado.get("anotado") or "")


def _cuentan(trabajo: Path, dato: dict[str, Any]) -> Iterator[tuple[DelAno, DelAno]]:
    for ejercicio, suyo in dato["ejercicios"].items():
        yield suyo, _como_cuenta(trabajo, ejercicio, suyo)


CALIDAD = Registro("calidad.json", {"version": 1, "ejercicios": {}}, por_ejercicio, _cuentan, ajeno=SELLADO)


def del_ano(trabajo: Path, ejercicio: str) -> DelAno:
    suyo = _como_cuenta(trabajo, ejercicio, CALIDAD.como_esta(trabajo)["ejercicios"].get(ejercicio, {}))
    hasta = _ENTONCES.get()
    de_entonces = [una for una in _decisiones(trabajo, ejercicio) if str(una["fecha"]) <= hasta] if hasta else []
    return {**suyo, "decision": de_entonces[-1]} if de_entonces else suyo


def revisor(trabajo: Path, ejercicio: str) -> str | None:
    """A quién le toca revisarla. Si después se le puso a firmarla, ya no."""
    de_hoy = del_ano(trabajo, ejercicio)
    decision = la_que_termino(trabajo, ejercicio, de_hoy) or de_hoy.get("decision") or {}
    suyo = (decision.get("revisor") or {}).get("persona_id")
    return None if suyo in (DE_FUERA, firma.la_de(trabajo, ejercicio).get("persona_id")) else suyo


def del_socio(trabajo: Path, ejercicio: str) -> Iterator[dict[str, Any]]:
    """Lo que decidió de ella quien la firma, también lo que después otro decidió de nuevo."""
    sellados = ((de_cual(sello["que"]), sello["que"]["dicho"]) for sello in sellos.de(trabajo, CLASE) or ())
    dichos = [
        *del_ano(trabajo, ejercicio).items(),
        *((cual, dicho) for (ano, cual), dicho in sellados if ano == ejercicio),
    ]
    yield from (dicho for cual, dicho in dichos if cual in DE_QUIEN_FIRMA)


def marcas(suyo: DelAno, punto: str) -> list[dict[str, Any]]:
    """Cada vez que se revisó ese punto: quien la revisa abre un día la copia de una compu y otro la de otra."""
    # Antes todas las de un punto iban juntas.
    juntas = (suyo.get(f"punto {punto}") or {}).get("revisiones") or []
    sueltas = (dicho for cual, dicho in suyo.items() if cual.startswith(f"{PUNTO}{punto}/"))
    return sorted([*juntas, *sueltas], key=lambda una: str(una["fecha"]))


def decidir(
    trabajo: Path, ejercicio: str, cual: str, quien: str, como: Callable[[DelAno], dict[str, Any]]
) -> dict[str, Any]:
    """`como` arma lo decidido con lo que el registro dice en ese momento; si falla, no se decide nada."""
    with CALIDAD.cambiar(trabajo) as dato:
        dicho = como(del_ano(trabajo, ejercicio))
        sellos.sellar(trabajo, CLASE, quien, lo_que_se_sella(ejercicio, cual, dicho))
        dato["ejercicios"].setdefault(ejercicio, {})[cual] = dicho
    return dicho


def trae(trabajo: Path) -> Iterator[dict[str, Any]]:
    """Lo ya decidido en una auditoría que llega, para sellarlo una vez."""
    for ejercicio, suyo in CALIDAD.como_esta(trabajo)["ejercicios"].items():
        for cual, dicho in suyo.items():
            if isinstance(dicho, dict):
                yield {
                    "decide": CLASE,
                    "quien": str(dicho.get("nombre") or ""),
                    "que": lo_que_se_sella(ejercicio, cual, dicho),
                }
