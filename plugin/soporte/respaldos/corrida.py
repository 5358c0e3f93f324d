"""Lo que se le pide a los respaldos de esta compu: hacerlos, confirmarlos y decir cómo van."""

import errno
import gc
import os
from collections.abc import Callable
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.tiempos import ahora
from soporte.respaldos import guardado, hacer, lugar
from soporte.respaldos.hacer import Pedido, Respaldo, como_quedo, no_se_guardo, no_se_pudo
from soporte.respaldos.lugar import NoHay
from soporte.respaldos.memoria import Memoria, elegido
from soporte.respaldos.paciencia import NoContesta, con_paciencia
from soporte.respaldos.salida import NoSeGuardo

NO_SE_LEE = (
    "La carpeta de esta auditoría no se deja leer: revisa su disco y su permiso. Varemo lo intenta otra vez solo."
)
RAPIDO = 3.0
"""Lo que se le espera a una carpeta cuando alguien está mirando."""


def sin_estorbar() -> None:
    """Lo que la persona hace va primero."""
    if hasattr(os, "nice"):
        os.nice(10)
    # Nada de lo que se aparta aquí hace círculos, y buscarlos entre miles de archivos tarda.
    gc.disable()


def _hacerlo(trabajo: str, dicho: dict[str, Any], pedido: Pedido, va: Callable[[], None]) -> dict[str, Any]:
    # La que ya tiene un respaldo no es de prueba.
    if not dicho.get("hecho") and hacer.su_alta(trabajo).get("prueba"):
        return {"ok": False, "razon": "prueba"}
    try:
        este = Respaldo(trabajo, pedido, va)
    except NoHay as no:
        # El disco en que ya está el de hoy se puede desconectar.
        de_hoy = hacer.ya_salio(dicho) and str(Path(dicho["hecho"]["carpeta"]).parents[2]) == elegido()
        if no.razon != "sin_destino" or pedido.forzar or not de_hoy:
            raise
        return {"ok": True, "omitido": True, "nuevos": 0}
    if not hacer.toca(dicho, este.carpeta, este.cerradura, pedido.forzar):
        return {"ok": True, "omitido": True, "nuevos": 0}
    hecho = este.aparte(dicho) if pedido.armar_en else este.directo(dicho)
    return {"ok": True, **hecho} if pedido.armar_en else como_quedo(dicho, hecho)


def respaldar(trabajo: str, pedido: Pedido) -> dict[str, Any]:
    """El de una auditoría. Lo que le pase no detiene a las demás."""
    memoria = Memoria(trabajo)
    try:
        with memoria.cambiar() as dicho:
            try:
                resultado = con_paciencia(lambda va: _hacerlo(trabajo, dicho, pedido, va))
            except NoHay as no:
                resultado = no_se_pudo(dicho, no.razon, no.texto)
            except NoSeGuardo as error:
                texto = no_se_guardo(bool(elegido()))
                resultado = no_se_pudo(dicho, "sin_escribir", texto, f"{error.codigo} al guardar")
            except NoContesta:
                # El hilo que se quedó esperando ya no cambia lo que se recuerda.
                dicho = memoria.dicho = {**dicho}
                resultado = no_se_pudo(dicho, "sin_contestar", hacer.NO_CONTESTA, "ETIMEDOUT al respaldar")
            except Falla as falla:
                resultado = no_se_pudo(dicho, "sin_respaldar", str(falla))
            except OSError as error:
                codigo = errno.errorcode.get(error.errno or 0, "ERROR")
                resultado = no_se_pudo(dicho, "sin_leer", NO_SE_LEE, f"{codigo} al leer")
            if not resultado.get("omitido"):
                memoria.guardar()
    except Falla as ocupado:
        resultado = {"ok": False, "razon": "ocupado", "detalle": str(ocupado)}
    except OSError as error:
        # En el disco de la compu no cabe ni con qué empezar el suyo.
        resultado = {"ok": False, "razon": "sin_empezar", "detalle": errno.errorcode.get(error.errno or 0, "ERROR")}
    return {"trabajo": trabajo, **resultado}


def _confirmar(dicho: dict[str, Any], armado: dict[str, Any]) -> None:
    try:
        hacer.confirmar(dicho, armado)
    except NoSeGuardo as error:
        # Sin sus piezas parecería guardada, y no se podría regresar. Si no se dejó ver, puede estar entera.
        if error.codigo == "ENOENT":
            hecho = armado["hecho"]
            guardado.borrar(Path(hecho["carpeta"]), [guardado.de_instantanea(hecho["instantanea"])])
        raise


def entregado(trabajo: str, fallo: str) -> dict[str, Any]:
    """La aplicación ya puso en su lugar lo que se armó aparte, o no pudo."""
    memoria = Memoria(trabajo)
    with memoria.cambiar() as dicho:
        armado = dicho.get("pendiente")
        texto = no_se_guardo(bool(elegido()))
        if fallo or not armado:
            resultado = no_se_pudo(dicho, "sin_escribir", texto, fallo or "sin armar")
        else:
            try:
                con_paciencia(lambda va: _confirmar(dicho, armado))
                memoria.olvidar_listas(menos=armado["hecho"]["lista_de"])
                resultado = como_quedo(dicho, {"nuevos": armado["nuevos"]})
            except (NoSeGuardo, NoContesta) as error:
                codigo = getattr(error, "codigo", "ETIMEDOUT")
                resultado = no_se_pudo(dicho, "sin_escribir", texto, f"{codigo} al comprobar")
        memoria.guardar()
    return {"trabajo": trabajo, **resultado}


def _ya_no_esta(dicho: dict[str, Any]) -> bool:
    """Si su lugar no está o no contesta a tiempo, no se sabe: sigue lo último que se supo."""
    hecho = dicho["hecho"]
    try:
        return con_paciencia(lambda va: hacer.a_la_mano(hecho) and not hacer.sigue_ahi(hecho), RAPIDO)
    except (NoContesta, OSError):
        return False


def _ya_se_puede(falla: dict[str, Any], trabajo: str, onedrive: str) -> bool:
    """Lo que le faltaba a la compu ya está: la llave, el disco, el OneDrive o una carpeta elegida. El siguiente sí sale."""

    def hay(va: Callable[[], None]) -> bool:
        hacer.cerradura()
        lugar.para(trabajo, onedrive)
        return True

    try:
        return falla["razon"] in ("sin_destino", "sin_onedrive", "sin_despacho") and con_paciencia(hay, RAPIDO)
    except (NoContesta, NoHay, Falla, OSError):
        return False


def estado(trabajo: str, onedrive: str = "") -> dict[str, Any]:
    dicho = Memoria(trabajo).dicho
    uno: dict[str, Any] = {"trabajo": trabajo, "empresa": dicho.get("empresa") or Path(trabajo).name}
    try:
        suya = con_paciencia(lambda va: hacer.su_alta(trabajo), RAPIDO)
        uno["empresa"] = suya.get("empresa") or uno["empresa"]
        if suya.get("prueba"):
            return {**uno, "estado": "prueba"}
    except (NoContesta, NoHay):
        pass  # Lo que se sabe de ella es lo de su último respaldo.
    ultimo = dicho.get("ultimo")
    uno |= {campo: dicho[campo] for campo in ("ultimo", "simulacro") if dicho.get(campo)}
    if ultimo and not hacer.no_sirvio(dicho) and _ya_no_esta(dicho):
        uno["simulacro"] = {"fecha": ahora(), "ok": False, "razon": "sin_respaldo"}
    if not ultimo:
        try:
            hacer.cerradura()
        except NoHay as no:
            # No hace falta intentarlo para saberlo: si no, se le pediría una carpeta que no sirve de nada.
            return {**uno, "estado": "falta", "razon": no.razon, "texto": no.texto, "detalle": None}
    if (falla := dicho.get("falla")) and not _ya_se_puede(falla, trabajo, onedrive):
        return {**uno, "estado": "falta", **{campo: falla[campo] for campo in ("razon", "texto", "detalle")}}
    if not ultimo:
        return {**uno, "estado": "nunca"}
    return {**uno, "estado": "al_dia" if hacer.hace(ultimo["fecha"]) <= hacer.UN_DIA else "atrasado"}


def estados(trabajos: list[str], onedrive: str = "") -> list[dict[str, Any]]:
    """Todas a la vez: si el lugar del respaldo no contesta, se le espera una sola vez y no una por auditoría."""
    if not trabajos:
        return []
    with ThreadPoolExecutor(len(trabajos)) as hilos:
        return list(hilos.map(lambda trabajo: estado(trabajo, onedrive), trabajos))
