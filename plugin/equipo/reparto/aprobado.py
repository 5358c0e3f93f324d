"""El reparto que aprobó quien lleva la auditoría: se guarda en la nube del despacho, y cada compu tiene su copia."""

from contextlib import suppress
from datetime import datetime
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella
from cimientos.nube.cual import Cual, cual
from cimientos.nube.pedir import Negado, pedir
from equipo.reparto.nombres import abrir, cerrar
from equipo.reparto.siglas import siglas_de
from expediente import Falla, reparto
from expediente.dias import MESES, dia, las
from expediente.tiempos import ahora, minutos

SIN_AUDITORIA = "Ésta es de prueba: sus papeles no se reparten."


def la_auditoria(acceso: Acceso, trabajo: Path) -> Cual:
    suya = cual(acceso, trabajo)
    if suya is None:
        raise Falla(SIN_AUDITORIA)
    return suya


def preguntar(acceso: Acceso, trabajo: Path) -> dict[str, Any]:
    """Lo que la nube sabe del reparto y de los papeles que apartó cada compu, ya con sus nombres. Deja aquí su copia."""
    suya = la_auditoria(acceso, trabajo)
    dicho = pedir(acceso, f"/v1/reparto?empresa={suya.empresa}&ejercicio={suya.ejercicio}")
    nombres = {una["id"]: una["nombre"] for una in dicho["personas"]}
    guardado = dicho.get("reparto")
    papeles = None
    if guardado:
        papeles = [
            {
                **{campo: suyo.get(campo) for campo in ("rubro", "papel")},
                "persona_id": uno["persona"],
                "persona": nombres.get(uno["persona"]),
                "siglas": suyo.get("siglas") or None,
                "mio": uno["persona"] == dicho["yo"],
            }
            for uno in guardado["papeles"]
            if (suyo := abrir(acceso, uno.get("papel")))
        ]
    reparto.guardar(trabajo, suya.ejercicio, (guardado or {}).get("fecha", ""), papeles)
    apartados = [
        {**{campo: uno.get(campo) for campo in ("compu", "persona", "estado", "desde", "callada")}, **suyo}
        for uno in dicho["apartados"]
        if (suyo := abrir(acceso, uno.get("papel")))
    ]
    visto = {"fecha": guardado["fecha"], "quien": nombres.get(guardado.get("aprobo"))} if guardado else None
    return {**dicho, "reparto": papeles, "apartados": apartados, "aprobado": visto}


def _desde(valor: object) -> str:
    """«desde las 7:40 p. m.»; de otro día, «desde el 3 de noviembre a las 11:50 p. m.»."""
    suyo = dia(valor)
    if suyo is None:
        return ""
    a_las = las(datetime.fromisoformat(str(valor)).astimezone())
    de_hoy = suyo == datetime.now().astimezone().date()
    return f" desde {a_las}" if de_hoy else f" desde el {suyo.day} de {MESES[suyo.month - 1]} a {a_las}"


def _mensaje(uno: dict[str, Any]) -> str | None:
    if uno["estado"] == "terminado":
        return None
    como = "En curso" if uno["estado"] == "elaborando" else "En la fila"
    frase = f"{como} en la compu de {uno.get('persona') or 'otra persona del despacho'}{_desde(uno.get('desde'))}"
    frase = frase if frase.endswith(".") else f"{frase}."
    # Si se quedó sin luz a la mitad, la nube se lo guarda medio día.
    return f"{frase} Esa compu no avisa nada{_desde(uno['callada'])}" if uno.get("callada") else frase


def para_el_panel(acceso: Acceso, trabajo: Path, ejercicio: str, *, sin_nube: bool = False) -> dict[str, Any]:
    """
    Qué lleva cada compu, si contesta la nube, y a quién le toca lo demás. Sin ella vale la copia del reparto; sin copia, no se
    sabe. `sin_nube`: acaba de no contestar, y no se le espera otra vez.
    """
    dicho = None
    if not sin_nube:
        with suppress(Falla):
            dicho = preguntar(acceso, trabajo)
    if dicho is None:
        dicho = {"apartados": None, "reparto": reparto.leer(trabajo, ejercicio)}
        if dicho["reparto"] is None:
            return {"sin_reparto": True}
    mia = huella(acceso.llave, "compu", acceso.compu or "")
    suyos = dicho["reparto"] or []
    apartados = [
        {
            **{campo: uno.get(campo) for campo in ("rubro", "papel", "estado", "persona")},
            "mia": uno["compu"] == mia,
            "mensaje": _mensaje(uno),
        }
        for uno in dicho["apartados"] or []
    ]
    return {
        **({} if dicho["apartados"] is None else {"apartados": apartados}),
        "reparto": [{campo: uno[campo] for campo in ("rubro", "papel", "persona")} for uno in suyos if uno["persona"]],
        "mios": [{campo: uno[campo] for campo in ("rubro", "papel")} for uno in suyos if uno.get("mio")],
    }


def _hace(fecha: str) -> str:
    pasaron = int(minutos(fecha, ahora()) or 0)
    if pasaron < 1:
        return "hace un momento"
    return f"hace {pasaron} min" if pasaron < 60 else f"hace {pasaron // 60} h" if pasaron < 24 * 60 else "hace días"


def _otro_reparto(aprobado: dict[str, Any] | None) -> Falla:
    quien, cuando = (aprobado or {}).get("quien") or "Alguien de tu equipo", _hace(str((aprobado or {}).get("fecha")))
    return Falla(f"{quien} aprobó otro reparto {cuando}. Revísalo antes de cambiarlo.", por="otro_reparto")


def aprobar(acceso: Acceso, trabajo: Path, pedido: Any, visto: str | None = None) -> dict[str, Any]:
    """
    Contesta a cuántos papeles se les dio persona, y de cuándo quedó. `visto` es de cuándo era el reparto que se tenía a la vista,
    vacío si no había: si ya es otro, no se le pasa por encima.
    """
    suya = la_auditoria(acceso, trabajo)
    if not isinstance(pedido, list) or not all(
        isinstance(uno, dict) and uno.get("papel") and "rubro" in uno for uno in pedido
    ):
        raise Falla("No se entendió a quién le toca cada papel: vuelve a abrir “Tu equipo”.")
    pedidos = {reparto.llave(uno["rubro"], uno["papel"]): uno for uno in pedido}
    # Lo que ya se está haciendo no se volvió a repartir: sigue siendo de quien era, por si regresa.
    hoy = preguntar(acceso, trabajo)
    antes, asignados = hoy["reparto"] or [], sum(uno.get("persona_id") is not None for uno in pedidos.values())
    if visto is not None and visto != (hoy["aprobado"] or {}).get("fecha", ""):
        quedaron = {reparto.llave(uno["rubro"], uno["papel"]): uno["persona_id"] for uno in antes}
        if not pedidos or any(quedaron.get(cual, "") != uno.get("persona_id") for cual, uno in pedidos.items()):
            raise _otro_reparto(hoy["aprobado"])
        # Ya había quedado así, y la nube dejó de contestar antes de decirlo.
        return {"asignados": asignados, "visto": hoy["aprobado"]["fecha"]}
    siguen = [uno for uno in antes if reparto.llave(uno["rubro"], uno["papel"]) not in pedidos]
    # De quien dejó el despacho ya no es nada.
    estan = {una["id"] for una in hoy["personas"]}
    siguen = [{**uno, "persona_id": uno["persona_id"] if uno["persona_id"] in estan else None} for uno in siguen]
    papeles = [
        {
            "papel": cerrar(
                acceso, rubro=str(uno["rubro"]), papel=str(uno["papel"]), siglas=str(uno.get("siglas") or "")
            ),
            "persona": uno.get("persona_id"),
        }
        for uno in [*pedidos.values(), *siguen]
    ]
    try:
        pedir(
            acceso, "/v1/reparto", {**suya._asdict(), "papeles": papeles, **({} if visto is None else {"visto": visto})}
        )
    except Negado as falla:
        # Lo aprobó alguien más en ese mismo momento.
        otro = preguntar(acceso, trabajo)["aprobado"] if visto is not None and falla.codigo == 409 else None
        raise (_otro_reparto(otro) if otro and otro["fecha"] != visto else falla) from None
    # La copia de aquí, ya con los nombres de cada quien.
    quedo = preguntar(acceso, trabajo)["aprobado"]
    return {"asignados": asignados, "visto": (quedo or {}).get("fecha", "")}


def con_sus_siglas(personas: list[dict[str, Any]]) -> list[dict[str, Any]]:
    return [{**una, "siglas": siglas_de(una["nombre"])} for una in personas]
