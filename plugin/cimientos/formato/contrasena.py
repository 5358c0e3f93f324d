"""Si un archivo pide contraseña para abrirse. Uno de Office que la pide no es un archivo dañado, y se le parece."""

import zipfile
from mmap import ACCESS_READ, mmap
from pathlib import Path

# Uno de Office con contraseña va cifrado dentro de un archivo de los de antes, en una parte que se llama así.
_DE_ANTES = bytes.fromhex("d0cf11e0a1b11ae1")
_CIFRADO = "EncryptedPackage".encode("utf-16-le")
# Donde un PDF dice si está cifrado.
_ORILLAS = 2**18


def _la_pide_el_pdf(ruta: Path) -> bool:
    with ruta.open("rb") as abierto:
        orillas = abierto.read(_ORILLAS)
        abierto.seek(max(0, ruta.stat().st_size - _ORILLAS))
        if b"/Encrypt" not in orillas + abierto.read():
            return False
    from pypdf import PdfReader

    # Muchos están cifrados sólo para que no se cambien, y se abren sin nada.
    lector = PdfReader(ruta)
    return lector.is_encrypted and not lector.decrypt("")


def la_pide(ruta: Path, tipo: str) -> bool:
    """`tipo` es como acaba su nombre: el archivo puede llamarse de otro modo mientras llega."""
    if tipo == ".pdf":
        return _la_pide_el_pdf(ruta)
    if tipo == ".zip":
        with zipfile.ZipFile(ruta) as juntos:
            return any(uno.flag_bits & 1 for uno in juntos.infolist())
    with ruta.open("rb") as abierto:
        if abierto.read(len(_DE_ANTES)) != _DE_ANTES:
            return False
        with mmap(abierto.fileno(), 0, access=ACCESS_READ) as dicho:
            return dicho.find(_CIFRADO) >= 0
