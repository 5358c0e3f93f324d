"""Lo que alguien le cambiaría a un papel terminado. Corre en la carpeta de la auditoría.

mejoras.py ver [--id M3]                las que hay, con lo que les ha pasado
mejoras.py por_hacer                    las que nadie ha atendido o siguen a prueba; con --ejercicio, sin las de otro año abierto
mejoras.py comentar --desde - [--version ARCHIVO]      {rubro, papel, texto, quien, ya}: sólo una persona, desde la
    aplicación; con su archivo arreglado a mano, que se guarda entero
mejoras.py proponer --desde -           {rubro, papel, texto, causa: instructivo|regla|las_dos, regla, nivel}: lo que una
    revisión encontró, para que no vuelva a suceder
mejoras.py comparar --id M3 [--archivo A]       la versión de la persona contra lo que entregó Varemo
mejoras.py version --id M3 --archivo A          guarda una plantilla o un instructivo antes de que la mejora lo cambie
mejoras.py resultado --id M3 --estado papel|empresa|instructivo|instructivo_paso|instructivo_no_paso|no_aplica|al_socio
    [--nota T] [--destinos entrega,empresa,predeterminada,instructivo] [--nivel forma|fondo|juicio] [--forma]
    [--pendiente P3] [--instructivo] [--entro --porque T --evidencia T --empresas N --foto RUTA]
    papel: cambió él o su plantilla; empresa: va a la ficha; instructivo: está a prueba, y después pasó o no pasó. Con destinos
    puede faltar
mejoras.py deshacer --id M3 --razon T              regresa lo que la mejora cambió
mejoras.py regla --id M3 --texto T      escribe otra vez su regla general, sin lo que traía de la auditoría
mejoras.py tapados                      lo que Varemo corrigió de un instructivo que el de la auditoría tapa
mejoras.py tapado_visto --archivo A --razon T      ya se juntaron, o se queda el de la auditoría
mejoras.py de_otras --trabajo CARPETA… [--ausente=CARPETA]…     lo que se enseñó en esas auditorías, sin lo que nombre a alguien; lo
    corre la aplicación. De las ausentes, que hoy no se alcanzan, se queda lo que ya se sabía
mejoras.py usar_de_otra --renglones A           los que una persona leyó juntos en su tarjeta; lo corre su “Así”
mejoras.py quitar_de_otra --papel P --quien Q     una persona quita lo que se enseñó en otra auditoría de ese papel
mejoras.py reglas_por_mandar            las que la aplicación todavía no le manda a Varemo
mejoras.py regla_vista --id M3 --desde -        {"regla"}: una persona la vio entera en la lista de mejoras; sale un día después
mejoras.py dejar_regla --id M3 --quien Q        una persona dijo que no salga
mejoras.py regla_mandada --id M3 --folio F | --no-salio T       en qué quedó una
"""

from contextlib import suppress
from functools import cache
from pathlib import Path

from comun import Falla, con_auditorias, correr, exigir, la_persona, leer_desde, opciones, responder, varias

from expediente import alta, avance, firma, mejoras, pendientes
from papeles import instructivos


def _trabajo() -> Path:
    return alta.auditoria_de(Path.cwd())


def ver(args: list[str]) -> None:
    dadas = opciones(args, ["id"])
    trabajo = _trabajo()
    responder(mejoras.la(trabajo, dadas["id"]) if dadas.get("id") else list(mejoras.todas(trabajo).values()))


def por_hacer(args: list[str]) -> None:
    responder(mejoras.por_hacer(_trabajo(), opciones(args, []).get("ejercicio")))


def _pedido(args: list[str], *mas: str) -> tuple[dict, dict[str, str]]:
    dadas = opciones(args, ["desde", *mas])
    pedido = leer_desde(*exigir(dadas, "desde"))
    if not isinstance(pedido, dict):
        raise Falla("Una mejora dice de qué papel es y qué le cambiarías.")
    # El mismo papel se hace cada año.
    trabajo = _trabajo()
    return {**pedido, "ejercicio": alta.ejercicio_actual(trabajo) if alta.anos(trabajo) else None}, dadas


def comentar(args: list[str]) -> None:
    persona = la_persona("Esto lo pide una persona, desde la aplicación; lo que encuentres tú va con `proponer`.")
    pedido, dadas = _pedido(args, "version")
    pedido.pop("via", None)
    # Quien arregló un papel no lo aprueba él mismo: se sabe por su nombre, el mismo con que aprueba.
    pedido["quien"] = persona.nombre(str(pedido.get("quien") or ""))
    version = dadas.get("version")
    responder(mejoras.comentar(_trabajo(), pedido, Path(version) if version else None))


def proponer(args: list[str]) -> None:
    pedido, _ = _pedido(args)
    trabajo = _trabajo()
    # De uno que no está en el alcance, nadie la atiende.
    del_ano = avance.leer(trabajo, alta.ejercicio_actual(trabajo, pedido.get("ejercicio")))
    papel = avance.el_papel(del_ano, str(pedido.get("rubro") or ""), str(pedido.get("papel") or ""))
    pedido |= {"rubro": str(papel["rubro"]), "papel": papel["nombre"]}
    responder(mejoras.comentar(trabajo, {"quien": "El asistente revisor", **pedido, "via": "revision", "ya": False}))


def comparar(args: list[str]) -> None:
    from papeles.mejoras.mejorado import comparar as con_lo_entregado

    dadas = opciones(args, ["id", "archivo"])
    (id,) = exigir(dadas, "id")
    responder(con_lo_entregado(_trabajo(), id, dadas.get("archivo")))


def version(args: list[str]) -> None:
    from papeles.mejoras.mejorado import guardar_version

    responder(guardar_version(_trabajo(), *exigir(opciones(args, ["id", "archivo"]), "id", "archivo")))


def resultado(args: list[str]) -> None:
    con_valor = ["id", "estado", "nota", "destinos", "nivel", "pendiente", "porque", "evidencia", "empresas", "foto"]
    banderas = ["forma", "instructivo", "entro"]
    dadas = opciones(args, con_valor, banderas)
    (id,) = exigir(dadas, "id")
    if not dadas.get("empresas", "0").isdigit():
        raise Falla("Con cuántas empresas se probó va en número.")
    dicho = {
        **dadas,
        **{bandera: True for bandera in banderas if bandera in dadas},
        "destinos": [d.strip() for d in dadas.get("destinos", "").split(",") if d.strip()],
    }
    trabajo = _trabajo()
    dicho["socio"] = _lo_que_autorizo_el_socio(trabajo, mejoras.la(trabajo, id))
    quedo = mejoras.resultado(trabajo, id, dicho)
    if dicho.get("estado") in ("no_aplica", "al_socio"):
        _se_queda_igual(trabajo, mejoras.la(trabajo, id)["comentario"])
    responder(quedo)


def _lo_que_autorizo_el_socio(trabajo: Path, suya: dict) -> str:
    """Lo dice su respuesta, y no quien lo anota: el pendiente pudo ser de otra cosa, o contestarlo alguien más."""
    antes = suya.get("resultado") or {}
    if antes.get("estado") != "al_socio":
        return ""
    ejercicio = alta.ejercicio_actual(trabajo, suya["comentario"].get("ejercicio"))
    socio = firma.la_del_informe(trabajo, ejercicio).get("nombre")
    return pendientes.lo_que_acepto(trabajo, str(antes["pendiente"]).upper(), socio) if socio else ""


def _se_queda_igual(trabajo: Path, suya: dict) -> None:
    """Mientras se revisaba, en las demás compus nadie aprobaba su papel."""
    # La mejora ya quedó anotada: sin esto sólo tardan más.
    with suppress(Falla), avance.cambiar(trabajo, suya.get("ejercicio") or alta.ejercicio_actual(trabajo)) as del_ano:
        papel = avance.buscar(del_ano, suya["rubro"], suya["papel"])
        if papel and papel["estado"] == "listo" and avance.sigue_abierto(del_ano):
            avance.se_miro(papel)


def deshacer(args: list[str]) -> None:
    from papeles.mejoras.mejorado import deshacer as regresar

    dadas = opciones(args, ["id", "quien", "razon"])
    responder(regresar(_trabajo(), *exigir(dadas, "id", "quien", "razon")))


def regla(args: list[str]) -> None:
    responder(mejoras.escribir_regla(_trabajo(), *exigir(opciones(args, ["id", "texto"]), "id", "texto")))


def de_otras(args: list[str]) -> None:
    from soporte.revisor.de_programa import nombres_propios
    from soporte.revisor.hallar import hallar
    from soporte.revisor.nombres import de_las_auditorias

    dadas, resto = con_auditorias(args)
    trabajo, otras, ausentes = _trabajo(), [*map(Path, dadas)], [*map(Path, varias(resto, "ausente"))]
    suyos = cache(lambda: de_las_auditorias([trabajo, *otras]))

    def sin_nombres(renglones: list[str]) -> list[str]:
        return [uno for uno in renglones if not hallar(uno, suyos(), de_persona=True) and not nombres_propios(uno)]

    # La de ejemplo se le enseña a cualquiera: de las demás no entra nada.
    otras = [] if alta.leer(trabajo).get("ejemplo") else otras
    responder({"papeles": [*instructivos.aprender(trabajo, otras, sin_nombres, ausentes)]})


def usar_de_otra(args: list[str]) -> None:
    la_persona("Eso lo contesta una persona, en su tarjeta.")
    (renglones,) = exigir(opciones(args, ["renglones"]), "renglones")
    instructivos.usar_de_otra(_trabajo(), renglones)
    responder({"ok": True})


def quitar_de_otra(args: list[str]) -> None:
    la_persona("Eso lo quita una persona, desde la aplicación.")
    papel, _ = exigir(opciones(args, ["papel", "quien"]), "papel", "quien")
    instructivos.quitar_de_otra(_trabajo(), papel)
    responder({"ok": True})


def reglas_por_mandar(args: list[str]) -> None:
    opciones(args, [])
    responder(mejoras.reglas_por_mandar(_trabajo()))


def regla_vista(args: list[str]) -> None:
    la_persona("Eso lo ve una persona, en la lista de mejoras.")
    dadas = opciones(args, ["id", "desde"])
    id, desde = exigir(dadas, "id", "desde")
    responder(mejoras.regla_vista(_trabajo(), id, str(leer_desde(desde)["regla"])))


def dejar_regla(args: list[str]) -> None:
    persona = la_persona("Eso lo decide una persona, en la lista de mejoras.")
    id, quien = exigir(opciones(args, ["id", "quien"]), "id", "quien")
    responder(mejoras.dejar_regla(_trabajo(), id, persona.nombre(quien)))


def regla_mandada(args: list[str]) -> None:
    dadas = opciones(args, ["id", "folio", "no-salio"])
    que = "no-salio" if "no-salio" in dadas else "folio"
    id, dicho = exigir(dadas, "id", que)
    responder(mejoras.anotar(_trabajo(), id, "regla", **{que.replace("-", "_"): dicho}))


def tapados(args: list[str]) -> None:
    opciones(args, [])
    responder({"tapados": instructivos.tapados(_trabajo())})


def tapado_visto(args: list[str]) -> None:
    campos = ("archivo", "quien", "razon")
    instructivos.tapado_visto(_trabajo(), *exigir(opciones(args, campos), *campos))
    responder({"ok": True})


if __name__ == "__main__":
    correr(
        {
            "ver": ver,
            "por_hacer": por_hacer,
            "comentar": comentar,
            "proponer": proponer,
            "comparar": comparar,
            "version": version,
            "resultado": resultado,
            "deshacer": deshacer,
            "regla": regla,
            "tapados": tapados,
            "tapado_visto": tapado_visto,
            "de_otras": de_otras,
            "usar_de_otra": usar_de_otra,
            "quitar_de_otra": quitar_de_otra,
            "reglas_por_mandar": reglas_por_mandar,
            "regla_vista": regla_vista,
            "dejar_regla": dejar_regla,
            "regla_mandada": regla_mandada,
        }
    )
