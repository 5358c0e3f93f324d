"""Pedirle algo a una página oficial. Llega entero, por una conexión segura, o falla con su razón."""

import os
import time
import urllib.error
import urllib.request
from email.message import Message
from email.utils import parsedate_to_datetime
from typing import Any
from urllib.parse import quote, urljoin, urlsplit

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
EN_TOTAL = 900
TOPE = 150 * 2**20
TROZO = 2**17
RESPIRO = 0.25
"""Entre una petición y otra: son páginas de todos."""


class NoLlego(Exception):
    """Por qué, en pocas palabras."""


class Desvios(urllib.request.HTTPRedirectHandler):
    """Una página oficial sólo manda a otra del gobierno, por una conexión segura."""

    def redirect_request(self, req: Any, fp: Any, code: int, msg: str, headers: Any, newurl: str) -> Any:
        de, a = (urlsplit(una).hostname or "" for una in (req.full_url, newurl))
        if not _segura(newurl) or (de != a and not (de.endswith(".gob.mx") and a.endswith(".gob.mx"))):
            raise NoLlego("manda a otra página")
        return super().redirect_request(req, fp, code, msg, headers, newurl)


def _segura(url: str) -> bool:
    return url.startswith("https://") or (url.startswith("http://") and es_local(url))


class Sitios:
    def __init__(self) -> None:
        self.peticiones = 0
        self.contestadas = 0
        self.callada = float(os.environ.get("VAREMO_SITIOS_ESPERA") or CALLADA)

    def base(self, sitio: str) -> str:
        suya = os.environ.get(f"VAREMO_SITIO_{sitio.upper()}", "")
        return suya.rstrip("/") + "/" if _segura(suya) else SITIOS[sitio]

    def pedir(self, sitio: str, ruta: str) -> tuple[bytes, Message]:
        base = self.base(sitio)
        url = urljoin(base, quote(ruta, safe="/?=&%:.,+-_~()"))
        if urlsplit(url).netloc != urlsplit(base).netloc:
            raise NoLlego("manda a otra página")
        directo = [urllib.request.ProxyHandler({})] if es_local(url) else []
        if not es_local(url):
            time.sleep(RESPIRO)
        self.peticiones += 1
        pedido = urllib.request.Request(url, headers={"User-Agent": "Varemo", "Accept": "*/*"})
        try:
            with urllib.request.build_opener(Desvios, *directo).open(pedido, timeout=self.callada) as respuesta:
                self.contestadas += 1
                return self._entero(respuesta), respuesta.headers
        except urllib.error.HTTPError as error:
            self.contestadas += 1
            raise NoLlego("ya no está ahí" if error.code in (404, 410) else "no dejó leerla") from None
        except NoLlego:
            raise
        except (OSError, ValueError) as error:
            raise NoLlego(_porque(error)) from None
        except Exception:
            raise NoLlego("contestó a medias") from None

    def _entero(self, respuesta: Any) -> bytes:
        hasta = time.monotonic() + EN_TOTAL
        trozos, van = [], 0
        while trozo := respuesta.read(TROZO):
            trozos.append(trozo)
            van += len(trozo)
            if van > TOPE or time.monotonic() > hasta:
                raise NoLlego("tardó demasiado")
        medida = respuesta.headers.get("Content-Length")
        if medida and medida.isdigit() and int(medida) != van:
            raise NoLlego("llegó a medias")
        return b"".join(trozos)


def _porque(error: Exception) -> str:
    razon = getattr(error, "reason", error)
    if "CERTIFICATE" in str(razon).upper():
        return "su certificado no es de fiar"
    return "tardó demasiado" if isinstance(razon, TimeoutError) else "no contestó"


def fecha_de(encabezados: Message) -> str | None:
    """Cuándo se puso ahí ese archivo."""
    try:
        return parsedate_to_datetime(encabezados.get("Last-Modified", "")).date().isoformat()
    except (TypeError, ValueError):
        return None
