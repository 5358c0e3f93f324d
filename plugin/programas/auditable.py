"""Si la auditoría se puede hacer cuando el dueño decide todo y casi no hay controles. Corre en la carpeta de trabajo.

auditable.py proponer --desde -   {"senales": [{"texto", "fuente"}], "a_favor", "recomienda", "por_que"}
    recomienda: sustantivo (sólo con pruebas de detalle), salvedad (se acepta, y ya se sabe que faltará algo) o no_aceptar

Sólo el socio que firma, desde la aplicación:
auditable.py decidir --salida CUAL --razon T --vio HUELLA

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, exigir, la_persona, leer_desde, opciones, responder


def proponer(args: list[str]) -> None:
    from expediente.auditable import AUDITABLE
    from firma.auditable.decidir import proponer as anotar

    dadas = opciones(args, ["desde", "ejercicio"])
    aqui = donde(dadas)
    anotar(*aqui, leer_desde(*exigir(dadas, "desde")))
    ya = "El socio que firma ya lo decidió, y esto no se le enseña: si viste algo nuevo, díselo en un pendiente."
    falta = "Lo decide el socio que firma, en “Antes de firmar”."
    responder({"ok": True, "mensaje": ya if AUDITABLE.del_ano(*aqui).get("decision") else falta})


def decidir(args: list[str]) -> None:
    from firma.auditable.decidir import decidir as decide
    from firma.auditable.decidir import para_el_asistente

    vez = la_persona().vez
    dadas = opciones(args, ["salida", "razon", "vio", "ejercicio"])
    salida, razon, vio = (dadas.get(campo, "") for campo in ("salida", "razon", "vio"))
    decision = decide(*donde(dadas), salida, razon, vio, vez)
    responder({"ok": True, "mensaje": "Listo: quedó con tu nombre.", "para_el_asistente": para_el_asistente(decision)})


if __name__ == "__main__":
    correr({"proponer": proponer, "decidir": decidir})
