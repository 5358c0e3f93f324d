"""Los tramos del año según las visitas decididas, y cuáles deja vistos cada papel.

Un papel se llena desde que empieza el año hasta el corte de la visita en que se hizo: el que se hizo en la preliminar llega a
su corte; el de la final, al cierre. Cuenta lo que aprobó una persona.
"""

from functools import cached_property
from typing import Any

from equipo.entre_compus.papeles import sus_papeles
from expediente import aprobaciones, avance, visitas
from expediente.dias import dia, larga, meses
from expediente.tiempos import solo_cifras
from firma.caso import Caso, quien_lo_aprueba
from firma.marcha.regla import cierre_de
from fuentes.ligas.indice import POR_APROBAR
from papeles.hechura.corridas import con_la_que_lo_hizo

PRELIMINAR = "preliminar"
DESPUES = "despues"
CIERRE = "cierre"

_SIN_TERMINAR = {
    "pendiente": "falta hacerlo",
    "espera": "espera lo que falta",
    "por_instruir": "falta instruirlo",
    "en_fila": "está en la fila",
    "elaborando": "se está haciendo",
    "por_calificar": "falta calificarlo",
    "calificando": "se está calificando",
    "por_corregir": "falta corregirlo",
}

Papel = dict[str, Any]


class Periodos:
    """Hace falta que las visitas estén decididas."""

    def __init__(self, caso: Caso) -> None:
        self._caso = caso
        self._visitas = caso.avance["visitas"]
        plan: Any = self._visitas.get("decidida")
        self._preliminar, self._final = plan.get("preliminar"), plan["final"]
        self._cortes = plan.get("cortes") or []
        self._cierre = cierre_de(caso)
        # Antes de la final nada llega al cierre; sin preliminar, todo va en ella.
        self._va_la_final = not self._preliminar or self._visitas.get("abierta") == "final"
        self.sigue_abierta = avance.sigue_abierto(caso.avance)

    @cached_property
    def tramos(self) -> dict[str, str]:
        """En su orden, como se dicen en un hueco."""
        despues, al_cierre = meses(self._final["desde"], self._final["hasta"]), larga(self._cierre)
        if not self._preliminar:
            return {DESPUES: f"de {despues}", CIERRE: f"los saldos al {al_cierre}"}
        antes = meses(self._preliminar["desde"], self._preliminar["hasta"])
        # Se dice que espera el cierre sólo mientras no llega.
        if self._caso.hoy <= self._cierre:
            return {
                PRELIMINAR: f"la preliminar (de {antes})",
                DESPUES: f"del corte al cierre (de {despues})",
                CIERRE: f"la final (los saldos al {al_cierre})",
            }
        return {PRELIMINAR: f"de {antes}", DESPUES: f"de {despues}", CIERRE: f"los saldos al {al_cierre}"}

    def _hasta(self, se_hizo: str) -> str:
        """El último mes de la preliminar cuando se hizo."""
        de_entonces = (uno["hasta"] for uno in self._cortes if "" < se_hizo < solo_cifras(uno["fecha"]))
        return str(next(de_entonces, self._preliminar["hasta"]))

    def _de_la_preliminar(self, se_hizo: str) -> set[str]:
        """No la ve completa si después se le sumaron meses."""
        return {PRELIMINAR} if self._preliminar and self._hasta(se_hizo) >= self._preliminar["hasta"] else set()

    @cached_property
    def _vistos_antes(self) -> set[tuple[str, str]]:
        """Los que una persona aprobó en la preliminar, aunque ya se estén haciendo otra vez con lo de la final."""
        if not (self._preliminar and self._va_la_final):
            return set()
        suyas = aprobaciones.selladas(self._caso.trabajo, self._caso.ejercicio) or {}

        def es_de_antes(corrida: str) -> bool:
            hecho = con_la_que_lo_hizo(self._caso.trabajo, {"corrida": corrida})
            return visitas.antes_de_la_final(self._visitas, hecho) and bool(
                self._de_la_preliminar(visitas.cuando_se_hizo(hecho))
            )

        # Lo aprobado en otra compu sigue en el legajo mientras allá se completa. Si el corte se movió, no se sabe hasta dónde llega.
        de_otras = (papel for papel, _ in sus_papeles(self._caso.las_demas) if not self._cortes)
        alla = {
            (str(papel.get("rubro")), str(papel.get("nombre")))
            for papel in de_otras
            if any(not str(copia).startswith(f"{POR_APROBAR}/") for copia in papel.get("legajo") or [])
        }
        return alla | {
            (rubro, nombre)
            for (ejercicio, rubro, nombre, corrida, _), que in suyas.items()
            if ejercicio == self._caso.ejercicio and not que.get("primera") and es_de_antes(corrida)
        }

    def _es_de_la_final(self, papel: Papel) -> bool:
        return not self._preliminar or (self._va_la_final and not visitas.antes_de_la_final(self._visitas, papel))

    def _llega_al_cierre(self, papel: Papel) -> bool:
        """Lo que se hizo antes no trae sus saldos, aunque ya fuera la final. Un conteo que sólo va en ella sí vale unos días antes."""
        # El día que era aquí: la noche de antes ya es el día del cierre en la hora con que se guarda.
        se_hizo = visitas.cuando_se_hizo(papel)
        cuando = dia(f"{se_hizo[:8]}T{se_hizo[8:]}Z")
        a_tiempo = not cuando or cuando >= self._cierre
        return self._es_de_la_final(papel) and (a_tiempo or visitas.solo_en(self._visitas, papel) == "final")

    def pide(self, papel: Papel) -> set[str]:
        """Los tramos que no están vistos mientras él no los vea."""
        solo = visitas.solo_en(self._visitas, papel)
        if not self._preliminar and papel.get("estado") == "revisado" and not self._llega_al_cierre(papel):
            return (
                set()
            )  # Pudo ser de lo que no espera el cierre, como el control interno: sin otro que llegue, hay hueco.
        if solo == "preliminar":
            return self.ve(papel) if papel.get("estado") == "revisado" else {PRELIMINAR}
        return {DESPUES, CIERRE} if solo == "final" else set(self.tramos)

    def ve(self, papel: Papel) -> set[str]:
        if papel.get("estado") == "revisado":
            completo = self._llega_al_cierre(papel) and visitas.solo_en(self._visitas, papel) != "preliminar"
            return set(self.tramos) if completo else self._de_la_preliminar(visitas.cuando_se_hizo(papel))
        otra_vez = self._es_de_la_final(papel) or papel.get("estado") == "pendiente"
        cual = str(papel.get("rubro")), str(papel.get("nombre"))
        return {PRELIMINAR} if otra_vez and cual in self._vistos_antes else set()

    def texto(self, papel: Papel) -> str:
        """Qué meses revisó; o qué le falta."""
        estado = str(papel.get("estado"))
        if estado not in ("listo", "revisado"):
            de_otra = papel.get("de_otra") and not papel.get("va_en_otra")
            if not self.sigue_abierta and not de_otra:
                return "no se terminó"
            if not (self._va_la_final or self._caso.fechado) and visitas.solo_en(self._visitas, papel) == "final":
                return "va en la visita final"
            return (
                "lo lleva otra compu del equipo"
                if de_otra
                else f"sin terminar, {_SIN_TERMINAR.get(estado, 'falta hacerlo')}"
            )
        if self._llega_al_cierre(papel):
            suyo = f"de {meses((self._preliminar or self._final)['desde'], self._final['hasta'])}, con los saldos al cierre"
        elif not self._preliminar:
            suyo = "se hizo antes del cierre"
        else:
            suyo = f"de {meses(self._preliminar['desde'], self._hasta(visitas.cuando_se_hizo(papel)))}"
        falta = f"falta que lo apruebe {quien_lo_aprueba(papel)}" if self.sigue_abierta else "sin aprobar"
        return suyo if estado == "revisado" else f"{suyo} ({falta})"
