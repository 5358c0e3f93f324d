"""Halla en un texto lo que podría ser de un cliente, y dice en palabras qué es."""

import re
import unicodedata
from collections.abc import Iterable, Iterator
from functools import cache
from pathlib import Path
from typing import NamedTuple

from expediente.nombres import palabras
from soporte.revisor.nombres import DE_LAS_CUENTAS, DE_TODOS, DESPACHO, EMPRESA, ENLACES, GIROS, Nombre, empresas_en

PEGADO = 8
"""Las letras de un nombre que ya no se forman por casualidad adentro de otra palabra."""
CORREO = "es un correo"
CIFRA = "parece una cifra de un cliente"
NACIO = "parece la fecha en que nació alguien"
TARJETA = "parece el número de una tarjeta"
# Lo que cuenta un programa también lleva comas: «1,234 archivos» no es de nadie.
TECNICO = r"(?!\s?(?:de\s)?(?:[kMG]i?B|bytes?|ms|archivos?|renglones|segundos?|p[ií]xeles)\b)"
RUTA = r"(?:[A-Za-z]:[\\/]|\\\\|~/|/(?:Users|Volumes|home|mnt|media|run|private|tmp|var|Applications)/)"
# Las que pone una computadora cuando no sabe qué día es.
DE_NADIE = r"(?!0?1[/-]0?1[/-]19[078]0|19[078]0-01-0[01]|31[/-]12[/-](?:1899|1969)|1969-12-31)"
DIA = r"(?:\d{1,2}[/-]\d{1,2}[/-]|\d{1,2}\sde\s[a-z]+\sdel?\s)"
# «20261014», y con su hora «20261014100958»; «20350000» es una cifra.
JUNTA = r"20\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])"
# Ahí no sigue otro número, como en una hora o en una versión.
SUELTA = r"(?<![\w.,:-])"
FORMAS = [
    (re.compile(forma), porque)
    for forma, porque in (
        (r"[\w.+-]+@[\w-]+(?:\.[\w-]+)+", CORREO),
        # Acaba con el nombre de su archivo: lo que sigue ya es de la persona.
        (
            rf"(?<!\w){RUTA}(?:[^\n\"'“”«»)]*?\.[A-Za-z]{{3,4}}(?![\w\\/])|[^\n\"'“”«»)]+)",
            "es la ruta de un archivo",
        ),
        (r"\b[A-Za-z]{4}[ -]?\d{6}[ -]?[HMXhmx][A-Za-z]{5}[A-Za-z0-9]\d\b", "parece una CURP"),
        # El del público en general y el de los extranjeros no son de nadie.
        # Así empieza también el nombre de lo que se le manda al SAT: NIS030226JK4202612BN.zip.
        (
            r"(?i)(?<![^\W_]|&)(?!x[ae]xx010101000)[a-zñ&]{3,4}[ -]?\d\d[01]\d[0-3]\d[ -]?[a-z0-9]{2}[0-9a](?:(?=20\d{4}[a-z]{2})|(?![^\W_]))",
            "parece un RFC",
        ),
        (
            rf"{SUELTA}(?:\d{{18}}|\d{{3}}[ -]\d{{3}}[ -]\d{{11}}[ -]?\d|(?:\d{{4}}[ -]){{4}}\d\d)(?!\w)",
            "parece la CLABE de una cuenta",
        ),
        (rf"{SUELTA}(?:\d{{4}}[ -]?){{3}}\d{{4}}(?!\w)", TARJETA),
        (r"\$\s?\d[\d,]+(?:\.\d+)?(?:\s(?:mil|millones)\b)?", CIFRA),
        (rf"{SUELTA}\d{{1,3}}(?:,\d{{3}})+(?:\.\d+)?(?![\d,]){TECNICO}", CIFRA),
        # «2026.10» es un mes.
        # Un programa escribe 4250000.0; «26100.4061» es una versión de Windows.
        (rf"{SUELTA}(?!20\d\d\.[01]\d)(?!1[67]\d{{8}}\.)\d{{4,}}\.(?:\d\d?|\d{{8,}})(?![\w.]){TECNICO}", CIFRA),
        (rf"{SUELTA}(?!{JUNTA}\b)\d{{7,9}}(?![\w.:-]){TECNICO}", CIFRA),
        (rf"{SUELTA}\d{{1,3}}(?:(?:\s\d{{3}})+\.\d\d|(?:\.\d{{3}})+,\d\d)(?!\w)", CIFRA),
        (rf"(?i){SUELTA}\d[\d.,]*\smill(?:[óo]n|ones)\b{TECNICO}", CIFRA),
        (r"(?i)\b(?:usd|mxn)\s?\d[\d.,]*\d", CIFRA),
        (
            r"(?i)\b(?:\d[\d.,]*|[a-zñáéíóú]+(?=\smil))\s(?:mil(?:lones)?\s)?(?:de\s)?(?:pesos|d[óo]lares|mdp|usd|mxn)\b",
            CIFRA,
        ),
        (rf"{SUELTA}{DE_NADIE}(?:{DIA}19\d\d|19\d\d-\d\d-\d\d)(?!\w)", NACIO),
        (rf"(?i)\bnac(?:i[óo]|id[oa]|imiento)\b\D{{0,12}}(?:{DIA}\d{{4}}|\d{{4}}-\d\d-\d\d)(?!\w)", NACIO),
        (
            r"(?i)(?:\btermina(?:ci[óo]n|d[ao])?\s(?:(?:en|es)\s)?(?!20[0-4]\d)|(?<!\w)(?:[*•]{1,12}|x{2,12})[ -]?)\d{4}(?![\w.])",
            "parece el final de una cuenta",
        ),
        (
            rf"{SUELTA}(?:\+?52[ -])?\(?(?:\d\d\)?[ -]\d{{4}}|\d{{3}}\)?[ -]\d{{3}})[ -]\d{{4}}(?![\w-])",
            "parece un teléfono",
        ),
        # Ni la hora de un archivo ni la de un programa.
        (
            rf"{SUELTA}(?!{JUNTA}(?:\d{{4}}|\d{{6}}|\d{{9}})\b|1[67]\d{{11}}\b)\d{{10,}}(?![\w.:-])",
            "parece el número de una cuenta",
        ),
    )
]
# Lo que escribió una persona lleva la cifra como se dice, y ella puede ponerlo de otro modo: basta con que lo parezca.
_MAS_TECNICO = (
    r"(?!\s?(?:de\s)?(?:[kMGT]i?B|bytes?|ms|px|archivos?|documentos?|papeles|renglones|filas|celdas|hojas|p[áa]ginas|letras"
    r"|palabras|caracteres|mensajes|tokens|segundos?|minutos?|horas|d[íi]as|veces|p[ií]xeles)\b)"
)
_DE_UN_PROGRAMA = re.compile(r"(?i)\b(?:c[óo]digo|error|puerto|versi[óo]n|compilaci[óo]n|build|proceso|pid|folio)\s$")
_UNIDADES = "un|dos|tres|cuatro|cinco|seis|siete|ocho|nueve"
_DECENAS = "treinta|cuarenta|cincuenta|sesenta|setenta|ochenta|noventa"
DE_PERSONA = [
    re.compile(rf"{SUELTA}(?!{JUNTA}\b)\d{{5,}}(?![\w:-]|[.,]\d){_MAS_TECNICO}"),
    re.compile(rf"{SUELTA}(?:\d\d?(?:\s\d{{3}})+|\d{{3}}(?:\s\d{{3}})*\s000)(?![\w:-]|\s\d|[.,]\d){_MAS_TECNICO}"),
    re.compile(rf"(?i){SUELTA}\d[\d.,]*\s?mil(?:l[óo]n|lones)?\b{_MAS_TECNICO}"),
    # «35k» o «1.2M»; una pantalla es 4K.
    re.compile(rf"{SUELTA}(?:\d[\d.,]*\d\s?[kK]|\d(?:[\d.,]*\d)?\s?(?:M|MM|[mM][dD][pP]))\b{_MAS_TECNICO}"),
    # Una cuenta: «2012 3456 7890», y no una lista de años.
    re.compile(
        rf"{SUELTA}(?!(?:(?:19|20)\d\d[ -])*(?:19|20)\d\d(?![ -]?\d))\d{{4}}(?:[ -]\d{{4}}){{2,}}(?:[ -]\d{{1,4}})?(?![\w:-])"
    ),
    # «Treinta y cinco mil», y no «dos mil veintiséis».
    re.compile(
        rf"(?i)\b(?!dos\smil\s(?:diec|veint|trein))(?:(?:{_DECENAS})(?:\sy\s(?:{_UNIDADES}))?|{_UNIDADES}|diez|once|doce|trece"
        rf"|catorce|quince|dieci\w+|veint\w+|cien|\w+[cn]ientos)\smil(?:l[óo]n|lones)?\b{_MAS_TECNICO}"
    ),
]
# En una imagen la arroba se lee como una letra.
CORREO_LEIDO = re.compile(r"\b[a-z][\w.-]+[@O0©Q&][\w-]+(?:\.[\w-]+)*\.(?:com|mx|org|net)\b")


class Hallazgo(NamedTuple):
    que: str
    porque: str


class _Trozo(NamedTuple):
    desde: int
    hasta: int
    porque: str


@cache
def lista(cual: str) -> str:
    return Path(__file__).with_name(cual).read_text(encoding="utf-8")


@cache
def de_diario() -> set[str]:
    """Las que no nombran a nadie en minúsculas: «imagen» o «nuevo». Están escritas una por una, y nada más las cambia."""
    return DE_TODOS | DE_LAS_CUENTAS | set(palabras(lista("diario.txt")))


@cache
def con_mayuscula() -> set[str]:
    """Ni con mayúscula: un letrero de la aplicación, un programa, un mes, una sigla o un renglón de las cuentas. En
    `diario.txt` están escritas con ella."""
    del_oficio = (uno for uno in lista("oficio.txt").splitlines() if " " not in uno or uno.isupper())
    letreros = re.findall(r"\b[A-ZÁÉÍÓÚÑ]\w*", lista("diario.txt"))
    return DE_TODOS | DE_LAS_CUENTAS | set(palabras("\n".join((*letreros, *del_oficio))))


@cache
def _suyas() -> set[str]:
    """Todas, juntas una sola vez: se pregunta por miles de nombres en cada renglón."""
    return de_diario() | con_mayuscula()


@cache
def _de_cualquiera() -> set[str]:
    return _suyas() | GIROS


# Tras un punto empieza una frase, y tras «Lic.» el nombre de alguien.
_ANTES = re.compile(r"(?:^|[.!?…\n])\s*(?:\d{1,2}[.)-]+)?[\s«“\"'(¿¡\[*#•–—-]*$")
_DE_LA_FRASE = re.compile(r"\n|[.!?…]\s")
_TRATO = re.compile(r"\b(?:Lic|Ing|Sr|Sra|Srta|Dr|Dra|Arq|Mtro|Mtra|Prof|C\.P|Cía|Gpo)\.\s*$")
_CITA = re.compile(r"(?:[«“\"'(]|:\s*[«“\"'(]?)$")
_SIGUE = re.compile(r"\s+[^\W\d_A-ZÁÉÍÓÚÑ]")
_TRAS_MINUSCULA = re.compile(r"(?<!\w)[a-záéíóúñü]+,?[ ]$")


def como_nombre(texto: str, desde: int, hasta: int, leido: bool = False) -> bool:
    """Si esa palabra lleva mayúscula por ser un nombre, y no porque ahí empiece una frase o todo esté en mayúsculas."""
    if not texto[desde].isupper():
        return False
    antes, despues = texto[max(0, desde - 40) : desde], texto[hasta : hasta + 40]
    # En una imagen, lo de al lado puede ser otro letrero.
    if leido:
        return bool(_TRAS_MINUSCULA.search(antes))
    if hasta - desde > 1 and texto[desde:hasta].isupper():
        frase = _DE_LA_FRASE.split(antes)[-1] + _DE_LA_FRASE.split(despues)[0]
        return any(c.islower() for c in frase) or not frase.strip()
    # «Dice “Imagen no encontrada”».
    empieza = _ANTES.search(antes) and not _TRATO.search(antes) or _CITA.search(antes) and _SIGUE.match(despues)
    return not empieza


def sin_lo_ajeno(nombre: str) -> str:
    """Un nombre que alguien escribió, con las puras palabras de la aplicación: «Saldos de Lomelí» es «Saldos de «…»»."""
    nombre = unicodedata.normalize("NFC", nombre)

    def decir(palabra: re.Match[str]) -> str:
        dicha = palabra.group()
        conocidas = con_mayuscula() if como_nombre(nombre, *palabra.span()) else _suyas()
        return dicha if len(dicha) < 4 and dicha.islower() or {*palabras(dicha)} <= conocidas else "«…»"

    return re.sub(r"\w+", decir, nombre)


class _Letras:
    """Las puras letras y números de un texto, y dónde estaba cada una: un nombre se halla aunque venga en
    mayúsculas, sin acentos, pegado o partido en dos renglones."""

    def __init__(self, texto: str) -> None:
        self.texto = texto
        letras = [
            (letra, i)
            for i, c in enumerate(texto)
            for letra in unicodedata.normalize("NFKD", c).lower()
            if letra.isascii() and letra.isalnum()
        ]
        self.juntas = "".join(letra for letra, _ in letras)
        self.donde = [i for _, i in letras]

    def _orilla(self, antes: int, despues: int) -> bool:
        """Entre esas dos acaba una palabra y empieza otra: «EjemploNorte» y «Ejemplo2026» también."""
        if antes < 0 or despues >= len(self.texto):
            return True
        a, b = self.texto[antes], self.texto[despues]
        return not (a.isalnum() and b.isalnum()) or a.isdigit() != b.isdigit() or (a.islower() and b.isupper())

    def estan(self, nombre: str) -> Iterator[tuple[int, int]]:
        lugar = self.juntas.find(nombre)
        while lugar >= 0:
            desde, hasta = self.donde[lugar], self.donde[lugar + len(nombre) - 1] + 1
            if self._orilla(desde - 1, desde) and self._orilla(hasta - 1, hasta):
                yield desde, hasta
            lugar = self.juntas.find(nombre, lugar + 1)

    def adentro(self, nombre: str) -> Iterator[tuple[int, int]]:
        """También pegado a otras palabras, como en una dirección: «bugambiliasdelbajio»."""
        lugar = self.juntas.find(nombre)
        while lugar >= 0:
            yield self.donde[lugar], self.donde[lugar + len(nombre) - 1] + 1
            lugar = self.juntas.find(nombre, lugar + 1)

    def parecidos(self, nombre: str) -> Iterator[tuple[int, int]]:
        """Como se lee de una imagen, con una letra mal de cada ocho: alguno de sus pedazos viene bien."""
        fallas = len(nombre) // 8
        medida = len(nombre) // (fallas + 1)
        for pedazo in range(fallas + 1):
            inicio = pedazo * medida
            lugar = self.juntas.find(nombre[inicio : inicio + medida])
            while lugar >= 0:
                desde = max(0, lugar - inicio)
                if _distancia(nombre, self.juntas[max(0, desde - fallas) : desde + len(nombre) + fallas]) <= fallas:
                    hasta = min(desde + len(nombre), len(self.donde)) - 1
                    yield self.donde[desde], self.donde[hasta] + 1
                lugar = self.juntas.find(nombre[inicio : inicio + medida], lugar + 1)


def _distancia(nombre: str, texto: str) -> int:
    """Cuántas letras hay que cambiarle a `nombre` para hallarlo en alguna parte de `texto`."""
    antes = [0] * (len(texto) + 1)
    for i, letra in enumerate(nombre, 1):
        ahora = [i]
        for j, otra in enumerate(texto, 1):
            ahora.append(min(antes[j - 1] + (letra != otra), antes[j] + 1, ahora[-1] + 1))
        antes = ahora
    return min(antes)


def _es_el(nombre: Nombre, texto: str, desde: int, hasta: int, leido: bool) -> bool:
    """Lo que también se podría decir de otra cosa es un nombre cuando está escrito como uno."""
    con_peso = {palabra for palabra in nombre.palabras if palabra not in ENLACES}
    vistas = [una for una in re.finditer(r"[^\W\d_]+", texto[desde:hasta]) if una.group().lower() not in ENLACES]
    if len(con_peso) > 1:
        if nombre.entero or not con_peso <= _suyas():
            return True
        return all(una.group()[0].isupper() for una in vistas)
    dichas = {*palabras(texto[desde:hasta])} - ENLACES
    if not dichas <= _de_cualquiera():
        # Dos letras en minúsculas son cualquier cosa.
        return hasta - desde > 2 or texto[desde:hasta].isupper()
    # En una imagen se busca lo parecido, y puede ser una palabra de Varemo.
    if dichas != con_peso or not nombre.entero and dichas <= con_mayuscula():
        return False
    return any(como_nombre(texto, desde + una.start(), desde + una.end(), leido) for una in vistas)


def _de_nombres(texto: str, nombres: Iterable[Nombre], leido: bool, pegados: bool) -> Iterator[_Trozo]:
    letras = _Letras(texto)
    for nombre in nombres:
        junto = "".join(nombre.palabras)
        buscar = letras.parecidos if leido and len(junto) >= 8 else letras.estan
        sueltos = pegados and len(junto) >= PEGADO and not {*nombre.palabras} <= _suyas()
        for desde, hasta in letras.adentro(junto) if sueltos else buscar(junto):
            visto = texto[desde:hasta]
            # Uno corto se podría formar con el final de una palabra y el principio de otra.
            if len(junto) < 6 and not re.fullmatch(r"\w+|(?:\w\.)+\w?", visto):
                continue
            if _es_el(nombre, texto, desde, hasta, leido):
                yield _Trozo(desde, hasta, nombre.porque)


def _cifras_de_persona(texto: str) -> Iterator[_Trozo]:
    for forma in DE_PERSONA:
        for una in forma.finditer(texto):
            if not _DE_UN_PROGRAMA.search(texto[: una.start()]):
                yield _Trozo(*una.span(), CIFRA)


def _de_formas(texto: str, leido: bool) -> Iterator[_Trozo]:
    for forma, porque in (*FORMAS, *([(CORREO_LEIDO, CORREO)] if leido else [])):
        for uno in forma.finditer(texto):
            if porque != TARJETA or _es_tarjeta(uno.group()):
                yield _Trozo(*uno.span(), porque)


def _es_tarjeta(dicho: str) -> bool:
    """Cuatro años seguidos no lo son: su último dígito sale de los demás."""
    digitos = [int(c) for c in reversed(dicho) if c.isdigit()]
    return sum(d if i % 2 == 0 else sum(divmod(d * 2, 10)) for i, d in enumerate(digitos)) % 10 == 0


def _es_propio(uno: _Trozo, propio: _Trozo) -> bool:
    # El nombre de una empresa se lleva lo que va antes: «Ana Solís, de Medina y Asociados, S.C.».
    if uno.porque == EMPRESA and propio.porque == DESPACHO:
        return propio.desde < uno.hasta and uno.desde < propio.hasta
    return propio.desde <= uno.desde and uno.hasta <= propio.hasta


def hallar(
    texto: str,
    nombres: Iterable[Nombre],
    leido: bool = False,
    de_persona: bool = False,
    pegados: bool = False,
    salvo: Iterable[Nombre] = (),
) -> list[Hallazgo]:
    """
    Cada cosa una vez, en el orden del texto. `leido` es que viene de una imagen, con letras equivocadas; `de_persona`, que
    alguien lo escribió; con `pegados`, un nombre largo se halla también adentro de otra palabra. `salvo` son los que sí se
    pueden decir: el cliente “Solís Hermanos” no está en “Ana Solís”.
    """
    texto = unicodedata.normalize("NFC", texto)
    tomados: list[_Trozo] = []
    # Una empresa que no está entre las auditorías también es de alguien.
    empresas = (_Trozo(*donde, EMPRESA) for donde in empresas_en(texto))
    todos = [*_de_nombres(texto, nombres, leido, pegados), *empresas, *_de_formas(texto, leido)]
    if de_persona:
        todos += _cifras_de_persona(texto)
    propios = [*_de_nombres(texto, salvo, leido, pegados=False)]
    todos = [uno for uno in todos if not any(_es_propio(uno, propio) for propio in propios)]
    # Lo que viene dentro de algo más largo, como un nombre en un correo, se dice una vez.
    for trozo in sorted(todos, key=lambda uno: uno.desde - uno.hasta):
        if all(trozo.hasta <= otro.desde or trozo.desde >= otro.hasta for otro in tomados):
            tomados.append(trozo)
    hallados = (Hallazgo(" ".join(texto[t.desde : t.hasta].split()), t.porque) for t in sorted(tomados))
    return list(dict.fromkeys(hallados))
