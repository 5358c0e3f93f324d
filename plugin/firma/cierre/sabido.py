"""Lo que la auditoría guarda hoy y va en sus documentos de cierre."""

import re
from datetime import date
from functools import cached_property
from typing import Any

from expediente import ficha, grupo, saldos
from expediente.de_un_papel import el_papel
from expediente.dias import dia, larga
from expediente.firma import el_responsable
from expediente.nombres import plano
from firma.caso import Caso, Dicho, Frase, en_su_compu
from firma.cierre.borrador import limpio
from firma.correcciones import abiertos, del_socio, esperan
from firma.incorrecciones.leidas import HECHOS, Ajuste, leer
from firma.marcha.regla import cierre_de
from firma.minimo import POSTERIORES

# Lo que va entre comillas es el nombre de algo: “Balanza P12.xlsx” no es un pendiente.
_PENDIENTE = re.compile(r"“[^”]*”|\b(P\d+)\b")


class Sabido:
    def __init__(self, caso: Caso) -> None:
        self.caso = caso
        self.empresa = limpio(ficha.razon_social(caso.trabajo, caso.alta))
        self.cierre: date = cierre_de(caso)
        self.socio = limpio(el_responsable(caso.trabajo, caso.ejercicio))
        self.fechado = dia((caso.avance["legajo"].get("fechado") or {}).get("fecha"))
        self.prometido = dia((caso.avance["fechas"].get("informe") or {}).get("fecha"))

    @property
    def de_que_ano(self) -> str:
        return f"{self.empresa}, ejercicio terminado el {larga(self.cierre)}."

    def de(self, parte: str) -> dict[str, Any]:
        """Lo que dice otra de las reglas de la firma; vacío si no dice nada."""
        return (self.caso.dichos.get(parte) or Dicho()).datos or {}

    def dicho_de(self, parte: str) -> list[str]:
        """Lo que esa regla le informa a quien firma."""
        return [self.como_se_lee(frase) for frase in (self.caso.dichos.get(parte) or Dicho()).mas]

    def como_se_lee(self, frase: str) -> str:
        """En un documento un pendiente se llama por su título, y no hay pantallas. Cada compu numera los suyos."""
        suya = next((otra for otra in self.caso.las_demas if frase.startswith(f"{en_su_compu(otra)}, ")), None)
        pendientes = (suya.get("pendientes") or []) if suya else self.caso.pendientes
        titulos = {str(uno["id"]): f"“{limpio(uno.get('titulo'))}”" for uno in pendientes}
        dicha = frase.en_documento if isinstance(frase, Frase) else frase
        return _PENDIENTE.sub(
            lambda hallado: titulos.get(hallado[1], "un pendiente") if hallado[1] else hallado[0], dicha
        )

    @property
    def hay_carta(self) -> bool:
        """La de observaciones de este año ya está hecha: se puede citar."""
        hechos = (plano(uno["nombre"]) for uno in self.caso.papeles_de_todas if uno.get("estado") in HECHOS)
        return any("carta de observaciones" in nombre for nombre in hechos)

    @property
    def estados(self) -> str:
        return f"{grupo.estados(self.caso.trabajo, self.caso.ejercicio, self.caso.las_demas)} de {self.empresa} al {larga(self.cierre)}"

    @property
    def comunico(self) -> str:
        """De quién era la carta de observaciones del año pasado."""
        anterior = saldos.del_ano(self.caso.trabajo, self.caso.ejercicio).get("anterior") or {}
        return "había comunicado el auditor anterior" if anterior.get("audito") == "otro" else "habíamos comunicado"

    @cached_property
    def impide(self) -> list[str]:
        suyas = [self.como_se_lee(frase) for dicho in self.caso.dichos.values() for frase in dicho.impide]
        return [*suyas, *esperan(del_socio(self.caso), self.caso)]

    @cached_property
    def mas(self) -> list[str]:
        return [self.como_se_lee(frase) for dicho in self.caso.dichos.values() for frase in dicho.mas]

    @property
    def abiertos(self) -> list[dict[str, Any]]:
        todos = [uno for uno in abiertos(self.caso) if uno.get("titulo")]
        # El documento dice lo mismo lo prepare la compu que lo prepare.
        return sorted(todos, key=lambda uno: plano(uno["titulo"]).lstrip("¿¡“")) if self.caso.las_demas else todos

    @cached_property
    def riesgos(self) -> list[dict[str, Any]]:
        return (self.de("evidencia").get("riesgos") or {}).get("riesgos") or []

    @property
    def significativos(self) -> list[dict[str, Any]]:
        return [uno for uno in self.riesgos if uno["significativo"]]

    @cached_property
    def _propuestos(self) -> tuple[list[Ajuste], list[str]]:
        """Y, por cada papel del que todavía no se sabe, por qué."""
        return leer(self.caso)

    @property
    def ajustes(self) -> list[Ajuste]:
        return self._propuestos[0]

    @property
    def sin_leer(self) -> int:
        return len(self._propuestos[1])

    @property
    def sin_leer_la_marcha(self) -> bool:
        """Si su registro no se pudo leer: lo demás que detiene el informe siempre trae qué enseñar."""
        return bool(not self.de("marcha") and (self.caso.dichos.get("marcha") or Dicho()).impide)

    @property
    def sin_corregir(self) -> list[Ajuste] | None:
        """Los que la empresa no aceptó; None mientras pueda haber otros: falta un papel, falta platicar uno, o algo no se pudo leer."""
        if any(dicho.incorrecciones is None for dicho in self.caso.dichos.values()):
            return None
        hechos = all(papel.get("estado") in HECHOS for papel in self.caso.papeles_de_todas)
        return self.ajustes_que("no_acepta") if hechos and not self.sin_leer and not self.ajustes_que("falta") else None

    @cached_property
    def otras_incorrecciones(self) -> list[str]:
        """Las que hallan las demás reglas, como una provisión o una nota que falta: no se sabe si un ajuste ya las trae."""
        return [
            *dict.fromkeys(limpio(una) for dicho in self.caso.dichos.values() for una in dicho.incorrecciones or ())
        ]

    def ajustes_que(self, cliente: str) -> list[Ajuste]:
        return [uno for uno in self.ajustes if uno.cliente == cliente]

    @cached_property
    def posteriores(self) -> dict[str, Any] | None:
        """El papel de los hechos posteriores al cierre."""
        return el_papel(self.caso.papeles_de_todas, POSTERIORES)
