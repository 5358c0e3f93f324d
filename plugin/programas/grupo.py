"""El grupo que encabeza la empresa y sus componentes. Corre en la carpeta de la auditoría.

grupo.py ver                                            sus componentes, con su número, lo hecho y lo que falta
grupo.py subsidiarias --como consolida|participacion    la auditoría es de grupo, y cómo entran a sus estados: consolidadas o
    por el método de participación
grupo.py quitar [--id G2 [--paso regreso]]              lo anotado por error: un paso, un componente o que sea de grupo

grupo.py anotar --desde -                               un componente y sus pasos, como lo pidió la herramienta
    anotar_componente y lo aceptó alguien

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, exigir, leer_desde, opciones, responder


def ver(args: list[str]) -> None:
    from datetime import date

    from firma import grupo
    from firma.caso import Caso

    responder(grupo.ver(Caso(*donde(opciones(args, ["ejercicio"])), date.today())).datos)


def anotar(args: list[str]) -> None:
    from equipo.entre_compus.papeles import las_demas
    from expediente import grupo

    dadas = opciones(args, ["ejercicio", "desde"])
    suya = donde(dadas)
    responder({"ok": True, "id": grupo.anotar(*suya, leer_desde(*exigir(dadas, "desde")), las_demas(*suya))})


def subsidiarias(args: list[str]) -> None:
    from equipo.entre_compus.papeles import las_demas
    from expediente import grupo

    dadas = opciones(args, ["ejercicio", "como"])
    suya = donde(dadas)
    (como,) = exigir(dadas, "como")
    grupo.decir_subsidiarias(*suya, como, las_demas(*suya))
    responder({"ok": True})


def quitar(args: list[str]) -> None:
    from equipo.entre_compus.papeles import las_demas
    from expediente import grupo

    dadas = opciones(args, ["ejercicio", "id", "paso"])
    if "paso" in dadas:
        exigir(dadas, "id")
    suya = donde(dadas)
    sigue = grupo.quitar(*suya, dadas.get("id"), dadas.get("paso"), las_demas(*suya))
    responder(
        {
            "ok": True,
            **(
                {"mensaje": "También lo anotó otra compu de la auditoría: se sigue viendo hasta que se quite en ella."}
                if sigue
                else {}
            ),
        }
    )


if __name__ == "__main__":
    correr({"ver": ver, "anotar": anotar, "subsidiarias": subsidiarias, "quitar": quitar})
