"""Lo que dijo de cada papel quien lo leyó sin haberlo hecho (`lector.json`) y quien buscó evidencia en su contra (`abogado.json`).

    {"version": 1, "ejercicios": {"2026": [
      {"rubro": "800", "papel": "Corte de ventas", "corrida": …, "fecha": …, "entiende": false, "falta": [“la conclusión: …”], "regreso": true}]}}

De cada papel, lo último. Vale para la corrida que se vio: si después se hizo o se corrigió otra vez, hay que volver a verlo.
"""

from collections.abc import Iterator, Mapping
from contextlib import contextmanager
from pathlib import Path
from typing import Any

from expediente import supuestos
from expediente.ajeno import SUYO
from expediente.nombres import plano
from expediente.pendientes import PENDIENTES, con_que_se_resolvio, contestado
from expediente.registro import Registro

Revision = dict[str, Any]


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(suyas, list)
        and all(isinstance(una, dict) and all(isinstance(h, dict) for h in una.get("hallazgos", [])) for una in suyas)
        for suyas in anos.values()
    )


class PorPapel(Registro):
    def __init__(self, nombre: str) -> None:
        super().__init__(nombre, {"version": 1, "ejercicios": {}}, _sano, ajeno=SUYO)

    def del_ejercicio(self, trabajo: Path, ejercicio: str) -> list[Revision]:
        return self.leer(trabajo)["ejercicios"].get(ejercicio, [])

    @contextmanager
    def del_papel(self, trabajo: Path, ejercicio: str, papel: Mapping[str, Any]) -> Iterator[Revision]:
        """Lo suyo, para cambiarlo. `papel`, como está en el avance."""
        with self.cambiar(trabajo) as dato:
            suyas = dato["ejercicios"].setdefault(ejercicio, [])
            suya = next((una for una in suyas if cual(una) == cual(papel)), None)
            if suya is None:
                suya = {"rubro": str(papel["rubro"]), "papel": papel["nombre"]}
                suyas.append(suya)
            yield suya


LECTOR = PorPapel("lector.json")
ABOGADO = PorPapel("abogado.json")


def cual(uno: Mapping[str, Any]) -> tuple[str, str]:
    """Con qué se reconoce un papel, venga de donde venga."""
    return plano(uno.get("rubro", "")), plano(uno.get("papel") or uno.get("nombre") or "")


def sigue(una: Revision, papel: Mapping[str, Any]) -> bool:
    """Es de lo que hoy dice el papel, o de lo que se le está corrigiendo."""
    return bool(una.get("corrida")) and una["corrida"] in (papel.get("corrida"), papel.get("corregir_desde"))


def lectura_de(trabajo: Path, ejercicio: str, papel: Mapping[str, Any]) -> Revision | None:
    """Lo que alguien de fuera entendió de él, si sigue valiendo."""
    suyas = LECTOR.del_ejercicio(trabajo, ejercicio)
    return next((una for una in suyas if cual(una) == cual(papel) and una.get("entiende") and sigue(una, papel)), None)


def _en_que_va(
    dicho: dict[str, Any], pendientes: Mapping[str, Mapping[str, Any]], dichas: list[dict[str, Any]]
) -> dict[str, str]:
    """Lo que le llegó al encargado."""
    suyo = pendientes.get(str(dicho.get("pendiente")))
    if suyo is None:
        return {}
    if suyo.get("estado") == "abierta":
        return {"pendiente": str(suyo["id"])}
    return {"atendido": f"Se resolvió en {suyo['id']}: {con_que_se_resolvio(suyo, dichas) or 'ya está cerrado'}"}


def de_aqui(trabajo: Path, ejercicio: str) -> dict[str, list[dict[str, Any]]]:
    """Lo que se sabe en esta compu, como lo ven también las demás de la auditoría."""
    lecturas, busquedas = LECTOR.del_ejercicio(trabajo, ejercicio), ABOGADO.del_ejercicio(trabajo, ejercicio)
    pendientes = {str(uno["id"]): uno for uno in PENDIENTES.todas(trabajo)} if lecturas or busquedas else {}
    dichas = contestado(trabajo) if pendientes else []

    def con_seguimiento(uno: dict[str, Any]) -> dict[str, Any]:
        return {**uno, "seguimiento": _en_que_va(uno, pendientes, dichas)}

    return {
        "lector": [con_seguimiento(una) for una in lecturas],
        "abogado": [
            {**una, "hallazgos": [con_seguimiento(uno) for uno in una.get("hallazgos", [])]} for una in busquedas
        ],
        "supuestos": supuestos.del_ejercicio(trabajo, ejercicio),
    }
