"""Lo que es una lista se junta uno por uno: las cuentas de un área y los pasos de un papel.

    {"valor": {"clave": "500", …, "cuentas": […]}, "cuando": …, "de": …, "vio": {…},
     "partes": {"1102": {"valor": {"cuenta": "1102 Bancos", …}, "desde": [cuándo, de qué compu]}}, "orden": ["1102"]}

Lo que dos agregan a la vez se queda todo. Lo que alguien quita sigue en `partes`, sin valor: así no regresa con lo de otra compu
que todavía no lo sabía. Lo que deja una versión de antes no trae nada de esto, y cuenta como recién agregado.
"""

import re
from collections import Counter
from typing import Any

from equipo.en_comun import versiones
from equipo.en_comun.versiones import Version
from expediente import cuentas
from expediente.nombres import plano

Partes = dict[str, dict[str, Any]]
_CAMPOS = {"rubro": "cuentas", "papel": "procedimientos"}


def _campo(lugar: str, *valores: Any) -> str:
    """Vacío si eso no lleva una lista; un papel que salió del alcance, tampoco."""
    son = all(isinstance(uno, dict) and "fuera" not in uno for uno in valores)
    return _CAMPOS.get(lugar.partition("/")[0], "") if son else ""


_NUMERO = re.compile(r"[\d.\-]+(?:\s+\d[\d.\-]*)*(?=\s|$)")


def _dicha(uno: Any) -> str:
    return plano(str(uno["cuenta"] if isinstance(uno, dict) else uno))


def _lista(campo: str, valor: dict[str, Any]) -> dict[str, Any]:
    """
    Una cuenta es su número, como “1102” o “1102 01”, aunque cada quien le diga de otro modo. A las que llevan el mismo las
    distingue todo lo que dicen.
    """
    lista = cuentas.del_rubro(valor) if campo == "cuentas" else [str(uno) for uno in valor.get(campo) or []]
    dichas = [*map(_dicha, lista)]
    numeros = [numero[0] if (numero := _NUMERO.match(dicha)) else dicha for dicha in dichas]
    veces = Counter(numeros)
    return {
        numero if veces[numero] < 2 else dicha: uno for numero, dicha, uno in zip(numeros, dichas, lista, strict=True)
    }


def _sana(campo: str, una: Any) -> bool:
    if not isinstance(una, dict) or [type(uno) for uno in una.get("desde") or ()] != [str, str]:
        return False
    dice = una.get("valor")
    return dice is None or (bool(cuentas.del_rubro({campo: [dice]})) if campo == "cuentas" else isinstance(dice, str))


def de(lugar: str, version: Version) -> Partes:
    if not (campo := _campo(lugar, version["valor"])):
        return {}
    suyas = version.get("partes")
    if isinstance(suyas, dict) and all(_sana(campo, una) for una in suyas.values()):
        return suyas
    desde = [version["cuando"], version["de"]]
    return {cual: {"valor": uno, "desde": desde} for cual, uno in _lista(campo, version["valor"]).items()}


def con_las_suyas(lugar: str, mia: Version, antes: Partes) -> Version:
    """La que se acaba de hacer aquí, con lo que agregó y lo que quitó de lo que se veía."""
    if not (campo := _campo(lugar, mia["valor"])):
        return mia
    desde = [mia["cuando"], mia["de"]]
    hay = _lista(campo, mia["valor"])
    nuevas = {
        cual: {"valor": uno, "desde": desde} for cual, uno in hay.items() if antes.get(cual, {}).get("valor") != uno
    }
    quitadas = {
        cual: {"valor": None, "desde": desde}
        for cual, una in antes.items()
        if cual not in hay and una["valor"] is not None
    }
    return {**mia, "partes": {**antes, **nuevas, **quitadas}, "orden": [*hay]}


def _la_abrieron(version: Version) -> bool:
    valor = version["valor"]
    return isinstance(valor, dict) and valor.get("abierta") == "final" and bool(valor.get("abrio"))


def de_una_danada(lugar: str, valor: Any, antes: Partes) -> Partes:
    """La lista regresó a como estaba: lo que le falta no lo quitó nadie, y lo que ya se había quitado no lo agregó nadie otra vez."""
    hay = _lista(campo, valor) if (campo := _campo(lugar, valor)) else {}
    return {
        cual: {"valor": hay[cual], "desde": ["", ""]} if una["valor"] is None else una
        for cual, una in antes.items()
        if cual in hay
    }


def la_que_vale(lugar: str, una: Version, otra: Version) -> Version:
    """La más nueva, con lo de las dos en su lista. Todas las compus llegan a la misma, les llegue como les llegue."""
    vale = versiones.la_que_vale(una, otra)
    if lugar == "visitas/abierta" and _la_abrieron(una) != _la_abrieron(otra):
        # La final que alguien abrió no la cierra nadie: quien dice otra cosa todavía no lo sabía.
        return una if _la_abrieron(una) else otra
    campo = _campo(lugar, una["valor"], otra["valor"])
    if not campo:
        return vale
    suyas, de_otra = de(lugar, una), de(lugar, otra)
    juntas = {
        cual: max((p[cual] for p in (suyas, de_otra) if cual in p), key=_desde) for cual in sorted(suyas | de_otra)
    }
    orden = vale.get("orden")
    orden = orden if isinstance(orden, list) else [*_lista(campo, vale["valor"])]
    demas = sorted(juntas.keys() - {*orden}, key=lambda cual: (_desde(juntas[cual]), cual))
    # La que otra compu distingue de otro modo, porque ahí lleva sola ese número, es la misma: va como se dijo al último.
    vivas = sorted(
        (cual for cual, parte in juntas.items() if parte["valor"] is not None), key=lambda cual: _desde(juntas[cual])
    )
    ultimas = {_dicha(juntas[cual]["valor"]): cual for cual in vivas}.values()
    estan = [juntas[cual]["valor"] for cual in (*orden, *demas) if cual in ultimas]
    valor = {**{c: v for c, v in vale["valor"].items() if c != campo}, **({campo: estan} if estan else {})}
    return {**vale, "valor": valor, "partes": juntas, "orden": orden}


def _desde(una: dict[str, Any]) -> tuple[list[str], str]:
    # A la misma hora, todas escogen la misma.
    return una["desde"], str(una["valor"])


def se_perdio(lugar: str, mia: Version, otra: Version) -> bool:
    """Si con `otra` deja de valer algo que ésta decidió sin que alla lo supieran."""
    campo = _campo(lugar, mia["valor"], otra["valor"])
    if not campo:
        return versiones.se_perdio(mia, otra)
    lo_demas = ({**una, "valor": {c: v for c, v in una["valor"].items() if c != campo}} for una in (mia, otra))
    if versiones.se_perdio(*lo_demas):
        return True
    alla, sabian = de(lugar, otra), otra["vio"].get(mia["de"], "")
    agregue = ((cual, una) for cual, una in de(lugar, mia).items() if una["desde"] == [mia["cuando"], mia["de"]])
    return any(
        cual in alla
        and alla[cual]["valor"] != una["valor"]
        and _desde(alla[cual]) > _desde(una)
        and sabian < una["desde"][0]
        for cual, una in agregue
    )
