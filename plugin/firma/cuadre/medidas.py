"""En qué unidad va cada archivo, y desde cuánto dos cifras ya no son la misma."""

from collections.abc import Iterable

from firma.cuadre.estados import Estados

CENTAVO = 0.011
_ESCALAS = (1.0, 0.001, 1000.0)
_MUCHAS = 8


def holgura(estados: Estados, de: int = 1) -> float:
    """Lo que se pierde al redondear: la última cifra que se escribe; el doble si se suman muchas, y mínimo un peso."""
    cifras = [cifra for renglon in estados.renglones for cifra in renglon.cifras.values()]
    con = {n: sum(abs(cifra - round(cifra, n)) < 1e-6 for cifra in cifras) for n in (0, 1)}
    # Una utilidad por acción lleva decimales aunque lo demás vaya cerrado.
    grano = next((10.0**-n for n, cuantas in con.items() if cuantas * 10 >= 9 * len(cifras)), 0.01)
    grano = max(grano, 1.0) if estados.por == 1 else grano
    return (grano if de < _MUCHAS else 2 * grano) + CENTAVO * min(grano, 1)


def escala(propias: Iterable[float], otras: Iterable[float], dicha: float) -> float:
    """
    Por cuánto se multiplican las otras para compararlas. Es lo que dicen los encabezados, salvo que de otra manera
    coincidan muchas más: hay quien no escribe que sus cifras van en miles, y alguna coincide por casualidad.
    """
    nuestras, suyas = {round(abs(una)) for una in propias if abs(una) >= 10}, [abs(una) for una in otras]

    def coinciden(veces: float) -> int:
        return len(nuestras & {round(una * veces) for una in suyas})

    mejor = max((dicha, *_ESCALAS), key=coinciden)
    return mejor if coinciden(mejor) > max(1, 3 * coinciden(dicha)) else dicha


def holgura_entre(estados: Estados, veces: float) -> float:
    """Unas en miles y otras en pesos sólo coinciden redondeadas."""
    return max(holgura(estados), 1 + CENTAVO if veces < 1 else 0, veces / 2 + CENTAVO if veces > 1 else 0)
