"""Lo que la gente decide de la calidad de una auditoría, con su nombre y su día.

    {"version": 1, "ejercicios": {"2026": {
      "decision": {"lleva": "si", "razon": …, "revisor": {"persona_id": "p2", "nombre": …}, "nombre": "Julián", …},
      "terminada": {…}, "vistos": {…}, "planeacion": {…}, "equipo": {…}, "familiaridad": {…},
      "punto/marcha/2026-10-09T18:00:00.000Z": {"punto": "marcha", "nombre": "Rosa", "fecha": …, "nota": …, "vio": "9f…"},
      "junta riesgos": {"asistieron": …, "minuta": …, "quien": "Ana", "fecha": …}}}}

Todo lo decide una persona: cuenta lo que dice su sello, aunque alguien lo cambie o lo quite de lo escrito.
"""

from collections.abc import Callable, Iterator
from pathlib import Path
from typing import Any

from expediente import firma, sellos
from expediente.del_socio import por_ejercicio
from expediente.registro import Registro

DelAno = dict[str, dict[str, Any]]

CLASE = "calidad"
PUNTO = "punto/"
DE_QUIEN_FIRMA = ("decision", "planeacion", "equipo", "familiaridad")


def lo_que_se_sella(ejercicio: str, cual: str, dicho: dict[str, Any]) -> dict[str, Any]:
    return {"id": f"{ejercicio} {cual}", "dicho": dicho}


def de_cual(que: dict[str, Any]) -> tuple[str, str]:
    """De qué ejercicio es lo que dice un sello, y qué se decidió."""
    ejercicio, _, cual = que["id"].partition(" ")
    return ejercicio, cual


def _como_cuenta(trabajo: Path, ejercicio: str, escrito: DelAno) -> DelAno:
    suyos = sellos.el_de_cada(trabajo, CLASE, de_cual)
    if suyos is None:
        return escrito
    return {cual: sello["que"]["dicho"] for (ano, cual), sello in suyos.items() if ano == ejercicio}


def _cuentan(trabajo: Path, dato: dict[str, Any]) -> Iterator[tuple[DelAno, DelAno]]:
    for ejercicio, suyo in dato["ejercicios"].items():
        yield suyo, _como_cuenta(trabajo, ejercicio, suyo)


CALIDAD = Registro("calidad.json", {"version": 1, "ejercicios": {}}, por_ejercicio, _cuentan)


def del_ano(trabajo: Path, ejercicio: str) -> DelAno:
    return _como_cuenta(trabajo, ejercicio, CALIDAD.como_esta(trabajo)["ejercicios"].get(ejercicio, {}))


def revisor(trabajo: Path, ejercicio: str) -> str | None:
    """A quién le toca revisarla. Si después se le puso a firmarla, ya no."""
    suyo = ((del_ano(trabajo, ejercicio).get("decision") or {}).get("revisor") or {}).get("persona_id")
    return None if suyo == firma.la_de(trabajo, ejercicio).get("persona_id") else suyo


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
