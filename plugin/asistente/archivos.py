"""Lo que una sesión hizo con un comando sale de sus borradores por aquí: a la mesa de su papel, a la persona o a las plantillas.

Sólo llega lo que puede abrir una persona sin que nada salga de su compu (`cimientos/formato/salida`), y nunca encima de lo que
alguien escribió.
"""

import os
from collections.abc import Callable, Iterator
from contextlib import suppress
from itertools import count, takewhile
from pathlib import Path

from cimientos.formato.salida import exigir
from expediente import Falla, alta, avance, mejoras
from expediente.archivos import copiar_entre, escribir, es_archivo, leer, sin_ligas
from expediente.campos import como_se_lee
from expediente.tiempos import ahora
from expediente.vedado import PARA_LA_PERSONA, de_borradores, parejo
from papeles.hechura import corridas, de_otro_papel, entregas
from papeles.revision.abierto import abierto

# Las que la mejora de un papel cambia.
PLANTILLAS = "_PLANTILLAS PREDETERMINADAS"
# La que trae macros se queda sin ellas.
_DE_PLANTILLA = {".xlsx": ".xlsx", ".xlsm": ".xlsx", ".docx": ".docx"}


def _dejar(archivo: str, casa: Path, lugar: Path, revisar: Callable[[Path], None]) -> None:
    """
    De los borradores a su lugar, sin seguir ninguna liga: un comando las cambia mientras tanto. `revisar` lo ve ya copiado, antes de
    que tome su nombre.
    """
    for dicha in de_borradores():
        with suppress(ValueError, FileNotFoundError):
            # Como la ve la sesión: completa, o desde ahí.
            ruta = Path(os.path.normpath(Path(dicha, archivo))).relative_to(dicha)
            with sin_ligas(Path(dicha), ruta.parent) as de:
                # Como lo escribió la sesión, ya sin las letras que no se ven.
                suyos = [uno for uno in os.listdir(de) if como_se_lee(uno) == ruta.name]
                if suyos and es_archivo(de, suyos[0]):
                    with sin_ligas(casa, lugar.parent, crear=True) as a:
                        copiar_entre(de, a, suyos[0], lugar.name, lambda llego: revisar(casa / lugar.parent / llego))
                    return
    raise Falla(f"En tus borradores no está “{archivo}”: sólo se lleva un archivo que esté ahí.")


def _su_nombre(trabajo: Path, corrida: str, nombre: str) -> str:
    """La marca es sólo del papel; lo que va con él queda en la carpeta de su área, junto a lo de los demás."""
    estado = corridas.leer(trabajo, corrida) if corrida else {}
    if not estado.get("papel") or entregas.se_llama_como(nombre, estado["papel"]):
        return nombre
    nombre = Path(nombre).stem.removesuffix(entregas.MARCA) + Path(nombre).suffix
    suyo = entregas.con_su_marca(nombre)
    if entregas.se_llama_como(suyo, estado["papel"]) and (entregas.mesa(trabajo, corrida) / suyo).exists():
        raise Falla(
            f"Así se llama tu papel, que ya está en tu mesa: si éste toma su lugar, déjalo como “{suyo}”; si va con él, ponle otro nombre,"
            f" como “Detalle de {nombre}”."
        )
    del_ano = avance.leer(trabajo, estado["ejercicio"])
    rubro = str(estado["rubro"])
    destino = entregas.carpeta_del_rubro(rubro, avance.nombre_del_rubro(del_ano, rubro), estado["ejercicio"])
    suyo = avance.buscar(del_ano, rubro, estado["papel"])
    demas = [uno for uno in del_ano["papeles"] if uno is not suyo]
    if de := de_otro_papel.de_otros(trabajo, destino, [nombre], estado, demas).get(nombre):
        otro = f"{Path(nombre).stem}, {entregas.nombre_de_archivo(estado['papel'])}{Path(nombre).suffix}"
        raise Falla(
            f"Así se llama algo de “{de}”, que se entrega en la misma carpeta: ponle otro nombre, como “{otro}”."
        )
    return nombre


def a_la_mesa(trabajo: Path, corrida: str, archivo: str, dicho: str | None) -> str:
    nombre = dicho or Path(archivo).name
    if Path(nombre).name != nombre or nombre.startswith("."):
        raise Falla("En tu mesa no hay carpetas: di sólo su nombre.", por="fuera")
    nombre = _su_nombre(trabajo, corrida, nombre)
    mesa = entregas.mesa(trabajo, corrida)
    tipo = Path(nombre).suffix.lower()
    _dejar(
        archivo, trabajo, mesa.relative_to(trabajo) / nombre, lambda llego: exigir(llego, tipo, ligas_a_la_vista=True)
    )
    return f"Ya está en tu mesa, y se entrega con tu papel: {mesa / nombre}."


def _es_de_alguien(trabajo: Path, lugar: Path) -> bool:
    """Ahí hay un archivo que ya no está como lo dejó una sesión, o que alguien tiene abierto."""
    ruta = trabajo / lugar
    if not os.path.lexists(ruta):
        return False
    return ruta.is_symlink() or not ruta.is_file() or abierto(ruta) or not mejoras.la_dejo_una_sesion(trabajo, lugar)


def _lugares(nombre: str) -> Iterator[Path]:
    """«Minuta.docx», «Minuta (2).docx»…"""
    suyo = Path(PARA_LA_PERSONA, nombre)
    return (suyo.with_stem(f"{suyo.stem}{f' ({n})' if n > 1 else ''}") for n in count(1))


def para_la_persona(trabajo: Path, archivo: str) -> str:
    """Lo que alguien le escribió a la de antes se queda, y la nueva va junto."""
    ocupados = [*takewhile(lambda lugar: _es_de_alguien(trabajo, lugar), _lugares(Path(archivo).name))]
    lugar = next(una for una in _lugares(Path(archivo).name) if una not in ocupados)
    otra = os.path.lexists(trabajo / lugar)

    def revisar(llego: Path) -> None:
        exigir(llego, lugar.suffix.lower(), ligas_a_la_vista=True)
        # Revisarlo puede tardar.
        if _es_de_alguien(trabajo, lugar):
            raise Falla(f"Alguien acaba de cambiar “{lugar.name}”: guárdalo otra vez, y la suya se queda.")

    _dejar(archivo, trabajo, lugar, revisar)
    mejoras.dejo(trabajo, lugar)
    dicho = f"Quedó en {trabajo / lugar}."
    if ocupados:
        return (
            f"{dicho} También se quedó {trabajo / ocupados[-1]}, que alguien cambió o tiene abierta: léela, porque lo que escribió ahí no"
            " está en la tuya. Dile a la persona las dos rutas completas, entre acentos graves, y en qué son distintas."
        )
    if otra:
        dicho += " Tomó el lugar de la que habías dejado con ese nombre: si era otra cosa, guárdala con otro."
    return f"{dicho} Dile a la persona esa ruta completa, entre acentos graves: en su chat se lee como su carpeta y su nombre."


def _quitar_lo_que_sale(plantilla: Path, tipo: str) -> list[str]:
    """La que dio una persona se estrena sin lo que no puede salir, y se dice."""
    from cimientos.formato.salida.quitar import quitar

    try:
        exigir(plantilla, tipo)
    except Falla as falla:
        if falla.por != "trae":
            raise
        try:
            return [*quitar(plantilla, tipo), "Díselo a la persona."]
        except Exception:  # Una que no se deja cambiar: quien la llevó sabe qué quitarle.
            raise falla from None
    return []


def _esta_guardada(trabajo: Path, plantilla: Path) -> bool:
    suyas = (
        una for mejora in mejoras.todas(trabajo).values() if "deshecho" not in mejora for una in mejora["versiones"]
    )
    return any(parejo(str(una.get("archivo"))) == parejo(str(plantilla)) for una in suyas)


def _guardar_la_que_esta(trabajo: Path, lugar: Path) -> list[str]:
    """La que llevó una sesión la puede poner bien otra; la de alguien más se cambia sólo si se puede deshacer."""
    if not (trabajo / lugar).exists() or _esta_guardada(trabajo, lugar):
        return []
    if not mejoras.la_dejo_una_sesion(trabajo, lugar):
        raise Falla(
            "Esa plantilla la puso una persona: antes de cambiarla, propón la mejora con `mejoras.py proponer` y, con el número que te dé,"
            " guárdala como está con `mejoras.py version`. Así se puede deshacer."
        )
    copia = mejoras.carpeta(trabajo, "plantillas") / f"{ahora().replace(':', '')} {lugar.name}"
    escribir(copia, leer(trabajo / lugar, trabajo))
    return [f"La que estaba quedó guardada en {copia}."]


def a_las_plantillas(trabajo: Path, archivo: str, plantilla: str) -> str:
    if Path(plantilla).suffix.lower() not in _DE_PLANTILLA:
        raise Falla("Una plantilla es un libro de Excel o un documento de Word.")
    lugar = Path(PLANTILLAS, plantilla.removeprefix(f"{PLANTILLAS}/"))
    lugar = lugar.with_suffix(_DE_PLANTILLA[lugar.suffix.lower()])
    if not (trabajo / lugar).exists():
        from fuentes.plantillas.puestas import se_llama_como

        papeles = avance.leer(trabajo, alta.ejercicio_actual(trabajo))["papeles"]
        if lugar.parent != Path(PLANTILLAS) or not any(
            se_llama_como(lugar, str(uno["rubro"]), uno["nombre"]) for uno in papeles
        ):
            raise Falla("Una plantilla nueva se llama como su papel en el alcance, sin carpeta: así sale con ella.")
    dicho = _guardar_la_que_esta(trabajo, lugar)

    def revisar(llego: Path) -> None:
        dicho.extend(_quitar_lo_que_sale(llego, lugar.suffix))
        exigir(llego, lugar.suffix)

    _dejar(archivo, trabajo, lugar, revisar)
    # La que se dio al último es la que vale, aunque el archivo sea de hace años.
    os.utime(trabajo / lugar)
    mejoras.dejo(trabajo, lugar)
    return " ".join([f"Quedó en {trabajo / lugar}.", *dicho])
