"""El trabajo de un experto del despacho cuenta como evidencia hasta que una persona aprueba su papel (NIA 620). Informa: no
detiene la fecha."""

from typing import Any

from dudas.cliente.palabras import enumerar
from expediente import avance, experto
from expediente.nombres import plano
from firma.caso import Caso, Dicho

NORMA = "NIA 620, párrafos 12 y 13"


def _para_el_socio(nombre: str, aprobado: bool, usan: list[dict[str, Any]]) -> str:
    en = enumerar([f"“{uno['nombre']}”" for uno in usan]) or "el papel de su área"
    if aprobado:
        apoya = "apoyan" if len(usan) > 1 else "apoya"
        return f"{en} se {apoya} en “{nombre}”: si la opinión no se modifica, el informe no menciona al experto (NIA 620, párrafo 14)"
    return (
        f"el trabajo de “{nombre}” todavía no es evidencia para {en}: falta que una persona apruebe su papel ({NORMA})"
    )


def ver(caso: Caso) -> Dicho:
    suyos = [
        papel for papel in caso.papeles_de_todas if plano(papel.get("nombre") or "").startswith(plano(experto.SE_LLAMA))
    ]
    if not suyos:
        return Dicho()
    usos = experto.de_todas(caso.trabajo, caso.ejercicio, caso.las_demas)
    dichos = []
    for papel in suyos:
        nombre = str(papel["nombre"])
        ligados = [uso.get("usa") or {} for uso in usos if plano(str(uso.get("papel"))) == plano(nombre)]
        # El que lo usaba pudo salir del alcance.
        siguen = (avance.buscar(caso.avance, str(uno.get("rubro", "")), str(uno.get("nombre", ""))) for uno in ligados)
        usan = [{campo: uno[campo] for campo in ("rubro", "nombre")} for uno in siguen if uno]
        aprobado = papel.get("estado") == "revisado"
        dichos.append(
            {
                "nombre": nombre,
                "estado": papel.get("estado"),
                "usa": usan[0] if usan else None,
                "tambien": usan[1:],
                "socio": _para_el_socio(nombre, aprobado, usan),
                "aprobado_por": (papel.get("aprobacion") or {}).get("quien"),
            }
        )
    return Dicho({"papeles": dichos, "norma": NORMA}, mas=[uno["socio"] for uno in dichos])
