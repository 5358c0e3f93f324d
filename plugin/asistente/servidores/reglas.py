"""La guía con que trabaja el asistente, por apartados."""

import json
import re
from collections.abc import Iterator
from pathlib import Path

from asistente.servidores.protocolo import COORDINADOR, Datos, Servidor, texto
from cimientos import PLUGIN
from expediente import Falla, alta
from expediente.nombres import plano
from papeles import instructivos

SERVIDOR = Servidor("reglas", "Lee la guía antes de preparar una auditoría, hacer un papel o corregirlo.")


def _candidatos(pedido: str) -> Iterator[str]:
    """Los mensajes lo citan de varias formas: `C.4, punto 14`, `C.2 a C.4`, `J («Pausar al llegar…»)`."""
    buscado = re.sub(r"^(sistema\W*)?(apartado\W*)?", "", plano(pedido))
    yield buscado.strip("«»“”. ")
    yield from re.findall(r"[«“](.+?)[»”]", buscado)
    if clave := re.match(r"([a-z])(\.\d+)?(?=\W|$)(\s+[ay]\s)?", buscado):
        yield clave[1] if clave[3] else clave[1] + (clave[2] or "")
        yield clave[1]


def _indice(guia: str) -> str:
    """Con lo que trae cada uno: “J. Procesos” no dice que ahí está cómo se cierra la auditoría."""
    titulos = re.findall(r"^(#{2,3}) (.+)$", guia, re.MULTILINE)
    return "\n".join(f"{'  - ' if nivel == '###' else ''}{titulo}" for nivel, titulo in titulos)


def _hablan_de(guia: str, pedido: str) -> list[str]:
    """Los apartados que lo dicen adentro, aunque no se llamen así."""
    partes = re.split(r"^#{2,3} (.+)$", guia, flags=re.MULTILINE)
    return [titulo for titulo, texto in zip(partes[1::2], partes[2::2], strict=True) if plano(pedido) in plano(texto)]


def _con_clave(titulo: str) -> tuple[str | None, str]:
    """“C.2. Las marcas” son su clave y su nombre; no todos la llevan."""
    suya = re.match(r"([a-z](?:\.\d+)?)\. (?=.)", titulo)
    return (suya[1], titulo[suya.end() :]) if suya else (None, titulo)


def _apartado(guia: str, pedido: str) -> str | None:
    """Con todo lo que tenga adentro."""
    titulos = list(re.finditer(r"^(#{2,3}) (.+)$", guia, re.MULTILINE))
    for buscado in _candidatos(pedido):
        for i, hallado in enumerate(titulos):
            clave, nombre = _con_clave(plano(hallado[2]))
            if buscado == clave or (len(buscado) > 3 and (buscado in nombre or nombre in buscado)):
                sigue = (otro for otro in titulos[i + 1 :] if len(otro[1]) <= len(hallado[1]))
                fin = next(sigue, None)
                return guia[hallado.start() : fin.start() if fin else None].strip()
    return None


@SERVIDOR.herramienta(
    "Da un apartado de SISTEMA, la guía de cómo se trabaja una auditoría con Varemo. Sin apartado, da su índice.",
    {"apartado": texto("Su letra (“C”), su número (“C.4”) o unas palabras de su título")},
    roles=(COORDINADOR, "papel"),
    escribe=None,
)
def reglas_sistema(datos: Datos) -> str:
    glosario = json.loads((PLUGIN / "glosario.json").read_text(encoding="utf-8"))["terminos"]
    palabras = "; ".join(uno["termino"].lower() for uno in glosario)
    guia = (PLUGIN / "asistente" / "reglas" / "SISTEMA.md").read_text(encoding="utf-8").replace("{palabras}", palabras)
    indice = _indice(guia)
    if not datos.get("apartado"):
        return guia.split("\n## ")[0].strip() + "\n\n" + indice
    apartado = _apartado(guia, datos["apartado"])
    if apartado is None:
        suyos = "; ".join(_hablan_de(guia.replace(palabras, ""), datos["apartado"]))
        raise Falla(f"No hay ese apartado{f', pero se habla de eso en: {suyos}' if suyos else ''}. Están:\n{indice}")
    return apartado


@SERVIDOR.herramienta(
    "Da el instructivo de un papel: cómo se hace, paso a paso. Sin papel, dice de cuáles hay.",
    {"papel": texto("Su nombre, como va en el alcance")},
    roles=(COORDINADOR, "papel"),
    escribe=None,
)
def instructivo(datos: Datos) -> str:
    trabajo = alta.auditoria_de(Path.cwd())
    lista = "\n".join(instructivos.nombres(trabajo))
    if not datos.get("papel"):
        return lista
    if suyo := instructivos.para(trabajo, datos["papel"]):
        return suyo
    raise Falla(f"Ese papel no tiene instructivo. Si es el mismo con otro nombre, pídelo así:\n{lista}")
