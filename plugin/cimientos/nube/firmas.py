"""Quién contestó algo de otra compu. A la nube sólo llega su huella, con la cuenta de quien la manda."""

from collections.abc import Callable
from typing import Any
from urllib.parse import quote

from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import ESPERA, pedir
from expediente.nombres import plano


def registrar(
    acceso: Acceso, huella: str, auditoria: str, ejercicio: str, aprueba: bool, espera: float = ESPERA
) -> None:
    """Aprobar, sólo a quien le toca en esa auditoría; lo demás lo revisa quien lo aplica."""
    dicho = {"huella": huella, "auditoria": auditoria, "ejercicio": ejercicio, "aprueba": aprueba}
    pedir(acceso, "/v1/firmas", dicho, espera)


def cuentas(acceso: Acceso, huella: str, *, aunque_se_fue: bool = False) -> list[dict[str, Any]]:
    """
    Las de quienes la registraron, y cuándo; vacía si todavía no llega. `aunque_se_fue`: también la de quien después perdió su
    acceso, porque lo que decidió antes sigue valiendo.
    """
    tambien = "&aunque_se_fue=si" if aunque_se_fue else ""
    dicho = pedir(acceso, f"/v1/firmas?huella={quote(huella)}{tambien}")
    todas = [dicho.get("firma"), *(dicho.get("otras") or [])]
    return [una for una in todas if isinstance(una, dict) and una.get("id") and una.get("fecha")]


def la_de(suyas: list[dict[str, Any]], es: Callable[[dict[str, Any]], bool]) -> dict[str, Any] | None:
    """Otra persona pudo registrar lo mismo, y antes: si está la de quien se dice que lo decidió, vale ésa."""
    return next(filter(es, suyas), suyas[0] if suyas else None)


def de_quien(acceso: Acceso, huella: str, dice: str, *, aunque_se_fue: bool = False) -> dict[str, Any] | None:
    """La cuenta de quien `dice` que lo decidió."""
    suyas = cuentas(acceso, huella, aunque_se_fue=aunque_se_fue)
    return la_de(suyas, lambda una: plano(str(una.get("nombre"))) == plano(dice))
