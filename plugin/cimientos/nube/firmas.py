"""Quién contestó algo de otra compu. A la nube sólo llega su huella, con la cuenta de quien la manda."""

from typing import Any
from urllib.parse import quote

from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import ESPERA, pedir
from expediente.nombres import plano


def registrar(acceso: Acceso, huella: str, auditoria: str, ejercicio: str, aprueba: bool, espera: float = ESPERA) -> None:
    """Aprobar, sólo a quien le toca en esa auditoría; lo demás lo revisa quien lo aplica."""
    dicho = {"huella": huella, "auditoria": auditoria, "ejercicio": ejercicio, "aprueba": aprueba}
    pedir(acceso, "/v1/firmas", dicho, espera)


def de_quien(acceso: Acceso, huella: str, dice: str, *, aunque_se_fue: bool = False) -> dict[str, Any] | None:
    """
    La cuenta de quien la registró y cuándo; None si todavía no llega. Otra persona pudo registrar lo mismo, y antes: si está la
    de quien `dice` que lo decidió, vale ésa. `aunque_se_fue`: también la de quien después perdió su acceso, porque lo que
    decidió antes sigue valiendo.
    """
    tambien = "&aunque_se_fue=si" if aunque_se_fue else ""
    dicho = pedir(acceso, f"/v1/firmas?huella={quote(huella)}{tambien}")
    todas = [dicho.get("firma"), *(dicho.get("otras") or [])]
    suyas = [una for una in todas if isinstance(una, dict) and una.get("id") and una.get("fecha")]
    return next((una for una in suyas if plano(str(una.get("nombre"))) == plano(dice)), suyas[0] if suyas else None)
