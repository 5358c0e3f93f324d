"""Arma la auditoría de ejemplo en una carpeta, y la quita."""

import os
import shutil
from datetime import date, datetime, time, timedelta
from pathlib import Path
from typing import Any

from ejemplo.empresa import AREAS, NOMBRE
from expediente import Falla, alta, avance, saldos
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
    _dejar_documentos(trabajo, base / ORIGINALES, caso)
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
    saldos.anotar_anterior(trabajo, ejercicio, "despacho", "El legajo del año pasado", ENCARGADA)
    with alta.cambiar(trabajo) as suya:
        suya["ejercicios"][ejercicio]["socio_firma"] = {"persona_id": "titular", "nombre": SOCIO}


def _dejar_documentos(trabajo: Path, originales: Path, caso: Any) -> None:
    """En sus carpetas, con la fecha en que llegaron, y copiados como los de cualquier auditoría."""
    from espejos.espejo import espejo_de

    d = caso.documentos
    de_antes, hace_poco = (_segundos(caso.fechas.hace(dias)) for dias in (28, 2))
    llego = dict.fromkeys((d.posteriores, d.carta), hace_poco)
    for campo, suyos in (("cliente", d.del_cliente()), ("equipo", d.del_equipo()), ("legajo", d.del_legajo())):
        for ruta, dicho in suyos:
            lugar = originales / campo / ruta
            lugar.parent.mkdir(parents=True, exist_ok=True)
            lugar.write_bytes(dicho)
            cuando = llego.get(lugar.name, de_antes)
            os.utime(lugar, (cuando, cuando))
        espejo_de(trabajo, campo).poner_al_dia()


def _segundos(cuando: str) -> float:
    return datetime.fromisoformat(cuando).timestamp()


def _dejar_papeles(trabajo: Path, caso: Any) -> None:
    from ejemplo.alcance import ENCARGADA, SOCIO, alcance
    from ejemplo.entregas import Entregas
    from papeles import programa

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
    _decidir_visitas(trabajo, caso)
    programa.crear(trabajo, fechas.ejercicio)


def _decidir_visitas(trabajo: Path, caso: Any) -> None:
    """La que va ahora acaba en unos días."""
    from ejemplo.alcance import ENCARGADA
    from expediente import visitas

    fechas = caso.fechas
    pronto = (fechas.hoy + timedelta(days=12)).isoformat()
    ano, hasta = fechas.ano, f"{fechas.corte:%Y-%m}"
    final = {"desde": f"{ano}-01", "hasta": f"{ano}-12", "cierre": f"{ano}-12-31", "fecha": pronto}
    plan: dict[str, Any] = {"final": final}
    if not fechas.es_final:
        corte = fechas.corte.isoformat()
        plan["preliminar"] = {"desde": f"{ano}-01", "hasta": hasta, "corte": corte, "fecha": pronto}
        final.update(desde=f"{ano}-{fechas.corte.month + 1:02d}", fecha=f"{ano + 1}-02-20")
        razon = "Se revisan hasta el día del informe."
        plan["papeles"] = [{"rubro": "800", "papel": "Hechos posteriores", "visita": "final", "razon": razon}]
    visitas.recomendar(trabajo, fechas.ejercicio, plan)
    visitas.decidir(trabajo, fechas.ejercicio, None, ENCARGADA)
    with avance.cambiar(trabajo, fechas.ejercicio) as del_ano:
        suyas = del_ano["visitas"]
        suyas["recomendada"]["fecha"] = fechas.hace(21, 12)
        suyas["decidida"]["fecha"] = suyas["abierta_desde"] = fechas.hace(20, 12)
