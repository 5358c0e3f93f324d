"""El permiso de esta compu para leer, en el OneDrive del despacho, la dirección de cada copia del legajo.

    ~/.varemo/microsoft/aplicacion.json              la aplicación del despacho; sus dos datos no son secretos
    ~/.varemo/microsoft/{directorio}_{aplicacion}.bin    el permiso de quien usa esta compu: sólo él lo lee
"""

import json
import os
import re
import time
import urllib.parse
from collections.abc import Callable
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import es_local
from expediente import Falla
from expediente.archivos import escribir_json
from expediente.tiempos import ahora, despues_de

ENTRADA = "https://login.microsoftonline.com"
PERMISO = "https://graph.microsoft.com/Files.Read.All offline_access openid profile"
GUID = r"[0-9a-f]{8}-(?:[0-9a-f]{4}-){3}[0-9a-f]{12}"
ESPERA = 20
TOPE = 8 * 2**20
NO_CONECTO = "No se conectó: el código venció o no se entró con la cuenta del despacho. Pídelo otra vez."
SIN_PUBLICOS = (
    "No se conectó: la aplicación de Microsoft del despacho no deja entrar con un código. Quien la administra prende"
    " “Allow public client flows”: es el paso 3 de “Los pasos para registrarla”."
)
"""Así viene de fábrica: es el paso que más se olvida, y otro código tampoco serviría."""
SIN_CODIGO = "Microsoft no dio un código: revisa tu internet y los dos datos de la aplicación."


class SinRed(Falla):
    """Microsoft no contestó: se vuelve a intentar después."""


class SinLigas(Falla):
    """Por qué no las va a haber mientras nadie cambie algo: `sin_permiso`, `fuera_de_onedrive`…"""


def carpeta() -> Path:
    return Path(os.environ.get("VAREMO_MICROSOFT") or Path.home() / ".varemo" / "microsoft")


def leer_par(par: str) -> tuple[str, str]:
    if not re.fullmatch(f"{GUID}:{GUID}", par):
        raise Falla("Faltan los dos datos de la aplicación de Microsoft.")
    aplicacion, _, directorio = par.partition(":")
    return aplicacion, directorio


def aplicacion() -> dict[str, str] | None:
    try:
        dicho = json.loads((carpeta() / "aplicacion.json").read_text(encoding="utf-8"))
        par = f"{dicho['aplicacion']}:{dicho['directorio']}"
        return {**dicho, "desde": str(dicho.get("desde") or "")} if re.fullmatch(f"{GUID}:{GUID}", par) else None
    except (OSError, ValueError, LookupError, TypeError):
        return None


def guardar(suya: str, directorio: str, desde: str | None = None) -> None:
    """Queda la última en todo el despacho, aunque la de antes se guardara en una compu con su reloj adelantado."""
    carpeta().mkdir(parents=True, exist_ok=True, mode=0o700)
    de_antes = (aplicacion() or {}).get("desde", "")
    dicho = {"aplicacion": suya, "directorio": directorio, "desde": desde or despues_de(de_antes)}
    escribir_json(carpeta() / "aplicacion.json", dicho)


def olvidar() -> None:
    """La compu ya es de otro despacho: al anunciarse le pondría a todas las de él la aplicación del de antes."""
    (carpeta() / "aplicacion.json").unlink(missing_ok=True)


def _pedir(directorio: str, que: str, **campos: str) -> dict[str, Any]:
    from urllib.request import Request

    from cimientos.descargas import SinRespuesta, traer

    # Otra dirección sólo para una compu de desarrollo, y nunca fuera de ella.
    suya = os.environ.get("VAREMO_MICROSOFT_URL", "")
    base = suya if es_local(suya) else ENTRADA
    pedido = Request(f"{base}/{directorio}/oauth2/v2.0/{que}", urllib.parse.urlencode(campos).encode())
    # Mientras la persona no entra, contesta que falta; también eso viene en JSON.
    try:
        dicho = json.loads(traer(pedido, ESPERA, TOPE).cuerpo)
    except (SinRespuesta, ValueError):
        dicho = {}
    return dicho if isinstance(dicho, dict) else {}


def _guardar_permiso(suya: str, directorio: str, dicho: dict[str, Any]) -> None:
    ruta = carpeta() / f"{directorio}_{suya}.bin"
    ruta.parent.mkdir(parents=True, exist_ok=True, mode=0o700)
    provisional = ruta.with_name(f"{ruta.name}.{os.getpid()}.tmp")
    permiso = {
        "Account": {directorio: {"desde": ahora()}},
        "RefreshToken": {directorio: {"secret": dicho["refresh_token"]}},
    }
    numero = os.open(provisional, os.O_WRONLY | os.O_CREAT | os.O_TRUNC, 0o600)
    try:
        with open(numero, "w", encoding="utf-8") as archivo:
            json.dump(permiso, archivo)
            archivo.flush()
            os.fsync(archivo.fileno())
        os.replace(provisional, ruta)
    except BaseException:
        provisional.unlink(missing_ok=True)
        raise


def _el_permiso(ruta: Path) -> str | None:
    try:
        return next(iter(json.loads(ruta.read_text(encoding="utf-8"))["RefreshToken"].values()))["secret"]
    except (OSError, ValueError, LookupError, TypeError, StopIteration, AttributeError):
        return None


def entrar(suya: str, directorio: str) -> str:
    """Con el permiso guardado se pide uno de un rato, que no se guarda."""
    ruta = carpeta() / f"{directorio}_{suya}.bin"
    permiso = _el_permiso(ruta)
    if permiso is None:
        raise SinLigas("sin_permiso")
    dicho = _pedir(
        directorio, "token", grant_type="refresh_token", client_id=suya, refresh_token=permiso, scope=PERMISO
    )
    if dicho.get("error") in ("invalid_grant", "interaction_required", "invalid_client", "unauthorized_client"):
        # Ya no sirve: sin él, la aplicación vuelve a ofrecer que se conecte. Mientras contestaba pudo conectarse otra vez.
        if _el_permiso(ruta) == permiso:
            ruta.unlink(missing_ok=True)
        raise SinLigas("sin_permiso")
    if not dicho.get("access_token"):
        raise SinRed("Microsoft no contestó.")
    if dicho.get("refresh_token") not in (None, permiso) and _el_permiso(ruta) == permiso:
        _guardar_permiso(suya, directorio, dicho)
    return str(dicho["access_token"])


def conectar(suya: str, directorio: str, decir: Callable[[dict[str, Any]], None]) -> None:
    """`decir` recibe el código en cuanto lo da Microsoft; termina cuando la persona entró con su cuenta."""
    codigo = _pedir(directorio, "devicecode", client_id=suya, scope=PERMISO)
    if not all(codigo.get(campo) for campo in ("device_code", "user_code", "verification_uri")):
        raise Falla(SIN_CODIGO)
    vence = int(codigo.get("expires_in") or 900)
    pausa = float(codigo.get("interval") or 5)
    decir({"codigo": codigo["user_code"], "pagina": codigo["verification_uri"], "minutos": round(vence / 60)})
    hasta = time.monotonic() + vence
    while time.monotonic() < hasta:
        time.sleep(pausa)
        dicho = _pedir(
            directorio,
            "token",
            grant_type="urn:ietf:params:oauth:grant-type:device_code",
            client_id=suya,
            device_code=codigo["device_code"],
        )
        if dicho.get("refresh_token"):
            return _guardar_permiso(suya, directorio, dicho)
        if dicho.get("error") == "slow_down":
            pausa += 5
        elif dicho.get("error") not in (None, "authorization_pending"):
            raise Falla(SIN_PUBLICOS if dicho["error"] == "invalid_client" else NO_CONECTO)
    raise Falla(NO_CONECTO)
