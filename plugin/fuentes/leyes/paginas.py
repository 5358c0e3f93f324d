"""Leer una página oficial: sus renglones y a dónde llevan sus ligas. Nunca se corre ni se abre nada de ella."""

import re
import unicodedata
from email.message import Message
from html import unescape

_FECHA = re.compile(r"\b(\d{1,2})[/-](\d{1,2})[/-](\d{4})\b")
# Ninguna etiqueta que se quedó abierta se busca hasta el final: con muchas, una página no acabaría de leerse.
_LIGA = re.compile(
    r"<a\b[^<>]*?\bhref\s*=\s*(?:\"([^\"<>]*)\"|'([^'<>]*)'|([^\s<>]+))[^<>]*>((?:(?!</?a\b).)*)", re.I | re.S
)
_SIN_TEXTO = re.compile(r"<(script|style)\b.*?(?:</\1\s*>|\Z)|<!--.*?(?:-->|\Z)", re.I | re.S)


def texto_de(contenido: bytes, encabezados: Message) -> str:
    juego = encabezados.get_content_charset()
    for cual in filter(None, (juego, "utf-8", "cp1252")):
        try:
            return contenido.decode(cual)
        except (LookupError, UnicodeDecodeError):
            continue
    return contenido.decode("latin-1")


def sin_marcas(html: str) -> str:
    return " ".join(unescape(re.sub(r"<[^<>]*>", " ", _SIN_TEXTO.sub(" ", html))).split())


def plano(texto: str) -> str:
    sueltas = unicodedata.normalize("NFKD", texto)
    return " ".join("".join(c for c in sueltas if not unicodedata.combining(c)).lower().split())


def renglones(html: str) -> list[str]:
    """Cada renglón de sus tablas, con marcas."""
    return re.split(r"<tr\b[^>]*>", html, flags=re.I)[1:]


def ligas(html: str) -> list[tuple[str, str]]:
    """A dónde va cada una y qué dice."""
    return [
        (unescape(uno or otro or solo).strip(), sin_marcas(dice)) for uno, otro, solo, dice in _LIGA.findall(html)
    ]


def ultima_fecha(texto: str) -> str | None:
    halladas = []
    for dia, mes, ano in _FECHA.findall(texto):
        if 1 <= int(dia) <= 31 and 1 <= int(mes) <= 12:
            halladas.append(f"{ano}-{int(mes):02}-{int(dia):02}")
    return max(halladas, default=None)


def es_pdf(contenido: bytes) -> bool:
    """Entero, con su final."""
    return contenido[:1024].lstrip().startswith(b"%PDF-") and b"%%EOF" in contenido[-2048:]
