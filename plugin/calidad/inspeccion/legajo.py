"""Lo que una auditoría terminada dice de sí, igual si es la de esta compu o la copia que se bajó. Sólo se lee."""

from datetime import date
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla, alta
from expediente.archivos import leer_json
from expediente.dias import dia

Registro = dict[str, Any]


class Legajo(NamedTuple):
    papeles: list[Registro]
    calidad: Registro
    """La parte «calidad» del calendario."""
    riesgos: list[Registro]
    """Los significativos."""
    fechas: Registro
    """La parte «legajo» del calendario."""
    independencia: Registro
    """Su renglón del calendario."""
    abiertos: list[Registro]
    """Los pendientes que nadie resolvió."""
    esperan: int
    """Las correcciones que el socio nunca decidió."""

    @property
    def informe(self) -> date | None:
        return dia(self.fechas.get("informe_fechado"))


def _renglon(calendario: Registro, clave: str) -> Registro:
    return next((uno for uno in calendario.get("calendario") or [] if uno.get("clave") == clave), {})


def _abiertos(pendientes: list[Registro]) -> list[Registro]:
    return [uno for uno in pendientes if uno.get("estado") == "abierta"]


def _de_la_copia(carpeta: Path, ejercicio: str | None) -> Legajo:
    def leer(*ruta: str) -> Registro:
        dicho = leer_json(Path(carpeta, *ruta))
        return dicho if isinstance(dicho, dict) else {}

    suyo = str(leer("VISTA.json").get("ejercicio") or "")
    if ejercicio and suyo and suyo != ejercicio:
        raise Falla(f"Esa copia es de {suyo}, no de {ejercicio}.")
    calendario = leer("calculado", "calendario.json")
    del_ano = (leer("_control", "avance.json").get("ejercicios") or {}).get(suyo or ejercicio) or {}
    riesgos = ((calendario.get("evidencia") or {}).get("riesgos") or {}).get("riesgos") or []
    return Legajo(
        papeles=del_ano.get("papeles") or [],
        calidad=calendario.get("calidad") or {},
        riesgos=[uno for uno in riesgos if uno.get("significativo")],
        fechas=calendario.get("legajo") or {},
        independencia=_renglon(calendario, "independencia"),
        abiertos=_abiertos(leer("_control", "pendientes.json").get("pendientes") or []),
        esperan=len((calendario.get("antes_de_firmar") or {}).get("espera_socio") or []),
    )


def _de_esta_compu(trabajo: Path, ejercicio: str, hoy: date) -> Legajo:
    from agenda.fechas import visor as fechas
    from expediente import riesgos as matriz
    from firma import calidad, observaciones
    from firma.auditable import regla as auditable
    from firma.caso import Caso, Dicho
    from firma.correcciones import del_socio
    from firma.evidencia import riesgos
    from firma.legajo.sellado import sin_razon
    from firma.marcha import regla as marcha

    caso, calendario = Caso(trabajo, ejercicio, hoy), fechas.ver(trabajo, ejercicio, hoy)
    suyos = riesgos.de_la_auditoria(matriz.leer(trabajo, ejercicio), caso.avance_de_todas)
    # Lo que la calidad le pregunta a las demás reglas; la de la evidencia recordaría lo que leyó, y aquí no se escribe.
    caso.dichos.update(marcha=marcha.ver(caso), auditable=auditable.ver(caso), observaciones=observaciones.ver(caso))
    caso.dichos["evidencia"] = Dicho({"riesgos": {"riesgos": suyos}})
    return Legajo(
        papeles=caso.papeles_de_todas,
        calidad=calidad.ver(caso).datos or {},
        riesgos=[uno for uno in suyos if uno["significativo"]],
        fechas={**calendario["legajo"], "cambiados": [*sin_razon(trabajo, ejercicio)]},
        independencia=_renglon(calendario, "independencia"),
        abiertos=_abiertos(caso.pendientes),
        esperan=len(del_socio(caso)["espera_socio"]),
    )


def leer(carpeta: Path, ejercicio: str | None, hoy: date) -> Legajo:
    if Path(carpeta, "VISTA.json").is_file():
        return _de_la_copia(carpeta, ejercicio)
    return _de_esta_compu(carpeta, alta.ejercicio_actual(carpeta, ejercicio), hoy)
