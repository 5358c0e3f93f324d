"""Los pendientes para el encargado y las preguntas del asistente de esta compu, como los ven las demás."""

from pathlib import Path
from typing import Any

from collections.abc import Mapping, Sequence
from expediente import pendientes as los_pendientes
from expediente.apartados import APARTADOS
from expediente.correcciones import ESPERA_PRUEBA, ESPERAN_SOCIO, insistidas, las_decide_el_encargado
from expediente.materialidad import ALCANZA
from expediente.nombres import plano
from expediente.leido import de_la_pregunta, del_pendiente
from expediente.por_confirmar import CLASE as SE_ANOTA
from expediente.preguntas import PREGUNTAS, SE_ESPERA, se_contesta_en_equipo, se_ve_en
from expediente.un_pendiente import de_quien

_TAL_CUAL = (
    "titulo",
    "pregunta",
    "recomendacion",
    "fundamento",
    "materialidad",
    "prioritario",
    "monto",
    "monto_corregido",
    "condicional",
    "rubro",
    "papel",
    "papeles",
    "tema",
    "observado",
    "comprobado",
    "a_quien",
    "pasos",
    "vence",
    "para_el_cliente",
    "para_el_equipo",
    "periodo",
    "dijeron",
    "resuelve",
    "pide_cambio",
    "decision",
    "quien",
)
# Los que no preguntan por ninguna cifra: de ellos no falta saber cuánto. La página los conoce igual.
_SIN_CIFRA = ("plantillas", "papel_nuevo", "fondo", "hecho_con", "sospechoso")


def _ultimas(trabajo: Path) -> dict[str, dict[str, Any]]:
    """Lo que aportó quien no lo decide no es la respuesta."""
    return {una["id"]: una for una in los_pendientes.contestado(trabajo) if una.get("decide") is not False}


def pendientes(trabajo: Path, ejercicio: str, papeles: Sequence[Mapping[str, Any]]) -> list[dict[str, Any]]:
    dichas, van = los_pendientes.contestado(trabajo), insistidas(trabajo)
    del_encargado = las_decide_el_encargado(trabajo)
    documentos = {uno["id"]: uno.get("sha256") for uno in APARTADOS.todas(trabajo)}
    no_se_piden, sin_decidir = los_pendientes.callados(trabajo), los_pendientes.indicios_sin_decidir(trabajo)

    def como_se_ve(p: Mapping[str, Any]) -> dict[str, Any]:
        id, aviso = p["id"], p.get("aviso") or {}
        nuevas = los_pendientes.sin_aplicar(p, dichas)
        contestada = los_pendientes.la_que_decide(p, dichas)
        estado = van.get(id, "") if nuevas and nuevas[-1].get("insiste") else str(aviso.get("estado"))
        if contestada and contestada.get("eleccion") == "asi":
            estado = ""  # Aceptó lo recomendado: ya no espera a nadie.
        abierto = aviso.get("estado") == "abierto" and all(
            una["fecha"] <= str(aviso.get("fecha") or "") for una in nuevas
        )
        return {
            "id": id,
            "clase": "pendiente",
            **{campo: p[campo] for campo in _TAL_CUAL if p.get(campo) not in (None, "")},
            **({"para_el_cliente": None} if id in no_se_piden else {}),
            **({"materialidad": ""} if p.get("monto") is None and any(p.get(c) for c in _SIN_CIFRA) else {}),
            **({"lo_dice": "varemo"} if de_quien(p) == "varemo" else {}),
            "huella": del_pendiente(p),
            "para": "socio" if p.get("resuelve") == "socio" else "encargado",
            "solo_ahi": bool(p.get("sospechoso")),
            **({"con_orden": True} if p.get("orden_en_documento") else {}),
            **({"de_plantilla": True} if p.get("plantillas") else {}),
            **({"posible_fraude": True} if id in sin_decidir else {}),
            "apartado": documentos.get(p.get("sospechoso")),
            "espera_socio": estado in ESPERAN_SOCIO,
            **({"espera_encargado": True} if estado in ESPERAN_SOCIO and id in del_encargado else {}),
            "espera_prueba": estado == ESPERA_PRUEBA,
            "aviso_abierto": abierto,
            "detiene": [x["nombre"] for x in papeles if los_pendientes.detiene_a(p, x)],
            "corrige": [x["nombre"] for x in papeles if id in _ids(x)],
            "contestada": contestada and {c: contestada.get(c) for c in ("texto", "quien", "fecha", "eleccion")},
            # También lo que su asistente ya tomó, y sigue abierto porque espera algo más.
            "ya_decidido": los_pendientes.ya_lo_decidieron(p, dichas),
            "platica_socio": p.get("platica_socio") or [],
        }

    abiertos = (p for p in los_pendientes.PENDIENTES.todas(trabajo) if p.get("estado") == "abierta")
    return [como_se_ve(p) for p in abiertos if str(p.get("ejercicio")) == ejercicio]


def de_la_69b(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """De quiénes de la lista del 69-B ya se preguntó aquí: bajan lo mismo del SAT, y al socio se le pregunta una vez."""
    return [
        {campo: p.get(campo) for campo in ("indicio_de", "monto")}
        for p in los_pendientes.PENDIENTES.todas(trabajo)
        if str(p.get("indicio_de")).startswith("69-B ")
        and str(p.get("ejercicio")) == ejercicio
        and not los_pendientes.se_cerro_solo(p)
    ]


def resueltos(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """
    Lo que aquí ya se preguntó y se resolvió: si venía de una compu que ya no entra, no le falta a nadie. `otra_vez`: no es la que esta
    compu preguntó sola de lo suyo.
    """
    todos, alcanza = los_pendientes.PENDIENTES.todas(trabajo), plano(ALCANZA)

    def otra_vez(p: Mapping[str, Any]) -> bool:
        return not p.get("hecho_con") and plano(str(p.get("titulo"))) == alcanza

    return [
        {"titulo": p.get("titulo"), **({"otra_vez": True} if otra_vez(p) else {})}
        for p in todos
        if p.get("estado") == "resuelta" and str(p.get("ejercicio")) == ejercicio
    ]


def _ids(papel: Mapping[str, Any]) -> set[str]:
    return {str(id).upper() for una in papel.get("corregir") or [] for id in una.get("pendientes") or []}


def preguntas(trabajo: Path, ejercicio: str, pasadas: dict[str, Any], de_otras: set[str]) -> list[dict[str, Any]]:
    """Las que se esperan, y las que acaba de contestar otra compu, para que ahí se vea que ya quedó."""
    campos = ("tipo", "estado", "titulo", "pregunta", "recomendacion", "evidencia", "fundamento", "duda")

    def como_se_ve(q: Mapping[str, Any]) -> dict[str, Any]:
        respuesta, ficha = q.get("respuesta"), q.get("ficha")
        return {
            "id": q["id"],
            "clase": "pregunta",
            **{campo: q[campo] for campo in campos if q.get(campo)},
            # En un cambio, también lo que quita.
            **({"ficha": {c: ficha.get(c) for c in ("texto", "seccion", "antes") if c in ficha}} if ficha else {}),
            **({"se_anota": True} if SE_ANOTA in q else {}),
            "huella": de_la_pregunta(q),
            "para": "encargado",
            "pasada": pasadas.get(q["id"]),
            "contestada": respuesta
            and {"texto": respuesta["visible"], "quien": respuesta["quien"], "fecha": respuesta["t"]},
        }

    return [
        como_se_ve(q)
        for q in PREGUNTAS.todas(trabajo)
        if se_ve_en(q, ejercicio)
        and se_contesta_en_equipo(q)
        and (q.get("estado") in SE_ESPERA or (q.get("respuesta") or {}).get("vez") in de_otras)
    ]


def decidido(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Lo que ya se contestó sobre toda la auditoría: a las demás les sirve saberlo."""
    ultimas = _ultimas(trabajo)
    return [
        {
            **{campo: p.get(campo) for campo in ("id", "tema", "titulo")},
            "clase": "pendiente",
            "respuesta": ultimas[p["id"]]["texto"],
            **{campo: ultimas[p["id"]].get(campo) for campo in ("quien", "fecha")},
        }
        for p in los_pendientes.PENDIENTES.todas(trabajo)
        if p.get("estado") == "resuelta"
        and not p.get("papel")
        and p["id"] in ultimas
        and str(p.get("ejercicio")) == ejercicio
    ]
