"""Cómo trabaja en equipo una auditoría: quién más la lleva, qué papeles tiene cada quien y qué espera en su compu."""

from pathlib import Path
from typing import Any

from cimientos.nube import auditorias
from cimientos.nube.acceso import Acceso
from cimientos.carpetas.onedrive import lugar_en_onedrive
from cimientos.nube.cual import cual
from cimientos.nube.pedir import NoContesta
from equipo.entre_compus.lugar import carpeta_del_equipo
from equipo.espera import falta_traer, leer_espera
from equipo.reparto.aprobado import para_el_panel
from expediente import Falla, alta
from expediente.avance import sin_empezar
from expediente.derechos import puede

HECHOS = ("listo", "revisado")
# Por qué trabaja en una sola compu, para completar una frase.
POR_QUE = {
    "sin_nube": "ésta no está conectada con la nube de tu despacho",
    "prueba": "es de prueba",
    "carpeta_no_onedrive": "su carpeta del equipo no está en OneDrive, así que nadie más la ve",
}


def _sola(razon: str) -> dict[str, Any]:
    return {"activo": False, "razon": razon, "texto": POR_QUE[razon]}


def estado(trabajo: Path, suyo: Acceso | None) -> dict[str, Any]:
    """`activo` si otra compu del despacho también la lleva. Falla si la nube no contesta: no se sabe."""
    if suyo is None:
        return _sola("sin_nube")
    esta = cual(suyo, trabajo)
    if esta is None:
        return _sola("prueba")
    if esta in ((una["huella"], una["ejercicio"]) for una in auditorias.lista(suyo)):
        return {"activo": True}
    equipo = carpeta_del_equipo(trabajo, esta.ejercicio)
    if equipo and lugar_en_onedrive(str(equipo)) is None:
        return _sola("carpeta_no_onedrive")
    return {"activo": False}


def si_va_sola(trabajo: Path, suyo: Acceso | None) -> list[str]:
    """Por qué es suya de quien la trabaja: ninguna otra compu la lleva."""
    espera = leer_espera(trabajo, suyo) if suyo else None
    try:
        # A quien se le quitó el acceso ya no la lleva.
        varias = (espera or {}).get("gente") or estado(trabajo, suyo).get("activo")
    except Falla:
        # Sin internet se sabe por lo que dejaron en su carpeta.
        varias = False
    return [] if varias else ["sola"]


def le_toca(decision: str, trabajo: Path, cuenta: dict[str, Any] | None, suyo: Acceso | None) -> bool:
    """Si le toca sólo a quien la lleva sin nadie más, se averigua hasta entonces."""
    if suyo and cuenta is None:
        # De quien no se sabe qué es, o ya no tiene acceso, no vale que esta compu no tenga despacho.
        raise Falla("No se pudo comprobar tu cuenta del despacho: revisa tu internet y vuelve a intentarlo.")
    return puede(decision, cuenta) or puede(decision, cuenta, si_va_sola(trabajo, suyo))


def ver(trabajo: Path, suyo: Acceso | None) -> dict[str, Any]:
    try:
        como, no_contesto = estado(trabajo, suyo), False
    except Falla as falla:
        como, no_contesto = None, isinstance(falla, NoContesta)
    # Si la nube no contesta, tampoco dice quién aprobó.
    espera = leer_espera(trabajo, suyo, preguntar=como is not None) if suyo else None
    compus = sorted(espera["compus"] if espera else [], key=lambda una: una.get("publicado") or "", reverse=True)
    llevan, hechos = [], []
    for una in compus:
        for papel in una.get("papeles") or []:
            dicho = {
                **{campo: papel.get(campo) for campo in ("rubro", "nombre", "estado")},
                "persona": una.get("persona") or una.get("nombre_compu"),
            }
            if papel["estado"] in HECHOS:
                firmas = {campo: papel.get(campo) for campo in ("aprobo", "primera_firma")}
                copia = (papel.get("copia") or {}).get("lugar")
                hechos.append({**dicho, **firmas, "legajo": papel.get("legajo") or [], "copia": copia})
            else:
                llevan.append({**dicho, "nota": papel.get("nota"), "sin_empezar": sin_empezar(papel)})
    if como is None and espera and espera["gente"]:
        # Sin internet, lo que dejaron en la carpeta dice que no está sola.
        como = {"activo": True}
    del_reparto = {}
    # Sin internet no se sabe cómo trabaja, y lo que a cada quien le toca sigue siendo suyo.
    if suyo and (como or {}).get("razon") != "prueba":
        del_reparto = para_el_panel(suyo, trabajo, alta.ejercicio_actual(trabajo), sin_nube=no_contesto)
    por_traer = {"por_traer": True} if suyo and falta_traer(trabajo, suyo) else {}
    dicho = {"llevan": llevan, "hechos": hechos, "espera": espera, **por_traer, **del_reparto}
    return {**({"estado": como} if como else {}), **dicho}
