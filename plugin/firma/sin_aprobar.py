"""Lo que se pregunta antes de anotar la fecha del informe, y se repite antes de cerrar el legajo: cuántos papeles no aprobó
nadie, y lo que se aprobó o se decidió después de ese día."""

from collections.abc import Iterator
from datetime import date
from typing import Any

from dudas.cliente.palabras import con_mayuscula, enumerar
from expediente import alcance, calidad
from expediente.dias import dia, larga
from expediente.incorrecciones import INCORRECCIONES
from expediente.marcha import MARCHA
from expediente.tiempos import ahora
from firma.caso import Caso, en_su_compu, falta_que_llegue

Papel = dict[str, Any]
_LA_FECHA = "NIA 700 (Revisada), párrafo 49"


def despues_de(papeles: list[Papel], fecha: date) -> list[tuple[Papel, date]]:
    """Los que se aprobaron cuando el informe ya estaba fechado, con su día."""
    aprobados = ((p, dia((p.get("aprobacion") or {}).get("fecha"))) for p in papeles if p.get("estado") == "revisado")
    return [(p, cuando) for p, cuando in aprobados if cuando and cuando > fecha]


def _sin_noticias(caso: Caso) -> Iterator[str]:
    """Lo que alguien aprueba en una copia o en su celular sólo le llega a la compu que hizo el papel, cuando abre."""
    en_camino, hoy = caso.aprobados_en_camino, dia(ahora())
    esperan = {
        alcance.cual(p)
        for p in caso.papeles_de_todas
        if p.get("va_en_otra") and p.get("estado") == "listo" and p not in en_camino
    }
    for otra in caso.las_demas if esperan else ():
        suyos = [
            f"“{p['nombre']}”"
            for p in otra.get("papeles") or []
            if p.get("estado") == "listo" and alcance.cual(p) in esperan
        ]
        if suyos and (desde := dia(otra.get("publicado"))) and hoy and desde < hoy:
            estan = "está" if len(suyos) == 1 else "están"
            yield (
                f"De {enumerar(suyos, 3)}, que {estan} {en_su_compu(otra)}, no llega nada desde el {larga(desde)}: si está apagada,"
                " todavía no recibe lo que alguien haya aprobado a distancia, y conviene prenderla antes."
            )


def dichos(caso: Caso, fecha: date) -> Iterator[str]:
    """Otra compu pudo decidir algo sin saber que ya se había fechado."""
    papeles = caso.papeles_de_todas
    en_camino, tarde = caso.aprobados_en_camino, despues_de(papeles, fecha)
    faltan = sum(p.get("estado") != "revisado" for p in papeles) - len(en_camino)
    if faltan:
        siguen = "sigue" if faltan == 1 else "siguen"
        cuales = f"{faltan} de los {len(papeles)} papeles {siguen}" if len(papeles) > 1 else "Su único papel sigue"
        yield f"{cuales} sin aprobar (NIA 330, párrafo 26)."
    if en_camino:
        yield f"{con_mayuscula(falta_que_llegue(en_camino))}."
    yield from _sin_noticias(caso)
    if en_otra := [f"“{p['nombre']}”" for p in papeles if p.get("de_otra") and not p.get("va_en_otra")]:
        yield f"De {enumerar(en_otra, 3)}, que lleva otra compu del equipo, todavía no llega nada: conviene prenderla antes."
    if tarde:
        ultimo = larga(max(cuando for _, cuando in tarde))
        como = f"Un papel se aprobó después del {larga(fecha)}: el {ultimo}"
        if len(tarde) > 1:
            como = f"{len(tarde)} papeles se aprobaron después del {larga(fecha)}, el último el {ultimo}"
        yield f"{como} ({_LA_FECHA})."
    aqui = caso.trabajo, caso.ejercicio
    for que, suyo, norma in (
        ("La carta de encargo se firmó", caso.avance["fechas"].get("carta"), "NIA 210, párrafo 10"),
        ("La materialidad se decidió", {"fecha": (caso.materialidad or {}).get("desde")}, _LA_FECHA),
        ("El socio concluyó de la empresa en funcionamiento", MARCHA.del_ano(*aqui).get("socio"), _LA_FECHA),
        ("El socio concluyó de las incorrecciones", INCORRECCIONES.del_ano(*aqui).get("socio"), _LA_FECHA),
        (
            "La revisión de calidad se terminó",
            calidad.del_ano(*aqui).get("terminada"),
            "NIA 220 (Revisada), párrafo 36",
        ),
    ):
        if (cuando := dia((suyo or {}).get("fecha"))) and cuando > fecha:
            yield f"{que} después, el {larga(cuando)} ({norma})."
