"""Cuáles renglones de dos papeles son el mismo, aunque estén en otro orden, en otra hoja o con otro nombre."""

from collections import Counter, defaultdict
from collections.abc import Iterator

from equipo.comparacion.papel import CIFRA, Renglon
from equipo.comparacion.valores import codigos, parecido, raices
from expediente.dias import meses_en
from expediente.nombres import plano

# De aquí para abajo no son el mismo renglón.
BASTA = 0.45
# Y de aquí para arriba, ningún otro se llama casi igual.
LEJOS = 0.3
# Una palabra que está en tantos renglones no distingue a ninguno.
MUCHOS = 40
_TOTALES = ("total", "suma", "gran total")
Pareja = tuple[Renglon, Renglon]


def es_total(renglon: Renglon) -> bool:
    return plano(renglon.titulo).startswith(_TOTALES)


def cifras(renglon: Renglon) -> list[float]:
    return [float(c.valor) for c in renglon.celdas if c.clase == CIFRA]


class _Senas:
    """Con qué se reconoce cada renglón de un papel."""

    def __init__(self, renglones: list[Renglon]) -> None:
        self.renglones = renglones
        self.planos = [plano(r.titulo) for r in renglones]
        self.codigos = [codigos(r.titulo) for r in renglones]
        self.raices = [raices(r.titulo) for r in renglones]
        self.meses = [{*meses_en(uno)} for uno in self.planos]
        cuentas = Counter(round(abs(c), 2) for r in renglones for c in set(cifras(r)))
        # Una cifra que sólo está ahí dice cuál es, aunque la cuenta se llame de otra forma.
        self.cifras = [
            {c for c in (round(abs(v), 2) for v in cifras(r)) if c >= 10 and cuentas[c] <= 2} for r in renglones
        ]
        self.claves: list[list[tuple[str, object]]] = []
        self.por: dict[tuple[str, object], list[int]] = defaultdict(list)
        for i, renglon in enumerate(renglones):
            suyas = [
                ("titulo", self.planos[i]),
                *(("codigo", uno) for uno in self.codigos[i]),
                *(("raiz", uno) for uno in self.raices[i]),
                *(("cifra", uno) for uno in self.cifras[i]),
                *([("total", "")] if es_total(renglon) else []),
            ]
            self.claves.append(suyas)
            for una in suyas:
                self.por[una].append(i)

    def cerca(self, claves: list[tuple[str, object]]) -> set[int]:
        """Los que comparten algo con otro renglón."""
        hallados = [self.por.get(una, []) for una in claves]
        return {i for suyos in hallados if len(suyos) <= MUCHOS for i in suyos}


def _se_llaman(a: _Senas, i: int, b: _Senas, j: int) -> float:
    uno, otro = a.renglones[i], b.renglones[j]
    if es_total(uno) != es_total(otro):
        return 0.0
    comun = parecido(a.raices[i], b.raices[j])
    if a.planos[i] == b.planos[j]:
        return 1.0
    if a.codigos[i] & b.codigos[j]:
        return 0.7 + 0.25 * comun
    largos = {len(c) for c in a.codigos[i]} & {len(c) for c in b.codigos[j]}
    # Dos cuentas del mismo banco no son la misma.
    return (0.7 if es_total(uno) else 0.9 * comun) * (0.4 if largos else 1)


def _se_parecen(a: _Senas, i: int, b: _Senas, j: int, se_llaman: float) -> float:
    uno, otro = a.renglones[i], b.renglones[j]
    # La renta de marzo no es la de enero, aunque sea la misma.
    de_otro_mes = a.meses[i] and b.meses[j] and a.meses[i].isdisjoint(b.meses[j])
    if es_total(uno) != es_total(otro) or de_otro_mes:
        return 0.0
    iguales = len(a.cifras[i] & b.cifras[j])
    traen = 0.45 + 0.05 * min(iguales, 3) if iguales else 0
    return se_llaman + traen + (0.04 if plano(uno.hoja) == plano(otro.hoja) else 0)


def _sin_duda(se_llaman: dict[tuple[int, int], float]) -> Iterator[tuple[int, int]]:
    """Los que sólo se pueden llamar uno como el otro: si sus cifras están cambiadas entre dos renglones, eso es lo distinto."""
    de_cada_uno: tuple[dict[int, list[float]], ...] = (defaultdict(list), defaultdict(list))
    for cual, valor in se_llaman.items():
        for lado, n in zip(de_cada_uno, cual, strict=True):
            lado[n].append(valor)
    for (i, j), valor in se_llaman.items():
        otros = [uno for suyos in (de_cada_uno[0][i], de_cada_uno[1][j]) for uno in sorted(suyos)[-2:-1]]
        if (
            valor >= BASTA
            and valor == max(de_cada_uno[0][i]) == max(de_cada_uno[1][j])
            and valor - max(otros, default=0) >= LEJOS
        ):
            yield i, j


def emparejar(unos: list[Renglon], otros: list[Renglon]) -> tuple[list[Pareja], list[Renglon], list[Renglon]]:
    """Las parejas en el orden del primero, y lo que se quedó solo de cada uno."""
    a, b = _Senas(unos), _Senas(otros)
    se_llaman = {(i, j): _se_llaman(a, i, b, j) for i in range(len(unos)) for j in b.cerca(a.claves[i])}
    con = dict(_sin_duda(se_llaman))
    tomados = {*con.values()}
    posibles = [(_se_parecen(a, i, b, j, valor), -abs(i - j), i, j) for (i, j), valor in se_llaman.items()]
    for valor, _, i, j in sorted(posibles, reverse=True):
        if valor >= BASTA and i not in con and j not in tomados:
            con[i] = j
            tomados.add(j)
    solos = [r for i, r in enumerate(unos) if i not in con], [r for j, r in enumerate(otros) if j not in tomados]
    return [(unos[i], otros[j]) for i, j in sorted(con.items())], *solos
