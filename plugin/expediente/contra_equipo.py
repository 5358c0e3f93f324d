"""Cada papel de Varemo contra el que hizo el equipo, por ejercicio. Lo escribe `equipo/comparacion/`; la aplicación lo lee.

    {"ejercicios": {"2026": {"papeles": [{"id": "K1A2…", "rubro": "500", "papel": "Conciliaciones bancarias",
      "varemo": {"archivo": …, "ruta": …, "fecha": …}, "equipo": {"archivo": …, "local": …, "guardo": …},
      "pareja": {"estado": "emparejado", "por": ["nombre", "rubro"], …}, "terminado": {"estado": "terminado", "razon": …},
      "comparacion": {"estado": "diferencias", "cuentas": …, "diferencias": [{"n": 1, "tipo": "cifra", …}], …}}],
     "antes": […]}}}

Cuando alguien los ve juntos, `comparacion` lleva en `foto` sus páginas, que están en `PAGINAS`.

En `antes` esperan los que se están haciendo otra vez: lo que el revisor ya vio de ellos no se vuelve a pedir.
"""

from pathlib import Path
from typing import Any

from expediente import alta
from expediente.archivos import CONTROL
from expediente.registro import Registro

# Las imágenes de los dos papeles, dentro de la carpeta de trabajo.
PAGINAS = f"{CONTROL}/contra_equipo"


def _sano(dato: dict[str, Any]) -> bool:
    anios = dato.get("ejercicios")
    return isinstance(anios, dict) and all(
        isinstance(uno, dict)
        and isinstance(uno.get("papeles"), list)
        and all(isinstance(p, dict) for p in uno["papeles"])
        for uno in anios.values()
    )


CONTRA = Registro(
    "contra_equipo.json",
    {"ejercicios": {}},
    _sano,
    ajeno="Lo que se le pregunta al encargado de un papel del equipo está en su pendiente.",
)


def cosas_de(papel: dict[str, Any]) -> list[dict[str, Any]]:
    """Sus diferencias y lo que sólo trae uno."""
    comparacion = papel.get("comparacion") or {}
    return [*comparacion.get("diferencias", []), *comparacion.get("solo_uno", [])]


def del_equipo(trabajo: Path) -> list[str]:
    """Los papeles que el equipo hizo de los que también hace Varemo: quien hace los de aquí no los abre."""
    anios, suya = CONTRA.leer(trabajo)["ejercicios"], alta.leer(trabajo)
    suyos = {
        str(Path(espejo, "archivos", uno["local"]))
        for anio, del_ano in anios.items()
        if (espejo := alta.de_ese_ano(suya, anio)["espejos"].get("equipo"))
        for papel in del_ano["papeles"]
        for uno in (papel.get("equipo") or {}, *((papel.get("pareja") or {}).get("candidatos") or ()))
        if uno.get("local")
    }
    return sorted(suyos)


POR_PROPONER = "por_proponer"


def por_revisar(papel: dict[str, Any]) -> list[dict[str, Any]]:
    """Las que nadie ha visto contra su fuente. Una que sólo cambia porque cambió otra la sigue."""
    return [una for una in cosas_de(papel) if not una.get("deriva") and not (una.get("veredicto") or {}).get("quien")]


def al_instructivo(papel: dict[str, Any]) -> list[dict[str, Any]]:
    """Lo que se le pasó a Varemo y todavía no se corrige ni se propone: si su turno se cortó, nadie más lo recuerda."""
    return [una for una in cosas_de(papel) if (una.get("seguimiento") or {}).get("estado") == POR_PROPONER]


def _sin_textos(una: dict[str, Any]) -> dict[str, Any]:
    veredicto = {"veredicto": {"quien": una["veredicto"].get("quien")}} if una.get("veredicto") else {}
    return {**{campo: una[campo] for campo in ("n", "tipo", "quien", "deriva") if campo in una}, **veredicto}


def para_las_demas(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """Cómo va cada papel, para las otras compus de la auditoría. Lo que dicen los archivos se queda en ésta."""
    papeles = CONTRA.leer(trabajo)["ejercicios"].get(ejercicio, {}).get("papeles", [])
    resumidos = []
    for papel in papeles:
        suyo = {
            campo: papel[campo] for campo in ("id", "rubro", "papel", "equipo", "pareja", "terminado") if campo in papel
        }
        if comparacion := papel.get("comparacion"):
            campos = ("estado", "hecha", "razon", "mas", "solos_de_mas", "muchas", "sin_comparar")
            suyo["comparacion"] = {
                **{campo: comparacion[campo] for campo in campos if campo in comparacion},
                **{campo: list(map(_sin_textos, comparacion.get(campo, []))) for campo in ("diferencias", "solo_uno")},
            }
            if dichos := comparacion.get("procedimientos"):
                suyo["comparacion"]["procedimientos"] = {"otras_palabras": [{} for _ in dichos["otras_palabras"]]}
        resumidos.append(suyo)
    return {"papeles": resumidos} if resumidos else None
