"""Quién es en su despacho la persona de esta compu, según la nube."""

from cimientos.nube.pedir import exigir_acceso, pedir


def quien_soy() -> dict[str, str]:
    cuenta = pedir(exigir_acceso(), "/v1/cuenta")
    titular = cuenta.get("titular") is not False
    return {
        "id": str(cuenta.get("persona_id") or ("titular" if titular else "")),
        "nombre": str(cuenta.get("nombre_titular" if titular else "persona") or ""),
        "rol": str(cuenta.get("rol") or ""),
    }
