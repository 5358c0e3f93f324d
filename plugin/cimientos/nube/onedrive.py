"""La dirección en el navegador de lo que hay en una carpeta del OneDrive del despacho. Sólo se pregunta.

    graph.microsoft.com/v1.0/me/drive/root:/{ruta}                      una carpeta
    graph.microsoft.com/v1.0/drives/{d}/items/{i}:/{ruta}:/children     lo que tiene, con su `webUrl`
"""

import json
import os
import re
import urllib.parse
from collections.abc import Mapping
from pathlib import Path
from typing import Any

from cimientos.nube import microsoft
from cimientos.nube.acceso import es_local
from cimientos.nube.microsoft import SinLigas, SinRed
from cimientos.carpetas.onedrive import lugar_en_onedrive
from expediente import Falla

PREGUNTAS = "https://graph.microsoft.com/v1.0"
CAMPOS = "$select=id,name,webUrl,parentReference,remoteItem"
DE_SHAREPOINT = r"https://[a-z0-9][\w.-]*\.sharepoint\.(?:com|us|cn|de)/\S+"


class TodaviaNo(Falla):
    """OneDrive apenas la está subiendo."""


def _base() -> str:
    # Otra dirección sólo para una compu de desarrollo, y nunca fuera de ella.
    suya = os.environ.get("VAREMO_MICROSOFT_URL", "")
    return f"{suya}/v1.0" if es_local(suya) else PREGUNTAS


def _es_liga(url: object) -> bool:
    if not isinstance(url, str):
        return False
    return bool(re.fullmatch(DE_SHAREPOINT, url, re.IGNORECASE)) or (es_local(_base()) and es_local(url))


class OneDrive:
    def __init__(self, suya: str, directorio: str) -> None:
        self._permiso = microsoft.entrar(suya, directorio)

    def pedir(self, ruta: str) -> dict[str, Any] | None:
        """None es que ahí no hay nada, o que esa cuenta no lo ve."""
        from urllib.request import Request

        from cimientos.descargas import SinRespuesta, traer

        base = _base()
        url = ruta if ruta.startswith(f"{base}/") else f"{base}/{ruta}"
        pedido = Request(url, headers={"Authorization": f"Bearer {self._permiso}"})
        try:
            codigo, _, cuerpo = traer(pedido, microsoft.ESPERA, microsoft.TOPE)
            if codigo in (403, 404):
                return None
            dicho = json.loads(cuerpo) if codigo < 300 else None
        except (SinRespuesta, ValueError):
            dicho = None
        if not isinstance(dicho, dict):
            raise SinRed("Microsoft no contestó.")
        return dicho

    def _hallar(self, partes: list[str]) -> str | None:
        ruta = "/".join(map(_en_ruta, partes))
        dicho = self.pedir(f"me/drive/root:/{ruta}?{CAMPOS}" if partes else f"me/drive/root?{CAMPOS}")
        # La que otra persona comparte vive en su OneDrive.
        suya = (dicho or {}).get("remoteItem") or dicho
        disco = ((suya or {}).get("parentReference") or {}).get("driveId")
        return f"drives/{_en_ruta(disco)}/items/{_en_ruta(suya['id'])}" if suya and disco and suya.get("id") else None

    def carpeta(self, carpeta: str) -> str:
        """Cómo se le pregunta por esa carpeta de esta compu."""
        lugar = lugar_en_onedrive(carpeta)
        if lugar is None:
            raise SinLigas("fuera_de_onedrive")
        partes = [parte for parte in lugar["rel"].split("/") if parte]
        if partes and (hallada := self._hallar(partes)):
            return hallada
        # Si la de arriba sí está, ésta apenas va subiendo.
        if len(partes) > 1 and self._hallar(partes[:-1]):
            raise TodaviaNo("OneDrive todavía la está subiendo.")
        raise SinLigas("no_en_su_onedrive")

    def ligas(self, carpeta: str, dentro: str) -> dict[str, str]:
        """La dirección de cada archivo de esa subcarpeta; la que no ha subido no tiene ninguna."""
        pagina: str | None = f"{carpeta}:/{'/'.join(map(_en_ruta, dentro.split('/')))}:/children?{CAMPOS}&$top=500"
        halladas: dict[str, str] = {}
        while pagina:
            dicho = self.pedir(pagina) or {}
            for uno in dicho.get("value") or []:
                if isinstance(uno, dict) and _es_liga(uno.get("webUrl")):
                    halladas[str(uno.get("name"))] = uno["webUrl"]
            sigue = dicho.get("@odata.nextLink")
            pagina = sigue if isinstance(sigue, str) and sigue.startswith(f"{_base()}/") else None
        return halladas


def _en_ruta(parte: object) -> str:
    return urllib.parse.quote(str(parte), safe="")


def de_la_auditoria(alta: Mapping[str, Any]) -> tuple[str, str]:
    """La aplicación del despacho que le toca: la de su alta manda sobre la de la compu."""
    despacho = alta.get("despacho")
    suya = despacho.get("microsoft") if isinstance(despacho, dict) else None
    for una in (suya, microsoft.aplicacion()):
        if isinstance(una, dict):
            try:
                return microsoft.leer_par(f"{una.get('aplicacion')}:{una.get('directorio')}".lower())
            except Falla:
                continue
    raise SinLigas("sin_aplicacion")


def abrir_carpeta(alta: Mapping[str, Any], equipo: str | Path | None) -> tuple[OneDrive, str]:
    """Su OneDrive y cómo se le pregunta por la carpeta del equipo; si no se puede, falla diciendo por qué."""
    if not equipo:
        raise SinLigas("sin_carpeta")
    if lugar_en_onedrive(str(equipo)) is None:
        raise SinLigas("fuera_de_onedrive")
    suyo = OneDrive(*de_la_auditoria(alta))
    return suyo, suyo.carpeta(str(equipo))
