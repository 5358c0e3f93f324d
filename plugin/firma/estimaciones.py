"""Lo que las estimaciones contables dejan ver juntas: informa, y lo que implica lo decide quien firma (NIA 540)."""

from typing import Any

from expediente.de_un_papel import el_papel
from expediente.dinero import pesos
from expediente.estimaciones import SE_LLAMA, del_ano
from expediente.un_pendiente import cuanto_pesa
from firma.caso import Caso, Dicho, falta_anotar, quien_lo_aprueba

NORMA = "NIA 540 (Revisada), párrafos 32 y 35, y NIA 450"


def _pesa(monto: float, materialidad: dict[str, Any] | None) -> str:
    return {"global": ", más que la materialidad", "ejecucion": ", más que la materialidad de ejecución"}.get(
        cuanto_pesa(monto, materialidad), ""
    )


def _incorrecciones(montos: list[float], materialidad: dict[str, Any] | None) -> list[str]:
    if not montos:
        return []
    n = len(montos)
    suben, bajan = sum(uno for uno in montos if uno > 0), -sum(uno for uno in montos if uno < 0)
    if suben and bajan:
        # Lo que se compensa no deja de estar mal: cada lado se dice aparte.
        sube, baja = (f"{pesos(uno, 0)}{_pesa(uno, materialidad)}" for uno in (suben, bajan))
        unas = "una sube" if sum(uno > 0 for uno in montos) == 1 else "unas suben"
        otras = "otra la baja" if sum(uno < 0 for uno in montos) == 1 else "otras la bajan"
        return [f"{n} tienen incorrecciones: {unas} la utilidad {sube}, y {otras} {baja}"]
    tienen = "1 tiene una incorrección que" if n == 1 else f"{n} tienen incorrecciones que juntas"
    verbo = ("sube" if suben else "baja") + ("" if n == 1 else "n")
    return [f"{tienen} {verbo} la utilidad {pesos(suben or bajan, 0)}{_pesa(suben or bajan, materialidad)}"]


def _para_la_empresa(una: dict[str, Any]) -> list[str]:
    """El posible sesgo no es una incorrección."""
    monto = una["utilidad"]
    partes = [f"la utilidad tiene {pesos(abs(monto))} de {'más' if monto > 0 else 'menos'}"] if monto else []
    partes += ["su incertidumbre no está bien revelada"] if una["revela_mal"] else []
    return [f"en la estimación “{una['nombre']}”, {' y '.join(partes)}"] if partes else []


def ver(caso: Caso) -> Dicho:
    papel = el_papel(caso.papeles_de_todas, SE_LLAMA)
    if papel is None:
        return Dicho()
    nombre = papel["nombre"]
    if papel.get("estado") != "revisado":
        falta = caso.o_que_llegue(papel, f"su papel, “{nombre}”, no lo ha aprobado {quien_lo_aprueba(papel)}")
        return Dicho(
            mas=[f"las estimaciones contables todavía no quedan vistas en todas juntas: {falta}"], incorrecciones=None
        )
    dicho = caso.anotado_de(papel, del_ano(caso.trabajo, caso.ejercicio), "estimaciones")
    if not dicho:
        donde, que = (
            " en la compu que lo lleva" if papel.get("va_en_otra") else "",
            f"lo que halló “{nombre}” en todas juntas",
        )
        falta = falta_anotar(papel, que) if papel.get("sin_acceso") else f"{que} todavía no se anota{donde}"
        return Dicho(mas=[f"{falta} (NIA 540 (Revisada), párrafo 35)"], incorrecciones=None)
    todas = dicho["estimaciones"]
    mal, indicios = sum(una["revela_mal"] for una in todas), sum(una["indicios"] for una in todas)
    partes = [
        *_incorrecciones([una["utilidad"] for una in todas if una["utilidad"]], caso.materialidad),
        *([f"{mal} no {'revela' if mal == 1 else 'revelan'} bien su incertidumbre"] if mal else []),
        *(
            [f"hay {indicios} {'indicio' if indicios == 1 else 'indicios'} de posible sesgo de la dirección"]
            if indicios
            else []
        ),
    ]
    if not partes:
        return Dicho()
    *antes, ultima = partes
    juntas = f"{'; '.join(antes)}; y {ultima}" if antes else ultima
    return Dicho(
        mas=[f"de las estimaciones contables, {juntas}: lo que implica y si es material lo decide el socio ({NORMA})"],
        incorrecciones=[dicha for una in todas for dicha in _para_la_empresa(una)],
    )
