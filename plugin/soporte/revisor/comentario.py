"""Un comentario, tal como saldría, o lo que hay que quitarle. Lo que agrega la aplicación se limpia sin preguntar."""

from pathlib import Path
from typing import Any

from expediente.campos import sin_escondidas
from expediente.nombres import sin_sociedad
from soporte.revisor.de_programa import el_programa, nombres_propios, reconocer, sin_lo_de_otros
from soporte.revisor.hallar import Hallazgo, hallar
from soporte.revisor.imagen import leer
from soporte.revisor.nombres import Nombre

LARGO = 300


def _por_quitar(hallados: list[Hallazgo], donde: str) -> list[dict[str, str]]:
    return [{"que": uno.que[:LARGO], "donde": donde, "porque": uno.porque} for uno in hallados]


def _una_vez(hallados: list[Hallazgo]) -> list[Hallazgo]:
    """De una imagen se lee lo mismo varias veces, entero y en pedazos: «Ejemplo, S.A.» ya va en «Grupo Ejemplo»."""
    quedan: dict[str, Hallazgo] = {}
    for uno in sorted(hallados, key=lambda uno: -len(sin_sociedad(uno.que))):
        dice = f" {sin_sociedad(uno.que)} "
        if not any(dice in otro for otro in quedan):
            quedan[dice] = uno
    return [uno for uno in hallados if uno in quedan.values()]


DEL_ASISTENTE = "El asistente encontró una falla de Varemo"
LIBRES = ("motivo", "mensaje")
"""Los datos que pueden citar lo que contestó un programa."""


def solo_lo_tecnico(dicho: dict[str, Any]) -> dict[str, Any]:
    """
    De un diagnóstico ya sin los renglones que nombran a alguien, lo que se reconoce como de un programa: una lista de lo
    prohibido nunca acaba.
    """
    del_asistente = dicho.get("origen") == "asistente"
    datos = {
        campo: sin_lo_de_otros(valor) if campo in LIBRES and isinstance(valor, str) else valor
        for campo, valor in (dicho.get("datos") or {}).items()
    }
    limpio = {**dicho, "datos": datos}
    if del_asistente:
        cual = el_programa(str(datos.pop("parte", None) or ""))
        limpio["falla"] = f"{DEL_ASISTENTE} en {cual}." if cual else f"{DEL_ASISTENTE}."
        if cual:
            datos["parte"] = cual
    if "app" in limpio:
        limpio["app"] = [sin_lo_de_otros(str(uno)) for uno in limpio["app"]]
    if "corrida" in limpio:
        limpio["corrida"] = reconocer(limpio["corrida"], con_datos=not del_asistente)
        if not limpio["corrida"]:
            del limpio["corrida"]
    return limpio


def limpiar(dato: Any, nombres: list[Nombre]) -> tuple[Any, int]:
    """El dato sin los renglones que traen algo, y cuántos eran."""
    if isinstance(dato, str):
        # Las que no se ven tampoco las reconoce nadie, y en ellas cabe lo que sea.
        dicho = sin_escondidas(dato)
        return (None, 1) if hallar(dicho, nombres, pegados=True) else (dicho, 0)
    if isinstance(dato, list):
        partes = [limpiar(uno, nombres) for uno in dato]
        return [limpio for limpio, _ in partes if limpio is not None], sum(n for _, n in partes)
    if isinstance(dato, dict):
        claves = {clave: limpiar(uno, nombres) for clave, uno in dato.items()}
        quedan = {clave: limpio for clave, (limpio, n) in claves.items() if limpio is not None or not n}
        return quedan, sum(n for _, n in claves.values())
    return dato, 0


def revisar(pedido: dict[str, Any], nombres: list[Nombre], con_imagen: bool = True) -> dict[str, Any]:
    texto = sin_escondidas(str(pedido.get("texto") or "")).strip()
    # Lo que la aplicación le pone antes es suyo: tras él empieza la frase, y su mayúscula no es la de un nombre.
    escrito = texto.removeprefix(str(pedido.get("rotulo") or "")).strip()
    quitar = _por_quitar(hallar(escrito, nombres, de_persona=True), "texto")
    if pedido.get("sola"):
        # Quien la escribe otra vez sólo lee el porqué.
        quitar += [
            {"que": uno, "donde": "texto", "porque": f"“{uno}” parece el nombre de alguien"}
            for uno in nombres_propios(escrito)
        ]
    captura = Path(pedido["captura"]) if pedido.get("captura") else None
    # Una que ya no está no detiene al comentario: sale sin ella.
    captura = captura if captura and captura.is_file() else None
    if captura and con_imagen:
        quitar += _por_quitar(_una_vez(hallar(leer(captura), nombres, leido=True)), "captura")
    if quitar:
        return {"ok": False, "quitar": quitar}
    contexto, quitados = limpiar(pedido.get("contexto") or {}, nombres)
    if isinstance(contexto.get("ultimo"), list):
        contexto["ultimo"] = [sin_lo_de_otros(str(uno)) for uno in contexto["ultimo"]]
    revisado = {"tipo": pedido.get("tipo"), "texto": texto, "contexto": contexto}
    if pedido.get("diagnostico"):
        revisado["diagnostico"] = solo_lo_tecnico(limpiar(pedido["diagnostico"], nombres)[0])
    return {"ok": True, **revisado, "captura": captura is not None, "quitados": quitados}
