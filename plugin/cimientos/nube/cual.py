"""De qué auditoría se habla con la nube: nunca por su nombre."""

from collections.abc import Iterator
from pathlib import Path
from typing import NamedTuple

from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella_de_empresa
from expediente import Falla, alta


class Cual(NamedTuple):
    """La huella de la empresa, y el año."""

    empresa: str
    ejercicio: str


def cual(acceso: Acceso, trabajo: Path) -> Cual | None:
    """None de la de prueba, que es sólo de esta compu."""
    empresa = de_quien(acceso, trabajo)
    return Cual(empresa, alta.ejercicio_actual(trabajo)) if empresa else None


def de_quien(acceso: Acceso, trabajo: Path) -> str | None:
    """La huella de su empresa, la misma en todos sus años."""
    suya = alta.leer(trabajo)
    if suya.get("prueba") or suya.get("ejemplo"):
        return None
    return huella_de_empresa(acceso.llave, suya.get("identidad") or suya.get("empresa") or trabajo.name)


def de_esta_compu(acceso: Acceso, trabajos: list[Path]) -> Iterator[tuple[str, Path]]:
    """Cada una con la huella de su empresa."""
    for trabajo in trabajos:
        try:
            empresa = de_quien(acceso, trabajo)
        except (Falla, OSError):
            continue  # Su disco no contesta: lo suyo espera.
        if empresa:
            yield empresa, trabajo


def la_que_lleva(suyas: list[tuple[str, Path]], empresa: str, ejercicio: str) -> Path | None:
    """De las de esa empresa, la de ese año: cada uno puede tener su carpeta. Sin ella, la última."""
    de_esa = [trabajo for suya, trabajo in suyas if suya == empresa]
    return next((trabajo for trabajo in de_esa if ejercicio in alta.anos(trabajo)), de_esa[-1] if de_esa else None)
