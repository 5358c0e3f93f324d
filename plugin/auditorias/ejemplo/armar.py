"""Arma la auditoría de ejemplo en una carpeta, y la quita."""

import os
import shutil
from datetime import date, datetime
from pathlib import Path
from typing import Any

from auditorias.ejemplo.empresa import NOMBRE
from expediente import Falla, alta, saldos, sellos
from expediente.archivos import escribir_json, leer_json, sin_esperar_al_disco
from expediente.persona import hay_persona

TRABAJO = "Auditoría de ejemplo"
ORIGINALES = f"{TRABAJO} (originales)"
COPIAS = f"{TRABAJO} (espejos)"
CARPETAS = (TRABAJO, ORIGINALES, COPIAS)
MARCA = ".varemo-ejemplo"


def crear(base: Path, hoy: date, de_nuevo: bool = False) -> Path:
    """Contesta su carpeta de trabajo. Si ya está armada se queda como va, salvo que se pida de nuevo."""
    trabajo = base / TRABAJO
    if not de_nuevo and _marca(trabajo).get("completa") and alta.ALTA.ruta(trabajo).exists():
        return trabajo
    quitar(base)
    for nombre in CARPETAS:
        if _es_un_resto(base / nombre):
            shutil.rmtree(base / nombre)
        if (base / nombre).exists():
            raise Falla(f"En {base.name} ya hay una carpeta “{nombre}” que no hizo Varemo: cámbiale el nombre.")
    for nombre in CARPETAS:
        escribir_json(base / nombre / MARCA, {"completa": False})
    with sin_esperar_al_disco():
        _armar(base, trabajo, hoy)
    if hay_persona():
        from papeles.revision.recibir import sellar_lo_que_trae

        sellar_lo_que_trae(trabajo)
    _poner_al_dia_el_programa(trabajo)
    escribir_json(trabajo / MARCA, {"completa": True})
    return trabajo


def quitar(base: Path) -> None:
    """Sólo lo que tiene su marca; la marca se va al final, para poder acabar si algo lo corta."""
    sellos.olvidar(base / TRABAJO)
    for nombre in CARPETAS:
        carpeta = base / nombre
        if carpeta.is_symlink() or not (carpeta / MARCA).is_file():
            continue
        for cosa in carpeta.iterdir():
            if cosa.name == MARCA:
                continue
            if cosa.is_dir() and not cosa.is_symlink():
                shutil.rmtree(cosa)
            else:
                cosa.unlink()
        (carpeta / MARCA).unlink()
        carpeta.rmdir()


def _es_un_resto(carpeta: Path) -> bool:
    """De una que se quitó: algo que seguía abierto escribió ahí después, o se cortó al último paso."""
    if carpeta.is_symlink() or not carpeta.is_dir() or alta.ALTA.ruta(carpeta).exists():
        return False
    return all(cosa.name == "_control" for cosa in carpeta.iterdir())


def _marca(carpeta: Path) -> dict[str, Any]:
    try:
        dicho = leer_json(carpeta / MARCA)
    except Falla:
        return {}
    return dicho if isinstance(dicho, dict) else {}


def _armar(base: Path, trabajo: Path, hoy: date) -> None:
    from auditorias.ejemplo import (
        asuntos,
        correcciones,
        desde_fuera,
        evidencia,
        observaciones,
        para_firmar,
        peticiones,
        progreso,
    )
    from auditorias.ejemplo.cedulas.caso import Caso
    from auditorias.ejemplo.fechas import Fechas
    from auditorias.ejemplo.libros import Libros
    from papeles.lista import programa

    caso = Caso(Libros(Fechas(hoy)))
    copias = base / COPIAS / caso.fechas.ejercicio
    _dar_de_alta(base, trabajo, caso.fechas.ejercicio)
    _dejar_documentos(trabajo, base / ORIGINALES, caso)
    progreso.dejar_papeles(trabajo, caso)
    progreso.decidir_visitas(trabajo, caso)
    programa.crear(trabajo, caso.fechas.ejercicio)
    asuntos.escribir_notas(trabajo, caso)
    asuntos.dejar_pendientes(trabajo, caso)
    peticiones.dejar_fechas(trabajo, caso)
    peticiones.dejar_peticiones(trabajo, caso)
    peticiones.pedir_al_equipo(trabajo, caso)
    progreso.anotar_lo_abierto(trabajo, caso.fechas.ejercicio)
    correcciones.dejar(trabajo, caso)
    evidencia.dejar(trabajo, caso)
    desde_fuera.dejar(trabajo, caso)
    observaciones.dejar(trabajo, caso.fechas)
    asuntos.dejar_preguntas(trabajo, caso, copias)
    _cuadrar_el_borrador(trabajo, base / ORIGINALES, caso)
    para_firmar.dejar_marcha(trabajo, caso, copias)
    para_firmar.dejar_auditable(trabajo, caso)
    para_firmar.dejar_abogados(trabajo, caso)
    para_firmar.dejar_lo_del_ano_pasado(trabajo, caso)
    para_firmar.dejar_revelaciones(trabajo, caso)
    para_firmar.dejar_contexto(trabajo, caso, base / ORIGINALES / "cliente" / "Contabilidad")


def _poner_al_dia_el_programa(trabajo: Path) -> None:
    """Quién aprobó cada papel se sabe hasta que está sellado."""
    from papeles.lista import programa

    programa.sincronizar(trabajo, alta.ejercicio_actual(trabajo))


def _dar_de_alta(base: Path, trabajo: Path, ejercicio: str) -> None:
    from auditorias.ejemplo.empresa import ENCARGADA, SOCIO

    # Con sus marcas desde el principio: nunca parece una auditoría de verdad.
    with alta.ALTA.cambiar(trabajo) as suya:
        suya.update(empresa=NOMBRE, ejemplo=True, prueba=True, despacho={"encargado": [ENCARGADA]})
    carpetas = {campo: base / ORIGINALES / campo for campo in alta.AJENAS}
    for carpeta in carpetas.values():
        carpeta.mkdir(parents=True)
    datos = {"empresa": NOMBRE, "ejercicio": ejercicio, "trabajo": str(trabajo)}
    hecha = alta.guardar(datos | {campo: str(carpeta) for campo, carpeta in carpetas.items()})
    if not hecha["guardado"]:
        raise Falla(" ".join(hecha["errores"].values()) or "No se pudo dar de alta el ejemplo.")
    saldos.anotar_anterior(trabajo, ejercicio, "despacho", "El legajo del año pasado", ENCARGADA)
    with alta.cambiar(trabajo) as suya:
        suya["ejercicios"][ejercicio]["socio_firma"] = {"persona_id": "titular", "nombre": SOCIO}


def _dejar_documentos(trabajo: Path, originales: Path, caso: Any) -> None:
    """En sus carpetas, con la fecha en que llegaron, y copiados como los de cualquier auditoría."""
    from auditorias.copias.espejo import espejo_de
    from auditorias.ejemplo.fechas import LLEGO

    d = caso.documentos
    de_antes = _segundos(caso.fechas.hace(LLEGO, 10))
    for campo, suyos in (
        ("cliente", d.del_cliente()),
        ("equipo", d.del_equipo()),
        ("legajo", d.del_legajo()),
    ):
        for ruta, dicho in suyos:
            lugar = originales / campo / ruta
            lugar.parent.mkdir(parents=True, exist_ok=True)
            lugar.write_bytes(dicho)
            hace = d.llegaron.get(lugar.name)
            cuando = _segundos(caso.fechas.hace(hace, 10)) if hace else de_antes
            os.utime(lugar, (cuando, cuando))
        espejo_de(trabajo, campo).poner_al_dia()


def _cuadrar_el_borrador(trabajo: Path, originales: Path, caso: Any) -> None:
    """Con los archivos que la empresa y el legajo ya tienen, como lo haría una persona."""
    from expediente import cuadre_final
    from firma.cuadre.cuadrar import Archivos, cuadrar

    d, del_cliente = caso.documentos, originales / "cliente" / "Contabilidad"
    archivos = Archivos(del_cliente / d.borrador, del_cliente / d.notas, originales / "legajo" / d.dictaminados)
    dicho = cuadrar(trabajo, caso.fechas.ejercicio, archivos)
    cuadre_final.guardar(trabajo, caso.fechas.ejercicio, {**dicho, "fecha": caso.fechas.hace(1, 13)})


def _segundos(cuando: str) -> float:
    return datetime.fromisoformat(cuando).timestamp()
