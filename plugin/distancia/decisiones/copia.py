"""La copia que alguien tuvo a la vista al decidir, como está hoy en esta compu. Aquí sólo se lee."""

from pathlib import Path
from typing import Any, NamedTuple

from distancia.copias.lugar import ENCABEZADO, carpeta_de_copias
from expediente import Falla
from expediente.archivos import leer_json, leer_si_sirve
from expediente.correcciones import CORRECCIONES
from expediente.nombres import plano
from expediente.pendientes import los_de

ABRELA = "Vuelve a abrir la copia de esa auditoría."


class Copia(NamedTuple):
    carpeta: Path
    empresa: str
    """Huellas: de la empresa y de la compu que la lleva."""
    compu: str
    ejercicio: str
    nombre: str

    def leer(self, relativa: str) -> Any:
        """None si no está o está dañado. De lo que un momento no se deja leer no se dice que ya no esté."""
        try:
            return leer_si_sirve(self.carpeta / relativa)
        except Falla as falla:
            raise Falla(ABRELA) from falla

    def hora(self) -> str:
        """Cuándo la mandó su compu."""
        return str((self.leer(ENCABEZADO) or {}).get("hora") or "")

    def del_ano(self) -> dict[str, Any]:
        avance = self.leer("_control/avance.json")
        ejercicios = avance.get("ejercicios") if isinstance(avance, dict) else None
        suyo = ejercicios.get(self.ejercicio) if isinstance(ejercicios, dict) else None
        return suyo if isinstance(suyo, dict) else {}

    def papel(self, rubro: str, nombre: str) -> dict[str, Any] | None:
        return next((uno for uno in self.del_ano().get("papeles") or [] if _es(uno, rubro, nombre, "nombre")), None)

    def entregado(self, rubro: str, nombre: str) -> dict[str, str]:
        """La huella de cada archivo que se aprobaría, por su nombre."""
        return {
            str(una.get("archivo")): str(una["huella"]) for una in self.entregas(rubro, nombre) if una.get("huella")
        }

    def todas_las_entregas(self) -> list[dict[str, Any]]:
        dichas = self.leer("calculado/entregas.json")
        return [una for una in dichas if isinstance(una, dict)] if isinstance(dichas, list) else []

    def entregas(self, rubro: str, nombre: str) -> list[dict[str, Any]]:
        return [una for una in self.todas_las_entregas() if _es(una, rubro, nombre, "papel")]

    def _una(self, relativa: str, lista: str, id: str) -> dict[str, Any] | None:
        dicho = self.leer(relativa)
        todas = dicho.get(lista) if isinstance(dicho, dict) else None
        return next((una for una in todas or [] if isinstance(una, dict) and una.get("id") == id), None)

    def pendiente(self, id: str) -> dict[str, Any] | None:
        return self._una("_control/pendientes.json", "pendientes", id)

    def pendientes_de(self, rubro: str, nombre: str) -> list[str] | None:
        """Los abiertos de un papel; None si no se dejan leer."""
        if not Path(self.carpeta, "_control", "pendientes.json").exists():
            return []
        dicho = self.leer("_control/pendientes.json")
        todos = dicho.get("pendientes") if isinstance(dicho, dict) else None
        if not isinstance(todos, list):
            return None
        return [str(uno["id"]) for uno in los_de(todos, self.ejercicio, rubro, nombre)]

    def pregunta(self, id: str) -> dict[str, Any] | None:
        return self._una("calculado/preguntas.json", "abiertas", id)

    def correccion(self, id: str) -> dict[str, Any] | None:
        return self._una(f"_control/{CORRECCIONES.nombre}", "correcciones", id)

    def materialidad(self) -> Any:
        """La recomendada, con sus cifras y en qué se basa."""
        dicho = self.leer("_control/pendientes.json")
        todas = dicho.get("materialidades_recomendadas") if isinstance(dicho, dict) else None
        return (todas or {}).get(self.ejercicio)

    def periodo(self) -> Any:
        return (self.del_ano().get("visitas") or {}).get("recomendada")

    def lo_que_se_lee(self, *lugar: str) -> Any:
        """Lo que hay en ese lugar de su calendario."""
        dicho = self.leer("calculado/calendario.json")
        for clave in lugar:
            dicho = dicho.get(clave) if isinstance(dicho, dict) else None
        return dicho

    def punto(self, clave: str) -> dict[str, Any]:
        puntos = self.lo_que_se_lee("calidad", "puntos")
        return next((uno for uno in puntos or [] if isinstance(uno, dict) and uno.get("clave") == clave), {})

    def firma(self) -> dict[str, Any]:
        alta = self.leer("_control/alta.json")
        suya = alta.get("socio_firma") if isinstance(alta, dict) else None
        return suya if isinstance(suya, dict) else {}


def _es(uno: Any, rubro: str, nombre: str, campo: str) -> bool:
    return isinstance(uno, dict) and (plano(uno.get("rubro")), plano(uno.get(campo))) == (plano(rubro), plano(nombre))


def abrir(carpeta: Any) -> Copia:
    """Sólo una de las que se bajaron de la nube: de otra carpeta no se decide nada."""
    casa, suya = carpeta_de_copias().resolve(), Path(str(carpeta or "/")).resolve()
    if casa not in suya.parents:
        raise Falla(ABRELA)
    try:
        cabeza = leer_json(suya / ENCABEZADO)
        if cabeza["solo_ver"] is not True:
            raise Falla(ABRELA)
        huellas = cabeza["huellas"]
        return Copia(
            suya, huellas["empresa"], huellas["compu"], str(cabeza["ejercicio"]), str(cabeza.get("empresa") or "")
        )
    except (Falla, LookupError, TypeError):
        raise Falla(ABRELA) from None
