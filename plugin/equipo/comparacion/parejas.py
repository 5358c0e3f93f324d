"""Cuál archivo de la carpeta del equipo es el mismo papel que hizo Varemo."""

import os
import re
from collections.abc import Callable, Iterable, Iterator
from functools import cache
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.recorrer import recorrer_entera
from equipo.comparacion.valores import parecido, raices
from expediente import Falla
from expediente.dias import MESES
from expediente.nombres import plano
from papeles.hechura.entregas import MARCA

TIPOS = {".xlsx", ".xlsm", ".docx", ".xls", ".doc"}
# Cómo le dice cada quien a la última versión, a su número y a su fecha.
_SOBRAN = re.compile(
    r"\b(?:final|definitiv[oa]|version|ver|copia|rev|revisad[oa]|corregid[oa]|nuev[oa]|papel|cedula|v\d+|\d+|[a-z]{1,2}|"
    r"ene|feb|mar|abr|may|jun|jul|ago|sep|sept|oct|nov|dic|enero|febrero|marzo|abril|mayo|junio|julio|agosto|septiembre|"
    r"octubre|noviembre|diciembre)\b"
)
# Lo que se guarda de un conteo es la fuente de su papel, y no el mismo papel hecho por el equipo.
_DE_UN_CONTEO = re.compile(r"(?:hoja para contar|lo contado|memorandum de la observacion)\b")
_PARECE = 0.55
_CASI = 0.3
_CAMBIO = 0.12
_DE_OTRO = 0.55
_DUDA = 0.12


class Archivo(NamedTuple):
    """Uno de la copia de la carpeta del equipo."""

    local: str
    huella: tuple[int, int]

    @property
    def nombre(self) -> str:
        return self.local.rpartition("/")[2]


def _es_de_otro_ano(local: str, ejercicio: str, otros: set[str]) -> bool:
    """El equipo puede tener los dos años en la misma carpeta, con papeles que se llaman igual."""
    dichos = set(re.findall(r"(?<!\d)20\d\d(?!\d)", local))
    return ejercicio not in dichos and not dichos.isdisjoint(otros)


def del_equipo(archivos: Path, ejercicio: str, otros: set[str]) -> list[Archivo]:
    """Los que pueden ser un papel de ese ejercicio; nunca uno que hizo Varemo. `otros`, los demás que lleva la auditoría."""

    def hallar() -> Iterator[Archivo]:
        for carpeta, carpetas, nombres in recorrer_entera(archivos):
            carpetas.sort()
            for nombre in sorted(nombres):
                tronco, tipo = os.path.splitext(nombre)
                if (
                    tipo.lower() in TIPOS
                    and not nombre.startswith(("~$", "."))
                    and MARCA.strip().lower() not in tronco.lower()
                    and not _DE_UN_CONTEO.match(plano(tronco))
                ):
                    ruta = Path(carpeta, nombre)
                    datos, local = ruta.lstat(), ruta.relative_to(archivos).as_posix()
                    if not ruta.is_symlink() and not _es_de_otro_ano(local, ejercicio, otros):
                        yield Archivo(local, (datos.st_mtime_ns, datos.st_size))

    return list(hallar())


@cache
def _tronco(nombre: str) -> str:
    sin_tipo = re.sub(r"\.[a-z]{3,4}$", "", nombre, flags=re.IGNORECASE)
    return " ".join(_SOBRAN.sub(" ", re.sub(r"[^\w]+|_", " ", plano(sin_tipo))).split())


@cache
def _cortas(tronco: str) -> frozenset[str]:
    return frozenset(raiz[:4] for raiz in raices(tronco))


def se_llaman(papel: str, archivo: str) -> float:
    """De 0 a 1, qué tan parecidos son sus nombres."""
    uno, otro = _tronco(papel), _tronco(archivo)
    if uno == otro:
        return 1.0
    comunes = len(_cortas(uno) & _cortas(otro))
    return 0.95 * 2 * comunes / (len(_cortas(uno)) + len(_cortas(otro))) if comunes else 0.0


@cache
def _senas(nombre: str) -> frozenset[str]:
    """Su cuenta o su mes: sobran para saber qué papel es, y dicen cuál de varios que se llaman igual."""
    sueltas = re.findall(r"[a-z]+\d?\b|[a-z]+|\d+", plano(nombre))
    meses = (mes for mes in MESES for una in sueltas if len(una) > 2 and mes.startswith(una))
    return frozenset((*meses, *(una for una in sueltas if una.isdigit() and not re.fullmatch(r"20\d\d", una))))


class Cual(NamedTuple):
    """Un papel de Varemo. Cada rubro puede tener el suyo con el mismo nombre: su sumaria."""

    nombre: str
    clave: str
    rubro: str

    def se_llama_como(self, otro: "Cual") -> bool:
        return plano(self.nombre) == plano(otro.nombre) and self.clave != otro.clave


def _que_tanto_es(papel: Cual, archivo: Archivo) -> tuple[float, int, bool]:
    como = max(se_llaman(uno, archivo.nombre) for uno in (papel.nombre, f"{papel.nombre} {papel.rubro}"))
    if como < _PARECE:
        return como, 0, False
    return como, len(_senas(papel.nombre) & _senas(archivo.nombre)), _en_su_rubro(archivo, papel)


def _en_su_rubro(archivo: Archivo, papel: Cual) -> bool:
    carpetas = archivo.local.split("/")[:-1]
    return any(
        papel.clave in re.findall(r"\w+", c) or parecido(raices(papel.rubro), raices(c)) >= 0.5 for c in carpetas
    )


def candidatos(papeles: Iterable[Cual], archivos: list[Archivo]) -> dict[Cual, list[Archivo]]:
    """Los que vale la pena abrir de cada papel: el que se llama como otro, o está en la carpeta del suyo, es de ése."""
    suyos: dict[Cual, list[Archivo]] = {papel: [] for papel in papeles}
    for archivo in archivos:
        como = {papel: _que_tanto_es(papel, archivo) for papel in suyos}
        mejor = max(como.values(), default=(0.0, 0, False))
        for papel, tanto in como.items():
            if tanto == mejor and mejor[0] >= _PARECE:
                suyos[papel].append(archivo)
    return suyos


def _forma(una: frozenset[str], otra: frozenset[str]) -> float:
    """Cuánto de lo que dice el más chico está en el otro."""
    return len(una & otra) / min(len(una), len(otra)) if una and otra else 0.0


def elegir(
    papel: Cual,
    posibles: list[Archivo],
    papeles: Iterable[Cual],
    forma_de: Callable[[Archivo | None], frozenset[str]],
) -> tuple[Archivo | None, dict[str, Any]]:
    """El suyo y cómo se supo. `forma_de` da las palabras de sus hojas y títulos; con None, las del papel de Varemo."""
    se_repite = any(papel.se_llama_como(otro) for otro in papeles)
    valen = []
    for archivo in posibles:
        suyo, _, cerca = _que_tanto_es(papel, archivo)
        try:
            forma: float | None = _forma(forma_de(None), forma_de(archivo))
        except Falla:
            forma = None  # No se deja leer: al compararlo se dice por qué.
        valen.append((suyo + 0.3 * cerca + 0.5 * (_CASI if forma is None else forma), suyo, cerca, forma, archivo))
    valen.sort(key=lambda uno: (-uno[0], uno[4].local))
    # El de un rubro y el de otro traen las mismas columnas: sin su carpeta, lo dicen sus renglones.
    son = [uno for uno in valen if uno[3] is None or uno[3] >= (_DE_OTRO if se_repite and not uno[2] else _CAMBIO)]
    if not son:
        cercanos = [uno for uno in valen if uno[2] or uno[1] == 1]
        if not cercanos:
            return None, {"estado": "sin_pareja"}
        nota = "En la carpeta del equipo hay uno que se llama así, pero sus hojas y títulos son otros."
        return None, {"estado": "sin_pareja", "cerca": cercanos[0][4].nombre, "nota": nota}
    if len(son) > 1 and son[0][0] - son[1][0] < _DUDA:
        casi = [uno[4] for uno in son if son[0][0] - uno[0] < _DUDA]
        return None, {"estado": "en_duda", "candidatos": [{"archivo": uno.nombre, "local": uno.local} for uno in casi]}
    _, suyo, cerca, forma, archivo = son[0]
    como = "igual" if (forma or 0) >= 0.9 else "parecida" if (forma or 0) >= _CASI else "cambio"
    return archivo, {
        "estado": "emparejado",
        "por": ["nombre", *(["rubro"] if cerca else []), *(["forma"] if como != "cambio" else [])],
        "nombre": "igual" if suyo == 1 else "parecido",
        **({} if forma is None else {"forma": como}),
    }
