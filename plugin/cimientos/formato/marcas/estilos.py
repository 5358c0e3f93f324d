"""Cómo quedan las letras, los párrafos y las tablas de un Word con los estilos que trae, los escriba como los escriba cada programa."""

from collections.abc import Callable, Iterator
from functools import cache
from typing import NamedTuple
from xml.etree.ElementTree import Element, fromstring
from zipfile import ZipFile

from cimientos.formato.lectura.elementos import atributo, hijo_de, hijos_de, sin_espacio, todos
from cimientos.formato.marcas.aspecto import NEGRO, Dicho, valor_de
from cimientos.formato.marcas.ruido import APAGADO, LETRA_DE_WORD, PARRAFO_DE_WORD, TABLA_DE_WORD

_LADOS = {"start": "left", "end": "right"}
# Un estilo parte de otro, y ése de otro: hasta aquí.
_VUELTAS = 12


def _lado(dicho: str) -> str:
    return _LADOS.get(dicho, dicho)


def color_de(dicho: str) -> str:
    return NEGRO if dicho.casefold() in ("auto", "") else dicho.upper()


def raya_de(una: Element) -> str:
    como = atributo(una, "val")
    return "" if como in APAGADO else f"{como} {atributo(una, 'sz') or '4'} {color_de(atributo(una, 'color'))}"


def _fondo(uno: Element, que: str) -> Dicho:
    """El relleno y, si lleva trama, la trama."""
    trama, relleno = atributo(uno, "val"), atributo(uno, "fill").upper()
    relleno = "" if relleno in ("AUTO", "FFFFFF") else relleno
    con_trama = trama != "clear" and trama not in APAGADO
    return {que: f"{trama} {color_de(atributo(uno, 'color'))} {relleno}".strip() if con_trama else relleno}


def _rayas(unas: Element, que: str) -> Dicho:
    return {f"{que} {_lado(sin_espacio(una.tag))}": raya_de(una) for una in unas}


def _subrayado(uno: Element, que: str) -> Dicho:
    como, color = valor_de(atributo(uno, "val")), atributo(uno, "color")
    return {que: f"{como} {'' if color in ('', 'auto') else color}".strip() if como else ""}


def _sangria(una: Element, que: str) -> Dicho:
    dicho: Dicho = {}
    for clave, valor in una.attrib.items():
        cual, numero = _lado(sin_espacio(clave)), valor_de(valor)
        if cual in ("firstLine", "hanging"):
            # El primer renglón entra o sale: uno solo de los dos.
            dicho[f"{que} primero"] = f"-{numero}" if numero and cual == "hanging" else numero
        elif not cual.endswith("Chars"):
            dicho[f"{que} {cual}"] = numero
    return dicho


def _tabuladores(unos: Element, que: str) -> Dicho:
    """Los de su estilo siguen, menos los que quita."""
    dicho: Dicho = {}
    for uno in unos:
        como, relleno = atributo(uno, "val"), valor_de(atributo(uno, "leader"))
        dicho[f"{que} {atributo(uno, 'pos')}"] = "" if como == "clear" else f"{_lado(como)} {relleno}".strip()
    return dicho


def _cualquiera(uno: Element, que: str) -> Dicho:
    """Lo que sea, con los nombres que lleva: “spacing before 240”. De un color del tema, basta el que va resuelto."""
    dicho: Dicho = {}
    for clave, valor in uno.attrib.items():
        cual = sin_espacio(clave)
        if cual in ("val", "w"):
            dicho[que] = valor_de(_lado(valor))
        elif cual != "type" and "theme" not in cual.casefold():
            dicho[f"{que} {cual}"] = valor_de(valor)
    for hijo in uno:
        dicho |= _cualquiera(hijo, f"{que} {_lado(sin_espacio(hijo.tag))}")
    return dicho or {que: "1"}


_A_SU_MODO: dict[str, Callable[[Element, str], Dicho]] = {
    "color": lambda uno, que: {que: color_de(atributo(uno, "val"))},
    "shd": _fondo,
    "u": _subrayado,
    "bdr": lambda uno, que: {que: raya_de(uno)},
    "pBdr": _rayas,
    "tblBorders": _rayas,
    "tcBorders": _rayas,
    "ind": _sangria,
    "tabs": _tabuladores,
}


def propiedades(como: Element | None, ruido: frozenset[str]) -> Dicho:
    dicho: Dicho = {}
    for uno in como if como is not None else ():
        if (que := sin_espacio(uno.tag)) not in ruido:
            dicho |= _A_SU_MODO.get(que, _cualquiera)(uno, que)
    return dicho


class Como(NamedTuple):
    """Lo que dice un estilo."""

    letra: Dicho
    parrafo: Dicho
    celda: Dicho
    tabla: Dicho

    def con(self, otro: "Como") -> "Como":
        """Lo del otro manda."""
        return Como(*({**suyo, **del_otro} for suyo, del_otro in zip(self, otro, strict=True)))


NADA = Como({}, {}, {}, {})

# ---- Las partes de una tabla: su primer renglón, su última columna, uno sí y uno no…

# Con qué número va cada una en lo que la tabla enseña de su estilo.
_ENSENA = {"firstRow": 32, "lastRow": 64, "firstColumn": 128, "lastColumn": 256, "noHBand": 512, "noVBand": 1024}
_ADENTRO = {"top": "insideH", "bottom": "insideH", "left": "insideV", "right": "insideV"}
Orillas = tuple[bool, bool, bool, bool]
"""Si arriba, abajo, a la izquierda y a la derecha de la celda acaba esa parte."""
EstiloDeTabla = tuple[str, frozenset[str]]
"""Cuál es, y lo que la tabla enseña de él."""


class Lugar(NamedTuple):
    """El de una celda: cuántas tiene a cada lado."""

    arriba: int
    abajo: int
    antes: int
    despues: int

    @property
    def orillas(self) -> Orillas:
        return not self.arriba, not self.abajo, not self.antes, not self.despues


def _partes(ensena: frozenset[str], lugar: Lugar) -> Iterator[tuple[str, Orillas]]:
    """A las que pertenece, de la que manda menos a la que manda más."""
    arriba, abajo, izquierda, derecha = lugar.orillas
    yield "", lugar.orillas
    if "noVBand" not in ensena:
        yield f"band{1 + (lugar.antes - ('firstColumn' in ensena)) % 2}Vert", (arriba, abajo, True, True)
    if "noHBand" not in ensena:
        yield f"band{1 + (lugar.arriba - ('firstRow' in ensena)) % 2}Horz", (True, True, izquierda, derecha)
    columna = [uno for uno, es in (("firstCol", izquierda), ("lastCol", derecha)) if es and f"{uno}umn" in ensena]
    renglon = [uno for uno, es in (("firstRow", arriba), ("lastRow", abajo)) if es and uno in ensena]
    yield from ((uno, (arriba, abajo, True, True)) for uno in columna)
    yield from ((uno, (True, True, izquierda, derecha)) for uno in renglon)
    if columna and renglon:
        esquina = ("n" if renglon[0] == "firstRow" else "s") + ("w" if columna[0] == "firstCol" else "e")
        yield f"{esquina}Cell", (True, True, True, True)


def rayas_en(dicho: Dicho, de: str, orillas: Orillas) -> Dicho:
    """De las rayas de una tabla, o de una parte de ella, las que le tocan a una celda."""
    suyas = {
        f"tcBorders {lado}": dicho.get(f"{de} {lado if es_orilla else adentro}")
        for (lado, adentro), es_orilla in zip(_ADENTRO.items(), orillas, strict=True)
    }
    return {lado: raya for lado, raya in suyas.items() if raya is not None}


class Estilos:
    def __init__(self, partes: ZipFile, por_tipo: dict[str, str]) -> None:
        raiz = fromstring(partes.read(por_tipo["styles"])) if "styles" in por_tipo else None
        self._estilos = {atributo(uno, "styleId"): uno for uno in hijos_de(raiz, "style")}
        self._tema = self._letras_del_tema(partes, por_tipo.get("theme", ""))
        defecto = hijo_de(raiz, "docDefaults")
        self._de_todos = self._dice(
            hijo_de(hijo_de(defecto, "rPrDefault"), "rPr"), hijo_de(hijo_de(defecto, "pPrDefault"), "pPr")
        )
        self._normal = next(
            (
                clave
                for clave, uno in self._estilos.items()
                if atributo(uno, "type") == "paragraph" and atributo(uno, "default") in ("1", "true")
            ),
            "",
        )
        numeros = fromstring(partes.read(por_tipo["numbering"])) if "numbering" in por_tipo else None
        self._listas = {atributo(una, "abstractNumId"): una for una in hijos_de(numeros, "abstractNum")}
        self._numeros = {atributo(uno, "numId"): uno for uno in hijos_de(numeros, "num")}
        self._el = cache(self._leer)
        self._de_sus_partes = cache(self._juntar)

    def _letras_del_tema(self, partes: ZipFile, ruta: str) -> Dicho:
        if ruta not in partes.namelist():
            return {}
        raiz = fromstring(partes.read(ruta))
        return {
            cual: next((uno.get("typeface", "") for uno in todos(suya, "latin")), "")
            for cual in ("major", "minor")
            for suya in todos(raiz, f"{cual}Font")
        }

    def letra(self, como: Element | None) -> Dicho:
        dicho = propiedades(como, LETRA_DE_WORD | {"rFonts"})
        if (suya := hijo_de(como, "rFonts")) is not None:
            tema = atributo(suya, "asciiTheme") or atributo(suya, "hAnsiTheme")
            nombre = self._tema.get(tema[:5]) or atributo(suya, "ascii") or atributo(suya, "hAnsi")
            dicho |= {"letra": nombre} if nombre else {}
        return dicho

    def parrafo(self, como: Element | None) -> Dicho:
        dicho = propiedades(como, PARRAFO_DE_WORD | {"numPr"})
        for uno in hijo_de(como, "numPr") or ():
            if (que := sin_espacio(uno.tag)) in ("numId", "ilvl"):
                dicho[que] = atributo(uno, "val")
        return dicho

    def _dice(self, rPr: Element | None, pPr: Element | None, de: Element | None = None) -> Como:
        celda, tabla = (propiedades(hijo_de(de, cual), TABLA_DE_WORD) for cual in ("tcPr", "tblPr"))
        return Como(self.letra(rPr), self.parrafo(pPr), celda, tabla)

    def _leer(self, cual: str, parte: str = "", vueltas: int = _VUELTAS) -> Como:
        """Lo que dice ese estilo y, si es de una tabla, de esa `parte` de ella: “firstRow”."""
        suyo = self._estilos.get(cual)
        if suyo is None or not vueltas:
            return NADA
        de, propio = hijo_de(suyo, "basedOn"), suyo
        if parte:
            propio = next((uno for uno in hijos_de(suyo, "tblStylePr") if atributo(uno, "type") == parte), None)
        dicho = NADA if propio is None else self._dice(hijo_de(propio, "rPr"), hijo_de(propio, "pPr"), propio)
        return dicho if de is None else self._leer(atributo(de, "val"), parte, vueltas - 1).con(dicho)

    def de_la_tabla(self, tabla: Element) -> EstiloDeTabla:
        como = hijo_de(tabla, "tblPr")
        suyo, ensena = hijo_de(como, "tblStyle"), hijo_de(como, "tblLook")
        estilo = atributo(suyo, "val") if suyo is not None else ""
        if ensena is None:
            return estilo, frozenset({"noHBand", "noVBand"})
        juntas = int(atributo(ensena, "val") or "0", 16)
        dichas = ((cual, atributo(ensena, cual) or str(juntas & parte)) for cual, parte in _ENSENA.items())
        return estilo, frozenset(cual for cual, dicha in dichas if dicha not in APAGADO)

    def de_una_tabla(self, tabla: EstiloDeTabla) -> Dicho:
        return self._el(tabla[0]).tabla

    def en_su_lugar(self, tabla: EstiloDeTabla, lugar: Lugar) -> Como:
        """Cómo es una celda antes de lo que digan ella y su tabla."""
        return self._de_sus_partes(tabla[0], tuple(_partes(tabla[1], lugar)))

    def _juntar(self, estilo: str, partes: tuple[tuple[str, Orillas], ...]) -> Como:
        junto = NADA
        for cual, orillas in partes:
            dicho = self._el(estilo, cual)
            celda = {que: como for que, como in dicho.celda.items() if not que.startswith("tcBorders")}
            celda |= (
                rayas_en(dicho.celda, "tcBorders", orillas) if cual else rayas_en(dicho.tabla, "tblBorders", orillas)
            )
            junto = junto.con(dicho._replace(celda=celda))
        return junto

    # ---- Un párrafo

    def lista(self, dicho: Dicho) -> tuple[str, Element | None, str]:
        """De un párrafo numerado: cuál es su lista, su nivel en ella, y en qué número empieza otra vez si lo dice."""
        suyo, cual = self._numeros.get(dicho.get("numId", "")), dicho.get("ilvl") or "0"
        de, empieza = hijo_de(suyo, "abstractNumId"), ""
        for otra in hijos_de(suyo, "lvlOverride"):
            if atributo(otra, "ilvl") == cual and (desde := hijo_de(otra, "startOverride")) is not None:
                empieza = atributo(desde, "val")
        lista = atributo(de, "val") if de is not None else ""
        niveles = (uno for uno in hijos_de(self._listas.get(lista), "lvl") if atributo(uno, "ilvl") == cual)
        return lista, next(niveles, None), empieza

    def del_parrafo(self, pPr: Element | None, de_tabla: Como) -> tuple[Dicho, Dicho]:
        """Cómo es su letra antes de lo que diga cada una, y cómo queda él. Su estilo manda más que el de su tabla."""
        suyo = hijo_de(pPr, "pStyle")
        estilo = self._el(atributo(suyo, "val") if suyo is not None else self._normal)
        junto, propio = self._de_todos.con(de_tabla).con(estilo), self.parrafo(pPr)
        _, nivel, _ = self.lista({**junto.parrafo, **propio})
        de_lista: Dicho = {}
        if nivel is not None:
            como, texto = hijo_de(nivel, "numFmt"), hijo_de(nivel, "lvlText")
            vineta = [atributo(una, "val") if una is not None else "" for una in (como, texto)]
            de_lista = {**self.parrafo(hijo_de(nivel, "pPr")), "lista": " ".join(vineta)}
        return junto.letra, {**junto.parrafo, **de_lista, **propio}

    def de_la_letra(self, rPr: Element | None, del_parrafo: Dicho) -> Dicho:
        suyo = hijo_de(rPr, "rStyle")
        return {**del_parrafo, **(self._el(atributo(suyo, "val")).letra if suyo is not None else {}), **self.letra(rPr)}


class Numeros:
    """El que le toca a cada párrafo de una lista: quien la empieza otra vez cambia lo que se lee."""

    def __init__(self, estilos: Estilos) -> None:
        self._estilos = estilos
        self._van: dict[str, dict[int, int]] = {}
        self._vistas = set[str]()

    def de(self, parrafo: Dicho) -> str:
        """Vacío si no lleva, o es una viñeta. Le quita al párrafo lo que sólo dice cuál es su lista."""
        lista, nivel, empieza = self._estilos.lista(parrafo)
        cual, hondo = parrafo.pop("numId", ""), int(parrafo.pop("ilvl", "") or 0)
        como = hijo_de(nivel, "numFmt")
        if nivel is None or (como is not None and atributo(como, "val") in ("bullet", "none")):
            return ""
        van, primero = self._van.setdefault(lista, {}), hijo_de(nivel, "start")
        if empieza and f"{cual} {hondo}" not in self._vistas:
            van[hondo] = int(empieza) - 1
        self._vistas.add(f"{cual} {hondo}")
        desde = int(atributo(primero, "val") or 1) if primero is not None else 1
        self._van[lista] = {otro: n for otro, n in van.items() if otro <= hondo}
        self._van[lista][hondo] = n = van.get(hondo, desde - 1) + 1
        return f"{n}."
