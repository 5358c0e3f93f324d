"""Los papeles de la auditoría con lo que se ha dicho de ellos, aquí y en las demás compus, y por qué pesa cada uno."""

from functools import cached_property
from typing import Any

from dudas.cliente.palabras import en_medio, seguida
from equipo.entre_compus.papeles import sus_papeles
from expediente import avance, excelencia, riesgos
from expediente.excelencia import Revision, cual
from firma.caso import Caso
from firma.evidencia.riesgos import de_la_auditoria, significativos

TERMINADOS = ("listo", "revisado")
Papel = dict[str, Any]


class Revisados:
    def __init__(self, caso: Caso) -> None:
        self.caso = caso
        self._otras = caso.las_demas
        self._de_aqui = excelencia.de_aqui(caso.trabajo, caso.ejercicio)
        self._de_quien = {cual(papel): self._quien(otra) for papel, otra in sus_papeles(self._otras)}

    @staticmethod
    def _quien(otra: dict[str, Any]) -> dict[str, Any]:
        return {campo: otra[campo] for campo in ("persona", "nombre_compu", "sin_acceso") if otra.get(campo)}

    def dicho(self, que: str) -> list[Revision]:
        """`lector`, `abogado` o `supuestos`. Lo de otra compu dice de quién es."""
        alla = (
            {**una, "de_otra": self._quien(otra)}
            for otra in self._otras
            for una in (otra.get("excelencia") or {}).get(que) or []
            if isinstance(una, dict)
        )
        return [*self._de_aqui[que], *alla]

    def de_otra(self, papel: Papel) -> dict[str, Any]:
        return {"de_otra": self._de_quien.get(cual(papel))} if papel.get("va_en_otra") else {}

    @property
    def se_revisan(self) -> bool:
        """Con el legajo cerrado ya nadie revisa otro: no es que espere."""
        return avance.sigue_abierto(self.caso.avance)

    @property
    def terminados(self) -> list[Papel]:
        return [papel for papel in self.caso.papeles_de_todas if papel.get("estado") in TERMINADOS]

    @cached_property
    def _riesgos(self) -> list[dict[str, Any]]:
        caso = self.caso
        del_ano = {**caso.avance, "papeles": caso.papeles_de_todas}
        return de_la_auditoria(riesgos.leer(caso.trabajo, caso.ejercicio), del_ano)

    @cached_property
    def significativo(self) -> dict[tuple[str, str], str]:
        """Por qué pesa cada uno que cubre un riesgo significativo."""
        suyos = significativos(self._riesgos).items()
        return {(rubro, nombre): f"cubre un riesgo significativo ({riesgo})" for (rubro, nombre), riesgo in suyos}

    @cached_property
    def importante(self) -> dict[tuple[str, str], str]:
        """También los de una estimación: ahí la conclusión es un juicio."""
        de_juicio = {
            (
                str(papel.get("rubro", "")),
                str(papel.get("nombre", "")),
            ): f"es de un área de juicio ({seguida(en_medio(riesgo['riesgo']))})"
            for riesgo in self._riesgos
            if riesgo["origen"] == "estimaciones"
            for papel in riesgo["papeles"]
        }
        return {**de_juicio, **self.significativo}


def llave(papel: Papel) -> tuple[str, str]:
    return str(papel.get("rubro", "")), str(papel.get("nombre", ""))
