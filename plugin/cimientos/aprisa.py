"""
Lo que traen los archivos se resume con OpenSSL, que a Python solo le saca cinco veces más. Abrirlo tarda, y quien nada más sella y
resume textos cortos no lo abre (`programas/comun.py`).
"""

from typing import Any


def sha256(dicho: bytes = b"") -> Any:
    from _hashlib import openssl_sha256

    return openssl_sha256(dicho)
