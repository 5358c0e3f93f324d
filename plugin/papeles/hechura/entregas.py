"""De la mesa de trabajo de una corrida a `entregas/`: cada archivo llega entero o no llega."""

import os
import re
import unicodedata
from collections.abc import Iterable, Mapping, Sequence
from contextlib import suppress
from io import BytesIO
from pathlib import Path
from typing import Any

from expediente import Falla, aprobaciones
from expediente.archivos import copiar_entre, es_archivo, escribir, leer, sin_ligas
from expediente.nombres import plano
from expediente.vedado import parejo
from papeles.hechura import corridas
from papeles.hechura.de_antes import lo_que_entrego
from papeles.revision.abierto import abierto

MARCA = " (AGENTE)"
# La del despacho, en la mesa: sin la marca, no se entrega.
PLANTILLA = "Plantilla.xlsx"
PLANTILLA_DE_WORD = "Plantilla.docx"
DE_OFFICE = {".xlsx", ".xlsm", ".docx"}
DE_PAPEL = {*DE_OFFICE, ".md"}


def mesa(trabajo: str | Path, corrida: str) -> Path:
    """Donde el asistente trabaja; lo que esté aquí todavía no se entrega."""
    return corridas.carpeta(trabajo, corrida) / "mesa"


def nombre_de_archivo(nombre: str) -> str:
    """Uno que acepten todos los discos, también el de Windows."""
    limpio = re.sub(r'[/\\:*?"<>|\x00-\x1f]+', " ", unicodedata.normalize("NFC", nombre))
    return " ".join(limpio.split()).strip(" .")[:120].rstrip(" .") or "Papel"


def carpeta_del_rubro(rubro: str, nombre: str, ejercicio: str) -> Path:
    """Relativa a la auditoría: `entregas/500 EFECTIVO EN CAJA Y BANCOS/2026`."""
    return Path("entregas", nombre_de_archivo(f"{rubro} {nombre}".upper()), ejercicio)


def terminados(trabajo: str | Path, corrida: str) -> list[str]:
    """Lo que el asistente dejó para entregar: el papel, marcado como suyo, y su nota de revisión."""
    with suppress(FileNotFoundError), os.scandir(mesa(trabajo, corrida)) as archivos:
        nombres = [a.name for a in archivos if a.is_file(follow_symlinks=False) and _entero(a.path)]
        # El papel al final: mientras no llega, no hay entrega.
        return sorted(
            (n for n in nombres if Path(n).suffix in DE_PAPEL and (_es_papel(n) or _es_nota(n))),
            key=lambda n: (_es_papel(n), n),
        )
    return []


def darle_su_nombre(trabajo: Path, corrida: str, papel: str) -> None:
    """El que hizo con un comando llegó a la mesa como él lo haya llamado. Si ahí no hay otro, es el papel."""
    with suppress(FileNotFoundError), os.scandir(mesa(trabajo, corrida)) as archivos:
        hay = [
            uno
            for uno in archivos
            if uno.is_file(follow_symlinks=False) and uno.name not in (PLANTILLA, PLANTILLA_DE_WORD)
        ]
        suyos = [uno for uno in hay if Path(uno.name).suffix in DE_OFFICE and _entero(uno.path)]
        if suyos and not hay_papel(uno.name for uno in hay):
            nombre = nombre_de_archivo(papel)
            hecho = max(suyos, key=lambda uno: (plano(Path(uno.name).stem) == plano(nombre), uno.stat().st_mtime)).name
            with sin_ligas(trabajo, Path("_control", "corridas", corrida, "mesa")) as de:
                os.rename(hecho, f"{nombre}{MARCA}{Path(hecho).suffix}", src_dir_fd=de, dst_dir_fd=de)


def _entero(ruta: str) -> bool:
    """Uno de Office a medio escribir no abre."""
    if Path(ruta).suffix == ".md":
        return os.path.getsize(ruta) > 0
    from zipfile import is_zipfile

    return is_zipfile(ruta)


def se_abre(entrega: Path) -> bool:
    """La que hoy retiene otro programa, o llegó dañada, no es que no diga ni cite nada."""
    with suppress(OSError):
        return sin_danos(entrega.suffix, entrega.read_bytes())
    return False


def sin_danos(tipo: str, dicho: bytes) -> bool:
    """Uno de Office con ceros a la mitad parece entero."""
    if tipo not in DE_OFFICE:
        return True
    from cimientos.formato.abrir import NO_SE_LEE, Comprimido

    with suppress(*NO_SE_LEE), Comprimido(BytesIO(dicho)) as partes:
        return partes.testzip() is None
    return False


def _es_papel(nombre: str) -> bool:
    return Path(nombre).stem.endswith(MARCA)


def _es_nota(nombre: str) -> bool:
    return nombre.startswith("REVISION_") and nombre.endswith(".md")


def hay_papel(nombres: Iterable[str]) -> bool:
    return any(map(_es_papel, nombres))


def entregar(trabajo: str | Path, corrida: str, nombres: Iterable[str], destino: str) -> None:
    """
    Se puede repetir: lo que ya se entregó no se toca. Lo que hubiera con ese nombre se guarda. De una carpeta que lleve a
    otro lado no se toma ni se deja nada.
    """
    casa, suya = Path(trabajo), Path("_control", "corridas", corrida)
    with (
        sin_ligas(casa, suya / "mesa", crear=True) as de,
        sin_ligas(casa, destino, crear=True) as a,
        sin_ligas(casa, suya / "entregado", crear=True) as copias,
    ):
        for nombre in nombres:
            if not es_archivo(de, nombre):
                continue
            # Una persona pudo haberlo corregido, también mientras el nuevo esperaba a entregarse: no se pierde.
            if es_archivo(a, nombre):
                with sin_ligas(casa, suya / "antes", crear=True) as antes:
                    copiar_entre(a, antes, nombre)
            # Con esta copia se sabe si después lo cambió alguien.
            if not es_archivo(copias, nombre):
                copiar_entre(de, copias, nombre)
            numero = os.open(nombre, os.O_RDONLY, dir_fd=de)
            try:
                os.fsync(numero)
            finally:
                os.close(numero)
            try:
                os.replace(nombre, nombre, src_dir_fd=de, dst_dir_fd=a)
            except OSError as error:
                # Windows no deja cambiar el que alguien tiene abierto.
                if not abierto(casa / destino / nombre):
                    raise
                programa = "Word" if nombre.endswith(".docx") else "Excel"
                frase = f"cierra “{nombre}” en {programa}: ya está la versión nueva"
                raise Falla(frase, por="abierto") from error


def copiar(de: Path, en: Path) -> None:
    """Ninguno de los dos por una liga."""
    escribir(en, leer(de), asentar=False)


def guardar_como_se_entrego(trabajo: str | Path, corrida: str, papel: Path) -> None:
    """
    Con esta copia se sabe si después lo cambió alguien. No es el mismo archivo con otro nombre: hay
    programas que escriben encima del que abren.
    """
    copia = como_se_entrego(trabajo, corrida, papel.name)
    if not copia.exists():
        copiar(papel, copia)


def como_se_entrego(trabajo: str | Path, corrida: str, nombre: str) -> Path:
    return corridas.carpeta(trabajo, corrida) / "entregado" / nombre


def _nombrados(trabajo: str | Path, corrida: str) -> list[str]:
    """
    Lo que se aprobó de ella es lo que nombra su sello; lo que no aprueba nadie, lo que dice haber entregado. Primero su papel.
    """
    dichos = aprobaciones.lo_que_se_aprobo(Path(trabajo), corrida)
    if dichos is None:
        estado = corridas.leer(trabajo, corrida)
        dichos = estado.get("entrega")
        if estado and not isinstance(dichos, list):
            dichos = lo_que_entrego(Path(trabajo), corridas.carpeta(trabajo, corrida), estado)
        dichos = dichos or []
    return sorted((str(dicho) for dicho in dichos if "\0" not in str(dicho)), key=lambda dicho: not _es_papel(dicho))


def _en_entregas(trabajo: str | Path, dicho: str) -> Path | None:
    """Si sigue ahí, y no es una liga a otro lado."""
    ruta = Path(os.path.realpath(Path(trabajo, dicho)))
    return ruta if ruta.is_relative_to(os.path.realpath(Path(trabajo, "entregas"))) and ruta.is_file() else None


def entregados(trabajo: str | Path, corrida: str | None) -> list[Path]:
    """Todo lo que entregó esa corrida, y lo que aprueba quien la aprueba: primero su papel. Sólo lo que sigue en `entregas/`."""
    dichos = _nombrados(trabajo, corrida) if corrida else []
    return [ruta for dicho in dichos if (ruta := _en_entregas(trabajo, dicho))]


def falta_algo(trabajo: Path, corrida: str | None) -> bool:
    """Aquí no está todo lo que entregó, o ni siquiera dice qué."""
    with suppress(Falla):
        dichos = _nombrados(trabajo, corrida) if corrida else []
        return not dichos or not all(_en_entregas(trabajo, dicho) for dicho in dichos)
    return True


def _se_llaman(papel: str) -> set[str]:
    """Su papel y su nota, sin la clase de archivo."""
    return {parejo(f"{nombre_de_archivo(papel)}{MARCA}"), parejo(f"REVISION_{nombre_de_archivo(papel)}")}


def exigir_su_archivo(papel: Mapping[str, Any], todos: Sequence[Mapping[str, Any]]) -> None:
    """Dos de un área con el mismo archivo: el segundo en entregarse tomaría el lugar del primero."""
    suyos = _se_llaman(str(papel["nombre"]))
    for otro in todos:
        if (
            otro is not papel
            and str(otro.get("rubro")) == str(papel["rubro"])
            and _se_llaman(str(otro.get("nombre", ""))) == suyos
        ):
            raise Falla(
                f"“{papel['nombre']}” quedaría en el mismo archivo que “{otro['nombre']}”. Si es el mismo papel, llámalo igual; si es"
                " otro, ponle al principio una palabra que lo distinga."
            )


def sin_lo_de_otros(
    trabajo: Path, nombres: list[str], destino: Path, suyo: dict[str, Any], demas: Sequence[Mapping[str, Any]]
) -> list[str]:
    """De lo que dejó un papel, lo que se puede entregar: con el nombre de otro, se llevaría lo que ése entregó."""
    casa = Path(os.path.realpath(trabajo / destino))
    ajenos: set[str] = set()
    for otro in demas:
        if str(otro.get("rubro")) == str(suyo["rubro"]):
            ajenos |= _se_llaman(str(otro.get("nombre", "")))
        # De uno de antes puede ya no saberse qué entregó.
        with suppress(Falla, OSError):
            ajenos |= {parejo(ruta.stem) for ruta in entregados(trabajo, otro.get("corrida")) if ruta.parent == casa}
    ajenos -= _se_llaman(str(suyo["papel"]))
    return [nombre for nombre in nombres if parejo(Path(nombre).stem) not in ajenos]


def papel_de(trabajo: str | Path, corrida: str | None) -> Path | None:
    """
    El archivo que es ese papel: el que se abre, se compara, se aprueba y se sella. Si ya no está, ninguno: otro que también
    entregó no es él.
    """
    primero = next(iter(_nombrados(trabajo, corrida)), "") if corrida else ""
    return _en_entregas(trabajo, primero) if _es_papel(primero) else None


def donde_estaba(trabajo: str | Path, corrida: str) -> str | None:
    """La carpeta en que se entregó su papel: quien lo movió sabe a dónde regresarlo."""
    primero = next(iter(_nombrados(trabajo, corrida)), "")
    return Path(primero).parent.as_posix() if _es_papel(primero) else None


def con_su_ultima_entrega(trabajo: str | Path, papel: Mapping[str, Any]) -> dict[str, Any]:
    """El que se corrige, se completa o se rehace, con la corrida de su última entrega: mientras no haya otra, dice lo que decía."""
    de = None if papel.get("de_otra") else papel.get("corrida")
    corrida = next((una for una, suya in corridas.hacia_atras(trabajo, de) if suya.get("entrega")), None)
    return {**papel, "estado": "por_corregir", "corrida": corrida} if corrida and corrida != de else {**papel}


def ya_se_entrego(trabajo: str | Path, papel: Mapping[str, Any]) -> bool:
    """Aunque hoy se corrija, se haga otra vez o le falte un dato. Del que lleva otra compu, lo que ella dice."""
    de = None if papel.get("de_otra") or papel.get("va_en_otra") else papel.get("corrida")
    dicho = papel.get("corregir") or papel.get("hecho_en")
    return bool(dicho) or any(suya.get("entrega") for _, suya in corridas.hacia_atras(trabajo, de))


def entrego_papel(trabajo: str | Path, corrida: str | None) -> bool:
    """También si su archivo ya no está."""
    return bool(corrida) and hay_papel(_nombrados(trabajo, str(corrida)))
