"""Lo que se pide por meses y ya llegó, entero o en parte: se ve en los nombres de los archivos del cliente, sin abrir ninguno."""

import re
from collections.abc import Iterable
from datetime import datetime
from pathlib import Path, PurePosixPath
from typing import Any, NamedTuple

from dudas.cliente.palabras import meses_seguidos
from expediente import alta, esperas, ficha, nombres, solicitudes
from expediente.dias import MESES, mes_en_espanol, meses_en
from expediente.nombres import plano
from expediente.su_nombre import SuNombre

# De varias cuentas o sucursales, el archivo de un mes no dice que ese mes ya esté.
_DE_VARIAS = re.compile(r"\b(?:tod[ao]s|amb[ao]s|cada|sus|dos|tres|cuatro|\d+)\b", re.IGNORECASE)
# Lo que pide varias cosas: una sola no es lo que falta.
_VARIAS_COSAS = re.compile(r",| [ye] |[+&/]")
# El archivo que dice lo que no está, o que sólo lleva a otro lado.
_TODAVIA_NO = re.compile(r"\b(?:falta|espera)")
_NO_ES_EL_ARCHIVO = (".lnk", ".url", ".tmp", ".part", ".crdownload")

_MES = rf"{'|'.join(MESES)}|sept|{'|'.join(mes[:3] for mes in MESES)}"
# «09 septiembre»: muchos numeran sus archivos para que queden en orden.
_NUMERADO = re.compile(rf"\b(?P<n>0[1-9]|1[0-2])[ -]+(?P<mes>{_MES})\b")
# El último día es el mes entero; cualquier otro, sólo una parte.
_DIA = r"(?:28|29|30|31)[ -]+"
_FECHA = re.compile(
    r"\b(?P<a>20\d\d)[ -]*(?P<m>0[1-9]|1[0-2])(?!\d)(?:[ -]*(?:28|29|30|31)\b)?"
    rf"|\b(?:{_DIA})?(?P<m2>0[1-9]|1[0-2])[ -]*(?P<a2>20\d\d)\b"
    rf"|\b(?:{_DIA})?(?P<mes>{_MES})\b(?:[ -]+(?P<a3>20\d\d|\d\d)\b)?"
    r"|\b(?P<a4>20\d\d)\b"
)


class Parte(NamedTuple):
    que: tuple[str, str] | None
    """Cómo se llama una sola: «la», «balanza»."""
    llegaron: list[int]
    faltan: list[int]

    def dicha(self) -> str:
        """«Subieron la balanza de agosto; falta la de septiembre»."""
        subieron, falta = meses_seguidos(self.llegaron), meses_seguidos(self.faltan)
        if self.que is None:
            return f"Subieron lo de {subieron}; {f'falta lo de {falta}' if falta else 'falta que lo revisemos'}"
        articulo, nombre = self.que
        los = "las" if articulo == "la" else "los"
        cosa = f"{articulo} {nombre}" if len(self.llegaron) == 1 else f"{los} {_en_plural(nombre)}"
        if not falta:
            # Se sigue pidiendo hasta que alguien los abra.
            return f"Subieron {cosa} de {subieron}; falta que {los} revisemos"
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


class Dicho(NamedTuple):
    """Lo que dice el nombre de un archivo."""

    meses: set[str]
    ano: str | None
    que: set[str]
    carpeta: frozenset[str]
    """Lo que dice su carpeta, sin fechas: «BBVA»."""


def _leer(archivo: esperas.Archivo, su_nombre: SuNombre, empresa: set[str]) -> Dicho | None:
    """None si algo de su nombre no se entiende: puede ser de otra cosa, de otro año, o sólo una parte."""
    lugar = PurePosixPath(archivo.ruta)
    # «Julio Pérez, S.A.» no dice julio.
    suyas = re.findall(r"[a-z]+|\d+|-", su_nombre.fuera_del_archivo(plano(lugar.stem)))
    partes = (mes_en_espanol(uno) for uno in suyas if uno not in empresa)
    dicho = " ".join(uno for uno in partes if uno not in ("de", "del"))
    dicho = _NUMERADO.sub(
        lambda uno: uno["mes"] if MESES[int(uno["n"]) - 1].startswith(uno["mes"][:3]) else uno[0], dicho
    )
    if lugar.suffix.lower() in _NO_ES_EL_ARCHIVO or _TODAVIA_NO.search(dicho):
        return None
    meses: list[int] = []
    anos: set[str] = set()
    con_numero: set[bool] = set()
    acaba = 0
    for fecha in _FECHA.finditer(dicho):
        dado = fecha.groupdict()
        anos |= {f"20{ano[-2:]}" for cual, ano in dado.items() if cual[0] == "a" and ano}
        numero = dado["m"] or dado["m2"]
        if not numero and not dado["mes"]:
            continue
        mes = int(numero) if numero else next(n for n, uno in enumerate(MESES, 1) if uno.startswith(dado["mes"]))
        con_numero.add(bool(numero))
        seguidos = meses and dicho[acaba : fecha.start()].strip() in ("a", "al", "-")
        meses += range(meses[-1] + 1 if seguidos else mes, mes + 1)
        acaba = fecha.end()
    if not meses:
        return None
    # Sin año en su nombre, el de su carpeta.
    de_carpetas = (set(re.findall(r"(?<!\d)20\d\d(?!\d)", uno)) for uno in reversed(lugar.parent.parts))
    anos = anos or next(filter(None, de_carpetas), set())
    que = esperas.claves(_FECHA.sub(" ", dicho))
    # «2026-09 agosto» se mandó en septiembre.
    dos_fechas = len(con_numero) > 1 and len(set(meses)) > 1
    if dos_fechas or len(anos) > 1 or any(uno.isdigit() for uno in que):
        return None
    carpeta = (uno for uno in esperas.claves(_FECHA.sub(" ", plano(lugar.parent))) if uno.isalpha())
    return Dicho({f"{mes:02}" for mes in meses}, next(iter(anos), None), que, frozenset(carpeta))


def _cosas(pide: str) -> list[str]:
    return esperas.en_orden(_FECHA.sub(" ", plano(pide)))


def _es_de_eso(pide: str, que: set[str]) -> bool:
    """«Balanza agosto» es de las balanzas de comprobación; «Auxiliar de bancos», sólo una parte de los auxiliares."""
    cosas = _cosas(pide)
    return bool(cosas) and (que == set(cosas) or (que == {cosas[0]} and not _VARIAS_COSAS.search(pide)))


def _en_todas(pide: str, por_carpeta: dict[frozenset[str], set[str]]) -> list[str]:
    """
    Si hay una carpeta por banco, un mes llegó cuando está en todas. Lo que quedó suelto afuera de ellas no es de otro banco: mandaron
    ahí el que faltaba, o uno otra vez.
    """
    suyas = [meses for carpeta, meses in por_carpeta.items() if not any(carpeta < otra for otra in por_carpeta)]
    if len(suyas) < 2:
        return sorted(set().union(*por_carpeta.values()))
    # De lo que no va por cuenta, otra carpeta con otros meses puede ser lo mismo mandado dos veces: no se sabe cuáles faltan.
    por_cuenta = re.search(r"\bcuentas?\b|\bbancos?\b", plano(pide))
    return sorted(set.intersection(*suyas)) if por_cuenta or all(meses == suyas[0] for meses in suyas) else []


def _por_meses(una: dict[str, Any]) -> bool:
    return bool(
        una["estado"] == "pendiente"
        and una.get("desde")
        and una["desde"] < (una.get("hasta") or "")
        # De más de un año, «agosto» no dice cuál.
        and len(_meses(una["desde"], una["hasta"])) <= 12
        and not _DE_VARIAS.search(una["pide"])
    )


def _en_la_copia(trabajo: Path, ejercicio: str, por_meses: list[dict[str, Any]]) -> dict[str, dict[str, list[str]]]:
    """Los meses que ya subieron de cada una, en cada carpeta, por lo que pide: cada compu le pone su número."""
    suya = alta.leer(trabajo)
    copia = alta.de_ese_ano(suya, ejercicio)["espejos"].get("cliente")
    if not por_meses or not copia:
        return {}
    sus_nombres = ficha.nombres(trabajo)
    su_nombre = SuNombre(*sus_nombres)
    empresa = {una for nombre in sus_nombres for una in nombres.palabras(nombre) if not meses_en(una)}
    primeras = {cosa for una in por_meses for cosa in _cosas(una["pide"])[:1]}

    def nombra_alguna(nombre: str) -> bool:
        """Casi todo son facturas, por miles, y entender cada nombre tarda."""
        letras = re.sub(r"[^a-z0-9]", "", nombre.lower() if nombre.isascii() else plano(nombre))
        return any(cosa in letras for cosa in primeras)

    leidos = [(uno, _leer(uno, su_nombre, empresa)) for uno in esperas.archivos({"cliente": copia}, nombra_alguna)]
    hallados = {}
    for una in por_meses:
        suyos = [(uno, dicho) for uno, dicho in leidos if dicho and _es_de_eso(una["pide"], dicho.que)]
        por_carpeta: dict[str, set[str]] = {}
        for uno, dicho in suyos:
            # Sin año, el que se guardó antes de ese mes es de un año anterior.
            guardado = f"{datetime.fromtimestamp(uno.cambio):%Y-%m}"
            por_carpeta.setdefault(" ".join(sorted(dicho.carpeta)), set()).update(
                mes
                for mes in _meses(una["desde"], una["hasta"])
                if mes[5:] in dicho.meses and (dicho.ano == mes[:4] if dicho.ano else guardado >= mes)
            )
        if por_carpeta:
            hallados[plano(una["pide"])] = {carpeta: sorted(meses) for carpeta, meses in por_carpeta.items()}
    return hallados


def para_las_demas(trabajo: Path, ejercicio: str) -> dict[str, dict[str, list[str]]]:
    """La carpeta del cliente puede no estar en todas las compus, y el correo lo manda cualquiera."""
    return _en_la_copia(trabajo, ejercicio, [*filter(_por_meses, solicitudes.leer(trabajo, ejercicio)["solicitudes"])])


def en_parte(
    trabajo: Path, ejercicio: str, pedidas: Iterable[dict[str, Any]], otras: Iterable[dict[str, Any]] = ()
) -> dict[str, Parte]:
    """De cada solicitud pendiente que pide varios meses, cuáles ya subieron, por su número."""
    por_meses = [*filter(_por_meses, pedidas)]
    subieron = [_en_la_copia(trabajo, ejercicio, por_meses), *(otra.get("subieron_en") or {} for otra in otras)]
    hallados = {}
    for una in por_meses:
        # Una compu puede tener sólo la carpeta de un banco: se juntan antes de decir qué meses están en todas.
        por_carpeta: dict[frozenset[str], set[str]] = {}
        for suyos in subieron:
            for carpeta, meses in suyos.get(plano(una["pide"]), {}).items():
                por_carpeta.setdefault(frozenset(carpeta.split()), set()).update(meses)
        llegaron = _en_todas(una["pide"], por_carpeta)
        si, no = (
            [int(mes[5:]) for mes in _meses(una["desde"], una["hasta"]) if (mes in llegaron) is llego]
            for llego in (True, False)
        )
        if si:
            hallados[una["id"]] = Parte(_una_sola(una["pide"]), si, no)
    return hallados
