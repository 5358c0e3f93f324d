"""Los saldos iniciales de una primera auditoría: sin lo que concluye su papel no se fecha (NIA 510)."""

from pathlib import Path
from typing import Any

from equipo.entre_compus.papeles import como_van
from expediente import alta, avance, saldos
from expediente.de_un_papel import el_papel
from firma.caso import Caso, Dicho, falta_anotar, quien_lo_aprueba

NIA = "NIA 510"
# Lo que concluyó su papel y lo que eso le hace a la opinión.
EFECTOS = {
    "bien": (
        "hay evidencia de que no traen incorrecciones materiales y de que las políticas son las mismas; no cambian la opinión",
        "párrafos 6 y 8",
    ),
    "sin_evidencia": (
        "sin evidencia suficiente, la opinión va con salvedades; si la ley lo permite, sólo sobre resultados y flujos",
        "párrafo 10 y A8",
    ),
    "incorreccion": (
        "traen una incorrección material sin corregir o mal revelada; la opinión va con salvedades o es adversa",
        "párrafo 11",
    ),
    "politicas": (
        "las políticas no son las mismas, o su cambio no está bien registrado y revelado; la opinión va con salvedades o es adversa",
        "párrafo 12",
    ),
}
INCORRECCIONES = {
    "incorreccion": "hay una incorrección material sin corregir o mal revelada",
    "politicas": "las políticas no son las mismas, o su cambio no está bien registrado y revelado",
}


def _carpetas(caso: Caso) -> dict[str, Any]:
    return caso.del_alta["carpetas"]


def hay_de_antes(caso: Caso) -> bool:
    """Con el legajo del año pasado, o con sus papeles aquí mismo, ésta no es la primera."""
    return bool(_carpetas(caso).get("legajo")) or se_llevo_aqui(caso.trabajo, str(int(caso.ejercicio) - 1))


def se_llevo_aqui(trabajo: Path, ejercicio: str) -> bool:
    """Con algún papel hecho: del que se abrió por error, o no se hizo, no se sabe quién lo auditó."""
    suyos = avance.leer(trabajo, ejercicio)["papeles"] if ejercicio in alta.leer(trabajo)["ejercicios"] else []
    return any(uno.get("estado") in ("listo", "revisado") for uno in como_van(trabajo, ejercicio, suyos))


def _sin_saber(caso: Caso, antes: int) -> Dicho:
    # Basta que una de sus compus lo tenga: quien se une a la auditoría no siempre da de alta el legajo.
    if not _carpetas(caso) or hay_de_antes(caso) or any(otra.get("hay_de_antes") for otra in caso.las_demas):
        return Dicho()
    return Dicho(
        impide=[
            f"puede ser la primera auditoría de la empresa: al darla de alta no se dio el legajo de {antes}. Falta que se diga quién"
            f" auditó {antes}; si fue otro despacho o nadie, lleva su papel de saldos iniciales, y sin su conclusión no se fecha"
            f" ({NIA}, párrafos 4 y 6)"
        ]
    )


def _concluidos(concluye: str, audito: str, antes: int, papel: dict[str, Any], fechado: bool) -> Dicho:
    que, parrafo = EFECTOS[concluye]
    if audito == "nadie":
        como, informe = (
            "no se auditó",
            f"El informe {'tenía que decir' if fechado else 'dirá'} que las cifras de {antes} no están auditadas (NIA 710, párrafo 14)",
        )
    else:
        como = "lo auditó otro despacho"
        informe = "Si el informe lo menciona, dice qué opinión dio y de qué fecha (NIA 710, párrafo 13)"
    aprobo = (papel.get("aprobacion") or {}).get("quien") or "una persona del equipo"
    return Dicho(
        mas=[
            f"los saldos iniciales (primera auditoría; {antes} {como}): {que} ({NIA}, {parrafo}). {informe}. Su papel lo aprobó {aprobo}"
        ],
        incorrecciones=[f"en los saldos iniciales, {INCORRECCIONES[concluye]}"] if concluye in INCORRECCIONES else [],
    )


def ver(caso: Caso) -> Dicho:
    suyo, antes = saldos.del_ano(caso.trabajo, caso.ejercicio), int(caso.ejercicio) - 1
    anterior = suyo.get("anterior") or {}
    audito = anterior.get("audito")
    if audito is None:
        return _sin_saber(caso, antes)
    if audito == "despacho":
        return Dicho()
    if audito == "nueva":
        return Dicho(
            mas=[
                f"la empresa empezó en {caso.ejercicio} ({anterior['fuente']}): no trae saldos iniciales ({NIA}, párrafo 4)"
            ]
        )
    papel = el_papel(caso.papeles_de_todas, saldos.SE_LLAMA)
    if papel is None:
        nombre = f", {anterior['nombre']}" if anterior.get("nombre") else ""
        como = "no se auditó" if audito == "nadie" else f"lo auditó otro despacho{nombre}"
        return Dicho(
            impide=[
                f"es la primera auditoría de la empresa ({antes} {como}) y falta que entre su papel de saldos iniciales, con la evidencia"
                f" de que no traen incorrecciones materiales y de que las políticas son las mismas ({NIA}, párrafos 6 y 8)"
            ]
        )
    nombre = papel["nombre"]
    if papel.get("estado") != "revisado":
        falta = caso.o_que_llegue(papel, f"su papel, “{nombre}”, todavía no lo aprueba {quien_lo_aprueba(papel)}")
        return Dicho(
            impide=[f"falta la conclusión sobre los saldos iniciales: {falta} ({NIA}, párrafo 6)"],
            en="papeles",
            incorrecciones=None,
        )
    dicha = caso.anotado_de(papel, suyo.get("conclusion"), "saldos")
    if not dicha:
        falta = falta_anotar(papel, f"lo que concluyó “{nombre}” sobre los saldos iniciales")
        donde = None if papel.get("va_en_otra") else "anotar"
        return Dicho(impide=[f"{falta} ({NIA}, párrafo 6)"], en=donde, incorrecciones=None)
    return _concluidos(dicha["concluye"], audito, antes, papel, caso.fechado)
