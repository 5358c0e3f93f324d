"""El registro de una auditoría en esta compu, y cuándo hay que volver a hacerlo."""

import os
from collections.abc import Iterator
from datetime import date
from pathlib import Path
from typing import Any

from agenda.fechas.despues import cada_uno as lo_de_despues
from auditorias.copias.por_revisar import PorRevisar
from dudas.cliente import llegadas
from dudas.correcciones.concluir import por_entrar, sin_aplicar, sin_decidir
from equipo.publicado import preguntas
from equipo.publicado.papeles import contado, papeles, programa
from equipo.llaves import id_de_papel
from expediente import (
    Falla,
    alta,
    apartados,
    aprobaciones,
    confirmaciones,
    estimaciones,
    excelencia,
    experto,
    grupo,
    lecciones,
    litigios,
    marcha,
    mejoras,
    observaciones,
    pendientes,
    puntaje,
    revelaciones,
    saldos,
    tomas,
)
from expediente.archivos import leer_json
from expediente.contra_equipo import CONTRA, para_las_demas
from expediente.correcciones import corrigieron, cuantas_esperan, discutidas, que_pesan
from expediente.pendientes import del_papel
from expediente.respuestas import por_confirmar
from expediente.tiempos import en_texto
from expediente.tomas import TOMAS
from fila.turnos import entradas, programados
from fila.turnos.cupo import rutina_a_mano
from firma import danados
from firma.calidad import quienes
from firma.caso import Caso, si_sigue
from firma.cierre import los_dejo
from firma.cuadre import visto as cuadre
from firma.evidencia import fuerza
from firma.incorrecciones import leidas
from firma.legajo import sellado
from firma.marcha.senales import para_las_demas as cifras_de_la_marcha
from firma.saldos import hay_de_antes
from papeles.revision import aprobados

# De dónde sale todo lo que se publica.
ARCHIVOS = (
    "avance.json",
    "alta.json",
    "solicitudes.json",
    "legajo.json",
    "pendientes.json",
    "respuestas_pendientes.jsonl",
    "respuestas.json",
    "preguntas.json",
    "del_equipo.json",
    "correcciones.json",
    "sellos.jsonl",
    CONTRA.nombre,
    TOMAS.nombre,
    "mejoras.jsonl",
    "pedir_al_equipo.json",
    "integridad.json",
    "filtro.json",
    "lector.json",
    "abogado.json",
    "supuestos.json",
    "sospechosos.json",
    "riesgos.json",
    "cuadre_final.json",
    "senales.json",
    "litigios.json",
    "confirmaciones.json",
    "grupo.json",
    "lecciones.json",
    "observaciones.json",
    "revelaciones.json",
    "experto.json",
    "aviso_al_equipo.json",
    "saldos_iniciales.json",
    "estimaciones.json",
    "marcha.json",
    "auditable.json",
    "calidad.json",
    "independencia_anual.json",
    "cambios_fuera.json",
    "citado.json",
    "semaforo.json",
    puntaje.PUNTAJE.nombre,
    sellado.SELLADO.nombre,
)
COPIAS = ("cliente", "equipo", "legajo")
# Las demás se ven en su compu.
MEJORAS = 200


def _visto(ruta: str) -> tuple[int, int]:
    try:
        datos = os.stat(ruta)
    except OSError:
        return 0, 0
    return datos.st_mtime_ns, datos.st_size


def como_esta(trabajo: Path, espejos: dict[str, str], fila: list[entradas.Entrada]) -> list[Any]:
    """Cambia si cambió algo de lo que se publica. No abre ningún archivo de la auditoría."""
    control = os.path.join(trabajo, "_control")
    suyos = [os.path.join(control, nombre) for nombre in ARCHIVOS]
    de_las_copias = [os.path.join(espejos[rol], "_control") for rol in COPIAS if espejos.get(rol)]
    suyos += [os.path.join(una, nombre) for una in de_las_copias for nombre in ("estado.json", "por_revisar.jsonl")]
    suyos.append(str(entradas.carpeta() / "programados"))
    # Lo que se le pide al equipo y lo que vence cambian con el día.
    hoy = date.today().isoformat()
    return [
        *map(_visto, suyos),
        [[uno.get(c) for c in ("llave", "estado", "espera")] for uno in fila],
        hoy,
        rutina_a_mano(),
    ]


def _copias(espejos: dict[str, str]) -> dict[str, Any]:
    def una(casa: str) -> dict[str, Any] | None:
        try:
            termino = (leer_json(Path(casa, "_control", "estado.json")) or {}).get("copia", {}).get("termino")
            sin_revisar = PorRevisar(Path(casa, "_control"), os.path.join(casa, "archivos")).resumen()["cuantos"]
        except (Falla, OSError, AttributeError):
            return None
        return {"fecha": termino, "sin_revisar": sin_revisar} if termino else None

    return {rol: dicha for rol in COPIAS if espejos.get(rol) and (dicha := una(espejos[rol]))}


def de_la_fila(trabajo: Path, todas: list[entradas.Entrada]) -> list[entradas.Entrada]:
    suya = os.path.realpath(trabajo)
    return [una for una in todas if os.path.realpath(una["trabajo"]) == suya]


def _programados(trabajo: Path, ejercicio: str) -> Iterator[dict[str, Any]]:
    for _, uno in programados.todos():
        if uno.get("trabajo") == str(trabajo) and uno.get("ejercicio", ejercicio) == ejercicio and uno.get("que"):
            cuando = en_texto(uno["cuando"]) if isinstance(uno.get("cuando"), int | float) else None
            yield {"que": uno["que"], "cuando": cuando, **{c: uno.get(c) for c in ("quien", "motivo", "tras_papel")}}


def _fila(trabajo: Path, ejercicio: str, todas: list[entradas.Entrada]) -> dict[str, Any]:
    suya = [una for una in de_la_fila(trabajo, todas) if una["ejercicio"] == ejercicio]

    def como_va(una: entradas.Entrada) -> dict[str, Any]:
        return {"rubro": una["rubro"], "papel": una["papel"], "desde": una["en_fila_desde"]}

    corren = [una for una in suya if una["estado"] != "en_fila"]
    esperan = [una for una in suya if una["estado"] == "en_fila"]
    return {
        "corren": [como_va(una) for una in corren],
        "esperan": [{**como_va(una), "por": (una.get("espera") or {}).get("tipo")} for una in esperan],
        "programados": list(_programados(trabajo, ejercicio)),
        "de_otras": len(todas) - len(suya),
        **({"a_mano": True} if rutina_a_mano() else {}),
    }


def _fondo(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Las secciones que arma esta compu y en las demás se ven, diciendo de quién son."""
    # El mensaje usa medio plugin, y casi siempre no hay nada que armar.
    from dudas.al_equipo.correo import mensaje
    from fila.tablero.tablero import para_las_demas as como_trabajan

    suyas, hay = mejoras.para_las_demas(trabajo, MEJORAS)
    pedido = mensaje(trabajo, ejercicio, date.today())
    return {
        "programa": programa(trabajo, ejercicio),
        "contra_equipo": para_las_demas(trabajo, ejercicio),
        "mejoras": suyas,
        "tablero": como_trabajan(trabajo, ejercicio),
        "pedir_equipo": pedido if pedido["cosas"] or pedido["detenidos"] or pedido["mando"] else None,
        **({"no_viajo": [{"que": "mejoras", "van": MEJORAS, "de": hay}]} if hay > MEJORAS else {}),
    }


def _avisado(trabajo: Path) -> bool:
    """Alguien ya le mandó a su equipo la carta de que la trabajan varias compus: no se le pide a nadie más."""
    try:
        return bool((leer_json(Path(trabajo, "_control", "aviso_al_equipo.json")) or {}).get("mandado"))
    except (Falla, AttributeError):
        return False


def armar(
    trabajo: Path,
    ejercicio: str,
    del_equipo: dict[str, Any],
    espejos: dict[str, str],
    fila: list[entradas.Entrada],
    fuentes: dict[str, Any],
) -> dict[str, Any]:
    """`fila` es la de toda la compu; `fuentes`, las que ya se leyeron de cada papel, y aquí se quedan las nuevas."""
    del_ano = aprobados.leer(trabajo, ejercicio)
    todos = del_ano["papeles"]
    abiertos = {
        id_de_papel(p): [uno["id"] for uno in del_papel(trabajo, ejercicio, str(p["rubro"]), str(p["nombre"]))]
        for p in todos
        if p.get("estado") != "pendiente"
    }
    caso = Caso(trabajo, ejercicio, date.today())
    return {
        "preparando": del_ano["preparacion"].get("estado") == "en_curso",
        **({"prepara_en_pausa": True} if del_ano["preparacion"].get("pausa") else {}),
        "materialidad": pendientes.PENDIENTES.leer(trabajo)["materialidades"].get(ejercicio),
        "pendientes": preguntas.pendientes(trabajo, ejercicio, todos),
        "preguntas": preguntas.preguntas(trabajo, ejercicio, del_equipo["pasadas"], set(del_equipo["aplicadas"])),
        **papeles(trabajo, ejercicio, todos, abiertos, fuentes),
        "fondo": _fondo(trabajo, ejercicio),
        "copias": _copias(espejos),
        "contesto_el_cliente": por_confirmar(trabajo, ejercicio, "cliente"),
        "subieron_en": llegadas.para_las_demas(trabajo, ejercicio),
        "fila": _fila(trabajo, ejercicio, fila),
        "decidido": preguntas.decidido(trabajo, ejercicio),
        "resueltos": preguntas.resueltos(trabajo, ejercicio),
        "de_la_69b": preguntas.de_la_69b(trabajo, ejercicio),
        "despues": lo_de_despues(trabajo, ejercicio),
        "tomas": tomas.para_las_demas(trabajo, ejercicio),
        "contado": contado(trabajo, ejercicio),
        "polizas": puntaje.leer(trabajo, ejercicio),
        "evidencia": fuerza.para_las_demas(caso),
        "cambio_sin_razon": sellado.sin_razon(trabajo, ejercicio),
        "dejo_el_cierre": los_dejo(trabajo, ejercicio),
        "excelencia": excelencia.de_aqui(trabajo, ejercicio),
        "esperan_socio": cuantas_esperan(trabajo, ejercicio),
        "sin_decidir": sin_decidir(trabajo, ejercicio),
        "esperan_encargado": cuantas_esperan(trabajo, ejercicio, "encargado"),
        "pesan": len(que_pesan(trabajo, ejercicio)),
        "por_entrar": por_entrar(trabajo, ejercicio),
        "sin_aplicar": sin_aplicar(trabajo, ejercicio),
        "discutidas": discutidas(trabajo, ejercicio),
        "corrigieron": corrigieron(trabajo, ejercicio),
        "aprobaron": aprobaciones.aprobaron(trabajo, ejercicio),
        "cuadre": cuadre.para_las_demas(trabajo, ejercicio),
        "ponen_en_duda": marcha.la_ponen_en_duda(trabajo, ejercicio),
        "cifras_de_la_marcha": cifras_de_la_marcha(trabajo, ejercicio),
        "abogados": litigios.sin_respuesta(trabajo, ejercicio),
        "cartas_a_abogados": litigios.para_las_demas(trabajo, ejercicio),
        "de_los_litigios": litigios.hallado(trabajo, ejercicio),
        "por_la_empresa": confirmaciones.por_la_empresa(trabajo, ejercicio),
        "grupo": grupo.componentes(trabajo, ejercicio),
        "subsidiarias": grupo.subsidiarias(trabajo, ejercicio),
        "subsidiarias_desde": grupo.se_dijo(trabajo, ejercicio)[0],
        "observaciones": observaciones.para_las_demas(trabajo, ejercicio),
        "revelaciones": revelaciones.para_las_demas(trabajo, ejercicio, todos),
        "ajustes": leidas.para_las_demas(trabajo, ejercicio, todos),
        "saldos": si_sigue(trabajo, saldos.del_ano(trabajo, ejercicio).get("conclusion")),
        "hay_de_antes": hay_de_antes(caso),
        "la_firmaron": quienes.para_las_demas(caso),
        "estimaciones": si_sigue(trabajo, estimaciones.del_ano(trabajo, ejercicio)),
        "expertos": experto.usos(trabajo, ejercicio),
        "lecciones": lecciones.de_cada_ano(trabajo).get(ejercicio, {}),
        # Las del año pasado, como las lee una versión de antes.
        "lecciones_de_antes": lecciones.de_cada_ano(trabajo).get(str(int(ejercicio) - 1), {}),
        "lecciones_de_cada_ano": {
            ano: suyas for ano, suyas in lecciones.de_cada_ano(trabajo).items() if ano < ejercicio
        },
        "se_usan": apartados.que_se_usan(trabajo, ejercicio),
        "avisado": _avisado(trabajo),
        "danados": danados.de_aqui(trabajo, ejercicio),
    }


def espejos_de(trabajo: Path, ejercicio: str) -> dict[str, str]:
    return alta.leer(trabajo)["ejercicios"][ejercicio]["espejos"]
