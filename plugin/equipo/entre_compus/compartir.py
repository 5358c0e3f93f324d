"""Dejar en la carpeta del equipo lo que esta compu decidió, y traer lo que decidieron las demás."""

from collections.abc import Callable
from contextlib import suppress
from functools import partial
from pathlib import Path
from typing import Any, TypeVar

from cimientos.carpetas.onedrive import lugar_en_onedrive
from cimientos.nube.acceso import Acceso
from dudas.cliente.palabras import enumerar
from equipo.en_comun import carpeta
from equipo.en_comun.carpeta import EN_PALABRAS
from equipo.entre_compus.lugar import OCUPADA, SIN_EQUIPO, Auditoria, la_de, no_se_escribio, turno
from equipo.entre_compus.notas import EN_COMUN, NOTA
from expediente import Falla, alta, avance, nombre
from expediente.archivos import en_json, escribir_si_cambio
from expediente.candado import Ocupado
from fila.turnos.silencio import Silencio

T = TypeVar("T")

HECHOS = ("listo", "revisado")
_SILENCIO = Silencio()


def _nota(trabajo: Path, ejercicio: str, acceso: Acceso) -> dict[str, Any]:
    """Lo que ve quien apenas se va a unir."""
    suya = alta.leer(trabajo)
    carpetas = suya["ejercicios"][ejercicio]["carpetas"]
    del_ano = avance.leer(trabajo, ejercicio)
    return {
        "version": 1,
        "empresa": suya.get("empresa") or trabajo.name,
        "identidad": suya.get("identidad") or suya.get("empresa") or trabajo.name,
        "ejercicio": ejercicio,
        "persona": acceso.persona,
        "nombre_desde": suya.get("nombre_desde"),
        "carpetas": {rol: lugar_en_onedrive(carpetas.get(rol) or "") for rol in ("cliente", "legajo")},
        "preparada": del_ano["preparacion"].get("estado") == "lista",
        "visitas": "decidida" in del_ano["visitas"],
        "hechos": sum(papel.get("estado") in HECHOS for papel in del_ano["papeles"]),
        **({"sin_copia": True} if suya.get("copia_socio") is False else {}),
        **({"legajo_de": de} if (de := suya["ejercicios"][ejercicio].get("legajo_de")) else {}),
    }


def _publicar(donde: Auditoria) -> dict[str, Any]:
    mia = donde.carpeta(donde.compu)
    try:
        mia.mkdir(parents=True, exist_ok=True)
        espera = carpeta.dejar(donde)
        # Al final: cuando llega la nota, lo demás ya salió.
        escribir_si_cambio(mia / NOTA, en_json(_nota(donde.trabajo, donde.ejercicio, donde.acceso)))
    except OSError as error:
        return no_se_escribio(error, mia)
    return {"ok": True, **({"espera": True} if espera else {})}


def publicar(trabajo: Path, ejercicio: str, acceso: Acceso, espera: float = 0) -> dict[str, Any]:
    donde = la_de(trabajo, ejercicio, acceso)
    if donde is None:
        return SIN_EQUIPO
    try:
        with turno(trabajo, espera):
            return _publicar(donde)
    except Ocupado:
        return OCUPADA


def _los_que_se_cerraron(trabajo: Path, ejercicio: str, acceso: Acceso) -> bool:
    """
    El año que se cerró sin internet, o mientras se veía otro, ya no se junta: sin esto, en las demás seguiría abierto. Contesta si
    algo espera a la nube.
    """
    espera = False
    for ano in sorted(avance.cerrados(trabajo) & alta.leer(trabajo)["ejercicios"].keys() - {ejercicio}):
        # Lo que se haya dañado en ése, o su disco que no contesta, no detiene al que se trabaja.
        with suppress(Falla, OSError):
            donde = _de_un_ano_cerrado(trabajo, ano, partial(la_de, trabajo, ano, acceso))
            if donde and carpeta.por_decir_del_legajo(donde):
                espera = bool(_publicar(donde).get("espera")) or espera
    return espera


def _de_un_ano_cerrado(trabajo: Path, ejercicio: str, leer: Callable[[], T]) -> T | None:
    """Lo que diga su carpeta del equipo. Puede estar en un disco que ya nadie usa: si no contesta, `TimeoutError`."""

    def sin_fallar() -> T | None:
        # Lo que se haya dañado en ése no detiene al que se trabaja.
        with suppress(Falla, OSError):
            return leer()
        return None

    return _SILENCIO.preguntar(alta.leer(trabajo)["ejercicios"][ejercicio]["carpetas"].get("equipo"), sin_fallar)


def sin_su_carpeta(trabajo: Path, ejercicio: str, acceso: Acceso) -> bool:
    """A ese año ya no le llega nada de las demás. La que no contesta, o no se deja leer, puede estar."""
    with suppress(TimeoutError):
        return _de_un_ano_cerrado(trabajo, ejercicio, lambda: la_de(trabajo, ejercicio, acceso) is None) is True
    return False


def _de_los_cerrados(trabajo: Path, acceso: Acceso, dice: Callable[[Auditoria], bool]) -> dict[str, bool]:
    """De cada año cerrado que tiene carpeta del equipo, lo que contesta `dice`; si su disco se queda callado, que no."""

    def del_ano(ano: str) -> bool | None:
        donde = la_de(trabajo, ano, acceso)
        return None if donde is None else dice(donde)

    suyos: dict[str, bool | None] = {}
    for ano in sorted(alta.leer(trabajo)["ejercicios"].keys() - set(alta.abiertos(trabajo))):
        suyos[ano] = False
        with suppress(TimeoutError):
            suyos[ano] = _de_un_ano_cerrado(trabajo, ano, partial(del_ano, ano))
    return {ano: uno for ano, uno in suyos.items() if uno is not None}


def con_un_cambio(trabajo: Path, acceso: Acceso) -> list[str]:
    """Los años cerrados, que ya no se juntan, a los que en otra compu se les abrió un cambio: hay que volver por ellos."""
    return [ano for ano, si in _de_los_cerrados(trabajo, acceso, carpeta.se_abrio_alla).items() if si]


def toca_volver(trabajo: Path, acceso: Acceso) -> bool:
    """
    Si hay que juntarla por lo de un año cerrado. Con todos cerrados no se le da ninguna vuelta: lo que aquí se cerró o se le cambió a
    uno no saldría hasta que alguien la abriera. Con juntar cualquiera de sus años sale lo de todos.
    """
    if con_un_cambio(trabajo, acceso):
        return True
    suyos = {} if alta.abiertos(trabajo) else _de_los_cerrados(trabajo, acceso, carpeta.por_juntar)
    return bool(suyos) and all(suyos.values())


def _traer_el_nombre(trabajo: Path, otras: list[dict[str, Any]]) -> dict[str, Any] | None:
    """El último que se le puso en cualquiera de sus compus."""
    dichos = [(str(una["nombre"].get("desde") or ""), una) for una in otras if isinstance(una.get("nombre"), dict)]
    desde, ultima = max(dichos, key=lambda dicho: dicho[0], default=("", {}))
    if desde <= str(alta.leer(trabajo).get("nombre_desde") or ""):
        return None
    # Quien lo cambió; la compu de donde llega puede ser otra.
    quien = str(ultima["nombre"].get("de") or ultima.get("persona") or "")
    de_antes = alta.de_antes(ultima["nombre"])
    hecho = nombre.cambiar(trabajo, str(ultima["nombre"].get("empresa") or ""), quien, desde, de_antes)
    return {"cambio": True, "de": quien, "ahora": hecho["ahora"]} if hecho.get("cambio") else None


def _en_palabras(decidido: list[str], de: list[str]) -> str:
    cosas = [EN_PALABRAS[uno] for uno in decidido]
    return f"Traje de {enumerar(de) or 'tu equipo'}: {enumerar(cosas)}." if cosas else ""


def _uno_cerrado(trabajo: Path, acceso: Acceso) -> Auditoria | None:
    """Con todos cerrados, el que se ve puede ya no tener su carpeta: lo de los demás sale con cualquiera."""
    for ano in () if alta.abiertos(trabajo) else sorted(alta.leer(trabajo)["ejercicios"], reverse=True):
        with suppress(TimeoutError):
            if donde := _de_un_ano_cerrado(trabajo, ano, partial(la_de, trabajo, ano, acceso)):
                return donde
    return None


def traer(trabajo: Path, ejercicio: str, acceso: Acceso, espera: float = 0, con_nombre: bool = True) -> dict[str, Any]:
    donde = la_de(trabajo, ejercicio, acceso) or _uno_cerrado(trabajo, acceso)
    if donde is None:
        return SIN_EQUIPO
    try:
        with turno(trabajo, espera):
            las_demas = carpeta.como_estan_las_demas(donde)
            otras = [*carpeta.de_las_demas(donde), *carpeta.lo_que_ya_no_sabe(donde)]
            hecho: dict[str, Any] = {"ok": True, **carpeta.traer(donde, otras)}
            hecho["texto"] = _en_palabras(hecho.pop("decidido"), hecho["de"])
            if con_nombre and (cambio := _traer_el_nombre(trabajo, otras)):
                hecho["nombre"] = cambio
            aqui = carpeta.como_esta_aqui(donde)
            publicado = _publicar(donde)
            otro_espera = _los_que_se_cerraron(trabajo, donde.ejercicio, acceso)
            carpeta.anotar_juntado(donde, aqui if publicado["ok"] else "", las_demas)
            # Aquélla a la que ya sigue otra puede seguir trabajando, y eso no lo dice en lo que se junta.
            puede_volver = any(una.get("con_acceso") for una in otras)
            if hecho["esperan"] or publicado.get("espera") or otro_espera or puede_volver or donde.sin_bajar(EN_COMUN):
                carpeta.sigue_esperando(donde)
            hecho["con_un_cambio"] = con_un_cambio(trabajo, acceso)
    except Ocupado:
        return OCUPADA
    if not publicado["ok"]:
        hecho["sin_publicar"] = publicado
        if "por_crear" in publicado:
            hecho["por_crear"] = publicado["por_crear"]
    return hecho
