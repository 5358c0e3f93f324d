"""Las balanzas que la empresa le dio al despacho: sus libros de Excel, con el mes en su nombre, en su hoja o en su título.

Cada sistema contable pone otros títulos. Unos traen el saldo en una columna, y otros en dos: lo deudor y lo acreedor.
"""

import os
import re
from collections.abc import Container, Iterable, Iterator, Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any, NamedTuple
from zipfile import BadZipFile

from cimientos.formato.abrir import para_leer
from equipo.entre_compus.papeles import las_demas
from expediente import Falla, alta, apartados, filtro, grupo
from expediente.dias import meses_en
from expediente.nombres import DE_SOCIEDAD, misma_empresa, palabras, plano
from fuentes.balanzas import Balanza, Saldo, numero, saldo
from fuentes.polizas.libro import centavos, titulo

NO_ES = ("dictaminad", "comparativ", "ajustad", "presupuest", "analitic", "sumaria")
ANTES = 40
"""En cuántos renglones tienen que salir los títulos."""
TITULOS = {
    "cuenta": re.compile(r"(?:(?:no?|num|numero|codigo) (?:de (?:la )?)?)?(?:cuenta|cta)(?: contable| no| (?:de )?mayor)?"),
    # Junto a «Cuenta», puede ser otra cosa; o la cuenta, y lo otro, su nombre.
    "codigo": re.compile("codigo|clave"),
    "subcuenta": re.compile(r"(?:sub ?)+cuenta|s+ ?cta"),
    "nombre": re.compile("(?:nombre|descripcion)(?: de(?: la)?)?(?: cuenta)?|concepto"),
}
# Con qué palabras se dice de cuándo es un importe. Una columna que lleva otras, como “Saldo promedio”, es otra cosa.
_DE_CUANDO = {
    "inicial": {"inicial", "iniciales", "ini", "anterior", "anteriores", "ant"},
    "final": {"final", "finales", "fin", "actual", "actuales", "act", "nuevo", "nuevos"},
    "movimientos": {"movimiento", "movimientos", "cargo", "cargos", "abono", "abonos", "debitos", "creditos"},
    "saldo": {"saldo", "saldos", "deudor", "deudora", "deudores", "acreedor", "acreedora", "acreedores"},
    "": {"debe", "haber"},
}
_DEBE = {"debe", "cargo", "cargos", "debitos", "deudor", "deudora", "deudores"}
_HABER = {"haber", "abono", "abonos", "creditos", "acreedor", "acreedora", "acreedores"}
_CONOCIDAS = {"del", "mes", "periodo", "m", "n", "mn", "mxn", "pesos"}.union(*_DE_CUANDO.values())
# En una hoja de trabajo van junto al saldo, con su «Debe» y su «Haber», y no son los movimientos del mes.
_NO_SON_DEL_MES = re.compile(r"(?:(?:asientos?|polizas?|saldos?)(?: de)? )?(?:ajust|reclasific|acumulad)")
# Como lo escriben otros: “S. Inicial”, “Sdo. final”, “Saldo acumulado”.
_SALDO = re.compile(r"\bs(?= (?:ini|fin|ant|act))|\bsdos?\b|\bsaldos? acumulados?\b")
_SALDO_AL = re.compile(r"saldos?(?: final(?:es)?)?(?: al? \d.*)? 20\d\d")
_CUENTA = re.compile(r"(\d[\d .\-]*|\d+(?:[.\-][\dA-Za-z]+)+)")
_CON_SU_NOMBRE = re.compile(r"(\d+(?:[.\-][\dA-Za-z]+)+|\d+(?: \d{3,})*)(?:\s+-)?\s+((?=.*[^\W\d]).+)")
_CIFRA = re.compile(r"[-$(]*\d[\d.,)]*")
_TOTAL = re.compile(r"(?:sub ?)?total\b|sumas?\b")
_ANO = re.compile(r"(?<!\d)20\d\d")
_SE_IMPRIMIO = re.compile(
    r"\b(?:fecha(?: y hora)?(?: de (?:impresion|emision|elaboracion))?|(?:impres|emitid|generad)[oa](?: el)?) ?:? ?"
    r"\d\d?(?:[/-]| de )\w+\.?(?:[/-]| del? )20\d\d"
)
_OTRA_MONEDA = re.compile(r"\b(?:usd|dolar(?:es)?|dollars?|dlls?|euros?|miles de|en miles)\b|\bus\$")
_PESOS = re.compile(r"(?<!miles de )\b(?:mxn|pesos|moneda nacional)\b")


def buscar(trabajo: Path, ejercicio: str, tipos: tuple[str, ...] = (".xlsx", ".xlsm")) -> list[Path]:
    """Primero las de la carpeta del equipo: de un mismo mes vale la que se lee al último, la del cliente."""
    espejos = alta.leer(trabajo)["ejercicios"].get(ejercicio, {}).get("espejos", {})
    halladas, no_llegan = [], {*filtro.no_llegan(trabajo)}
    for copia in filter(None, map(espejos.get, ("equipo", "cliente"))):
        suyas = [
            Path(casa, nombre)
            for casa, _, nombres in os.walk(Path(copia, "archivos"))
            for nombre in nombres
            if _parece(nombre, tipos) and os.path.join(casa, nombre) not in no_llegan
        ]
        halladas += sorted(suyas, key=lambda ruta: (ruta.stat().st_mtime_ns, ruta))
    return halladas


def sin_abrir(trabajo: Path, ejercicio: str) -> set[str]:
    """Los meses que dio de otro modo: en PDF, en texto, en un Excel antiguo o en dólares."""
    de_su_nombre = _en_su_nombre(trabajo)
    en_dolares = (una for una in buscar(trabajo, ejercicio) if not _en_pesos(de_su_nombre, una.stem))
    otras = [*buscar(trabajo, ejercicio, (".xls", ".xlsb", ".csv", ".txt", ".pdf")), *en_dolares]
    suyas = (_el_mes(ejercicio, una.stem, una.parent.name) for una in otras)
    return {mes for mes in suyas if mes}


def _parece(nombre: str, tipos: tuple[str, ...]) -> bool:
    dicho = plano(nombre)
    return "balanza" in dicho and dicho.endswith(tipos) and not _es_otra_cosa(nombre)


def _es_otra_cosa(nombre: str) -> bool:
    return any(uno in plano(nombre) for uno in NO_ES)


def _el_mes(ejercicio: str, *dichos: str) -> str | None:
    """El último que diga el primero que lo diga, si es de ese año: «del 1 de enero al 31 de marzo de 2026» es marzo."""
    suyos = [plano(uno).replace("_", " ") for uno in dichos]
    anos = next((hallados for uno in suyos if (hallados := _ANO.findall(uno))), None)
    if not anos or anos[-1] != ejercicio:
        return None
    for uno in suyos:
        if meses := meses_en(uno):
            return meses[-1]
    return None


def _su_periodo(ejercicio: str, arriba: list[str]) -> str:
    """Sin el día en que se imprimió, salvo que no diga otro: la de diciembre se saca en enero."""
    dicho = plano(" ".join(arriba))
    sin_el_dia = _SE_IMPRIMIO.sub(" ", dicho)
    if not (meses := meses_en(sin_el_dia)):
        return dicho
    if _ANO.search(sin_el_dia) or not (impresa := _SE_IMPRIMIO.search(dicho)):
        return sin_el_dia
    # Si sólo dice su mes, es el último que hubo antes de imprimirla. La pudieron sacar años después: eso lo dice su carpeta.
    ano = int(impresa[0][-4:]) - any(mes < meses[-1] for mes in meses_en(impresa[0]))
    return f"{sin_el_dia} de {ano}" if ano <= int(ejercicio) else sin_el_dia


def _en_su_nombre(trabajo: Path) -> frozenset[str]:
    """“Euro Partes, S.A. de C.V.” no dice en qué moneda va."""
    suya = alta.leer(trabajo)
    return frozenset(una for campo in ("empresa", "identidad") for una in palabras(suya.get(campo) or "") if _OTRA_MONEDA.fullmatch(una))


def _en_pesos(de_su_nombre: frozenset[str], *dichos: str) -> bool:
    """Lo decide el primero que diga una sola moneda; si nadie la dice, va en pesos."""
    for dicho in dichos:
        uno = re.sub(r"[^\W_]+", lambda una: "" if una[0] in de_su_nombre else una[0], plano(dicho)).replace("_", " ")
        otra, pesos = bool(_OTRA_MONEDA.search(uno)), bool(_PESOS.search(uno))
        if otra != pesos:
            return pesos
    return True


class _Importe(NamedTuple):
    """Lo que dice una columna: de cuándo es y, si va en dos, de qué lado."""

    cuando: str
    lado: int = 0


def _lado(dicho: str) -> int:
    suyas = {*dicho.split()}
    return bool(suyas & _DEBE) - bool(suyas & _HABER)


def _importe(dicho: str, encima: str) -> _Importe | None:
    """`encima`, el título que junta a varias: “Saldo inicial”, sobre “Deudor” y “Acreedor”."""
    suyas, de_encima = {*dicho.split()}, {*encima.split()}
    if _NO_SON_DEL_MES.match(encima) or _OTRA_MONEDA.search(encima) or not suyas <= _CONOCIDAS:
        return None
    juntas = suyas | de_encima if de_encima <= _CONOCIDAS and not suyas & _DE_CUANDO["movimientos"] else suyas
    lado = _lado(dicho)
    if not lado and dicho not in ("inicial", "final", "movimientos") and not juntas & {"saldo", "saldos"}:
        return None  # «Actual», solo, puede ser de un presupuesto.
    return next((_Importe(cual, lado) for cual, palabras in _DE_CUANDO.items() if juntas & palabras), None)


def _dicho(celda: Any) -> str:
    """Un título, en sus palabras."""
    return _SALDO.sub("saldo", " ".join(re.findall(r"\w+|%", titulo(celda))))


def _con_su_dia(dichos: list[str]) -> list[str]:
    """“Saldo al 28/02/2026” y “Saldo al 31/03/2026”: el final es el último, si ninguna otra columna dice serlo."""
    dias = {n: (_ANO.findall(dicho)[-1], *meses_en(dicho)) for n, dicho in enumerate(dichos) if _SALDO_AL.fullmatch(dicho)}
    otro = any("saldo" in dicho and {*dicho.split()} <= _CONOCIDAS - _DE_CUANDO["inicial"] for dicho in dichos)
    final = None if otro else max(dias.values(), default=None)
    return [f"saldo {'final' if dias[n] == final else 'inicial'}" if n in dias else dicho for n, dicho in enumerate(dichos)]


class _Columnas(NamedTuple):
    """Un saldo va en una, o en dos: lo deudor y lo acreedor."""

    inicial: tuple[int, ...]
    movimientos: tuple[int, ...]
    final: tuple[int, ...]


def _juntas(importes: dict[int, _Importe]) -> Iterator[tuple[str, tuple[int, ...]]]:
    """Cada importe con su columna o con las dos, primero la de lo deudor."""
    suyos = sorted(importes.items())
    while suyos:
        n, (cuando, lado) = suyos.pop(0)
        if not lado:
            yield cuando, (n,)
        elif suyos and suyos[0][1] == (cuando, -lado):
            yield cuando, (n, suyos.pop(0)[0])[::lado]


def _columnas(importes: dict[int, _Importe]) -> _Columnas:
    """De la que no dice de cuándo es, como «Deudor», «Debe» o «Saldo», lo dice su lugar."""
    juntas = [*_juntas(importes)]

    def las_de(*cuales: str) -> list[tuple[int, ...]]:
        return [suyas for cual, suyas in juntas if cual in cuales]

    if [cual for cual, _ in juntas] == ["", "", ""]:
        return _Columnas(*las_de(""))
    movimientos = las_de("movimientos", "")
    if [cual for cual, _ in juntas] == ["inicial", "saldo", "final"]:
        movimientos = [suyas for suyas in las_de("saldo") if len(suyas) > 1]
    saldos = [suyas for suyas in las_de("inicial", "saldo", "final") if suyas not in movimientos]
    sin_decir = [suyas for suyas in las_de("saldo") if suyas in saldos]
    # De varios meses, uno junto a otro, el último. Hay sistemas que ponen los dos saldos y después los movimientos.
    despues = [suyas for suyas in sin_decir if not movimientos or suyas > movimientos[0]]
    final = next(reversed(las_de("final") or despues or (sin_decir if len(saldos) > 1 else [])), ())
    suyos = next((suyas for suyas in reversed(movimientos) if suyas < final), next(reversed(movimientos), ()))
    antes = [suyas for suyas in saldos if suyas != final and suyas < (suyos or final)]
    return _Columnas(next(reversed(antes), ()), suyos, final)


class Hoja:
    """Sus títulos pueden venir en dos renglones."""

    def __init__(self) -> None:
        self.salen: dict[str, set[int]] = {campo: set() for campo in TITULOS}
        """En qué columnas sale cada título, en el último renglón que lo dice."""
        self.importes: dict[int, _Importe] = {}
        self.de_encima: dict[int, _Importe] = {}
        """Los que dijo el renglón de antes."""
        self.encima: dict[int, str] = {}
        """El renglón de antes: un título puede juntar a varios."""
        self.en = _Columnas((), (), ())
        self.formas: list[tuple[re.Pattern[str], int]] = []
        """Cómo dice sus cuentas, y en qué columna, según la primera."""
        self.titulos: dict[int, str] = {}
        """Como los dice, por su columna."""
        self.empieza: dict[str, int] = {}
        self.acaba: dict[str, int] = {}
        """Cada cuenta, en centavos y sin su lado, que cada sistema dice a su modo."""
        self.renglones: dict[str, int] = {}
        self.arriba: list[str] = []
        self.cuentas: dict[str, Saldo] = {}
        self.veces: dict[str, list[Saldo]] = {}
        """Lo que dice de cada una en cada renglón."""
        self.nombres: dict[str, str] = {}

    def sirve(self) -> bool:
        """Con el activo junto al pasivo, son dos tablas: leer una sola diría que falta la otra."""
        de_la_cuenta, importes = self.salen["cuenta"] or self.salen["codigo"], sorted(self.importes)
        son_dos = bool(importes) and len(de_la_cuenta) > 1 and importes[0] < max(de_la_cuenta) < importes[-1]
        return bool(de_la_cuenta and self.en.final) and not son_dos

    def _los_de_encima(self, dichos: list[str], de_la_cuenta: set[int]) -> list[str]:
        """El título que junta a varias está sobre la primera, o al centro: sobre la segunda de las dos que junta."""
        suyos, encima, abre = list[str](), "", False
        for n, dicho in enumerate(dichos):
            abre = not abre and bool(_lado(dicho)) and _lado(dicho) == -_lado("".join(dichos[n + 1 : n + 2]))
            al_centro = self.encima.get(n + 1) if abre else ""
            encima = (self.encima.get(n) or al_centro or encima) if dicho and n not in de_la_cuenta else ""
            suyos.append(encima)
        return suyos

    def _con_su_saldo(self, dichos: list[str]) -> Iterator[str]:
        """Bajo “Saldo final”, “2026” y “2025”."""
        encima = ""
        for n, dicho in enumerate(dichos):
            encima = self.encima.get(n) or encima
            yield f"{encima} {dicho}" if encima.startswith("saldo") and _ANO.fullmatch(dicho) else dicho

    def titulo(self, fila: tuple[Any, ...]) -> None:
        dichos = _con_su_dia([*self._con_su_saldo([*map(_dicho, fila)])])
        self.arriba += [str(celda) for celda in fila if celda is not None]
        if not any(dichos):
            return
        salen = {campo: {n for n, dicho in enumerate(dichos) if forma.fullmatch(dicho)} for campo, forma in TITULOS.items()}
        self.salen.update({campo: suyas for campo, suyas in salen.items() if suyas})
        de_la_cuenta = set[int]().union(*self.salen.values())
        encima, importes = self._los_de_encima(dichos, de_la_cuenta), dict[int, _Importe]()
        for n, dicho in enumerate(dichos):
            # “Saldo final: 12,000”, arriba de la tabla, no es el título de una columna.
            if dicho and not _CIFRA.fullmatch(str(_celda(fila, n + 1))) and (suyo := _importe(dicho, encima[n])):
                importes[n] = suyo
        ya = self.de_encima if salen["cuenta"] or salen["codigo"] else self.importes
        self.importes = {n: uno for n, uno in {**ya, **importes}.items() if n not in de_la_cuenta}
        self.encima, self.de_encima = dict(enumerate(dichos)), importes
        self.en = _columnas(self.importes)
        if importes or any(salen.values()):
            self.titulos.update({n: " ".join(str(celda).split()) for n, celda in enumerate(fila) if celda is not None})

    def su_cuenta(self, fila: tuple[Any, ...]) -> tuple[str, str] | None:
        """Su número y su nombre; None, si no es el renglón de una."""
        # Sin ningún importe es el número de una página: “2” no junta a todas las del pasivo.
        if all(_celda(fila, n) in (None, "") for n in self.importes):
            return None
        columnas = [n for campo in ("cuenta", "codigo") for n in sorted(self.salen[campo], reverse=True)]
        for forma, columna in self.formas or [(forma, n) for forma in (_CUENTA, _CON_SU_NOMBRE) for n in columnas]:
            dicha = _celda(fila, columna)
            escrita = (f"{dicha:.15g}" if isinstance(dicha, float) else str(dicha or "")).strip()
            if suya := forma.fullmatch(escrita):
                self.formas = self.formas or [(una, columna) for una in dict.fromkeys((_CUENTA, forma))]
                # Entre «Código» y «Cuenta», la segunda es su nombre.
                aparte = _celda(fila, max(self.salen["nombre"] or self.salen["cuenta"] - {columna}, default=len(fila)))
                return suya[1], str(suya[2] if forma is _CON_SU_NOMBRE else aparte or "")
        return None

    def _es_detalle(self, fila: tuple[Any, ...]) -> bool:
        """Con su subcuenta en otra columna, que Excel deja sin sus ceros."""
        return any(str(_celda(fila, n) or "").strip(" 0") for n in self.salen["subcuenta"])

    def _hasta_donde_va(self, filas: list[tuple[Any, ...]]) -> _Columnas:
        """De varios meses, uno junto a otro, los que todavía no llegan vienen vacíos o en cero."""

        def trae(columnas: tuple[int, ...]) -> bool:
            return any(centavos(_celda(fila, n)) for fila in filas for n in columnas)

        importes, en = self.importes, self.en
        while en.final and not trae(en.final):
            if trae(en.movimientos):
                return _Columnas((), (), ())  # Son fórmulas que nadie ha calculado: no se sabe cuánto dan.
            importes = {n: uno for n, uno in importes.items() if n not in en.final + en.movimientos}
            en = _columnas(importes)
        return en

    def renglones_de(self, filas: dict[int, tuple[tuple[str, str], tuple[Any, ...]]]) -> None:
        """Los de todas sus cuentas. Hay sistemas que en su columna ponen todo lo acreedor en negativo, y otros, los abonos."""
        en = self._hasta_donde_va([fila for _, fila in filas.values()])
        if not en.final:
            return
        self.en = en

        def en_negativo(columnas: tuple[int, ...]) -> bool:
            return sum(centavos(_celda(fila, n)) for _, fila in filas.values() for n in columnas[1:]) < 0

        signos = 1 if en_negativo(self.en.final) else -1, -1 if en_negativo(self.en.movimientos) else 1
        con_su_total = {cuenta for (cuenta, _), fila in filas.values() if not self._es_detalle(fila)}
        for n_fila, (suya, fila) in filas.items():
            if suya[0] not in con_su_total or not self._es_detalle(fila):
                self._renglon(n_fila, suya, fila, *signos)

    def _renglon(self, n_fila: int, suya: tuple[str, str], fila: tuple[Any, ...], lo_acreedor: int, los_abonos: int) -> None:
        def cifra(columnas: tuple[int, ...]) -> int:
            return sum(signo * centavos(_celda(fila, n)) for signo, n in zip((1, lo_acreedor), columnas, strict=False))

        cuenta, nombre = suya
        inicial, final = cifra(self.en.inicial), cifra(self.en.final)
        cargos, abonos = cifra(self.en.movimientos[:1]), los_abonos * cifra(self.en.movimientos[1:])
        suyo = Saldo(final, True) if len(self.en.final) > 1 else saldo(inicial, cargos, abonos, final)
        self.veces.setdefault(numero(cuenta), []).append(suyo)
        if numero(cuenta) in self.cuentas and _TOTAL.match(plano(nombre)):
            return  # Al acabar su detalle, la de mayor sale otra vez.
        if numero(cuenta) in self.cuentas:
            # De una repetida no se sabe cuál sigue de la de antes.
            self.empieza.pop(numero(cuenta), None)
            self.acaba.pop(numero(cuenta), None)
        else:
            self.acaba[numero(cuenta)], self.renglones[numero(cuenta)] = abs(suyo.importe), n_fila
            if self.en.inicial:
                self.empieza[numero(cuenta)] = abs(inicial)
        self.cuentas[numero(cuenta)] = _suma([self.cuentas.get(numero(cuenta), Saldo(0, True)), suyo])
        self.nombres[numero(cuenta)] = " ".join(f"{cuenta} {nombre}".split())


def _suma(saldos: list[Saldo]) -> Saldo:
    return Saldo(sum(uno.importe for uno in saldos), all(uno.se_sabe for uno in saldos))


def _celda(fila: tuple[Any, ...], n: int) -> Any:
    return fila[n] if n < len(fila) else None


def _hojas(ruta: Path) -> Iterator[tuple[str, Hoja]]:
    try:
        libro = para_leer(ruta)
    except (BadZipFile, KeyError, OSError, ValueError) as error:
        raise Falla(f"“{ruta.name}” no se pudo leer.") from error
    try:
        for hoja in libro.worksheets:
            suya, filas = Hoja(), dict[int, tuple[tuple[str, str], tuple[Any, ...]]]()
            for n, fila in enumerate(hoja.iter_rows(values_only=True)):
                if suya.sirve() and (cuenta := suya.su_cuenta(fila)):
                    filas[n + 1] = cuenta, fila
                elif not filas:
                    if n > ANTES:
                        break
                    suya.titulo(fila)
            suya.renglones_de(filas)
            if filas:
                yield hoja.title, suya
    finally:
        libro.close()


class Hallada(NamedTuple):
    ruta: Path
    mes: str
    titulo: str
    """El de su hoja."""
    hoja: Hoja
    de_su_nombre: frozenset[str] = frozenset()

    def en_pesos(self) -> bool:
        """Una columna que no se lee puede ir en otra moneda: “Saldo en USD”, junto al saldo."""
        leidas = {n for suyas in self.hoja.en for n in suyas}
        otras = {dicho for n, dicho in self.hoja.titulos.items() if n not in leidas}
        arriba = " ".join(uno for uno in self.hoja.arriba if " ".join(uno.split()) not in otras)
        return _en_pesos(self.de_su_nombre, self.titulo, arriba, self.ruta.stem)

    def cuanto_dice(self) -> tuple[bool, bool, int, bool, int]:
        """La balanza es la hoja que más dice: en su libro van también la ya ajustada, el análisis de una cuenta o los clientes."""
        suya = self.hoja
        return self.en_pesos(), not _es_otra_cosa(self.titulo), sum(map(bool, suya.en)), bool(suya.salen["cuenta"]), len(suya.cuentas)

    def es_anexo(self, de: "Hallada") -> bool:
        con_cuentas = [bool(una.hoja.salen["cuenta"]) for una in (self, de)]
        son_las_mismas = not de.hoja.cuentas or self.hoja.cuentas.keys() <= de.hoja.cuentas.keys()
        return (son_las_mismas and self.cuanto_dice() < de.cuanto_dice()) or con_cuentas == [False, True]


def _sin_sociedad(nombre: object) -> str:
    return f" {' '.join(una for una in palabras(nombre) if una not in DE_SOCIEDAD)} "


def _de_esta_empresa(trabajo: Path, ejercicio: str, halladas: list[Hallada]) -> list[Hallada]:
    """En la carpeta de un grupo están también las de las otras. Un título distinto del nuestro sólo cuenta si del mes hay otra."""
    suya = alta.leer(trabajo)
    nuestros = [nombre for nombre in (suya.get("empresa"), suya.get("identidad")) if nombre]
    otras = [_sin_sociedad(una) for una in grupo.empresas(trabajo, ejercicio, las_demas(trabajo, ejercicio))]
    otras = [otra for otra in otras if otra.strip() and not any(otra in _sin_sociedad(nombre) for nombre in nuestros)]

    def es_de_un_componente(una: Hallada) -> bool:
        dichos = map(_sin_sociedad, (*una.hoja.arriba, una.titulo, una.ruta.stem, una.ruta.parent.name))
        return any(otra in dicho for dicho in dichos for otra in otras)

    def dice_otra(una: Hallada) -> bool:
        empresas = [dicho for dicho in una.hoja.arriba if palabras(dicho)[-1:] in (["cv"], ["sc"], ["ac"], ["rl"])]
        return bool(empresas) and not any(misma_empresa(dicha, nombre) for dicha in empresas for nombre in nuestros)

    quedan = [una for una in halladas if not es_de_un_componente(una)]
    con_la_nuestra = {una.mes for una in quedan if not dice_otra(una)}
    return [una for una in quedan if una.mes not in con_la_nuestra or not dice_otra(una)]


def como_vienen(trabajo: Path, ejercicio: str, rutas: Iterable[Path]) -> list[Hallada]:
    suyas = _de_esta_empresa(trabajo, ejercicio, [*_todas(trabajo, ejercicio, rutas)])
    de_cada_libro: dict[tuple[Path, str], Hallada] = {}
    for una in suyas:
        antes = de_cada_libro.setdefault((una.ruta, una.mes), una)
        de_cada_libro[una.ruta, una.mes] = max(una, antes, key=Hallada.cuanto_dice)
    return [una for una in suyas if una.hoja.cuentas and not una.es_anexo(de_cada_libro[una.ruta, una.mes])]


def _todas(trabajo: Path, ejercicio: str, rutas: Iterable[Path]) -> Iterator[Hallada]:
    """Sus nombres le llegan al asistente: el libro que le da instrucciones se aparta."""
    de_su_nombre = _en_su_nombre(trabajo)
    for ruta in rutas:
        try:
            ya_se_usa = apartados.exigir_que_se_use(trabajo, ruta)
            hojas = [*_hojas(ruta)]
            if not ya_se_usa:
                dichos = (uno for _, hoja in hojas for uno in (*hoja.nombres.values(), *hoja.titulos.values()))
                apartados.apartar_si_le_habla(trabajo, ruta, dichos)
        except Exception:  # Una dañada falla de muchas maneras, y las demás sí se leen.
            continue
        for titulo, hoja in hojas:
            mes = _el_mes(ejercicio, titulo, ruta.stem, _su_periodo(ejercicio, hoja.arriba), ruta.parent.name)
            if mes:
                yield Hallada(ruta, mes, titulo, hoja, de_su_nombre)


def sin_entender(ejercicio: str, rutas: Iterable[Path], dio: Container[str]) -> set[str]:
    """Los meses que dio en un libro del que no se sabe cuál es su saldo."""
    hallados = set[str]()
    for ruta in rutas:
        mes = _el_mes(ejercicio, ruta.stem, ruta.parent.name)
        if mes and mes not in dio:
            with suppress(Exception):  # De uno dañado ya se dice que no se abre.
                suyas = [Hallada(ruta, mes, *una) for una in _hojas(ruta)]
                if not suyas or not max(suyas, key=Hallada.cuanto_dice).hoja.cuentas:
                    hallados.add(mes)
    return hallados


def _de_otros_modos(hojas: list[Hoja]) -> tuple[Mapping[str, Saldo], ...]:
    """De cada cuenta, la suma de sus renglones, el último o el primero; de todas esas hojas juntas."""

    def leidas(cuales: slice) -> Mapping[str, Saldo]:
        de_cada_una = [{cuenta: _suma(veces[cuales]) for cuenta, veces in una.veces.items()} for una in hojas]
        cuentas = {cuenta: None for una in de_cada_una for cuenta in una}
        return {cuenta: _suma([una[cuenta] for una in de_cada_una if cuenta in una]) for cuenta in cuentas}

    return leidas(slice(None)), leidas(slice(-1, None)), leidas(slice(1))


def leer(trabajo: Path, ejercicio: str, rutas: Iterable[Path]) -> dict[str, Balanza]:
    """La de cada mes («03»). Al SAT se le manda en pesos: la que va en dólares, como la pide una matriz de fuera, no se compara."""
    de_cada_mes: dict[str, list[Hallada]] = {}
    for una in como_vienen(trabajo, ejercicio, rutas):
        if una.en_pesos():
            antes = de_cada_mes.get(una.mes, [])
            de_cada_mes[una.mes] = [*(otra for otra in antes if otra.ruta == una.ruta), una]
    return {mes: _balanza(suyas) for mes, suyas in de_cada_mes.items()}


def _balanza(suyas: list[Hallada]) -> Balanza:
    """De un libro."""
    cuentas, nombres = dict[str, Saldo](), dict[str, str]()
    for hoja in (una.hoja for una in suyas):
        # Con otras cuentas, es la misma que sigue en otra hoja.
        sigue = hoja.cuentas.keys().isdisjoint(cuentas)
        cuentas = {**(cuentas if sigue else {}), **hoja.cuentas}
        nombres |= hoja.nombres
    hojas = [una.hoja for una in suyas]
    sueltas = tuple(_de_otros_modos([una]) for una in hojas) if len(hojas) > 1 else ()
    return Balanza(suyas[0].ruta, cuentas, nombres, otras=_de_otros_modos(hojas), hojas=sueltas)
