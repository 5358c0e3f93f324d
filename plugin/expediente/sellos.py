"""El sello de lo que decide una persona: quién, cuándo y exactamente qué. Un renglón no se cambia nunca.

    {"fecha": "2026-10-09T18:00:00.000Z", "fecha_de": "nube", "decide": "aprobar", "quien": "Ana", "persona": "p1a2b3c4",
     "vez": "4c…", "que": {…}, "sello": "9f…"}

`sello` es la HMAC de todo lo que va antes en el renglón. Los demás registros dicen en qué quedó cada cosa, y
el asistente los cambia con sus programas: una decisión cuenta sólo si aquí está su sello. `recibido` dice que no se selló al
decidirse: ya venía decidido en una auditoría que alguien dio de alta, o de antes de que hubiera sellos.

Los mismos renglones quedan junto a la llave, donde ninguna sesión llega: el que falte en la auditoría cuenta igual, y
`reponer` lo regresa a su lugar y lo dice.
"""

import json
import os
import re
from collections.abc import Callable, Iterable, Mapping
from contextlib import suppress
from functools import wraps
from pathlib import Path
from typing import Any, TypeVar

from cimientos.forma import Forma
from expediente import Falla
from expediente.archivos import agregar_renglones, como_esta, escribir, ruta_aparte
from expediente.candado import candado
from expediente.comprobados import (
    Buenos,
    Decide,
    Sello,
    anotar,
    con_su_sello,
    de,
    lo_que_dicen,
    los_buenos,
    recibidas,
    van_parejos,
)
from expediente.junto_a_la_llave import junto_a_la_llave, lo_que_dice, sellos_escritos
from expediente.persona import SIN_SU_CUENTA, Persona, archivo_de_llaves, la_persona, llaves
from expediente.tiempos import ahora, despues_de

LLENO = 2**20
DECIDIDO = "siempre"
"""En lugar de quién comparó dos versiones: dicen lo mismo porque así se decidió."""
EL_PRIMERO = "1"
_CON_SU_CUENTA = re.compile(rb'\{"fecha": "[^"]*", "fecha_de": "[^"]*", "persona": "')
_CON_NUMERO = re.compile(rb'"(?:id|apartado)": "([A-Z]\d{1,6})"')
Saca = TypeVar("Saca")


def se_comprueban() -> bool:
    """Quien no alcanza la llave no sabe cuáles puso una persona."""
    return llaves() is not None


def buenos(trabajo: Path) -> list[Sello] | None:
    """Los que puso una persona, en su orden; None para quien no lo puede comprobar."""
    suyas = llaves()
    if suyas is None:
        return None
    return list(lo_que_dicen(los_buenos(trabajo, suyas).todos()))


def anos(trabajo: Path, decide: str) -> set[str]:
    """De cuáles ejercicios hay esa decisión, sin leerlas; ninguno, para quien no las puede comprobar."""
    son = los_buenos(trabajo, suyas) if (suyas := llaves()) else Buenos()
    dichas = (cual.partition(" ") for cual in {*son.lugares, *son.siguen.values()})
    return {ejercicio for clase, _, ejercicio in dichas if clase == decide and ejercicio}


def con_una_cuenta(trabajo: Path) -> bool:
    """Alguien ya decidió algo en ella con su cuenta de un despacho. En otra compu ese sello no se comprueba, pero ahí sigue."""
    return any(_CON_SU_CUENTA.match(renglon) for renglon in lo_que_dice(sellos_escritos(trabajo)).split(b"\n"))


def con_los_mismos(sacar: Callable[..., Saca]) -> Callable[..., Saca]:
    """Lo que se saca de los sellos se vuelve a sacar cuando ya son otros. Es el mismo para todos: quien lo recibe no lo cambia."""
    sacado: dict[tuple[Any, ...], tuple[Buenos | None, Saca]] = {}

    @wraps(sacar)
    def suyo(trabajo: Path, *de_cual: Any) -> Saca:
        suyas = llaves()
        son = None if suyas is None else los_buenos(trabajo, suyas)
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
        if os.path.lexists(sellos_escritos(trabajo)) and como_esta(sellos_escritos(trabajo)) is None:
            # Una carpeta o una liga en su lugar: se aparta, y no se escribe a través de ella.
            aparte = ruta_aparte(trabajo, "sellos.jsonl")
            aparte.parent.mkdir(exist_ok=True)
            os.replace(sellos_escritos(trabajo), aparte)
        son = los_buenos(trabajo, suyas)
        if van_parejos(trabajo):
            return
        valen = dict.fromkeys(son.todos())
        estan = lo_que_dice(sellos_escritos(trabajo)).split(b"\n")
        if faltan := valen.keys() - set(estan):
            # La carpeta pudo regresar de un respaldo: a algo nuevo con el mismo número le tocaría lo que se decidió de otra cosa.
            from expediente.numeros import ya_se_dieron

            ya_se_dieron(trabajo, (uno.decode() for renglon in faltan for uno in _CON_NUMERO.findall(renglon)))
            # En su orden: lo último que se selló de cada cosa es lo que cuenta.
            todos = [*valen, *(uno for uno in estan if uno and uno not in valen)]
            escribir(sellos_escritos(trabajo), b"".join(b"%s\n" % uno for uno in todos))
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
            if len(uno) in (3, 4) and (uno[3:] or [EL_PRIMERO])[0] in (lector, DECIDIDO)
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


def _el_ultimo(trabajo: Path) -> str:
    """Cuándo se puso; vacío si no hay."""
    suyas = llaves()
    ultimo = los_buenos(trabajo, suyas).ultimo() if suyas else None
    return str(next(lo_que_dicen([ultimo]))["fecha"]) if ultimo else ""


class Momento(Forma, closed=True):
    """Cuándo se decidió algo, y quién lo dice: la nube, esta compu o ella sin internet."""

    fecha: str
    fecha_de: str


def momento(trabajo: Path, despues: str = "") -> Momento:
    """Cuándo se decide: lo que diga la nube. Sin ella, el reloj de la compu, que en una auditoría nunca va para atrás."""
    persona = la_persona()
    if persona.hora:
        return {"fecha": persona.hora, "fecha_de": persona.hora_de}
    antes = max(despues, _el_ultimo(trabajo))
    return {"fecha": despues_de(antes) if antes else ahora(), "fecha_de": persona.hora_de}


def sellar(trabajo: Path, decide: Decide, quien: str, que: Mapping[str, Any], cuando: Momento | None = None) -> None:
    """
    Todo lo que decide una persona pasa por aquí, antes de anotarse en su registro: si algo lo corta, queda un sello de
    algo que no se hizo, y lo que cuenta es lo que dice el registro con su sello.
    """
    persona = la_persona()
    if persona.con_cuenta and not persona.cuenta:
        raise Falla(SIN_SU_CUENTA, por="sin_cuenta")
    _poner(trabajo, persona, cuando or momento(trabajo), [{"decide": decide, "quien": quien, "que": que}])


def recibir(trabajo: Path, decididas: list[dict[str, Any]], clases: Iterable[str]) -> None:
    """Lo que una auditoría trae, de un solo paso. Siempre queda el último, que dice que ya se recibió."""
    ultimo = {"decide": "recibir", "quien": "", "que": {"sellados": len(decididas), "clases": sorted(clases)}}
    recibidas = [{**una, "recibido": True} for una in decididas]
    _poner(trabajo, la_persona(), momento(trabajo), [*recibidas, ultimo])


def solo(trabajo: Path, decide: Decide, *ques: Mapping[str, Any]) -> None:
    """Lo que ya no decide nadie: lo anota cualquier programa de la aplicación, que alcanza la llave."""
    _sin_persona(trabajo, decide, "", ques)


def de_otra_compu(trabajo: Path, decide: Decide, quien: str, que: Mapping[str, Any]) -> None:
    """Lo que una persona decidió para toda la auditoría en otra compu del despacho, que lo dejó firmado."""
    _sin_persona(trabajo, decide, quien, (que,))


def _sin_persona(trabajo: Path, decide: Decide, quien: str, ques: Iterable[Mapping[str, Any]]) -> None:
    ultimo, suyas = _el_ultimo(trabajo), llaves()
    fecha = despues_de(ultimo) if ultimo else ahora()
    dichos = [{"fecha": fecha, "fecha_de": "compu", "decide": decide, "quien": quien, "que": que} for que in ques]
    _agregar(trabajo, [_renglon(suyas[0], dicho) for dicho in dichos] if suyas else [])


def _poner(trabajo: Path, persona: Persona, cuando: Momento, dichos: list[dict[str, Any]]) -> None:
    id = (persona.cuenta or {}).get("id")
    base = {**cuando, **({"persona": id} if id else {}), "vez": persona.vez}
    reponer(trabajo)
    ya = los_buenos(trabajo, llaves() or [persona.llave])
    _agregar(trabajo, [_uno_nuevo(persona.llave, {**base, **dicho}, ya) for dicho in dichos])


def _renglon(llave: bytes, dato: dict[str, Any]) -> bytes:
    return con_su_sello(llave, json.dumps(dato, ensure_ascii=False).encode()[:-1])


def _uno_nuevo(llave: bytes, dicho: dict[str, Any], ya: Buenos) -> bytes:
    """Lo que algo cortó se sella otra vez con la misma hora: si fuera el mismo renglón, contaría en el lugar de antes."""
    renglon, otra = _renglon(llave, dicho), 1
    while renglon in ya:
        renglon, otra = _renglon(llave, {**dicho, "otra": otra}), otra + 1
    return renglon


def _agregar(trabajo: Path, renglones: list[bytes]) -> None:
    anotar(sellos_escritos(trabajo), renglones)
    # También quedan donde ninguna sesión llega.
    if suyas := llaves():
        los_buenos(trabajo, suyas)


def el_de_cada(trabajo: Path, decide: Decide, cual: Callable[[dict[str, Any]], Any]) -> dict[Any, Sello] | None:
    """
    El último sello de cada cosa, por lo que `cual` diga de ella. None si vale como está escrito: quien lo lee no lo puede
    comprobar, o todavía no se sella lo que la auditoría traía.
    """
    if decide not in recibidas(trabajo):
        return None
    return {cual(sello["que"]): sello for sello in de(trabajo, decide) or ()}


def el_ultimo_de_cada(trabajo: Path, decide: Decide, campo: str) -> Callable[[str], Sello | None]:
    """Lo último que se selló de lo que diga ese campo, que es un texto: `el_ultimo_de_cada(…, "aprobar", "corrida")("20261009-170000")`."""
    suyas = llaves()
    son = los_buenos(trabajo, suyas) if suyas else Buenos()
    marca = f'"{campo}": "'.encode()
    de_cada_uno: dict[bytes, bytes] = {}

    def el_ultimo(cual: str) -> Sello | None:
        # Casi siempre se pregunta por algo que no tiene ninguno: para saberlo no hace falta repartirlos.
        if not de_cada_uno and not son.dicen(b'%s%s"' % (marca, cual.encode())):
            return None
        if not de_cada_uno:
            de_cada_uno.update((uno.partition(marca)[2].partition(b'"')[0], uno) for uno in son.de([decide], None))
        suyo = de_cada_uno.get(cual.encode())
        return next(lo_que_dicen([suyo])) if suyo else None

    return el_ultimo
