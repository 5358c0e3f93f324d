"""Los documentos que van al legajo y a quien firma: el memorándum de finalización y el resumen para el socio."""

from typing import Any

from agenda.fechas.despues import cada_uno as lo_de_despues
from dudas.cliente.palabras import enumerar, seguida, sin_punto
from expediente.dias import dia, larga
from expediente.dinero import pesos
from firma.cierre.borrador import Borrador, limpio, lista
from firma.cierre.sabido import Sabido
from firma.correcciones import ALLA_SE_DECIDE, esperan_en_las_demas
from firma.cuadre.visto import se_aprobaron
from firma.evidencia.escrito import quien_y_cuando
from firma.litigios import de_todas

Documento = dict[str, Any]
# La norma pide dos en toda auditoría: sin ninguno, es que no se pudieron leer.
SIN_RIESGOS = "los riesgos significativos"
CLIENTE = {
    "acepta": "la empresa lo aceptó",
    "no_acepta": "la empresa no lo aceptó",
    "falta": "falta platicarlo con la empresa",
}


def frase(dicha: str) -> str:
    final = "" if dicha.endswith("?") else "."
    return f"{dicha[:1].upper()}{dicha[1:].rstrip('.')}{final}"


def _papeles(s: Sabido) -> str:
    aprobados, total = sum(p.get("estado") == "revisado" for p in s.caso.papeles_de_todas), len(s.caso.papeles_de_todas)
    if aprobados == total:
        return f"Están aprobados los {total} papeles." if total > 1 else "Está aprobado el único papel."
    if not aprobados:
        return f"Ninguno de los {total} papeles está aprobado." if total > 1 else "Falta aprobar el único papel."
    return f"{'Está aprobado' if aprobados == 1 else 'Están aprobados'} {aprobados} de {total} papeles."


def _materialidad(s: Sabido) -> str | None:
    suya = s.caso.materialidad
    if not suya:
        return None
    base = f" Se calculó así: {seguida(limpio(suya['base']).rstrip('.'))}." if suya.get("base") else ""
    trivial = (
        f"; por debajo de {pesos(suya['trivial'])}, una diferencia es claramente trivial" if suya.get("trivial") else ""
    )
    return f"La global es de {pesos(suya['global'])} y la de ejecución, de {pesos(suya['ejecucion'])}{trivial}.{base}"


def _auditable(s: Sabido) -> str | None:
    suya = s.de("auditable")
    cuando = dia((suya.get("decision") or {}).get("fecha"))
    return f"{suya['texto']} Fue el {larga(cuando)}." if cuando else suya.get("texto")


def _riesgo(b: Borrador, riesgo: dict[str, Any]) -> str:
    que, conclusion = f"**{limpio(riesgo['riesgo']).rstrip('.')}:**", riesgo.get("conclusion")
    if not conclusion:
        return f"{que} {b.hueco('lo que se concluyó', 'lo que se concluyó de cada riesgo significativo')}"
    cual = "el riesgo" if riesgo.get("es_otro") else "uno de sus papeles"
    cambio = f" Después cambió {cual}, y no se ha vuelto a concluir." if riesgo.get("cambio") else ""
    return f"{que} {frase(limpio(conclusion['texto']))} ({limpio(quien_y_cuando(conclusion))}){cambio}"


def de_la_marcha(b: Borrador, s: Sabido) -> str:
    """Lo que ya se puede decir de la empresa en funcionamiento: hasta que quien firma concluye como su papel, todavía nada."""
    marcha = s.de("marcha")
    concluida = marcha.get("situacion") == "concluida" and not marcha.get("impide")
    if concluida or (marcha.get("situacion") == "sin_senales" and not marcha.get("no_se_pudo")):
        return limpio(marcha.get("texto"))
    return b.hueco("lo que se concluyó de la empresa en funcionamiento")


def _ajustes(b: Borrador, s: Sabido) -> list[str | None]:
    if not s.ajustes:
        return [
            b.hueco("los ajustes que proponen los papeles")
            if s.sin_leer
            else "Los papeles terminados no proponen ajustes."
        ]
    suyas, por_concluir = s.de("incorrecciones"), None
    if suyas.get("situacion") == "pasan":
        socio = suyas["socio_conclusion"]
        pasan = "Pasa" if len(suyas["lista"]) == 1 else "Solas o juntas pasan"
        por_concluir = (
            f"{pasan} la materialidad. {socio['nombre']} concluyó: “{limpio(socio['conclusion'])}”"
            if socio
            else b.hueco("lo que concluye quien firma de las incorrecciones sin corregir, que pasan la materialidad")
            + " (NIA 450, párrafo 11)"
        )
    por_platicar = b.hueco("lo que decidió la empresa de los ajustes por platicar") if s.ajustes_que("falta") else None
    ajustes = lista(f"{uno.dicho('de un papel sin terminar')}: {CLIENTE[uno.cliente]}." for uno in s.ajustes)
    return [ajustes, los_que_faltan_de_leer(b, s), suyas.get("texto"), por_concluir, por_platicar]


def los_que_faltan_de_leer(b: Borrador, s: Sabido) -> str | None:
    """Los ya leídos se dicen aunque falten otros."""
    if not s.sin_leer:
        return None
    return b.hueco("los que proponen los papeles que faltan de leer", "los ajustes de los papeles que faltan de leer")


def lo_demas_por_corregir(b: Borrador, s: Sabido) -> None:
    b.seccion("Lo demás que se halló en los estados", lista(map(frase, s.otras_incorrecciones)))


def _posteriores(b: Borrador, s: Sabido) -> str:
    papel = s.posteriores
    if not papel or papel.get("estado") != "revisado":
        return b.hueco("lo que se concluyó de los hechos posteriores")
    aprobacion = papel.get("aprobacion") or {}
    cuando = dia(aprobacion.get("fecha"))
    el_dia = f" el {larga(cuando)}" if cuando else ""
    quien = limpio(aprobacion.get("quien")) or "una persona del equipo"
    return f"Se revisaron en el papel “{limpio(papel['nombre'])}”, que aprobó {quien}{el_dia} (NIA 560)."


def _de_despues(b: Borrador, s: Sabido) -> list[str]:
    """Lo que se supo con el informe ya fechado, en la compu que sea, y quién decidió qué."""
    suyos = [
        *lo_de_despues(s.caso.trabajo, s.caso.ejercicio),
        *(uno for otra in s.caso.las_demas for uno in otra.get("despues") or []),
    ]

    def dicho(uno: dict[str, Any]) -> str:
        que, decidio = frase(limpio(uno["que"])), uno["decidio"]
        if not decidio:
            falta = "lo que decidió quien firma"
            return f"{que} {b.hueco(falta, f'{falta} de lo que se supo después del informe')}"
        cuando = dia(decidio["fecha"])
        el_dia = f" el {larga(cuando)}" if cuando else ""
        return f"{que} {limpio(decidio['quien'])} decidió{el_dia}: “{sin_punto(limpio(decidio['texto']))}”."

    return (
        ["Después de fechar el informe se supo (NIA 560, párrafos 10 a 17):", lista(map(dicho, suyos))] if suyos else []
    )


def _cuadre(b: Borrador, s: Sabido) -> str | None:
    cuadre = s.de("cuadre_final")
    if not cuadre:
        return None
    if not cuadre["de_otra"] and cuadre["situacion"] == "sin_cuadrar":
        return b.hueco("el cuadre final de los estados")
    despues = cuadre["despues"]
    pudieron = f" Después {se_aprobaron(despues)}: sus cifras pudieron cambiar." if despues else ""
    return f"{limpio((cuadre['de_otra'] or cuadre)['texto'])}{pudieron}"


_LO_QUE_FALTA = {
    False: "Lo que no deja fechar el informe",
    True: "Lo que sigue por resolver, con el informe ya fechado",
}


def memorandum(s: Sabido) -> Documento:
    b = Borrador(
        "memorandum",
        "Memorándum de finalización",
        "Para el legajo: lo revisa y lo firma el responsable de la auditoría.",
    )
    informe = f"El informe se fechó el {larga(s.fechado)}." if s.fechado else None
    if not informe and s.prometido:
        informe = f"El informe se prometió para el {larga(s.prometido)}."
    b.parrafos(s.de_que_ano)
    b.seccion("Cómo va el trabajo", _papeles(s), s.como_se_lee(s.de("cobertura").get("texto") or ""), informe)
    b.seccion("Si la auditoría se puede hacer", _auditable(s))
    b.seccion(
        "La materialidad",
        _materialidad(s) or b.hueco("la materialidad"),
        b.hueco("si la materialidad sigue siendo adecuada con las cifras finales") + " (NIA 450, párrafo 10)",
    )
    b.seccion("Los riesgos significativos", lista(_riesgo(b, uno) for uno in s.significativos) or b.hueco(SIN_RIESGOS))
    demas = [uno for uno in s.riesgos if uno.get("conclusion") and not uno["significativo"]]
    b.seccion("Los demás riesgos que se concluyeron", lista(_riesgo(b, uno) for uno in demas))
    b.seccion("La empresa en funcionamiento", de_la_marcha(b, s))
    b.seccion("Los ajustes propuestos", *_ajustes(b, s))
    lo_demas_por_corregir(b, s)
    b.seccion("Los estados financieros", _cuadre(b, s))
    b.seccion("Los hechos posteriores", _posteriores(b, s), *_de_despues(b, s))
    expertos = s.de("experto").get("papeles") or []
    b.seccion("Los saldos iniciales", lista(map(frase, s.dicho_de("saldos"))))
    componentes = s.de("grupo").get("componentes") or []
    b.seccion(
        "El grupo",
        lista(f"**{limpio(una['nombre'])}:** {sin_punto(una['quien_texto'])}. {una['texto']}" for una in componentes),
    )
    cartas = lista(f"**{limpio(abogado)}:** {limpio(como_va)}" for abogado, como_va in de_todas(s.caso))
    b.seccion("Los litigios y reclamaciones", cartas and "Cómo va la carta de la empresa a cada abogado:", cartas)
    b.seccion("El trabajo de expertos", lista(frase(uno["socio"]) for uno in expertos))
    b.seccion("Lo que sigue abierto", lista(frase(limpio(p["titulo"])) for p in s.abiertos))
    b.seccion(_LO_QUE_FALTA[bool(s.fechado)], lista(map(frase, s.impide)))
    b.seccion(
        "Conclusión",
        b.hueco(
            "la conclusión de quien firma: si la evidencia es suficiente y adecuada, y qué opinión propone",
            "la conclusión de quien firma",
        )
        + " (NIA 330, párrafo 26)",
    )
    b.parrafos(
        f"| Responsable de la auditoría |\n| --- |\n| <br><br>{s.socio or b.hueco('quién firma el informe')}<br>Fecha: |"
    )
    return b.datos()


def _cuantas(n: int, una: str, varias: str) -> str:
    return una if n == 1 else f"{n} {varias}"


def _los_riesgos(s: Sabido) -> str:
    faltan = sum(uno["estado"] != "concluido" for uno in s.riesgos)
    if not s.riesgos:
        return "No se pudieron leer los riesgos."
    if not faltan:
        return "Todos los riesgos están concluidos."
    if faltan == len(s.riesgos):
        return f"Ninguno de los {faltan} riesgos está concluido." if faltan > 1 else "Falta concluir el único riesgo."
    return f"De {len(s.riesgos)} riesgos, {_cuantas(faltan, 'falta concluir uno', 'están sin concluir')}."


_COMO_VAN = {"acepta": "ya aceptó", "no_acepta": "no aceptó", "falta": "falta platicar"}


def _los_ajustes(s: Sabido) -> str:
    sin_leer = "Todavía no se leen todos los ajustes que proponen los papeles." if s.sin_leer else None
    if not s.ajustes:
        return sin_leer or "Los papeles terminados no proponen ajustes."
    dichos = [
        f"{como} {'uno' if len(suyos) == 1 else len(suyos)}"
        for cliente, como in _COMO_VAN.items()
        if (suyos := s.ajustes_que(cliente))
    ]
    la_empresa = "" if len(s.ajustes_que("falta")) == len(s.ajustes) else "la empresa "
    return " ".join(
        filter(
            None,
            [
                f"De los ajustes propuestos, {la_empresa}{enumerar(dichos)}.",
                s.de("incorrecciones").get("texto"),
                sin_leer,
            ],
        )
    )


def _la_fecha(s: Sabido) -> str:
    n = len(s.impide)
    if s.fechado:
        sigue = f" {_cuantas(n, 'Una cosa sigue', 'cosas siguen')} por resolver." if n else ""
        return f"El informe se fechó el {larga(s.fechado)}.{sigue}"
    if n:
        return f"{_cuantas(n, 'Una cosa no deja', 'cosas no dejan')} fechar el informe."
    return ALLA_SE_DECIDE if esperan_en_las_demas(s.caso) else "Hoy nada detiene la fecha del informe."


def socio(s: Sabido) -> Documento:
    b = Borrador("socio", "Resumen para el socio", "Sólo para el socio que firma: no se le manda al cliente.")
    marcha = s.como_se_lee(limpio(s.de("marcha").get("renglon") or s.de("marcha").get("texto")))
    renglones = [_la_fecha(s), _papeles(s), _los_riesgos(s), _los_ajustes(s), *([marcha] if marcha else [])]
    b.parrafos(s.de_que_ano, lista(renglones))
    b.seccion(_LO_QUE_FALTA[bool(s.fechado)], lista(map(frase, s.impide)))
    b.seccion(
        "Lo que conviene saber" if s.fechado else "Lo que conviene saber antes de firmar", lista(map(frase, s.mas))
    )
    b.seccion("La materialidad", _materialidad(s))
    return b.datos("\n".join([f"{b.titulo}.", s.de_que_ano, *renglones]))
