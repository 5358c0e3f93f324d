"""Lo que cada compu deja para las demás, junto a su nota:

    Varemo (para el equipo)/2026/0a1b2c3d4e5f/9f8e7d6c5b4a/estado.json

Ahí va lo que lleva y también lo que les contesta: cada una escribe sólo en su carpeta. La que volvió a entrar al
despacho con otro nombre deja dicho en la de antes cuál es hoy (`ahora_es`), y lo que ahí quedó por aplicar.
"""

import json
import os
import re
import time
from collections.abc import Collection, Mapping
from pathlib import Path
from typing import Any

from cimientos.recorrer import recorrer_entera
from equipo.entre_compus import de_antes, firmado
from equipo.entre_compus.aprobados_alla import aprobados, como_cuenta
from equipo.entre_compus.notas import carpeta_de, compus, guardado_de
from equipo.entre_compus.sin_acceso import compus_sin_acceso, lo_que_queda
from expediente import avance
from expediente.archivos import como_esta, escribir, escribir_si_cambio, leer_json
from expediente.nombres import plano

ESTADO = "estado.json"
_LISTAS = (
    "pendientes",
    "preguntas",
    "corregir",
    "papeles",
    "por_hacer",
    "respuestas",
    "decidido",
    "tomas",
    "observaciones",
    "expertos",
    "cartas_a_abogados",
    "grupo",
    "ajustes",
    "contado",
    "evidencia",
    "cedidos",
    "despues",
    "por_entrar",
    "sin_aplicar",
    "quedaron",
    "deshechas",
    "sin_decidir",
    "resueltos",
)
_REGISTROS = (
    "hechas",
    "fondo",
    "copias",
    "fila",
    "excelencia",
    "lecciones",
    "saldos",
    "estimaciones",
    "de_los_litigios",
    "discutidas",
    "polizas",
    "cambio_sin_razon",
    "sigue_a",
    "cifras_de_la_marcha",
    "subieron_en",
    "lecciones_de_antes",
    "la_firmaron",
    "lecciones_de_cada_ano",
)


def ruta(equipo: Path, ejercicio: str, compu: str, auditoria: str) -> Path:
    return carpeta_de(equipo, ejercicio, compu, auditoria) / ESTADO


def vistas(equipo: Path, ejercicio: str, auditoria: str) -> dict[str, tuple[int, int]]:
    """Cuándo cambió lo de cada una, sin abrir nada. También lo de ésta: OneDrive puede regresarle uno de antes."""
    suyas = {}
    for compu in compus(equipo, ejercicio):
        try:
            datos = os.stat(ruta(equipo, ejercicio, compu, auditoria))
            suyas[compu] = datos.st_mtime_ns, datos.st_size
        except OSError:
            suyas[compu] = 0, 0
    return suyas


def _las_guardadas(trabajo: Path, ejercicio: str) -> list[str]:
    """De qué compus se guardó aquí lo último que llegó entero."""
    suyos = (uno for _, _, nombres in recorrer_entera(Path(trabajo, "_control", "de_otras")) for uno in nombres)
    es_uno = re.compile(rf"{re.escape(ejercicio)}-(.+)\.json")
    return sorted(hallado[1] for uno in suyos if (hallado := es_uno.fullmatch(uno)))


def como_quedaron(trabajo: Path, ejercicio: str, menos: Collection[str]) -> list[list[Any]]:
    """Cómo están los últimos que llegaron enteros, sin abrirlos: al que se daña hay que volver a leerlo de la carpeta del equipo."""
    suyos = [guardado_de(trabajo, ejercicio, una) for una in _las_guardadas(trabajo, ejercicio) if una not in menos]
    return [[uno.name, *(como_esta(uno) or ())] for uno in suyos]


def es_de(dicho: dict[str, Any] | None, auditoria: str, ejercicio: str, compu: str) -> bool:
    """Uno de otra auditoría, de otro año o copiado de otra compu no dice nada de ésta."""
    return dicho is not None and [dicho.get(c) for c in ("auditoria", "ejercicio", "compu")] == [
        auditoria,
        ejercicio,
        compu,
    ]


def cual_papel(papel: Mapping[str, Any]) -> tuple[str, str]:
    return plano(papel.get("rubro", "")), plano(papel.get("nombre", ""))


def _sano(dicho: dict[str, Any]) -> bool:
    """Uno que otra versión dejó con otra forma se pasa por alto: no detiene lo de las demás."""
    listas = (dicho.get(campo) or [] for campo in _LISTAS)
    return all(isinstance(una, list) and all(isinstance(uno, dict) for uno in una) for una in listas) and all(
        isinstance(dicho.get(campo) or {}, dict) for campo in _REGISTROS
    )


def _con_los_escogidos(
    trabajo: Path, ejercicio: str, mias: Collection[str], estados: list[dict[str, Any]]
) -> list[dict[str, Any]]:
    """Si el equipo ya escogió con cuál se queda, el otro no cuenta desde ese momento, aunque su compu no lo sepa todavía."""
    del_ano = avance.leer(trabajo, ejercicio)
    escogidos = {cual_papel(uno): uno["compu"] for uno in (del_ano.get("se_queda") or {}).values()}
    if not escogidos:
        return estados
    de_aqui = [{"compu": mia, "papeles": [p for p in del_ano["papeles"] if not p.get("de_otra")]} for mia in mias]
    hay = {
        (una["compu"], cual_papel(papel))
        for una in (*estados, *de_aqui)
        for papel in una.get("papeles") or []
        if not avance.sin_empezar(papel)
    }

    def cede(compu: str, papel: Mapping[str, Any]) -> bool:
        escogida = escogidos.get(cual_papel(papel), compu)
        return escogida != compu and avance.cede(papel) and (escogida, cual_papel(papel)) in hay

    def sin_los_que_ceden(una: dict[str, Any]) -> dict[str, Any]:
        suyos = una.get("papeles") or []
        ceden = [papel for papel in suyos if cede(una["compu"], papel)]
        cedidos = [
            *(una.get("cedidos") or []),
            *({campo: papel.get(campo) for campo in ("rubro", "nombre")} for papel in ceden),
        ]
        return (
            {**una, "papeles": [papel for papel in suyos if papel not in ceden], "cedidos": cedidos} if ceden else una
        )

    return [*map(sin_los_que_ceden, estados)]


def como_cuentan(
    trabajo: Path, llave: str, ejercicio: str, mias: Collection[str], estados: list[dict[str, Any]]
) -> list[dict[str, Any]]:
    """Lo aprobado, si se comprobó quién lo aprobó; de una compu que ya no entra, o a la que ya sigue otra, sólo eso."""
    siguen = de_antes.de_todas(de_antes.de_aqui(trabajo, llave, ejercicio, mias), estados) if estados else {}
    suyos = [de_antes.lo_que_no_paso(como_cuenta(trabajo, uno), siguen) for uno in estados]
    fuera = compus_sin_acceso(llave) | {uno["compu"] for uno in suyos if "la_siguen" in uno}
    cuentan = [{**uno, "papeles": [*aprobados(uno)]} if uno["compu"] in fuera else uno for uno in suyos]
    quedan = [lo_que_queda(trabajo, uno, cuentan) if uno["compu"] in fuera else uno for uno in suyos]
    return _con_los_escogidos(trabajo, ejercicio, mias, quedan)


def como_estan(
    trabajo: Path, equipo: Path, llave: str, auditoria: str, ejercicio: str, menos: Collection[str]
) -> list[dict[str, Any]]:
    """El de cada una de las demás. Del que viene a medias, no contesta o no está ahí, vale el último que llegó entero."""
    leidos = {uno["compu"]: uno for uno in los_de_antes(trabajo, llave, auditoria, ejercicio, menos)}
    for compu in compus(equipo, ejercicio):
        if compu in menos:
            continue
        dicho = firmado.leer(ruta(equipo, ejercicio, compu, auditoria), llave)
        # Con la misma firma hay otros archivos: éste lleva su número.
        sirve = dicho and "vez" in dicho and _sano(dicho) and es_de(dicho, auditoria, ejercicio, compu)
        if dicho and sirve and dicho != leidos.get(compu) and _va_adelante(dicho, leidos.get(compu)):
            escribir(guardado_de(trabajo, ejercicio, compu), firmado.en_texto(llave, dicho), asentar=False)
            leidos[compu] = dicho
    return [leidos[compu] for compu in sorted(leidos)]


def guardados(
    trabajo: Path, llave: str, auditoria: str, ejercicio: str, menos: Collection[str]
) -> list[dict[str, Any]]:
    """Los últimos que llegaron enteros, como cuentan, sin tocar la carpeta del equipo, que puede no contestar."""
    return como_cuentan(trabajo, llave, ejercicio, menos, los_de_antes(trabajo, llave, auditoria, ejercicio, menos))


def _para_el_asistente(trabajo: Path, ejercicio: str) -> Path:
    return Path(trabajo, "_control", "de_otras", f"cuentan-{ejercicio}.json")


def decirle_al_asistente(trabajo: Path, ejercicio: str, otras: list[dict[str, Any]]) -> None:
    """Ninguna sesión ve la llave con que se leen: sin esto, lo que llevan las demás sería para él lo que falta."""
    if otras or _para_el_asistente(trabajo, ejercicio).exists():
        escribir_si_cambio(_para_el_asistente(trabajo, ejercicio), json.dumps(otras, ensure_ascii=False).encode())


def los_que_sabe_el_asistente(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    return leer_json(_para_el_asistente(trabajo, ejercicio)) or []


def los_de_antes(
    trabajo: Path, llave: str, auditoria: str, ejercicio: str, menos: Collection[str]
) -> list[dict[str, Any]]:
    compus = _las_guardadas(trabajo, ejercicio)
    dichos = (
        (compu, firmado.leer(guardado_de(trabajo, ejercicio, compu), llave)) for compu in compus if compu not in menos
    )
    return [dicho for compu, dicho in dichos if dicho and es_de(dicho, auditoria, ejercicio, compu) and _sano(dicho)]


def de_que_vez(dicho: dict[str, Any] | None) -> int:
    vez = (dicho or {}).get("vez")
    return vez if isinstance(vez, int) else 0


def _va_adelante(suyo: dict[str, Any], antes: dict[str, Any] | None) -> bool:
    """OneDrive puede traer otra vez uno viejo."""
    return antes is None or de_que_vez(suyo) >= de_que_vez(antes)


def dejar(
    trabajo: Path, equipo: Path, llave: str, estado: dict[str, Any], ahora: str, hasta: int = 0
) -> dict[str, Any]:
    """
    Nuevo sólo si dice otra cosa que la última vez; si el que está ahí ya no es el que se dejó, se deja otra vez. Lo que
    vale es la copia de esta compu: en la carpeta del equipo, OneDrive puede cambiarla por una de antes. `hasta`: otra dice que
    ya sigue lo que ésta dejó hasta esa vez, y con uno nuevo se sabe que ésta sigue trabajando.
    """
    suya, guardado = ruta(equipo, estado["ejercicio"], estado["compu"], estado["auditoria"]), guardado_de(
        trabajo, estado["ejercicio"], estado["compu"]
    )
    antes, dicho = mio(trabajo, llave, estado), firmado.leer(suya, llave)
    suyo = (
        dicho
        if dicho and es_de(dicho, estado["auditoria"], estado["ejercicio"], estado["compu"]) and _sano(dicho)
        else {}
    )
    if perdidos := de_antes.los_que_se_perdieron(trabajo, estado["ejercicio"], antes, suyo):
        estado = {**estado, "quedaron": perdidos}
    if deshechas := de_antes.las_que_se_deshicieron(antes, suyo, estado, ahora):
        estado = {**estado, "deshechas": deshechas}
    de_siempre = {campo: valor for campo, valor in antes.items() if campo not in ("publicado", "vez")}
    # Las demás no leen uno con un número menor: aunque aquí se haya perdido todo, o alguien más haya escrito ahí, el que
    # sigue es mayor.
    van, ahi = de_que_vez(antes), max(de_que_vez(dicho), hasta + 1)
    # Como queda escrito: una lista y una tupla son lo mismo.
    if ahi > van or de_siempre != json.loads(json.dumps(estado)):
        vez = max(van + 1, ahi + 1, int(time.time()))
        antes = {**estado, "publicado": ahora, "vez": vez}
        escribir(guardado, firmado.en_texto(llave, antes))
    escribir_si_cambio(suya, firmado.en_texto(llave, antes))
    return antes


def mio(trabajo: Path, llave: str, suyo: dict[str, Any]) -> dict[str, Any]:
    """Lo que esta compu dejó la última vez."""
    antes = firmado.leer(guardado_de(trabajo, suyo["ejercicio"], suyo["compu"]), llave)
    de_ella = es_de(antes, suyo["auditoria"], suyo["ejercicio"], suyo["compu"])
    return antes if antes and de_ella else {"compu": suyo["compu"]}
