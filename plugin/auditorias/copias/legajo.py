"""
Del legajo del año pasado se apunta todo lo que hay, y se copian sus papeles. Lo demás, cuando el asistente lo pide: su
sesión no alcanza la carpeta original, así que deja dicho qué le falta y la aplicación lo copia; igual con lo que acaba de
llegar a las otras dos.
"""

import os
import time
from collections.abc import Mapping
from pathlib import Path
from typing import Any
from unicodedata import normalize

from auditorias.copias.arbol import Arbol
from auditorias.copias.espejo import Espejo, SinPermiso, Sirve, cualquiera, espejo_de, poner_al_dia
from expediente import Falla, alta, avance
from expediente.ajeno import SUYO
from expediente.archivos import escribir
from expediente.candado import Ocupado
from expediente.legajo import por_copiar
from expediente.nombres import sin_invisibles
from expediente.registro import Registro
from expediente.tiempos import en_texto
from expediente.vedado import adentro, parejo

PAPELES = (
    ".xls",
    ".xlsx",
    ".xlsm",
    ".xlsb",
    ".xltx",
    ".xltm",
    ".doc",
    ".docx",
    ".docm",
    ".dotx",
    ".dotm",
)


LISTA = "legajo_lista.tsv"
POR_TRAER = Registro(
    "legajo_por_traer.json", {"pedidos": []}, lambda dato: isinstance(dato.get("pedidos"), list), ajeno=SUYO
)
# Lo que el asistente espera a que llegue: lo de una nube puede tardar más, y entonces sigue con otra cosa.
PACIENCIA = 60
SIGUE = "Se están copiando: sigue con lo demás y búscalos ahí al rato."
# Qué cambió, o por qué no llegó, sólo lo sabe quien lo pide.
SIGUE_LO_NUEVO = "Se está copiando: sigue con lo demás y pídelo otra vez al rato, para saber cómo quedó."


def es_papel(nombre: str) -> bool:
    return nombre.lower().endswith(PAPELES)


def apuntar(arbol: Arbol, *listas: Path) -> int:
    """Un renglón por archivo, con su nombre, lo que pesa y cuándo cambió. Cada año guarda la suya junto a su copia."""
    renglones = ["archivo\tbytes\tcambio"]
    for carpeta, archivos in arbol.carpetas.items():
        for nombre, (pesa, cambio) in archivos.items():
            # Un tabulador en un nombre correría las columnas.
            archivo = " ".join((carpeta + nombre).replace("\t", " ").splitlines())
            renglones.append(f"{archivo}\t{pesa}\t{en_texto(cambio / 1e7)}")
    for lista in listas:
        escribir(lista, ("\n".join(renglones) + "\n").encode(errors="replace"))
    return len(renglones) - 1


def _es(archivo: str, pedido: str) -> bool:
    """
    Es ése, o está en esa carpeta. Una Mac separa los acentos de su nombre, y puede traer letras que no se ven; el asistente no las
    escribe.
    """
    suyo, pedido = (sin_invisibles(normalize("NFC", uno)) for uno in (archivo, pedido))
    return suyo == pedido or suyo.startswith(f"{pedido}/")


def _esperar(trabajo: Path, pedido: Mapping[str, object]) -> bool:
    """Lo deja pedido y espera a que la aplicación lo traiga; falso si sigue en camino."""
    with POR_TRAER.cambiar(trabajo) as dato:
        if pedido not in dato["pedidos"]:
            dato["pedidos"].append(pedido)
    hasta = time.monotonic() + PACIENCIA
    while pedido in POR_TRAER.leer(trabajo)["pedidos"]:
        if time.monotonic() > hasta:
            return False
        time.sleep(0.5)
    return True


def pedir_lo_nuevo(trabajo: Path, ejercicio: str, de: str) -> dict[str, Any]:
    """
    Lo que acaba de llegar a la carpeta del cliente o a la del equipo, que se copian una vez al día; y al legajo del año pasado, que
    se copió al dar de alta éste: si aquél seguía abierto, lo que se corrigió o se aprobó después no está en su copia.
    """
    copia = alta.leer(trabajo)["ejercicios"][ejercicio]["espejos"].get(de)
    if de not in alta.AJENAS:
        raise Falla("Di de cuál carpeta: cliente, equipo o legajo.")
    if not copia:
        raise Falla(f"El {ejercicio} no tiene esa carpeta: no hay copia que poner al día.")
    pedido, en = {"ejercicio": ejercicio, "de": de}, str(Path(copia, "archivos"))
    if not _esperar(trabajo, pedido):
        return {"ok": True, "en": en, "sigue": SIGUE_LO_NUEVO}
    with POR_TRAER.cambiar(trabajo) as dato:
        quedo = next(
            (uno for uno in dato.get("quedaron", []) if uno["pedido"] == pedido), {"falla": "", "cambiaron": []}
        )
        if quedo["falla"]:
            raise Falla(f"No se trajo lo nuevo, y su copia sigue como estaba. {quedo['falla']}")
        # Se dice una vez.
        cambiaron, quedo["cambiaron"] = quedo["cambiaron"], []
    return {"ok": True, "en": en, "cambiaron": cambiaron, **({"falto": quedo["falto"]} if quedo.get("falto") else {})}


def pedir(trabajo: Path, ejercicio: str, cuales: list[str]) -> dict[str, object]:
    """Archivos o carpetas del legajo, como están en su lista. Contesta dónde quedaron, o que vienen en camino."""
    copia = alta.leer(trabajo)["ejercicios"][ejercicio]["espejos"].get("legajo")
    # La de la auditoría es la del último año que se copió.
    listas = (Path(copia, "_control", LISTA), Path(trabajo, "_control", LISTA)) if copia else ()
    lista = next((una for una in listas if una.exists()), None)
    if not copia or not lista:
        raise Falla("Esta auditoría no tiene el legajo del año pasado.")
    hay = [renglon.split("\t")[0] for renglon in lista.read_text(encoding="utf-8").splitlines()[1:]]
    pedidos = [uno.strip().strip("/") for uno in cuales]
    for pedido in pedidos or [""]:
        if not any(_es(archivo, pedido) for archivo in hay):
            raise Falla(f"En el legajo no está “{pedido}”: dilo como está en su lista, {lista}, con su carpeta.")
    archivos = Path(copia, "archivos")

    def faltan() -> list[str]:
        return [
            archivo
            for archivo in hay
            if any(_es(archivo, uno) for uno in pedidos) and not (archivos / archivo).exists()
        ]

    if faltan():
        if not _esperar(trabajo, {"ejercicio": ejercicio, "archivos": pedidos}):
            return {"ok": True, "en": str(archivos), "sigue": SIGUE}
        if faltaron := faltan():
            raise Falla(f"No se pudo copiar del legajo: {'; '.join(faltaron[:10])}. Sigue sin eso, y dilo.")
    return {"ok": True, "en": str(archivos)}


def _estos(pedidos: list[str]) -> Sirve:
    return lambda archivo: any(_es(archivo, uno) for uno in pedidos)


def _otra_vez(espejo: Espejo) -> Sirve:
    """Sus papeles, y lo demás que ya se había traído."""
    return lambda archivo: es_papel(archivo) or Path(espejo.archivos, archivo).exists()


def _va_en_camino(trabajo: Path, ejercicio: str) -> bool:
    """Lo que se le cambió al legajo de otro año ya cerrado todavía no llega a él: su copia se quedaría sin eso."""
    suyos = alta.leer(trabajo)["ejercicios"]
    origen = suyos[ejercicio]["carpetas"]["legajo"]
    for ano, suyo in suyos.items() if os.path.isdir(origen) else ():
        casa = os.path.join(suyo["carpetas"].get("equipo") or "/", alta.nombre_del_legajo(ano, suyo))
        cambio = por_copiar(avance.leer(trabajo, ano)["legajo"]) if adentro(parejo(casa), parejo(origen)) else None
        if cambio and cambio["estado"] == "hecho":
            return True
    return False


def traer(trabajo: Path) -> int:
    """Lo que el asistente pidió. Lo corre la aplicación; contesta cuántos pedidos atendió."""
    atendidos = 0
    for pedido in POR_TRAER.leer(trabajo)["pedidos"]:
        sirve = _estos(pedido.get("archivos", []))
        de = pedido.get("de", "legajo")
        algunos, lo_nuevo, falla, falto, cambiados = de == "legajo", "archivos" not in pedido, "", "", list[str]()
        try:
            espejo = espejo_de(trabajo, de, pedido["ejercicio"])
            if algunos and lo_nuevo:
                if _va_en_camino(trabajo, pedido["ejercicio"]):
                    continue
                sirve = _otra_vez(espejo)
            _, hecho = poner_al_dia(
                trabajo, de, sirve if algunos else cualquiera, not algunos, pedido["ejercicio"], algunos
            )
            falto = hecho.que_falto() if hecho.pendientes else ""
            if algunos and lo_nuevo:
                # De las otras dos lo dice la aplicación.
                cambiados = [
                    *hecho.cambiados,
                    *hecho.aprobados,
                    *{*hecho.quitados}.difference(hecho.aprobados.values()),
                ]
                apuntar(espejo.recorrer(), espejo.control / LISTA)
        except Ocupado:
            continue  # Otra copia está en marcha: sigue pedido.
        except Falla as error:
            falla = str(error)
        except SinPermiso:
            falla = "El sistema no deja leer esa carpeta."
        with POR_TRAER.cambiar(trabajo) as dato:
            dato["pedidos"] = [uno for uno in dato["pedidos"] if uno != pedido]
            # De un archivo, quien lo pidió ve que no llegó; lo nuevo parecería que ya está.
            if lo_nuevo:
                quedaron = dato.get("quedaron", [])
                # Quien lo pidió antes quizá ya no esperaba.
                sin_decir = {archivo for uno in quedaron if uno["pedido"] == pedido for archivo in uno["cambiaron"]}
                quedo = {
                    "pedido": pedido,
                    "falla": falla,
                    "falto": falto,
                    "cambiaron": sorted({*sin_decir, *cambiados}),
                }
                dato["quedaron"] = [*(uno for uno in quedaron if uno["pedido"] != pedido), quedo]
        atendidos += 1
    return atendidos
