"""Lo que se concluyó en una plática aparte (de un papel, un pendiente o una corrección).

Nada de esto cambia la auditoría: se queda aquí hasta que la persona lo confirma, y de aquí toma el
programa que lo aplica lo que la pantalla no le pasa. Cuenta lo último de cada conversación.
"""

from pathlib import Path
from typing import Any

from expediente import Falla, alta, avance
from expediente.ajeno import lo_pide_una_sesion
from expediente.nombres import plano
from expediente.por_renglones import agregar, todos
from expediente.tiempos import ahora, despues_de


def _archivo(carpeta: Path) -> Path:
    """A distancia aquí no está la auditoría: queda en la carpeta de la plática."""
    try:
        return Path(alta.auditoria_de(carpeta), "_control", "platicas.jsonl")
    except Falla:
        return carpeta / "platica.jsonl"


def concluir(carpeta: Path, tipo: str, conversacion: str, dicho: dict[str, Any]) -> None:
    archivo = _archivo(carpeta)
    # Si el reloj se atrasó, con su hora se daría por tomada sin que nadie la leyera.
    t = despues_de(max((str(una.get("t") or "") for una in todos(archivo)), default=""))
    # Al final: con esos nombres, lo que dice la sesión pasaría por otra cosa, o por lo de otra conversación.
    agregar(archivo, {**dicho, "t": t, "tipo": tipo, "conversacion": conversacion})


def conclusion(carpeta: Path, conversacion: str) -> dict[str, Any] | None:
    ultima = None
    for registro in todos(_archivo(carpeta)):
        if registro.get("conversacion") == conversacion:
            ultima = registro
    return ultima


def _del_ano(una: dict[str, Any], ejercicio: str | None) -> bool:
    """Las de antes no dicen de cuál son."""
    return ejercicio is None or una.get("ejercicio") in (None, ejercicio)


def _corrige(una: dict[str, Any], otra: dict[str, Any]) -> bool:
    misma = una.get("conversacion") == otra.get("conversacion")
    return misma and bool(una.get("corrige")) and plano(una["corrige"]) == plano(otra["texto"])


def _aclaradas(trabajo: Path, ejercicio: str | None) -> list[dict[str, Any]]:
    """Menos la que en su plática se anotó mal y otra corrigió. Lo que choca espera a confirmarse aparte."""
    dichas = [una for una in todos(_archivo(trabajo)) if una.get("tipo") == "aclaracion"]
    return [
        una
        for n, una in enumerate(dichas)
        if not una.get("aviso")
        and _del_ano(una, ejercicio)
        and not any(_corrige(otra, una) for otra in dichas[n + 1 :])
    ]


def aclaraciones(trabajo: Path, ejercicio: str | None = None) -> list[dict[str, Any]]:
    """Lo que se aclaró de los papeles y falta tomar en cuenta."""
    tomadas = [una for una in todos(_archivo(trabajo)) if una.get("tipo") == "tomadas"]
    return [
        una
        for una in _aclaradas(trabajo, ejercicio)
        if not any(una["t"] <= ya["hasta"] and _del_ano(una, ya.get("ejercicio")) for ya in tomadas)
    ]


def aclarado(trabajo: Path, ejercicio: str, rubro: str, papel: str) -> list[str]:
    """Lo que la gente aclaró de ese papel, también lo que ya se tomó en cuenta."""
    return [
        str(una["texto"])
        for una in _aclaradas(trabajo, ejercicio)
        if (plano(str(una.get("rubro"))), plano(una.get("papel") or "")) == (plano(rubro), plano(papel))
    ]


def _se_atendio(trabajo: Path, una: dict[str, Any]) -> bool:
    """Su papel cambió desde entonces, o alguien lo revisó y dijo que sigue igual. El que salió del alcance ya no espera nada."""
    anos = [una["ejercicio"]] if una.get("ejercicio") else [*alta.leer(trabajo)["ejercicios"]]
    suyos = (avance.buscar(avance.leer(trabajo, ano), str(una.get("rubro")), str(una.get("papel"))) for ano in anos)
    return all(max(uno.get("desde", ""), uno.get("mirado", "")) > una["t"] for uno in suyos if uno)


def tomar(trabajo: Path, hasta: str, ejercicio: str | None) -> None:
    """Las del año en que se pidió: lo del otro lo toma quien lo revise. Con la hora de ahora se iría lo que nadie leyó."""
    if all(una.get("t") != hasta for una in todos(_archivo(trabajo)) if una.get("tipo") == "aclaracion"):
        raise Falla("“hasta” es el `t` de la última que leíste, como lo da `aclaraciones.py ver`.")
    for una in aclaraciones(trabajo, ejercicio) if lo_pide_una_sesion() else ():
        if una["t"] <= hasta and not _se_atendio(trabajo, una):
            raise Falla(
                f"De “{una.get('papel')}” alguien aclaró: “{una['texto']}”. Anota antes qué le sigue faltando, con `avance.py papel`, o que"
                " ya llegó, con `avance.py llego`.",
                por="no_le_toca",
            )
    tomadas = {"t": ahora(), "tipo": "tomadas", "hasta": hasta}
    agregar(_archivo(trabajo), {**tomadas, **({"ejercicio": ejercicio} if ejercicio else {})})


def de_la_correccion(carpeta: Path, id: str, pide: str = "", platica: str = "") -> dict[str, Any] | None:
    """Lo último que se concluyó de una corrección en esa `platica`; sin ella, en la conversación que haya sido."""
    ultima = None
    for registro in todos(_archivo(carpeta)):
        suyo = " ".join(str(registro.get("pide") or "").split())
        es_suyo = registro.get("correccion") == id and registro.get("tipo", "correccion") == "correccion"
        if es_suyo and (not pide or suyo == pide) and platica in ("", registro.get("conversacion")):
            ultima = registro
    return ultima
