"""Lo que se le pide al cliente y el correo de la semana. Corre en la carpeta de trabajo de la auditoría.

solicitudes.py pedir --desde -    [{area, pide, visita: "preliminar" o "final", para: "2026-10-12",
    desde: "2026-01", hasta: "2026-09"}]: en palabras del cliente; para, desde y hasta pueden faltar, y sin visita es
    para la abierta. Lo que ya se pide con las mismas palabras toma su nueva fecha; si dice otra visita, se pide en las dos
solicitudes.py recibido --id S1 [--con ARCHIVO] [--que Q]    ya no se pide, y se agradece en el correo. Si llegó sólo una parte,
    Q es esa parte, en palabras del cliente, y lo que falta se pide aparte
solicitudes.py quitar --id S1 --razon R    también la que se dio por recibida y no era, o la que trae lo que dijeron de otra
    cosa: pedida otra vez con las mismas palabras, empieza de nuevo
solicitudes.py correo [--hoy DIA]
solicitudes.py lista [--docx ARCHIVO] [--hoy DIA]    en `pendientes`, lo que falta con su número
solicitudes.py copiado --quien Q [--cosas S1,P4]    lo que llevaba la copia; sin --cosas, lo que se pide hoy
solicitudes.py mandado --quien Q [--hoy DIA]
solicitudes.py liga --url U [--revisar] --quien Q    dónde sube el cliente sus cosas
solicitudes.py liga --quitar --quien Q

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date
from itertools import chain
from pathlib import Path

from comun import correr, donde, en_word, exigir, hoy_de, la_persona, leer_desde, opciones, responder


def pedir(args: list[str]) -> None:
    from expediente import solicitudes
    from expediente.auditable import no_se_acepto

    dadas = opciones(args, ["ejercicio", "desde", "quien"])
    (desde,) = exigir(dadas, "desde")
    de_cual, cosas = donde(dadas), leer_desde(desde)
    # En la rutina lo agrega el asistente, sin que nadie se lo pida.
    ids = solicitudes.pedir(*de_cual, cosas, dadas.get("quien") or "Varemo")
    pedidas, en_la_final = solicitudes.leer(*de_cual), solicitudes.visita_de_ahora(*de_cual) == "final"
    sigue = " ".join(
        f"{id} ya estaba para la visita final, y hasta entonces no sale en el correo: si hace falta ahora, pídelo con visita “preliminar”."
        for id, una in zip(ids, cosas, strict=True)
        if not en_la_final and not una.get("visita") and solicitudes.la(pedidas, id)["visita"] == "final"
    )
    if no_se_acepto(*de_cual):
        sigue = "El socio que firma no aceptó el encargo: queda anotado y no sale en ningún correo mientras siga así. Díselo a la persona."
    responder({"ok": True, "ids": ids, **({"sigue": sigue} if sigue else {})})


def recibido(args: list[str]) -> None:
    from dudas.cliente.palabras import enumerar, lo_que_se_pide
    from dudas.cliente.puntos import lo_siguen_pidiendo
    from expediente import solicitudes
    from expediente.correcciones import CORRECCIONES, ESPERA_PRUEBA

    dadas = opciones(args, ["ejercicio", "id", "con", "que", "quien"])
    (id,) = exigir(dadas, "id")
    trabajo, ejercicio = donde(dadas)
    suya = solicitudes.recibida(
        trabajo, ejercicio, id, dadas.get("con"), dadas.get("que"), quien=dadas.get("quien", "")
    )
    # Lo que alguien insistió espera justo eso, y de ahí en adelante ya nadie lo recordaría.
    sigue = [
        f"Es la prueba que esperaba {una['id']}, “{una['que']}”: ábrela y, si lo prueba, anótala con `correcciones.py"
        " fundamento`; si no lo prueba, quítala con su razón: vuelve a quien la decide, y díselo a la persona."
        for una in CORRECCIONES.todas(trabajo)
        if una.get("estado") == ESPERA_PRUEBA and (una.get("pedido") or {}).get("solicitud") == suya["id"]
    ]
    if siguen := lo_siguen_pidiendo(trabajo, ejercicio, lo_que_se_pide(suya)):
        sigue.append(
            f"El correo lo sigue pidiendo por {enumerar(siguen)}: dilo también ahí, con `pendientes.py cerrar` o `solicitudes.py recibido`."
        )
    responder({"ok": True, "solicitud": suya, **({"sigue": " ".join(sigue)} if sigue else {})})


def quitar(args: list[str]) -> None:
    from expediente import solicitudes

    dadas = opciones(args, ["ejercicio", "id", "razon", "quien"])
    id, razon = exigir(dadas, "id", "razon")
    solicitudes.quitar(*donde(dadas), id, razon, dadas.get("quien", ""))
    responder({"ok": True})


def correo(args: list[str]) -> None:
    from dudas.cliente import correo as de_la_semana
    from equipo.entre_compus.papeles import las_demas

    dadas = opciones(args, ["ejercicio", "hoy"])
    de_cual = donde(dadas)
    responder(de_la_semana.correo(*de_cual, hoy_de(dadas), las_demas(*de_cual)))


def lista(args: list[str]) -> None:
    from dudas.cliente.lista import lista as completa
    from equipo.entre_compus.papeles import las_demas

    dadas = opciones(args, ["ejercicio", "docx", "hoy"])
    trabajo, ejercicio = donde(dadas)
    dicha = completa(trabajo, ejercicio, hoy_de(dadas), las_demas(trabajo, ejercicio))
    en_word(dadas, f"# Lo que se le pide al cliente\n\n{dicha['markdown']}")
    responder({"ok": True, **dicha})


def _lo_que_se_pide(trabajo: Path, ejercicio: str, hoy: date) -> list[list[str]]:
    """Los números de cada cosa: más de uno, si varios pendientes la esperan."""
    from dudas.cliente.puntos import del_cliente
    from equipo.entre_compus.papeles import las_demas

    return [uno.numeros() for uno in del_cliente(trabajo, ejercicio, hoy, las_demas(trabajo, ejercicio))]


def copiado(args: list[str]) -> None:
    from dudas.cliente.como_queda import como_queda
    from expediente import solicitudes

    dadas = opciones(args, ["ejercicio", "quien", "cosas"])
    (quien,) = exigir(dadas, "quien")
    de_cual = donde(dadas)
    se_pide = _lo_que_se_pide(*de_cual, date.today())
    llevaba = {*dadas["cosas"].split(",")} if "cosas" in dadas else {*chain(*se_pide)}
    suyas = chain(*(numeros for numeros in se_pide if llevaba.intersection(numeros)))
    solicitudes.anotar_copiado(*de_cual, quien, suyas, {*chain(*se_pide)})
    responder({"ok": True, **como_queda(*de_cual)})


def mandado(args: list[str]) -> None:
    from dudas.cliente.como_queda import como_queda
    from expediente import solicitudes

    dadas = opciones(args, ["ejercicio", "quien", "hoy"])
    (quien,) = exigir(dadas, "quien")
    de_cual, hoy = donde(dadas), hoy_de(dadas)
    solicitudes.anotar_mandado(*de_cual, quien, chain(*_lo_que_se_pide(*de_cual, hoy)), hoy)
    responder({"ok": True, **como_queda(*de_cual)})


def liga(args: list[str]) -> None:
    from cimientos.nube import acceso
    from cimientos.candados import prendido
    from dudas.cliente.como_queda import como_queda
    from equipo.visor import le_toca
    from expediente import Falla, solicitudes

    dadas = opciones(args, ["ejercicio", "url", "quien"], ["revisar", "quitar"])
    url = None if "quitar" in dadas else exigir(dadas, "url")[0]
    if not prendido("liga"):
        raise Falla("Esta versión todavía no trae la liga del cliente: pídele lo que falta con el correo de la semana.")
    persona = la_persona("Dónde sube sus cosas el cliente lo dice una persona, desde la aplicación.")
    trabajo, ejercicio = donde(dadas)
    # Va en el correo al cliente, y a todas las compus de la auditoría.
    if not le_toca("poner_liga", trabajo, persona.cuenta, acceso.leer()):
        raise Falla("La liga del cliente la pone el encargado o el socio de la auditoría.")
    if url and "revisar" in dadas:
        return responder({"ok": True, **solicitudes.revisar_liga(url)})
    (escrito,) = exigir(dadas, "quien")
    guardada = solicitudes.guardar_liga(trabajo, ejercicio, url, persona.nombre(escrito))
    responder({"ok": True, "liga": guardada, **como_queda(trabajo, ejercicio)})


if __name__ == "__main__":
    correr(
        {
            "pedir": pedir,
            "recibido": recibido,
            "quitar": quitar,
            "correo": correo,
            "lista": lista,
            "copiado": copiado,
            "mandado": mandado,
            "liga": liga,
        }
    )
