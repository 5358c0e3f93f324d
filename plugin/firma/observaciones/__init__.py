"""La carta de observaciones del año pasado: qué corrigió el cliente y qué va otra vez en la nueva (NIA 265). Informa: no
detiene la fecha."""

from collections import Counter
from typing import Any

from dudas.cliente.palabras import con_mayuscula, enumerar
from equipo.entre_compus.papeles import como_van
from expediente import Falla, avance
from expediente import observaciones as carta
from expediente.nombres import plano
from firma.caso import Caso, Dicho, Frase, en_su_compu

# Cómo se cuentan varias.
VAN = {
    "corregida": "el cliente corrigió {}",
    "parcial": "{} se corrigieron en parte",
    "sigue": "{} siguen igual",
    "ya_no_aplica": "{} ya no aplican",
    carta.POR_REVISAR: "{} están por revisar",
}


def _resumen(cuantas: Counter[str], total: int) -> str:
    if total == 1:
        return f"La observación de la carta del año pasado {next(carta.SE_DICE[estado] for estado in cuantas)}."
    if len(cuantas) == 1:
        todas = f"las {total} observaciones de la carta del año pasado"
        return f"{con_mayuscula(next(VAN[estado] for estado in cuantas).format(todas))}."

    def dicho(estado: str) -> str:
        una, varias, n = carta.SE_DICE[estado], VAN[estado], cuantas[estado]
        return varias.format("una" if n == 1 else n) if n > 1 or estado == "corregida" else f"una {una}"

    return f"De las {total} observaciones de la carta del año pasado, {enumerar([dicho(uno) for uno in VAN if cuantas[uno]])}."


def _para_la_nueva(una: dict[str, Any]) -> str | None:
    """Lo que dirá de ella la carta de este año."""
    estado = carta.estado(una)
    if estado == "parcial":
        return "se dice qué se corrigió y qué falta."
    if estado != "sigue":
        return None
    if una.get("significativa"):
        return (
            "va otra vez, y pesa más, porque no corregir lo que ya se comunicó es un indicador de deficiencia significativa "
            "(NIA 265, A7)."
        )
    return "va otra vez, porque ya se había comunicado y sigue sin corregirse."


def _por_saber(suyas: list[dict[str, Any]]) -> list[str]:
    por_revisar = sum(carta.estado(una) == carta.POR_REVISAR for una in suyas)
    siguen = [f"“{una['titulo']}”" for una in suyas if una.get("significativa") and carta.estado(una) == "sigue"]
    dichas = []
    if siguen:
        una = "una deficiencia significativa que ya se le había comunicado al cliente sigue igual"
        varias = f"{len(siguen)} deficiencias significativas que ya se le habían comunicado al cliente siguen igual"
        dichas.append(f"{una if len(siguen) == 1 else varias}: {enumerar(siguen)} (NIA 265, párrafos 9 y A7)")
    if por_revisar:
        cuantas = "una observación" if por_revisar == 1 else f"{por_revisar} observaciones"
        dichas.append(
            f"falta ver si el cliente corrigió {cuantas} de la carta del año pasado (NIA 265, párrafos 8 y A7)"
        )
    return dichas


def _sin_anotar(caso: Caso) -> list[str]:
    """La de un año que se terminó cuando éste ya estaba preparado: nadie la volvió a buscar."""
    antes = str(int(caso.ejercicio) - 1)
    del_ano = avance.leer(caso.trabajo, antes)
    papeles = como_van(caso.trabajo, antes, del_ano["papeles"])
    hechos = (plano(uno["nombre"]) for uno in papeles if uno.get("estado") in ("listo", "revisado"))
    ya_salio = del_ano["legajo"].get("fechado")
    if not ya_salio or not any("carta de observaciones" in nombre for nombre in hechos):
        return []
    norma = "(NIA 265, párrafos 8 y A7)"
    if caso.avance["legajo"].get("cerrado"):
        # Ya nadie lo puede anotar.
        return [f"no se anotaron las observaciones de la carta de {antes}, ni si el cliente las corrigió {norma}"]
    falta = f"falta anotar las observaciones de la carta de {antes} y ver si el cliente las corrigió"
    return [Frase(falta, ": hay que pedírselo al asistente", f" {norma}")]


def de_todas(caso: Caso) -> list[dict[str, Any]]:
    """
    Con las que se siguen en otra compu de la auditoría: va como allá la que aquí no se ha revisado, o se vio allá después. También la que
    sólo allá es significativa: aquí la pudo dar por corregida el asistente.
    """
    todas = {plano(una.get("titulo")): una for una in carta.del_ejercicio(caso.trabajo, caso.ejercicio)}
    for otra in caso.las_demas:
        for una in otra.get("observaciones") or []:
            suya = todas.get(plano(una.get("titulo")), {"seguimiento": []})
            pesa = una.get("significativa") and not suya.get("significativa")
            if pesa or carta.estado(suya) == carta.POR_REVISAR or carta.cuando_se_vio(una) > carta.cuando_se_vio(suya):
                # Lo que se vio se queda allá.
                como_va = [{**uno, "que": f"Así va {en_su_compu(otra)}."} for uno in una["seguimiento"]]
                todas[plano(una.get("titulo"))] = {
                    **una,
                    **suya,
                    "seguimiento": como_va,
                    **({"significativa": True} if pesa else {}),
                }
    return list(todas.values())


def ver(caso: Caso) -> Dicho:
    todas = de_todas(caso)
    # Las que sólo están en otra compu se ven allá.
    suyas = [una for una in todas if "id" in una]
    por_saber = _por_saber(todas) if todas else _sin_anotar(caso)
    if not suyas:
        return Dicho(mas=por_saber)
    from firma.observaciones.escrito import seguimiento

    cuantas = Counter(map(carta.estado, suyas))
    texto = _resumen(cuantas, len(suyas))
    notas = {una["id"]: nota for una in suyas if (nota := _para_la_nueva(una))}
    datos = {
        "total": len(suyas),
        "cuantas": cuantas,
        "siguen": cuantas["sigue"] + cuantas["parcial"],
        "texto": texto,
        "observaciones": [{**una, "estado": carta.estado(una)} for una in suyas],
        "notas": notas,
        "markdown": seguimiento(suyas, texto, notas),
    }
    return Dicho(datos, mas=por_saber)


def escrita(caso: Caso) -> str:
    """El seguimiento, como se copia."""
    datos = ver(caso).datos
    if datos is None:
        raise Falla("Esta auditoría no tiene observaciones del año pasado.")
    return str(datos["markdown"])
