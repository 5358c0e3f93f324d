"""Lo que el asistente dice que abrió: con eso algo entra, o deja de pedirse, y el programa puede ver si está."""

import re
from functools import partial
from pathlib import Path

from expediente import Falla, alta, avance
from expediente.nombres import plano


def exigir_que_este(trabajo: Path, ejercicio: str, archivo: str) -> None:
    """Sin decir ninguno, no hay qué ver."""
    from papeles.hechura.fuentes import en_las_copias

    def estan(*archivos: str) -> bool:
        # También como la guía dice una fuente, con su carpeta.
        sueltos = [re.sub(r"^(?:cliente|equipo|legajo)/", "", uno) for uno in archivos]
        hay = en_las_copias(trabajo, ejercicio, {*archivos, *sueltos})
        return all(hay[uno] or hay[suelto] for uno, suelto in zip(archivos, sueltos, strict=True))

    # Pueden ser varios, y un nombre también lleva comas.
    if not archivo or estan(archivo) or estan(*re.split(r"\s*[,;]\s*", archivo)):
        return
    for otro in alta.abiertos(trabajo):
        # El cliente lo subió a donde siempre.
        if en_las_copias(trabajo, otro, [archivo], con_lo_posterior=False)[archivo]:
            raise Falla(
                f"“{archivo}” está en la carpeta de {otro}, y esto es de otro año. Ábrelo: si es lo que falta, pídele a la persona"
                " que lo pase a la de su año; si no, di en `ejercicio` de cuál es lo que llegó."
            )
    raise Falla(
        f"En las copias no está “{archivo}”. Si acaba de llegar, tráelo con `espejo_carpeta.py lo_nuevo`, ábrelo y anótalo;"
        " si no, dile a la persona que no lo ves."
    )


def exigir(trabajo: Path, ejercicio: str, fuente: str) -> None:
    """Un documento de las copias, un papel ya hecho o una norma que se tenga a la vista: a la persona le llega como comprobada."""
    from fuentes.leyes.citada import es_norma, por_verificar
    from papeles.hechura.fuentes import como_se_citan, los_que_nombra

    nombra = partial(los_que_nombra, trabajo, ejercicio)
    if nombra(fuente):
        return
    if documento := como_se_citan(trabajo, ejercicio, {"lugar": fuente}).get("documento"):
        return exigir_que_este(trabajo, ejercicio, documento)
    if es_norma(fuente):
        if razon := por_verificar(fuente, fuente, ejercicio, nombra):
            raise Falla(f"“{fuente}” no se pudo comprobar: {razon}.")
        return
    papeles = avance.leer(trabajo, ejercicio)["papeles"]
    hechos = [re.escape(plano(uno["nombre"])) for uno in papeles if uno["estado"] in ("listo", "revisado")]
    if not any(re.match(rf"(?:papel )?{uno}(?!\w)", plano(fuente)) for uno in hechos):
        raise Falla(
            f"No se sabe cuál es “{fuente}”: di el documento por su nombre, con su extensión, el papel o la norma."
        )
