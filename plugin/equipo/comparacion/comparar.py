"""En qué dicen distinto dos papeles que son el mismo. Contesta la `comparacion` de su registro."""

import re
from collections import Counter, defaultdict
from collections.abc import Iterator
from difflib import SequenceMatcher
from heapq import nlargest
from itertools import chain, groupby, takewhile
from typing import Any

from openpyxl.utils import get_column_letter, range_boundaries
from openpyxl.utils.cell import column_index_from_string, coordinate_from_string

from cimientos.formato.libro import DE_CADA_UNO
from equipo.comparacion.emparejar import Pareja, cifras, emparejar, es_total
from equipo.comparacion.leer import (
    CIFRA,
    CONCLUSION,
    FECHA,
    MARCA,
    SIN_TITULO,
    TEXTO,
    Celda,
    Papel,
    Renglon,
    mes_de,
    por_partes,
)
from equipo.comparacion.valores import en_pesos, marcas_de, parecido, raices
from expediente.dias import MESES
from expediente.nombres import plano

TIPOS = ("cifra", "conclusion", "nota", "mes", "dato", "marca")
# Las que se guardan; de las demás se dice cuántas son.
GUARDADAS = 60
LARGO = 400
MIL, EN_MILES = 1000, " (en miles)"
_MISMAS_PALABRAS, _OTRAS_PALABRAS = 0.93, 0.5
_CERCANOS = 12
_NUMERADO = re.compile(r"^\d{1,3}(?:\.\d+)*(?:[.)]| ·)\s*")
_NIEGAN = re.compile(r"\b(?:no|ni|sin|nunca|tampoco|ningun[oa]?|nada|salvo|excepto)\b")
_LO_MISMO = {"cargo": "debe", "cargos": "debe", "abono": "haber", "abonos": "haber"}
_REFERENCIA = re.compile(r"(?:'[^']+'!|[\w.]+!)?\$?[a-z]{1,3}\$?\d+(?::\$?[a-z]{1,3}\$?\d+)?")


def _corto(texto: str) -> str:
    return texto if len(texto) <= LARGO else f"{texto[: LARGO - 1]}…"


def _se_dice(celda: Celda, es_tasa: bool = False) -> str:
    if celda.clase != CIFRA:
        return _corto(str(celda.valor))
    valor = float(celda.valor)
    return f"{valor:,.{max(2, _decimales(valor))}f}" if es_tasa or _es_tasa(celda) else en_pesos(valor)


def _es_tasa(celda: Celda) -> bool:
    """O un tipo de cambio, o un factor: no se miden en centavos."""
    return abs(float(celda.valor)) < 1000 and bool(DE_CADA_UNO.search(plano(celda.titulo)))


def _decimales(valor: float) -> int:
    return len(f"{valor:.4f}".rstrip("0").partition(".")[2])


def _misma_tasa(una: float, otra: float) -> bool:
    """Hasta donde llega la más corta; de un porcentaje, al menos sus décimas."""
    decimales = max(min(_decimales(una), _decimales(otra)), 3 if max(abs(una), abs(otra)) <= 1 else 2)
    return abs(una - otra) < 0.51 * 10**-decimales


def _misma_cifra(una: float, otra: float, cerradas: int) -> bool:
    """`cerradas`: cuántas en pesos, sin centavos, suma una de las dos."""
    return abs(una - otra) < (0.51 * cerradas or 0.005 + 1e-9 * abs(una))


def _en_miles(pesos: float, miles: float) -> bool:
    """Si dicen lo mismo, una cerrada a miles."""
    return abs(pesos) >= MIL and miles != 0 and abs(pesos - miles * MIL) <= 0.51 * MIL


def _del_mismo_titulo(pares: list[Pareja]) -> dict[int, int]:
    """Manda sobre lo que traen: un ajuste al revés tiene en su “Debe” lo que el otro en su “Haber”."""
    titulos: list[dict[str, set[int]]] = []
    for suyos in zip(*pares, strict=True):
        de_cada_uno: dict[str, set[int]] = defaultdict(set)
        for celda in chain.from_iterable(r.celdas for r in suyos):
            if celda.clase == CIFRA and celda.titulo:
                titulo = plano(celda.titulo)
                de_cada_uno[_LO_MISMO.get(titulo, titulo)].add(celda.columna)
        titulos.append(de_cada_uno)
    return {
        next(iter(unas)): next(iter(titulos[1][titulo]))
        for titulo, unas in titulos[0].items()
        if len(unas) == len(titulos[1].get(titulo, ())) == 1
    }


def _las_dos(pares: list[Pareja], columnas: tuple[int, int]) -> list[tuple[float, float]]:
    suyas = [[{c.columna: float(c.valor) for c in r.celdas if c.clase == CIFRA} for r in par] for par in pares]
    return [(una[columnas[0]], otra[columnas[1]]) for una, otra in suyas if una.get(columnas[0]) and otra.get(columnas[1])]


def _veces(pares: list[Pareja], con: dict[int, int]) -> dict[int, tuple[int, int]]:
    """De cada columna, por cuánto va en cada papel: uno puede ir en miles, aunque no lo diga."""
    cifras_de = {a: _las_dos(pares, (a, b)) for a, b in con.items()}
    grandes = [uno for suyas in cifras_de.values() for uno in suyas if max(map(abs, uno)) >= MIL]
    for veces, derecho in (((1, MIL), 1), ((MIL, 1), -1)):
        if sum(_en_miles(*uno[::derecho]) for uno in grandes) > max(1, len(grandes) / 2):
            return {
                a: veces if any(_en_miles(*uno[::derecho]) for uno in suyas) and not any(u == o for u, o in suyas) else (1, 1)
                for a, suyas in cifras_de.items()
            }
    return dict.fromkeys(con, (1, 1))


def _lo_que_cambia(texto: str) -> list[str]:
    """Con casi las mismas palabras, un número o un “no” dicen otra cosa."""
    return sorted(re.findall(r"\d+(?:\.\d+)?", texto.replace(",", ""))) + ["no"] * len(_NIEGAN.findall(plano(texto)))


def parecido_en_palabras(uno: str, otro: str) -> float:
    uno, otro = (plano(texto).strip(" .") for texto in (uno, otro))
    return (
        1.0 if uno == otro else max(SequenceMatcher(None, uno, otro).ratio() - 0.1, parecido(raices(uno), raices(otro)))
    )


def _sale_de_otras(celda: Celda) -> bool:
    """Una fórmula que sólo junta otras celdas. Con una cifra tecleada adentro, ya dice algo suyo."""
    sin_celdas = _REFERENCIA.sub("", celda.formula)
    return bool(celda.formula) and sin_celdas != celda.formula and not re.search(r"\d{3}|\d\.\d", sin_celdas)


def _de_su_columna(unas: list[Celda], otras: list[Celda]) -> Iterator[tuple[Celda, Celda]]:
    """Con varias, las que se titulan igual; lo demás es la forma de cada quien."""
    if len(unas) == len(otras) == 1:
        yield unas[0], otras[0]
        return
    for una in unas:
        suyas = [otra for otra in otras if una.titulo and plano(una.titulo) == plano(otra.titulo)]
        if len(suyas) == 1:
            yield una, suyas[0]


def _dice_algo(celda: Celda, del_otro: Renglon) -> bool:
    if celda.clase == TEXTO:
        ya = plano(celda.valor) in plano(del_otro.titulo) or any(c.clase == TEXTO for c in del_otro.celdas)
        return len(str(celda.valor).split()) > 2 and not ya
    if celda.clase != CIFRA or not celda.valor:
        return False
    return not any(_misma_cifra(float(celda.valor), otra, 1) for otra in cifras(del_otro))


def _sin_leer(papel: Papel, renglon: Renglon, columna: int) -> bool:
    """Si ahí hay una fórmula que no se pudo leer, y no una celda vacía."""
    fila = re.sub(r"\D", "", renglon.lugar)
    return f"{renglon.hoja}!{get_column_letter(columna)}{fila}" in papel.sin_leer


class Comparacion:
    def __init__(self, varemo: Papel, equipo: Papel) -> None:
        self._v, self._e = varemo, equipo
        self._cuentas = {tipo: {"iguales": 0, "distintas": 0} for tipo in TIPOS}
        self._distintas: list[dict[str, Any]] = []
        self._solos: list[dict[str, Any]] = []
        self._otras: list[dict[str, Any]] = []
        self._ceros = 0
        # De cada hoja de Varemo, la del equipo que dice lo mismo.
        self._hojas: list[list[str]] = []
        # De cada hoja de Varemo, las celdas que no son iguales: lo que sale de ellas también cambia.
        self._cambian: dict[str, set[tuple[int, int]]] = defaultdict(set)
        self._de_formula: list[tuple[dict[str, Any], Celda, Celda, str]] = []

    def _igual(self, tipo: str, cuantas: int = 1) -> None:
        self._cuentas[tipo]["iguales"] += cuantas

    def _distinta(
        self, tipo: str, par: Pareja, que: str, celdas: tuple[str, str], valores: tuple[str, str], **mas: Any
    ) -> dict[str, Any]:
        uno, otro = par
        dicha = {
            "tipo": tipo,
            "que": _corto(que),
            "hoja": uno.hoja,
            **({"hoja_equipo": otro.hoja} if otro.hoja != uno.hoja else {}),
            "celda": celdas[0]
            if celdas[0] == celdas[1] and uno.hoja == otro.hoja
            else dict(zip(("varemo", "equipo"), celdas, strict=True)),
            "varemo": valores[0],
            "equipo": valores[1],
            **mas,
        }
        self._distintas.append(dicha)
        self._cuentas[tipo]["distintas"] += mas.get("cuantas", 1)
        dicha.pop("cuantas", None)
        return dicha

    def _solo(self, quien: str, tipo: str, que: str, hoja: str, lugar: str, texto: str = "") -> None:
        self._solos.append(
            {
                "tipo": tipo,
                "quien": quien,
                "que": _corto(que),
                "hoja": hoja,
                "celda": {quien: lugar},
                **({"texto": _corto(texto)} if texto else {}),
            }
        )

    # Los renglones con cifras

    def _columnas(self, pares: list[Pareja]) -> dict[int, int]:
        """De dos hojas, cuál columna es cuál: por su título y por lo que traen igual."""
        votos: dict[tuple[int, int], float] = defaultdict(float)
        hay: dict[tuple[int, int], int] = defaultdict(int)
        titulos: dict[tuple[int, int], float] = {}
        de_cada_uno: tuple[set[int], set[int]] = (set(), set())
        for uno, otro in pares:
            for a in uno.celdas:
                for b in otro.celdas:
                    if a.clase == b.clase == CIFRA:
                        cual = (a.columna, b.columna)
                        de_cada_uno[0].add(a.columna)
                        de_cada_uno[1].add(b.columna)
                        hay[cual] += bool(a.valor or b.valor)
                        va, vb = float(a.valor), float(b.valor)
                        votos[cual] += va != 0 and (_misma_cifra(va, vb, 1) or _en_miles(va, vb) or _en_miles(vb, va))
                        iguales = plano(a.titulo) == plano(b.titulo) != ""
                        titulos[cual] = 1.0 if iguales else parecido(raices(a.titulo), raices(b.titulo))
        valen = sorted(
            ((votos[c] / max(hay[c], 1) + 0.7 * titulos[c], -abs(c[0] - c[1]), c) for c in hay), reverse=True
        )
        con = _del_mismo_titulo(pares)
        solas = all(len(suyas) == 1 for suyas in de_cada_uno)
        for valor, _, (a, b) in valen:
            if a not in con and b not in con.values() and (valor >= 0.4 or solas):
                con[a] = b
        return con

    def _cifras(
        self, par: Pareja, con: dict[int, int], veces: dict[int, tuple[int, int]], enteras: set[tuple[str, int]]
    ) -> None:
        uno, otro = par
        suyas = {c.columna: c for c in otro.celdas if c.clase == CIFRA}
        dichas = {c.columna: c for c in uno.celdas if c.clase == CIFRA}
        for a, b in con.items():
            ca, cb = dichas.get(a), suyas.get(b)
            if ca is None or cb is None:
                queda = ca or cb
                if queda is not None and queda.valor == 0:
                    self._ceros += 1
                elif queda is not None and not (_sin_leer(self._v, uno, a) or _sin_leer(self._e, otro, b)):
                    titulo = f"{uno.titulo} · {queda.titulo}".strip(" ·")
                    lugares = (ca.lugar if ca else "", cb.lugar if cb else "")
                    self._distinta(
                        "cifra",
                        par,
                        titulo,
                        lugares,
                        (_se_dice(ca) if ca else "", _se_dice(cb) if cb else ""),
                        diferencia=float(queda.valor),
                    )
                continue
            una_cerrada = ((uno.hoja, a) in enteras) != ((otro.hoja + "\0", b) in enteras)
            cerradas = una_cerrada * (min(len(self._v.renglones), 20) if es_total(uno) else 1)
            valores = (float(ca.valor) * veces[a][0], float(cb.valor) * veces[a][1])
            es_tasa = _es_tasa(ca) or _es_tasa(cb)
            if MIL in veces[a]:
                cerradas = MIL * (min(len(self._v.renglones), 20) if es_total(uno) else 1)
            if _misma_tasa(*valores) if es_tasa else _misma_cifra(*valores, cerradas):
                self._igual("cifra")
                continue
            titulo = f"{uno.titulo} · {ca.titulo or cb.titulo}".strip(" ·")
            distinta = self._distinta(
                "cifra",
                par,
                titulo,
                (ca.lugar, cb.lugar),
                (
                    _se_dice(ca, es_tasa) + EN_MILES * (veces[a][0] == MIL),
                    _se_dice(cb, es_tasa) + EN_MILES * (veces[a][1] == MIL),
                ),
                # Se dice en pesos.
                **({} if es_tasa else {"diferencia": round(valores[0] - valores[1], 2)}),
            )
            self._apuntar(uno.hoja, ca.lugar)
            if ca.formula and cb.formula:
                self._de_formula.append((distinta, ca, cb, uno.hoja))

    def _apuntar(self, hoja: str, lugar: str) -> None:
        if re.fullmatch(r"[A-Z]+\d+", lugar):
            letras, fila = coordinate_from_string(lugar)
            self._cambian[plano(hoja)].add((column_index_from_string(letras), fila))

    def _sobran(self, pares: list[Pareja], con: dict[int, int]) -> None:
        """Las columnas que sólo trae uno, si dicen algo que el otro no."""
        sueltas: tuple[dict[int, list[Celda]], ...] = (defaultdict(list), defaultdict(list))
        for par in pares:
            for yo, tomadas in enumerate((con.keys(), con.values())):
                for celda in par[yo].celdas:
                    if celda.columna not in tomadas and _dice_algo(celda, par[1 - yo]):
                        sueltas[yo][celda.columna].append(celda)
        for yo, quien in enumerate(("varemo", "equipo")):
            for celdas in sueltas[yo].values():
                # La que sale de las demás no dice nada nuevo, si el otro no sacó ahí otra cosa.
                if all(map(_sale_de_otras, celdas)) and not sueltas[1 - yo]:
                    continue
                titulo = celdas[0].titulo or celdas[0].lugar
                dicho = "; ".join(map(_se_dice, celdas[:5]))
                self._solo(quien, "columna", f"La columna “{titulo}”", pares[0][yo].hoja, celdas[0].lugar, dicho)

    # Lo demás de cada renglón

    def _significan(self, celda: Celda, leyenda: dict[str, str]) -> frozenset[str]:
        return frozenset(leyenda.get(uno, "") or next(iter(marcas_de(uno)), uno) for uno in str(celda.valor).split())

    def _meses(self, par: Pareja) -> None:
        """Los que se revisaron, con una marca en la columna de cada uno."""
        marcadas = [{m: c for c in r.celdas if c.clase == MARCA and (m := mes_de(c.titulo)) is not None} for r in par]
        uno, otro = (set(suyas) for suyas in marcadas)
        self._igual("mes", len(uno & otro))
        if uno != otro:
            dichos = [", ".join(MESES[m] for m in sorted(suyas)) for suyas in marcadas]
            lugares = [next((c.lugar for c in suyas.values()), "") for suyas in marcadas]
            cuantas = len(uno ^ otro)
            self._distinta("mes", par, par[0].titulo, (lugares[0], lugares[1]), (dichos[0], dichos[1]), cuantas=cuantas)

    def _marcas(self, par: Pareja, los_dos_marcan: bool) -> None:
        uno, otro = ([c for c in r.celdas if c.clase == MARCA and mes_de(c.titulo) is None] for r in par)
        if not los_dos_marcan or not (uno or otro):
            return
        simbolos = [frozenset(chain.from_iterable(marcas_de(str(c.valor)) for c in suyas)) for suyas in (uno, otro)]
        sentidos = [
            frozenset(chain.from_iterable(self._significan(c, papel.leyenda) for c in suyas))
            for suyas, papel in ((uno, self._v), (otro, self._e))
        ]
        if simbolos[0] == simbolos[1] or sentidos[0] == sentidos[1]:
            self._igual("marca")
            return
        dichas = [" ".join(str(c.valor) for c in suyas) for suyas in (uno, otro)]
        lugares = [suyas[0].lugar if suyas else "" for suyas in (uno, otro)]
        self._distinta("marca", par, par[0].titulo, (lugares[0], lugares[1]), (dichas[0], dichas[1]))

    def _datos(self, par: Pareja) -> None:
        for clase, tipo in ((FECHA, "dato"), (TEXTO, "nota")):
            for uno, otro in _de_su_columna(*([c for c in r.celdas if c.clase == clase] for r in par)):
                a, b = str(uno.valor), str(otro.valor)
                if a == b or (
                    clase == TEXTO and parecido_en_palabras(a, b) >= _MISMAS_PALABRAS and _lo_que_cambia(a) == _lo_que_cambia(b)
                ):
                    self._igual(tipo)
                else:
                    titulo = f"{par[0].titulo} · {uno.titulo}".strip(" ·")
                    self._distinta(tipo, par, titulo, (uno.lugar, otro.lugar), (_corto(a), _corto(b)))

    def _en_el_titulo(self, pares: list[Pareja]) -> None:
        """Donde casi todos dicen lo mismo, el que dice otra cosa sí es distinto; si no, cada quien lo escribe a su manera."""
        columnas: dict[str, list[tuple[Pareja, Celda, Celda]]] = defaultdict(list)
        for par in pares:
            unas, otras = (
                {plano(c.titulo): c for c in (*r.dice, *r.celdas) if c.titulo and c.clase == TEXTO} for r in par
            )
            for titulo in unas:
                if titulo in otras and (unas[titulo] in par[0].dice or otras[titulo] in par[1].dice):
                    columnas[titulo].append((par, unas[titulo], otras[titulo]))
        for dichas in columnas.values():
            iguales = [plano(una.valor) == plano(otra.valor) for _, una, otra in dichas]
            for (par, una, otra), igual in zip(dichas, iguales, strict=True):
                a, b = str(una.valor), str(otra.valor)
                se_parecen = raices(a) & raices(b) and _lo_que_cambia(a) == _lo_que_cambia(b)
                if not igual and not se_parecen and sum(iguales) * 2 >= len(iguales):
                    que = f"{par[0].titulo.replace(f' · {a}', '')} · {una.titulo}"
                    self._distinta("dato", par, que, (una.lugar, otra.lugar), (_corto(a), _corto(b)))

    def _tablas(self) -> tuple[list[Renglon], list[Renglon]]:
        """Compara los renglones con cifras, fechas o marcas. Contesta los que se quedaron solos."""
        unos, otros = self._sin_los_mismos(*([r for r in papel.renglones if r.celdas] for papel in (self._v, self._e)))
        pares, solos_v, solos_e = emparejar(unos, otros)
        marcan = all(any(c.clase == MARCA for r in suyos for c in r.celdas) for suyos in (unos, otros))
        enteras = _columnas_cerradas(unos, "") | _columnas_cerradas(otros, "\0")
        por_hoja: dict[tuple[str, str], list[Pareja]] = defaultdict(list)
        for par in pares:
            por_hoja[par[0].hoja, par[1].hoja].append(par)
        for solo in solos_v:
            for celda in solo.celdas:
                self._apuntar(solo.hoja, celda.lugar)
        for suyos in por_hoja.values():
            con = self._columnas(suyos)
            veces = _veces(suyos, con)
            for par in suyos:
                self._cifras(par, con, veces, enteras)
                self._meses(par)
                self._marcas(par, marcan)
                self._datos(par)
            self._sobran(suyos, con)
            self._en_el_titulo(suyos)
        for hojas in sorted(por_hoja, key=lambda hojas: -len(por_hoja[hojas])):
            if not any(una in suyas for una, suyas in zip(hojas, zip(*self._hojas, strict=True), strict=False)):
                self._hojas.append(list(hojas))
        return self._repetidos(solos_v, otros), self._repetidos(solos_e, unos)

    def _sin_los_mismos(self, unos: list[Renglon], otros: list[Renglon]) -> tuple[list[Renglon], list[Renglon]]:
        """Sin los de puras palabras que dicen lo mismo, tenga cada quien sus columnas en el orden que sea."""
        suyos, del_otro = ([_dicho_entero(r) for r in renglones] for renglones in (unos, otros))
        veces, del_otro_veces = Counter(suyos), Counter(del_otro)
        en_los_dos = {dicho for dicho, cuantas in veces.items() if dicho and cuantas == del_otro_veces[dicho] == 1}
        self._igual("dato", len(en_los_dos))
        quedan = (
            [r for r, dicho in zip(renglones, dichos, strict=True) if dicho not in en_los_dos]
            for renglones, dichos in ((unos, suyos), (otros, del_otro))
        )
        return next(quedan), next(quedan)

    def _repetidos(self, solos: list[Renglon], del_otro: list[Renglon]) -> list[Renglon]:
        """La misma cuenta puede ir en varias hojas de uno y en un solo renglón del otro."""
        # Lo que sólo suma o resta a los demás no dice nada nuevo.
        faltan = [r for r in solos if r.titulo != SIN_TITULO and any(c.valor and not _sale_de_otras(c) for c in r.celdas)]
        while faltan:
            pares, _, _ = emparejar(faltan, del_otro)
            dichos = []
            for solo, otro in pares:
                suyas, del_suyo = [c for c in cifras(solo) if c], cifras(otro)
                if suyas and all(any(_misma_cifra(a, b, 1) for b in del_suyo) for a in suyas):
                    self._igual("cifra", len(suyas))
                    dichos.append(solo)
            if not dichos:
                break
            faltan = [r for r in faltan if r not in dichos]
        return faltan

    def _los_solos(self, quien: str, solos: list[Renglon], hojas_del_otro: set[str]) -> None:
        por_hoja: dict[str, list[Renglon]] = defaultdict(list)
        for solo in solos:
            por_hoja[solo.hoja].append(solo)
        papel = self._v if quien == "varemo" else self._e
        for hoja, suyos in por_hoja.items():
            todos = [r for r in papel.renglones if r.hoja == hoja and r.celdas and not es_total(r)]
            if len(suyos) == len(todos) > 2 and plano(hoja) not in hojas_del_otro:
                self._solo(
                    quien, "hoja", f"La hoja “{hoja}”", hoja, suyos[0].lugar, "; ".join(r.titulo for r in suyos[:4])
                )
                continue
            tipo = "ajuste" if "ajuste" in plano(hoja) else "renglon"
            for uno in suyos:
                self._solo(quien, tipo, uno.titulo, hoja, uno.lugar, "; ".join(_se_dice(c) for c in uno.celdas[:6]))

    # Lo que va en palabras

    def _dichos(self, sueltos: bool) -> None:
        """`sueltos`: también lo que se escribió entre las tablas, sin título."""
        for apartado in (CONCLUSION, None):
            unos, otros = (
                [d for d in p.dichos if (d.apartado == CONCLUSION) == (apartado == CONCLUSION)]
                + ([r for r in p.renglones if _es_un_dicho(r, otro)] if sueltos and not apartado else [])
                for p, otro in ((self._v, self._e), (self._e, self._v))
            )
            if apartado == CONCLUSION:
                unos, otros = _juntos(unos), _juntos(otros)
            tipo = "conclusion" if apartado else "nota"
            libres = list(otros)
            for uno in unos:
                cuanto, _, _, cual = max(_posibles([uno], libres), default=(0.0, 0, 0, None))
                suyo = None if cual is None else libres[cual]
                if suyo is None or (cuanto < _OTRAS_PALABRAS and not apartado):
                    self._solo(
                        "varemo",
                        "observacion",
                        "Su conclusión" if apartado else "Una nota",
                        uno.hoja,
                        uno.lugar,
                        uno.titulo,
                    )
                    continue
                libres.remove(suyo)
                if cuanto >= _MISMAS_PALABRAS and _lo_que_cambia(uno.titulo) == _lo_que_cambia(suyo.titulo):
                    self._igual(tipo)
                else:
                    que = "Conclusión" if apartado else "Nota"
                    self._distinta(
                        tipo, (uno, suyo), que, (uno.lugar, suyo.lugar), (_corto(uno.titulo), _corto(suyo.titulo))
                    )
            for otro in libres:
                self._solo(
                    "equipo",
                    "observacion",
                    "Su conclusión" if apartado else "Una nota",
                    otro.hoja,
                    otro.lugar,
                    otro.titulo,
                )

    def _listas(self) -> None:
        """Las tablas de puras palabras, como la de partes relacionadas, en un papel que también trae cifras."""
        unos, otros = (
            [r for r in papel.renglones if " · " in r.titulo and not (r.celdas or r.apartado or _es_un_dicho(r, otro))]
            for papel, otro in ((self._v, self._e), (self._e, self._v))
        )
        comunes = {_dicho_entero(r) for r in unos} & {_dicho_entero(r) for r in otros}
        unos, otros = _de_listas_comunes(unos, comunes), _de_listas_comunes(otros, comunes)
        de_arriba = [*_de_arriba(unos, comunes), *_de_arriba(otros, comunes)]
        unos, otros = self._sin_los_mismos(unos, otros)
        pares, solos_v, solos_e = emparejar(unos, otros)
        for uno, otro in pares:
            self._distinta("dato", (uno, otro), "Lo que dice un renglón", (uno.lugar, otro.lugar), (uno.titulo, otro.titulo))
        for quien, solos in (("varemo", solos_v), ("equipo", solos_e)):
            for uno in solos:
                if uno not in de_arriba:
                    self._solo(quien, "renglon", uno.titulo, uno.hoja, uno.lugar)

    def _procedimientos(self) -> dict[str, Any] | None:
        """De un programa o una lista, lo que dice cada renglón; None si están en el mismo lugar y dicen lo mismo."""
        unos, otros = (_de_palabras(papel) for papel in (self._v, self._e))
        libres, iguales, movidos = list(otros), 0, False
        con: dict[int, int] = {}
        tomados: set[int] = set()
        for cuanto, _, i, j in sorted(_posibles(unos, otros), reverse=True):
            if cuanto < _OTRAS_PALABRAS:
                break
            if i in con or j in tomados:
                continue
            con[i] = j
            tomados.add(j)
            uno, otro = unos[i], otros[j]
            libres.remove(otro)
            movidos = movidos or uno.lugar != otro.lugar
            if _lo_que_cambia(uno.titulo) != _lo_que_cambia(otro.titulo):
                self._distinta(
                    "dato",
                    (uno, otro),
                    "Lo que dice un renglón",
                    (uno.lugar, otro.lugar),
                    (_corto(uno.titulo), _corto(otro.titulo)),
                )
            elif cuanto >= _MISMAS_PALABRAS:
                iguales += 1
            else:
                self._otras.append(
                    {
                        quien: {"celda": r.lugar, "texto": _corto(r.titulo)}
                        for quien, r in (("varemo", uno), ("equipo", otro))
                    }
                )
        solos_v = [u for i, u in enumerate(unos) if i not in con]
        for quien, solos, del_otro in (("varemo", solos_v, self._e), ("equipo", libres, self._v)):
            for uno in solos:
                # Lo que el otro trae arriba, con la empresa y el nombre del papel, no es un procedimiento.
                if not por_partes(uno.titulo) <= del_otro.cabeza:
                    self._solo(quien, "procedimiento", uno.titulo, uno.hoja, uno.lugar, uno.titulo)
        self._igual("dato", iguales)
        if not movidos and not self._otras and len(con) == len(unos) == len(otros):
            return None
        return {"titulo": "Procedimiento", "iguales": iguales, "otras_palabras": self._otras}

    def _derivadas(self) -> None:
        """Las que cambian sólo porque cambió otra: la misma fórmula en los dos."""
        for distinta, ca, cb, hoja in self._de_formula:
            if _REFERENCIA.sub("R", ca.formula) != _REFERENCIA.sub("R", cb.formula):
                continue
            if any(self._toca(referencia, hoja, ca.lugar) for referencia in _REFERENCIA.findall(ca.formula)):
                distinta["deriva"] = True

    def _toca(self, referencia: str, hoja: str, propia: str) -> bool:
        otra, _, rango = referencia.rpartition("!")
        try:
            c1, f1, c2, f2 = range_boundaries(rango.replace("$", "").upper())
        except ValueError:
            return False
        letras, fila = coordinate_from_string(propia)
        suya = (column_index_from_string(letras), fila)
        cambian = self._cambian[plano(otra.strip("'")) if otra else plano(hoja)]
        return any(c1 <= c <= c2 and f1 <= f <= f2 and (c, f) != suya for c, f in cambian)

    def hacer(self) -> dict[str, Any]:
        solos_v, solos_e = self._tablas()
        de_palabras = _es_de_palabras(self._v) and _es_de_palabras(self._e)
        procedimientos = self._procedimientos() if de_palabras else None
        if de_palabras:
            solos_v, solos_e = ([r for r in solos if cifras(r)] for solos in (solos_v, solos_e))
        self._los_solos("varemo", solos_v, {plano(h) for h in self._e.hojas})
        self._los_solos("equipo", solos_e, {plano(h) for h in self._v.hojas})
        self._dichos(sueltos=not de_palabras)
        if not de_palabras:
            self._listas()
        self._derivadas()
        return self._contar(procedimientos)

    def _contar(self, procedimientos: dict[str, Any] | None) -> dict[str, Any]:
        iguales = sum(c["iguales"] for c in self._cuentas.values())
        # Un saldo que cambia mueve todos los totales que salen de él: esas cifras se cuentan aparte.
        derivan = sum("deriva" in d for d in self._distintas)
        propias = sum(c["distintas"] for c in self._cuentas.values()) - derivan
        orden = sorted(
            self._distintas, key=lambda d: (bool(d.get("deriva")), TIPOS.index(d["tipo"]), -abs(d.get("diferencia", 0)))
        )
        solos = sorted(self._solos, key=lambda s: s["tipo"] == "procedimiento")
        derivan_de_mas = min(derivan, len(orden[GUARDADAS:]))
        sobran = len(orden[GUARDADAS:]) - derivan_de_mas + len(solos[GUARDADAS:])
        falta = sin_comparar(self._v, self._e)
        hay = bool(orden or solos or procedimientos)
        dicha: dict[str, Any] = {
            "estado": "diferencias" if hay else "igual",
            "cuentas": self._cuentas,
            "diferencias": orden[:GUARDADAS],
            "solo_uno": solos[:GUARDADAS],
            "hojas": self._hojas,
            "ignoradas": {"firma": max(self._v.firma, self._e.firma), "ceros": self._ceros},
            **({"mas": sobran} if sobran else {}),
            **({"derivan_de_mas": derivan_de_mas} if derivan_de_mas else {}),
            **({"procedimientos": procedimientos} if procedimientos else {}),
            **({"muchas": True} if propias + len(solos) > max(iguales, 12) else {}),
            **({"sin_comparar": falta} if falta else {}),
        }
        if not iguales and not procedimientos:
            return {
                "estado": "no_se_pudo",
                "razon": "No se halló ningún dato que esté en los dos: revisa que sean el mismo papel.",
            }
        # Lo que no se leyó no se da por igual.
        if not hay and (self._v.sin_leer or self._e.sin_leer or self._v.cortadas or self._e.cortadas):
            return {"estado": "no_se_pudo", "razon": f"Lo que se pudo leer es igual, pero falta lo demás. {falta}"}
        return dicha


def _posibles(unos: list[Renglon], otros: list[Renglon]) -> Iterator[tuple[float, int, int, int]]:
    """
    Cuánto se parece cada uno a los que más palabras suyas llevan, y qué tan lejos están. Letra por letra contra todos, un
    memorándum de 200 páginas no acabaría.
    """
    por_texto: dict[str, list[int]] = defaultdict(list)
    for j, otro in enumerate(otros):
        por_texto[plano(otro.titulo).strip(" .")].append(j)
    suyas = [raices(otro.titulo) for otro in otros]
    for i, uno in enumerate(unos):
        iguales = por_texto.get(plano(uno.titulo).strip(" ."))
        palabras = raices(uno.titulo)
        cerca = iguales or nlargest(_CERCANOS, range(len(otros)), key=lambda j: (parecido(palabras, suyas[j]), -abs(i - j)))
        for j in cerca:
            yield parecido_en_palabras(uno.titulo, otros[j].titulo), -abs(i - j), i, j


def _columnas_cerradas(renglones: list[Renglon], marca: str) -> set[tuple[str, int]]:
    """Las que alguien escribió en pesos, sin centavos."""
    todas: dict[tuple[str, int], bool] = {}
    for renglon in renglones:
        for c in renglon.celdas:
            if c.clase == CIFRA:
                cual = (renglon.hoja + marca, c.columna)
                todas[cual] = todas.get(cual, True) and float(c.valor).is_integer()
    return {cual for cual, cerrada in todas.items() if cerrada}


def _juntos(dichos: list[Renglon]) -> list[Renglon]:
    return [dichos[0]._replace(titulo=" ".join(d.titulo for d in dichos))] if dichos else []


def _es_un_dicho(renglon: Renglon, del_otro: Papel) -> bool:
    """Lo que el otro trae arriba, con la empresa y el nombre del papel, no es una nota."""
    suelto = not renglon.celdas and not renglon.apartado and len(renglon.titulo.split()) >= 6
    return suelto and not por_partes(renglon.titulo) <= del_otro.cabeza


def _de_listas_comunes(renglones: list[Renglon], comunes: set[frozenset[str]]) -> list[Renglon]:
    """La hoja en que no comparten varios está a la manera de cada quien."""
    cuantos = Counter(r.hoja for r in renglones if _dicho_entero(r) in comunes)
    return [r for r in renglones if cuantos[r.hoja] > 1]


def _de_arriba(renglones: list[Renglon], comunes: set[frozenset[str]]) -> Iterator[Renglon]:
    """Lo que va antes de lo que comparten: pueden ser sus títulos."""
    for _, suyos in groupby(renglones, key=lambda r: r.hoja):
        yield from takewhile(lambda r: _dicho_entero(r) not in comunes, suyos)


def _dicho_entero(renglon: Renglon) -> frozenset[str]:
    """Vacío si trae cifras, o marcas de algún mes: ésas cuentan por la columna en que están."""
    if any(c.clase == CIFRA or mes_de(c.titulo) is not None for c in renglon.celdas):
        return frozenset()
    return frozenset().union(por_partes(renglon.titulo), *(por_partes(c.valor) for c in renglon.celdas))


def _de_palabras(papel: Papel) -> list[Renglon]:
    """Sin el número con que empieza cada uno, que es su lugar en la lista."""
    suyos = (r._replace(titulo=_NUMERADO.sub("", r.titulo)) for r in papel.renglones if not cifras(r))
    return [r for r in suyos if len(r.titulo.split()) >= 4]


def _es_de_palabras(papel: Papel) -> bool:
    """Un programa, una lista o un memorándum: casi no trae cifras."""
    de_tabla = [r for r in papel.renglones if r.apartado != "hecho"]
    con_cifras = sum(any(c.clase == CIFRA for c in r.celdas) for r in de_tabla)
    return len(_de_palabras(papel)) >= 3 and con_cifras * 3 < len(papel.renglones)


def _cuantas(n: int, una: str, varias: str) -> str:
    return f"{n} {una if n == 1 else varias}"


def sin_comparar(varemo: Papel, equipo: Papel) -> str:
    """Lo que no se leyó de cada uno, en una frase; vacía si se leyó todo."""
    frases = []
    for de, papel in (("en el de Varemo", varemo), ("en el del equipo", equipo)):
        if papel.sin_leer:
            donde = ", ".join(papel.sin_leer[:3]) + (" y otras" if len(papel.sin_leer) > 3 else "")
            frases.append(
                f"{_cuantas(len(papel.sin_leer), 'cifra', 'cifras')} {de} ({donde}), porque Excel no las ha calculado o dan error"
            )
        if papel.cortadas:
            frases.append(f"lo último de {', '.join(f'“{h}”' for h in papel.cortadas)} {de}, que es muy larga")
    if equipo.imagenes > varemo.imagenes:
        frases.append(f"{_cuantas(equipo.imagenes, 'imagen', 'imágenes')} en el del equipo")
    return f"No se comparó: {'; '.join(frases)}." if frases else ""


def comparar(varemo: Papel, equipo: Papel) -> dict[str, Any]:
    return Comparacion(varemo, equipo).hacer()
