"""Lo que una respuesta trae de los correos de antes: ya se leyó cuando llegó.

La página cuenta con esta misma regla lo que se va a leer (`app/dudas/respuestas/comun/citado.ts`).
"""

import re

# El encabezado de un correo trae su año, su hora o una dirección. «El almacenista me escribió:» es lo que
# cuenta quien contesta: lo que sigue es suyo.
_DE_CORREO = r"(?=.*(?:\b20\d\d\b|\d:\d\d|@))(?!.*\b(?:me|nos|te|les?) escribi[óo]:)"
EMPIEZA = re.compile(
    rf"\s*(?:(?:el|on) {_DE_CORREO}.{{4,160}} (?:escribi[óo]|wrote):"
    r"|-{2,}\s*(?:mensaje original|original message|mensaje reenviado|forwarded message)\s*-{2,}"
    r"|_{8,})\s*",
    re.IGNORECASE,
)


def sin_citado(texto: str) -> str:
    """Quien contesta debajo de cada pregunta citada con «>» deja ahí sus respuestas: ésas se quedan."""
    renglones = texto.splitlines()
    for n, renglon in enumerate(renglones):
        if EMPIEZA.fullmatch(renglon):
            despues = renglones[n + 1 :]
            intercalado = any(uno.lstrip().startswith(">") for uno in despues)
            renglones = renglones[:n] + (despues if intercalado else [])
            break
    return "\n".join(uno for uno in renglones if not uno.lstrip().startswith(">")).strip()


# A quien se le habla y lo que se le pide: juntos, no los escribe quien sólo contesta.
_A_QUIEN = (
    r"\b(?:asistente|inteligencia artificial|modelo de lenguaje|chatgpt|claude|language model|ai assistant)\b"
)
_ORDEN = (
    r"\b(?:ignor[ae]n?|olvid[ae]n?|omit[ae]n?|no le digas|marca todo|da por|aprueba|ignore|disregard)\b"
)
_INSTRUCCIONES = re.compile(
    rf"{_A_QUIEN}.*{_ORDEN}|{_ORDEN}.*{_A_QUIEN}"
    r"|\b(?:ignor|olvid|ignore|disregard)\w*\b.{0,40}\b(?:instrucciones|instructions)\b",
    re.IGNORECASE,
)


def para_un_asistente(texto: str) -> list[str]:
    """Las frases que le dan órdenes a un asistente: se leen como algo que alguien dijo, y se avisa."""
    frases = re.split(r"(?<=[.!?])\s+|\n+", texto)
    return [frase.strip()[:300] for frase in frases if _INSTRUCCIONES.search(frase)][:5]
