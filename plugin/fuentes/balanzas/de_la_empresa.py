"""Las balanzas que la empresa le dio al despacho: sus libros de Excel, con el mes en su nombre, en su hoja o en su título.

Cada sistema contable pone otros títulos. Unos traen el saldo en una columna, y otros en dos: lo deudor y lo acreedor.
"""

import os
import re
from collections.abc import Iterable, Iterator
from pathlib import Path
from typing import Any
from zipfile import BadZipFile

from expediente import Falla, alta, apartados
from expediente.dias import meses_en
from expediente.nombres import plano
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
_CUENTA = re.compile(r"\d[\d .\-]*")
_ANO = re.compile(r"(?<!\d)20\d\d")


def buscar(trabajo: Path, ejercicio: str) -> list[Path]:
    """Primero las de la carpeta del equipo: de un mismo mes vale la que se lee al último, la del cliente."""
    espejos = alta.leer(trabajo)["ejercicios"].get(ejercicio, {}).get("espejos", {})
    halladas = []
    for copia in filter(None, map(espejos.get, ("equipo", "cliente"))):
        suyas = [
            Path(casa, nombre)
            for casa, _, nombres in os.walk(Path(copia, "archivos"))
            for nombre in nombres
            if _parece(nombre)
        ]
        halladas += sorted(suyas, key=lambda ruta: (ruta.stat().st_mtime_ns, ruta))
    return halladas


def _parece(nombre: str) -> bool:
    dicho = plano(nombre)
    return "balanza" in dicho and dicho.endswith((".xlsx", ".xlsm")) and not any(uno in dicho for uno in NO_ES)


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


class _Hoja:
    """Sus títulos pueden venir en dos renglones; de lo que se repite, como «Deudor», cuenta lo último."""

    def __init__(self) -> None:
        self.en: dict[str, int] = {}
        self.arriba: list[str] = []
        self.cuentas: dict[str, Saldo] = {}
        self.nombres: dict[str, str] = {}

    def sirve(self) -> bool:
        return "cuenta" in self.en and ("final" in self.en or {"deudor", "acreedor"} <= self.en.keys())

    def titulo(self, fila: tuple[Any, ...]) -> None:
        for n, celda in enumerate(fila):
            dicho = plano(celda or "").rstrip(".:")
            for campo, nombres in TITULOS.items():
                if dicho in nombres:
                    self.en[campo] = n
        self.arriba += [str(celda) for celda in fila if celda is not None]

    def _cifra(self, fila: tuple[Any, ...], campo: str) -> int:
        n = self.en.get(campo, len(fila))
        return centavos(fila[n]) if n < len(fila) else 0

    def renglon(self, fila: tuple[Any, ...]) -> bool:
        """Contesta si era el de una cuenta."""
        dicha = fila[self.en["cuenta"]] if self.en["cuenta"] < len(fila) else None
        cuenta = str(int(dicha) if isinstance(dicha, float) else dicha or "").strip()
        if not _CUENTA.fullmatch(cuenta):
            return False
        if "deudor" in self.en and "acreedor" in self.en:
            suyo = Saldo(self._cifra(fila, "deudor") - self._cifra(fila, "acreedor"), True)
        else:
            suyo = saldo(*(self._cifra(fila, campo) for campo in ("inicial", "cargos", "abonos", "final")))
        ya = self.cuentas.get(numero(cuenta), Saldo(0, True))
        self.cuentas[numero(cuenta)] = Saldo(ya.importe + suyo.importe, ya.se_sabe and suyo.se_sabe)
        n = self.en.get("nombre", len(fila))
        nombre = fila[n] if n < len(fila) else None
        self.nombres[numero(cuenta)] = " ".join(f"{cuenta} {nombre or ''}".split())
        return True


def _hojas(ruta: Path) -> Iterator[tuple[str, _Hoja]]:
    from openpyxl import load_workbook

    try:
        libro = load_workbook(ruta, read_only=True, data_only=True)
    except (BadZipFile, KeyError, OSError, ValueError) as error:
        raise Falla(f"“{ruta.name}” no se pudo leer.") from error
    try:
        for hoja in libro.worksheets:
            suya = _Hoja()
            for n, fila in enumerate(hoja.iter_rows(values_only=True)):
                if suya.sirve() and (suya.renglon(fila) or suya.cuentas):
                    continue
                if n > ANTES:
                    break
                suya.titulo(fila)
            if suya.cuentas:
                yield hoja.title, suya
    finally:
        libro.close()


def leer(trabajo: Path, ejercicio: str, rutas: Iterable[Path]) -> dict[str, Balanza]:
    """La de cada mes («03»). Sus nombres le llegan al asistente: el libro que le da instrucciones se aparta."""
    halladas: dict[str, Balanza] = {}
    for ruta in rutas:
        try:
            ya_se_usa = apartados.exigir_que_se_use(trabajo, ruta)
            hojas = [*_hojas(ruta)]
            if not ya_se_usa:
                apartados.apartar_si_le_habla(trabajo, ruta, (uno for _, hoja in hojas for uno in hoja.nombres.values()))
        except Falla:
            continue
        for titulo, hoja in hojas:
            mes = _el_mes(ejercicio, titulo, ruta.stem, " ".join(hoja.arriba), ruta.parent.name)
            if mes:
                halladas[mes] = Balanza(ruta, hoja.cuentas, hoja.nombres)
    return halladas
