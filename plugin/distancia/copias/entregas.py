"""Lo entregado de una auditoría, como va en su copia: cada archivo con el número por el que se pide y su huella de hoy.

Los papeles no viajan en la copia: se le piden a la compu que los tiene. Sus notas sí.
"""

import copy
import json
from collections.abc import Iterator, Mapping, Sequence
from contextlib import suppress
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.nube.cifrado import huella as con_la_llave
from cimientos.nube.cual import Cual
from equipo.publicado.papeles import fuentes_de, por_aprobar
from expediente import Falla
from expediente.archivos import escribir, leer_json
from fuentes.ligas import indice
from papeles.hechura import entregas
from papeles.hechura.fuentes import de_una_pasada
from papeles.revision.huellas import huella

LEIDAS = "fuentes_copia.json"


class Entregado(NamedTuple):
    id: str
    ruta: Path
    """Relativa a la auditoría, con diagonales."""
    lugar: str
    papel: Mapping[str, Any]

    es_el_papel: bool
    va_con_el: bool
    """No es su nota."""

    @property
    def es_nota(self) -> bool:
        return self.ruta.suffix == ".md" and (self.es_el_papel or not self.va_con_el)


def todas(trabajo: Path, llave: str, suya: Cual, papeles: Sequence[Mapping[str, Any]]) -> Iterator[Entregado]:
    """
    De cada papel, primero él y luego lo que se entregó con él: sin él, su nota parecería el papel. Del que ya lleva otra compu, lo de
    aquí no cuenta.
    """
    casa = trabajo.resolve()
    for papel in papeles:
        if papel.get("de_otra"):
            continue
        try:
            corrida = papel.get("corrida")
            suyas = entregas.entregados(trabajo, corrida) if entregas.papel_de(trabajo, corrida) else []
        except Falla:
            continue  # El registro de esa corrida está dañado: lo demás se ve igual.
        apoyo = entregas.su_apoyo(trabajo, papel.get("corrida")) if suyas else []
        for n, ruta in enumerate(suyas):
            lugar = ruta.relative_to(casa).as_posix()
            id = con_la_llave(llave, "entrega", f"{suya.empresa}\n{lugar}")
            yield Entregado(id, ruta, lugar, papel, es_el_papel=not n, va_con_el=lugar in apoyo)


def _leidas(trabajo: Path) -> dict[str, Any]:
    """Las fuentes de cada papel, de la vez pasada: leerlas de sus libros tarda."""
    try:
        dichas = leer_json(trabajo / "_control" / LEIDAS)
    except Falla:
        dichas = None
    return dichas if isinstance(dichas, dict) else {}


@de_una_pasada()
def para_la_copia(trabajo: Path, ejercicio: str, entregadas: list[Entregado]) -> list[dict[str, Any]]:
    entradas, antes = indice.comprobadas(trabajo, ejercicio), _leidas(trabajo)
    sabidas, dichas = copy.deepcopy(antes), []

    def en_el_legajo(papel: Mapping[str, Any]) -> dict[str, Any]:
        """De dos de la misma entrega, la que ya se abre en el navegador."""
        suyas = (entradas[relativa] for relativa in indice.de_su_entrega(entradas, papel))
        return max(suyas, key=lambda una: bool(una.get("liga")), default={})

    def fuentes(una: Entregado, ligas: dict[str, str]) -> list[dict[str, str]]:
        """`ligas`: las que su copia en el legajo lleva de cada cifra a su documento. Se abren sin la carpeta."""
        try:
            suyas = [] if una.es_nota or not una.es_el_papel else fuentes_de(trabajo, entradas, una.papel, sabidas)
        except Exception:  # Alguien lo está guardando, o está dañado: se abre igual, sin sus fuentes.
            return []
        return [
            {campo: dicha[campo] for campo in ("archivo", "de", "lugar")}
            | ({"liga": liga} if (liga := ligas.get(dicha["archivo"])) else {})
            for dicha in suyas
        ]

    for una in entregadas:
        try:
            suya = huella(una.ruta)
        except (Falla, OSError):
            continue
        copia = {} if una.es_nota or not una.es_el_papel else en_el_legajo(una.papel)
        suyo = por_aprobar(trabajo, una.papel) if una.es_el_papel else {}
        # También lo que todavía se revisa: si lo dan por bueno antes de que llegue la decisión, quien aprobó ya lo había leído.
        le_cambiaron = [*filter(None, [suyo.get("cambio")]), *suyo.get("revisado", [])]
        dichas.append(
            {
                "id": una.id,
                "archivo": una.ruta.name,
                "rubro": str(una.papel.get("rubro")),
                "papel": una.papel.get("nombre"),
                "huella": suya,
                "nota": una.lugar if una.es_nota else None,
                "fuentes": fuentes(una, copia.get("ligas") or {}),
                **({"legajo": liga} if (liga := copia.get("liga")) else {}),
                **({"le_cambiaron": le_cambiaron} if le_cambiaron else {}),
            }
        )
    if sabidas != antes:
        # Con el disco lleno, la copia sale igual: la próxima vez se vuelven a leer.
        with suppress(Falla, OSError):
            escribir(trabajo / "_control" / LEIDAS, json.dumps(sabidas).encode(), asentar=False)
    return dichas
