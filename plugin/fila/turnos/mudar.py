"""La carpeta de una auditoría se movió: lo que tenía en la fila de esta compu la sigue."""

import os
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import escribir_json
from fila.turnos import entradas, procesos, programados
from papeles.hechura import corridas


def mudar(antes: Path, trabajo: Path, ejercicio: str) -> None:
    """Sus papeles de ese año, cada uno en su turno, y lo que se dejó para después."""

    def es_suyo(uno: dict[str, Any]) -> bool:
        de_ahi = os.path.realpath(str(uno.get("trabajo"))) == os.path.realpath(antes)
        return de_ahi and uno.get("ejercicio", ejercicio) == ejercicio

    with entradas.acomodar():
        # De la que no se sabe aquí, esta carpeta es una copia más vieja.
        suyas = [una for una in entradas.todas() if es_suyo(una) and corridas.leer(trabajo, una["id"])]
        llaves = {una["llave"]: entradas.llave_de(trabajo, ejercicio, una["rubro"], una["papel"]) for una in suyas}
        for vista in suyas:
            # El que se estaba haciendo ya no tiene dónde entregar.
            with procesos.parada(vista) as entrada:
                if entrada is None:
                    continue
                llave = llaves[vista["llave"]]
                if not entradas.leer(llave):
                    despues_de = llaves.get(entrada.get("despues_de") or "")
                    entradas.guardar({**entrada, "llave": llave, "trabajo": str(trabajo), "despues_de": despues_de})
                os.unlink(entradas.ruta(vista["llave"]))
        # Regresa ya a su lugar, y antes que lo programado: si se viera detenido, saldría lo que va tras él.
        for movida in entradas.todas():
            if movida["llave"] in llaves.values() and movida["estado"] == "corriendo":
                with suppress(Falla, OSError):  # Lo intenta el siguiente pase.
                    procesos.levantar(movida)
    for ruta, pedido in programados.todos():
        if es_suyo(pedido):
            escribir_json(ruta, {**pedido, "trabajo": str(trabajo)})
