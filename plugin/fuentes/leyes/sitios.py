"""Pedirle algo a una página oficial. Llega entero, por una conexión segura, o falla con su razón."""

import os
import time
import urllib.request
from email.message import Message
from email.utils import parsedate_to_datetime
from urllib.parse import quote, urljoin, urlsplit

from cimientos.descargas import SinRespuesta, traer
from cimientos.nube.acceso import es_local

SITIOS = {
    "diputados": "https://www.diputados.gob.mx/LeyesBiblio/",
    "dof": "https://sidof.segob.gob.mx/dof/sidof/",
    "sat": "https://www.sat.gob.mx/minisitio/NormatividadRMFyRGCE/",
    "estados": "https://www.ordenjuridico.gob.mx/",
    "scjn": "https://bicentenario.scjn.gob.mx/repositorio-scjn/api/v1/",
}
"""Con `VAREMO_SITIO_DIPUTADOS` y las demás se le pide a otra dirección."""

CALLADA = 30
"""Los segundos que se le espera sin que mande nada."""
PAGINA = 2
DOCUMENTO = 20
"""Cuántas veces eso, en total: una lista es chica; un documento puede pesar mucho."""
LENTAS = 2
"""Las seguidas que no llegan a tiempo antes de dejar ese sitio para la próxima revisión."""
TOPE = 150 * 2**20
RESPIRO = 0.25
"""Entre una petición y otra: son páginas de todos."""
YA_NO_ESTA = "ya no está ahí"
RAZONES = {
    "tardo": "tardó demasiado",
    "de_mas": "mandó demasiado",
    "a_medias": "contestó a medias",
    "sin_conexion": "no contestó",
    "certificado": "su certificado no es de fiar",
}


class NoLlego(Exception):
    """Por qué, en pocas palabras."""


def del_gobierno(de: str, a: str) -> bool:
    """Una página oficial sólo manda a otra del gobierno, por una conexión segura."""
    suya, otra = (urlsplit(una).hostname or "" for una in (de, a))
    return _segura(a) and (suya == otra or (suya.endswith(".gob.mx") and otra.endswith(".gob.mx")))


def _segura(url: str) -> bool:
    return url.startswith("https://") or (url.startswith("http://") and es_local(url))


class Sitios:
    def __init__(self) -> None:
        self.peticiones = 0
        self.contestadas = 0
        self.callada = float(os.environ.get("VAREMO_SITIOS_ESPERA") or CALLADA)
        self._lentas: dict[str, int] = {}

    def base(self, sitio: str) -> str:
        suya = os.environ.get(f"VAREMO_SITIO_{sitio.upper()}", "")
        return suya.rstrip("/") + "/" if _segura(suya) else SITIOS[sitio]

    def pedir(self, sitio: str, ruta: str) -> tuple[bytes, Message]:
        base = self.base(sitio)
        url = urljoin(base, quote(ruta, safe="/?=&%:.,+-_~()"))
        if urlsplit(url).netloc != urlsplit(base).netloc:
            raise NoLlego("manda a otra página")
        if self._lentas.get(sitio, 0) >= LENTAS:
            raise NoLlego(RAZONES["tardo"])
        if not es_local(url):
            time.sleep(RESPIRO)
        self.peticiones += 1
        pedido = urllib.request.Request(url, headers={"User-Agent": "Varemo", "Accept": "*/*"})
        en_total = self.callada * (DOCUMENTO if ruta.lower().endswith((".pdf", ".doc")) else PAGINA)
        try:
            codigo, encabezados, cuerpo = traer(pedido, en_total, TOPE, self.callada, del_gobierno)
        except SinRespuesta as error:
            self._lentas[sitio] = self._lentas.get(sitio, 0) + 1 if error.causa == "tardo" else 0
            raise NoLlego(RAZONES[error.causa]) from None
        self.contestadas += 1
        self._lentas[sitio] = 0
        if codigo >= 400:
            raise NoLlego(YA_NO_ESTA if codigo in (404, 410) else "no dejó leerla")
        if codigo >= 300:
            raise NoLlego("manda a otra página")
        return cuerpo, encabezados


def fecha_de(encabezados: Message) -> str | None:
    """Cuándo se puso ahí ese archivo."""
    try:
        return parsedate_to_datetime(encabezados.get("Last-Modified", "")).date().isoformat()
    except (TypeError, ValueError):
        return None
