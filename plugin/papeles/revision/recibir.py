"""Lo que una auditoría trae ya decidido cuando una persona la abre en esta compu: se sella una vez, y el sello lo dice."""

from pathlib import Path
from typing import Any

from expediente import aprobaciones, avance, sellos
from expediente.correcciones import CORRECCIONES, decididas, sellar_decision
from papeles.revision import aprobados


def _lo_aprobado(trabajo: Path, ejercicio: str, papel: dict[str, Any], primera: bool) -> dict[str, Any]:
    firma = papel.get("primera_firma" if primera else "aprobacion") or {}
    aprobacion = {"rubro": papel.get("rubro"), "papel": papel.get("nombre"), "corrida": papel.get("corrida"), **firma}
    entregado = aprobados.lo_entregado(trabajo, papel.get("corrida"))
    # Si desde entonces lo cambió alguien, lo aprobado es lo de antes.
    if entregado and firma.get("huella"):
        entregado[next(iter(entregado))] = firma["huella"]
    aprobados.guardar(trabajo, str(papel.get("corrida")), entregado)
    que = {"ejercicio": ejercicio, "aprobacion": aprobacion, "entregado": entregado}
    return {**que, "nota": papel.get("nota"), **({"primera": True} if primera else {})}


def sellar_lo_que_trae(trabajo: Path) -> int:
    suyas = aprobaciones.selladas(trabajo) or {}
    ques = []
    for ejercicio, del_ano in avance.AVANCE.como_esta(trabajo)["ejercicios"].items():
        for papel in del_ano.get("papeles", []):
            primera = papel.get("estado") == "listo" and bool(papel.get("primera_firma"))
            if primera or papel.get("estado") == "revisado":
                que = _lo_aprobado(trabajo, ejercicio, papel, primera)
                if aprobaciones.llave(ejercicio, papel, que["aprobacion"]) not in suyas:
                    ques.append(que)
    correcciones = decididas(CORRECCIONES.como_esta(trabajo), trabajo)
    cuando = sellos.momento(trabajo)
    sellos.sellar(trabajo, "aprobar", "", *ques, cuando=cuando, recibido=True)
    sellar_decision(trabajo, *correcciones, cuando=cuando, recibido=True)
    # Siempre queda uno: dice que esta auditoría ya se recibió.
    sellos.sellar(trabajo, "recibir", "", {"sellados": len(ques) + len(correcciones)}, cuando=cuando)
    # Una sesión sólo puede dejar de escribir en lo que ya está.
    Path(trabajo, "_control", "aprobaciones.jsonl").touch()
    for ejercicio in avance.AVANCE.como_esta(trabajo)["ejercicios"]:
        with avance.cambiar(trabajo, ejercicio):
            pass  # Al abrirlo queda el renglón de cada una.
    return len(ques) + len(correcciones)
