"""En qué columna marcó cada quien: una “x” bajo “Sí” no dice lo mismo que bajo “No”."""

from collections import defaultdict

from equipo.comparacion.papel import MARCA, Celda, Papel, Renglon
from equipo.comparacion.titulos import mes_de
from equipo.comparacion.valores import marcas_de
from expediente.nombres import plano

# Lo que contesta una marca por su columna, la titule como la titule cada quien.
_CONTESTAN = {
    **dict.fromkeys(("si", "s", "cumple", "si cumple", "correcto", "yes", "aplica", "si aplica"), "sí"),
    **dict.fromkeys(("no", "n", "no cumple", "incumple", "incorrecto"), "no"),
    **dict.fromkeys(("n/a", "na", "n.a.", "no aplica", "no aplicable"), "no aplica"),
}


_NIEGAN = frozenset("x✗✘✖❌")


def por_su_marca(renglones: list[Renglon]) -> list[Renglon]:
    """Si “Cumple” es la única columna y lleva “✓” y “✗”, contestan ellas: la que niega es un “No”."""
    columnas: dict[tuple[str, str], set[str]] = defaultdict(set)
    for renglon in renglones:
        for celda in renglon.celdas:
            if dice := contesta(celda):
                columnas[renglon.hoja, dice] |= marcas_de(str(celda.valor))
    solas = {
        hoja
        for (hoja, dice), marcas in columnas.items()
        if dice == "sí" and (hoja, "no") not in columnas and "✓" in marcas and marcas & _NIEGAN
    }

    def leida(celda: Celda) -> Celda:
        niega = contesta(celda) == "sí" and marcas_de(str(celda.valor)) <= _NIEGAN
        return celda._replace(titulo="No") if niega else celda

    return [r._replace(celdas=tuple(map(leida, r.celdas))) if r.hoja in solas else r for r in renglones]


def titulos_de_marcas(papel: Papel) -> frozenset[str]:
    """Los de las columnas en que hay alguna; un mes se cuenta aparte."""
    suyas = (c for r in papel.renglones for c in r.celdas if c.clase == MARCA and mes_de(c.titulo) is None)
    return frozenset(plano(c.titulo) for c in suyas if c.titulo)


def contesta(celda: Celda) -> str:
    """“sí”, “no” o “no aplica”, si su columna es de eso."""
    return _CONTESTAN.get(plano(celda.titulo).rstrip(".:"), "") if celda.clase == MARCA else ""


def donde(celda: Celda, comunes: frozenset[str]) -> str:
    """Lo que dice por la columna en que está; vacío si cada quien titula las suyas a su manera. `comunes`, las de los dos."""
    titulo = plano(celda.titulo)
    return contesta(celda) or (titulo if celda.clase == MARCA and titulo in comunes else "")
