"""
Junta el índice y los archivos del legajo en un PDF que se recorre: con marcadores por área y sus ligas hacia adentro. Van los
que siguen como se sellaron y los que se agregaron con un cambio: el papel que se corrigió, junto al de antes.
"""

import os
import posixpath
from collections.abc import Collection, Iterable, Iterator
from contextlib import suppress
from io import BytesIO
from pathlib import Path
from typing import Any
from urllib.parse import unquote, urlsplit

from cimientos.formato.en_pdf import SinPrograma, carpeta_aparte
from expediente import Falla, avance, ficha
from expediente.archivos import escribir
from expediente.dias import dia, exigir_dia, larga, por_mes
from expediente.nombres import plano
from firma.legajo.en_pdf.cortas import Franja, cabe_debajo, de_una_pagina, ocupa, poner_debajo
from firma.legajo.en_pdf.indice import ALTO, ANCHO, Liga, Renglon, en_la_esquina, paginas
from firma.legajo.en_pdf.pasar import es_del_despacho, pasar, su_letra
from firma.legajo.relevo import relevar
from firma.legajo.sellado import (
    CAMBIOS,
    con_el_nombre_sellado,
    con_su_razon,
    del_ano,
    es_el_sellado,
    lo_sellado,
    revisar,
)
from fuentes.ligas import indice
from fuentes.ligas.carpeta import SIN_EQUIPO, que_siga
from papeles.hechura import entregas

ENTRADA = "A la entrada del legajo"
CAMBIO = "ya no está como se selló"
CAMBIO_OTRA_VEZ = "se agregó con un cambio, y ya no está como llegó"
DESPUES = "de después del cierre"
SIN_REFERENCIA = 10_000
# Están hechas para tomar el lugar de la otra: cada letra ocupa lo mismo.
MIDEN_LO_MISMO = {
    "calibri": ("carlito",),
    "cambria": ("caladea",),
    "arial": ("liberationsans", "arimo"),
    "timesnewroman": ("liberationserif", "tinos"),
    "couriernew": ("liberationmono", "cousine"),
}


def _sus_referencias(trabajo: Path, ejercicio: str, relativas: Iterable[str]) -> dict[str, str]:
    """De cada papel, con la que se cita en los demás: `500-3`. El que dejó otra compu se reconoce por su nombre."""
    del_ano = avance.leer(trabajo, ejercicio)
    dichas = {f"{nombre} ({rubro})": suya for (rubro, nombre), suya in avance.referencias(del_ano).items()}
    por_nombre = {
        (rubro, plano(entregas.nombre_de_archivo(nombre))): s
        for (rubro, nombre), s in avance.referencias(del_ano).items()
    }
    de_aqui = {
        r: str(una.get("de")) for r, una in indice.leer(trabajo, ejercicio).items() if una.get("tipo") == "papel"
    }
    halladas = {}
    for relativa in relativas:
        carpeta, _, archivo = relativa.rpartition("/")
        cual = (carpeta.partition(" ")[0], plano(Path(archivo).stem))
        if suya := dichas.get(de_aqui.get(relativa, "")) or ("/" not in carpeta and por_nombre.get(cual)):
            halladas[relativa] = str(suya)
    return halladas


def _orden(relativa: str, referencia: str | None, despues: bool) -> tuple[Any, ...]:
    """
    Primero lo de la entrada; en cada área, sus papeles por su referencia y luego sus fuentes, mes por mes. Lo que se agregó después
    va tras lo sellado.
    """
    partes = relativa.split("/")
    numero = int(referencia.rpartition("-")[2]) if referencia else SIN_REFERENCIA
    return (len(partes) > 1, partes[0] if len(partes) > 1 else "", len(partes), numero, despues, por_mes(relativa))


def _area(relativa: str) -> str:
    return relativa.split("/")[0] if "/" in relativa else ENTRADA


def _titulo(relativa: str, referencia: str | None = None) -> str:
    partes = relativa.split("/")
    nombre = Path(partes[-1]).stem
    if indice.FUENTES in partes[:-1]:
        return f"{nombre} (fuente)"
    return f"{referencia} {nombre}" if referencia else nombre


def _los_del_legajo(
    casa: Path, suyo: dict[str, Any], agregados: dict[str, bool], referencias: dict[str, str]
) -> tuple[dict[str, Path], dict[str, str]]:
    """Los que siguen como se sellaron, con lo que se les agregó después, y por qué no entran los demás."""
    sellados = lo_sellado(suyo)
    estan = dict(con_el_nombre_sellado(sellados, casa))
    entran, no = {}, {}
    for relativa in sorted(
        [*sellados, *agregados], key=lambda una: _orden(una, referencias.get(una), una in agregados)
    ):
        if relativa not in estan:
            no[relativa] = "ya no está en el legajo"
        elif not (hoy := indice.huella_si_se_lee(estan[relativa])):
            no[relativa] = "no se dejó leer"
        elif relativa in agregados and not agregados[relativa]:
            no[relativa] = CAMBIO_OTRA_VEZ
        elif relativa not in agregados and not es_el_sellado(suyo, relativa, estan[relativa], hoy):
            no[relativa] = CAMBIO
        else:
            entran[relativa] = estan[relativa]
    if CAMBIOS in estan:
        entran = {CAMBIOS: estan[CAMBIOS], **entran}
    return entran, no


def _letra(cual: str) -> Any:
    from pypdf.generic import DictionaryObject, NameObject

    dicha = {"/Type": "/Font", "/Subtype": "/Type1", "/BaseFont": cual, "/Encoding": "/WinAnsiEncoding"}
    return DictionaryObject({NameObject(campo): NameObject(valor) for campo, valor in dicha.items()})


def _el_suyo(de: Any, cual: str) -> Any:
    """Lo que esa página tiene con ese nombre; si le falta, se le pone vacío."""
    from pypdf.generic import DictionaryObject, NameObject

    if cual not in de:
        de[NameObject(cual)] = DictionaryObject()
    return de[cual]


def _repetidas(entran: dict[str, Path], sellados: dict[str, str]) -> dict[str, str]:
    """La misma fuente en varias áreas se imprime una vez: de cada una de las demás, cuál es la que va."""
    primeras: dict[tuple[str, str], str] = {}
    fuentes = [relativa for relativa in entran if f"/{indice.FUENTES}/" in relativa and relativa in sellados]
    iguales = {
        relativa: primeras.setdefault((sellados[relativa], Path(relativa).suffix.lower()), relativa)
        for relativa in fuentes
    }
    return {relativa: primera for relativa, primera in iguales.items() if relativa != primera}


def _letras_de(paginas: list[Any]) -> set[str]:
    letras = set()
    for pagina in paginas[:3]:
        with suppress(KeyError):
            letras |= {str(una.get_object()["/BaseFont"]) for una in pagina["/Resources"]["/Font"].values()}
    return letras


def salio_con_otra(letra: str | None, letras: Iterable[str]) -> bool:
    """LibreOffice pone otra en lugar de la que no está en esta compu. La que mide lo mismo no cambia nada de lugar."""
    salieron = " ".join(letras).lower()
    suya = (letra or "").replace(" ", "").lower()
    return bool(suya and salieron) and not any(una in salieron for una in (suya, *MIDEN_LO_MISMO.get(suya, ())))


class _Tomo:
    def __init__(self, referencias: dict[str, str], repetidas: dict[str, str], agregados: Collection[str] = ()) -> None:
        from pypdf import PdfWriter

        self.tomo = PdfWriter()
        self.referencias, self.repetidas, self.agregados = referencias, repetidas, agregados
        self.empieza: dict[str, int] = {}
        self.otra_letra: list[str] = []

    def agregar(self, relativa: str, origen: Path, pdf: Path) -> bool:
        from pypdf import PdfReader, PdfWriter

        antes = len(self.tomo.pages)
        # Lo que el tomo recuerda de cada archivo va por su lugar en la memoria: el que sigue puede quedar en el mismo, y sus
        # páginas saldrían en blanco.
        self.tomo.reset_translation()
        try:
            lector = PdfReader(pdf)
            if lector.is_encrypted and not lector.decrypt(""):
                return False
            suyas = list(lector.pages)
            # Entra completo o no entra: con una página dañada, las de antes de ella parecerían de otro archivo.
            de_prueba = PdfWriter()
            for pagina in suyas if pdf == origen else ():
                de_prueba.add_page(pagina)
            if salio_con_otra(su_letra(origen), _letras_de(suyas)):
                self.otra_letra.append(relativa)
            self._poner(suyas, de_una_pagina(lector) if es_del_despacho(origen) else set())
        except Exception:  # Uno dañado falla de muchas maneras, y no detiene a los demás.
            return False
        if len(self.tomo.pages) == antes:
            return False
        self.empieza[relativa] = antes
        return True

    def _poner(self, suyas: list[Any], cortas: set[int]) -> None:
        anterior, queda = None, None
        for n, pagina in enumerate(suyas):
            suya = ocupa(pagina) if cortas else None
            mueve = cabe_debajo(queda, suya, anterior, pagina) if n in cortas else None
            if mueve is None or suya is None:
                anterior, queda = self.tomo.add_page(pagina), suya
            else:
                poner_debajo(anterior, pagina, mueve)
                queda = Franja(suya.abajo + mueve, suya.arriba)

    def paginas(self, orden: Iterable[str]) -> dict[str, int]:
        """Dónde empieza cada archivo, también el que se imprimió en otra área."""
        suyas = {relativa: self.repetidas.get(relativa, relativa) for relativa in orden}
        return {relativa: self.empieza[cual] for relativa, cual in suyas.items() if cual in self.empieza}

    def titulo(self, relativa: str) -> str:
        titulo = _titulo(relativa, self.referencias.get(relativa))
        return f"{titulo}, {DESPUES}" if relativa in self.agregados else titulo

    def _hacia(self, pagina: int) -> Any:
        from pypdf.generic import ArrayObject, DictionaryObject, NameObject

        destino = ArrayObject([self.tomo.pages[pagina].indirect_reference, NameObject("/Fit")])
        return DictionaryObject({NameObject("/S"): NameObject("/GoTo"), NameObject("/D"): destino})

    def _a_cual(self, de: str, uri: str) -> str | None:
        """El archivo del legajo que abre una liga de otro; las suyas dicen la ruta desde su carpeta."""
        ruta = posixpath.normpath(posixpath.join(posixpath.dirname(de), unquote(urlsplit(uri).path)))
        cual = self.repetidas.get(ruta, ruta)
        return cual if cual in self.empieza else None

    def ligas_hacia_adentro(self, por_delante: int) -> None:
        """Un papel lleva a su fuente en este mismo PDF. Lo que abriría algo de esta compu se quita."""
        from pypdf.generic import ArrayObject, NameObject

        de_cada = list(self.empieza.items())
        for (de, desde), (_, hasta) in zip(
            de_cada, [*de_cada[1:], ("", len(self.tomo.pages) - por_delante)], strict=True
        ):
            for pagina in self.tomo.pages[por_delante + desde : por_delante + hasta]:
                quedan, notas = [], pagina["/Annots"] if "/Annots" in pagina else None
                for una in notas if isinstance(notas, ArrayObject) else ():
                    accion = una.get_object().get("/A")
                    uri = str((accion.get_object() if accion is not None else {}).get("/URI") or "")
                    if not uri or urlsplit(uri).scheme in ("http", "https", "mailto"):
                        quedan.append(una)
                    elif cual := self._a_cual(de, uri):
                        una.get_object()[NameObject("/A")] = self._hacia(por_delante + self.empieza[cual])
                        quedan.append(una)
                if "/Annots" in pagina:
                    pagina[NameObject("/Annots")] = ArrayObject(quedan)

    def _dibujo(self, dicho: bytes) -> Any:
        from pypdf.generic import DecodedStreamObject

        dibujo = DecodedStreamObject()
        dibujo.set_data(dicho)
        return self.tomo._add_object(dibujo)

    def foliar(self, por_delante: int) -> None:
        """Impreso, el índice también sirve: cada página dice su número arriba a la derecha, como se ve."""
        from pypdf.generic import ArrayObject, NameObject

        abre, letra = self._dibujo(b"q\n"), self.tomo._add_object(_letra("/Helvetica"))
        for n, pagina in enumerate(self.tomo.pages[por_delante:], por_delante + 1):
            dibujos = pagina["/Contents"] if "/Contents" in pagina else ArrayObject()
            suyos = list(dibujos) if isinstance(dibujos, ArrayObject) else [pagina.raw_get("/Contents")]
            folio = self._dibujo(
                b"\nQ\n" + en_la_esquina(str(n), [float(uno) for uno in pagina.cropbox], pagina.get("/Rotate") or 0)
            )
            pagina[NameObject("/Contents")] = ArrayObject([abre, *suyos, folio])
            letras = _el_suyo(_el_suyo(pagina, "/Resources"), "/Font")
            letras[NameObject("/LetraDelFolio")] = letra

    def poner_indice(self, hojas: list[bytes], ligas: list[Liga], estan: dict[str, int]) -> None:
        from pypdf.generic import ArrayObject, DictionaryObject, FloatObject, NameObject

        letras = {NameObject("/L"): _letra("/Helvetica"), NameObject("/N"): _letra("/Helvetica-Bold")}
        for n, hoja in enumerate(hojas):
            self.tomo.insert_blank_page(ANCHO, ALTO, n)
            pagina = self.tomo.pages[n]
            pagina[NameObject("/Contents")] = self._dibujo(hoja)
            pagina[NameObject("/Resources")] = DictionaryObject({NameObject("/Font"): DictionaryObject(letras)})
        for liga in ligas:
            pagina = self.tomo.pages[liga.pagina]
            caja = ArrayObject([FloatObject(uno) for uno in liga.caja])
            sin_marco = ArrayObject([FloatObject(0)] * 3)
            anotada = DictionaryObject(
                {
                    NameObject("/Type"): NameObject("/Annot"),
                    NameObject("/Subtype"): NameObject("/Link"),
                    NameObject("/Rect"): caja,
                    NameObject("/Border"): sin_marco,
                    NameObject("/A"): self._hacia(len(hojas) + estan[liga.de]),
                }
            )
            suyas = pagina.setdefault(NameObject("/Annots"), ArrayObject())
            suyas.get_object().append(self.tomo._add_object(anotada))

    def marcadores(self, por_delante: int, estan: dict[str, int]) -> None:
        self.tomo.add_outline_item("Índice", 0)
        areas: dict[str, Any] = {}
        for relativa, donde in estan.items():
            area = _area(relativa)
            if area not in areas:
                areas[area] = self.tomo.add_outline_item(area, por_delante + donde)
            self.tomo.add_outline_item(self.titulo(relativa), por_delante + donde, parent=areas[area])


def _renglones(
    titulo: str, dichos: Iterable[str], tomo: _Tomo, estan: dict[str, int], no: dict[str, str]
) -> Iterator[Renglon]:
    yield Renglon(titulo, tamano=17)
    yield from (Renglon(dicho, de="", tamano=9.5) for dicho in dichos)
    area = ""
    for relativa in estan:
        if _area(relativa) != area:
            area = _area(relativa)
            yield Renglon(area, tamano=11.5)
        yield Renglon(tomo.titulo(relativa), de=relativa)
    if no:
        yield Renglon("Lo que no entró en este PDF", tamano=11.5)
        for relativa, razon in no.items():
            # Lo que no quepa se recorta al final: primero, cuál archivo es.
            *carpetas, archivo = relativa.split("/")
            yield Renglon(f"{archivo} ({': '.join(carpetas)})" if carpetas else archivo, de="", nota=razon)


def _juntar(
    tomo: _Tomo, orden: Iterable[str], empresa: str, ejercicio: str, dichos: list[str], no: dict[str, str]
) -> None:
    titulo, estan = f"Legajo de la auditoría {ejercicio}", tomo.paginas(orden)
    renglones = list(_renglones(titulo, (empresa, *dichos), tomo, estan, no))
    pie = f"{empresa} · Legajo {ejercicio}"
    # Cuántas páginas ocupa no depende de los números que lleva.
    cuantas = len(paginas(renglones, dict.fromkeys(estan, 99999), pie)[0])
    folios = {relativa: cuantas + donde + 1 for relativa, donde in estan.items()}
    hojas, ligas = paginas(renglones, folios, pie)
    tomo.poner_indice(hojas, ligas, estan)
    tomo.ligas_hacia_adentro(cuantas)
    tomo.foliar(cuantas)
    tomo.marcadores(cuantas, estan)
    tomo.tomo.add_metadata({"/Title": f"{titulo}, {empresa}", "/Producer": "Varemo"})


def armar(trabajo: Path, ejercicio: str, salida: Path) -> dict[str, Any]:
    cerrado = avance.leer(trabajo, ejercicio)["legajo"].get("cerrado")
    if not cerrado:
        raise Falla("El PDF se arma del legajo ya cerrado, y éste todavía no se cierra.")
    # Lo que le escribió encima una compu que todavía no sabía que se cerró saldría como si alguien lo hubiera cambiado.
    with suppress(Falla, OSError):
        relevar(trabajo, ejercicio)
        revisar(trabajo, ejercicio)
    suyo, casa = del_ano(trabajo, ejercicio), indice.casa(trabajo, ejercicio)
    if suyo is None:
        raise Falla("Este legajo se cerró en otra compu de la auditoría: por ahora, ahí se arma su PDF.")
    if not casa:
        raise Falla(SIN_EQUIPO)
    if Path(os.path.realpath(salida)).is_relative_to(os.path.realpath(casa)):
        raise Falla("Guárdalo en otra carpeta: al legajo cerrado ya no se le agrega nada.")
    try:
        with que_siga(casa) as exigir_legajo, carpeta_aparte() as aparte:
            agregados = con_su_razon(suyo, casa)
            referencias = _sus_referencias(trabajo, ejercicio, [*suyo["archivos"], *agregados])
            entran, no = _los_del_legajo(casa, suyo, agregados, referencias)
            tomo = _Tomo(referencias, _repetidas(entran, suyo["archivos"]), agregados)
            for relativa, pasado in pasar({r: ruta for r, ruta in entran.items() if r not in tomo.repetidas}, aparte):
                if pasado.pdf is None or not tomo.agregar(relativa, entran[relativa], pasado.pdf):
                    no[relativa] = pasado.falla or "no se pudo abrir"
            # Si se fue a la mitad, parecería que lo demás no se deja abrir.
            exigir_legajo()
            no |= {una: no[primera] for una, primera in tomo.repetidas.items() if primera in no}
            if not tomo.empieza:
                raise Falla("No se pudo pasar a PDF ningún archivo del legajo.")
            # Como se llamaba al cerrarlo: así la nombran sus papeles.
            empresa = str(suyo.get("empresa") or ficha.razon_social(trabajo))
            dichos = [f"Se cerró el {larga(exigir_dia(cerrado))}."]
            if desde := dia(suyo.get("desde")):
                dichos.append(f"Va como estaba el {larga(desde)}: de antes no se sabe si algo cambió.")
            _juntar(tomo, entran, empresa, ejercicio, dichos, no)
            listo = BytesIO()
            tomo.tomo.write(listo)
    except SinPrograma as falta:
        raise Falla(f"A esta compu le falta {falta}: con él se arma el PDF.") from falta
    except ModuleNotFoundError as falta:
        raise Falla(
            "A esta compu le falta la pieza que junta los PDF: vuelve a abrir Varemo para que la instale."
        ) from falta
    escribir(salida, listo.getvalue())
    otra_letra = [{"nombre": _titulo(una)} for una in tomo.otra_letra]
    return {"paginas": len(tomo.tomo.pages), "no_entraron": list(no), "otra_letra": otra_letra, "ruta": str(salida)}
