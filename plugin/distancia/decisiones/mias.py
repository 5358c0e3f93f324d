"""Lo que esta persona decidió a distancia y en qué va. De paso sale lo que esperaba a que contestara la nube."""

import time
from typing import Any

from cimientos.nube import cifrado
from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import Negado, NoContesta, exigir_acceso
from distancia.copias.epoca import LlaveDeAntes, exigir
from distancia.decisiones import buzon, cola, retiradas
from distancia.decisiones.mandar import enviar
from expediente import Falla
from expediente.tiempos import en_texto

DIA = 24 * 60 * 60


def _hace(dias: int) -> str:
    return en_texto(time.time() - dias * DIA)


def _mandar_lo_que_espera(acceso: Acceso) -> None:
    retiradas.mandar_las_que_esperan(acceso)
    dato = cola.leer()
    for id, una in sorted(dato["por_mandar"].items(), key=lambda par: par[1]["decision"]["decidida"]):
        # Algo de hace más de una semana ya no es lo que se vio.
        if id in dato["retiradas"] or una.get("error") or una["decision"]["decidida"] < _hace(7):
            continue
        try:
            enviar(acceso, id)
        except (NoContesta, LlaveDeAntes):
            raise
        except Falla as falla:
            # Si algo de esta compu no se deja leer ahora, sigue esperando, y las demás salen.
            if isinstance(falla.__cause__, OSError):
                continue
            with cola.cambiar() as dato:
                if id in dato["por_mandar"]:
                    dato["por_mandar"][id]["error"] = str(falla)


SIN_ACCESO = "a la compu que la lleva se le quitó el acceso"
OTRA_LLAVE = "se cambió la llave de las copias"


def _de_la_nube(acceso: Acceso, una: dict[str, Any]) -> dict[str, Any] | None:
    decision = buzon.abrir(acceso, "decision", una, una.get("pieza"))
    if decision is None:
        return None
    resultado = buzon.abrir(acceso, "resultado", una, una["resultado"]) if una.get("resultado") else None
    retirada, sin_acceso = una.get("retirada"), una.get("sin_acceso") is True
    return {
        **{campo: decision[campo] for campo in cola.CAMPOS if campo in decision},
        # Cuándo lo supo la nube: así se compara con las copias.
        "decidida": una["llego"],
        **{campo: una[campo] for campo in ("estado", "vence", "en_linea")},
        **({"resultado": resultado} if resultado else {}),
        **(
            {"retirada": {**retirada, "razon": cifrado.descifrar(acceso.llave, retirada.get("razon"))}}
            if retirada
            else {}
        ),
        # También la que esa compu ya había tomado: sin nube, el legajo se cierra sin esperarla.
        **({"sin_acceso": True} if sin_acceso else {}),
        **({"razon_estado": SIN_ACCESO if sin_acceso else OTRA_LLAVE} if una["estado"] == "cancelada" else {}),
    }


def _de_esta_compu(una: dict[str, Any]) -> dict[str, Any]:
    decision = una["decision"]
    estado = "vencida" if decision["decidida"] < _hace(7) else "por_mandar"
    if una.get("error"):
        estado = "no_salio"
    suya = {campo: una[campo] for campo in ("error",) if una.get(campo)}
    sin_salir = {"sin_salir": True} if estado == "vencida" else {}
    return {
        **{campo: decision[campo] for campo in cola.CAMPOS if campo in decision},
        "estado": estado,
        **suya,
        **sin_salir,
    }


def sabidas_aqui() -> list[dict[str, Any]]:
    """Sin preguntarle a la nube: lo último que dijo, con lo que no ha salido."""
    dato = cola.leer()
    aqui = {id: _de_esta_compu(una) for id, una in dato["por_mandar"].items()}
    todas = [*aqui.values(), *(una for una in dato["sabidas"] if una["id"] not in aqui)]
    return [retiradas.como_va(una, dato) for una in todas]


def mias() -> dict[str, Any]:
    acceso = exigir_acceso()
    como: dict[str, Any] = {}
    try:
        _mandar_lo_que_espera(acceso)
        dicho = buzon.mias(acceso)
        sabidas = [abierta for una in dicho.get("decisiones") or [] if (abierta := _de_la_nube(acceso, una))]
        llegaron = {una["id"]: una for una in sabidas}
        retiradas.cuidar(acceso, llegaron)
        with cola.cambiar() as dato:
            dato["sabidas"], dato["epoca"] = sabidas, int(dicho["epoca"])
            for id, una in list(dato["por_mandar"].items()):
                if id in llegaron or una["decision"]["decidida"] < _hace(30):
                    del dato["por_mandar"][id]
            for id, una in list(dato["retiradas"].items()):
                if una["fecha"] < _hace(30):
                    del dato["retiradas"][id]
        # Lo que se sabe ya está guardado; si la nube regresó a otra llave, también se dice.
        exigir(acceso, dicho["epoca"])
    except NoContesta:
        como["sin_red"] = True
    except Falla as falla:
        if isinstance(falla, Negado) and falla.codigo == 401:
            cola.olvidar()
        como["error"] = str(falla)
    return {"decisiones": sabidas_aqui(), **como}
