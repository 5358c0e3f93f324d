"""Con cuál se queda el equipo cuando dos compus hicieron el mismo papel. Vale en todas, y se puede escoger otra vez."""

from typing import Any

from equipo.en_comun.nombres import SE_QUEDA, del_papel
from equipo.entre_compus.compartir import traer
from equipo.entre_compus.lugar import Auditoria
from expediente import Falla, avance, sellos
from expediente.derechos import puede
from expediente.persona import la_persona
from expediente.tiempos import ahora

LO_ESCOGE = "Lo escoge el encargado o el socio de la auditoría."


def escoger(suya: Auditoria, espera: dict[str, Any], rubro: str, papel: str, a: str | None, quien: str) -> None:
    """`a` es la compu que hizo el que se queda; sin ella, ésta."""
    persona = la_persona("Eso lo escoge una persona, desde la aplicación.")
    if not puede("contestar_a_otra_compu", persona.cuenta):
        raise Falla(LO_ESCOGE)
    de = next((una for una in espera["compus"] if una["compu"] == a), None) if a else {"persona": suya.acceso.persona}
    if de is None:
        raise Falla("Esa compu ya no lleva esta auditoría.")
    with avance.cambiar(suya.trabajo, suya.ejercicio) as del_ano:
        avance.exigir_abierto(del_ano)
        suyo = avance.el_papel(del_ano, rubro, papel)
        escogido = {campo: str(suyo[campo]) for campo in ("rubro", "nombre")}
        escogido |= {"compu": a or suya.compu, "de": str(de.get("persona") or de.get("nombre_compu") or "otra compu")}
        escogido |= {"quien": persona.nombre(quien), "fecha": ahora()}
        sellos.sellar(suya.trabajo, SE_QUEDA, escogido["quien"], {"ejercicio": suya.ejercicio, "escogido": escogido})
        del_ano.setdefault("se_queda", {})[del_papel(suyo).partition("/")[2]] = escogido
    # Ya se ve aquí, y sale para las demás.
    traer(suya.trabajo, suya.ejercicio, suya.acceso, espera=20, con_nombre=False)
