"""Con qué se cierra un respaldo: la llave del despacho, que tienen todas sus compus y nadie más."""

import hmac
import os
from collections.abc import Iterable
from typing import TYPE_CHECKING, Any

from expediente import Falla

if TYPE_CHECKING:
    from cryptography.hazmat.primitives.ciphers import Cipher
    from cryptography.hazmat.primitives.ciphers.modes import GCM

MARCA = b"VRM1"
NUMERO = 12
FIRMA = 16
DE_MAS = len(MARCA) + NUMERO + FIRMA
"""Lo que un archivo cerrado mide más que lo que lleva."""


class NoAbre(Exception):
    """Se alteró, se cortó, es de otro lugar o de otra llave."""


def _para_escribir(lugar: bytearray | memoryview) -> Any:
    """La biblioteca dice que ahí va un `bytes`, que no se puede cambiar; escribe en el lugar que se le dé."""
    return lugar


class Cerradura:
    def __init__(self, llave: str) -> None:
        self._llave = llave.encode()
        self._nombrar = self._derivar("nombrar")
        self._cifrar = self._derivar("cifrar")
        self.huella = self._derivar("huella").hex()[:16]
        """Dice si la llave es la misma sin decir cuál es."""

    def _derivar(self, uso: str) -> bytes:
        return hmac.digest(self._llave, f"varemo:respaldo:{uso}".encode(), "sha256")

    def _cifrador(self, numero: bytes, firma: bytes | None = None) -> "Cipher[GCM]":
        try:
            # Casi siempre no hay nada que guardar, y cargarla tarda.
            from cryptography.hazmat.primitives.ciphers import Cipher
            from cryptography.hazmat.primitives.ciphers.algorithms import AES
            from cryptography.hazmat.primitives.ciphers.modes import GCM
        except ImportError as error:
            raise Falla("A esta compu le falta con qué cerrar el respaldo con llave: pide ayuda en soporte.") from error
        return Cipher(AES(self._cifrar), GCM(numero, firma))

    def nombre(self, *partes: str) -> str:
        return hmac.digest(self._nombrar, "\n".join(partes).encode(), "sha256").hex()[:32]

    def cerrar(self, nombre: str, partes: Iterable[bytes]) -> bytearray:
        """Con su nombre en la firma: uno no pasa por otro."""
        numero = os.urandom(NUMERO)
        cifra = self._cifrador(numero).encryptor()
        cifra.authenticate_additional_data(nombre.encode())
        partes = list(partes)
        # Cada parte va derecho a su lugar: juntarlas antes, o pedirlas cifradas, tarda decenas de veces más.
        cerrado = bytearray(DE_MAS + sum(map(len, partes)))
        van = len(MARCA) + NUMERO
        cerrado[:van] = MARCA + numero
        for parte in partes:
            van += cifra.update_into(parte, _para_escribir(memoryview(cerrado)[van:]))
        cifra.finalize()
        cerrado[van:] = cifra.tag
        return cerrado

    def abrir(self, nombre: str, cerrado: bytes) -> bytes:
        """Falla con `NoAbre`."""
        if len(cerrado) < DE_MAS or not cerrado.startswith(MARCA):
            raise NoAbre(nombre)
        numero, cuerpo = cerrado[len(MARCA) : len(MARCA) + NUMERO], cerrado[len(MARCA) + NUMERO : -FIRMA]
        abre = self._cifrador(numero, cerrado[-FIRMA:]).decryptor()
        abre.authenticate_additional_data(nombre.encode())
        abierto = bytearray(len(cuerpo) + FIRMA)
        abre.update_into(cuerpo, _para_escribir(abierto))
        from cryptography.exceptions import InvalidTag

        try:
            abre.finalize()
        except InvalidTag as error:
            raise NoAbre(nombre) from error
        return bytes(memoryview(abierto)[: len(cuerpo)])
