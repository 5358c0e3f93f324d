"""El informe fechado, el legajo cerrado y lo que después se le cambia: lo decidió una persona en una compu, y vale en todas."""

from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, avance, legajo, materialidad, preguntas, sellos
from expediente.comprobados import Decide
from expediente.del_ano import DelAno
from expediente.dias import dia, larga

DECIDE: dict[str, Decide] = {f"legajo/{decide}": decide for decide in legajo.DECIDE}
FECHAR = "legajo/fechar"
CERRAR = "legajo/cerrar"
CAMBIO = "legajo/cambio/"
HECHO = "legajo/hecho/"
"""Cada cambio, por la hora en que se abrió: el que ya se hizo lo dice aparte, porque lo pudo terminar alguien más."""
DONDE = {FECHAR: "El día en que se fechó el informe", CERRAR: "El día en que se cerró el legajo"}
AL_TERMINAR = ("termino", "hasta")


def _valores(del_ano: DelAno) -> dict[str, Any]:
    dicho = del_ano["legajo"]
    suyos = {
        lugar: {campo: dicho[campo] for campo in legajo.DECIDE[d] if dicho.get(campo)} for lugar, d in DECIDE.items()
    }
    for uno in legajo.cambios(dicho):
        suyos[f"{CAMBIO}{uno.get('fecha')}"] = {campo: uno.get(campo) for campo in legajo.DEL_CAMBIO}
        # Donde se hizo, hasta que está en la carpeta del equipo: en las demás, lo que llegue después sería sin razón.
        if uno.get("estado") == "hecho" and (uno.get("copiado") or uno.get("en_otra")):
            suyos[f"{HECHO}{uno.get('fecha')}"] = {campo: uno.get(campo) for campo in AL_TERMINAR}
    return {lugar: suyo for lugar, suyo in suyos.items() if suyo}


def _dia(valor: dict[str, Any]) -> Any:
    return dia((valor.get("fechado") or {}).get("fecha") or valor.get("cerrado"))


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suyos = _valores(avance.leer(trabajo, ejercicio))
    return {lugar: (uno, _desde(uno)) for lugar, uno in suyos.items()}


def _desde(uno: dict[str, Any]) -> str:
    fechado = uno.get("fechado") or {}
    de_un_cambio = uno.get("fecha") or uno.get("hasta")
    return str(
        de_un_cambio
        or uno.get("cerrado")
        or (fechado.get("corregido") or {}).get("fecha")
        or fechado.get("anotado")
        or ""
    )


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    for de_un_cambio, campos in ((CAMBIO, legajo.DEL_CAMBIO), (HECHO, AL_TERMINAR)):
        if lugar.startswith(de_un_cambio):
            suyos = valor.keys() == set(campos) and all(isinstance(uno, str) for uno in valor.values())
            return suyos and valor.get("fecha", lugar.removeprefix(de_un_cambio)) == lugar.removeprefix(de_un_cambio)
    campos = legajo.DECIDE[DECIDE[lugar]] if lugar in DECIDE else ()
    return (
        bool(campos)
        and valor.keys() <= set(campos)
        and isinstance(valor.get("fechado", {}), dict)
        and bool(_dia(valor))
    )


def _poner_uno(trabajo: Path, ejercicio: str, suyo: legajo.Legajo, lugar: str, valor: dict[str, Any]) -> bool:
    # Allá lo decidió una persona; aquí cuenta con su sello.
    if lugar.startswith(CAMBIO):
        legajo.abrir(trabajo, ejercicio, suyo, valor, sellos.de_otra_compu)
        legajo.cambios(suyo)[-1]["de_otra"] = True
    elif lugar.startswith(HECHO):
        cual = next((uno for uno in legajo.cambios(suyo) if uno["fecha"] == lugar.removeprefix(HECHO)), None)
        if cual is None:
            return False
        cual.update(termino=valor["termino"], hasta=valor["hasta"], estado="hecho", en_otra=True)
    else:
        quien = str((valor.get("fechado") or {}).get("quien") or valor.get("cerro") or "")
        sellos.de_otra_compu(trabajo, DECIDE[lugar], quien, {"ejercicio": ejercicio, "legajo": valor})
        suyo.update(legajo.Legajo(**valor))
    return True


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        aqui = _valores(del_ano)
        # Cada cambio, antes de que ya se hizo.
        puestos = {
            lugar
            for lugar, (antes, valor) in sorted(cambios.items(), key=lambda uno: (uno[0].startswith(HECHO), uno[0]))
            if aqui.get(lugar) == antes
            and _poner_uno(trabajo, ejercicio, del_ano.setdefault("legajo", {}), lugar, valor)
        }
    if FECHAR in puestos:
        with suppress(Falla, OSError):
            # Ya fechado, la tarjeta para cambiarla no tiene qué decidir.
            materialidad.poner_al_dia(trabajo, ejercicio)
    if CERRAR in puestos:
        from fila.turnos.lanzar import quitar_las_de

        with suppress(Falla, OSError):
            preguntas.retirar_las_de(trabajo, ejercicio)
            quitar_las_de(trabajo, ejercicio)
    return puestos


def donde(lugar: str, _valor: dict[str, Any]) -> str:
    return DONDE.get(lugar, "Un cambio al legajo cerrado")


def en_palabras(valor: dict[str, Any]) -> str:
    suyo = _dia(valor)
    return larga(suyo) if suyo else valor.get("que") or "nada"
