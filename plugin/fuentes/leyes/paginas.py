"""Leer una página oficial: sus renglones y a dónde llevan sus ligas. Nunca se corre ni se abre nada de ella."""

import re
import unicodedata
from email.message import Message
from html import unescape

from expediente.dias import MESES

_FECHA = re.compile(r"\b(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})\b")
_AL_REVES = re.compile(r"\b(\d{4})-(\d{1,2})-(\d{1,2})\b")
# «1o. de abril de 2024», «1-abr-2024».
_EN_LETRAS = re.compile(
    rf"\b(\d{{1,2}})(?:o|º|°)?\.?[ /-]+(?:de )?({'|'.join(mes[:3] for mes in MESES)})[a-z]*\.?[ /-]+(?:del? )?(\d{{4}})\b"
)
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
    return [(unescape(uno or otro or solo).strip(), sin_marcas(dice)) for uno, otro, solo, dice in _LIGA.findall(html)]


def fechas(texto: str) -> set[str]:
    """Todas las que dice, con números o con letras."""
    cortos = [mes[:3] for mes in MESES]
    dichas = [
        *_FECHA.findall(texto),
        *((dia, mes, ano) for ano, mes, dia in _AL_REVES.findall(texto)),
        *((dia, cortos.index(mes) + 1, ano) for dia, mes, ano in _EN_LETRAS.findall(plano(texto))),
    ]
    return {
        f"{ano}-{int(mes):02}-{int(dia):02}" for dia, mes, ano in dichas if 1 <= int(dia) <= 31 and 1 <= int(mes) <= 12
    }


def ultima_fecha(texto: str) -> str | None:
    return max(fechas(texto), default=None)


def es_pdf(contenido: bytes) -> bool:
    """Entero, con su final."""
    return contenido[:1024].lstrip().startswith(b"%PDF-") and b"%%EOF" in contenido[-2048:]
