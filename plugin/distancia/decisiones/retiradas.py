"""Lo que esta persona retiró. Mientras la nube no lo confirme puede aplicarse: se vuelve a mandar, y así se dice.

    {"4f…": {"fecha": …, "razon": "…", "supo": true}}

`supo`: la nube ya lo sabe. Se recuerda de todos modos: si regresó a una copia suya de antes, se lo vuelve a decir.
"""

from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import EN_UN_CLIC, ESPERA, Negado, NoContesta
from distancia.decisiones import buzon, cola
from expediente import Falla

ESPERAN = ("por_aplicar", "por_confirmar")


def _sigue_en_pie(falla: Falla) -> bool:
    """No es que ya no se pueda retirar: no contesta, o esta compu no entró."""
    return isinstance(falla, NoContesta) or (isinstance(falla, Negado) and falla.codigo == 401)


def _decirle(acceso: Acceso, id: str, espera: float = ESPERA) -> None:
    """Falla si ya no se puede: entonces vale lo que diga la nube."""
    dato = cola.leer()
    suya = dato["retiradas"].get(id) or {}
    try:
        # La de esta compu pudo llegar sin que aquí se supiera.
        buzon.retirar(acceso, id, suya.get("razon") or "", si_llego=id in dato["por_mandar"], espera=espera)
    except Falla as falla:
        if _sigue_en_pie(falla):
            raise
        with cola.cambiar() as dato:
            for parte in ("retiradas", "por_mandar"):
                dato[parte].pop(id, None)
        raise
    with cola.cambiar() as dato:
        if id in dato["retiradas"]:
            dato["retiradas"][id]["supo"] = True


def retirar(acceso: Acceso, id: str, suya: dict[str, Any]) -> None:
    with cola.cambiar() as dato:
        dato["retiradas"][id] = suya
        conocida = id in dato["por_mandar"] or any(una["id"] == id for una in dato["sabidas"])
    try:
        _decirle(acceso, id, EN_UN_CLIC if conocida else ESPERA)
    except NoContesta:
        if conocida:
            return  # Sale sola en cuanto vuelva.
        with cola.cambiar() as dato:
            dato["retiradas"].pop(id, None)
        raise


def mandar_las_que_esperan(acceso: Acceso) -> None:
    """Antes que nada: lo que se retiró no debe llegar primero."""
    for id, suya in cola.leer()["retiradas"].items():
        if suya.get("supo"):
            continue
        try:
            _decirle(acceso, id)
        except Falla as falla:
            if _sigue_en_pie(falla):
                raise
            with cola.cambiar() as dato:
                dato["no_se_retiraron"] = [*dato["no_se_retiraron"], id][-100:]


def cuidar(acceso: Acceso, llegaron: dict[str, dict[str, Any]]) -> None:
    """La que la nube todavía ofrece a la compu que la lleva, y aquí ya se sabía retirada."""
    dato = cola.leer()
    de_antes = {
        una["id"]: una["retirada"] for una in dato["sabidas"] if una.get("estado") == "retirada" and una.get("retirada")
    }
    for id, suya in {**de_antes, **dato["retiradas"]}.items():
        if llegaron.get(id, {}).get("estado") not in ESPERAN:
            continue
        try:
            buzon.retirar(acceso, id, suya.get("razon") or "")
            llegaron[id].update(estado="retirada", retirada=suya)
        except Falla as falla:
            # Su compu ya la está aplicando: en qué quede lo dice ella.
            if _sigue_en_pie(falla):
                raise


def como_va(una: dict[str, Any], dato: dict[str, Any]) -> dict[str, Any]:
    """La decisión, con lo que se sabe de que se retiró."""
    suya = dato["retiradas"].get(una["id"])
    if suya and una["estado"] in ("por_mandar", *ESPERAN):
        return {**una, "estado": "retirada" if suya.get("supo") else "por_retirar", "retirada": suya}
    # También la que la nube dio por retirada y luego, al regresar a una copia suya de antes, volvió a ofrecer.
    se_aplico = una["id"] in dato["no_se_retiraron"] or (suya and una["estado"] == "aplicada")
    return {**una, "no_se_retiro": True} if se_aplico else una
