"""Los procesos que hacen los papeles: cómo nacen, cómo se detienen y qué pasa si los matan."""

import os
import signal
import subprocess
import sys
import threading
import time
from collections.abc import Iterator
from contextlib import contextmanager
from pathlib import Path
from typing import Any

from cimientos import PLUGIN
from expediente import Falla, alta, auditable, planeacion
from expediente.archivos import leer_si_sirve
from expediente.tiempos import ahora
from fila.turnos import cambios, entradas
from fila.turnos.cupo import Espera
from fila.turnos.entradas import DEL_ASISTENTE, Entrada
from fila.turnos.silencio import Silencio
from papeles.hechura.asistente import SIN_LLAVES, olvidar_borradores, ruta_de_claude

CORRIDA = PLUGIN / "servidor" / "corrida.py"
# Lo que se le espera a un proceso al que se le pidió acabar.
GRACIA = 5.0


def _matar(grupo: Any, senal: signal.Signals) -> None:
    if isinstance(grupo, int) and grupo > 1:
        try:
            os.killpg(grupo, senal)
        except (ProcessLookupError, PermissionError):
            pass


def _sin_asistente(entrada: Entrada) -> bool:
    """Quien cuidaba el papel ya no está: su asistente tampoco debe seguir."""
    hasta = time.monotonic() + 1
    while (candado := entradas.tomar(entrada, DEL_ASISTENTE)) is None:
        _matar(entrada.get("pid"), signal.SIGKILL)
        if time.monotonic() > hasta:
            return False
        time.sleep(0.02)
    os.close(candado)
    olvidar_borradores(entrada["llave"])
    return True


def levantar(vista: Entrada) -> Entrada | None:
    """
    Si a quien lo hacía lo mataron, su papel acaba de entregarse o regresa a su lugar. Contesta cómo
    quedó en la fila.
    """
    candado = entradas.tomar(vista)
    if candado is None:
        return vista
    try:
        # Con el candado en la mano: pudo acabar bien después de que se leyó.
        entrada = entradas.leer(vista["llave"])
        if entrada is None or entrada["id"] != vista["id"]:
            entradas.olvidar_candados(vista)
        elif _sin_asistente(entrada):
            if entrada.get("fin"):
                cambios.acabar(entrada)
                return None
            cambios.volver(entrada, entrada.get("se_corto", "corte"))
        return entrada
    finally:
        os.close(candado)


def _se_copia(entrada: Entrada) -> bool:
    """La primera copia de la carpeta del cliente sigue llegando: el papel leería la mitad."""
    espejo = alta.del_ano(Path(entrada["trabajo"]), entrada["ejercicio"])["espejos"]
    if not espejo.get("cliente"):
        return False
    # Dañado no dice que se esté copiando, y la siguiente copia lo escribe de nuevo. Si ahora no se deja leer, se espera.
    copia = leer_si_sirve(Path(espejo["cliente"], "_control", "estado.json"), {}).get("copia") or {}
    if not copia.get("en_curso") or copia.get("termino") or not isinstance(copia.get("pid"), int):
        return False
    try:
        os.kill(copia["pid"], 0)
    except ProcessLookupError:
        return False
    except PermissionError:
        pass
    return True


def _por_la_copia(entrada: Entrada, silencio: Silencio) -> Espera | None:
    try:
        se_copia = silencio.preguntar(("copia", entrada["trabajo"]), lambda: _se_copia(entrada))
    except TimeoutError:
        return Espera("copia", "la copia de la carpeta del cliente no contesta")
    return Espera("copia", "espera la copia de la carpeta del cliente") if se_copia else None


def _por_el_socio(entrada: Entrada, silencio: Silencio) -> Espera | None:
    cual = Path(entrada["trabajo"]), entrada["ejercicio"], entrada["rubro"]
    try:
        if silencio.preguntar(("encargo", *cual), lambda: auditable.no_corre(*cual)):
            return Espera("encargo", "el socio que firma no aceptó el encargo")
        if silencio.preguntar(("planeacion", *cual), lambda: planeacion.espera(*cual)):
            return Espera("planeacion", "espera a que el socio que firma apruebe la planeación")
    except TimeoutError:
        return Espera("carpeta", "su carpeta no está a la mano")
    return None


def arrancar(entrada: Entrada, silencio: Silencio) -> Espera | None:
    """Un proceso con su propia sesión: sigue aunque se cierre quien lo abrió. Contesta si algo le falta."""
    pedido = entrada.get("entorno") or {}
    entorno = {**pedido, **os.environ}
    # La cuenta de Claude es la de la sesión que lo pidió, aunque en la terminal de la persona haya otra.
    if cuenta := pedido.get("CLAUDE_CONFIG_DIR"):
        entorno["CLAUDE_CONFIG_DIR"] = cuenta
    if not os.path.isdir(entrada["trabajo"]):
        return Espera("carpeta", "su carpeta no está a la mano")
    if ruta_de_claude(entorno) is None:
        return Espera("asistente", "espera a que Claude Code esté listo en esta compu")
    if espera := _por_la_copia(entrada, silencio) or _por_el_socio(entrada, silencio):
        return espera
    candado = entradas.tomar(entrada)
    if candado is None:
        return Espera("tope", "arranca en un momento")
    try:
        entrada.pop("espera", None)
        entrada.pop("no_antes", None)
        entrada.update(estado="corriendo", inicio=ahora())
        entradas.guardar(entrada)
        proceso = subprocess.Popen(
            # Mueve archivos donde también escribe su asistente: tampoco él llega a lo de otros.
            [*SIN_LLAVES, sys.executable, str(CORRIDA), entrada["llave"]],
            cwd=entrada["trabajo"],
            env={
                **entorno,
                "VAREMO_TRABAJO": entrada["trabajo"],
                # Lo que no diga de qué año es, es del suyo.
                alta.EN: f"{entrada['trabajo']}//{entrada['ejercicio']}",
            },
            stdin=subprocess.DEVNULL,
            stdout=subprocess.DEVNULL,
            stderr=subprocess.DEVNULL,
            start_new_session=True,
            # Desde que nace tiene su candado: nunca hay un momento en que parezca muerto.
            pass_fds=(candado,),
        )
        # Lo abre también el asistente, que dura horas: sin alguien que espere su final, uno que mataron parecería vivo.
        threading.Thread(target=proceso.wait, daemon=True).start()
    finally:
        os.close(candado)
    return None


def _parar(entrada: Entrada) -> int | None:
    """Termina al que la hace, por las buenas y luego a la fuerza. Contesta su candado, ya libre."""
    for senal in (signal.SIGTERM, signal.SIGKILL):
        hasta = time.monotonic() + GRACIA
        pedido = None
        while time.monotonic() < hasta:
            if (candado := entradas.tomar(entrada)) is not None:
                return candado
            # Uno que acaba de nacer todavía no dice su número.
            proceso = (entradas.leer(entrada["llave"]) or {}).get("pid")
            if proceso != pedido:
                _matar(proceso, senal)
                pedido = proceso
            time.sleep(0.02)
    return None


@contextmanager
def parada(vista: Entrada) -> Iterator[Entrada | None]:
    """Cómo quedó, ya sin nadie que la haga; None si no se dejó parar, o si mientras acabó."""
    candado = _parar(vista)
    if candado is None:
        yield None
        return
    try:
        entrada = entradas.leer(vista["llave"])
        yield entrada if entrada and _sin_asistente(entrada) else None
    finally:
        os.close(candado)


def detener(entrada: Entrada, motivo: str, seguir: bool = False) -> bool:
    """
    Su papel regresa a pendientes con ese motivo, o acaba de entregarse si ya estaba en eso. Con `seguir`, regresa a
    su lugar en la fila y arranca solo cuando se pueda.
    """
    try:
        with parada(entrada) as actual:
            if actual is None:
                return False
            if actual.get("fin"):
                cambios.acabar(actual)
                return False
            if seguir:
                cambios.volver(actual, "cuenta")
            else:
                cambios.acabar(actual, estado="detenida", papel="pendiente", nota=motivo)
            return True
    except Falla:
        return False  # Su carpeta no está a la mano: ya no corre, y vuelve a la fila cuando esté.
