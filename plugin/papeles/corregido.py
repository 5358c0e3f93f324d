"""Un papel corregido se da por bueno sólo si cambió lo que su revisión pidió, o se explica lo demás."""

import re
from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.tiempos import ahora
from papeles import corridas

# Lo que se guarda para enseñarlo; de ahí en adelante sólo se cuenta.
CELDAS = 200


def _lugares(celdas: str) -> list[tuple[str | None, str, int, str, int]]:
    """`Bancos!B5:B9 y C2` en sus rangos."""
    hallados = re.findall(
        r"(?:'([^']+)'!|([^\s!,;:]+)!)?\$?([A-Z]{1,3})\$?(\d+)(?::\$?([A-Z]{1,3})\$?(\d+))?", celdas
    )
    return [(a or b or None, c, int(f), c2 or c, int(f2 or f)) for a, b, c, f, c2, f2 in hallados]


def _columna(letras: str) -> int:
    numero = 0
    for letra in letras:
        numero = numero * 26 + ord(letra) - 64
    return numero


def _se_pidio(celda: str, lugares: list[tuple[str | None, str, int, str, int]]) -> bool:
    hoja, _, lugar = celda.rpartition("!")
    partes = re.fullmatch(r"([A-Z]+)(\d+)", lugar)
    columna, fila = _columna(partes[1]), int(partes[2])  # type: ignore[index]
    return any(
        (suya is None or suya.casefold() == hoja.casefold())
        and _columna(c1) <= columna <= _columna(c2)
        and f1 <= fila <= f2
        for suya, c1, f1, c2, f2 in lugares
    )


def _cambios(trabajo: Path, corrida: str, entrega: list[str]) -> list[dict[str, Any]]:
    from formato.comparar import comparar

    antes = corridas.carpeta(trabajo, corrida) / "antes"
    libros = [Path(trabajo, r) for r in entrega if r.endswith(".xlsx") and (antes / Path(r).name).exists()]
    if not libros:
        raise Falla("No está la versión de antes para comparar: califícalo completo.")
    return [cambio for libro in libros for cambio in comparar(antes / libro.name, libro)]


def pasar(
    trabajo: Path, ejercicio: str, rubro: str, nombre: str, por_que_lo_demas: str | None
) -> dict[str, Any]:
    """Queda listo para la persona, con lo que cambió celda por celda."""
    papel = avance.el_papel(avance.leer(trabajo, ejercicio), rubro, nombre)
    estado = corridas.leer(trabajo, papel["corrida"]) if papel.get("corrida") else {}
    if not estado.get("corrige") or papel["estado"] not in ("por_calificar", "calificando"):
        raise Falla(f"“{papel['nombre']}” no es un papel recién corregido.")
    correcciones = papel.get("corregir", [])
    lugares = _lugares(" ".join(str(c.get("celdas") or "") for c in correcciones))
    cambios = _cambios(trabajo, papel["corrida"], estado.get("entrega", []))
    # Sin celdas dichas no hay con qué saber cuáles son de más: las revisa quien lo califica.
    for cambio in cambios:
        if lugares and not _se_pidio(cambio["celda"], lugares):
            cambio["fuera"] = True
    fuera = [cambio["celda"] for cambio in cambios if cambio.get("fuera")]
    if fuera and not por_que_lo_demas:
        cuales = ", ".join(fuera[:10]) + (f" y {len(fuera) - 10} más" if len(fuera) > 10 else "")
        raise Falla(f"Cambió algo que no se pidió: {cuales}. Regrésalo, o di por qué está bien con --fuera.")
    corregido = {
        "fecha": ahora(),
        "total": len(cambios),
        "celdas": cambios[:CELDAS],
        "correcciones": [{"n": c.get("n"), "que": c["que"]} for c in correcciones],
        "pendientes": sorted({p for c in correcciones for p in c.get("pendientes") or []}),
        "quitadas": papel.get("quitadas", []),
        **({"fuera": por_que_lo_demas} if fuera else {}),
    }
    campos = {"corregido": corregido, "quitadas": None}
    return avance.anotar_papel(trabajo, ejercicio, rubro, nombre, "listo", **campos)
