"""La empresa de prueba y su único papel: con él se ve que en esta compu un papel entra, corre y se entrega."""

import os
from contextlib import suppress
from datetime import date, datetime
from pathlib import Path
from typing import Any

from expediente import Falla, alcance, alta, avance
from expediente.archivos import escribir
from expediente.papel import Papel
from expediente.tiempos import ahora
from papeles.hechura import corridas, entregas

NOMBRE = "Empresa de prueba"
RUBRO = "500"
AREA = "Efectivo en caja y bancos"
PAPEL = "Arqueo de prueba"
PIDE = (
    "Es un papel chiquito para probar esta compu, en cuatro pasos: 1) lee “Arqueo de caja.csv”; "
    "2) lee “Saldo en libros.csv”; 3) suma el arqueo y compáralo con el saldo; 4) escribe el papel, de "
    "una sola hoja, con su nota de revisión. No busques nada más."
)
# El arqueo suma lo mismo que sus libros.
DEL_CLIENTE = {
    "Arqueo de caja.csv": "Denominación,Piezas\n500,4\n200,6\n100,5\n50,8\n20,10\n10,20\n",
    "Saldo en libros.csv": "Cuenta,Saldo al día del arqueo\nCaja chica,4500.00\n",
}
NADIE_LO_REVISO = "Se comprobó que se entregó y que abre. Es de prueba: nadie revisó sus cifras."
CORTES = 3
LO_MAS = 10
"""Las veces que se corta, y los minutos que corre, antes de decir que aquí no termina: suele tardar 2."""


def crear(base: Path) -> Path:
    """Contesta su carpeta de trabajo. Si algo la cortó a la mitad, la termina de armar."""
    trabajo = base / NOMBRE
    if alta.ALTA.ruta(trabajo).exists():
        if not _es_de_prueba(trabajo):
            raise Falla(f"En {base.name} ya hay una auditoría que se llama “{NOMBRE}”: cámbiale el nombre.")
    else:
        # Con su marca desde el principio: nunca parece una auditoría de verdad.
        trabajo.mkdir(parents=True, exist_ok=True)
        with alta.ALTA.cambiar(trabajo) as suya:
            suya.update(empresa=NOMBRE, prueba=True)
    _poner_carpetas(base, trabajo)
    _poner_papel(trabajo)
    return trabajo


def _es_de_prueba(trabajo: Path) -> bool:
    suya = alta.leer(trabajo)
    return suya.get("prueba") is True and not suya.get("ejemplo")


def _poner_carpetas(base: Path, trabajo: Path) -> None:
    from auditorias.copias.espejo import espejo_de

    originales = {campo: base / f"{NOMBRE} (originales)" / campo for campo in ("cliente", "equipo")}
    for carpeta in originales.values():
        carpeta.mkdir(parents=True, exist_ok=True)
    for nombre, dicho in DEL_CLIENTE.items():
        if not (originales["cliente"] / nombre).exists():
            escribir(originales["cliente"] / nombre, dicho.encode())
    if not alta.leer(trabajo)["ejercicios"]:
        datos = {"empresa": NOMBRE, "ejercicio": str(date.today().year), "trabajo": str(trabajo)}
        hecha = alta.guardar(datos | {campo: str(carpeta) for campo, carpeta in originales.items()})
        if not hecha["guardado"]:
            raise Falla(" ".join(hecha["errores"].values()) or "No se pudo crear la empresa de prueba.")
    espejo_de(trabajo, "cliente").poner_al_dia()


def _su_ano(trabajo: Path) -> str:
    """Con el que se armó: quien practica le pudo empezar otro."""
    return min(alta.leer(trabajo)["ejercicios"] or [alta.ejercicio_actual(trabajo)])


def _poner_papel(trabajo: Path) -> None:
    with avance.cambiar(trabajo, _su_ano(trabajo)) as del_ano:
        if avance.buscar(del_ano, RUBRO, PAPEL):
            return
        avance.agregar_rubro(del_ano, RUBRO, AREA)
        papel: Papel = {"rubro": RUBRO, "nombre": PAPEL, "estado": "pendiente", "pide": PIDE}
        avance.poner_estado(papel, "pendiente")
        del_ano["papeles"].append(papel)
        del_ano["preparacion"] = {"estado": "lista"}


def _exigir(carpeta: Path) -> tuple[Path, str]:
    trabajo = alta.auditoria_de(carpeta)
    if not _es_de_prueba(trabajo):
        raise Falla("El papel de prueba sólo se hace en la empresa de prueba.")
    return trabajo, _su_ano(trabajo)


def lanzar(carpeta: Path) -> dict[str, Any]:
    """Lo pone en la fila. Uno que ya se hizo se hace otra vez."""
    from fila.turnos.lanzar import lanzar_papel

    trabajo, ejercicio = _exigir(carpeta)
    _poner_papel(trabajo)
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        papel = avance.el_papel(del_ano, RUBRO, PAPEL)
        if papel["estado"] not in alcance.HACIENDOSE:
            avance.poner_estado(papel, "pendiente")
    os.environ["VAREMO_MODELO"] = "haiku"
    return lanzar_papel(trabajo, PAPEL, RUBRO, ejercicio=ejercicio, esfuerzo="medium", a_mano=True)


def ver(carpeta: Path) -> dict[str, Any]:
    trabajo, ejercicio = _exigir(carpeta)
    papel = avance.buscar(avance.leer(trabajo, ejercicio), RUBRO, PAPEL)
    if papel and papel["estado"] == "por_calificar":
        papel = _comprobar(trabajo, ejercicio, papel)
    elif papel and papel["estado"] in alcance.HACIENDOSE and _ya_no_termina(trabajo, ejercicio):
        papel = avance.buscar(avance.leer(trabajo, ejercicio), RUBRO, PAPEL)
    suya = papel.get("corrida") if papel else None
    corrida = corridas.leer(trabajo, suya) if suya else {}
    return {"ok": True, "estado": _en_que_va(papel, corrida), "minutos": _minutos(corrida)}


def _ya_no_termina(trabajo: Path, ejercicio: str) -> bool:
    """Si se corta una y otra vez, o nunca contesta, en esta compu no funciona: se para y se dice."""
    from fila.turnos import entradas, procesos

    entrada = entradas.leer(entradas.llave_de(trabajo, ejercicio, RUBRO, PAPEL))
    if entrada is None:
        return False
    se_corta = entrada.get("cortes", 0) >= CORTES and (entrada.get("volvio") or {}).get("por") == "corte"
    empezo = _minutos({"inicio": entrada.get("inicio"), "fin": ahora()}) if entrada["estado"] == "corriendo" else None
    if not se_corta and (empezo or 0) < LO_MAS:
        return False
    with entradas.acomodar():
        paro = procesos.detener(entrada, "No terminó.")
    if paro:
        corridas.anotar(trabajo, entrada["id"], no_termino=True)
    return paro


def _comprobar(trabajo: Path, ejercicio: str, papel: Papel) -> Papel:
    """Su asistente puede no estar abierto: aquí basta con que el papel haya llegado."""
    from expediente.calificacion import calificar

    if entregas.papel_de(trabajo, papel.get("corrida")):
        dicho = {"resultado": "limpio", "por": "programa", "nota": NADIE_LO_REVISO}
        # Mientras tanto, pudo calificarlo su asistente.
        with suppress(Falla):
            return calificar(trabajo, ejercicio, RUBRO, PAPEL, dicho)
    return papel


def _en_que_va(papel: Papel | None, corrida: dict[str, Any]) -> str:
    estado = papel["estado"] if papel else "pendiente"
    no_termino = corrida.get("estado") == "error" or corrida.get("no_termino")
    if estado == "pendiente" and no_termino or estado in ("espera", "por_instruir"):
        return "error"
    return "listo" if estado == "por_corregir" else str(estado)


def _minutos(corrida: dict[str, Any]) -> float | None:
    try:
        desde, hasta = (datetime.fromisoformat(corrida[c].replace("Z", "+00:00")) for c in ("inicio", "fin"))
    except (KeyError, AttributeError, ValueError):
        return None
    return round((hasta - desde).total_seconds() / 60, 1)
