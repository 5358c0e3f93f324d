"""Trae de la nube del despacho la independencia de su gente con la empresa de esta auditoría."""

from pathlib import Path
from typing import Any

from cimientos.nube import acceso, auditorias
from cimientos.nube.acceso import Acceso
from cimientos.nube.cual import Cual, cual
from cimientos.nube.pedir import NO_SE_ENTIENDE, Negado, pedir
from cimientos.nube.socios import socios
from expediente import Falla, avance, independencia
from expediente.tiempos import ahora


def _textos(lista: object) -> list[str]:
    return [str(uno) for uno in lista] if isinstance(lista, list) else []


def _con(lista: object, campo: str) -> list[dict[str, Any]]:
    return [uno for uno in lista if isinstance(uno, dict) and uno.get(campo)] if isinstance(lista, list) else []


def instantanea(dicho: dict[str, Any]) -> dict[str, Any]:
    personas = [
        {"id": str(una["id"]), "nombre": str(una.get("nombre") or ""), "confirmo": una.get("confirmo") or None}
        for una in _con(dicho.get("personas"), "id")
    ]
    yo = str(dicho["yo"]) if dicho.get("yo") else None
    return {
        "anio": str(dicho.get("anio") or ""),
        "hoy": dicho.get("hoy"),
        "traido": ahora(),
        "de": "nube del despacho",
        "personas": personas,
        "abiertas": [
            {
                "persona": str(una["persona"]),
                "nombre": str(una.get("nombre") or ""),
                "cuantas": una["cuantas"] if isinstance(una.get("cuantas"), int) else 1,
                "clases": _textos(una.get("clases")),
            }
            for una in _con(dicho.get("abiertas"), "persona")
        ],
        "deciden": _textos(dicho.get("deciden")),
        "puede_decidir": dicho.get("puede_decidir") is True,
        "yo": yo,
        "lleva": {"id": yo, "nombre": next((una["nombre"] for una in personas if una["id"] == yo), None)} if yo else None,
    }


def _en_otras_compus(suyo: Acceso, esta: Cual) -> list[str] | None:
    """Quiénes más la llevan; None si no se pudo saber."""
    try:
        renglones = auditorias.lista(suyo)
    except Falla:
        return None
    suyas = (una["personas"] for una in renglones if (una["huella"], una["ejercicio"]) == esta)
    return sorted({nombre.strip() for personas in suyas for nombre in personas} - {""})


def _son_socios() -> list[str] | None:
    """Sus ids; None si no se pudo saber."""
    try:
        return sorted(uno["id"] for uno in socios())
    except Falla:
        return None


def traer(trabajo: Path) -> dict[str, Any]:
    """`otra_vez`: algo no se pudo saber, y conviene preguntar pronto."""
    suyo = acceso.leer()
    esta = cual(suyo, trabajo) if suyo else None
    if suyo is None or esta is None:
        return {"sin_nube": True}
    if (avance.leer(trabajo, esta.ejercicio).get("legajo") or {}).get("fechado"):
        # Queda como estaba cuando se fechó el informe: eso es lo que se revisa después.
        return {"ok": True, "cambio": False}
    try:
        dicho = pedir(suyo, f"/v1/despacho/independencia?empresa={esta.empresa}")
    except Negado as no:
        if no.codigo == 404:
            return {"sin_ruta": True}
        raise
    if not isinstance(dicho.get("personas"), list):
        raise Falla(NO_SE_ENTIENDE)
    otras, son_socios = _en_otras_compus(suyo, esta), _son_socios()

    def nueva(antes: dict[str, Any]) -> dict[str, Any]:
        # Una lista que no se pudo leer no saca a nadie del equipo.
        return {
            **instantanea(dicho),
            "equipo": antes.get("equipo", []) if otras is None else otras,
            "socios": antes.get("socios") if son_socios is None else son_socios,
        }

    return {"ok": True, "cambio": independencia.guardar(trabajo, nueva), "otra_vez": otras is None}
