"""Qué puede tocar una sesión del asistente: lee lo de su auditoría, y en ella escribe lo poco que está abierto.

La aplicación pone en el entorno de cada sesión lo que la cuida:

  VAREMO_VEDADO         lo vedado desde que abrió, en JSON
  VAREMO_VEDADO_AL_DIA  el archivo con las carpetas de todas las auditorías, que cambia mientras trabaja
  VAREMO_TRABAJO        su carpeta de trabajo
  VAREMO_BORRADORES     donde empieza, y lo único que escriben sus comandos; con CLAUDE_CODE_TMPDIR, lo pasajero de ellos
  VAREMO_CAJA           lo que sus comandos no alcanzan a ver; sin él, no corre comandos

Una herramienta del plugin pregunta `Vedado().niega(ruta)` antes de leer lo que el asistente le nombre.
Quien abra otra sesión de Claude Code para una auditoría la cuida igual con `para_otra_sesion`:

  args, entorno = para_otra_sesion(trabajo, temporal, [])
  subprocess.Popen([claude, "-p", …, *args], cwd=entorno["VAREMO_BORRADORES"], env={**os.environ, **entorno})
"""

import json
import os
import re
import unicodedata
from pathlib import Path
from typing import Any

from cimientos import PLUGIN
from cimientos.lecturas import leyo
from expediente.de_quien_es import ASISTENTE, EQUIPO, OTRAS, PANEL, PAPEL, TARJETA, DeQuien

# Lo que se le dice a quien quiso abrir la de verdad.
SU_COPIA = "De las carpetas del cliente, del equipo y del legajo se lee su copia: junto a la de trabajo, la que dice “(espejos)”."
# Por ahí se llega al entorno de las sesiones de otras auditorías.
PROCESOS = "/proc/**"
# Lo que sus herramientas escriben a mano en su auditoría, siempre en `.md`: nada de eso pide nada al abrirse. Lo demás llega por
# la puerta de los registros (`asistente/servidores/registros.py`); la ficha de la empresa, sólo por sus herramientas.
NOTAS = r"/(estado_actual|anclaje_[^/]*|mapa_[^/]*)\.md"
INSTRUCTIVOS = r"/instructivos/[^/.][^/]*\.md"
MESA = r"/_control/corridas/{}/mesa/[^/.][^/]*\.md"
ABIERTO = {
    NOTAS: DeQuien(ASISTENTE, PANEL, EQUIPO),
    # A otra auditoría sólo llegan los renglones que alguien leyó en una tarjeta (`papeles/instructivos.py`).
    INSTRUCTIVOS: DeQuien(ASISTENTE, TARJETA, OTRAS),
    MESA: DeQuien(ASISTENTE, PAPEL, EQUIPO),
}
# Donde el chat deja lo que la persona va a abrir.
PARA_LA_PERSONA = "tmp"
SUYAS = re.compile(f"{NOTAS}|/instructivos/.*", re.DOTALL)
# Ni en sus borradores: de ahí toma Claude Code cómo se abre.
DE_CLAUDE = re.compile(r"(/\.claude(/.*)?|/\.mcp\.json|)$", re.DOTALL)


def _abierto() -> re.Pattern[str]:
    """Como lo compara `parejo`. La mesa, sólo la del papel que hace; cómo se hace cada uno lo escribe el coordinador."""
    corrida = os.environ.get("VAREMO_CORRIDA")
    cuales = [uno.format(re.escape(parejo(corrida))) if uno == MESA and corrida else uno for uno in ABIERTO]
    fuera = {MESA, *([INSTRUCTIVOS] if os.environ.get("VAREMO_ROL") else [])}
    return re.compile("|".join(uno for uno in cuales if uno not in fuera), re.DOTALL)


def de_borradores() -> list[str]:
    """Las carpetas donde escriben los comandos de esta sesión. En una Mac, `/tmp` también se llama de otro modo."""
    dichas = [una for una in map(os.environ.get, ("VAREMO_BORRADORES", "CLAUDE_CODE_TMPDIR")) if una]
    return [*dict.fromkeys(forma for una in dichas for forma in (una, os.path.realpath(una)))]


def parejo(ruta: str) -> str:
    """La ruta como la compara un disco que no distingue mayúsculas ni formas de acento."""
    return unicodedata.normalize("NFC", os.path.normpath(os.path.expanduser(ruta))).casefold()


def lugares(ruta: str, desde: str = "/") -> set[str]:
    """La ruta completa como se escribió y el lugar al que llevan sus ligas."""
    completa = os.path.join(desde, os.path.expanduser(ruta))
    return {parejo(completa), parejo(os.path.realpath(completa))}


def patron(entrada: str) -> re.Pattern[str]:
    """`*` es cualquier nombre y `**` cualquier camino; lo de adentro también queda vedado."""
    partes = re.split(r"(\*+)", parejo(entrada))
    cuerpo = "".join((".*" if len(p) > 1 else "[^/]*") if p.startswith("*") else re.escape(p) for p in partes)
    return re.compile(cuerpo + "(/.*)?", re.DOTALL)


def adentro(lugar: str, casa: str) -> bool:
    return lugar == casa or lugar.startswith(casa.rstrip("/") + "/")


def hondura(lugar: str, casas: set[str]) -> int:
    """Qué tan cerca queda la carpeta más honda que lo tiene adentro; 0 si ninguna."""
    return max((len(casa) for casa in casas if adentro(lugar, casa)), default=0)


def al_dia() -> dict[str, Any]:
    archivo = os.environ.get("VAREMO_VEDADO_AL_DIA")
    if not archivo:
        return {"aplicacion": [], "auditorias": []}
    leyo(archivo)
    return json.loads(Path(archivo).read_text(encoding="utf-8"))


class Vedado:
    """Lo que vale en este momento. Si la lista no se puede leer, falla: nada se da por permitido.

    De las carpetas vedadas sólo se compara el nombre: las de otra auditoría pueden no contestar.
    """

    def __init__(self, propias: tuple[str, ...] = ()) -> None:
        entorno = os.environ
        lista = al_dia()
        trabajo = entorno.get("VAREMO_TRABAJO")
        entradas = [PROCESOS, *json.loads(entorno.get("VAREMO_VEDADO", "[]")), *lista["aplicacion"]]
        for auditoria in lista["auditorias"]:
            entradas += auditoria["propias"] + auditoria["carpetas"]
        self.cerradas = {parejo(entrada) for entrada in entradas if "*" not in entrada}
        self.patrones = [patron(entrada) for entrada in entradas if "*" in entrada]
        abiertas = [
            *propias,
            str(PLUGIN),
            *([trabajo, f"{trabajo} (espejos)"] if trabajo else ["/"]),
            # Lo pasajero de Claude Code, no: ahí se siguen las ligas, y un comando las cambia en medio. Se lee con un comando.
            *map(entorno.get, ("VAREMO_NORMAS", "VAREMO_PLANTILLAS", "VAREMO_COMPACT", "VAREMO_BORRADORES")),
        ]
        self.abiertas = {lugar for ruta in abiertas if ruta for lugar in lugares(ruta)}

    def _cerrado(self, lugar: str) -> bool:
        """Sólo está abierto lo suyo. Entre una carpeta vedada y una propia, manda la más honda."""
        abierta = hondura(lugar, self.abiertas)
        return (
            not abierta
            or hondura(lugar, self.cerradas) > abierta
            or any(patron.fullmatch(lugar) for patron in self.patrones)
        )

    def niega(self, ruta: str, desde: str = "/") -> bool:
        return any(map(self._cerrado, lugares(ruta, desde)))

    def niega_buscar(self, carpeta: str, desde: str = "/") -> bool:
        """Buscar desde más arriba también leería lo vedado."""
        return self.niega(carpeta, desde) or any(
            adentro(casa, lugar) and self._cerrado(casa) for lugar in lugares(carpeta, desde) for casa in self.cerradas
        )

    def niega_escribir(self, ruta: str, desde: str = "/") -> bool:
        """Un guion suyo en otra carpeta lo correría alguien más, y un registro lo cambia sólo su programa."""
        abierto = _abierto()
        casas = lugares(os.environ.get("VAREMO_TRABAJO") or desde)
        borradores = os.environ.get("VAREMO_BORRADORES")
        suyas = lugares(borradores) if borradores else set()

        def escribe(lugar: str) -> bool:
            return any(adentro(lugar, una) and not DE_CLAUDE.match(lugar[len(una) :]) for una in suyas) or any(
                adentro(lugar, casa) and abierto.fullmatch(lugar[len(casa) :]) for casa in casas
            )

        return self.niega(ruta, desde) or not all(map(escribe, lugares(ruta, desde)))

    def niega_comandos(self) -> bool:
        """Los comandos ven lo que se les dejó ver al abrir: si después se vedó algo más, ya no corren."""
        caja = {parejo(carpeta) for carpeta in json.loads(os.environ.get("VAREMO_CAJA", "[]"))}
        return not caja or any(
            self._cerrado(casa) and hondura(casa, caja) <= hondura(casa, self.abiertas) for casa in self.cerradas
        )


def en_su_lugar(ruta: str, escribe: bool = False) -> str:
    """
    La sesión empieza en sus borradores, y ahí le queda una ruta que no diga desde dónde: si lo que nombra es de su auditoría,
    es la de allá.
    """
    trabajo, borradores = os.environ.get("VAREMO_TRABAJO"), os.environ.get("VAREMO_BORRADORES")
    if not trabajo or not borradores:
        return ruta
    completa = os.path.normpath(os.path.join(borradores, os.path.expanduser(ruta)))
    pasajero = os.path.realpath(os.environ.get("CLAUDE_CODE_TMPDIR") or borradores)
    if adentro(os.path.realpath(os.path.dirname(completa)), pasajero) and os.path.islink(completa):
        # Claude Code deja ahí ligas a lo que apartó de esta sesión: se abre lo que se revisó.
        return os.path.realpath(completa)
    casa = next((una for una in (borradores, os.path.realpath(borradores)) if adentro(completa, una)), None)
    if casa is None:
        return completa
    dentro = os.path.relpath(completa, casa)
    alla = os.path.normpath(os.path.join(trabajo, dentro))
    es_suya = (
        SUYAS.fullmatch(parejo(f"/{dentro}")) if escribe else not os.path.lexists(completa) and os.path.lexists(alla)
    )
    return alla if es_suya else completa


def para_otra_sesion(trabajo: str, temporal: str, sin: list[str]) -> tuple[list[str], dict[str, str]]:
    """Los argumentos y el entorno que cuidan a otra sesión de Claude Code en esa auditoría.

    En `temporal`, que es sólo suya, quedan sus borradores; `sin` es lo que de su auditoría tampoco abre. Falla con LookupError
    si la aplicación no conoce esa auditoría: entonces no se abre.
    """
    for auditoria in al_dia()["auditorias"]:
        if parejo(auditoria["trabajo"]) == parejo(trabajo) and auditoria.get("sesion"):
            borradores = {
                "VAREMO_BORRADORES": os.path.join(temporal, "borradores"),
                "CLAUDE_CODE_TMPDIR": os.path.join(temporal, "claude"),
            }
            for una in borradores.values():
                os.makedirs(una, mode=0o700, exist_ok=True)
            ajustes, entorno = auditoria["sesion"]["ajustes"], auditoria["sesion"]["entorno"]
            carpetas = ajustes["sandbox"].get("filesystem")
            if carpetas:
                carpetas["allowRead"] += borradores.values()
                # Para la caja, «[2024]» es una sola letra.
                carpetas["denyRead"] = [*carpetas.get("denyRead", []), *(una.replace("[", "[[]") for una in sin)]
            args = ["--setting-sources=", "--settings", json.dumps(ajustes)]
            vedado, caja = (json.loads(entorno.get(cual, "[]")) for cual in ("VAREMO_VEDADO", "VAREMO_CAJA"))
            # Los comandos corren sólo si su caja también tapa lo vedado; sin caja, no corren.
            suyo = {"VAREMO_VEDADO": json.dumps([*vedado, *sin]), "VAREMO_CAJA": json.dumps(caja and [*caja, *sin])}
            return args, {**entorno, **suyo, **borradores, "VAREMO_TRABAJO": auditoria["trabajo"]}
    raise LookupError("La aplicación no conoce esa auditoría.")
