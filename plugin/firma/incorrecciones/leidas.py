"""
Los ajustes que proponen los papeles, los mismos para todos: el índice del legajo los lee de cada libro y aquí se toman de ahí.

Los que el índice todavía no dice se leen al querer fechar el informe, y se recuerdan: lo que entonces lo detiene se ve en el
panel, donde el socio lo concluye.

    _control/ajustes_leidos.json    {"20270110-090000": {"dice": [[…]], "de": 1799571600000000000, "sello": …}}
"""

from collections.abc import Iterable, Mapping, Sequence
from contextlib import suppress
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.formato.ajustes import lo_que_dijo
from dudas.cliente.palabras import en_medio
from expediente.ajeno import DE_VAREMO
from expediente.dinero import pesos
from expediente.registro import Registro
from firma.caso import Caso
from fuentes.ligas import indice
from papeles.hechura import entregas

HECHOS = ("listo", "revisado")
ENTREGADOS = ("por_calificar", "calificando", "por_corregir")
Papel = dict[str, Any]
Cual = tuple[str, Any]
"""De quién es, y su corrida."""
LEIDOS = Registro(
    "ajustes_leidos.json", {}, lambda dato: all(isinstance(uno, dict) for uno in dato.values()), ajeno=DE_VAREMO
)


class Ajuste(NamedTuple):
    que: str
    importe: float | None
    utilidad: float
    cliente: str
    """Como en los papeles: `acepta`, `no_acepta` o `falta`."""
    papel: str = ""
    provisional: bool = False
    """Su papel está sin terminar."""

    @property
    def queda_algo(self) -> bool:
        """La diferencia de donde sale pudo quedar en ceros cuando la empresa la corrigió."""
        return any(round(cuanto or 0, 2) for cuanto in (self.importe, self.utilidad))

    def dicho(self, si_es_provisional: str = "todavía puede cambiar") -> str:
        """Como se le dice a la empresa, que no sabe de papeles."""
        cuanto = f", {pesos(self.importe)}" if self.importe is not None else ""
        return f"{en_medio(self.que)}{cuanto}{f' ({si_es_provisional})' if self.provisional else ''}"


def _numero(valor: object) -> float | None:
    return float(valor) if isinstance(valor, int | float) and not isinstance(valor, bool) else None


def _ajuste(dice: list[Any], papel: dict[str, Any]) -> Ajuste:
    que, _, _, importe, utilidad, cliente = dice
    como = lo_que_dijo(cliente) or "falta"
    provisional = papel.get("estado") not in HECHOS
    dicho = " ".join(str(que or "").split())
    return Ajuste(dicho, _numero(importe), _numero(utilidad) or 0.0, como, str(papel.get("nombre") or ""), provisional)


class Lectura(NamedTuple):
    dice: list[list[Any]]
    de: int = 0
    """De cuándo era el libro que se leyó; 0 si no se sabe."""

    @property
    def completa(self) -> bool:
        """El importe que sólo calcula Excel está vacío hasta que alguien lo guarda ahí: no es cero."""
        return all(_numero(uno[3]) is not None for uno in self.dice)


def _cual(papel: Papel) -> Cual:
    return indice.quien(papel), papel.get("corrida")


def _del_legajo(trabajo: Path, ejercicio: str) -> dict[Cual, Lectura]:
    entradas = indice.comprobadas(trabajo, ejercicio).values()
    juntas = (suyo for una in entradas if una.get("tipo") == "indice" for suyo in una.get("ajustes") or [])
    leidas = {(suyo["de"], suyo["corrida"]): Lectura(suyo["dice"]) for suyo in juntas}
    for una in entradas:
        dicho = una.get("dice") or {}
        if una.get("tipo") == "papel" and "ajustes" in dicho:
            dice = [uno["dice"] for uno in dicho["ajustes"] or []]
            leidas[str(una.get("de")), una.get("corrida")] = Lectura(dice, (una.get("visto") or [0, 0])[1])
    return leidas


def _entregados(trabajo: Path, papeles: Sequence[Mapping[str, Any]], de_otras: Iterable[Cual] = ()) -> list[Papel]:
    """El que se está corrigiendo cuenta con su última entrega; cuál es la de uno de otra compu, lo dice ella."""
    ultimas = dict(de_otras)

    def como_cuenta(papel: Any) -> Papel:
        if papel.get("estado") in HECHOS:
            return papel
        if not papel.get("va_en_otra"):
            return entregas.con_su_ultima_entrega(trabajo, papel)
        ultima = None if papel.get("estado") in ENTREGADOS else ultimas.get(indice.quien(papel))
        return {**papel, "estado": "por_corregir", "corrida": ultima} if ultima else papel

    return [papel for papel in map(como_cuenta, papeles) if papel.get("estado") in (*HECHOS, *ENTREGADOS)]


def para_las_demas(trabajo: Path, ejercicio: str, papeles: Sequence[Mapping[str, Any]]) -> list[dict[str, Any]]:
    """Los de los papeles de esta compu: la copia de uno tarda en llegar, y el que se está corrigiendo no tiene."""
    suyos = {*map(_cual, _entregados(trabajo, papeles))}
    leidas = _del_legajo(trabajo, ejercicio).items()
    return [{"de": de, "corrida": corrida, "dice": una.dice} for (de, corrida), una in leidas if (de, corrida) in suyos]


def _de_las_demas(caso: Caso) -> dict[Cual, Lectura]:
    return {
        (suyo["de"], suyo["corrida"]): Lectura(suyo["dice"])
        for otra in caso.las_demas
        for suyo in otra.get("ajustes") or []
    }


def _recoger(caso: Caso, papeles: list[Papel]) -> None:
    """Lo que alguien corrigió en la copia de un papel sin aprobar, después de que el legajo lo leyó."""
    from fuentes.ligas.recoger import recoger

    casa = indice.casa(caso.trabajo, caso.ejercicio)
    if casa is None:
        return
    corridas = {p.get("corrida") for p in papeles if p.get("estado") == "listo"}
    for relativa, una in indice.leer(caso.trabajo, caso.ejercicio).items():
        if una.get("tipo") == "papel" and una.get("corrida") in corridas:
            with suppress(OSError):
                if una.get("copia") != indice.visto(casa / relativa):
                    recoger(caso.trabajo, una["corrida"])


def _de_su_libro(caso: Caso, papel: Papel, sabida: Lectura | None) -> Lectura | str:
    """Lo que propone hoy, también si alguien lo corrigió después de que el legajo lo leyó; o por qué no se sabe."""
    from fuentes.ligas import lo_dicho

    corrida, nombre = papel.get("corrida"), f"“{papel.get('nombre')}”"
    entrega = entregas.papel_de(caso.trabajo, corrida)
    de = indice.visto(entrega)[1] if entrega else None
    if sabida and sabida.completa and de in (None, sabida.de):
        return sabida
    if entrega is None or de is None:
        falta = entregas.entrego_papel(caso.trabajo, corrida)
        return f"{nombre} ya no está donde se entregó (regrésalo ahí, o que se haga otra vez)" if falta else Lectura([])
    dichos = lo_dicho.leer(entrega).get("ajustes")
    if dichos is None:
        return f"{nombre} no se pudo abrir (si lo tienes abierto en Excel, ciérralo; si pide contraseña, quítasela)"
    leida = Lectura([uno["dice"] for uno in dichos], de)
    return leida if leida.completa else f"{nombre} trae un ajuste sin su importe (ábrelo en Excel, revísalo y guárdalo)"


def _leer_ahora(caso: Caso, papeles: list[Papel], del_legajo: dict[Cual, Lectura]) -> dict[str, Lectura | str]:
    _recoger(caso, papeles)
    leidas = {str(papel.get("corrida")): _de_su_libro(caso, papel, del_legajo.get(_cual(papel))) for papel in papeles}
    if leidas:
        with LEIDOS.cambiar(caso.trabajo) as dato:
            for corrida, una in leidas.items():
                if isinstance(una, str):
                    dato.pop(corrida, None)
                else:
                    dato[corrida] = indice.sellada(corrida, una._asdict())
    return leidas


def _leidas_antes(caso: Caso) -> dict[str, Lectura | str]:
    """De cada corrida, lo que se leyó la última vez que se quiso fechar."""
    sabidas = LEIDOS.leer(caso.trabajo).items()
    return {
        corrida: Lectura(una["dice"], una.get("de") or 0)
        for corrida, una in sabidas
        if indice.es_de_la_aplicacion(corrida, una)
    }


def _la_mas_nueva(*leidas: Lectura | str | None) -> Lectura | str:
    return max((una for una in leidas if isinstance(una, Lectura) and una.completa), key=lambda una: una.de, default="")


def leer(caso: Caso) -> tuple[list[Ajuste], list[str]]:
    """
    Y, por cada papel entregado del que todavía no se sabe, por qué no se pudo leer; vacío si es de otra compu o no se ha querido
    fechar.
    """
    de_otras = _de_las_demas(caso)
    entregados = _entregados(caso.trabajo, caso.papeles_de_todas, de_otras.keys())
    de_aqui, del_legajo = [p for p in entregados if not p.get("va_en_otra")], _del_legajo(caso.trabajo, caso.ejercicio)
    leidas = _leer_ahora(caso, de_aqui, del_legajo) if caso.abre else _leidas_antes(caso)
    ajustes, sin_leer = list[Ajuste](), list[str]()
    for papel in entregados:
        suya = None if papel.get("va_en_otra") else leidas.get(str(papel.get("corrida")))
        alla = de_otras.get(_cual(papel)) if papel.get("va_en_otra") else None
        dicho = suya if caso.abre and suya is not None else _la_mas_nueva(del_legajo.get(_cual(papel)), suya, alla)
        if isinstance(dicho, str):
            sin_leer.append(dicho)
        else:
            ajustes += [
                uno for dice in dicho.dice if (uno := _ajuste(dice, papel)).cliente == "acepta" or uno.queda_algo
            ]
    return ajustes, sin_leer
