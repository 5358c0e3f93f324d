"""Lo que cada compu deja de lo que es de toda la auditoría, firmado y en un solo archivo:

    Varemo (para el equipo)/2026/0a1b2c3d4e5f/9f8e7d6c5b4a/en_comun.json

Llega entero o no llega: uno a medias se lee en la siguiente vuelta.
"""

import json
import os
import time
from collections.abc import Iterable, Iterator
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any

from equipo.en_comun import archivos, conflictos, de_quien, juntar, legajo, lugares, referencias
from equipo.en_comun.legajo import CERRAR
from equipo.en_comun.registro import EN_COMUN as SABIDO
from equipo.en_comun.registro import del_ano, vale
from equipo.en_comun.versiones import cual, sana
from equipo.entre_compus import de_antes, estados, firmado
from equipo.entre_compus.aprobados_alla import como_cuenta
from equipo.entre_compus.estados import es_de
from equipo.entre_compus.lugar import Auditoria
from equipo.entre_compus.notas import EN_COMUN, NOTA, compus, guardado_de, nombre_de_la_compu
from equipo.entre_compus.sin_acceso import compus_sin_acceso, siguen_valiendo
from expediente import Falla, alta, senas
from expediente.archivos import escribir, escribir_si_cambio, leer

EN_QUE_VA = "ESTADO_ACTUAL.md"
DE_AQUI = (
    "alta.json",
    "avance.json",
    "pendientes.json",
    "solicitudes.json",
    "calidad.json",
    "riesgos.json",
    "auditable.json",
    "marcha.json",
    "incorrecciones.json",
    "filtro.json",
    "saldos_iniciales.json",
    "contexto.json",
)
# Cada cuánto se vuelve a juntar si algo espera a la nube, en segundos.
RATO = 5 * 60
EN_PALABRAS = {
    "preparacion": "la preparación",
    "visitas": "las visitas y su periodo",
    "alcance": "el alcance",
    "materialidad": "la materialidad",
    "calendario": "las fechas",
    "firma": "quién la firma",
    "solicitudes": "lo que se le pide al cliente",
    "matriz": "los riesgos",
    "filtro": "de quién son unos archivos",
    "contexto": "el giro de la empresa",
}


def _sano(dicho: dict[str, Any]) -> bool:
    lleva = dicho.get("lleva")
    return (
        isinstance(dicho.get("lugares"), dict)
        and isinstance(lleva, list)
        and all(isinstance(uno, str) for uno in lleva)
    )


def _su_estado(donde: Auditoria, compu: str) -> dict[str, Any] | None:
    """El último que se sabe: OneDrive puede traer otra vez uno viejo, y lo aprobado después parecería que se dejó."""
    rutas = estados.ruta(donde.equipo, donde.ejercicio, compu, donde.huella), guardado_de(
        donde.trabajo, donde.ejercicio, compu
    )
    leidos = (firmado.leer(ruta, donde.acceso.llave) for ruta in rutas)
    return max(
        (uno for uno in leidos if uno and es_de(uno, donde.huella, donde.ejercicio, compu)),
        key=estados.de_que_vez,
        default=None,
    )


def _lo_que_llevaba(
    donde: Auditoria, dicho: dict[str, Any], fuera: set[str], siguen: de_antes.Siguen
) -> dict[str, Any]:
    """De una que ya no entra, o a la que ya sigue otra, se queda lo aprobado: lo demás lo sigue otra."""
    compu = dicho["compu"]
    if compu not in fuera and compu not in siguen:
        return dicho
    estado = _su_estado(donde, compu)
    if not estado or (compu not in fuera and not de_antes.ya_la_sigue_otra(estado, siguen)):
        return dicho
    suyo = de_antes.lo_que_no_paso(como_cuenta(donde.trabajo, estado), siguen)
    lleva = [lugares.del_papel(uno) for uno in siguen_valiendo(donde.trabajo, suyo)]
    return {**dicho, "lleva": lleva, "sin_acceso": True, "con_acceso": compu not in fuera}


def _sigue_a(donde: Auditoria) -> de_antes.Siguen:
    return de_antes.de_aqui(donde.trabajo, donde.acceso.llave, donde.ejercicio, donde.mias)


def lo_que_ya_no_sabe(donde: Auditoria) -> list[dict[str, Any]]:
    """
    Lo que esta compu dejó dicho y aquí ya no está: la auditoría regresó de un respaldo. Se junta como lo de cualquier otra. Sin
    eso ella misma lo borraría de ahí, y a un legajo ya cerrado le volvería a escribir.
    """
    sabidos, suyas = del_ano(SABIDO.como_esta(donde.trabajo), donde.ejercicio)["lugares"], []
    for compu in donde.mias if sabidos else ():
        dicho = firmado.leer(donde.carpeta(compu) / EN_COMUN, donde.acceso.llave)
        if not dicho or not es_de(dicho, donde.huella, donde.ejercicio, compu) or not _sano(dicho):
            continue
        dichos = {
            lugar: uno for lugar, uno in dicho["lugares"].items() if isinstance(uno, dict) and sana(uno.get("vale"))
        }
        # Si nada nació a la misma hora, la de ahí se borró y ésta empezó de nuevo.
        if any(lugar in sabidos and uno.get("nacio") == sabidos[lugar]["nacio"] for lugar, uno in dichos.items()):
            despues = {
                r: uno for r, uno in dichos.items() if r not in sabidos or cual(uno["vale"]) > cual(sabidos[r]["vale"])
            }
            # Qué papeles lleva lo dice su carpeta de trabajo.
            suyas += [{**dicho, "lugares": despues, "lleva": []}] if despues else []
    return suyas


def _sin_su_carpeta(donde: Auditoria, fuera: set[str]) -> Iterator[dict[str, Any]]:
    """De la que ya no entra, alguien puede quitar hasta su carpeta: lo que llevaba no se queda esperándola."""
    for estado in estados.los_de_antes(donde.trabajo, donde.acceso.llave, donde.huella, donde.ejercicio, donde.mias):
        if estado["compu"] in fuera:
            quien = {campo: estado.get(campo) for campo in ("compu", "persona", "nombre_compu")}
            yield {**quien, "lugares": {}, "lleva": [lugares.del_papel(uno) for uno in estado.get("papeles") or []]}


def de_las_demas(donde: Auditoria) -> list[dict[str, Any]]:
    leidos, fuera = [], compus_sin_acceso(donde.acceso.llave)
    for compu in compus(donde.equipo, donde.ejercicio):
        if compu not in donde.mias:
            dicho = firmado.leer(donde.carpeta(compu) / EN_COMUN, donde.acceso.llave)
            if dicho and es_de(dicho, donde.huella, donde.ejercicio, compu) and _sano(dicho):
                leidos.append(dicho)
    leidos += _sin_su_carpeta(donde, fuera - {una["compu"] for una in leidos})
    siguen = de_antes.de_todas(_sigue_a(donde), leidos)
    return [_lo_que_llevaba(donde, dicho, fuera, siguen) for dicho in leidos]


def _cuando(ruta: str) -> tuple[int, int]:
    try:
        datos = os.stat(ruta)
    except OSError:
        return 0, 0
    return datos.st_mtime_ns, datos.st_size


def como_esta_aqui(donde: Auditoria) -> str:
    """Cambia si cambió algo de esto en la compu. No abre ningún archivo."""
    rutas = [os.path.join(donde.trabajo, "_control", nombre) for nombre in DE_AQUI]
    rutas += sorted(una.path for una in os.scandir(donde.trabajo) if una.name.endswith(".md"))
    return _huella([[ruta, *_cuando(ruta)] for ruta in rutas])


def como_estan_las_demas(donde: Auditoria) -> str:
    otras = [compu for compu in compus(donde.equipo, donde.ejercicio) if compu not in donde.mias]
    fuera = compus_sin_acceso(donde.acceso.llave)
    return _huella([sorted(fuera), *([compu, *_cuando(str(donde.carpeta(compu) / EN_COMUN))] for compu in otras)])


def _lo_mio(donde: Auditoria) -> str:
    """También lo que esta compu dejó: el sincronizador puede regresarle uno de antes, y las demás leerían ése."""
    return _huella([[*_cuando(str(donde.carpeta(donde.compu) / EN_COMUN))]])[:8]


def _huella(dicho: list[list[Any]]) -> str:
    return sha256(json.dumps(dicho).encode()).hexdigest()[:32]


def _donde_lo_juntado(donde: Auditoria) -> Path:
    """Cómo estaba todo la última vez que se juntó ese año: con uno para todos, siempre le faltaría a alguno."""
    return donde.trabajo / "_control" / f"juntado_{donde.ejercicio}.txt"


def _juntado(donde: Auditoria) -> str:
    try:
        return leer(_donde_lo_juntado(donde)).decode()
    except (OSError, ValueError, Falla):
        return ""


def _rato() -> int:
    return int(time.time() // RATO)


def _ya_es_otro_rato(espera: list[str]) -> bool:
    return bool(espera) and espera[0] != str(_rato())


def por_juntar(donde: Auditoria) -> bool:
    """Si algo cambió desde la última vez que se juntó."""
    aqui, las_demas, *espera = [*_juntado(donde).split(" "), ""]
    hoy = como_esta_aqui(donde) + _lo_mio(donde), como_estan_las_demas(donde)
    return (aqui, las_demas) != hoy or _ya_es_otro_rato(espera[:-1])


def por_traer(donde: Auditoria) -> bool:
    """Si las demás dejaron algo desde entonces."""
    _, las_demas, *espera = [*_juntado(donde).split(" "), ""]
    return las_demas != como_estan_las_demas(donde) or _ya_es_otro_rato(espera[:-1])


def se_cerro_alla(donde: Auditoria) -> bool:
    """Si alguna de las demás cerró su legajo, o ésta antes de regresar de un respaldo, y aquí todavía no se junta."""
    dichas = [*lo_que_ya_no_sabe(donde), *(de_las_demas(donde) if por_traer(donde) else ())]
    return any(vale(una["lugares"], CERRAR) for una in dichas)


def se_abrio_alla(donde: Auditoria) -> bool:
    """
    Si en otra compu alguien le abrió un cambio a ese legajo ya cerrado, y aquí todavía no se sabe. Se pregunta cada minuto, y lo de un
    año cerrado no se junta: lo que ya se leyó, y no lo decía, no se lee otra vez mientras no cambie.
    """
    leido, hoy = donde.trabajo / "_control" / f"sin_cambio_{donde.ejercicio}.txt", como_estan_las_demas(donde).encode()
    with suppress(OSError, Falla):
        if leer(leido) == hoy:
            return False
    if not por_traer(donde):
        return False
    aqui = legajo.leer(donde.trabajo, donde.ejercicio)
    if any(
        lugar.startswith(legajo.CAMBIO) and lugar not in aqui for una in de_las_demas(donde) for lugar in una["lugares"]
    ):
        return True
    if not donde.sin_bajar(EN_COMUN):
        with suppress(OSError, Falla):
            escribir_si_cambio(leido, hoy)
    return False


def anotar_juntado(donde: Auditoria, aqui: str, las_demas: str) -> None:
    """
    Cómo estaba todo antes de leerlo: lo que cambió mientras tanto es nuevo para la siguiente vez. `aqui`, vacío si lo de
    esta compu no se pudo dejar.
    """
    escribir_si_cambio(_donde_lo_juntado(donde), f"{aqui and aqui + _lo_mio(donde)} {las_demas}".encode())


def sigue_esperando(donde: Auditoria) -> None:
    """Algo espera a la nube, a que diga de quién es o a que lo baje: al rato se vuelve a juntar, aunque nada haya cambiado."""
    escribir_si_cambio(_donde_lo_juntado(donde), f"{_juntado(donde)} {_rato()}".encode())


def _en_que_va(trabajo: Path) -> str | None:
    try:
        return leer(trabajo / EN_QUE_VA).decode()
    except (OSError, ValueError, Falla):
        return None


def dejar(donde: Auditoria) -> bool:
    """
    Lo que se sabe aquí, venga de esta compu o de otra: así llega aunque alguna siga apagada. Contesta si la nube todavía no
    sabe de quién es algo.
    """
    suya = alta.leer(donde.trabajo)
    suyo = juntar.anotar(donde.trabajo, donde.ejercicio, donde.compu)
    # Sigue ahí hasta que se junte: la nube puede no contestar todavía quién lo decidió. Lo que alguien más escribió ahí, no.
    suyas = lo_que_ya_no_sabe(donde)
    ajenos = de_quien.niega(donde, suyas)
    sin_juntar = {lugar: uno for una in suyas for lugar, uno in una["lugares"].items() if lugar not in ajenos}
    # Antes de dejarlo: cuando llega a las demás, ya tienen a quién preguntarle.
    espera = de_quien.registrar(donde, suyo["lugares"])
    dicho = {
        "version": 1,
        "auditoria": donde.huella,
        "ejercicio": donde.ejercicio,
        "compu": donde.compu,
        "persona": donde.acceso.persona or None,
        "nombre_compu": nombre_de_la_compu(),
        "nombre": {
            "empresa": suya.get("empresa") or donde.trabajo.name,
            "desde": suya.get("nombre_desde"),
            "de": suya.get("nombre_de"),
            "se_llamo": suya.get("se_llamo"),
        },
        "lugares": {
            lugar: {campo: uno[campo] for campo in ("vale", "nacio", referencias.FIJA) if campo in uno}
            for lugar, uno in sorted((suyo["lugares"] | sin_juntar).items())
        },
        "lleva": juntar.lleva(donde.trabajo, donde.ejercicio),
        "en_que_va": _en_que_va(donde.trabajo),
        "sena": senas.mia(donde.trabajo, donde.ejercicio),
        **({"sigue_a": sigue_a} if (sigue_a := _sigue_a(donde)) else {}),
    }
    escribir_si_cambio(donde.carpeta(donde.compu) / EN_COMUN, firmado.en_texto(donde.acceso.llave, dicho))
    for se_llamaba in donde.mias[1:]:
        # Lo que sabía sigue aquí, y sus papeles ya los lleva con su nombre de hoy.
        for suyo in (NOTA, EN_COMUN):
            (donde.carpeta(se_llamaba) / suyo).unlink(missing_ok=True)
    return espera


def por_decir_del_legajo(donde: Auditoria) -> bool:
    """Que se fechó el informe, se cerró el legajo o se le abrió un cambio, y las demás todavía no lo pueden dar por cierto."""
    sabidos, suyos = del_ano(SABIDO.como_esta(donde.trabajo), donde.ejercicio)["lugares"], legajo.leer(
        donde.trabajo, donde.ejercicio
    )
    return not suyos.keys() <= sabidos.keys() or de_quien.por_registrar(
        donde, {lugar: sabidos[lugar] for lugar in suyos}
    )


def _partes(suyos: Iterable[str]) -> list[str]:
    dichas = {lugares.PARTES[lugares.clase(lugar)].que for lugar in suyos}
    return [parte for parte in EN_PALABRAS if parte in dichas]


def traer(donde: Auditoria, otras: list[dict[str, Any]]) -> dict[str, Any]:
    """Qué partes y qué archivos llegaron, de quién, qué copias en conflicto hay y qué espera a que se sepa quién lo decidió."""
    dejadas = [una.get("sena") for una in otras]
    otras, esperan, decidieron = de_quien.comprobar(donde, otras)
    quienes = juntar.quienes_son(otras)
    # Sin bajar, o a medio llegar. Lo que dejó esta compu sólo se lee al regresar de un respaldo.
    demas = set(compus(donde.equipo, donde.ejercicio)) - {*quienes, *donde.mias}
    sin_leer = [una for una in demas if (donde.carpeta(una) / EN_COMUN).exists()]
    de_quien.decir(donde, esperan, quienes, sin_leer)
    copias = conflictos.hallar(donde.equipo, donde.ejercicio, donde.huella)
    juntar.anotar_conflictos(donde.trabajo, donde.ejercicio, donde.compu, copias, otras)
    puestos = juntar.juntar(donde.trabajo, donde.ejercicio, donde.mias, otras, decidieron)
    en_que_va = next((una["en_que_va"] for una in otras if isinstance(una.get("en_que_va"), str)), None)
    # En qué va cada compu lo lleva su asistente; a uno que empieza le sirve saber dónde quedó la preparación.
    if "preparacion" in puestos and en_que_va and not (donde.trabajo / EN_QUE_VA).exists():
        escribir(donde.trabajo / EN_QUE_VA, en_que_va.encode())
    personas = {una["compu"]: una.get("persona") for una in otras}
    se_conocieron = senas.conocer(donde.trabajo, donde.ejercicio, dejadas)
    return {
        "de": sorted(
            {quien for lugar, compu in puestos.items() if (quien := decidieron.get(lugar) or personas.get(compu))}
        ),
        "traido": _partes(puestos),
        "decidido": _partes(lugar for lugar in puestos if not lugares.se_propone(lugar)),
        # Otra persona la firma o revisa su calidad, o también la lleva otra compu: la nube lo tiene que saber por ésta.
        "cambio_de_quien_es": se_conocieron or not puestos.keys().isdisjoint((de_quien.SOCIO, de_quien.DECISION)),
        "archivos": [
            archivos.como_se_llama(donde.trabajo, uno[8:]) for uno in sorted(puestos) if uno.startswith("archivo/")
        ],
        "conflicto": [copia.ruta for copia in copias],
        "esperan": [una.lugar for una in esperan],
    }
