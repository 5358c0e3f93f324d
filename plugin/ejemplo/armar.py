"""Arma la auditoría de ejemplo en una carpeta, y la quita."""

import os
import shutil
from datetime import date, datetime, time, timedelta
from pathlib import Path
from typing import Any

from ejemplo.empresa import AREAS, NOMBRE
from expediente import Falla, alta, avance
from expediente.archivos import agregar, escribir_json, leer_json

TRABAJO = "Auditoría de ejemplo"
ORIGINALES, COPIAS = f"{TRABAJO} (originales)", f"{TRABAJO} (espejos)"
CARPETAS = (TRABAJO, ORIGINALES, COPIAS)
MARCA = ".varemo-ejemplo"


def crear(base: Path, hoy: date, de_nuevo: bool = False) -> Path:
    """Contesta su carpeta de trabajo. Si ya está armada se queda como va, salvo que se pida de nuevo."""
    trabajo = base / TRABAJO
    if not de_nuevo and _marca(trabajo).get("completa") and alta.ALTA.ruta(trabajo).exists():
        return trabajo
    quitar(base)
    for nombre in CARPETAS:
        if (base / nombre).exists():
            raise Falla(f"En {base.name} ya hay una carpeta “{nombre}” que no hizo Varemo: cámbiale el nombre.")
    for nombre in CARPETAS:
        escribir_json(base / nombre / MARCA, {"completa": False})
    _armar(base, trabajo, hoy)
    escribir_json(trabajo / MARCA, {"completa": True})
    return trabajo


def quitar(base: Path) -> None:
    """Sólo lo que tiene su marca; la marca se va al final, para poder acabar si algo lo corta."""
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


def _marca(carpeta: Path) -> dict[str, Any]:
    try:
        dicho = leer_json(carpeta / MARCA)
    except Falla:
        return {}
    return dicho if isinstance(dicho, dict) else {}


def _armar(base: Path, trabajo: Path, hoy: date) -> None:
    from ejemplo import asuntos
    from ejemplo.cedulas.caso import Caso
    from ejemplo.fechas import Fechas
    from ejemplo.libros import Libros
    from papeles import programa

    caso = Caso(Libros(Fechas(hoy)))
    copias = base / COPIAS / caso.fechas.ejercicio
    _dar_de_alta(base, trabajo, caso.fechas.ejercicio)
    _dejar_documentos(base / ORIGINALES, copias, caso)
    _dejar_papeles(trabajo, caso)
    programa.crear(trabajo, caso.fechas.ejercicio)
    asuntos.escribir_notas(trabajo, caso)
    asuntos.dejar_pendientes(trabajo, caso)
    asuntos.dejar_correcciones(trabajo, caso)
    asuntos.dejar_preguntas(trabajo, caso, copias)


def _dar_de_alta(base: Path, trabajo: Path, ejercicio: str) -> None:
    from ejemplo.alcance import ENCARGADA, SOCIO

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
    with alta.cambiar(trabajo) as suya:
        suya["ejercicios"][ejercicio]["socio_firma"] = {"persona_id": "titular", "nombre": SOCIO}


def _dejar_documentos(originales: Path, copias: Path, caso: Any) -> None:
    d = caso.documentos
    for campo, suyos in (("cliente", d.del_cliente()), ("equipo", d.del_equipo()), ("legajo", d.del_legajo())):
        for ruta, dicho in suyos:
            for lugar in (originales / campo / ruta, copias / campo / "archivos" / ruta):
                lugar.parent.mkdir(parents=True, exist_ok=True)
                lugar.write_bytes(dicho)
                # Casi todo estaba desde el principio; esto llegó después de pedirlo.
                hace = 1 if lugar.name in (d.posteriores, d.carta, d.confirmacion) else 21
                llego = datetime.combine(caso.fechas.hoy - timedelta(days=hace), time(9)).timestamp()
                os.utime(lugar, (llego, llego))


def _dejar_papeles(trabajo: Path, caso: Any) -> None:
    from ejemplo.alcance import ENCARGADA, SOCIO, alcance
    from ejemplo.entregas import Entregas

    fechas, hechas = caso.fechas, Entregas(trabajo, caso)
    with avance.cambiar(trabajo, fechas.ejercicio) as del_ano:
        for clave, nombre in AREAS.items():
            avance.agregar_rubro(del_ano, clave, nombre)
        for papel in alcance(caso):
            campos = {**papel.campos, **(hechas.hacer(papel) if papel.hacer else {})}
            desde = campos.pop("desde", fechas.hace(papel.hace or 20, 11))
            if papel.estado == "revisado":
                quien = SOCIO if papel.rubro == "100" else ENCARGADA
                desde = fechas.hace(papel.hace - 1, 17)
                campos["aprobacion"] = {"quien": quien, "fecha": desde}
                aprobado = {"rubro": papel.rubro, "papel": papel.nombre, "corrida": campos["corrida"], "quien": quien}
                renglon = {"fecha": desde, "fecha_de": "compu", **aprobado, "pendientes": []}
                agregar(trabajo / "_control" / "aprobaciones.jsonl", renglon)
            if papel.nombre == "Corte de ventas":
                pausada = {"estado": "detenida", "vigilante": {"paro": True, "gastado": 412_000}}
                campos["corrida"] = hechas.corrida(papel, motivo=papel.campos["nota"], **pausada)[0]
            suyo = avance.agregar_papel(del_ano, papel.rubro, papel.nombre, estado=papel.estado, **campos)
            suyo["desde"] = desde
        del_ano["preparacion"] = {
            "estado": "lista",
            "inicio": fechas.hace(21, 10),
            "desde": fechas.hace(21, 13),
            "tardo_min": 148,
        }
        del_ano["visitas"] = _visitas(caso)


def _visitas(caso: Any) -> dict[str, Any]:
    """La que va ahora acaba en unos días."""
    fechas = caso.fechas
    pronto = (fechas.hoy + timedelta(days=12)).isoformat()
    preliminar = {"desde": f"{fechas.ano}-01", "hasta": f"{fechas.corte:%Y-%m}", "corte": fechas.corte.isoformat()}
    final = {"desde": f"{fechas.ano}-01", "hasta": f"{fechas.ano}-12", "cierre": f"{fechas.ano}-12-31"}
    if fechas.es_final:
        return {"decidida": {"final": {**final, "fecha": pronto}}, "abierta": "final"}
    final["desde"] = f"{fechas.corte + timedelta(days=1):%Y-%m}"
    return {
        "decidida": {
            "preliminar": {**preliminar, "fecha": pronto},
            "final": {**final, "fecha": f"{fechas.ano + 1}-02-20"},
            "papeles": [{"visita": "final", "rubro": "800", "papel": "Hechos posteriores"}],
        },
        "abierta": "preliminar",
    }
