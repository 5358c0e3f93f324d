"""Lo que se pide por meses y sólo llegó en parte: se ve en los nombres de los archivos del cliente, sin abrir ninguno."""

import re
from collections.abc import Iterable
from pathlib import Path
from typing import Any, NamedTuple

from dudas.cliente.palabras import meses_seguidos
from expediente import alta, esperas
from expediente.dias import MESES, meses_en
from expediente.nombres import plano

_ANO = re.compile(r"(?<!\d)20\d\d")
# De varias cuentas o sucursales, el archivo de un mes no dice que ese mes ya esté.
_DE_VARIAS = re.compile(r"\b(?:tod[ao]s|amb[ao]s|cada|sus|dos|tres|cuatro|\d+)\b", re.IGNORECASE)
# Lo que sólo dice cuándo.
_CUANDO = esperas.claves(" ".join(MESES)) | {mes[:3] for mes in MESES} | {"sept"}


class Parte(NamedTuple):
    que: tuple[str, str] | None
    """Cómo se llama una sola: «la», «balanza»."""
    llegaron: list[int]
    faltan: list[int]

    def dicha(self) -> str:
        """«Subieron la balanza de agosto; falta la de septiembre»."""
        subieron, falta = meses_seguidos(self.llegaron), meses_seguidos(self.faltan)
        if self.que is None:
            return f"Subieron lo de {subieron}; falta lo de {falta}"
        articulo, nombre = self.que
        los = "las" if articulo == "la" else "los"
        cosa = f"{articulo} {nombre}" if len(self.llegaron) == 1 else f"{los} {_en_plural(nombre)}"
        queda = f"falta {articulo}" if len(self.faltan) == 1 else f"faltan {los}"
        return f"Subieron {cosa} de {subieron}; {queda} de {falta}"


def _en_plural(una: str) -> str:
    nombre, *de_que = una.split(" ", 1)
    return " ".join([re.sub(r"ción$", "cion", nombre) + ("s" if nombre[-1] in "aeiou" else "es"), *de_que])


def _en_singular(nombre: str) -> str:
    if nombre.endswith("ciones"):
        return f"{nombre[:-6]}ción"
    return re.sub(r"(?<=[lrd])es$|s$", "", nombre)


def _una_sola(pide: str) -> tuple[str, str] | None:
    """De «Las balanzas de comprobación», cómo se dice una; None si no empieza así."""
    hallado = re.match(r"(la|el|las|los)\s+(\w+)( de cuenta\b)?", pide.strip().lower())
    if not hallado:
        return None
    articulo, nombre, de_cuenta = hallado.groups("")
    una = _en_singular(nombre) if articulo.endswith("s") else nombre
    return ("la" if articulo in ("la", "las") else "el"), una + de_cuenta


def _meses(desde: str, hasta: str) -> list[str]:
    ano, mes = map(int, desde.split("-"))
    todos = []
    while (uno := f"{ano}-{mes:02}") <= hasta:
        todos.append(uno)
        ano, mes = (ano, mes + 1) if mes < 12 else (ano + 1, 1)
    return todos


def _los_del_nombre(nombre: str) -> tuple[set[str], set[str]]:
    """Sus meses y sus años: «enero a marzo» son tres."""
    dicho = plano(nombre).replace("_", " ")
    suyos = meses_en(dicho)
    if len(suyos) == 2 and " y " not in dicho:
        suyos = [f"{mes:02}" for mes in range(int(suyos[0]), int(suyos[1]) + 1)]
    return set(suyos), set(_ANO.findall(dicho))


def _es_de_eso(pide: list[str], archivo: set[str]) -> bool:
    """«Balanza agosto» es de las balanzas de comprobación; «Estado de resultados», no de los estados de cuenta."""
    return bool(pide) and pide[0] in archivo and (len(pide) == 1 or pide[1] in archivo or archivo == {pide[0]})


def en_parte(trabajo: Path, ejercicio: str, pedidas: Iterable[dict[str, Any]]) -> dict[str, Parte]:
    """De cada solicitud pendiente que pide varios meses, cuáles ya subieron, por su número."""
    por_meses = [
        una
        for una in pedidas
        if una["estado"] == "pendiente"
        and una.get("desde")
        and una["desde"] < (una.get("hasta") or "")
        and not _DE_VARIAS.search(una["pide"])
    ]
    suya = alta.leer(trabajo)
    copia = suya["ejercicios"].get(ejercicio, {}).get("espejos", {}).get("cliente")
    if not por_meses or not copia:
        return {}
    sobran = _CUANDO | esperas.claves(suya.get("empresa", ""))
    archivos = [
        (*_los_del_nombre(uno.nombre), {palabra for palabra in uno.palabras - sobran if palabra.isalpha()})
        for uno in esperas.archivos({"cliente": copia})
    ]
    hallados = {}
    for una in por_meses:
        pide = esperas.en_orden(una["pide"])
        pedidos = _meses(una["desde"], una["hasta"])
        llegaron = [
            uno
            for uno in pedidos
            if any(
                uno[5:] in meses and (not anos or uno[:4] in anos) and _es_de_eso(pide, palabras)
                for meses, anos, palabras in archivos
            )
        ]
        if 0 < len(llegaron) < len(pedidos):
            faltan = [int(uno[5:]) for uno in pedidos if uno not in llegaron]
            hallados[una["id"]] = Parte(_una_sola(una["pide"]), [int(uno[5:]) for uno in llegaron], faltan)
    return hallados
