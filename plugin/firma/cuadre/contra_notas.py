"""Cada renglón del borrador contra su nota: la que dice su columna “Nota”, o la que se llama como él."""

import re
from collections.abc import Iterator
from itertools import accumulate, product
from typing import NamedTuple

from expediente.nombres import plano
from firma.cuadre.estados import Estados, Renglon
from firma.cuadre.medidas import CENTAVO, escala, holgura_entre
from firma.cuadre.nombres import es_el_mismo
from firma.cuadre.notas import Nota, Notas
from firma.cuadre.sumas import Diferencia

# El total de una tabla muchas veces no dice que lo es.
_TOTAL = re.compile(r"(?:sub)?total\b|sumas?\b|saldo (?:final|al)|$")
_CERCA = 0.25
_TOTALES = 8
_A_SECAS = re.compile(r"(?:total(?:es)?|sumas?)\W*")
_MANERAS = 20_000
_COMBINACIONES = 300_000
"""Las de un renglón con varias notas. Con nueve, ocho totales de cada una ya son más de cien millones."""


class ConSusNotas(NamedTuple):
    revisados: int
    """Los renglones que se ligaron con una nota que trae cifras."""
    diferencias: list[Diferencia]
    sin_cifras: list[str]
    """Las notas que sólo traen texto."""
    no_estan: list[str]
    """Los números que el borrador cita y las notas no tienen."""
    sin_saber: list[str]
    """Las notas con un total que no se supo de dónde sale."""


def _las_de(renglon: Renglon, es_total: bool, notas: Notas, faltan: list[str]) -> list[Nota]:
    citadas = [(numero, notas.la(numero)) for numero in renglon.notas]
    faltan += [numero for numero, nota in citadas if nota is None]
    if citadas:
        return [nota for _, nota in citadas if nota]
    # Un total que se parece al título de una nota no es lo que ella explica.
    suya = None if es_total else notas.de(renglon.titulo)
    return [suya] if suya else []


def _comparar(
    renglon: Renglon, ano: int, columna: str, suyas: list[Nota], veces: float, holgado: float
) -> Diferencia | None:
    importe = renglon.cifras[ano]
    if columna == "anterior":
        # Una tabla sólo de este año, como “Venta 2026” y “Administración 2026”, no dice nada del otro.
        suyas = [nota for nota in suyas if ano in nota.anos or ano + 1 not in nota.anos]
    de_cada_una = [
        [(abs(cifra) * veces, titulo) for cifra, titulo, de in nota.cifras if de in (None, ano)] for nota in suyas
    ]
    # De ese año la nota no dice nada.
    if not any(de_cada_una):
        return None
    # La que la nota da por su total, o la que se llama igual. Un renglón con dos notas es la suma de las dos.
    de_cada = next(n for n in range(_TOTALES, 0, -1) if n == 1 or n ** len(suyas) <= _COMBINACIONES)
    totales = [
        [cifra for cifra, titulo in hay if _TOTAL.match(plano(titulo)) or es_el_mismo(renglon.titulo, titulo)][
            -de_cada:
        ]
        for hay in de_cada_una
    ]
    juntos = [sum(unas) for unas in product(*totales)] if len(suyas) > 1 else []
    # Una tabla puede no traer su total.
    sin_total = [abs(sum(cifra for cifra, _, de in nota.cifras if de == ano)) * veces for nota in suyas]
    posibles = [*(cifra for hay in de_cada_una for cifra, _ in hay), *juntos, *sin_total]
    if any(abs(abs(importe) - cifra) <= holgado for cifra in posibles):
        return None
    cerca = min((c for unas in [*totales, juntos] for c in unas), key=lambda c: abs(abs(importe) - c), default=None)
    if cerca is not None and abs(abs(importe) - cerca) > _CERCA * abs(importe):
        cerca = None
    cifra = None if cerca is None else round(cerca if importe >= 0 else -cerca, 2)
    return {
        "tipo": "nota",
        "hoja": renglon.hoja,
        "linea": renglon.titulo,
        "columna": columna,
        "importe": importe,
        "cifra": cifra,
        "diferencia": None if cifra is None else round(importe - cifra, 2),
        "ref": " y ".join(nota.como_se_cita for nota in suyas),
    }


def _pueden_dar(cifras: list[float], total: float) -> bool | None:
    """Cada una suma, resta o es un subtotal: una nota no lo dice. None si son tantas que no se sabe."""
    holgado = 2 + CENTAVO if all(cifra == round(cifra) for cifra in cifras) else 1 + CENTAVO
    if any(abs(abs(suma) - abs(total)) <= holgado for suma in accumulate(reversed(cifras))):
        return True
    sumas = {0.0}
    for cifra in reversed(cifras):
        sumas = {round(suma + una, 2) for suma in sumas for una in (cifra, -cifra, 0)}
        if any(abs(suma - total) <= holgado for suma in sumas):
            return True
        if len(sumas) > _MANERAS:
            return None
    return False


def _sus_sumas(nota: Nota, ano: int, columna: str, veces: float, sin_saber: list[str]) -> Iterator[Diferencia]:
    """El “Total” de cada tabla de la nota, contra sus renglones."""
    totales, filas = list[float](), list[tuple[float, str]]()
    for cifra, titulo, de in nota.cifras:
        if de != ano:
            continue
        if not _A_SECAS.fullmatch(plano(titulo)):
            filas.append((cifra, titulo))
            continue
        suyas = [una for una, _ in filas]
        dan = _pueden_dar([*totales, *suyas], cifra) if suyas else True
        if dan is False and abs(cifra - sum(suyas)) <= _CERCA * abs(cifra):
            importe, suma = round(cifra * veces, 2), round(sum(suyas) * veces, 2)
            yield {
                "tipo": "suma",
                "hoja": nota.como_se_cita,
                "linea": titulo,
                "columna": columna,
                "importe": importe,
                "cifra": suma,
                "diferencia": round(importe - suma, 2),
                "desde": filas[0][1],
                "hasta": filas[-1][1],
            }
        elif not dan:
            sin_saber.append(f"“{nota.como_se_cita}”")
        totales, filas = [*totales, cifra], []


def contra_notas(estados: Estados, notas: Notas, totales: set[int], ejercicio: int) -> ConSusNotas:
    revisados, diferencias = 0, list[Diferencia]()
    sin_cifras, no_estan = list[str](), list[str]()
    propias = (cifra for renglon in estados.renglones for cifra in renglon.cifras.values())
    veces = escala(propias, (cifra for nota in notas.todas for cifra, *_ in nota.cifras), notas.por / estados.por)
    holgado = holgura_entre(estados, veces)
    for n, renglon in enumerate(estados.renglones):
        suyas = _las_de(renglon, n in totales, notas, no_estan)
        con_cifras = [nota for nota in suyas if nota.cifras]
        if not con_cifras:
            sin_cifras += [f"“{nota.como_se_cita}”" for nota in suyas]
            continue
        revisados += 1
        for ano, columna in ((ejercicio, "importe"), (ejercicio - 1, "anterior")):
            if renglon.cifras.get(ano):
                una = _comparar(renglon, ano, columna, con_cifras, veces, holgado)
                diferencias += [una] if una else []
    sin_saber = list[str]()
    for nota, (ano, columna) in product(notas.todas, ((ejercicio, "importe"), (ejercicio - 1, "anterior"))):
        diferencias += _sus_sumas(nota, ano, columna, veces, sin_saber)
    return ConSusNotas(
        revisados,
        diferencias,
        [*dict.fromkeys(sin_cifras)],
        sorted(set(no_estan), key=int),
        [*dict.fromkeys(sin_saber)],
    )
