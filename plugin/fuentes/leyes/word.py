"""El texto de un documento de Word 97 (`.doc`), que es como la Cámara de Diputados publica las leyes.

Es un archivo con otros adentro (MS-CFB). En `WordDocument` están las letras, en pedazos; en `0Table` o
`1Table`, en qué orden van (MS-DOC, 2.4.1).
"""

import re
import struct

from expediente.nombres import sin_invisibles

FIRMA = bytes.fromhex("d0cf11e0a1b11ae1")
FIN = 0xFFFFFFFA
"""De aquí en adelante, el número de un sector dice que la cadena acabó."""


class NoEsWord(ValueError):
    pass


class _Archivo:
    def __init__(self, todo: bytes) -> None:
        if len(todo) < 512 or not todo.startswith(FIRMA):
            raise NoEsWord
        self.todo = todo
        self.sector = 1 << struct.unpack_from("<H", todo, 30)[0]
        self.chico = 1 << struct.unpack_from("<H", todo, 32)[0]
        if self.sector not in (512, 4096) or self.chico != 64:
            raise NoEsWord
        # Ninguna cadena tiene más sectores que el archivo: una que da vueltas no llena la memoria.
        self.cuantos = len(todo) // self.sector + 1
        directorio, _, corte, fat_chica, _, sigue = struct.unpack_from("<6I", todo, 48)
        de_fat = list(struct.unpack_from("<109I", todo, 76))
        vistos = set()
        while sigue < FIN and sigue not in vistos:
            vistos.add(sigue)
            *mas, sigue = struct.unpack(f"<{self.sector // 4}I", self._sector(sigue))
            de_fat += mas
        de_fat = [n for n in de_fat if n < FIN]
        if len(de_fat) > 8 * self.cuantos // self.sector + 109:
            raise NoEsWord
        self.fat = self._numeros(b"".join(map(self._sector, de_fat)))
        self.corte = corte
        self.fat_chica = self._numeros(self._cadena(fat_chica))
        self.partes: dict[str, tuple[int, int]] = {}
        entradas = self._cadena(directorio)
        raiz = (FIN, 0)
        for desde in range(0, len(entradas) - 127, 128):
            largo, tipo = struct.unpack_from("<HB", entradas, desde + 64)
            donde = struct.unpack_from("<IQ", entradas, desde + 116)
            nombre = entradas[desde : desde + max(0, min(largo, 64) - 2)].decode("utf-16-le", "replace")
            if tipo == 5:
                raiz = donde
            elif tipo == 2:
                self.partes[nombre] = donde
        self.chicos = self._cadena(raiz[0])[: raiz[1]]

    def _numeros(self, datos: bytes) -> tuple[int, ...]:
        return struct.unpack(f"<{len(datos) // 4}I", datos[: len(datos) // 4 * 4])

    def _sector(self, numero: int) -> bytes:
        desde = (numero + 1) * self.sector
        trozo = self.todo[desde : desde + self.sector]
        if not trozo:
            raise NoEsWord
        return trozo.ljust(self.sector, b"\0")

    def _cadena(self, numero: int) -> bytes:
        trozos = []
        while numero < FIN:
            if len(trozos) > self.cuantos or numero >= len(self.fat):
                raise NoEsWord
            trozos.append(self._sector(numero))
            numero = self.fat[numero]
        return b"".join(trozos)

    def parte(self, nombre: str) -> bytes:
        if nombre not in self.partes:
            raise NoEsWord
        numero, largo = self.partes[nombre]
        if largo >= self.corte:
            return self._cadena(numero)[:largo]
        trozos = []
        while numero < FIN:
            if len(trozos) > len(self.fat_chica) or numero >= len(self.fat_chica):
                raise NoEsWord
            trozos.append(self.chicos[numero * self.chico : (numero + 1) * self.chico])
            numero = self.fat_chica[numero]
        return b"".join(trozos)[:largo]


def _pedazos(clx: bytes) -> tuple[bytes, int]:
    """La tabla que dice dónde está cada pedazo del texto, y cuántos son."""
    desde = 0
    while desde < len(clx) and clx[desde] == 1:
        desde += 3 + struct.unpack_from("<H", clx, desde + 1)[0]
    if desde >= len(clx) or clx[desde] != 2:
        raise NoEsWord
    largo = struct.unpack_from("<I", clx, desde + 1)[0]
    tabla = clx[desde + 5 : desde + 5 + largo]
    return tabla, (len(tabla) - 4) // 12


# Sus celdas, sus saltos, el guion que no corta y el que sólo se ve si corta.
_DE_WORD = str.maketrans({"\x07": "\t", "\r": "\n", "\x0b": "\n", "\x0c": "\n", "\x1e": "-", "\x1f": None, "\xa0": " "})


def _limpio(texto: str) -> str:
    # De un campo (el número de página, una liga) se ve lo de en medio, no con qué se calcula.
    texto = re.sub(r"\x13[^\x13\x14\x15]*\x14?([^\x13\x14\x15]*)\x15", r"\1", texto)
    texto = texto.translate(_DE_WORD)
    return re.sub(r"\n{3,}", "\n\n", re.sub(r"[ \t]+\n", "\n", sin_invisibles(texto))).strip() + "\n"


def texto_de(documento: bytes) -> str:
    try:
        archivo = _Archivo(documento)
        letras = archivo.parte("WordDocument")
        firma, banderas = struct.unpack_from("<H8xH", letras)
        if firma != 0xA5EC or banderas & 0x0100:
            raise NoEsWord
        tabla = archivo.parte("1Table" if banderas & 0x0200 else "0Table")
        cuantas = struct.unpack_from("<I", letras, 0x4C)[0]
        donde, largo = struct.unpack_from("<2I", letras, 0x01A2)
        pedazos, n = _pedazos(tabla[donde : donde + largo])
        lugares = struct.unpack_from(f"<{n + 1}I", pedazos)
        partes = []
        for i in range(n):
            # Después de las del texto vienen las de notas y encabezados.
            hasta = min(lugares[i + 1], cuantas)
            if hasta <= lugares[i]:
                continue
            fc = struct.unpack_from("<I", pedazos, 4 * (n + 1) + 8 * i + 2)[0]
            desde, cabe = fc & 0x3FFFFFFF, hasta - lugares[i]
            if fc & 0x40000000:
                partes.append(letras[desde // 2 : desde // 2 + cabe].decode("cp1252", "replace"))
            else:
                partes.append(letras[desde : desde + 2 * cabe].decode("utf-16-le", "replace"))
        return _limpio("".join(partes))
    except (struct.error, OverflowError, MemoryError):
        raise NoEsWord from None
