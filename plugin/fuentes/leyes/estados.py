"""
Las leyes fiscales de los estados. Cada congreso publica las suyas a su manera: se toma la copia que guarda el
Orden Jurídico Nacional, que puede ir atrasada, y así se dice.
"""

import re
from datetime import date
from typing import Any
from urllib.parse import unquote

from expediente.archivos import escribir_json
from expediente.dias import dia
from expediente.entidad import ENTIDADES, clave
from fuentes.leyes.biblioteca import Biblioteca
from fuentes.leyes.leyes import principio
from fuentes.leyes.novedades import Novedad
from fuentes.leyes.paginas import es_pdf, plano, sin_marcas, texto_de
from fuentes.leyes.sitios import SITIOS, NoLlego, Sitios, fecha_de
from fuentes.leyes.word import NoEsWord
from fuentes.leyes.word import texto_de as texto_de_word

CLAVES = {clave(nombre): (numero, nombre) for numero, nombre in enumerate(ENTIDADES, 1)}
"""Su número es también el de esa página."""
DE_CADA_UNO = {
    "codigo-fiscal": ("Código Fiscal", re.compile(r"^codigo (?:fiscal|financiero)\b")),
    "ley-de-hacienda": ("Ley de Hacienda", re.compile(r"^ley (?:general )?de hacienda\b(?!.*municip)")),
}
FICHA = re.compile(r"fichaOrdenamiento\.php\?idArchivo=(\d+)&(?:amp;)?ambito=estatal(.{0,600}?)</a>", re.I | re.S)
ARCHIVO = re.compile(r"Documentos/Estatal/([^\"'<>?#]+?/[\w-]+\.(pdf|doc))\b", re.I)
SEGUIDAS = 3
CADA = 30
"""Los días en que se vuelve a bajar cada documento, por si ya es otro."""


def _elegidas(pagina: str) -> dict[str, str]:
    """De cada una que se quiere, el número de su ficha."""
    halladas: dict[str, str] = {}
    for ficha, dentro in FICHA.findall(pagina):
        titulo = plano(sin_marcas(dentro.split(">", 1)[-1]))
        for cual, (_, regla) in DE_CADA_UNO.items():
            if regla.search(titulo):
                halladas.setdefault(cual, ficha)
    return halladas


def _bajar(sitios: Sitios, ficha: str, nombre: str, cual: str) -> tuple[str, bytes, str, str]:
    pagina = texto_de(*sitios.pedir("estados", f"fichaOrdenamiento.php?idArchivo={ficha}&ambito=estatal"))
    archivo = ARCHIVO.search(pagina)
    if not archivo or ".." in archivo[1]:
        raise NoLlego("no dice dónde está su documento")
    # La carpeta trae el nombre del estado: si es otro, la página ya numera distinto.
    if plano(unquote(archivo[1]).split("/")[0]).removeprefix("estado de ") != plano(nombre).removeprefix("estado de "):
        raise NoLlego("no es de ese estado")
    ruta = f"Documentos/Estatal/{unquote(archivo[1])}"
    documento, encabezados = sitios.pedir("estados", ruta)
    fecha = fecha_de(encabezados) or "sin-fecha"
    try:
        ext, suyo = (".pdf", documento) if es_pdf(documento) else (".txt", texto_de_word(documento).encode())
    except NoEsWord:
        raise NoLlego("no llegó como documento") from None
    # De algunos sólo hay una copia escaneada: la página ya dijo cuál es.
    titulo = plano(principio(ext, suyo) or "")
    if (titulo or ext == ".txt") and not re.search(rf"\b{DE_CADA_UNO[cual][1].pattern.removeprefix('^')}", titulo):
        raise NoLlego("en su lugar llegó otro documento")
    return ext, suyo, fecha, ruta


def _ya_es_vieja(norma: dict[str, Any]) -> bool:
    bajada = dia(norma.get("bajada"))
    return bajada is None or (date.today() - bajada).days >= CADA


def revisar(sitios: Sitios, biblioteca: Biblioteca, cuales: list[str]) -> dict[str, Any]:
    avisos: list[str] = []
    faltan: list[str] = []
    sin_contestar = 0
    for n, estado in enumerate(cuales):
        numero, nombre = CLAVES[estado]
        try:
            pagina = texto_de(*sitios.pedir("estados", f"despliegaedo2.php?ordenar=&edo={numero}&idi=&catTipo=0"))
            sin_contestar = 0
        except NoLlego as error:
            avisos.append(f"Las leyes de {nombre}: la página del Orden Jurídico Nacional {error}.")
            faltan.append(f"leyes de {nombre}")
            sin_contestar += 1
            if sin_contestar == SEGUIDAS:
                avisos.append("Las de los demás estados se intentan en la siguiente revisión.")
                faltan += [f"leyes de {CLAVES[otro][1]}" for otro in cuales[n + 1 :]]
                break
            continue
        fichas = _elegidas(pagina)
        if not fichas:
            avisos.append(f"Las leyes de {nombre}: no se encontraron en el Orden Jurídico Nacional.")
            faltan.append(f"leyes de {nombre}")
        for cual, ficha in fichas.items():
            suya, corto = f"estados/{estado}/{cual}", DE_CADA_UNO[cual][0]
            # Con el mismo número puede haber un documento más nuevo.
            if biblioteca.esta(suya, ficha=ficha) and not _ya_es_vieja(biblioteca.normas[suya]):
                continue
            nueva = suya not in biblioteca.normas
            try:
                ext, documento, fecha, ruta = _bajar(sitios, ficha, nombre, cual)
            except NoLlego as error:
                avisos.append(f"{corto} de {nombre}: {error}.")
                faltan.append(f"{corto} de {nombre}")
                continue
            url = SITIOS["estados"] + ruta.replace(" ", "%20")
            datos = {"nombre": f"{corto} de {nombre}", "corto": corto, "url": url, "reforma": fecha, "ficha": ficha}
            novedad = Novedad("estados", f"{corto} de {nombre}", fecha, url, nueva)
            biblioteca.poner(suya, fecha, ext, documento, novedad, estado=estado, **datos)
    _anotar_huecos(biblioteca)
    return {"avisos": avisos, "faltan": faltan}


def _anotar_huecos(biblioteca: Biblioteca) -> None:
    huecos = [
        {
            "estado": suya["estado"],
            "nombre": CLAVES[suya["estado"]][1],
            "corto": suya["corto"],
            "motivo": "atrasada",
            **({"fecha": suya["reforma"]} if suya["reforma"] != "sin-fecha" else {}),
        }
        for cual, suya in sorted(biblioteca.normas.items(), key=lambda una: una[0].split("/"))
        if cual.startswith("estados/") and suya.get("estado") in CLAVES
    ]
    escribir_json(biblioteca.base / "estados" / "huecos.json", {"huecos": huecos})
