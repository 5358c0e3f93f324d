"""Todo lo que se le ha pedido al cliente desde el arranque, por visita, con lo que ya llegó."""

from collections.abc import Iterable
from datetime import date
from pathlib import Path
from typing import Any

from dudas.cliente import llegadas, puntos
from dudas.cliente.llegadas import Parte
from dudas.cliente.palabras import con_mayuscula, con_punto, en_medio, lo_que_llego, lo_que_se_pide, sin_punto
from expediente import avance, solicitudes
from expediente.dias import dia, larga
from expediente.persona import EL_ASISTENTE

VISITAS = {"preliminar": "La visita preliminar", "final": "La visita final"}


def _renglon(una: dict[str, Any], parte: Parte | None, para: date | None, hoy: date) -> str:
    recibida = una["estado"] == "recibida"
    frase = f"- **{una['area']}.** {con_mayuscula(sin_punto(lo_que_llego(una))) if recibida else lo_que_se_pide(una)}"
    if recibida:
        llego = dia(una["llego"]["fecha"])
        cuando = f" el {larga(llego)}" if llego else ""
        if dijeron := una["llego"].get("dijeron"):
            return f"{frase}. Lo contestaron{cuando}: “{sin_punto(dijeron)}”."
        con = f": {una['llego']['archivo']}" if una["llego"].get("archivo") else ""
        segun = ", según el asistente" if una["llego"].get("quien") == EL_ASISTENTE else ""
        return f"{frase}. Recibido{cuando}{segun}{con}."
    if para:
        frase = f"{en_medio(frase)} ({'era para' if para < hoy else 'para'} el {larga(para)})"
    if parte is None:
        return con_punto(frase)
    # Nadie lo ha abierto: por eso se sigue pidiendo.
    quien = "por el nombre del archivo; lo confirma el asistente al abrirlo"
    return f"{con_punto(frase)}\n  - {parte.dicha()} ({quien})."


def lista(trabajo: Path, ejercicio: str, hoy: date, otras: Iterable[dict[str, Any]] = ()) -> dict[str, Any]:
    pedidas = solicitudes.leer(trabajo, ejercicio)
    todas = [una for una in pedidas["solicitudes"] if una["estado"] != "quitada"]
    partes_que_llegaron = llegadas.en_parte(trabajo, ejercicio, todas, otras)
    visitas = avance.leer(trabajo, ejercicio)["visitas"]
    # Con el mismo día que dice el correo.
    dichos = {una["id"]: puntos.de_una(una, visitas, pedidas["correos"], hoy) for una in todas}
    partes = [f"Dónde lo sube: {pedidas['liga']['url']}"] if pedidas.get("liga") else []
    # Lo que se pidió para la preliminar antes de decidir que fuera una sola, es para ésa.
    es_la_unica = "preliminar" not in (visitas.get("decidida") or VISITAS)
    for visita, titulo in ({"final": "La visita"} if es_la_unica else VISITAS).items():
        suyas = [
            _renglon(una, partes_que_llegaron.get(una["id"]), dichos[una["id"]].el_dicho(), hoy)
            for una in todas
            if es_la_unica or una["visita"] == visita
        ]
        if suyas:
            partes.append(f"## {titulo}\n\n" + "\n".join(suyas))
    faltan = [una for una in todas if una["estado"] == "pendiente"]
    return {
        "total": len(todas),
        "faltan": len(faltan),
        "recibidas": len(todas) - len(faltan),
        "vencidas": sum(dichos[una["id"]].vencido(hoy) for una in faltan),
        "markdown": "\n\n".join(partes) if todas else "",
        # Con su número se dice que llegó.
        "pendientes": [{campo: una[campo] for campo in ("id", "area", "pide")} for una in faltan],
    }
