"""Lo que el asistente pide con `lanzar_papel`: que un papel entre a la fila de esta compu."""

import os
from collections.abc import Iterable, Mapping
from pathlib import Path
from typing import Any

from expediente import Falla, alta, avance, pendientes, reparto, riesgos
from expediente import mejoras as mejoras_de
from expediente.nombres import plano
from expediente.numeros import nueva_corrida
from expediente.papel import Papel
from expediente.tiempos import UN_DIA, ahora, minutos
from expediente.visitas import falta_lo_de_la_final
from fila.capacidad import historia
from fila.capacidad.esfuerzo import hoy
from fila.capacidad.papeles import clave_de
from fila.turnos import cambios, entradas, pase
from papeles.hechura import corridas

ESFUERZOS = ("max", "high", "medium")
# Lo que la sesión sabe y el pase de cada minuto no: con qué asistente y con qué leyes se trabaja.
DEL_ENTORNO = (
    "CLAUDE_CONFIG_DIR",
    "VAREMO_CLAUDE",
    "VAREMO_MODELO",
    "VAREMO_NORMAS",
    "VAREMO_PLANTILLAS",
    "VAREMO_VEDADO_AL_DIA",
)
DE_UNO_HECHO = ("estado", "desde", "corregido", "primera_firma", "aprobacion", "nota", "nota_por")


def _hallar(trabajo: Path, ejercicio: str, nombre: str, rubro: str | None) -> Papel:
    del_ano = avance.leer(trabajo, ejercicio)
    papeles = del_ano["papeles"]
    iguales = [papel for papel in papeles if plano(papel.get("nombre", "")) == plano(nombre)]
    # El área también se dice por su nombre. El de otra con el mismo nombre no es ése, aunque ya sea el único.
    clave = avance.clave_del_rubro(del_ano, rubro) if rubro else None
    hallados = [papel for papel in iguales if clave is None or plano(papel.get("rubro", "")) == plano(clave)]
    if len(hallados) == 1:
        return hallados[0]
    if iguales:
        rubros = ", ".join(str(papel["rubro"]) for papel in iguales)
        raise Falla(f"“{nombre}” está en {'otro rubro' if clave else 'varios rubros'} ({rubros}): di en cuál.")
    parecidos = [f"“{p['nombre']}”" for p in papeles if plano(nombre) in plano(p.get("nombre", ""))]
    for otro in alta.abiertos(trabajo):
        # Agregarlo aquí haría otro, en el año que no es.
        if (
            any(plano(p.get("nombre", "")) == plano(nombre) for p in avance.leer(trabajo, otro)["papeles"])
            and otro != ejercicio
        ):
            raise Falla(
                f"“{nombre}” no está en el alcance de {ejercicio}; en el de {otro}, sí: si es ése, dilo en `ejercicio`."
            )
    raise Falla(
        f"En el alcance de {ejercicio} no está el papel “{nombre}”."
        + (f" Se parece a {', '.join(parecidos[:5])}." if parecidos else " Agrégalo primero.")
    )


def _estaba(papel: Mapping[str, Any]) -> dict[str, Any]:
    """Cómo queda uno ya terminado si al final no se le hace nada."""
    if papel.get("estado") not in ("listo", "revisado"):
        return {}
    return {"estaba": {c: papel[c] for c in DE_UNO_HECHO if c in papel}}


def _en_la_preliminar(trabajo: Path, papel: Mapping[str, Any]) -> dict[str, Any]:
    """Con lo que se entregó entonces: si ya se quiso completar y le faltó algo, su última corrida no entregó nada."""
    corrida = papel.get("corrida")
    while corrida and not (suya := corridas.leer(trabajo, corrida)).get("entrega") and suya.get("completa"):
        corrida = suya["completa"]["de"]
    return corridas.con_la_que_lo_hizo(trabajo, {**papel, "corrida": corrida})


def _con_lo_de_su_revision(trabajo: Path, ejercicio: str, papel: Mapping[str, Any], pedido: Any) -> list[Any]:
    """Lo que además pide alguien no quita lo que halló su revisión, salvo lo que todavía espera una respuesta."""
    dichas = pedido if isinstance(pedido, list) else [pedido] if isinstance(pedido, str) else []
    faltan = pendientes.por_contestar(trabajo, ejercicio) if dichas else set()
    halladas = [una for una in papel.get("corregir") or [] if faltan.isdisjoint(una.get("pendientes") or [])]
    ya = {plano(una["que"]) for una in halladas}
    return [*halladas, *(una for una in dichas if plano(una["que"] if isinstance(una, dict) else una) not in ya)]


def _correccion(
    trabajo: Path, ejercicio: str, papel: Mapping[str, Any], pedido: Any, mejoras: Iterable[str]
) -> dict[str, Any]:
    de = papel.get("corregir_desde") or papel.get("corrida")
    anterior = corridas.leer(trabajo, de) if de else {}
    if not anterior.get("entrega"):
        raise Falla(f"“{papel['nombre']}” todavía no tiene una entrega que corregir: hazlo completo.")
    # Lo que pidió una persona y no pasó su revisión sigue siendo suyo, también lo que se acaba de hacer y nadie ha calificado.
    ultima = corridas.leer(trabajo, papel["corrida"]) if papel.get("corrida") else {}
    suyas = [*mejoras, *(id for una in (anterior, ultima) for id in (una.get("corrige") or {}).get("mejoras", []))]
    corrige = {
        "de": de,
        "que": _con_lo_de_su_revision(trabajo, ejercicio, papel, pedido),
        "mejoras": list(dict.fromkeys(una.strip().upper() for una in suyas)),
    }
    return corrige | _estaba(papel)


def _exigir_que_sean_suyas(trabajo: Path, ejercicio: str, ids: Iterable[str]) -> None:
    """El papel se llama igual cada año: se corregiría el de otro. Lo que se pidió en uno que ya cerró es para el de ahora."""
    todas, cerrados = (mejoras_de.todas(trabajo), avance.cerrados(trabajo)) if ids else ({}, set())
    for id in ids:
        suyo = todas.get(id.strip().upper(), {}).get("comentario", {}).get("ejercicio")
        if suyo and suyo != ejercicio and suyo not in cerrados:
            raise Falla(f"{id} es del papel de {suyo}, y esto iría al de {ejercicio}: lánzalo con `ejercicio` {suyo}.")


def _exigir_que_le_toque(trabajo: Path, ejercicio: str, papel: Mapping[str, Any]) -> None:
    """Lo harían las dos compus."""
    if quien := reparto.de_los_demas(trabajo, ejercicio, [papel]).get(reparto.llave(papel["rubro"], papel["nombre"])):
        raise Falla(
            f"“{papel['nombre']}” le toca a {quien} en el reparto del equipo, y se hace en su compu. Si lo pidió una persona,"
            " lánzalo con `a_mano`."
        )


def _exigir_que_no_lo_lleve_otra(trabajo: Path, ejercicio: str, papel: Mapping[str, Any], a_mano: bool) -> None:
    """Quedaría dos veces. El que allá sólo espera algo, o lleva más de un día a medias, se hace aquí si lo pide una persona."""
    from equipo.entre_compus.estados import cual_papel
    from equipo.entre_compus.papeles import las_demas, sus_papeles

    if papel.get("estado") != "pendiente" and not papel.get("de_otra"):
        return
    suyos = [uno for uno in sus_papeles(las_demas(trabajo, ejercicio)) if cual_papel(uno[0]) == cual_papel(papel)]
    alla, otra = suyos[-1] if suyos else ({}, {})
    a_medias = alla.get("estado") in ("en_fila", "elaborando") and (minutos(alla.get("desde"), ahora()) or 0) > UN_DIA
    # El que tiene algo por corregir ya se hizo.
    sin_hacer = (alla.get("estado") in ("espera", "por_instruir") or a_medias) and not alla.get("corregir")
    if not alla or otra.get("sin_acceso") or (sin_hacer and (a_mano or papel.get("pedido_distancia"))):
        return
    raise Falla(
        f"“{papel['nombre']}” ya lo lleva la compu de {otra.get('persona') or 'otra persona del equipo'}, y aquí quedaría dos veces. "
        + (
            "Si lo pidió una persona, lánzalo con `a_mano`."
            if sin_hacer
            else "Lo que haya que cambiarle se pide en esa compu; mientras espera revisión, también lo pide quien dirige la auditoría, en su"
            " renglón del panel. Si esa compu ya no se usa, primero se le quita el acceso en “Personas del despacho”."
        )
    )


def _exigir_que_espere(entrada: entradas.Entrada, se_corrige: bool = True) -> None:
    """A quien ya lo hace no le llega nada más."""
    if entrada["estado"] == "corriendo" or not se_corrige:
        raise Falla(
            f"“{entrada['papel']}” ya se está haciendo, y esto no le llega. Déjalo con `programar`, con ese papel en `tras`, para"
            " corregirlo en cuanto termine."
        )


def _agregar(entrada: entradas.Entrada, indicaciones: str, a_mano: bool) -> None:
    """A la que ya estaba en la fila, lo que ahora se dice de ella."""
    dichas = entrada.get("indicaciones") or ""
    if nuevas := indicaciones not in dichas:
        _exigir_que_espere(entrada)
    if nuevas or (a_mano and entrada["estado"] != "corriendo" and not entrada.get("a_mano")):
        juntas = f"{dichas} {indicaciones}".strip() if nuevas else dichas
        entrada = {**entrada, "a_mano": a_mano or entrada.get("a_mano"), "indicaciones": juntas, "por_asentar": True}
        entradas.guardar(entrada)
        cambios.asentar(entrada)


def _se_suma(llave: str, pedido: Any, mejoras: Iterable[str]) -> bool:
    """A la corrección de ese papel que todavía espera su turno se le agrega lo que se acaba de pedir."""
    with entradas.acomodar():
        entrada = entradas.leer(llave)
        if entrada is None:
            return False
        suya = entrada.get("corrige") or {}
        que = [suya["que"]] if isinstance(suya.get("que"), str) else suya.get("que", [])
        nuevas = [
            una for una in (pedido if isinstance(pedido, list) else [pedido]) if una is not True and una not in que
        ]
        if nuevas:
            _exigir_que_espere(entrada, bool(suya))
            suyas = dict.fromkeys([*suya["mejoras"], *(una.strip().upper() for una in mejoras)])
            entrada |= {"corrige": {**suya, "que": [*que, *nuevas], "mejoras": [*suyas]}, "por_asentar": True}
            entradas.guardar(entrada)
            cambios.asentar(entrada)
    return True


def _como_va(
    trabajo: Path, ejercicio: str, de_quien: tuple[str, str], esfuerzo: str | None, corrige: Any
) -> dict[str, Any]:
    """Con qué esfuerzo, quién lo revisa y por qué."""
    if corrige:
        return {"esfuerzo_pedido": esfuerzo or "max", "revision": "programa"}
    suya = (plano(de_quien[0]), plano(de_quien[1]))
    prueba = riesgos.de_cada_papel(trabajo, ejercicio, avance.leer(trabajo, ejercicio))
    hechas = [corrida for corrida in historia.leer(trabajo).values() if clave_de(corrida) == suya]
    toca = hoy(hechas, prueba.get(suya))
    return {
        "esfuerzo_pedido": esfuerzo or toca["esfuerzo"],
        "motivo_esfuerzo": "pedido" if esfuerzo else toca["motivo_esfuerzo"],
        "revision": "juez",
        "motivo_revision": toca["motivo"],
        "riesgo": toca.get("riesgo"),
    }


def formar(
    trabajo: Path,
    nombre: str,
    rubro: str | None = None,
    ejercicio: str | None = None,
    *,
    corregir: Any = None,
    mejoras: Iterable[str] = (),
    esfuerzo: str | None = None,
    a_mano: bool = False,
    despues_de: str | None = None,
    indicaciones: str = "",
) -> str:
    """Lo pone en la fila, si no estaba. Contesta su llave."""
    if esfuerzo and esfuerzo not in ESFUERZOS:
        raise Falla(f"El esfuerzo es uno de estos: {', '.join(ESFUERZOS)}.")
    if alta.leer(trabajo).get("ejemplo"):
        raise Falla("En la auditoría de ejemplo no se hacen papeles: pídelo en una de las tuyas.")
    ejercicio = alta.ejercicio_actual(trabajo, ejercicio)
    del_ano = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ano)
    papel = _hallar(trabajo, ejercicio, nombre, rubro)
    _exigir_que_sean_suyas(trabajo, ejercicio, mejoras)
    _exigir_que_no_lo_lleve_otra(trabajo, ejercicio, papel, a_mano)
    if not a_mano:
        _exigir_que_le_toque(trabajo, ejercicio, papel)
    de_antes = _en_la_preliminar(trabajo, papel)
    completa = not corregir and falta_lo_de_la_final(del_ano, de_antes)
    if papel.get("estado") == "calificando":
        raise Falla(f"“{papel['nombre']}” se está calificando: no se vuelve a hacer encima.")
    if papel.get("estado") == "revisado" and not (corregir or completa):
        raise Falla(
            f"“{papel['nombre']}” ya está aprobado: no se vuelve a hacer encima. Si una persona pidió cambiarlo, va con `corregir`."
        )
    de_quien = (str(papel["rubro"]), papel["nombre"])
    llave = entradas.llave_de(trabajo, ejercicio, *de_quien)
    antes = None
    if despues_de:
        primero = _hallar(trabajo, ejercicio, despues_de, None)
        antes = entradas.llave_de(trabajo, ejercicio, str(primero["rubro"]), primero["nombre"])
    if corregir and _se_suma(llave, corregir, mejoras):
        with entradas.acomodar():
            if ya_esta := entradas.leer(llave):
                _agregar(ya_esta, indicaciones, a_mano)
        return llave
    corrige = _correccion(trabajo, ejercicio, papel, corregir, mejoras) if corregir else None
    como = _como_va(trabajo, ejercicio, de_quien, esfuerzo, corrige)
    with entradas.acomodar():
        if ya_esta := entradas.leer(llave):
            _agregar(ya_esta, indicaciones, a_mano)
            return llave
        cuando = ahora()
        entrada = {
            "id": nueva_corrida(trabajo),
            "llave": llave,
            "estado": "en_fila",
            "papel": papel["nombre"],
            "rubro": de_quien[0],
            "ejercicio": ejercicio,
            "trabajo": str(trabajo),
            "desde": cuando,
            "en_fila_desde": cuando,
            "a_mano": a_mano,
            "corrige": corrige,
            "completa": {"de": de_antes["corrida"], **_estaba(papel)} if completa else None,
            # El que ya estaba hecho: lo que entregó sigue ahí hasta que entregue otra cosa.
            "estaba": {c: dicho for c, dicho in papel.items() if c in (*DE_UNO_HECHO, "corrida")}
            if papel.get("estado") in ("listo", "por_calificar")
            else None,
            **como,
            "despues_de": antes if antes != llave else None,
            "indicaciones": indicaciones,
            "entorno": {c: os.environ[c] for c in DEL_ENTORNO if os.environ.get(c)},
            "por_asentar": True,
        }
        entradas.guardar(entrada)
        cambios.asentar(entrada)
    return llave


def lanzar_papel(carpeta: Path, papel: str, rubro: str | None = None, **como: Any) -> dict[str, Any]:
    """Lo forma y arranca lo que quepa. Contesta en qué quedó, con la frase para el asistente."""
    trabajo = alta.auditoria_de(carpeta)
    llave = formar(trabajo, papel, rubro, **como)
    if como.get("corregir"):
        mejoras_de.abrir_otra_vez(trabajo, como.get("mejoras", ()))
    pase.despachar()
    entrada = entradas.leer(llave)
    if entrada is None or entrada["estado"] == "corriendo":
        texto = f"“{papel}” ya se está haciendo. Avisa cuando termine: no hace falta esperarlo."
        return {"ok": True, "estado": "corriendo", "llave": llave, "texto": texto}
    razon = entrada.get("espera", {}).get("frase", "arranca en un momento")
    texto = f"“{papel}” quedó en la fila de esta compu: {razon.rstrip('.')}. Arranca solo."
    return {"ok": True, "estado": "en_fila", "llave": llave, "razon": razon, "texto": texto}


def quitar_papel(carpeta: Path, papel: str, rubro: str | None = None) -> str:
    """Lo saca de la fila, se esté haciendo o no; vuelve a estar como estaba, o pendiente."""
    from fila.turnos import procesos

    trabajo = alta.auditoria_de(carpeta)
    ejercicio = alta.ejercicio_actual(trabajo)
    suyo = _hallar(trabajo, ejercicio, papel, rubro)
    nombre = suyo["nombre"]
    with entradas.acomodar():
        entrada = entradas.leer(entradas.llave_de(trabajo, ejercicio, str(suyo["rubro"]), nombre))
        if entrada is None:
            raise Falla(f"“{nombre}” no está en la fila.")
        motivo = corridas.SE_DETUVO if entrada["estado"] == "corriendo" else corridas.SE_QUITO
        if not procesos.detener(entrada, motivo):
            raise Falla(f"“{nombre}” ya estaba acabando: se entrega solo.")
    queda = (
        "sigue como estaba" if any(map(entrada.get, ("corrige", "completa", "estaba"))) else "vuelve a estar pendiente"
    )
    return f"“{nombre}” salió de la fila y {queda}."


def quitar_las_de(trabajo: Path, ejercicio: str) -> None:
    """Ya se cerró su legajo: lo que se siguiera haciendo no lo aprobaría nadie."""
    from fila.turnos import procesos

    suya = os.path.realpath(trabajo)
    with entradas.acomodar():
        for entrada in entradas.todas():
            if (os.path.realpath(entrada["trabajo"]), entrada["ejercicio"]) == (suya, ejercicio):
                procesos.detener(entrada, corridas.SE_CERRO)
