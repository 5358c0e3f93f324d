"""Las piezas cifradas: lo que las compus y los celulares del despacho se pasan por la nube sin que
ella lo pueda leer.

La aplicación hace y abre las mismas, byte por byte (`app/cimientos/nube/principal/piezas.ts`):
«PZA1», la medida del encabezado, el encabezado, el número al azar, el cuerpo y la firma.
"""

import hashlib
import hmac
import json
import os
import re
import zlib
from typing import Any, NamedTuple

PEDAZO = 4 * 2**20
"""Lo más que lleva una pieza; lo que pase de ahí va en varias."""
PIEZA_MAX = PEDAZO + 128 * 1024
"""Lo más que mide una pieza que se abre."""
ENCABEZADO_MAX = 512

# A qué paso se rellena cada tipo, para que su medida diga poco de lo que lleva.
BLOQUE = {
    "resumen": 4096,
    "manifiesto": 4096,
    "estado": 4096,
    "nota": 4096,
    "papel": 65_536,
    "conteo": 65_536,
    "decision": 1024,
    "resultado": 1024,
    "llaves": 1024,
}

_MARCA = b"PZA1"
_INICIO = len(_MARCA) + 2
_NUMERO = 16
_FIRMA = 32
_MENOR = _INICIO + 2 + _NUMERO + _FIRMA

Encabezado = dict[str, Any]
"""`t` es el tipo, `e` la época de la llave y `v`, si viene, la versión."""


class PiezaMala(ValueError):
    """No se pudo hacer o abrir; dice por qué."""


class Pieza(NamedTuple):
    encabezado: Encabezado
    contenido: bytes


def _hmac(llave: bytes, *partes: bytes) -> bytes:
    cuenta = hmac.new(llave, digestmod="sha256")
    for parte in partes:
        cuenta.update(parte)
    return cuenta.digest()


def base_pieza(llave: str, epoca: int, uso: str = "vista") -> bytes:
    """La llave de un uso («vista», «decision» o «conteo») y una época."""
    return _hmac(llave.encode(), f"varemo:{uso}:e{epoca}".encode())


def _es_entero(valor: Any) -> bool:
    return isinstance(valor, int) and not isinstance(valor, bool)


def _es_valor(valor: Any) -> bool:
    if isinstance(valor, str):
        return re.fullmatch(r"[A-Za-z0-9_.:-]{0,64}", valor) is not None
    return _es_entero(valor) and 0 <= valor < 2**53


def escribir_encabezado(encabezado: Any) -> bytes:
    """En su única forma posible; falla con una frase si algo no cabe en él."""
    tipo = encabezado.get("t") if isinstance(encabezado, dict) else None
    if not isinstance(tipo, str) or tipo not in BLOQUE or not _es_entero(encabezado.get("e")):
        raise PiezaMala("encabezado sin tipo o sin época")
    for clave in sorted(encabezado):
        if not re.fullmatch(r"[a-z]{1,8}", clave):
            raise PiezaMala("encabezado con una llave rara")
        if not _es_valor(encabezado[clave]):
            raise PiezaMala("encabezado con un valor raro")
    escrito = json.dumps(encabezado, sort_keys=True, separators=(",", ":")).encode()
    if len(escrito) > ENCABEZADO_MAX:
        raise PiezaMala("encabezado demasiado largo")
    return escrito


def _leer_encabezado(escrito: bytes) -> Encabezado:
    try:
        leido = json.loads(escrito)
        if escribir_encabezado(leido) == escrito:
            return leido
    except (ValueError, RecursionError):
        pass  # Cualquier falla es la misma para quien abre la pieza.
    raise PiezaMala("encabezado raro")


def _combinar(base: bytes, numero: bytes, datos: bytes) -> bytes:
    """Los bytes combinados con una corriente hecha de la llave; hacerlo otra vez los devuelve.

    PBKDF2 de una sola vuelta son los HMAC de la corriente desde el bloque 1, hechos de corrido.
    """
    llave = _hmac(base, b"cifrar")
    corriente = _hmac(llave, numero, bytes(4))
    if len(datos) > len(corriente):
        corriente += hashlib.pbkdf2_hmac("sha256", llave, numero, 1, len(datos) - len(corriente))
    # Como dos números enteros se combinan de una vez, y no byte por byte.
    combinado = int.from_bytes(datos, "big") ^ int.from_bytes(corriente[: len(datos)], "big")
    return combinado.to_bytes(len(datos), "big")


def _firmar(base: bytes, *partes: bytes) -> bytes:
    return _hmac(_hmac(base, b"firmar"), *partes)


def nombre_pieza(base: bytes, encabezado: Encabezado, contenido: bytes) -> str:
    """El mismo para el mismo contenido, sea cual sea su versión."""
    identifica = {clave: valor for clave, valor in encabezado.items() if clave != "v"}
    escrito = escribir_encabezado(identifica)
    return _hmac(_hmac(base, b"nombrar"), b"pieza\n", escrito, b"\n", contenido).hex()[:32]


def cifrar_pieza(base: bytes, encabezado: Encabezado, contenido: bytes, numero: bytes | None = None) -> bytes:
    """`numero` fija el número al azar, para repetir un resultado."""
    if len(contenido) > PEDAZO:
        raise PiezaMala("la pieza pasa de 4 MiB: va en pedazos")
    escrito = escribir_encabezado(encabezado)
    numero = os.urandom(_NUMERO) if numero is None else numero
    if len(numero) != _NUMERO:
        raise PiezaMala("el número al azar es de 16 bytes")
    comprimido = zlib.compress(contenido, 6)
    cuerpo = len(comprimido).to_bytes(4, "big") + comprimido
    cuerpo += bytes(-len(cuerpo) % BLOQUE[encabezado["t"]])
    pieza = _MARCA + len(escrito).to_bytes(2, "big") + escrito + numero + _combinar(base, numero, cuerpo)
    return pieza + _firmar(base, pieza)


def descifrar_pieza(base: bytes, datos: bytes, espera: Encabezado | None = None) -> Pieza:
    """Abre una pieza o falla con una frase. `espera` es lo que su encabezado tiene que decir."""
    if not _MENOR <= len(datos) <= PIEZA_MAX or not datos.startswith(_MARCA):
        raise PiezaMala("no es una pieza de Varemo")
    medida = int.from_bytes(datos[len(_MARCA) : _INICIO], "big")
    fin = _INICIO + medida
    if not 2 <= medida <= ENCABEZADO_MAX or fin + _NUMERO + _FIRMA > len(datos):
        raise PiezaMala("pieza cortada")
    if not hmac.compare_digest(datos[-_FIRMA:], _firmar(base, datos[:-_FIRMA])):
        raise PiezaMala("la firma no es de esta llave o la pieza se alteró")

    encabezado = _leer_encabezado(datos[_INICIO:fin])
    numero, cifrado = datos[fin : fin + _NUMERO], datos[fin + _NUMERO : -_FIRMA]
    if not cifrado or len(cifrado) % BLOQUE[encabezado["t"]]:
        raise PiezaMala("el relleno no es el de su tipo")
    contenido = _descomprimir(_sin_relleno(_combinar(base, numero, cifrado)))

    for clave, valor in (espera or {}).items():
        if encabezado.get(clave) != valor:
            raise PiezaMala(f"no es la pieza que se esperaba ({clave})")
    return Pieza(encabezado, contenido)


def _sin_relleno(cuerpo: bytes) -> bytes:
    fin = 4 + int.from_bytes(cuerpo[:4], "big")
    if fin > len(cuerpo) or cuerpo.count(0, fin) != len(cuerpo) - fin:
        raise PiezaMala("el relleno no es el de su tipo")
    return cuerpo[4:fin]


def _descomprimir(comprimido: bytes) -> bytes:
    try:
        # El tope corta a la que se infla sin fin antes de que ocupe más memoria.
        abierto = zlib.decompressobj()
        contenido = abierto.decompress(comprimido, PEDAZO + 1)
    except zlib.error:
        contenido, abierto = b"", None
    if abierto is None or not abierto.eof or len(contenido) > PEDAZO:
        raise PiezaMala("contenido raro")
    return contenido
