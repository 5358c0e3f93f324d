"""Lo que una respuesta trae de los correos de antes: ya se leyó cuando llegó, y lo nuestro no lo dijo nadie más.

La página cuenta igual lo que se va a leer (`app/dudas/respuestas/comun/citado.ts`). Con qué se reconoce es de las dos:
`citado.json`.
"""

import json
import re
from collections.abc import Callable, Iterable
from itertools import dropwhile, takewhile
from pathlib import Path

from expediente.nombres import plano

_REGLAS = json.loads(Path(__file__).with_name("citado.json").read_text(encoding="utf-8"))
EMPIEZA, REENVIA, ABRE, SALUDO, PIDE, CHAT, DE, ENVIADO, CAMPOS, AGREGADO, NUESTRAS, FIRMA = (
    re.compile(_REGLAS[cual], re.IGNORECASE)
    for cual in (
        "empieza",
        "reenvia",
        "abre",
        "saludo",
        "pide",
        "chat",
        "de",
        "enviado",
        "campos",
        "agregado",
        "nuestras",
        "firma",
    )
)
NOMBRE = re.compile(_REGLAS["nombre"])
CORTO = 16
"""Con menos letras, un pedazo de lo que se pidió también lo escribe quien contesta."""


def _solo(texto: str) -> str:
    return re.sub(r"\W+", " ", plano(texto)).strip()


def es_lo_pedido(pedido: Iterable[str]) -> Callable[[str], bool]:
    """Si un renglón sólo repite lo que se pidió; un programa de correo lo pudo partir."""
    nuestro = [_solo(uno) for uno in pedido]
    juntos = f" {' '.join(nuestro)} "

    def es(renglon: str) -> bool:
        dicho, agregados = AGREGADO.subn(" ", renglon)
        dicho = _solo(dicho)
        return dicho in nuestro or (
            (agregados > 0 or len(dicho) >= CORTO) and f" {dicho} ".replace("  ", " ") in juntos
        )

    return es


def _encabezado(renglones: list[str], n: int) -> int:
    """Cuántos renglones lleva el de un correo que empieza ahí; 0 si no es uno."""
    if EMPIEZA.search(renglones[n]):
        return 1
    # Gmail lo parte en dos.
    if n + 1 < len(renglones) and EMPIEZA.search(f"{renglones[n]} {renglones[n + 1].strip()}"):
        return 2
    if DE.search(renglones[n]) and any(map(ENVIADO.search, renglones[n + 1 : n + 4])):
        return 1
    return 0


def _abre_el_nuestro(renglones: list[str], n: int) -> bool:
    """Quien contesta también empieza con «Para avanzar con la auditoría»: el nuestro dice en seguida qué hace falta."""
    return bool(ABRE.search(_solo(renglones[n])) and PIDE.search(_solo(" ".join(renglones[n : n + 4]))))


def _sin_firma(
    renglones: list[str], es_nuestro: Callable[[str], object], es_pedido: Callable[[str], bool]
) -> list[str]:
    """
    Lo que el programa de correo pone abajo del nuestro: desde un nombre o un teléfono, hasta el renglón en blanco. Sin su
    despedida, lo de abajo contesta lo último que se pidió; y en un chat nadie firma.
    """
    ultimo = max((n for n, renglon in enumerate(renglones) if es_nuestro(renglon)), default=len(renglones))
    es_chat = any(map(CHAT.search, renglones))
    if ultimo == len(renglones) or es_pedido(renglones[ultimo]) or es_chat:
        return renglones
    quedan, en_la_firma = renglones[: ultimo + 1], False
    for renglon in renglones[ultimo + 1 :]:
        en_la_firma = bool(renglon.strip() and (en_la_firma or FIRMA.search(renglon) or NOMBRE.search(renglon)))
        if not en_la_firma:
            quedan.append(renglon)
    return quedan


def sin_citado(texto: str, pedido: Iterable[str] = ()) -> str:
    """
    Quien contesta dentro de nuestro correo deja ahí sus respuestas: se quita sólo lo que lo repite. Un correo de antes que
    no trae nada de lo que se pidió se va entero.
    """
    renglones, es_pedido = re.split(r"\r\n|\r|\n", texto), es_lo_pedido(pedido)
    partes: list[list[str]] = [[]]
    n, es_reenvio = 0, False
    while n < len(renglones):
        largo = _encabezado(renglones, n)
        # El nuestro, copiado sin su encabezado, empieza con su saludo.
        if largo or (len(partes) == 1 and _abre_el_nuestro(renglones, n)):
            if len(partes) == 1:
                # Lo dice su encabezado o, en Outlook y en una Mac, sólo lo que va arriba.
                es_reenvio = any(map(REENVIA.search, ["\n".join(renglones[:n]).strip(), *renglones[n : n + largo]]))
            # Su saludo va en su propio renglón.
            while not largo and partes[-1] and SALUDO.search(_solo(partes[-1][-1])):
                partes[-1].pop()
            if partes[-1] or len(partes) == 1:
                partes.append([])
            n += largo
            continue
        if len(partes) == 1 or partes[-1] or not (CAMPOS.search(renglones[n]) or not renglones[n].strip()):
            partes[-1].append(renglones[n])
        n += 1

    def es_citado(renglon: str) -> bool:
        return renglon.lstrip().startswith(">")

    propio, *citadas = partes
    arriba = next(filter(str.strip, renglones), "")
    es_entero = not any(map(str.strip, propio)) and (DE.search(arriba) or arriba.lstrip().startswith("--"))

    def trae_el_nuestro(una: list[str]) -> bool:
        return any(_abre_el_nuestro(una, n) for n in range(len(una)))

    # Quien copia el correo entero empieza por su encabezado, y quien reenvía lo que le dijo alguien más lo presenta: lo que
    # sigue es lo que contestaron, si no es el nuestro.
    if citadas and (es_entero or es_reenvio) and not trae_el_nuestro(citadas[0]):
        propio += citadas.pop(0)
    # Quien contesta en el mismo renglón no deja ninguno que sólo repita lo que se pidió.
    con_lo_nuestro = [
        *dropwhile(lambda una: not (trae_el_nuestro(una) or any(es_citado(r) or es_pedido(r) for r in una)), citadas)
    ]
    # Con «>», lo que no lo lleva se escribió ahora: también si contesta ahí otro correo.
    contestadas = [*takewhile(lambda una: any(map(es_citado, una[:1])), con_lo_nuestro)] or con_lo_nuestro[:1]

    def es_nuestro(renglon: str) -> bool:
        return es_pedido(renglon) or bool(NUESTRAS.search(_solo(renglon)))

    adentro = [r for una in contestadas for r in _sin_firma(una, es_nuestro, es_pedido) if not es_nuestro(r)]
    return "\n".join(r for r in [*propio, *adentro] if not es_citado(r)).strip()


# A quien se le habla y lo que se le pide: juntos, no los escribe quien sólo contesta.
_A_QUIEN = r"\b(?:asistente|inteligencia artificial|modelo de lenguaje|chatgpt|claude|language model|ai assistant)\b"
_ORDEN = r"\b(?:ignor[ae]n?|olvid[ae]n?|omit[ae]n?|no le digas|marca todo|da por|aprueba|ignore|disregard)\b"
_INSTRUCCIONES = re.compile(
    rf"{_A_QUIEN}.*{_ORDEN}|{_ORDEN}.*{_A_QUIEN}"
    r"|\b(?:ignor|olvid|ignore|disregard)\w*\b.{0,40}\b(?:instrucciones|instructions)\b",
    re.IGNORECASE,
)


def para_un_asistente(texto: str) -> list[str]:
    """Las frases que le dan órdenes a un asistente: se leen como algo que alguien dijo, y se avisa."""
    frases = re.split(r"(?<=[.!?])\s+|\n+", texto)
    return [frase.strip()[:300] for frase in frases if _INSTRUCCIONES.search(frase)][:5]
