"""Lo que revisa el revisor de calidad, punto por punto: lo que la auditoría ya sabe de cada uno (NIGC 2, párrafo 25)."""

from collections.abc import Callable, Sequence
from typing import Any, NamedTuple

from dudas.cliente.palabras import con_mayuscula, enumerar, seguida
from expediente import cuadre_final, independencia, riesgos
from expediente.auditable import AUDITABLE, SALIDAS
from expediente.calidad import DelAno, marcas
from expediente.correcciones import discutidas
from expediente.dinero import pesos
from expediente.leido import huella
from expediente.marcha import MARCHA
from expediente.nombres import plano
from firma.calidad.confirmado import dia_de
from firma.calidad.propuesta import datos_de, significativos
from firma.caso import Caso, Dicho, Frase, en_su_compu
from firma.independencia import equipo

Registro = dict[str, Any]

ANTES = "“Antes de firmar”"
RIESGOS = "“Antes de firmar”, en “Los riesgos y lo que les respondió”"


class Visto(NamedTuple):
    texto: str
    sustancia: Any
    """Si esto cambia, se revisa otra vez. Cuántos papeles van no es un cambio."""
    de_antes: Sequence[Any] = ()
    """La misma, como la anotaban las versiones de antes: lo que se revisó con ellas no cambió."""
    se_ve: bool = True
    """Su lugar está en el panel de esta compu: sin nada que enseñar, no sale."""


class Punto(NamedTuple):
    clave: str
    titulo: str
    donde: str
    ver: Callable[[Caso], Visto]
    de_todas: bool = True
    """Su sustancia es la misma en todas las compus de la auditoría."""


def _materialidad(caso: Caso) -> Visto:
    cifras = caso.materialidad or {}
    if not cifras.get("global"):
        return Visto("Todavía no se decide.", None)
    base = f" Base: {seguida(str(cifras['base'])).rstrip('.')}." if cifras.get("base") else ""
    dicho = f"La global es de {pesos(cifras['global'], 0)} y la de ejecución, de {pesos(cifras['ejecucion'], 0)}.{base}"
    return Visto(dicho, [cifras.get(cual) for cual in ("global", "ejecucion", "trivial")])


def _los_riesgos(caso: Caso) -> Visto:
    suyos, con_repetidos = riesgos.como_se_leen(caso.trabajo, caso.ejercicio, caso.avance)
    n = len(suyos)
    cuantos = "Hay un riesgo significativo" if n == 1 else f"Hay {n} riesgos significativos"
    return Visto(f"{cuantos}: {enumerar([f'“{uno}”' for uno in suyos])}.", sorted(con_repetidos))


def _las_conclusiones(caso: Caso) -> Visto:
    suyos = significativos(caso)
    concluidos = [uno for uno in suyos if uno["estado"] == "concluido"]
    # Cada compu numera los suyos.
    dichas = sorted([uno["riesgo"], uno["conclusion"]["texto"]] for uno in concluidos)
    faltan = len(suyos) - len(dichas)
    if not dichas:
        return Visto("Todavía no se concluye ninguno de los riesgos significativos.", {})
    falta = f" {'Falta uno' if faltan == 1 else f'Faltan {faltan}'}." if faltan else ""
    van = "Ya se concluyó uno" if len(dichas) == 1 else f"Ya se concluyeron {len(dichas)}"
    return Visto(
        f"{van} de {len(suyos)}.{falta}", dichas, [{uno["id"]: uno["conclusion"]["texto"] for uno in concluidos}]
    )


def _las_estimaciones(caso: Caso) -> Visto:
    todos = riesgos.todos(riesgos.leer(caso.trabajo, caso.ejercicio), caso.avance)
    suyas = {str(uno["riesgo"]): uno["estimacion"] for uno in todos if uno.get("estimacion")}
    cuales = f"Los riesgos que vienen de una estimación: {enumerar([f'“{una}”' for una in suyas])}."
    juntas = caso.dichos.get("estimaciones") or Dicho()
    dichos = [cuales if suyas else "Ningún riesgo de la matriz viene de una estimación contable."]
    dichos += [f"{con_mayuscula(una)}." for una in juntas.mas]
    # Lo que se revisó cuando no había nada mal no cambió.
    return Visto(" ".join(dichos), [suyas, [*juntas.incorrecciones]] if juntas.incorrecciones else suyas)


def _la_marcha(caso: Caso) -> Visto:
    dicha = MARCHA.del_ano(caso.trabajo, caso.ejercicio)
    socio = dicha.get("socio") or {}
    sustancia = [(dicha.get("conclusion") or {}).get(campo) for campo in ("concluye", "revelada", "corrida")]
    return Visto(
        str(datos_de(caso, "marcha").get("texto") or "Todavía no se revisa."),
        [*sustancia, socio.get("como"), *socio.get("senales", [])],
    )


def _las_incorrecciones(caso: Caso) -> Visto:
    dicho = caso.dichos.get("incorrecciones") or Dicho()
    if dicho.datos is None:
        falta = dicho.impide or dicho.mas
        return Visto(
            "Todavía no se leen todos los ajustes que proponen los papeles."
            if falta
            else "Los papeles terminados no dejan ninguna.",
            None,
        )
    socio = dicho.datos["socio_conclusion"] or {}
    concluyo = f" {socio['nombre']} concluyó: “{socio['conclusion']}”" if socio else ""
    sustancia, *de_antes = (
        [una, socio.get("conclusion")] for una in (dicho.datos["huella"], *dicho.datos["huellas_de_antes"])
    )
    return Visto(f"{dicho.datos['texto']}{concluyo}", sustancia, de_antes)


def _lo_discutido(caso: Caso) -> Visto:
    """Lo que se insistió contra un aviso, en todas las compus de la auditoría: quién lo decidió y cómo."""
    de_aqui = discutidas(caso.trabajo, caso.ejercicio)
    de_otras = [(en_su_compu(otra), otra["discutidas"]) for otra in caso.las_demas if otra.get("discutidas")]
    todas = [de_aqui, *(suyas for _, suyas in de_otras)]
    # Cada compu numera las suyas, y en todas se tiene que ver lo mismo.
    quedaron = {id: " ".join(sorted(unas[id] for unas in todas if id in unas)) for suyas in todas for id in suyas}
    salida = (AUDITABLE.del_ano(caso.trabajo, caso.ejercicio).get("decision") or {}).get("salida")
    encargo = f" Del encargo se decidió: {seguida(SALIDAS[salida].titulo)}." if salida in SALIDAS else ""
    if not quedaron:
        return Visto(f"Nadie insistió contra un aviso del asistente.{encargo}", [{}, salida], se_ve=False)
    n = sum(map(len, todas))
    insistieron = "Una vez se insistió" if n == 1 else f"{n} veces se insistió"
    cuales = f" ({enumerar([*de_aqui])})" if de_aqui else ""
    alla = "".join(f" {'Una fue' if len(suyas) == 1 else f'{len(suyas)} fueron'} {donde}." for donde, suyas in de_otras)
    dicho = Frase(f"{insistieron} contra un aviso del asistente", cuales, f".{alla}{encargo}")
    return Visto(dicho, [quedaron, salida], se_ve=bool(de_aqui))


def _la_independencia(caso: Caso) -> Visto:
    suyo = caso.equipo
    if suyo is None:
        anotada = caso.avance["fechas"].get("independencia") or {}
        dicho = (
            "Está anotado que todo el equipo la confirmó."
            if anotada.get("fecha")
            else "Falta anotar que el equipo la confirmó."
        )
        return Visto(dicho, anotada.get("fecha"))
    personas = suyo["personas"]
    # A quien sólo se le corrigió el nombre sigue siendo la misma persona.
    quienes = sorted([una["id"] or una["nombre"], una["estado"]] for una in personas)
    return Visto(equipo.texto(suyo), quienes, [sorted([una["nombre"], una["estado"]] for una in personas)])


def _el_socio(caso: Caso) -> Visto:
    firma = caso.firma
    quien = firma.get("persona_id")
    if not quien:
        return Visto("La auditoría todavía no dice qué socio la firma.", None)
    nombre = str(firma.get("nombre") or "El socio que firma")
    suyos, nombres = caso.papeles_de_todas, independencia.sus_nombres(
        independencia.leer(caso.trabajo, caso.ejercicio), nombre
    )
    aprobo = sum((uno.get("aprobacion") or {}).get("quien") in nombres for uno in suyos)
    papeles = f"ha aprobado {aprobo} de sus {len(suyos)} papeles" if aprobo else "todavía no aprueba ningún papel"
    return Visto(f"{nombre} la firma, y {papeles}.", str(quien))


def _los_estados(caso: Caso) -> Visto:
    cuadre, notas = datos_de(caso, "cuadre_final"), datos_de(caso, "revelaciones")
    alla = cuadre.get("de_otra")
    dichos = [str(uno["texto"]) for uno in (alla or cuadre, notas) if uno.get("texto")]
    suyo = alla or cuadre_final.del_ejercicio(caso.trabajo, caso.ejercicio) or {}
    faltan = [[una.get("cita"), una.get("falta")] for una in notas.get("faltan") or []]
    return Visto(" ".join(dichos) or "Todavía no hay un borrador de los estados.", [suyo.get("fecha"), faltan])


PUNTOS = (
    Punto("materialidad", "La materialidad", f"{ANTES}, en “Memorándum de finalización”", _materialidad),
    Punto("riesgos", "Los riesgos significativos", RIESGOS, _los_riesgos),
    Punto("conclusiones", "Lo que se concluyó de esos riesgos", RIESGOS, _las_conclusiones),
    Punto("estimaciones", "Las estimaciones contables", RIESGOS, _las_estimaciones),
    Punto("marcha", "La empresa en funcionamiento", ANTES, _la_marcha),
    Punto("incorrecciones", "Las incorrecciones sin corregir", ANTES, _las_incorrecciones),
    Punto("discutido", "Lo difícil o discutido", "“Lo que chocó con un aviso”", _lo_discutido),
    Punto("independencia", "La independencia del equipo", "“Calendario”", _la_independencia, de_todas=False),
    Punto("socio", "La participación del socio que firma", "los papeles aprobados, en “Rubros”", _el_socio),
    Punto(
        "estados", "Los estados financieros y sus notas", f"{ANTES}, en “El cuadre final de los estados”", _los_estados
    ),
)
DE_TODAS = {uno.clave for uno in PUNTOS if uno.de_todas}


def de_los_riesgos(caso: Caso) -> list[list[str]]:
    """El rubro, el nombre y la corrida de cada papel que responde a un riesgo significativo."""
    suyo, pesan = riesgos.leer(caso.trabajo, caso.ejercicio), riesgos.significativos(
        caso.trabajo, caso.ejercicio, caso.avance
    )
    # Con la revisión terminada queda esta lista: si la hiciera otra regla, se diría que cambió un papel que sigue igual.
    responden = {
        (plano(p.get("rubro", "")), plano(p.get("papel", ""))) for uno in pesan for p in riesgos.lo_prueban(suyo, uno)
    }
    todos = ([str(uno.get(campo) or "") for campo in ("rubro", "nombre", "corrida")] for uno in caso.papeles_de_todas)
    return [uno for uno in todos if (plano(uno[0]), plano(uno[1])) in responden]


def ver(caso: Caso, suyo: DelAno, revisor: Registro | None) -> list[Registro]:
    """`revisor`: cuenta lo que marcó él; lo que marcó otro antes se ve, y él lo revisa también."""
    dichos = []
    for punto in PUNTOS:
        visto = punto.ver(caso)
        valen = [huella(una) for una in (visto.sustancia, *visto.de_antes)]
        revisiones = marcas(suyo, punto.clave)
        vio = [una["vio"] for una in revisiones if revisor and una["persona_id"] == revisor["persona_id"]]
        dichos.append(
            {
                **{campo: getattr(punto, campo) for campo in ("clave", "titulo")},
                "donde": punto.donde if visto.se_ve else "",
                "texto": visto.texto,
                "estado": "revisado" if any(una in vio for una in valen) else "cambio" if vio else "sin_revisar",
                "revisiones": [
                    {"fecha": dia_de(una), "quien": una["nombre"], "nota": una.get("nota") or ""} for una in revisiones
                ],
                "huella": valen[0],
                "valen": valen,
            }
        )
    return dichos
