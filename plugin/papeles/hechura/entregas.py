"""De la mesa de trabajo de una corrida a `entregas/`: cada archivo llega entero o no llega."""

import os
import re
import unicodedata
from collections.abc import Iterable, Mapping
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


def se_entrega(nombre: str) -> bool:
    """De lo que hay en una mesa. La plantilla está ahí para llenarse."""
    from cimientos.formato.salida import TIPOS

    return (
        Path(nombre).suffix.lower() in (*TIPOS, ".xlsm")
        and not nombre.startswith((".", "~$"))
        and nombre not in (PLANTILLA, PLANTILLA_DE_WORD)
    )


def terminados(trabajo: str | Path, corrida: str) -> list[str]:
    """Lo que el asistente dejó para entregar: el papel, su nota de revisión y lo que va con ellos."""
    with suppress(FileNotFoundError), os.scandir(mesa(trabajo, corrida)) as archivos:
        nombres = sorted(
            a.name for a in archivos if a.is_file(follow_symlinks=False) and se_entrega(a.name) and _entero(a.path)
        )
        # El papel al final: mientras no llega, no hay entrega.
        return [*reversed(_el_papel_primero(nombres, str(corridas.leer(trabajo, corrida).get("papel") or "")))]
    return []


def darle_su_nombre(trabajo: Path, corrida: str, papel: str) -> None:
    """El que hizo con un comando llegó a la mesa como él lo haya llamado. Es el que se le parece o, si no hay nada más, ése."""
    with suppress(FileNotFoundError), os.scandir(mesa(trabajo, corrida)) as archivos:
        hay = [uno for uno in archivos if uno.is_file(follow_symlinks=False) and se_entrega(uno.name)]
        hay = [uno for uno in hay if not es_nota(uno.name)]
        nombre = nombre_de_archivo(papel)
        suyos = [uno for uno in hay if len(hay) == 1 or plano(Path(uno.name).stem) == plano(nombre)]
        suyos = [uno for uno in suyos if Path(uno.name).suffix in DE_OFFICE and _entero(uno.path)]
        if suyos and not hay_papel(uno.name for uno in hay):
            hecho = max(suyos, key=lambda uno: uno.stat().st_mtime).name
            with sin_ligas(trabajo, Path("_control", "corridas", corrida, "mesa")) as de:
                os.rename(hecho, f"{nombre}{MARCA}{Path(hecho).suffix}", src_dir_fd=de, dst_dir_fd=de)


def _entero(ruta: str) -> bool:
    """Uno de Office a medio escribir no abre."""
    if Path(ruta).suffix.lower() not in DE_OFFICE:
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
    from cimientos.formato.comprimido import NO_SE_LEE, Comprimido

    with suppress(*NO_SE_LEE), Comprimido(BytesIO(dicho)) as partes:
        return partes.testzip() is None
    return False


def con_su_marca(nombre: str) -> str:
    return f"{Path(nombre).stem}{MARCA}{Path(nombre).suffix}"


def no_salen(trabajo: str | Path, corrida: str, nombres: list[str]) -> dict[str, str]:
    """
    Lo que se queda en la mesa, y por qué: el papel como estaba antes de escribirse otra vez, y los textos hechos a mano que, al
    abrirlos, se traerían algo de internet. Su nota se lee en la aplicación.
    """
    from cimientos.formato.salida import exigir

    malos = {nombre: "el papel se escribió después" for nombre in nombres if con_su_marca(nombre) in nombres}
    for nombre in (uno for uno in nombres if uno.endswith(".md") and not es_nota(uno)):
        try:
            exigir(mesa(trabajo, corrida) / nombre, ".md")
        except Falla as falla:
            malos[nombre] = str(falla)
    return malos


def _es_papel(nombre: str) -> bool:
    return Path(nombre).stem.endswith(MARCA)


def es_nota(nombre: str) -> bool:
    return nombre.startswith("REVISION_") and nombre.endswith(".md")


def hay_papel(nombres: Iterable[str]) -> bool:
    return any(map(_es_papel, nombres))


def se_llama_como(nombre: str, papel: str) -> bool:
    """Es el archivo de ese papel."""
    return parejo(Path(nombre).stem) == parejo(f"{nombre_de_archivo(papel)}{MARCA}")


def _el_papel_primero(nombres: Iterable[str], papel: str) -> list[str]:
    """El que se llama como él; de uno de antes, que pudo llamarse de otro modo, el que lleva la marca."""
    return sorted(nombres, key=lambda nombre: (not se_llama_como(nombre, papel), not _es_papel(nombre)))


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
                programa = {".docx": " en Word", ".xlsx": " en Excel", ".csv": " en Excel"}.get(Path(nombre).suffix, "")
                frase = f"cierra “{nombre}”{programa}: ya está la versión nueva"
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
    if que := aprobaciones.lo_que_se_aprobo(Path(trabajo), corrida):
        papel, dichos = que["aprobacion"].get("papel"), [*que["entregado"], *que.get("apoyo", {})]
    else:
        estado = corridas.leer(trabajo, corrida)
        papel, dichos = estado.get("papel"), estado.get("entrega")
        if estado and not isinstance(dichos, list):
            dichos = lo_que_entrego(Path(trabajo), corridas.carpeta(trabajo, corrida), estado)
    return _el_papel_primero((str(dicho) for dicho in dichos or [] if "\0" not in str(dicho)), str(papel or ""))


def su_apoyo(trabajo: str | Path, corrida: str | None) -> list[str]:
    """Lo que va con el papel y no es él ni su nota, siga ahí o no: como sus fuentes, lo sostiene, y no es lo que se aprueba."""
    dichos = [*map(Path, _nombrados(trabajo, corrida))] if corrida else []
    papel = dichos[0].stem if dichos and _es_papel(dichos[0].name) else ""
    return [uno.as_posix() for uno in dichos if uno.stem != papel and not es_nota(uno.name)]


def _en_entregas(trabajo: str | Path, dicho: str) -> Path | None:
    """Si sigue ahí, y no es una liga a otro lado."""
    ruta = Path(os.path.realpath(Path(trabajo, dicho)))
    return ruta if ruta.is_relative_to(os.path.realpath(Path(trabajo, "entregas"))) and ruta.is_file() else None


def entregados(trabajo: str | Path, corrida: str | None) -> list[Path]:
    """Todo lo que entregó esa corrida: primero su papel. Sólo lo que sigue en `entregas/`."""
    dichos = _nombrados(trabajo, corrida) if corrida else []
    return [ruta for dicho in dichos if (ruta := _en_entregas(trabajo, dicho))]


def lo_que_se_aprueba(trabajo: str | Path, corrida: str | None) -> list[Path]:
    """Su papel y su nota."""
    aparte = {_en_entregas(trabajo, dicho) for dicho in su_apoyo(trabajo, corrida)}
    return [ruta for ruta in entregados(trabajo, corrida) if ruta not in aparte]


def falta_algo(trabajo: Path, corrida: str | None) -> bool:
    """Aquí no está todo lo que se aprueba de ella, o ni siquiera dice qué entregó."""
    with suppress(Falla):
        van = su_apoyo(trabajo, corrida)
        dichos = [dicho for dicho in _nombrados(trabajo, corrida) if dicho not in van] if corrida else []
        return not dichos or not all(_en_entregas(trabajo, dicho) for dicho in dichos)
    return True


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
