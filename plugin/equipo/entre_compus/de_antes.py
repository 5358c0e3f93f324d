"""La compu en que se trabajaba una auditoría que regresó de su respaldo, o que alguien se llevó a otra con su carpeta.

Lo que aquélla dejó en la carpeta del equipo sigue ahí, y ya lo dice ésta: contaría dos veces, y lo que ahí esperaba no se
acabaría de contestar nunca. La carpeta de trabajo recuerda en cuál compu estuvo, y la nueva les dice a las demás a cuál sigue:

    {"compu": "5f4e3d2c1b0a", "van": 1798390000, "papeles": ["K1A2…"],
     "sigue_a": {"0a1b2c3d4e5f": {"van": 1798290000, "hasta": 1798300000, "papeles": ["K1A2…"], "pendientes": ["P1"]}}}

De aquélla se queda lo que se le aprobó y los pendientes que se le anotaron, si no vinieron en la carpeta. Si vuelve a dejar algo, con
una `vez` mayor que `hasta`, es que sigue trabajando: son dos compus, cada una con lo suyo.
"""

import time
from collections.abc import Collection, Iterable
from contextlib import suppress
from pathlib import Path
from typing import Any

from equipo.entre_compus import firmado
from equipo.entre_compus.aprobados_alla import Estado, aprobados
from equipo.entre_compus.notas import guardado_de
from expediente import Falla
from expediente.archivos import escribir_si_cambio
from expediente.nombres import plano
from expediente.tiempos import en_texto

Siguen = dict[str, dict[str, Any]]
# De quién es, lo que contestó, y lo que sólo se busca por el papel al que pertenece.
_SE_QUEDA = (
    "auditoria",
    "ejercicio",
    "compu",
    "persona",
    "nombre_compu",
    "publicado",
    "vez",
    "respuestas",
    "hechas",
    "ajustes",
    "saldos",
    "estimaciones",
    "revelaciones",
    "expertos",
    "evidencia",
)


def _ruta(trabajo: Path, ejercicio: str) -> Path:
    """Va firmado: el asistente también escribe en esta carpeta."""
    return Path(trabajo, "_control", "de_otras", f"aqui-{ejercicio}.json")


def _los_que_vinieron(trabajo: Path) -> dict[str, list[str]]:
    from expediente.pendientes import PENDIENTES

    with suppress(Falla, OSError):
        return {"pendientes": [str(uno["id"]) for uno in PENDIENTES.todas(trabajo)]}
    return {}


def regreso(antes: Estado, ahi: Estado) -> bool:
    """Lo último que esta misma compu dejó, `ahi`, va adelante de lo que recuerda su carpeta, `antes`."""
    return 0 < antes.get("vez", 0) < ahi.get("vez", 0)


def las_que_se_deshicieron(antes: Estado, ahi: Estado, hoy: Estado, ahora: str) -> list[dict[str, Any]]:
    """Lo que ya se había aprobado en ella cuando regresó a como estaba antes: se dice hasta que se aprueba otra vez."""
    aprobados_hoy = {uno["id"] for uno in hoy.get("papeles") or [] if uno.get("estado") == "revisado"}
    dichas = antes.get("deshechas") or []
    if regreso(antes, ahi):
        dichas = [
            *(ahi.get("deshechas") or []),
            *(
                {"id": uno["id"], "nombre": uno.get("nombre"), "aprobo": uno.get("aprobo"), "fecha": ahora}
                for uno in ahi.get("papeles") or []
                if uno.get("estado") == "revisado"
            ),
        ]
    return [uno for uno in dichas if uno["id"] not in aprobados_hoy]


def los_que_se_perdieron(trabajo: Path, ejercicio: str, antes: Estado, ahi: Estado) -> list[dict[str, Any]]:
    """
    Si regresó en la misma compu, no hay otra a la que siga: lo último que ella dejó, `ahi`, va adelante de lo que recuerda su carpeta,
    `antes`, y ésta le va a escribir encima. Los pendientes que ya no tiene siguen dichos hasta que se anotan otra vez.
    """
    perdidos, ya_regreso = antes.get("quedaron") or [], regreso(antes, ahi)
    if not (perdidos or ya_regreso):
        return []
    from expediente.pendientes import PENDIENTES

    hay = PENDIENTES.todas(trabajo)
    if ya_regreso:
        ids = {uno["id"] for uno in hay}
        perdidos = [
            *(ahi.get("quedaron") or []),
            *(uno for uno in ahi.get("pendientes") or [] if uno.get("id") not in ids),
        ]
    titulos = {plano(str(uno.get("titulo") or "")) for uno in hay if str(uno.get("ejercicio")) == ejercicio}
    return [uno for uno in perdidos if plano(str(uno.get("titulo") or "")) not in titulos]


def de_aqui(trabajo: Path, llave: str, ejercicio: str, mias: Collection[str]) -> Siguen:
    """A cuáles sigue ésta. También de un año cerrado, del que ya no se deja nada."""
    dicho = firmado.leer(_ruta(trabajo, ejercicio), llave) or {}
    # Con la misma firma hay otros archivos.
    if "van" not in dicho:
        return {}
    siguen = dicho["sigue_a"]
    if (ultima := dicho["compu"]) not in mias:
        # Su número sale de su reloj, que puede ir adelante: lo que ya llegó de ella no dice que siga trabajando.
        llego = (firmado.leer(guardado_de(trabajo, ejercicio, ultima), llave) or {}).get("vez", 0)
        suya = {"van": dicho["van"], "hasta": max(dicho["van"], llego, int(time.time())), "papeles": dicho["papeles"]}
        siguen = {**siguen, ultima: {**suya, **_los_que_vinieron(trabajo)}}
    return {compu: una for compu, una in siguen.items() if compu not in mias}


def recordar(trabajo: Path, llave: str, estado: Estado) -> None:
    """Lo que esta compu acaba de dejar."""
    papeles = sorted(uno["id"] for uno in estado.get("papeles") or [])
    dicho = {"compu": estado["compu"], "van": estado["vez"], "papeles": papeles, "sigue_a": estado.get("sigue_a") or {}}
    escribir_si_cambio(_ruta(trabajo, estado["ejercicio"]), firmado.en_texto(llave, dicho))


def de_todas(de_esta: Siguen, otras: Iterable[dict[str, Any]]) -> Siguen:
    """A cuáles sigue alguna; si son dos, lo que diga la última que la tomó."""
    dichas = (una for suyas in (de_esta, *(otra.get("sigue_a") or {} for otra in otras)) for una in suyas.items())
    return dict(sorted(dichas, key=lambda una: una[1]["hasta"]))


def ya_la_sigue_otra(estado: Estado, siguen: Siguen) -> bool:
    return estado["compu"] in siguen and estado.get("vez", 0) <= siguen[estado["compu"]]["hasta"]


def lo_que_no_paso(estado: Estado, siguen: Siguen) -> Estado:
    """Como una que ya no entra: no aplica nada, ni se le espera."""
    if estado.get("ahora_es") or not ya_la_sigue_otra(estado, siguen):
        return estado
    suya = siguen[estado["compu"]]
    papeles = [uno for uno in aprobados(estado) if uno.get("id") not in suya["papeles"]]
    queda = {campo: estado[campo] for campo in _SE_QUEDA if campo in estado}
    # Los que se anotaron después del respaldo ya no los lleva nadie: quien firma sabe cuáles eran.
    vinieron = suya.get("pendientes")
    perdidos = [uno for uno in estado.get("pendientes") or [] if vinieron is not None and uno.get("id") not in vinieron]
    perdidos += estado.get("quedaron") or []
    # Los que sí vinieron, y allá cambiaron después: lo que se les hizo no está en los de aquí.
    corte = en_texto(suya.get("van", suya["hasta"]) + 1)
    cambiaron = [
        uno
        for uno in estado.get("papeles") or []
        if uno.get("id") in suya["papeles"] and str(uno.get("desde") or "") > corte
    ]
    despues = {"del_respaldo": corte, "cambiaron_despues": cambiaron}
    return {
        **queda,
        **despues,
        "papeles": papeles,
        "quedaron": perdidos,
        "sin_acceso": True,
        "la_siguen": en_texto(suya["hasta"]),
    }
