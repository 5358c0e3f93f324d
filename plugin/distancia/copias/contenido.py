"""Lo que lleva la copia de una auditoría: sus registros, sus notas y la lista de sus papeles, nunca los papeles.

Cada registro va como lo cuenta el panel, con sus sellos ya comprobados: quien mira la copia no los puede comprobar. Lo que
allá contesta un programa va ya contestado, en `calculado/`.
"""

import json
from collections.abc import Iterable, Iterator, Mapping
from datetime import date
from pathlib import Path
from typing import Any

from cimientos.nube import acceso
from cimientos.nube.cual import Cual
from distancia.copias import entregas
from distancia.copias.paquete import RESUMEN, Archivo, con_letras_de_ruta, es_ruta
from distancia.copias.resumen import resumir, sin_acabar
from distancia.conteos import en_el_celular
from dudas.correcciones import para_el_socio
from equipo.entre_compus.estados import cual_papel
from equipo.entre_compus.notas import esta_compu
from equipo.entre_compus.papeles import como_van, las_demas, sus_papeles
from equipo.entre_compus.sin_acceso import compus_sin_acceso
from expediente import Falla, alta, avance, ficha, leido
from expediente.alta import Alta
from expediente.archivos import leer, renglones
from expediente.contra_equipo import CONTRA
from expediente.correcciones import CORRECCIONES
from expediente.firma import alta_de_hoy
from expediente.pendientes import PENDIENTES, contestado
from expediente.por_confirmar import CLASE as SE_ANOTA
from expediente.preguntas import PREGUNTAS, SE_ESPERA, se_contesta_lejos, se_ve_en
from fila.turnos.cupo import rutina_a_mano
from firma import visor
from fuentes.leyes.citada import libros_que_faltan
from fuentes.ligas import indice
from papeles.hechura.entregas import ya_se_entrego
from papeles.revision import aprobados

# Una nota más grande no la escribió nadie: es otra cosa con ese nombre.
NOTA_MAX = 8 * 2**20
A_DISTANCIA = ["contestar", "volver_a_pedir"]
"""Lo que esta compu sabe recibir de un celular, además de lo de siempre: con otra versión, allá no se ofrece."""
NO_TERMINO = "No terminó; se puede volver a lanzar."


def _en_json(dato: Any) -> bytes:
    return json.dumps(dato, ensure_ascii=False, separators=(",", ":")).encode()


def _sin_rutas(dato: Any, carpetas: list[str]) -> Any:
    """Dónde está cada cosa en esta compu no le dice nada a otra: de cada ruta queda su archivo."""
    if isinstance(dato, dict):
        return {clave: _sin_rutas(valor, carpetas) for clave, valor in dato.items()}
    if isinstance(dato, list):
        return [_sin_rutas(valor, carpetas) for valor in dato]
    if isinstance(dato, str) and any(dato.startswith(una) for una in carpetas):
        return dato.replace("\\", "/").rstrip("/").rpartition("/")[2]
    return dato


def _alta(trabajo: Path, suya: Mapping[str, Any], ejercicio: str) -> dict[str, Any]:
    firma = {"socio_firma": socio} if (socio := suya["ejercicios"][ejercicio].get("socio_firma")) else {}
    return {
        **{campo: suya[campo] for campo in ("empresa", "despacho") if suya.get(campo)},
        "razon_social": ficha.razon_social(trabajo, suya),
        "ejercicio": ejercicio,
        **firma,
        "ejercicios": {ejercicio: firma},
    }


def _del_ano(lista: Iterable[Mapping[str, Any]], ejercicio: str) -> list[Mapping[str, Any]]:
    return [una for una in lista if str(una.get("ejercicio")) == ejercicio]


def _pendientes(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    dicho = PENDIENTES.leer(trabajo)
    suyas = {
        campo: {ejercicio: dicho[campo][ejercicio]} if ejercicio in (dicho.get(campo) or {}) else {}
        for campo in ("materialidades", "materialidades_recomendadas")
    }
    suyos = [{**uno, "leido": leido.del_pendiente(uno)} for uno in _del_ano(PENDIENTES.todas(trabajo), ejercicio)]
    return {**dicho, **suyas, "pendientes": suyos}


def _correcciones(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    suyas = _del_ano(CORRECCIONES.todas(trabajo), ejercicio)
    return {"version": 1, "correcciones": [{**una, "leido": leido.de_la_correccion(una)} for una in suyas]}


def _preguntas(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    campos = ("id", "tipo", "estado", "titulo", "pregunta", "recomendacion", "evidencia", "fundamento", "ficha", "duda")
    # La materialidad ya va aparte: a distancia la decide sólo un socio.
    abiertas = [
        q
        for q in PREGUNTAS.todas(trabajo)
        if q.get("estado") in SE_ESPERA and se_ve_en(q, ejercicio) and se_contesta_lejos(q)
    ]
    return {
        "abiertas": [
            {
                **{campo: una[campo] for campo in campos if una.get(campo)},
                **({"se_anota": True} if SE_ANOTA in una else {}),
                "leido": leido.de_la_pregunta(una),
            }
            for una in abiertas
        ],
        "a_distancia": A_DISTANCIA,
    }


def _legajo(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Con qué forma está cada papel aprobado."""
    entradas = indice.comprobadas(trabajo, ejercicio).items()
    campos = ("tipo", "de", "derivado")
    return {
        ejercicio: {lugar: {c: una[c] for c in campos if c in una} for lugar, una in entradas if una.get("derivado")}
    }


def _renglones(trabajo: Path) -> Iterator[tuple[str, Iterable[dict[str, Any]]]]:
    yield "respuestas_pendientes.jsonl", contestado(trabajo)
    for nombre in ("mejoras.jsonl", "aprobaciones.jsonl"):
        yield nombre, renglones(Path(trabajo, "_control", nombre))


def _notas(trabajo: Path, entregadas: list[entregas.Entregado]) -> list[Archivo]:
    notas_de_la_auditoria = (ruta for ruta in sorted(trabajo.iterdir()) if ruta.suffix.lower() in (".md", ".markdown"))
    de_la_auditoria = [(ruta, con_letras_de_ruta(ruta.name)) for ruta in notas_de_la_auditoria]
    de_papeles = [(trabajo / una.lugar, una.lugar) for una in entregadas if una.es_nota]
    notas = {}
    for ruta, lugar in (*de_la_auditoria, *de_papeles):
        try:
            if ruta.is_file() and ruta.stat().st_size <= NOTA_MAX and es_ruta(lugar):
                notas[lugar] = Archivo(lugar, "nota", leer(ruta, trabajo))
        except (Falla, OSError):
            continue  # Una liga, o alguien la está guardando.
    return list(notas.values())


def _en_otras(trabajo: Path, ejercicio: str, papeles: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """
    Los que llevan las demás, como van allá: con esto cuenta el avance de toda la auditoría quien abre esta copia y no tiene la
    de ellas.
    """
    otras = las_demas(trabajo, ejercicio)
    de = {cual_papel(papel): otra for papel, otra in sus_papeles(otras)}
    van = [(uno, de[cual_papel(uno)]) for uno in como_van(trabajo, ejercicio, papeles, otras) if uno.get("va_en_otra")]
    return [
        {
            **{campo: uno.get(campo) for campo in ("rubro", "nombre", "estado")},
            **{campo: otra[campo] for campo in ("compu", "persona", "sin_acceso") if otra.get(campo)},
        }
        for uno, otra in van
    ]


def _los_que_se_cuentan(trabajo: Path, ejercicio: str, del_ano: dict[str, Any]) -> dict[str, Any]:
    """Con los que se hace el resumen."""
    suyos = {
        "_control/avance.json": {"version": 1, "ejercicios": {ejercicio: del_ano}},
        "_control/pendientes.json": _pendientes(trabajo, ejercicio),
        "_control/correcciones.json": _correcciones(trabajo, ejercicio),
        "calculado/calendario.json": visor.ver(trabajo, ejercicio, date.today()),
        "calculado/preguntas.json": _preguntas(trabajo, ejercicio),
    }
    if en_otras := _en_otras(trabajo, ejercicio, del_ano["papeles"]):
        suyos["calculado/en_otras.json"] = en_otras
    if comparado := CONTRA.leer(trabajo)["ejercicios"].get(ejercicio):
        suyos["_control/contra_equipo.json"] = {"ejercicios": {ejercicio: comparado}}
    return suyos


def _con_lo_entregado(trabajo: Path, del_ano: Mapping[str, Any]) -> dict[str, Any]:
    """Con el legajo cerrado no es que no se hicieran; quien mira la copia no tiene sus corridas."""
    escrito = avance.como_se_escribe(del_ano)
    if avance.sigue_abierto(del_ano):
        return escrito
    return {
        **escrito,
        "papeles": [{**uno, "se_entrego": True} if ya_se_entrego(trabajo, uno) else uno for uno in del_ano["papeles"]],
    }


def _del_ano_con_lo_aprobado(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """
    Una compu que ya no entra tampoco manda su copia: lo que en ella se aprobó va en la de otra. En la de una sola, porque
    las de una misma auditoría se suman; `ya_cuenta` dice cuáles, que en la nube puede seguir la última que mandó.
    """
    del_ano, suyo = _con_lo_entregado(trabajo, aprobados.leer(trabajo, ejercicio)), acceso.leer()
    otras = las_demas(trabajo, ejercicio)
    fuera = [una for una in otras if una.get("sin_acceso")]
    if not fuera or suyo is None:
        return del_ano
    if any(una["compu"] < esta_compu(suyo) for una in otras if una not in fuera):
        # A la que le toca puede estar apagada. La que se cambió por otra ya no lleva nada, y eso lo dice cualquiera.
        sin_acceso = compus_sin_acceso(suyo.llave)
        cambiadas = sorted(una["compu"] for una in fuera if "la_siguen" in una and una["compu"] not in sin_acceso)
        return {**del_ano, **({"ya_cuenta": cambiadas} if cambiadas else {})}
    papeles = [
        {campo: dicho for campo, dicho in uno.items() if campo not in ("de_otra", "nota", "va_en_otra", "sin_acceso")}
        if uno.get("va_en_otra")
        else uno
        for uno in como_van(trabajo, ejercicio, del_ano["papeles"], fuera)
    ]
    return {**del_ano, "papeles": papeles, "ya_cuenta": sorted(una["compu"] for una in fuera)}


def solo_el_resumen(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """El mismo que lleva su copia, sin armarla."""
    registros = _los_que_se_cuentan(trabajo, ejercicio, _del_ano_con_lo_aprobado(trabajo, ejercicio))
    return resumir(trabajo, ejercicio, alta_de_hoy(trabajo, ejercicio), registros)


def _con_lo_que_no_acabo(trabajo: Path, ejercicio: str, del_ano: dict[str, Any]) -> dict[str, Any]:
    """Los papeles que se quedaron a medias: quien mira la copia no tiene sus corridas."""
    no = sin_acabar(trabajo, ejercicio, del_ano["papeles"])
    papeles = [
        {**uno, "nota": NO_TERMINO, "nota_por": "no_termino"}
        if no.get((str(uno.get("rubro")), uno.get("nombre"))) == "no_termino"
        else uno
        for uno in del_ano["papeles"]
    ]
    return {**del_ano, "papeles": papeles}


def _con_quien_mas_lo_hizo(trabajo: Path, ejercicio: str, del_ano: dict[str, Any]) -> dict[str, Any]:
    """Mientras el equipo no escoja uno, quien revisa el de esta copia tiene que saber que hay otro."""

    def se_hizo(papel: Mapping[str, Any]) -> bool:
        return avance.cede(papel) or papel.get("estado") == "revisado"

    suyos: dict[tuple[str, str], list[dict[str, Any]]] = {}
    for otra in las_demas(trabajo, ejercicio):
        for papel in otra.get("papeles") or []:
            if se_hizo(papel) and not otra.get("sin_acceso"):
                quien = otra.get("persona") or otra.get("nombre_compu")
                suyos.setdefault(cual_papel(papel), []).append({"quien": quien, "estado": papel["estado"]})

    def con(papel: dict[str, Any]) -> dict[str, Any]:
        suyo = se_hizo(papel) and not papel.get("de_otra") and suyos.get(cual_papel(papel))
        return {**papel, "tambien": suyo} if suyo else papel

    return {**del_ano, "papeles": [con(papel) for papel in del_ano["papeles"]]}


def _registros(trabajo: Path, ejercicio: str, suya: Alta, del_ano: dict[str, Any]) -> dict[str, Any]:
    del_ano = _con_quien_mas_lo_hizo(trabajo, ejercicio, _con_lo_que_no_acabo(trabajo, ejercicio, del_ano))
    suyos = {
        **_los_que_se_cuentan(trabajo, ejercicio, del_ano),
        "_control/alta.json": _alta(trabajo, suya, ejercicio),
        "_control/legajo.json": _legajo(trabajo, ejercicio),
        "calculado/correcciones.json": para_el_socio.ver(trabajo, ejercicio),
        "calculado/libros_que_faltan.json": libros_que_faltan(),
        "calculado/rutina.json": {"a_mano": rutina_a_mano()},
    }
    # Sólo qué se cuenta y cuánto va: lo demás de una toma se queda en su compu.
    if toma := en_el_celular.del_ejercicio(trabajo, ejercicio):
        suyos["_control/toma_celular.json"] = toma
    return suyos


def esta_cerrada(trabajo: Path, ejercicio: str) -> bool:
    """Con un cambio abierto no: de lejos se aprueba lo que se cambie."""
    return not avance.sigue_abierto(avance.leer(trabajo, ejercicio))


def armar(trabajo: Path, llave: str, suya: Cual) -> list[Archivo]:
    ejercicio = suya.ejercicio
    dada = alta_de_hoy(trabajo, ejercicio)
    del_ano = _del_ano_con_lo_aprobado(trabajo, ejercicio)
    entregadas = list(entregas.todas(trabajo, llave, suya, del_ano["papeles"]))
    registros = _registros(trabajo, ejercicio, dada, del_ano)
    registros["calculado/entregas.json"] = entregas.para_la_copia(trabajo, ejercicio, entregadas)
    espejos = dada["ejercicios"][ejercicio]["espejos"]
    aqui = [
        str(trabajo),
        str(trabajo.resolve()),
        *filter(None, espejos.values()),
        *alta.vedadas(trabajo),
        str(Path.home()),
    ]
    resumen = resumir(trabajo, ejercicio, dada, registros)
    return [
        Archivo(RESUMEN, "resumen", _en_json(resumen)),
        *(Archivo(ruta, "estado", _en_json(_sin_rutas(dato, aqui))) for ruta, dato in registros.items()),
        *(
            Archivo(f"_control/{nombre}", "estado", dicho)
            for nombre, suyos in _renglones(trabajo)
            if (dicho := b"".join(_en_json(uno) + b"\n" for uno in suyos))
        ),
        *_notas(trabajo, entregadas),
    ]
