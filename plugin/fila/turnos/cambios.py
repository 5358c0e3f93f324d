"""Cómo pasa un papel de un estado a otro.

El cambio es uno solo: el archivo de su entrada. De ahí se lleva a la auditoría, y se puede llevar dos
veces: si a alguien lo matan a la mitad, el siguiente pase lo termina de llevar.
"""

import os
import time
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.numeros import nueva_corrida
from expediente.tiempos import ahora
from expediente.visitas import en_cual_se_hace
from fila.turnos.cupo import SIN_CLAUDE
from fila.turnos.entradas import Entrada, guardar, olvidar_candados, ruta
from papeles.calificacion.corregido import como_estaba, lo_que_habia
from papeles.hechura import corridas, entregas

# Un papel que se corta una y otra vez deja pasar a los demás y no gasta sin parar.
SEGUIDAS = 3
MAS_LARGA = 3600
NO_CUPO = "ya está, y no se pudo guardar en su carpeta: revisa que haya lugar y permiso"
DE_LA_CORRIDA = (
    "rubro",
    "papel",
    "ejercicio",
    "esfuerzo_pedido",
    "motivo_esfuerzo",
    "indicaciones",
    "corrige",
    "completa",
    "estaba",
    "revision",
    "motivo_revision",
    "riesgo",
    # Su turno: la página enseña primero el que sigue.
    "a_mano",
    "desde",
)


def _en_el_avance(entrada: Entrada, estado: str, de: tuple[str, ...], **campos: Any) -> None:
    """Sólo si el papel sigue siendo de esta corrida: después pudo moverlo otro."""
    trabajo = Path(entrada["trabajo"])
    with avance.cambiar(trabajo, entrada["ejercicio"]) as del_ano:
        papel = avance.buscar(del_ano, entrada["rubro"], entrada["papel"])
        if papel and papel.get("corrida") == entrada["id"] and papel.get("estado") in de:
            habia, estaba = lo_que_habia(entrada), entrada.get("estaba")
            queda = como_estaba(habia, campos.get("nota")) if estado == "pendiente" else None
            if habia and queda is not None:
                if estaba and habia["estaba"] is estaba and campos.get("nota") in corridas.A_PETICION:
                    campos = {**estaba}
                else:
                    campos = queda
                estado = campos.pop("estado", "listo")
            avance.poner_estado(papel, avance.un_estado(estado), **campos)


def asentar(entrada: Entrada) -> None:
    """Lleva a la auditoría lo que dice una entrada que espera su turno."""
    trabajo, corrida = entrada["trabajo"], entrada["id"]
    volvio = entrada.get("volvio") or {}
    corridas.anotar(
        trabajo,
        corrida,
        estado="en_fila",
        inicio=entrada["en_fila_desde"],
        en_fila_desde=entrada["en_fila_desde"],
        volvio=volvio or None,
        **{c: entrada.get(c) for c in DE_LA_CORRIDA},
    )
    if volvio:
        # Hasta que la nueva está: quien sigue a la vieja llega a ella.
        corridas.anotar(
            trabajo,
            volvio["de"],
            estado="detenida",
            fin=volvio["cuando"],
            siguio_en=corrida,
            corte=True if volvio["por"] == "corte" else None,
        )
    with avance.cambiar(Path(trabajo), entrada["ejercicio"]) as del_ano:
        if papel := avance.buscar(del_ano, entrada["rubro"], entrada["papel"]):
            if papel.get("corrida") != corrida:
                # Lo que entregó antes sigue contando hasta que entregue otra cosa.
                corridas.anotar(trabajo, corrida, la_de_antes=papel.get("corrida"))
            avance.poner_estado(papel, "en_fila", corrida=corrida)
    del entrada["por_asentar"]
    guardar(entrada)


def empezar(entrada: Entrada, **campos: Any) -> None:
    """Ya hay un proceso haciéndolo."""
    corridas.anotar(
        entrada["trabajo"],
        entrada["id"],
        estado="corriendo",
        inicio=entrada["inicio"],
        en_visita=en_cual_se_hace(avance.leer(Path(entrada["trabajo"]), entrada["ejercicio"])),
        espera=None,
        espera_tipo=None,
        **{c: entrada.get(c) for c in DE_LA_CORRIDA},
        **campos,
    )
    _en_el_avance(entrada, "elaborando", ("en_fila",))


def volver(entrada: Entrada, por: str = "corte") -> None:
    """No acabó y no fue por el papel: regresa a su lugar en la fila, como otra corrida."""
    corridas.exigir(entrada["trabajo"])
    cortes = entrada.get("cortes", 0) + 1
    antes, cuando = {**entrada}, ahora()
    for campo in ("pid", "inicio", "espera", "se_corto"):
        entrada.pop(campo, None)
    entrada.update(
        id=nueva_corrida(Path(entrada["trabajo"])),
        estado="en_fila",
        en_fila_desde=cuando,
        volvio={"por": por, "cuando": cuando, "de": antes["id"]},
        cortes=cortes,
        por_asentar=True,
    )
    if por == "limite":
        pass  # Espera toda la fila (`cupo.se_acabo_el_limite`).
    elif por == "internet":
        entrada["no_antes"] = time.time() + SIN_CLAUDE
    elif cortes > SEGUIDAS:
        entrada["no_antes"] = time.time() + min(60 * 2 ** (cortes - SEGUIDAS - 1), MAS_LARGA)
    guardar(entrada)
    olvidar_candados(antes)
    asentar(entrada)


class PorEntregar(Falla):
    """El papel ya está hecho, y todavía no se pudo dejar en su lugar: lo entrega uno de los siguientes pases."""


def _entregar(entrada: Entrada, archivos: list[str]) -> None:
    trabajo, corrida, fin = entrada["trabajo"], entrada["id"], entrada["fin"]
    try:
        entregas.entregar(trabajo, corrida, archivos, fin["destino"])
    except (Falla, OSError) as error:
        if isinstance(error, Falla) and error.por != "abierto":
            raise
        tipo, frase = ("abierto", str(error)) if isinstance(error, Falla) else ("carpeta", NO_CUPO)
        with suppress(Falla, OSError):
            espera = {"espera_tipo": tipo, "espera": frase, "en_fila_desde": fin["cuando"]}
            corridas.anotar(trabajo, corrida, estado="en_fila", pid=None, ultima=None, **espera)
            _en_el_avance(entrada, "en_fila", ("elaborando",))
        raise PorEntregar(frase, por=tipo) from error


def acabar(entrada: Entrada, **fin: Any) -> None:
    """
    Termina esta corrida y su lugar en la fila. `estado` es cómo acabó la corrida; `papel`, cómo queda el
    papel; `nota`, por qué, y `nota_por`, su nombre; `falla`, lo técnico, si la tiene que ver quien hace Varemo; `archivos` y `destino`,
    lo que entrega. Sin nada, sigue con lo ya decidido.
    """
    corridas.exigir(entrada["trabajo"])
    if fin:
        entrada["fin"] = {"cuando": ahora(), **fin}
        guardar(entrada)
    fin = entrada["fin"]
    trabajo, corrida = entrada["trabajo"], entrada["id"]
    archivos = fin.get("archivos") or []
    if archivos:
        _entregar(entrada, archivos)
    corridas.anotar(
        trabajo,
        corrida,
        estado=fin["estado"],
        fin=fin["cuando"],
        motivo=fin.get("nota"),
        a_peticion=True if fin.get("nota") in corridas.A_PETICION else None,
        falla=fin.get("falla"),
        entrega=[str(Path(fin["destino"], nombre)) for nombre in archivos] or None,
        sin_red=None,
        esperando_limite=None,
        espera=None,
        espera_tipo=None,
        **{c: entrada.get(c) for c in DE_LA_CORRIDA},
    )
    # El que dijo que le faltaba algo y luego sí se hizo también se entrega.
    de = ("en_fila", "elaborando", *(("espera", "por_instruir") if archivos else ()))
    _en_el_avance(entrada, fin["papel"], de, nota=fin.get("nota"), nota_por=fin.get("nota_por"))
    with suppress(FileNotFoundError):
        os.unlink(ruta(entrada["llave"]))
    olvidar_candados(entrada)
