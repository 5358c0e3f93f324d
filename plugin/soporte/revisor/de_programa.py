"""De lo que dijo un programa sale sólo lo que se reconoce como suyo: la clase de falla, en qué archivo y renglón de Varemo
fue, y sus frases, sin lo que llevaban adentro. Lo demás pudo salir de un documento de un cliente, o de un asistente.

    File "…/plugin/papeles/hechura/escribir.py", line 40, in escribir_papel    papeles/hechura/escribir.py, renglón 40, en escribir_papel
    KeyError: 'corrida'                                                        KeyError: corrida
    Falla: No hay nada con el número P3.                                       Falla: No hay nada con el número «…».
"""

import builtins
import errno
import os
import re
import sys
import unicodedata
from collections.abc import Iterable, Iterator
from functools import cache
from pathlib import Path
from typing import NamedTuple

from expediente.nombres import palabras
from soporte.revisor.hallar import JUNTA, como_nombre, con_mayuscula, de_diario, lista
from soporte.revisor.nombres import DE_LAS_CUENTAS, ENLACES

AQUI = Path(__file__).parent
PLUGIN = AQUI.parents[1]
ALGO = "«…»"
LETRAS = 10
"""Las que tiene que traer escritas una frase para saber que es ésa."""
CABE = 1000
"""Las de un renglón, y las de cómo se llama un programa: lo que sigue no es suyo, y buscarlo tarda."""
_DE_PYTHON = (
    *("could not convert string to float: {}", "invalid literal for int() with base {}: {}", "{} index out of range"),
    *("division by zero", "{} has no attribute {}", "{} object is not {}", "unsupported operand type(s) for {}"),
    *(
        "not enough values to unpack (expected {}, got {})",
        "too many values to unpack (expected {})",
        "No module named {}",
    ),
    *("File is not a zip file", "{} missing {} required positional argument{}", "Worksheet {} does not exist."),
    *("There is no item named {} in the archive", "Expecting value: line {} column {} (char {})"),
    *("{} codec can't decode byte {}", "maximum recursion depth exceeded{}", "object of type {} has no len()"),
)
# Las de las bibliotecas que usa, que no se abren sólo para esto.
_DE_OTROS = set(
    "BadZipFile InvalidFileException JSONDecodeError ParseError PdfReadError CalledProcessError TimeoutExpired URLError "
    "HTTPError SSLError PackageNotFoundError InvalidXmlError".split()
)
# Lo que cita una regla: la ley o su reglamento, una fracción o una celda.
_CITADO = re.compile(
    r"(?<=[Ll]a )Ley(?= (?:del?|Federal|General|Aduanera)\b)|(?<=[EeAa]l )Reglamento(?= de\b)"
    r"|\b(?=[XVI]{3})X{0,3}(?:I[XV]|V?I{0,3})\b|(?<=celda )[A-Z]{1,2}\d+\b|\b[A-Z]{1,2}\d+:[A-Z]{1,2}\d+\b"
)
# Con lo que empieza lo que se le pide a alguien.
AL_PEDIR = set(
    "usa haz pon ordena clasifica indica solicita obten confronta recalcula redacta justifica asegura asegurate traza amarra "
    "empata vincula detalla desglosa sustenta analiza manten distribuye enlista enumera precisa advierte rastrea observa aun "
    "concilia ojo tal ese esa tus mis nos les ser hoy ambos ambas".split()
)
_LUGAR = re.compile(r'\s*File "(?P<ruta>[^"]+)", line (?P<n>\d{1,5})(?:, in (?P<en>[\w<>.]+))?\s*')
_YA_DICHO = re.compile(r"(?P<ruta>[\w./-]+\.py), renglón (?P<n>\d{1,5})(?:, en (?P<en>[\w<>.]+))?")
_FALLA = re.compile(r"(?:\w+\.)*(?P<clase>[A-Za-z_]\w*)(?:: (?P<dice>.*))?")
DIRECCION = re.compile(
    r"(?i)\b(?:https?://|www\.)[^\s\"'“”«»)]+|(?<![\w@.-])(?:[a-z0-9ñ-]+\.)+"
    r"(?:com|mx|net|org|edu|gob|gov|info|biz|io|us|dev|cloud|online|site|store|xyz|invalid)\b(?!\()(?:[:/][^\s\"'“”«»)]*)?"
)

# Una cuenta o una cifra escrita por partes: «2012 3456 7890», «35 000», «4.250.000».
EN_GRUPOS = re.compile(r"(?<![\w.,:-])(?:\d{1,4}(?:\s\d{3,4})+|\d{1,3}(?:\.\d{3}){2,})(?![\w:-]|\.\d)")

_MAYUSCULA = r"[^\W\d_a-záéíóúñü]"
_ENLACE = rf"\s+(?:(?:{'|'.join(sorted(ENLACES))})\s+)*"
# «El Estado de Resultados y el Balance General» son dos cosas.
_JUNTAS = re.compile(rf"\b{_MAYUSCULA}\w*(?:(?!\s+[ye]\s+(?:el|la|los|las)\s){_ENLACE}{_MAYUSCULA}\w*)*")
_CON_OTRA = re.compile(r"\s+(?:[ye]\s+)?con\s+(?:el|la|los|las)\s+")
_TRAS_LA_PRIMERA = re.compile(rf"\w+{_ENLACE}({_MAYUSCULA}.*)", re.DOTALL)

_DE_VARIOS = re.compile(r'""".*?"""', re.DOTALL)
_TEXTOS = re.compile(r'(?:\bf?"(?:[^"\\\n]|\\.)*"\s*|(?<![\w"])"(?:[^"\\\n]|\\.)*"\s*)+')
_TEXTO = re.compile(r'(f?)"((?:[^"\\\n]|\\.)*)"')
_HUECO = re.compile(r"(?<!\{)\{[^{}]*\}(?!\})")
_CLASE = re.compile(r"^class (\w+)", re.MULTILINE)


class _Suyo(NamedTuple):
    frases: list[tuple[str, ...]]
    """Cada una en sus pedazos: entre dos va lo que se le pone al decirla."""
    clases: set[str]
    nombres: set[str]


def _dichas(codigo: str) -> Iterator[tuple[str, ...]]:
    """Los textos de un archivo, cada uno en sus pedazos. Los que van seguidos son uno."""
    for juntos in _TEXTOS.findall(_DE_VARIOS.sub("", codigo)):
        partes = (
            [parte.replace("{{", "{").replace("}}", "}") for parte in _HUECO.split(texto)] if con_huecos else [texto]
            for con_huecos, texto in _TEXTO.findall(juntos)
        )
        pedazos = [""]
        for primero, *otros in partes:
            pedazos[-1] += primero
            pedazos += otros
        yield tuple(uno.replace('\\"', '"') for uno in pedazos)


@cache
def _lo_suyo() -> _Suyo:
    """Lo que está escrito en el código, menos lo de la auditoría de ejemplo."""
    del_sistema = (f"[Errno {{}}] {os.strerror(n)}" for n in errno.errorcode)
    frases = {tuple(una.split("{}")) for dicha in del_sistema for una in (dicha, f"{dicha}: {{}}")}
    frases |= {tuple(una.split("{}")) for una in _DE_PYTHON}
    clases = {
        n for n, que in vars(builtins).items() if isinstance(que, type) and issubclass(que, BaseException)
    } | _DE_OTROS
    for archivo in PLUGIN.rglob("*.py"):
        if "ejemplo" not in str(archivo.relative_to(PLUGIN)):
            codigo = archivo.read_text(encoding="utf-8")
            clases.update(_CLASE.findall(codigo))
            frases.update(_dichas(codigo))
    nombres = {una[0] for una in frases if len(una) == 1 and re.fullmatch(r"[a-z]+(?:_[a-z]+)*", una[0])}
    suyas = [una for una in frases if una[0] not in nombres and sum(c.isalpha() for c in "".join(una)) >= LETRAS]
    # De dos que quedan, la que más dice.
    return _Suyo(sorted(suyas, key=lambda una: -len("".join(una))), clases, nombres)


def _como_se_dice(dicho: str) -> str:
    """Lo que va dentro de una frase: un número chico, una clase de falla o un nombre del código se quedan."""
    solo = dicho.strip("'\"“”«» ")
    suyo = _lo_suyo()
    return dicho if re.fullmatch(r"\d{0,3}", solo) or solo in suyo.clases or solo in suyo.nombres else ALGO


def frase(dicha: str, con_datos: bool = True) -> str | None:
    """La del código que es ésa, sin lo que llevaba adentro; None si no es ninguna."""
    dicha = dicha.strip()
    for pedazos in _lo_suyo().frases:
        if not all(pedazo in dicha for pedazo in pedazos):
            continue
        hallada = re.fullmatch("(.*?)".join(map(re.escape, pedazos)), dicha, re.DOTALL)
        if hallada:
            adentro = [_como_se_dice(uno) if con_datos else ALGO for uno in hallada.groups()]
            return "".join(p + a for p, a in zip(pedazos, [*adentro, ""], strict=True))
    return None


def _su_archivo(ruta: str) -> tuple[str, Path] | None:
    """De Varemo, desde su carpeta; de una biblioteca, desde la suya. Nada de otro lugar de la compu."""
    partes = ruta.replace("\\", "/").split("/")
    for n in range(len(partes)):
        relativa = "/".join(partes[n:])
        # La ruta completa existe en esta compu, y no dice de quién es el archivo.
        if Path(relativa).is_absolute() or ".." in partes[n:] or not relativa.endswith(".py"):
            continue
        for casa in (PLUGIN, *(Path(una) for una in sys.path if "python" in una)):
            if (casa / relativa).is_file():
                return relativa, casa / relativa
    return None


def _lugar(hallado: re.Match[str]) -> str | None:
    suyo = _su_archivo(hallado["ruta"])
    if suyo is None:
        return None
    relativa, archivo = suyo
    en, dice = hallado["en"], archivo.read_text(encoding="utf-8", errors="replace")
    if not 0 < int(hallado["n"]) <= dice.count("\n") + 1:
        # No lo dijo ese archivo: es una cifra con su nombre.
        return None
    es_suya = en and re.search(rf"\bdef {re.escape(en)}\b", dice)
    return f"{relativa}, renglón {hallado['n']}{f', en {en}' if es_suya else ''}"


def _reconocido(renglon: str, con_datos: bool) -> str | None:
    if lugar := _LUGAR.fullmatch(renglon) or _YA_DICHO.fullmatch(renglon.strip()):
        return _lugar(lugar)
    falla = _FALLA.fullmatch(renglon.strip())
    if falla and falla["clase"] in _lo_suyo().clases:
        dice = falla["dice"]
        if not dice:
            return falla["clase"]
        suya = frase(dice, con_datos) or (_como_se_dice(dice).strip("'\"") if con_datos else ALGO)
        return f"{falla['clase']}: {suya}"
    return frase(renglon, con_datos)


def reconocer(renglones: Iterable[str], con_datos: bool = True) -> list[str]:
    """
    `con_datos` en False: los escribió un asistente, y de lo que él escoja no sale ni una palabra. Con muchos lugares también se dice
    cualquier cosa: van el último, y qué falla fue.
    """
    suyos = [uno for una in renglones if str(una).strip() and (uno := _reconocido(str(una)[:CABE], con_datos))]
    return suyos if con_datos else [*{bool(_YA_DICHO.fullmatch(uno)): uno for uno in suyos}.values()]


def _es_suyo(nombre: str) -> bool:
    if not re.fullmatch(r"[a-z0-9_]{1,60}(?:\.py)?", nombre):
        return False
    herramientas = (PLUGIN / "asistente" / "servidores").glob("*.py")
    return (PLUGIN / "programas" / f"{nombre.removesuffix('.py')}.py").is_file() or any(
        re.search(rf"^def {nombre}\(", una.read_text(encoding="utf-8"), re.MULTILINE) for una in herramientas
    )


def el_programa(dicho: str) -> str | None:
    """
    El de Varemo que nombra, o la herramienta que le da a su asistente, sin lo demás que diga: él los conoce como
    `mcp__plugin_varemo_papeles__escribir_papel` y `programas/visitas.py decidir`.
    """
    dicho = dicho[:CABE]
    nombres = (uno.rpartition("__")[2] for uno in (dicho, *re.findall(r"\w+\.py\b|\w+_\w+", dicho)))
    return next(filter(_es_suyo, nombres), None)


@cache
def _de_la_app() -> str:
    """Lo que está escrito en la aplicación, que ya armada lleva sus acentos como `\\xF3`."""
    armado = PLUGIN.parent / "dist"
    archivos = (*armado.glob("programas/*.js"), *armado.glob("pagina/app.js"))
    dicho = "\n".join(uno.read_text(encoding="utf-8", errors="replace") for uno in archivos)
    return re.sub(r"\\x([0-9A-Fa-f]{2})", lambda letra: chr(int(letra[1], 16)), dicho)


def _oficio() -> str:
    """Cómo llama un auditor a lo suyo: siglas, estados, trámites. Lo que va solo en su renglón es como una sigla."""
    return lista("oficio.txt")


@cache
def _con_mayuscula() -> set[str]:
    """Las que no nombran a nadie ni con mayúscula a media frase."""
    return set(palabras(_oficio())) | con_mayuscula()


@cache
def _conocidas() -> set[str]:
    return _con_mayuscula() | de_diario()


@cache
def _del_codigo() -> str:
    """Lo que dicen los programas del plugin, sin sus variables ni sus comentarios. Los de aquí traen nombres de empresas."""
    suyos = (a for a in PLUGIN.rglob("*.py") if a.parent != AQUI and "ejemplo" not in str(a.relative_to(PLUGIN)))
    return "\n".join(" ".join(dicha) for a in suyos for dicha in _dichas(a.read_text(encoding="utf-8")))


@cache
def _vocabulario() -> set[str]:
    """Además, las que dicen Varemo y su sistema: con ellas se entiende un renglón de un programa."""
    suyas = {palabra for n, clave in errno.errorcode.items() for palabra in [clave, *os.strerror(n).split()]}
    suyas |= set(re.findall(r"\b[a-záéíóúñü]{4,}\b", f"{_de_la_app()}\n{_del_codigo()}"))
    # Todas de una vez: son miles.
    return set(palabras("\n".join(suyas))) | _conocidas()


@cache
def _todo_lo_dicho() -> str:
    """Las palabras de Varemo, en el orden en que las dice."""
    escrito = (
        uno.read_text(encoding="utf-8") for uno in PLUGIN.rglob("*.md") if "ejemplo" not in str(uno.relative_to(PLUGIN))
    )
    return _seguidas("\n".join((_de_la_app(), _oficio(), _del_codigo(), *escrito)))


def _seguidas(texto: str) -> str:
    palabras_de = re.findall(r"[^\W\d_]+", texto.lower())
    return f" {' '.join(palabras_de)} "


@cache
def _se_dice(juntas: str) -> bool:
    """Así, juntas, las dice Varemo: «Claude Code», y no «Papelera del Centro», aunque cada una sea de todos."""
    dichas = [una for una in juntas.split() if una not in _siglas()]
    con_peso = [i for i, una in enumerate(dichas) if una.lower() not in ENLACES and len(una) > 1]
    if len(con_peso) < 2 or _de_las_cuentas(juntas):
        return True
    # «FIX del Banco de México» es una sigla y lo que sigue.
    if _seguidas(" ".join(dichas[con_peso[0] : con_peso[-1] + 1])) in _todo_lo_dicho():
        return True
    # «La Balanza de Comprobación con el Libro Mayor» son dos cosas, y «Juntos con la Tierra» es alguien.
    partes = _CON_OTRA.split(juntas)
    del_oficio = (" " in una or una in _siglas() or _de_las_cuentas(una) for una in partes)
    return len(partes) > 1 and all(map(_se_dice, partes)) and all(del_oficio)


def _de_las_cuentas(dicho: str) -> bool:
    return {*palabras(dicho)} <= DE_LAS_CUENTAS | ENLACES


def _empieza(antes: str) -> bool:
    """Ahí empieza una frase: cualquier palabra lleva mayúscula."""
    return not re.search(r"[^\W\d],?\s+$", antes)


def _de_alguien(texto: str) -> Iterator[tuple[int, int]]:
    """Dónde van seguidas varias palabras con mayúscula que Varemo no dice juntas."""
    for juntas in _JUNTAS.finditer(texto):
        if _se_dice(juntas.group()):
            continue
        # La primera puede ser sólo el principio de la frase: «Falta Papelera del Centro».
        resto = _TRAS_LA_PRIMERA.fullmatch(juntas.group()) if _empieza(texto[: juntas.start()]) else None
        if resto and _de_las_cuentas(resto[1]):
            continue
        if not resto or " " not in resto[1]:
            yield juntas.span()
        elif not _se_dice(resto[1]):
            yield juntas.start() + resto.start(1), juntas.end()


@cache
def _siglas() -> set[str]:
    textos = (
        uno.read_text(encoding="utf-8") for uno in PLUGIN.rglob("*.md") if "ejemplo" not in str(uno.relative_to(PLUGIN))
    )
    solas = {renglon for renglon in _oficio().splitlines() if " " not in renglon}
    return solas | {sigla for texto in (_oficio(), *textos) for sigla in re.findall(r"\b[A-Z]{2,9}\b", texto)}


def nombres_propios(texto: str) -> list[str]:
    """Lo que va con mayúscula y no es una palabra de Varemo: en un texto que sale sin que nadie lo vea, alguien."""
    texto = _CITADO.sub(lambda cita: cita.group().lower(), unicodedata.normalize("NFC", texto))
    dichos = [
        uno
        for uno in re.finditer(rf"\b{_MAYUSCULA}\w{{2,}}", texto)
        if not (_empieza(texto[: uno.start()]) and {*palabras(uno.group())} <= AL_PEDIR)
    ]
    # Sola a media frase es alguien aunque sea de todos los días: «Ley». Citada, «Revisó» es un letrero.
    solas = {
        uno.start()
        for uno in _JUNTAS.finditer(texto)
        if " " not in uno.group() and texto[uno.start() - 1] not in '«“"[(' and como_nombre(texto, *uno.span())
    }

    def ajena(uno: re.Match[str]) -> bool:
        conocidas = _con_mayuscula() if uno.start() in solas else _conocidas()
        return uno.group() not in _siglas() and not {*palabras(uno.group())} <= conocidas

    ajenas = [*dict.fromkeys(uno.group() for uno in dichos if ajena(uno))]
    juntas = (texto[desde:hasta] for desde, hasta in _de_alguien(texto))
    return ajenas + [una for una in dict.fromkeys(juntas) if not any(ajena in una for ajena in ajenas)]


def sin_lo_de_otros(texto: str) -> str:
    """Un renglón de la aplicación, que pudo citar lo que le contestó un programa: con sus puras palabras."""

    def decir(palabra: re.Match[str]) -> str:
        dicha = palabra.group()
        corta = len(dicha) < 5 and dicha.isdigit() or len(dicha) < 4 and dicha.islower()
        suya = corta or re.fullmatch(rf"{JUNTA}|0x[0-9a-fA-F]{{1,8}}", dicha) or {*palabras(dicha)} <= _vocabulario()
        return dicha if suya else "…"

    dicho = EN_GRUPOS.sub("…", DIRECCION.sub("«dirección»", unicodedata.normalize("NFC", texto)))
    for desde, hasta in reversed([*_de_alguien(dicho)]):
        dicho = f"{dicho[:desde]}…{dicho[hasta:]}"
    return re.sub(r"…(?:[\s,.]+…)+", "…", re.sub(r"\w+", decir, dicho))
