"""De cada cosa que se aprobó queda una copia en su corrida: con ella se sabe si después cambió, y qué decía."""

from contextlib import suppress
from pathlib import Path

from expediente import Falla
from papeles.hechura import corridas, entregas
from papeles.revision.huellas import huella


def copia_de(trabajo: Path, corrida: str, suya: str, nombre: str) -> Path:
    return corridas.carpeta(trabajo, corrida) / "aprobado" / f"{suya[:12]} {nombre}"


def guardar(trabajo: Path, corrida: str, entregado: dict[str, str]) -> None:
    """Con estas copias se sabe si después lo cambió alguien, y qué."""
    for relativa, suya in entregado.items():
        if not version_aprobada(trabajo, corrida, relativa, suya) and huella(trabajo / relativa) == suya:
            copia = copia_de(trabajo, corrida, suya, Path(relativa).name)
            copia.parent.mkdir(parents=True, exist_ok=True)
            entregas.copiar(trabajo / relativa, copia)


def version_aprobada(trabajo: Path, corrida: str, relativa: str, suya: str) -> Path | None:
    """La copia de lo que se aprobó, si sigue siendo eso."""
    nombre = Path(relativa).name
    for copia in (copia_de(trabajo, corrida, suya, nombre), entregas.como_se_entrego(trabajo, corrida, nombre)):
        with suppress(Falla):
            if copia.is_file() and huella(copia) == suya:
                return copia
    return None
