"""Lo aprobado sigue aprobado mientras sea lo que se aprobó: de cada entrega queda su huella en el sello, y una copia.

Un papel que alguien cambió después cuenta como listo, dice de cuándo era lo aprobado y se aprueba otra vez. La versión
aprobada se queda donde estaba en el legajo.
"""

from collections.abc import Iterable, Iterator, Mapping
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any, Literal

from expediente import Falla, aprobaciones, avance, sellos
from expediente.archivos import escribir
from expediente.del_ano import DelAno
from expediente.dias import dia, larga
from expediente.papel import Firma, Papel
from expediente.sellos import Momento
from expediente.tiempos import la_que_sigue
from papeles.hechura import entregas
from papeles.revision import apoyo
from papeles.revision.huellas import dicen_lo_mismo, huella
from papeles.revision.versiones import copia_de, guardar, version_aprobada


def lo_entregado(trabajo: Path, corrida: str) -> dict[str, str]:
    """La huella de lo que se aprueba: su papel y su nota."""
    casa = trabajo.resolve()
    return {ruta.relative_to(casa).as_posix(): huella(ruta) for ruta in entregas.lo_que_se_aprueba(trabajo, corrida)}


def lo_firmado(trabajo: Path, corrida: str, firma: dict[str, Any]) -> dict[str, str]:
    """Lo que entregó, como estaba al firmarse. De una que no se selló aquí sólo se sabe la huella del papel."""
    entregado = lo_entregado(trabajo, corrida)
    suya = firma.get("huella")
    # A veces se anotaba la de algo que va con él.
    if not entregado or not suya or suya in (*entregado.values(), *apoyo.como_esta(trabajo, corrida).values()):
        return entregado
    # Si desde entonces lo cambió alguien, lo aprobado es lo de antes.
    return {**entregado, next(iter(entregado)): suya}


def cambiar_sin_decir_otra_cosa(trabajo: Path, corrida: str, suyo: Path, nuevo: bytes) -> None:
    """
    Sólo cambió cómo se ve, y no lo cambió nadie. Lo que una persona aprobó viendo la versión de antes, y viene en camino,
    es lo mismo.
    """
    copia = entregas.como_se_entrego(trabajo, corrida, suyo.name)
    antes = huella(copia)
    aparte = copia_de(trabajo, corrida, antes, suyo.name)
    if not aparte.exists():
        entregas.copiar(copia, aparte)
    sellos.anotar_comparados(antes, sha256(nuevo).hexdigest(), True, sellos.DECIDIDO)
    # La copia, al final: si algo lo corta antes, se sabe que falta.
    escribir(suyo, nuevo)
    escribir(copia, nuevo)


def dice_lo_mismo(trabajo: Path, corrida: str, antes: dict[str, str], hoy: dict[str, str]) -> bool:
    """Si lo entregado dice lo que decía, por sus huellas de entonces y de ahora. Falla si alguno no se deja leer."""
    # Antes se comparaba también lo que va con él.
    antes = {relativa: suya for relativa, suya in antes.items() if relativa not in entregas.su_apoyo(trabajo, corrida)}
    return hoy.keys() == antes.keys() and all(
        hoy[relativa] == suya
        or (
            (copia := version_aprobada(trabajo, corrida, relativa, suya))
            and dicen_lo_mismo(copia, suya, trabajo / relativa, hoy[relativa])
        )
        for relativa, suya in antes.items()
    )


def _sigue(trabajo: Path, corrida: str, aprobado: dict[str, str]) -> bool:
    try:
        entregas.entregados(trabajo, corrida)
    except Falla:
        return False  # Ya no se sabe qué entregó: no es lo que se aprobó.
    return dice_lo_mismo(trabajo, corrida, aprobado, lo_entregado(trabajo, corrida))


def _campo(papel: Mapping[str, Any]) -> Literal["primera_firma", "aprobacion"]:
    return "primera_firma" if papel.get("estado") == "listo" else "aprobacion"


def firma_de(papel: Mapping[str, Any]) -> dict[str, Any]:
    return papel.get(_campo(papel)) or {}


def comprobar(
    trabajo: Path, ejercicio: str, papeles: Iterable[Papel]
) -> tuple[list[dict[str, Any]], list[dict[str, Any]]]:
    """Los firmados que ya no son lo que se firmó, cada uno con lo que se firmó de él; y los que no se pudo saber."""
    firmados = aprobaciones.vigentes(trabajo, ejercicio) or {}
    hallados, sin_saber = [], []
    for papel in papeles:
        suya = firmados.get(aprobaciones.llave(ejercicio, papel, papel.get(_campo(papel))))
        if papel.get("estado") not in ("revisado", "listo") or not suya:
            continue
        corrida, aprobado = str(papel.get("corrida")), suya.get("entregado")
        try:
            if aprobado is None:
                # No estaba completo al recibirlo: sólo se sabe lo que diga su firma.
                if not suya["aprobacion"].get("huella") or not entregas.entrego_papel(trabajo, corrida):
                    raise Falla("No se sabe qué entregó.")
                if not entregas.papel_de(trabajo, corrida):
                    continue  # Alguien lo movió antes de que llegara aquí, o viene en camino: no cambió.
                aprobado = lo_firmado(trabajo, corrida, suya["aprobacion"])
            sigue = _sigue(trabajo, corrida, aprobado)
        except Exception:  # Alguien lo está guardando, o está dañado: los demás se revisan igual.
            sin_saber.append(papel)
            continue
        if not sigue:
            hallados.append({"papel": papel, "entregado": aprobado})
    return hallados, sin_saber


def cambiados(trabajo: Path, ejercicio: str, papeles: Iterable[Papel]) -> list[dict[str, Any]]:
    return comprobar(trabajo, ejercicio, papeles)[0]


def nota_de_cambio(papel: Mapping[str, Any], ya_se_cerro: bool = False) -> str:
    firma = firma_de(papel)
    cuando = dia(str(firma.get("fecha")))
    el = f" el {larga(cuando)}" if cuando else ""
    cambio = f"Cambió después de que {firma.get('quien') or 'alguien'} lo aprobó{el}"
    return (
        f"{cambio}. El legajo se cerró con lo que se aprobó."
        if ya_se_cerro
        else f"{cambio}: falta revisarlo y aprobarlo otra vez."
    )


def con_otro_apoyo(trabajo: Path, papeles: Iterable[Papel]) -> Iterator[tuple[Papel, str]]:
    """Los aprobados a los que alguien les cambió lo que va con ellos, y su nota: siguen aprobados, como si cambia una fuente."""
    for papel in (uno for uno in papeles if firma_de(uno)):
        with suppress(Falla, OSError):
            if cuales := apoyo.que_cambio(trabajo, str(papel.get("corrida"))):
                nombres = ", ".join(f"“{uno}”" for uno in cuales)
                quien = firma_de(papel).get("quien") or "alguien"
                dicho = f"Cambió lo que va con él ({nombres}) después de que {quien} lo aprobó. El legajo conserva lo aprobado y, junto, lo de hoy."
                yield papel, f"{dicho} {papel.get('nota') or ''}".strip()


def como_listo(papel: Papel) -> None:
    """
    Deja de contar como aprobado y dice por qué. Está así desde después de esa firma: quien la puso viendo su copia sabe que no
    era de esta versión.
    """
    nota = nota_de_cambio(papel)
    firma = papel.pop(_campo(papel), None)
    desde = max(str(papel.get("desde") or ""), la_que_sigue(str(firma.get("fecha") if firma else None)))
    papel.update(estado="listo", nota=nota)
    if desde:
        papel["desde"] = desde


def _hecho_despues(trabajo: Path, ejercicio: str, papeles: Iterable[Papel]) -> None:
    """Lo mismo el que se volvió a hacer: el reloj de esta compu puede ir atrás de la hora con que se aprobó el de antes."""
    ultimas = {cual[:3]: cual[-1] for cual in aprobaciones.selladas(trabajo, ejercicio) or ()}
    for papel in papeles:
        firmado = ultimas.get(aprobaciones.llave(ejercicio, papel, None)[:3])
        desde = papel.get("desde")
        if firmado and desde and papel["estado"] == "listo" and not firma_de(papel):
            papel["desde"] = max(desde, la_que_sigue(firmado))


def leer(trabajo: Path, ejercicio: str) -> DelAno:
    """El avance, con lo aprobado que cambió como listo. Con el legajo cerrado sigue aprobado, y sólo se dice."""
    del_ano = avance.leer(trabajo, ejercicio)
    ya_se_cerro = not avance.sigue_abierto(del_ano)
    for uno in cambiados(trabajo, ejercicio, del_ano["papeles"]):
        if ya_se_cerro:
            uno["papel"]["nota"] = nota_de_cambio(uno["papel"], ya_se_cerro)
        else:
            como_listo(uno["papel"])
    for papel, nota in con_otro_apoyo(trabajo, del_ano["papeles"]):
        papel["nota"] = nota
    _hecho_despues(trabajo, ejercicio, del_ano["papeles"])
    return del_ano


def sellar(
    trabajo: Path,
    ejercicio: str,
    aprobacion: Firma,
    nota: str,
    entregado: dict[str, str],
    *,
    primera: bool,
) -> None:
    """El sello de una aprobación: dice de qué archivos es, uno por uno, y si es la primera de dos firmas."""
    corrida = str(aprobacion.get("corrida"))
    guardar(trabajo, corrida, entregado)
    suyo = apoyo.como_esta(trabajo, corrida)
    guardar(trabajo, corrida, suyo)
    que = {"ejercicio": ejercicio, "aprobacion": aprobacion, "nota": nota, "entregado": entregado}
    que |= {"apoyo": suyo} if suyo else {}
    cuando: Momento = {"fecha": aprobacion["fecha"], "fecha_de": aprobacion["fecha_de"]}
    sellos.sellar(
        trabajo, "aprobar", aprobacion["quien"], {**que, **({"primera": True} if primera else {})}, cuando=cuando
    )
