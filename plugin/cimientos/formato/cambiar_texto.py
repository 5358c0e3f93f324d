"""Cambia unas frases de un documento de Word ya hecho y deja lo demás como estaba, con su letra y sus ligas."""

import re
from io import BytesIO
from os.path import commonprefix
from pathlib import Path
from typing import Any

from docx.oxml.ns import qn

from cimientos.formato.abrir import abrir_word
from cimientos.formato.citas_en_word import CITA
from cimientos.formato.preparo import es_suya
from expediente import Falla
from expediente.archivos import escribir
from expediente.nombres import sin_invisibles

# Como se lee al principio de una lista o de una cláusula; en su párrafo va aparte.
_VINETA = re.compile(r"^(?:(?:\d+(?:\.\d+)*|[a-zA-Z]|[ivxlcIVXLC]+)[.)]-?|\d+(?:\.\d+)+|\w+\.-|[-•])\s+")


def _dice(tramos: list[Any]) -> str:
    return "".join(t.text or "" for t in tramos)


def _los_que_dicen(parrafos: list[list[Any]], dice: str) -> list[list[Any]]:
    """También si ahí lleva letras que no se ven, como un guion que sólo sale al cortar la palabra: quien la copia no las trae."""
    if estan := [tramos for tramos in parrafos if dice in _dice(tramos)]:
        return estan
    estan = [tramos for tramos in parrafos if dice in sin_invisibles(_dice(tramos))]
    for tramo in estan[0] if len(estan) == 1 else ():
        tramo.text = sin_invisibles(tramo.text or "")
    return estan


def _cambiar(tramos: list[Any], dice: str, queda: str) -> None:
    """Sólo lo que es distinto: lo que sigue igual conserva su letra y su liga."""
    iguales = len(commonprefix([dice, queda]))
    al_final = len(commonprefix([dice[iguales:][::-1], queda[iguales:][::-1]]))
    desde = _dice(tramos).index(dice) + iguales
    hasta, nuevo, lleva = desde + len(dice) - iguales - al_final, queda[iguales : len(queda) - al_final], 0
    for tramo in tramos:
        dicho = tramo.text or ""
        a, b = max(desde - lleva, 0), min(hasta - lleva, len(dicho))
        lleva += len(dicho)
        if a < b or (nuevo and a == b and desde == hasta):
            tramo.text, nuevo = dicho[:a] + nuevo + dicho[b:], ""
            tramo.set("{http://www.w3.org/XML/1998/namespace}space", "preserve")


def _con_su_empresa(documento: Any, empresa: str) -> None:
    """Arriba de cada página dice la de cuando se escribió, y pudo cambiar de nombre."""
    for seccion in documento.sections:
        for parrafo in seccion.header.paragraphs:
            tramos = [*parrafo._p.iter(qn("w:t"))]
            suya, ejercicio, _ = _dice(tramos).partition(" · Ejercicio ")
            if ejercicio and suya != empresa:
                _cambiar(tramos, suya, empresa)


def _exigir_puro_texto(cambio: dict[str, Any], queda: str) -> None:
    """Una liga o unas negritas escritas como en `escribir_documento` se leerían tal cual en el papel."""
    if cambio.get("fuente") or CITA.search(queda) or re.search(r"\*\*[^*]+\*\*", queda):
        raise Falla(
            f"En un documento de Word aquí sólo cambia el texto: deja “{queda[:120]}” sin fuente, ligas ni asteriscos. Si tiene que abrir"
            " su documento, escribe el papel otra vez con `escribir_documento`, con lo demás igual."
        )


def cambiar(ruta: Path, cambios: list[Any], empresa: str, preparo: str = "") -> list[str]:
    """
    Cada cambio es `{celda: lo que dice hoy, valor: lo que queda}`. Contesta cómo quedó cada párrafo. `empresa`, como se llama hoy;
    `preparo`, con qué se firma.
    """
    documento = abrir_word(ruta)
    _con_su_empresa(documento, empresa)
    parrafos = [[*uno.iter(qn("w:t"))] for uno in documento.element.body.iter(qn("w:p"))]
    for tramos in parrafos if preparo else ():
        if es_suya(dicho := _dice(tramos)):
            _cambiar(tramos, dicho, preparo)
    quedaron = []
    for cambio in cambios:
        _exigir_puro_texto(cambio, str(cambio.get("valor") or ""))
        dichos = [str(cambio.get(campo) or "").strip() for campo in ("celda", "valor")]
        # El número de un título sí está en su párrafo: “2. Alcance”.
        for dice, queda in (dichos, [_VINETA.sub("", uno) for uno in dichos]):
            if estan := _los_que_dicen(parrafos, dice) if dice else []:
                break
        if len(estan) != 1 or _dice(estan[0]).count(dice) > 1:
            donde = "está en varios lugares: copia un tramo más largo"
            if not estan:
                donde = "no está así: copia un tramo de un solo párrafo o de una sola celda, tal cual"
            raise Falla(f"En “{ruta.name}”, “{dice[:120]}” {donde}.")
        _cambiar(estan[0], dice, queda)
        quedaron.append(_dice(estan[0]))
    hecho = BytesIO()
    documento.save(hecho)
    escribir(ruta, hecho.getvalue())
    return quedaron
