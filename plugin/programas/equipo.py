"""Lo que las compus de un despacho se dicen por su nube. Lo de una auditoría corre en su carpeta de trabajo.

equipo.py informar [--trabajo T]… [--ausente=T]… [--en-uso si|no] [--noche si|no] [--version V] [--claude-code V] [--falta-una si]
                                                    le dice a la nube quién usa esta compu y cómo está; --ausente: otra de sus
                                                    auditorías, que hoy no se puede leer; --falta-una: y no se está respaldando
equipo.py latido                                    los papeles de su fila siguen siendo suyos
equipo.py tablero                                   la gente del despacho, y qué hace cada compu
equipo.py sugerir                                   a quién darle cada papel por hacer
equipo.py aprobar --desde - [--visto F]             [{rubro, papel, persona_id, siglas}]; F, de cuándo era el que se veía
equipo.py estado                                    si otra compu del despacho también la lleva
equipo.py visor                                     qué papeles lleva cada compu, y qué espera en ellas
equipo.py rutina --fecha DIA --programada HORA      aparta para ésta la revisión de ese día; si ya la hizo otra, sólo se repite por
                                                    lo que espera en ésta
equipo.py rutina --fecha DIA --terminar             ya se hizo: las demás no la repiten
"""

from contextlib import suppress
from pathlib import Path

from comun import Falla, correr, exigir, la_persona, leer_desde, opciones, responder, varias


def informar(args: list[str]) -> None:
    from cimientos.nube import acceso
    from equipo.entre_compus import sin_acceso
    from equipo.reparto import avisar

    # La de cada auditoría se repite; de las demás vale la última.
    pares = list(zip(args, args[1:], strict=False))
    trabajos = [Path(valor) for opcion, valor in pares if opcion == "--trabajo"]
    ausentes = [Path(arg.partition("=")[2]) for arg in args if arg.startswith("--ausente=")]
    dadas = opciones(args, ["trabajo", "ausente", "en-uso", "noche", "version", "claude-code", "falta-una"])
    suyo, compu = acceso.leer(), None
    if suyo and "en-uso" in dadas:
        from soporte.respaldos.resumen import de_la_compu

        falta = {"estado": "falta", "ultimo": None} if dadas.get("falta-una") == "si" else None
        compu = {
            "respaldo": falta or de_la_compu([str(trabajo) for trabajo in trabajos]),
            **{campo: dadas.get(campo.replace("_", "-")) == "si" for campo in ("en_uso", "noche")},
            **{campo: dadas.get(campo.replace("_", "-")) for campo in ("version", "claude_code")},
        }
    dicho = avisar.informar(suyo, trabajos, ausentes, compu) if suyo else {}
    if suyo:
        sin_acceso.anotar(suyo.llave, dicho.pop("sin_acceso", None))
    if suyo and dicho.get("decisiones") is False:
        from distancia.decisiones import revividas

        revividas.anotar(suyo, dicho.get("ahora"), [])
    responder({"ok": True, **dicho})


def latido(args: list[str]) -> None:
    from cimientos.nube import acceso
    from cimientos.nube.pedir import pedir

    opciones(args, [])
    if suyo := acceso.leer():
        pedir(suyo, "/v1/compu/latido", {})
    responder({"ok": True})


def tablero(args: list[str]) -> None:
    from cimientos.nube import acceso
    from equipo.reparto.tablero import ver

    varias(args, "trabajo")
    suyo = acceso.leer()
    try:
        responder(ver(suyo) if suyo else {"activo": False})
    except Falla as falla:
        responder({"activo": True, "error": str(falla), "por": falla.por})


def sugerir(args: list[str]) -> None:
    from cimientos.nube.pedir import exigir_acceso
    from equipo.reparto.sugerir import sugerir
    from expediente import alta
    from papeles.lista.programa import lo_que_dice

    opciones(args, [])
    trabajo = alta.auditoria_de(Path.cwd())
    try:
        responder(sugerir(exigir_acceso(), trabajo, lo_que_dice(trabajo, alta.ejercicio_actual(trabajo))))
    except Falla as falla:
        responder({"error": str(falla)})


def aprobar(args: list[str]) -> None:
    from cimientos.nube.pedir import exigir_acceso
    from equipo.reparto.aprobado import aprobar
    from expediente import alta
    from papeles.lista.programa import sincronizar

    # Con qué nombre queda lo sabe la nube, por el acceso de esta compu.
    la_persona("El reparto lo aprueba una persona, en “Tu equipo”.")
    dadas = opciones(args, ["quien", "desde", "visto"])
    trabajo, pedido = alta.auditoria_de(Path.cwd()), leer_desde(*exigir(dadas, "desde"))
    try:
        quedo = aprobar(exigir_acceso(), trabajo, pedido, dadas.get("visto"))
    except Falla as falla:
        return responder({"ok": False, "error": str(falla), "por": falla.por})
    # Si el libro está abierto o no lo hay, se anota al poner el programa al día.
    with suppress(Falla):
        sincronizar(trabajo, alta.ejercicio_actual(trabajo))
    responder({"ok": True, **quedo})


def estado(args: list[str]) -> None:
    from cimientos.nube import acceso
    from equipo.visor import estado
    from expediente import alta

    opciones(args, [])
    responder(estado(alta.auditoria_de(Path.cwd()), acceso.leer()))


def visor(args: list[str]) -> None:
    from cimientos.nube import acceso
    from equipo.visor import ver
    from expediente import alta

    opciones(args, [])
    responder(ver(alta.auditoria_de(Path.cwd()), acceso.leer()))


def rutina(args: list[str]) -> None:
    from cimientos.nube import acceso
    from cimientos.nube import rutina as del_despacho
    from equipo.solo_de_esta import algo_espera
    from expediente import alta

    dadas = opciones(args, ["fecha", "programada"], ["terminar"])
    (fecha,) = exigir(dadas, "fecha")
    trabajo, suyo = alta.auditoria_de(Path.cwd()), acceso.leer()
    if suyo is None:
        return responder({"ok": True})
    if "terminar" in dadas:
        del_despacho.terminar(suyo, trabajo, fecha)
        return responder({"ok": True})
    dicho = del_despacho.apartar(suyo, trabajo, fecha)
    ya_la_hizo_otra = not dicho["ok"] and not dicho.get("espera")
    responder({"ok": True} if ya_la_hizo_otra and algo_espera(trabajo, alta.ejercicio_actual(trabajo)) else dicho)


DEL_REPARTO = {"latido": latido, "tablero": tablero, "sugerir": sugerir, "aprobar": aprobar}

if __name__ == "__main__":
    correr({"informar": informar, "estado": estado, "visor": visor, "rutina": rutina, **DEL_REPARTO})
