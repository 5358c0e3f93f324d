"""Qué auditorías lleva cada compu del despacho. Sus nombres y sus carpetas sólo viajan cifrados."""

import json
import re
from collections.abc import Iterator, Mapping
from pathlib import Path
from typing import Any

from cimientos.carpetas.onedrive import lugar_en_onedrive
from cimientos.nube import cifrado, microsoft
from cimientos.nube.acceso import Acceso
from cimientos.nube.lo_ultimo import lo_ultimo
from cimientos.nube.pedir import pedir
from expediente import Falla, alta, avance, calidad, sellos, senas


RAZONES = ("firma_razon", "revisa_razon")


def _quien_firma(trabajo: Path, ejercicio: str, suya: Mapping[str, Any]) -> dict[str, Any]:
    """Con cuándo, quién y por qué se puso: a quien la firmaba se le dice. Quién, sólo si consta en su sello."""
    desde, persona = suya.get("desde"), suya.get("persona_id")
    sellados = sellos.de(trabajo, "poner_socio", ejercicio=ejercicio) or ()
    puso = next((uno.get("persona") for uno in sellados if uno["fecha"] == desde), None)
    return {"firma": persona, "firma_desde": desde, "firma_puso": puso, "firma_razon": suya.get("razon")}


def _quien_revisa(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Que nadie también se decide."""
    decision = calidad.del_ano(trabajo, ejercicio).get("decision") or {}
    cuando = {"revisa_desde": decision["fecha"]} if decision.get("fecha") else {}
    como = {"revisa_puso": decision.get("persona_id"), "revisa_razon": decision.get("razon")}
    return {"revisa": calidad.revisor(trabajo, ejercicio), **cuando, **como}


def _de_esta_compu(trabajo: Path) -> list[dict[str, Any]] | None:
    """Lo que se dice de ella, un renglón por ejercicio; ninguno de la que es de prueba. None si no se puede leer."""
    try:
        suya = alta.leer(trabajo)
        quienes = {
            ejercicio: {
                **_quien_firma(trabajo, ejercicio, uno.get("socio_firma") or {}),
                **_quien_revisa(trabajo, ejercicio),
            }
            for ejercicio, uno in suya["ejercicios"].items()
        }
        cerrados = avance.cerrados(trabajo)
    except (Falla, OSError):
        return None
    empresa = suya.get("empresa") or trabajo.name
    if suya.get("prueba"):
        return []
    renglones = []
    for ejercicio, uno in suya["ejercicios"].items():
        lugar = lugar_en_onedrive(uno["carpetas"].get("equipo") or "")
        renglones.append(
            {
                "ejercicio": ejercicio,
                # La que se llevan a otra compu lo conserva; la que ahí dan de alta tiene el suyo.
                "desde": uno.get("desde"),
                "nombre": empresa,
                "nombre_desde": suya.get("nombre_desde"),
                "identidad": suya.get("identidad") or empresa,
                "carpetas": [lugar] if lugar else [],
                # De ahí sabe la nube de quién es cada auditoría.
                **quienes[ejercicio],
                "senas": senas.todas(trabajo, ejercicio),
                # Lo que firmaba quien se va sólo espera a otro si sigue abierto.
                **({"cerrada": True} if ejercicio in cerrados else {}),
            }
        )
    return renglones


def _cifrado(llave: str, renglon: dict[str, Any]) -> dict[str, Any]:
    return {
        **renglon,
        "huella": cifrado.huella_de_empresa(llave, renglon["identidad"]),
        "nombre": cifrado.cifrar_nombre(llave, renglon["nombre"]),
        "identidad": cifrado.cifrar_nombre(llave, renglon["identidad"]),
        "carpetas": cifrado.cifrar(llave, json.dumps(renglon["carpetas"])),
        **{razon: cifrado.cifrar_nombre(llave, renglon[razon]) for razon in RAZONES if renglon.get(razon)},
    }


def _con_lo_sabido(llave: str, trabajos: list[Path], ausentes: list[Path]) -> Iterator[tuple[str, dict[str, Any]]]:
    """
    Con su carpeta. De la que hoy no se puede leer, lo último que se dijo: con su disco desconectado, quien la firma dejaría de serlo
    para la nube.
    """
    leidas = {str(trabajo): _de_esta_compu(trabajo) for trabajo in trabajos} | dict.fromkeys(map(str, ausentes))
    for cual, suyos in lo_ultimo(llave, "anunciadas", leidas).items():
        ausente = {"ausente": True} if leidas[cual] is None else {}
        yield from ((cual, _cifrado(llave, {**una, **ausente})) for una in suyos)


def _aparte(dicho: Any, de_cual: Mapping[str, str]) -> dict[str, dict[str, list[str]]]:
    """Por carpeta y año, quiénes llevan aparte el mismo cliente."""
    suyas: dict[str, dict[str, list[str]]] = {}
    for clave, personas in dicho.items() if isinstance(dicho, dict) else ():
        if (cual := de_cual.get(clave)) and isinstance(personas, list):
            suyas.setdefault(cual, {})[clave.split(" ")[1]] = [*map(str, personas)]
    return suyas


def anunciar(acceso: Acceso, trabajos: list[Path], ausentes: list[Path]) -> dict[str, Any]:
    """Estas, y ninguna otra, son las que lleva esta compu; las `ausentes` no se encuentran o no contestan."""
    dichas = [*_con_lo_sabido(acceso.llave, trabajos, ausentes)]
    renglones = [una for _, una in dichas]
    de_cual = {f"{una['huella']} {una['ejercicio']}": cual for cual, una in dichas}
    # Van aparte: lo que se dice de cada auditoría les llega a las demás compus del despacho, y esto no.
    suyas = {f"{una['huella']} {una['ejercicio']}": una.pop("senas", []) for una in renglones}
    antes = microsoft.aplicacion()
    dicho = pedir(acceso, "/v1/auditorias/anunciar", {"auditorias": renglones, "senas": suyas, "microsoft": antes})
    # La aplicación de Microsoft del despacho se escribe en una compu y llega sola a las demás. Cuál es la última lo sabe la nube,
    # que no le cree a un reloj adelantado; pero aquí la pudieron guardar mientras contestaba.
    otra, mia = dicho.get("microsoft"), microsoft.aplicacion()
    if isinstance(otra, dict) and (mia == antes or str(otra.get("desde") or "") > (mia["desde"] if mia else "")):
        suya, directorio = microsoft.leer_par(f"{otra.get('aplicacion')}:{otra.get('directorio')}")
        microsoft.guardar(suya, directorio, otra["desde"])
    return {**dicho, "aparte": _aparte(dicho.get("aparte"), de_cual)}


def _abrir(acceso: Acceso, renglon: Any) -> dict[str, Any] | None:
    """El renglón con sus nombres; None si no es de este despacho o no trae lo que debe."""
    if not isinstance(renglon, dict):
        return None
    huella, ejercicio = str(renglon.get("huella")), str(renglon.get("ejercicio"))
    nombre = cifrado.descifrar(acceso.llave, renglon.get("nombre"))
    if not nombre or not re.fullmatch(r"20\d\d|2100", ejercicio):
        return None
    identidad = cifrado.descifrar(acceso.llave, renglon.get("identidad")) or nombre
    # El nombre permanente y su huella son de la misma empresa, o alguien los cambió en el camino.
    if cifrado.huella_de_empresa(acceso.llave, identidad) != huella:
        return None
    lugares = json.loads(cifrado.descifrar(acceso.llave, renglon.get("carpetas")) or "[]")
    personas = renglon.get("personas") or []
    return {
        "nombre": nombre,
        "identidad": identidad,
        "ejercicio": ejercicio,
        "huella": huella,
        "personas": [persona for persona in personas if isinstance(persona, str)],
        "carpetas": lugares,
        **({"sin_compu": str(renglon["desde"]), "respaldo": renglon.get("respaldo")} if renglon.get("desde") else {}),
    }


def todas(acceso: Acceso) -> list[dict[str, Any]]:
    """También las que sólo llevaba una compu a la que se le quitó el acceso: `sin_compu` dice desde qué día, y `respaldo`, lo último que avisó de él."""
    dicho = pedir(acceso, "/v1/auditorias")
    renglones, perdidas = dicho.get("auditorias"), dicho.get("sin_compu")
    if not isinstance(renglones, list):
        raise Falla("No se pudo: la nube contestó algo que no se entiende.")
    suyas = [*renglones, *(perdidas if isinstance(perdidas, list) else [])]
    return [abierto for renglon in suyas if (abierto := _abrir(acceso, renglon))]


def lista(acceso: Acceso) -> list[dict[str, Any]]:
    """Las que lleva hoy alguna otra compu."""
    return [una for una in todas(acceso) if "sin_compu" not in una]
