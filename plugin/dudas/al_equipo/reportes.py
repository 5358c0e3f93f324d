"""Las balanzas que hay que volver a sacar del sistema: traen algo que el reporte no trae, o no siguen de la del mes anterior."""

from collections import Counter
from collections.abc import Iterable, Mapping
from pathlib import Path
from typing import Any

from openpyxl.utils import get_column_letter

from dudas.cliente.palabras import enumerar
from expediente.dias import meses_en
from expediente.nombres import plano
from fuentes.balanzas import CERCA
from fuentes.balanzas.de_la_empresa.cuales import Hallada
from fuentes.balanzas.de_la_empresa.leer import buscar, como_vienen, se_dejan_leer

VERSION = 2
"""Sube si se revisa otra cosa: las ya vistas se leen otra vez."""
PRIMEROS = 5
"""De cuántos renglones se dice cuál es."""


def _de_mas(todas: list[Hallada]) -> Iterable[tuple[Hallada, str]]:
    """Cómo es el reporte lo dice la mayoría: con menos de tres no se sabe."""
    titulos = [frozenset(map(plano, una.hoja.titulos.dichos.values())) for una in todas]
    for comun, cuantas in Counter(titulos).most_common(1):
        if cuantas * 2 <= len(todas) or cuantas < 2:
            return
        for una, suyos in zip(todas, titulos, strict=True):
            if suyos > comun:
                sobran = [
                    (n, dicho) for n, dicho in sorted(una.hoja.titulos.dichos.items()) if plano(dicho) not in comun
                ]
                cuales = enumerar([f"“{dicho[:40]}” (columna {get_column_letter(n + 1)})" for n, dicho in sobran])
                que = (
                    "una columna que las de otros meses no traen"
                    if len(sobran) == 1
                    else "columnas que las de otros meses no traen"
                )
                yield una, f"Trae {que}: {cuales}, en la hoja “{una.titulo}”"


def _distintas(empieza: Mapping[str, int], de: Mapping[str, int]) -> list[str]:
    return [cuenta for cuenta in empieza.keys() & de.keys() if abs(empieza[cuenta] - de[cuenta]) >= CERCA]


def _de_varios_meses(una: Hallada, por_mes: Mapping[str, Hallada]) -> bool:
    """La acumulada empieza donde empezó el año, no donde acabó el mes anterior."""
    if any(len({*meses_en(plano(dicho))}) > 1 for dicho in una.hoja.arriba):
        return True
    antes = (otra.hoja.empieza for mes, otra in por_mes.items() if mes < una.mes)
    return any(empieza and not _distintas(una.hoja.empieza, empieza) for empieza in antes)


def _no_sigue(una: Hallada, por_mes: Mapping[str, Hallada]) -> str | None:
    antes = por_mes.get(f"{int(una.mes) - 1:02}")
    if antes is None:
        return None
    empieza, cierre = una.hoja.empieza, antes.hoja.acaba
    comunes, distintas = empieza.keys() & cierre.keys(), _distintas(empieza, cierre)
    # Si casi ninguna coincide es otro reporte; y hay sistemas que cada mes empiezan los resultados en cero.
    if not distintas or len(distintas) * 2 > len(comunes) or not any(empieza[cuenta] for cuenta in distintas):
        return None
    if _de_varios_meses(una, por_mes):
        return None
    renglones = sorted(una.hoja.renglones[cuenta] for cuenta in distintas)
    empiezan = "cuenta empieza" if len(distintas) == 1 else "cuentas empiezan"
    donde = f"{'renglón' if len(renglones) == 1 else 'renglones'} {enumerar([*map(str, renglones)], PRIMEROS)}"
    return (
        f"No sigue de “{antes.ruta.name}”: {len(distintas)} de {len(comunes)} {empiezan} con otro saldo que el de su cierre "
        f"(hoja “{una.titulo}”, {donde})"
    )


def _por_sacar(por_mes: Mapping[str, Hallada]) -> list[tuple[Hallada, str]]:
    siguen = ((una, dicho) for una in por_mes.values() if (dicho := _no_sigue(una, por_mes)))
    return [*_de_mas([*por_mes.values()]), *siguen]


def _todavia(halladas: list[Hallada]) -> Iterable[tuple[Hallada, str]]:
    """La que el equipo vuelve a sacar queda en su carpeta, y la de antes, que es la que vale, sigue en la del cliente."""
    por_mes = {una.mes: una for una in halladas}
    nuevas = {una.mes: una for una in sorted(halladas, key=lambda una: una.ruta.stat().st_mtime_ns)}
    for mes in dict.fromkeys(una.mes for una, _ in _por_sacar(por_mes)):
        otra_vez = {uno: nuevas[uno] for uno in (mes, f"{int(mes) - 1:02}") if uno in nuevas}
        yield from ((una, dicho) for una, dicho in _por_sacar({**por_mes, **otra_vez}) if una.mes == mes)


def revisar(trabajo: Path, ejercicio: str, copias: Iterable[Path], antes: dict[str, Any]) -> dict[str, Any]:
    """Sin nada nuevo no vuelve a abrir ninguna."""
    rutas = buscar(trabajo, ejercicio)
    con = [VERSION, *([str(ruta), datos.st_size, datos.st_mtime_ns] for ruta in rutas for datos in [ruta.stat()])]
    if antes.get("con") == con:
        return antes
    entera = se_dejan_leer(rutas)
    hallado: dict[str, list[str]] = {}
    for una, dicho in _todavia(como_vienen(trabajo, ejercicio, rutas)):
        casa = next(copia for copia in copias if una.ruta.is_relative_to(copia / "archivos"))
        hallado.setdefault(una.ruta.relative_to(casa / "archivos").as_posix(), []).append(dicho)
    return {"con": con if entera else [], "hallado": hallado}
