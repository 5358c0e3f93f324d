"""La tabla de lo típico de cada giro, hecha de los datos abiertos de los Censos Económicos 2024 del INEGI.

Son un comprimido de cada estado y el nacional; los que falten en su carpeta se bajan del INEGI. Lo típico es de dónde a dónde va la mitad de los negocios del giro, cada uno con lo de su estado: el INEGI
no publica lo de cada negocio. Lo que reserva por confidencial va vacío, y con eso no se calcula nada.
"""

import csv
import io
import json
import os
import re
import urllib.request
import zipfile
from collections import defaultdict
from collections.abc import Callable, Iterator
from pathlib import Path
from typing import Any

from cimientos.descargas import SinRespuesta, traer
from expediente import Falla
from expediente.archivos import escribir
from firma.contexto.tabla import TODOS, Tipico
from firma.contexto.tamano import estrato_de

FUENTE = (
    "INEGI, Censos Económicos 2024, datos abiertos. Los indicadores, lo típico del giro y de su tamaño los calcula Varemo con sus "
    "cifras: no son del INEGI."
)
ESTADOS_MINIMOS = 5
_SITIO = "https://www.inegi.org.mx/contenidos/programas/ce/2024/datosabiertos/"
_PAIS = "nac"
_ESTADOS = (
    "ags bc bcs camp coah col chis chih cdmx dgo gto gro hgo jal mex mich mor nay nl oax pue qro qroo slp sin son tab tamps tlax "
    "ver yuc zac"
).split()
_ESPERA = 1800
_TOPE = 2**30
_DATOS = "conjunto_de_datos/tr_ce_"
_ACTIVIDADES = "catalogos/tc_codigo_actividad"
_TAMANOS = "catalogos/tc_estrato"
_VARIABLES = ("UE", "M000A", "K000A", "K010A", "K020A", "K030A", "J000A", "P000B", "P000C", "Q000A", "Q000B")

Valores = dict[str, float]


def _costo(v: Valores) -> float:
    return v["K010A"] + v["K020A"] + v["K030A"] - v["P000C"]


_INDICADORES: dict[str, Callable[[Valores], float]] = {
    "margen_bruto": lambda v: (v["M000A"] - _costo(v)) / v["M000A"],
    "margen_operacion": lambda v: (v["M000A"] + v["P000C"] - v["K000A"] - v["J000A"] - v["Q000B"]) / v["M000A"],
    "dias_inventario": lambda v: v["P000B"] / _costo(v) * 365,
    "rotacion_activo_fijo": lambda v: v["M000A"] / v["Q000A"],
    "nomina_ingresos": lambda v: v["J000A"] / v["M000A"],
}


def _csv(paquete: zipfile.ZipFile, empieza: str) -> Iterator[dict[str, str]]:
    nombre = next((uno for uno in paquete.namelist() if uno.startswith(empieza) and uno.endswith(".csv")), None)
    if nombre is None:
        raise Falla(f"“{Path(paquete.filename or '').name}” no es de los datos abiertos de los Censos Económicos.")
    dicho = paquete.read(nombre)
    try:
        texto = dicho.decode("utf-8-sig")
    except UnicodeDecodeError:
        texto = dicho.decode("latin-1")
    for fila in csv.DictReader(io.StringIO(texto)):
        yield {str(campo).strip().upper(): str(valor or "").strip() for campo, valor in fila.items()}


def _tamanos(paquete: zipfile.ZipFile) -> dict[str, str]:
    """El nuestro de cada uno de los suyos, por hasta cuántas personas dice que llega: “11 a 50 personas”."""
    dichos = {}
    for fila in _csv(paquete, _TAMANOS):
        if numeros := [int(uno.replace(",", "")) for uno in re.findall(r"\d[\d,]*", fila["DESC_ESTRATO"])]:
            dichos[fila["ID_ESTRATO"]] = estrato_de(max(numeros))
    return dichos


def _sumar(paquete: zipfile.ZipFile) -> dict[tuple[str, str], Valores]:
    """Lo de un estado, o del país, de cada giro y tamaño. Una variable que el INEGI reservó no está."""
    tamanos, sumas, reservadas = (
        _tamanos(paquete),
        defaultdict[tuple[str, str], Valores](dict),
        set[tuple[str, str, str]](),
    )
    for fila in _csv(paquete, _DATOS):
        codigo, suyo = fila["CODIGO"], fila["ID_ESTRATO"]
        if fila["E04"] or not re.fullmatch(r"\d{3,6}", codigo) or (suyo and suyo not in tamanos):
            continue
        tamano = tamanos[suyo] if suyo else TODOS
        suma = sumas[codigo, tamano]
        for variable in _VARIABLES:
            if fila.get(variable):
                suma[variable] = suma.get(variable, 0) + float(fila[variable])
            else:
                reservadas.add((codigo, tamano, variable))
    for codigo, tamano, variable in reservadas:
        sumas[codigo, tamano].pop(variable, None)
    return sumas


def _calcular(indicador: Callable[[Valores], float], valores: Valores | None) -> float | None:
    try:
        return round(indicador(valores or {}), 4)
    except (KeyError, ZeroDivisionError):
        return None


def _mitad(dichos: list[tuple[float, float]]) -> tuple[float | None, float | None]:
    """De dónde a dónde va la mitad de los negocios; cada uno es lo de un estado y cuántos negocios tiene."""
    if len(dichos) < ESTADOS_MINIMOS:
        return None, None
    total, orillas = sum(cuantos for _, cuantos in dichos), []
    for parte in (0.25, 0.75):
        van = 0.0
        for valor, cuantos in sorted(dichos):
            van += cuantos
            if van >= total * parte:
                orillas.append(valor)
                break
    return orillas[0], orillas[1]


def _tipico(estados: list[Valores], pais: Valores | None) -> dict[str, Tipico]:
    suyo: dict[str, Tipico] = {}
    for clave, indicador in _INDICADORES.items():
        dichos = [(valor, v["UE"]) for v in estados if "UE" in v and (valor := _calcular(indicador, v)) is not None]
        rango: Tipico = [*_mitad(dichos), _calcular(indicador, pais)]
        if rango != [None, None, None]:
            suyo[clave] = rango
    return suyo


def _abrir(carpeta: Path, cual: str) -> zipfile.ZipFile:
    ruta = carpeta / f"conjunto_de_datos_ce_{cual}_2024_csv.zip"
    if not ruta.exists():
        pedido = urllib.request.Request(os.environ.get("VAREMO_SITIO_INEGI", _SITIO) + ruta.name)
        try:
            codigo, _, cuerpo = traer(pedido, _ESPERA, _TOPE)
        except SinRespuesta as error:
            raise Falla(f"No se pudo bajar “{ruta.name}” del INEGI: vuelve a intentarlo.") from error
        if codigo != 200:
            raise Falla(
                f"El INEGI ya no tiene “{ruta.name}” donde estaba: bájalo de su página y déjalo en esa carpeta."
            )
        escribir(ruta, cuerpo)
    try:
        return zipfile.ZipFile(ruta)
    except zipfile.BadZipFile as error:
        raise Falla(f"“{ruta.name}” está dañado: bórralo para bajarlo otra vez.") from error


def armar(carpeta: Path, salida: Path) -> int:
    """Cuántos giros quedaron."""
    with _abrir(carpeta, _PAIS) as paquete:
        del_pais = _sumar(paquete)
        nombres = {fila["CODIGO"]: fila["DESC_CODIGO"] for fila in _csv(paquete, _ACTIVIDADES)}
    estados = []
    for cual in _ESTADOS:
        with _abrir(carpeta, cual) as paquete:
            estados.append(_sumar(paquete))
    giros: dict[str, Any] = {}
    for codigo, tamano in sorted(del_pais):
        suyos = [uno[codigo, tamano] for uno in estados if (codigo, tamano) in uno]
        if tipico := _tipico(suyos, del_pais[codigo, tamano]):
            giros.setdefault(codigo, {"nombre": nombres.get(codigo, ""), "tipico": {}})["tipico"][tamano] = tipico
    dicha = {"fuente": FUENTE, "de": "del INEGI", "giros": giros}
    escribir(salida, json.dumps(dicha, ensure_ascii=False, separators=(",", ":")).encode())
    return len(giros)
