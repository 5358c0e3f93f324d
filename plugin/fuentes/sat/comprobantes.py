"""Un comprobante, como lo tiene el SAT y como lo trae el cliente."""

import json
import os
import re
import time
from collections.abc import Iterable, Iterator
from datetime import date, datetime, timedelta
from html import unescape
from pathlib import Path
from typing import NamedTuple

from cimientos.formato.moneda import PESOS, sola
from expediente import Falla
from fuentes.sat.lectura import FACTURA, SinAbrir, comprimidos, leer_xml, llamado

FOLIO = re.compile(r"[0-9A-F]{8}-[0-9A-F]{4}-[0-9A-F]{4}-[0-9A-F]{4}-[0-9A-F]{12}", re.IGNORECASE)
# Esos no se abren: sólo su nombre, o el de su carpeta, dice si traen facturas.
DE_OTRO_MODO = re.compile(r"(?:xml|cfdi|factura|comprobante|emitid|recibid).*\.(?:rar|7z)$", re.IGNORECASE)
# Lo que lleva un correo, de Outlook o de otro: su nombre o su clase. Lo demás que dice va igual en todos.
_LLEVA = re.compile(rb"[./](?:x-)?(?:xml|zip)\b|\.\0(?:x\0m\0l|z\0i\0p)\0", re.IGNORECASE)
CAMPOS = ("Uuid", "RfcEmisor", "NombreEmisor", "RfcReceptor", "NombreReceptor", "FechaEmision")
OTRA_FORMA = "El SAT mandó sus datos con otra forma: esta versión de Varemo no la conoce. Busca una más nueva."


class Comprobante(NamedTuple):
    uuid: str
    emisor: str
    de: str
    receptor: str
    para: str
    fecha: str
    """`2026-02-14 10:15:00`: la que dice el comprobante."""
    timbrado: str
    monto: float
    """En su moneda."""
    vigente: bool
    efecto: str = ""
    """“I” de ingreso, “E” de egreso, “N” de nómina…"""
    cambio: float = 1
    """A pesos, como lo dice su XML; 0 si no lo dice, y entonces no se suma. Los datos del SAT ni siquiera traen la moneda."""

    @property
    def es_nomina(self) -> bool:
        return self.efecto == "N"

    @property
    def es_factura(self) -> bool:
        """De una venta o una compra, o su nota de crédito: no lo son la nómina, el recibo de un pago ni un traslado."""
        return self.efecto in ("I", "E", "")

    @property
    def importe(self) -> float:
        """En pesos, con su signo: una nota de crédito resta."""
        return round(self.monto * self.cambio * (-1 if self.efecto == "E" else 1), 2)

    def es_de(self, rfc: str, lado: str) -> bool:
        """La empresa lo dio, o lo recibió, como dice su lado."""
        return rfc == (self.emisor if lado == "emitidos" else self.receptor)

    def es_de_entonces(self, desde: str, hasta: str) -> bool:
        """De esos días, con uno de más: la hora es la de donde se hizo."""
        dias = [date.fromisoformat(cuando[:10]) for cuando in (self.fecha, self.timbrado) if cuando]
        primero, ultimo = (date.fromisoformat(cuando[:10]) for cuando in (desde, hasta))
        un_dia = timedelta(days=1)
        return not dias or any(primero - un_dia <= uno <= ultimo + un_dia for uno in dias)


def _hora(dicha: str) -> str:
    """Como se guarda; vacía si no es una hora."""
    try:
        return datetime.fromisoformat(dicha.strip()).strftime("%Y-%m-%d %H:%M:%S")
    except ValueError:
        return ""


def _monto(dicho: str) -> float:
    try:
        return float(dicho.replace(",", "").replace("$", ""))
    except ValueError:
        return 0.0


def _enteros(renglones: Iterable[str]) -> Iterator[str]:
    """Un nombre puede traer un salto: lo que no empieza con un folio sigue del renglón de antes."""
    junto = ""
    for renglon in renglones:
        renglon = renglon.rstrip("\r\n")
        if junto and not FOLIO.match(renglon):
            junto = f"{junto} {renglon}" if renglon else junto
            continue
        if junto:
            yield junto
        junto = renglon
    if junto:
        yield junto


def del_sat(renglones: Iterator[str]) -> Iterator[Comprobante]:
    """De los datos que entrega, separados con `~` y con sus títulos en el primer renglón."""
    titulos = next(renglones, "").strip().split("~")
    lugar = {titulo: n for n, titulo in enumerate(titulos)}
    if any(campo not in lugar for campo in CAMPOS):
        raise Falla(OTRA_FORMA)
    for renglon in _enteros(renglones):
        datos = renglon.split("~")
        if not FOLIO.fullmatch(datos[0]):
            continue  # Los títulos, otra vez, del siguiente archivo.
        datos += [""] * (len(titulos) - len(datos))

        def campo(nombre: str, datos: list[str] = datos) -> str:
            return datos[lugar[nombre]].strip() if nombre in lugar else ""

        yield Comprobante(
            campo("Uuid").upper(),
            unescape(campo("RfcEmisor")).upper(),
            campo("NombreEmisor"),
            unescape(campo("RfcReceptor")).upper(),
            campo("NombreReceptor"),
            _hora(campo("FechaEmision")),
            _hora(campo("FechaCertificacionSat")),
            _monto(campo("Monto")),
            campo("Estatus").lower() not in ("0", "cancelado"),
            campo("EfectoComprobante")[:1].upper(),
        )


def guardar(ruta: Path, comprobantes: Iterable[Comprobante]) -> int:
    """Entero o nada, sin tenerlos todos en la memoria. Contesta cuántos son."""
    ruta.parent.mkdir(parents=True, exist_ok=True)
    provisional = ruta.with_name(f"{ruta.name}.{os.getpid()}-{time.monotonic_ns()}.tmp")
    cuantos = 0
    try:
        with open(provisional, "x", encoding="utf-8") as archivo:
            for uno in comprobantes:
                archivo.write(json.dumps(uno, ensure_ascii=False) + "\n")
                cuantos += 1
            archivo.flush()
            os.fsync(archivo.fileno())
        os.replace(provisional, ruta)
    except BaseException:
        provisional.unlink(missing_ok=True)
        raise
    return cuantos


def guardados(ruta: Path) -> Iterator[Comprobante]:
    with open(ruta, encoding="utf-8") as archivo:
        for renglon in archivo:
            yield Comprobante(*json.loads(renglon))


def del_xml(dicho: bytes) -> Comprobante | None:
    """De una factura en XML; nada si es otra cosa. Sin timbre, su folio va vacío."""
    raiz = leer_xml(dicho)
    if raiz is None or raiz.tag.rpartition("}")[2] != "Comprobante":
        return None

    def dato(nombre: str, campo: str) -> str:
        suyo = raiz if nombre == "Comprobante" else llamado(raiz, nombre)
        # Las de hace años escriben sus campos con minúscula.
        return "" if suyo is None else (suyo.get(campo) or suyo.get(campo[0].lower() + campo[1:]) or "").strip()

    folio, moneda = dato("TimbreFiscalDigital", "UUID"), dato("Comprobante", "Moneda")
    # “XXX” es la de un traslado o un pago, que no llevan importe.
    en_pesos = moneda.upper() == "XXX" or sola(moneda) in ("", PESOS)
    return Comprobante(
        folio.upper() if FOLIO.fullmatch(folio) else "",
        dato("Emisor", "Rfc").upper(),
        dato("Emisor", "Nombre"),
        dato("Receptor", "Rfc").upper(),
        dato("Receptor", "Nombre"),
        _hora(dato("Comprobante", "Fecha")),
        _hora(dato("TimbreFiscalDigital", "FechaTimbrado")),
        _monto(dato("Comprobante", "Total")),
        True,
        dato("Comprobante", "TipoDeComprobante")[:1].upper(),
        1 if en_pesos else _monto(dato("Comprobante", "TipoCambio")),
    )


def _trae_facturas(correo: Path) -> bool:
    """O no se sabe."""
    try:
        return _LLEVA.search(correo.read_bytes()) is not None
    except OSError:
        return True


def _los_xml(copia: Path, sin_abrir: list[str]) -> Iterator[bytes | None]:
    """También los que están en un .zip. None, el que no se pudo leer; el comprimido, el correo o la carpeta que no, queda en `sin_abrir`."""
    for casa, _, nombres in os.walk(copia, onerror=lambda falla: sin_abrir.append(Path(falla.filename).name)):
        for nombre in nombres:
            ruta = Path(casa, nombre)
            if nombre.lower().endswith(".zip"):
                try:
                    yield from comprimidos(ruta)
                except SinAbrir:
                    sin_abrir.append(nombre)
            elif nombre.lower().endswith(".xml"):
                try:
                    with open(ruta, "rb") as archivo:
                        yield archivo.read(FACTURA + 1)
                except OSError:
                    yield None
            elif DE_OTRO_MODO.search(f"{ruta.parent.name}/{nombre}") or (
                nombre.lower().endswith((".eml", ".msg")) and _trae_facturas(ruta)
            ):
                sin_abrir.append(nombre)


def del_cliente(copia: Path) -> tuple[dict[str, Comprobante], int, int, list[str]]:
    """Las de su carpeta por su folio, cuántas no tienen timbre, cuántos XML no se pudieron leer y qué comprimidos no se abrieron."""
    suyas: dict[str, Comprobante] = {}
    sin_timbre = sin_leer = 0
    sin_abrir: list[str] = []
    for dicho in _los_xml(copia, sin_abrir):
        suya = del_xml(dicho) if dicho and len(dicho) <= FACTURA else None
        if suya is None:
            # Otros documentos también van en XML, como la contabilidad electrónica.
            sin_leer += dicho is None or b"Comprobante" in dicho[:4096]
        elif suya.uuid:
            suyas[suya.uuid] = suya
        else:
            sin_timbre += 1
    return suyas, sin_timbre, sin_leer, sorted(sin_abrir)
