"""Cada cosa que hoy se le pide al cliente o al equipo: lo de la visita abierta y lo de los pendientes."""

from collections.abc import Iterable, Iterator, Mapping
from datetime import date, timedelta
from pathlib import Path
from typing import Any, NamedTuple

from dudas.cliente.palabras import en_medio, lo_que_se_pide, sin_punto
from expediente import avance, pendientes, solicitudes
from expediente.auditable import no_se_acepto
from expediente.dias import dia, lunes
from expediente.nombres import plano
from expediente.numeros import en_otra
from expediente.pendientes import Pendiente
from expediente.respuestas import RESPUESTAS, sus_numeros

SIN_AREA = "Otros"


class Punto(NamedTuple):
    id: str
    """S1, de lo que se pide para la visita; P4, de un pendiente."""
    area: str
    pide: str
    para: date | None
    dijeron: str
    """Lo último que contestaron de esto, con sus palabras."""
    veces: int
    """Cuántas semanas se ha pedido ya."""
    primera: date | None
    titulo: str
    """El de su pendiente."""
    por: str
    """Por qué es para ese día: «antes de correr bancos»."""
    porque: str
    """Por qué hace falta."""
    tambien: tuple[str, ...] = ()
    """Los demás que esperan lo mismo: se pide una vez, y con lo que contesten se les contesta a todos."""
    desde: date | None = None
    """Desde cuándo sale en el correo, si no fue desde que se anotó."""
    anotado: str = ""

    def numeros(self) -> list[str]:
        return [self.id, *self.tambien]

    def el_dicho(self) -> date | None:
        """Para cuándo se le dijo: nadie va tarde con lo que apenas se le pide."""
        return None if self.para and self.desde and self.para < self.desde else self.para

    def vencido(self, hoy: date) -> bool:
        return self.el_dicho() is not None and self.hacia_falta(hoy)

    def hacia_falta(self, hoy: date) -> bool:
        """Aunque ese día no se le haya dicho: con el informe cerca, lo arriesga igual."""
        return self.para is not None and self.para < hoy


def _ya_pedido(id: str, mandados: Iterable[dict[str, Any]], hoy: date) -> tuple[int, date | None]:
    """En cuántas semanas anteriores y desde cuándo. Mandarlo dos veces en una semana es pedirlo una."""
    dias = [dia(uno["fecha"]) for uno in mandados if id in uno["cosas"]]
    antes = sorted(uno for uno in dias if uno and uno < lunes(hoy))
    return len({lunes(uno) for uno in antes}), antes[0] if antes else None


def _de_las_demas(otras: Iterable[dict[str, Any]]) -> Iterator[dict[str, Any]]:
    """Los pendientes de las otras compus. Aquí hay otro con su mismo número."""
    for otra in otras:
        yield from ({**uno, "id": en_otra(uno["id"], otra["compu"])} for uno in otra.get("pendientes") or [])


def _de_todas(
    trabajo: Path, de_aqui: Iterable[Mapping[str, Any]], otras: Iterable[dict[str, Any]], campo: str, hoy: date
) -> list[dict[str, Any]]:
    """Los que piden algo. Cada compu numera los suyos: si son varias, el mensaje los lleva en el mismo orden lo arme la que lo arme."""
    las_demas = [*otras]
    todos = [*de_aqui, *_sin_lo_contestado(trabajo, [*_de_las_demas(las_demas)], hoy)]
    piden = [_con_lo_suyo(uno, campo) for uno in todos if (uno.get(campo) or {}).get("pide")]
    return sorted(piden, key=lambda uno: (plano(uno[campo]["pide"]), str(uno.get("titulo")))) if las_demas else piden


def _con_lo_suyo(uno: dict[str, Any], campo: str) -> dict[str, Any]:
    """Al cliente no se le repite lo que contestó el equipo. Una versión de antes no anotaba de quién era."""
    de = (uno.get("dijeron") or {}).get("de") or ("equipo" if uno.get("para_el_equipo") else "cliente")
    return uno if campo == f"para_el_{de}" else {**uno, "dijeron": None}


def _sin_lo_contestado(trabajo: Path, de_otras: list[dict[str, Any]], hoy: date) -> list[dict[str, Any]]:
    """Lo que aquí se confirmó que ya resolvieron no se pide mientras su compu lo cierra; si en una semana sigue, sí."""
    if not de_otras:
        return de_otras
    desde = hoy - timedelta(days=7)
    confirmadas = [
        una
        for una in RESPUESTAS.todas(trabajo)
        if (dia((una.get("confirmada") or {}).get("fecha")) or date.min) > desde
    ]
    filas = (fila for una in confirmadas for fila in una.get("filas") or [] if fila["estado"] == "resuelto")
    resueltos = {id for fila in filas for id in sus_numeros(fila)}
    return [uno for uno in de_otras if uno["id"] not in resueltos]


def ya_lo_contestaron(trabajo: Path, otras: Iterable[dict[str, Any]], hoy: date) -> list[str]:
    """Lo que las demás compus le piden al equipo, y aquí se confirmó que ya lo resolvió."""
    piden = [uno for uno in _de_las_demas(otras) if (uno.get("para_el_equipo") or {}).get("pide")]
    siguen = {uno["para_el_equipo"]["pide"] for uno in _sin_lo_contestado(trabajo, piden, hoy)}
    return [pide for uno in piden if (pide := uno["para_el_equipo"]["pide"]) not in siguen]


def del_cliente(trabajo: Path, ejercicio: str, hoy: date, otras: Iterable[dict[str, Any]] = ()) -> list[Punto]:
    """`otras`, lo que dejaron las demás compus de la auditoría: al cliente se le manda un solo correo."""
    if no_se_acepto(trabajo, ejercicio):
        return []
    pedidas, las_demas = solicitudes.leer(trabajo, ejercicio), [*otras]
    # En cada compu llegaron en otro orden: en todas va primero lo que se pidió antes.
    de_la_lista = (
        sorted(pedidas["solicitudes"], key=lambda una: (una["fecha"], plano(una["pide"])))
        if las_demas
        else pedidas["solicitudes"]
    )
    visitas = avance.leer(trabajo, ejercicio)["visitas"]
    abierta = solicitudes.visita_de_ahora(trabajo, ejercicio)
    # El último mes que cubre la preliminar: lo de después se pide en la final, también lo que pasa después del cierre.
    hasta = ((visitas.get("decidida") or {}).get("preliminar") or {}).get("hasta") if abierta == "preliminar" else None
    suyos = [
        de_una(una, visitas, pedidas["correos"], hoy)
        for una in de_la_lista
        if una["estado"] == "pendiente" and (abierta == "final" or una["visita"] == "preliminar")
    ]
    no_se_piden = pendientes.callados(trabajo)
    abiertos = (uno for uno in _abiertos(trabajo, ejercicio) if uno["id"] not in no_se_piden)
    for uno in _de_todas(trabajo, abiertos, las_demas, "para_el_cliente", hoy):
        pide = uno["para_el_cliente"]
        if not (hasta and str(uno.get("periodo") or "") > hasta):
            vence = (uno.get("vence") or {}).get("fecha")
            area = pide.get("area") or SIN_AREA
            suyos.append(_punto(uno, area, pide["pide"], vence, pedidas["correos"], hoy))
    return _sin_repetir(suyos, hoy)


def del_equipo(
    trabajo: Path, ejercicio: str, mandados: list[dict[str, Any]], hoy: date, otras: Iterable[dict[str, Any]] = ()
) -> list[Punto]:
    if no_se_acepto(trabajo, ejercicio):
        return []
    suyos = []
    for uno in _de_todas(trabajo, _abiertos(trabajo, ejercicio), otras, "para_el_equipo", hoy):
        pide, vence = uno["para_el_equipo"], (uno.get("vence") or {}).get("fecha")
        suyos.append(_punto(uno, pide.get("evidencia", ""), pide["pide"], vence, mandados, hoy))
    return _sin_repetir(suyos, hoy)


def _abiertos(trabajo: Path, ejercicio: str) -> list[Pendiente]:
    return [
        uno
        for uno in pendientes.PENDIENTES.todas(trabajo)
        if uno.get("estado") == "abierta" and str(uno.get("ejercicio")) == ejercicio
    ]


def _punto(
    de: dict[str, Any], area: str, pide: str, para: str | None, mandados: list[dict[str, Any]], hoy: date
) -> Punto:
    dijeron = (de.get("dijeron") or {}).get("texto", "")
    por = (de.get("vence") or {}).get("por") or ""
    porque = (de.get("fundamento") or {}).get("por_que") or ""
    ya = _ya_pedido(de["id"], mandados, hoy)
    return Punto(
        de["id"],
        area,
        pide,
        dia(para),
        dijeron,
        *ya,
        de.get("titulo") or "",
        por,
        porque,
        anotado=str(de.get("fecha") or ""),
    )


def de_una(una: dict[str, Any], visitas: Mapping[str, Any], mandados: list[dict[str, Any]], hoy: date) -> Punto:
    """Una de la lista, con el día que se le dijo al cliente."""
    return _desde_la_final(
        _punto(una, una["area"], lo_que_se_pide(una), una.get("para"), mandados, hoy), una["visita"], visitas, hoy
    )


def _desde_la_final(punto: Punto, de: str, visitas: Mapping[str, Any], hoy: date) -> Punto:
    """Lo de la final no se le pide antes de abrirla: si su día ya había pasado, es para el de la visita, el único que se le dijo."""
    plan = visitas.get("decidida") or {}
    abrio = dia(visitas.get("abierta_desde")) if visitas.get("abierta") == "final" else hoy
    if de != "final" or "preliminar" not in plan or not (abrio and punto.para and punto.para < abrio):
        return punto
    empieza = dia(plan["final"].get("fecha"))
    return punto._replace(para=empieza) if empieza and empieza > abrio else punto._replace(desde=abrio)


def lo_pedido(trabajo: Path, ejercicio: str, de: str, otras: Iterable[dict[str, Any]] = ()) -> list[str]:
    """Las palabras con que se le ha pedido cada cosa, también lo que ya entregó: un correo de antes las repite."""
    campo = "para_el_cliente" if de == "cliente" else "para_el_equipo"
    suyas = solicitudes.leer(trabajo, ejercicio)["solicitudes"] if de == "cliente" else []
    todos = [uno for uno in pendientes.PENDIENTES.todas(trabajo) if str(uno.get("ejercicio")) == ejercicio]
    piden = [uno for uno in (*todos, *_de_las_demas(otras)) if uno.get(campo)]
    pedidas: list[dict[str, Any]] = [uno.get(campo) or {} for uno in piden]
    dichas = [*(lo_que_se_pide(una) for una in suyas), *(str(una.get("pide") or "") for una in pedidas)]
    if de == "equipo":
        dichas += [str((uno.get("fundamento") or {}).get("por_que") or "") for uno in piden]
    areas = [str(una.get("area") or "") for una in [*suyas, *pedidas]]
    return [*dict.fromkeys(filter(None, [*map(sin_punto, dichas), *areas]))]


def _sin_repetir(puntos: Iterable[Punto], hoy: date) -> list[Punto]:
    """Dos pendientes pueden esperar lo mismo: se pide una vez, para la primera de sus fechas."""
    juntos: dict[str, list[Punto]] = {}
    for punto in puntos:
        juntos.setdefault(plano(sin_punto(punto.pide)), []).append(punto)
    return [_como_uno(hoy, *unos) if len(unos) > 1 else unos[0] for unos in juntos.values()]


def _como_uno(hoy: date, suyo: Punto, *demas: Punto) -> Punto:
    todos = (suyo, *demas)
    # Antes el vencido: con uno que apenas se le pide, no contaría.
    primero = min(todos, key=lambda uno: (not uno.vencido(hoy), uno.para or date.max))
    pedido = max(todos, key=lambda uno: uno.veces)
    return suyo._replace(
        tambien=tuple(uno.id for uno in demas),
        para=primero.para,
        por=primero.por,
        desde=primero.desde,
        veces=pedido.veces,
        primera=pedido.primera,
        dijeron=next((uno.dijeron for uno in todos if uno.dijeron), ""),
    )


def lo_siguen_pidiendo(trabajo: Path, ejercicio: str, pide: str) -> list[str]:
    """Los números que le piden eso mismo al cliente: en el correo salían como una sola cosa."""
    iguales = (
        u for u in del_cliente(trabajo, ejercicio, date.today()) if plano(sin_punto(u.pide)) == plano(sin_punto(pide))
    )
    return [id for uno in iguales for id in uno.numeros()]


def por_area(puntos: Iterable[Punto]) -> dict[str, list[Punto]]:
    """En el orden en que aparecen; en cada una, primero lo que ya pasó su fecha."""
    areas: dict[str, list[Punto]] = {}
    nombres: dict[str, str] = {}
    for punto in puntos:
        areas.setdefault(nombres.setdefault(plano(punto.area), punto.area), []).append(punto)
    for suyos in areas.values():
        suyos.sort(key=lambda uno: uno.para or date.max)
    return areas


def para_contestar(puntos: Iterable[Punto]) -> list[dict[str, Any]]:
    """Lo que se les pedía el día en que contestaron, para marcarlo punto por punto."""
    dichos = (
        {
            "id": uno.id,
            "tambien": [*uno.tambien],
            "pide": en_medio(uno.pide),
            "area": uno.area,
            "para": (para := uno.el_dicho()) and para.isoformat(),
        }
        for uno in puntos
    )
    return [{campo: dicho for campo, dicho in uno.items() if dicho} for uno in dichos]
