"""Da de alta una auditoría: revisa sus datos y escribe `_control/alta.json` en su carpeta.

alta.py revisar --json --empresa … --ejercicio … --cliente … --equipo … [--legajo …] [--trabajo …]
alta.py guardar --json …            lo mismo y, si todo está bien, la guarda
alta.py vedado --para coordinador   las carpetas que su asistente no lee: trabaja con sus espejos
"""

import os
import re
import unicodedata
from pathlib import Path
from typing import Any

from comun import Falla, correr, escribir_json, leer_json, opciones, responder

CAMPOS = ("empresa", "identidad", "ejercicio", "cliente", "equipo", "legajo", "trabajo")
AJENAS = ("cliente", "equipo", "legajo")
OBLIGATORIOS = ("empresa", "ejercicio", "cliente", "equipo")
ALTA = Path("_control", "alta.json")
RESERVADOS = {"CON", "PRN", "AUX", "NUL"} | {f"{p}{n}" for p in ("COM", "LPT") for n in range(1, 10)}


def plano(nombre: str) -> str:
    """El nombre sin acentos, mayúsculas ni blancos de más, para saber si es la misma empresa."""
    letras = unicodedata.normalize("NFKD", nombre)
    return " ".join("".join(c for c in letras if not unicodedata.combining(c)).casefold().split())


def carpeta_de(empresa: str) -> str:
    """El nombre de su carpeta; Windows no acepta puntos al final ni algunos nombres."""
    nombre = empresa.rstrip(" .")
    return f"_{nombre}" if nombre.split(".")[0].strip().upper() in RESERVADOS else nombre


def falla_del_nombre(empresa: str) -> str | None:
    if re.search(r'[/\\:*?"<>|]', empresa) or empresa.startswith(".") or len(empresa) > 80:
        return (
            'El nombre no puede llevar / \\ : * ? " < > |, empezar con punto ni pasar de 80 letras.'
        )
    return None


def una_adentro_de_otra(una: str, otra: str) -> bool:
    a, b = Path(una).resolve(), Path(otra).resolve()
    return a.is_relative_to(b) or b.is_relative_to(a)


def falla_del_trabajo(datos: dict[str, Any], identidad: str) -> str | None:
    trabajo = datos["trabajo"]
    if any(datos[campo] and una_adentro_de_otra(trabajo, datos[campo]) for campo in AJENAS):
        return "Varemo no escribe en las carpetas del cliente, del equipo ni del legajo: elige otra."
    try:
        anterior = leer_json(Path(trabajo, ALTA))
    except Falla:
        anterior = False
    if anterior is None:
        return None
    if not isinstance(anterior, dict):
        return "El alta que ya hay en esa carpeta no se puede leer: elige otra."
    nombres = {plano(str(anterior.get(campo, ""))) for campo in ("empresa", "identidad")}
    if plano(identidad) not in nombres and plano(datos["empresa"]) not in nombres:
        return "En esa carpeta ya trabaja Varemo la auditoría de otra empresa: elige otra."
    return None


def revisar(dadas: dict[str, str]) -> dict[str, Any]:
    datos: dict[str, Any] = {campo: dadas.get(campo) for campo in CAMPOS if campo != "identidad"}
    empresa = datos["empresa"] = " ".join((datos["empresa"] or "").split())
    errores: dict[str, str] = {}
    avisos: dict[str, str] = {}
    sin_permiso = []

    if falla := falla_del_nombre(empresa):
        errores["empresa"] = falla
    elif empresa.endswith("."):
        avisos["empresa"] = "Su carpeta va sin el punto final."
    if datos["ejercicio"] and not re.fullmatch(r"20\d\d|2100", datos["ejercicio"]):
        errores["ejercicio"] = "El ejercicio va con cuatro cifras, entre 2000 y 2100."
    for campo in AJENAS:
        if not datos[campo]:
            continue
        try:
            os.scandir(datos[campo]).close()
        except PermissionError:
            sin_permiso.append(campo)
        except OSError:
            errores[campo] = "Esa carpeta ya no está: elígela otra vez."

    if not datos["trabajo"] and empresa and "empresa" not in errores:
        casa = os.environ.get("VAREMO_TRABAJOS") or Path.home() / "Varemo"
        datos["trabajo"] = str(Path(casa, carpeta_de(empresa)))
    if datos["trabajo"] and (falla := falla_del_trabajo(datos, dadas.get("identidad") or empresa)):
        errores["trabajo"] = falla
    faltan = [campo for campo in (*OBLIGATORIOS, "trabajo") if not datos[campo]]
    return {
        "datos": datos,
        "errores": errores,
        "avisos": avisos,
        "faltan": faltan,
        "listo": not errores and not faltan,
        "sin_permiso": sin_permiso,
    }


def guardar(dadas: dict[str, str]) -> dict[str, Any]:
    revision = revisar(dadas)
    if not revision["listo"]:
        return {**revision, "guardado": False}
    datos = revision["datos"]
    trabajo, ejercicio = Path(datos["trabajo"]), datos["ejercicio"]
    alta = leer_json(trabajo / ALTA) or {}
    # El nombre con el que se dio de alta la distingue para siempre, aunque luego cambie el que se ve.
    alta.setdefault("identidad", dadas.get("identidad") or datos["empresa"])
    alta["empresa"] = datos["empresa"]
    carpetas = {campo: datos[campo] for campo in AJENAS if datos[campo]}
    espejos = Path(f"{trabajo} (espejos)", ejercicio)
    alta.setdefault("ejercicios", {}).setdefault(ejercicio, {}).update(
        carpetas=carpetas, espejos={campo: str(espejos / campo) for campo in carpetas}
    )
    try:
        escribir_json(trabajo / ALTA, alta)
    except OSError:
        revision["errores"]["trabajo"] = "No se pudo guardar en esa carpeta: elige otro lugar."
        return {**revision, "listo": False, "guardado": False}
    return {**revision, "guardado": True}


def vedado(args: list[str]) -> None:
    if opciones(args, ["para"]).get("para") != "coordinador":
        raise Falla("Sólo se sabe qué le está vedado al coordinador.")
    alta = leer_json(ALTA)
    if alta is None:
        raise Falla("Esta carpeta no es de una auditoría: le falta su alta.")
    ejercicios = alta.get("ejercicios", {}).values()
    carpetas = (carpeta for uno in ejercicios for carpeta in uno.get("carpetas", {}).values())
    responder(list(dict.fromkeys(filter(None, carpetas))))


if __name__ == "__main__":
    correr(
        {
            "revisar": lambda args: responder(revisar(opciones(args, CAMPOS))),
            "guardar": lambda args: responder(guardar(opciones(args, CAMPOS))),
            "vedado": vedado,
        }
    )
