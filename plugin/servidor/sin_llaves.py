"""Abre un programa para el que no existen las llaves de esta compu: sin_llaves.py PROGRAMA [ARGUMENTO…]

El gancho revisa a dónde lleva una ruta antes de que Claude Code la abra, y un comando puede cambiar una liga justo en
medio. Para quien nace aquí, y para todo lo que él abra, las carpetas de las llaves están vacías: no hay ruta que llegue.

Nadie queda en medio: es el mismo proceso, con su número, sus señales, su entrada y su código. Sólo en Linux; donde la
caja de los comandos no se puede armar aquí adentro, el programa se abre como siempre.
"""

import ctypes
import os
import re
import signal
import subprocess
import sys
from pathlib import Path

NUEVA_CUENTA, NUEVOS_MONTAJES = 0x10000000, 0x00020000
SOLO_LEE, SIN_PERMISOS, SIN_APARATOS, OTRA_VEZ = 1, 2, 4, 32
LIGADO, CON_LO_DE_ADENTRO, OYE_AL_SISTEMA = 1 << 12, 1 << 14, 1 << 19
NOMBRE = "varemo-sin-llaves"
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
    suyas = {os.path.realpath(una) for una in (casa, *otras) if una}
    # La que está adentro de otra ya queda tapada con ella.
    return {una for una in suyas if not any(una.startswith(f"{otra}/") for otra in suyas)}


def _de_la_sesion() -> set[str]:
    """Lo que una sesión sí ocupa, aunque esté junto a las llaves."""
    entorno = os.environ
    escribe = (entorno.get("VAREMO_FILA") or str(Path.home() / ".varemo" / "fila"), entorno.get("CLAUDE_CONFIG_DIR"))
    # Adentro de lo tapado ya no las podría crear.
    for una in filter(None, escribe):
        os.makedirs(una, mode=0o700, exist_ok=True)
    lee = (os.getcwd(), entorno.get("VAREMO_NORMAS"), entorno.get("VAREMO_PLANTILLAS"))
    return {os.path.realpath(una) for una in (*escribe, *lee) if una and os.path.isdir(una)}


def _montajes() -> list[tuple[str, str, str, str]]:
    """De cada uno, su disco, qué parte de él enseña, dónde y cómo se llama."""
    renglones = Path("/proc/self/mountinfo").read_text(errors="surrogateescape").splitlines()
    campos = [[re.sub(r"\\([0-7]{3})", lambda m: chr(int(m[1], 8)), uno) for uno in r.split(" ")] for r in renglones]
    return [(c[2], c[3], c[4], c[c.index("-") + 2]) for c in campos]


def _lugares(carpeta: str) -> set[str]:
    """Por donde se llega a ella: el mismo disco puede estar montado en otra parte."""
    datos = os.stat(carpeta)
    disco = f"{os.major(datos.st_dev)}:{os.minor(datos.st_dev)}"
    suyos = [(raiz.rstrip("/"), donde.rstrip("/")) for cual, raiz, donde, _ in _montajes() if cual == disco]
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


def _tapar(carpeta: str, menos: set[str]) -> None:
    quedan = {una: os.open(una, os.O_PATH) for una in menos if una.startswith(f"{carpeta}/")}
    _montar(NOMBRE, carpeta, SIN_PERMISOS | SIN_APARATOS, b"tmpfs", b"mode=700")
    for una, numero in quedan.items():
        os.makedirs(una, exist_ok=True)
        _montar(f"/proc/self/fd/{numero}", una, LIGADO | CON_LO_DE_ADENTRO)
        os.close(numero)
    _montar(None, carpeta, OTRA_VEZ | LIGADO | SOLO_LEE | SIN_PERMISOS | SIN_APARATOS)


def esconder() -> None:
    menos, guardadas = _de_la_sesion(), _guardadas()
    for una in guardadas:
        os.makedirs(una, mode=0o700, exist_ok=True)
    _aparte()
    # Un disco que se conecte después también se ve.
    _montar(None, "/", OYE_AL_SISTEMA | CON_LO_DE_ADENTRO)
    for lugar in sorted({lugar for una in guardadas for lugar in _lugares(una)}):
        _tapar(lugar, menos)
    # Desde otra cuenta más adentro, nadie destapa lo que se tapó en ésta.
    _aparte()


def _ya() -> bool:
    """Quien lo abre nació aquí."""
    return any(nombre == NOMBRE for *_, nombre in _montajes())


def _se_puede() -> bool:
    nada = subprocess.DEVNULL
    try:
        return subprocess.run(CAJA, preexec_fn=esconder, stdin=nada, stdout=nada, stderr=nada).returncode == 0
    except (OSError, subprocess.SubprocessError):
        return False


if __name__ == "__main__":
    if not _ya() and _se_puede():
        esconder()
    # Python las deja sin efecto, y eso se hereda.
    for senal in (signal.SIGPIPE, signal.SIGXFSZ):
        signal.signal(senal, signal.SIG_DFL)
    os.execvp(sys.argv[1], sys.argv[1:])
