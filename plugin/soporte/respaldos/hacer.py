"""El respaldo de una auditoría: se arma, se pone en su lugar y hasta entonces cuenta."""

import errno
import json
import os
import time
import zlib
from collections.abc import Callable
from pathlib import Path
from typing import TYPE_CHECKING, Any, NamedTuple

from cimientos.nube import acceso
from expediente.tiempos import ahora, en_texto
from soporte.respaldos import guardado, lugar, memoria
from soporte.respaldos.cerradura import Cerradura
from soporte.respaldos.lugar import Lugar, NoHay
from soporte.respaldos.memoria import Memoria
from soporte.respaldos.recorrido import recorrer, retratar
from soporte.respaldos.salida import NoSeGuardo, Salida

if TYPE_CHECKING:
    from expediente.alta import Alta
    from soporte.respaldos.empacar import Empacador, Lista

CADA = 20 * 3600
"""Con la aplicación abierta todo el día, sale uno diario."""
UN_DIA = 24 * 3600
SIN_LEER = (
    "Un archivo de esta auditoría no se dejó leer: ciérralo en los demás programas y revisa su permiso. "
    "Lo demás ya está respaldado."
)
SIN_ALTA = "La carpeta de trabajo de esta auditoría no tiene su alta: ábrela en Varemo para revisarla."
NO_CONTESTA = "La carpeta de esta auditoría no contesta: revisa su disco o tu red. Varemo lo intenta otra vez solo."
LEEME = """Aquí están los respaldos de las auditorías de tu despacho que se hacen con Varemo.

Van cerrados con la llave de tu despacho: sin ella nadie los puede abrir, así que no hace falta abrir ni mover nada.
No borres esta carpeta: si una compu se descompone, de aquí se regresan sus auditorías en otra compu de tu despacho.
Pídelo en soporte.
"""


class Pedido(NamedTuple):
    version: str = ""
    forzar: bool = False
    onedrive: str = ""
    armar_en: str = ""


def no_se_guardo(elegida: bool) -> str:
    que = "la carpeta que elegiste esté conectada" if elegida else "tu OneDrive esté abierto"
    return f"No se pudo guardar el respaldo en su carpeta: revisa que {que} y con espacio."


def su_alta(trabajo: str) -> "Alta":
    from expediente import Falla, alta

    try:
        return alta.leer(Path(trabajo))
    except (Falla, OSError) as error:
        raise NoHay("sin_alta", SIN_ALTA) from error


def cerradura() -> Cerradura:
    """Falla con `NoHay` si esta compu no tiene la llave del despacho."""
    suyo = acceso.leer()
    if suyo is None:
        raise NoHay(
            "sin_despacho",
            "El respaldo se cierra con la llave de un despacho, y esta compu no está unida a ninguno. Si te invitaron a uno,"
            " conéctala en “Tu cuenta”; si trabajas por tu cuenta, copia cada tanto su carpeta de trabajo, completa,"
            " a otro disco: con ella la sigues en otra compu, con lo que ya aprobaste.",
        )
    return Cerradura(suyo.llave)


def hace(fecha: object) -> float:
    """Los segundos que han pasado; una que no se entiende, muchos."""
    from datetime import datetime

    try:
        return time.time() - datetime.fromisoformat(str(fecha).replace("Z", "+00:00")).timestamp()
    except ValueError:
        return float("inf")


def a_la_mano(hecho: dict[str, Any]) -> bool:
    """Está el lugar en que se guardó. Un disco desconectado no es que se haya perdido el respaldo."""
    return Path(hecho["carpeta"]).parents[2].is_dir()


def sigue_ahi(hecho: dict[str, Any], hay: dict[str, int] | None = None) -> bool:
    """El último bueno, con todas sus piezas. Sin él, lo que se recuerda no sirve de nada."""
    carpeta = Path(hecho["carpeta"])
    en_su_lugar = (carpeta / guardado.de_instantanea(hecho["instantanea"])).is_file()
    return en_su_lugar and not guardado.faltan(hecho["piezas"], guardado.piezas(carpeta) if hay is None else hay)


def no_sirvio(dicho: dict[str, Any]) -> bool:
    """El último respaldo no pasó su prueba, y desde entonces no se ha guardado otro."""
    prueba, ultimo = dicho.get("simulacro") or {}, dicho.get("ultimo")
    return (
        bool(ultimo)
        and prueba.get("ok") is False
        and not prueba.get("sin_probar")
        and prueba["fecha"] >= ultimo["fecha"]
    )


def ya_salio(dicho: dict[str, Any]) -> bool:
    """El de hoy, hasta donde se recuerda."""
    ultimo = dicho.get("ultimo")
    if not ultimo or not dicho.get("hecho") or dicho.get("falla"):
        return False
    return 0 <= hace(ultimo["fecha"]) < CADA


def toca(dicho: dict[str, Any], carpeta: Path, candado: Cerradura, forzar: bool) -> bool:
    if forzar or not ya_salio(dicho):
        return True
    hecho = dicho["hecho"]
    otro = hecho["carpeta"] != str(carpeta) or dicho.get("llave") != candado.huella
    return otro or no_sirvio(dicho) or not sigue_ahi(hecho)


def confirmar(dicho: dict[str, Any], armado: dict[str, Any]) -> None:
    """Cuenta hasta que se ve entero en su lugar. Falla con `NoSeGuardo`."""
    hecho = armado["hecho"]
    carpeta = Path(hecho["carpeta"])
    try:
        if not sigue_ahi(hecho):
            # Con otros nombres: lo que esté a medias en el lugar de una pieza no estorba.
            dicho["vuelta"] = hecho["vuelta"] + 1
            raise NoSeGuardo(errno.ENOENT)
        hay = map(guardado.de_instantanea, guardado.instantaneas(carpeta))
        guardadas = len(set(hay) - set(armado["sobran"]))
    except OSError as error:
        raise NoSeGuardo(error.errno) from error
    dicho.update(hecho=hecho, vuelta=hecho["vuelta"], llave=armado["llave"], falla=None, pendiente=None)
    if armado["sin_leer"]:
        dicho["falla"] = {"razon": "sin_leer", "texto": SIN_LEER, "detalle": "EACCES al leer", "fecha": ahora()}
    else:
        de = {"destino": str(carpeta), "donde": armado["donde"], "guardadas": guardadas}
        dicho["ultimo"] = {"fecha": hecho["fecha"], **de, "bytes": hecho["bytes"]}


class Respaldo:
    """El que se está haciendo."""

    def __init__(self, trabajo: str, pedido: Pedido, va: Callable[[], None]) -> None:
        self.trabajo, self.pedido, self.va = trabajo, pedido, va
        self.memoria = Memoria(trabajo)
        self.cerradura = cerradura()
        self.lugar: Lugar = lugar.para(trabajo, pedido.onedrive)
        suya = self.cerradura.nombre("auditoria", str(memoria.parejo(trabajo)))[:16]
        self.carpeta = self.lugar.casa / memoria.nombre_de_la_compu() / suya

    def _lo_de_antes(self, dicho: dict[str, Any], hay: dict[str, int]) -> tuple[dict[str, Any], int]:
        """Lo que sigue sirviendo del último, y la vuelta: al cambiar, todas las piezas se llaman de otro modo."""
        hecho, vuelta = dicho.get("hecho") or {}, int(dicho.get("vuelta") or 0)
        if dicho.get("llave") != self.cerradura.huella or hecho.get("carpeta") != str(self.carpeta):
            return {}, vuelta
        usa = hecho["piezas"]
        mala = no_sirvio(dicho) and dicho["simulacro"].get("razon") != "sin_respaldo"
        if mala or any(hay.get(nombre, medida) != medida for nombre, medida in usa.items()):
            return {}, vuelta + 1
        return hecho, vuelta

    def _hay(self) -> dict[str, int]:
        try:
            return guardado.piezas(self.carpeta)
        except OSError as error:
            raise NoSeGuardo(error.errno) from error

    def armar(self, dicho: dict[str, Any], salida: Salida) -> dict[str, Any] | None:
        """Deja en `salida` lo nuevo y contesta lo que habrá que recordar cuando esté en su lugar; None si nada cambió."""
        hay = self._hay()
        hecho, vuelta = self._lo_de_antes(dicho, hay)
        if hecho and hecho["retrato"] and sigue_ahi(hecho, hay):
            if retratar(self.trabajo, self.va) == hecho["retrato"]:
                return None
        # Casi siempre no hay nada que empacar, y cargar con qué tarda.
        from expediente import alta
        from soporte.respaldos.empacar import ASENTADO, Empacador

        desde = time.time_ns()
        hallado = recorrer(self.trabajo, self.va)
        suya = su_alta(self.trabajo)
        dicho["empresa"] = suya.get("empresa")

        empaca = Empacador(self.cerradura, vuelta, hay, salida, self.memoria.lista(hecho.get("lista_de")))
        try:
            lista, sin_leer = empaca.empacar(self.trabajo, hallado, desde - ASENTADO, self.va)
            # Si su disco se fue a la mitad, lo que faltaba parecería borrado. Falla con OSError.
            os.stat(alta.ALTA.ruta(Path(self.trabajo)))
            nuevo = self._con_su_lista(empaca, lista)
        finally:
            empaca.soltar()
        asentado = all(uno[2] for uno in lista["archivos"].values())
        nombre = en_texto(desde / 1e9)[:19].translate(str.maketrans("T", "-", "-:"))
        nuevo |= {
            "retrato": hallado.retrato if asentado and not sin_leer else "",
            "archivos": len(lista["archivos"]),
            "bytes": sum(nuevo["piezas"].values()),
            "carpeta": str(self.carpeta),
            "instantanea": nombre,
            "fecha": ahora(),
            "vuelta": vuelta,
        }
        relativa = guardado.de_instantanea(nombre)
        salida.poner(relativa, guardado.cerrar(self.cerradura, relativa, self._instantanea(nuevo, suya)))
        viejas = guardado.por_borrar(self.cerradura, self.carpeta, hay, nombre, nuevo["piezas"])
        sobran = [*viejas, *guardado.sobras(self.carpeta)]
        de = {"llave": self.cerradura.huella, "donde": self.lugar.donde}
        return {**de, "hecho": nuevo, "sobran": sobran, "nuevos": len(salida.puestas), "sin_leer": len(sin_leer)}

    def _con_su_lista(self, empaca: "Empacador", lista: "Lista") -> dict[str, Any]:
        """La lista va como un archivo más: si nada cambió, tampoco ella se vuelve a guardar."""
        from soporte.respaldos.empacar import PEDAZO, huella

        escrita = json.dumps(lista, separators=(",", ":")).encode()
        suya = zlib.compress(escrita, 1)
        trozos = [empaca.trozo(suya[van : van + PEDAZO]) for van in range(0, len(suya), PEDAZO)]
        empaca.terminar()
        nombre = huella(escrita)
        self.memoria.guardar_lista(nombre, escrita)
        return {"lista": [empaca.trozos[uno] for uno in trozos], "lista_de": nombre, "piezas": empaca.piezas}

    def _instantanea(self, nuevo: dict[str, Any], suya: "Alta") -> dict[str, Any]:
        suyos = {campo: nuevo[campo] for campo in ("fecha", "archivos", "bytes", "lista", "piezas")}
        de = {"empresa": suya.get("empresa"), "identidad": suya.get("identidad"), "trabajo": self.trabajo}
        return {**suyos, **de, "compu": self.carpeta.parent.name, "version": self.pedido.version}

    # --- En su lugar, o en una carpeta aparte

    def directo(self, dicho: dict[str, Any]) -> dict[str, Any]:
        salida = Salida(self.carpeta, self.va)
        try:
            armado = self.armar(dicho, salida)
            if armado is None:
                return sigue_igual(dicho)
            leeme = self.lugar.casa / "LEEME.txt"
            if not leeme.exists():
                salida.poner(os.path.relpath(leeme, self.carpeta), LEEME.encode())
            confirmar(dicho, armado)
        except NoSeGuardo as error:
            # Lleno, se le regresa su lugar al disco; si no, lo que ya llegó le sirve al siguiente.
            salida.quitar_lo_puesto("" if error.codigo == "ENOSPC" else "instantaneas/")
            raise
        guardado.borrar(self.carpeta, armado["sobran"])
        self.memoria.olvidar_listas(menos=armado["hecho"]["lista_de"])
        return {"nuevos": armado["nuevos"]}

    def aparte(self, dicho: dict[str, Any]) -> dict[str, Any]:
        """Quien lo pone en su lugar es la aplicación, que después lo confirma."""
        import shutil

        de = Path(self.pedido.armar_en, self.memoria.carpeta.name)
        shutil.rmtree(de, ignore_errors=True)
        try:
            armado = self.armar(dicho, Salida(de, self.va))
        except BaseException:
            shutil.rmtree(de, ignore_errors=True)
            raise
        if armado is None:
            return sigue_igual(dicho)
        dicho["pendiente"] = armado
        entrega = {"de": str(de), "a": str(self.carpeta), "borrar": armado["sobran"], "leeme": LEEME}
        return {"nuevos": armado["nuevos"], "entrega": entrega}


def sigue_igual(dicho: dict[str, Any]) -> dict[str, Any]:
    """Nada cambió y el último sigue entero en su lugar: también es el de hoy, y no se guarda otro igual."""
    dicho["ultimo"]["fecha"] = ahora()
    dicho.update(falla=None, pendiente=None)
    return {"nuevos": 0}


def no_se_pudo(dicho: dict[str, Any], razon: str, texto: str, detalle: str | None = None) -> dict[str, Any]:
    dicho["falla"] = {"razon": razon, "texto": texto, "detalle": detalle, "fecha": ahora()}
    dicho["pendiente"] = None
    return {"ok": False, "razon": razon, "detalle": detalle}


def como_quedo(dicho: dict[str, Any], mas: dict[str, Any]) -> dict[str, Any]:
    if falla := dicho.get("falla"):
        return {"ok": False, "razon": falla["razon"], "detalle": falla["detalle"], **mas}
    return {"ok": True, **mas}
