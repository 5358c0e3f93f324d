"""En qué dice cada papel que van sus cifras: 1,234.50 dólares no son 1,234.50 pesos, ni 1,234 miles."""

import re
from collections.abc import Iterable, Sequence

from cimientos.formato.libro import DE_CADA_UNO, TIEMPOS
from cimientos.formato.moneda import EN_PALABRAS, OTRA, PESOS, VECES, Tabla, Unidad, en_cuanto
from equipo.comparacion.celdas import Filas
from equipo.comparacion.papel import CIFRA, Celda
from equipo.comparacion.titulos import CABEZA, LARGO, es_de_codigo
from expediente.nombres import plano

# Un costo unitario sí va en una.
_CUENTAN = re.compile(r"unidades|piezas|pzas?\b|cantidad|cant\b|existencia|horas|empleados|numero")


def _va_en_una(celda: Celda) -> bool:
    titulo = plano(celda.titulo)
    es_tasa = DE_CADA_UNO.search(titulo) and "unitari" not in titulo
    return not (es_tasa or TIEMPOS.search(titulo) or _CUENTAN.search(titulo) or es_de_codigo(celda))


def _en_su_lugar(celdas: Iterable[Celda]) -> list[str]:
    dichas = {c.columna: str(c.valor) for c in celdas}
    return [dichas.get(n, "") for n in range(1, max(dichas, default=0) + 1)]


def lo_que_dice(filas: Filas, fila: int, archivo: str, hoja: str) -> Tabla:
    """De la tabla que se titula en ese renglón. Lo que va arriba de otra con sus cifras es de ella; lo de hasta arriba, de todas."""
    arriba, suyo = list[list[str]](), True
    for n in sorted((n for n in filas if n < fila), reverse=True):
        celdas = filas[n].values()
        suyo = suyo and all(c.clase != CIFRA for c in celdas)
        if suyo or n <= CABEZA:
            arriba.append(_en_su_lugar(c for c in celdas if len(str(c.valor)) <= LARGO))
    return Tabla(_en_su_lugar(filas.get(fila, {}).values()), arriba[::-1], [hoja, archivo])


def con_la_suya(celdas: Sequence[Celda], tabla: Tabla) -> list[Celda]:
    """De un renglón, cada cifra con lo que dice lo más cercano a ella de en qué va."""
    fila = _en_su_lugar(celdas)

    def la_de(celda: Celda) -> Unidad:
        suya = tabla.de(celda.columna - 1, fila, celda.formato)
        # Lo que cuesta cada pieza no va en miles, aunque el papel sí.
        en_miles = not DE_CADA_UNO.search(plano(celda.titulo)) or en_cuanto(celda.titulo)
        return Unidad(celda.unidad.moneda or suya.moneda, suya.por if en_miles else 1)

    unidades = (la_de(c) if c.clase == CIFRA and _va_en_una(c) else c.unidad for c in celdas)
    return [c._replace(unidad=una, formato="") for c, una in zip(celdas, unidades, strict=True)]


def son_otras(una: Unidad, otra: Unidad) -> bool:
    """Los dos dicen su moneda, y no es la misma. “M.E.” puede ser cualquiera que no sean pesos."""
    suyas = una.moneda, otra.moneda
    return all(suyas) and una.moneda != otra.moneda and (OTRA not in suyas or PESOS in suyas)


def solo_la_dice_uno(una: Unidad, otra: Unidad) -> bool:
    """De quien no la dice se entienden pesos."""
    return bool(una.moneda) != bool(otra.moneda) and (una.moneda or otra.moneda) != PESOS


def en_que_va(unidad: Unidad) -> str:
    """“En miles de dólares”; vacío, si no dice nada."""
    cuanto = next(dicho for dicho, veces in VECES.items() if veces == unidad.por)
    dicho = " de ".join(filter(None, (cuanto, EN_PALABRAS.get(unidad.moneda))))
    return f"En {dicho}" if dicho else ""
