"""Las huellas y los nombres cifrados con la llave del despacho: la nube los guarda sin poder leerlos.

La aplicación hace y abre los mismos textos, byte por byte (`app/cimientos/nube/principal/nombres.ts`).
"""

import binascii
import hmac
import os
import re
import unicodedata
from base64 import urlsafe_b64decode, urlsafe_b64encode
from hashlib import sha256

VERSION = "n1"
BLOQUE = 64
NUMERO = 16
FIRMA = 16
LETRAS = 200


def _hmac(llave: bytes, *partes: bytes) -> bytes:
    return hmac.new(llave, b"".join(partes), sha256).digest()


def plano(nombre: str) -> str:
    """Sin acentos, mayúsculas ni espacios de más: dos formas de escribirlo dan la misma huella."""
    letras = unicodedata.normalize("NFKD", nombre).encode("ascii", "ignore").decode().lower()
    return re.sub(r"[ \t\n\r\f\v]+", " ", letras).strip()


def huella(llave: str, tipo: str, valor: str) -> str:
    return _hmac(llave.encode(), f"{tipo}\n{valor}".encode()).hex()[:32]


def huella_de_empresa(llave: str, identidad: str) -> str:
    return huella(llave, "empresa", plano(identidad))


def _combinar(llave: str, numero: bytes, datos: bytes) -> bytes:
    """Los bytes combinados con una corriente hecha de la llave; hacerlo otra vez los devuelve."""
    para_cifrar = _hmac(llave.encode(), b"varemo nombre cifrar")
    corriente = b"".join(
        _hmac(para_cifrar, numero, bloque.to_bytes(4, "big")) for bloque in range(len(datos) // 32 + 1)
    )
    return bytes(a ^ b for a, b in zip(datos, corriente, strict=False))


def _firmar(llave: str, numero: bytes, cifrado: bytes) -> bytes:
    return _hmac(_hmac(llave.encode(), b"varemo nombre firmar"), VERSION.encode(), numero, cifrado)[:FIRMA]


def cifrar(llave: str, texto: str, numero: bytes | None = None) -> str:
    """`numero` fija el número al azar, para repetir un resultado."""
    numero = numero or os.urandom(NUMERO)
    datos = texto.encode()
    cifrado = _combinar(llave, numero, datos.ljust((len(datos) // BLOQUE + 1) * BLOQUE, b"\0"))
    cuerpo = numero + cifrado + _firmar(llave, numero, cifrado)
    return f"{VERSION}.{urlsafe_b64encode(cuerpo).decode().rstrip('=')}"


def cifrar_nombre(llave: str, nombre: str, numero: bytes | None = None) -> str:
    return cifrar(llave, " ".join(nombre.split())[:LETRAS], numero)


def descifrar(llave: str, texto: object) -> str | None:
    """None si no es un texto cifrado, se alteró o es de otra llave."""
    if not isinstance(texto, str) or not texto.startswith(f"{VERSION}."):
        return None
    escrito = texto[len(VERSION) + 1 :]
    try:
        cuerpo = urlsafe_b64decode(escrito + "=" * (-len(escrito) % 4))
    except (binascii.Error, ValueError):
        return None
    numero, cifrado, firma = cuerpo[:NUMERO], cuerpo[NUMERO:-FIRMA], cuerpo[-FIRMA:]
    if not cifrado or len(cifrado) % BLOQUE or not hmac.compare_digest(firma, _firmar(llave, numero, cifrado)):
        return None
    return _combinar(llave, numero, cifrado).partition(b"\0")[0].decode(errors="replace") or None
