"""Hace un papel de la fila, de principio a fin: corrida.py LLAVE

Es un proceso aparte: sigue aunque se cierre la aplicación. Quien lo abre ya le dio su candado; si lo
matan, el siguiente pase de la fila regresa el papel a su lugar.
"""

import os
import signal
import sys
import time
import traceback
from contextlib import suppress
from pathlib import Path
from typing import Any

sys.path.insert(0, os.path.dirname(os.path.dirname(os.path.abspath(__file__))))

from asistente import fallas  # noqa: E402
from dudas.al_equipo.mirar import filtrar  # noqa: E402
from expediente import Falla, avance  # noqa: E402
from expediente.archivos import agregar_renglones, escribir  # noqa: E402
from expediente.candado import Ocupado  # noqa: E402
from expediente.del_ano import DelAno
from expediente.tiempos import ahora  # noqa: E402
from fila.capacidad import planes  # noqa: E402
from fila.capacidad.uso import Uso  # noqa: E402
from fila.turnos import cambios, entradas  # noqa: E402
from fila.turnos.cupo import POR_LA_CUENTA, dicho_de_la_compu, no_hay_cuenta, se_acabo_el_limite  # noqa: E402
from papeles.hechura import corridas, de_otro_papel, encargo, entregas  # noqa: E402
from papeles.hechura.asistente import Asistente, borradores, modelo  # noqa: E402
from papeles.hechura.gasto import Gasto, demasiado  # noqa: E402
from papeles.hechura.pasos import Pasos  # noqa: E402

# Cada cuánto se cuenta en el panel lo que va haciendo.
CADA = 3.0
# Lo más que un papel ya hecho espera a que su auditoría se deje leer, en segundos.
PACIENCIA = 600
SE_CORTA = "No se terminó"
# A una señal que pide acabar, Claude Code contesta con su número y no muere por ella.
POR_SENAL = (128 + signal.SIGHUP, 128 + signal.SIGINT, 128 + signal.SIGKILL, 128 + signal.SIGTERM)
SE_PAUSO = (
    "Se pausó en orden: gastaba más del doble de lo que suele gastar este papel (pudo atorarse repitiendo lo mismo). "
    "Revisa su avance y vuelve a pedirlo si hace falta."
)


class NoTermino(Falla):
    """No fue por Claude, ni por internet, ni por lo que se pidió: la aplicación se lo cuenta a quien hace Varemo."""

    def __init__(self, frase: str, causa: str, codigo: int | None = None) -> None:
        super().__init__(f"{SE_CORTA}: {frase}. Pídelo otra vez.")
        # Sale de esta compu: nada de aquí es de un cliente.
        self.falla = {"causa": causa, "modelo": modelo(), **({} if codigo is None else {"codigo": codigo})}


class Avisos:
    """Lo que el panel dice de una corrida viva, tomado de lo que su asistente cuenta."""

    def __init__(self, entrada: entradas.Entrada) -> None:
        self._de = (entrada["trabajo"], entrada["id"])
        self._paso, self._dicho, self._cuando = "", "", 0.0
        self._detenido: str | None = None
        self._pasos = Pasos()
        # Los segundos que no avanzó, y entre qué momentos no avanza ahora.
        self._espero, self._sin_avanzar = 0.0, (0.0, 0.0)

    def espero(self) -> float:
        desde, hasta = self._sin_avanzar
        return self._espero + hasta - desde

    def __call__(self, evento: dict[str, Any]) -> None:
        if evento.get("parent_tool_use_id"):
            return
        paso = "" if fallas.de_claude_code(evento) else self._pasos.ver(evento)
        if evento.get("subtype") == "api_retry":
            if que := _que_espera(evento):
                ya = time.monotonic()
                self._sin_avanzar = (self._sin_avanzar[0] or ya, ya)
                if que != self._detenido:
                    self._detenido = que
                    corridas.anotar(*self._de, **{que: {"desde": ahora()}})
        elif evento.get("type") == "assistant":
            if self._detenido:
                self._espero, self._sin_avanzar = self.espero(), (0.0, 0.0)
                self._detenido = None
                corridas.anotar(*self._de, sin_red=None, esperando_limite=None)
            self._paso = paso or self._paso
            if self._paso != self._dicho and time.monotonic() - self._cuando > CADA:
                self._dicho, self._cuando = self._paso, time.monotonic()
                corridas.anotar(*self._de, ultima={"texto": self._paso})


def _que_espera(evento: dict[str, Any]) -> str | None:
    """Lo que se dice en el panel. Un servidor ocupado no es ni una cosa ni la otra: lo intenta y ya."""
    codigo = evento.get("error_status")
    if codigo is None:
        return "sin_red"
    return "esperando_limite" if fallas.que_fallo(evento.get("error"), codigo) == "limite" else None


def _por_que_se_corto(codigo: int, final: dict[str, Any], fallo: str | None) -> str | None:
    """Lo que no fue por el papel: vuelve solo a la fila. Si fue por él, falla con lo que se dice."""
    if codigo < 0 or codigo in POR_SENAL or fallas.se_corto(final):
        return "corte"
    if codigo == 0 and final and not final.get("is_error"):
        return None
    que = fallas.FALLAS.get(fallo or fallas.de(final) or "", {})
    if "papel" in que:
        raise Falla(que["papel"])
    return que.get("fila")


def dormida() -> float:
    """Crece lo que la compu duerme: mientras, sólo sigue el reloj de la pared."""
    return time.time() - time.monotonic()


def durmio(desde: float, espero: float = 0.0) -> float | None:
    """Lo que nadie lo hizo, en minutos; None si nada. Un reloj que se pone a tiempo se mueve unos segundos."""
    minutos = round((dormida() - desde + espero) / 60, 1)
    return minutos if minutos > 1 else None


def _sola(entrada: entradas.Entrada) -> bool:
    """Ningún otro papel corre en esta compu: lo que suba el medidor es de éste."""
    return all(otra["estado"] != "corriendo" or otra["llave"] == entrada["llave"] for otra in entradas.todas())


def hacer(entrada: entradas.Entrada) -> None:
    trabajo, corrida, desde = entrada["trabajo"], entrada["id"], dormida()
    cambios.empezar(entrada, pid=os.getpid(), esfuerzo=entrada["esfuerzo_pedido"])
    encargo.poner_la_mesa(entrada)
    filtrar(Path(trabajo), entrada["ejercicio"])
    candado = entradas.tomar(entrada, entradas.DEL_ASISTENTE)
    if candado is None:
        raise Falla(f"{SE_CORTA}: otro asistente seguía con él.")
    avisar, gasto, tope = Avisos(entrada), Gasto(), demasiado(entrada)
    uso, sola = Uso(), _sola(entrada)
    final: dict[str, Any] = {}
    fallo: str | None = None
    with (
        borradores(entrada["llave"]) as temporal,
        Asistente(entrada, temporal, encargo.escribir(entrada), candado) as asistente,
    ):
        os.close(candado)
        for evento in asistente.eventos():
            with suppress(Falla, OSError):
                avisar(evento)
            gasto.sumar(evento)
            if uso.ver(evento):
                sola = sola and _sola(entrada)
            if gasto.total > tope:
                break
            if evento.get("type") == "result":
                final = evento
            elif evento.get("type") == "assistant" and not evento.get("parent_tool_use_id"):
                fallo = fallas.de(evento) if fallas.de_claude_code(evento) else None
        codigo = asistente.acabo(detenerlo=gasto.total > tope)
    with suppress(Falla, OSError):
        paro = {"paro": True, "gastado": gasto.total} if gasto.total > tope else None
        llevo = uso.total()
        plan, supuesto = planes.plan_de(dicho_de_la_compu())
        # Un punto de la semana no vale lo mismo en todos.
        de = {"plan": plan.id} if plan and not supuesto else {}
        medido = {**llevo, **de, "sola": sola and _sola(entrada)} if llevo else None
        llevado = {"gasto": gasto.total or None, "vigilante": paro, "uso": medido}
        corridas.anotar(trabajo, corrida, **llevado, durmio=durmio(desde, avisar.espero()))
    if gasto.total > tope:
        cambios.acabar(entrada, estado="detenida", papel="pendiente", nota=SE_PAUSO, nota_por="gastaba")
    elif por := _por_que_se_corto(codigo, final, fallo):
        if por == "limite":
            se_acabo_el_limite(uso.llena_hasta)
        regresar(entrada, por)
    elif codigo or not final or final.get("is_error"):
        causa = f"la sesión terminó con el código {codigo}" if codigo else "la sesión terminó sin acabar el papel"
        raise NoTermino("el asistente no pudo seguir", causa, codigo)
    else:
        entregar(entrada, str(final.get("result", "")))


def regresar(entrada: entradas.Entrada, por: str) -> None:
    """A su lugar en la fila. Si está ocupada, lo regresa su siguiente pase."""
    entradas.guardar({**entrada, "se_corto": por})
    if por in POR_LA_CUENTA:
        no_hay_cuenta(por)
    with suppress(Falla), entradas.acomodar():
        cambios.volver(entrada, por)


def _como_va(entrada: entradas.Entrada) -> DelAno:
    """Un disco que se desconecta o no se deja leer un momento no tira un papel que ya está hecho."""
    hasta = time.monotonic() + PACIENCIA
    while True:
        try:
            corridas.exigir(entrada["trabajo"])
            return avance.leer(Path(entrada["trabajo"]), entrada["ejercicio"])
        except Falla:
            if time.monotonic() > hasta:
                raise
        time.sleep(1)


def entregar(entrada: entradas.Entrada, resumen: str) -> None:
    trabajo, corrida = Path(entrada["trabajo"]), entrada["id"]
    del_ano = _como_va(entrada)
    rubro = entrada["rubro"]
    destino = entregas.carpeta_del_rubro(rubro, avance.nombre_del_rubro(del_ano, rubro), entrada["ejercicio"])
    suyo = avance.buscar(del_ano, rubro, entrada["papel"])
    demas = [uno for uno in del_ano["papeles"] if uno is not suyo]
    entregas.darle_su_nombre(trabajo, corrida, entrada["papel"])
    encargo.quitar_lo_de_antes(entrada)
    terminados = entregas.terminados(trabajo, corrida)
    # Con el nombre de lo de otro, se llevaría lo que ése entregó.
    se_quedan = {
        nombre: f"así se llama algo de “{de}”"
        for nombre, de in de_otro_papel.de_otros(trabajo, destino, terminados, entrada, demas).items()
    } | entregas.no_salen(trabajo, corrida, terminados)
    archivos = [nombre for nombre in terminados if nombre not in se_quedan]
    # Aunque haya dejado algo a medias en su mesa, lo último que dijo es que no se puede.
    no_se_pudo = corridas.leer(trabajo, corrida).get("no_se_pudo")
    if no_se_pudo or not entregas.hay_papel(archivos) or encargo.sigue_igual(entrada):
        papel = suyo or {}
        if papel.get("estado") in ("espera", "por_instruir", "por_calificar", "listo", "revisado"):
            # Ya dijo qué le falta: su papel se queda como lo dejó.
            cambios.acabar(entrada, estado="detenida", papel=papel["estado"], nota=papel.get("nota"))
        elif entrada.get("incompleto"):
            raise NoTermino("el asistente acabó sin dejar el papel", "el asistente acabó sin dejar el papel")
        else:
            # Pudo fallarle una herramienta: se intenta una sola vez más, con lo que alcanzó a hacer.
            regresar({**entrada, "incompleto": True}, "incompleto")
        return
    lista = "\n".join(f"- `{nombre}`" for nombre in archivos)
    reporte = f"# {entrada['papel']}\n\nSe entregó:\n{lista}\n\n{resumen.strip()}\n"
    with suppress(OSError):  # Con el disco lleno, lo que espera a que haya lugar es el papel.
        escribir(corridas.carpeta(trabajo, corrida) / "reporte.md", reporte.encode())
    # Lo lee quien lo califica.
    nota = " ".join(f"No se entregó “{nombre}”: {por}." for nombre, por in se_quedan.items()) or None
    cambios.acabar(
        entrada, estado="terminada", papel="por_calificar", archivos=archivos, destino=str(destino), nota=nota
    )


def _no_acabo(entrada: entradas.Entrada, falla: Falla) -> None:
    # El que ya se hizo, y el que sólo esperaba a que otro acabara de anotar en su auditoría, los sigue el pase de la fila.
    se_hizo = (entrada.get("fin") or {}).get("estado") == "terminada" and falla.por != "fuera"
    if se_hizo or isinstance(falla, Ocupado):
        return
    suya = falla.falla if isinstance(falla, NoTermino) else None
    cambios.acabar(entrada, estado="error", papel="pendiente", nota=str(falla), falla=suya)


def main(llave: str) -> None:
    entrada = entradas.leer(llave)
    if entrada is None or entrada["estado"] != "corriendo":
        return
    entrada["pid"] = os.getpid()
    entradas.guardar(entrada)
    try:
        hacer(entrada)
    except cambios.PorEntregar:
        pass  # Lo entrega el pase de la fila, en cuanto se pueda.
    except Falla as falla:
        _no_acabo(entrada, falla)
    except Exception as error:
        # Sin esto regresaría a la fila para fallar igual, una y otra vez.
        with suppress(Falla, OSError):
            rastro = "".join(traceback.format_exception(error))
            agregar_renglones(corridas.errores(entrada["trabajo"], entrada["id"]), rastro.splitlines())
        causa = f"falló un programa de Varemo ({type(error).__name__})"
        _no_acabo(entrada, NoTermino("algo falló en esta compu", causa))
        raise


if __name__ == "__main__":
    main(sys.argv[1])
