"""La empresa en funcionamiento: las señales que dan sus cifras, lo que concluyó su papel y lo que concluye quien firma.

    senales.json  {"version": 1, "ejercicios": {"2026": {"fecha": …, "actual": {"nombre": "Balanza de diciembre 2026.xlsx"},
                   "senales": [{"clave": "perdida_neta", "nombre": "Pérdida del ejercicio", "hay": true, "texto": …}]}}}
    marcha.json   {"version": 1, "ejercicios": {"2026": {
                   "conclusion": {"rubro": "100", "papel": "Negocio en marcha", "corrida": …, "concluye": "incertidumbre", …},
                   "socio": {"como": "asi", "vio": "9f…", "senales": ["perdida_neta", "P4 2026-10-09T18:00:00.000Z"], "nombre": "Julián", …}}}}

`vio` es la huella de lo que concluyó su papel, igual en todas las compus; `leyo`, la de eso con las señales de la compu en que lo leyó.
"""

from pathlib import Path
from typing import Any

from expediente import avance
from expediente.del_socio import DelSocio, por_ejercicio
from expediente.nombres import plano
from expediente.pendientes import PENDIENTES, Pendiente
from expediente.un_pendiente import EN_DUDA
from expediente.registro import Registro

SENALES = Registro(
    "senales.json",
    {"version": 1, "ejercicios": {}},
    por_ejercicio,
    ajeno="Las que se dejarían de ver se saben con las de las demás compus: las cuida `firma/marcha/regla.py`.",
)
MARCHA = DelSocio("marcha.json", "socio", "concluir_marcha")
CONCLUYE = ("sin_duda", "con_hechos", "incertidumbre", "no_adecuada")
"""Lo que puede concluir su papel."""


def de_los_pendientes(trabajo: Path, ejercicio: str) -> list[Pendiente]:
    """Los que la ponen en duda; también los que ya se cerraron: si eso basta lo concluye su papel."""
    suyos = (uno for uno in PENDIENTES.todas(trabajo) if str(uno.get("ejercicio")) == ejercicio)
    return [uno for uno in suyos if plano(uno.get("tema") or "") == plano(EN_DUDA)]


def la_ponen_en_duda(trabajo: Path, ejercicio: str) -> list[str]:
    """La clave de cada uno de ellos. Cada compu numera los suyos: dice también desde cuándo está."""
    return [f"{uno['id']} {uno.get('fecha') or ''}".strip() for uno in de_los_pendientes(trabajo, ejercicio)]


def para_el_asistente(trabajo: Path, ejercicio: str, decision: dict[str, Any]) -> str | None:
    """Sólo le toca algo si el socio se apartó, y su papel se hizo en esta compu."""
    corrida = (MARCHA.del_ano(trabajo, ejercicio).get("conclusion") or {}).get("corrida")
    if decision["como"] == "asi" or all(
        uno.get("corrida") != corrida for uno in avance.leer(trabajo, ejercicio)["papeles"]
    ):
        return None
    return (
        f"[La empresa en funcionamiento] {decision['nombre']} se apartó de lo que concluyó su papel:"
        f" “{decision['razon']}”. Revísalo contra la evidencia, corrige el papel si procede y vuelve a anotar lo que"
        " concluye con `marcha.py concluir`."
    )
