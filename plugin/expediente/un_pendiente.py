"""Un pendiente: de qué papel es, cuánto pesa y de quién es: de una persona, de Varemo o del asistente.

Lo suyo y chico lo cambia él; a los demás les agrega, y a lo que pesa, a lo del socio y a lo que no se sabe cuánto vale. Se cierran con lo que
contestó quien lo decide. Un documento, que Varemo ve que está y no si lo resuelve, basta para lo que no pesa; la palabra del asistente,
para lo chico.
"""

from collections.abc import Callable, Iterable, Iterator, Mapping
from pathlib import Path
from typing import Any, Literal

from expediente import Falla
from expediente.archivos import CONTROL, leer_si_sirve
from expediente.dias import dia, larga, mes
from expediente.nombres import plano, sigue_diciendo

EN_DUDA = "Empresa en funcionamiento"
"""El tema de lo que pone en duda que la empresa siga operando."""
DESPUES_DEL_INFORME = "Después del informe"
"""El tema de lo que se supo ya fechado."""
PASAN = ("global", "ejecucion")
"""Los pesos de lo que decide una persona."""

DE_VAREMO = (
    "sospechoso",
    "plantillas",
    "pasos",
    "indicio_de",
    "hecho_con",
    "cuadre",
    "balanza",
    "papel_nuevo",
    "fondo",
    "origen",
)
"""Con ellos un “Así” hace algo más que contestar, o un programa reconoce el suyo: ninguna sesión los escribe."""
_HACEN_ALGO_MAS = {
    "sospechoso": ("titulo", "observado", "comprobado", "pregunta", "recomendacion"),
    "plantillas": ("titulo", "observado", "comprobado", "pregunta", "recomendacion"),
    # Al socio se le puede preguntar después otra cosa de lo mismo; lo que acepta son sus pasos.
    "pasos": ("titulo", "recomendacion"),
}
"""De los que hacen algo más, lo que la persona lee para saber qué."""
_FIJOS = ("titulo", "monto", "resuelve", "indicio", "orden_en_documento", "decision", "quien", "lo_dice", *DE_VAREMO)
_CRECEN = ("observado", "comprobado", "pregunta")
_PRENDIDOS = ("detiene", "prioritario")


def de_quien(pendiente: Mapping[str, Any]) -> Literal["persona", "varemo", "asistente"]:
    """De quién es lo que dice, lo haya puesto quien lo haya puesto en el registro. La página lo dice igual."""
    if pendiente.get("decision"):
        return "persona"
    return "varemo" if pendiente.get("lo_dice") or any(map(pendiente.get, DE_VAREMO)) else "asistente"


def _pesa(pendiente: Mapping[str, Any]) -> bool:
    return pendiente.get("materialidad") in PASAN or bool(pendiente.get("paso_la_materialidad"))


def _es_chico(pendiente: Mapping[str, Any]) -> bool:
    return pendiente.get("materialidad") == "menor" and not _pesa(pendiente) and not pendiente.get("sin_monto")


def _lo_lee_quien_firma(pendiente: Mapping[str, Any]) -> bool:
    """Con eso decide si sale el informe, y cómo."""
    tema = plano(pendiente.get("tema") or "")
    return any(map(pendiente.get, ("indicio", "orden_en_documento"))) or tema in map(
        plano, (EN_DUDA, DESPUES_DEL_INFORME)
    )


def es_suyo(pendiente: Mapping[str, Any]) -> bool:
    """Del asistente, y nadie más decide con lo que dice."""
    return (
        de_quien(pendiente) == "asistente"
        and _es_chico(pendiente)
        and pendiente.get("resuelve") != "socio"
        and not _lo_lee_quien_firma(pendiente)
    )


def materialidades(trabajo: Path) -> dict[str, Any]:
    """Las decididas, por año, para quien no necesita los pendientes."""
    dicho = leer_si_sirve(Path(trabajo, CONTROL, "pendientes.json"), {})
    return dict(dicho.get("materialidades") or {})


def cuanto_pesa(monto: float | None, materialidad: dict[str, Any] | None) -> str:
    """La que la alcanza ya la pasa."""
    if monto is None or not materialidad:
        return "por_saber"
    # Una suma de centavos puede quedar a una millonésima.
    cuanto = round(abs(monto), 2)
    if cuanto >= materialidad["global"]:
        return "global"
    return "ejecucion" if cuanto >= materialidad["ejecucion"] else "menor"


def es_del_papel(pendiente: Mapping[str, Any], rubro: str, nombre: str) -> bool:
    varios, suyo = pendiente.get("papeles"), plano(nombre)
    return (plano(pendiente.get("papel") or "") == suyo and plano(pendiente.get("rubro") or rubro) == plano(rubro)) or (
        isinstance(varios, list) and suyo in map(plano, varios)
    )


def _dice(uno: Mapping[str, Any], campo: str) -> str:
    return plano(str(uno.get(campo) or ""))


def _exigir_que_siga_diciendo(era: Mapping[str, Any], queda: Mapping[str, Any]) -> None:
    fundamentos = [dict(uno.get("fundamento") or {}) for uno in (era, queda)]
    if (
        any(era.get(uno) and _dice(era, uno) != _dice(queda, uno) for uno in _FIJOS)
        or not all(sigue_diciendo(era.get(uno), queda.get(uno)) for uno in _CRECEN)
        or any(era.get(uno) and not queda.get(uno) for uno in _PRENDIDOS)
        or not all(sigue_diciendo(*(uno.get(campo) for uno in fundamentos)) for campo in ("cita", "por_que"))
    ):
        raise Falla(
            f"Con lo que dice {era['id']} decide una persona: su título se queda, y en lo demás lo nuevo va después de lo que ya decía.",
            por="no_le_toca",
        )
    rubro, suyos = str(era.get("rubro") or ""), [era.get("papel"), *(era.get("papeles") or [])]
    if falta := next((uno for uno in suyos if uno and not es_del_papel(queda, rubro, uno)), None):
        raise Falla(
            f"Quien apruebe “{falta}” tiene que ver {era['id']}: si también es de otro papel, agrégalo en “papeles”, con los que ya"
            " tiene.",
            por="no_le_toca",
        )


def _exigir_con_que_se_cierra(era: Mapping[str, Any], queda: Mapping[str, Any]) -> None:
    # También lo que traía órdenes para un asistente: a ése no se le cree que ya quedó.
    con_alguien = [*(uno for uno in DE_VAREMO if uno != "origen"), "orden_en_documento"]
    solo_alguien = _pesa(era) or de_quien(era) == "persona" or any(map(era.get, con_alguien))
    con_documento = bool((queda.get("respuesta") or {}).get("prueba"))
    con_su_palabra = de_quien(era) == "asistente" and _es_chico(era)
    if not solo_alguien and (con_documento or con_su_palabra):
        return
    o_con = "" if solo_alguien else " Si ya hay un documento que lo resuelve, dilo en `con`."
    raise Falla(
        f"{era['id']} lo cierra quien lo decide, en “Pendientes para el encargado”: pon lo que sabes en su `recomendacion`"
        f" (`pendientes.py actualizar --id {era['id']}`) y pide que ahí le piquen “Así”.{o_con}",
        por="no_le_toca",
    )


def _se_deja_de_pedir(era: Mapping[str, Any], queda: Mapping[str, Any]) -> Iterator[str]:
    """Lo que el correo del cliente o el mensaje del equipo pedirían de otra manera, más tarde o nunca."""
    cual = f"“{era['titulo']}” ({era['id']})"
    for a_quien in ("cliente", "equipo"):
        pedia, pide = ((uno.get(f"para_el_{a_quien}") or {}) for uno in (era, queda))
        # De lo que puede ser un fraude, al cliente se le deja de preguntar en ese momento.
        if not pedia.get("pide") or (era.get("indicio") and a_quien == "cliente"):
            continue
        if not sigue_diciendo(pedia["pide"], pide.get("pide")):
            en_su_lugar = f", sino “{pide['pide']}”" if pide.get("pide") else ""
            yield f"Al {a_quien} ya no se le pide “{pedia['pide']}”{en_su_lugar} ({era['id']})."
        elif a_quien == "cliente" and str(queda.get("periodo") or "") > str(era.get("periodo") or ""):
            cuando = f"hasta la visita que cubra {mes(queda['periodo'])}"
            yield f"Al cliente no se le pide “{pedia['pide']}” ({era['id']}) {cuando}."
    antes, hoy = (dia((uno.get("vence") or {}).get("fecha")) for uno in (era, queda))
    if antes and (hoy is None or hoy > antes):
        ahora = f"sería para el {larga(hoy)}" if hoy else "ya no tendría fecha"
        yield f"{cual} era para el {larga(antes)}, y {ahora}."
    dijeron = (era.get("dijeron") or {}).get("texto")
    if dijeron and not queda.get("dijeron"):
        yield f"De {cual} ya no se leería lo que contestaron: “{dijeron}”."


def se_van(
    antes: Iterable[Mapping[str, Any]],
    despues: Iterable[Mapping[str, Any]],
    lo_decidieron: Callable[[Mapping[str, Any]], bool],
    indicios: Callable[[], set[str]],
) -> Iterator[str]:
    """`indicios`: los que pueden ser un fraude, y el socio no ha decidido a quién se le dice."""
    quedan = {uno.get("id"): uno for uno in despues}
    for era in antes:
        queda = quedan.get(era.get("id"), {})
        if era == queda or era.get("estado") != "abierta":
            continue
        hace = next((cual for cual in _HACEN_ALGO_MAS if era.get(cual)), "")
        if any(_dice(era, campo) != _dice(queda, campo) for campo in _HACEN_ALGO_MAS.get(hace, ())):
            raise Falla(
                f"Lo que dice {era['id']} lo escribió Varemo, y con un clic se hace algo más que contestarlo. Lo que tú viste, ponlo en"
                " otro pendiente.",
                por="no_le_toca",
            )
        if not es_suyo(era):
            _exigir_que_siga_diciendo(era, queda)
        if queda.get("estado") != "abierta":
            if era.get("indicio") and era["id"] in indicios():
                raise Falla(
                    f"{era['id']} puede ser un fraude o un incumplimiento: sigue abierto hasta que el socio que firma decida.",
                    por="no_le_toca",
                )
            if not lo_decidieron(era):
                _exigir_con_que_se_cierra(era, queda)
        if not es_suyo(era):
            yield from _se_deja_de_pedir(era, queda)
        if _dice(era, "tema") == plano(EN_DUDA) != _dice(queda, "tema"):
            yield f"“{era['titulo']}” ({era['id']}) ya no pone en duda que la empresa siga operando."
