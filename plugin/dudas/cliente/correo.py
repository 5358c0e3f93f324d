"""El correo de la semana para el cliente: una carta que se copia entera, o por área, y se manda a mano."""

from collections.abc import Iterable
from datetime import date
from pathlib import Path
from typing import Any

from cimientos.candados import prendido
from dudas.cliente import llegadas, puntos
from dudas.cliente.llegadas import Parte
from dudas.cliente.palabras import con_punto, en_medio, enumerar, lo_que_llego, por_vez, seguida, sin_punto
from dudas.cliente.puntos import Punto
from expediente import alta, avance, pendientes, solicitudes
from expediente.dias import corta, dia, larga, lunes
from expediente.nombres import plano
from expediente.respuestas import por_confirmar


def _fecha_de_la_visita(trabajo: Path, ejercicio: str, hoy: date) -> date | None:
    """El día en que empieza la visita abierta, si todavía no llega."""
    visitas = avance.leer(trabajo, ejercicio)["visitas"]
    plan = visitas.get("decidida") or {}
    if visitas.get("abrio") and str(plan.get("fecha")) < str(visitas.get("abierta_desde")):
        return None  # Alguien abrió la final antes del día que se había dicho: ya empezó.
    empieza = dia((plan.get(visitas.get("abierta", "final")) or {}).get("fecha"))
    return empieza if empieza and empieza > hoy else None


def _para_cuando(punto: Punto, visita: date | None, hoy: date, *, corto: bool = False) -> str:
    para = punto.el_dicho()
    if para is None:
        return ""
    el_dia = corta(para, hoy) if corto else larga(para)
    if punto.vencido(hoy):
        porque = "; lo necesitamos para nuestra visita" if visita and not corto else ""
        return f" (era para el {el_dia}{porque})"
    # La de la visita ya la dice la carta: al cliente se le da una sola fecha, salvo lo que haga falta antes.
    return f" (para el {el_dia})" if visita is None or para < visita else ""


def _cosa(punto: Punto, parte: Parte | None, visita: date | None, hoy: date) -> str:
    cuando = _para_cuando(punto, visita, hoy)
    frases = [f"{en_medio(punto.pide)}{cuando}." if cuando else con_punto(punto.pide)]
    if punto.veces:
        frases.append(f"Lo pedimos {por_vez(punto.veces + 1)}.")
    renglones = [f"- {' '.join(frases)}"]
    if parte:
        renglones.append(f"  - Ya {seguida(parte.dicha())}.")
    if punto.dijeron:
        # Con sus palabras: se las repetimos para que sepan que sí las leímos.
        renglones.append(f"  - De esto nos dijeron: “{en_medio(punto.dijeron)}”.")
    return "\n".join(renglones)


def _lo_que_llego(
    trabajo: Path, ejercicio: str, pedidas: dict[str, Any], pedidos: Iterable[Punto], mandados: list[dict[str, Any]]
) -> list[tuple[str, str]]:
    """Lo que se agradece, con su área: lo recibido desde el último de los `mandados`. Lo que no servía y se pide otra vez, no."""
    if not mandados:
        return []
    desde = mandados[-1]["fecha"]
    llego = [
        (una["area"], lo_que_llego(una))
        for una in pedidas["solicitudes"]
        if una["estado"] == "recibida" and una["llego"]["fecha"] > desde and not una["llego"].get("dijeron")
    ]
    callados = pendientes.callados(trabajo)
    se_pidieron = {id for uno in pedidas["correos"] for id in uno["cosas"]}
    for uno in pendientes.PENDIENTES.todas(trabajo):
        respuesta = uno.get("respuesta") or {}
        if (
            str(uno.get("ejercicio")) == ejercicio
            and uno.get("para_el_cliente")
            and uno["id"] not in callados
            and (uno["id"] in se_pidieron or not uno.get("indicio"))
            and respuesta.get("cerrada_con")
            and respuesta["fecha"] > desde
        ):
            pide = uno.get("para_el_cliente") or {}
            llego.append((pide.get("area") or puntos.SIN_AREA, pide.get("pide") or uno.get("cierra_con", "")))
    # La misma cosa pudo cerrar lo que se pedía y un pendiente.
    distintas: dict[str, tuple[str, str]] = {}
    for area, una in llego:
        distintas.setdefault(plano(sin_punto(una)), (plano(area), seguida(en_medio(una))))
    siguen = {plano(sin_punto(uno.pide)) for uno in pedidos}
    return [dicha for clave, dicha in distintas.items() if clave not in siguen]


def _contesto(trabajo: Path, ejercicio: str, otras: Iterable[dict[str, Any]]) -> str:
    """Cualquiera puede mandar el correo, y la respuesta del cliente la pega una sola persona, en su compu."""
    alla = (
        f"en la compu de {otra.get('persona') or 'otra persona del equipo'} "
        for otra in otras
        if otra.get("contesto_el_cliente") and not otra.get("sin_acceso")
    )
    donde = "" if por_confirmar(trabajo, ejercicio, "cliente") else next(alla, None)
    if donde is None:
        return ""
    return (
        f"El cliente ya contestó: falta confirmar {donde}lo que dijo, y hasta entonces el correo no lo toma en cuenta."
    )


def correo(trabajo: Path, ejercicio: str, hoy: date, otras: Iterable[dict[str, Any]] = ()) -> dict[str, Any]:
    pedidas, otras = solicitudes.leer(trabajo, ejercicio), [*otras]
    pedidos = puntos.del_cliente(trabajo, ejercicio, hoy, otras)
    empresa = alta.leer(trabajo).get("empresa", "")
    visita = _fecha_de_la_visita(trabajo, ejercicio, hoy)
    con_liga = prendido("liga")
    liga = pedidas.get("liga") if con_liga else None

    limite = f" Lo necesitamos a más tardar el {larga(visita)}." if visita else ""
    marcas, mandados = _marcas(pedidas, pedidos, hoy), pedidas["correos"]
    llego = _lo_que_llego(trabajo, ejercicio, pedidas, pedidos, mandados)
    if not llego and marcas["mandado"] and not marcas["sin_mandar"]:
        # Es el que ya se mandó: copiado otra vez, agradece lo mismo.
        llego = _lo_que_llego(trabajo, ejercicio, pedidas, pedidos, mandados[:-1])
    partes = llegadas.en_parte(trabajo, ejercicio, pedidas["solicitudes"], otras)
    sube = f"Lo pueden subir aquí: {liga['url']}" if liga else "Pueden contestar este correo con los archivos."
    cierra = "Si algo ya nos lo enviaron, avísennos dónde quedó para no pedirlo dos veces."

    def gracias(area: str | None = None) -> str:
        # A quien lleva un área no se le agradece, ni se le cuenta, lo que mandó otra.
        suyo = [dicho for de, dicho in llego if area is None or de == plano(area)]
        return f"Gracias: desde nuestro último mensaje ya recibimos {con_punto(enumerar(suyo))}" if suyo else ""

    def carta(area: str | None, suyos: list[Punto], *cuerpo: str) -> str:
        de_que = f" de {seguida(area)}" if area and area != puntos.SIN_AREA else ""
        cual = f"la auditoría del ejercicio {ejercicio} de {empresa}"
        abre = f"Para avanzar con {cual} nos falta lo siguiente{de_que}.{limite}"
        if visita and any((para := uno.el_dicho()) and hoy <= para < visita for uno in suyos):
            abre += " Lo que trae su fecha nos hace falta antes."
        if any(uno.id in partes and partes[uno.id].faltan for uno in suyos):
            abre += f" {'Ya' if len(suyos) == 1 else 'De algunas ya'} nos llegó una parte: decimos qué falta."
        return "\n\n".join(filter(None, ["Hola:", gracias(area), abre, *cuerpo, sube, cierra, "Gracias."]))

    def lista(suyos: list[Punto]) -> str:
        return "\n".join(_cosa(uno, partes.get(uno.id), visita, hoy) for uno in suyos)

    areas = puntos.por_area(pedidos)
    return {
        "total": len(pedidos),
        "vencidas": sum(uno.vencido(hoy) for uno in pedidos),
        "asunto": f"Lo que nos falta para la auditoría {ejercicio} de {empresa}" if pedidos else "",
        "markdown": carta(None, pedidos, *(f"## {area}\n\n{lista(suyos)}" for area, suyos in areas.items()))
        if pedidos
        else "",
        "grupos": [
            {
                "area": area,
                "markdown": carta(area, suyos, lista(suyos)),
                "cosas": [{"id": uno.id, "texto": uno.pide} for uno in suyos],
            }
            for area, suyos in areas.items()
        ],
        "whatsapp": _whatsapp(f"{ejercicio} de {empresa}", areas, partes, gracias(), visita, liga, hoy)
        if pedidos
        else "",
        "contesto": _contesto(trabajo, ejercicio, otras),
        "liga": liga,
        "liga_prendida": con_liga,
        **marcas,
        "segun_el_asistente": solicitudes.segun_el_asistente(pedidas),
        "otra_vez": sum(uno.veces > 0 for uno in pedidos),
    }


def _whatsapp(
    cual: str,
    areas: dict[str, list[Punto]],
    partes: dict[str, Parte],
    gracias: str,
    visita: date | None,
    liga: dict[str, str] | None,
    hoy: date,
) -> str:
    """Corto: se lee en el teléfono."""
    limite = f" (lo necesitamos a más tardar el {larga(visita)})" if visita else ""
    pide = f"Para la auditoría {cual}, esto es lo que todavía nos falta{limite}:"
    renglones = ["Hola.", gracias, "", pide] if gracias else [f"Hola. {pide}"]
    for uno in (uno for suyos in areas.values() for uno in suyos):
        cosa = f"{en_medio(uno.pide)}{_para_cuando(uno, visita, hoy, corto=True)}"
        renglones.append(
            f"• {con_punto(cosa)} Ya {seguida(partes[uno.id].dicha())}" if uno.id in partes else f"• {cosa}"
        )
    if liga:
        renglones += ["", f"Lo pueden subir aquí: {liga['url']}"]
    # Ahí las negritas se leerían con sus asteriscos.
    return "\n".join([*renglones, "", "Gracias."]).replace("**", "")


def _marcas(pedidas: dict[str, Any], pedidos: list[Punto], hoy: date) -> dict[str, Any]:
    """Quién copió el de esta semana, cuándo se mandó y cuánto entró después."""
    copiado = solicitudes.de_esta_semana(pedidas.get("copiado"), hoy)
    mandados = [uno for uno in pedidas["correos"] if (dia(uno["fecha"]) or date.min) >= lunes(hoy)]
    ya = {id for uno in mandados for id in uno["cosas"]}
    mandado = mandados[-1] if mandados else None
    if copiado and mandado and copiado["fecha"] <= mandado["fecha"]:
        # Ésa ya salió: lo que entró después no se ha copiado.
        copiado = None
    if copiado and not solicitudes.lleva_la_liga(copiado, pedidas.get("liga")):
        # La copia no la lleva, o lleva la que se quitó, y es la que se pegaría.
        copiado = None
    faltan = [uno for uno in pedidos if ya.isdisjoint(uno.numeros())] if mandado else []
    return {
        "copiado": copiado and {"quien": copiado["quien"], "copiado": copiado["fecha"]},
        "mandado": mandado and mandado["fecha"],
        "mandado_quien": mandado and mandado["quien"],
        "sin_mandar": len(faltan),
        # Se mandaron sólo unas áreas, o algo entró después de copiarlo.
        "ya_se_pedian": bool(mandado) and any("" < uno.anotado < mandado["fecha"] for uno in faltan),
    }
