"""En qué queda una corrección cuando la platica quien la pidió, y lo que después se anota de ella."""

from pathlib import Path
from typing import Any

from dudas.correcciones.anotar import al_entrar
from expediente import Falla, avance, platicas, solicitudes
from expediente.correcciones import (
    CORRECCIONES,
    DE_LA_PERSONA,
    ESPERA_PRUEBA,
    SE_APLICAN,
    dicho,
    fundamento_de,
    quedar,
    quien_de,
    razon_de,
)
from expediente.tiempos import ahora


def _la_de_un_ano_abierto(trabajo: Path, id: str) -> dict[str, Any]:
    """Con el legajo de su año cerrado sólo se puede retirar: nada de lo que se decida se podría aplicar."""
    una: dict[str, Any] = next((una for una in CORRECCIONES.todas(trabajo) if una["id"] == id), {})
    if una:
        avance.exigir_abierto(avance.leer(trabajo, str(una.get("ejercicio"))))
    return una


def con_fundamento(trabajo: Path, id: str, dado: Any, *, una_persona: bool) -> dict[str, Any]:
    """Lo confirma una persona; lo que manda el cliente para probarlo, el asistente."""
    suyo = fundamento_de(dado, quien_de(dado))
    estados = (*DE_LA_PERSONA, ESPERA_PRUEBA) if una_persona else (ESPERA_PRUEBA,)
    una = _la_de_un_ano_abierto(trabajo, id)
    # Lo que mandó el cliente para dejar fuera un papel lo lee el socio junto a la razón de quien lo pidió.
    llego = una.get("saca") and not una_persona
    queda = {"estado": "espera_socio", "prueba": suyo} if llego else al_entrar(una, suyo)
    return quedar(trabajo, id, estados, queda, dicho(dado, "vio"))


def cambiar(trabajo: Path, id: str, dado: Any) -> dict[str, Any]:
    """Ahora pide otra cosa, que se revisa como nueva."""
    quien, texto = quien_de(dado), dicho(dado, "texto")
    if not texto:
        raise Falla("Falta lo que pides ahora.")
    queda = {"estado": "cambiada", "cambiada": {"quien": quien, "texto": texto, "fecha": ahora()}}
    _la_de_un_ano_abierto(trabajo, id)
    return quedar(trabajo, id, DE_LA_PERSONA, queda, dicho(dado, "vio"))


def _lo_que_no_lo_decia(trabajo: Path, id: str) -> dict[str, Any]:
    """Lo que trajo al platicarla y el asistente abrió: quien decide sabe que ya se vio."""
    dichos = (platicas.de_la_correccion(trabajo, id) or {}).get("intentos")
    campos = ("fuente", "no_dice")
    intentos = [{campo: dicho(uno, campo) for campo in campos} for uno in dichos or [] if isinstance(uno, dict)]
    return {"intentos": suyos} if (suyos := [uno for uno in intentos if all(uno.values())]) else {}


def insistir(trabajo: Path, id: str, dado: Any) -> dict[str, Any]:
    quien = quien_de(dado)
    razon = razon_de(
        dado,
        "Escribe tu razón: qué sabes que no dice la evidencia. Sin fundamento no se aplica: lo decide el "
        "socio, con tu razón a la vista.",
    )
    insiste = {"quien": quien, "razon": razon, "fecha": ahora()}
    queda = {"estado": "espera_socio", "insiste": insiste, **_lo_que_no_lo_decia(trabajo, id)}
    _la_de_un_ano_abierto(trabajo, id)
    return quedar(trabajo, id, DE_LA_PERSONA, queda, dicho(dado, "vio"))


def por_aplicar(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """
    Lo que ya entró; lo que alguien cambió por otra cosa y nadie ha revisado, y aquello cuya prueba ya mandó el cliente. Lo de un
    pendiente se aplica con él.
    """
    llegaron = {una["id"] for una in solicitudes.leer(trabajo, ejercicio)["solicitudes"] if una["estado"] == "recibida"}

    def falta(una: dict[str, Any]) -> bool:
        otra_cosa = una.get("estado") == "cambiada" and una.get("origen") != "pendiente" and "revisada" not in una
        con_prueba = una.get("estado") == ESPERA_PRUEBA and (una.get("pedido") or {}).get("solicitud") in llegaron
        return otra_cosa or con_prueba or una.get("estado") in SE_APLICAN

    return [una for una in CORRECCIONES.todas(trabajo) if str(una.get("ejercicio")) == ejercicio and falta(una)]


def aplicar(trabajo: Path, id: str, como: str) -> dict[str, Any]:
    with CORRECCIONES.cambiar(trabajo) as dato:
        una = CORRECCIONES.la(dato, id)
        if una.get("estado") == "cambiada":
            # Lo que ahora pide ya es otra corrección, o ya se hizo: ésta se queda como la cambió.
            una["revisada"] = {"fecha": ahora(), "como": como}
            return una
    return quedar(trabajo, id, SE_APLICAN, {"estado": "aplicada", "aplicada": {"fecha": ahora(), "como": como}})


def desenlace(trabajo: Path, id: str, de_quien: str, nota: str, evidencia: str) -> dict[str, Any]:
    """La evidencia dijo después quién tenía razón."""
    if de_quien not in ("persona", "aviso"):
        raise Falla("La razón es de “persona” o de “aviso”.")
    with CORRECCIONES.cambiar(trabajo) as dato:
        correccion = CORRECCIONES.la(dato, id)
        correccion["desenlace"] = {
            "razon_de": de_quien,
            "nota": nota,
            "evidencia": evidencia,
            "fecha": ahora(),
        }
    return correccion
