"""El trabajo de un experto del despacho cuenta como evidencia hasta que una persona aprueba su papel (NIA 620). Informa: no
detiene la fecha."""

from typing import Any

from expediente import avance, experto
from expediente.nombres import plano
from firma.caso import Caso, Dicho

NORMA = "NIA 620, párrafos 12 y 13"


def _para_el_socio(nombre: str, aprobado: bool, usa: dict[str, Any] | None) -> str:
    en = f"“{usa['nombre']}”" if usa else "el papel de su área"
    if aprobado:
        return f"{en} se apoya en “{nombre}”: si la opinión no se modifica, el informe no menciona al experto (NIA 620, párrafo 14)"
    return f"el trabajo de “{nombre}” todavía no es evidencia para {en}: falta que una persona apruebe su papel ({NORMA})"


def ver(caso: Caso) -> Dicho:
    suyos = [papel for papel in caso.papeles_de_todas if plano(papel.get("nombre") or "").startswith(plano(experto.SE_LLAMA))]
    if not suyos:
        return Dicho()
    usos = experto.de_todas(caso.trabajo, caso.ejercicio, caso.las_demas)
    dichos = []
    for papel in suyos:
        nombre, dicho = str(papel["nombre"]), usos.get(plano(papel["nombre"]), {}).get("usa") or {}
        # El que lo usaba pudo salir del alcance.
        usa = avance.buscar(caso.avance, str(dicho.get("rubro", "")), str(dicho.get("nombre", "")))
        aprobado = papel.get("estado") == "revisado"
        dichos.append(
            {
                "nombre": nombre, "estado": papel.get("estado"),
                "usa": usa and {campo: usa[campo] for campo in ("rubro", "nombre")},
                "socio": _para_el_socio(nombre, aprobado, usa),
                "aprobado_por": (papel.get("aprobacion") or {}).get("quien"),
            }
        )
    return Dicho({"papeles": dichos, "norma": NORMA}, mas=[uno["socio"] for uno in dichos])
