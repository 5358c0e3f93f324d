"""Una auditoría que llevan varias compus: su carpeta del equipo, y a quién le toca escribir en ella."""

import errno
from collections.abc import Iterator
from contextlib import contextmanager
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella_de_empresa
from equipo.entre_compus.firmado import no_se_deja
from equipo.entre_compus.notas import carpeta_de, compus, esta_compu, sus_nombres
from expediente import alta
from expediente.candado import candado_en

SIN_EQUIPO = {"ok": False, "razon": "sin_equipo"}
OCUPADA = {"ok": False, "razon": "ocupada"}


class Auditoria(NamedTuple):
    trabajo: Path
    ejercicio: str
    equipo: Path
    acceso: Acceso
    """La huella con que la conoce la nube."""
    huella: str

    @property
    def compu(self) -> str:
        return esta_compu(self.acceso)

    @property
    def mias(self) -> list[str]:
        """Como se llama esta compu y como se llamaba."""
        return sus_nombres(self.acceso)

    def carpeta(self, compu: str) -> Path:
        """Lo que esa compu deja de esta auditoría."""
        return carpeta_de(self.equipo, self.ejercicio, compu, self.huella)

    def sin_bajar(self, archivo: str) -> bool:
        """Si el de alguna de las demás no se deja leer. Su fecha no va a cambiar cuando se deje: hay que volver por él."""
        otras = (compu for compu in compus(self.equipo, self.ejercicio) if compu not in self.mias)
        return any(no_se_deja(self.carpeta(compu) / archivo) for compu in otras)


@contextmanager
def turno(trabajo: Path, espera: float) -> Iterator[None]:
    """De una auditoría, una a la vez en esta compu."""
    with candado_en(trabajo / "_control" / ".equipo", espera):
        yield


def carpeta_del_equipo(trabajo: Path, ejercicio: str, *, aunque_no_este: bool = False) -> Path | None:
    carpeta = alta.leer(trabajo)["ejercicios"][ejercicio]["carpetas"].get("equipo")
    return Path(carpeta) if carpeta and (aunque_no_este or Path(carpeta).is_dir()) else None


def huella_de(trabajo: Path, acceso: Acceso) -> str:
    """La huella con que la conoce la nube."""
    suya = alta.leer(trabajo)
    return huella_de_empresa(acceso.llave, suya.get("identidad") or suya.get("empresa") or trabajo.name)


def la_de(trabajo: Path, ejercicio: str, acceso: Acceso, *, aunque_no_este: bool = False) -> Auditoria | None:
    """
    None si no la llevan varias: sin carpeta del equipo, o de prueba. `aunque_no_este`, para lo que no escribe en ella: con
    OneDrive cerrado, nadie deja de ser de un equipo.
    """
    equipo = carpeta_del_equipo(trabajo, ejercicio, aunque_no_este=aunque_no_este)
    if equipo is None or alta.leer(trabajo).get("prueba"):
        return None
    return Auditoria(trabajo, ejercicio, equipo, acceso, huella_de(trabajo, acceso))


def no_se_escribio(error: OSError, mia: Path) -> dict[str, Any]:
    dicho = {"ok": False, "razon": "sin_escribir", "detalle": errno.errorcode.get(error.errno or 0, "ERROR")}
    return dicho if mia.is_dir() else {**dicho, "por_crear": [str(mia)]}
