"""Cuántos papeles aguanta esta compu ahora y qué detiene a los demás, en palabras para la persona."""

import os
import time
from datetime import date, datetime
from typing import Any, NamedTuple

from expediente import Falla
from expediente.archivos import escribir_json, leer_json
from expediente.dias import corta, las
from fila.turnos.entradas import carpeta

GB = 2**30
# Lo que ocupan un papel, su asistente y las hojas que abre.
POR_PAPEL_GB = 1.5
# Lo que tarda en ocuparlo: mientras, la memoria libre todavía no lo cuenta.
TARDA_EN_OCUPAR = 60
# Lo último de cada límite de Claude es de la persona.
HASTA = 90
# Claude no aceptó la cuenta: los demás papeles tampoco podrían. Lo que se espera antes de probar con uno.
SIN_CUENTA = ".sin_cuenta"
# Entrar otra vez sólo arregla lo primero.
POR_LA_CUENTA = {
    "cuenta": "espera a que entres otra vez a tu cuenta de Claude, en “Tu cuenta”",
    "permiso": "tu cuenta de Claude no tiene permiso de trabajar aquí: pregúntale a quien lleva las cuentas de tu despacho",
    "saldo": "tu cuenta de Claude llegó a su tope de gasto o se quedó sin saldo: pídele a quien la paga que lo revise",
    "modelo": "tu cuenta de Claude no incluye el modelo con que trabaja Varemo: revisa tu plan de Claude",
}
PRUEBA_CADA = 3600
# Tampoco aceptó más del límite.
SIN_LIMITE = ".sin_limite"
# Claude no contestó, o no dijo cuándo se renueva: lo que se espera antes de volver a intentarlo.
SIN_CLAUDE = 300
VENTANAS = {"semana": 7 * 86_400, "cinco": 5 * 3600}


class Espera(NamedTuple):
    tipo: str
    frase: str


def _registro(nombre: str) -> dict[str, Any]:
    try:
        dato = leer_json(carpeta() / nombre)
    except Falla:
        dato = None
    return dato if isinstance(dato, dict) else {}


def dicho_de_la_compu() -> dict[str, Any]:
    """Lo último que la aplicación dijo de esta compu."""
    return _registro("compu.json")


def rutina_a_mano() -> bool:
    """Lo que ahí se contesta no se aplica solo: espera a que alguien pida “Revisar lo nuevo”."""
    rutina = dicho_de_la_compu().get("rutina") or {}
    return rutina.get("modo") == "mano" or rutina.get("dias") == []


def _numero(valor: Any) -> float | None:
    return valor if isinstance(valor, (int, float)) and not isinstance(valor, bool) else None


class Gastado(NamedTuple):
    cual: str
    pct: float
    renueva: float


def lo_gastado(ahora: float) -> list[Gastado]:
    """Cuánto va de cada ventana del límite de Claude. Una que ya se renovó no cuenta."""
    limites, vigentes = _registro("limites.json"), []
    for cual, dura in VENTANAS.items():
        ventana = limites.get(cual)
        if not isinstance(ventana, dict) or (pct := _numero(ventana.get("pct"))) is None:
            continue
        renueva = _numero(ventana.get("renueva"))
        if renueva is None:
            renueva = (_numero(limites.get("t")) or 0) + dura
        if renueva > ahora:
            vigentes.append(Gastado(cual, pct, renueva))
    return vigentes


def llego_a_su_reserva(gastado: list[Gastado]) -> Gastado | None:
    """El que ya no deja gastar más; si son los dos, el que se renueva después."""
    return max((uno for uno in gastado if uno.pct >= HASTA), key=lambda uno: uno.renueva, default=None)


def _el(momento: float) -> str:
    """«el 29 de diciembre a las 5:30 p. m.»; hoy, sólo la hora."""
    suyo = datetime.fromtimestamp(momento)
    hora = f"a {las(suyo)}"
    return hora if suyo.date() == date.today() else f"el {corta(suyo.date())} {hora}"


def _limite(ahora: float) -> Espera | None:
    if llego := llego_a_su_reserva(lo_gastado(ahora)):
        de = "de la semana" if llego.cual == "semana" else "de estas 5 horas"
        queda = f": lo que queda {de} es tuyo" if llego.pct < 100 else ""
        return Espera("limite", f"espera a que se renueve tu límite de Claude, {_el(llego.renueva)}{queda}")
    hasta = _sin_limite(ahora)
    return Espera("limite", f"espera a que se renueve tu límite de Claude, {_el(hasta)}") if hasta else None


def se_acabo_el_limite(renueva: float) -> None:
    """Claude ya no aceptó más: los demás papeles tampoco podrían. `renueva` es 0 si no dijo cuándo."""
    ahora, antes = time.time(), _registro(SIN_LIMITE)
    hasta, cuenta = renueva if renueva > ahora else ahora + SIN_CLAUDE, dicho_de_la_compu().get("cuenta")
    # Si la medida decía que había lugar y tampoco dejó, la siguiente se cree hasta dentro de un rato.
    otra_vez = antes.get("cuenta") == cuenta and antes.get("hasta") == hasta
    desde = ahora + PRUEBA_CADA if otra_vez else ahora
    escribir_json(carpeta() / SIN_LIMITE, {"desde": desde, "hasta": hasta, "cuenta": cuenta})


def _sin_limite(ahora: float) -> float | None:
    """Hasta cuándo espera toda la fila. Lo acaba otra cuenta, o una medida más nueva donde ya hay lugar."""
    dicho = _registro(SIN_LIMITE)
    desde, hasta = _numero(dicho.get("desde")) or 0, _numero(dicho.get("hasta")) or 0
    # Más allá de lo que se espera, se anotó con el reloj adelantado.
    if ahora >= hasta or desde > ahora + PRUEBA_CADA:
        return None
    otra_cuenta = dicho_de_la_compu().get("cuenta") not in (None, dicho.get("cuenta"))
    medido = _numero(_registro("limites.json").get("t")) or 0
    return None if otra_cuenta or medido > desde else hasta


def no_hay_cuenta(por: str) -> None:
    """Claude no aceptó la cuenta: la fila espera a que la persona la arregle."""
    escribir_json(carpeta() / SIN_CUENTA, {"por": por})


def _sin_cuenta(ahora: float) -> str | None:
    """Lo que falta para que la acepte."""
    try:
        desde = os.stat(carpeta() / SIN_CUENTA).st_mtime
    except OSError:
        return None
    # Después contestó cuánto lleva de su límite: la cuenta ya sirve.
    contesto = _numero(_registro("limites.json").get("t")) or 0
    if contesto >= desde or abs(ahora - desde) >= PRUEBA_CADA:
        return None
    return POR_LA_CUENTA.get(str(_registro(SIN_CUENTA).get("por")), POR_LA_CUENTA["cuenta"])


class Compu:
    """Lo que la aplicación dijo de esta compu la última vez, y cuánto cabe todavía."""

    def __init__(self) -> None:
        self.dicho = dicho_de_la_compu()
        energia = self.dicho.get("energia")
        self._energia = energia if isinstance(energia, dict) else {}
        topes = [_numero(self.dicho.get("tope")), _numero(self._energia.get("tope"))]
        del_entorno = os.environ.get("VAREMO_AGENTES", "")
        topes.append(int(del_entorno) if del_entorno.isdigit() else None)
        dichos = [int(tope) for tope in topes if tope is not None]
        self.tope = min(dichos) if dichos else 2
        self._libre: float | None = None

    def freno(self) -> Espera | None:
        """Lo que no deja arrancar ningún papel, haya o no lugar."""
        if self.dicho.get("actualizar"):
            return Espera("actualizar", "espera a que Varemo termine de actualizarse")
        if self.dicho.get("sin_acceso"):
            return Espera("acceso", "espera a que vuelvas a entrar a tu despacho, con una invitación nueva")
        if self.dicho.get("cambiar_cuenta"):
            return Espera("cuenta", "espera a que tu cuenta de Claude quede lista")
        if falta := _sin_cuenta(time.time()):
            return Espera("cuenta", falta)
        if self.dicho.get("sin_internet"):
            return Espera("internet", "espera a que regrese el internet")
        if _numero(self._energia.get("tope")) == 0:
            return Espera("energia", str(self._energia.get("razon") or "espera la luz"))
        return _limite(time.time())

    def lleno(self, corren: int) -> Espera | None:
        if corren < self.tope:
            return None
        if _numero(self._energia.get("tope")) == self.tope and self._energia.get("razon"):
            return Espera("energia", str(self._energia["razon"]))
        que = "el papel" if self.tope == 1 else f"los {self.tope} papeles"
        return Espera("tope", f"ya corren {que} que aguanta esta compu")

    def sin_memoria(self, recien: int) -> Espera | None:
        """`recien` son los que acaban de arrancar y todavía no ocupan lo suyo."""
        if self._libre is None:
            de_windows = _numero(self.dicho.get("libre_windows_gb"))
            medidas = [libre_gb(), de_windows]
            self._libre = min([m for m in medidas if m is not None], default=float("inf"))
        if self._libre - recien * POR_PAPEL_GB >= POR_PAPEL_GB:
            return None
        return Espera("memoria", "espera memoria libre: la compu tiene mucho abierto")


def libre_gb() -> float | None:
    """La memoria que se puede usar sin trabar la compu; None si no se sabe."""
    try:
        with open("/proc/meminfo", encoding="ascii") as datos:
            for renglon in datos:
                if renglon.startswith("MemAvailable:"):
                    return int(renglon.split()[1]) * 1024 / GB
    except (OSError, ValueError):
        pass
    return _libre_en_mac()


def _libre_en_mac() -> float | None:
    import re
    import subprocess

    try:
        dicho = subprocess.run(["/usr/bin/vm_stat"], capture_output=True, text=True, timeout=5, check=True).stdout
        mide = re.search(r"page size of (\d+)", dicho)
        paginas = dict(re.findall(r"^Pages ([a-z ]+):\s+(\d+)\.", dicho, re.M))
    except (OSError, subprocess.SubprocessError):
        return None
    if mide is None:
        return None
    se_usan = ("free", "inactive", "speculative", "purgeable")
    return sum(int(paginas.get(cual, 0)) for cual in se_usan) * int(mide[1]) / GB
