"""Las notas a los estados financieros: su número, su título y las cifras que traen, en sus tablas y en su texto."""

import re
from collections import Counter
from collections.abc import Iterator
from dataclasses import dataclass, field
from pathlib import Path

from expediente.nombres import plano
from firma.cuadre.estados import ano_de, unidad_de
from firma.cuadre.nombres import es_el_mismo
from firma.cuadre.tablas import Fila, Leido, leer

_HASTA = 60
_DECENAS = ("", "", "veinti", "treinta", "cuarenta", "cincuenta")
_UNIDADES = """cero uno dos tres cuatro cinco seis siete ocho nueve diez once doce trece catorce quince dieciseis diecisiete
dieciocho diecinueve veinte""".split()


def _en_letras(n: int) -> str:
    decena, unidad = divmod(n, 10)
    if n <= 20:
        return _UNIDADES[n]
    return (
        f"veinti{_UNIDADES[unidad]}"
        if decena == 2
        else " y ".join([_DECENAS[decena], *([_UNIDADES[unidad]] if unidad else [])])
    )


def _en_romano(n: int) -> str:
    decena, unidad = divmod(n, 10)
    unidades = ("", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX")
    return ("", "X", "XX", "XXX", "XL", "L")[decena] + unidades[unidad]


_CUAL = {dicho: n for n in range(1, _HASTA) for dicho in (str(n), plano(_en_letras(n)), plano(_en_romano(n)))}
_LETRAS = "|".join(sorted(map(_en_letras, range(1, _HASTA)), key=len, reverse=True)).replace(
    "dieciseis", "diecis[eé]is"
)
_ROMANO = r"(?:XL|L|X{1,3})?(?:IX|IV|V?I{1,3}|V)|XL|L|X{1,3}"
_RAYA = r"[.:)–—-]"
# Cómo encabeza sus notas cada despacho.
_FORMAS = (
    re.compile(
        rf"(?:nota|note)\s*(?:n[uú]m\.?|no\.?|#)?\s*(\d{{1,2}}|{_ROMANO}|{_LETRAS})\b\s*{_RAYA}*\s*(.*)", re.IGNORECASE
    ),
    re.compile(rf"\(?(\d{{1,2}})\s*{_RAYA}+\s*([^\d\s].*)"),
    re.compile(rf"\(?({_ROMANO})\s*{_RAYA}+\s*([^\d\s].*)"),
    re.compile(r"(\d{1,2})\s+([^\d\s].*[^\d\s.:;,])"),
)
_EN_EL_TEXTO = re.compile(
    r"(?<![\d.,])\(?\$?\s?(\d{1,3}(?:[,'’´]\d{3})+(?:\.\d\d?)?|\d{4,}\.\d\d)\)?(?![\d%]|[.,'’´]\d)"
)
# “4,250,000 en 2025”, “$4,250,000 al 31 de diciembre de 2025”: lo que se contrató en un año no es la cifra de ese año.
_SU_ANO = re.compile(
    r"\)?(?:\s*\(?(?:pesos|m\.n\.|en|al?|de|del|para|el|año|ejercicio|31|diciembre)\)?,?(?=\s))*\s+(20\d\d)\b",
    re.IGNORECASE,
)
_LARGO = 110
_PAGINA = re.compile(r"[\s.…_·]+\d{1,3}$")


@dataclass
class Nota:
    numero: str
    titulo: str
    # Cada cifra con cómo se llama su renglón y, si su columna lo dice, de qué año es.
    cifras: list[tuple[float, str, int | None]] = field(default_factory=list)
    anos: set[int] = field(default_factory=set)
    """Los que nombra."""

    @property
    def como_se_cita(self) -> str:
        return f"Nota {self.numero}. {self.titulo}" if self.titulo else f"Nota {self.numero}"


@dataclass
class Notas:
    todas: list[Nota]
    por: int
    unidad: str | None = None

    def la(self, numero: str) -> Nota | None:
        return next((nota for nota in self.todas if nota.numero == numero), None)

    def de(self, titulo: str) -> Nota | None:
        """La que se llama como un renglón; si son varias, ninguna."""
        suyas = [nota for nota in self.todas if nota.cifras and es_el_mismo(titulo, nota.titulo)]
        return suyas[0] if len(suyas) == 1 else None


def _titulo(fila: Fila, forma: re.Pattern[str]) -> tuple[int, str] | None:
    """El número y el título de la nota que empieza ahí."""
    dicho = " ".join(pieza.texto for pieza in fila)
    hallado = forma.fullmatch(dicho)
    if not hallado or len(dicho) > _LARGO or (hallado[2] and not hallado[2].lstrip("“\"'")[:1].isupper()):
        return None
    return _CUAL[plano(hallado[1])], hallado[2].strip(" .:")


def sin_pagina(titulo: str) -> str:
    """Como lo dice el índice, “Inventarios ........ 12”, es el mismo."""
    return _PAGINA.sub("", plano(titulo))


def _en_orden(filas: list[Fila], forma: re.Pattern[str]) -> Iterator[tuple[int, int, str]]:
    """Van en orden: una lista adentro de una nota no es otra nota."""
    hallados = [(n, *dicho) for n, fila in enumerate(filas) if (dicho := _titulo(fila, forma))]
    # El índice las nombra todas antes: cuenta la última vez que aparece cada título.
    veces = Counter((numero, sin_pagina(titulo)) for _, numero, titulo in hallados)
    ultima = 0
    for n, numero, titulo in hallados:
        veces[numero, sin_pagina(titulo)] -= 1
        if not veces[numero, sin_pagina(titulo)] and ultima < numero <= ultima + 3:
            ultima = numero
            yield n, numero, titulo


def _empiezan(filas: list[Fila]) -> list[tuple[int, int, str]]:
    """En qué renglón empieza cada nota. Una sola con su puro número es una lista, no las notas."""
    con_nota, *demas = ([*_en_orden(filas, forma)] for forma in _FORMAS)
    if len(con_nota) > 1:
        return con_nota
    mas = max(demas, key=len)
    return mas if len(mas) > 1 else con_nota


def _llenar(nota: Nota, filas: list[Fila]) -> None:
    anos: list[tuple[float, int]] = []
    for fila in filas:
        nota.anos.update(int(uno) for pieza in fila for uno in re.findall(r"\b20\d\d\b", pieza.texto))
        dichos = [(pieza, ano) for pieza in fila if (ano := ano_de(pieza))]
        importes = [pieza for pieza in fila if pieza.cifra is not None and not ano_de(pieza)]
        if dichos and not importes:
            anos = [(pieza.hasta, ano) for pieza, ano in dichos]
            continue
        titulo = " ".join(pieza.texto for pieza in fila if pieza.cifra is None)
        for n, pieza in enumerate(importes):
            # Con una cifra para cada año, van en su orden; si falta alguna, en la columna más cercana.
            cerca = min(anos, key=lambda uno: abs(uno[0] - pieza.hasta), default=(0.0, None))
            suyo = anos[n] if len(anos) == len(importes) else cerca
            nota.cifras.append((pieza.cifra or 0.0, titulo, suyo[1] if len(anos) > 1 else None))
        for texto in (pieza.texto for pieza in fila if pieza.cifra is None):
            for una in _EN_EL_TEXTO.finditer(texto):
                suyo = _SU_ANO.match(texto, una.end(1))
                nota.cifras.append((float(re.sub(r"[^\d.]", "", una[1])), texto, int(suyo[1]) if suyo else None))


def por_nota(leido: Leido) -> Iterator[tuple[Nota, list[Fila]]]:
    """Cada una, todavía sin sus cifras, con sus renglones."""
    filas = [fila for tabla in leido.tablas for fila in tabla.filas]
    empiezan = _empiezan(filas)
    acaban = [*(uno[0] for uno in empiezan[1:]), len(filas)]
    for (desde, numero, titulo), hasta in zip(empiezan, acaban, strict=False):
        yield Nota(str(numero), titulo), filas[desde + 1 : hasta]


def notas_de(ruta: Path, de_su_nombre: frozenset[str] = frozenset()) -> Notas:
    leido = leer(ruta)
    todas = []
    for nota, filas in por_nota(leido):
        _llenar(nota, filas)
        todas.append(nota)
    unidad, por = unidad_de(leido, de_su_nombre)
    return Notas(todas, por, unidad)
