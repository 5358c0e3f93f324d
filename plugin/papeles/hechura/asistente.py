"""El asistente que hace un papel: un Claude Code aparte, cuidado igual que el del chat."""

import errno
import json
import os
import shutil
import signal
import subprocess
import sys
from collections.abc import Iterator, Mapping
from contextlib import contextmanager, suppress
from pathlib import Path
from typing import Any
from zlib import crc32

from asistente import fallas
from cimientos import PLUGIN
from cimientos.temporal import de_la_persona
from expediente import Falla, filtro
from expediente.archivos import leer_json
from expediente.contra_equipo import del_equipo
from expediente.vedado import para_otra_sesion
from papeles.hechura.corridas import errores

# Los papeles los lanza el asistente del chat, no quien hace otro papel.
DEL_CHAT = ("lanzar_papel", "programar")
# Lo que Claude Code le pone a lo que corre, y es de aquella sesión.
DE_QUIEN_LO_LANZO = {
    "CLAUDECODE",
    "CLAUDE_CODE_ENTRYPOINT",
    "CLAUDE_CODE_SESSION_ID",
    "CLAUDE_ENV_FILE",
    "CLAUDE_PLUGIN_ROOT",
    "CLAUDE_PLUGIN_DATA",
    "CLAUDE_PROJECT_DIR",
    "VAREMO_ESPERA",
    # Lo que la persona puso en su terminal, que le ganaría a lo que se le pide.
    "CLAUDE_CODE_EFFORT_LEVEL",
    "CLAUDE_CODE_SAFE_MODE",
    "CLAUDE_CODE_SIMPLE",
    "CLAUDE_CODE_RESTRICTED",
}
# Reintentando dice algo cada minuto: tanto silencio es que se atoró.
SILENCIO = 3600
# Lo que se le espera cuando ya dijo cómo acabó: a veces no cierra, y a veces sigue con lo que dejó a un ayudante.
AL_ACABAR = 1200
VENTANA = 1_000_000
DE_CONTEXTO = (
    "input_tokens",
    "cache_creation_input_tokens",
    "cache_read_input_tokens",
    "output_tokens",
)
DEMASIADOS = (
    "No se empezó: en la carpeta del equipo hay cientos de archivos que no se sabe si son del cliente. Elige, en el alta, una"
    " carpeta que sea sólo de esta auditoría."
)
# Lo que se le espera cuando se le pide acabar.
GRACIA = 10
# Como la aplicación abre sus sesiones: no existen para él las llaves de esta compu ni lo de otros clientes.
SIN_LLAVES = (sys.executable, "-I", str(PLUGIN / "servidor" / "sin_llaves.py")) if sys.platform == "linux" else ()


def ruta_de_claude(entorno: Mapping[str, str] = os.environ) -> str | None:
    """El mismo que usa la aplicación: el que diga VAREMO_CLAUDE, el de su instalador o el del camino."""
    fijos = (Path.home() / ".local/bin/claude", "/opt/homebrew/bin/claude", "/usr/local/bin/claude")
    dicho = entorno.get("VAREMO_CLAUDE")
    for ruta in [dicho] if dicho else map(str, fijos):
        if os.path.isfile(ruta) and os.access(ruta, os.X_OK):
            return ruta
    return None if dicho else shutil.which("claude", path=entorno.get("PATH"))


def _de_borradores(llave: str) -> Path:
    """La ruta es corta: con una larga, la caja de comandos falla. Y es la misma cada vez que se hace ese papel: Claude Code
    apunta para siempre cada carpeta donde empieza."""
    return de_la_persona() / f"p-{crc32(llave.encode()):08x}"


def olvidar_borradores(llave: str) -> None:
    """De uno que mataron: ya no los puede borrar."""
    shutil.rmtree(_de_borradores(llave), ignore_errors=True)


@contextmanager
def borradores(llave: str) -> Iterator[str]:
    """Su carpeta para lo que no se guarda; `llave` es la de su papel en la fila."""
    suya = _de_borradores(llave)
    shutil.rmtree(suya, ignore_errors=True)
    suya.mkdir(mode=0o700)
    try:
        yield str(suya)
    finally:
        shutil.rmtree(suya, ignore_errors=True)


def _numeros(version: str | None) -> tuple[int, ...]:
    return tuple(map(int, version.split("."))) if version else ()


def _le_falta(version: str | None, desde: str | None) -> bool:
    return bool(version) and _numeros(version) < _numeros(desde)


def _que_entienda(args: list[str], version: str | None, desde: dict[str, str]) -> list[str]:
    """Sin las opciones que esa versión todavía no conoce: con una sola, no abre."""
    quedan, sobra = [], False
    for arg in args:
        if arg.startswith("--"):
            sobra = _le_falta(version, desde.get(arg))
        if not sobra:
            quedan.append(arg)
    return quedan


def modelo() -> str:
    """El que hace los papeles."""
    return os.environ.get("VAREMO_MODELO") or leer_json(PLUGIN / "modo_trabajo.json")["modelo"]


def _no_abre(trabajo: Path) -> list[str]:
    """De la carpeta del equipo: los papeles que hizo él, y lo que no se sabe si es del cliente."""
    return sorted({*del_equipo(trabajo)} - filtro.del_cliente(trabajo) | {*filtro.no_llegan(trabajo)})


def por_carpetas(cuales: list[str]) -> list[str]:
    """La carpeta donde no abre nada se cierra entera: uno por uno, con cientos, cada comando tardaría segundos."""
    cerradas, por_ver = {*cuales}, {os.path.dirname(una) for una in cuales}
    while por_ver:
        carpeta = max(por_ver, key=len)
        por_ver.remove(carpeta)
        # Ahí llega también lo del cliente.
        if os.path.basename(carpeta) == "archivos":
            continue
        with suppress(OSError), os.scandir(carpeta) as adentro:
            if all(uno.path in cerradas for uno in adentro if not uno.name.startswith(".")):
                cerradas.add(carpeta)
                por_ver.add(os.path.dirname(carpeta))
    return sorted(una for una in cerradas if os.path.dirname(una) not in cerradas)


def _orden(trabajo: str, temporal: str, esfuerzo: str) -> tuple[list[str], dict[str, str]]:
    modo = leer_json(PLUGIN / "modo_trabajo.json")
    try:
        cuidado, entorno = para_otra_sesion(trabajo, temporal, por_carpetas(_no_abre(Path(trabajo))))
    except LookupError as error:
        raise Falla("Abre esta auditoría en Varemo y pide el papel otra vez.") from error
    claude, version = ruta_de_claude(), entorno.get("VAREMO_CLAUDE_CODE")
    if claude is None:
        raise Falla("Claude Code no está en esta compu.")
    permitidas = [h for h in modo["herramientas"] if not h.endswith(DEL_CHAT)]
    args = [
        *SIN_LLAVES,
        claude,
        "-p",
        "--input-format",
        "stream-json",
        "--output-format",
        "stream-json",
        "--verbose",
        "--plugin-dir",
        str(PLUGIN),
        *_que_entienda(modo["argumentos"], version, modo["desde"]),
        *cuidado,
        "--allowedTools",
        *permitidas,
        "--model",
        modelo(),
        "--effort",
        esfuerzo,
    ]
    heredado = {c: v for c, v in os.environ.items() if c not in DE_QUIEN_LO_LANZO}
    # Los programas del plugin corren con este mismo Python.
    camino = os.pathsep.join(filter(None, (os.path.dirname(sys.executable), os.environ.get("PATH"))))
    return args, {
        **heredado,
        "PATH": camino,
        "PYTHONUTF8": "1",
        "PYTHONDONTWRITEBYTECODE": "1",
        "ENABLE_CLAUDEAI_MCP_SERVERS": "false",
        **{c: v for c, v in modo["entorno"].items() if not _le_falta(version, modo["desde"].get(c))},
        # Nadie lo espera: por un servidor ocupado no se tiran sus horas de trabajo. Un comando que tarda se espera: si
        # pasara a segundo plano, Claude Code lo mataría al acabar el turno.
        **modo["entorno_de_papel"],
        **entorno,
        "VAREMO_ROL": "papel",
        # Lo que guarde para seguir es suyo: no el de la plática desde donde se lanzó.
        "VAREMO_COMPACT": temporal,
    }


@contextmanager
def _que_quepa() -> Iterator[None]:
    """Lo que no abre va en su orden, uno por uno: con cerca de mil ya no cabe."""
    try:
        yield
    except OSError as error:
        if error.errno == errno.E2BIG:
            raise Falla(DEMASIADOS) from error
        raise


class Asistente:
    """Recibe un solo mensaje, su encargo, y cuenta lo que hace hasta que acaba."""

    def __init__(self, corrida: dict[str, Any], temporal: str, encargo: str, candado: int) -> None:
        trabajo = corrida["trabajo"]
        args, entorno = _orden(trabajo, temporal, corrida["esfuerzo_pedido"])
        self._contexto = Path(temporal, "contexto.json")
        self._cuidado = self._dijo_como_acabo = self._no_cerro = False
        self._errores = errores(trabajo, corrida["id"])
        with open(self._errores, "wb") as quejas, _que_quepa():
            # El encargo va por su entrada: en los argumentos lo leería cualquiera en esta compu.
            self._proceso = subprocess.Popen(
                args,
                # Sus comandos escriben donde empieza, y en ningún otro lado.
                cwd=entorno["VAREMO_BORRADORES"],
                env={**entorno, "VAREMO_CORRIDA": corrida["id"]},
                stdin=subprocess.PIPE,
                stdout=subprocess.PIPE,
                stderr=quejas,
                pass_fds=(candado,),
            )
        mensaje = {"type": "user", "message": {"role": "user", "content": encargo}}
        assert self._proceso.stdin
        with suppress(BrokenPipeError):
            self._proceso.stdin.write(f"{json.dumps(mensaje)}\n".encode())
            self._proceso.stdin.close()

    def _callado(self, *_: Any) -> None:
        self._no_cerro = self._dijo_como_acabo
        self._proceso.kill()

    def eventos(self) -> Iterator[dict[str, Any]]:
        signal.signal(signal.SIGALRM, self._callado)
        signal.alarm(SILENCIO)
        for renglon in self._proceso.stdout or ():
            try:
                evento = json.loads(renglon)
            except ValueError:
                continue
            if isinstance(evento, dict):
                if evento.get("type") in ("result", "assistant", "user"):
                    self._dijo_como_acabo = evento["type"] == "result"
                signal.alarm(AL_ACABAR if self._dijo_como_acabo else SILENCIO)
                self._cuidado = self._cuidado or fallas.con_candados(evento)
                if not self._cuidado and evento.get("subtype") == "init":
                    raise Falla(fallas.FALLAS["candados"]["papel"])
                self._medir(evento)
                yield evento

    def _medir(self, evento: dict[str, Any]) -> None:
        """Cuánto lleva de su conversación: al acercarse al tope, se le recuerda guardar por dónde va."""
        mensaje = evento.get("message")
        uso = mensaje.get("usage") if isinstance(mensaje, dict) else None
        if isinstance(uso, dict) and not evento.get("parent_tool_use_id"):
            tokens = sum(valor for clave in DE_CONTEXTO if isinstance(valor := uso.get(clave), int))
            self._contexto.write_text(json.dumps({"pct": 100 * tokens / VENTANA, "tokens": tokens}))

    def acabo(self, detenerlo: bool = False) -> int:
        """Su código; negativo si lo mataron antes de decir cómo acabó. Si se quejó de algo, queda en su corrida."""
        if detenerlo:
            self._proceso.terminate()
            signal.alarm(GRACIA)
        codigo = self._proceso.wait()
        signal.alarm(0)
        if self._errores.exists() and self._errores.stat().st_size == 0:
            self._errores.unlink()
        return 0 if self._no_cerro else codigo

    def __enter__(self) -> "Asistente":
        return self

    def __exit__(self, *_: object) -> None:
        # Si algo falló a la mitad, no se queda trabajando solo.
        if self._proceso.poll() is None:
            self._proceso.kill()
            self._proceso.wait()
