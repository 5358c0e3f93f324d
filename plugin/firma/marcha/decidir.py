"""El socio que firma concluye como el papel de la empresa en funcionamiento, o se aparta."""

from datetime import date
from pathlib import Path
from typing import Any

from equipo.decisiones.aplicar import NoSeAplica
from expediente import Falla, avance
from expediente.marcha import MARCHA
from firma.caso import Caso
from firma.marcha.regla import las_senales, ver
from firma.socio import firmado_por_el

Registro = dict[str, Any]

RAZON = 1500
RAZON_MINIMA = 12
CAMBIO = "Lo que se sabe de la empresa en funcionamiento ya es otra cosa: léelo otra vez antes de decidir."


def decidir(trabajo: Path, ejercicio: str, como: str, razon: str, vio: str, hoy: date) -> Registro:
    """El socio que firma concluye también, o se aparta con su razón. `vio` es la huella de lo que leyó."""
    if como not in ("asi", "aparta"):
        raise Falla("Di si concluyes como su papel o te apartas.")
    razon = " ".join(razon.split())[:RAZON]
    if como == "aparta" and len(razon) < RAZON_MINIMA:
        raise Falla("Escribe por qué te apartas, en una línea.")
    el = firmado_por_el(trabajo, ejercicio)
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    decision = {"como": como, **({"razon": razon} if como == "aparta" else {}), **el, "leyo": vio}

    def con_lo_de_hoy(suyo: Registro) -> Registro:
        caso = Caso(trabajo, ejercicio, hoy)
        datos = ver(caso).datos or {}
        if datos.get("situacion") != "concluida":
            raise NoSeAplica("Su papel todavía no concluye.")
        if vio != datos["huella"]:
            raise NoSeAplica(CAMBIO)
        # También las que ya vio antes: cada compu de la auditoría sabe las suyas.
        senales = sorted({*las_senales(caso), *(suyo.get("socio") or {}).get("senales", [])})
        return {**decision, "vio": datos["del_papel"], "senales": senales}

    return MARCHA.decidir(trabajo, ejercicio, con_lo_de_hoy)
