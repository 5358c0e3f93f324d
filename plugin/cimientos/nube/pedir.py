"""Una petición a la nube. Si no se pudo, falla con la frase que dice por qué."""

import json
import urllib.error
import urllib.request
from typing import Any

from cimientos.nube.acceso import Acceso, es_local, leer
from cimientos.nube.cifrado import huella
from expediente import Falla

ESPERA = 20
TOPE = 4 * 2**20
SIN_NUBE = "Esta compu no tiene la nube de un despacho."


class _SinDesvios(urllib.request.HTTPRedirectHandler):
    """Una redirección se llevaría el acceso a otra dirección."""

    def redirect_request(self, *_: Any) -> None:
        return None


def exigir_acceso() -> Acceso:
    acceso = leer()
    if acceso is None:
        raise Falla(SIN_NUBE)
    return acceso


def _leer(respuesta: Any) -> Any:
    dicho = respuesta.read(TOPE + 1)
    try:
        return json.loads(dicho) if len(dicho) <= TOPE else None
    except ValueError:
        return None


def pedir(acceso: Acceso, ruta: str, cuerpo: Any = None) -> dict[str, Any]:
    """Con cuerpo manda; sin él pregunta."""
    encabezados = {"Authorization": f"Bearer {acceso.codigo}", "Content-Type": "application/json"}
    if acceso.compu:
        encabezados["X-Varemo-Compu"] = huella(acceso.llave, "compu", acceso.compu)
    datos = None if cuerpo is None else json.dumps(cuerpo).encode()
    pedido = urllib.request.Request(acceso.url + ruta, datos, encabezados)
    # Con una nube de esta misma compu, ningún proxy.
    directo = [urllib.request.ProxyHandler({})] if es_local(acceso.url) else []
    try:
        with urllib.request.build_opener(_SinDesvios, *directo).open(pedido, timeout=ESPERA) as respuesta:
            dicho = _leer(respuesta)
    except urllib.error.HTTPError as error:
        dicho = _leer(error)
        razon = dicho.get("error") if isinstance(dicho, dict) else None
        raise Falla(
            razon if isinstance(razon, str) and razon else "No se pudo: la nube contestó que tuvo un problema."
        ) from None
    except TimeoutError:
        raise Falla("No se pudo: la nube tardó demasiado en contestar.") from None
    except OSError as error:
        # Lo que dice la red puede traer los encabezados: no pasa de aquí.
        tardo = isinstance(getattr(error, "reason", None), TimeoutError)
        raise Falla(
            "No se pudo: la nube tardó demasiado en contestar." if tardo else "No se pudo llegar a la nube."
        ) from None
    except Exception:
        raise Falla("No se pudo: la nube contestó algo que no se entiende.") from None
    if not isinstance(dicho, dict):
        raise Falla("No se pudo: la nube contestó algo que no se entiende.")
    return dicho
