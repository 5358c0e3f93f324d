"""Cuánto suma cada póliza por las señales que trae, hasta 100 (NIA 240, párrafo 33). Se comparan todas las del año entre sí.

Los pesos son los de `puntaje_polizas.json`, con los que ponga el despacho encima.
"""

import json
from collections import Counter, defaultdict
from collections.abc import Callable, Iterable
from datetime import date, time, timedelta
from pathlib import Path
from statistics import median
from typing import Any, NamedTuple

from cimientos import PLUGIN
from expediente import politicas
from expediente.nombres import plano
from fuentes.polizas import Poliza

TOPE = 100
CIERRE = 10
ULTIMOS = 5
YA_CERRADO = 10
SE_DESHACE = 45
"""Días: los del final del periodo, los de sus ajustes, cuándo ya se había cerrado y en cuánto se revierte."""
# Con menos no se sabe qué es lo normal.
BASTANTES = 50
DE_UNA_CUENTA = 20
REDONDO = 10_000_00
CHICO = 10_000_00
ATIPICO = 20
PUENTE = (
    "puente",
    "transitoria",
    "por identificar",
    "por aclarar",
    "por aplicar",
    "en transito",
    "suspense",
    "clearing",
)
EFECTIVO = ("caja", "banco", "inversiones temporales", "fondo fijo", "cash", "bank account")


class Pesos(NamedTuple):
    senales: dict[str, int]
    alto: int
    del_despacho: dict[str, Any] | None
    """Quién los puso y cuándo; None si son los de Varemo."""


class Puntuada(NamedTuple):
    poliza: Poliza
    puntaje: int
    senales: dict[str, int]
    """Lo que vale cada una, la que más suma primero."""
    del_cierre: bool = False
    """De las que la norma pide revisar, aunque el despacho no les dé puntos."""

    @property
    def por_que(self) -> str:
        from dudas.cliente.palabras import enumerar

        if not self.senales:
            return ""
        return f"{self.puntaje} de {TOPE}: {enumerar([f'{senal} ({peso})' for senal, peso in self.senales.items()])}"


def _entero(valor: Any, de: int) -> bool:
    return isinstance(valor, int) and not isinstance(valor, bool) and de <= valor <= TOPE


def pesos(trabajo: Path) -> Pesos:
    varemo = json.loads(Path(PLUGIN, "puntaje_polizas.json").read_text(encoding="utf-8"))
    senales = {una["senal"]: una["peso"] for una in varemo["senales"]}
    reglas = politicas.leer(trabajo)
    suyos = reglas.get("puntaje")
    if not isinstance(suyos, dict):
        return Pesos(senales, varemo["alto"], None)
    dichos = suyos.get("pesos")
    pares = dichos.items() if isinstance(dichos, dict) else ()
    propios = {senal: peso for senal, peso in pares if senal in senales and _entero(peso, 0)}
    alto = suyos["alto"] if _entero(suyos.get("alto"), 1) else varemo["alto"]
    quien = {"quien": reglas.get("puntaje_quien"), "desde": reglas.get("puntaje_desde")}
    return Pesos(senales | propios, alto, quien if propios or alto != varemo["alto"] else None)


def mayor(cuenta: str) -> str:
    """La de mayor de una subcuenta: 1102 de 1102-01."""
    return cuenta.replace(".", "-").partition("-")[0]


def es(nombre: str, palabras: Iterable[str]) -> bool:
    dicho = plano(nombre)
    return any(palabra in dicho for palabra in palabras)


def fin_de(polizas: list[Poliza]) -> date:
    """El último día del mes más nuevo: hasta ahí llega lo que se revisa."""
    ultima = max(una.fecha for una in polizas)
    return (ultima.replace(day=1) + timedelta(days=32)).replace(day=1) - timedelta(days=1)


class _Ano:
    """Lo normal en esa empresa, ese año: contra eso se ve lo raro."""

    def __init__(self, polizas: list[Poliza]) -> None:
        self.fin = fin_de(polizas)
        self.muchas = len(polizas) >= BASTANTES
        self.usuarios = Counter(una.usuario for una in polizas if una.usuario)
        self.juntas = Counter(cuentas for una in polizas for cuentas in [self.cuentas(una)])
        self.parejas = Counter(pareja for una in polizas for pareja in self.las_parejas(una))
        self.usos = Counter(mayor(movimiento.cuenta) for una in polizas for movimiento in una.movimientos)
        # Contra las que mueven lo mismo: un pago de impuestos no se compara con los cobros de cada día.
        importes = defaultdict(list)
        for una in polizas:
            for movimiento in una.movimientos:
                importes[self.cuentas(una), movimiento.cuenta].append(abs(movimiento.importe))
        self.normal = {cual: median(suyos) for cual, suyos in importes.items() if len(suyos) >= DE_UNA_CUENTA}
        self.iguales: dict[Any, list[date]] = defaultdict(list)
        for una in polizas:
            self.iguales[self.partidas(una)].append(una.fecha)

    @staticmethod
    def cuentas(una: Poliza) -> frozenset[str]:
        return frozenset(mayor(movimiento.cuenta) for movimiento in una.movimientos)

    @staticmethod
    def partidas(una: Poliza, signo: int = 1) -> frozenset[tuple[str, int]]:
        return frozenset((movimiento.cuenta, signo * movimiento.importe) for movimiento in una.movimientos)

    @staticmethod
    def las_parejas(una: Poliza) -> set[tuple[str, str]]:
        cargos = {mayor(uno.cuenta) for uno in una.movimientos if uno.importe > 0}
        abonos = {mayor(uno.cuenta) for uno in una.movimientos if uno.importe < 0}
        return {(cargo, abono) for cargo in cargos for abono in abonos}


def _despues(una: Poliza, ano: _Ano) -> bool:
    return bool(una.capturada) and una.capturada.date() > ano.fin + timedelta(days=YA_CERRADO)


def _ajuste(una: Poliza, ano: _Ano) -> bool:
    """Sin dinero de por medio, contra resultados y sin ser de las de siempre."""
    if una.fecha <= ano.fin - timedelta(days=ULTIMOS) or ano.juntas[ano.cuentas(una)] > 3:
        return False
    de_resultados = any(uno.cuenta[:1] in "45678" for uno in una.movimientos)
    return de_resultados and not any(es(uno.nombre, EFECTIVO) for uno in una.movimientos)


def _poco_frecuente(una: Poliza, ano: _Ano) -> bool:
    todas = ano.usuarios.total()
    return ano.muchas and bool(una.usuario) and ano.usuarios[una.usuario] <= max(3, todas // 100)


def _capital_o_puente(una: Poliza, _: _Ano) -> bool:
    return any(uno.cuenta.startswith("3") or es(uno.nombre, PUENTE) for uno in una.movimientos)


def _se_revierte(una: Poliza, ano: _Ano) -> bool:
    deshechas = ano.iguales.get(ano.partidas(una, -1), ())
    return any(timedelta() < otra - una.fecha <= timedelta(days=SE_DESHACE) for otra in deshechas)


def _sin_descripcion(una: Poliza, _: _Ano) -> bool:
    return not any(len(palabra) > 2 and palabra.isalpha() for palabra in una.concepto.split())


def _casi_nunca(una: Poliza, ano: _Ano) -> bool:
    return ano.muchas and any(
        ano.parejas[pareja] <= 1 and all(ano.usos[cuenta] >= DE_UNA_CUENTA for cuenta in pareja)
        for pareja in ano.las_parejas(una)
    )


def _atipico(una: Poliza, ano: _Ano) -> bool:
    cuentas = ano.cuentas(una)
    normales = ((abs(uno.importe), ano.normal.get((cuentas, uno.cuenta))) for uno in una.movimientos)
    return any(normal and importe > max(CHICO, ATIPICO * normal) for importe, normal in normales)


SENALES: dict[str, Callable[[Poliza, _Ano], bool]] = {
    "registrada después del cierre": _despues,
    "ajuste de los últimos días": _ajuste,
    "usuario poco frecuente": _poco_frecuente,
    "capital o cuenta puente": _capital_o_puente,
    "se revierte": _se_revierte,
    "sin descripción": _sin_descripcion,
    "cuentas que casi nunca van juntas": _casi_nunca,
    "importe atípico": _atipico,
    "cierre": lambda una, ano: una.fecha > ano.fin - timedelta(days=CIERRE),
    "importe redondo": lambda una, _: una.total >= REDONDO and una.total % REDONDO == 0,
    "fin de semana": lambda una, _: una.fecha.weekday() >= 5,
    "fuera de horario": lambda una, _: bool(
        una.capturada and una.capturada.time() != time() and not 7 <= una.capturada.hour < 21
    ),
}


DEL_CIERRE = ("registrada después del cierre", "ajuste de los últimos días")


def puntuar(polizas: list[Poliza], suyos: Pesos) -> list[Puntuada]:
    """Todas, la de más puntaje primero; entre iguales, la de más importe."""
    ano = _Ano(polizas)
    hechas = []
    for una in polizas:
        trae = [
            senal for senal, hay in SENALES.items() if (suyos.senales[senal] or senal in DEL_CIERRE) and hay(una, ano)
        ]
        pesan = {senal: suyos.senales[senal] for senal in trae if suyos.senales[senal]}
        dichas = dict(sorted(pesan.items(), key=lambda otra: -otra[1]))
        del_cierre = any(senal in DEL_CIERRE for senal in trae)
        hechas.append(Puntuada(una, min(TOPE, sum(dichas.values())), dichas, del_cierre))
    return sorted(hechas, key=lambda otra: (-otra.puntaje, -otra.poliza.total))
