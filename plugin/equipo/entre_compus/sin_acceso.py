"""Las compus del despacho a las que se les quitó el acceso: perdidas, o de quien ya se fue.

Lo que dejaron en la carpeta del equipo sigue ahí, y ellas ya no aplican nada. De una auditoría se queda lo que llevaban
aprobado, hasta que otra lo haga de nuevo; lo demás lo sigue quien la lleve. Cuáles son lo dice la nube en cada aviso.

    {"9f…": ["0a1b2c3d4e5f"]}
"""

import json
from collections.abc import Iterable, Mapping
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any

from equipo.entre_compus.aprobados_alla import aprobados
from equipo.entre_compus.notas import COMPU
from expediente import Falla, alcance, avance, legajo
from expediente.archivos import escribir, leer_si_sirve
from expediente.excelencia import cual as de_cual
from expediente.persona import archivo_de_llaves
from expediente.tiempos import solo_cifras

# Lo que sólo esa compu podría atender.
YA_NADIE = ("pendientes", "preguntas", "corregir", "por_hacer", "cedidos", "sin_aplicar")


def _archivo() -> Path:
    # Ninguna sesión del asistente llega ahí.
    return archivo_de_llaves().with_name("sin_acceso.json")


def _leer() -> dict[str, Any]:
    return leer_si_sirve(_archivo(), {})


def _cual(llave: str) -> str:
    """En otro despacho son otras."""
    return sha256(f"sin acceso {llave}".encode()).hexdigest()[:32]


def compus_sin_acceso(llave: str) -> set[str]:
    suyas = _leer().get(_cual(llave))
    return {str(una) for una in suyas} if isinstance(suyas, list) else set()


def anotar(llave: str, huellas: Any) -> None:
    """`huellas`, como las conoce la nube; una que todavía no lo dice no cambia nada."""
    if not isinstance(huellas, list):
        return
    suyas = sorted({corta for una in huellas if COMPU.fullmatch(corta := str(una)[:12])})
    if suyas != sorted(compus_sin_acceso(llave)):
        with suppress(OSError, Falla):
            escribir(_archivo(), json.dumps({**_leer(), _cual(llave): suyas}).encode())


def _asi_se_cerro(trabajo: Path, ejercicio: str) -> bool:
    """El legajo ya se cerró, y nadie le está haciendo un cambio: no hay quien siga nada."""
    suyo = avance.leer(trabajo, ejercicio)["legajo"]
    return bool(suyo.get("cerrado")) and not legajo.abierto(suyo)


def siguen_valiendo(
    trabajo: Path, estado: dict[str, Any], otras: Iterable[dict[str, Any]] = ()
) -> list[dict[str, Any]]:
    """
    Sus papeles aprobados, menos el que después se empezó otra vez aquí o en `otras`: sólo así se corrige o se completa. Tampoco el
    que regresó de su respaldo y ya se aprobó otra vez. De un legajo cerrado, también los que nadie alcanzó a aprobar: así se
    quedaron.
    """
    suyos = estado.get("papeles") or [] if _asi_se_cerro(trabajo, str(estado["ejercicio"])) else aprobados(estado)
    de_aqui = [uno for uno in avance.leer(trabajo, str(estado["ejercicio"]))["papeles"] if not uno.get("de_otra")]
    todos = (*de_aqui, *(uno for otra in otras for uno in otra.get("papeles") or []))

    def cuando(papel: Mapping[str, Any]) -> tuple[str, str]:
        return solo_cifras(papel.get("corrida")), solo_cifras(papel.get("aprobado"))

    empezados = [(alcance.cual(uno), *cuando(uno)) for uno in todos if uno.get("estado") != "pendiente"]
    aprobados_aqui = [(alcance.cual(uno), cuando(uno)[0]) for uno in aprobados({"papeles": de_aqui})]

    def se_rehizo(papel: dict[str, Any]) -> bool:
        suyo, (hecho, aprobado) = alcance.cual(papel), cuando(papel)
        return (suyo, hecho) in aprobados_aqui or any(
            cual == suyo
            and ("" < max(hecho, aprobado) < corrida or (hecho == corrida != "" and "" < aprobado < otra_vez))
            for cual, corrida, otra_vez in empezados
        )

    return [uno for uno in suyos if not se_rehizo(uno)]


def _las_mejoras(renglones: list[Any]) -> list[dict[str, Any]]:
    """A la que nadie atendió ahí ya no la verá ningún asistente. La regla general sale sola hacia Varemo."""
    suyos = [uno for uno in renglones if isinstance(uno, dict)]
    acabaron = {uno.get("id") for uno in suyos if uno.get("tipo") in ("resultado", "deshecho")}
    faltan = [
        uno
        for uno in suyos
        if uno.get("tipo") == "comentario" and uno.get("id") not in acabaron and uno.get("causa") != "regla"
    ]
    nota = "Se quedó en una compu que ya no tiene acceso: si todavía hace falta, pídelo otra vez."
    return [
        *suyos,
        *({"tipo": "resultado", "id": uno.get("id"), "estado": "no_aplica", "nota": nota} for uno in faltan),
    ]


def _aprobados_como_iban(
    trabajo: Path, estado: dict[str, Any], otras: Iterable[dict[str, Any]]
) -> list[dict[str, Any]]:
    """
    Los que regresaron aprobados de su respaldo, y después de él se corrigieron o se mandaron corregir: hasta que eso se hace otra
    vez, no está en ellos.
    """
    if not (cambiaron := estado["cambiaron_despues"]):
        return []
    todos = (
        *avance.leer(trabajo, str(estado["ejercicio"]))["papeles"],
        *(uno for otra in otras for uno in otra.get("papeles") or []),
    )
    siguen = {
        alcance.cual(uno)
        for uno in aprobados({"papeles": todos})
        if str(uno.get("desde") or "") <= estado["del_respaldo"]
    }
    return [{"que": uno["nombre"]} for uno in cambiaron if alcance.cual(uno) in siguen]


def lo_que_queda(trabajo: Path, estado: dict[str, Any], todas: Iterable[dict[str, Any]]) -> dict[str, Any]:
    """
    De lo que dejó una de ellas. Lo que se supo de la empresa, como un balance que no cuadra, se sigue sabiendo: se resuelve en
    cualquiera.
    """
    nada = {
        **{campo: [] for campo in YA_NADIE},
        "fila": {},
        "preparando": False,
        "esperan_socio": 0,
        "esperan_encargado": 0,
        "danados": [],
        "cambio_sin_razon": {},
    }
    # Uno resuelto no dice que se resolvió el que ahí quedó con el mismo título.
    nada["resueltos"] = []
    if "la_siguen" in estado:
        # Eso lo trae, como va hoy, la que la sigue.
        nada |= {
            "cuadre": None,
            "abogados": [],
            "ponen_en_duda": [],
            "cifras_de_la_marcha": None,
            "senales_de_la_marcha": 0,
            "despues": [],
        }
    else:
        # Ahí ya nadie los contesta, y quien firma sabe cuáles eran.
        insistidos = {una["id"]: una for una in estado.get("sin_decidir") or [] if "id" in una}
        suyos = [{**uno, **insistidos.get(uno.get("id"), {})} for uno in estado.get("pendientes") or []]
        nada["quedaron"] = [*suyos, *(estado.get("quedaron") or [])]
    siguen = siguen_valiendo(trabajo, estado, todas)
    papeles = {de_cual(uno) for uno in siguen}

    def de_lo_que_cuenta(unas: Any) -> list[dict[str, Any]]:
        """Lo de un papel que ya no cuenta no lo podría atender nadie."""
        return [
            una for una in unas or [] if isinstance(una, dict) and (not una.get("papel") or de_cual(una) in papeles)
        ]

    if "la_siguen" in estado:
        nada["por_entrar"] = _aprobados_como_iban(trabajo, estado, todas)
    else:
        nada["por_entrar"] = de_lo_que_cuenta(estado.get("por_entrar"))
        nada["quedaron"] += de_lo_que_cuenta(una for una in estado.get("sin_decidir") or [] if "id" not in una)
    # Lo que le pedía al equipo y los archivos que detuvo los dice quien la siga.
    fondo = {**(estado.get("fondo") or {}), "pedir_equipo": None}
    if fondo.get("mejoras") and "la_siguen" not in estado:
        fondo["mejoras"] = _las_mejoras(fondo["mejoras"])
    if isinstance(contra := fondo.get("contra_equipo"), dict):
        # El papel que ya no cuenta tampoco espera al del equipo.
        cuentan, suyos = {uno.get("id") for uno in siguen}, contra.get("papeles") or []
        fondo["contra_equipo"] = {
            **contra,
            "papeles": [uno for uno in suyos if isinstance(uno, dict) and uno.get("id") in cuentan],
        }
    if isinstance(excelencia := estado.get("excelencia"), dict):
        nada["excelencia"] = {**excelencia, "supuestos": de_lo_que_cuenta(excelencia.get("supuestos"))}
    return {**estado, **nada, "sin_acceso": True, "fondo": fondo, "papeles": siguen}
