"""Las reglas de «Antes de firmar», en su orden. Cada una es de su tema, en su carpeta; aquí sólo se nombran.

Se llaman con cada cambio de la auditoría: lo que tarda en cargar, como abrir un libro, se importa al usarlo.
"""

from collections.abc import Callable
from typing import NamedTuple

from firma import (
    alcance,
    aprisa,
    calidad,
    cierre,
    cobertura,
    contexto,
    en_riesgo,
    estimaciones,
    evidencia,
    excelencia,
    experto,
    grupo,
    independencia,
    instrucciones,
    litigios,
    minimo,
    observaciones,
    revelaciones,
    saldos,
)
from firma.auditable import regla as auditable
from firma.caso import Caso, Dicho
from firma.cobertura import completar
from firma.correcciones import del_encargado, en_las_demas, pendientes_del_socio
from firma.cuadre import visto as cuadre
from firma.incorrecciones import regla as incorrecciones
from firma.marcha import regla as marcha


class Parte(NamedTuple):
    clave: str
    """Con la que va en la respuesta del calendario."""
    que: str
    """Cómo se nombra si no se pudo leer: «no se pudo revisar …»."""
    ver: Callable[[Caso], Dicho]
    sostiene: bool = True
    """Si de ella depende el informe: lo que no se pudo leer no deja fecharlo."""
    en: str | None = None
    """Dónde se resuelve lo que no deja fechar, como lo conoce la página; None si es en su renglón."""


PARTES: tuple[Parte, ...] = (
    Parte("socio", "quién lo firma", minimo.quien_firma, en="socio"),
    Parte("materialidad", "la materialidad", minimo.materialidad, en="materialidad"),
    Parte("de_las_demas", "lo que espera a quien firma en las demás compus", en_las_demas, sostiene=False),
    Parte("correcciones", "lo que chocó con un aviso", del_encargado, en="correcciones"),
    Parte("alcance", "los papeles que faltan en el alcance", alcance.ver, en="alcance"),
    Parte("cobertura", "el año cubierto de cada cuenta", cobertura.ver),
    Parte("completar", "los papeles que falta completar", completar.ver, sostiene=False),
    Parte("en_riesgo", "lo que pone en riesgo el informe", en_riesgo.ver),
    Parte("instrucciones", "los documentos con instrucciones", instrucciones.ver),
    Parte("marcha", "la empresa en funcionamiento", marcha.ver),
    Parte("saldos", "los saldos iniciales", saldos.ver, en="saldos"),
    Parte("auditable", "si la auditoría se puede hacer", auditable.ver),
    Parte("experto", "los expertos del despacho", experto.ver),
    Parte("cuadre_final", "el cuadre final de los estados", cuadre.ver, en="cuadre"),
    Parte("litigios", "las cartas a los abogados", litigios.ver),
    Parte("estimaciones", "las estimaciones contables", estimaciones.ver),
    Parte("incorrecciones", "las incorrecciones sin corregir", incorrecciones.ver),
    Parte("evidencia", "la evidencia y los riesgos", evidencia.ver),
    Parte("excelencia", "lo que se revisó desde fuera", excelencia.ver, sostiene=False),
    Parte("independencia", "la independencia del equipo", independencia.ver, en="independencia"),
    Parte("carta", "la carta de encargo", minimo.carta, en="carta"),
    Parte("grupo", "los componentes del grupo", grupo.ver),
    Parte("revelaciones", "lo que falta revelar", revelaciones.ver),
    Parte("observaciones", "la carta del año pasado", observaciones.ver),
    Parte("contexto", "el giro de la empresa", contexto.ver, sostiene=False),
    Parte("calidad", "la calidad del encargo", calidad.ver, en="calidad"),
    Parte("pendientes", "lo que sólo decide quien firma", pendientes_del_socio, en="pendientes"),
    Parte("posteriores", "los hechos posteriores", minimo.posteriores, en="posteriores"),
    Parte("papeles", "los papeles por aprobar", minimo.papeles, en="papeles"),
    Parte("aprisa", "lo que se aprobó aprisa", aprisa.ver, sostiene=False),
    # Al final: junta lo que dicen las demás.
    Parte("cierre", "los documentos del cierre", cierre.ver, sostiene=False),
)
