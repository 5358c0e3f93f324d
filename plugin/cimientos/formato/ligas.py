"""En un libro ya hecho, cambia a dónde llevan sus ligas sin tocar nada más: sus fotos y sus cuentas siguen ahí."""

import posixpath
import re
from collections.abc import Callable
from xml.sax.saxutils import quoteattr
from zipfile import ZipFile

from cimientos.formato.partes import OFICINA, atributos, hojas, reescribir

_VACIAS = (
    '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n'
    '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"></Relationships>'
)
_LIGA, _RELACION = (re.compile(rf"<{una}\b[^>]*?/>") for una in ("hyperlink", "Relationship"))
_CELDA = re.compile(r'<c r="([A-Z]+\d+)"[^>]*?>')
_CIFRA = re.compile(r'<c r="([A-Z]+\d+)"(?:(?! t="[^n])[^>])*>(?:<f[^>]*/>|<f.*?</f>)?<v>([^<]+)</v>', re.DOTALL)
_CON_LUGAR = re.compile(r"\.\w{3,4}, ")
# Las que se ponen aquí, entre las demás del libro.
MARCA = "varemo"
LARGO_DE_PISTA = 250
DESDE_EL_PRINCIPIO = " (se abre desde su principio)"
"""Lo que dice una liga que nombra un lugar de su documento y no lo halló."""
# Con más en una hoja, Excel dice que el libro está dañado.
LIGAS = 65_530

# A dónde lleva ahora una liga, con su pista y la cifra que la tiene: a dónde va a llevar. None la deja como está.
Destino = Callable[[str, str, float | None], str | None]
# De regreso: de una dirección, su lugar en el libro y de qué es.
Lugar = Callable[[str], tuple[str, str] | None]


def _es_vivo(color: str) -> bool:
    """Ni negro ni gris, como la tinta de un papel."""
    partes = [int(color[n : n + 2], 16) for n in (0, 2, 4)]
    return max(partes) - min(partes) > 80


class _Estilos:
    """El mismo estilo de una celda, con letra de liga."""

    def __init__(self, dicho: str) -> None:
        self._dicho, self._azules = dicho, dict[int, int]()
        self._letras = self._lista("fonts", "font")
        self._celdas = self._lista("cellXfs", "xf")

    def _lista(self, cual: str, uno: str) -> list[str]:
        dentro = re.search(rf"<{cual}\b[^>]*>(.*?)</{cual}>", self._dicho, re.DOTALL)
        return re.findall(rf"<{uno}\b[^>]*/>|<{uno}\b.*?</{uno}>", dentro[1], re.DOTALL) if dentro else []

    def azul(self, estilo: int) -> int:
        if estilo not in self._azules and estilo < len(self._celdas):
            celda = self._celdas[estilo]
            letra = self._letras[int((re.search(r'fontId="(\d+)"', celda) or [0, "0"])[1])]
            dentro = re.sub(r"^<font\b[^>]*>|</font>$|<color\b[^>]*/>|<u\b[^>]*/>", "", letra)
            suyo = re.search(r'<color\b[^>]*\brgb="\w\w(\w{6})"[^>]*/>', letra)
            # La que alguien pintó conserva su color.
            color = suyo[0] if suyo and _es_vivo(suyo[1]) else '<color rgb="FF0563C1"/>'
            self._letras.append(f"<font>{dentro}{color}<u/></font>")
            celda = re.sub(r'fontId="\d+"', f'fontId="{len(self._letras) - 1}"', celda)
            self._celdas.append(celda)
            self._azules[estilo] = len(self._celdas) - 1
        return self._azules.get(estilo, estilo)

    def texto(self) -> str:
        dicho = self._dicho
        for cual, lista in (("fonts", self._letras), ("cellXfs", self._celdas)):
            nueva = f'<{cual} count="{len(lista)}">{"".join(lista)}</{cual}>'
            dicho = re.sub(rf"<{cual}\b[^>]*>.*?</{cual}>", lambda _, n=nueva: n, dicho, count=1, flags=re.DOTALL)
        return dicho


def _sin_comillas(lugar: str) -> str:
    return lugar.replace("'", "").replace("$", "")


def _celdas(ref: str) -> list[str]:
    from openpyxl.utils import cols_from_range

    return [celda for columna in cols_from_range(ref) for celda in columna] if ":" in ref else [ref]


def _de_azul(hoja: str, celdas: set[str], estilos: _Estilos) -> str:
    """Un texto que abre algo se ve como liga; una cifra conserva su letra."""

    def pintar(hallada: re.Match[str]) -> str:
        estilo = re.search(r' s="(\d+)"', hallada[0])
        if hallada[1] not in celdas or not estilo or not re.search(r' t="(?:s|inlineStr)"', hallada[0]):
            return hallada[0]
        return hallada[0].replace(estilo[0], f' s="{estilos.azul(int(estilo[1]))}"')

    return _CELDA.sub(pintar, hoja)


def _tramos(ref: str, url_de: Callable[[str], str | None]) -> list[tuple[str, str | None]]:
    """Una liga de varias cifras, partida donde cambia lo que abre cada una."""
    tramos = list[tuple[list[str], str | None]]()
    for celda in _celdas(ref):
        url = url_de(celda)
        if tramos and tramos[-1][1] == url:
            tramos[-1][0].append(celda)
        else:
            tramos.append(([celda], url))
    return [(f"{suyas[0]}:{suyas[-1]}" if len(suyas) > 1 else suyas[0], url) for suyas, url in tramos]


def _hacia_afuera(hoja: str, relaciones: str, url_de: Destino, estilos: _Estilos) -> tuple[str, str]:
    nuevas, celdas = list[str](), set[str]()
    cifras = {celda: float(valor) for celda, valor in _CIFRA.findall(hoja)}
    # En una hoja muy larga, cada renglón es una sola liga: Excel no admite más.
    caben = sum(len(_celdas(atributos(una)["ref"])) for una in _LIGA.findall(hoja)) <= LIGAS

    def cambiar(hallada: re.Match[str]) -> str:
        suya = atributos(hallada[0])
        ref, pista = suya["ref"], suya.get("tooltip", "")
        # Una con su relación ya sale del libro.
        if "location" not in suya or any(nombre.endswith(":id") for nombre in suya):
            return hallada[0]

        def de_la_celda(celda: str) -> str | None:
            return url_de(_sin_comillas(suya["location"]), pista, cifras.get(celda))

        tramos = _tramos(ref, de_la_celda) if caben else [(ref, de_la_celda(ref.partition(":")[0]))]
        dichas = [una_liga(ref, url, pista) for ref, url in tramos if url]
        return "".join(dichas) if len(dichas) == len(tramos) else hallada[0]

    def una_liga(ref: str, url: str, pista: str) -> str:
        # Con su lugar: https://…#'Bancos'!A7
        url, _, lugar = url.partition("#")
        alla = f" location={quoteattr(lugar)}" if lugar else ""
        id = f"{MARCA}{len(nuevas)}"
        nuevas.append(
            f'<Relationship Id="{id}" Type="{OFICINA}/hyperlink" Target={quoteattr(url)} TargetMode="External"/>'
        )
        celdas.update(_celdas(ref))
        # Nombra un lugar del documento, que no se halló.
        sin_hallar = "" if lugar or not _CON_LUGAR.search(pista) else DESDE_EL_PRINCIPIO
        dicha = quoteattr(f"Abre {pista[: LARGO_DE_PISTA - len(sin_hallar)] or 'su fuente'}{sin_hallar}")
        return f'<hyperlink xmlns:r="{OFICINA}" ref="{ref}" r:id="{id}"{alla} tooltip={dicha}/>'

    hoja = _LIGA.sub(cambiar, hoja)
    return _de_azul(hoja, celdas, estilos), relaciones.replace("</Relationships>", f"{''.join(nuevas)}</Relationships>")


def _hacia_adentro(hoja: str, relaciones: str, lugar_de: Lugar) -> tuple[str, str]:
    urls = {suya["Id"]: suya["Target"] for suya in map(atributos, _RELACION.findall(relaciones))}
    sobran = set[str]()

    def cambiar(hallada: re.Match[str]) -> str:
        suya = atributos(hallada[0])
        id = next((valor for nombre, valor in suya.items() if nombre.endswith(":id")), "")
        alla = suya.get("location")
        lugar = lugar_de(f"{urls[id]}#{alla}" if alla else urls[id]) if id in urls else None
        if not lugar:
            return hallada[0]
        sobran.add(id)
        # Hay programas que al guardar quitan las pistas.
        pista = suya.get("tooltip", "").removeprefix("Abre ").removesuffix(DESDE_EL_PRINCIPIO) or lugar[1]
        return f'<hyperlink ref="{suya["ref"]}" location={quoteattr(lugar[0])} tooltip={quoteattr(pista)}/>'

    hoja = _LIGA.sub(cambiar, hoja)
    return hoja, _RELACION.sub(lambda una: "" if atributos(una[0])["Id"] in sobran else una[0], relaciones)


def _cambiar(contenido: bytes, hacer: Callable[[str, str, _Estilos], tuple[str, str]]) -> bytes:
    """`hacer` recibe cada hoja con ligas y sus relaciones, y contesta cómo quedan."""

    def nuevas(libro: ZipFile) -> dict[str, str]:
        partes, estilos = dict[str, str](), _Estilos(libro.read("xl/styles.xml").decode())
        for parte in hojas(libro).values():
            hoja = libro.read(parte).decode()
            if "<hyperlink" not in hoja:
                continue
            carpeta, nombre = posixpath.split(parte)
            suyas = f"{carpeta}/_rels/{nombre}.rels"
            antes = libro.read(suyas).decode() if suyas in libro.namelist() else ""
            partes[parte], despues = hacer(hoja, antes if "</Relationships>" in antes else _VACIAS, estilos)
            if antes or despues != _VACIAS:
                partes[suyas] = despues
        return {**partes, "xl/styles.xml": estilos.texto()}

    return reescribir(contenido, nuevas)


def hacia_afuera(contenido: bytes, url_de: Destino) -> bytes:
    """Lo que llevaba a un lugar del libro (`Fuentes!A4`) abre su dirección."""
    return _cambiar(contenido, lambda hoja, suyas, estilos: _hacia_afuera(hoja, suyas, url_de, estilos))


def hacia_adentro(contenido: bytes, lugar_de: Lugar) -> bytes:
    """De regreso: a cada dirección, su lugar en el libro."""
    return _cambiar(contenido, lambda hoja, suyas, _: _hacia_adentro(hoja, suyas, lugar_de))
