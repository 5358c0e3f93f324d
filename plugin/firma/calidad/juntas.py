"""Las juntas cortas del equipo a media auditoría. Ninguna norma las exige."""

from typing import Any, NamedTuple

from expediente import riesgos
from expediente.auditable import es_general
from expediente.calidad import DelAno
from firma.caso import Caso
from firma.calidad.confirmado import dia_de

HECHOS = ("listo", "revisado")


class Junta(NamedTuple):
    titulo: str
    platicar: tuple[str, ...]


JUNTAS = {
    "riesgos": Junta(
        "Después de valorar los riesgos",
        (
            "dónde podrían estar mal los estados financieros, por error o por fraude",
            "quién ganaría con que salgan mejor, o peor, de lo que son",
            "qué papel responde a cada riesgo y quién lo hace",
        ),
    ),
    "pruebas": Junta(
        "Después de las pruebas",
        (
            "lo que vio cada quien que no cuadra con lo que dijo la empresa",
            "si alguna diferencia parece fraude y no error",
            "qué riesgo cambió y qué falta por probar",
        ),
    ),
}


def _tocan(caso: Caso) -> dict[str, bool]:
    valorados = bool(riesgos.leer(caso.trabajo, caso.ejercicio).get("riesgos"))
    papeles = caso.papeles_de_todas
    rubros = {str(uno.get("rubro") or "") for uno in papeles}
    generales = {rubro for rubro in rubros if es_general(caso.avance, rubro)}
    pruebas = [uno for uno in papeles if str(uno.get("rubro") or "") not in generales]
    return {
        "riesgos": valorados and caso.materialidad is not None,
        "pruebas": bool(pruebas) and all(uno["estado"] in HECHOS for uno in pruebas),
    }


def ver(caso: Caso, suyo: DelAno, fechado: bool) -> dict[str, Any]:
    tocan = _tocan(caso)
    dichas = []
    for momento, junta in JUNTAS.items():
        hecha = suyo.get(f"junta {momento}")
        dichas.append(
            {
                "momento": momento,
                "titulo": junta.titulo,
                "platicar": list(junta.platicar),
                "toca": tocan[momento] and hecha is None and not fechado,
                "hecha": hecha
                and {
                    **{c: hecha[c] for c in ("asistieron", "minuta")},
                    "quien": hecha["nombre"],
                    "fecha": dia_de(hecha),
                },
            }
        )
    return {"juntas": dichas}
