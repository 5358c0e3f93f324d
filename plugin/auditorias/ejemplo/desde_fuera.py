"""Lo que ya se revisó desde fuera de los papeles del ejemplo, y lo que se supuso al hacerlos."""

from pathlib import Path
from typing import Any

from auditorias.ejemplo.cedulas.caso import Caso
from auditorias.ejemplo.empresa import MOROSO, SOCIO
from auditorias.ejemplo.libros import dinero
from expediente import avance, supuestos
from expediente.excelencia import ABOGADO, LECTOR, PorPapel


def dejar(trabajo: Path, caso: Caso) -> None:
    # Sus aprobaciones todavía no están selladas: se toman como están escritas.
    del_ano = avance.AVANCE.como_esta(trabajo)["ejercicios"][caso.fechas.ejercicio]

    def anotar(en: PorPapel, rubro: str, nombre: str, hace: int, dicho: dict[str, Any]) -> None:
        papel = avance.el_papel(del_ano, rubro, nombre)
        with en.del_papel(trabajo, caso.fechas.ejercicio, papel) as suya:
            suya.update(corrida=papel.get("corrida"), fecha=caso.fechas.hace(hace, 12), **dicho)

    anotar(LECTOR, "510", "Antigüedad de saldos", 4, _lo_entendio(caso))
    no = {
        "entiende": False,
        "falta": ["la hoja “Estimación”: no dice por qué se pierde la mitad de lo vencido"],
        "regreso": True,
    }
    anotar(LECTOR, "510", "Estimación de cobro dudoso", 3, no)
    with LECTOR.del_papel(
        trabajo, caso.fechas.ejercicio, avance.el_papel(del_ano, "520", "Valuación a costo promedio")
    ) as suya:
        suya["pidio"] = SOCIO
    anotar(ABOGADO, "510", "Antigüedad de saldos", 2, _en_contra(caso))
    _suponer(trabajo, caso)


def _lo_entendio(caso: Caso) -> dict[str, Any]:
    debe = sum(una.total for una in caso.libros.por_cobrar() if una.de == MOROSO)
    return {
        "entiende": True,
        "hizo": "Cada factura por cobrar se acomodó por los días que llevaba vencida al corte, y se preguntó por las de más de 60",
        "salio": f"La relación suma lo mismo que la balanza, y {MOROSO.nombre} debe {dinero(debe)} desde hace meses",
        "concluyo": "Lo que se debe está completo; lo que preocupa es ese cliente, al que ya no se le vende",
    }


def _la_carta(caso: Caso) -> dict[str, str]:
    return {"carpeta": "equipo", "ruta": f"Confirmaciones/{caso.documentos.carta}", "lugar": "los asuntos que lleva"}


def _en_contra(caso: Caso) -> dict[str, Any]:
    hallazgo = {
        "id": "E1",
        "peso": "debilita",
        "conclusion": f"{MOROSO.nombre} debe todas sus facturas, y las lleva el abogado",
        "evidencia": "El abogado las cobra por la vía legal y no dice cuánto espera recuperar",
        "fuente": _la_carta(caso),
        # El que ya pregunta cuánto se va a recuperar.
        "pendiente": "P3",
    }
    return {"revisado": "La carta del abogado, los cobros del año y las facturas emitidas", "hallazgos": [hallazgo]}


def _suponer(trabajo: Path, caso: Caso) -> None:
    def suponer(**dicho: str) -> str:
        return supuestos.anotar(trabajo, caso.fechas.ejercicio, dicho)

    de_clientes = {"rubro": "510", "papel": "Antigüedad de saldos"}
    suponer(
        rubro="510",
        papel="Estimación de cobro dudoso",
        que="Supuse que se pierde la mitad de lo vencido de más de 60 días",
        confirmaria="Lo que de verdad se ha recuperado de las facturas vencidas de otros años",
    )
    suponer(
        tema="Empresa en funcionamiento",
        que="Supuse que el banco no pide el préstamo antes de tiempo",
        confirmaria="La confirmación del Banco Norteño de Ejemplo, cuenta 7788",
    )
    cobro = suponer(
        **de_clientes,
        que=f"Supuse que el abogado ya le cobra a {MOROSO.nombre}, como dijo cobranza",
        confirmaria="La carta del abogado",
    )
    cierre = {"que": "El abogado lo confirma por escrito", "fuente": _la_carta(caso)}
    supuestos.cerrar(trabajo, caso.fechas.ejercicio, cobro, "confirmado", cierre)
