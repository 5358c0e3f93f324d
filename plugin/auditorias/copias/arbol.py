"""Qué hay en una carpeta, de una sola pasada: en las de una nube o de red, preguntar es lo que tarda."""

import os
import re
from typing import NamedTuple

from cimientos.de_nadie import es_de_nadie

# Tamaño y fecha. La fecha va en unidades que todos los discos guardan, para poder compararla.
Ficha = list[int]
# Lo que las compus del equipo se dicen ahí: no es de lo que el equipo reunió.
DE_VAREMO = "Varemo (para el equipo)"
# El de Varemo: sus papeles citarían a sus propias copias. Elegido como el del año pasado, sí se lee.
LEGAJO_DE_VAREMO = re.compile(r"Legajo .+ \(Varemo\)")
# Un archivo de varios bloques que no ocupa ninguno está en la nube; la Mac además lo marca.
BLOQUE = 4096
SIN_BAJAR = 0x40000000
CON_MARCAS = hasattr(os.stat_result, "st_flags")
# Las veces que se vuelve a empezar si la carpeta cambia mientras se lee.
VUELTAS = 4

LIGA_A_CARPETA = "es una liga a otra carpeta"
LIGA_A_ARCHIVO = "es una liga a un archivo de otra carpeta"
LIGA_ROTA = "es una liga que ya no lleva a ningún lado"
NO_ES_ARCHIVO = "no es un archivo que se pueda copiar"


class Arbol(NamedTuple):
    """Las carpetas se nombran desde la raíz y acaban en `/`; la raíz es el texto vacío."""

    carpetas: dict[str, dict[str, Ficha]]
    # Los que viven sólo en la nube.
    en_la_nube: set[str]
    # Lo que no se copia, con su porqué: ligas que llevan afuera o a ningún lado, y lo que no es un archivo.
    ajenos: dict[str, str]
    # Carpetas que no se dejaron leer: de ellas no se sabe qué hay.
    ilegibles: list[str]


def esta_sin_bajar(datos: os.stat_result) -> bool:
    """Vive sólo en la nube: leerlo lo bajaría."""
    return (not datos.st_blocks and datos.st_size > BLOQUE) or bool(
        CON_MARCAS and getattr(datos, "st_flags") & SIN_BAJAR
    )


def ficha(datos: os.stat_result) -> Ficha:
    return [datos.st_size, datos.st_mtime_ns // 100]


def _por_que_no_va(entrada: os.DirEntry[str], raiz: str) -> str | None:
    """Lo que una liga señala adentro de la misma carpeta ya se copia en su lugar."""
    if not entrada.is_symlink():
        return NO_ES_ARCHIVO
    lugar = os.path.realpath(entrada.path)
    if not os.path.exists(lugar):
        return LIGA_ROTA
    if os.path.commonpath([lugar, raiz]) == raiz:
        return None
    return LIGA_A_CARPETA if os.path.isdir(lugar) else LIGA_A_ARCHIVO


def _no_es_de_aqui(nombre: str, con_legajos: bool) -> bool:
    # A la que queda repetida, el sincronizador le agrega algo: «Legajo 2026 (Varemo) (1)».
    return nombre.startswith(DE_VAREMO) or (not con_legajos and bool(LEGAJO_DE_VAREMO.match(nombre)))


def _una_vuelta(raiz: str, con_legajos: bool) -> tuple[Arbol, list[str]]:
    """Contesta también las carpetas en las que algo se fue mientras se leían."""
    arbol = Arbol({}, set(), {}, [])
    movidas = []
    pendientes = [""]
    while pendientes:
        dentro = pendientes.pop()
        archivos: dict[str, Ficha] = {}
        try:
            with os.scandir(os.path.join(raiz, dentro)) as entradas:
                for entrada in entradas:
                    nombre = entrada.name
                    if es_de_nadie(nombre):
                        continue
                    if entrada.is_dir(follow_symlinks=False):
                        if dentro or not _no_es_de_aqui(nombre, con_legajos):
                            pendientes.append(f"{dentro}{nombre}/")
                    elif entrada.is_file(follow_symlinks=False):
                        datos = entrada.stat(follow_symlinks=False)
                        archivos[nombre] = [datos.st_size, datos.st_mtime_ns // 100]
                        if esta_sin_bajar(datos):
                            arbol.en_la_nube.add(dentro + nombre)
                    elif por := _por_que_no_va(entrada, raiz):
                        arbol.ajenos[dentro + nombre] = por
        except FileNotFoundError:
            if not dentro and not os.path.isdir(raiz):
                raise
            movidas.append(dentro)
        except OSError:
            if not dentro:
                raise
            arbol.ilegibles.append(dentro)
        arbol.carpetas[dentro] = archivos
    return arbol, movidas


def recorrer(raiz: str, con_legajos: bool = False) -> Arbol:
    """
    Falla con OSError si la carpeta misma no se deja leer. Si algo se va mientras, la recorre otra vez: a
    medias, lo que no se alcanzó a ver parecería que ya no está.
    """
    raiz = os.path.realpath(raiz)
    arbol, movidas = _una_vuelta(raiz, con_legajos)
    for _ in range(VUELTAS - 1):
        if not movidas:
            return arbol
        arbol, movidas = _una_vuelta(raiz, con_legajos)
    arbol.ilegibles.extend(movidas)
    return arbol


def nombres(carpeta: str) -> tuple[set[str], list[str]]:
    """Sólo los nombres, que casi no cuestan: los de sus archivos y los de sus carpetas."""
    archivos, carpetas = set(), []
    with os.scandir(carpeta) as entradas:
        for entrada in entradas:
            if entrada.is_dir(follow_symlinks=False):
                carpetas.append(entrada.name)
            else:
                archivos.add(entrada.name)
    return archivos, carpetas
