"""Los papeles de Varemo contra los que hizo el equipo. Corre en la carpeta de trabajo.

contra_equipo.py comparar                                        los compara; sólo abre los que cambiaron
contra_equipo.py terminado --rubro R --papel P --quien Q         el del equipo ya está: lo dice una persona
contra_equipo.py foto --rubro R --papel P                        sus páginas, lado a lado, en imágenes
contra_equipo.py ver --rubro R --papel P                         lo que falta revisar contra su fuente
contra_equipo.py dictamen --desde -                              lo que dijo el asistente revisor de cada diferencia
contra_equipo.py instructivo --rubro R --papel P --estado E      propuesta, aprobada o no_paso
contra_equipo.py entre_dos --rubro R --papel P --otro RUTA [--uno RUTA]    en cuántas cifras no coinciden los que hicieron dos
                                                                 compus; sin --uno, el de ésta
contra_equipo.py ejemplo --salida CARPETA                        una comparación inventada, para verla
"""

from pathlib import Path

from comun import correr, donde, exigir, la_persona, leer_desde, opciones, responder


def comparar(args: list[str]) -> None:
    from equipo.comparacion.pasada import faltan_de_revisar, poner_al_dia

    cual = donde(opciones(args, ["ejercicio"]))
    papeles = poner_al_dia(*cual)
    responder({"papeles": len(papeles), "revisar": faltan_de_revisar(*cual, papeles)})


def terminado(args: list[str]) -> None:
    from equipo.comparacion.pasada import faltan_de_revisar, marcar_terminado

    persona = la_persona("Esto lo dice una persona, desde la aplicación.")
    dadas = opciones(args, ["rubro", "papel", "quien", "ejercicio"])
    rubro, papel, quien = exigir(dadas, "rubro", "papel", "quien")
    cual = donde(dadas)
    suya = marcar_terminado(*cual, rubro, papel, persona.nombre(quien))
    responder({"ok": True, "revisar": faltan_de_revisar(*cual, [suya])})


def foto(args: list[str]) -> None:
    from equipo.comparacion.juntos.guardadas import ver_juntos

    dadas = opciones(args, ["rubro", "papel", "ejercicio"])
    responder(ver_juntos(*donde(dadas), *exigir(dadas, "rubro", "papel")))


def ver(args: list[str]) -> None:
    from equipo.comparacion.revision import para_revisar

    dadas = opciones(args, ["rubro", "papel", "ejercicio"])
    responder(para_revisar(*donde(dadas), *exigir(dadas, "rubro", "papel")))


def dictamen(args: list[str]) -> None:
    from equipo.comparacion.revision import dictaminar

    dadas = opciones(args, ["desde", "ejercicio"])
    responder(dictaminar(*donde(dadas), leer_desde(*exigir(dadas, "desde"))))


def instructivo(args: list[str]) -> None:
    from equipo.comparacion.revision import instruir

    dadas = opciones(args, ["rubro", "papel", "estado", "ejercicio"])
    responder({"diferencias": instruir(*donde(dadas), *exigir(dadas, "rubro", "papel", "estado"))})


def entre_dos(args: list[str]) -> None:
    from equipo.comparacion.entre_dos import cuanto_difieren

    dadas = opciones(args, ["rubro", "papel", "uno", "otro", "ejercicio"])
    rubro, papel, otro = exigir(dadas, "rubro", "papel", "otro")
    responder(cuanto_difieren(*donde(dadas), rubro, papel, dadas.get("uno"), otro))


def ejemplo(args: list[str]) -> None:
    from equipo.comparacion.pasada import dejar_ejemplo

    dejar_ejemplo(Path(*exigir(opciones(args, ["salida"]), "salida")))
    responder({"ok": True})


if __name__ == "__main__":
    correr(
        {
            "comparar": comparar,
            "terminado": terminado,
            "foto": foto,
            "ver": ver,
            "dictamen": dictamen,
            "instructivo": instructivo,
            "entre_dos": entre_dos,
            "ejemplo": ejemplo,
        }
    )
