"""Lo que suele tardar y gastar cada papel, de sus corridas completas."""

from collections import defaultdict
from collections.abc import Iterable, Mapping
from functools import cache
from typing import Any

from expediente.nombres import plano
from fila.capacidad import planes
from fila.capacidad.historia import Corrida

Clave = tuple[str, str]
# El asistente revisor tarda y gasta casi lo mismo que el papel a fondo.
CON_REVISOR = 2
# Los mismos nombres se comparan miles de veces.
_plano = cache(plano)


def clave_de(corrida: Mapping[str, Any], nombre: str = "papel") -> Clave:
    return _plano(str(corrida.get("rubro", ""))), _plano(str(corrida.get(nombre, "")))


def esfuerzo_de(corrida: Corrida) -> str:
    return str(corrida.get("esfuerzo") or corrida.get("esfuerzo_pedido") or "max")


def completa(corrida: Corrida) -> bool:
    """Acabó y no es una corrección ni una comparación, que tardan y gastan otra cosa."""
    return corrida.get("estado") == "terminada" and not (corrida.get("corrige") or corrida.get("regresion"))


def por_papel(corridas: Iterable[Corrida]) -> dict[Clave, list[Corrida]]:
    juntas: dict[Clave, list[Corrida]] = defaultdict(list)
    for corrida in corridas:
        juntas[clave_de(corrida)].append(corrida)
    return juntas


def mediana(valores: Iterable[float]) -> float:
    orden = sorted(valores)
    return orden[len(orden) // 2]


def _por_esfuerzo(corridas: Iterable[Corrida]) -> dict[str, list[Corrida]]:
    juntas: dict[str, list[Corrida]] = defaultdict(list)
    for corrida in corridas:
        if completa(corrida):
            juntas[esfuerzo_de(corrida)].append(corrida)
    return juntas


def tiempos(corridas: Iterable[Corrida]) -> dict[str, dict[str, float]]:
    dichos = {}
    for esfuerzo, suyas in _por_esfuerzo(corridas).items():
        if duran := [corrida["minutos"] for corrida in suyas if "minutos" in corrida]:
            dichos[esfuerzo] = {"minutos": mediana(duran), "corridas": len(duran)}
    return dichos


def gasto(corridas: Iterable[Corrida]) -> dict[str, dict[str, dict[str, float]]]:
    """En promedio: el medidor cuenta puntos enteros, y uno solo no dice nada."""
    dicho: dict[str, dict[str, dict[str, float]]] = {}
    for esfuerzo, suyas in _por_esfuerzo(corridas).items():
        solas = [uso for corrida in suyas if (uso := corrida.get("uso") or {}).get("sola")]
        for ventana in ("semanal", "cinco"):
            puntos = [uso[ventana] for uso in solas if uso.get(ventana) is not None]
            # Si ninguna alcanzó un punto, no se sabe cuánto gasta: no es que no gaste nada.
            if any(puntos):
                media = {"pct": round(sum(puntos) / len(puntos), 2), "corridas": len(puntos)}
                dicho.setdefault(esfuerzo, {})[ventana] = media
    return dicho


def suele(corridas: Iterable[Corrida], plan: planes.Plan | None, demas: Iterable[Corrida] = ()) -> dict[str, float]:
    """
    Lo que un papel de cada esfuerzo se lleva de la semana: lo medido o, sin medir, lo de ese plan. `demas` son las de otras
    auditorías: de ellas sale lo que en ésta no se ha medido.
    """
    medidos = gasto(corridas), gasto(demas)
    return {
        esfuerzo: next(
            (pct for uno in medidos if (pct := uno.get(esfuerzo, {}).get("semanal", {}).get("pct"))),
            planes.gasta(esfuerzo, plan),
        )
        for esfuerzo in planes.DE_REFERENCIA
    }
