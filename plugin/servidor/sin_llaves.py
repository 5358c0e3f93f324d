"""Abre un programa para el que no existen las llaves de esta compu ni lo de otros clientes: sin_llaves.py PROGRAMA [ARGUMENTO…]

El gancho revisa a dónde lleva una ruta antes de que Claude Code la abra, y un comando puede cambiar una liga justo en
medio. Para quien nace aquí, y para todo lo que él abra, están vacías las carpetas de las llaves, las de la aplicación y las
de las demás auditorías: no hay ruta que llegue. Los registros de la suya donde sólo escribe la gente, nomás se leen.

Nadie queda en medio: es el mismo proceso, con su número, sus señales, su entrada y su código. Sólo en Linux; donde la
caja de los comandos no se puede armar aquí adentro, el programa se abre como siempre.
"""

import ctypes
import json
import os
import re
import select
import shutil
import signal
import subprocess
import sys
import threading
import time
from contextlib import suppress
from glob import glob
from pathlib import Path

# Se abre sin nada de lo que haya puesto alguien en su camino: sólo conoce lo del plugin.
sys.path.append(str(Path(__file__).resolve().parents[1]))
from cimientos.temporal import de_la_persona  # noqa: E402

NUEVA_CUENTA = 0x10000000
NUEVOS_MONTAJES = 0x00020000
SOLO_LEE = 1
SIN_PERMISOS = 2
SIN_APARATOS = 4
OTRA_VEZ = 32
SIN_LIGAS = 256
LIGADO = 1 << 12
CON_LO_DE_ADENTRO = 1 << 14
OYE_AL_SISTEMA = 1 << 19
NOMBRE = "varemo-sin-llaves"
# Tampoco los escribe un servidor del plugin: son de la aplicación.
SOLO_DE_LA_GENTE = (
    "alta.json",
    "sellos.jsonl",
    "aprobaciones.jsonl",
    "toma.json",
    "cuadre_final.json",
    "lecciones.json",
    "independencia_anual.json",
    "calidad.json",
    "politicas.json",
)
RASTRO = "projects"
# Lo que se le espera a un disco: de las carpetas de uno que no conteste cuida el gancho.
PACIENCIA = 2.0
# Así arma Claude Code la caja de sus comandos.
CAJA = "bwrap --ro-bind / / --dev /dev --proc /proc --unshare-net --unshare-pid true".split()

_del_sistema = ctypes.CDLL(None, use_errno=True)


def _pedir(que: str, *con: object) -> None:
    if getattr(_del_sistema, que)(*con) != 0:
        numero = ctypes.get_errno()
        raise OSError(numero, f"{que}: {os.strerror(numero)}")


def _montar(que: str | None, donde: str, como: int, tipo: bytes | None = None, opciones: bytes | None = None) -> None:
    _pedir("mount", que and os.fsencode(que), os.fsencode(donde), tipo, ctypes.c_ulong(como), opciones)


def _guardadas() -> set[str]:
    """Las carpetas donde están las llaves. Se tapan enteras: un archivo que se vuelve a escribir se destapa."""
    casa, entorno = Path.home() / ".varemo", os.environ
    archivos = (entorno.get("VAREMO_SELLOS"), entorno.get("VAREMO_NUBE"))
    otras = [*(Path(uno).parent for uno in archivos if uno), entorno.get("VAREMO_MICROSOFT")]
    return {os.path.realpath(una) for una in (casa, *otras) if una}


def _contestan(carpetas: set[str]) -> set[str]:
    """Las que están y contestan. Las mira otro proceso: a uno atorado en un disco no se le puede esperar ni matar."""
    lee, escribe = os.pipe()
    if (hijo := os.fork()) == 0:
        # Nieto: cuando acabe, nadie tiene que recogerlo. No se queda con nada de esta sesión.
        if os.fork() == 0:
            os.dup2(escribe, 0)
            os.closerange(1, 4096)

            def mirar(una: str) -> None:
                if os.path.isdir(una):
                    os.write(0, os.fsencode(una) + b"\0")

            hilos = [threading.Thread(target=mirar, args=(una,), daemon=True) for una in carpetas]
            for hilo in hilos:
                hilo.start()
            hasta = time.monotonic() + PACIENCIA
            for hilo in hilos:
                hilo.join(max(0, hasta - time.monotonic()))
        os._exit(0)
    os.waitpid(hijo, 0)
    os.close(escribe)
    dicho, hasta = b"", time.monotonic() + PACIENCIA
    while select.select([lee], [], [], max(0, hasta - time.monotonic()))[0] and (mas := os.read(lee, 65536)):
        dicho += mas
    os.close(lee)
    return {os.fsdecode(una) for una in dicho.split(b"\0")[:-1]}


def _de_otros() -> set[str]:
    """Lo de la aplicación y lo de las demás auditorías; de la suya, las carpetas originales, que tampoco lee."""
    try:
        lista = json.loads(Path(os.environ["VAREMO_VEDADO_AL_DIA"]).read_text(encoding="utf-8"))
    except (OSError, ValueError, KeyError):
        return set()
    # Ahí también se ponen de acuerdo los programas: se tapa lo de cada sesión que vive hoy.
    temporal = str(de_la_persona())
    dichas = [f"{una}/c-*" if una == temporal else una for una in lista.get("aplicacion", [])]
    # Lo que se monta se lee en una lista: ahí no va el nombre de ningún otro cliente.
    dichas += lista.get("tapan", [])
    for auditoria in lista.get("auditorias", []):
        if auditoria.get("trabajo") == os.environ.get("VAREMO_TRABAJO"):
            dichas += auditoria.get("carpetas", [])
    completas = filter(os.path.isabs, map(os.path.expanduser, dichas))
    return {una for dicha in completas for una in (glob(dicha) if "*" in dicha else [dicha])}


def _de_la_sesion() -> set[str]:
    """Lo que una sesión sí ocupa, aunque esté adentro de lo que se le tapa."""
    entorno = os.environ
    escribe: tuple[str | None, ...]
    escribe = (entorno.get("VAREMO_FILA") or str(Path.home() / ".varemo" / "fila"), entorno.get("CLAUDE_CONFIG_DIR"))
    # De una plática que se continúa otro día, Claude Code guarda ahí lo dicho. No corre comandos: del resto cuida el gancho.
    if {"--session-id", "--resume"} & {*sys.argv}:
        escribe = (*escribe, os.path.join(entorno.get("CLAUDE_CONFIG_DIR") or str(Path.home() / ".claude"), RASTRO))
    # Adentro de lo tapado ya no las podría crear.
    for una in filter(None, escribe):
        os.makedirs(una, mode=0o700, exist_ok=True)
    # Las leyes y las plantillas del despacho pueden llegar cuando la sesión ya está abierta.
    for una in filter(None, map(entorno.get, ("VAREMO_NORMAS", "VAREMO_PLANTILLAS"))):
        with suppress(OSError):
            os.makedirs(una, exist_ok=True)
    trabajo, lista = entorno.get("VAREMO_TRABAJO"), entorno.get("VAREMO_VEDADO_AL_DIA")
    suyas = [
        os.getcwd(),
        *escribe,
        *([trabajo, f"{trabajo} (espejos)"] if trabajo else []),
        # Se escribe entera cada vez: hay que ver su carpeta.
        *([os.path.dirname(lista)] if lista else []),
        *(entorno.get(f"VAREMO_{cual}") for cual in ("NORMAS", "PLANTILLAS", "COMPACT", "ESPERA")),
        # Con lo que se platicó antes, que está junto a ellos.
        *([os.path.dirname(borradores)] if (borradores := entorno.get("VAREMO_BORRADORES")) else []),
    ]
    return {os.path.realpath(una) for una in suyas if una and os.path.isdir(una)}


def _de_la_compu() -> set[str]:
    """Una carpeta que tenga adentro algo de esto no se tapa: no abriría nada."""
    programa = shutil.which(sys.argv[1]) or sys.argv[1]
    return {
        os.path.realpath(una) for una in (Path.home(), sys.prefix, Path(__file__).parents[1], programa, sys.executable)
    }


def _montajes() -> list[tuple[str, str, str, str]]:
    """De cada uno, su disco, qué parte de él enseña, dónde y cómo se llama."""
    renglones = Path("/proc/self/mountinfo").read_text(errors="surrogateescape").splitlines()
    campos = [[re.sub(r"\\([0-7]{3})", lambda m: chr(int(m[1], 8)), uno) for uno in r.split(" ")] for r in renglones]
    return [(c[2], c[3], c[4], c[c.index("-") + 2]) for c in campos]


def _lugares(carpeta: str, montajes: list[tuple[str, str, str, str]]) -> set[str]:
    """Por donde se llega a ella: el mismo disco puede estar montado en otra parte. Una que ya se fue no está en ninguno."""
    try:
        datos = os.stat(carpeta)
    except FileNotFoundError:
        return set()
    disco = f"{os.major(datos.st_dev)}:{os.minor(datos.st_dev)}"
    suyos = [(raiz.rstrip("/"), donde.rstrip("/")) for cual, raiz, donde, _ in montajes if cual == disco]
    en_el_disco = {raiz + carpeta[len(donde) :] for raiz, donde in suyos if f"{carpeta}/".startswith(f"{donde}/")}
    posibles = {
        donde + ruta[len(raiz) :] for ruta in en_el_disco for raiz, donde in suyos if f"{ruta}/".startswith(f"{raiz}/")
    }
    return {carpeta, *(una for una in posibles if os.path.isdir(una) and os.path.samestat(os.stat(una), datos))}


def _aparte() -> None:
    """Con sus propios montajes y la misma cuenta de siempre."""
    quien, grupo = os.getuid(), os.getgid()
    _pedir("unshare", NUEVA_CUENTA | NUEVOS_MONTAJES)
    for archivo, texto in (("setgroups", "deny"), ("uid_map", f"{quien} {quien} 1"), ("gid_map", f"{grupo} {grupo} 1")):
        Path("/proc/self", archivo).write_text(texto)


def _solo_leer(archivo: Path) -> None:
    with suppress(OSError):
        if archivo.is_file() and not archivo.is_symlink():
            _montar(str(archivo), str(archivo), LIGADO)
            _montar(None, str(archivo), OTRA_VEZ | LIGADO | SOLO_LEE | SIN_PERMISOS | SIN_APARATOS)


def _que_no_sigan_ligas(borradores: str | None) -> None:
    """Ahí escriben los comandos: entre que se revisa una ruta y se abre, uno la llevaría a un registro."""
    with suppress(OSError):
        if borradores:
            _montar(borradores, borradores, LIGADO)
            _montar(None, borradores, OTRA_VEZ | LIGADO | SIN_LIGAS | SIN_PERMISOS | SIN_APARATOS)
            os.chdir(os.getcwd())


def esconder(ajenas: set[str]) -> None:
    suyas, guardadas = _de_la_sesion(), _guardadas()
    for una in guardadas:
        os.makedirs(una, mode=0o700, exist_ok=True)
    _aparte()
    # Un disco que se conecte después también se ve.
    _montar(None, "/", OYE_AL_SISTEMA | CON_LO_DE_ADENTRO)
    quedan = {una: os.open(una, os.O_PATH) for una in suyas}
    montajes = _montajes()
    tapan = {lugar for una in guardadas | ajenas for lugar in _lugares(una, montajes)} - quedan.keys()
    tapadas: list[str] = []
    # Entre una tapada y una de la sesión manda la más honda.
    for una in sorted({*tapan, *quedan}, key=len):
        adentro = any(una.startswith(f"{otra}/") for otra in tapadas)
        if una in quedan:
            if adentro:
                os.makedirs(una, exist_ok=True)
                _montar(f"/proc/self/fd/{quedan[una]}", una, LIGADO | CON_LO_DE_ADENTRO)
        elif os.path.isdir(una):
            with suppress(FileNotFoundError):  # Alguien la quitó mientras: ya no hay qué tapar.
                _montar(NOMBRE, una, SIN_PERMISOS | SIN_APARATOS, b"tmpfs", b"mode=700")
                tapadas.append(una)
    for una in tapadas:
        # Claude Code deja ahí lo que lleva de su plática: con ella se va.
        if os.path.basename(una) != RASTRO:
            with suppress(FileNotFoundError):
                _montar(None, una, OTRA_VEZ | LIGADO | SOLO_LEE | SIN_PERMISOS | SIN_APARATOS)
    for numero in quedan.values():
        os.close(numero)
    _que_no_sigan_ligas(os.environ.get("VAREMO_BORRADORES"))
    if trabajo := os.environ.get("VAREMO_TRABAJO"):
        for nombre in SOLO_DE_LA_GENTE:
            _solo_leer(Path(os.path.realpath(trabajo), "_control", nombre))
    # Desde otra cuenta más adentro, nadie destapa lo que se tapó en ésta.
    _aparte()


def _ya() -> bool:
    """Quien lo abre nació aquí."""
    return any(nombre == NOMBRE for *_, nombre in _montajes())


def _se_puede(ajenas: set[str]) -> bool:
    nada = subprocess.DEVNULL
    try:
        como = {"preexec_fn": lambda: esconder(ajenas), "stdin": nada, "stdout": nada, "stderr": nada}
        return subprocess.run(CAJA, **como).returncode == 0
    except (OSError, subprocess.SubprocessError):
        return False


if __name__ == "__main__":
    if not _ya():
        de_la_compu = _de_la_compu()
        ajenas = {
            una
            for una in map(os.path.realpath, _contestan(_de_otros()))
            if not any(f"{otra}/".startswith(f"{una.rstrip('/')}/") for otra in de_la_compu)
        }
        # Si lo de los demás no se deja tapar, las llaves sí.
        for cuales in (ajenas, set()):
            if _se_puede(cuales):
                esconder(cuales)
                break
    # Python las deja sin efecto, y eso se hereda.
    for senal in (signal.SIGPIPE, signal.SIGXFSZ):
        signal.signal(senal, signal.SIG_DFL)
    os.execvp(sys.argv[1], sys.argv[1:])
