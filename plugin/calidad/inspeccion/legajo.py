"""Lo que una auditoría terminada dice de sí, igual si es la de esta compu o la copia que se bajó. Sólo se lee."""

from collections.abc import Iterable
from datetime import date
from pathlib import Path
from typing import Any, NamedTuple

from equipo.entre_compus.papeles import cuanto_vale
from expediente import Falla, alta
from expediente.archivos import leer_json
from expediente.correcciones import a_quien_espera, cuantas_esperan
from expediente.dias import dia
from expediente.nombres import plano

Registro = dict[str, Any]
ENCABEZADO = "VISTA.json"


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
    esperan: dict[str, int]
    """Cuántas correcciones nunca decidieron el socio y el encargado."""

    @property
    def informe(self) -> date | None:
        return dia(self.fechas.get("informe_fechado"))


def _renglon(calendario: Registro, clave: str) -> Registro:
    return next((uno for uno in calendario.get("calendario") or [] if uno.get("clave") == clave), {})


def _abiertos(pendientes: list[Registro]) -> list[Registro]:
    return [uno for uno in pendientes if uno.get("estado") == "abierta"]


def _leer(copia: Path, *ruta: str) -> Registro:
    dicho = leer_json(Path(copia, *ruta))
    return dicho if isinstance(dicho, dict) else {}


def _las_de_todas(carpeta: Path, suya: Registro) -> list[Path]:
    """Cada compu que lleva la auditoría manda su copia. La más nueva primero: lo que es de toda la auditoría va como en ella."""

    def cual(dicha: Registro) -> tuple[Any, str]:
        return (dicha.get("huellas") or {}).get("empresa"), str(dicha.get("ejercicio"))

    if not cual(suya)[0]:
        return [carpeta]
    dichas = [(_leer(una.parent, una.name), una.parent) for una in sorted(carpeta.parent.glob(f"*/{ENCABEZADO}"))]
    hermanas = [(str(dicha.get("hora") or ""), una) for dicha, una in dichas if cual(dicha) == cual(suya)]
    return [una for _, una in sorted(hermanas, key=lambda una: una[0], reverse=True)]


def _las_que_siguen(copias: list[Path], del_ano: list[Registro]) -> list[Path]:
    """Sin la de una compu que ya no lleva la auditoría: lo que ahí esperaba lo siguió otra, que lo dice en una copia más nueva."""

    def va_en_otra(n: int) -> bool:
        ya_no = tuple(str(compu) for uno in del_ano[:n] for compu in uno.get("ya_cuenta") or [])
        return str((_leer(copias[n], ENCABEZADO).get("huellas") or {}).get("compu")).startswith(ya_no)

    return [una for n, una in enumerate(copias) if not va_en_otra(n)]


def _juntos(papeles: Iterable[tuple[Registro, bool]]) -> list[Registro]:
    """
    Cada papel, como va en la compu que lo llevó: en las demás está sin empezar, o dice que es de otra. Del que hicieron dos vale el
    aprobado, como en el panel; el de una que ya no la lleva, mientras nadie lo haga otra vez.
    """

    def va(papel: Registro, sigue: bool) -> tuple[bool, int, str]:
        vale, desde = cuanto_vale(papel)
        return not papel.get("de_otra") and papel.get("estado") != "pendiente", vale if sigue else 0, desde

    juntos: dict[tuple[str, str], tuple[Registro, bool]] = {}
    for uno in papeles:
        cual = plano(uno[0].get("rubro") or ""), plano(uno[0].get("nombre") or "")
        if cual not in juntos or va(*uno) > va(*juntos[cual]):
            juntos[cual] = uno
    return [papel for papel, _ in juntos.values()]


def _de_la_copia(carpeta: Path, ejercicio: str | None) -> Legajo:
    encabezado = _leer(carpeta, ENCABEZADO)
    suyo = str(encabezado.get("ejercicio") or "")
    if ejercicio and suyo and suyo != ejercicio:
        raise Falla(f"Esa copia es de {suyo}, no de {ejercicio}.")
    copias = _las_de_todas(carpeta, encabezado)
    del_ano = [
        (_leer(una, "_control", "avance.json").get("ejercicios") or {}).get(suyo or ejercicio) or {} for una in copias
    ]
    siguen = _las_que_siguen(copias, del_ano)
    calendario = _leer(siguen[0], "calculado", "calendario.json")
    # Cada compu lleva las suyas.
    esperan = [
        a_quien_espera(una)
        for copia in siguen
        for una in _leer(copia, "_control", "correcciones.json").get("correcciones") or []
    ]
    riesgos = ((calendario.get("evidencia") or {}).get("riesgos") or {}).get("riesgos") or []
    return Legajo(
        papeles=_juntos(
            (papel, copia in siguen)
            for copia, uno in zip(copias, del_ano, strict=True)
            for papel in uno.get("papeles") or []
        ),
        calidad=calendario.get("calidad") or {},
        riesgos=[uno for uno in riesgos if uno.get("significativo")],
        fechas=calendario.get("legajo") or {},
        independencia=_renglon(calendario, "independencia"),
        abiertos=[
            uno
            for una in siguen
            for uno in _abiertos(_leer(una, "_control", "pendientes.json").get("pendientes") or [])
        ],
        esperan={quien: esperan.count(quien) for quien in ("socio", "encargado")},
    )


def _de_esta_compu(trabajo: Path, ejercicio: str, hoy: date) -> Legajo:
    from agenda.fechas import visor as fechas
    from expediente import riesgos as matriz
    from firma import calidad, estimaciones, observaciones, revelaciones
    from firma.auditable import regla as auditable
    from firma.caso import Caso, Dicho
    from firma.correcciones import abiertos
    from firma.cuadre import visto as cuadre
    from firma.evidencia import riesgos
    from firma.incorrecciones import regla as incorrecciones
    from firma.legajo.sellado import como_quedo
    from firma.marcha import regla as marcha

    caso, calendario = Caso(trabajo, ejercicio, hoy), fechas.ver(trabajo, ejercicio, hoy)
    suyos = riesgos.de_la_auditoria(matriz.leer(trabajo, ejercicio), caso.avance_de_todas)
    # Lo que la calidad le pregunta a las demás reglas; la de la evidencia recordaría lo que leyó, y aquí no se escribe.
    caso.dichos.update(marcha=marcha.ver(caso), auditable=auditable.ver(caso), observaciones=observaciones.ver(caso))
    caso.dichos.update(
        incorrecciones=incorrecciones.ver(caso), cuadre_final=cuadre.ver(caso), revelaciones=revelaciones.ver(caso)
    )
    caso.dichos.update(estimaciones=estimaciones.ver(caso), evidencia=Dicho({"riesgos": {"riesgos": suyos}}))
    return Legajo(
        papeles=caso.papeles_de_todas,
        calidad=calidad.ver(caso).datos or {},
        riesgos=[uno for uno in suyos if uno["significativo"]],
        fechas={**calendario["legajo"], **(como_quedo(caso) if calendario["legajo"]["cerrado"] else {})},
        independencia=_renglon(calendario, "independencia"),
        abiertos=abiertos(caso),
        esperan={
            quien: cuantas_esperan(trabajo, ejercicio, quien)
            + sum(otra.get(f"esperan_{quien}") or 0 for otra in caso.las_demas)
            for quien in ("socio", "encargado")
        },
    )


def leer(carpeta: Path, ejercicio: str | None, hoy: date) -> Legajo:
    if Path(carpeta, ENCABEZADO).is_file():
        return _de_la_copia(carpeta, ejercicio)
    return _de_esta_compu(carpeta, alta.ejercicio_actual(carpeta, ejercicio), hoy)
