"""Los socios del despacho: quienes pueden firmar."""

from cimientos.nube.pedir import exigir_acceso, pedir
from expediente import Falla


def socios() -> list[dict[str, str]]:
    dichos = pedir(exigir_acceso(), "/v1/socios").get("socios")
    if not isinstance(dichos, list):
        raise Falla("No se pudo: la nube contestó algo que no se entiende.")
    return [
        {"id": str(uno["id"]), "nombre": str(uno.get("nombre") or "")}
        for uno in dichos
        if isinstance(uno, dict) and uno.get("id")
    ]


def el_socio(persona: str) -> dict[str, str]:
    for uno in socios():
        if uno["id"] == persona:
            return uno
    raise Falla("Esa persona ya no es socia del despacho: elige otra.")
