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
import stat
from collections.abc import Callable, Collection, Iterable, Iterator
from contextlib import suppress
from functools import wraps
from hashlib import sha256
from pathlib import Path
from typing import Any, TypeVar

from expediente import Falla
from expediente.archivos import agregar_renglones, escribir, ruta_aparte
from expediente.candado import candado
from expediente.persona import SIN_SU_CUENTA, Persona, archivo_de_llaves, la_persona, llaves
from expediente.tiempos import ahora, despues_de

LLENO = 2**20
# Con menos sin comprobar no vale la pena anotar hasta dónde ya se comprobó.
UN_TRAMO = 2**15
DE_ANTES = {"aprobar", "autorizar"}
_DECIDE, _FIN = '"decide": "', ', "sello": "'
Saca = TypeVar("Saca")
# Los renglones que se comprobaron, en su orden.
Buenos = dict[str, None]
# Lo que dice cada uno, desde que alguien lo ocupa: en cinco años son miles.
_dichos: dict[str, dict[str, Any]] = {}
_leidos: dict[Path, tuple[Any, Buenos]] = {}
_de_cada_una: list[Any] = [None, {}]
# Los que este mismo programa ya comprobó: al sellar algo sólo se mira lo que sigue.
_comprobados: dict[Path, tuple[bytes, list[bytes], Buenos]] = {}


def _ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "sellos.jsonl")


def _firmar(llave: bytes, dicho: str) -> str:
    return hmac.new(llave, dicho.encode(), sha256).hexdigest()


def _renglon(llave: bytes, dato: dict[str, Any]) -> str:
    dicho = json.dumps(dato, ensure_ascii=False)[:-1]
    return f'{dicho}{_FIN}{_firmar(llave, dicho)}"}}'


def _es_bueno(renglon: str, suyas: list[bytes]) -> bool:
    dicho, esta, sello = renglon.rpartition(_FIN)
    return bool(esta) and any(hmac.compare_digest(f'{_firmar(una, dicho)}"}}', sello) for una in suyas)


def _lo_que_dicen(cuales: Iterable[str]) -> Iterator[dict[str, Any]]:
    for renglon in cuales:
        if renglon not in _dichos:
            _dichos[renglon] = json.loads(renglon.rpartition(_FIN)[0] + "}")
        yield _dichos[renglon]


def junto_a_la_llave(trabajo: Path, fin: str) -> Path:
    """Lo que la aplicación guarda de esa auditoría donde ninguna sesión llega."""
    cual = sha256(os.fsencode(os.path.realpath(trabajo))).hexdigest()
    return archivo_de_llaves().parent / "sellos" / f"{cual[:32]}{fin}"


def _guardados(trabajo: Path) -> Path:
    return junto_a_la_llave(trabajo, ".jsonl")


def _como_esta(ruta: Path) -> tuple[int, ...] | None:
    with suppress(OSError):
        datos = ruta.lstat()
        # Una liga o un tubo en su lugar es como si no estuviera.
        if stat.S_ISREG(datos.st_mode):
            return datos.st_ino, datos.st_size, datos.st_mtime_ns, datos.st_ctime_ns
    return None


def _lo_que_dice(ruta: Path) -> bytes:
    return ruta.read_bytes() if _como_esta(ruta) else b""


def _en_renglones(dicho: bytes) -> list[str]:
    return dicho.decode("utf-8", "replace").split("\n")


def _los_guardados(trabajo: Path, todo: bytes, suyas: list[bytes]) -> Buenos:
    """
    Los que están junto a la llave. En cinco años son miles, y cada programa los lee: hasta dónde ya se comprobaron queda
    anotado ahí mismo, con la huella de ese tramo, y sólo se comprueba lo que sigue. Uno que alguien tocó cambia la huella.
    """
    antes, de_cuales, son = _comprobados.get(trabajo, (b"", suyas, {}))
    if antes and de_cuales == suyas and todo.startswith(antes):
        hasta = len(antes)
    else:
        hasta, son = _los_vistos(trabajo, todo, suyas)
    siguen = [renglon for renglon in _en_renglones(todo[hasta:]) if renglon]
    buenos = [renglon for renglon in siguen if _es_bueno(renglon, suyas)]
    if len(todo) - hasta > UN_TRAMO and todo.endswith(b"\n") and siguen == buenos:
        with suppress(OSError):
            escribir(_visto(trabajo), f"{len(todo)} {_tramo(suyas, todo)}".encode(), asentar=False)
    son = son | dict.fromkeys(buenos)
    if todo.endswith(b"\n"):
        _comprobados[trabajo] = todo, suyas, son
    return son


def _visto(trabajo: Path) -> Path:
    return junto_a_la_llave(trabajo, ".visto")


def _los_vistos(trabajo: Path, todo: bytes, suyas: list[bytes]) -> tuple[int, Buenos]:
    """Hasta dónde los comprobó otro programa, y cuáles son."""
    with suppress(OSError, ValueError):
        medida, firma = _visto(trabajo).read_text(encoding="ascii").split(" ")
        visto = todo[: int(medida)]
        if hmac.compare_digest(firma, _tramo(suyas, visto)):
            return len(visto), dict.fromkeys(visto[:-1].decode("utf-8").split("\n"))
    return 0, {}


def _tramo(suyas: list[bytes], dicho: bytes) -> str:
    return hmac.new(b"".join(suyas), sha256(dicho).digest(), sha256).hexdigest()


def _los_buenos(trabajo: Path, suyas: list[bytes]) -> Buenos:
    """Por su renglón, en el orden en que se pusieron."""
    rutas = _ruta(trabajo), _guardados(trabajo)
    como_estan = *map(_como_esta, rutas), tuple(suyas)
    if _leidos.get(rutas[0], (None,))[0] != como_estan:
        escritos, guardados = map(_lo_que_dice, rutas)
        son = _los_guardados(trabajo, guardados, suyas)
        # Casi siempre dicen lo mismo, o a lo de aquí sólo le sigue algo.
        sigue = escritos[len(guardados) :] if escritos.startswith(guardados) else escritos
        aqui = dict.fromkeys(uno for uno in _en_renglones(sigue) if uno in son or _es_bueno(uno, suyas))
        if nuevos := [renglon for renglon in aqui if renglon not in son]:
            with suppress(OSError, Falla):
                rutas[1].parent.mkdir(mode=0o700, parents=True, exist_ok=True)
                agregar_renglones(rutas[1], nuevos)
        son = son | aqui
        _leidos[rutas[0]] = como_estan, son
    return _leidos[rutas[0]][1]


def se_comprueban() -> bool:
    """Quien no alcanza la llave no sabe cuáles puso una persona."""
    return llaves() is not None


def buenos(trabajo: Path) -> list[dict[str, Any]] | None:
    """Los que puso una persona, en su orden; None para quien no lo puede comprobar."""
    suyas = llaves()
    if suyas is None:
        return None
    son = _los_buenos(trabajo, suyas)
    return list(_lo_que_dicen(son))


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
        if os.path.lexists(_ruta(trabajo)) and _como_esta(_ruta(trabajo)) is None:
            # Una carpeta o una liga en su lugar: se aparta, y no se escribe a través de ella.
            aparte = ruta_aparte(trabajo, "sellos.jsonl")
            aparte.parent.mkdir(exist_ok=True)
            os.replace(_ruta(trabajo), aparte)
        son, escritos = _los_buenos(trabajo, suyas), _lo_que_dice(_ruta(trabajo))
        if trabajo in _comprobados and _comprobados[trabajo][0] == escritos:
            return
        estan = _en_renglones(escritos)
        if faltan := son.keys() - set(estan):
            # En su orden: lo último que se selló de cada cosa es lo que cuenta.
            todos = [*son, *(uno for uno in estan if uno and uno not in son)]
            escribir(_ruta(trabajo), "".join(f"{uno}\n" for uno in todos).encode())
            solo(trabajo, "reponer", {"sellos": len(faltan)})


def _comparados() -> Path:
    return archivo_de_llaves().parent / "sellos" / "comparados.txt"


def comparados() -> dict[tuple[str, str], bool]:
    """De qué versiones ya se sabe si dicen lo mismo, por sus huellas. También están donde ninguna sesión llega."""
    with suppress(OSError):
        renglones = [uno.split(" ") for uno in _comparados().read_text(encoding="ascii").splitlines()]
        return {(uno[0], uno[1]): uno[2] == "si" for uno in renglones if len(uno) == 3}
    return {}


def anotar_comparados(una: str, otra: str, dicen_lo_mismo: bool) -> None:
    # Sin la llave no es de la aplicación. Lo que se pierda se vuelve a comparar.
    if llaves():
        with suppress(OSError, Falla):
            _comparados().parent.mkdir(mode=0o700, parents=True, exist_ok=True)
            if _comparados().exists() and _comparados().stat().st_size > LLENO:
                _comparados().unlink()
            agregar_renglones(_comparados(), [f"{una} {otra} {'si' if dicen_lo_mismo else 'no'}"])


def olvidar(trabajo: Path) -> None:
    """Ahí empieza otra auditoría: los de la que hubo no son suyos."""
    if llaves():
        suyo = junto_a_la_llave(trabajo, "")
        for uno in suyo.parent.glob(f"{suyo.name}*"):
            uno.unlink(missing_ok=True)


def _el_ultimo(trabajo: Path) -> str:
    """Cuándo se puso; vacío si no hay."""
    suyas = llaves()
    son = _los_buenos(trabajo, suyas) if suyas else {}
    return str(next(_lo_que_dicen(reversed(son)))["fecha"]) if son else ""


def momento(trabajo: Path, despues: str = "") -> dict[str, str]:
    """Cuándo se decide: lo que diga la nube. Sin ella, el reloj de la compu, que en una auditoría nunca va para atrás."""
    persona = la_persona()
    if persona.hora:
        return {"fecha": persona.hora, "fecha_de": persona.hora_de}
    antes = max(despues, _el_ultimo(trabajo))
    return {"fecha": despues_de(antes) if antes else ahora(), "fecha_de": persona.hora_de}


def sellar(
    trabajo: Path, decide: str, quien: str, que: dict[str, Any], cuando: dict[str, str] | None = None
) -> None:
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
    dichas = (sello["que"].get("clases", DE_ANTES) for sello in de(trabajo, "recibir") or ())
    de_antes = DE_ANTES if any(de(trabajo, *DE_ANTES) or ()) else set()
    return de_antes.union(*dichas)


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


def _uno_nuevo(llave: bytes, dicho: dict[str, Any], ya: Collection[str]) -> str:
    """Lo que algo cortó se sella otra vez con la misma hora: si fuera el mismo renglón, contaría en el lugar de antes."""
    renglon, otra = _renglon(llave, dicho), 1
    while renglon in ya:
        renglon, otra = _renglon(llave, {**dicho, "otra": otra}), otra + 1
    return renglon


def _agregar(trabajo: Path, renglones: list[str]) -> None:
    agregar_renglones(_ruta(trabajo), renglones)
    # También quedan donde ninguna sesión llega.
    if suyas := llaves():
        _los_buenos(trabajo, suyas)


def el_de_cada(
    trabajo: Path, decide: str, cual: Callable[[dict[str, Any]], Any]
) -> dict[Any, dict[str, Any]] | None:
    """
    El último sello de cada cosa, por lo que `cual` diga de ella. None si vale como está escrito: quien lo lee no lo puede
    comprobar, o todavía no se sella lo que la auditoría traía.
    """
    if decide not in recibidas(trabajo):
        return None
    return {cual(sello["que"]): sello for sello in de(trabajo, decide) or ()}


def _por_decision(son: Buenos) -> dict[str, list[tuple[int, str]]]:
    """Los renglones de cada una, con su lugar. Así los escribe `_renglon`: antes de leer uno ya se ve de qué es."""
    if _de_cada_una[0] is not son:
        suyos: dict[str, list[tuple[int, str]]] = {}
        for lugar, renglon in enumerate(son):
            suyos.setdefault(renglon.partition(_DECIDE)[2].partition('"')[0], []).append((lugar, renglon))
        _de_cada_una[:] = son, suyos
    return _de_cada_una[1]


def de(trabajo: Path, *decisiones: str, ejercicio: str | None = None) -> Iterable[dict[str, Any]] | None:
    suyas = llaves()
    if suyas is None:
        return None
    son = _los_buenos(trabajo, suyas)
    cuales = _de_esas(son, decisiones)
    if ejercicio is None:
        return _lo_que_dicen(cuales)
    marca = f'"ejercicio": "{ejercicio}"'
    de_ese_ano = _lo_que_dicen(renglon for renglon in cuales if marca in renglon)
    return (uno for uno in de_ese_ano if uno["que"].get("ejercicio") == ejercicio)


def _de_esas(son: Buenos, decisiones: Iterable[str]) -> list[str]:
    suyos = _por_decision(son)
    return [renglon for _, renglon in sorted(uno for decide in decisiones for uno in suyos.get(decide, ()))]


def el_ultimo_de_cada(trabajo: Path, decide: str, campo: str) -> Callable[[str], dict[str, Any] | None]:
    """Lo último que se selló de lo que diga ese campo, que es un texto: `el_ultimo_de_cada(…, "aprobar", "corrida")("20261009-170000")`."""
    suyas = llaves()
    son = _los_buenos(trabajo, suyas) if suyas else {}
    marca = f'"{campo}": "'
    de_cada_uno = {renglon.partition(marca)[2].partition('"')[0]: renglon for renglon in _de_esas(son, (decide,))}
    return lambda cual: next(_lo_que_dicen([de_cada_uno[cual]])) if cual in de_cada_uno else None
