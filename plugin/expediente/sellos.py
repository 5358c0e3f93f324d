"""El sello de lo que decide una persona: quién, cuándo y exactamente qué. Un renglón no se cambia nunca.

    {"fecha": "2026-10-09T18:00:00.000Z", "fecha_de": "nube", "decide": "aprobar", "quien": "Ana", "persona": "p1a2b3c4",
     "vez": "4c…", "que": {…}, "sello": "9f…"}

`sello` es la HMAC de todo lo que va antes en el renglón. Los demás registros dicen en qué quedó cada cosa, y
el asistente los cambia con sus programas: una decisión cuenta sólo si aquí está su sello. `recibido` dice que no se selló al
decidirse: ya venía decidido en una auditoría que alguien dio de alta, o de antes de que hubiera sellos.

Los mismos renglones quedan junto a la llave, donde ninguna sesión llega: el que falte en la auditoría cuenta igual, y
`reponer` lo regresa a su lugar y lo dice.
"""

import hmac
import json
import os
import re
from collections.abc import Callable, Collection, Iterable, Iterator
from contextlib import suppress
from functools import wraps
from hashlib import sha256
from pathlib import Path
from typing import Any, NamedTuple, TypeVar

from expediente import Falla
from expediente.archivos import agregar_renglones, como_esta, escribir, ruta_aparte
from expediente.candado import candado
from expediente.persona import SIN_SU_CUENTA, Persona, archivo_de_llaves, la_persona, llaves
from expediente.tiempos import ahora, despues_de

LLENO = 2**20
# Con menos sin comprobar no vale la pena anotar hasta dónde ya se comprobó.
UN_TRAMO = 2**15
DE_ANTES = {"aprobar", "autorizar"}
DECIDIDO = "siempre"
"""En lugar de quién comparó dos versiones: dicen lo mismo porque así se decidió."""
_FIN = b', "sello": "'
# Así los escribe `_renglon`: de qué decisión es, y de cuál ejercicio si lo dice, se ve sin leerlo.
_DE_CUAL = re.compile(rb'.*?"decide": "([^"]*)".*?"que": \{(?:"ejercicio": "([^"]*)")?')
_CON_SU_CUENTA = re.compile(rb'\{"fecha": "[^"]*", "fecha_de": "[^"]*", "persona": "')
_CON_NUMERO = re.compile(rb'"(?:id|apartado)": "([A-Z]\d{1,6})"')
Saca = TypeVar("Saca")
# De cada decisión en cada ejercicio (`aprobar 2026`), dónde empiezan y acaban sus renglones.
Lugares = dict[str, list[list[int]]]
_dichos: dict[bytes, dict[str, Any]] = {}
_lugares: set[str] = set()
"""Donde este programa ya vio cuál auditoría hay."""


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


def _ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "sellos.jsonl")


def _con_su_sello(llave: bytes, dicho: bytes) -> bytes:
    return b'%s%s%s"}' % (dicho, _FIN, hmac.new(llave, dicho, sha256).hexdigest().encode())


def _renglon(llave: bytes, dato: dict[str, Any]) -> bytes:
    return _con_su_sello(llave, json.dumps(dato, ensure_ascii=False).encode()[:-1])


def _es_bueno(renglon: bytes, suyas: list[bytes]) -> bool:
    dicho, esta, _ = renglon.rpartition(_FIN)
    return bool(esta) and any(hmac.compare_digest(_con_su_sello(una, dicho), renglon) for una in suyas)


def _lo_que_dicen(cuales: Iterable[bytes]) -> Iterator[dict[str, Any]]:
    for renglon in cuales:
        if renglon not in _dichos:
            _dichos[renglon] = json.loads(renglon.rpartition(_FIN)[0] + b"}")
        yield _dichos[renglon]


def junto_a_la_llave(trabajo: Path, fin: str) -> Path:
    """Lo que la aplicación guarda de esa auditoría donde ninguna sesión llega."""
    lugar = os.path.realpath(trabajo)
    if lugar not in _lugares:
        _lugares.add(lugar)
        from expediente.alta import ALTA

        # Si ahí llegó otra, al leer su alta se aparta lo de la que hubo.
        with suppress(OSError, Falla):
            ALTA.como_esta(trabajo)
    cual = sha256(os.fsencode(lugar)).hexdigest()
    return archivo_de_llaves().parent / "sellos" / f"{cual[:32]}{fin}"


def _guardados(trabajo: Path) -> Path:
    return junto_a_la_llave(trabajo, ".jsonl")


def _lo_que_dice(ruta: Path, desde: int = 0) -> bytes:
    if not como_esta(ruta):
        return b""
    with ruta.open("rb") as archivo:
        archivo.seek(desde)
        return archivo.read()


def _anotar(ruta: Path, renglones: Iterable[bytes]) -> None:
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


def _los_buenos(trabajo: Path, suyas: list[bytes]) -> Buenos:
    rutas = _ruta(trabajo), _guardados(trabajo)
    como, antes = [*map(como_esta, rutas)], _leidos.get(rutas[0])
    if antes and (antes.como, antes.suyas) == (como, suyas):
        return antes.son
    if antes and antes.parejos and antes.suyas == suyas and all(map(_crecio, antes.como, como)):
        desde = antes.como[1][1] if antes.como[1] else 0
        guardados = _lo_que_dice(rutas[1], desde)
        son = antes.son.mas([uno for uno in guardados.split(b"\n") if _es_bueno(uno, suyas)])
    else:
        desde, guardados = 0, _lo_que_dice(rutas[1])
        son = _los_guardados(trabajo, guardados, suyas)
    # Casi siempre dicen lo mismo, o a lo de aquí sólo le sigue algo.
    sigue = _lo_que_sigue(rutas[0], desde, guardados)
    ya = son if sigue is not None else {*son.todos()}
    escritos = _lo_que_dice(rutas[0]) if sigue is None else sigue
    nuevos = [uno for uno in dict.fromkeys(escritos.split(b"\n")) if uno not in ya and _es_bueno(uno, suyas)]
    if nuevos:
        with suppress(OSError, Falla):
            rutas[1].parent.mkdir(mode=0o700, parents=True, exist_ok=True)
            _anotar(rutas[1], nuevos)
            como[1] = como_esta(rutas[1])
    # Si alguien más anotó mientras, no miden lo mismo: a la siguiente se leen enteros.
    miden = {suyo and suyo[1] for suyo in como}
    parejos = sigue == b"".join(b"%s\n" % uno for uno in nuevos) and len(miden) == 1
    _leidos[rutas[0]] = _Leidos(como, suyas, son.mas(nuevos), parejos)
    return _leidos[rutas[0]].son


def se_comprueban() -> bool:
    """Quien no alcanza la llave no sabe cuáles puso una persona."""
    return llaves() is not None


def buenos(trabajo: Path) -> list[dict[str, Any]] | None:
    """Los que puso una persona, en su orden; None para quien no lo puede comprobar."""
    suyas = llaves()
    if suyas is None:
        return None
    return list(_lo_que_dicen(_los_buenos(trabajo, suyas).todos()))


def con_una_cuenta(trabajo: Path) -> bool:
    """Alguien ya decidió algo en ella con su cuenta de un despacho. En otra compu ese sello no se comprueba, pero ahí sigue."""
    return any(_CON_SU_CUENTA.match(renglon) for renglon in _lo_que_dice(_ruta(trabajo)).split(b"\n"))


def con_los_mismos(sacar: Callable[..., Saca]) -> Callable[..., Saca]:
    """Lo que se saca de los sellos se vuelve a sacar cuando ya son otros. Es el mismo para todos: quien lo recibe no lo cambia."""
    sacado: dict[tuple[Any, ...], tuple[Buenos | None, Saca]] = {}

    @wraps(sacar)
    def suyo(trabajo: Path, *de_cual: Any) -> Saca:
        suyas = llaves()
        son = None if suyas is None else _los_buenos(trabajo, suyas)
        cual = (trabajo, *de_cual)
        if cual not in sacado or sacado[cual][0] is not son:
            sacado[cual] = son, sacar(trabajo, *de_cual)
        return sacado[cual][1]

    return suyo


def reponer(trabajo: Path) -> None:
    """Si a la auditoría le faltan sellos, los regresa a su lugar. Queda sellado cuántos faltaban."""
    if not (suyas := llaves()):
        return
    with candado(trabajo):
        if os.path.lexists(_ruta(trabajo)) and como_esta(_ruta(trabajo)) is None:
            # Una carpeta o una liga en su lugar: se aparta, y no se escribe a través de ella.
            aparte = ruta_aparte(trabajo, "sellos.jsonl")
            aparte.parent.mkdir(exist_ok=True)
            os.replace(_ruta(trabajo), aparte)
        son = _los_buenos(trabajo, suyas)
        if _leidos[_ruta(trabajo)].parejos:
            return
        valen = dict.fromkeys(son.todos())
        estan = _lo_que_dice(_ruta(trabajo)).split(b"\n")
        if faltan := valen.keys() - set(estan):
            # La carpeta pudo regresar de un respaldo: a algo nuevo con el mismo número le tocaría lo que se decidió de otra cosa.
            from expediente.numeros import ya_se_dieron

            ya_se_dieron(trabajo, (uno.decode() for renglon in faltan for uno in _CON_NUMERO.findall(renglon)))
            # En su orden: lo último que se selló de cada cosa es lo que cuenta.
            todos = [*valen, *(uno for uno in estan if uno and uno not in valen)]
            escribir(_ruta(trabajo), b"".join(b"%s\n" % uno for uno in todos))
            solo(trabajo, "reponer", {"sellos": len(faltan)})


def _comparados() -> Path:
    return archivo_de_llaves().parent / "sellos" / "comparados.txt"


def comparados(lector: str) -> dict[tuple[str, str], bool]:
    """
    De qué versiones ya se sabe si dicen lo mismo, por sus huellas. También están donde ninguna sesión llega. Lo que comparó un
    lector que oía menos no vale para el de hoy; lo que se decidió, siempre.
    """
    with suppress(OSError):
        renglones = [uno.split(" ") for uno in _comparados().read_text(encoding="ascii").splitlines()]
        # Los de antes no dicen quién los comparó: fue el primero.
        return {
            (uno[0], uno[1]): uno[2] == "si"
            for uno in renglones
            if len(uno) in (3, 4) and (uno[3:] or ["1"])[0] in (lector, DECIDIDO)
        }
    return {}


def anotar_comparados(una: str, otra: str, dicen_lo_mismo: bool, lector: str) -> None:
    # Sin la llave no es de la aplicación. Lo que se pierda se vuelve a comparar.
    if llaves():
        with suppress(OSError, Falla):
            _comparados().parent.mkdir(mode=0o700, parents=True, exist_ok=True)
            if _comparados().exists() and _comparados().stat().st_size > LLENO:
                renglones = _comparados().read_bytes().splitlines(keepends=True)
                escribir(_comparados(), b"".join(r for r in renglones if r.endswith(f" {DECIDIDO}\n".encode())))
            agregar_renglones(_comparados(), [f"{una} {otra} {'si' if dicen_lo_mismo else 'no'} {lector}"])


def olvidar(trabajo: Path) -> None:
    """Ahí empieza otra auditoría: los de la que hubo no son suyos."""
    if llaves():
        suyo = junto_a_la_llave(trabajo, "")
        for uno in suyo.parent.glob(f"{suyo.name}*"):
            uno.unlink(missing_ok=True)


def trae_los_de_aqui(trabajo: Path) -> bool:
    """La auditoría que hoy está en esa ruta tiene alguno de los que esta compu le guarda."""
    guardados, escritos = (_lo_que_dice(una).splitlines() for una in (_guardados(trabajo), _ruta(trabajo)))
    return not {*guardados}.isdisjoint(escritos)


def de_otra_auditoria(trabajo: Path, antes: str, hoy: str) -> None:
    """A esa ruta llegó otra, como cuando un disco toma la letra de otro: lo de cada una espera a que regrese."""
    suyo = junto_a_la_llave(trabajo, "")
    aparte, suyos = (f"{sha256(una.encode()).hexdigest()[:16]} {suyo.name}" for una in (antes, hoy))
    # Su alta, al final: mientras siga ahí, lo que algo corte se acaba la próxima vez.
    for uno in sorted(suyo.parent.glob(f"{suyo.name}*"), reverse=True):
        uno.replace(uno.with_name(aparte + uno.name.removeprefix(suyo.name)))
    for uno in suyo.parent.glob(f"{suyos}*"):
        uno.replace(uno.with_name(suyo.name + uno.name.removeprefix(suyos)))


def _el_ultimo(trabajo: Path) -> str:
    """Cuándo se puso; vacío si no hay."""
    suyas = llaves()
    ultimo = _los_buenos(trabajo, suyas).ultimo() if suyas else None
    return str(next(_lo_que_dicen([ultimo]))["fecha"]) if ultimo else ""


def momento(trabajo: Path, despues: str = "") -> dict[str, str]:
    """Cuándo se decide: lo que diga la nube. Sin ella, el reloj de la compu, que en una auditoría nunca va para atrás."""
    persona = la_persona()
    if persona.hora:
        return {"fecha": persona.hora, "fecha_de": persona.hora_de}
    antes = max(despues, _el_ultimo(trabajo))
    return {"fecha": despues_de(antes) if antes else ahora(), "fecha_de": persona.hora_de}


def sellar(trabajo: Path, decide: str, quien: str, que: dict[str, Any], cuando: dict[str, str] | None = None) -> None:
    """
    Todo lo que decide una persona pasa por aquí, antes de anotarse en su registro: si algo lo corta, queda un sello de
    algo que no se hizo, y lo que cuenta es lo que dice el registro con su sello.
    """
    persona = la_persona()
    if persona.con_cuenta and not persona.cuenta:
        raise Falla(SIN_SU_CUENTA, por="sin_cuenta")
    _poner(trabajo, persona, cuando or momento(trabajo), [{"decide": decide, "quien": quien, "que": que}])


def recibidas(trabajo: Path) -> set[str]:
    """De qué decisiones ya se selló lo que la auditoría traía. Antes sólo se sellaban dos."""
    return set().union(*(sello["que"].get("clases", DE_ANTES) for sello in de(trabajo, "recibir") or ()))


def recibir(trabajo: Path, decididas: list[dict[str, Any]], clases: Iterable[str]) -> None:
    """Lo que una auditoría trae, de un solo paso. Siempre queda el último, que dice que ya se recibió."""
    ultimo = {"decide": "recibir", "quien": "", "que": {"sellados": len(decididas), "clases": sorted(clases)}}
    recibidas = [{**una, "recibido": True} for una in decididas]
    _poner(trabajo, la_persona(), momento(trabajo), [*recibidas, ultimo])


def solo(trabajo: Path, decide: str, *ques: dict[str, Any]) -> None:
    """Lo que ya no decide nadie: lo anota cualquier programa de la aplicación, que alcanza la llave."""
    _sin_persona(trabajo, decide, "", ques)


def de_otra_compu(trabajo: Path, decide: str, quien: str, que: dict[str, Any]) -> None:
    """Lo que una persona decidió para toda la auditoría en otra compu del despacho, que lo dejó firmado."""
    _sin_persona(trabajo, decide, quien, (que,))


def _sin_persona(trabajo: Path, decide: str, quien: str, ques: Iterable[dict[str, Any]]) -> None:
    ultimo, suyas = _el_ultimo(trabajo), llaves()
    fecha = despues_de(ultimo) if ultimo else ahora()
    dichos = [{"fecha": fecha, "fecha_de": "compu", "decide": decide, "quien": quien, "que": que} for que in ques]
    _agregar(trabajo, [_renglon(suyas[0], dicho) for dicho in dichos] if suyas else [])


def _poner(trabajo: Path, persona: Persona, cuando: dict[str, str], dichos: list[dict[str, Any]]) -> None:
    id = (persona.cuenta or {}).get("id")
    base = {**cuando, **({"persona": id} if id else {}), "vez": persona.vez}
    reponer(trabajo)
    ya = _los_buenos(trabajo, llaves() or [persona.llave])
    _agregar(trabajo, [_uno_nuevo(persona.llave, {**base, **dicho}, ya) for dicho in dichos])


def _uno_nuevo(llave: bytes, dicho: dict[str, Any], ya: Collection[bytes]) -> bytes:
    """Lo que algo cortó se sella otra vez con la misma hora: si fuera el mismo renglón, contaría en el lugar de antes."""
    renglon, otra = _renglon(llave, dicho), 1
    while renglon in ya:
        renglon, otra = _renglon(llave, {**dicho, "otra": otra}), otra + 1
    return renglon


def _agregar(trabajo: Path, renglones: list[bytes]) -> None:
    _anotar(_ruta(trabajo), renglones)
    # También quedan donde ninguna sesión llega.
    if suyas := llaves():
        _los_buenos(trabajo, suyas)


def el_de_cada(trabajo: Path, decide: str, cual: Callable[[dict[str, Any]], Any]) -> dict[Any, dict[str, Any]] | None:
    """
    El último sello de cada cosa, por lo que `cual` diga de ella. None si vale como está escrito: quien lo lee no lo puede
    comprobar, o todavía no se sella lo que la auditoría traía.
    """
    if decide not in recibidas(trabajo):
        return None
    return {cual(sello["que"]): sello for sello in de(trabajo, decide) or ()}


def de(trabajo: Path, *decisiones: str, ejercicio: str | None = None) -> Iterable[dict[str, Any]] | None:
    """Lo que se selló de esas decisiones, en su orden; None para quien no lo puede comprobar."""
    suyas = llaves()
    if suyas is None:
        return None
    dichos = _lo_que_dicen(_los_buenos(trabajo, suyas).de(decisiones, ejercicio))
    return (uno for uno in dichos if ejercicio is None or uno["que"].get("ejercicio") == ejercicio)


def el_ultimo_de_cada(trabajo: Path, decide: str, campo: str) -> Callable[[str], dict[str, Any] | None]:
    """Lo último que se selló de lo que diga ese campo, que es un texto: `el_ultimo_de_cada(…, "aprobar", "corrida")("20261009-170000")`."""
    suyas = llaves()
    son = _los_buenos(trabajo, suyas) if suyas else Buenos()
    marca = f'"{campo}": "'.encode()
    de_cada_uno: dict[bytes, bytes] = {}

    def el_ultimo(cual: str) -> dict[str, Any] | None:
        # Casi siempre se pregunta por algo que no tiene ninguno: para saberlo no hace falta repartirlos.
        if not de_cada_uno and not son.dicen(b'%s%s"' % (marca, cual.encode())):
            return None
        if not de_cada_uno:
            de_cada_uno.update((uno.partition(marca)[2].partition(b'"')[0], uno) for uno in son.de([decide], None))
        suyo = de_cada_uno.get(cual.encode())
        return next(_lo_que_dicen([suyo])) if suyo else None

    return el_ultimo
