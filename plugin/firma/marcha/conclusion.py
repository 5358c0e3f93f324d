"""Lo que concluyó el papel de la empresa en funcionamiento, y lo que eso le hace al informe."""

from collections.abc import Iterable
from datetime import date
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla, avance, de_un_papel
from expediente.campos import textos, uno_de
from expediente.leido import huella
from expediente.dias import dia, exigir_dia
from expediente.marcha import CONCLUYE, MARCHA
from expediente.tiempos import ahora

Registro = dict[str, Any]

NIA = "NIA 570 (Revisada)"
SE_LLAMA = ("negocio en marcha", "empresa en funcionamiento")


class Efecto(NamedTuple):
    que: str
    """Lo que se concluyó."""
    informe: str
    """Lo que eso le hace al informe."""
    parrafo: str


_SECCION = "el informe lleva su sección “Incertidumbre material relacionada con la empresa en funcionamiento”"
# Lo que concluyó, y si está bien revelado.
EFECTOS = {
    ("sin_duda", True): Efecto("no hay hechos ni condiciones que la pongan en duda", "no cambia la opinión", "17"),
    ("con_hechos", True): Efecto(
        "hay hechos o condiciones, pero no una incertidumbre material, y están bien revelados",
        "no cambia la opinión",
        "20",
    ),
    ("con_hechos", False): Efecto(
        "hay hechos o condiciones, pero no una incertidumbre material, y no están bien revelados",
        "es una incorrección de revelación: si es material, la opinión se modifica",
        "20",
    ),
    ("incertidumbre", True): Efecto(
        "hay una incertidumbre material y está bien revelada", f"la opinión no se modifica; {_SECCION}", "22"
    ),
    ("incertidumbre", False): Efecto(
        "hay una incertidumbre material y no está bien revelada",
        "la opinión va con salvedades o es adversa, y el informe dice que hay esa incertidumbre",
        "23",
    ),
    ("no_adecuada", True): Efecto(
        "los estados se prepararon como si la empresa fuera a seguir, y no es adecuado",
        "la opinión es adversa",
        "21",
    ),
}


def el_papel(papeles: Iterable[de_un_papel.Uno]) -> de_un_papel.Uno | None:
    return de_un_papel.el_papel(papeles, *SE_LLAMA)


def anotar(trabajo: Path, ejercicio: str, dado: Any) -> Registro:
    """Lo que dice el papel ya terminado. De cada corrida es otra: al corregirlo se vuelve a anotar."""
    papel = de_un_papel.exigir_terminado(el_papel(avance.leer(trabajo, ejercicio)["papeles"]), SE_LLAMA[0])
    dicho: Registro = textos(dado, (), ("evaluacion_de", "planes"))
    dicho["concluye"] = uno_de(dado, "concluye", CONCLUYE)
    for campo in ("revelada", "no_quiso", "proyeccion"):
        if dado.get(campo) is not None:
            dicho[campo] = uno_de(dado, campo, (True, False))
    if (dicho["concluye"], True) in EFECTOS and (dicho["concluye"], False) in EFECTOS and "revelada" not in dicho:
        raise Falla("Di en “revelada” si las notas a los estados lo dicen bien.")
    if not dicho.get("no_quiso"):
        # Sin la evaluación de la dirección no hay qué concluir, salvo que no haya querido hacerla.
        dicho |= textos(dado, ("evaluacion_de", "evaluacion_hasta"))
        dicho["evaluacion_hasta"] = exigir_dia(dicho["evaluacion_hasta"]).isoformat()
    conclusion = {
        **{c: papel.get(c) for c in ("rubro", "corrida")},
        "papel": papel["nombre"],
        **dicho,
        "fecha": ahora(),
    }
    MARCHA.anotar(trabajo, ejercicio, conclusion=conclusion)
    return conclusion


def doce_meses(cierre: date) -> date:
    return cierre.replace(year=cierre.year + 1, day=28 if (cierre.month, cierre.day) == (2, 29) else cierre.day)


def en_palabras(dicha: Registro, papel: Registro, cierre: date) -> tuple[Registro, str]:
    """La conclusión como se ve, y su efecto: lo que concluyó y lo que le hace al informe, separado con «; »."""
    efecto = EFECTOS[dicha["concluye"], dicha.get("revelada", True) if (dicha["concluye"], False) in EFECTOS else True]
    hasta, minimo = dia(dicha.get("evaluacion_hasta")), doce_meses(cierre)
    no_quiso, cubre = bool(dicha.get("no_quiso")), hasta is not None and hasta >= minimo
    se_limita = no_quiso or not cubre
    cita = f"{NIA}, párrafo {efecto.parrafo}" if not se_limita else f"{NIA}, párrafos {efecto.parrafo} y 24"
    informe = efecto.informe
    if se_limita:
        falta = "la dirección no evaluó los doce meses que se piden"
        informe += f"; {falta}: si por eso falta evidencia, la opinión lleva salvedad o no se da"
    conclusion = {
        "cita": cita,
        "no_quiso": no_quiso,
        **{campo: dicha.get(campo) for campo in ("evaluacion_de", "evaluacion_hasta", "planes")},
        "cubre": cubre,
        "minimo": minimo.isoformat(),
        **({"proyeccion": dicha["proyeccion"]} if "proyeccion" in dicha else {}),
        "aprobado_por": (papel.get("aprobacion") or {}).get("quien"),
    }
    return conclusion, f"{efecto.que}; {informe}"


def lo_que_esta_mal(dicha: Registro) -> list[str]:
    """En los estados: su base, o lo que revelan."""
    cual = (dicha["concluye"], dicha.get("revelada", True))
    mal = EFECTOS["no_adecuada", True] if cual[0] == "no_adecuada" else None if cual[1] else EFECTOS.get(cual)
    return [mal.que] if mal else []


def lo_que_vio(*visto: Any) -> str:
    """También de qué corrida del papel es: uno corregido se vuelve a ver."""
    return huella(*visto)
