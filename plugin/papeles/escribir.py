"""Lo que usa quien hace un papel para dejarlo escrito en su mesa: el libro y su nota de revisión."""

import os
import time
from pathlib import Path
from typing import Any

from expediente import Falla, alta
from papeles import corridas, entregas


def escribir_papel(trabajo: Path, pedido: Any) -> list[str]:
    """Contesta los nombres de lo que dejó. `pedido` es el de `libro`, más `revision`, sus apartados."""
    corrida = os.environ.get("VAREMO_CORRIDA")
    estado = corridas.leer(trabajo, corrida) if corrida else {}
    if not corrida or not estado:
        raise Falla("Los papeles se hacen desde la fila: lánzalo con lanzar_papel.")
    nombre = entregas.nombre_de_archivo(estado["papel"])
    mesa = entregas.mesa(trabajo, corrida)
    mesa.mkdir(parents=True, exist_ok=True)
    libro, nota = f"{nombre}{entregas.MARCA}.xlsx", f"REVISION_{nombre}.md"
    encabezado = [
        alta.leer(trabajo).get("empresa", ""),
        estado["papel"],
        f"Rubro {estado['rubro']} · Ejercicio {estado['ejercicio']}",
        f"Lo preparó el asistente de Varemo el {time.strftime('%d/%m/%Y')}",
    ]
    from papeles.libro import escribir

    try:
        escribir(mesa / libro, encabezado, pedido)
        apartados = [(str(uno["titulo"]), str(uno["texto"])) for uno in pedido.get("revision", [])]
    except (KeyError, TypeError, AttributeError) as error:
        raise Falla(
            "El papel lleva hojas, y cada hoja sus columnas y sus renglones con celdas y fuente."
        ) from error
    partes = [f"# Nota de revisión: {estado['papel']}"]
    partes += [f"## {n}. {titulo}\n\n{texto.strip()}" for n, (titulo, texto) in enumerate(apartados, 1)]
    (mesa / nota).write_text("\n\n".join(partes) + "\n", encoding="utf-8")
    return [libro, nota]
