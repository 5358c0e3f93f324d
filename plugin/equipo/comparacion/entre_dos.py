"""En cuántas cifras no coinciden los que hicieron dos compus: con eso el equipo escoge uno."""

from pathlib import Path
from typing import Any

from equipo.comparacion.comparar import comparar
from equipo.comparacion.leer import leer
from expediente import Falla, avance
from papeles.hechura import entregas


def cuanto_difieren(
    trabajo: Path, ejercicio: str, rubro: str, papel: str, uno: str | None, otro: str
) -> dict[str, Any]:
    """`uno` y `otro`: sus copias en el legajo del equipo. Sin `uno`, el de esta compu."""
    corrida = avance.el_papel(avance.leer(trabajo, ejercicio), rubro, papel).get("corrida")
    suyo = Path(uno) if uno else entregas.papel_de(trabajo, corrida)
    if suyo is None:
        raise Falla("Su archivo no está en esta compu.")
    dicha = comparar(leer(suyo), leer(Path(otro)))
    if dicha["estado"] == "no_se_pudo":
        raise Falla(dicha["razon"])
    # Las que cambian sólo porque cambió otra no se cuentan.
    derivan = sum("deriva" in una for una in dicha["diferencias"]) + dicha.get("derivan_de_mas", 0)
    return {"cifras": dicha["cuentas"]["cifra"]["distintas"] - derivan, "iguales": dicha["estado"] == "igual"}
