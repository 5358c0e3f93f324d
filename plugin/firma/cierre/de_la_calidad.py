"""Lo que se hizo por la calidad de la auditoría, para su legajo: quién la revisó, qué vio y qué concluyó (NIGC 2, párrafo 30)."""

from typing import Any

from expediente.dias import dia, larga
from firma.calidad.confirmado import NORMA_DEL_EQUIPO
from firma.cierre.borrador import Borrador, limpio, lista
from firma.cierre.del_informe import frase
from firma.cierre.sabido import Sabido

Registro = dict[str, Any]


def _firmado(dicho: Registro, hizo: str) -> str:
    cuando = dia(dicho.get("fecha"))
    return f"{hizo} {limpio(dicho['quien'])}{f' el {larga(cuando)}' if cuando else ''}"


def _anoto(dicho: Registro) -> str:
    """De quien la revisó de fuera."""
    return f", y lo anotó {limpio(dicho['anoto'])}" if dicho.get("anoto") else ""


def _su_razon(dicho: Registro) -> str:
    return f": “{limpio(dicho['razon'])}”"


def _si_cambio(visto: Registro) -> str:
    return " Después cambió, y no lo ha vuelto a ver." if visto["cambio"] else ""


def _la_revision(suyo: Registro) -> list[str | None]:
    decision, terminada = suyo["decision"], suyo["terminada"]
    if not decision:
        return []
    revisor = (decision["revisor"] or {}).get("nombre")
    revisa = "La revisó" if terminada else "La revisa"
    que = (
        f"{revisa} {limpio(revisor)}, que no es de su equipo." if decision["lleva"] else "No lleva revisión de calidad."
    )
    return [
        f"{que} {_firmado(decision, 'Lo decidió')}{_su_razon(decision)}",
        f"{_firmado(terminada, 'La terminó')}{_anoto(terminada)}. Su conclusión: “{limpio(terminada['conclusion'])}”"
        if terminada
        else None,
    ]


def _punto(s: Sabido, punto: Registro) -> str:
    vistas = [
        _firmado(una, "lo revisó") + (f": “{limpio(una['nota'])}”" if una["nota"] else "")
        for una in punto["revisiones"]
    ]
    cambio = " Cambió después de revisarse." if punto["estado"] == "cambio" else ""
    texto = limpio(s.como_se_lee(punto["texto"])).removeprefix(f"{punto['titulo']}: ")
    como = f"{'; '.join(vistas)}.{cambio}" if vistas else "No se marcó como revisado."
    return f"**{punto['titulo']}:** {texto[:1].upper()}{texto[1:]} {como[:1].upper()}{como[1:]}"


def _los_anos(suya: Registro) -> list[str | None]:
    """Sólo si ya son tantos que pueden ser una amenaza."""
    if not suya["aviso"]:
        return []
    if suya["salida"] == "revision":
        return [limpio(suya["texto"]), f"La reduce la revisión de calidad de {limpio(suya['revisor'])}."]
    decision = suya["decision"]
    no_hace_falta = "Que no hace falta rotar ni que otro la revise lo decidió"
    return [limpio(suya["texto"]), decision and f"{_firmado(decision, no_hace_falta)}{_su_razon(decision)}"]


def _junta(junta: Registro) -> list[str]:
    """Su minuta, con sus renglones como se escribieron."""
    hecha = junta["hecha"]
    quienes = f"Asistieron: {limpio(hecha['asistieron']).rstrip('.')}."
    return [
        f"**{junta['titulo']}:** {_firmado(hecha, 'la anotó')}. {quienes}",
        *map(limpio, hecha["minuta"].splitlines()),
    ]


def calidad(s: Sabido) -> Registro | None:
    """None si nadie decidió nada de ella."""
    suyo = s.de("calidad")
    if not suyo:
        return None
    b = Borrador("calidad", "Calidad del encargo", "Para el legajo.")
    decision, aprobada = suyo["decision"], suyo["planeacion"]["aprobada"]
    confirmado, familiar = (suyo["equipo"] or {}).get("confirmado"), suyo["familiaridad"].get("decision")
    juntas = [una for una in suyo["juntas"]["juntas"] if una["hecha"]]
    if not any((decision, aprobada, confirmado, familiar, juntas)):
        return None
    b.parrafos(s.de_que_ano)
    b.seccion(
        "La revisión de calidad", *_la_revision(suyo), *map(frase, s.dicho_de("calidad") if suyo["terminada"] else ())
    )
    if decision and decision["lleva"]:
        b.seccion("Lo que revisó", lista(_punto(s, uno) for uno in suyo["puntos"]))
    b.seccion(
        "La planeación",
        aprobada and f"{_firmado(aprobada, 'La aprobó')}{_su_razon(aprobada)}{_si_cambio(suyo['planeacion'])}",
    )
    b.seccion(
        "El equipo y su tiempo",
        confirmado
        and f"{_firmado(confirmado, 'Confirmó su competencia y su tiempo')} ({NORMA_DEL_EQUIPO})"
        f"{_su_razon(confirmado)}{_si_cambio(suyo['equipo'])}",
    )
    b.seccion("Los años con el mismo socio", *_los_anos(suyo["familiaridad"]))
    b.seccion("Las juntas del equipo", *(dicho for una in juntas for dicho in _junta(una)))
    return b.datos()
