"""Esta compu cambió de despacho con sus auditorías: su gente ya es otra.

A cada persona la distingue su número, menos al titular, que en todos los despachos es `titular`. El de antes toma uno suyo: así lo
que firmaba o revisaba espera a alguien, como lo de quien se fue, y no cuenta como del titular de ahora.
"""

from pathlib import Path
from typing import Any

from expediente import alta, calidad, firma, independencia, sellos
from expediente.candado import candado

TITULAR = "titular"


def _con_numero(dicho: Any, numero: str) -> Any:
    """Lo mismo, con ese número donde nombraba al titular."""
    if isinstance(dicho, list):
        return [_con_numero(uno, numero) for uno in dicho]
    if isinstance(dicho, dict):
        return {campo: _con_numero(valor, numero) for campo, valor in dicho.items()}
    return numero if dicho == TITULAR else dicho


def cambiar(trabajo: Path, numero: str) -> None:
    """Si falla se intenta otra vez. Quién firma, al final: el de ahora ya pudo ponerse, y se le quitaría en cada intento."""
    with candado(trabajo):
        # De su gente de antes vale lo que alcanzó a confirmar.
        independencia.guardar(trabajo, lambda dato: _con_numero(dato, numero))
        for ejercicio in alta.anos(trabajo):
            decision = calidad.del_ano(trabajo, ejercicio).get("decision") or {}
            if (decision.get("revisor") or {}).get("persona_id") == TITULAR:
                suya = _con_numero(decision, numero)
                with calidad.CALIDAD.cambiar(trabajo) as dato:
                    sellos.de_otra_compu(
                        trabajo,
                        calidad.CLASE,
                        str(suya["nombre"]),
                        calidad.lo_que_se_sella(ejercicio, "decision", suya),
                    )
                    dato["ejercicios"].setdefault(ejercicio, {})["decision"] = suya
        with alta.cambiar(trabajo) as dada:
            for ejercicio, del_ano in dada["ejercicios"].items():
                if firmaron := del_ano.get("firmaron"):
                    del_ano["firmaron"] = _con_numero(firmaron, numero)
                firmaba = del_ano.get("socio_firma")
                if not firmaba:
                    continue
                suya = del_ano["socio_firma"] = _con_numero(firmaba, numero)
                if firmaba.get("persona_id") == TITULAR:
                    que = {"ejercicio": ejercicio, "socio": firma.socio_de(suya)}
                    sellos.de_otra_compu(trabajo, firma.CLASE, str(firmaba.get("puso") or ""), que)
