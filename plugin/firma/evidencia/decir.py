"""De dónde viene un documento lo dice quien lo abrió. Si con eso sube la evidencia de un papel ya aprobado, lo confirma una persona:
al aprobarlo se leyó otra.
"""

from collections.abc import Iterable
from pathlib import Path, PurePosixPath
from typing import Any

from dudas.cliente.palabras import enumerar, seguida
from expediente import avance, origenes, por_confirmar
from firma.evidencia.citado import Citado
from firma.evidencia.escrito import sin_extension
from firma.evidencia.fuerza import fuente


def _sube(lugar: str, antes: dict[str, Any] | None, dicho: dict[str, Any]) -> bool:
    def puntos(cual: dict[str, Any] | None, es_copia: bool) -> int:
        return int(fuente(lugar, cual, es_copia, None).get("puntos", 0))

    return any(puntos(dicho, es_copia) > puntos(antes, es_copia) for es_copia in (False, True))


def _aprobados_con(trabajo: Path, ejercicio: str) -> dict[str, list[str]]:
    """Por cada documento, los que lo citan."""
    aprobados = [uno for uno in avance.leer(trabajo, ejercicio)["papeles"] if uno.get("estado") == "revisado"]
    citan = Citado(trabajo, ejercicio).de(aprobados, completo=True)
    suyos: dict[str, list[str]] = {}
    for papel in aprobados:
        for lugar in {uno for lugares in citan.get(str(papel.get("corrida")), {}).values() for uno in lugares}:
            suyos.setdefault(lugar, []).append(f"“{papel['nombre']}”")
    return suyos


def anotar(trabajo: Path, ejercicio: str, dichos: Iterable[tuple[str, str, bool | None]]) -> dict[str, str]:
    """Por cada documento que le toca a una persona, el número de su tarjeta."""
    antes, dichos = origenes.leer(trabajo, ejercicio), [*dichos]
    suben = [uno for uno in dichos if _sube(uno[0], antes.get(uno[0]), origenes.dicho(*uno[1:]))]
    aprobados = _aprobados_con(trabajo, ejercicio) if suben else {}
    esperan = [uno for uno in suben if uno[0] in aprobados]
    origenes.anotar(trabajo, ejercicio, (uno for uno in dichos if uno not in esperan))
    return {uno[0]: _preguntar(trabajo, ejercicio, *uno, aprobados[uno[0]]) for uno in esperan}


def _preguntar(trabajo: Path, ejercicio: str, lugar: str, viene: str, copia: bool | None, aprobados: list[str]) -> str:
    nombre = f"“{sin_extension(PurePosixPath(lugar).name)}”"
    texto = fuente(lugar, origenes.dicho(viene, copia), copia is True, None)["texto"]
    lo_citan = "Lo cita {}, que ya está aprobado" if len(aprobados) == 1 else "Lo citan {}, que ya están aprobados"
    suya = por_confirmar.PorAnotar(
        f"De dónde viene {nombre}",
        f"{nombre}: {seguida(texto)} {lo_citan.format(enumerar(aprobados))}.",
        "semaforo",
        [
            "origen",
            f"--lugar={lugar}",
            f"--viene={viene}",
            *([] if copia is None else [f"--copia={'si' if copia else 'no'}"]),
        ],
        "",
        [{"cual": lugar}],
    )
    return por_confirmar.dejar(trabajo, ejercicio, "aprobar", suya)
