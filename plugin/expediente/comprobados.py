"""Los sellos que puso una persona: cada renglón se comprueba con la llave, y uno ya comprobado no se comprueba otra vez."""

import hmac
import json
import re
from collections.abc import Collection, Iterable, Iterator
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any, Literal, NamedTuple, NotRequired

from cimientos.forma import Forma
from expediente import Falla
from expediente.archivos import agregar_renglones, como_esta, escribir
from expediente.junto_a_la_llave import junto_a_la_llave, lo_que_dice, sellos_escritos, sellos_guardados
from expediente.persona import llaves

# Con menos sin comprobar no vale la pena anotar hasta dónde ya se comprobó.
UN_TRAMO = 2**15
_FIN = b', "sello": "'
# Así los escribe `sellar`: de qué decisión es, y de cuál ejercicio si lo dice, se ve sin leerlo.
_DE_CUAL = re.compile(rb'.*?"decide": "([^"]*)".*?"que": \{(?:"ejercicio": "([^"]*)")?')
# De cada decisión en cada ejercicio (`aprobar 2026`), dónde empiezan y acaban sus renglones.
Lugares = dict[str, list[list[int]]]

# De cada una, su registro dice cómo cuenta.
Decide = Literal[
    "abrir",
    "alcance",
    "aprobar",
    "auditable",
    "autorizar",
    "calidad",
    "cambiar",
    "cerrar",
    "concluir_incorrecciones",
    "concluir_marcha",
    "confirmar",
    "contestar",
    "corregir",
    "decir",
    "fechar",
    "indicio",
    "mandar",
    "materialidad",
    "pasar",
    "periodo",
    "poner_liga",
    "poner_socio",
    "probar",
    "recibir",
    "reponer",
    "responder",
    "retirar",
    "riesgo",
    "sacar",
    "se_queda",
    "usar",
]

DE_ANTES: set[Decide] = {"aprobar", "autorizar"}


class Sello(Forma, closed=True):
    fecha: str
    fecha_de: str
    decide: Decide
    quien: str
    persona: NotRequired[str]
    vez: NotRequired[str]
    """El clic con que se decidió. Lo que no decide nadie en esta compu no lo lleva."""
    que: dict[str, Any]
    recibido: NotRequired[bool]
    otra: NotRequired[int]


_dichos: dict[bytes, Sello] = {}


def _de_cual(renglon: bytes) -> str:
    dicho = _DE_CUAL.match(renglon)
    return b" ".join(dicho.groups(b"")).decode() if dicho else ""


class Buenos:
    """
    Los renglones que se comprobaron, en su orden. En cinco años son miles, y cada programa ocupa unos cuantos: los de `tramo`
    ya están repartidos en `lugares`, y sólo se leen los que se piden.
    """

    def __init__(self, tramo: bytes = b"", lugares: Lugares | None = None, siguen: Iterable[bytes] = ()) -> None:
        self.tramo, self.lugares = tramo, lugares or {}
        self.siguen = {renglon: _de_cual(renglon) for renglon in siguen}

    def mas(self, nuevos: list[bytes]) -> "Buenos":
        """Con ésos al final. Si no hay, son los mismos: lo que se sacó de ellos sigue valiendo."""
        return Buenos(self.tramo, self.lugares, [*self.siguen, *nuevos]) if nuevos else self

    def __contains__(self, renglon: bytes) -> bool:
        return renglon in self.siguen or b"%s\n" % renglon in self.tramo

    def dicen(self, algo: bytes) -> bool:
        return algo in self.tramo or any(algo in renglon for renglon in self.siguen)

    def todos(self) -> list[bytes]:
        return [*dict.fromkeys(self.tramo.split(b"\n")[:-1]), *self.siguen]

    def de(self, decisiones: Collection[str], ejercicio: str | None) -> Iterator[bytes]:
        """Los de esas decisiones; con `ejercicio`, los suyos y los que no dicen de cuál son."""
        son = {
            cual
            for cual in {*self.lugares, *self.siguen.values()}
            if (de := cual.partition(" "))[0] in decisiones and (ejercicio is None or de[2] in ("", ejercicio))
        }
        for desde, hasta in sorted(lugar for cual in son for lugar in self.lugares.get(cual, ())):
            yield from self.tramo[desde : hasta - 1].split(b"\n")
        yield from (renglon for renglon, cual in self.siguen.items() if cual in son)

    def ultimo(self) -> bytes | None:
        return next(reversed(self.siguen), None) or self.tramo[:-1].rpartition(b"\n")[2] or None


class _Leidos(NamedTuple):
    """Lo que este mismo programa ya comprobó: al sellar algo sólo se mira lo que sigue."""

    como: list[tuple[int, ...] | None]
    """Cómo estaban los dos archivos: el de la auditoría y el que está junto a la llave."""
    suyas: list[bytes]
    son: Buenos
    parejos: bool
    """Los dos decían lo mismo, letra por letra."""


_leidos: dict[Path, _Leidos] = {}


def con_su_sello(llave: bytes, dicho: bytes) -> bytes:
    return b'%s%s%s"}' % (dicho, _FIN, hmac.new(llave, dicho, sha256).hexdigest().encode())


def _es_bueno(renglon: bytes, suyas: list[bytes]) -> bool:
    dicho, esta, _ = renglon.rpartition(_FIN)
    return bool(esta) and any(hmac.compare_digest(con_su_sello(una, dicho), renglon) for una in suyas)


def lo_que_dicen(cuales: Iterable[bytes]) -> Iterator[Sello]:
    for renglon in cuales:
        if renglon not in _dichos:
            _dichos[renglon] = json.loads(renglon.rpartition(_FIN)[0] + b"}")
        yield _dichos[renglon]


def anotar(ruta: Path, renglones: Iterable[bytes]) -> None:
    agregar_renglones(ruta, [renglon.decode() for renglon in renglones])


def _los_guardados(trabajo: Path, todo: bytes, suyas: list[bytes]) -> Buenos:
    """
    Los que están junto a la llave. Cada programa los lee: hasta dónde ya se comprobaron queda anotado ahí mismo, con la huella
    de ese tramo, y sólo se comprueba lo que sigue. Uno que alguien tocó cambia la huella.
    """
    son = _los_vistos(trabajo, todo, suyas)
    siguen = todo[len(son.tramo) :].split(b"\n")
    ahora = son.mas([uno for uno in siguen if _es_bueno(uno, suyas)])
    # Sólo un tramo en que todos valen, cada uno una vez.
    if len(todo) - len(son.tramo) > UN_TRAMO and [*ahora.siguen, b""] == siguen:
        ahora = Buenos(todo, _repartir(son, ahora.siguen))
        lugares = json.dumps(ahora.lugares)
        with suppress(OSError):
            escribir(_visto(trabajo), f"{len(todo)} {_huella(suyas, todo, lugares)} {lugares}".encode(), asentar=False)
    return ahora


def _repartir(son: Buenos, siguen: dict[bytes, str]) -> Lugares:
    """Los lugares de su tramo, y los de los que le siguen. Los seguidos de la misma clase son un solo lugar."""
    lugares, desde = dict(son.lugares), len(son.tramo)
    for renglon, cual in siguen.items():
        hasta = desde + len(renglon) + 1
        suyos = lugares.setdefault(cual, [])
        if suyos and suyos[-1][1] == desde:
            suyos[-1][1] = hasta
        else:
            suyos.append([desde, hasta])
        desde = hasta
    return lugares


def _visto(trabajo: Path) -> Path:
    return junto_a_la_llave(trabajo, ".visto")


def _los_vistos(trabajo: Path, todo: bytes, suyas: list[bytes]) -> Buenos:
    """Los que ya comprobó otro programa."""
    with suppress(OSError, ValueError):
        medida, huella, lugares = _visto(trabajo).read_text(encoding="ascii").split(" ", 2)
        tramo = todo[: int(medida)]
        if hmac.compare_digest(huella, _huella(suyas, tramo, lugares)):
            return Buenos(tramo, json.loads(lugares))
    return Buenos()


def _huella(suyas: list[bytes], tramo: bytes, lugares: str) -> str:
    return hmac.new(b"".join(suyas), sha256(tramo).digest() + lugares.encode(), sha256).hexdigest()


def _lo_que_sigue(ruta: Path, desde: int, dicho: bytes) -> bytes | None:
    """Lo que ese archivo dice después de `dicho`; None si desde ahí no dice eso."""
    if not como_esta(ruta):
        return None if dicho else b""
    with ruta.open("rb") as archivo:
        archivo.seek(desde)
        # Por tramos: entero ocuparía otra vez lo mismo.
        for lugar in range(0, len(dicho), UN_TRAMO):
            if (
                archivo.read(UN_TRAMO if lugar + UN_TRAMO < len(dicho) else len(dicho) - lugar)
                != dicho[lugar : lugar + UN_TRAMO]
            ):
                return None
        return archivo.read()


def _crecio(antes: tuple[int, ...] | None, ahora: tuple[int, ...] | None) -> bool:
    """Es el mismo archivo y, si cambió, le sigue algo."""
    return antes == ahora or bool(antes and ahora and antes[0] == ahora[0] and antes[1] < ahora[1])


def los_buenos(trabajo: Path, suyas: list[bytes]) -> Buenos:
    rutas = sellos_escritos(trabajo), sellos_guardados(trabajo)
    como, antes = [*map(como_esta, rutas)], _leidos.get(rutas[0])
    if antes and (antes.como, antes.suyas) == (como, suyas):
        return antes.son
    if antes and antes.parejos and antes.suyas == suyas and all(map(_crecio, antes.como, como)):
        desde = antes.como[1][1] if antes.como[1] else 0
        guardados = lo_que_dice(rutas[1], desde)
        son = antes.son.mas([uno for uno in guardados.split(b"\n") if _es_bueno(uno, suyas)])
    else:
        desde, guardados = 0, lo_que_dice(rutas[1])
        son = _los_guardados(trabajo, guardados, suyas)
    # Casi siempre dicen lo mismo, o a lo de aquí sólo le sigue algo.
    sigue = _lo_que_sigue(rutas[0], desde, guardados)
    ya = son if sigue is not None else {*son.todos()}
    escritos = lo_que_dice(rutas[0]) if sigue is None else sigue
    nuevos = [uno for uno in dict.fromkeys(escritos.split(b"\n")) if uno not in ya and _es_bueno(uno, suyas)]
    if nuevos:
        with suppress(OSError, Falla):
            rutas[1].parent.mkdir(mode=0o700, parents=True, exist_ok=True)
            anotar(rutas[1], nuevos)
            como[1] = como_esta(rutas[1])
    # Si alguien más anotó mientras, no miden lo mismo: a la siguiente se leen enteros.
    miden = {suyo and suyo[1] for suyo in como}
    parejos = sigue == b"".join(b"%s\n" % uno for uno in nuevos) and len(miden) == 1
    _leidos[rutas[0]] = _Leidos(como, suyas, son.mas(nuevos), parejos)
    return _leidos[rutas[0]].son


def van_parejos(trabajo: Path) -> bool:
    """De los que se acaban de comprobar: los dos archivos dicen lo mismo, letra por letra."""
    return _leidos[sellos_escritos(trabajo)].parejos


def de(trabajo: Path, *decisiones: Decide, ejercicio: str | None = None) -> Iterable[Sello] | None:
    """Lo que se selló de esas decisiones, en su orden; None para quien no lo puede comprobar."""
    suyas = llaves()
    if suyas is None:
        return None
    dichos = lo_que_dicen(los_buenos(trabajo, suyas).de(decisiones, ejercicio))
    return (uno for uno in dichos if ejercicio is None or uno["que"].get("ejercicio") == ejercicio)


def recibidas(trabajo: Path) -> set[str]:
    """De qué decisiones ya se selló lo que la auditoría traía. Antes sólo se sellaban dos."""
    return set().union(*(sello["que"].get("clases", DE_ANTES) for sello in de(trabajo, "recibir") or ()))
