"""El mensaje para el equipo del despacho: lo que sólo él puede subir o contestar."""

from collections.abc import Iterable, Sequence
from datetime import date
from pathlib import Path
from typing import Any

from dudas.al_equipo.cosas import por_pedir
from dudas.al_equipo.filtro import decididos, detenidos
from dudas.cliente import puntos
from dudas.cliente.palabras import con_punto, en_medio, por_vez, seguida, sin_punto
from dudas.cliente.puntos import Punto
from expediente import alta, pedido_al_equipo
from expediente.dias import corta, dia
from expediente.nombres import plano

VENCIDO = ":vencido"


def mandados(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    return pedido_al_equipo.leer(trabajo, ejercicio)["historial"]


def _cosa(punto: Punto, hoy: date, *, con_numero: bool = True) -> str:
    frases = [f"{con_punto(punto.pide)}{f' ({punto.id})' if con_numero else ''}"]
    if punto.area:
        frases.append(f"Evidencia: {sin_punto(punto.area)}.")
    if punto.veces and punto.primera:
        primera = f"; la primera, el {corta(punto.primera, hoy)}" if punto.veces == 1 else ""
        frases.append(f"Se lo pedimos {por_vez(punto.veces + 1)}{primera}.")
    if punto.para:
        por = f" ({en_medio(punto.por)})" if punto.por else ""
        frases.append(f"{'Era para' if punto.vencido(hoy) else 'Es para'} el {corta(punto.para, hoy)}{por}.")
    if punto.dijeron:
        frases.append(f"Nos dijeron: “{en_medio(punto.dijeron)}”.")
    renglon = " ".join(frases)
    return f"{renglon}\n  - Por qué: {seguida(sin_punto(punto.porque))}." if punto.porque else renglon


def _del_punto(uno: Punto, hoy: date) -> list[str]:
    """Lo que vence después de mandarlo se vuelve a pedir."""
    return [f"{id}:{uno.pide}{VENCIDO if uno.vencido(hoy) else ''}" for id in uno.numeros()]


def _lista(renglones: Iterable[str]) -> str:
    return "\n".join(f"- {uno}" for uno in renglones)


def _parte(titulo: str, renglones: Iterable[str], porque: str = "") -> list[str]:
    return [f"**{titulo}**", _lista(renglones), *([f"Por qué: {porque}"] if porque else [])]


def _de_las_demas(otras: Iterable[dict[str, Any]], ya: set[str]) -> dict[str, list[dict[str, Any]]]:
    """Lo que piden los pendientes de cada quien, menos lo que `ya` está. Sin su número: aquí hay otro que se llama igual."""
    suyas: dict[str, list[dict[str, Any]]] = {}
    for otra in otras:
        quien = otra.get("persona") or otra.get("nombre_compu") or "otra compu"
        if cosas := [
            una for una in _lo_pedido(otra).get("cosas") or [] if una.get("renglon") and plano(una["titulo"]) not in ya
        ]:
            suyas[quien] = [*suyas.get(quien, []), *cosas]
    return suyas


def _de_otra(quien: str, cosa: dict[str, Any], hoy: date) -> str:
    """Como `_del_punto`."""
    para = dia(cosa.get("para"))
    return f"{quien}:{cosa['titulo']}{VENCIDO if para and para < hoy else ''}"


def _al_dia(cosa: dict[str, Any], hoy: date) -> str:
    """Su renglón lo escribió la otra compu, quizá antes de que pasara su día."""
    para = dia(cosa.get("para"))
    return (
        str(cosa["renglon"]).replace(" Es para el ", " Era para el ") if para and para < hoy else str(cosa["renglon"])
    )


def _lo_pedido(otra: dict[str, Any]) -> dict[str, Any]:
    return (otra.get("fondo") or {}).get("pedir_equipo") or {}


def _lo_mando_otra(
    otras: Iterable[dict[str, Any]], de_carpetas: list[str], piden: list[tuple[str, date | None]], hoy: date
) -> dict[str, Any] | None:
    """El mensaje de otra compu ya llevaba todo lo de éste. Lo que venció desde entonces se vuelve a pedir."""
    for otra in otras:
        mando = _lo_pedido(otra).get("mando") or {}
        cuando, iban = dia(mando.get("fecha")), str(mando.get("firma") or "").split("|")
        if not cuando or not {*map(plano, de_carpetas)} <= {*map(plano, iban)}:
            continue
        # Lo que las dos piden va una vez, como lo escribió la otra.
        lleva = {plano(una.partition(":")[2].removesuffix(VENCIDO)) for una in iban}
        if all(plano(pide) in lleva and not (para and cuando <= para < hoy) for pide, para in piden):
            return mando
    return None


def mensaje(trabajo: Path, ejercicio: str, hoy: date, otras: Sequence[dict[str, Any]] = ()) -> dict[str, Any]:
    """`otras`, lo que dejaron las demás compus de la auditoría: al equipo se le manda un solo mensaje."""
    antes = pedido_al_equipo.leer(trabajo, ejercicio)
    suyos = puntos.del_equipo(trabajo, ejercicio, antes["historial"], hoy)
    de_carpetas = por_pedir(trabajo, ejercicio, suyos)
    pedidos = (uno.ruta for cosa in de_carpetas for uno in cosa.archivos)
    de_filtro = {"detenidos": detenidos(trabajo, ejercicio, hoy, pedidos), "decididos": decididos(trabajo, ejercicio)}
    contestado = puntos.ya_lo_contestaron(trabajo, otras, hoy)
    de_otras = _de_las_demas(otras, {*map(plano, (*contestado, *(uno.pide for uno in suyos)))})
    mandado = antes["mandado"]
    # Para las demás compus: lo suyo también pudo ir ahí, aunque ésta no pida nada.
    mando = mandado and {campo: mandado[campo] for campo in ("fecha", "quien", "firma")}
    # El de una sola se ve como lo armó si trae algo de las carpetas que aquí no se ha visto. Si no, se arma aquí: quien
    # hace los papeles no puede anotar en su compu que ya se mandó.
    vio_mas = any(not una.get("renglon") for otra in otras for una in _lo_pedido(otra).get("cosas") or [])
    solo_el_suyo = len(de_otras) == 1 and vio_mas and not de_filtro["detenidos"]
    if not suyos and not de_carpetas and (solo_el_suyo or not de_otras):
        return {
            "cosas": [],
            "texto": "",
            "mandado": None,
            "mando": mando,
            "ids": [],
            "firma": "",
            "contestado": contestado,
            **de_filtro,
        }
    lo_visto = [uno for cosa in de_carpetas for uno in cosa.lo_pedido()]
    pedido = [*lo_visto, *(una for uno in suyos for una in _del_punto(uno, hoy))]
    pedido += [_de_otra(quien, una, hoy) for quien, cosas in de_otras.items() for una in cosas]
    firma = "|".join(pedido)
    empresa = alta.leer(trabajo).get("empresa", "")
    pendientes = [_cosa(uno, hoy) for uno in suyos]
    partes = [parte for cosa in de_carpetas for parte in _parte(cosa.titulo, cosa.renglones(), cosa.porque)]
    if pendientes:
        juntos = de_carpetas or de_otras
        partes += _parte("Para cerrar lo que quedó pendiente:", pendientes) if juntos else [_lista(pendientes)]
    for quien, cosas in de_otras.items():
        partes += _parte(f"Para lo que lleva {quien}:", (_al_dia(una, hoy) for una in cosas))
    texto = [
        "Hola, equipo:",
        f"Para seguir con la auditoría de {ejercicio} de {empresa} necesitamos su ayuda:",
        *partes,
        "Trabajen en una copia: los reportes del sistema y los archivos del cliente no se abren para corregirlos.",
        "Súbanlo a la carpeta del equipo, o contesten este mensaje. ¡Gracias!",
    ]
    # Lo que ya no hace falta no obliga a mandarlo otra vez.
    vigente = mandado if mandado and {*firma.split("|")} <= {*mandado["firma"].split("|")} else None
    if not vigente:
        piden = [(uno.pide, uno.para) for uno in suyos]
        piden += [(una["titulo"], dia(una.get("para"))) for cosas in de_otras.values() for una in cosas]
        vigente = _lo_mando_otra(otras, lo_visto, piden, hoy)
    return {
        "cosas": [
            *(
                {"tipo": una.tipo, "titulo": una.titulo, "detalle": [uno.para_ver() for uno in una.archivos]}
                for una in de_carpetas
            ),
            *(
                {
                    "tipo": "pendientes",
                    "titulo": uno.pide,
                    "detalle": [],
                    "renglon": _cosa(uno, hoy, con_numero=False),
                    "para": uno.para and uno.para.isoformat(),
                }
                for uno in suyos
            ),
            *(
                {"tipo": "pendientes", "titulo": una["titulo"], "detalle": []}
                for cosas in de_otras.values()
                for una in cosas
            ),
        ],
        "texto": "\n\n".join(texto),
        "mandado": vigente and {"fecha": vigente["fecha"], "quien": vigente["quien"]},
        "mando": mando,
        "ids": [*(una.tipo for una in de_carpetas), *(id for uno in suyos for id in uno.numeros())],
        "firma": firma,
        **de_filtro,
    }
