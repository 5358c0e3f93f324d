"""El socio que firma escribe lo que concluye de las incorrecciones sin corregir que pasan la materialidad."""

from datetime import date
from pathlib import Path
from typing import Any

from equipo.decisiones.aplicar import NoSeAplica
from expediente import Falla, avance
from expediente.incorrecciones import INCORRECCIONES
from firma.socio import firmado_por_el

Registro = dict[str, Any]

LARGO = 1500
MINIMO = 12
FALTA = "Escribe lo que concluyes, en una línea."
CAMBIO = "Lo que queda sin corregir ya es otra cosa: léelo otra vez antes de decidir."


def decidir(trabajo: Path, ejercicio: str, conclusion: str, vio: str, hoy: date) -> Registro:
    """`vio` es la huella de lo que leyó."""
    from firma.visor import lo_que_dice

    conclusion = " ".join(conclusion.split())[:LARGO]
    if len(conclusion) < MINIMO:
        raise Falla(FALTA)
    el = firmado_por_el(trabajo, ejercicio)
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))

    def con_lo_de_hoy(_: Registro) -> Registro:
        datos = lo_que_dice(trabajo, ejercicio, hoy, "incorrecciones").lo_que_se_ve()
        if datos.get("situacion") != "pasan":
            raise NoSeAplica("Ya no pasan la materialidad.")
        # En la copia que publicó una versión de antes lee su huella, y dice lo mismo.
        if vio not in (datos["huella"], *datos["huellas_de_antes"]):
            raise NoSeAplica(CAMBIO)
        return {"conclusion": conclusion, **el, "vio": vio}

    return INCORRECCIONES.decidir(trabajo, ejercicio, con_lo_de_hoy)
