"""
Lo que alguien decidió para toda la auditoría y no valió: cuando llegó a las demás compus, otra persona ya había decidido otra cosa. Se
le dice en la compu que use, como lo que no se aplicó en otra.
"""

from collections.abc import Iterator, Mapping
from pathlib import Path
from typing import Any

from equipo.en_comun.registro import EN_COMUN, del_ano
from equipo.entre_compus.estados import cual_papel
from expediente import avance, calidad
from expediente.nombres import plano

Suyo = dict[str, Any]
TERMINADA = "calidad/terminada"
FECHAR = "legajo/fechar"


def _los_escogidos(de_hoy: Mapping[str, Any], compus: list[Suyo]) -> Iterator[Suyo]:
    """Lo ya aprobado no se quita escogiendo el otro: quien lo escogió todavía no sabía que se había aprobado."""
    for escogido in (de_hoy.get("se_queda") or {}).values():
        aprobados = [
            (una, papel)
            for una in compus
            for papel in una.get("papeles") or []
            if cual_papel(papel) == cual_papel(escogido) and papel.get("estado") == "revisado"
        ]
        if aprobados and escogido["compu"] not in {una["compu"] for una, _ in aprobados}:
            una, papel = aprobados[0]
            aprobo = papel.get("aprobo") or (papel.get("aprobacion") or {}).get("quien") or una.get("persona")
            yield {
                "quien": escogido["quien"],
                "cual": escogido["fecha"],
                "titulo": f"Quedarse con el de {escogido['de']} en “{escogido['nombre']}”",
                "razon": f"{aprobo or 'alguien'} ya había aprobado el suyo",
                "compu": una["compu"],
                "fecha": str(papel.get("desde") or escogido["fecha"]),
            }


def _la_calidad(trabajo: Path, ejercicio: str, de_hoy: Mapping[str, Any]) -> Iterator[Suyo]:
    suyo = calidad.del_ano(trabajo, ejercicio)
    decision, terminada = suyo.get("decision"), suyo.get("terminada")
    if not decision:
        return
    fechado = (de_hoy.get("legajo") or {}).get("fechado") or {}
    lugares = del_ano(EN_COMUN.leer(trabajo), ejercicio)["lugares"]

    def no_valio(cual: Suyo, titulo: str, razon: str, por: str, fecha: str) -> Suyo:
        de = (lugares.get(por) or {}).get("vale", {}).get("de")
        return {
            "quien": cual["nombre"],
            "cual": cual["fecha"],
            "titulo": titulo,
            "razon": razon,
            "compu": de,
            "fecha": fecha,
        }

    revisor = (decision.get("revisor") or {}).get("nombre")
    decidio = f"Que {revisor} revise la calidad del encargo" if revisor else "Que no lleve revisión de calidad"
    if terminada and calidad.la_que_termino(trabajo, ejercicio, suyo):
        yield no_valio(decision, decidio, f"{terminada['nombre']} ya la había terminado", TERMINADA, terminada["fecha"])
    elif terminada and terminada["de"] != decision["fecha"] < terminada["fecha"]:
        yield no_valio(
            terminada,
            "Terminar la revisión de calidad",
            f"{decision['nombre']} ya había decidido {decidio[:1].lower()}{decidio[1:]}",
            "calidad/decision",
            decision["fecha"],
        )
    elif (
        revisor
        and "" < str(fechado.get("anotado") or "") < decision["fecha"]
        and not decision.get("ya_fechado")
        and not (terminada and terminada["de"] == decision["fecha"])
    ):
        yield no_valio(decision, decidio, "el informe ya se había fechado", FECHAR, fechado["anotado"])


def lo_de(trabajo: Path, ejercicio: str, mio: Suyo, otras: list[Suyo]) -> list[Suyo]:
    """Lo que decidió quien usa esta compu, lo haya decidido en la que sea."""
    de_hoy, yo = avance.leer(trabajo, ejercicio), plano(str(mio.get("persona") or ""))
    todas = [*_los_escogidos(de_hoy, [mio, *otras]), *_la_calidad(trabajo, ejercicio, de_hoy)]
    return [
        {
            **{campo: una[campo] for campo in ("titulo", "razon", "compu", "fecha", "quien")},
            "rid": f"{una['titulo']} {una['cual']}",
            "ejercicio": ejercicio,
            "clase": "de_todas",
            "id": "",
            "eleccion": "",
        }
        for una in todas
        if yo and plano(str(una["quien"])) == yo
    ]
