"""Lo que sigue ante un posible fraude o incumplimiento: un pendiente aparte, con sus pasos, que sólo decide el socio que firma.

El pendiente de donde salió lo dice en `indicio`: {"de": "la prueba de las pólizas de diario"}.
"""

from collections.abc import Mapping
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import con_punto, recortada, sin_punto
from expediente import avance, pendientes, sellos
from expediente.candado import candado
from expediente.comprobados import Decide
from expediente.pendientes import PENDIENTES, Pendiente

RAZON = "se confirma en el ejemplar del despacho"
CLASE: Decide = "indicio"
LO_QUE_CERRO = 300
DEL_SOCIO = ("resuelve", "pasos", "indicio_de")
CITA = "NIA 240, párrafos 36 a 44 y 47; NIA 250 (Revisada), párrafos 19 a 25, 29 y 30"
PASOS = (
    (
        "A quién se le dice",
        "A los encargados del gobierno de la empresa (su consejo, su comité o sus socios), en cuanto se pueda. Si también "
        "podrían estar involucrados, considera antes la asesoría legal.",
        "NIA 250 (Revisada), párrafos 20, 23, 24 y 25; NIA 240, párrafos 41 a 43",
    ),
    (
        "La asesoría legal",
        "Pídela si toca a la dirección o si no está claro qué se puede decir, a quién y qué sigue.",
        "NIA 250 (Revisada), párrafos 20 y 25",
    ),
    (
        "La autoridad",
        "Revisa con el abogado si una ley o el Código de Ética obliga o deja avisarle a una autoridad. Si el despacho emite "
        "el dictamen fiscal, al SAT se le informa lo que el contribuyente no cumplió.",
        "NIA 250 (Revisada), párrafo 29; NIA 240, párrafo 44; CFF, art. 52, fracción III, tercer párrafo",
    ),
    (
        "Las manifestaciones y el encargo",
        "Vuelve a valorar si se le puede creer a la dirección, el riesgo de fraude y lo que ya se probó. Si no se le puede "
        "creer, ve con el abogado si el encargo sigue.",
        "NIA 250 (Revisada), párrafo 22; NIA 240, párrafos 37 a 39",
    ),
    (
        "Dónde queda documentado",
        "En el papel de donde salió y en “Indicios y lo que sigue” del papel de leyes: lo que se hizo, lo que se habló con la "
        "dirección y con el gobierno de la empresa, qué contestaron y qué concluiste.",
        "NIA 250 (Revisada), párrafo 30; NIA 240, párrafo 47; NIA 230, párrafo 8",
    ),
)


def _pasos() -> list[dict[str, Any]]:
    return [
        {
            "paso": n,
            "que": que,
            "recomendacion": recomienda,
            "fundamento": {"cita": cita, "por_que": "Lo que pide la norma.", "verificado": False, "razon": RAZON},
        }
        for n, (que, recomienda, cita) in enumerate(PASOS, 1)
    ]


def _lo_que_sigue(uno: Mapping[str, Any]) -> dict[str, Any]:
    de = str(uno["indicio"].get("de") or "la auditoría")
    return {
        "titulo": f"Ante un posible fraude: ¿a quién se le dice y qué sigue? ({uno['id']})",
        "tema": "Ante un posible fraude o incumplimiento",
        "observado": f"Lo que salió de {de}, en {uno['id']}: {sin_punto(uno['titulo'])}. {uno['observado']}",
        "pregunta": (
            "¿A quién se le dice, si se pide asesoría legal, si se le avisa a una autoridad, si todavía se le puede creer a la "
            "dirección y si el encargo sigue?"
        ),
        "a_quien": "el socio que firma",
        "resuelve": "socio",
        "indicio_de": uno["id"],
        "pasos": _pasos(),
        "recomendacion": " ".join(f"{n}. {que}: {recomienda}" for n, (que, recomienda, _) in enumerate(PASOS, 1)),
        "prioritario": True,
        "fundamento": {
            "cita": CITA,
            "por_que": "Ante un indicio, la norma dice qué hacer, a quién decírselo y qué dejar escrito",
        },
        **{campo: uno[campo] for campo in ("comprobado", "papel", "rubro", "monto") if uno.get(campo) is not None},
    }


def reponer(trabajo: Path, ejercicio: str) -> None:
    """El que alguien borró del registro, o cambió para que lo decida otro, vuelve como estaba: sólo el socio lo cierra."""
    suyos = [sello["que"] for sello in sellos.de(trabajo, CLASE) or () if sello["que"]["ejercicio"] == ejercicio]
    if not suyos or not avance.sigue_abierto(avance.leer(trabajo, ejercicio)):
        return
    with PENDIENTES.cambiar(trabajo) as dato:
        hay = {uno.get("id"): uno for uno in dato["pendientes"]}
        for suyo in suyos:
            pendiente = suyo["pendiente"]
            if ya := hay.get(pendiente["id"]):
                ya.update({campo: pendiente[campo] for campo in DEL_SOCIO})
            elif not pendientes.lo_decidieron(trabajo, pendiente["id"]):
                dato["pendientes"] += [uno for uno in (suyo["de"], pendiente) if uno["id"] not in hay]


def _sellar(trabajo: Path, ejercicio: str, del_ano: list[Pendiente]) -> None:
    """Lo que anotó una sesión lo sella el siguiente programa de la aplicación."""
    por_id = {uno["id"]: uno for uno in del_ano}
    ya = {sello["que"]["pendiente"]["id"] for sello in sellos.de(trabajo, CLASE) or ()}
    faltan = [uno for uno in del_ano if _es_del_socio(uno) and uno["id"] not in ya and uno.get("indicio_de") in por_id]
    if faltan:
        ques = ({"ejercicio": ejercicio, "pendiente": uno, "de": por_id[uno.get("indicio_de", "")]} for uno in faltan)
        sellos.solo(trabajo, CLASE, *ques)


def _es_del_socio(pendiente: Pendiente) -> bool:
    return bool(pendiente.get("pasos")) and pendiente.get("resuelve") == "socio"


def _del_ano(trabajo: Path, ejercicio: str) -> list[Pendiente]:
    return [p for p in PENDIENTES.todas(trabajo) if str(p.get("ejercicio")) == ejercicio]


def _con_lo_agregado(decia: Any, salio: Any, dice: Any) -> Any:
    """`dice`, en lugar de lo que había salido de allá; si el asistente ya lo dijo con otras palabras, después de ellas."""
    if not isinstance(dice, str):
        return dice
    decia = str(decia or "")
    if esta := next((una for una in (salio, dice) if una and una in decia), ""):
        return decia.replace(esta, dice)
    # De lo que dejó una versión de antes no se sabe qué había salido.
    return f"{con_punto(decia)} {dice}" if decia and salio else dice


def _al_dia(trabajo: Path, del_ano: list[Pendiente]) -> None:
    """
    Mientras el socio no contesta, el suyo dice lo que hoy dice el de donde salió, y si ya se cerró. Es lo que lleva en `salio`: lo que
    el asistente le agregue se queda.
    """
    por_id, dichas = {uno["id"]: uno for uno in del_ano}, pendientes.contestado(trabajo)
    for suyo in del_ano:
        de = por_id.get(str(suyo.get("indicio_de")))
        if (
            not _es_del_socio(suyo)
            or suyo.get("estado") != "abierta"
            or not de
            or not isinstance(de.get("indicio"), dict)
        ):
            continue
        hoy = _lo_que_sigue(de)
        if cierre := de.get("estado") == "resuelta" and pendientes.con_que_se_resolvio(de, dichas):
            hoy["observado"] += f" {de['id']} ya se cerró: {recortada(cierre, LO_QUE_CERRO)}"
        salio = {campo: hoy[campo] for campo in ("observado", "comprobado", "monto") if hoy.get(campo) is not None}
        antes = dicho if isinstance(dicho := suyo.get("salio"), dict) else {}
        if salio == antes or pendientes.ya_lo_decidieron(suyo, dichas):
            continue
        cambiaron = (campo for campo, dice in salio.items() if dice != antes.get(campo))
        nuevo = {campo: _con_lo_agregado(suyo.get(campo), antes.get(campo), salio[campo]) for campo in cambiaron}
        if cambios := {campo: dice for campo, dice in nuevo.items() if dice != suyo.get(campo)}:
            pendientes.actualizar(trabajo, suyo["id"], cambios)
        with PENDIENTES.cambiar(trabajo) as dato:
            PENDIENTES.la(dato, suyo["id"])["salio"] = salio


def anotar(trabajo: Path, ejercicio: str) -> list[str]:
    """Uno por cada indicio abierto, una sola vez. Contesta los nuevos; con el legajo cerrado ya no hay."""
    if not avance.sigue_abierto(avance.leer(trabajo, ejercicio)):
        return []
    with candado(trabajo):
        reponer(trabajo, ejercicio)
        # El que alguien cerró sin que el socio lo decidiera vuelve a estar abierto para todos.
        PENDIENTES.asentar(trabajo)
        del_ano = _del_ano(trabajo, ejercicio)
        ya = {p.get("indicio_de") for p in del_ano if _es_del_socio(p)}
        faltan = [
            p
            for p in del_ano
            if p.get("estado") == "abierta" and isinstance(p.get("indicio"), dict) and p["id"] not in ya
        ]
        _al_dia(trabajo, del_ano)
        nuevos = [pendientes.nuevo(trabajo, ejercicio, _lo_que_sigue(uno)) for uno in faltan]
        _sellar(trabajo, ejercicio, _del_ano(trabajo, ejercicio))
        return nuevos
