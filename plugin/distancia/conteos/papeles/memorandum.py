"""El memorándum de la observación, en Word: qué se hizo, qué se halló y qué falta, para quien no estuvo ahí."""

from collections.abc import Iterator, Sequence
from pathlib import Path
from typing import Any

from cimientos.formato.documento import escribir as escribir_documento
from cimientos.formato.documento import tal_cual
from distancia.conteos.cifras import con_comas, en_pesos
from distancia.conteos.comparar import DIFERENCIA, comparar
from distancia.conteos.papeles import comun
from distancia.conteos.papeles.palabras import conclusion, en_la_lista, procedimiento
from expediente.ficha import razon_social
from expediente.tomas import ARQUEO, Toma


def _tabla(titulos: Sequence[str], renglones: list[list[str]]) -> list[str]:
    filas = [titulos, ["---"] * len(titulos), *renglones]
    return ["", *(f"| {' | '.join(fila)} |" for fila in filas), ""]


def _con_signo(texto: str | None, como: Any = con_comas) -> str:
    if texto is None:
        return "–"
    return f"+{como(texto)}" if texto.strip("0.") and not texto.startswith("-") else como(texto)


def _nombre(uno: dict[str, Any]) -> str:
    return " · ".join(map(tal_cual, filter(None, (uno["codigo"], uno["descripcion"]))))


def _diferencias(toma: Toma, comparado: dict[str, Any]) -> Iterator[str]:
    difieren = [uno for uno in comparado["renglones"] if uno["estado"] == DIFERENCIA]
    if not difieren:
        return
    # Uno igual a los libros difiere de lo que contó el cliente: sin eso no se ve por qué está aquí.
    del_cliente = any(uno["cliente"] not in (None, uno["libros"]) for uno in difieren)
    cantidades = {
        "En libros": "libros",
        **({"Contó el cliente": "cliente"} if del_cliente else {}),
        "Contado": "contado",
    }
    yield "## Las diferencias"
    yield from _tabla(
        ["Qué es", *cantidades, "Contra libros" if del_cliente else "Diferencia", "Valor"],
        [
            [
                _nombre(uno),
                *("–" if uno[campo] is None else con_comas(uno[campo]) for campo in cantidades.values()),
                _con_signo(uno["dif_libros"]),
                _con_signo(uno["valor_dif"], en_pesos),
            ]
            for uno in difieren
        ],
    )
    notas = {uno["n"]: uno["conteo"]["nota"] for uno in toma["renglones"] if uno["conteo"]}
    yield from (f"- {_nombre(uno)}: “{tal_cual(notas[uno['n']])}”" for uno in difieren if notas[uno["n"]])


def _del_almacen(toma: Toma) -> Iterator[str]:
    if not toma["agregados"]:
        return
    yield "## Lo que se escogió en el almacén"
    yield from _tabla(
        ["Qué es", "Dónde estaba", "Contado", "En la lista del cliente", "Nota"],
        [
            [
                tal_cual(uno["descripcion"]),
                tal_cual(uno["ubicacion"]),
                f"{con_comas(uno['contado'])} {tal_cual(uno['unidad'])}",
                en_la_lista(uno),
                tal_cual(uno["nota"]),
            ]
            for uno in toma["agregados"]
        ],
    )


def _de_la_caja(toma: Toma, comparado: dict[str, Any]) -> Iterator[str]:
    suya = comparado["arqueo"]
    nombres = {
        "efectivo": "Billetes y monedas",
        "vales": "Vales",
        "comprobantes": "Comprobantes",
        "total": "Total",
        "saldo": "Saldo en libros",
    }
    renglones = [[nombre, en_pesos(suya[cual])] for cual, nombre in nombres.items()]
    yield "## Lo que había"
    yield from _tabla(["La caja", "Importe"], [*renglones, ["Diferencia", _con_signo(suya["diferencia"], en_pesos)]])
    if nota := toma["arqueo"]["contado"]["nota"]:
        yield f"Quien contó anotó: “{tal_cual(nota)}”"


def _renglones(toma: Toma) -> Iterator[str]:
    comparado = comparar(toma)
    yield f"# Memorándum de la observación: {tal_cual(toma['titulo'])}"
    yield f"{comun.que_es(toma)} del {comun.del_dia(toma)}."
    yield "## Lo que se hizo"
    yield from (f"- {tal_cual(uno)}" for uno in procedimiento(toma))
    if toma["tipo"] == ARQUEO:
        if toma["arqueo"]["contado"]:
            yield from _de_la_caja(toma, comparado)
    else:
        yield from _diferencias(toma, comparado)
        yield from _del_almacen(toma)
    yield "## Conclusión"
    yield conclusion(toma, comparado)
    if comparado["falta"]:
        yield "## Lo que falta revisar"
        yield from (f"- {tal_cual(uno)}" for uno in comparado["falta"])


def escribir(ruta: Path, trabajo: Path, toma: Toma) -> None:
    encabezado = f"{razon_social(trabajo)} · Ejercicio {toma['ejercicio']}"
    firma = f"{comun.preparo(toma)}, {comun.hoy()}"
    escribir_documento(ruta, "\n\n".join(_renglones(toma)).replace("|\n\n|", "|\n|"), encabezado, preparo=firma)
