"""Lo que entendió de cada papel un asistente que no lo hizo y no abre sus fuentes (NIA 230, párrafo 8)."""

from pathlib import Path
from typing import Any

from expediente import Falla, avance, pendientes
from expediente.campos import textos
from expediente.excelencia import LECTOR, Revision, cual, sigue
from expediente.persona import quien_pidio
from expediente.tiempos import ahora
from firma.excelencia.encargo import el_que_se_vio, el_terminado, encargar
from firma.excelencia.papeles import TERMINADOS, Papel, Revisados, llave

# Lo que gasta una lectura, contra un papel a fondo.
VECES = 0.25
CAMPOS = ("hizo", "salio", "concluyo")
QUE = "Lee este papel como alguien de fuera, sin abrir sus fuentes, y di qué entendiste."


def _por_que(papel: Papel, antes: Revision, todos: Revisados) -> tuple[str, str] | None:
    """Por qué espera que lo lean; None si no hace falta."""
    if not todos.se_revisan:
        return None
    if quien := antes.get("pidio"):
        return "pedido", f"lo pidió {de}" if (de := quien_pidio(quien)) else "se pidió en el chat"
    if antes.get("entiende") is False:
        return "corregido", "ya se atendió lo que le faltó a quien lo leyó"
    riesgo = todos.significativo.get(llave(papel))
    return ("riesgo", riesgo) if riesgo else None


def ver(todos: Revisados) -> dict[str, Any] | None:
    dichas: dict[tuple[str, str], list[Revision]] = {}
    for una in todos.dicho("lector"):
        dichas.setdefault(cual(una), []).append(una)
    lecturas, tocan, sin_lector = [], [], 0
    for papel in todos.caso.papeles_de_todas:
        suyas = dichas.get(cual(papel), [])
        terminado = papel.get("estado") in TERMINADOS
        # El que regresó y ya salió de sus correcciones se vuelve a leer, también si alguien dijo que así estaba bien.
        vigente = next((una for una in suyas if sigue(una, papel) and not (terminado and una.get("regreso"))), None)
        este = {"rubro": llave(papel)[0], "papel": llave(papel)[1], **todos.de_otra(papel)}
        if vigente:
            campos = {campo: vigente.get(campo) for campo in (*CAMPOS, "entiende", "falta", "regreso", "seguimiento")}
            lecturas.append({**este, **campos, "vigente": True, "estado_papel": papel.get("estado")})
        if not terminado:
            continue
        sin_lector += vigente is None
        antes = next(iter(suyas), {})
        if (vigente is None or antes.get("pidio")) and (por_que := _por_que(papel, antes, todos)):
            tocan.append({**este, "motivo": por_que[0], "razon": por_que[1]})
    if not lecturas and not tocan:
        return None
    se_entendio = sum(una["entiende"] is True for una in lecturas)
    return {
        # Lo que no se entendió, antes.
        "lecturas": sorted(lecturas, key=lambda una: una["entiende"] is True),
        "tocan": tocan,
        "se_entendio": se_entendio,
        "no_se_entendio": len(lecturas) - se_entendio,
        "sin_lector": sin_lector,
        "veces": VECES,
    }


def encargo(trabajo: Path, ejercicio: str, rubro: str, papel: str) -> dict[str, str]:
    return encargar(trabajo, ejercicio, rubro, papel, QUE)


def pedir(trabajo: Path, ejercicio: str, rubro: str, papel: str, quien: str) -> None:
    """Alguien quiere que lo lean, aunque no cubra un riesgo significativo."""
    with LECTOR.del_papel(trabajo, ejercicio, el_terminado(trabajo, ejercicio, rubro, papel)) as suya:
        suya["pidio"] = quien


def _leida(dado: Any) -> dict[str, Any]:
    dicho: dict[str, Any] = textos(dado, ("rubro", "papel", "version"), CAMPOS)
    if not isinstance(dado.get("entiende"), bool):
        raise Falla("Di en “entiende” si se entendió: true o false.")
    falta = dado.get("falta") or []
    if not isinstance(falta, list) or not all(isinstance(uno, str) and uno.strip() for uno in falta):
        raise Falla("Lo que faltó va en una lista, cada cosa en una frase.")
    if dado["entiende"] and not all(dicho.get(campo) for campo in CAMPOS):
        raise Falla("Si se entendió, di qué se hizo, qué salió y qué se concluyó.")
    if not dado["entiende"] and not falta:
        raise Falla("Si no se entendió, di en “falta” qué le faltó.")
    return {**dicho, "entiende": dado["entiende"], "falta": [] if dado["entiende"] else [uno.strip() for uno in falta]}


def _regresar(trabajo: Path, ejercicio: str, papel: Papel, falta: list[str]) -> bool:
    """Con eso como su corrección. Uno que ya aprobó alguien se queda como está."""
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        suyo = avance.el_papel(del_ano, papel["rubro"], papel["nombre"])
        if suyo["estado"] != "listo" or suyo.get("primera_firma"):
            return False
        corregir = [{"n": n, "que": uno[:1].upper() + uno[1:]} for n, uno in enumerate(falta, 1)]
        nota = "Quien lo leyó sin haberlo hecho no lo entendió completo."
        avance.poner_estado(suyo, "por_corregir", nota=nota, corregir=corregir, corregir_desde=papel["corrida"])
    return True


def _al_encargado(trabajo: Path, ejercicio: str, papel: Papel, falta: list[str], ya: str | None) -> str:
    """`ya`, el que le llegó la vez pasada: mientras siga abierto, no se le repite."""
    if ya and any(
        uno["id"] == ya for uno in pendientes.del_papel(trabajo, ejercicio, str(papel["rubro"]), papel["nombre"])
    ):
        return ya
    return pendientes.nuevo(
        trabajo,
        ejercicio,
        {
            "titulo": f"“{papel['nombre']}” ya está aprobado y no se entiende sin haber estado en la auditoría",
            "observado": "\n".join(falta),
            "comprobado": "Lo leyó un asistente que no lo hizo, sin abrir sus fuentes.",
            "pregunta": "¿Se completa el papel, o eso ya lo dice otro?",
            "recomendacion": "Que se complete y se apruebe otra vez.",
            "papel": papel["nombre"],
            "rubro": str(papel["rubro"]),
            "fundamento": {
                "cita": "NIA 230, párrafo 8",
                "por_que": "Un auditor con experiencia que no participó tiene que entender qué se hizo, qué salió y qué se concluyó.",
            },
        },
    )


def anotar(trabajo: Path, ejercicio: str, dado: Any) -> dict[str, Any]:
    """Lo que contestó quien lo leyó. Dice si el papel regresó, o con qué pendiente se quedó."""
    dicho = _leida(dado)
    papel = el_que_se_vio(trabajo, ejercicio, dicho)
    with LECTOR.del_papel(trabajo, ejercicio, papel) as suya:
        queda: dict[str, Any] = {}
        if not dicho["entiende"]:
            if _regresar(trabajo, ejercicio, papel, dicho["falta"]):
                queda = {"regreso": True}
            else:
                queda = {"pendiente": _al_encargado(trabajo, ejercicio, papel, dicho["falta"], suya.get("pendiente"))}
        lectura = {campo: dicho[campo] for campo in (*CAMPOS, "entiende", "falta") if campo in dicho}
        nombre = {"rubro": suya["rubro"], "papel": suya["papel"]}
        suya.clear()
        suya.update({**nombre, "corrida": papel["corrida"], "fecha": ahora(), **lectura, **queda})
    return {"ok": True, **queda}
