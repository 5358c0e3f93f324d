"""La copia de un papel en el legajo del equipo: la que esta compu dejó, aunque alguien la haya corregido."""

import os
from pathlib import Path
from typing import Any

from expediente import avance
from expediente.legajo import por_copiar
from fuentes.ligas.de_quien import acaba_de_llegar, de_quien, se_corrigio_despues
from fuentes.ligas.indice import casa, es_de_la_aplicacion, leer, quien, visto
from papeles.hechura import corridas, entregas
from papeles.revision.abierto import abierto


def las_que_se_dejaron(trabajo: Path, corrida: str) -> list[tuple[Path, dict[str, Any]]]:
    """Todas las de ese papel, sigan ahí o no."""
    estado = corridas.leer(trabajo, corrida)
    ejercicio = str(estado.get("ejercicio") or "")
    suya = casa(trabajo, ejercicio)
    if suya is None:
        return []
    de, arriba = quien(estado), os.path.realpath(suya)
    return [
        (Path(ruta), una)
        for relativa, una in leer(trabajo, ejercicio).items()
        if una.get("tipo") == "papel" and una.get("de") == de and es_de_la_aplicacion(relativa, una)
        for ruta in [os.path.realpath(os.path.join(arriba, relativa))]
        if ruta.startswith(arriba + os.sep)
    ]


def la_copia(trabajo: Path, corrida: str, a_medias: bool = False) -> tuple[Path, dict[str, Any]] | None:
    """`a_medias`: también la que todavía se está guardando, o va llegando."""
    ejercicio = str(corridas.leer(trabajo, corrida).get("ejercicio") or "")

    def es_la_suya(ruta: Path, una: dict[str, Any]) -> bool:
        de = de_quien(trabajo, ejercicio, ruta, una)
        if de == "a_medias":
            return a_medias and (acaba_de_llegar(ruta) or abierto(ruta))
        return de in ("mio", "corregido", "sin_leer") or se_corrigio_despues(trabajo, ruta, una)

    copias = [una for una in las_que_se_dejaron(trabajo, corrida) if una[0].is_file() and es_la_suya(*una)]
    entrega = entregas.papel_de(trabajo, corrida) if len(copias) > 1 else None
    hoy = visto(entrega) if entrega else None
    # La aprobada de uno que cambió después también está, y puede ser más nueva si alguien la tocó.
    return max(copias, key=lambda copia: (copia[1].get("visto") == hoy, copia[0].stat().st_mtime), default=None)


def donde(trabajo: Path, corrida: str) -> dict[str, Any]:
    """
    `ruta` y su `liga`, o `motivo`: la auditoría no tiene dónde (`sin_equipo`), su carpeta no está a la mano (`sin_carpeta`), ya se cerró
    y nada la va a copiar, o apenas falta.
    """
    if copia := la_copia(trabajo, corrida):
        liga = copia[1].get("liga")
        return {"ruta": str(copia[0]), **({"liga": liga} if liga else {})}
    ejercicio = str(corridas.leer(trabajo, corrida).get("ejercicio") or "")
    suya = casa(trabajo, ejercicio)
    if suya is None:
        return {"motivo": "sin_equipo"}
    if not os.path.isdir(suya.parent):
        return {"motivo": "sin_carpeta"}
    legajo = avance.leer(trabajo, ejercicio)["legajo"]
    return {"motivo": "cerrado" if legajo.get("cerrado") and not por_copiar(legajo) else "falta"}


def con_ligas(trabajo: Path, corrida: str) -> dict[str, Any]:
    """La copia que lleva de cada cifra a su fuente, si es de esta misma entrega."""
    copia = la_copia(trabajo, corrida)
    entrega = entregas.papel_de(trabajo, corrida)
    if not copia or not entrega or not copia[1].get("ligas") or copia[1].get("corrida") != corrida:
        return {}
    # También la que ya se llevó lo que alguien le corrigió, y quizá sigue abierta.
    return {"ruta": str(copia[0])} if visto(entrega) in (copia[1].get("visto"), copia[1].get("recogida")) else {}
