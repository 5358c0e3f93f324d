"""Las herramientas de quien hace un papel: dejarlo escrito en su mesa o decir qué le falta."""

import os
import time
from pathlib import Path
from typing import Any

from expediente import Falla, alta, avance
from papeles import corridas, entregas


def _mi_corrida(trabajo: Path) -> dict[str, Any]:
    corrida = os.environ.get("VAREMO_CORRIDA")
    estado = corridas.leer(trabajo, corrida) if corrida else {}
    if not estado:
        raise Falla("Los papeles se hacen desde la fila: lánzalo con lanzar_papel.")
    return estado


def no_se_puede(trabajo: Path, falta: str, cierra: str | None, por_instruir: bool) -> None:
    """El papel espera lo que le falta; su corrida acaba sin entregar nada."""
    mia = _mi_corrida(trabajo)
    estado = "por_instruir" if por_instruir else "espera"
    de_quien = (mia["ejercicio"], mia["rubro"], mia["papel"])
    avance.anotar_papel(trabajo, *de_quien, estado, nota=falta.strip(), cierra=cierra)


def escribir_papel(trabajo: Path, pedido: Any) -> dict[str, Any]:
    """`pedido` es el de `libro`, más `revision`, los apartados de su nota."""
    estado = _mi_corrida(trabajo)
    nombre = entregas.nombre_de_archivo(estado["papel"])
    mesa = entregas.mesa(trabajo, estado["id"])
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
        totales = escribir(mesa / libro, encabezado, pedido)
        apartados = [(str(uno["titulo"]), str(uno["texto"])) for uno in pedido.get("revision", [])]
    except (KeyError, TypeError, AttributeError) as error:
        raise Falla(
            "El papel lleva hojas, y cada hoja sus columnas y sus renglones con celdas y fuente."
        ) from error
    partes = [f"# Nota de revisión: {estado['papel']}"]
    partes += [f"## {n}. {titulo}\n\n{texto.strip()}" for n, (titulo, texto) in enumerate(apartados, 1)]
    (mesa / nota).write_text("\n\n".join(partes) + "\n", encoding="utf-8")
    texto = "\n".join([f"Quedó en tu mesa: “{libro}” y “{nota}”.", "Totales:" if totales else "", *totales])
    return {"archivos": [libro, nota], "totales": totales, "texto": texto.strip()}
