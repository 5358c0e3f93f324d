"""El expediente completo, en Markdown para Word: lo general de la herramienta y lo de este despacho."""

import json
from collections.abc import Callable
from datetime import date
from pathlib import Path
from typing import Any

from calidad.herramienta import version
from calidad.herramienta.reunir import DeUnPapel, Reunido, nombra, sin_datos
from cimientos import PLUGIN
from cimientos.formato.documento import tal_cual
from dudas.cliente.palabras import con_mayuscula
from expediente.dias import dia, larga

NombresEn = Callable[[str], list[str]]

GENERAL = """## Cómo se prueba cada versión

Antes de publicarse, cada versión pasa completa por sus pruebas automáticas, y ninguna se publica si una falla. Las pruebas usan la aplicación como la usa la gente: prepara papeles de una empresa inventada, los revisa, los aprueba y los firma, en una compu y en varias a la vez. También intentan lo que no debe poderse: aprobar sin ser una persona, leer lo de otro cliente o cambiar lo ya firmado. De cada pantalla se toma su imagen, de día y de noche, y se revisa que todo se lea.

Lo que las pruebas no sustituyen es el juicio de quien firma: cada papel lo revisa y lo aprueba una persona, y la aplicación no fecha un informe con algo que lo detenga.

## Quién decide

El asistente prepara los papeles; no aprueba, no autoriza ni firma. Cada decisión de una persona queda con su nombre, su fecha y la huella de lo que vio, con un sello que el asistente no puede hacer. Si algo aprobado cambia después, se dice y se aprueba otra vez.

## La confidencialidad

- Los archivos de los clientes se quedan en las compus y en las carpetas del despacho. Lo que el asistente lee de ellos para hacer un papel se procesa con la cuenta de Claude de quien usa la compu.
- La nube del despacho guarda quién es cada persona y qué le toca, no los papeles. Los nombres de los clientes y las copias para el socio le llegan cifrados con una llave que no tiene.
- El asistente trabaja en una auditoría a la vez, y no puede leer las de otros clientes ni las llaves del despacho.
"""

DE_CANDADO = {
    "accesos": "Saber quién abrió cada auditoría",
    "cuadre": "El cuadre final de los estados",
    "ejemplo": "La auditoría de ejemplo",
    "entre_compus": "Pasar lo decidido entre las compus de una auditoría",
    "liga": "La liga para que el cliente suba sus archivos",
    "puntaje": "El puntaje de riesgo de las pólizas",
    "toma": "La toma física de inventarios",
    "tutor": "El modo tutor",
}


def _candados() -> str:
    try:
        dicho = json.loads(Path(PLUGIN, "candados.json").read_text(encoding="utf-8"))
    except (OSError, ValueError):
        dicho = {}
    apagados = [
        nombre
        for clave, nombre in DE_CANDADO.items()
        if isinstance(dicho, dict) and (dicho.get(clave) or {}).get("prendida") is False
    ]
    cuales = "\n".join(f"- {uno}" for uno in apagados) if apagados else "Esta versión no trae nada apagado."
    return f"## Lo que esta versión trae apagado\n\n{cuales}\n"


def _los_demas(cuantos: int) -> str:
    if cuantos == 1:
        return "Otro papel no se nombra aquí, porque puede decir de qué cliente es."
    return f"Otros {cuantos} papeles no se nombran aquí, porque pueden decir de qué cliente son."


def _nombre(hecho: Reunido, clave: str) -> str:
    """Como se escribe en el avance o en su instructivo."""
    return hecho.papeles[clave].nombre if clave in hecho.papeles else con_mayuscula(hecho.fichas[clave].papel)


def _fichas(hecho: Reunido, nombres_en: NombresEn) -> str:
    dichas = [
        f"| {tal_cual(_nombre(hecho, clave))} | {tal_cual(con_mayuscula(ficha.comprueba))} | {tal_cual('; '.join(ficha.normas))} |"
        for clave, ficha in sorted(hecho.fichas.items())
        if sin_datos(f"{_nombre(hecho, clave)} {ficha.comprueba}", hecho.empresas)
        and not nombra(" ".join(ficha.normas), hecho.empresas)
        and not nombres_en(f"{_nombre(hecho, clave)}. {con_mayuscula(ficha.comprueba)}")
    ]
    otros = len(hecho.fichas) - len(dichas)
    aparte = f"\n{_los_demas(otros)}\n" if otros else ""
    tabla = "\n".join(["| Papel | Qué comprueba | Normas |", "| --- | --- | --- |", *dichas]) + "\n" if dichas else ""
    nada = (
        ""
        if hecho.fichas
        else "Todavía ningún papel de las auditorías que se revisaron para este expediente tiene su ficha.\n"
    )
    return f"## Los papeles y su ficha técnica\n\n{tabla}{aparte}{nada}"


def _comparados(titulo: str, nada: str, filas: list[str]) -> str:
    return f"## {titulo}\n\n" + ("\n".join(filas) if filas else nada) + "\n"


def _renglon(uno: DeUnPapel) -> str:
    return f"| {tal_cual(uno.nombre)} | {uno.aprobado} | {uno.corregido} | {uno.comparado} | {uno.iguales} |"


def _del_despacho(hecho: Reunido, nombres_en: NombresEn) -> str:
    usados = [
        uno for uno in hecho.papeles.values() if sin_datos(uno.nombre, hecho.empresas) and not nombres_en(uno.nombre)
    ]
    filas = [_renglon(uno) for uno in sorted(usados, key=lambda uno: (-uno.aprobado - uno.comparado, uno.nombre))]
    cabeza = [
        "| Papel | Aprobados | Con correcciones | Comparados con el del equipo | Sin diferencias |",
        "| --- | --- | --- | --- | --- |",
    ]
    n = len(hecho.auditorias)
    cuantas = {0: "", 1: ", en 1 auditoría"}.get(n, f", en {n} auditorías")
    otros = len(hecho.papeles) - len(usados)
    aparte = [f"\n{_los_demas(otros)}"] if otros else []
    if sin_leer := len(hecho.sin_leer):
        no = "1 auditoría no se pudo leer" if sin_leer == 1 else f"{sin_leer} auditorías no se pudieron leer"
        aparte.append(f"\n{no} al armar este expediente: lo que ahí se vio no se cuenta aquí.")
    return _comparados(
        f"Lo que el despacho ya vio{cuantas}",
        "Todavía nadie del despacho aprueba un papel en las auditorías que se revisaron para este expediente.",
        [*cabeza, *filas, *aparte] if filas else aparte,
    )


NOMBRA_A_ALGUIEN = (
    "Su conclusión no se copia aquí, porque puede decir de qué cliente habla: está en la cuenta del despacho."
)


def _registro(aprobaciones: list[dict[str, Any]], empresas: set[str]) -> str:
    renglones = []
    for una in reversed(aprobaciones):
        fecha = dia(una.get("fecha"))
        que = "dijo que todavía no se aprueba" if una.get("decision") == "no_aprobada" else "la aprobó"
        quien = tal_cual(una.get("quien") or "Quien administra la licencia")
        cuando = larga(fecha) if fecha else "Sin fecha"
        conclusion = str(una.get("conclusion") or "")
        dicha = NOMBRA_A_ALGUIEN if nombra(conclusion, empresas) else f"“{tal_cual(conclusion)}”"
        renglones.append(f"- **{cuando}, Varemo {tal_cual(una.get('version'))}:** {quien} {que}. {dicha}")
    return _comparados("Lo que el despacho ha decidido", "Todavía no decide sobre ninguna versión.", renglones)


def armar(hecho: Reunido, aprobaciones: list[dict[str, Any]], hoy: date, nombres_en: NombresEn) -> str:
    """`nombres_en` dice a quién nombra un texto: el de un papel puede decir con quién trata el cliente."""
    probados = [f"- {tal_cual(uno.get('papel'))}" for uno in hecho.en_las_pruebas]
    partes = [
        f"# El expediente de Varemo\n\nVersión {version()}. Se armó el {larga(hoy)}, sin datos de los clientes del despacho.\n",
        "La norma de gestión de calidad pide que el despacho evalúe las herramientas que usa en sus auditorías, y que pueda no usar una hasta comprobar que funciona y aprobarla (NIGC 1, párrafos A100 y A101).\n",
        GENERAL,
        _candados(),
        _fichas(hecho, nombres_en),
        _comparados(
            "Los papeles comparados en las pruebas de Varemo",
            "Esta versión no trae papeles comparados contra los de otro equipo.",
            probados,
        ),
        _del_despacho(hecho, nombres_en),
        _registro(aprobaciones, hecho.empresas),
    ]
    return "\n".join(partes)
