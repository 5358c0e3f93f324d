"""Lo que una auditoría trae ya decidido cuando una persona la abre en esta compu: se sella una vez, y el sello lo dice."""

from pathlib import Path
from typing import Any

from expediente import aprobaciones, avance, sellos
from expediente.correcciones import CORRECCIONES, decididas, la_decision
from papeles.revision import aprobados


def _lo_aprobado(trabajo: Path, ejercicio: str, papel: dict[str, Any], primera: bool) -> dict[str, Any]:
    firma = papel.get("primera_firma" if primera else "aprobacion") or {}
    aprobacion = {"rubro": papel.get("rubro"), "papel": papel.get("nombre"), "corrida": papel.get("corrida"), **firma}
    entregado = aprobados.lo_entregado(trabajo, papel.get("corrida"))
    # Si desde entonces lo cambió alguien, lo aprobado es lo de antes.
    if entregado and firma.get("huella"):
        entregado[next(iter(entregado))] = firma["huella"]
    aprobados.guardar(trabajo, str(papel.get("corrida")), entregado)
    que = {"ejercicio": ejercicio, "aprobacion": aprobacion, "nota": papel.get("nota"), "entregado": entregado}
    quien = str(aprobacion.get("quien") or "")
    return {"decide": "aprobar", "quien": quien, "que": {**que, **({"primera": True} if primera else {})}}


def sellar_lo_que_trae(trabajo: Path) -> int:
    """Una que ya lleva sellos de esta compu o de su despacho no trae nada: lo que no los tenga, nadie lo decidió."""
    if sellos.buenos(trabajo):
        return 0
    ejercicios = avance.AVANCE.como_esta(trabajo)["ejercicios"]
    trae = []
    for ejercicio, del_ano in ejercicios.items():
        for papel in del_ano.get("papeles", []):
            primera = papel.get("estado") == "listo" and bool(papel.get("primera_firma"))
            if primera or papel.get("estado") == "revisado":
                trae.append(_lo_aprobado(trabajo, ejercicio, papel, primera))
    trae += map(la_decision, decididas(CORRECCIONES.como_esta(trabajo), trabajo))
    sellos.recibir(trabajo, trae)
    # Una sesión sólo puede dejar de escribir en lo que ya está.
    aprobaciones.ruta(trabajo).touch()
    for ejercicio in ejercicios:
        with avance.cambiar(trabajo, ejercicio):
            pass  # Al abrirlo queda el renglón de cada una.
    return len(trae)
