"""Lo que la empresa no ha corregido: cada cosa y todas juntas, aparte lo que infla la utilidad y lo que la esconde, contra la materialidad."""

from typing import Any

from expediente.dinero import pesos
from expediente.incorrecciones import INCORRECCIONES
from expediente.leido import huella
from expediente.pendientes import las_cifras
from firma.caso import Caso, Dicho
from firma.incorrecciones.leidas import Ajuste, leer

NORMA = "NIA 450, párrafo 11"
COMO = {"no_acepta": "la empresa no lo aceptó", "falta": "falta platicarlo con la empresa"}


def _cuanto(uno: Ajuste) -> float:
    return max(abs(uno.utilidad), abs(uno.importe or 0))


def _de_mas(uno: Ajuste) -> float:
    """En cuánto está inflada la utilidad mientras no se corrija: al revés de lo que la cambiaría su ajuste."""
    return -uno.utilidad


def _efecto(uno: Ajuste) -> str:
    como = (
        "de más en la utilidad"
        if _de_mas(uno) > 0
        else "de menos en la utilidad"
        if _de_mas(uno) < 0
        else "sin cambiar la utilidad"
    )
    sin_terminar = "; su papel está sin terminar" if uno.provisional else ""
    # El importe puede llevar también lo que a la utilidad no la cambia, como el IVA, y solo pasar la materialidad.
    efecto, todo = pesos(abs(uno.utilidad) or _cuanto(uno)), pesos(_cuanto(uno))
    de = "" if efecto == todo else f", de un ajuste de {todo}"
    return f"{efecto} {como}{de}; {COMO[uno.cliente]}{sin_terminar}."


def sumas(abiertas: list[Ajuste]) -> dict[str, float]:
    """Lo que se compensa no deja de estar mal: cada lado se suma aparte."""
    return {
        "de más": sum(_de_mas(uno) for uno in abiertas if _de_mas(uno) > 0),
        "de menos": -sum(_de_mas(uno) for uno in abiertas if _de_mas(uno) < 0),
        "sin_efecto": sum(_cuanto(uno) for uno in abiertas if not uno.utilidad),
    }


def pasan(abiertas: list[Ajuste], materialidad: dict[str, Any] | None) -> bool:
    """Solas o juntas."""
    if not materialidad or not abiertas:
        return False
    return round(max(*map(_cuanto, abiertas), *sumas(abiertas).values()), 2) >= float(materialidad["global"])


def en_una_frase(abiertas: list[Ajuste], materialidad: dict[str, Any] | None) -> str:
    """Empieza en minúscula y sin punto: «quedan 3 incorrecciones sin corregir: la utilidad tiene $1.00 de más…»."""
    n, suyas = len(abiertas), sumas(abiertas)
    lados = [f"{pesos(suyas[lado])} {lado}" for lado in ("de más", "de menos") if suyas[lado]]
    juntas = f"la utilidad tiene {' y '.join(lados)}"
    if suyas["sin_efecto"]:
        suman = pesos(suyas["sin_efecto"])
        solas = f"es de {suman} y no cambia la utilidad" if n == 1 else f"suman {suman} y no cambian la utilidad"
        juntas = f"{juntas}, y lo que no la cambia suma {suman}" if lados else solas
    if materialidad and pasan(abiertas, materialidad) and round(max(suyas.values()), 2) < float(materialidad["global"]):
        mayor = pesos(max(map(_cuanto, abiertas)))
        juntas += f", de un ajuste de {mayor}" if n == 1 else f", y el ajuste más grande es de {mayor}"
    quedan = "queda una incorrección sin corregir" if n == 1 else f"quedan {n} incorrecciones sin corregir"
    provisionales = sum(uno.provisional for uno in abiertas)
    papeles = "de un papel sin terminar" if provisionales == 1 else "de papeles sin terminar"
    de = f" ({papeles if n == 1 else f'{provisionales} {papeles}'})" if provisionales else ""
    vara = f"; la materialidad es de {pesos(float(materialidad['global']))}" if materialidad else ""
    return f"{quedan}{de}: {juntas}{vara}"


def ver(caso: Caso) -> Dicho:
    ajustes, sin_leer = leer(caso)
    abiertas = [uno for uno in ajustes if uno.cliente != "acepta"]
    por_que, n = [una for una in sin_leer if una], sum(not una for una in sin_leer)
    sin_saber = [f"falta leer los ajustes que proponen los papeles: {'; '.join(por_que)} ({NORMA})"] if por_que else []
    proponen = "propone un papel" if n == 1 else f"proponen {n} papeles"
    por_leer = [f"todavía no se leen los ajustes que {proponen} ({NORMA})"] if n else []
    if not abiertas:
        return Dicho(impide=sin_saber, mas=por_leer)
    frase, dichas = en_una_frase(abiertas, caso.materialidad), [list(uno) for uno in abiertas]
    # Cada compu lleva los papeles en su orden, y quién aceptó la materialidad, o cuándo, no la cambia; tampoco que a su papel se le
    # corrija otra cosa. Las versiones de antes lo contaban como otra cosa.
    las_mismas, en_orden = sorted(([*uno._replace(provisional=False)] for uno in abiertas), key=str), sorted(
        dichas, key=str
    )
    cifras, decidida = las_cifras(caso.materialidad or {}), caso.materialidad
    vista, *de_antes = (
        huella(*una) for una in ((las_mismas, cifras), (en_orden, cifras), (en_orden, decidida), (dichas, decidida))
    )
    excede, suya = pasan(abiertas, caso.materialidad), INCORRECCIONES.del_ano(caso.trabajo, caso.ejercicio).get("socio")
    # Si después son otras, o la materialidad es otra, se le vuelve a preguntar.
    suya = suya if suya and suya.get("vio") in (vista, *de_antes) and caso.es_de_quien_firma(suya) else None
    impide = None
    if excede and not suya:
        pasan_de = (
            "La pasa, y falta lo que concluye de ella"
            if len(abiertas) == 1
            else "Solas o juntas la pasan, y falta lo que concluye de ellas"
        )
        impide = f"{frase}. {pasan_de} quien firma ({NORMA})"
    socio = f"{frase} ({NORMA})"
    datos = {
        "situacion": "pasan" if excede else "no_pasan" if caso.materialidad else "sin_materialidad",
        "texto": f"{frase[:1].upper()}{frase[1:]}.",
        "lista": [{"nombre": f"{uno.que} (“{uno.papel}”)", "texto": _efecto(uno)} for uno in abiertas],
        "firma": caso.la_firma or None,
        "socio_conclusion": suya,
        "impide": impide,
        "socio": socio,
        "huella": vista,
        "huellas_de_antes": de_antes,
    }
    return Dicho(
        datos, impide=[*([impide] if impide else []), *sin_saber], mas=[*([] if impide else [socio]), *por_leer]
    )
