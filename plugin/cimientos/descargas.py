"""Lo que se pide fuera de la compu, leído de una sola manera: llega entero, o falla diciendo por qué.

Ni quien manda un byte cada tanto ni quien no acaba nunca hacen esperar más de lo dicho.
"""

import http.client
import os
import ssl
import string
import threading
import time
import urllib.error
import urllib.request
from collections.abc import Callable
from email.message import Message
from functools import cache
from typing import Any, Literal, NamedTuple
from urllib.parse import quote, urljoin

from cimientos.nube.acceso import es_local

TROZO = 2**17
VUELTAS = 5
Causa = Literal["tardo", "de_mas", "a_medias", "sin_conexion", "certificado"]


class SinRespuesta(Exception):
    """`salio` en False: es seguro que nadie recibió lo que se pidió."""

    def __init__(self, causa: Causa, salio: bool = True) -> None:
        super().__init__(causa)
        self.causa, self.salio = causa, salio


class Respuesta(NamedTuple):
    """Cualquiera que haya llegado completa, también la que dice que no."""

    codigo: int
    encabezados: Message
    cuerpo: bytes


class _ComoLlega(urllib.request.HTTPErrorProcessor):
    """Sin seguir desvíos ni tomar un «no» por una falla: eso lo decide quien pidió."""

    def http_response(self, request: Any, response: Any) -> Any:
        return response

    https_response = http_response


def traer(
    pedido: urllib.request.Request,
    segundos: float,
    tope: int,
    callada: float | None = None,
    sigue: Callable[[str, str], bool] = lambda de, a: False,
) -> Respuesta:
    """A lo más `segundos` en total, `callada` sin que llegue nada y `tope` bytes. `sigue` dice si una página puede
    mandar a otra; lo que lleva datos nunca se manda a otra dirección."""
    hasta = time.monotonic() + segundos
    dicho: list[Respuesta | BaseException] = []

    def hacer() -> None:
        try:
            dicho.append(_pedir(pedido, min(callada or segundos, segundos), hasta, tope, sigue))
        except BaseException as error:
            dicho.append(error)

    # Aparte: también puede tardarse en conectar o ir soltando los encabezados, y ahí nadie mira el reloj.
    hilo = threading.Thread(target=hacer, daemon=True)
    hilo.start()
    hilo.join(segundos)
    if not dicho:
        raise SinRespuesta("tardo")
    if isinstance(dicho[0], BaseException):
        raise _por_que(dicho[0]) from None
    return dicho[0]


def _pedir(
    pedido: urllib.request.Request, callada: float, hasta: float, tope: int, sigue: Callable[[str, str], bool]
) -> Respuesta:
    for _ in range(VUELTAS):
        url = pedido.full_url
        seguro = [urllib.request.HTTPSHandler(context=_certificados())] if url.startswith("https:") else []
        directo = [urllib.request.ProxyHandler({})] if es_local(url) else []
        with urllib.request.build_opener(_ComoLlega, *seguro, *directo).open(pedido, timeout=callada) as respuesta:
            a = respuesta.headers.get("Location") if 300 <= respuesta.status < 400 else None
            otra = urljoin(url, quote(a, safe=string.punctuation, encoding="latin-1")) if a else url
            if not a or pedido.data is not None or not sigue(url, otra):
                return Respuesta(respuesta.status, respuesta.headers, _entero(respuesta, hasta, tope))
        pedido = urllib.request.Request(otra, headers=dict(pedido.headers))
    raise SinRespuesta("a_medias")


@cache
def _certificados() -> ssl.SSLContext:
    """Los del sistema, donde también están los que agregan un antivirus o una oficina. Un Python instalado aparte en
    una Mac no los alcanza por sí solo. En este orden los busca también la revisión de la compu."""
    try:
        import truststore

        return truststore.SSLContext(ssl.PROTOCOL_TLS_CLIENT)
    # Unos dañados son como si no estuvieran: se revisa con los que siguen.
    except (ImportError, OSError):
        contexto = ssl.create_default_context()
    carpeta = ssl.get_default_verify_paths().capath
    if not contexto.cert_store_stats()["x509_ca"] and not (carpeta and os.listdir(carpeta)):
        try:
            import certifi

            contexto.load_verify_locations(certifi.where())
        except (ImportError, OSError):
            pass
    return contexto


def _entero(respuesta: http.client.HTTPResponse, hasta: float, tope: int) -> bytes:
    dijo = respuesta.headers.get("Content-Length", "")
    medida = int(dijo) if dijo.isdigit() and not respuesta.chunked else None
    if medida is not None and medida > tope:
        raise SinRespuesta("de_mas")
    cuerpo = bytearray()
    while len(cuerpo) != medida and (trozo := respuesta.read1(TROZO)):
        cuerpo += trozo
        if len(cuerpo) > tope:
            raise SinRespuesta("de_mas")
        if time.monotonic() > hasta:
            raise SinRespuesta("tardo")
    if medida is not None and len(cuerpo) != medida:
        raise SinRespuesta("a_medias")
    return bytes(cuerpo)


def _por_que(error: BaseException) -> BaseException:
    razon = getattr(error, "reason", error)
    if isinstance(error, SinRespuesta):
        return error
    if isinstance(razon, ssl.SSLCertVerificationError):
        return SinRespuesta("certificado", salio=False)
    if isinstance(razon, TimeoutError):
        return SinRespuesta("tardo")
    # Sin conexión no pudo llegar nada; si se cortó después, quién sabe.
    if isinstance(error, OSError):
        return SinRespuesta("sin_conexion", salio=not isinstance(error, urllib.error.URLError))
    return SinRespuesta("a_medias") if isinstance(error, (http.client.HTTPException, ValueError)) else error
