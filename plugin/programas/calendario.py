"""Las fechas de la auditoría, y con ellas lo que se le pide al cliente. Corre en su carpeta de trabajo.

calendario.py visor
calendario.py anotar --cual CUAL --fecha 2027-03-31 [--de "Eva Luna, Luis Mora"]
    CUAL: carta (cuándo se firmó la de encargo), independencia (cuándo la confirmó el equipo), informe
    (para cuándo se prometió), asamblea (si ya fue, se anota otra vez, aunque sea con el mismo día), dictamen (para cuándo es
    el fiscal), presentado (cuándo se presentó ese dictamen)
    En la independencia, `--de` dice de quiénes son las declaraciones firmadas; sin él, de todos los que no tienen cuenta.
    Se suma a las que ya estaban: si una se anotó por error, se quita la fecha y se anota otra vez
calendario.py quitar --cual CUAL
calendario.py fechado --fecha 2027-03-28 --quien Q    el día en que se fechó el informe; lo anota una persona
    --corrige: ya se había anotado, con otro día. Si contesta `pregunta`, todavía no lo anota: la persona la lee y, si dice que
    sí, se pide otra vez con su --vio
calendario.py despues --que T --fuente F    algo que se supo después de fechar el informe y lo habría cambiado: lo decide el socio
calendario.py ics --salida ARCHIVO

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from pathlib import Path

from comun import correr, donde, exigir, hoy_de, opciones, responder


def visor(args: list[str]) -> None:
    from firma.visor import ver

    dadas = opciones(args, ["ejercicio", "hoy"])
    responder(ver(*donde(dadas), hoy_de(dadas)))


def anotar(args: list[str]) -> None:
    from expediente import fechas

    dadas = opciones(args, ["ejercicio", "cual", "fecha", "quien", "de", "hoy"])
    cual, fecha, quien = exigir(dadas, "cual", "fecha", "quien")
    trabajo, ejercicio = donde(dadas)
    de = [uno.strip() for uno in dadas.get("de", "").split(",") if uno.strip()]
    if cual != "independencia":
        return responder({"ok": True, **fechas.anotar(trabajo, ejercicio, cual, fecha, quien, hoy_de(dadas), de)})
    from firma.independencia import equipo

    de = de or equipo.sin_cuenta(trabajo, ejercicio)
    anotada = fechas.anotar(trabajo, ejercicio, cual, fecha, quien, hoy_de(dadas), de)
    # Un nombre escrito de otra manera, o una de otro año, no cubre a nadie, y quien la anotó diría que ya está.
    suyo = equipo.ver(trabajo, ejercicio, hoy_de(dadas))
    faltan = equipo.en(suyo, "sin_cuenta") if suyo else ""
    responder(
        {
            "ok": True,
            **anotada,
            **({"falta": f"la declaración de {suyo['anio']} de {faltan}"} if suyo and faltan else {}),
        }
    )


def quitar(args: list[str]) -> None:
    from expediente import fechas

    dadas = opciones(args, ["ejercicio", "cual"])
    fechas.quitar(*donde(dadas), *exigir(dadas, "cual"))
    responder({"ok": True})


def fechado(args: list[str]) -> None:
    from firma.fechar import corregir, fechar

    dadas = opciones(args, ["ejercicio", "fecha", "quien", "vio"], ["corrige"])
    anotar = corregir if "corrige" in dadas else fechar
    fecha, quien = exigir(dadas, "fecha", "quien")
    responder({"ok": True, **anotar(*donde(dadas), fecha, quien, dadas.get("vio", ""))})


def despues(args: list[str]) -> None:
    from agenda.fechas.despues import anotar
    from expediente import avance

    dadas = opciones(args, ["ejercicio", "que", "fuente"])
    trabajo, ejercicio = donde(dadas)
    dicho = {"ok": True, "id": anotar(trabajo, ejercicio, *exigir(dadas, "que", "fuente"))}
    if not avance.sigue_abierto(avance.leer(trabajo, ejercicio)):
        dicho[
            "sigue"
        ] = "El legajo ya se cerró: el socio lo puede decidir cuando alguien abra un cambio. Pídelo con `legajo.py cambio`."
    responder(dicho)


def ics(args: list[str]) -> None:
    from agenda.fechas.hitos import hitos, se_quedaron_sin_dia
    from agenda.fechas.ics import armar
    from equipo.entre_compus.papeles import las_demas
    from expediente import alta, avance
    from expediente.archivos import escribir

    dadas = opciones(args, ["ejercicio", "salida", "hoy"])
    (salida,) = exigir(dadas, "salida")
    trabajo, ejercicio = donde(dadas)
    suya = {"empresa": trabajo.name, **alta.leer(trabajo)}
    # Lo que urge se dice en el panel: aquí va cada fecha, también la de lo que el cliente ya debe.
    fechas = hitos(trabajo, ejercicio, hoy_de(dadas), con_riesgos=False, otras=las_demas(trabajo, ejercicio))
    dicho, eventos = armar(suya, ejercicio, fechas, se_quedaron_sin_dia(avance.leer(trabajo, ejercicio), fechas))
    escribir(Path(salida), dicho)
    responder({"ok": True, "eventos": eventos})


if __name__ == "__main__":
    correr({"visor": visor, "anotar": anotar, "quitar": quitar, "fechado": fechado, "despues": despues, "ics": ics})
