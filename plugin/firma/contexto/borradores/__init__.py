"""Qué cambió de un borrador de los estados financieros al que sigue, para revisar sólo eso.

cifras.py     de dos Excel: qué cifra cambió y qué renglón entró o salió
notas.py      de dos Word o PDF: qué párrafo de cada nota

Los dos se leen con lo que lee el cuadre final, sin cambiarlos.
"""

from pathlib import Path
from typing import Any

from dudas.cliente.palabras import enumerar
from expediente import Falla
from firma.cuadre.tablas import DE_EXCEL, DE_TEXTO

LISTAS = ("comparativo", "cambian", "entran", "salen")


def _texto(dicho: dict[str, Any]) -> str:
    cuantos = sum(len(dicho.get(lista, [])) for lista in LISTAS)
    que = "cifras" if dicho["tipo"] == "cifras" else "notas"
    if not cuantos:
        return f"No cambió nada en las {que}{' que se pudieron leer' if dicho['sin_leer'] else ''}."
    return f"Hay {'un cambio' if cuantos == 1 else f'{cuantos} cambios'} en las {que}."


def comparar(antes: Path, ahora: Path, ejercicio: str) -> dict[str, Any]:
    tipos = {ruta.suffix.lower() for ruta in (antes, ahora)}
    if tipos <= set(DE_EXCEL):
        from firma.contexto.borradores import cifras

        dicho = cifras.comparar(antes, ahora, int(ejercicio))
    elif tipos <= set(DE_TEXTO):
        from firma.contexto.borradores import notas

        dicho = notas.comparar(antes, ahora)
    else:
        raise Falla("Elige dos Excel para comparar las cifras, o dos Word o PDF para comparar las notas.")
    # Lo que no se pudo leer también pudo cambiar.
    sin_leer = list(dict.fromkeys(dicho.pop("sin_leer")))
    dicho |= {"antes": antes.name, "ahora": ahora.name, "sin_leer": sin_leer}
    return {
        **dicho,
        "texto": " ".join([_texto(dicho), *([f"Se revisa a mano: {enumerar(sin_leer)}."] if sin_leer else [])]),
    }
