"""Lo que una hoja dice de cada cuenta."""

import re
from typing import Any

from expediente.nombres import plano
from fuentes.balanzas import Saldo, numero, saldo
from fuentes.balanzas.de_la_empresa.columnas import Columnas, Titulos, cuales_son
from fuentes.polizas.libro import centavos, importe

_CUENTA = re.compile(r"(\d[\d .\-]*|\d+(?:[.\-][\dA-Za-z]+)+)")
_CON_SU_NOMBRE = re.compile(r"(\d+(?:[.\-][\dA-Za-z]+)+|\d+(?: \d{3,})*)(?:\s+-)?\s+((?=.*[^\W\d]).+)")
_TOTAL = re.compile(r"(?:sub ?)?total\b|sumas?\b")

Fila = tuple[Any, ...]
Cuenta = tuple[str, str]
"""Su número y su nombre."""


def _celda(fila: Fila, n: int) -> Any:
    return fila[n] if n < len(fila) else None


def suma(saldos: list[Saldo]) -> Saldo:
    return Saldo(sum(uno.importe for uno in saldos), all(uno.se_sabe for uno in saldos))


class Hoja:
    def __init__(self, escondida: bool = False) -> None:
        self.escondida = escondida
        self.arriba: list[str] = []
        """Todo lo que va antes de su primera cuenta."""
        self.filas_de_arriba: list[Fila] = []
        self.titulos = Titulos()
        self.en = Columnas((), (), ())
        self._formas: list[tuple[re.Pattern[str], int]] = []
        """Cómo dice sus cuentas, y en qué columna, según la primera."""
        self.empieza: dict[str, int] = {}
        self.acaba: dict[str, int] = {}
        """Cada cuenta, en centavos y sin su lado, que cada sistema dice a su modo."""
        self.renglones: dict[str, int] = {}
        self.cuentas: dict[str, Saldo] = {}
        self.veces: dict[str, list[Saldo]] = {}
        """Lo que dice de cada una en cada renglón."""
        self.nombres: dict[str, str] = {}
        self.sin_entender: dict[str, str] = {}
        """De cada cuenta, lo que dice donde va su saldo, y no es una cifra: de ella no se sabe nada."""
        self.escondidas: set[str] = set()

    def leer_titulo(self, fila: Fila) -> None:
        self.arriba += [str(celda) for celda in fila if celda is not None]
        self.filas_de_arriba.append(fila)
        self.titulos.leer(fila)
        self.en = self.titulos.en

    def su_cuenta(self, fila: Fila) -> Cuenta | None:
        """None, si no es el renglón de una."""
        # Sin ningún importe es el número de una página: “2” no junta a todas las del pasivo.
        if all(_celda(fila, n) in (None, "") for n in self.titulos.importes):
            return None
        salen = self.titulos.salen
        columnas = [n for campo in ("cuenta", "codigo") for n in sorted(salen[campo], reverse=True)]
        for forma, columna in self._formas or [(forma, n) for forma in (_CUENTA, _CON_SU_NOMBRE) for n in columnas]:
            dicha = _celda(fila, columna)
            escrita = (f"{dicha:.15g}" if isinstance(dicha, float) else str(dicha or "")).strip()
            if suya := forma.fullmatch(escrita):
                self._formas = self._formas or [(una, columna) for una in dict.fromkeys((_CUENTA, forma))]
                # Entre «Código» y «Cuenta», la segunda es su nombre.
                aparte = _celda(fila, max(salen["nombre"] or salen["cuenta"] - {columna}, default=len(fila)))
                return suya[1], str(suya[2] if forma is _CON_SU_NOMBRE else aparte or "")
        return None

    def _es_detalle(self, fila: Fila) -> bool:
        """Con su subcuenta en otra columna, que Excel deja sin sus ceros."""
        return any(str(_celda(fila, n) or "").strip(" 0") for n in self.titulos.salen["subcuenta"])

    def _hasta_donde_va(self, filas: list[Fila]) -> Columnas:
        """De varios meses, uno junto a otro, los que todavía no llegan vienen vacíos o en cero."""

        def trae(columnas: tuple[int, ...]) -> bool:
            return any(centavos(_celda(fila, n)) for fila in filas for n in columnas)

        importes, en = self.titulos.importes, self.titulos.en
        while en.final and not trae(en.final):
            if trae(en.movimientos):
                return Columnas((), (), ())  # Son fórmulas que nadie ha calculado: no se sabe cuánto dan.
            importes = {n: uno for n, uno in importes.items() if n not in en.final + en.movimientos}
            en = cuales_son(importes)
        return en

    def leer_cuentas(self, filas: dict[int, tuple[Cuenta, Fila]]) -> None:
        """Por su renglón. Hay sistemas que en su columna ponen todo lo acreedor en negativo, y otros, los abonos."""
        en = self._hasta_donde_va([fila for _, fila in filas.values()])
        if not en.final:
            return
        self.en = en

        def en_negativo(columnas: tuple[int, ...]) -> bool:
            return sum(centavos(_celda(fila, n)) for _, fila in filas.values() for n in columnas[1:]) < 0

        signos = 1 if en_negativo(en.final) else -1, -1 if en_negativo(en.movimientos) else 1
        con_su_total = {cuenta for (cuenta, _), fila in filas.values() if not self._es_detalle(fila)}
        for n_fila, (suya, fila) in filas.items():
            if suya[0] not in con_su_total or not self._es_detalle(fila):
                self._renglon(n_fila, suya, fila, *signos)
        for suyas in (self.cuentas, self.veces, self.empieza, self.acaba, self.renglones):
            for cuenta in self.sin_entender:
                suyas.pop(cuenta, None)

    def _renglon(self, n_fila: int, suya: Cuenta, fila: Fila, lo_acreedor: int, los_abonos: int) -> None:
        def cifra(columnas: tuple[int, ...]) -> int:
            return sum(signo * centavos(_celda(fila, n)) for signo, n in zip((1, lo_acreedor), columnas, strict=False))

        def no_es_cifra(columnas: tuple[int, ...]) -> str:
            return next((str(_celda(fila, n)).strip() for n in columnas if importe(_celda(fila, n)) is None), "")

        cuenta, nombre = suya
        if dicho := no_es_cifra(self.en.final):
            self.sin_entender.setdefault(numero(cuenta), dicho)
        inicial, final = cifra(self.en.inicial), cifra(self.en.final)
        cargos, abonos = cifra(self.en.movimientos[:1]), los_abonos * cifra(self.en.movimientos[1:])
        suyo = Saldo(final, True) if len(self.en.final) > 1 else saldo(inicial, cargos, abonos, final)
        if len(self.en.final) == 1 and no_es_cifra(self.en.inicial + self.en.movimientos):
            suyo = Saldo(final, False)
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
        self.cuentas[numero(cuenta)] = suma([self.cuentas.get(numero(cuenta), Saldo(0, True)), suyo])
        self.nombres[numero(cuenta)] = " ".join(f"{cuenta} {nombre}".split())
