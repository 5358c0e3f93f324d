"""Lo que una auditoría pide esta semana a quien la firma y a quien la lleva, de lo mismo que dice su panel.

Va en el resumen de su copia: las demás compus arman su semana con él. Lo que ya es de todas (el informe, la materialidad,
las fechas) se distingue de lo que numera cada compu, que allá se suma.
"""

from collections.abc import Iterable, Mapping
from datetime import date, timedelta
from pathlib import Path
from typing import Any

from agenda.fechas.hitos import Hito, para_la_carta
from dudas.cliente import puntos
from equipo.llaves import es_de_otra
from expediente import avance
from expediente.apartados import APARTADOS, lo_dejan_otros
from expediente.correcciones import a_quien_espera
from expediente.dias import dia
from expediente.pendientes import detiene_a, los_de
from firma.correcciones import esperan

Dicho = dict[str, Any]

FORMATO = 1
DOS_SEMANAS = 14
# Los que se nombran; los demás sólo se cuentan.
NOMBRES = 5
COSAS = 12

DE_TODAS = {"periodo": "Decidir el periodo de la auditoría", "materialidad": "Decidir la materialidad"}
# En «… vence el jueves»; los demás, como en el calendario.
TITULOS = {
    "informe": "El informe",
    "legajo": "El cierre del legajo",
}
_YA_NO_VENCE = ("hecho", "en_curso", "estimado")
# El socio también ve éstas; las demás son de quien lleva la auditoría.
_DEL_SOCIO = ("carta", "informe", "dictamen", "asamblea")


def _frase(dicho: str) -> str:
    return dicho[:1].upper() + dicho[1:]


def _contadas(nombre: str, cosas: list[Any], cuantas: int = COSAS) -> Dicho:
    return {nombre: cosas[:cuantas], f"n_{nombre}": len(cosas)}


def se_regreso(papel: Dicho, pendientes: list[Dicho], ejercicio: str) -> bool:
    """Ya con la primera firma se le pidió un cambio desde lejos, que todavía no lleva: espera al encargado."""
    firmado = str((papel.get("primera_firma") or {}).get("fecha") or "")
    suyos = los_de(pendientes, ejercicio, str(papel.get("rubro")), str(papel.get("nombre"))) if firmado else []
    return any(uno.get("pide_cambio") == firmado for uno in suyos)


def _firma(calendario: Dicho, papeles: Iterable[Dicho], pendientes: list[Dicho], ejercicio: str) -> Dicho:
    antes = calendario["antes_de_firmar"]
    fechas = {uno["clave"]: uno.get("fecha") for uno in calendario["calendario"] if uno["estado"] != "hecho"}
    listos = [papel for papel in papeles if papel.get("estado") == "listo"]
    del_socio = [
        papel for papel in listos if papel.get("primera_firma") and not se_regreso(papel, pendientes, ejercicio)
    ]
    impide = [] if antes["fechado"] else [*antes["impide"], *esperan(antes)]
    return {
        "informe": fechas.get("informe"),
        "fechado": calendario["legajo"]["informe_fechado"],
        **_contadas("impide", [_frase(uno) for uno in impide], NOMBRES),
        "dictamen": fechas.get("dictamen"),
        **_contadas("socio", [str(uno.get("nombre")) for uno in del_socio], NOMBRES),
        **_contadas("revisar", [str(uno.get("nombre")) for uno in listos if not uno.get("primera_firma")], NOMBRES),
    }


def _lo_espera(uno: Dicho, papel: Dicho) -> bool:
    """El papel no sigue, o no se corrige, sin su respuesta."""
    se_corrige = papel.get("corregir") or [] if papel.get("estado") == "por_corregir" else []
    return detiene_a(uno, papel) or any(uno["id"] in (una.get("pendientes") or []) for una in se_corrige)


def _la_revisa(calendario: Dicho) -> str | None:
    """Quién no ha terminado de revisar su calidad: mientras, el informe no se fecha o, ya fechado sin ella, el legajo no se cierra."""
    calidad = calendario.get("calidad") or {}
    revisor = (calidad.get("decision") or {}).get("revisor") or {}
    detiene = (calidad.get("impide") or calidad.get("abierta")) and not calidad.get("sin_encargo")
    espera = calidad.get("situacion") == "en_revision" and detiene
    return revisor.get("persona_id") if espera else None


def _pesa(uno: Dicho, papeles: list[Dicho]) -> bool:
    """Lo demás se decide al abrir la auditoría."""
    dice = uno.get("materialidad") in ("global", "ejecucion") or any(
        uno.get(que) for que in ("detiene", "prioritario", "pide_cambio")
    )
    return dice or any(_lo_espera(uno, papel) for papel in papeles)


def _de_los_pendientes(trabajo: Path, esperan_a_alguien: Iterable[Dicho], papeles: list[Dicho]) -> list[Dicho]:
    # Los que nadie usa mientras.
    apartados = {
        uno.get("pendiente")
        for uno in APARTADOS.todas(trabajo)
        if uno.get("estado") == "apartado" and not lo_dejan_otros(uno)
    }
    return [
        {
            "para": uno["para"],
            "tipo": "pendiente",
            "id": uno["id"],
            "texto": uno.get("titulo") or uno.get("pregunta") or "",
            **({"apartado": True} if uno["id"] in apartados else {}),
        }
        for uno in esperan_a_alguien
        if uno["para"] == "socio" or uno["id"] in apartados or _pesa(uno, papeles)
    ]


def _decidir(decidir: list[Dicho]) -> Dicho:
    cuenta = {para: sum(uno["para"] == para for uno in decidir) for para in ("socio", "encargado")}
    return {"decidir": decidir[:COSAS], "n_decidir": cuenta}


def _del_cliente(trabajo: Path, ejercicio: str, hoy: date) -> list[Dicho]:
    """Lo que ya no llegó a tiempo se dice junto; lo demás, el día en que toca. También lo que le piden las demás compus."""
    from equipo.entre_compus.papeles import las_demas

    pedidos = puntos.del_cliente(trabajo, ejercicio, hoy, las_demas(trabajo, ejercicio))
    para = sorted(dicho for uno in pedidos if (dicho := uno.el_dicho()))
    tarde, faltan = [uno for uno in para if uno < hoy], [uno for uno in para if uno >= hoy]
    return [
        *([_vence("cliente_atrasado", "Lo que el cliente no ha entregado", tarde[0], len(tarde))] if tarde else []),
        *(_vence("cliente", "Lo que entrega el cliente", uno, faltan.count(uno)) for uno in sorted(set(faltan))),
    ]


def _vence(clave: str, titulo: str, fecha: date, cuantos: int = 0) -> Dicho:
    suyo = {"clave": clave, "titulo": titulo, "fecha": fecha.isoformat(), "socio": clave in _DEL_SOCIO}
    return {**suyo, "cuantos": cuantos} if cuantos else suyo


def _su_dia(uno: Hito, hitos: list[Hito], hoy: date) -> date | None:
    """El mismo que en la agenda: una visita que ya empezó no está vencida."""
    fecha = dia(para_la_carta(hitos) if uno["clave"] == "carta" else uno.get("fecha"))
    return None if fecha and fecha < hoy and uno["clave"].startswith("visita_") else fecha


def _las_que_vencen(hitos: list[Hito], del_cliente: list[Dicho], hoy: date) -> Dicho:
    suyas = [
        _vence(uno["clave"], TITULOS.get(uno["clave"]) or uno["titulo"], fecha)
        for uno in hitos
        # Lo que pone en riesgo una fecha no es otra; lo del cliente y lo que decide el socio van aparte.
        if uno["estado"] not in _YA_NO_VENCE
        and not uno.get("para")
        and uno["clave"] not in ("solicitudes", "despues")
        and (fecha := _su_dia(uno, hitos, hoy))
    ]
    hasta = (hoy + timedelta(days=DOS_SEMANAS)).isoformat()
    todas = [una for una in (*suyas, *del_cliente) if una["fecha"] < hasta]
    return _contadas("vence", sorted(todas, key=lambda una: una["fecha"]))


def bloque(
    trabajo: Path,
    ejercicio: str,
    dada: Mapping[str, Any],
    registros: Dicho,
    esperan_a_alguien: list[Dicho],
    de_todas: list[str],
) -> Dicho:
    """
    `registros`, como van en la copia; `esperan_a_alguien`, los pendientes sin contestar; `de_todas`, lo que falta decidir
    de toda la auditoría.
    """
    calendario, correcciones = (
        registros["calculado/calendario.json"],
        registros["_control/correcciones.json"]["correcciones"],
    )
    del_ano = registros["_control/avance.json"]["ejercicios"][ejercicio]
    papeles = del_ano["papeles"]
    ya_se_cerro = bool((del_ano.get("legajo") or {}).get("cerrado"))
    socio, hoy = dada["ejercicios"][ejercicio].get("socio_firma") or {}, date.fromisoformat(calendario["hoy"])
    return {
        "formato": FORMATO,
        "hoy": calendario["hoy"],
        "ejercicio": ejercicio,
        # Con un cambio abierto otra vez hay qué decidir.
        "cerrado": not avance.sigue_abierto(del_ano),
        "socio": {campo: socio.get(campo) for campo in ("persona_id", "nombre")},
        "encargado": (dada.get("despacho") or {}).get("encargado") or [],
        "revisor": _la_revisa(calendario),
        "firma": _firma(
            calendario,
            (uno for uno in papeles if not es_de_otra(uno)),
            registros["_control/pendientes.json"]["pendientes"],
            ejercicio,
        ),
        **_contadas(
            "diferencias",
            [
                {"id": una["id"], "que": una.get("que")}
                for una in correcciones
                if (una.get("diferencia") or {}).get("estado") == "abierta"
            ],
        ),
        **_decidir(
            [
                *({"para": "socio", **uno} for uno in calendario["antes_de_firmar"]["decide"]),
                *({"para": "encargado", "tipo": cual, "texto": DE_TODAS[cual]} for cual in de_todas),
                *(
                    {"para": quien, "tipo": "autorizar", "id": una["id"], "texto": str(una.get("que"))}
                    for una in correcciones
                    if (quien := a_quien_espera(una))
                ),
                *_de_los_pendientes(trabajo, esperan_a_alguien, papeles),
            ]
        ),
        # Lo que no llegó antes de cerrarlo ya no se espera, como en el calendario.
        **_las_que_vencen(calendario["calendario"], [] if ya_se_cerro else _del_cliente(trabajo, ejercicio, hoy), hoy),
    }
