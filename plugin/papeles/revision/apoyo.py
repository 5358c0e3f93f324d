"""Lo que un papel entregó además de él y su nota, como el detalle de una prueba: lo sostiene, igual que sus fuentes.

Si después de aprobarlo alguien se lo cambia, sigue aprobado: el legajo conserva lo que se aprobó, y se dice.
"""

from pathlib import Path
from typing import NamedTuple

from expediente import aprobaciones
from papeles.hechura import entregas
from papeles.revision.huellas import huella
from papeles.revision.versiones import copia_de, version_aprobada


class Apoyo(NamedTuple):
    relativa: str
    archivo: Path | None
    """Como se aprobó; sin aprobar, como está."""
    hoy: Path | None = None
    """Como está, si cambió después de aprobarse."""


def como_esta(trabajo: Path, corrida: str) -> dict[str, str]:
    """La huella de cada uno."""
    return {
        dicho: huella(trabajo / dicho) for dicho in entregas.su_apoyo(trabajo, corrida) if (trabajo / dicho).is_file()
    }


def _sigue(trabajo: Path, corrida: str, hoy: Path, suya: str) -> bool:
    """Puede ser grande: el que se aprobó como se entregó, y tiene esa fecha, no se lee otra vez."""
    salio = entregas.como_se_entrego(trabajo, corrida, hoy.name)
    if salio.is_file() and not copia_de(trabajo, corrida, suya, hoy.name).exists():
        antes, ahora = salio.stat(), hoy.stat()
        if (antes.st_size, antes.st_mtime_ns) == (ahora.st_size, ahora.st_mtime_ns):
            return True
    return huella(hoy) == suya


def el_suyo(trabajo: Path, corrida: str) -> list[Apoyo]:
    que = aprobaciones.lo_que_se_aprobo(trabajo, corrida) or {}
    # Antes se sellaba junto con el papel.
    sellado = {**que.get("entregado", {}), **que.get("apoyo", {})}
    todos = []
    for relativa in entregas.su_apoyo(trabajo, corrida):
        hoy, suya = trabajo / relativa if (trabajo / relativa).is_file() else None, sellado.get(relativa)
        if suya is None or (hoy and _sigue(trabajo, corrida, hoy, suya)):
            todos.append(Apoyo(relativa, hoy))
        else:
            todos.append(Apoyo(relativa, version_aprobada(trabajo, corrida, relativa, suya), hoy))
    return [uno for uno in todos if uno.archivo or uno.hoy]


def que_cambio(trabajo: Path, corrida: str) -> list[str]:
    """Cuáles ya no son los que se aprobaron."""
    return [Path(uno.relativa).stem for uno in el_suyo(trabajo, corrida) if uno.hoy]
