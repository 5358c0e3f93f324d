"""Si cada total es la suma de sus renglones, y si el activo es igual al pasivo más el capital.

Nadie dice qué suma cada total: se busca cuáles de los renglones de arriba dan esa cifra. Si ninguno la da, cuenta lo
que encabeza su título o lo que hay desde el total anterior; y si ni así se parece, se dice que no se supo, no que no
cuadra.
"""

import re
from collections.abc import Iterable, Iterator
from itertools import groupby
from typing import Any, NamedTuple

from expediente.nombres import plano
from firma.cuadre.estados import RESULTADOS, SITUACION, Estados, Renglon
from firma.cuadre.medidas import CENTAVO, holgura
from firma.cuadre.nombres import es_el_mismo

_TOTAL = re.compile(r"(?:sub)?total\b|sumas?\b|.* total(?:es)?$")
# Lo que queda, como lo llame una empresa o una asociación.
_LO_QUE_QUEDA = "utilidad|perdida|margen|remanente|excedente|(?:aumento|cambio|disminucion|incremento)\\b.* (?:patrimonio|activos netos)"
_RESULTADO = re.compile(rf"{_TOTAL.pattern}|{_LO_QUE_QUEDA}|resultado (?:de|antes|neto|integral|del|bruto)")
_NO_SON_TOTALES = re.compile(
    r".*(?:por accion|financiamiento|cambiari|posicion monetaria|participacion en)"
    # “Utilidad en venta de activo fijo”, “Pérdida en cambios”, “Pérdidas crediticias esperadas”.
    r"|(?:(?:utilidad|perdida|ganancia)(?:es|s)?\W+)+(?:neta )?(?:(?:en|por) (?!operaciones continu)|de operaciones discontinu|crediticia|actuarial|esperada)"
)
_GANANCIA = re.compile(rf"{_LO_QUE_QUEDA}|resultado")
# En un estado de resultados, lo que resta aunque vaya escrito sin signo.
_RESTA = re.compile(
    r".*(?:costo|gasto|egreso|impuesto|isr\b|ptu\b|participacion|devoluci|descuento|depreciacion|"
    r"amortizacion|interes|perdida|menos|estimacion|comision|sueldo|honorario|renta\b|flete|inventarios? final)"
)
# Cada giro llama a sus costos a su manera: “Materiales”, “Mano de obra”, “Combustibles”.
_TODO_RESTA = re.compile("")
_DE_GASTOS = re.compile("gasto|costo|egreso")
# Lo que ganó o perdió otra en que se invirtió; la participación de los trabajadores, en cambio, resta.
_DE_OTRA = "participacion en .*(?:asociad|subsidiari|afiliad|negocios? conjunto)"
# Lo que entra aunque nombre algo que resta: “Ingresos por fletes”, “Intereses a favor”.
_ENTRA = re.compile(
    r"(?:otros )?(?:ingresos?|productos?)\b|(?:(?:total|sumas?)(?: del?)?(?: l[ao]s)? )?(?:ventas|ingresos)\b"
    rf"|{_DE_OTRA}|(?:utilidad|ganancia)(?:es|s)? (?:en|por|cambiaria)\b|.*(?:a favor|ganad[oa]s?|cobrad[oa]s?)\b"
)
# Lo que puede sumar o restar.
_NETO = re.compile(
    r".*(?:otros|resultado integral|financiamiento|cambiaria|, neto|diferido|depreciacion acumulada|estimacion|perdida\))"
    rf"|{_DE_OTRA}"
)
_UTILIDAD = re.compile(
    r"(?:utilidad|perdida|resultado|remanente|excedente)[\w ,()]*(?:del (?:ejercicio|ano|periodo)|net[ao])|remanente|excedente"
)
# “Utilidad (pérdida) neta”: sólo su signo dice cuál de las dos es.
_LAS_DOS = re.compile(r"utilidad(?:es)? \((?:o )?perdidas?\)|perdidas?\) (?:o )?utilidad")
# En un balance: “Menos: porción circulante” y una pérdida casi nunca llevan su signo.
_MENOS = re.compile(
    r"menos\b|perdidas?\b|deficit\b|reserva (?:de|para) (?:cuentas )?(?:incobrables|cobro dudoso|inventarios?)"
)
# Los subtotales que casi nunca dicen que lo son: se buscan también entre cifras chicas.
_JUNTA = re.compile(r".*\b(?:de financiamiento|costo financiero|participacion controladora)\b")
# Se dice a un lado, y lo de abajo no parte de él: la utilidad de operación sin su depreciación.
_DE_PASO = re.compile(r".*\b(?:ebitda|uafida|uafirda)\b")
_SE_PARECE = 0.25
_NO_ES_CASUALIDAD = 10_000

_TODO = r"(?:sumas? total(?:es)?|total(?:es)?|sumas?)"
_DE = r"(?:\s(?:de|del|el|la|los))*\s"
_ACTIVO = re.compile(rf"{_TODO}{_DE}activos?(?: totale?s?)?|activos? total(?:es)?")
_PASIVO = re.compile(rf"{_TODO}{_DE}pasivos?(?: totale?s?)?|pasivos? total(?:es)?")
_QUE_CAPITAL = r"(?:capital|patrimonio|inversion|haber)[\w ]*"
_CAPITAL = re.compile(rf"{_TODO}{_DE}{_QUE_CAPITAL}|{_QUE_CAPITAL} total")
_JUNTOS = re.compile(
    rf"(?:{_TODO}{_DE})?(?:pasivos?(?: total)?,? (?:y|e|mas|\+)(?: el| la)? {_QUE_CAPITAL}"
    r"|capital[\w ]* (?:y|mas|\+)(?: el)? pasivos?)"
)

_A_SECAS = re.compile(_TODO)
_DEL_OTRO_LADO = re.compile(rf"(?:{_TODO}{_DE})?(?:pasivo|capital|patrimonio)")

Diferencia = dict[str, Any]


def _llano(titulo: str) -> str:
    """“(Pérdida) utilidad neta” y “(=) Utilidad neta” empiezan por lo que son; “(-) Materiales”, por que resta."""
    return re.sub(r"^\W+", "", re.sub(r"^\([-–—]\)", "menos", plano(titulo)))


class Sumado(NamedTuple):
    balance: bool | None
    """None si no se halló uno de sus dos totales."""
    cuantas: int
    """Los totales que sí se sumaron."""
    diferencias: list[Diferencia]
    totales: set[int]
    """Qué renglones son totales, por su lugar en la lista."""
    sin_saber: list[str]


class _Abierto(NamedTuple):
    """Un renglón que todavía no entra en ningún total."""

    n: int
    renglon: Renglon
    importe: float
    otro: float | None = None
    """El que daría su suma, si lo escrito no cuadró: lo de abajo pudo salir de cualquiera de los dos."""
    es_total: bool = False
    encabeza: bool = False
    """Con lo que empieza un estado de resultados entra, se llame como se llame: “Honorarios”."""
    quiza: int | None = None
    """El renglón desde el que suma, si es un subtotal que no dice que lo es."""


def es_total(renglon: Renglon) -> bool:
    titulo = _llano(renglon.titulo)
    como = _RESULTADO if renglon.clase == RESULTADOS else _TOTAL
    return not titulo or (bool(como.match(titulo)) and not _NO_SON_TOTALES.match(titulo))


def _valores(uno: _Abierto, restan: re.Pattern[str] | None) -> tuple[float, ...]:
    """Con qué signo puede entrar en la suma."""
    titulo = _llano(uno.renglon.titulo)
    dichos = [uno.importe] if uno.otro is None else [uno.importe, uno.otro]
    entra = uno.encabeza or _ENTRA.match(titulo) or (uno.es_total and _GANANCIA.match(titulo))
    if restan and restan.match(titulo) and not entra:
        dichos = [-abs(v) if v > 0 else v for v in dichos]
    # Un subtotal sin título no dice si resta.
    neto = _NETO.match(titulo) or (uno.renglon.clase == SITUACION and _MENOS.match(titulo))
    # En un balance, lo que ya lleva su signo entra con él.
    con_signo = uno.renglon.clase == SITUACION and (uno.importe < 0 or _LAS_DOS.match(titulo))
    if (restan and not titulo) or (neto and not uno.es_total and not con_signo):
        dichos += [-v for v in dichos]
    return tuple(dict.fromkeys(dichos))


def _alcanzan(abiertos: list[_Abierto], total: float, restan: re.Pattern[str] | None, holgado: float) -> int | None:
    """Desde cuál renglón suman ese total; None si desde ninguno."""
    # Como están escritos, si así dan: un activo a la mitad de su depreciación también da lo que ella sola sin su signo.
    escritos = 0.0
    for n in range(len(abiertos) - 1, -1, -1):
        escritos = round(escritos + _valores(abiertos[n], restan)[0], 4)
        if abs(escritos - total) <= holgado:
            return n
    sumas = {0.0}
    for n in range(len(abiertos) - 1, -1, -1):
        sumas = {round(suma + v, 4) for suma in sumas for v in _valores(abiertos[n], restan)}
        if len(sumas) > 2000:
            return None
        if any(abs(suma - total) <= holgado for suma in sumas):
            return n
    return None


class _Columna:
    """Los totales de un estado, en un año."""

    def __init__(self, renglones: list[tuple[int, Renglon]], ano: int, columna: str, estados: Estados) -> None:
        self._renglones, self._ano, self._columna, self._estados = renglones, ano, columna, estados
        self._abiertos: list[_Abierto] = []
        self.cuantas = 0
        self.diferencias: list[Diferencia] = []
        self.totales = set[int]()
        self.sin_saber: list[str] = []

    def sumar(self) -> "_Columna":
        for n, renglon in self._renglones:
            total = renglon.cifras.get(self._ano)
            if total is None:
                continue
            abierto = _Abierto(n, renglon, total, encabeza=n == self._renglones[0][0])
            if _DE_PASO.match(_llano(renglon.titulo)) and not self._desde(
                self._abiertos, abierto, holgura(self._estados)
            ):
                self.totales.add(n)
            elif es_total(renglon) and len(self._abiertos) > 0:
                self._cerrar(abierto)
            else:
                self._quiza_es_total(abierto)
        return self

    def _modos(self, renglon: Renglon) -> tuple[re.Pattern[str] | None, ...]:
        """Lo que resta aunque no lleve su signo. Un total de gastos los suma como están."""
        if renglon.clase != RESULTADOS:
            return (None,)
        return (None, _RESTA, _TODO_RESTA) if _DE_GASTOS.search(_llano(renglon.titulo)) else (_RESTA, None, _TODO_RESTA)

    def _maneras(self) -> Iterator[list[_Abierto]]:
        """Los abiertos como están, y con los que quizá son subtotales en lugar de lo que suman: todos, o uno solo."""
        yield self._abiertos
        quiza = [uno for uno in self._abiertos if uno.quiza is not None]
        for cuales in (quiza, *([uno] for uno in quiza)) if quiza else ():
            quedan = list[_Abierto]()
            for uno in self._abiertos:
                if uno in cuales:
                    quedan = [una for una in quedan if una.n < (uno.quiza or 0)]
                quedan.append(uno._replace(es_total=True, quiza=None) if uno in cuales else uno)
            yield quedan

    def _tomar(self, abiertos: list[_Abierto]) -> None:
        self._abiertos = abiertos
        self.totales |= {uno.n for uno in abiertos if uno.es_total}

    def _desde(self, abiertos: list[_Abierto], uno: _Abierto, holgado: float) -> tuple[int, _Abierto] | None:
        """Desde cuál suman ese total, y él con su signo: una pérdida o un costo financiero pueden ir escritos sin él."""
        titulo = _llano(uno.renglon.titulo)
        for restan in self._modos(uno.renglon):
            sin_signo = restan and (
                not titulo or "perdida" in titulo or _DE_GASTOS.search(titulo) or _NETO.match(titulo)
            )
            if _LAS_DOS.match(titulo) and es_total(uno.renglon):
                sin_signo = False
            for total in (uno.importe, -uno.importe) if sin_signo else (uno.importe,):
                if (desde := _alcanzan(abiertos, total, restan, holgado)) is not None:
                    return desde, uno._replace(importe=total)
        return None

    def _juntar(self, desde: int, uno: _Abierto) -> None:
        self.totales.add(uno.n)
        # Si lo primero que suma es quizá un subtotal, lo de arriba de él quizá ya está ahí.
        self._abiertos[desde:] = [uno._replace(es_total=True, quiza=self._abiertos[desde].quiza)]

    def _quiza_es_total(self, uno: _Abierto) -> None:
        """Un subtotal puede no decir que lo es: “Inmuebles, mobiliario y equipo, neto”."""
        # Entre cifras chicas, o redondeadas, una es la suma de otras por casualidad: lo es si así da el total de abajo.
        junta = _JUNTA.match(_llano(uno.renglon.titulo))
        de_fijo = junta or (abs(uno.importe) >= _NO_ES_CASUALIDAD and uno.importe % 1000)
        for holgado in (CENTAVO, holgura(self._estados, len(self._abiertos))):
            hallado = self._desde(self._abiertos, uno, holgado)
            if not hallado:
                continue
            # El de un solo renglón, porque los demás no tuvieron nada ese año, dice lo mismo que él.
            es_de_uno = len(self._abiertos) - hallado[0] < 2
            if es_de_uno and holgado > CENTAVO:
                continue
            if de_fijo and holgado == CENTAVO and (junta or not es_de_uno):
                self.cuantas += 1
                return self._juntar(*hallado)
            desde, con_signo = hallado
            return self._abiertos.append(con_signo._replace(quiza=self._abiertos[desde].n))
        self._abiertos.append(uno)

    def _cerrar(self, uno: _Abierto) -> None:
        if not uno.importe and self._abiertos[-1].es_total:
            # Ese año no hubo nada que sumar.
            self.totales.add(uno.n)
            return None
        holgado, maneras = holgura(self._estados, len(self._abiertos)), [*self._maneras()]
        for abiertos in maneras:
            if hallado := self._desde(abiertos, uno, holgado):
                self.cuantas += 1
                self._tomar(abiertos)
                return self._juntar(*hallado)
        self._tomar(min(maneras, key=lambda abiertos: abs(uno.importe - self._lo_que_deberia(abiertos, uno)[1])))
        desde, suma, es_suyo = self._lo_que_deberia(self._abiertos, uno)
        titulo = _llano(uno.renglon.titulo)
        es_utilidad = titulo.startswith("utilidad") or _LAS_DOS.match(titulo)
        if es_utilidad and (al_reves := self._desde(self._abiertos, uno._replace(importe=-uno.importe), holgado)):
            # Una pérdida que se lee como utilidad.
            desde, suma, es_suyo = al_reves[0], -uno.importe, True
        dice = uno.renglon.titulo or f"El subtotal de “{self._abiertos[-1].renglon.titulo}”"
        # Una utilidad es lo poco que queda de cifras grandes: se parece según la mayor.
        mayor = max(abs(abierto.importe) for abierto in [*self._abiertos[desde:], uno])
        if not es_suyo and abs(uno.importe - suma) > _SE_PARECE * mayor:
            self.sin_saber.append(f"“{dice}”")
            self.totales.add(uno.n)
            self._abiertos.append(uno._replace(es_total=True))
            return None
        suyos = self._abiertos[desde:]
        self.cuantas += 1
        self.diferencias.append(
            {
                "tipo": "suma",
                "hoja": uno.renglon.hoja,
                "linea": dice,
                "columna": self._columna,
                "importe": uno.importe,
                "cifra": round(suma, 2),
                "diferencia": round(uno.importe - suma, 2),
                "desde": suyos[0].renglon.titulo,
                "hasta": suyos[-1].renglon.titulo,
            }
        )
        return self._juntar(desde, uno._replace(otro=suma))

    def _lo_que_deberia(self, abiertos: list[_Abierto], uno: _Abierto) -> tuple[int, float, bool]:
        """Desde cuál, cuánto da, y si su título lo dice: “Total activo circulante” es lo de “Activo circulante”."""
        resultados = uno.renglon.clase == RESULTADOS
        de_quien = re.sub(r"^(?:sub)?(?:total|sumas?)\b(?: del?| el| los)*", "", _llano(uno.renglon.titulo)).strip()
        suyo = next(
            (
                n
                for n, abierto in enumerate(abiertos)
                if de_quien and abierto.renglon.apartado and es_el_mismo(de_quien, abierto.renglon.apartado)
            ),
            None,
        )
        # Si no, empieza en un total o en lo que sigue de él: “Total pasivo y capital” suma los dos últimos.
        totales = [n for n, abierto in enumerate(abiertos) if abierto.es_total]
        posibles = [suyo] if suyo is not None else [0, *totales, *(n + 1 for n in totales if n + 1 < len(abiertos))]
        if suyo is None and abiertos[0].encabeza and abiertos[1:] and _DE_GASTOS.search(_llano(uno.renglon.titulo)):
            # “Gastos totales” no suma lo que entró, aunque no haya un total antes.
            posibles.append(1)
        sumas = []
        for desde in posibles:
            for restan in self._modos(uno.renglon):
                suma = sum(_valores(abierto, restan)[0] for abierto in abiertos[desde:])
                sumas.append((abs(uno.importe - suma), desde, suma))
        _, desde, suma = min(sumas)
        return desde, suma, suyo is not None and not resultados


def _a_secas(renglones: Iterable[Renglon], ano: int) -> tuple[float | None, float | None]:
    """El último “Total” que no dice de qué, entre los del activo y entre los demás."""
    del_activo, demas, cruzo = None, None, False
    for renglon in renglones:
        cruzo = cruzo or any(_DEL_OTRO_LADO.match(_llano(dice)) for dice in (renglon.apartado, renglon.titulo))
        if _A_SECAS.fullmatch(_llano(renglon.titulo)):
            del_activo, demas = (del_activo, renglon.cifras[ano]) if cruzo else (renglon.cifras[ano], demas)
    return del_activo, demas


def _la_mas_cercana(cifra: float, sumas: list[float]) -> float:
    return min(sumas, key=lambda suma: abs(abs(cifra) - abs(suma)))


def _un_balance(estados: Estados, renglones: list[Renglon], ano: int) -> tuple[float, float, float] | None:
    """El activo, y el pasivo con el capital; y lo que pueden diferir."""
    suyos = [(_llano(r.titulo), r.cifras[ano]) for r in renglones]

    def total(como: re.Pattern[str]) -> float | None:
        return next((cifra for titulo, cifra in reversed(suyos) if como.fullmatch(titulo)), None)

    activo, juntos, pasivo = total(_ACTIVO), total(_JUNTOS), total(_PASIVO)
    capitales = [cifra for titulo, cifra in suyos if _CAPITAL.fullmatch(titulo)]
    # Redondear disculpa una suma; dos totales escritos son iguales o no.
    pueden = CENTAVO
    if juntos is None and pasivo is not None and capitales:
        pueden = holgura(estados)
        # Puede traer también el total de cada parte, o sólo ésos: “Total capital contribuido” y “Total capital ganado”.
        sumas = [pasivo + capital for capital in (*reversed(capitales), sum(capitales))]
        juntos = sumas[0] if activo is None else _la_mas_cercana(activo, sumas)
    if activo is None or juntos is None:
        del_activo, demas = _a_secas((r for r in renglones if r.clase == SITUACION), ano)
        uno, otro = activo if activo is not None else del_activo, juntos if juntos is not None else demas
        # También puede ser el de una parte: cuenta sólo si da lo mismo que el del otro lado.
        if uno is None or otro is None or abs(abs(uno) - abs(otro)) > pueden:
            return None
        activo, juntos = uno, otro
    return activo, juntos, pueden


def _balances(estados: Estados, ano: int) -> Iterator[tuple[str, float, float, float]]:
    """El de cada hoja con sus dos totales o, si ninguna los trae, el que va en varias: “Activo” y “Pasivo y capital”."""
    hojas = [*dict.fromkeys(renglon.hoja for renglon in estados.renglones if renglon.clase == SITUACION)]

    def de(*cuales: str) -> Iterator[tuple[str, float, float, float]]:
        renglones = [r for r in estados.renglones if r.hoja in cuales and ano in r.cifras]
        if suyo := _un_balance(estados, renglones, ano):
            yield cuales[0], *suyo

    hallados = [uno for hoja in hojas for uno in de(hoja)]
    yield from hallados or (de(*hojas) if hojas[1:] else ())


def _gano(estados: Estados, renglon: Renglon, ano: int) -> bool | None:
    """Si quien lo lee entiende que hubo utilidad; None si no se sabe."""
    titulo, cifra = _llano(renglon.titulo), renglon.cifras[ano]
    if titulo.startswith("perdida") and not _LAS_DOS.match(titulo):
        # El título es el de este año.
        return False if "utilidad" not in titulo and ano == max(renglon.cifras) else None
    suyos = [r for r in estados.renglones if r.clase == renglon.clase and r.cifras.get(ano)]
    abonos = (
        suyos[:1]
        if renglon.clase == RESULTADOS
        else [r for r in suyos if re.search("pasivo|capital social", _llano(r.titulo))]
    )
    # Hay quien escribe en negativo lo que se debe y lo que se gana.
    return None if not cifra or any(r.cifras[ano] < 0 for r in abonos) else cifra > 0


def _la_utilidad(estados: Estados, ano: int, columna: str, totales: set[int]) -> Iterator[Diferencia]:
    """La del capital es la del estado de resultados."""
    del_ano = [
        (n, r)
        for n, r in enumerate(estados.renglones)
        # “Pérdida cambiaria, neta” no es la del ejercicio.
        if ano in r.cifras and _UTILIDAD.fullmatch(dicho := _llano(r.titulo)) and not _NO_SON_TOTALES.match(dicho)
    ]
    n, en_capital = next(((n, r) for n, r in del_ano if r.clase == SITUACION), (0, None))
    en_resultados = [r for _, r in del_ano if r.clase == RESULTADOS]
    if en_capital and en_resultados:
        totales.add(n)
        dice = en_capital.cifras[ano]
        iguales = [r for r in en_resultados if abs(abs(dice) - abs(r.cifras[ano])) <= holgura(estados)]
        gano = _gano(estados, en_capital, ano)
        if not iguales or (gano is not None and all(_gano(estados, r, ano) is (not gano) for r in iguales)):
            ultima = (iguales or en_resultados)[0]
            # Una pérdida va con su signo en un estado, y sin él en el otro.
            cifra = abs(ultima.cifras[ano]) * (-1 if dice < 0 else 1) * (-1 if iguales else 1)
            yield {
                "tipo": "suma",
                "hoja": en_capital.hoja,
                "linea": en_capital.titulo,
                "columna": columna,
                "importe": dice,
                "cifra": cifra,
                "diferencia": round(dice - cifra, 2),
                "desde": ultima.titulo,
                "hasta": ultima.titulo,
            }


def _por_lado(estados: Estados) -> Iterable[list[tuple[int, Renglon]]]:
    for _, suyos in groupby(enumerate(estados.renglones), key=lambda par: (par[1].hoja, par[1].clase, par[1].lado)):
        yield list(suyos)


def sumar(estados: Estados, ejercicio: int) -> Sumado:
    balance, cuantas = None, 0
    balances, diferencias, sin_saber = list[Diferencia](), list[Diferencia](), list[str]()
    totales = set[int]()
    for ano, columna in ((ejercicio, "importe"), (ejercicio - 1, "anterior")):
        for hoja, activo, juntos, pueden in _balances(estados, ano):
            # Hay quien escribe en negativo lo que se debe.
            cuadra = abs(abs(activo) - abs(juntos)) <= pueden
            if columna == "importe":
                balance = cuadra and balance is not False
            if not cuadra:
                cifras = {"importe": activo, "cifra": juntos, "diferencia": round(activo - abs(juntos), 2)}
                balances.append({"tipo": "balance", "hoja": hoja, "linea": "El balance", "columna": columna, **cifras})
        for suyos in _por_lado(estados):
            sumada = _Columna(suyos, ano, columna, estados).sumar()
            cuantas += sumada.cuantas
            diferencias += sumada.diferencias
            totales |= sumada.totales
            sin_saber += sumada.sin_saber
        diferencias += _la_utilidad(estados, ano, columna, totales)
    return Sumado(balance, cuantas, [*balances, *diferencias], totales, list(dict.fromkeys(sin_saber)))
