"""Lo aprobado sigue aprobado mientras sea lo que se aprobó: de cada entrega queda su huella en el sello, y una copia.

Un papel que alguien cambió después cuenta como listo, dice de cuándo era lo aprobado y se aprueba otra vez. La versión
aprobada se queda donde estaba en el legajo.
"""

from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, aprobaciones, avance, sellos
from expediente.dias import dia, larga
from papeles.hechura import corridas, entregas
from papeles.revision.huellas import es_la_misma, huella


def _copia(trabajo: Path, corrida: str, suya: str, nombre: str) -> Path:
    return corridas.carpeta(trabajo, corrida) / "aprobado" / f"{suya[:12]} {nombre}"


def lo_entregado(trabajo: Path, corrida: str) -> dict[str, str]:
    """La huella de cada archivo que entregó: es lo que se aprueba."""
    casa = trabajo.resolve()
    return {ruta.relative_to(casa).as_posix(): huella(ruta) for ruta in entregas.entregados(trabajo, corrida)}


def guardar(trabajo: Path, corrida: str, entregado: dict[str, str]) -> None:
    """Con estas copias se sabe si después lo cambió alguien, y qué."""
    for relativa, suya in entregado.items():
        if not version_aprobada(trabajo, corrida, relativa, suya) and huella(trabajo / relativa) == suya:
            copia = _copia(trabajo, corrida, suya, Path(relativa).name)
            copia.parent.mkdir(parents=True, exist_ok=True)
            entregas.copiar(trabajo / relativa, copia)


def version_aprobada(trabajo: Path, corrida: str, relativa: str, suya: str) -> Path | None:
    """La copia de lo que se aprobó, si sigue siendo eso."""
    nombre = Path(relativa).name
    for copia in (_copia(trabajo, corrida, suya, nombre), entregas.como_se_entrego(trabajo, corrida, nombre)):
        with suppress(Falla):
            if copia.is_file() and huella(copia) == suya:
                return copia
    return None


def _sigue(trabajo: Path, corrida: str, aprobado: dict[str, str]) -> bool:
    """Falla si alguno no se deja leer."""
    casa = trabajo.resolve()
    try:
        hoy = {ruta.relative_to(casa).as_posix() for ruta in entregas.entregados(trabajo, corrida)}
    except Falla:
        return False  # Ya no se sabe qué entregó: no es lo que se aprobó.
    return hoy == aprobado.keys() and all(
        huella(casa / relativa) == suya
        or ((antes := version_aprobada(trabajo, corrida, relativa, suya)) and es_la_misma(antes, casa / relativa))
        for relativa, suya in aprobado.items()
    )


def cambiados(trabajo: Path, ejercicio: str, papeles: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """Los aprobados que ya no son lo que se aprobó, cada uno con lo que se aprobó de él."""
    selladas = aprobaciones.selladas(trabajo) or {}
    hallados = []
    for papel in papeles:
        suya = selladas.get(aprobaciones.llave(ejercicio, papel, papel.get("aprobacion")))
        if papel.get("estado") != "revisado" or not suya or not suya.get("entregado"):
            continue
        try:
            sigue = _sigue(trabajo, str(papel["corrida"]), suya["entregado"])
        except Falla:
            continue  # Alguien lo está guardando: no se sabe todavía.
        if not sigue:
            hallados.append({"papel": papel, "entregado": suya["entregado"]})
    return hallados


def nota_de_cambio(aprobacion: dict[str, Any]) -> str:
    cuando = dia(str(aprobacion.get("fecha")))
    el = f" el {larga(cuando)}" if cuando else ""
    return f"Cambió después de que {aprobacion.get('quien')} lo aprobó{el}: revísalo y apruébalo otra vez."


def como_listo(papel: dict[str, Any]) -> None:
    """Deja de contar como aprobado y dice por qué."""
    aprobacion = papel.pop("aprobacion", {})
    papel.update(estado="listo", nota=nota_de_cambio(aprobacion))


def leer(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """El avance, con lo aprobado que cambió como listo."""
    del_ano = avance.leer(trabajo, ejercicio)
    for uno in cambiados(trabajo, ejercicio, del_ano["papeles"]):
        como_listo(uno["papel"])
    return del_ano


def sellar(
    trabajo: Path, ejercicio: str, aprobacion: dict[str, Any], nota: str, cuando: dict[str, str], *, primera: bool
) -> None:
    """El sello de una aprobación: dice de qué archivos es, uno por uno, y si es la primera de dos firmas."""
    corrida = str(aprobacion.get("corrida"))
    entregado = lo_entregado(trabajo, corrida)
    guardar(trabajo, corrida, entregado)
    que = {"ejercicio": ejercicio, "aprobacion": aprobacion, "nota": nota, "entregado": entregado}
    sellos.sellar(
        trabajo, "aprobar", aprobacion["quien"], {**que, **({"primera": True} if primera else {})}, cuando=cuando
    )
