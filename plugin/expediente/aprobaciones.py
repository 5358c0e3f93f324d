"""Quién aprobó cada papel, cuándo, en qué versión y con qué pendientes abiertos. Un renglón no se cambia nunca.

    {"fecha": "2026-10-09T18:00:00.000Z", "fecha_de": "compu", "rubro": "500", "papel": "Conciliación bancaria",
     "corrida": "20261009-170000", "quien": "Ana", "pendientes": ["P3"], "nota": …, "huella": …}

`huella` es el SHA-256 del archivo que se aprobó; `corrigio`, que lo corrigió quien lo aprueba; `a_distancia`, que lo vio
en otra compu. Una aprobación existe
desde que el avance la dice, que se guarda de un solo paso, y cuenta si lleva el sello de una persona. Su renglón se escribe a
partir de ahí, y si algo lo corta se escribe en el siguiente cambio del avance.
"""

from collections.abc import Callable, Iterable, Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import sellos
from expediente.archivos import agregar, renglones
from expediente.papel import Papel

CAMPOS = (
    "fecha",
    "fecha_de",
    "rubro",
    "papel",
    "corrida",
    "quien",
    "pendientes",
    "nota",
    "corrigio",
    "a_distancia",
    "huella",
)
_DE_CUAL = ("fecha", "rubro", "papel")
_DE_CUAL_VERSION = (*_DE_CUAL, "corrida", "quien")
_SIN_OTRA = ("en_fila", "elaborando", "pendiente")

NO_CONSTA = (
    "Viene como aprobado, pero no consta quién lo aprobó: pasa si se aprobó en otra compu. Falta aprobarlo otra vez."
)
# La de un papel ya hecho al que no se le pudo cambiar, completar o hacer otra vez lo que se pidió.
SIGUE = "Lo que se pidió no se hizo y el papel sigue como estaba."
SIGUE_IGUAL = "sigue_igual"

Llave = tuple[str, ...]
Selladas = dict[Llave, dict[str, Any]]


def ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "aprobaciones.jsonl")


def llave(ejercicio: str, de: Mapping[str, Any], firma: Any) -> Llave:
    """La firma que un papel dice tener, con la versión y el momento de los que habla."""
    fecha = firma.get("fecha") if isinstance(firma, dict) else None
    return (ejercicio, *map(str, (de.get("rubro"), de.get("nombre") or de.get("papel"), de.get("corrida"), fecha)))


@sellos.con_los_mismos
def selladas(trabajo: Path, ejercicio: str | None = None) -> Selladas | None:
    """Todo lo que se ha aprobado ese año, siga o no; None para quien no lo puede comprobar."""
    suyos = sellos.de(trabajo, "aprobar", ejercicio=ejercicio)
    if suyos is None:
        return None
    ques = (sello["que"] for sello in suyos)
    return {llave(que["ejercicio"], que["aprobacion"], que["aprobacion"]): que for que in ques}


@sellos.con_los_mismos
def vigentes(trabajo: Path, ejercicio: str | None = None) -> Selladas | None:
    """
    De cada papel de ese año, lo último que se selló: lo que se retiró, o se aprobó otra vez, no regresa con un avance de antes. La
    primera de dos firmas sigue junto a la segunda, que pudo no llegar al avance.
    """
    suyos = sellos.de(trabajo, "aprobar", "retirar", ejercicio=ejercicio)
    if suyos is None:
        return None
    de_cada_uno: dict[Llave, Selladas] = {}
    for sello in suyos:
        que = sello["que"]
        cual = llave(que["ejercicio"], que["aprobacion"], que["aprobacion"])
        antes = de_cada_uno.pop(cual[:3], {})
        if sello["decide"] == "aprobar":
            primeras = {
                c: q for c, q in antes.items() if q.get("primera") and q.get("entregado") == que.get("entregado")
            }
            de_cada_uno[cual[:3]] = {**primeras, cual: que}
    return {cual: que for una in de_cada_uno.values() for cual, que in una.items()}


def aprobaron(trabajo: Path, ejercicio: str) -> list[str]:
    """Quiénes firmaron aquí algún papel, aunque después se haya hecho otra vez."""
    quienes = (una["aprobacion"].get("quien") for una in (selladas(trabajo, ejercicio) or {}).values())
    return [str(quien) for quien in dict.fromkeys(quienes) if quien]


def empezo_con_dos(trabajo: Path, ejercicio: str, papel: Papel) -> bool:
    """Alguien ya le selló la primera de dos firmas, en la versión que sea: le sigue faltando la segunda."""
    suyo = llave(ejercicio, papel, None)[:3]
    suyos = (una["que"] for una in sellos.de(trabajo, "aprobar", ejercicio=ejercicio) or ())
    return any(que.get("primera") and llave(que["ejercicio"], que["aprobacion"], None)[:3] == suyo for que in suyos)


@sellos.con_los_mismos
def _la_de_cada_corrida(trabajo: Path) -> Callable[[str], sellos.Sello | None]:
    return sellos.el_ultimo_de_cada(trabajo, "aprobar", "corrida")


def lo_que_se_aprobo(trabajo: Path, corrida: str) -> dict[str, Any] | None:
    """Lo que dice el último sello de esa corrida: sus archivos, en `entregado` y en `apoyo`; None si nadie la ha aprobado."""
    suyo = _la_de_cada_corrida(trabajo)(corrida)
    return suyo["que"] if suyo and suyo["que"].get("entregado") else None


def _se_retiro(papel: dict[str, Any], que: dict[str, Any]) -> bool:
    """Mientras se corrige, no: si no se puede, el papel regresa con su firma. Vale hasta que hay otra versión."""
    if papel.get("estado") in _SIN_OTRA:
        return False
    if que.get("primera"):
        return papel.get("corrida") != que["aprobacion"].get("corrida")
    return papel.get("estado") != "revisado"


def retirar(trabajo: Path, ejercicio: str, papeles: Iterable[dict[str, Any]]) -> None:
    """Sella que ya no está aprobado lo que dejó de estarlo. `papeles`, como están escritos."""
    escritos = {llave(ejercicio, papel, None)[:3]: papel for papel in papeles}
    idas = [
        {"ejercicio": ejercicio, "aprobacion": {c: v for c, v in que["aprobacion"].items() if c in _DE_CUAL_VERSION}}
        for cual, que in (vigentes(trabajo, ejercicio) or {}).items()
        if (papel := escritos.get(cual[:3])) and _se_retiro(papel, que)
    ]
    if idas:
        sellos.solo(trabajo, "retirar", *idas)


def vez(trabajo: Path, ejercicio: str, papel: Papel) -> str | None:
    """El clic con que se aprobó, o con que se puso la primera de dos firmas, si fue aquí."""
    suya = llave(ejercicio, papel, papel.get("aprobacion") or papel.get("primera_firma"))
    suyos = sellos.de(trabajo, "aprobar", ejercicio=ejercicio) or ()
    return next(
        (
            s.get("vez")
            for s in suyos
            if llave(s["que"]["ejercicio"], s["que"]["aprobacion"], s["que"]["aprobacion"]) == suya
        ),
        None,
    )


def como_cuenta(papel: dict[str, Any], ejercicio: str, suyas: Selladas, recibida: bool) -> dict[str, Any]:
    """
    Un papel está aprobado si lo dice el sello de una persona, y como lo dice ese sello; si no, está listo y alguien lo
    aprueba. La primera de dos firmas cuenta igual. Lo que la auditoría traía vale como está escrito mientras no se selle
    (`recibida`): quien cambiara el avance antes lo borraría. La página lo cuenta así en `app/cimientos/sellos/comun/aprobados.ts`.
    """
    primera = papel["estado"] == "listo"
    campo = "primera_firma" if primera else "aprobacion"
    suya = suyas.get(llave(ejercicio, papel, papel.get(campo)))
    firma = suya["aprobacion"] if suya and bool(suya.get("primera")) == primera else None
    if not firma and not recibida:
        return papel
    if primera:
        queda = {c: v for c, v in papel.items() if c != campo}
        return {**queda, campo: firma} if firma else queda
    queda = {c: v for c, v in papel.items() if c not in (campo, "nota")}
    if suya is None or firma is None:
        return {**queda, "estado": "listo", "nota": NO_CONSTA}
    sigue = SIGUE if papel.get("nota_por") == SIGUE_IGUAL else ""
    nota = f"{suya.get('nota') or ''} {sigue}".strip()
    return {**queda, campo: firma, **({"nota": nota} if nota else {})}


def quienes(trabajo: Path, ejercicio: str, papel: Mapping[str, Any]) -> dict[str, dict[str, Any]]:
    """Quién lo revisó y quién lo aprobó, como va en el papel. Con una sola firma, es la misma persona."""
    aprobo, reviso = papel.get("aprobacion"), papel.get("primera_firma")
    if aprobo:
        suyas = selladas(trabajo, ejercicio) or {}
        entregado = suyas.get(llave(ejercicio, papel, aprobo), {}).get("entregado")
        primeras = (
            una["aprobacion"]
            for cual, una in suyas.items()
            if una.get("primera")
            and una.get("entregado") == entregado
            and cual[:4] == llave(ejercicio, papel, None)[:4]
        )
        reviso = max(primeras, key=lambda una: str(una["fecha"]), default=aprobo)
    return {titulo: firma for titulo, firma in (("Revisó", reviso), ("Aprobó", aprobo)) if firma and firma.get("quien")}


def todas(trabajo: Path, ejercicio: str | None = None) -> list[dict[str, Any]]:
    """Las que selló una persona, como las selló."""
    dichas, suyas = list(renglones(ruta(trabajo))), selladas(trabajo, ejercicio)
    if suyas is None:
        return dichas
    buenas = {llave[1:]: suya["aprobacion"] for llave, suya in suyas.items()}
    return [buenas[cual] for una in dichas if (cual := llave("", una, una)[1:]) in buenas]


def asentar(trabajo: Path, papeles: Iterable[dict[str, Any]]) -> None:
    """Escribe el renglón de las aprobaciones que todavía no lo tengan."""
    firmas = [p.get("aprobacion") or p.get("primera_firma") for p in papeles]
    dichas = [una for una in firmas if isinstance(una, dict)]
    dichas = [una for una in dichas if una.get("huella")]
    # Quien no alcanza la llave no sabe si son de una persona: lo hace el siguiente programa de la aplicación.
    if not dichas or not sellos.se_comprueban():
        return
    ya = {tuple(map(str, map(una.get, _DE_CUAL))) for una in renglones(ruta(trabajo))}
    faltan = [una for una in dichas if tuple(map(str, map(una.get, _DE_CUAL))) not in ya]
    # Si no se deja escribir, también.
    with suppress(OSError):
        agregar(ruta(trabajo), *({c: una[c] for c in CAMPOS if c in una} for una in faltan))
