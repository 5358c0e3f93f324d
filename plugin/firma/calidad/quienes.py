"""Quién trabaja en la auditoría, quién no puede revisarla y desde cuándo la firma su socio."""

from collections.abc import Iterator
from itertools import chain
from pathlib import Path
from typing import Any

from expediente import calidad, independencia
from expediente.alta import SocioQueFirma, de_ese_ano
from expediente.auditable import AUDITABLE
from expediente.correcciones import corrigieron
from expediente.firma import quien_lo_firma
from expediente.incorrecciones import INCORRECCIONES
from expediente.leido import huella
from expediente.marcha import MARCHA
from expediente.dias import dia
from expediente.nombres import plano
from firma.caso import Caso
from firma.independencia.equipo import firmaron, los_del_equipo

Registro = dict[str, Any]

ENFRIA = 2
"""Los años que espera quien la firmó antes de revisarla."""
MUCHOS = 7
"""Los años con el mismo socio que ya pueden crear una amenaza de familiaridad."""


def _el_de(caso: Caso, ejercicio: int) -> str | None:
    return quien_lo_firma(caso.trabajo, str(ejercicio)).get("persona_id")


def gente(caso: Caso) -> list[str]:
    foto = independencia.leer(caso.trabajo, caso.ejercicio)
    # De quien tiene una amenaza con la empresa no se sabe que trabaje en ella.
    suya = {"personas": [], **foto, "abiertas": []}
    firmas = firmaron(caso.trabajo, caso.ejercicio, caso.papeles_de_todas, caso.las_demas)
    todos = los_del_equipo(caso.firma, firmas, suya)
    return [una["nombre"] for una in todos]


def _decidieron(trabajo: Path, ejercicio: str) -> set[str]:
    """Quienes decidieron algo de ella como quien la firma."""
    suyos = (registro.cada_vez(trabajo, ejercicio) for registro in (AUDITABLE, MARCHA, INCORRECCIONES))
    return {str(dicho.get("persona_id")) for dicho in chain(calidad.del_socio(trabajo, ejercicio), *suyos)}


def _la_firmaron(caso: Caso, uno: int, hoy: int) -> Iterator[SocioQueFirma]:
    """También quien dejó de firmarla a medio año; el que se puso por error se quita el mismo día, sin haber decidido nada."""
    for una in de_ese_ano(caso.alta, str(uno)).get("firmaron") or []:
        mismo_dia = dia(una.get("desde")) == dia(una.get("hasta"))
        if not mismo_dia or str(una.get("persona_id")) in _decidieron(caso.trabajo, str(uno)):
            yield una
    if uno < hoy and (suya := _el_de(caso, uno)):
        yield {"persona_id": suya}


def _antes(caso: Caso) -> dict[str, int]:
    """El último año en que la firmó cada quien, de los que espera antes de revisarla."""
    ano = int(caso.ejercicio)
    return {
        str(suya.get("persona_id")): uno
        for uno in range(ano - ENFRIA, ano + 1)
        for suya in _la_firmaron(caso, uno, ano)
    }


def para_las_demas(caso: Caso) -> Registro:
    """Quién la firmó antes, según los años que lleva esta compu: la que apenas se une no los tiene."""
    return {"antes": _antes(caso), "socio": _el_de(caso, int(caso.ejercicio)), "desde": _desde(caso)}


def excluye(caso: Caso) -> Registro:
    """Con lo que la página marca a quién puede escoger, y con lo que aquí se vuelve a comprobar."""
    ano, antes = int(caso.ejercicio), _antes(caso)
    for quien, uno in (
        una for otra in caso.las_demas for una in ((otra.get("la_firmaron") or {}).get("antes") or {}).items()
    ):
        antes[quien] = max(uno, antes[quien]) if quien in antes else uno
    de_otras = (str(quien) for otra in caso.las_demas for quien in otra.get("corrigieron") or [])
    la_dejaron = (nombre for una in _la_firmaron(caso, ano, ano) if (nombre := una.get("nombre")))
    equipo = [*gente(caso), *corrigieron(caso.trabajo, caso.ejercicio), *de_otras, *la_dejaron]
    foto = independencia.leer(caso.trabajo, caso.ejercicio)
    decidida = str((calidad.del_ano(caso.trabajo, caso.ejercicio).get("decision") or {}).get("fecha") or "")
    return {
        "firma": caso.firma.get("persona_id"),
        "antes": antes,
        "equipo": list(dict.fromkeys(uno for quien in equipo for uno in independencia.sus_nombres(foto, quien))),
        # En una lista de antes de escogerlo puede faltar quien apenas entró al despacho.
        "socios": foto.get("socios") if str(foto.get("traido") or decidida) >= decidida else None,
    }


def se_fue(revisor: Registro, fuera: Registro) -> bool:
    """Ya no es socio del despacho; sin saber quiénes son, sigue siendo."""
    return fuera["socios"] is not None and str(revisor["persona_id"]) not in fuera["socios"]


def por_que_no(revisor: Registro, fuera: Registro) -> str | None:
    """Por qué esa persona no puede revisarla; None si puede."""
    id = str(revisor["persona_id"])
    if id == str(fuera["firma"]):
        return "firma esta auditoría"
    if id in fuera["antes"]:
        return f"la firmó en {fuera['antes'][id]}: dos años de enfriamiento"
    if plano(revisor.get("nombre") or "") in {plano(nombre) for nombre in fuera["equipo"]}:
        return "está en el equipo de esta auditoría"
    return None


def firma_desde(caso: Caso) -> int:
    """El primer año en que la firmó su socio: el que él dijo o, si no, el de la compu que más años lleva."""
    socio, dicho = caso.firma.get("persona_id"), calidad.del_ano(caso.trabajo, caso.ejercicio).get("equipo") or {}
    if not socio or dicho.get("persona_id") == socio:
        return _desde(caso)
    de_otras = (otra.get("la_firmaron") or {} for otra in caso.las_demas)
    return min([_desde(caso), *(suyo["desde"] for suyo in de_otras if suyo.get("socio") == socio)])


def _desde(caso: Caso) -> int:
    """El que él dijo, este año o antes, o el de los ejercicios que hay aquí."""
    ano = int(caso.ejercicio)
    socio = _el_de(caso, ano)
    desde = ano
    while True:
        dicho = calidad.del_ano(caso.trabajo, str(desde)).get("equipo") or {}
        if dicho.get("persona_id") == socio and dicho.get("desde"):
            return min(int(dicho["desde"]), desde)
        if not socio or _el_de(caso, desde - 1) != socio:
            return desde
        desde -= 1


def familiaridad(caso: Caso, suyo: calidad.DelAno) -> Registro:
    """Lo que se hace con ella: nada todavía, o su razón de que no hace falta. Que la revise otro lo sabe la revisión."""
    firma, desde = caso.firma, firma_desde(caso)
    socio, anos = firma.get("nombre") or "El socio que firma", int(caso.ejercicio) - desde + 1
    dicha = suyo.get("familiaridad") or {}
    # Lo que dijo otro socio era de su relación, no de ésta; y lo que dijo él de menos años, tampoco.
    es_de_esta = dicha.get("persona_id") == firma.get("persona_id") and (
        caso.fechado or dicha.get("anos", anos) >= anos
    )
    suya = dicha if es_de_esta else {}
    largo = ": una relación así de larga puede crear una amenaza de familiaridad" if anos >= MUCHOS else ""
    return {
        "huella": huella(firma.get("persona_id"), anos),
        "socio": socio,
        "persona_id": firma.get("persona_id"),
        "anos": anos,
        "desde": desde,
        "aviso": anos >= MUCHOS,
        "texto": f"{socio} lleva {anos} años firmándola, desde {desde}{largo}." if anos > 1 else "",
        "fundamento": "Código de Ética del IESBA, 540.3 A1 a A3",
        "salida": "no_hace_falta" if suya else None,
        "revisor": None,
        "decision": {"quien": suya["nombre"], **{campo: suya[campo] for campo in ("fecha", "razon")}} if suya else None,
        "fundamento_salidas": "Código de Ética del IESBA, 540.3 A5 (rotar quita la amenaza) y 540.3 A6 (que otro revise la reduce)",
    }
