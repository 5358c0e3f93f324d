"""Lo que las NIF piden revelar y le falta al borrador de las notas. Informa: no detiene la fecha."""

from typing import Any

from dudas.cliente.palabras import con_mayuscula, enumerar, seguida
from expediente import revelaciones
from expediente.nombres import plano
from firma.caso import Caso, Dicho, Frase, en_su_compu, falta_anotar, quien_lo_aprueba

PAPEL = "Revelaciones contra las NIF"
_NORMA = "NIA 450, párrafo 4, inciso a, y NIA 705 (Revisada), párrafo 23, por verificar"

TEXTOS = {
    "sin_papel": f"“{PAPEL}” no está en el alcance: nadie ha revisado el borrador de las notas contra lo que piden las NIF.",
    "en_otra": f"“{PAPEL}” lo lleva otra compu de la auditoría: lo que le falte al borrador de las notas llega aquí cuando allá se apruebe y se anote.",
    "por_anotar": f"“{PAPEL}” ya está aprobado, y falta anotar lo que dejó.",
}


def _sin_saber(papel: dict[str, Any]) -> str:
    """Con el informe fechado ya no se promete que llegue."""
    como = "se aprobó, y no se ha anotado lo que dejó" if papel.get("estado") == "revisado" else "no se ha aprobado"
    return f"“{PAPEL}” {como}: no se sabe qué le falta al borrador de las notas."


def sin_aprobar(papel: dict[str, Any]) -> str:
    return f"“{PAPEL}” todavía no lo aprueba {quien_lo_aprueba(papel)}."


def el_papel(papeles: list[dict[str, Any]]) -> dict[str, Any] | None:
    return next((uno for uno in papeles if plano(uno.get("nombre") or "") == plano(PAPEL)), None)


def _situacion(papel: dict[str, Any] | None, anotado: dict[str, Any] | None) -> str:
    if papel is None:
        return "sin_papel"
    if papel.get("va_en_otra"):
        return "en_otra"
    if papel.get("estado") != "revisado":
        return "en_curso"
    suya = (papel.get("aprobacion") or {}).get("huella")
    return "anotada" if anotado and anotado.get("huella") == suya else "por_anotar"


def _cuentas(faltan: list[dict[str, Any]], de: str) -> str:
    """“2 revelaciones que piden las NIF faltan y 1 no alcanza”."""
    partes: list[str] = []
    for estado, uno, varios in (("falta", "falta", "faltan"), ("no_alcanza", "no alcanza", "no alcanzan")):
        if n := sum(una["estado"] == estado for una in faltan):
            cosa = "" if partes else f" {'revelación' if n == 1 else 'revelaciones'}{de}"
            partes.append(f"{n}{cosa} {uno if n == 1 else varios}")
    return enumerar(partes)


def _resumen(anotado: dict[str, Any]) -> str:
    faltan, cuantas = anotado["faltan"], anotado["cuantas"]
    aprobo = f"Lo revisó “{PAPEL}”, que aprobó {anotado.get('quien')}."
    if faltan:
        return f"En el borrador de las notas, {_cuentas(faltan, '')}. {aprobo}"
    n = cuantas.get("revelada", 0)
    trae = "la revelación que piden" if n == 1 else f"las {n} revelaciones que piden"
    return f"El borrador de las notas trae {trae} las NIF para esta empresa. {aprobo}"


def _para_el_socio(faltan: list[dict[str, Any]], fechado: bool) -> list[str]:
    if not faltan:
        return []
    una, a_la_carta = len(faltan) == 1, sum(cada["carta"] for cada in faltan)
    donde = f"{'está' if una else 'están'} en “Lo que falta revelar”"
    carta = f"{a_la_carta} {'va' if a_la_carta == 1 else 'van'} a la carta de observaciones" if a_la_carta else ""
    corrige = (
        f"la empresa no {'la' if una else 'las'} corrige" if a_la_carta else f"no se {'corrige' if una else 'corrigen'}"
    )
    que = f"en el borrador de las notas, {_cuentas(faltan, ' que piden las NIF')}"
    sigue = f"si {corrige}, {'es una incorrección' if una else 'son incorrecciones'} de revelación"
    if fechado:
        sigue = "lo que no se corrigió antes de fechar el informe es una incorrección de revelación"
    sigue = f": {sigue} ({_NORMA})"
    return [Frase(f"{que} (", f"{donde}; ", f"{carta}){sigue}") if carta else Frase(que, f" ({donde})", sigue)]


def _de_antes(anotado: dict[str, Any] | None) -> list[str]:
    """Corregir el papel no corrige las notas: lo que faltaba se sigue diciendo hasta que se anote otra versión."""
    if not anotado or not anotado["faltan"]:
        return []
    faltan = _cuentas(anotado["faltan"], " que piden las NIF")
    return [
        f"según la versión anterior de su papel, en el borrador de las notas {faltan}: todavía no se sabe si eso cambió ({_NORMA})"
    ]


def _para_la_empresa(anotado: dict[str, Any] | None) -> list[str]:
    def dicha(una: dict[str, Any]) -> str:
        como = "falta" if una["estado"] == "falta" else "no alcanza"
        return f"en las notas {como} lo de “{una.get('tema') or una.get('cita')}”: {seguida(una.get('falta') or '')}"

    return [dicha(una) for una in (anotado or {}).get("faltan") or []]


def _de_otra(caso: Caso) -> dict[str, Any] | None:
    """Lo que dejó el papel en la compu que lo lleva: los pendientes con que se pide son de allá."""

    def como_se_ve(una: dict[str, Any], donde: str) -> dict[str, Any]:
        return {**una, "pendiente": f"{una['pendiente']}, {donde}"} if una.get("pendiente") else una

    def sigue(otra: dict[str, Any]) -> dict[str, Any]:
        """Si después se hizo otra vez en otra compu, es de la versión de antes."""
        suyo = el_papel(otra.get("papeles") or [])
        return {} if suyo and suyo.get("estado") == "revisado" else {"de_antes": True}

    suyas = [
        {**suyo, **sigue(otra), "faltan": [como_se_ve(una, en_su_compu(otra)) for una in suyo["faltan"]]}
        for otra in caso.las_demas
        if revelaciones.es_sano(suyo := otra.get("revelaciones"))
    ]
    return max(suyas, key=lambda una: (not una.get("de_antes"), str(una.get("fecha"))), default=None)


def ver(caso: Caso) -> Dicho:
    papeles = caso.papeles_de_todas
    if not papeles:
        return Dicho()
    papel, anotado = el_papel(papeles), revelaciones.del_ejercicio(caso.trabajo, caso.ejercicio)
    situacion = _situacion(papel, anotado)
    if situacion != "anotada" and (alla := _de_otra(caso)):
        if situacion == "en_otra" and not alla.get("de_antes"):
            situacion = "anotada"
        # Lo que faltaba según una versión de antes, también si se anotó en otra compu.
        anotado = (
            alla
            if situacion == "anotada"
            else max(filter(None, (anotado, alla)), key=lambda una: str(una.get("fecha")))
        )
    incorrecciones = _para_la_empresa(anotado)
    if situacion != "anotada" or not anotado:
        texto = sin_aprobar(papel) if papel and situacion == "en_curso" else TEXTOS[situacion]
        if papel and papel.get("sin_acceso"):
            texto = f"{con_mayuscula(falta_anotar(papel, f'lo que dejó “{PAPEL}”'))}."
        texto = _sin_saber(papel) if papel and caso.fechado else texto
        datos = {"situacion": situacion, "texto": texto, "faltan": []}
        # De la versión que no se ha anotado sólo se sabe lo que faltaba en la de antes.
        return Dicho(datos, mas=_de_antes(anotado), incorrecciones=incorrecciones or (None if papel else ()))
    datos = {**anotado, "situacion": situacion, "texto": _resumen(anotado)}
    return Dicho(datos, mas=_para_el_socio(anotado["faltan"], caso.fechado), incorrecciones=incorrecciones)
