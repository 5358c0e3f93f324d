"""Si la norma que el asistente dice haber leído se pudo leer aquí. Con su pura palabra, a la persona le llegaría como verificada."""

import os
import re
from collections.abc import Callable, Iterator
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import leer_si_sirve
from expediente.nombres import plano
from fuentes.leyes.biblioteca import ARTICULO, Biblioteca
from fuentes.leyes.leyes import LEYES, REGLAMENTOS
from fuentes.leyes.novedades import en_letra

# Lo que escribe en lugar de dejarlo vacío.
_NO_SE_LEYO = re.compile(r"^\W*(?:$|(?:no|n/?a|sin|ningun[ao]?|pendiente)\b)|\bde memoria\b|\bpor verificar\b")
_NOMBRES = {**REGLAMENTOS, **LEYES}
_LEY = re.compile(rf"\b(reglamento del? (?:la )?)?({'|'.join([*map(plano, LEYES.values()), *_NOMBRES])})\b")
# “Código de Comercio” o “LGTOC”; “los artículos 28 y 30” no dice cuál.
_OTRA_LEY = re.compile(r"\b(?:ley|codigo|reglamento) (?!de etica)\w|^\W*l(?!os\b)\w+,? art")
_NUMERO = r"\d+[o°]?(?:\.?-[a-z]\b)?(?: (?:bis|ter|quater)\b)?"
_ARTICULOS = re.compile(rf"\bart(?:iculos?|s?\.?) ?({_NUMERO}(?:(?:, y |, | y ){_NUMERO})*)")
# “Artículos 27, fracciones III y V, y 28”: los demás siguen después.
_FRACCION = re.compile(r",? fr(?:acc?|accion|acciones)?\.? [ivxlc]+\b(?:(?:, y |, | y )[ivxlc]+\b)*")
# “15 A” es el 15-A; “15 a 20”, no.
_CON_SU_LETRA = re.compile(r"(?<=\d) (?=[A-HJK]\b(?!\)| \d))")
_NIA_O_NIF = re.compile(r"\b(ni[af])s? (?:\d{3}|[a-e]-\d)")
_MISCELANEA = re.compile(r"\b(?:rmf|miscelanea fiscal)(?: (?:de |para )?(20\d\d)\b)?")
_DEROGADO = re.compile(r"\W*(?:se deroga|derogado)\b(?! (?:el|la|los|las) )")
# La Cámara de Diputados lo anota bajo cada parte: “Párrafo reformado DOF 09-12-2019, 12-11-2021”.
_REFORMAS = re.compile(
    r"^(?![ \t]*(?:cap[íi]tulo|t[íi]tulo|secci[óo]n|denominaci[óo]n)).*?\bDOF (.+)$", re.IGNORECASE | re.MULTILINE
)
# Lo fiscal que se publica de aquí a diciembre casi siempre rige hasta enero.
DESDE = "10-01"


def _leyes(cita: str) -> Iterator[tuple[str, list[str]]]:
    """Cada una con sus artículos; sin ellos, si no se sabe de cuál son. La que Varemo no baja va sin nombre."""
    cortos = {plano(nombre): corto for corto, nombre in LEYES.items()}
    # “Ley del ISR” y “Código Fiscal”, como se dicen a diario.
    dicha = re.sub(r"\bcodigo fiscal(?= ?[^\w ]| art| y |$)", "cff", plano(_CON_SU_LETRA.sub("-", cita)))
    dicha = re.sub(r"\bley del (isr|iva|ieps|infonavit)\b", r"l\1", dicha)
    for parte in re.split(rf";|(?:,| y) (?=(?:{'|'.join(_NOMBRES)}), art)", dicha):
        suyas = {("r" if reglamento else "") + (cortos.get(ley) or ley) for reglamento, ley in _LEY.findall(parte)}
        claros = len(suyas) == 1 and not re.search(r"transitori|decreto", parte)
        seguidos = _FRACCION.sub("", parte) if re.search(r"\bart(?:iculo)?s\b", parte) else parte
        numeros = re.findall(_NUMERO, " y ".join(_ARTICULOS.findall(seguidos))) if claros else []
        yield from ((corto, numeros) for corto in sorted(suyas & _NOMBRES.keys()))
        if not suyas and _OTRA_LEY.search(parte) and _ARTICULOS.search(parte):
            yield "", []


def _articulo(ley: str, numero: str) -> str | None:
    """Lo que dice. Cada ley los numera a su modo: “1o.-A”, “15 A”, “1,916 Bis”."""
    cifras, *letras = re.findall(r"\d+|[a-z]+", re.sub(r"(?<=\d)o", "", numero))
    titulo = (
        ",?".join(cifras)
        + r"(?!,?\d)[oº°]?"
        + "".join(rf"[ .-]*{una.replace('quater', 'qu[áa]ter')}\b" for una in letras)
    )
    if not (suyo := re.search(rf"^[ \t]*art[íi]culo[ \t]+{titulo}", ley, re.IGNORECASE | re.MULTILINE)):
        return None
    sigue = re.compile(rf"{ARTICULO.pattern}|^.{{0,30}}transitori[oa]s?[ \t]*$", ARTICULO.flags).search(ley, suyo.end())
    return ley[suyo.end() : sigue.start() if sigue else None]


def _reformas(articulo: str) -> list[str]:
    dias = re.findall(r"(\d\d)-(\d\d)-(\d{4})", " ".join(_REFORMAS.findall(articulo)))
    return ["-".join(reversed(dia)) for dia in dias]


def _de_una_ley(biblioteca: Biblioteca, corto: str, numeros: list[str], leido: str, ejercicio: str) -> str:
    if not corto:
        # La de un estado, o dicha de otro modo, se pudo leer aquí. Con su nombre entero: “LIF” también está en “calificar”.
        nombres = (
            plano(una[campo])
            for una in biblioteca.normas.values()
            for campo in ("nombre", "corto", "archivo")
            if una.get(campo)
        )
        se_leyo = any(re.search(rf"(?<!\w){re.escape(nombre)}(?!\w)", plano(leido)) for nombre in nombres)
        return "" if se_leyo else "no se halló esa ley entre las que baja Varemo"
    clave = f"{'reglamentos' if corto in REGLAMENTOS else 'leyes'}/{corto}"
    if clave not in biblioteca.normas:
        return "esa ley todavía no se bajaba"
    # Se conservan las de antes: pudo leer la de ese año.
    dichas = (una for una in (biblioteca.base / clave).glob("*.txt") if una.stem in leido)
    suya = max(dichas, key=lambda una: (f"{corto}/{una.stem}" in leido, una.stem), default=None)
    ley = suya.read_text(encoding="utf-8") if suya else biblioteca.texto(clave)
    # La de ingresos es otra cada año, y la del que sigue se publica desde noviembre.
    de = re.search(r"ingresos de la federacion para el ejercicio fiscal de(?:l ano)? (\d{4})", plano(str(ley)[:5000]))
    if corto == "lif" and de and de[1] != ejercicio:
        return f"la que se tuvo a la vista es la de {de[1]}, y falta ver la de {ejercicio}"
    limite = f"{ejercicio}-{DESDE}"
    # De la que sólo vino en PDF no se sabe.
    for numero in numeros if ley else ():
        dice, cual = _articulo(str(ley), numero), f"artículo {re.sub('-[a-z]', lambda letra: letra[0].upper(), numero)}"
        if dice is None:
            return f"en el texto de esa ley no se halla el {cual}"
        if suya:
            # De las de antes, la que leyó pudo no ser la de ese año.
            de_hoy = _articulo(biblioteca.texto(clave) or "", numero) or ""
            if despues := [una for una in _reformas(de_hoy) if suya.stem < una < limite]:
                return f"el {cual} tuvo una reforma el {en_letra(max(despues))}, y se leyó como decía antes"
        ultima = max(_reformas(dice), default="")
        derogado = _DEROGADO.match(plano(dice))
        if ultima >= limite:
            return f"el {cual} {'se derogó' if derogado else 'tuvo una reforma'} el {en_letra(ultima)}, y falta ver cómo decía en {ejercicio}"
        if derogado:
            return f"el {cual} está derogado"
    return ""


def _libros(base: Path) -> list[dict[str, Any]]:
    return [uno for uno in leer_si_sirve(base / "mias" / "mias.json", []) if isinstance(uno, dict)]


def _base() -> Path:
    return Path(os.environ.get("VAREMO_NORMAS") or "/sin normas")


def es_norma(cita: str) -> bool:
    return bool(_NIA_O_NIF.search(plano(cita)) or _MISCELANEA.search(plano(cita)) or next(_leyes(cita), None))


def libros_que_faltan() -> dict[str, bool]:
    """Sin el suyo en esta compu, cada cita de las NIA o de las NIF sale por verificar."""
    tipos = {uno.get("tipo") for uno in _libros(_base())}
    return {tipo: tipo not in tipos for tipo in ("nia", "nif")}


def por_verificar(cita: str, leido: str, ejercicio: str, en_las_copias: Callable[[str], object]) -> str:
    """Por qué; vacío, si no hay de qué dudar. `en_las_copias` dice si un texto nombra un documento de la auditoría."""
    if _NO_SE_LEYO.search(plano(leido)) or "por verificar" in plano(cita):
        return "no se tuvo su texto a la vista"
    base = _base()
    try:
        libros, biblioteca = _libros(base), Biblioteca(base)
    except Falla:
        return "las normas de esta compu no se dejaron leer"
    tipos = {*_NIA_O_NIF.findall(plano(cita))} - {uno.get("tipo") for uno in libros}
    razones = [
        *(f"todavía no estaba en “Mis normas” el libro de las {tipo.upper()}" for tipo in sorted(tipos)),
        *(
            "esa Resolución Miscelánea no está en esta compu"
            for ano in _MISCELANEA.findall(plano(cita))
            if not any(una.startswith(f"rmf/{ano}") for una in biblioteca.normas)
        ),
        *filter(None, (_de_una_ley(biblioteca, corto, numeros, leido, ejercicio) for corto, numeros in _leyes(cita))),
    ]
    # La pudo leer en otro lado: un libro que no dice de qué es, o lo que juntó el equipo.
    otros = (plano(Path(str(uno.get("nombre"))).stem) for uno in libros if uno.get("tipo") == "otro")
    return razones[0] if razones and not (any(otro in plano(leido) for otro in otros) or en_las_copias(leido)) else ""
