"""Lo que va en palabras: la conclusión, las notas, las listas y los procedimientos de un programa."""

import re
from collections import Counter
from collections.abc import Iterator
from itertools import groupby, takewhile
from typing import Any

from equipo.comparacion.cifras import corto
from equipo.comparacion.emparejar import cifras, emparejar
from equipo.comparacion.hallado import Hallado
from equipo.comparacion.marcas import donde
from equipo.comparacion.palabras import MISMAS, OTRAS, dicen_lo_mismo, lo_que_cambia, posibles
from equipo.comparacion.papel import CIFRA, CONCLUSION, Papel, Renglon, por_partes
from equipo.comparacion.titulos import mes_de

_NUMERADO = re.compile(r"^\d{1,3}(?:\.\d+)*(?:[.)]| ·)\s*")
_QUIENES = ("varemo", "equipo")


def dicho_entero(renglon: Renglon, de_marcas: frozenset[str] = frozenset()) -> frozenset[str]:
    """
    Vacío si trae cifras, o marcas de algún mes: ésas cuentan por la columna en que están. Las demás marcas, con la suya si es de
    las que llevan los dos (`de_marcas`).
    """
    if any(c.clase == CIFRA or mes_de(c.titulo) is not None for c in renglon.celdas):
        return frozenset()
    partes = (
        por_partes(c.valor) | ({f"en {suya}"} if (suya := donde(c, de_marcas)) else set()) for c in renglon.celdas
    )
    return frozenset().union(por_partes(renglon.titulo), *partes)


def sin_los_mismos(
    hallado: Hallado, unos: list[Renglon], otros: list[Renglon], de_marcas: frozenset[str] = frozenset()
) -> tuple[list[Renglon], list[Renglon]]:
    """Sin los de puras palabras que dicen lo mismo, tenga cada quien sus columnas en el orden que sea."""
    suyos, del_otro = ([dicho_entero(r, de_marcas) for r in renglones] for renglones in (unos, otros))
    veces, del_otro_veces = Counter(suyos), Counter(del_otro)
    en_los_dos = {dicho for dicho, cuantas in veces.items() if dicho and cuantas == del_otro_veces[dicho] == 1}
    hallado.igual("dato", len(en_los_dos))
    quedan = (
        [r for r, dicho in zip(renglones, dichos, strict=True) if dicho not in en_los_dos]
        for renglones, dichos in ((unos, suyos), (otros, del_otro))
    )
    return next(quedan), next(quedan)


# La conclusión y las notas


def _es_una_nota(renglon: Renglon, del_otro: Papel) -> bool:
    """Lo que el otro trae arriba, con la empresa y el nombre del papel, no lo es."""
    suelto = not renglon.celdas and not renglon.apartado and len(renglon.titulo.split()) >= 6
    return suelto and not por_partes(renglon.titulo) <= del_otro.cabeza


def _uno_a_uno(hallado: Hallado, tipo: str, que: str, unos: list[Renglon], otros: list[Renglon]) -> None:
    """De una conclusión hay una sola en cada papel: es la misma aunque diga otra cosa."""
    libres, solos = list(otros), list[tuple[str, Renglon]]()
    for uno in unos:
        cuanto, _, _, cual = max(posibles([uno], libres), default=(0.0, 0, 0, None))
        if cual is None or (cuanto < OTRAS and tipo == "nota"):
            solos.append(("varemo", uno))
            continue
        suyo = libres.pop(cual)
        if dicen_lo_mismo(uno.titulo, suyo.titulo, cuanto):
            hallado.igual(tipo)
        else:
            hallado.distinta(tipo, (uno, suyo), que, (uno.lugar, suyo.lugar), (uno.titulo, suyo.titulo))
    solo = "Su conclusión" if tipo == "conclusion" else "Una nota"
    for quien, uno in (*solos, *(("equipo", otro) for otro in libres)):
        hallado.solo(quien, "observacion", solo, uno.hoja, uno.lugar, uno.titulo)


def comparar_cortes(hallado: Hallado, varemo: Papel, equipo: Papel) -> None:
    """Si los dos dicen a qué día van sus cifras, y ninguno es el mismo."""
    if varemo.cortes and equipo.cortes and varemo.cortes.keys().isdisjoint(equipo.cortes):
        uno, otro = (next(iter(papel.cortes.values())) for papel in (varemo, equipo))
        hallado.distinta("dato", (uno, otro), "A qué día va", (uno.lugar, otro.lugar), (uno.titulo, otro.titulo))


def _conclusion(papel: Papel) -> list[Renglon]:
    suyas = [d for d in papel.dichos if d.apartado == CONCLUSION]
    return [suyas[0]._replace(titulo=" ".join(d.titulo for d in suyas))] if suyas else []


def comparar_dichos(hallado: Hallado, varemo: Papel, equipo: Papel, sueltos: bool) -> None:
    """`sueltos`: también lo que se escribió entre las tablas, sin título."""
    _uno_a_uno(hallado, "conclusion", "Conclusión", _conclusion(varemo), _conclusion(equipo))
    unas, otras = (
        [d for d in papel.dichos if d.apartado != CONCLUSION]
        + [r for r in papel.renglones if sueltos and _es_una_nota(r, del_otro)]
        for papel, del_otro in ((varemo, equipo), (equipo, varemo))
    )
    _uno_a_uno(hallado, "nota", "Nota", unas, otras)


# Las listas


def _de_listas_comunes(renglones: list[Renglon], comunes: set[frozenset[str]]) -> list[Renglon]:
    """La hoja en que no comparten varios está a la manera de cada quien."""
    cuantos = Counter(r.hoja for r in renglones if dicho_entero(r) in comunes)
    return [r for r in renglones if cuantos[r.hoja] > 1]


def _de_arriba(renglones: list[Renglon], comunes: set[frozenset[str]]) -> Iterator[Renglon]:
    """Lo que va antes de lo que comparten: pueden ser sus títulos."""
    for _, suyos in groupby(renglones, key=lambda r: r.hoja):
        yield from takewhile(lambda r: dicho_entero(r) not in comunes, suyos)


def comparar_listas(hallado: Hallado, varemo: Papel, equipo: Papel) -> None:
    """Las tablas de puras palabras, como la de partes relacionadas, en un papel que también trae cifras."""
    unos, otros = (
        [r for r in papel.renglones if " · " in r.titulo and not (r.celdas or r.apartado or _es_una_nota(r, del_otro))]
        for papel, del_otro in ((varemo, equipo), (equipo, varemo))
    )
    comunes = {dicho_entero(r) for r in unos} & {dicho_entero(r) for r in otros}
    unos, otros = _de_listas_comunes(unos, comunes), _de_listas_comunes(otros, comunes)
    de_arriba = [*_de_arriba(unos, comunes), *_de_arriba(otros, comunes)]
    pares, *solos = emparejar(*sin_los_mismos(hallado, unos, otros))
    for uno, otro in pares:
        hallado.distinta(
            "dato", (uno, otro), "Lo que dice un renglón", (uno.lugar, otro.lugar), (uno.titulo, otro.titulo)
        )
    for quien, suyos in zip(_QUIENES, solos, strict=True):
        for uno in suyos:
            if uno not in de_arriba:
                hallado.solo(quien, "renglon", uno.titulo, uno.hoja, uno.lugar)


# Los procedimientos


def _de_palabras(papel: Papel) -> list[Renglon]:
    """Sin el número con que empieza cada uno, que es su lugar en la lista."""
    suyos = (r._replace(titulo=_NUMERADO.sub("", r.titulo)) for r in papel.renglones if not cifras(r))
    return [r for r in suyos if len(r.titulo.split()) >= 4]


def es_de_palabras(papel: Papel) -> bool:
    """Un programa, una lista o un memorándum: casi no trae cifras."""
    con_cifras = sum(bool(cifras(r)) for r in papel.renglones if r.apartado != "hecho")
    return len(_de_palabras(papel)) >= 3 and con_cifras * 3 < len(papel.renglones)


def comparar_procedimientos(hallado: Hallado, varemo: Papel, equipo: Papel) -> dict[str, Any] | None:
    """De un programa o una lista, lo que dice cada renglón; None si están en el mismo lugar y dicen lo mismo."""
    unos, otros = _de_palabras(varemo), _de_palabras(equipo)
    con: dict[int, int] = {}
    tomados = set[int]()
    iguales, movidos, otras_palabras = 0, False, list[dict[str, Any]]()
    for cuanto, _, i, j in sorted(posibles(unos, otros), reverse=True):
        if cuanto < OTRAS:
            break
        if i in con or j in tomados:
            continue
        con[i] = j
        tomados.add(j)
        uno, otro = unos[i], otros[j]
        movidos = movidos or uno.lugar != otro.lugar
        quedan = hallado.sin_lo_dicho((uno, otro))
        if lo_que_cambia(quedan[0]) != lo_que_cambia(quedan[1]):
            hallado.distinta(
                "dato", (uno, otro), "Lo que dice un renglón", (uno.lugar, otro.lugar), (uno.titulo, otro.titulo)
            )
        elif quedan != (uno.titulo, otro.titulo):
            continue  # Su columna ya lo dice.
        elif cuanto >= MISMAS:
            iguales += 1
        else:
            dichos = zip(_QUIENES, (uno, otro), strict=True)
            otras_palabras.append({quien: {"celda": r.lugar, "texto": corto(r.titulo)} for quien, r in dichos})
    solos = [u for i, u in enumerate(unos) if i not in con], [o for j, o in enumerate(otros) if j not in tomados]
    for quien, suyos, del_otro in zip(_QUIENES, solos, (equipo, varemo), strict=True):
        for uno in suyos:
            # Lo que el otro trae arriba, con la empresa y el nombre del papel, no es un procedimiento.
            if not por_partes(uno.titulo) <= del_otro.cabeza:
                hallado.solo(quien, "procedimiento", uno.titulo, uno.hoja, uno.lugar, uno.titulo)
    hallado.igual("dato", iguales)
    if not movidos and not otras_palabras and len(con) == len(unos) == len(otros):
        return None
    dichos = {"titulo": "Procedimiento", "iguales": iguales, "otras_palabras": otras_palabras}
    return dichos if movidos else dichos | {"en_su_lugar": True}
