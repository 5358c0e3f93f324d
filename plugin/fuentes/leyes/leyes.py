"""Las leyes y los reglamentos federales, de la Cámara de Diputados."""

import io
import re
from collections.abc import Callable
from datetime import date, timedelta
from typing import Any

from fuentes.leyes.biblioteca import ARTICULO, Biblioteca, articulos, que_cambio
from fuentes.leyes.novedades import Novedad, en_letra
from fuentes.leyes.paginas import es_pdf, fechas, ligas, plano, renglones, sin_marcas, texto_de
from fuentes.leyes.sitios import SITIOS, NoLlego, Sitios
from fuentes.leyes.word import NoEsWord
from fuentes.leyes.word import texto_de as texto_de_word

LEYES = {
    "cpeum": "Constitución Política de los Estados Unidos Mexicanos",
    "lisr": "Ley del Impuesto sobre la Renta",
    "liva": "Ley del Impuesto al Valor Agregado",
    "lieps": "Ley del Impuesto Especial sobre Producción y Servicios",
    "cff": "Código Fiscal de la Federación",
    "lif": "Ley de Ingresos de la Federación",
    "lfd": "Ley Federal de Derechos",
    "lss": "Ley del Seguro Social",
    "linfonavit": "Ley del Instituto del Fondo Nacional de la Vivienda para los Trabajadores",
    "lft": "Ley Federal del Trabajo",
    "ccf": "Código Civil Federal",
    "lgsm": "Ley General de Sociedades Mercantiles",
    "lfpiorpi": "Ley Federal para la Prevención e Identificación de Operaciones con Recursos de Procedencia Ilícita",
    "lfpca": "Ley Federal de Procedimiento Contencioso Administrativo",
}
REGLAMENTOS = {
    "rlisr": "Reglamento de la Ley del Impuesto sobre la Renta",
    "rliva": "Reglamento de la Ley del Impuesto al Valor Agregado",
    "rcff": "Reglamento del Código Fiscal de la Federación",
    "rlfpiorpi": "Reglamento de la Ley Federal para la Prevención e Identificación de Operaciones con Recursos de"
    " Procedencia Ilícita",
}
PAGINAS = (("leyes", "index.htm", LEYES), ("reglamentos", "regla.htm", REGLAMENTOS))
DOCUMENTO = re.compile(r"^(?:pdf|doc|regley|regla)/[\w.-]+\.(pdf|doc)$", re.I)
SIGUE = re.compile(r"^\W*(?:$|dof\b|para el ejercicio|nuev|original|\d|sin reforma|ultima)")


def _renglon_de(nombre: str, filas: list[tuple[str, str]]) -> tuple[str, str] | None:
    """El suyo, y no el de otra que empieza igual."""
    buscado = plano(nombre)
    for fila, dice in filas:
        dice = re.sub(r"^[\d\s.]+", "", dice)
        if dice.startswith(buscado) and SIGUE.match(dice[len(buscado) :]):
            return fila, dice
    return None


def _reformas(filas: dict[str, tuple[str, str] | None], hoy: date) -> dict[str, str | None]:
    """
    La última de cada una. Un día de estos que dicen todas no es de ninguna: es el de la página, como el de su última
    actualización.
    """
    dichas = {corto: fechas(fila[1]) for corto, fila in filas.items() if fila}
    de_todas = set.intersection(*dichas.values()) if len(dichas) > 3 else set()
    de_la_pagina = {dia for dia in de_todas if dia > (hoy - timedelta(days=31)).isoformat()}
    return {corto: max(suyas - de_la_pagina, default=None) for corto, suyas in dichas.items()}


def principio(ext: str, documento: bytes) -> str | None:
    """Lo que dice antes de su primer artículo; vacío si no se deja leer, y `None` si aquí falta con qué."""
    if ext == ".txt":
        return ARTICULO.split(documento.decode(), maxsplit=1)[0]
    try:
        from pypdf import PdfReader
    except ImportError:
        return None
    try:
        # La primera hoja puede ser una portada.
        return "\n".join(hoja.extract_text() for hoja in PdfReader(io.BytesIO(documento)).pages[:3])
    except Exception:  # Un PDF dañado, o de una forma que no conoce, falla de muchas maneras.
        return ""


def exigir(ext: str, documento: bytes, es_la_suya: Callable[[str], object]) -> None:
    """Falla si es otra, o si no se puede saber cuál es: tampoco se podría citar."""
    dice = principio(ext, documento)
    if dice is None:
        return
    if not (dice := plano(dice)):
        raise NoLlego("su documento no trae texto que se pueda leer")
    if not es_la_suya(dice):
        raise NoLlego("en su lugar llegó otro documento")


def _empieza_con(nombre: str) -> Callable[[str], bool]:
    """Con su nombre, y no con el de otra."""

    def es_la_suya(dice: str) -> bool:
        lugares = {otro: dice.find(plano(otro)) for otro in (*LEYES.values(), *REGLAMENTOS.values())}
        primero = min((lugar for lugar in lugares.values() if lugar >= 0), default=-1)
        return primero >= 0 and lugares[nombre] == primero

    return es_la_suya


def _bajar(sitios: Sitios, hay: dict[str, str], nombre: str) -> tuple[str, bytes]:
    """Su texto si viene en Word; si no, su PDF."""
    if "doc" in hay:
        documento, _ = sitios.pedir("diputados", hay["doc"])
        try:
            texto = texto_de_word(documento)
            if articulos(texto):
                exigir(".txt", texto.encode(), _empieza_con(nombre))
                return ".txt", texto.encode()
        except NoEsWord:
            pass
    if "pdf" in hay:
        documento, _ = sitios.pedir("diputados", hay["pdf"])
        if es_pdf(documento):
            exigir(".pdf", documento, _empieza_con(nombre))
            return ".pdf", documento
    raise NoLlego("no llegó como documento")


def _menos(antes: str | None, ext: str, contenido: bytes) -> bool:
    """Una ley no pierde la mitad de sus artículos de un día a otro: eso es una página que salió mal."""
    return antes is not None and ext == ".txt" and 2 * len(articulos(contenido.decode())) < len(articulos(antes))


def revisar(sitios: Sitios, biblioteca: Biblioteca) -> dict[str, Any]:
    avisos: list[str] = []
    faltan: list[str] = []
    sin_revisar = None

    def falta(nombre: str, razon: object) -> None:
        avisos.append(f"{nombre}: {razon}.")
        faltan.append(nombre)

    for grupo, pagina, catalogo in PAGINAS:
        de_quien = "Las leyes federales" if grupo == "leyes" else "Los reglamentos"
        try:
            contenido, encabezados = sitios.pedir("diputados", pagina)
        except NoLlego as error:
            avisos.append(f"{de_quien}: la página de la Cámara de Diputados {error}.")
            sin_revisar = sin_revisar or f"la página de la Cámara de Diputados {error}"
            continue
        filas = [(fila, plano(sin_marcas(fila))) for fila in renglones(texto_de(contenido, encabezados))]
        halladas = {corto: _renglon_de(nombre, filas) for corto, nombre in catalogo.items()}
        if not any(halladas.values()):
            avisos.append(f"{de_quien}: la Cámara de Diputados cambió su página. Siguen las que ya tenías.")
            sin_revisar = sin_revisar or "la Cámara de Diputados cambió su página"
            continue
        reformas = _reformas(halladas, date.today())
        for corto, nombre in catalogo.items():
            clave, renglon = f"{grupo}/{corto}", halladas[corto]
            if renglon is None:
                falta(nombre, "no está en la lista de la Cámara de Diputados")
                continue
            fila, fecha = renglon[0], reformas[corto]
            hay = {m[1].lower(): liga for liga, _ in ligas(fila) if (m := DOCUMENTO.match(liga))}
            if not hay:
                falta(nombre, "no se encontró su documento")
                continue
            # Sin su fecha no se sabe si cambió: sólo comparándola.
            if fecha and biblioteca.esta(clave, reforma=fecha):
                continue
            reforma = fecha or "sin-fecha"
            antes, nueva = biblioteca.texto(clave), clave not in biblioteca.normas
            try:
                ext, documento = _bajar(sitios, hay, nombre)
            except NoLlego as error:
                falta(nombre, error)
                continue
            if _menos(antes, ext, documento):
                falta(nombre, "llegó incompleta. Sigue la que ya tenías")
                continue
            # La misma, guardada otra vez, también cambia de bytes.
            dice_igual = antes is not None and ext == ".txt" and articulos(antes) == articulos(documento.decode())
            if dice_igual or biblioteca.es_la_misma(clave, documento):
                ya = biblioteca.normas[clave]["reforma"]
                # Con una fecha nueva, el texto de antes no es el de la reforma: se vuelve a buscar.
                if fecha and ya not in (fecha, "sin-fecha"):
                    cuando = en_letra(fecha)
                    falta(nombre, f"su reforma del {cuando} todavía no está en su documento. Sigue la que ya tenías")
                    continue
                if not fecha and biblioteca.esta(clave):
                    continue
                reforma = fecha or ya
            url = SITIOS["diputados"] + hay.get("pdf", hay.get("doc", ""))
            datos = {"nombre": nombre, "corto": corto.upper(), "url": url, "reforma": reforma}
            cambio = que_cambio(antes, documento.decode()) if antes and ext == ".txt" else ""
            novedad = Novedad("diputados", f"{nombre} ({corto.upper()})", reforma, url, nueva, cambio)
            biblioteca.poner(clave, reforma, ext, documento, novedad, **datos)
    return {"avisos": avisos, "faltan": faltan, "sin_revisar": sin_revisar}
