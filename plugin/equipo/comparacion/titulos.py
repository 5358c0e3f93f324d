"""Qué es cada columna de una tabla, por lo que dicen sus títulos."""

import re

from equipo.comparacion.celdas import Filas
from equipo.comparacion.papel import CIFRA, FECHA, MARCA, TEXTO, Celda
from expediente.dias import MESES
from expediente.nombres import plano

LARGO = 60
# Cada quien cita y cruza a su manera: es forma, no lo que dice el papel.
_DE_FORMA = re.compile(r"(?:ref|fuente|cruza|cruce|indice|p/?t$|hecho por|iniciales|hizo)")
# Las columnas de números que no son cifras. “No deducible” y “Subtotal” sí lo son.
_DE_CODIGO = re.compile(
    r"#|nº|num\b|numero|no(?:\.|$| de )|(?:no )?(?:(?:sub-?)?(?:cuenta|cta)|folio|poliza|factura|clave|cod|codigo|id|partida"
    r"|empleado|consec|consecutivo|renglon|rubro|cheque|transferencia|operacion|contrato|documento|docto|pedimento|remision"
    r"|recibo|orden|ticket|ano$|ejercicio$|sucursal|serie)\b"
)
_DE_CIFRAS = ("cantidad", "importe", "monto", "piezas", "saldo", "total", "unidades", "valor")
_MESES = {mes[:3]: n for n, mes in enumerate(MESES)}


def mes_de(titulo: str) -> int | None:
    """De “Ene”, “Septiembre” o “sep-26”."""
    palabra = re.match(r"[a-z]+", plano(titulo))
    hallado = _MESES.get(palabra[0][:3]) if palabra else None
    return hallado if hallado is not None and MESES[hallado].startswith(palabra[0].replace("set", "sep")) else None  # type: ignore[index]


class Titulos:
    """Los de la tabla que se está leyendo, por su columna."""

    def __init__(self, filas: Filas) -> None:
        self._filas = filas
        self._de: dict[int, str] = {}
        self._de_dos: dict[int, str] = {}
        """Los que van arriba de otros."""
        todas = [c for fila in filas.values() for c in fila.values() if c.clase == CIFRA]
        self._con_centavos = {c.columna for c in todas if c.formula or not float(c.valor).is_integer()}

    def olvidar(self) -> None:
        self._de = {}

    def leer(self, celdas: list[Celda], siguiente: dict[int, Celda], quedan: list[int], seguido: bool) -> str:
        """Si ese renglón es de títulos: de una tabla, o de los que van arriba de otros. Vacío, si no."""
        if self._son(celdas, siguiente, seguido):
            # “Ajustes” puede ir arriba de “Debe” y “Haber”, junto a los títulos que sólo van en un renglón.
            arriba = self._de_dos if seguido else {}
            self._de = {**arriba, **{c.columna: str(c.valor) for c in celdas}}
            return "tabla"
        if self._van_en_dos(celdas, siguiente, quedan):
            self._de_dos = {c.columna: str(c.valor) for c in celdas}
            return "arriba"
        return ""

    def _son(self, celdas: list[Celda], siguiente: dict[int, Celda], seguido: bool) -> bool:
        """Los de una tabla: puro texto, y abajo lo que trae cada columna."""
        if len(celdas) < 2 or any(c.clase not in (TEXTO, MARCA) for c in celdas):
            return False
        if any(len(str(c.valor)) > LARGO for c in celdas):
            return False
        lleva = [siguiente[c.columna] for c in celdas if c.columna in siguiente]
        return (
            any(c.clase in (CIFRA, FECHA) for c in lleva)
            or (not self._de and len(lleva) > 1)
            or (not seguido and len(lleva) > 1 and any(c.clase == MARCA for c in lleva))
        )

    def _van_en_dos(self, celdas: list[Celda], siguiente: dict[int, Celda], quedan: list[int]) -> bool:
        """Los de arriba, si abajo siguen otros que no empiezan en su primera columna."""
        de_abajo = [c for _, c in sorted(siguiente.items())]
        if len(celdas) < 2 or not de_abajo or de_abajo[0].columna <= celdas[0].columna:
            return False
        cortos = all(c.clase in (TEXTO, MARCA) and len(str(c.valor)) <= LARGO for c in celdas)
        return cortos and bool(quedan) and self._son(de_abajo, self._filas[quedan[0]], True)

    def de(self, celda: Celda) -> str:
        return self._de.get(celda.columna, "")

    def con_el_suyo(self, celda: Celda) -> Celda:
        return celda._replace(titulo=self.de(celda))

    def es_primera(self, celda: Celda) -> bool:
        return celda.columna == min(self._de, default=0)

    def va_despues(self, celda: Celda) -> bool:
        return celda.columna > min(self._de, default=celda.columna)

    def es_codigo(self, celda: Celda) -> bool:
        """Un número antes de las palabras es su cuenta o su folio, si no es de una columna de cifras."""
        titulo = plano(self.de(celda))
        if celda.formula or not float(celda.valor).is_integer() or titulo.startswith(_DE_CIFRAS):
            return False
        sin_centavos = celda.columna not in self._con_centavos
        return bool(_DE_CODIGO.match(titulo)) or ((self.es_primera(celda) or not titulo) and sin_centavos)

    def es_de_forma(self, celda: Celda) -> bool:
        return bool(_DE_FORMA.match(plano(self.de(celda))))

    def es_nombre(self, celda: Celda) -> bool:
        """“HP” o “3M”, en la primera columna, y no una marca."""
        de_marcas = plano(self.de(celda)).startswith("marca")
        return bool(re.fullmatch(r"\w\w", str(celda.valor))) and self.es_primera(celda) and not de_marcas
