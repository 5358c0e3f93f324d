"""Lo que ha pasado con cada corrida de una auditoría, en pocas palabras.

Son miles de archivos: lo que ya no cambia se guarda junto en `historia.json`, que se puede borrar y se
vuelve a hacer.
"""

import json
import os
from contextlib import suppress
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import con_punto
from expediente import Falla
from expediente.archivos import en_json, escribir
from expediente.avance import AVANCE
from expediente.tiempos import minutos
from fila.capacidad import planes
from fila.turnos.cupo import dicho_de_la_compu

Corrida = dict[str, Any]

DEL_ESTADO = (
    "rubro",
    "papel",
    "ejercicio",
    "estado",
    "esfuerzo",
    "esfuerzo_pedido",
    "inicio",
    "gasto",
    "revision",
    "regresion",
    "motivo_esfuerzo",
    "motivo_revision",
    "cada",
    "riesgo",
    "uso",
)
DE_LA_CALIFICACION = ("resultado", "por")
EN_CURSO = ("en_fila", "preparando", "corriendo")
VERSION = 3


def _leer(ruta: str) -> dict[str, Any]:
    """Vacío si no está o se dañó; `OSError` si ahora no se deja leer."""
    try:
        with open(ruta, "rb") as archivo:
            dato = json.loads(archivo.read())
    except (FileNotFoundError, ValueError):
        return {}
    return dato if isinstance(dato, dict) else {}


def _cambio(ruta: str) -> int:
    try:
        return os.stat(ruta).st_mtime_ns
    except OSError:
        return 0


def _vigentes(trabajo: str | Path) -> set[str]:
    """Las que sus papeles todavía nombran: sólo ésas se vuelven a calificar."""
    try:
        del_ano = AVANCE.leer(Path(trabajo))["ejercicios"].values()
    except Falla:  # Una que no se deja leer no calla a las demás auditorías: vale lo que ya se sabía de ella.
        return set()
    papeles = [p for uno in del_ano for p in uno.get("papeles", [])]
    return {str(p[campo]) for p in papeles for campo in ("corrida", "corregir_desde") if campo in p}


def _lo_que_hallo(dicho: dict[str, Any]) -> str:
    """Lo que se corrige ya lo dice: casi nunca trae además una nota."""
    return dicho.get("nota") or " ".join(con_punto(str(una["que"])) for una in dicho.get("corregir") or [])


def _resumir(carpeta: str, vista: list[int]) -> Corrida:
    estado = _leer(f"{carpeta}/estado.json")
    dicho = _leer(f"{carpeta}/calificacion.json")
    corrida = {campo: estado[campo] for campo in DEL_ESTADO if estado.get(campo) is not None}
    corrida |= {campo: dicho[campo] for campo in DE_LA_CALIFICACION if dicho.get(campo)}
    if hallo := _lo_que_hallo(dicho):
        corrida["nota"] = hallo
    if estado.get("corrige"):
        corrida["corrige"] = True
    no_empezo = estado.get("estado") != "terminada" and estado.get("inicio") == estado.get("en_fila_desde")
    if estado.get("fin") and no_empezo:
        # Se quitó de la fila antes de empezar.
        corrida["sin_correr"] = True
    elif estado.get("fin") and (dura := minutos(estado.get("inicio"), estado["fin"])) is not None:
        # Con la compu dormida, o sin internet, nadie lo hacía.
        corrida |= {"fin": estado["fin"], "minutos": round(max(dura - (estado.get("durmio") or 0), 0), 1)}
    return {**corrida, "vista": vista}


def _al_dia(corrida: Corrida, plan: planes.Plan | None) -> Corrida:
    """Sin lo que se midió con otro plan de Claude, que ya no dice lo que se lleva un papel."""
    de = (corrida.get("uso") or {}).get("plan")
    if plan is None or de in (None, plan.id):
        return corrida
    return {**{campo: valor for campo, valor in corrida.items() if campo != "uso"}, "otro_plan": de}


def leer(trabajo: str | Path) -> dict[str, Corrida]:
    """Todas, de la más vieja a la más nueva, por su número. La que sólo esperó en la fila no es una."""
    plan, supuesto = planes.plan_de(dicho_de_la_compu())
    suyo = None if supuesto else plan
    return {id: _al_dia(corrida, suyo) for id, corrida in _todas(trabajo).items() if "sin_correr" not in corrida}


def _todas(trabajo: str | Path) -> dict[str, Corrida]:
    casa = f"{trabajo}/_control/corridas"
    guardada = Path(trabajo, "_control", "historia.json")
    antes: dict[str, Any] = {}
    with suppress(OSError):  # Se vuelve a hacer.
        antes = _leer(str(guardada))
    conocidas = antes.get("corridas") if antes.get("version") == VERSION else None
    conocidas = conocidas if isinstance(conocidas, dict) else {}
    try:
        nombres = sorted(os.listdir(casa))
    except OSError:
        nombres = []
    todas: dict[str, Corrida] = {}
    vigentes = _vigentes(trabajo)
    for id in nombres:
        corrida = conocidas.get(id)
        if corrida is None or id in vigentes or corrida.get("estado") in EN_CURSO:
            carpeta = f"{casa}/{id}"
            vista = [_cambio(f"{carpeta}/estado.json"), _cambio(f"{carpeta}/calificacion.json")]
            if corrida is None or corrida["vista"] != vista:
                try:
                    corrida = _resumir(carpeta, vista)
                except OSError:
                    # Guardada vacía, nadie la volvería a leer: vale lo que ya se sabía, hasta que se deje.
                    if corrida is None:
                        continue
        todas[id] = corrida
    if todas != conocidas:
        _guardar(guardada, {"version": VERSION, "corridas": todas})
    return todas


def _guardar(ruta: Path, dato: dict[str, Any]) -> None:
    with suppress(OSError):  # Sin dónde guardarla, la siguiente vez tarda más.
        escribir(ruta, en_json(dato, indent=None), asentar=False)
