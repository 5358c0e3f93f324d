"""Cómo se juntan las frases de una carta."""

from collections.abc import Sequence

VECES = ("primera", "segunda", "tercera", "cuarta", "quinta", "sexta")


def sin_punto(frase: str) -> str:
    return frase.strip().rstrip(".").rstrip()


def seguida(frase: str) -> str:
    """Para que siga dentro de otra frase: «La balanza» es «la balanza», pero «RFC» se queda."""
    return frase if frase[1:2].isupper() else frase[:1].lower() + frase[1:]


def enumerar(cosas: Sequence[str]) -> str:
    if len(cosas) < 2:
        return "".join(cosas)
    con_i = cosas[-1].lstrip("“").lower()
    e = con_i.startswith(("i", "í")) or (con_i.startswith("hi") and con_i[2:3] not in "aeiou")
    # Lo que ya trae comas se separa con punto y coma.
    coma = "; " if any("," in una for una in cosas) else ", "
    return f"{coma.join(cosas[:-1])}{';' if coma == '; ' else ''} {'e' if e else 'y'} {cosas[-1]}"


def por_vez(veces: int) -> str:
    return f"por {VECES[veces - 1]} vez" if veces <= len(VECES) else f"{veces} veces"
