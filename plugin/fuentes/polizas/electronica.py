"""La contabilidad como la pide el SAT, en su XML: `AAA010101AAA202609PL.xml`, suelto o comprimido."""

import re
import xml.etree.ElementTree as ET
import zipfile
import zlib
from collections.abc import Callable, Iterable, Iterator
from datetime import date
from decimal import Decimal, InvalidOperation
from pathlib import Path
from typing import IO, NamedTuple, TypeVar

from cimientos.recorrer import recorrer_entera
from expediente import Falla, alta
from fuentes.polizas import Movimiento, Poliza
from fuentes.sat import bajada

NOMBRE = re.compile(
    r"(?P<rfc>[A-ZÑ&]{3,4}\d{6}[A-Z\d]{3})(?P<ano>\d{4})(?P<mes>\d{2})(?P<que>PL|CT|BN|BC)\.(?:xml|zip)", re.IGNORECASE
)
PEDAZO = 2**20
# Lo que ocupa abierto el mes de una empresa muy grande.
ABIERTO = 2 * 2**30


class Enviado(NamedTuple):
    ruta: Path
    rfc: str
    mes: str
    que: str
    """PL, las pólizas; CT, el catálogo; BN, la balanza; BC, la complementaria."""


def enviados(trabajo: Path, ejercicio: str, *de: str, meses: tuple[str, str] | None = None) -> Iterator[Enviado]:
    """Lo que se le mandó al SAT de ese año, o de esos meses, como está en las copias de esas carpetas."""
    desde, hasta = meses or (f"{ejercicio}-01", f"{ejercicio}-13")
    espejos = alta.del_ano(trabajo, ejercicio)["espejos"]
    for copia in filter(None, map(espejos.get, de)):
        for casa, carpetas, nombres in recorrer_entera(Path(copia, "archivos")):
            carpetas.sort()
            for nombre in sorted(nombres):
                suyo = NOMBRE.fullmatch(nombre)
                if suyo and desde <= f"{suyo['ano']}-{suyo['mes']}" <= hasta:
                    yield Enviado(Path(casa, nombre), suyo["rfc"].upper(), suyo["mes"], suyo["que"].upper())


def de_esta_empresa(trabajo: Path, ejercicio: str, dichas: Iterable[Enviado]) -> list[Enviado]:
    """En una carpeta puede haber las de varias del mismo grupo: sin saber cuál es la suya, ninguna."""
    todas = [*dichas]
    suyo = (bajada.leer(trabajo, ejercicio) or {}).get("rfc")
    hay = {una.rfc for una in todas}
    return [una for una in todas if una.rfc == suyo] if suyo in hay else todas if len(hay) == 1 else []


class Lector:
    """Se lee por pedazos: un mes puede traer cientos de miles de pólizas."""

    es = ""
    """Lo que dice ser."""

    def end(self, etiqueta: str) -> None:
        """De casi todo basta cómo empieza."""

    def doctype(self, *_: object) -> None:
        raise ValueError("trae tipo de documento")

    def close(self) -> None:
        """Al acabar no queda nada por juntar."""


L = TypeVar("L", bound=Lector)


class _DePolizas(Lector):
    def __init__(self) -> None:
        self.hechas: list[Poliza] = []
        self.catalogo: dict[str, str] = {}
        self._abierta: tuple[str, date, list[str], list[Movimiento]] | None = None

    def start(self, etiqueta: str, dice: dict[str, str]) -> None:
        nombre = etiqueta.rpartition("}")[2]
        if nombre in ("Polizas", "Catalogo"):
            self.es = nombre
        elif nombre == "Ctas":
            self.catalogo[dice["NumCta"].strip()] = dice.get("Desc", "").strip()
        elif nombre == "Poliza":
            fecha = date.fromisoformat(dice["Fecha"][:10])
            self._abierta = dice.get("NumUnIdenPol", "").strip(), fecha, [dice.get("Concepto", "")], []
        elif nombre == "Transaccion" and self._abierta:
            importe = centavos(dice.get("Debe")) - centavos(dice.get("Haber"))
            self._abierta[2].append(dice.get("Concepto", ""))
            self._abierta[3].append(Movimiento(dice.get("NumCta", "").strip(), dice.get("DesCta", "").strip(), importe))

    def end(self, etiqueta: str) -> None:
        if etiqueta.rpartition("}")[2] == "Poliza" and self._abierta:
            numero, fecha, conceptos, movimientos = self._abierta
            self.hechas.append(Poliza(numero, fecha, " ".join(dict.fromkeys(conceptos)).strip(), tuple(movimientos)))
            self._abierta = None


def centavos(dicho: str | None) -> int:
    try:
        return round(Decimal((dicho or "0").replace(",", "")) * 100)
    except InvalidOperation as error:
        raise ValueError("un importe no es una cifra") from error


def _de(archivo: IO[bytes], que: str, lector: L) -> L:
    xml = ET.XMLParser(target=lector)
    while pedazo := archivo.read(PEDAZO):
        xml.feed(pedazo)
    xml.close()
    if lector.es != que:
        raise ValueError("es otra cosa")
    return lector


def leidos(ruta: Path, que: str, nuevo: Callable[[], L]) -> Iterator[L]:
    try:
        if ruta.suffix.lower() != ".zip":
            with open(ruta, "rb") as archivo:
                yield _de(archivo, que, nuevo())
            return
        with zipfile.ZipFile(ruta) as paquete:
            for uno in paquete.infolist():
                if uno.filename.lower().endswith(".xml"):
                    if uno.file_size > ABIERTO:
                        raise ValueError("mide demasiado")
                    with paquete.open(uno) as archivo:
                        yield _de(archivo, que, nuevo())
    except (ET.ParseError, ValueError, LookupError, zipfile.BadZipFile, zlib.error, RuntimeError) as error:
        raise Falla(f"“{ruta.name}” no se pudo leer: no es la contabilidad que pide el SAT, o está dañado.") from error


def leer(ruta: Path) -> Iterator[Poliza]:
    for lector in leidos(ruta, "Polizas", _DePolizas):
        yield from lector.hechas


def nombres(ruta: Path) -> dict[str, str]:
    """Cómo se llama cada cuenta, de su catálogo."""
    return {
        cuenta: nombre for lector in leidos(ruta, "Catalogo", _DePolizas) for cuenta, nombre in lector.catalogo.items()
    }
