"""Las balanzas que la empresa le dio al despacho: sus libros de Excel, con el mes en su nombre, en su hoja o en su título.

Cada sistema contable pone otros títulos. Unos traen el saldo en una columna, y otros en dos: lo deudor y lo acreedor.
"""

import os
import re
from collections.abc import Iterable, Iterator
from pathlib import Path
from typing import Any, NamedTuple
from zipfile import BadZipFile

from cimientos.formato.abrir import para_leer
from equipo.entre_compus.papeles import las_demas
from expediente import Falla, alta, apartados, filtro, grupo
from expediente.dias import meses_en
from expediente.nombres import DE_SOCIEDAD, misma_empresa, palabras, plano
from fuentes.balanzas import Balanza, Saldo, numero, saldo
from fuentes.polizas.libro import centavos

NO_ES = ("dictaminad", "comparativ", "ajustad", "presupuest", "analitic", "sumaria")
ANTES = 40
"""En cuántos renglones tienen que salir los títulos."""
TITULOS = {
    "cuenta": ("cuenta", "no. cuenta", "no. de cuenta", "numero de cuenta", "codigo", "cuenta contable", "clave"),
    "nombre": ("nombre", "nombre de la cuenta", "descripcion", "concepto", "nombre cuenta"),
    "inicial": ("saldo inicial", "saldo anterior", "inicial"),
    "cargos": ("cargos", "cargo", "debe", "debitos"),
    "abonos": ("abonos", "abono", "haber", "creditos"),
    "final": ("saldo final", "saldo actual", "saldo", "final"),
    "deudor": ("deudor", "saldo deudor", "deudora"),
    "acreedor": ("acreedor", "saldo acreedor", "acreedora"),
}
IMPORTES = ("inicial", "cargos", "abonos", "final", "deudor", "acreedor")
# “Saldo inicial deudor”, en un solo renglón: es el “Deudor” de abajo de “Saldos iniciales”.
_DE_UN_LADO = re.compile(r"^saldos? (?:inicial|final|anterior|actual)(?:es)? (deudor|acreedor)(?:a|es)?$")
_CUENTA = re.compile(r"\d[\d .\-]*")
_TOTAL = re.compile(r"(?:sub ?)?total\b|sumas?\b")
_ANO = re.compile(r"(?<!\d)20\d\d")
_OTRA_MONEDA = re.compile(r"\b(?:usd|dolar(?:es)?|dollars?|dlls?|euros?|miles de|en miles)\b|\bus\$")
_PESOS = re.compile(r"(?<!miles de )\b(?:mxn|pesos|moneda nacional)\b")


def buscar(trabajo: Path, ejercicio: str, tipos: tuple[str, ...] = (".xlsx", ".xlsm")) -> list[Path]:
    """Primero las de la carpeta del equipo: de un mismo mes vale la que se lee al último, la del cliente."""
    espejos = alta.leer(trabajo)["ejercicios"].get(ejercicio, {}).get("espejos", {})
    halladas, no_llegan = [], {*filtro.no_llegan(trabajo)}
    for copia in filter(None, map(espejos.get, ("equipo", "cliente"))):
        suyas = [
            Path(casa, nombre)
            for casa, _, nombres in os.walk(Path(copia, "archivos"))
            for nombre in nombres
            if _parece(nombre, tipos) and os.path.join(casa, nombre) not in no_llegan
        ]
        halladas += sorted(suyas, key=lambda ruta: (ruta.stat().st_mtime_ns, ruta))
    return halladas


def sin_abrir(trabajo: Path, ejercicio: str) -> set[str]:
    """Los meses que dio de otro modo: en PDF, en un Excel antiguo o en dólares."""
    otras = [*buscar(trabajo, ejercicio, (".xls", ".pdf")), *(una for una in buscar(trabajo, ejercicio) if not _en_pesos(una.stem))]
    suyas = (_el_mes(ejercicio, una.stem, una.parent.name) for una in otras)
    return {mes for mes in suyas if mes}


def _parece(nombre: str, tipos: tuple[str, ...]) -> bool:
    dicho = plano(nombre)
    return "balanza" in dicho and dicho.endswith(tipos) and not any(uno in dicho for uno in NO_ES)


def _el_mes(ejercicio: str, *dichos: str) -> str | None:
    """El último que diga el primero que lo diga, si es de ese año: «del 1 de enero al 31 de marzo de 2026» es marzo."""
    suyos = [plano(uno).replace("_", " ") for uno in dichos]
    anos = next((hallados for uno in suyos if (hallados := _ANO.findall(uno))), None)
    if not anos or anos[-1] != ejercicio:
        return None
    for uno in suyos:
        if meses := meses_en(uno):
            return meses[-1]
    return None


def _en_pesos(*dichos: str) -> bool:
    """Lo decide el primero que diga una sola moneda; si nadie la dice, va en pesos."""
    for uno in (plano(dicho).replace("_", " ") for dicho in dichos):
        otra, pesos = bool(_OTRA_MONEDA.search(uno)), bool(_PESOS.search(uno))
        if otra != pesos:
            return pesos
    return True


class Hoja:
    """Sus títulos pueden venir en dos renglones; de lo que se repite, como «Deudor», cuenta lo último."""

    def __init__(self) -> None:
        self.en: dict[str, int] = {}
        self.primera: dict[str, int] = {}
        """Donde sale la primera vez: si «Deudor» se repite, ésa es la del saldo inicial."""
        self.titulos: dict[int, str] = {}
        """Como los dice, por su columna."""
        self.empieza: dict[str, int] = {}
        self.acaba: dict[str, int] = {}
        """Cada cuenta, en centavos y sin su lado, que cada sistema dice a su modo."""
        self.renglones: dict[str, int] = {}
        self.arriba: list[str] = []
        self.cuentas: dict[str, Saldo] = {}
        self.nombres: dict[str, str] = {}

    def sirve(self) -> bool:
        return "cuenta" in self.en and ("final" in self.en or {"deudor", "acreedor"} <= self.en.keys())

    def titulo(self, fila: tuple[Any, ...]) -> None:
        habia = len(self.en)
        for n, celda in enumerate(fila):
            dicho = _DE_UN_LADO.sub(r"\1", plano(celda or "").rstrip(".:"))
            for campo, nombres in TITULOS.items():
                if dicho in nombres:
                    self.en[campo] = n
                    self.primera.setdefault(campo, n)
        if len(self.en) > habia:
            self.titulos.update({n: " ".join(str(celda).split()) for n, celda in enumerate(fila) if celda is not None})
        self.arriba += [str(celda) for celda in fila if celda is not None]

    def _cifra(self, fila: tuple[Any, ...], campo: str) -> int:
        n = self.en.get(campo, len(fila))
        return centavos(fila[n]) if n < len(fila) else 0

    def _inicial(self, fila: tuple[Any, ...]) -> int | None:
        """None, si no lo trae."""
        lados = [self.primera.get(campo, -1) for campo in ("deudor", "acreedor")]
        if min(lados) >= 0:
            if any(n == self.en[campo] for n, campo in zip(lados, ("deudor", "acreedor"), strict=True)):
                return None
            debe, haber = (centavos(fila[n]) if n < len(fila) else 0 for n in lados)
            return abs(debe - haber)
        return abs(self._cifra(fila, "inicial")) if "inicial" in self.en else None

    def renglon(self, n_fila: int, fila: tuple[Any, ...]) -> bool:
        """Contesta si era el de una cuenta."""
        dicha = fila[self.en["cuenta"]] if self.en["cuenta"] < len(fila) else None
        cuenta = (f"{dicha:.15g}" if isinstance(dicha, float) else str(dicha or "")).strip()
        con_algo = {n for n, celda in enumerate(fila) if celda not in (None, "")}
        # Sin ningún importe es el número de una página: “2” no junta a todas las del pasivo.
        if not _CUENTA.fullmatch(cuenta) or con_algo.isdisjoint(self.en[campo] for campo in IMPORTES if campo in self.en):
            return False
        n = self.en.get("nombre", len(fila))
        nombre = (fila[n] if n < len(fila) else None) or ""
        if numero(cuenta) in self.cuentas and _TOTAL.match(plano(nombre)):
            return True  # Al acabar su detalle, la de mayor sale otra vez.
        if "deudor" in self.en and "acreedor" in self.en:
            suyo = Saldo(self._cifra(fila, "deudor") - self._cifra(fila, "acreedor"), True)
        else:
            suyo = saldo(*(self._cifra(fila, campo) for campo in ("inicial", "cargos", "abonos", "final")))
        if numero(cuenta) in self.cuentas:
            # De una repetida no se sabe cuál sigue de la de antes.
            self.empieza.pop(numero(cuenta), None)
            self.acaba.pop(numero(cuenta), None)
        else:
            self.acaba[numero(cuenta)], self.renglones[numero(cuenta)] = abs(suyo.importe), n_fila
            if (inicial := self._inicial(fila)) is not None:
                self.empieza[numero(cuenta)] = inicial
        ya = self.cuentas.get(numero(cuenta), Saldo(0, True))
        self.cuentas[numero(cuenta)] = Saldo(ya.importe + suyo.importe, ya.se_sabe and suyo.se_sabe)
        self.nombres[numero(cuenta)] = " ".join(f"{cuenta} {nombre}".split())
        return True


def _hojas(ruta: Path) -> Iterator[tuple[str, Hoja]]:
    try:
        libro = para_leer(ruta)
    except (BadZipFile, KeyError, OSError, ValueError) as error:
        raise Falla(f"“{ruta.name}” no se pudo leer.") from error
    try:
        for hoja in libro.worksheets:
            suya = Hoja()
            for n, fila in enumerate(hoja.iter_rows(values_only=True)):
                if suya.sirve() and (suya.renglon(n + 1, fila) or suya.cuentas):
                    continue
                if n > ANTES:
                    break
                suya.titulo(fila)
            if suya.cuentas:
                yield hoja.title, suya
    finally:
        libro.close()


class Hallada(NamedTuple):
    ruta: Path
    mes: str
    titulo: str
    """El de su hoja."""
    hoja: Hoja


def _sin_sociedad(nombre: object) -> str:
    return f" {' '.join(una for una in palabras(nombre) if una not in DE_SOCIEDAD)} "


def _de_esta_empresa(trabajo: Path, ejercicio: str, halladas: list[Hallada]) -> list[Hallada]:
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


def como_vienen(trabajo: Path, ejercicio: str, rutas: Iterable[Path]) -> list[Hallada]:
    return _de_esta_empresa(trabajo, ejercicio, [*_todas(trabajo, ejercicio, rutas)])


def _todas(trabajo: Path, ejercicio: str, rutas: Iterable[Path]) -> Iterator[Hallada]:
    """Sus nombres le llegan al asistente: el libro que le da instrucciones se aparta."""
    for ruta in rutas:
        try:
            ya_se_usa = apartados.exigir_que_se_use(trabajo, ruta)
            hojas = [*_hojas(ruta)]
            if not ya_se_usa:
                dichos = (uno for _, hoja in hojas for uno in (*hoja.nombres.values(), *hoja.titulos.values()))
                apartados.apartar_si_le_habla(trabajo, ruta, dichos)
        except Exception:  # Una dañada falla de muchas maneras, y las demás sí se leen.
            continue
        for titulo, hoja in hojas:
            mes = _el_mes(ejercicio, titulo, ruta.stem, " ".join(hoja.arriba), ruta.parent.name)
            if mes:
                yield Hallada(ruta, mes, titulo, hoja)


def leer(trabajo: Path, ejercicio: str, rutas: Iterable[Path]) -> dict[str, Balanza]:
    """La de cada mes («03»). Al SAT se le manda en pesos: la que va en dólares, como la pide una matriz de fuera, no se compara."""
    return {
        una.mes: Balanza(una.ruta, una.hoja.cuentas, una.hoja.nombres)
        for una in como_vienen(trabajo, ejercicio, rutas)
        if _en_pesos(una.titulo, " ".join(una.hoja.arriba), una.ruta.stem)
    }
