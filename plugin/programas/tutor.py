"""El modo tutor: qué se probó en un papel, con qué norma, y una pregunta. Corre en la carpeta de la auditoría.

tutor.py explicar --rubro R --papel P [--quien Q] [--persona ID]
tutor.py contestar --rubro R --papel P --pregunta ID --opcion N|--salto --quien Q [--persona ID]    sólo la
    aplicación, por quien revisa
tutor.py por_mandar --persona ID    lo suyo que falta en la nube del despacho
tutor.py mandadas --ids T1,T2
tutor.py ejemplo --caso ficha|lector
"""

from collections.abc import Iterator
from pathlib import Path
from typing import Any

from comun import Falla, correr, donde, exigir, la_auditoria, la_persona, opciones, responder

DE_QUIEN = ("ejercicio", "rubro", "papel", "quien", "persona")


def explicar(args: list[str]) -> None:
    from papeles.tutor import tarjeta

    dadas = opciones(args, DE_QUIEN)
    trabajo, ejercicio = donde(dadas)
    rubro, papel = exigir(dadas, "rubro", "papel")
    quien, persona = dadas.get("quien", ""), dadas.get("persona")
    responder(tarjeta.explicar(trabajo, ejercicio, rubro, papel, quien, persona))


def contestar(args: list[str]) -> None:
    from papeles.tutor import tarjeta

    la_persona("Esta pregunta la contesta quien revisa el papel.")
    dadas = opciones(args, [*DE_QUIEN, "pregunta", "opcion"], ["salto"])
    trabajo, ejercicio = donde(dadas)
    rubro, papel, pregunta = exigir(dadas, "rubro", "papel", "pregunta")
    opcion = None if "salto" in dadas else dadas.get("opcion", "")
    if opcion is not None and not opcion.isdigit():
        raise Falla("Escoge una de las respuestas.")
    quien, persona = dadas.get("quien", ""), dadas.get("persona")
    escogida = None if opcion is None else int(opcion)
    responder(tarjeta.contestar(trabajo, ejercicio, rubro, papel, pregunta, escogida, quien, persona))


def _sin_nombres(trabajo: Path, respuestas: list[dict[str, Any]]) -> Iterator[dict[str, Any]]:
    """A un papel le pone nombre cualquiera, y puede decir con quién trata el cliente."""
    from soporte.revisor.de_programa import sin_lo_de_otros
    from soporte.revisor.hallar import hallar
    from soporte.revisor.nombres import de_las_auditorias

    nombres = de_las_auditorias([trabajo])
    for una in respuestas:
        partes = [sin_lo_de_otros(parte) for parte in una["instructivo"].split(" - ") if not hallar(parte, nombres)]
        yield {**una, "instructivo": " - ".join(partes) or "UN PAPEL"}


def por_mandar(args: list[str]) -> None:
    from expediente import tutor

    dadas = opciones(args, ["ejercicio", "persona"])
    trabajo = la_auditoria()
    faltan = tutor.por_mandar(trabajo, *exigir(dadas, "persona"))
    responder({"respuestas": [*_sin_nombres(trabajo, faltan)] if faltan else []})


def mandadas(args: list[str]) -> None:
    from expediente import tutor

    dadas = opciones(args, ["ejercicio", "ids"])
    trabajo = la_auditoria()
    tutor.mandadas(trabajo, exigir(dadas, "ids")[0].split(","))
    responder({"ok": True})


def ejemplo(args: list[str]) -> None:
    from papeles.tutor.ejemplo import CASOS

    (caso,) = exigir(opciones(args, ["caso"]), "caso")
    if caso not in CASOS:
        raise Falla("Ese caso no existe.")
    responder(CASOS[caso])


if __name__ == "__main__":
    correr(
        {
            "explicar": explicar,
            "contestar": contestar,
            "por_mandar": por_mandar,
            "mandadas": mandadas,
            "ejemplo": ejemplo,
        }
    )
