"""Lo que se ve del cuadre final: lo anotado, con lo que cambió desde entonces y lo que pesa hoy cada diferencia."""

from pathlib import Path
from typing import Any

from cimientos.candados import prendido
from cimientos.formato.moneda import EN_PALABRAS, PESOS
from dudas.cliente.palabras import enumerar, seguida, sin_punto
from equipo.entre_compus.papeles import las_demas
from expediente import cuadre_final
from expediente.dias import dia
from expediente.dinero import pesos
from expediente.un_pendiente import PASAN, cuanto_pesa
from firma.caso import Caso, Dicho, Frase, en_su_compu

CANDADO = "cuadre_final"
CERCA = 30
"""Cuántos días antes del informe ya se espera el borrador final."""
SUMAS = "NIA 330, párrafo 20, inciso a"
_ANTERIOR = "NIA 710, párrafo 7, inciso a"
_NO_SON_CIFRAS = ("sin_papel",)
_AQUI = "en “El cuadre final de los estados”"


def en_que_van(unidad: str | None) -> str:
    """“miles de dólares” son dólares."""
    return (unidad or EN_PALABRAS[PESOS]).rpartition(" de ")[2]


def _cuantos(n: int, uno: str, varios: str) -> list[str]:
    return [f"{n} {uno if n == 1 else varios}"] if n else []


def _cerca(caso: Caso) -> bool:
    informe = dia(caso.avance["fechas"].get("informe", {}).get("fecha"))
    return informe is not None and (informe - caso.hoy).days <= CERCA


def _aprobados_despues(caso: Caso, fecha: str) -> int:
    return sum(str((papel.get("aprobacion") or {}).get("fecha") or "") > fecha for papel in caso.papeles_de_todas)


def _pesa(una: dict[str, Any], por: int, materialidad: dict[str, Any]) -> dict[str, Any]:
    pesa = cuanto_pesa((una.get("diferencia") or 0) * por, materialidad)
    return {**una, "pesa": pesa} if pesa in PASAN else una


def _el_balance(balances: list[dict[str, Any]], ejercicio: str, unidad: str | None) -> str | None:
    if not balances:
        return None
    una = balances[0]
    de = f" de {int(ejercicio) - 1}" if una["columna"] == "anterior" else ""
    en = f", en {unidad}" if unidad else ""
    return Frase(
        f"el balance{de} del borrador final no cuadra: el activo suma {pesos(una['importe'])} y el pasivo y el "
        f"capital, {pesos(una['cifra'])}{en}; se corrige el borrador y se cuadra otra vez",
        f" {_AQUI}",
        f" ({SUMAS})",
    )


def _para_el_socio(diferencias: list[dict[str, Any]], fechado: bool) -> list[str]:
    """Lo demás que no cuadra informa: sólo el balance deja el informe sin fechar."""
    nuevos = [una for una in diferencias if una.get("nuevo")]
    sin_papel = [una for una in diferencias if una["tipo"] in _NO_SON_CIFRAS]
    balances = [una for una in diferencias if una["tipo"] == "balance"]
    demas = [una for una in diferencias if una not in nuevos and una not in sin_papel and una not in balances]
    partes = [
        *_cuantos(len(demas), "cifra no cuadra", "cifras no cuadran"),
        *_cuantos(len(sin_papel), "renglón no tiene papel", "renglones no tienen papel"),
        *_cuantos(
            len(nuevos),
            "renglón del año anterior no estaba en lo dictaminado",
            "renglones del año anterior no estaban en lo dictaminado",
        ),
    ]
    if not partes:
        return []
    norma = f"{SUMAS}; lo del año anterior, {_ANTERIOR}" if any(d["tipo"] == "anterior" for d in diferencias) else SUMAS
    ademas = "además del balance, " if balances else ""
    una = len(demas) + len(sin_papel) + len(nuevos) == 1
    resuelven = f"{'se resuelve' if una else 'se resuelven'} antes de firmar"
    quedaron = f"{'sigue' if una else 'siguen'} sin resolverse, con el informe ya fechado"
    return [
        Frase(
            f"en el cuadre final de los estados, {ademas}{enumerar(partes)}",
            f" ({'está' if una else 'están'} {_AQUI})",
            f": {quedaron if fechado else resuelven} ({norma})",
        )
    ]


def _no_cuadro(alla: dict[str, Any]) -> str:
    """Detiene la fecha como si se hubiera cuadrado aquí: aunque esa compu esté apagada, se cuadra otra vez en cualquiera."""
    no_cuadro = f"{alla['donde']}, el balance del borrador final no cuadró: se corrige el borrador y se cuadra otra vez"
    return Frase(no_cuadro, f" {_AQUI}", f" ({SUMAS})")


def _ya_cuadro(alla: dict[str, Any]) -> str:
    """El que aquí no cuadró ya no detiene la fecha, y quien firma sabe cuál borrador es."""
    return f"{alla['donde']}, el balance del borrador final ya cuadró, después del que no cuadraba: ése es el que se firma ({SUMAS})"


def se_aprobaron(n: int) -> str:
    return "se aprobó 1 papel" if n == 1 else f"se aprobaron {n} papeles"


def _los_de_despues(despues: int, fechado: bool) -> list[str]:
    luego = "no se ha cuadrado otra vez" if fechado else "se cuadra otra vez antes de firmar"
    return [f"después del cuadre final de los estados {se_aprobaron(despues)}: {luego} ({SUMAS})"] if despues else []


def _cuadra(suyo: dict[str, Any]) -> bool:
    """Hace falta el balance, sus sumas y algún renglón con su papel, y que nada del borrador quedara sin leer."""
    sumas, papeles = suyo["partes"]["sumas"], suyo["partes"]["papeles"]
    completas = sumas["completas"] and suyo["partes"].get("notas", {}).get("completas", True)
    return bool(sumas["balance"] and sumas["revisados"] and completas and papeles["revisados"])


def situacion_de(suyo: dict[str, Any]) -> str:
    if suyo["diferencias"]:
        return "con_diferencias"
    return "cuadra" if _cuadra(suyo) else "sin_revisar"


def texto_de(suyo: dict[str, Any], situacion: str) -> str:
    if situacion == "con_diferencias":
        n = len(suyo["diferencias"])
        return f"Se cuadró el borrador final: {'hay una cosa' if n == 1 else f'hay {n} cosas'} por resolver."
    partes = suyo["partes"]
    revisado = [
        *(["el balance"] if partes["sumas"]["balance"] else []),
        *_cuantos(partes["sumas"]["revisados"], "total con sus renglones", "totales con sus renglones"),
        *_cuantos(partes["papeles"]["revisados"], "renglón con su papel", "renglones con su papel"),
        *_cuantos(partes.get("notas", {}).get("revisados", 0), "renglón con su nota", "renglones con su nota"),
        *_cuantos(partes.get("anterior", {}).get("revisados", 0), "cifra del año anterior", "cifras del año anterior"),
    ]
    if situacion == "cuadra":
        a_mano = _cuantos(len(partes["papeles"]["a_mano"]), "renglón", "renglones")
        return f"Cuadra lo que se revisó: {enumerar(revisado)}." + "".join(
            f" Falta cotejar a mano {unos}." for unos in a_mano
        )
    lo_revisado = (
        f"Sólo se pudo revisar esto, y cuadra: {enumerar(revisado)}" if revisado else "No se pudo revisar ninguna cifra"
    )
    return f"{lo_revisado}; lo demás se coteja a mano."


def para_las_demas(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """Con cómo quedó: los documentos del cierre los escribe quien cierra el legajo."""
    suyo = cuadre_final.del_ejercicio(trabajo, ejercicio)
    if suyo is None:
        return None
    situacion = situacion_de(suyo)
    return {
        **(cuadre_final.para_las_demas(trabajo, ejercicio) or {}),
        "situacion": situacion,
        "texto": texto_de(suyo, situacion),
    }


def _el_de_otra(otras: list[dict[str, Any]], fecha: str, que: str) -> dict[str, Any] | None:
    """El último de la auditoría que dice eso, si se hizo en otra compu."""
    suyos = (
        {**alla, "donde": en_su_compu(otra)}
        for otra in otras
        if isinstance(alla := otra.get("cuadre"), dict) and alla.get(que) is not None and str(alla.get("fecha")) > fecha
    )
    return max(suyos, key=lambda uno: str(uno["fecha"]), default=None)


def del_ano_pasado(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """El que se cuadró aquí; None si después se cuadró otro en otra compu: con aquél salió el informe, y aquí no está."""
    antes = str(int(ejercicio) - 1)
    suyo = cuadre_final.del_ejercicio(trabajo, antes)
    return suyo if suyo and not _el_de_otra(las_demas(trabajo, antes), suyo["fecha"], "texto") else None


def ver(caso: Caso) -> Dicho:
    if not prendido(CANDADO):
        return Dicho()
    suyo = cuadre_final.del_ejercicio(caso.trabajo, caso.ejercicio)
    fecha = suyo["fecha"] if suyo else ""
    alla, balance = _el_de_otra(caso.las_demas, fecha, "texto"), _el_de_otra(caso.las_demas, fecha, "balance")
    no_cuadro = [_no_cuadro(balance)] if balance and not balance["balance"] else []
    # El que vale es el último, se haya cuadrado donde sea.
    como_va = (
        [f"del cuadre final, {alla['donde']}: {seguida(sin_punto(alla['texto']))} ({SUMAS})"]
        if alla and not no_cuadro
        else []
    )
    despues = _aprobados_despues(caso, alla["fecha"] if alla else fecha) if alla or suyo else 0
    datos: dict[str, Any] = {
        "ejercicio": caso.ejercicio,
        "anterior_guardado": del_ano_pasado(caso.trabajo, caso.ejercicio) is not None,
        "de_otra": alla,
        "despues": despues,
        "fechado": caso.fechado,
    }
    if suyo is None:
        cerca = _cerca(caso)
        como = "no se cuadró" if caso.fechado else "todavía no se cuadra"
        texto = f"El borrador final de los estados {como}."
        falta = f"el borrador final de los estados {como} con los papeles ({SUMAS})"
        datos |= {"situacion": "sin_cuadrar", "cerca": cerca, "texto": texto}
        if alla:
            return Dicho(datos, no_cuadro, [*como_va, *_los_de_despues(despues, caso.fechado)])
        return Dicho(datos, no_cuadro, [falta] if cerca else [])
    en = en_que_van(suyo["unidad"])
    en_otra = en != EN_PALABRAS[PESOS]
    diferencias = [_pesa(una, suyo["por"], {} if en_otra else caso.materialidad or {}) for una in suyo["diferencias"]]
    impide = _el_balance([una for una in diferencias if una["tipo"] == "balance"], caso.ejercicio, suyo["unidad"])
    ya_cuadro = [_ya_cuadro(balance)] if impide and balance and balance["balance"] else []
    if balance:
        impide = None
    situacion = situacion_de(suyo)
    datos |= {campo: suyo[campo] for campo in ("fecha", "unidad", "archivos", "fuera", "sin_leer", "partes")}
    datos |= {"situacion": situacion, "texto": texto_de(suyo, situacion)}
    datos |= {"impide": impide, "diferencias": diferencias}
    if en_otra and any(una.get("diferencia") for una in diferencias):
        datos["sin_leer"] = [
            *suyo["sin_leer"],
            f"las diferencias van en {en} y la materialidad, en pesos: se comparan con ella a mano, al tipo de cambio del corte",
        ]
    mas = [
        *(como_va if alla else _para_el_socio(diferencias, caso.fechado)),
        *ya_cuadro,
        *_los_de_despues(despues, caso.fechado),
    ]
    return Dicho(datos, [impide] if impide else no_cuadro, mas)
