"""Lo que se le dice a quien hace un papel: todo lo que necesita, porque no ve el chat."""

from pathlib import Path
from typing import Any

from expediente import alta, avance
from papeles import corridas, entregas


def _fuentes(trabajo: Path, ejercicio: str) -> str:
    espejos = alta.leer(trabajo)["ejercicios"][ejercicio].get("espejos", {})
    return "\n".join(
        f"- {de}: {Path(donde, 'archivos')}" for de, donde in espejos.items() if donde
    )


def _correcciones(corrige: dict[str, Any]) -> str:
    que = corrige["que"]
    if isinstance(que, str):
        return que
    return "\n".join(
        f"{una.get('n', n)}) {una.get('que', '')}"
        + (f" ({una['celdas']})" if una.get("celdas") else "")
        if isinstance(una, dict)
        else f"{n}) {una}"
        for n, una in enumerate(que, 1)
    )


def _de_antes(entrada: dict[str, Any]) -> str:
    de = (entrada.get("volvio") or {}).get("de")
    mesa = de and entregas.mesa(entrada["trabajo"], de)
    if not mesa or not mesa.is_dir() or not any(mesa.iterdir()):
        return ""
    return f"\nYa se había empezado y se cortó. Lo que alcanzó a hacerse está en {mesa}: revísalo y aprovecha lo que sirva.\n"


def escribir(entrada: dict[str, Any]) -> str:
    trabajo, ejercicio = Path(entrada["trabajo"]), entrada["ejercicio"]
    del_ano = avance.leer(trabajo, ejercicio)
    papel = avance.buscar(del_ano, entrada["rubro"], entrada["papel"]) or {}
    mesa = entregas.mesa(trabajo, entrada["id"])
    nombre = entregas.nombre_de_archivo(entrada["papel"])
    corrige = entrada.get("corrige")
    que = (
        f"Corrige este papel. En tu mesa está lo que se entregó; cambia sólo esto:\n{_correcciones(corrige)}"
        if corrige
        else "Haz este papel completo."
    )
    datos = {
        "Papel": entrada["papel"],
        "Rubro": f"{entrada['rubro']}, {avance.nombre_del_rubro(del_ano, entrada['rubro'])}",
        "Empresa": alta.leer(trabajo).get("empresa", ""),
        "Ejercicio": ejercicio,
        "Riesgo que cubre": papel.get("riesgo"),
        "Va junto con": papel.get("relacion"),
    }
    return f"""[Encargo de un papel]

{que}

{chr(10).join(f"{dato}: {valor}" for dato, valor in datos.items() if valor)}
Tu mesa: {mesa}
{_de_antes(entrada)}
Nadie lee lo que escribas mientras trabajas: no preguntes, decide y déjalo dicho en la nota de revisión.

1. Antes de empezar, lee en la guía cómo se hace un papel (`reglas_sistema`, apartado C).
2. Busca lo que necesites en las copias de las carpetas. Sólo se leen:
{_fuentes(trabajo, ejercicio)}
3. Escríbelo con `escribir_papel`: el papel y su nota de revisión se quedan en tu mesa, con sus nombres. Lo que esté ahí al final se entrega solo.
4. Si lo que toca es una carta o un informe, déjalo tú en la mesa como “{nombre}{entregas.MARCA}.docx”, con su nota “REVISION_{nombre}.md”.
5. Si no se puede hacer, no inventes nada ni lo dejes a medias: di qué falta con `no_se_puede`.
6. Despídete con un resumen de pocas líneas: lo que encontraste y lo que quedó por confirmar."""


def poner_la_mesa(entrada: dict[str, Any]) -> None:
    """La mesa vacía o, si se corrige, con lo que se entregó la vez pasada."""
    trabajo = Path(entrada["trabajo"])
    mesa = entregas.mesa(trabajo, entrada["id"])
    mesa.mkdir(parents=True, exist_ok=True)
    if corrige := entrada.get("corrige"):
        from shutil import copy2

        for relativa in corridas.leer(trabajo, corrige["de"]).get("entrega", []):
            if (hecho := trabajo / relativa).is_file():
                copy2(hecho, mesa / hecho.name)
