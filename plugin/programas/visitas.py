"""El periodo de la auditoría y qué visita está abierta. Corre en su carpeta de trabajo.

visitas.py ver                         en `por_completar`, los papeles de la preliminar a los que les falta el resto del año
visitas.py recomendar --desde -        {"preliminar": {desde: "2026-01", hasta: "2026-09", corte: "2026-09-30"},
    "final": {desde, hasta, cierre}, "papeles": [{rubro, papel, visita: "final", razon}]}: en papeles, los
    que van sólo en una; la preliminar puede faltar
visitas.py decidir [--desde -]    lo que la persona decidió, con la misma forma; sin --desde, lo recomendado. El día de cada
    visita va en su "fecha", también solo: {"final": {"fecha": "2027-01-18"}}; si no se dice sigue el que tenía, y con null se quita
visitas.py abrir --visita final --quien Q

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import Falla, correr, donde, exigir, la_persona, leer_desde, opciones, responder

from expediente import avance, visitas
from expediente.nombres import plano


def ver(args: list[str]) -> None:
    from equipo.entre_compus.papeles import por_completar_aqui

    trabajo, ejercicio = donde(opciones(args, ["ejercicio"]))
    del_ano = avance.leer(trabajo, ejercicio)
    faltan = por_completar_aqui(trabajo, ejercicio)
    responder({**del_ano.get("visitas", {}), **({"por_completar": faltan} if faltan else {})})


def recomendar(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "desde"])
    trabajo, ejercicio = donde(dadas)
    pedidas = leer_desde(*exigir(dadas, "desde"))
    recomendada = visitas.recomendar(trabajo, ejercicio, pedidas)
    sigue = "Lo decide una persona: pide `visitas.py decidir`, que le deja su tarjeta."
    hay = {plano(papel["nombre"]) for papel in avance.leer(trabajo, ejercicio)["papeles"]}
    if sobran := [uno["papel"] for uno in recomendada.get("papeles", []) if plano(uno["papel"]) not in hay]:
        sigue += (
            f" En el alcance no se llama así ningún papel: {'; '.join(sobran)}. Recomiéndalo otra vez con su nombre."
        )
    responder({"ok": True, "recomendada": recomendada, "sigue": sigue})


def decidir(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "desde", "quien"])
    trabajo, ejercicio = donde(dadas)
    (quien,) = exigir(dadas, "quien")
    pedidas = leer_desde(dadas["desde"]) if dadas.get("desde") else None
    decididas = visitas.decidir(trabajo, ejercicio, pedidas, quien)
    dicho = {"ok": True, **decididas}
    if faltan := visitas.sin_dia(decididas):
        dicho["sigue"] = (
            f"Si no se lo has preguntado, pregúntale qué día empieza la visita {' y la '.join(faltan)}: sin él, el calendario no"
            ' avisa. Va con `visitas.py decidir`, como `{"final": {"fecha": "2027-01-18"}}`; si todavía no se sabe, nada lo espera.'
        )
    responder(dicho)


def abrir(args: list[str]) -> None:
    from cimientos.nube import acceso
    from equipo.visor import le_toca

    dadas = opciones(args, ["ejercicio", "visita", "quien"])
    trabajo, ejercicio = donde(dadas)
    visita, quien = exigir(dadas, "visita", "quien")
    if visita != "final":
        raise Falla("Sólo se abre la visita final: la preliminar se abre al decidirlas.")
    persona = la_persona("La visita final la abre una persona, desde la aplicación.")
    if not le_toca("abrir_la_visita_final", trabajo, persona.cuenta, acceso.leer()):
        raise Falla("La visita final la abre el encargado o el socio de la auditoría.")
    visitas.abrir_final(trabajo, ejercicio, persona.nombre(quien))
    mensaje = (
        "Desde hoy los papeles se llenan del corte al cierre. Revisa cuáles esperaban la visita final y ya pueden correr, y cuáles de"
        " la preliminar se completan con el año entero (`visitas.py ver`, en `por_completar`), y dime cuáles. Lo que sigue hasta el"
        " informe está en SISTEMA, J («La visita final y el cierre»)."
    )
    responder({"ok": True, "mensaje": mensaje, "resumen": "La visita final está abierta."})


if __name__ == "__main__":
    correr({"ver": ver, "recomendar": recomendar, "decidir": decidir, "abrir": abrir})
