"""El legajo ya cerrado: se vigila, y lo que se le cambia lleva su razón, quién y cuándo.

Lo que se selló no se vuelve a escribir nunca: una versión nueva queda junto a la de antes.
"""

from collections.abc import Mapping
from pathlib import Path
from typing import Any

from cimientos.formato.documento import escribir, tal_cual
from cimientos.nube import acceso
from dudas.cliente.palabras import con_mayuscula, enumerar
from dudas.correcciones.concluir import sin_aplicar
from equipo.decisiones.registro import en_camino
from equipo.en_comun.carpeta import se_cerro_alla
from equipo.entre_compus.lugar import la_de
from equipo.entre_compus.papeles import las_demas
from expediente import Falla, avance, ficha
from expediente.archivos import CONTROL, leer, quitar
from expediente.archivos import escribir as escribir_entero
from expediente.dias import dia, larga
from expediente.legajo import Cambio, abiertos, cambios, por_copiar
from expediente.tiempos import ahora, en_texto
from firma.caso import en_su_compu
from firma.cierre.al_legajo import lo_contado, los_del_cierre
from firma.legajo.escrito import CIERRE
from firma.legajo.relevo import relevar
from firma.legajo.sellado import CAMBIOS, SELLADO, archivos, del_ano, en_curso, llegaron, revisar
from fuentes.ligas import indice
from fuentes.ligas.armar import armar
from papeles.hechura.entregas import ya_se_entrego

DESPUES = "Termínalo después; si esa compu ya no se usa, hay que quitarle el acceso."
QUE = {"cambio": "Se cambió", "falta": "Ya no está", "nuevo": "Se agregó"}


def _una_vez(despues: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """El índice lo escribe Varemo otra vez con cada cosa que llega: con cada cambio se dice una vez, como quedó."""
    from fuentes.ligas.en_excel import se_llama_asi

    def cual(una: dict[str, Any]) -> tuple[str, str] | None:
        suyo = una["que"] == "nuevo" and una.get("cambio") and se_llama_asi(Path(una["archivo"]))
        return (una["archivo"], una["cambio"]) if suyo else None

    quedan = {cual(una): una for una in sorted(despues, key=lambda una: una["sigue"])}
    return [una for una in despues if cual(una) is None or quedan[cual(una)] is una]


def _escribir_los_cambios(trabajo: Path, ejercicio: str) -> None:
    """Junto a lo sellado, para quien lo abra sin la aplicación. Falla con OSError si alguien lo tiene abierto."""
    suyo, casa = del_ano(trabajo, ejercicio), indice.casa(trabajo, ejercicio)
    despues = (suyo or {}).get("despues")
    if not suyo or not despues or not casa or not casa.is_dir():
        return
    pedidos = {uno["id"]: uno for uno in cambios(avance.leer(trabajo, ejercicio)["legajo"])}
    siguen = {una["archivo"] for una in despues if una["sigue"]}
    renglones = [
        "# Cambios después del cierre",
        "",
        "| Archivo | Qué pasó | Cuándo se vio | Qué se pidió cambiar | Razón | Quién |",
        "| --- | --- | --- | --- | --- | --- |",
    ]
    for una in _una_vez(despues):
        cambio, visto = pedidos.get(str(una.get("cambio"))), dia(una["visto"])
        pedido = (
            [tal_cual(cambio[cual]) for cual in ("que", "razon", "quien")]
            if cambio
            else ["Nada", "Nadie la dijo", "No se sabe"]
        )
        quedo = "ya no está" if una["que"] == "nuevo" else "volvió a estar como se selló"
        luego = "después cambió otra vez" if una["archivo"] in siguen else quedo
        que = QUE[una["que"]] + ("" if una["sigue"] else f"; {luego}")
        renglones.append(f"| {' | '.join([tal_cual(una['archivo']), que, larga(visto) if visto else '', *pedido])} |")
    empresa = suyo.get("empresa") or ficha.razon_social(trabajo)
    escribir(casa / CAMBIOS, "\n".join(renglones), f"{empresa} · Ejercicio {ejercicio}")
    with SELLADO.cambiar(trabajo) as dato:
        dato[ejercicio].pop("por_escribir", None)


def _ya_se_copio(trabajo: Path, ejercicio: str, dicho: dict[str, Any]) -> None:
    """El cambio terminado que ya llegó entero."""
    if any(dicho.get(falta) for falta in ("por_crear", "abiertos", "cambiando", "sin_leer", "sin_carpeta")):
        return
    with avance.cambiar(trabajo, ejercicio) as este:
        suyo = por_copiar(este["legajo"])
        if suyo and suyo["estado"] == "hecho":
            suyo["copiado"] = True
        # Las demás ya lo pueden saber, aunque aquí siga abierto otro.
        for uno in cambios(este["legajo"]):
            if uno["estado"] == "hecho":
                uno["en_otra"] = True


def por_poner(trabajo: Path, ejercicio: str) -> Path:
    """Donde se escribe su cierre: llega al legajo ya sellado, para que ahí no diga que se cerró si algo lo corta antes."""
    return Path(trabajo, CONTROL, f"{Path(CIERRE).stem} {ejercicio}.docx")


def poner_su_cierre(trabajo: Path, ejercicio: str, casa: Path) -> None:
    suyo, ruta = del_ano(trabajo, ejercicio), por_poner(trabajo, ejercicio)
    if suyo and casa.is_dir() and ruta.is_file():
        # El de un intento que no acabó no es el que se selló.
        if indice.huella(ruta) == suyo["archivos"].get(CIERRE):
            escribir_entero(casa / CIERRE, leer(ruta))
        quitar(ruta)


def se_cerro_en_otra(trabajo: Path, ejercicio: str) -> bool:
    """Ya llegó que se cerró, y aquí todavía no se junta."""
    suyo = acceso.leer()
    donde = la_de(trabajo, ejercicio, suyo) if suyo and suyo.compu else None
    return donde is not None and se_cerro_alla(donde)


def _los_de_antes(casa: Path, cambio: Cambio, suyo: dict[str, Any] | None) -> set[str]:
    """
    Lo que ya estaba al abrirlo, también lo que llegó con otro cambio: nada de eso se vuelve a escribir. Si se sabe cuáles se sellaron,
    el índice y el programa que van junto a ellos sí: otros con cada cambio sólo confunden.
    """
    from fuentes.ligas.en_excel import sin_tocar

    abrio = cambio.get("desde") or cambio["fecha"]
    estaban = {relativa: ruta for relativa, ruta in archivos(casa) if en_texto(ruta.stat().st_mtime) < abrio}
    return {relativa for relativa, ruta in estaban.items() if not suyo or "/" in relativa or not sin_tocar(ruta)}


def al_dia(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    legajo = avance.leer(trabajo, ejercicio)["legajo"]
    if not legajo.get("cerrado"):
        if se_cerro_en_otra(trabajo, ejercicio):
            # A lo que allá se selló no se le escribe: en un momento se sabe aquí.
            return {"estado": "al_dia", "cambiando": [CIERRE], "ligas": {"pide": False, "pendientes": 0}}
        return armar(trabajo, ejercicio, ademas=los_del_cierre)
    relevar(trabajo, ejercicio)
    suyo, casa = del_ano(trabajo, ejercicio), indice.casa(trabajo, ejercicio)
    if casa:
        poner_su_cierre(trabajo, ejercicio, casa)
    dicho: dict[str, Any] = {"ligas": {"pide": False, "pendientes": 0}}
    copia = por_copiar(legajo)
    if copia and casa and not casa.is_dir():
        # OneDrive puede estar cerrado, o alguien se la llevó: lo que cambió espera a que regrese.
        copia, dicho["sin_leer"] = None, [casa.name]
    if copia:
        sellados = {*(suyo["archivos"] if suyo else ()), *(_los_de_antes(casa, copia, suyo) if casa else ())}
        # Aunque OneDrive lo trajera otra vez, con otra fecha.
        sellados |= {una for una in llegaron(suyo or {}, en_curso(legajo)) if "/" in una}
        dicho = armar(trabajo, ejercicio, sellados, lo_contado)
    hoy = revisar(trabajo, ejercicio)
    if copia:
        _ya_se_copio(trabajo, ejercicio, dicho)
    if (del_ano(trabajo, ejercicio) or {}).get("por_escribir"):
        try:
            _escribir_los_cambios(trabajo, ejercicio)
        except OSError:
            dicho["abiertos"] = [*dicho.get("abiertos", []), CAMBIOS]
    return {**dicho, "estado": "cerrado", "cambiados": hoy}


def _sin_aprobar(trabajo: Path, papel: Mapping[str, Any], abrio: str) -> bool:
    """Se hizo o se corrigió con el cambio ya abierto, aunque ahora espere un dato. El que estaba así al cerrar se queda así."""
    if papel.get("estado") == "revisado" or str(papel.get("desde")) <= abrio:
        return False
    return papel.get("estado") not in avance.POR_HACER or ya_se_entrego(trabajo, papel)


def _sin_aplicar(suyos: list[dict[str, Any]], abrio: str) -> str:
    """Lo que alguien decidió con el cambio ya abierto, en una frase. Lo de antes se quedó así."""
    return enumerar([f"“{uno['que']}”" for uno in suyos if str(uno.get("fecha")) > abrio], 3)


def terminar(trabajo: Path, ejercicio: str, cual: str, quien: str) -> Cambio:
    with avance.cambiar(trabajo, ejercicio) as este:
        suyo = next((uno for uno in abiertos(este["legajo"]) if uno["id"] == cual), None)
        if suyo is None:
            raise Falla(f"El cambio {cual} no está abierto.")
        # Ya cerrado otra vez, nadie lo podría aprobar: tampoco en las demás compus.
        abrio, otras = suyo.get("desde") or suyo["fecha"], las_demas(trabajo, ejercicio)
        de_otras = ({**papel, "va_en_otra": True} for otra in otras for papel in otra.get("papeles") or [])
        sin_ver = [papel for papel in este["papeles"] if _sin_aprobar(trabajo, papel, abrio)]
        sin_ver += [papel for papel in de_otras if _sin_aprobar(trabajo, papel, suyo["fecha"])]
        if faltan := [f"“{papel['nombre']}”" for papel in sin_ver]:
            raise Falla(
                f"Todavía no se aprueba lo que se cambió: {enumerar(faltan)}. Termínalo cuando una persona lo apruebe."
            )
        if dichas := _sin_aplicar(sin_aplicar(trabajo, ejercicio), abrio):
            raise Falla(f"Todavía no se aplica lo que se decidió de {dichas}. Aplícalo, anótalo y luego termínalo.")
        for otra in otras:
            if dichas := _sin_aplicar(otra.get("sin_aplicar") or [], suyo["fecha"]):
                donde = con_mayuscula(en_su_compu(otra))
                raise Falla(
                    f"{donde} todavía no se aplica lo que se decidió de {dichas}: lo hace su asistente. {DESPUES}"
                )
        for una, otra in en_camino(trabajo, ejercicio, otras):
            # Una plática no decide nada.
            if una["eleccion"] != "platica" and str(una["fecha"]) > suyo["fecha"]:
                donde, que = con_mayuscula(en_su_compu(otra)), f"lo que se decidió de “{una['titulo']}”"
                raise Falla(f"{donde} todavía no se recibe {que}: llega en cuanto ahí se abre Varemo. {DESPUES}")
        suyo.update(estado="hecho", termino=quien, hasta=ahora())
        return suyo
