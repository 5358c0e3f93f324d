"""Cada renglón del borrador contra el papel que lo soporta.

Un papel nombra una cifra en el renglón que se llama como ella, o en el total de una sumaria del área. Si ninguno la
trae, se compara con la que sí la nombra; si su área tiene papeles y ninguno la nombra, o el borrador agrupa de otra
manera que su sumaria, se coteja a mano.
"""

import re
from collections.abc import Collection, Iterator, Sequence
from itertools import accumulate, takewhile
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.formato.moneda import PESOS, la_de
from equipo.comparacion.leer import leer
from equipo.comparacion.papel import CIFRA, Papel
from equipo.entre_compus.papeles import como_van, las_demas, sus_papeles
from expediente import Falla, alcance, avance
from expediente.auditable import es_general
from expediente.del_ano import DelAno
from expediente.nombres import plano
from firma.cuadre.estados import Estados, Renglon
from firma.cuadre.medidas import escala, holgura_entre
from firma.cuadre.nombres import es_el_mismo, son_de_lo_mismo
from firma.cuadre.nombres import nombre as su_nombre
from firma.cuadre.sumas import Diferencia
from fuentes.ligas import indice
from papeles.hechura import entregas

HECHOS = ("listo", "revisado", "por_corregir")
# Lo que no es el saldo de este año.
_DE_OTRO = re.compile(r".*(?:anterior|empezar|inicial|variacion|diferencia|ajuste|porcentaje|%|dictaminad)")
_AUDITADO = re.compile(r".*auditad")
_TOTAL = re.compile(r"(?:total|sumas?)\b")
_CUENTA = re.compile(r"^[\d.-]+ · ")
_DE_LOS_ESTADOS = re.compile(r".*\bestados? financieros?")
# Hay despachos que los guardan entre lo general.
_DE_UN_SALDO = re.compile(r".*\b(?:sumaria|capital)\b")
_NETO = re.compile(r"\bnet[oa]s?\b")
# Las cuentas que le restan a otra, como las llamen la sumaria y el borrador.
_RESTAN = (
    re.compile(r"estimacion|reservas? (?:de|para)|deterioro|incobrab|dudos|obsole|lento movimiento"),
    re.compile(r"\bdep\b|deprec|amortizacion"),
    re.compile(r"devoluci|descuento|rebaja|bonificaci"),
)
_LE_RESTA = {"clientes": _RESTAN[0], "inventarios": _RESTAN[0], "fijo": _RESTAN[1], "ventas": _RESTAN[2]}
_CERCA = 0.25


class Cifra(NamedTuple):
    """Lo que un papel dice de algo."""

    papel: str
    """“1500 · Antigüedad de clientes”."""
    rubro: str
    de: tuple[str, ...]
    """Cómo se llama; el total de una sumaria, como su papel y como su área."""
    importes: tuple[float, ...]
    de_sumaria: bool
    es_total: bool


class Cotejado(NamedTuple):
    revisados: int
    diferencias: list[Diferencia]
    a_mano: list[dict[str, Any]]
    sin_leer: list[str]
    por: int
    """Por cuánto se multiplica una cifra del borrador para que quede en pesos, como van los papeles."""


def _importes(renglon: Any, completa: bool) -> tuple[float, ...]:
    """El saldo auditado, que ya lleva los ajustes; el total de una sumaria a medias todavía no lo es."""
    cifras = [c for c in renglon.celdas if c.clase == CIFRA and c.valor]
    # Junto al saldo en pesos puede ir el que tiene en dólares.
    en_pesos = [c for c in cifras if la_de(c.unidad.moneda, c.titulo) == PESOS]
    suyas = [(plano(c.titulo), float(c.valor)) for c in en_pesos or cifras]
    de_hoy = [(bool(_AUDITADO.match(titulo)), valor) for titulo, valor in suyas if not _DE_OTRO.match(titulo)]
    auditados = tuple(valor for auditado, valor in de_hoy if auditado)
    return auditados if auditados and completa else tuple(valor for auditado, valor in de_hoy if not auditado)


def _completas(dicho: Papel) -> set[str]:
    """Las hojas en que cada cuenta ya tiene su saldo auditado."""
    a_medias = set[str]()
    for renglon in dicho.renglones:
        titulos = [plano(c.titulo) for c in renglon.celdas if c.clase == CIFRA and c.valor]
        if titulos and not _TOTAL.match(plano(renglon.titulo)) and not any(map(_AUDITADO.match, titulos)):
            a_medias.add(renglon.hoja)
    return {*dicho.hojas} - a_medias


def _en_el_legajo(trabajo: Path, ejercicio: str, otras: list[dict[str, Any]]) -> dict[str, Path]:
    """La copia de cada papel que llevan las demás compus de la auditoría."""
    lugares = {
        alcance.cual(papel): str((papel.get("copia") or {}).get("lugar") or "") for papel, _ in sus_papeles(otras)
    }
    casa = indice.casa(trabajo, ejercicio) if lugares else None
    return {cual: casa / lugar for cual, lugar in lugares.items() if casa and lugar and indice.adentro(casa, lugar)}


def _cifras(
    trabajo: Path,
    ejercicio: str,
    del_ano: DelAno,
    sin_leer: list[str],
    hechos: list[dict[str, Any]] | None = None,
) -> Iterator[Cifra]:
    """En `hechos` deja los papeles de donde salen, se hayan podido leer o no."""
    otras = las_demas(trabajo, ejercicio)
    del_legajo = _en_el_legajo(trabajo, ejercicio, otras)
    for papel in como_van(trabajo, ejercicio, del_ano["papeles"], otras):
        nombre, rubro = str(papel.get("nombre", "")), str(papel.get("rubro", ""))
        # Lo que sale del mismo borrador no lo soporta; la planeación copia todos los saldos, y no prueba ninguno.
        es_de_la_columna = (
            su_nombre(nombre).temas or _DE_UN_SALDO.match(plano(nombre)) or not es_general(del_ano, rubro)
        )
        if papel.get("estado") not in HECHOS or _DE_LOS_ESTADOS.match(plano(nombre)) or not es_de_la_columna:
            continue
        if hechos is not None:
            hechos.append(papel)
        en_otra = papel.get("va_en_otra")
        archivo = del_legajo.get(alcance.cual(papel)) if en_otra else entregas.papel_de(trabajo, papel.get("corrida"))
        if archivo is None and en_otra:
            sin_leer.append(
                f"la copia de “{nombre}”, que lleva otra compu, no está en el legajo: sus cifras no se compararon"
            )
        elif archivo is None and entregas.entrego_papel(trabajo, papel.get("corrida")):
            sin_leer.append(f"el papel “{nombre}” ya no está donde se entregó: sus cifras no se compararon")
        if archivo is None or archivo.suffix.lower() not in (".xlsx", ".xlsm"):
            continue
        try:
            dicho = leer(archivo)
        except Falla:
            sin_leer.append(f"el papel “{nombre}” no se pudo leer: sus cifras no se compararon")
            continue
        completas = _completas(dicho)
        de_sumaria, area = "sumaria" in plano(nombre), avance.nombre_del_rubro(del_ano, rubro)
        for renglon in dicho.renglones:
            es_total = bool(_TOTAL.match(plano(renglon.titulo)))
            if importes := _importes(renglon, not es_total or renglon.hoja in completas):
                de = (nombre, *([area] if de_sumaria else [])) if es_total else (_CUENTA.sub("", renglon.titulo),)
                yield Cifra(f"{rubro} · {nombre}", rubro, de, importes, de_sumaria, es_total)


def _el_area(del_ano: DelAno, cifras: list[Cifra], titulo: str) -> str | None:
    """La clave del área que revisa ese renglón: lo dice su nombre, el de uno de sus papeles o lo que listan."""
    dichas = [
        *((str(uno.get("clave", "")), str(uno.get("nombre", ""))) for uno in del_ano["rubros"]),
        *((str(uno.get("rubro", "")), str(uno.get("nombre", ""))) for uno in del_ano["papeles"]),
        *((uno.rubro, de) for uno in cifras for de in uno.de),
    ]
    for igual in (es_el_mismo, son_de_lo_mismo):
        if suya := next((clave for clave, nombre in dichas if igual(titulo, nombre)), None):
            return suya
    return None


def _por_que(del_ano: DelAno, area: str | None) -> str:
    if area is None:
        return "ninguna área del alcance la revisa"
    suyos = [papel for papel in del_ano["papeles"] if str(papel.get("rubro", "")) == area]
    if any(papel.get("de_otra") for papel in suyos):
        return f"los papeles del rubro {area} los lleva otra compu del equipo"
    return f"los papeles del rubro {area} todavía no se hacen" if suyos else f"ningún papel del rubro {area} la soporta"


def _le_resta(cuenta: Cifra, restas: list[re.Pattern[str]]) -> bool:
    return any(resta.search(plano(cuenta.de[0])) for resta in restas)


def _las_que_le_restan(temas: Collection[str], adentro: list[re.Pattern[str]]) -> list[re.Pattern[str]]:
    return [resta for tema, resta in _LE_RESTA.items() if tema in temas and resta in adentro]


class _Cotejo:
    def __init__(self, trabajo: Path, ejercicio: int, estados: Estados, renglones: list[Renglon]) -> None:
        self._estados, self._ano, self._renglones = estados, ejercicio, renglones
        self._del_ano = avance.leer(trabajo, str(ejercicio))
        self._hechos: list[dict[str, Any]] = []
        self.sin_leer: list[str] = []
        self._cifras = list(_cifras(trabajo, str(ejercicio), self._del_ano, self.sin_leer, self._hechos))
        propias = (renglon.cifras[ejercicio] for renglon in estados.renglones if ejercicio in renglon.cifras)
        self._veces = escala(propias, (una for uno in self._cifras for una in uno.importes), 1 / estados.por)
        self.por = max(1, round(1 / self._veces))
        self.revisados = 0
        self.diferencias: list[Diferencia] = []
        self.a_mano: list[dict[str, Any]] = []

    def _lejos(self, importe: float, cifra: float) -> float:
        """Sin su signo: un pasivo va en negativo en su sumaria."""
        return abs(abs(importe) - abs(cifra) * self._veces)

    def _cuentas(self, papel: str) -> list[Cifra]:
        return [uno for uno in self._cifras if uno.papel == papel and not uno.es_total]

    def _adentro(self, renglon: Renglon) -> list[re.Pattern[str]]:
        """Lo que ya debe llevar restado: el borrador no lo pone aparte."""
        del_estado = [plano(uno.titulo) for uno in self._estados.renglones if uno.clase == renglon.clase]
        es_neto = _NETO.search(plano(renglon.titulo))
        return [resta for resta in _RESTAN if es_neto or not any(map(resta.search, del_estado))]

    def _ya_neta(self, cuenta: Cifra, adentro: list[re.Pattern[str]]) -> Cifra:
        """Menos las que le siguen en su sumaria y le restan: su total puede llevar también otras cosas."""
        restas = _las_que_le_restan(su_nombre(cuenta.de[0]).temas, adentro)
        if cuenta.es_total or _le_resta(cuenta, restas):
            return cuenta
        cuentas = self._cuentas(cuenta.papel)
        siguen = takewhile(lambda una: _le_resta(una, restas), cuentas[cuentas.index(cuenta) + 1 :])
        menos = sum(abs(una.importes[-1]) for una in siguen)
        return cuenta._replace(importes=(abs(cuenta.importes[-1]) - menos,)) if menos else cuenta

    def _de_su_sumaria(self, renglon: Renglon, lo_nombran: list[Cifra]) -> list[Cifra]:
        """Con una estimación o una depreciación que el borrador no pone aparte, la cuenta sola no es su saldo."""
        adentro = self._adentro(renglon)
        suyas = [uno for uno in lo_nombran if uno.de_sumaria]
        # Lo que resta en una sumaria que junta varias áreas puede ser de otra.
        total = {uno.papel: max(map(abs, uno.importes)) for uno in suyas if uno.es_total}
        netas = {papel for papel in total if any(_le_resta(una, adentro) for una in self._cuentas(papel))}

        def sin_restar(uno: Cifra) -> bool:
            # Entre los gastos, la depreciación suma: ahí ninguna cuenta pasa del total.
            return uno.papel in netas and not uno.es_total and min(map(abs, uno.importes)) > total[uno.papel]

        con_su_neta = [(uno, self._ya_neta(uno, adentro)) for uno in suyas]
        return [neta for uno, neta in con_su_neta if neta is not uno or not sin_restar(uno)]

    def _junta_cuentas(self, renglon: Renglon, mandan: list[Cifra], holgado: float, aparte: Sequence[str] = ()) -> bool:
        """
        Da lo que varias cuentas seguidas de su sumaria; entre ellas, la que se llama como él y las que le restan. `aparte`: los
        renglones que, si son una de sus cuentas, la llevan ellos.
        """
        restas = _las_que_le_restan(su_nombre(renglon.titulo).temas, self._adentro(renglon))
        for papel in {uno.papel for uno in mandan}:
            cuentas = [una for una in self._cuentas(papel) if not any(es_el_mismo(otro, una.de[0]) for otro in aparte)]
            suyas = {n for n, una in enumerate(cuentas) if es_el_mismo(renglon.titulo, una.de[0])}
            restan = {n for n, una in enumerate(cuentas) if _le_resta(una, restas)}
            for desde in range(len(cuentas)):
                for hasta, suma in enumerate(accumulate(una.importes[-1] for una in cuentas[desde:]), desde):
                    if self._lejos(renglon.cifras[self._ano], suma) > holgado:
                        continue
                    van = {*range(desde, hasta + 1)}
                    if restan <= van and (suyas & van or not suyas):
                        return True
        return False

    def _sin_razon(self, renglon: Renglon, mandan: list[Cifra], se_parece: bool, holgado: float) -> bool:
        """No es lo de su sumaria, y no porque el borrador lo reparta o lo junte de otra manera: eso se coteja a mano."""
        importe, otros = renglon.cifras[self._ano], [uno for uno in self._renglones if uno is not renglon]
        # Un préstamo va a corto y a largo plazo.
        parientes = [
            uno.cifras[self._ano]
            for uno in otros
            if (son_de_lo_mismo if uno.clase == renglon.clase else es_el_mismo)(renglon.titulo, uno.titulo)
        ]
        aparte = [
            -abs(uno.cifras[self._ano])
            if any(resta.search(plano(uno.titulo)) for resta in _RESTAN)
            else uno.cifras[self._ano]
            for uno in otros
            if uno.clase == renglon.clase
        ]
        # Los resultados acumulados pueden llevar ya el del ejercicio.
        ganado = [
            r for r in self._estados.renglones if "del ejercicio" in su_nombre(r.titulo).temas and self._ano in r.cifras
        ]
        con_ganado = "acumulados" in su_nombre(renglon.titulo).temas and all(r.clase != renglon.clase for r in ganado)
        if con_ganado:
            aparte += [signo * r.cifras[self._ano] for r in ganado for signo in (1, -1)]
        suyas = [una for uno in mandan for una in uno.importes]
        if any(self._lejos(importe + resto, una) <= holgado for resto in (sum(parientes), *aparte) for una in suyas):
            return False
        if self._junta_cuentas(renglon, mandan, holgado):
            # Si la sumaria entera es suya, le falta alguna cuenta.
            return se_parece and any(uno.es_total for uno in mandan)
        return se_parece or not (parientes or con_ganado)

    def _sin_cifras(self, area: str | None) -> str | None:
        """El papel ya hecho de un área de la que no se leyó ninguna: es un Word, o no se pudo abrir. No es que falte."""
        suyos = [str(uno["nombre"]) for uno in self._hechos if str(uno.get("rubro", "")) == area]
        return f"{area} · {max(suyos, key=lambda uno: 'sumaria' in plano(uno))}" if suyos else None

    def cotejar(self, renglon: Renglon) -> None:
        importe = renglon.cifras[self._ano]
        holgado = holgura_entre(self._estados, self._veces)
        area = _el_area(self._del_ano, self._cifras, renglon.titulo)
        lo_nombran = [uno for uno in self._cifras if any(es_el_mismo(renglon.titulo, de) for de in uno.de)]
        del_area = [uno for uno in self._cifras if uno.rubro == area]
        # Lo que dice su sumaria manda: otro papel pudo quedarse con la cifra de antes de los ajustes.
        mandan = self._de_su_sumaria(renglon, lo_nombran)
        valen = mandan or [*lo_nombran, *del_area]
        if any(self._lejos(importe, una) <= holgado for uno in valen for una in uno.importes):
            self.revisados += 1
            return
        linea = {"hoja": renglon.hoja, "linea": renglon.titulo, "columna": "importe", "importe": importe}
        cerca = min(
            ((self._lejos(importe, una), uno.papel, una) for uno in mandan or lo_nombran for una in uno.importes),
            default=None,
        )
        se_parece = cerca and (cerca[0] <= _CERCA * abs(importe) or len({uno.papel for uno in lo_nombran}) == 1)
        # Su sumaria lo trae cuenta por cuenta: el papel que se llama como él puede ser de lo que se probó, y no de todo.
        sumarias = [] if mandan else [uno for uno in del_area if uno.de_sumaria]
        aparte = {
            uno.titulo: abs(uno.cifras[self._ano])
            for uno in self._renglones
            if uno is not renglon and uno.clase == renglon.clase
        }
        # La depreciación y la amortización van juntas, o cada una en el suyo.
        restan = sum(otro for titulo, otro in aparte.items() if any(resta.search(plano(titulo)) for resta in _RESTAN))
        con_lo_aparte = cerca and any(
            self._lejos(abs(importe) + otro, cerca[2]) <= holgado for otro in (*aparte.values(), restan)
        )
        # Lo que se probó no pasa del todo: con más, al renglón le falta algo.
        le_falta = cerca and not con_lo_aparte and abs(cerca[2]) * self._veces > abs(importe)
        # Entre los gastos, la depreciación suma; a un activo no se le resta dos veces.
        por_cuentas = con_lo_aparte and "gastos" in su_nombre(renglon.titulo).temas
        por_cuentas = por_cuentas or (not le_falta and self._junta_cuentas(renglon, sumarias, holgado, [*aparte]))
        if not (mandan or del_area) and (ref := self._sin_cifras(area)):
            # Lo que diga de él el papel de otra área no es lo que dice el suyo.
            self.a_mano.append({"linea": renglon.titulo, "importe": importe, "ref": ref})
        # Lejos de su sumaria tampoco cuadra, si nada lo explica.
        elif cerca and (
            self._sin_razon(renglon, mandan, bool(se_parece), holgado) if mandan else se_parece and not por_cuentas
        ):
            _, papel, cifra = cerca
            suya = round(abs(cifra) * self._veces * (-1 if importe < 0 else 1), 2)
            cifras = {"cifra": suya, "diferencia": round(importe - suya, 2), "ref": papel}
            self.diferencias.append({"tipo": "papel", **linea, **cifras})
        elif suyos := (por_cuentas and sumarias) or lo_nombran or del_area:
            # El papel que habla de eso; si ninguno, la sumaria de su área.
            hablan = [uno for uno in suyos if any(son_de_lo_mismo(renglon.titulo, de) for de in uno.de)]
            ref = next((uno.papel for uno in hablan or suyos if uno.de_sumaria != bool(hablan)), suyos[0].papel)
            self.a_mano.append({"linea": renglon.titulo, "importe": importe, "ref": ref})
        else:
            sin_cifra = {"cifra": None, "diferencia": None, "por_que": _por_que(self._del_ano, area)}
            self.diferencias.append({"tipo": "sin_papel", **linea, **sin_cifra})


def cotejar(trabajo: Path, ejercicio: int, estados: Estados, totales: set[int]) -> Cotejado:
    """Los totales ya se sumaron: aquí van sus renglones."""
    renglones = [uno for n, uno in enumerate(estados.renglones) if n not in totales and uno.cifras.get(ejercicio)]
    cotejo = _Cotejo(trabajo, ejercicio, estados, renglones)
    for renglon in renglones:
        cotejo.cotejar(renglon)
    return Cotejado(cotejo.revisados, cotejo.diferencias, cotejo.a_mano, cotejo.sin_leer, cotejo.por)
