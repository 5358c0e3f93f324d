"""Lo que se le pide al cliente, quién copió el correo de la semana, cuándo se mandó y dónde sube sus cosas.

Cada compu le pone su número a cada cosa: entre ellas se reconoce por lo que pide.
"""

from pathlib import Path
from typing import Any

from cimientos.nube import acceso
from equipo.entre_compus.notas import sus_nombres
from expediente import Falla, sellos, solicitudes
from expediente.dias import dia, larga
from expediente.nombres import plano
from expediente.numeros import de_cual, en_otra

COSA = "pedido/cosa/"
LIGA = "pedido/liga"
COPIADO = "pedido/copiado"
MANDADO = "pedido/mandado/"
# Lo que ya llegó y se volvió a pedir con las mismas palabras, como al llegar sólo una parte.
RECIBIDA = "pedido/recibida/"
_DE_UNA_COSA = ("area", "pide", "estado", "fecha", "visita"), ("para", "desde", "hasta", "razon", "quien")
DICEN = {
    COSA: _DE_UNA_COSA,
    RECIBIDA: _DE_UNA_COSA,
    COPIADO: (("quien", "fecha"), ()),
    MANDADO: (("quien", "fecha"), ()),
}
ESTADOS = {"pendiente": "se le pide", "recibida": "ya lo mandó", "quitada": "ya no se le pide"}


def _mias() -> list[str]:
    suyo = acceso.leer()
    return sus_nombres(suyo) if suyo else []


def _correo(uno: dict[str, Any], pide: dict[str, str], compu: str) -> dict[str, Any]:
    """Los pendientes que también llevaba van con su compu: en las demás hay otro con el mismo número."""
    suyas = sorted({pide[id] for id in uno["cosas"] if id in pide})
    suyos = sorted(id if de_cual(id)[1] else en_otra(id, compu) for id in uno["cosas"] if id not in pide)
    dicho = {**{campo: uno[campo] for campo in ("quien", "fecha", "liga") if campo in uno}, "pide": suyas}
    return {**dicho, **({"pendientes": suyos} if suyos else {})}


def _pendiente(id: str, mias: list[str]) -> str:
    """Como se llama aquí."""
    numero, compu = de_cual(id)
    return numero if compu in mias else id


def _de_antes(valor: dict[str, Any]) -> str:
    return f"{RECIBIDA}{valor['fecha']}/{plano(valor['pide'])}"


def _valores(del_ano: dict[str, Any], mias: list[str]) -> dict[str, Any]:
    pide, compu = {una["id"]: plano(una["pide"]) for una in del_ano["solicitudes"]}, next(iter(mias), "")
    todas = [{c: v for c, v in una.items() if c != "id"} for una in del_ano["solicitudes"]]
    # De dos que piden lo mismo, la de antes ya se recibió o se quitó: cuenta la última.
    cuentan = {f"{COSA}{plano(una['pide'])}": una for una in todas}
    return {
        **{_de_antes(una): una for una in todas if una["estado"] == "recibida" and una not in cuentan.values()},
        **cuentan,
        LIGA: del_ano.get("liga") or {},
        COPIADO: _correo(del_ano["copiado"], pide, compu) if del_ano.get("copiado") else {},
        **{f"{MANDADO}{uno['fecha']}": _correo(uno, pide, compu) for uno in del_ano["correos"]},
    }


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    """Lo que dice cada uno, y desde cuándo."""
    valores = _valores(solicitudes.leer(trabajo, ejercicio), _mias())
    desde = {lugar: _desde(valor) for lugar, valor in valores.items()}
    # La que se quitó ya no dice cuándo; su sello sí. Si se sabe días después, no le gana a la que alguien puso mientras.
    if not valores[LIGA] and (suyos := [*(sellos.de(trabajo, "poner_liga", ejercicio=ejercicio) or ())]):
        desde[LIGA] = str(suyos[-1]["fecha"])
    return {lugar: (valor, desde[lugar]) for lugar, valor in valores.items()}


def _desde(valor: dict[str, Any]) -> str:
    cambios = [valor.get("fecha"), *((valor.get(campo) or {}).get("fecha") for campo in ("dijeron", "llego"))]
    return "" if valor.get("estado") == "quitada" else max(str(uno or "") for uno in cambios)


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    if lugar == LIGA:
        return valor == {} or _es_liga(valor)
    if lugar == COPIADO and valor == {}:
        return True
    tipo = next((uno for uno in DICEN if lugar.startswith(uno)), None)
    if tipo is None or not all(isinstance(valor.get(campo), str) for campo in DICEN[tipo][0]):
        return False
    if tipo in (COPIADO, MANDADO):
        listas = isinstance(valor.get("pide"), list) and isinstance(valor.get("pendientes", []), list)
        return lugar in (COPIADO, f"{MANDADO}{valor['fecha']}") and listas and isinstance(valor.get("liga", ""), str)
    textos = all(isinstance(valor.get(campo, ""), str) for campo in DICEN[tipo][1])
    registros = all(isinstance(valor.get(campo, {}), dict) for campo in ("dijeron", "llego"))
    suyo = _de_antes(valor) if tipo == RECIBIDA else f"{COSA}{plano(valor['pide'])}"
    return textos and registros and valor["estado"] in ESTADOS and lugar == suyo


def _es_liga(valor: dict[str, Any]) -> bool:
    """Va en un correo al cliente: sólo una que aquí también se hubiera podido escribir."""
    try:
        return solicitudes.revisar_liga(str(valor.get("url")))["url"] == valor["url"]
    except Falla:
        return False


def _poner_cosa(trabajo: Path, del_ano: dict[str, Any], valor: dict[str, Any]) -> None:
    suyas = [una for una in del_ano["solicitudes"] if plano(una["pide"]) == plano(valor["pide"])]
    if suyas and (suyas[-1]["estado"] == "pendiente" or suyas[-1]["fecha"] == valor["fecha"]):
        id = suyas[-1]["id"]
        suyas[-1].clear()
        suyas[-1].update(id=id, **valor)
    else:
        (id,) = solicitudes.numeros(trabajo, del_ano, 1)
        del_ano["solicitudes"].append({"id": id, **valor})


def _poner_recibida(trabajo: Path, del_ano: dict[str, Any], valor: dict[str, Any]) -> None:
    """Aquí todavía se pide, o no estaba: va antes de la que hoy pide lo mismo."""
    todas = del_ano["solicitudes"]
    suyas = [n for n, una in enumerate(todas) if plano(una["pide"]) == plano(valor["pide"])]
    for n in suyas:
        if todas[n]["fecha"] == valor["fecha"]:
            todas[n] = {"id": todas[n]["id"], **valor}
            return
    (id,) = solicitudes.numeros(trabajo, del_ano, 1)
    todas.insert(next(iter(suyas), len(todas)), {"id": id, **valor})


def _la_que_iba(del_ano: dict[str, Any], pide: str, cuando: str) -> str:
    """Su número aquí: de las que piden lo mismo, la que ya se pedía al mandar ese correo."""
    suyas = [una for una in del_ano["solicitudes"] if plano(una["pide"]) == pide]
    return str(next((una for una in reversed(suyas) if una["fecha"] <= cuando), suyas[0])["id"])


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    """Contesta cuáles quedaron: el que alguien cambió mientras tanto no se toca."""
    puestos, mias = set(), _mias()
    with solicitudes.cambiar(trabajo, ejercicio) as del_ano:
        aqui = _valores(del_ano, mias)
        # Lo que se pide, antes que los correos en que iba.
        for lugar in sorted(cambios, key=lambda uno: (not uno.startswith(RECIBIDA), not uno.startswith(COSA))):
            antes, valor = cambios[lugar]
            if aqui.get(lugar) != antes:
                continue
            if lugar == LIGA:
                # Allá la puso una persona; aquí cuenta con su sello.
                que = {"ejercicio": ejercicio, "liga": valor or None}
                sellos.de_otra_compu(trabajo, "poner_liga", str(valor.get("quien") or ""), que)
                del_ano["liga"] = valor or None
            elif lugar.startswith(RECIBIDA):
                _poner_recibida(trabajo, del_ano, valor)
            elif lugar.startswith(COSA):
                _poner_cosa(trabajo, del_ano, valor)
            elif not valor:
                del_ano.pop("copiado", None)
            else:
                if not {plano(una["pide"]) for una in del_ano["solicitudes"]} >= set(valor["pide"]):
                    continue
                cosas = [_la_que_iba(del_ano, uno, valor["fecha"]) for uno in valor["pide"]]
                suyas = cosas + [_pendiente(str(uno), mias) for uno in valor.get("pendientes", [])]
                suyo = {
                    **{campo: valor[campo] for campo in ("quien", "fecha", "liga") if campo in valor},
                    "cosas": suyas,
                }
                if lugar == COPIADO:
                    del_ano["copiado"] = suyo
                else:
                    demas = (uno for uno in del_ano["correos"] if uno["fecha"] != suyo["fecha"])
                    del_ano["correos"] = sorted([*demas, suyo], key=lambda uno: uno["fecha"])
            puestos.add(lugar)
    return puestos


def donde(lugar: str, valor: dict[str, Any]) -> str:
    if lugar == LIGA:
        return "Dónde sube sus cosas"
    return f"“{valor['pide']}”" if lugar.startswith((COSA, RECIBIDA)) else "El correo que se le mandó"


def en_palabras(valor: dict[str, Any]) -> str:
    if isinstance(valor.get("pide"), list):
        n = len(valor["pide"]) + len(valor.get("pendientes") or [])
        return "una cosa" if n == 1 else f"{n} cosas"
    para = dia(valor.get("para"))
    dichas = [valor.get("url"), ESTADOS.get(str(valor.get("estado"))), para and f"para el {larga(para)}"]
    return ", ".join(filter(None, dichas)) or "nada"
