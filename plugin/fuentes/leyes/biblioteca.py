"""
Cómo se guarda la biblioteca. Cada norma conserva todas sus versiones, y `INDICE.json` dice cuál está vigente:

    INDICE.json                     {"normas": {"leyes/lisr": {nombre, corto, url, reforma, archivo, …}}}
    leyes/lisr/2024-04-01.txt       el texto de esa versión
    estados/huecos.json             las leyes de los estados que pueden ir atrasadas
    novedades/2026-12-23.md         qué cambió ese día
    novedades/del_dia.json          lo que va en la nota de hoy

Un documento entra al índice hasta que está entero en el disco: si algo lo corta, se queda el de antes.
"""

import hashlib
import re
from datetime import date
from pathlib import Path
from typing import Any

from expediente.archivos import escribir, escribir_json, leer_si_sirve
from expediente.tiempos import ahora
from fuentes.leyes.novedades import Novedad, Novedades

ARTICULO = re.compile(
    r"^[ \t]*art[íi]culo[ \t]+((?:\d+|[úu]nico)(?:[ \t]*[oº°]\.?)?(?:[ \t]*-[ \t]*[A-Z]\b)?"
    r"(?:[ \t]+(?:bis|ter|qu[áa]ter|quinquies|sexies)\b)?)",
    re.IGNORECASE | re.MULTILINE,
)
CUANTOS = 12


def articulos(texto: str) -> dict[str, str]:
    """Lo que dice cada artículo. Los transitorios repiten números: cada uno va con su vez."""
    partes = ARTICULO.split(texto)
    hallados: dict[str, str] = {}
    for numero, dice in zip(partes[1::2], partes[2::2], strict=True):
        numero = re.sub(r"\s*-\s*", "-", re.sub(r"[oº°]\.?$", "", numero.strip())).strip()
        veces = 1
        while (clave := numero if veces == 1 else f"{numero} ({veces})") in hallados:
            veces += 1
        hallados[clave] = " ".join(dice.split())
    return hallados


def _enumerar(numeros: list[str]) -> str:
    mas = len(numeros) - CUANTOS
    vistos = numeros[:CUANTOS] + ([f"{mas} más"] if mas > 0 else [])
    return vistos[0] if len(vistos) == 1 else f"{', '.join(vistos[:-1])} y {vistos[-1]}"


def que_cambio(antes: str, despues: str) -> str:
    """En una frase, los artículos que ya dicen otra cosa."""
    viejos, nuevos = articulos(antes), articulos(despues)
    frases = []
    for uno, varios, cuales in (
        (
            "Cambió el artículo",
            "Cambiaron los artículos",
            [n for n in nuevos if n in viejos and nuevos[n] != viejos[n]],
        ),
        ("Se agregó el artículo", "Se agregaron los artículos", [n for n in nuevos if n not in viejos]),
        ("Ya no está el artículo", "Ya no están los artículos", [n for n in viejos if n not in nuevos]),
    ):
        # Los que se repiten son de los transitorios, que cada reforma trae.
        cuales = [n for n in cuales if "(" not in n]
        if cuales:
            frases.append(f"{uno if len(cuales) == 1 else varios} {_enumerar(cuales)}.")
    return " ".join(frases)


class Biblioteca:
    def __init__(self, base: Path) -> None:
        self.base = base
        self.bajados = 0
        self.novedades = Novedades(base / "novedades", date.today())
        self.indice: dict[str, Any] = leer_si_sirve(base / "INDICE.json", {})
        for parte in ("normas", "vistas"):
            if not isinstance(self.indice.get(parte), dict):
                self.indice[parte] = {}

    @property
    def normas(self) -> dict[str, dict[str, Any]]:
        return self.indice["normas"]

    @property
    def vistas(self) -> dict[str, Any]:
        """Hasta dónde se llegó en lo que se lee por partes."""
        return self.indice["vistas"]

    def esta(self, clave: str, **como: Any) -> bool:
        """Esa versión ya está aquí, entera."""
        suya = self.normas.get(clave)
        if not suya or any(suya.get(campo) != valor for campo, valor in como.items()):
            return False
        try:
            return (self.base / suya["archivo"]).stat().st_size == suya["bytes"]
        except (OSError, KeyError, TypeError):
            return False

    def es_la_misma(self, clave: str, documento: bytes) -> bool:
        """Dice lo que ya decía."""
        return self.normas.get(clave, {}).get("sha256") == hashlib.sha256(documento).hexdigest()

    def texto(self, clave: str) -> str | None:
        archivo = self.normas.get(clave, {}).get("archivo", "")
        try:
            return (self.base / archivo).read_text(encoding="utf-8") if archivo.endswith(".txt") else None
        except (OSError, ValueError):
            return None

    def poner(self, clave: str, version: str, ext: str, contenido: bytes, novedad: Novedad, **datos: Any) -> None:
        """La `novedad` cuenta si dice algo que no decía. La clave y la versión son de aquí, nunca de una página."""
        archivo = f"{clave}/{version}{ext}"
        if not self.base.joinpath(archivo).resolve().is_relative_to(self.base.resolve()):
            raise ValueError(archivo)
        escribir(self.base / archivo, contenido)
        if not self.es_la_misma(clave, contenido):
            # Antes de que quede en el índice: si algo lo corta, la siguiente revisión la halla otra vez.
            self.novedades.anotar(novedad)
        self.normas[clave] = {
            **datos,
            "archivo": archivo,
            "bytes": len(contenido),
            "sha256": hashlib.sha256(contenido).hexdigest(),
            "bajada": ahora(),
        }
        self.bajados += 1
        self.guardar()

    def guardar(self) -> None:
        self.indice["actualizada"] = ahora()
        escribir_json(self.base / "INDICE.json", self.indice)

    def ocupa(self) -> int:
        return sum(uno.stat().st_size for uno in self.base.rglob("*") if uno.is_file() and "mias" not in uno.parts)

    def podar(self, hoy: date) -> dict[str, int]:
        """De la RMF, lo que dejó de estar vigente hace más de diez años."""
        quitadas, bytes_ = 0, 0
        for clave in [una for una in self.normas if re.match(r"rmf/\d{4}/", una)]:
            if int(clave[4:8]) >= hoy.year - 10:
                continue
            suya = self.normas.pop(clave)
            self.guardar()
            for archivo in (self.base / clave).glob("*"):
                archivo.unlink(missing_ok=True)
            quitadas, bytes_ = quitadas + 1, bytes_ + int(suya.get("bytes") or 0)
        return {"versiones": quitadas, "bytes": bytes_}
