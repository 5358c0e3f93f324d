"""Lo que se contesta entre las compus que llevan una misma auditoría. Sólo lo corre la aplicación.

del_equipo.py vuelta [--con-espera] [--desde -] --trabajo T…   deja lo de esta compu, aplica lo que le contestaron y lee
    lo demás; en la entrada, la firma de lo que la aplicación ya tiene de cada una: [[T//2026, firma]…]
del_equipo.py responder --desde -              {compu, clase, id, eleccion, texto, quien, vio: {huella, corrida}}; al aprobar,
    además sin_fuentes, confirmado y normal, el archivo con lo que suele tomar cada papel; con nube_callada, se registra en ella después
del_equipo.py pasar --id Q4 (--a COMPU | --quitar) [--quien Q]
del_equipo.py escoger --rubro R --papel P [--a COMPU] [--quien Q]     de uno que hicieron dos, el que se queda; sin --a, el de ésta
del_equipo.py dicho --rid R…                   su asistente ya supo lo que se contestó
del_equipo.py publicar                         deja otra vez lo de esta compu
"""

from collections.abc import Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any

from comun import Falla, correr, exigir, la_auditoria, leer_desde, opciones, responder, varias

from cimientos.nube import acceso


def _acceso() -> acceso.Acceso:
    suyo = acceso.leer()
    if suyo is None or not suyo.compu:
        raise Falla("Esta compu no está conectada con la nube de tu despacho.")
    return suyo


def _una(
    trabajo: Path, suyo: acceso.Acceso, fila: list[dict[str, Any]], conocidas: dict[str, str]
) -> Iterator[dict[str, Any]]:
    """Lo de cada año que sigue abierto. Lo que falla en uno, o en una auditoría, no detiene a los demás."""
    from equipo import vuelta
    from equipo.decisiones.registro import por_decir
    from equipo.entre_compus.compartir import toca_volver
    from expediente import alta

    dicho: dict[str, Any] = {"trabajo": str(trabajo)}

    def no_se_pudo(error: Exception) -> dict[str, Any]:
        return {
            **dicho,
            "error": str(error) if isinstance(error, Falla) else "No se pudo.",
            "clase_error": type(error).__name__,
        }

    try:
        for ejercicio in alta.en_cada_ano(trabajo):
            dicho["ejercicio"] = ejercicio
            try:
                if dada := vuelta.dar(trabajo, suyo, fila, conocidas.get(f"{trabajo}//{ejercicio}")):
                    empresa = alta.leer(trabajo).get("empresa") or trabajo.name
                    yield {**dicho, "empresa": empresa, **dada}
                elif faltan := por_decir(trabajo):
                    # Sin su carpeta del equipo, lo que se decidió a distancia también le toca a su asistente.
                    yield {**dicho, "por_decir": faltan}
            except Exception as error:
                yield no_se_pudo(error)
        # Con todos sus años cerrados nadie más se lo dice a su asistente.
        faltan = [] if alta.abiertos(trabajo) else por_decir(trabajo)
        if (toca := toca_volver(trabajo, suyo)) or faltan:
            yield {"trabajo": str(trabajo), "por_juntar": toca, "por_decir": faltan}
    except Exception as error:
        yield no_se_pudo(error)


def vuelta(args: list[str]) -> None:
    from fila.turnos import entradas

    con_espera, conocidas = "--con-espera" in args, {}
    quedan = [arg for arg in args if arg != "--con-espera"]
    if "--desde" in quedan:
        donde_va = quedan.index("--desde")
        conocidas = dict(leer_desde(quedan[donde_va + 1]))
        del quedan[donde_va : donde_va + 2]
    suyo, fila = _acceso(), entradas.todas()
    auditorias = [una for uno in varias(quedan, "trabajo") for una in _una(Path(uno), suyo, fila, conocidas)]
    por_crear = [una["publicado"].pop("por_crear") for una in auditorias if "por_crear" in (una.get("publicado") or {})]
    if not con_espera:
        for una in auditorias:
            una.pop("espera", None)
    responder({"auditorias": auditorias, "por_crear": sum(por_crear, [])})


def _suya() -> tuple[Any, dict[str, Any]]:
    from equipo.espera import auditoria, leer_espera

    trabajo = la_auditoria()
    suya = auditoria(trabajo, _acceso(), aunque_no_este=True)
    espera = suya and leer_espera(trabajo, suya.acceso)
    if suya is None or espera is None:
        raise Falla("Esta auditoría no la llevan varias compus.")
    return suya, espera


def _dejar(suya: Any, *, sin_nube: bool = False) -> None:
    """
    Lo contestado ya quedó anotado: si ahora no se puede dejar, se deja en la siguiente vuelta. Ella pide la carpeta que falte:
    si se pidiera aquí, esto correría otra vez y diría que ya se contestó.
    """
    from equipo import vuelta

    with suppress(Falla, OSError):
        vuelta.publicar(suya.trabajo, suya.acceso, sin_nube=sin_nube)


def contestar(args: list[str]) -> None:
    from equipo.decisiones import mandar

    desde = exigir(opciones(args, ["desde"]), "desde")[0]
    dicha, (suya, espera) = leer_desde(desde), _suya()
    try:
        respuesta = mandar.responder(suya, espera, dicha, con_nube=not dicha.get("nube_callada"))
    except mandar.Confirmar as duda:
        return responder(duda.pregunta)
    except mandar.OtraVersion as otra:
        return responder({"error": str(otra), "otra_version": True})
    except Falla as falla:
        return responder({"error": str(falla)})
    para = next((una for una in espera["gente"] if una["compu"] == respuesta["para"]), None)
    sin_nube = not respuesta.get("en_la_nube")
    _dejar(suya, sin_nube=sin_nube)
    responder({"ok": True, "respuesta": {**respuesta, "sin_nube": sin_nube}, "para": para})


def pasar(args: list[str]) -> None:
    from equipo.decisiones import mandar

    dadas = opciones(args, ["id", "a", "quien"], ["quitar"])
    (id,), (suya, espera) = exigir(dadas, "id"), _suya()
    if "quitar" not in dadas:
        exigir(dadas, "a")
    try:
        pasada = mandar.pasar(suya, espera, id, dadas.get("a"), dadas.get("quien", ""))
    except Falla as falla:
        return responder({"error": str(falla)})
    _dejar(suya)
    responder({"ok": True, "id": id, "pasada": pasada})


def escoger(args: list[str]) -> None:
    from equipo.decisiones.escoger import escoger as quedarse_con

    dadas = opciones(args, ["rubro", "papel", "a", "quien"])
    (rubro, papel), (suya, espera) = exigir(dadas, "rubro", "papel"), _suya()
    try:
        quedarse_con(suya, espera, rubro, papel, dadas.get("a"), dadas.get("quien", ""))
    except Falla as falla:
        return responder({"error": str(falla)})
    _dejar(suya)
    responder({"ok": True})


def dicho(args: list[str]) -> None:
    from equipo.decisiones.registro import DEL_EQUIPO

    cuales, trabajo = varias(args, "rid"), la_auditoria()
    with DEL_EQUIPO.cambiar(trabajo) as dato:
        for rid in cuales:
            dato["aplicadas"].get(rid, {}).pop("por_decir", None)
    responder({"ok": True})


def publicar(args: list[str]) -> None:
    from equipo import vuelta

    opciones(args, [])
    responder(vuelta.publicar(la_auditoria(), _acceso()))


if __name__ == "__main__":
    correr(
        {
            "vuelta": vuelta,
            "responder": contestar,
            "pasar": pasar,
            "escoger": escoger,
            "dicho": dicho,
            "publicar": publicar,
        }
    )
