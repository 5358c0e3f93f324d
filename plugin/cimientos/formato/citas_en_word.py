"""Lo que cita un documento de Word: cada papel y cada fuente se abre desde donde se nombra.

    La materialidad es de [$960,000.00](papel:Materialidad#Global).
    El banco pide [un capital mínimo](<fuente:Contrato (7788).pdf#cláusula tercera>).

En el papel llevan a su última tabla, que las junta; en la copia del legajo, al renglón o a la página que dicen. Un papel sin
renglón se abre en su conclusión.
"""

import re
from collections.abc import Callable, Iterator, Mapping
from contextlib import suppress
from io import BytesIO
from pathlib import Path
from typing import Any, NamedTuple

from docx.opc.constants import RELATIONSHIP_TYPE
from docx.oxml import OxmlElement
from docx.oxml.ns import qn
from docx.shared import RGBColor
from docx.text.paragraph import Paragraph

from cimientos.formato.abrir import abrir_word
from cimientos.formato.fuentes import TITULOS
from cimientos.formato.ligas import DESDE_EL_PRINCIPIO, LARGO_DE_PISTA
from expediente import Falla
from expediente.nombres import plano

CITA = re.compile(r"\[([^\]]+)\]\((?:<(papel|fuente):([^>]+)>|(papel|fuente):((?:[^()]|\([^()]*\))+))\)")
TITULO = "Fuentes"
A_PAPELES = "Papeles"
A_FUENTES = "Fuentes"
CONCLUSION = "Conclusión"
AZUL = RGBColor(5, 99, 193)


class Cita(NamedTuple):
    texto: str
    de_papel: bool
    nombre: str
    lugar: str

    def __str__(self) -> str:
        # Como la dice un libro: así la reconocen las ligas del legajo.
        if self.de_papel:
            return f"Papel {self.nombre}, renglón {self.lugar or CONCLUSION}"
        return ", ".join(filter(None, (self.nombre, self.lugar)))


def leida(hallada: re.Match[str]) -> Cita:
    nombre, _, lugar = (hallada[3] or hallada[5]).partition("#")
    return Cita(hallada[1], "papel" in (hallada[2], hallada[4]), nombre.strip(), lugar.strip())


def poner(parrafo: Paragraph, cita: Cita) -> Any:
    """Contesta su texto, para darle forma."""
    liga, corrida = OxmlElement("w:hyperlink"), parrafo.add_run(cita.texto)
    liga.set(qn("w:anchor"), A_PAPELES if cita.de_papel else A_FUENTES)
    liga.set(qn("w:tooltip"), str(cita)[:LARGO_DE_PISTA])
    corrida.font.color.rgb, corrida.underline = AZUL, True
    parrafo._p.append(liga)
    liga.append(corrida._r)
    return corrida


def tabla(markdown: str, referencias: Mapping[str, str]) -> list[str]:
    """Cada papel con su referencia y cada documento, con lo que se tomó de él."""
    lugares: dict[str, dict[str, None]] = {}
    for cita in map(leida, CITA.finditer(markdown)):
        nombre = cita.nombre
        if cita.de_papel and (referencia := referencias.get(plano(nombre))):
            nombre = f"{referencia} {nombre}"
        lugares.setdefault(nombre, {})[cita.lugar or (CONCLUSION if cita.de_papel else "Completo")] = None
    dichos = [[nombre, "; ".join(suyos)] for nombre, suyos in lugares.items()]
    return (
        [f"| {' | '.join(celda.replace('|', '/') for celda in fila)} |" for fila in ([*TITULOS], *dichos)]
        if dichos
        else []
    )


def marcar(titulo: Paragraph) -> None:
    """El lugar al que llevan las citas."""
    for n, nombre in enumerate((A_PAPELES, A_FUENTES)):
        for parte in ("Start", "End"):
            marca = OxmlElement(f"w:bookmark{parte}")
            marca.set(qn("w:id"), str(900 + n))
            if parte == "Start":
                marca.set(qn("w:name"), nombre)
            titulo._p.append(marca)


def _abrir(contenido: bytes) -> Any:
    try:
        return abrir_word(BytesIO(contenido))
    except Exception as error:
        raise Falla("Ese documento no se pudo leer.") from error


def _ligas(documento: Any) -> Iterator[tuple[Any, str]]:
    """Cada cita con su pista."""
    for liga in [*documento.element.body.iter(qn("w:hyperlink"))]:
        if pista := liga.get(qn("w:tooltip")):
            yield liga, pista.removesuffix(DESDE_EL_PRINCIPIO)


def _nombres(documento: Any) -> list[str]:
    """Los de su tabla, primero los más largos: el de un archivo puede llevar comas."""
    tablas = [una for una in documento.tables if [c.text for c in una.rows[0].cells] == [*TITULOS]]
    return sorted((fila.cells[0].text for una in tablas[-1:] for fila in una.rows[1:]), key=len, reverse=True)


def citado(ruta: Path) -> tuple[list[str], dict[str, str]]:
    """Los renglones de otros papeles y, de cada documento, lo que se tomó de él."""
    try:
        documento = _abrir(ruta.read_bytes())
    except (Falla, OSError):
        return [], {}
    nombres, papeles, lugares = _nombres(documento), dict[str, None](), dict[str, dict[str, None]]()
    for liga, pista in _ligas(documento):
        if liga.get(qn("w:anchor")) == A_PAPELES:
            papeles[pista] = None
        elif liga.get(qn("w:anchor")) == A_FUENTES:
            nombre = next((uno for uno in nombres if pista.startswith(uno)), pista)
            lugares.setdefault(nombre, {})[pista[len(nombre) :].strip(", ")] = None
    return [*papeles], {nombre: "; ".join(filter(None, suyos)) or "Completo" for nombre, suyos in lugares.items()}


def parrafos(ruta: Path) -> Iterator[tuple[str, list[str]]]:
    """Lo que dice cada uno que cita algo, con lo que cita."""
    with suppress(Falla, OSError):
        suyos: dict[Any, list[str]] = {}
        for liga, pista in _ligas(_abrir(ruta.read_bytes())):
            suyos.setdefault(liga.getparent(), []).append(pista)
        yield from (
            ("".join(uno.text or "" for uno in parrafo.iter(qn("w:t"))), citas) for parrafo, citas in suyos.items()
        )


def _guardado(documento: Any) -> bytes:
    hecho = BytesIO()
    documento.save(hecho)
    return hecho.getvalue()


def hacia_afuera(contenido: bytes, url_de: Callable[[str, str], str | None]) -> bytes:
    """`url_de` recibe el documento que cita, vacío si es un papel, y su pista. None la deja como está."""
    documento = _abrir(contenido)
    nombres = _nombres(documento)
    for liga, pista in _ligas(documento):
        donde = liga.get(qn("w:anchor"))
        if donde not in (A_PAPELES, A_FUENTES):
            continue
        nombre = "" if donde == A_PAPELES else next((uno for uno in nombres if pista.startswith(uno)), pista)
        if url := url_de(nombre, pista):
            url, _, lugar = url.partition("#")
            liga.set(qn("r:id"), documento.part.relate_to(url, RELATIONSHIP_TYPE.HYPERLINK, is_external=True))
            liga.attrib.pop(qn("w:anchor"))
            if lugar:
                liga.set(qn("w:anchor"), lugar)
            elif nombre and pista != nombre:
                liga.set(qn("w:tooltip"), f"{pista[: LARGO_DE_PISTA - len(DESDE_EL_PRINCIPIO)]}{DESDE_EL_PRINCIPIO}")
    return _guardado(documento)


def hacia_adentro(contenido: bytes, es_de_papel: Callable[[str], bool | None]) -> bytes:
    """De regreso. `es_de_papel` dice de una dirección si abre un papel o una fuente; None, que no es de aquí."""
    documento = _abrir(contenido)
    for liga, pista in _ligas(documento):
        relacion = documento.part.rels.get(liga.get(qn("r:id")) or "")
        de_papel = es_de_papel(relacion.target_ref) if relacion is not None else None
        if de_papel is not None:
            liga.attrib.pop(qn("r:id"))
            liga.set(qn("w:anchor"), A_PAPELES if de_papel else A_FUENTES)
            liga.set(qn("w:tooltip"), pista)
    return _guardado(documento)
