"""Quitar lo que se bajó con la e.firma de otra empresa. Se aparta, y con ello los pendientes que sólo salían de ahí."""

from collections.abc import Iterator
from pathlib import Path
from typing import Any

from auditorias.copias.apartado import apartar as dejar_aparte
from cimientos.recorrer import recorrer_entera
from expediente import avance
from expediente.candado import candado_en
from expediente.nombres import plano
from expediente.pendientes import PENDIENTES, ya_no_pasa
from expediente.tiempos import ahora
from fuentes.sat import lugar, retirados
from fuentes.sat.bajada import YA_CORRE
from fuentes.sat.comparar import poner
from fuentes.sat.lista69b import sin_ese_ano
from papeles.hechura import entregas
from papeles.hechura.fuentes import citados

PORQUE = "Salió de lo que se bajó del SAT con la e.firma de otra empresa, y eso ya se quitó."


def _retirar_pendientes(trabajo: Path, siguen: dict[str, set[str]]) -> list[str]:
    """Los que ya no sostiene nada de lo bajado, de cada ejercicio."""
    suyos = []
    with PENDIENTES.cambiar(trabajo) as dato:
        for uno in dato["pendientes"]:
            indicio, hallados = str(uno.get("indicio_de") or ""), siguen.get(str(uno.get("ejercicio")))
            if (
                hallados is None
                or uno.get("estado") != "abierta"
                or not indicio.startswith("69-B ")
                or indicio in hallados
            ):
                continue
            uno.update(estado="resuelta", respuesta={"fecha": ahora(), **ya_no_pasa(PORQUE)})
            suyos.append(uno["id"])
    return suyos


def _los_que_citan(trabajo: Path, ejercicio: str, nombres: set[str]) -> Iterator[str]:
    for papel in avance.leer(trabajo, ejercicio)["papeles"] if nombres else ():
        entrega = entregas.papel_de(trabajo, papel.get("corrida"))
        # Del que hoy no se deja abrir no se sabe: también se revisa.
        if entrega and (not entregas.se_abre(entrega) or any(plano(uno) in nombres for uno in citados(entrega))):
            yield str(papel["nombre"])


def apartar(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Contesta los pendientes que se retiraron y los papeles que citan algo de eso: lo dicen en sus fuentes."""
    casa = lugar(trabajo, ejercicio)
    with candado_en(casa / ".candado", 0, YA_CORRE):
        # Lo bajado se va al final: si esto se corta, se puede pedir otra vez.
        pendientes = _retirar_pendientes(trabajo, sin_ese_ano(trabajo, ejercicio))
        poner(trabajo, ejercicio, {})
        papeles = [
            *_los_que_citan(
                trabajo, ejercicio, {plano(una) for _, _, suyas in recorrer_entera(casa / "facturas") for una in suyas}
            )
        ]
        suyo = [nombre for nombre in ("facturas", "datos", "bajada.json") if (casa / nombre).exists()]
        dejar_aparte(casa, retirados(trabajo, ejercicio), suyo)
    return {"ok": True, "pendientes": pendientes, "papeles": papeles}
