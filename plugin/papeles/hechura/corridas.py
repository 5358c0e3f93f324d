"""Las corridas de una auditoría: cada vez que se hizo un papel, en qué va y cómo acabó."""

from collections.abc import Iterator, Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import en_json, escribir, escribir_json, leer_json, ruta_aparte
from expediente.archivos import leer as leer_archivo
from expediente.candado import candado
from expediente.numeros import carpeta_de_corrida, es_corrida


SE_QUITO = "Se quitó de la fila a petición."
SE_DETUVO = "Se detuvo a petición."
SE_CERRO = "Se cerró su legajo."
A_PETICION = (SE_QUITO, SE_DETUVO, SE_CERRO)
# Cómo quedó la que ya acabó, en otro archivo: de ella dependen su papel, su aprobación y el legajo.
_AL_ACABAR = "al_acabar.json"


def todas(trabajo: str | Path) -> Path:
    return Path(trabajo, "_control", "corridas")


def carpeta(trabajo: str | Path, corrida: str) -> Path:
    return carpeta_de_corrida(trabajo, corrida)


def errores(trabajo: str | Path, corrida: str) -> Path:
    """De qué se quejó lo que hacía el papel; no está si de nada."""
    return carpeta(trabajo, corrida) / "errores.txt"


def exigir(trabajo: str | Path) -> None:
    """Un disco desconectado no se vuelve a crear vacío por anotar algo en él."""
    if not Path(trabajo, "_control").is_dir():
        raise Falla("La carpeta de esa auditoría no está a la mano.")


def leer(trabajo: str | Path, corrida: str) -> dict[str, Any]:
    """En qué va. De lo que no es el nombre de una, nada: un renglón mal escrito no detiene a los demás."""
    if not es_corrida(corrida):
        return {}
    suya = carpeta(trabajo, corrida)
    try:
        estado = leer_json(suya / "estado.json")
    except Falla:
        # Por una dañada no se detiene el legajo ni el programa de toda la auditoría.
        estado = leer_json(suya / _AL_ACABAR)
        if estado is None:
            raise
    return estado if isinstance(estado, dict) else {}


def preparado(estado: Mapping[str, Any]) -> str | None:
    """Cuándo quedó su papel, que es el día que él dice; de las de antes, cuándo acabó."""
    return estado.get("preparado") or estado.get("fin")


def hacia_atras(trabajo: str | Path, corrida: str | None) -> Iterator[tuple[str, dict[str, Any]]]:
    """Esa y las anteriores del mismo papel, cada una con lo que se anotó de ella: de la que partió o, si se hizo desde el principio, la de entonces."""
    vistas = set[str]()
    while corrida and corrida not in vistas:
        vistas.add(corrida)
        estado = leer(trabajo, corrida)
        yield corrida, estado
        corrida = (estado.get("corrige") or estado.get("completa") or {}).get("de") or estado.get("la_de_antes")


def con_la_que_lo_hizo(trabajo: str | Path, papel: Mapping[str, Any]) -> dict[str, Any]:
    """
    Si lo último fue corregirlo, `hecho_en` es cuándo arrancó la corrida que lo hizo entero: una corrección no le pone más meses.
    `arranco` es cuándo salió de la fila la última, que se llama por cuándo entró, y `acabo`, cuándo quedó; `en_visita`, la que aquí
    estaba abierta al hacerlo entero. Del que lleva otra compu lo dice ella.
    """
    corrida, vistas = None if papel.get("de_otra") or papel.get("va_en_otra") else papel.get("corrida"), set()
    # Una dañada no detiene a los demás papeles.
    with suppress(Falla):
        suya = leer(trabajo, corrida) if corrida else {}
        papel = {
            **papel,
            **{campo: dicho for campo, dicho in (("arranco", suya.get("inicio")), ("acabo", preparado(suya))) if dicho},
        }
        while corrida and corrida not in vistas and (de := (leer(trabajo, corrida).get("corrige") or {}).get("de")):
            vistas.add(corrida)
            corrida = de
        entera = leer(trabajo, corrida) if corrida and vistas else suya
        if entera.get("en_visita"):
            papel = {**papel, "en_visita": entera["en_visita"]}
        if vistas:
            return {**papel, "hecho_en": entera.get("inicio") or corrida}
    return {**papel, "hecho_en": corrida} if vistas else {**papel}


def _apartar_si_se_dano(trabajo: Path, corrida: str) -> None:
    ruta = carpeta(trabajo, corrida) / "estado.json"
    try:
        leer_json(ruta)
    except Falla as falla:
        if isinstance(falla.__cause__, ValueError):
            escribir(ruta_aparte(trabajo, f"{corrida} estado.json"), leer_archivo(ruta))


def anotar(trabajo: str | Path, corrida: str, **campos: Any) -> dict[str, Any]:
    """Cambia esos campos y deja los demás, también los que anote la aplicación. None quita el suyo."""
    exigir(trabajo)
    with candado(Path(trabajo)):
        try:
            antes = leer(trabajo, corrida)
        except Falla as falla:
            # De la que no ha acabado, quien dice en qué va es la fila, y lo sabe todo: una dañada no la detiene para siempre.
            if "estado" not in campos or not isinstance(falla.__cause__, ValueError):
                raise
            antes = {}
        estado = {c: v for c, v in {**antes, "id": corrida, **campos}.items() if v is not None}
        if estado != antes:
            suya = carpeta(trabajo, corrida)
            _apartar_si_se_dano(Path(trabajo), corrida)
            escribir_json(suya / "estado.json", estado)
            if estado.get("fin"):
                escribir(suya / _AL_ACABAR, en_json(estado), asentar=False)
    return estado
