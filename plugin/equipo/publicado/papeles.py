"""Los papeles que esta compu lleva, con lo que hace falta para revisarlos desde otra."""

import os
from collections.abc import Mapping, Sequence
from contextlib import suppress
from pathlib import Path
from typing import Any

from equipo.llaves import es_de_otra, id_de_papel
from expediente import Falla, aprobaciones, tomas
from expediente.leido import huella
from expediente.pendientes import con_que_se_aprobo
from expediente.tiempos import en_texto
from fuentes.ligas import indice
from papeles.hechura import entregas
from papeles.hechura.corridas import con_la_que_lo_hizo
from papeles.hechura.fuentes import como_se_leyeron, de_una_pasada
from papeles.revision import aprobados, huellas

_TAL_CUAL = (
    "rubro",
    "nombre",
    "estado",
    "desde",
    "nota",
    "corrida",
    "corregido",
    "corregir",
    "cierra",
    "llego",
    "no_es",
    "mirado",
    "hecho_en",
    "arranco",
    "en_visita",
)
_HECHOS = ("listo", "revisado")


def _copias(entradas: indice.Entradas, papel: dict[str, Any]) -> dict[str, Any]:
    """Las suyas en el legajo del equipo, y cuál es la de su entrega de hoy."""
    suyas = {
        r: una for r, una in entradas.items() if una.get("tipo") == "papel" and una.get("de") == indice.quien(papel)
    }
    de_hoy = next(iter(indice.de_su_entrega(entradas, papel)), None)
    if de_hoy is None:
        return {"legajo": list(suyas), "copia": None}
    # La de hoy, primero: es la que se abre.
    legajo = sorted(suyas, key=lambda relativa: relativa != de_hoy)
    # Con su hora, quien la tenga distinta sabe si es una de antes o una que alguien guardó después.
    una = suyas[de_hoy]
    desde = {"desde": en_texto(una["copia"][1] / 1e9)} if una.get("copia") else {}
    suyo = {campo: una[campo] for campo in ("apartada", "por_dentro") if una.get(campo)}
    return {"legajo": legajo, "copia": {"lugar": de_hoy, "sha256": una.get("puesto"), **desde, **suyo}}


def fuentes_de(
    trabajo: Path, entradas: indice.Entradas, papel: Mapping[str, Any], sabidas: dict[str, Any]
) -> list[dict[str, Any]]:
    """Leerlas de cada libro tarda: se vuelven a leer si llegó otra al legajo."""
    corrida = str(papel.get("corrida") or "")
    if papel.get("estado") not in _HECHOS or not corrida:
        return []
    # La que está junto a su copia: otro papel puede citar el mismo documento.
    junto = f"{os.path.dirname(next(iter(indice.de_su_entrega(entradas, papel)), ''))}/{indice.FUENTES}"
    copias = sorted((os.path.dirname(r) == junto, r) for r, una in entradas.items() if una.get("tipo") == "fuente")
    en_el_legajo = {str(entradas[r].get("origen")): r for _, r in copias}
    con, suyo = huella(en_el_legajo), sabidas.get(corrida) or {}
    if suyo.get("con") != con:
        if (entrega := entregas.papel_de(trabajo, corrida)) and not entregas.se_abre(entrega):
            return suyo.get("fuentes") or []
        suyas = [
            {
                **{campo: una[campo] for campo in ("archivo", "de", "lugar")},
                "legajo": en_el_legajo.get(os.path.relpath(una["ruta"], trabajo)) if una["ruta"] else None,
            }
            for una in como_se_leyeron(trabajo, corrida)
        ]
        sabidas[corrida] = {"con": con, "fuentes": suyas}
    return sabidas[corrida]["fuentes"]


def por_aprobar(trabajo: Path, papel: Mapping[str, Any]) -> dict[str, Any]:
    """
    La huella de cada archivo que se aprobaría, y lo que alguien les cambió a mano: en `cambio`, si todavía se revisa y hasta
    entonces no se aprueba; en `revisado`, lo que el asistente dio por bueno.
    """
    if papel.get("estado") == "listo":
        with suppress(Falla, OSError):
            corrida = str(papel.get("corrida"))
            entregado = aprobados.lo_entregado(trabajo, corrida)
            cambio = huellas.se_revisa(trabajo, corrida, entregado.values())
            revisado = huellas.ya_revisado(trabajo, corrida)
            return {
                "entregado": entregado,
                **({"cambio": cambio} if cambio else {}),
                **({"revisado": revisado} if revisado else {}),
            }
    return {}


def _la_primera(trabajo: Path, ejercicio: str, papel: dict[str, Any]) -> dict[str, Any]:
    """De dos firmas, la de quien lo revisó: ya aprobado la dicen los sellos, y el legajo lleva las dos."""
    if papel.get("estado") != "revisado":
        return papel.get("primera_firma") or {}
    reviso = aprobaciones.quienes(trabajo, ejercicio, papel).get("Revisó") or {}
    return {} if reviso == papel.get("aprobacion") else reviso


@de_una_pasada()
def papeles(
    trabajo: Path,
    ejercicio: str,
    todos: Sequence[Mapping[str, Any]],
    abiertos: dict[str, list[str]],
    sabidas: dict[str, Any],
) -> dict[str, list[dict[str, Any]]]:
    entradas, suyos = indice.comprobadas(trabajo, ejercicio), [p for p in todos if not es_de_otra(p)]

    def como_se_ve(p: dict[str, Any]) -> dict[str, Any]:
        id, aprobacion, primera = id_de_papel(p), p.get("aprobacion") or {}, _la_primera(trabajo, ejercicio, p)
        return {
            "id": id,
            "clase": "papel",
            **{campo: p[campo] for campo in _TAL_CUAL if p.get(campo)},
            "acabo": p.get("acabo") or p.get("desde"),
            "huella": huella(*(p.get(campo) for campo in ("estado", "corrida", "corregir"))),
            **por_aprobar(trabajo, p),
            **_copias(entradas, p),
            "fuentes": fuentes_de(trabajo, entradas, p, sabidas),
            "anexos": indice.sus_anexos(entradas, p),
            "abiertos": abiertos.get(id, []),
            "primera_firma": primera.get("quien"),
            "primera_fecha": primera.get("fecha"),
            "aprobo": aprobacion.get("quien"),
            "aprobado": aprobacion.get("fecha"),
            **({"aprobado_con": suyos} if (suyos := con_que_se_aprobo(trabajo, aprobacion)) else {}),
        }

    return {
        "papeles": [como_se_ve(con_la_que_lo_hizo(trabajo, p)) for p in suyos if p.get("estado") != "pendiente"],
        "por_hacer": [
            {"id": id_de_papel(p), **{c: p[c] for c in ("rubro", "nombre")}}
            for p in suyos
            if p.get("estado") == "pendiente"
        ],
        # El equipo se quedó con el de otra compu: desde cualquiera se puede regresar a éste.
        "cedidos": [{c: p[c] for c in ("rubro", "nombre")} for p in todos if es_de_otra(p) and p.get("hecho_aqui")],
        "corregir": [
            {c: p.get(c) for c in ("rubro", "nombre", "desde", "corregir")}
            for p in suyos
            if p.get("estado") == "por_corregir" and p.get("corregir")
        ],
    }


def contado(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """
    De cada conteo, dónde quedó en el legajo con sus fotos; en ningún lado, si no está como va hoy. `sin_papel`, si aquí ninguno lo
    cita.
    """
    from firma.evidencia.citado import sin_papel  # Sólo aquí: de este módulo toman poco muchos programas.

    contadas = tomas.contadas(trabajo, ejercicio)
    entradas = indice.comprobadas(trabajo, ejercicio) if contadas else {}
    faltan = list[str]()
    with suppress(Falla, OSError):
        faltan = sin_papel(trabajo, ejercicio, contadas)

    def donde(una: tomas.Toma) -> list[str]:
        cual, fotos = (una["id"], tomas.su_version(una)), {
            foto for foto in tomas.sus_fotos(una) if (trabajo / foto).is_file()
        }
        suyo = [r for r, e in entradas.items() if (e.get("origen"), e.get("version")) == cual]
        return suyo and [*suyo, *(r for r, e in entradas.items() if e.get("origen") in fotos)]

    return [{"titulo": una["titulo"], "legajo": donde(una), "sin_papel": una["titulo"] in faltan} for una in contadas]


def programa(trabajo: Path, ejercicio: str) -> dict[str, str] | None:
    """El de trabajo que lleva esta compu: su copia en el legajo del equipo."""
    suyos = [r for r, una in indice.comprobadas(trabajo, ejercicio).items() if una.get("tipo") == "programa"]
    return {"libro": suyos[0]} if suyos else None
