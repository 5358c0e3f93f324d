"""Cuál de las hojas de un libro es la balanza, y cuáles son de esta empresa."""

from pathlib import Path
from typing import NamedTuple

from equipo.entre_compus.papeles import las_demas
from expediente import alta, grupo
from expediente.nombres import DE_SOCIEDAD, misma_empresa, palabras, plano
from fuentes.balanzas.de_la_empresa import moneda
from fuentes.balanzas.de_la_empresa.hoja import Hoja

NO_ES = ("dictaminad", "comparativ", "ajustad", "presupuest", "analitic", "sumaria")


def es_otra_cosa(nombre: str) -> bool:
    return any(uno in plano(nombre) for uno in NO_ES)


class Hallada(NamedTuple):
    ruta: Path
    mes: str
    titulo: str
    """El de su hoja."""
    hoja: Hoja
    de_su_nombre: frozenset[str] = frozenset()

    def en_pesos(self) -> bool:
        """Una columna que no se lee puede ir en otra moneda: “Saldo en USD”, junto al saldo."""
        leidas = {n for suyas in self.hoja.en for n in suyas}
        otras = {dicho for n, dicho in self.hoja.titulos.dichos.items() if n not in leidas}
        arriba = " ".join(uno for uno in self.hoja.arriba if " ".join(uno.split()) not in otras)
        return moneda.en_pesos(self.de_su_nombre, self.titulo, arriba, self.ruta.stem)

    def cuanto_dice(self) -> tuple[bool, bool, int, bool, int]:
        """La balanza es la hoja que más dice: en su libro van también la ya ajustada, el análisis de una cuenta o los clientes."""
        suya = self.hoja
        dice_la_cuenta = bool(suya.titulos.salen["cuenta"])
        return self.en_pesos(), not es_otra_cosa(self.titulo), sum(map(bool, suya.en)), dice_la_cuenta, len(suya.cuentas)

    def es_anexo(self, de: "Hallada") -> bool:
        con_cuentas = [bool(una.hoja.titulos.salen["cuenta"]) for una in (self, de)]
        son_las_mismas = not de.hoja.cuentas or self.hoja.cuentas.keys() <= de.hoja.cuentas.keys()
        return (son_las_mismas and self.cuanto_dice() < de.cuanto_dice()) or con_cuentas == [False, True]


def sin_anexos(halladas: list[Hallada]) -> list[Hallada]:
    de_cada_libro: dict[tuple[Path, str], Hallada] = {}
    for una in halladas:
        antes = de_cada_libro.setdefault((una.ruta, una.mes), una)
        de_cada_libro[una.ruta, una.mes] = max(una, antes, key=Hallada.cuanto_dice)
    return [una for una in halladas if una.hoja.cuentas and not una.es_anexo(de_cada_libro[una.ruta, una.mes])]


def _sin_sociedad(nombre: object) -> str:
    return f" {' '.join(una for una in palabras(nombre) if una not in DE_SOCIEDAD)} "


def de_esta_empresa(trabajo: Path, ejercicio: str, halladas: list[Hallada]) -> list[Hallada]:
    """En la carpeta de un grupo están también las de las otras. Un título distinto del nuestro sólo cuenta si del mes hay otra."""
    suya = alta.leer(trabajo)
    nuestros = [nombre for nombre in (suya.get("empresa"), suya.get("identidad")) if nombre]
    otras = [_sin_sociedad(una) for una in grupo.empresas(trabajo, ejercicio, las_demas(trabajo, ejercicio))]
    otras = [otra for otra in otras if otra.strip() and not any(otra in _sin_sociedad(nombre) for nombre in nuestros)]

    def es_de_un_componente(una: Hallada) -> bool:
        dichos = map(_sin_sociedad, (*una.hoja.arriba, una.titulo, una.ruta.stem, una.ruta.parent.name))
        return any(otra in dicho for dicho in dichos for otra in otras)

    def dice_otra(una: Hallada) -> bool:
        empresas = [dicho for dicho in una.hoja.arriba if palabras(dicho)[-1:] in (["cv"], ["sc"], ["ac"], ["rl"])]
        return bool(empresas) and not any(misma_empresa(dicha, nombre) for dicha in empresas for nombre in nuestros)

    quedan = [una for una in halladas if not es_de_un_componente(una)]
    con_la_nuestra = {una.mes for una in quedan if not dice_otra(una)}
    return [una for una in quedan if una.mes not in con_la_nuestra or not dice_otra(una)]
