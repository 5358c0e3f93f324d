"""Las plantillas predeterminadas dentro de una auditoría, donde cualquiera puede cambiarlas.

    _PLANTILLAS PREDETERMINADAS/INDICE.tsv    cada una, con la huella de la que llegó (`de`), la de cómo se
                                              puso (`puesta`) y la de la corregida que se ofreció (`ofrecida`)

Una que cambió una persona no se toca: la corregida se ofrece en un pendiente.
"""

import csv
import io
import os
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any

from expediente import Falla, alta, avance, pendientes
from expediente.archivos import escribir, leer
from expediente.candado import candado
from expediente.ficha import lo_que_dice
from expediente.nombres import plano
from fuentes.plantillas import biblioteca
from fuentes.plantillas.biblioteca import Plantilla
from fuentes.plantillas.parametros import con_parametros

CARPETA = "_PLANTILLAS PREDETERMINADAS"
INDICE = "INDICE.tsv"
CAMPOS = ("instructivo", "papel", "ruta", "de", "puesta", "ofrecida")
TIPOS = (".xlsx", ".xlsm", ".docx")
# Los nombres que caben en una frase.
EN_LA_FRASE = 5

Indice = dict[str, dict[str, str]]


def _huella(contenido: bytes) -> str:
    return sha256(contenido).hexdigest()


def _indice(carpeta: Path) -> Indice:
    try:
        texto = lo_que_dice(carpeta / INDICE)
    except FileNotFoundError:
        return {}
    renglones = csv.DictReader(texto.splitlines(), delimiter="\t", quoting=csv.QUOTE_NONE)
    return {str(uno["ruta"]): {c: uno.get(c) or "" for c in CAMPOS} for uno in renglones if uno.get("ruta")}


def _guardar(carpeta: Path, indice: Indice) -> None:
    texto = io.StringIO()
    tabla = csv.writer(texto, delimiter="\t", quoting=csv.QUOTE_NONE, quotechar=None, lineterminator="\n")
    tabla.writerows([CAMPOS, *([uno[c] for c in CAMPOS] for uno in indice.values())])
    escribir(carpeta / INDICE, texto.getvalue().encode())


def _leer(trabajo: Path, lugar: Path) -> bytes:
    return leer(lugar, Path(os.path.realpath(trabajo)))


def _lugar(carpeta: Path, ruta: str) -> Path:
    suyo = biblioteca.dentro(carpeta, ruta)
    if suyo is None:
        raise Falla("Esa plantilla no es de esta auditoría.")
    return suyo


def _ya_cerro(trabajo: Path) -> bool:
    """Con todos sus legajos cerrados ya no cambia nada, ni se pregunta."""
    cerrados = avance.cerrados(trabajo)
    return bool(cerrados) and {*alta.leer(trabajo)["ejercicios"]} <= cerrados


def poner_al_dia(trabajo: Path) -> dict[str, Any]:
    """Pone las nuevas y cambia las corregidas que nadie tocó. Se puede repetir."""
    de = biblioteca.casa()
    if de is None or _ya_cerro(trabajo):
        return _dicho(False, [], [], [], None)
    carpeta, nuevas, corregidas, suyas = trabajo / CARPETA, list[str](), list[str](), list[Plantilla]()
    with candado(trabajo):
        indice, ya_estaban = _indice(carpeta), (carpeta / INDICE).exists()
        for una in biblioteca.leer(de):
            original = _lugar(de, una.ruta).read_bytes()
            antes = indice.get(una.ruta, {})
            renglon = {**dict.fromkeys(CAMPOS, ""), **antes, **una._asdict()}
            lugar, nueva = _lugar(carpeta, una.ruta), con_parametros(trabajo, original)
            la_de_aqui = _huella(_leer(trabajo, lugar)) if lugar.is_file() else None
            renglon_al_dia = {**renglon, "de": _huella(original), "puesta": _huella(nueva), "ofrecida": ""}
            if la_de_aqui in (None, antes.get("puesta")):
                if la_de_aqui != _huella(nueva):
                    escribir(lugar, nueva)
                if not antes:
                    nuevas.append(una.papel)
                elif antes["de"] != _huella(original):
                    corregidas.append(una.papel)
                indice[una.ruta] = renglon_al_dia
            elif la_de_aqui == _huella(nueva):
                indice[una.ruta] = renglon_al_dia
            elif _huella(nueva) not in (antes.get("puesta"), antes.get("ofrecida")):
                # También una calculadora a la que el despacho le cambió sus porcentajes.
                indice[una.ruta] = {**renglon, "ofrecida": _huella(nueva)}
                if una.ruta not in _por_contestar(trabajo):
                    suyas.append(una)
        pendiente = _ofrecer(trabajo, suyas) if suyas else None
        _guardar(carpeta, indice)
    return _dicho(ya_estaban, nuevas, corregidas, [una.papel for una in suyas], pendiente)


def _por_contestar(trabajo: Path) -> set[str]:
    """Las que ya ofrece un pendiente abierto: con su respuesta se pone la de ese momento."""
    abiertos = [uno for uno in pendientes.PENDIENTES.todas(trabajo) if uno.get("estado") == "abierta"]
    return {str(una.get("ruta")) for uno in abiertos for una in uno.get("plantillas") or []}


def _ofrecer(trabajo: Path, suyas: list[Plantilla]) -> str:
    """Un solo pendiente para todas."""
    varias, ano = len(suyas) > 1, alta.ano_a_la_vista(trabajo)
    if ano in avance.cerrados(trabajo):
        ano = alta.abiertos(trabajo)[-1]
    cuales = ", ".join(f"“{una.papel}”" for una in suyas)
    return pendientes.nuevo(
        trabajo,
        ano,
        {
            "titulo": f"{cuales}: ¿se {'usan las corregidas' if varias else 'usa la corregida'}?",
            "observado": f"{'Llegaron corregidas las plantillas' if varias else 'Llegó corregida la plantilla'} de"
            f" {cuales}, y en esta auditoría alguien {'las' if varias else 'la'} había cambiado.",
            "pregunta": "¿Se usan las corregidas?" if varias else "¿Se usa la corregida?",
            "recomendacion": f"Usar {'las corregidas. Las de antes quedan guardadas' if varias else 'la corregida. La de antes queda guardada'}"
            " aparte, con sus cambios, y los papeles ya hechos no cambian.",
            "rubro": suyas[0].instructivo.split(" ")[0],
            "plantillas": [una._asdict() for una in suyas],
            "fundamento": {
                "cita": "Plantillas predeterminadas del despacho",
                "leido": biblioteca.LISTA,
                "por_que": "Los papeles nuevos salen con la plantilla que esté en la auditoría.",
            },
        },
    )


def usar_corregidas(trabajo: Path, id: str, quien: str) -> None:
    """Pone las que ofreció ese pendiente, guarda las de aquí y lo cierra."""
    de, carpeta = biblioteca.casa(), trabajo / CARPETA
    if de is None:
        raise Falla("Las plantillas del despacho todavía no llegan a esta compu.")
    with candado(trabajo):
        pendiente = next((p for p in pendientes.PENDIENTES.todas(trabajo) if p["id"] == id), {})
        ofrecidas = pendiente.get("plantillas")
        if pendiente.get("estado") != "abierta" or not ofrecidas:
            raise Falla("Ese pendiente ya no está abierto.")
        indice, hay = _indice(carpeta), {una.ruta: una for una in biblioteca.leer(de)}
        de_antes = f"_control/plantillas_de_antes/{id}"
        for ruta in [str(una.get("ruta")) for una in ofrecidas]:
            # Una que la nube ya quitó se queda como está.
            if ruta not in hay:
                continue
            original, lugar = _lugar(de, ruta).read_bytes(), _lugar(carpeta, ruta)
            nueva = con_parametros(trabajo, original)
            if lugar.is_file() and (la_de_aqui := _leer(trabajo, lugar)) != nueva:
                escribir(trabajo / de_antes / ruta, la_de_aqui)
            escribir(lugar, nueva)
            huellas = {"de": _huella(original), "puesta": _huella(nueva), "ofrecida": ""}
            indice[ruta] = {**hay[ruta]._asdict(), **huellas}
        _guardar(carpeta, indice)
        contestadas = [r["fecha"] for r in pendientes.respuestas(trabajo, str(pendiente["ejercicio"])) if r["id"] == id]
        # Si la persona prefiere la suya, ahí la halla el asistente para regresarla.
        cierre = {"texto": "Ya se usa la corregida.", "quien": quien, "de_antes": de_antes}
        pendientes.atender(trabajo, id, max(contestadas, default=None), cierre)


def se_llama_como(plantilla: Path, rubro: str, papel: str) -> bool:
    nombres = (plano(papel), plano(f"{rubro} {papel}"))
    return plantilla.suffix.lower() in TIPOS and plano(plantilla.stem) in nombres


def _la_quito(trabajo: Path, ruta: str) -> bool:
    """El despacho ya no la tiene, o era del de antes, y en esta auditoría nadie la cambió."""
    de = biblioteca.casa()
    with suppress(Falla):
        return de is not None and ruta in sin_tocar(trabajo) and ruta not in {una.ruta for una in biblioteca.lista(de)}
    return False


def para(trabajo: Path, rubro: str, papel: str) -> Path | None:
    """La plantilla con la que sale ese papel. A una auditoría que no tenga ninguna se le ponen todas."""
    carpeta = trabajo / CARPETA
    if not _indice(carpeta):
        poner_al_dia(trabajo)
    # La que el despacho dio para él, que no viene en el índice. Si primero dio una de Word y luego otra de Excel, la última: su fecha
    # es la de cuando se puso, y regresa con ella de un respaldo.
    if suyas := [una for una in sorted(carpeta.glob("*.*")) if se_llama_como(una, rubro, papel)]:
        return max(suyas, key=lambda una: una.stat().st_mtime)
    for renglon in _indice(carpeta).values():
        una = Plantilla(*(renglon[campo] for campo in Plantilla._fields))
        if (
            una.es_de(rubro, papel)
            and (lugar := _lugar(carpeta, una.ruta)).is_file()
            and not _la_quito(trabajo, una.ruta)
        ):
            return lugar
    return None


def _cuantas(papeles: list[str], una: str, varias: str) -> str | None:
    if not papeles:
        return None
    dichas = [f"“{papel}”" for papel in papeles[:EN_LA_FRASE]]
    mas = len(papeles) - len(dichas)
    nombres = ", ".join(dichas) + (f" y {mas} más" if mas else "")
    return f"{len(papeles)} {una if len(papeles) == 1 else varias} ({nombres})"


def _textos(nuevas: list[str], corregidas: list[str], suyas: list[str]) -> list[str]:
    partes = [_cuantas(nuevas, "nueva", "nuevas"), _cuantas(corregidas, "corregida", "corregidas")]
    textos, n = [], len(nuevas) + len(corregidas)
    if n:
        llegaron = "Llegó 1 plantilla predeterminada" if n == 1 else f"Llegaron {n} plantillas predeterminadas"
        textos.append(f"{llegaron} de Varemo: {' y '.join(filter(None, partes))}. Los papeles ya hechos no cambian.")
    if suyas:
        cuales = (
            ("Otra corregida espera" if n else "Una plantilla corregida espera")
            if len(suyas) == 1
            else (f"Otras {len(suyas)} corregidas esperan" if n else f"{len(suyas)} plantillas corregidas esperan")
        )
        textos.append(f"{cuales} tu respuesta en “Lo que espera de ti”.")
    return textos


def _dicho(
    ya_estaban: bool, nuevas: list[str], corregidas: list[str], suyas: list[str], pendiente: str | None
) -> dict[str, Any]:
    return {
        "nuevas": nuevas,
        "corregidas": corregidas,
        "suyas": suyas,
        **({"pendiente": pendiente} if pendiente else {}),
        # La primera vez no hay novedad que contar: apenas se están poniendo.
        "textos": _textos(nuevas, corregidas, suyas) if ya_estaban else [],
    }


def sin_tocar(trabajo: Path) -> list[str]:
    """Las que siguen como se pusieron: si faltaran, se vuelven a poner solas. Sin poder leer el índice no se sabe de ninguna."""
    carpeta, indice = trabajo / CARPETA, Indice()
    with suppress(OSError, Falla, csv.Error):
        indice = _indice(carpeta)

    def como_se_puso(ruta: str, puesta: str) -> bool:
        try:
            return _huella(_leer(trabajo, _lugar(carpeta, ruta))) == puesta
        except (OSError, Falla):
            return False

    return [ruta for ruta, una in indice.items() if como_se_puso(ruta, una["puesta"])]
