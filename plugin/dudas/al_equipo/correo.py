"""El mensaje para el equipo del despacho: lo que sólo él puede subir o contestar."""

from collections.abc import Iterable, Sequence
from datetime import date
from pathlib import Path
from typing import Any

from dudas.al_equipo.cosas import por_pedir
from dudas.al_equipo.filtro import decididos, detenidos
from dudas.cliente import puntos
from dudas.cliente.palabras import por_vez, seguida, sin_punto
from dudas.cliente.puntos import Punto
from expediente import alta, pedido_al_equipo
from expediente.dias import corta, dia
from expediente.nombres import plano

VENCIDO = ":vencido"


def mandados(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    return pedido_al_equipo.leer(trabajo, ejercicio)["historial"]


def _cosa(punto: Punto, hoy: date, *, con_numero: bool = True) -> str:
    frases = [f"{sin_punto(punto.pide)}.{f' ({punto.id})' if con_numero else ''}"]
    if punto.area:
        frases.append(f"Evidencia: {sin_punto(punto.area)}.")
    if punto.veces and punto.primera:
        primera = f"; la primera, el {corta(punto.primera)}" if punto.veces == 1 else ""
        frases.append(f"Se lo pedimos {por_vez(punto.veces + 1)}{primera}.")
    if punto.para:
        por = f" ({sin_punto(punto.por)})" if punto.por else ""
        frases.append(f"{'Era para' if punto.vencido(hoy) else 'Es para'} el {corta(punto.para)}{por}.")
    if punto.dijeron:
        frases.append(f"Nos dijeron: “{sin_punto(punto.dijeron)}”.")
    renglon = " ".join(frases)
    return f"{renglon}\n  - Por qué: {seguida(sin_punto(punto.porque))}." if punto.porque else renglon


def _del_punto(uno: Punto, hoy: date) -> list[str]:
    """Lo que vence después de mandarlo se vuelve a pedir."""
    return [f"{id}:{uno.pide}{VENCIDO if uno.vencido(hoy) else ''}" for id in uno.numeros()]


def _lista(renglones: Iterable[str]) -> str:
    return "\n".join(f"- {uno}" for uno in renglones)


def _parte(titulo: str, renglones: Iterable[str], porque: str = "") -> list[str]:
    return [f"**{titulo}**", _lista(renglones), *([f"Por qué: {porque}"] if porque else [])]


def _de_las_demas(otras: Iterable[dict[str, Any]], suyos: list[Punto]) -> dict[str, list[dict[str, Any]]]:
    """Lo que piden los pendientes de cada quien. Sin su número: aquí hay otro que se llama igual. Lo que aquí ya se pide no se repite."""
    ya = {plano(uno.pide) for uno in suyos}
    suyas: dict[str, list[dict[str, Any]]] = {}
    for otra in otras:
        quien = otra.get("persona") or otra.get("nombre_compu") or "otra compu"
        pedido = (otra.get("fondo") or {}).get("pedir_equipo") or {}
        if cosas := [una for una in pedido.get("cosas") or [] if una.get("renglon") and plano(una["titulo"]) not in ya]:
            suyas[quien] = [*suyas.get(quien, []), *cosas]
    return suyas


def _lo_mando_otra(otras: Iterable[dict[str, Any]], suyos: list[Punto], hoy: date) -> dict[str, Any] | None:
    """El mensaje de otra compu ya llevaba todo lo de aquí. Lo que venció desde entonces se vuelve a pedir."""
    for otra in otras:
        mando = ((otra.get("fondo") or {}).get("pedir_equipo") or {}).get("mando") or {}
        cuando = dia(mando.get("fecha"))
        # Lo que las dos piden va una vez, como lo escribió la otra.
        lleva = {plano(una.partition(":")[2].removesuffix(VENCIDO)) for una in str(mando.get("firma") or "").split("|")}
        if cuando and all(plano(uno.pide) in lleva and not (uno.para and cuando <= uno.para < hoy) for uno in suyos):
            return mando
    return None


def mensaje(trabajo: Path, ejercicio: str, hoy: date, otras: Sequence[dict[str, Any]] = ()) -> dict[str, Any]:
    """`otras`, lo que dejaron las demás compus de la auditoría: al equipo se le manda un solo mensaje."""
    antes = pedido_al_equipo.leer(trabajo, ejercicio)
    suyos = puntos.del_equipo(trabajo, ejercicio, antes["historial"], hoy)
    de_carpetas = por_pedir(trabajo, ejercicio, suyos)
    pedidos = (uno.ruta for cosa in de_carpetas for uno in cosa.archivos)
    de_filtro = {"detenidos": detenidos(trabajo, ejercicio, hoy, pedidos), "decididos": decididos(trabajo, ejercicio)}
    de_otras = _de_las_demas(otras, suyos)
    # El de una sola se ve completo, como lo armó, si aquí no hay nada que decir.
    solo_el_suyo = len(de_otras) == 1 and not de_filtro["detenidos"]
    if not suyos and not de_carpetas and (solo_el_suyo or not de_otras):
        return {"cosas": [], "texto": "", "mandado": None, "ids": [], "firma": "", **de_filtro}
    pedido = [*(uno for cosa in de_carpetas for uno in cosa.lo_pedido()), *(una for uno in suyos for una in _del_punto(uno, hoy))]
    pedido += [f"{quien}:{una['titulo']}" for quien, cosas in de_otras.items() for una in cosas]
    firma = "|".join(pedido)
    mandado = antes["mandado"]
    empresa = alta.leer(trabajo).get("empresa", "")
    pendientes = [_cosa(uno, hoy) for uno in suyos]
    partes = [parte for cosa in de_carpetas for parte in _parte(cosa.titulo, cosa.renglones(), cosa.porque)]
    if pendientes:
        juntos = de_carpetas or de_otras
        partes += _parte("Para cerrar lo que quedó pendiente:", pendientes) if juntos else [_lista(pendientes)]
    for quien, cosas in de_otras.items():
        partes += _parte(f"Para lo que lleva {quien}:", (una["renglon"] for una in cosas))
    texto = [
        "Hola, equipo:",
        f"Para seguir con la auditoría de {ejercicio} de {empresa} necesitamos su ayuda:",
        *partes,
        "Trabajen en una copia: los reportes del sistema y los archivos del cliente no se abren para corregirlos.",
        "Súbanlo a la carpeta del equipo, o contesten este mensaje. ¡Gracias!",
    ]
    # Lo que ya no hace falta no obliga a mandarlo otra vez.
    vigente = mandado if mandado and {*firma.split("|")} <= {*mandado["firma"].split("|")} else None
    if not vigente and suyos and not de_carpetas:
        vigente = _lo_mando_otra(otras, suyos, hoy)
    return {
        "cosas": [
            *({"tipo": una.tipo, "titulo": una.titulo, "detalle": [uno.para_ver() for uno in una.archivos]} for una in de_carpetas),
            *(
                {"tipo": "pendientes", "titulo": uno.pide, "detalle": [], "renglon": _cosa(uno, hoy, con_numero=False)}
                for uno in suyos
            ),
            *({"tipo": "pendientes", "titulo": una["titulo"], "detalle": []} for cosas in de_otras.values() for una in cosas),
        ],
        "texto": "\n\n".join(texto),
        "mandado": vigente and {"fecha": vigente["fecha"], "quien": vigente["quien"]},
        # Para las demás compus: lo suyo también pudo ir ahí.
        "mando": mandado and {campo: mandado[campo] for campo in ("fecha", "quien", "firma")},
        "ids": [*(una.tipo for una in de_carpetas), *(id for uno in suyos for id in uno.numeros())],
        "firma": firma,
        **de_filtro,
    }
