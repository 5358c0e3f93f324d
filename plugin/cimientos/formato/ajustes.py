"""Los ajustes que propone un papel, en su propia hoja: de ahí los junta el legajo.

    {"que": "La comisión de septiembre no está registrada", "cargo": "7101 Gastos financieros",
     "abono": "1102-01 Banco Uno", "importe": 580, "utilidad": "baja", "cliente": "acepta",
     "fuente": {"documento": "Estado de cuenta.pdf", "lugar": "día 30"}}

`importe` puede ser una fórmula hacia el renglón en que se halló la diferencia: cuenta de cuánto es, no su signo. Sin `cliente`, falta platicarlo con él.

Del que el cliente aceptó sólo una parte, su celda dice cuánto («Aceptó $200,000.00»), y se lee como dos: esa parte, y la que no.
"""

import re
from collections.abc import Iterator
from itertools import islice
from typing import Any, NamedTuple

from cimientos.formato.importes import como_numero
from expediente import Falla
from expediente.dinero import pesos
from expediente.nombres import plano

HOJA = "Ajustes propuestos"
COLUMNAS = ("Qué se propone", "Cargo a", "Abono a", "Importe", "Cambia la utilidad", "El cliente")
UTILIDAD = {"sube": "=ABS(D{fila})", "baja": "=-ABS(D{fila})", "igual": None}
CLIENTE = {"acepta": "Lo aceptó", "no_acepta": "No lo aceptó", "falta": "Falta platicarlo"}
ANTES = 40
"""En cuántos renglones tienen que salir sus títulos."""
_SON_SUYOS = "_Varemo_ajustes"
_SOLO_AQUI = (0, 4)
"""Los que no lleva otra tabla, como una de pólizas."""
_TOTAL = re.compile(r"(?:sub ?|gran )?total(?:es)?\b|sumas?\b")
_UNA_PARTE = "Aceptó $200,000.00, si fue sólo una parte"
_ACEPTA = "(lo )?(acepto|acepta|aceptaron|aceptado)"
_EN_PARTE = re.compile(
    rf"(si,? )?{_ACEPTA}( en parte| parcialmente| solo| por|[:,])* (?P<cuanto>\$? ?\d[\d,]*(\.\d+)?)( de \$[\d,.]+)?"
)
_NO_ACEPTA = f"(no,? )?no {_ACEPTA}|(lo )?(rechazo|rechaza|rechazaron|rechazado)"
_SE_DICE = {"acepta": f"si|(si,? )?{_ACEPTA}", "no_acepta": f"no|{_NO_ACEPTA}", "falta": "falta( .+)?"}
_CON_SU_PORQUE = re.compile(rf"({_NO_ACEPTA})( porque\b| ?[-:;,.(])(?!.*\b(todavia|aun|pero|solo|acept\w*)\b)")


def _sin_signo(importe: Any) -> Any:
    """La diferencia de donde sale puede ir en contra; lo que se corrige lo dicen su cargo y su abono."""
    if not isinstance(importe, dict):
        valor = como_numero(importe, es_importe=True)
        return abs(valor) if isinstance(valor, int | float) else valor
    if isinstance(formula := importe.get("formula"), str):
        return {**importe, "formula": re.sub(r"^=?(.+)$", r"=ABS(\1)", formula, flags=re.DOTALL)}
    return {**importe, "valor": _sin_signo(importe.get("valor"))}


def _celdas(ajuste: Any) -> list[Any]:
    if not isinstance(ajuste, dict) or not all(ajuste.get(campo) for campo in ("que", "cargo", "abono", "importe")):
        raise Falla("Cada ajuste dice qué se propone, a qué cuenta va el cargo, a cuál el abono y su importe.")
    utilidad, cliente = ajuste.get("utilidad"), _como_se_dice(ajuste.get("cliente"))
    if utilidad not in UTILIDAD or cliente is None:
        raise Falla(
            f"En un ajuste, “utilidad” es sube, baja o igual, y “cliente” es acepta, no_acepta, falta o {_UNA_PARTE}."
        )
    cambia = UTILIDAD[utilidad] and {"formula": UTILIDAD[utilidad]}
    return [ajuste["que"], ajuste["cargo"], ajuste["abono"], _sin_signo(ajuste["importe"]), cambia, cliente]


def hoja(ajustes: Any) -> dict[str, Any]:
    """Como las demás hojas de un papel."""
    if not isinstance(ajustes, list):
        raise Falla("Los ajustes van en una lista.")
    sumas = [{"formula": f"=SUM({letra}{{primera}}:{letra}{{ultima}})"} for letra in "DE"]
    return {
        "nombre": HOJA,
        "columnas": list(COLUMNAS),
        "renglones": [{"celdas": _celdas(uno), "fuente": uno.get("fuente")} for uno in ajustes],
        "total": ["Total", None, None, *sumas, None],
        "son_suyos": True,
    }


def anotar_que_son_suyos(hoja: Any) -> None:
    """En un nombre escondido, que sigue a la hoja aunque alguien le agregue columnas o la llame de otro modo."""
    # Sólo quien escribe un libro lo carga.
    from openpyxl.utils import quote_sheetname
    from openpyxl.workbook.defined_name import DefinedName

    nombres, lugar = hoja.parent.defined_names, f"{quote_sheetname(hoja.title)}!$A$1:$Z$99"
    if ya := nombres.get(_SON_SUYOS):
        ya.attr_text = lugar
    else:
        # Cada versión de la biblioteca los guarda a su modo.
        (nombres.add if hasattr(nombres, "add") else nombres.append)(
            DefinedName(_SON_SUYOS, attr_text=lugar, hidden=True)
        )


class _Tabla(NamedTuple):
    hoja: Any
    titulos: int
    """Su renglón."""
    columnas: list[int]
    """Dónde quedó cada una de `COLUMNAS`, desde 0."""
    son_suyos: bool
    """Varemo la escribió con los que propone el papel."""


def _sus_columnas(fila: tuple[Any, ...], son_suyos: bool = False) -> list[int] | None:
    """Si son sus títulos, aunque alguien les haya metido una columna o le haya cambiado el nombre a un par."""
    dichos = [plano(uno or "") for uno in fila]
    halladas = {n: dichos.index(suyo) for n, suyo in enumerate(map(plano, COLUMNAS)) if suyo in dichos}
    # La que dice de qué papel es cada uno junta los de otros, que ya cuentan allá; salvo que esa columna se la hayan puesto después.
    if (
        len(halladas) < len(COLUMNAS) - 2
        or halladas.keys().isdisjoint(_SOLO_AQUI)
        or ("papel" in dichos and not son_suyos)
    ):
        return None
    columnas: list[int] = []
    for n, suyo in enumerate(map(plano, COLUMNAS)):
        parecido = (
            c
            for c, dicho in enumerate(dichos)
            if max(suyo.split(), key=len) in dicho.split() and c not in halladas.values()
        )
        junto = columnas[-1] + 1 if columnas else max(0, halladas[min(halladas)] - min(halladas))
        columnas.append(halladas.get(n, next(parecido, junto)))
    return columnas


def _su_tabla(libro: Any) -> _Tabla | None:
    """En su hoja o, si ya se llama de otro modo, en la que la traiga."""
    anotada = getattr(libro.defined_names.get(_SON_SUYOS), "attr_text", None) or ""
    suya = anotada.rpartition("!")[0].strip("'").replace("''", "'")
    for hoja in sorted(libro.worksheets, key=lambda una: (una.title != suya, una.title != HOJA)):
        for fila, valores in enumerate(islice(hoja.iter_rows(values_only=True), ANTES), 1):
            if columnas := _sus_columnas(valores, hoja.title == suya):
                return _Tabla(hoja, fila, columnas, hoja.title == suya)
    return None


def leidos(libro: Any) -> Iterator[dict[str, Any]]:
    """De un libro ya hecho, cada ajuste con su renglón, como quedó aunque alguien lo haya corregido."""
    if (tabla := _su_tabla(libro)) is None:
        return
    donde = {} if tabla.hoja.title == HOJA else {"hoja": tabla.hoja.title}
    de_arriba, tras_el_total = None, False
    for fila, valores in islice(enumerate(tabla.hoja.iter_rows(values_only=True), 1), tabla.titulos, None):
        que, cargo, abono, importe, utilidad, cliente = (
            valores[n] if n < len(valores) else None for n in tabla.columnas
        )
        if _sus_columnas(valores, tabla.son_suyos):
            tras_el_total = False
        elif not (cargo and abono) and any(_TOTAL.match(plano(uno or "")) for uno in valores[: tabla.columnas[3]]):
            tras_el_total = True
        # Un renglón vacío o un subtítulo no acaban la tabla; y lo que dice sus cuentas es un ajuste, esté donde esté.
        elif (
            (cargo and abono)
            or ((cargo or abono) and (que or utilidad))
            or (que and importe and (cliente or not tras_el_total))
        ):
            de_arriba, importe = que or de_arriba, _sin_signo(importe)
            dichos = [de_arriba, cargo, abono, importe, _cuanto_cambia(utilidad, importe), cliente]
            yield from ({"fila": fila, **donde, "dice": uno} for uno in _por_respuesta(dichos))


def exigir_que_se_lea(pedida: dict[str, Any]) -> None:
    """Una hoja escrita con su nombre y otras columnas se vería en el papel, y no se juntaría; con otro nombre y las suyas, sí."""
    columnas, se_llama_asi = tuple(map(str, pedida["columnas"])), plano(pedida.get("nombre") or "") == plano(HOJA)
    if _sus_columnas(columnas) and (not se_llama_asi or any("papel" in plano(una).split() for una in columnas)):
        raise Falla(
            f"“{pedida.get('nombre')}” contaría como ajustes de este papel. Si lo son, di cada uno en “ajustes”; si son los de otros"
            " papeles o de otro año, ponle una columna que se llame sólo “Papel”."
        )
    # Ni con las suyas: junto a la de “ajustes” quedaría otra, y de un papel se lee una.
    if se_llama_asi and "papel" not in map(plano, columnas):
        raise Falla(
            f"Así no se leen los ajustes: quita “{HOJA}” de “hojas” y di cada uno en “ajustes”. Si sólo junta los de otros papeles,"
            " ponle la columna “Papel”."
        )


def exigir_que_se_rehaga(suya: Any) -> None:
    """La hoja que se llama como la de los ajustes: puede ser una del despacho, y otra puede tomar de sus renglones."""
    # Sólo aquí: el panel lee ajustes a cada rato, y no abre ningún libro.
    from cimientos.formato.celdas import celdas_de

    otras = (celda for hoja in suya.parent.worksheets if hoja is not suya for celda in celdas_de(hoja))
    la_citan = any(celda.data_type == "f" and HOJA.casefold() in str(celda.value).casefold() for celda in otras)
    if la_citan or COLUMNAS not in suya.iter_rows(max_col=len(COLUMNAS), values_only=True):
        por = "otra hoja toma de ella" if la_citan else "tiene otras columnas"
        raise Falla(
            f"La hoja “{suya.title}” no se puede hacer otra vez, porque {por}: escribe el papel completo con escribir_papel."
        )


def _cuanto_cambia(utilidad: Any, importe: Any) -> Any:
    """Quien agrega uno a mano puede escribir «Baja», sin su cifra."""
    signo = {"sube": 1, "aumenta": 1, "baja": -1, "disminuye": -1}.get(plano(utilidad or "").removeprefix("la "))
    return (
        signo * abs(importe) if signo and isinstance(importe, int | float) else como_numero(utilidad, es_importe=True)
    )


def _lo_que_acepto(cliente: object) -> float | None:
    """Cuánto, si sólo fue una parte."""
    hallado = _EN_PARTE.fullmatch(plano(cliente or "").rstrip("."))
    return float(re.sub(r"[$, ]", "", hallado["cuanto"])) if hallado else None


def _como_se_dice(cliente: object) -> str | None:
    """En su celda; None si no dice ninguna de las respuestas."""
    if acepto := _lo_que_acepto(cliente):
        return f"Aceptó {pesos(acepto)}"
    return CLIENTE.get(lo_que_dijo(cliente) or "")


def _por_respuesta(dichos: list[Any]) -> list[list[Any]]:
    """Con las palabras de siempre, aunque esa celda diga «Sí»: por ellas se suman."""
    *que, importe, utilidad, cliente = dichos
    # A mano se escribe también por qué no. Lo que puede ser que no todo, o que todavía no, no se adivina.
    if _CON_SU_PORQUE.match(plano(cliente or "")):
        cliente = CLIENTE["no_acepta"]
    acepto = _lo_que_acepto(cliente)
    if acepto is None or not isinstance(importe, int | float):
        return [[*que, importe, utilidad, CLIENTE.get(lo_que_dijo(cliente) or "", cliente)]]
    if acepto >= abs(importe):
        return [[*que, importe, utilidad, CLIENTE["acepta"]]]
    partes = {"acepta": acepto, "no_acepta": round(abs(importe) - acepto, 2)}
    de_la_utilidad = utilidad / abs(importe) if isinstance(utilidad, int | float) else 0
    return [
        [*que, cuanto, round(cuanto * de_la_utilidad, 2) or None, CLIENTE[dijo]]
        for dijo, cuanto in partes.items()
        if cuanto
    ]


def lo_que_dijo(cliente: object) -> str | None:
    """`acepta`, `no_acepta` o `falta`, como lo escriba quien corrige esa celda; None si no es ninguna."""
    dicho = plano(cliente or "falta").replace("_", " ").rstrip(".")
    return next((clave for clave, forma in _SE_DICE.items() if re.fullmatch(forma, dicho)), None)


def con_sus_palabras(celda: Any, cambio: dict[str, Any]) -> dict[str, Any]:
    """De esa hoja se leen los ajustes: lo que se corrija en ella queda como al proponerlos."""
    tabla = _su_tabla(celda.parent.parent)
    if tabla is None or tabla.hoja is not celda.parent:
        return cambio
    if celda.row == tabla.titulos:
        raise Falla(f"{cambio['celda']} es un título de los ajustes: corrige su renglón, que va abajo.")
    suyas = [uno["fila"] for uno in leidos(celda.parent.parent)]
    columna = dict(zip(tabla.columnas, COLUMNAS, strict=True)).get(celda.column - 1) if celda.row in suyas else None
    if columna == "Importe" and (cambio.get("formula") or cambio.get("valor") is not None):
        return _sin_signo(cambio)
    if cambio.get("formula") or columna not in COLUMNAS[-2:]:
        return cambio
    if columna == "El cliente":
        if (dijo := _como_se_dice(cambio.get("valor"))) is None:
            palabras = f"{', '.join(CLIENTE.values())} o {_UNA_PARTE}"
            raise Falla(f"De lo que dijo el cliente, {cambio['celda']} dice {palabras}; lo demás va en la nota.")
        return {**cambio, "valor": dijo}
    formula = UTILIDAD.get(cambio.get("valor") or "igual")
    su_importe = celda.parent.cell(celda.row, tabla.columnas[3] + 1).coordinate
    return {**cambio, "formula": formula.replace("D{fila}", su_importe)} if formula else cambio
