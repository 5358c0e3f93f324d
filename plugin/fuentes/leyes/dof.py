"""El Diario Oficial: lo fiscal y laboral de cada día, y el tipo de cambio que publica el Banco de México."""

import json
import re
from datetime import date, timedelta
from typing import Any

from expediente.archivos import escribir_json, leer_si_sirve
from fuentes.leyes.biblioteca import Biblioteca
from fuentes.leyes.novedades import Novedad, en_letra
from fuentes.leyes.paginas import plano, ultima_fecha
from fuentes.leyes.sitios import NoLlego, Sitios

DOLAR = "158"
DIAS = 15
LO_MAS = 366
"""Lo que se lee para atrás la primera vez; después, desde donde se quedó, aunque la compu haya pasado semanas apagada."""
PARTES = ("NotasMatutinas", "NotasVespertinas", "NotasExtraordinarias")
INTERESA = re.compile(
    r"miscelanea fiscal|codigo fiscal|impuesto|contribuyente|estimulo fiscal|salarios? minimos?"
    r"|unidad de medida y actualizacion|indice nacional de precios al consumidor|equivalencia de las monedas"
    r"|ley federal del trabajo|seguro social|infonavit|fondo nacional de la vivienda|tasas? de recargos?"
)
NOTA = "https://www.dof.gob.mx/nota_detalle.php?codigo={}&fecha={}"


def _json(sitios: Sitios, ruta: str) -> dict[str, Any]:
    contenido, _ = sitios.pedir("dof", ruta)
    try:
        dicho = json.loads(contenido)
    except ValueError:
        dicho = None
    if not isinstance(dicho, dict):
        raise NoLlego("contestó algo que no se entiende")
    return dicho


def _dia(dicho: object, hoy: date) -> date | None:
    """Uno que ya llegó: el reloj pudo estar adelantado, y una página dice cualquier cosa."""
    try:
        dia = date.fromisoformat(str(dicho))
    except ValueError:
        return None
    return dia if dia <= hoy else None


def _del_dia(sitios: Sitios, dia: date) -> list[dict[str, Any]]:
    dicho = _json(sitios, f"notas/{dia:%d-%m-%Y}")
    if not any(isinstance(dicho.get(parte), list) for parte in PARTES):
        raise NoLlego("contestó algo que no se entiende")
    halladas = []
    notas = [nota for parte in PARTES for nota in dicho.get(parte) or [] if isinstance(nota, dict)]
    dias = set(filter(None, (ultima_fecha(str(nota.get("fecha"))) for nota in notas)))
    if dias and dia.isoformat() not in dias:
        raise NoLlego("contestó lo de otro día")
    for nota in notas:
        titulo, codigo = nota.get("titulo"), nota.get("codNota")
        if isinstance(titulo, str) and str(codigo).isdigit() and INTERESA.search(plano(titulo)):
            url = NOTA.format(codigo, f"{dia:%d/%m/%Y}")
            halladas.append({"titulo": " ".join(titulo.split()), "fecha": dia.isoformat(), "url": url})
    return halladas


def revisar(sitios: Sitios, biblioteca: Biblioteca, hoy: date) -> dict[str, Any]:
    empezo, visto = "dof" in biblioteca.vistas, _dia(biblioteca.vistas.get("dof"), hoy)
    # El de hoy pudo crecer con la edición de la tarde.
    desde = max(visto, hoy - timedelta(days=LO_MAS)) if visto else hoy - timedelta(days=DIAS)
    conocidas = {nota["url"] for nota in leer(biblioteca)}
    try:
        while desde <= hoy:
            nuevas = [nota for nota in _del_dia(sitios, desde) if nota["url"] not in conocidas]
            # Antes de que ya sean conocidas.
            for nota in nuevas:
                biblioteca.novedades.anotar(Novedad("dof", **nota, inicial=not empezo))
            _guardar(biblioteca, nuevas)
            biblioteca.vistas["dof"] = desde.isoformat()
            biblioteca.guardar()
            desde += timedelta(days=1)
    except NoLlego as error:
        aviso = f"El Diario Oficial del {en_letra(desde.isoformat())}: {error}."
        return {"avisos": [aviso], "faltan": ["Diario Oficial de la Federación"]}
    return {"avisos": [], "faltan": []}


def leer(biblioteca: Biblioteca) -> list[dict[str, Any]]:
    notas = leer_si_sirve(biblioteca.base / "dof" / "notas.json", [])
    return [nota for nota in notas if isinstance(nota, dict) and "url" in nota]


def _guardar(biblioteca: Biblioteca, nuevas: list[dict[str, Any]]) -> None:
    if nuevas:
        escribir_json(biblioteca.base / "dof" / "notas.json", [*leer(biblioteca), *nuevas])


def tipo_de_cambio(sitios: Sitios, biblioteca: Biblioteca, hoy: date) -> tuple[dict[str, Any] | None, list[str]]:
    """La tabla de cada día; sólo crece con lo que tiene la forma de un tipo de cambio."""
    archivo = biblioteca.base / "tipo_de_cambio.json"
    dichos = leer_si_sirve(archivo, {}).get("dolar")
    tabla = {dia: valor for dia, valor in dichos.items() if _dia(dia, hoy)} if isinstance(dichos, dict) else {}
    # En enero se audita el año pasado, y sus saldos iniciales van con el del diciembre anterior.
    desde = date.fromisoformat(max(tabla)) if tabla else date(hoy.year - 2, 12, 1)
    avisos = []
    try:
        dicho = _json(sitios, f"indicadores/{DOLAR}/{desde:%d-%m-%Y}/{hoy:%d-%m-%Y}").get("ListaIndicadores")
        if not isinstance(dicho, list):
            raise NoLlego("contestó algo que no se entiende")
        for uno in (uno for uno in dicho if isinstance(uno, dict) and str(uno.get("codTipoIndicador")) == DOLAR):
            dia = _dia("-".join(reversed(str(uno.get("fecha")).strip().split("-"))), hoy)
            valor = str(uno.get("valor")).strip()
            if dia and re.fullmatch(r"\d+\.\d{4}", valor):
                tabla[dia.isoformat()] = valor
        if tabla:
            fuente = "Diario Oficial de la Federación, tipo de cambio del Banco de México"
            pagina = "https://www.dof.gob.mx/indicadores_detalle.php?cod_tipo_indicador=158"
            escribir_json(archivo, {"fuente": fuente, "url": pagina, "dolar": dict(sorted(tabla.items()))})
    except NoLlego as error:
        avisos.append(f"El tipo de cambio del Diario Oficial: {error}.")
    if not tabla:
        return None, avisos
    ultimo = max(tabla)
    return {"ultimo": {"tc": tabla[ultimo], "publicado": ultimo, "desde": min(tabla)}}, avisos
