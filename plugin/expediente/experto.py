"""Los expertos que contrata el despacho: el papel de cada uno, con un renglón por cada papel que usa su trabajo.

    {"version": 1, "ejercicios": {"2026": {"usos": [
      {"papel": "El experto del despacho: actuario", "campo": "actuario", "razon": "Las obligaciones laborales pesan.",
       "quien": "Ana Solís", "usa": {"rubro": "2400", "nombre": "Cálculos actuariales"}, "cuando": …}]}}}

Uno con `solo` deja sin efecto los de antes de ese experto, también los de otra compu.
El de la empresa no va aquí: es parte de su evidencia (NIA 500, párrafo 8).
"""

from collections.abc import Iterable, Iterator, Mapping
from pathlib import Path
from typing import Any

from expediente import avance
from expediente.campos import textos
from expediente.del_socio import por_ejercicio
from expediente.nombres import plano
from expediente.persona import quien_pidio
from expediente.registro import Registro
from expediente.tiempos import despues_de


def _ajeno(trabajo: Path, antes: dict[str, Any], despues: dict[str, Any]) -> Iterator[str]:
    """Mientras nadie apruebe el trabajo de un experto, antes de firmar se lee qué papeles lo usan."""
    for ejercicio, era in antes["ejercicios"].items():
        valen, valian = (_los_que_valen(suyo.get("usos") or []) for suyo in (despues["ejercicios"][ejercicio], era))
        siguen = [(plano(uno["papel"]), _cual(uno["usa"])) for uno in valen]
        for uno in valian:
            if (plano(uno["papel"]), _cual(uno["usa"])) not in siguen:
                yield f"“{uno['usa']['nombre']}” ya no usa el trabajo de “{uno['papel']}”."


EXPERTO = Registro("experto.json", {"version": 1, "ejercicios": {}}, por_ejercicio, ajeno=_ajeno)
SE_LLAMA = "El experto del despacho"
GENERALES = ("GENERALES", "Generales")
# NIA 620, párrafos 9 a 13.
PROCEDIMIENTOS = [
    "Evaluar su competencia, su capacidad y su objetividad",
    "Conocer su campo lo suficiente para decidir qué se le pide y evaluar lo que entregue",
    "Acordar por escrito su trabajo, lo que le toca a cada quien y la confidencialidad",
    "Evaluar si su trabajo sirve: sus conclusiones, sus supuestos y métodos, y los datos que usó",
]


def usos(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    suyos = EXPERTO.leer(trabajo)["ejercicios"].get(ejercicio, {}).get("usos") or []
    return [uno for uno in suyos if isinstance(uno, dict)]


def de_todas(trabajo: Path, ejercicio: str, otras: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """Los que siguen valiendo, cada uno una vez. Los que se ligaron en otra compu de la auditoría también."""
    return _los_que_valen([*(uno for otra in otras for uno in otra.get("expertos") or []), *usos(trabajo, ejercicio)])


def _los_que_valen(suyos: Iterable[dict[str, Any]]) -> list[dict[str, Any]]:
    valen: dict[str, dict[tuple[str, ...], dict[str, Any]]] = {}
    for uno in sorted(suyos, key=lambda uno: str(uno.get("cuando") or "")):
        del_experto = valen.setdefault(plano(str(uno.get("papel"))), {})
        if uno.get("solo"):
            del_experto.clear()
        del_experto[_cual(uno.get("usa") or {})] = uno
    return [uno for del_experto in valen.values() for uno in del_experto.values()]


def _cual(papel: Mapping[str, Any]) -> tuple[str, ...]:
    return tuple(plano(papel.get(campo) or "") for campo in ("rubro", "nombre"))


def ligados(suyos: Iterable[dict[str, Any]], del_ano: Mapping[str, Any], papel: Mapping[str, Any]) -> str:
    """Para quien hace ese papel: qué experto le da su trabajo, y si ya es evidencia; o quién usa el del suyo."""
    dichos = []
    for uso in suyos:
        suyo = avance.buscar(del_ano, GENERALES[0], str(uso.get("papel")))
        usa = uso.get("usa") or {}
        if suyo and _cual(usa) == _cual(papel):
            aprobado = suyo.get("estado") == "revisado"
            falta = ", que nadie ha aprobado: todavía no es evidencia; dilo en la conclusión (NIA 620)"
            dichos.append(f"“{suyo['nombre']}”{'' if aprobado else falta}")
        elif suyo and _cual(suyo) == _cual(papel):
            dichos.append(f"“{usa.get('nombre')}” ({usa.get('rubro')}), que usa el trabajo de este experto")
    return "; ".join(dichos)


def agregar(trabajo: Path, ejercicio: str, dado: Any, otras: list[dict[str, Any]]) -> dict[str, Any]:
    """Su papel entra al alcance, ligado al que usa su trabajo. Pedido para otro, el mismo papel sirve a los dos."""
    dicho = textos(dado, ("campo", "razon"), ("quien",))
    usa = textos(dado.get("usa"), ("rubro", "nombre"))
    nombre = f"{SE_LLAMA}: {dicho['campo']}"
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        avance.exigir_abierto(del_ano)
        suyo = avance.el_papel(del_ano, usa["rubro"], usa["nombre"])
        avance.agregar_rubro(del_ano, *GENERALES)
        nota = f"Lo pidió el plan: un experto que contrata el despacho, para “{suyo['nombre']}” (NIA 620, párrafo 7)."
        nota += f" {dicho['razon'].rstrip('.')}."
        nota += f" Lo agregó {quien}." if (quien := quien_pidio(dicho.get("quien"))) else ""
        avance.agregar_papel(del_ano, GENERALES[0], nombre, nota=nota, procedimientos=PROCEDIMIENTOS)
        # Va después de los que ya hay, aunque el reloj de otra compu vaya adelante.
        cuando = despues_de(
            max((str(uno.get("cuando") or "") for uno in de_todas(trabajo, ejercicio, otras)), default="")
        )
        uso = {"papel": nombre, **dicho, "usa": {campo: suyo[campo] for campo in ("rubro", "nombre")}, "cuando": cuando}
        if dado.get("solo") is True:
            uso["solo"] = True
        with EXPERTO.cambiar(trabajo) as dato:
            suyos = dato["ejercicios"].setdefault(ejercicio, {})
            suyos["usos"] = [*(suyos.get("usos") or []), uso]
    return uso
