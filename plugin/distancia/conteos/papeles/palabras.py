"""Qué se hizo y en qué quedó, con lo que de verdad se anotó: lo que nadie contó no se da por contado."""

from decimal import Decimal
from typing import Any

from distancia.conteos.cifras import con_comas, en_pesos, numero, pesos
from distancia.conteos.comparar import POR_CONTAR, con_otra_cantidad
from distancia.conteos.papeles import comun
from dudas.cliente.palabras import enumerar
from expediente.tomas import ARQUEO, Toma

MOTIVOS = {
    "valor": ("uno entre los de más valor", "{} entre los de más valor"),
    "negativo": ("uno con existencia negativa en libros", "{} con existencia negativa en libros"),
    "azar": ("uno al azar", "{} al azar"),
}


def en_la_lista(cosa: dict[str, Any]) -> str:
    """Si la trae la lista del cliente, y con cuánto cuando no es lo que se contó."""
    if cosa.get("en_lista") is None:
        return "Por buscar"
    libros = cosa.get("libros")
    return (
        "No" if not cosa["en_lista"] else "Sí" if libros in (None, cosa["contado"]) else f"Sí, con {con_comas(libros)}"
    )


def _escogidos(toma: Toma) -> str:
    motivos = [uno["motivo"] for uno in toma["renglones"]]
    dichos = [
        (uno if motivos.count(motivo) == 1 else varios.format(motivos.count(motivo)))
        for motivo, (uno, varios) in MOTIVOS.items()
        if motivo in motivos
    ]
    return enumerar(dichos)


def procedimiento(toma: Toma) -> list[str]:
    contaron = comun.los_que_contaron(toma)
    quienes = f"{'Contó' if len(contaron) == 1 else 'Contaron'} {enumerar(contaron)}" if contaron else ""
    if toma["tipo"] == ARQUEO:
        if not quienes:
            return ["La caja todavía no se cuenta."]
        return [
            f"{quienes}.",
            "Se sumaron los billetes, las monedas, los vales y los comprobantes, y se compararon con el saldo en libros.",
        ]
    fuente, seleccion = toma["fuente"], toma["seleccion"]
    de_cuanto = f", que suma {en_pesos(fuente['valor_total'])}" if fuente["valor_total"] else ""
    renglones = comun.plural(fuente["renglones"], "renglón", "renglones")
    suyos = f"{renglones} de este almacén" if fuente.get("otros_almacenes") else renglones
    cubre = f" Cubren el {seleccion['cobertura']} % de su valor." if seleccion["cobertura"] else ""
    hecho = [
        f"Del inventario del cliente (“{fuente['archivo']}”, {suyos}{de_cuanto}) "
        f"{'se escogió' if len(toma['renglones']) == 1 else 'se escogieron'} "
        f"{comun.plural(len(toma['renglones']), 'renglón', 'renglones')}: {_escogidos(toma)}.{cubre}"
    ]
    if any(uno["motivo"] == "azar" for uno in toma["renglones"]):
        hecho.append(f"El azar se puede repetir: salió de la semilla {seleccion['semilla']}.")
    if quienes:
        hecho.append(f"{quienes}, en el almacén. Lo que se contó más de una vez vale como se contó al último.")
        hecho.append("Lo contado se comparó con la existencia en libros y, donde lo dio, con el conteo del cliente.")
    else:
        hecho.append("Todavía no se cuenta nada.")
    if toma["agregados"]:
        # Lo que se agregó sin código todavía lo busca una persona.
        por_buscar = any(uno.get("en_lista") is None for uno in toma["agregados"])
        if (cuantas := len(toma["agregados"])) == 1:
            se_escogio = f"se escogió una cosa {'para buscarla' if por_buscar else 'y se buscó'}"
        else:
            se_escogio = f"se escogieron {cuantas} cosas {'para buscarlas' if por_buscar else 'y se buscaron'}"
        hecho.append(f"En el almacén {se_escogio} en la lista del cliente.")
    return hecho


def _de_cuanto(renglones: list[dict[str, Any]]) -> str:
    """Lo que falta y lo que sobra, aparte: juntos se compensan, y parecería que casi no hay diferencia."""
    valores = [numero(uno["valor_dif"]) for uno in renglones]
    lados = (("faltan", -sum(uno for uno in valores if uno < 0)), ("sobran", sum(uno for uno in valores if uno > 0)))
    dichos = [f"{que} {en_pesos(pesos(Decimal(suma)))}" for que, suma in lados if suma]
    return f": contra los libros, {' y '.join(dichos)}" if dichos else ""


def conclusion(toma: Toma, comparado: dict[str, Any]) -> str:
    if toma["tipo"] == ARQUEO:
        suya = comparado["arqueo"]
        if suya["estado"] == POR_CONTAR:
            return "La caja todavía no se cuenta: no hay nada que concluir."
        if suya["diferencia"] == "0.00":
            return f"Lo que había en la caja es igual a su saldo en libros, {en_pesos(suya['saldo'])}."
        que = "Faltan" if suya["diferencia"].startswith("-") else "Sobran"
        return f"{que} {en_pesos(suya['diferencia'].lstrip('-'))} contra el saldo en libros, {en_pesos(suya['saldo'])}."
    resumen = comparado["resumen"]
    contados, difieren, faltan = resumen["contados"], resumen["con_diferencia"], resumen["por_contar"]
    if not contados:
        return "Todavía no se cuenta nada: no hay nada que concluir."
    dichas = [f"De {comun.plural(contados, 'renglón contado', 'renglones contados')}, "]
    if difieren:
        dichas[
            0
        ] += f"{difieren} {'tiene' if difieren == 1 else 'tienen'} diferencia{_de_cuanto(comparado['renglones'])}."
    else:
        dichas[0] += "ninguno tiene diferencia."
    sin_costo = sum(uno["valor_dif"] is None and bool(numero(uno["dif_libros"])) for uno in comparado["renglones"])
    # Lo que falta y lo que sobra no los trae; si el cliente no dio ningún costo, no se dijo de cuánto es.
    if sin_costo and any(uno["costo"] is not None for uno in toma["renglones"]):
        cuales = "un renglón que no trae" if sin_costo == 1 else f"{sin_costo} renglones que no traen"
        dichas.append(f"Falta valuar la diferencia de {cuales} costo.")
    if otra := len(con_otra_cantidad(toma)):
        cuantas = "una está" if otra == 1 else f"{otra} están"
        dichas.append(f"De lo que se escogió en el almacén, {cuantas} en la lista con otra cantidad.")
    if faltan:
        dichas.append(
            f"Falta contar {comun.plural(faltan, 'renglón', 'renglones')}: hasta entonces, esto no es una conclusión."
        )
    return " ".join(dichas)
