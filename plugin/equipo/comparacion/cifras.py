"""Cuándo dos cifras dicen lo mismo, y cómo se le dicen a una persona."""

from cimientos.formato.libro import DE_CADA_UNO
from equipo.comparacion.papel import CIFRA, Celda, Renglon
from expediente.dinero import con_comas
from expediente.nombres import plano

LARGO = 400
MIL = 1000
_LADOS = {"D": "deudor", "H": "acreedor"}
EN_MILES = " (en miles)"


def corto(texto: str) -> str:
    return texto if len(texto) <= LARGO else f"{texto[: LARGO - 1]}…"


def las_de(renglon: Renglon) -> dict[int, Celda]:
    """Por su columna."""
    return {c.columna: c for c in renglon.celdas if c.clase == CIFRA}


def con_su_lado(una: Celda, otra: Celda) -> tuple[float, float]:
    """“500 CR” es lo contrario de “500 DR”, y lo mismo que −500; de quien no dice su lado, no se sabe."""
    valores = float(una.valor), float(otra.valor)
    se_sabe = (una.lado and otra.lado) or min(valores) < 0
    return (
        (-valores[0] if se_sabe and una.lado == "H" else valores[0]),
        (-valores[1] if se_sabe and otra.lado == "H" else valores[1]),
    )


def es_tasa(celda: Celda) -> bool:
    """O un tipo de cambio, o un factor: no se miden en centavos."""
    return abs(float(celda.valor)) < 1000 and bool(DE_CADA_UNO.search(plano(celda.titulo)))


def se_dice(celda: Celda, como_tasa: bool = False) -> str:
    if celda.clase != CIFRA:
        return corto(str(celda.valor))
    valor = float(celda.valor)
    dicha = con_comas(valor, max(2, _decimales(valor)) if como_tasa or es_tasa(celda) else 2)
    return f"{dicha} {_LADOS[celda.lado]}" if celda.lado else dicha


def _decimales(valor: float) -> int:
    return len(f"{valor:.4f}".rstrip("0").partition(".")[2])


def misma_tasa(una: float, otra: float) -> bool:
    """Hasta donde llega la más corta; de un porcentaje, al menos sus décimas."""
    decimales = max(min(_decimales(una), _decimales(otra)), 3 if max(abs(una), abs(otra)) <= 1 else 2)
    return abs(una - otra) < 0.51 * 10**-decimales


def misma_cifra(una: float, otra: float, cerradas: int) -> bool:
    """`cerradas`: cuántas en pesos, sin centavos, suma una de las dos."""
    return abs(una - otra) < (0.51 * cerradas or 0.005 + 1e-9 * abs(una))


def en_miles(pesos: float, miles: float) -> bool:
    """Si dicen lo mismo, una cerrada a miles."""
    return abs(pesos) >= MIL and miles != 0 and abs(pesos - miles * MIL) <= 0.51 * MIL
