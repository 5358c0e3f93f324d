"""La revisión de calidad de una auditoría: qué se decidió, si sigue contando y en qué va (NIGC 2)."""

from typing import Any, NamedTuple

from expediente.calidad import DelAno
from firma.calidad.quienes import por_que_no, se_fue

Registro = dict[str, Any]

POR_DECIDIR = "falta que el socio que firma decida si lleva revisión de calidad (NIGC 1, párrafo 34, inciso f)"
SIN_TERMINAR = "NIGC 2, párrafos 24, inciso b, y 27"


class Razon(NamedTuple):
    clave: str
    """Si ya se sabía cuando se decidió."""
    texto: str


class Va(NamedTuple):
    decision: Registro | None
    """La que hoy cuenta."""
    terminada: Registro | None
    otra_vez: str | None
    """Por qué la que había ya no cuenta."""
    abierta: bool = False
    """El informe se fechó sin saber de ella, y falta que termine."""

    @property
    def situacion(self) -> str:
        if self.decision is None:
            return "por_decidir"
        if self.decision["lleva"] == "no":
            return "no_lleva"
        return "terminada" if self.terminada else "en_revision"

    @property
    def revisor(self) -> Registro | None:
        return self.decision["revisor"] if self.decision and self.decision["lleva"] == "si" else None


def como_va(
    suyo: DelAno, con: Registro | None, fuera: Registro, razones: list[Razon], fechado: bool, abierta: bool
) -> Va:
    """
    `con`: la decisión con que se terminó, si después alguien escogió otra cosa sin saberlo. Lo que pase después de fechar el informe
    no cambia con qué se fechó, salvo que la revisión siguiera `abierta`.
    """
    decision, terminada = suyo.get("decision"), suyo.get("terminada")
    if decision is None:
        return Va(None, None, None)
    if con and (fechado or not por_que_no(con["revisor"], fuera)):
        return Va(con, terminada, None)
    # La terminó el revisor de esa decisión, no el de una de antes.
    suya = terminada if terminada and terminada["de"] == decision["fecha"] else None
    if fechado and not abierta:
        return Va(decision, suya, None)
    if decision["lleva"] == "si":
        revisor = decision["revisor"]
        por_que = por_que_no(revisor, fuera)
        # Lo que alcanzó a terminar antes de irse vale.
        if suya is None and se_fue(revisor, fuera):
            por_que = "ya no es socio del despacho o no tiene acceso"
        if por_que:
            return Va(None, None, f"{revisor['nombre']} ya no puede revisarla: {por_que}.", abierta)
        return Va(decision, suya, None, abierta)
    if any(una.clave not in decision["sabia"] for una in razones):
        return Va(None, None, "Se había decidido que no, y ahora se sabe algo más.")
    return Va(decision, None, None)


def impide(va: Va, propone: bool) -> str | None:
    if va.situacion == "por_decidir":
        return POR_DECIDIR if propone else None
    if va.revisor and not va.terminada:
        return f"falta que {va.revisor['nombre']} termine la revisión de calidad ({SIN_TERMINAR})"
    return None


def se_fecho_sin_ella(decision: Registro, va: Va, cerrado: bool) -> str:
    """Por qué sigue abierta: lo leen quien anotó la fecha y quien firma. Ella la puede corregir, como siempre."""
    falta = "que la termine" if va.revisor else "decidir otra vez quién la revisa"
    sigue = "el legajo se cerró sin terminarla" if cerrado else f"antes de cerrar el legajo falta {falta}"
    return (
        f"cuando se fechó el informe, {decision['nombre']} ya había decidido que {decision['revisor']['nombre']} revisara su calidad, y"
        f" ahí no se sabía: la fecha se queda, y {sigue}"
    )


def texto(va: Va, propuesta: str) -> str:
    if va.decision is None:
        return propuesta
    if va.situacion == "no_lleva":
        return f"No lleva revisión de calidad: lo decidió {va.decision['nombre']}. Su razón: “{va.decision['razon']}”"
    nombre = va.revisor["nombre"] if va.revisor else ""
    if va.terminada:
        return f"{nombre} terminó la revisión de calidad. Su conclusión: “{va.terminada['conclusion']}”"
    espera = "el legajo no se cierra" if va.abierta else "el informe no se fecha"
    return f"La revisa {nombre}, que no está en el equipo. Mientras no termine, {espera}."
