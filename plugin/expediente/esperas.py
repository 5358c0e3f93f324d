"""Qué archivo parece ser lo que un papel espera: sólo por su nombre, sin abrir ninguno."""

import os
import re
import time
from collections.abc import Callable, Iterable, Iterator, Set
from datetime import datetime
from functools import cache
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.lecturas import leyo
from expediente import alta, avance, ficha, filtro
from expediente.archivos import renglones
from expediente.nombres import palabras, plano
from expediente.su_nombre import SuNombre

CARPETAS = ("cliente", "equipo")
MESES = set("enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre".split())
_VACIAS = set(
    "la el los las lo de del y e o a al en un una unos unas que por para con su sus se nos todas todos toda "
    "todo falta faltan espera esperan copia archivo documento firmada firmado completo completa".split()
)

# De un folio fiscal basta su principio: entre miles de facturas, en lo que sigue siempre hay una con los números de una cuenta.
_FOLIO = re.compile(r"([0-9a-f]{8})(?:[-_][0-9a-f]{4}){3}[-_][0-9a-f]{12}", re.IGNORECASE)

# Donde empieza lo que OneDrive, o quien lo baja otra vez, le agrega al que ya estaba: «Carta (1)», «Carta-PC de Ana».
_LE_AGREGAN = re.compile(r"(?: ?\(|-)(?=[^/]+$)")


class Archivo(NamedTuple):
    nombre: str
    ruta: str
    """Dentro de su carpeta."""
    de: str
    cambio: float
    mide: int


def en_orden(texto: object) -> list[str]:
    """Las palabras que distinguen, sin plurales: «tarjetas» y «tarjeta» son lo mismo."""
    sueltas = (p for p in palabras(_FOLIO.sub(r"\1", str(texto))) if p not in _VACIAS)
    return [re.sub(r"(?:es|s|e)$", "", p) if len(p) > 3 else p for p in sueltas]


def claves(texto: object) -> set[str]:
    return set(en_orden(texto))


def _cuentas(unas: Set[str]) -> set[str]:
    """Los números que distinguen a un archivo: una cuenta, una factura; no un año."""
    return {p for p in unas if re.search(r"\d{3}", p) and not re.fullmatch(r"(?:19|20)\d\d", p)}


def _anos(unas: set[str]) -> set[str]:
    """Mientras se cierra uno, el mismo documento del que sigue también llega."""
    return {p for p in unas if re.fullmatch(r"20\d\d", p)}


_MESES = claves(" ".join(MESES))


def _que_es(unas: Set[str]) -> set[str]:
    """Sin su fecha: «septiembre 2026» lo dicen casi todos."""
    return {p for p in unas if p not in _MESES and (not p.isdigit() or p in _cuentas(unas))}


_VERSION = claves(
    "corregida corregido corregidas ajustada ajustado actualizada actualizado modificada modificado nueva nuevo ultima ultimo "
    "version final definitiva definitivo preliminar borrador buena bueno ok"
)


@cache
def _de_su_nombre(archivo: str) -> frozenset[str]:
    return frozenset(claves(os.path.splitext(os.path.basename(archivo))[0]))


def _es_su_numero(palabra: str) -> bool:
    return bool(re.fullmatch(r"v?[1-9]", palabra))


def sin_su_version(archivo: str) -> frozenset[str]:
    """Lo que dicen igual todas las versiones de un documento: entre miles, sólo se comparan los que lo dicen."""
    return frozenset(p for p in _de_su_nombre(archivo) - _VERSION if not _es_su_numero(p))


def es_otra_version(nuevo: str, de: str) -> bool:
    """Por sus nombres: «Balanza septiembre (2)» o «Balanza septiembre corregida», de «Balanza septiembre»."""
    una, otra = _de_su_nombre(nuevo), _de_su_nombre(de)
    agrega = {p for p in una - otra if not _es_su_numero(p)}
    return bool(_que_es(una & otra)) and agrega | (otra - una) <= _VERSION


def _se_parece(falta: set[str], archivo: set[str]) -> int:
    """Cuánto; 0 es que no."""
    for distinguen in (_cuentas, _MESES.intersection, _anos):
        una, otra = set(distinguen(falta)), set(distinguen(archivo))
        if una and otra and not una & otra:
            return 0
    comunes = falta & archivo
    if not _que_es(comunes):
        return 0
    # Un número de cuenta dice tanto como dos palabras.
    puntos = len(comunes) + len(_cuentas(comunes))
    return puntos if puntos >= 2 or archivo == comunes else 0


def _palabras_de(ruta: str, empresa: SuNombre) -> set[str]:
    """Las de su nombre. El que sólo dice su fecha, como «Estados de cuenta/Enero.pdf», se llama como su carpeta."""
    carpeta, nombre = os.path.split(ruta)
    suyas = claves(empresa.fuera_del_archivo(os.path.splitext(nombre)[0]))
    return suyas if _que_es(suyas) else suyas | claves(empresa.fuera_del_archivo(os.path.basename(carpeta)))


def archivos(espejos: dict[str, str], solo: Callable[[str], bool] = lambda _: True) -> Iterator[Archivo]:
    """`solo` descarta por su nombre, antes de mirarlo."""
    for de in CARPETAS:
        if not espejos.get(de):
            continue
        copia = Path(espejos[de], "archivos")
        leyo(copia)
        for carpeta, subcarpetas, nombres in os.walk(copia):
            subcarpetas[:] = [una for una in subcarpetas if not una.startswith(".")]
            for una in subcarpetas:
                leyo(Path(carpeta, una))
            # Son miles: un Path de cada archivo tarda más que todo lo demás.
            donde = Path(carpeta).relative_to(copia).as_posix()
            for nombre in nombres:
                if nombre.startswith((".", "~$")) or not solo(nombre):
                    continue
                try:
                    datos = os.stat(os.path.join(carpeta, nombre))
                except OSError:
                    continue  # Se acaba de ir.
                ruta = nombre if donde == "." else f"{donde}/{nombre}"
                yield Archivo(nombre, ruta, de, datos.st_mtime, datos.st_size)


def _momento(dicho: object) -> float:
    try:
        return datetime.fromisoformat(str(dicho).replace("Z", "+00:00")).timestamp()
    except ValueError:
        return 0


def _sin_revisar(espejos: dict[str, str]) -> dict[tuple[str, str], float]:
    """Cuándo llegó a su copia lo que el asistente no ha visto: su fecha es la de quien lo hizo, que puede ser de antes."""
    llegaron: dict[tuple[str, str], float] = {}
    for de in filter(espejos.get, CARPETAS):
        for uno in renglones(Path(espejos[de], "_control", "por_revisar.jsonl")):
            # El que sólo cambió de carpeta llegó cuando llegó a la de antes.
            cuando = llegaron.get((de, str(uno["de"])), 0) if uno.get("de") else _momento(uno.get("cuando"))
            llegaron[de, str(uno.get("archivo"))] = cuando
    return llegaron


def _sin_repetir(todos: list[Archivo]) -> list[Archivo]:
    """El mismo archivo, guardado otra vez junto al de siempre, no acaba de llegar."""
    estan = {(uno.de, uno.ruta, uno.mide) for uno in todos}

    def se_repite(uno: Archivo) -> bool:
        nombre, tipo = os.path.splitext(uno.ruta)
        return any(
            (uno.de, nombre[: de_mas.start()] + tipo, uno.mide) in estan for de_mas in _LE_AGREGAN.finditer(nombre)
        )

    return [uno for uno in todos if not se_repite(uno)]


def _espera_algo(papel: dict[str, Any]) -> bool:
    return papel.get("estado") == "espera" and bool(papel.get("cierra")) and not papel.get("llego")


def revisar(
    trabajo: Path,
    ejercicio: str,
    de_otras: Iterable[dict[str, Any]] = (),
    por_copiar: Iterable[tuple[str, str, int]] = (),
) -> list[dict[str, Any]]:
    """
    Lo que llegó después de que cada papel empezó a esperarlo, lo más parecido primero. `de_otras` son los que llevan
    las demás compus de la auditoría: lo que esperan puede llegar antes a ésta. `por_copiar`, lo que ya está en cada
    carpeta y todavía no en su copia, con lo que mide.
    """
    suyos = [{**papel, "deOtra": True} for papel in de_otras]
    esperan = [papel for papel in [*avance.leer(trabajo, ejercicio)["papeles"], *suyos] if _espera_algo(papel)]
    if not esperan:
        return []
    espejos, empresa = alta.del_ano(trabajo, ejercicio)["espejos"], SuNombre(*ficha.nombres(trabajo))
    faltan = {(de, ruta): mide for de, ruta, mide in por_copiar}
    copiados = (uno for uno in archivos(espejos) if (uno.de, uno.ruta) not in faltan)
    # Nadie los ha visto: para quien los espera, todos acaban de llegar.
    recien = time.time()
    todos = [
        *copiados,
        *(Archivo(os.path.basename(ruta), ruta, de, recien, mide) for (de, ruta), mide in faltan.items()),
    ]
    # Lo que alguien dijo que es del despacho no llega a los papeles: no es lo que esperan.
    del_despacho = {
        ("equipo", ruta) for ruta, uno in filtro.leer(trabajo, ejercicio).items() if uno.get("es") == "despacho"
    }
    posibles = (uno for uno in _sin_repetir(todos) if (uno.de, uno.ruta) not in del_despacho)
    estan = [(uno, dice) for uno in posibles if (dice := _palabras_de(uno.ruta, empresa))]
    llegaron = _sin_revisar(espejos)
    hallados = []
    for papel in esperan:
        falta = claves(empresa.fuera_de(plano(f"{papel['cierra']} {papel.get('nota', '')}")))
        no_son = {plano(uno.get("archivo")) for uno in papel.get("no_es", []) if isinstance(uno, dict)}
        desde = _momento(papel.get("desde"))
        parecidos = [
            (puntos, uno.cambio, uno)
            for uno, dice in estan
            if max(uno.cambio, llegaron.get((uno.de, uno.ruta), 0)) >= desde
            and plano(uno.nombre) not in no_son
            and (puntos := _se_parece(falta, dice))
        ]
        if parecidos:
            # De dos iguales, siempre el mismo: lo que la persona ve no cambia solo.
            mejor = max(parecidos, key=lambda una: (*una[:2], una[2].ruta))[2]
            hallados.append(
                {
                    "rubro": papel["rubro"],
                    "nombre": papel["nombre"],
                    "archivo": mejor.nombre,
                    "ruta": mejor.ruta,
                    "de": mejor.de,
                    "mas": len(parecidos) - 1,
                    "en_copia": (mejor.de, mejor.ruta) not in faltan,
                    **({"deOtra": True} if papel.get("deOtra") else {}),
                }
            )
    return hallados
