"""
Quién vigila un legajo cerrado: la compu que lo cerró y, cuando ya no entra o lleva meses sin revisarlo, otra de la auditoría. Es
una: si dos lo siguieron sin verse, o la de antes regresa, se queda la última que sabe qué se selló.

Deja junto a su estado, en la carpeta del equipo, lo que se selló y lo que después cambió:

    Varemo (para el equipo)/2026/0a1b2c3d4e5f/9f8e7d6c5b4a/sellado.json

Las demás lo copian: con eso arman el PDF, y cualquiera lo puede seguir.
"""

import re
import time
from collections.abc import Mapping
from contextlib import suppress
from io import BytesIO
from pathlib import Path
from typing import Any

from cimientos.formato.comprimido import NO_SE_LEE, Comprimido
from cimientos.nube import acceso
from equipo.en_comun import registro
from equipo.en_comun.legajo import CERRAR
from equipo.entre_compus import firmado
from equipo.entre_compus.estados import es_de
from equipo.entre_compus.lugar import Auditoria, la_de
from equipo.entre_compus.notas import compus
from equipo.entre_compus.papeles import las_demas
from equipo.entre_compus.sin_acceso import compus_sin_acceso
from expediente import Falla, avance, sellos
from expediente.archivos import escribir, escribir_si_cambio
from expediente.dias import dia
from expediente.legajo import cambios
from expediente.tiempos import ahora, despues_de, en_texto
from firma.legajo.escrito import CIERRE
from firma.legajo.sellado import (
    CAMBIOS,
    SELLADO,
    archivos,
    como_estan,
    del_ano,
    es_lo_que_se_sello,
    huella_del_cierre,
    llegaron,
    lo_sellado,
    lo_que_trae,
    por_sellar,
)
from fuentes.ligas import indice

ARCHIVO = "sellado.json"
# Sólo le sirve a quien lo vigila.
DE_ESA_COMPU = ("vistos", "por_escribir", "no_se_oye")
UN_DIA = 24 * 60 * 60
CALLADA = 90 * UN_DIA
"""Con más, la que lo vigilaba quizá se perdió, y nadie le quitó el acceso."""
UNA_SEMANA = 7 * UN_DIA
"""A la compu que estuvo apagada ese tiempo, OneDrive todavía no le trae lo que las demás dijeron."""
Sellado = dict[str, Any]


def _turno(suyo: Sellado) -> tuple[bool, str, int]:
    """Se queda el mayor. Quien lo vigila desde que lo cerró no lo siguió. Lo que se le ha visto sólo crece: con menos, es de un respaldo."""
    return not suyo.get("desde"), str(suyo.get("siguio") or ""), len(suyo.get("despues") or [])


def _con_sus_cambios(suyo: Sellado, nombres: dict[str, str]) -> Sellado:
    """Cada compu numera los cambios a su modo: entre ellas se llaman por la hora en que se abrieron."""
    despues = [
        {**una, "cambio": nombres.get(una["cambio"], una["cambio"])} if una.get("cambio") else una
        for una in suyo.get("despues") or []
    ]
    return {**suyo, "despues": despues}


def _dejados(donde: Auditoria, huella: str) -> dict[str, Sellado]:
    """Lo que dejó cada compu que lo vigila o lo vigilaba. Lo que no es lo que se selló al cerrar no pasa por ello."""
    dichos = {
        compu: firmado.leer(donde.carpeta(compu) / ARCHIVO, donde.acceso.llave)
        for compu in compus(donde.equipo, donde.ejercicio)
    }
    return {
        compu: dicho["sellado"]
        for compu, dicho in dichos.items()
        if dicho
        and "sellado" in dicho
        and es_de(dicho, donde.huella, donde.ejercicio, compu)
        and es_lo_que_se_sello(dicho["sellado"], huella)
    }


def _dejar(donde: Auditoria, suyo: Sellado, horas: dict[str, str]) -> None:
    sellado = _con_sus_cambios({campo: uno for campo, uno in suyo.items() if campo not in DE_ESA_COMPU}, horas)
    # Con el puro mes, una vez al mes se escribe otra vez.
    sellado["reviso"] = ahora()[:7]
    dicho = {"auditoria": donde.huella, "ejercicio": donde.ejercicio, "compu": donde.compu, "sellado": sellado}
    if donde.carpeta(donde.compu).is_dir():
        escribir_si_cambio(donde.carpeta(donde.compu) / ARCHIVO, firmado.en_texto(donde.acceso.llave, dicho))


def _cuantos_se_sellaron(casa: Path) -> int:
    """Como lo dice su cierre; 0 si alguien lo cambió."""
    contenido = BytesIO((casa / CIERRE).read_bytes())
    with suppress(*NO_SE_LEE), Comprimido(contenido) as partes:
        dicho = re.search(r">([\d,]+) archivos, con éste<", partes.read("word/document.xml").decode())
        return int(dicho[1].replace(",", "")) if dicho else 0
    return 0


def _ya_llego(donde: Auditoria, casa: Path, sabido: Sellado | None) -> bool:
    """
    A una compu que apenas se une, OneDrive le trae el legajo poco a poco: lo que le falta el primer día no es que alguien lo
    haya quitado, ni lo que llega después, que lo haya agregado.
    """
    estan = (
        {indice.lugar(relativa) for relativa in por_sellar(archivos(casa), menos=CAMBIOS)} if casa.is_dir() else set()
    )
    if sabido is None:
        completo = len(estan) >= _cuantos_se_sellaron(casa)
    else:
        faltaban = {una["archivo"] for una in sabido.get("despues") or [] if una["que"] == "falta" and una.get("sigue")}
        completo = {indice.lugar(una) for una in {*lo_sellado(sabido), *llegaron(sabido)} - faltaban} <= estan
    supo = max(
        (str(uno["fecha"]) for uno in sellos.de(donde.trabajo, "cerrar", ejercicio=donde.ejercicio) or []), default=""
    )
    return completo or supo < en_texto(time.time() - UN_DIA)


def _como_esta_hoy(casa: Path, huella: str) -> Sellado | None:
    """
    Lo cerró una versión que no dejaba dicho qué selló. Si hoy da la misma huella, nada ha cambiado; si no, de antes no se sabe:
    se vigila desde hoy.
    """
    if not (casa / CIERRE).is_file():
        return None  # Todavía no llega entero.
    hoy = ahora()
    estan, traen = como_estan(por_sellar(archivos(casa), menos=CAMBIOS))
    # Si hay una lista de lo que le cambiaron, algo le pasó.
    es_igual = huella_del_cierre(estan) == huella and not (casa / CAMBIOS).is_file()
    if (casa / CAMBIOS).is_file():
        # Lo que ahí dice ya no lo sabe nadie, y esa lista se escribe otra vez.
        de_antes = f"{Path(CAMBIOS).stem}, hasta el {dia(hoy)}.docx"
        escribir(casa / de_antes, (casa / CAMBIOS).read_bytes())
        estan[de_antes], traen[de_antes] = indice.huella(casa / de_antes), lo_que_trae(casa / de_antes)
    return {"archivos": estan, "por_dentro": traen, **({} if es_igual else {"desde": hoy})}


def _el_que_toca(donde: Auditoria, mio: Sellado | None, legajo: Mapping[str, Any]) -> Sellado | None:
    """Lo que aquí se sabe de él; con `en_otra`, lo vigila otra compu. None si todavía no se sabe."""
    dejados = _dejados(donde, str(legajo.get("huella")))
    no_entran = (otra["compu"] for otra in las_demas(donde.trabajo, donde.ejercicio) if otra.get("sin_acceso"))
    # Una versión de antes no decía cuándo.
    calladas = {
        compu for compu, uno in dejados.items() if str(uno.get("reviso") or "~") < en_texto(time.time() - CALLADA)[:7]
    }
    fuera = {*donde.mias, *compus_sin_acceso(donde.acceso.llave), *no_entran}
    desde = str((mio or {}).get("no_se_oye") or ahora())
    if desde < en_texto(time.time() - UNA_SEMANA):
        fuera |= {*calladas}
    otra = max(
        (compu for compu in dejados if compu not in fuera), key=lambda compu: _turno(dejados[compu]), default=None
    )
    numeros = {str(uno.get("fecha")): str(uno["id"]) for uno in cambios(legajo)}
    if mio and not mio.get("en_otra") and (otra is None or _turno(dejados[otra]) <= _turno(mio)):
        if all(_turno(uno) <= _turno(mio) for uno in dejados.values()):
            return mio
        # Una que ya no entra sabía más: lo suyo apenas llegó, o aquí se regresó de un respaldo.
    elif otra:
        return {
            **_con_sus_cambios(dejados[otra], numeros),
            "en_otra": otra,
            **({"no_se_oye": desde} if otra in calladas else {}),
        }
    elif mio and mio["en_otra"] not in fuera:
        return mio  # Lo suyo ya no está ahí, o todavía no llega.
    casa = indice.casa(donde.trabajo, donde.ejercicio)
    if sabidos := [*dejados.values(), *([mio] if mio else [])]:
        ultimo = _con_sus_cambios(max(sabidos, key=_turno), numeros)
        if not casa or not _ya_llego(donde, casa, ultimo):
            return mio
        return {**ultimo, "siguio": despues_de(str(ultimo.get("siguio") or "")), "en_otra": "", "no_se_oye": ""}
    cerro = registro.del_ano(registro.EN_COMUN.leer(donde.trabajo), donde.ejercicio)["lugares"].get(CERRAR)
    if not casa or not cerro or cerro["vale"]["de"] not in fuera or not _ya_llego(donde, casa, None):
        return None
    suyo = _como_esta_hoy(casa, str(legajo.get("huella")))
    return suyo and {**suyo, "siguio": ahora()}


def relevar(trabajo: Path, ejercicio: str) -> None:
    """Antes de revisar uno ya cerrado."""
    suyo = acceso.leer()
    donde = la_de(trabajo, ejercicio, suyo) if suyo and suyo.compu else None
    # Lo que la nube no ha bajado no es que falte.
    if donde is None or donde.sin_bajar(ARCHIVO):
        return
    legajo = avance.leer(trabajo, ejercicio)["legajo"]
    # Si la carpeta del equipo no contesta, se hace en la siguiente vuelta.
    with suppress(OSError, Falla):
        mio = del_ano(trabajo, ejercicio)
        toca = _el_que_toca(donde, mio, legajo)
        if toca is None:
            return
        if mio and mio.get("por_dentro") and mio["archivos"] == toca["archivos"]:
            # Lo que aquí ya se sabe que se selló no lo cambia lo que diga otra.
            toca = {**toca, "por_dentro": mio["por_dentro"]}
        if toca != mio:
            with SELLADO.cambiar(trabajo) as dato:
                dato[ejercicio] = toca
            SELLADO.adoptar(trabajo)
        for compu in donde.mias if toca.get("en_otra") else donde.mias[1:]:
            (donde.carpeta(compu) / ARCHIVO).unlink(missing_ok=True)
        if not toca.get("en_otra"):
            _dejar(donde, toca, {str(uno["id"]): str(uno.get("fecha")) for uno in cambios(legajo)})
