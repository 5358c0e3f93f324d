"""Lo que alguien subió desde el chat a la carpeta del equipo, y de cuál rubro es.

    {"tipo": "subido", "t": …, "relativa": "Del chat/Acta.pdf", "rubro": null, "papel": null, "ejercicio": "2026"}

Lo anota la aplicación al guardarlo. De cada archivo cuenta el último renglón. Dos años pueden usar la misma carpeta del
equipo: lo que no dice su año es de los dos.
"""

from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.ajeno import exigir, lo_pide_una_sesion
from expediente.archivos import agregar, renglones
from expediente.nombres import plano
from expediente.tiempos import ahora


def _archivo(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "adjuntos.jsonl")


def leer(trabajo: Path, ejercicio: str) -> dict[str, dict[str, Any]]:
    """Lo de ese año, por su ruta en la carpeta del equipo."""
    suyos = (uno for uno in renglones(_archivo(trabajo)) if uno.get("ejercicio") in (None, ejercicio))
    return {str(uno["relativa"]).replace("\\", "/"): uno for uno in suyos if uno.get("relativa")}


def clasificar(trabajo: Path, ejercicio: str, relativa: str, rubro: str, papel: str | None) -> dict[str, Any]:
    """Con eso va a las fuentes de su rubro en el legajo. A uno ya cerrado no entra nada sin un cambio."""
    del_ano = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ano)
    relativa = relativa.replace("\\", "/")
    # También por su nombre, o por dónde está su copia, si sólo uno se llama así. Una Mac separa los acentos; el asistente, no.
    dicha, subidos = plano(f"/{relativa}"), {una: plano(f"/{una}") for una in leer(trabajo, ejercicio)}
    suyos = [una for una, suya in subidos.items() if suya.endswith(dicha) or dicha.endswith(suya)]
    relativa = suyos[0] if len(suyos) == 1 else relativa
    if relativa not in leer(trabajo, ejercicio):
        raise Falla(f"Nadie subió “{relativa}” desde el chat: escribe su ruta como te llegó en el mensaje.")
    clave = avance.clave_del_rubro(del_ano, rubro)
    if clave is None:
        raise Falla(f"En el alcance de este ejercicio no está el rubro {rubro}.")
    nombre = avance.el_papel(del_ano, clave, papel)["nombre"] if papel else None
    estaba = leer(trabajo, ejercicio)[relativa]
    if estaba.get("tipo") != "clasificado" and estaba.get("rubro") not in (None, clave) and lo_pide_una_sesion():
        exigir([f"“{relativa}” pasa de {estaba['rubro']}, donde lo puso quien lo subió, a {clave}."])
    suyo = {
        "tipo": "clasificado",
        "t": ahora(),
        "relativa": relativa,
        "rubro": clave,
        "papel": nombre,
        "ejercicio": ejercicio,
    }
    agregar(_archivo(trabajo), suyo)
    return suyo
