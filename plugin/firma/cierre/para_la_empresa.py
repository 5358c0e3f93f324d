"""Lo que sale del despacho o le llega de la empresa: la comunicación a los encargados del gobierno, la carta de
manifestaciones y la junta de cierre. No lleva nada que sólo sea del despacho."""

from typing import Any

from expediente import observaciones
from expediente.dias import larga
from firma.cierre.borrador import Borrador, limpio, lista
from firma.cierre.del_informe import SIN_RIESGOS, de_la_marcha, frase, lo_demas_por_corregir, los_que_faltan_de_leer
from firma.cierre.sabido import Sabido
from firma.incorrecciones.leidas import Ajuste
from firma.observaciones import de_todas

Documento = dict[str, Any]


def _uno_por_uno(ajustes: list[Ajuste]) -> str:
    return lista(f"{uno.dicho()}." for uno in ajustes)


def _las_otras(b: Borrador, s: Sabido) -> list[str]:
    """Cuáles se quedan en la carta lo ve quien la completa."""
    if not s.otras_incorrecciones:
        return []
    cuales = b.hueco(
        "de lo que sigue, quitar lo que ya se corrigió o ya está entre los ajustes", "qué más sigue sin corregir"
    )
    return [cuales, lista(map(frase, s.otras_incorrecciones))]


def _incorrecciones(b: Borrador, s: Sabido) -> list[str]:
    suyas, se_pide = s.sin_corregir, "Les pedimos que se corrijan (NIA 450, párrafo 12)."
    if suyas is None:
        return [b.hueco("las incorrecciones que quedaron sin corregir"), *_las_otras(b, s), se_pide]
    if not suyas and not s.otras_incorrecciones:
        return ["No quedaron sin corregir incorrecciones de las que encontramos."]
    return ["Éstas quedaron sin corregir:", _uno_por_uno(suyas), *_las_otras(b, s), se_pide]


def _lo_que_creen(b: Borrador, s: Sabido) -> str:
    """Que no son materiales lo dice la dirección: si pasan la materialidad, nadie las ha medido con ella o no se sabe cuáles son, no lo dice sola la carta."""
    situacion = s.de("incorrecciones").get("situacion")
    pasan = ": pasan la materialidad de la auditoría" if situacion == "pasan" else ""
    if situacion != "no_pasan" or s.otras_incorrecciones or s.sin_corregir is None:
        return b.hueco(
            f"si la dirección cree que no son materiales, y por qué{pasan}",
            "lo que cree la dirección de las incorrecciones sin corregir",
        )
    return "Creemos que éstas, solas o juntas, no son materiales para los estados financieros en su conjunto"


def _siguen(s: Sabido, significativas: bool) -> list[str]:
    """De la carta del año pasado, lo que no se ha corregido del todo."""
    como = {"sigue": "", "parcial": " (se corrigió sólo en parte)"}
    return [
        frase(f"{limpio(una['titulo']).rstrip('.')}{como[va]}")
        for una in de_todas(s.caso)
        if (va := observaciones.estado(una)) in como and (una.get("significativa") or not significativas)
    ]


def gobierno(s: Sabido) -> Documento:
    b = Borrador(
        "gobierno",
        "Comunicación con los encargados del gobierno",
        "Para los encargados del gobierno de la empresa: la revisa y la firma el responsable de la auditoría, y la manda el despacho.",
    )
    b.seccion(
        "De qué respondemos",
        "Nuestra responsabilidad es opinar sobre los estados financieros que la dirección prepara con la supervisión de ustedes. "
        "La auditoría no los releva, ni a la dirección ni a ustedes, de sus responsabilidades (NIA 260 (Revisada), párrafo 14).",
    )
    b.seccion(
        "Los riesgos significativos que revisamos",
        lista(frase(limpio(uno["riesgo"])) for uno in s.significativos) or b.hueco(SIN_RIESGOS),
    )
    b.seccion(
        "Las prácticas contables",
        b.hueco(
            "nuestra opinión sobre las políticas, las estimaciones y lo revelado", "las prácticas contables (inciso a)"
        ),
    )
    b.seccion(
        "Las dificultades de la auditoría",
        b.hueco("las que fueron importantes, o que no las hubo", "las dificultades importantes (inciso b)"),
    )
    b.seccion(
        "Lo que hablamos con la dirección",
        b.hueco(
            "los asuntos importantes que se platicaron con la dirección", "lo que se habló con la dirección (inciso c)"
        ),
        "También le pedimos que nos confirme por escrito lo que nos dijo, en su carta de manifestaciones.",
    )
    b.seccion(
        "Lo que afecta nuestro informe",
        b.hueco("lo que cambie su forma o su contenido, o que nada lo cambia", "lo que afecta el informe (inciso d)"),
    )
    b.seccion("Las incorrecciones sin corregir", *_incorrecciones(b, s))
    marcha = s.de("marcha")
    if marcha.get("situacion") == "concluida" or marcha.get("impide") or s.sin_leer_la_marcha:
        b.seccion("La empresa en funcionamiento", de_la_marcha(b, s))
    siguen = _siguen(s, significativas=True)
    b.seccion(
        "El control interno",
        "Las deficiencias significativas que encontramos van por escrito en nuestra carta de observaciones (NIA 265, párrafo 9)."
        if s.hay_carta
        else b.hueco(
            "las deficiencias significativas que encontramos, o que no las hubo",
            "las deficiencias significativas del control interno",
        ),
        f"De las que ya les {s.comunico}, {'sigue' if len(siguen) == 1 else 'siguen'} sin corregirse:"
        if siguen
        else None,
        lista(siguen),
    )
    b.parrafos(
        "Esta comunicación es sólo para ustedes y para la dirección: no se preparó para nadie más.",
        f"<br><br>{s.socio or b.hueco('quién firma el informe')}<br>Responsable de la auditoría",
    )
    b.arriba(b.hueco("la fecha"), f"A {b.hueco('a quién va dirigida')}:", _de_que(s))
    return b.datos()


def _de_que(s: Sabido) -> str:
    return (
        f"{'Terminamos' if s.fechado else 'Estamos por terminar'} la auditoría de los {s.estados}. Éstos son los asuntos que las normas nos piden comunicarles "
        "(NIA 260 (Revisada), párrafos 14 a 16)."
    )


def manifestaciones(s: Sabido) -> Documento:
    b = Borrador(
        "manifestaciones",
        "Carta de manifestaciones de la dirección",
        "La firma la dirección y se dirige al despacho; se fecha lo más cerca posible del informe y nunca después.",
    )
    b.seccion(
        "Los estados financieros",
        lista(
            [
                "Cumplimos nuestra responsabilidad, como dice la carta de encargo, de preparar los estados financieros conforme a las "
                "Normas de Información Financiera mexicanas, y se presentan razonablemente (NIA 580, párrafo 10).",
                "Los métodos, los datos y los supuestos de las estimaciones contables son adecuados (NIA 540 (Revisada), párrafo 37).",
                "Las relaciones y las operaciones con partes relacionadas están registradas y reveladas (NIA 550, párrafo 26).",
                "Los hechos posteriores al cierre que piden un ajuste o una revelación lo tienen (NIA 560, párrafo 9).",
            ]
        ),
    )
    b.seccion(
        "La información que les dimos",
        lista(
            [
                "Les dimos acceso a toda la información que conocemos y que es relevante, a la que además nos pidieron, y sin "
                "restricciones a las personas de la empresa (NIA 580, párrafo 11).",
                "Todas las operaciones están registradas y se reflejan en los estados financieros (NIA 580, párrafo 11).",
                "Somos responsables del control interno que previene y detecta el fraude: de diseñarlo, implementarlo y mantenerlo "
                "(NIA 240).",
                "Les dijimos lo que valoramos del riesgo de fraude, y todo fraude o sospecha que conocemos (NIA 240).",
                "Les dijimos todo incumplimiento, conocido o posible, de leyes y reglamentos que afecte los estados financieros "
                "(NIA 250 (Revisada), párrafo 17).",
                "Les dijimos todos los litigios y reclamaciones, reales o posibles, y están registrados y revelados (NIA 501, "
                "párrafo 12).",
                "Les dijimos quiénes son nuestras partes relacionadas y todas las operaciones con ellas (NIA 550, párrafo 26).",
            ]
        ),
    )
    if s.de("marcha").get("senales") or s.sin_leer_la_marcha:
        b.seccion(
            "La empresa en funcionamiento",
            b.hueco(
                "quitar esto si nada pone en duda que la empresa siga operando",
                "si algo pone en duda que la empresa siga operando",
            )
            if s.sin_leer_la_marcha
            else None,
            "Les dijimos nuestros planes ante lo que pone en duda que la empresa siga operando, y se pueden llevar a cabo (NIA 570 "
            "(Revisada), párrafo 16).",
        )
    suyas = s.sin_corregir
    if suyas is None or suyas or s.otras_incorrecciones:
        b.seccion(
            "Las incorrecciones sin corregir",
            f"{_lo_que_creen(b, s)} (NIA 450, párrafo 14):",
            b.hueco("las incorrecciones sin corregir") if suyas is None else _uno_por_uno(suyas),
            *_las_otras(b, s),
        )
    b.parrafos(
        f"<br><br>{b.hueco('nombre y cargo de quien firma', 'quién la firma por la dirección')}<br>Por la dirección de {s.empresa}"
    )
    fecha = (
        larga(s.fechado) if s.fechado else b.hueco("la fecha del informe, o una muy cercana y no posterior", "la fecha")
    )
    b.arriba(
        fecha,
        f"A la atención de {s.socio or b.hueco('quién firma el informe')}, responsable de la auditoría:",
        f"Les entregamos esta carta por su auditoría de los {s.estados}. Hicimos las averiguaciones necesarias y, según nuestro leal "
        "saber y entender, confirmamos lo siguiente.",
    )
    return b.datos()


_AJUSTES = {
    "Los ajustes que proponemos": "falta",
    "Los ajustes que la empresa ya aceptó": "acepta",
    "Los ajustes que la empresa no aceptó": "no_acepta",
}


def junta(s: Sabido) -> Documento:
    b = Borrador(
        "junta",
        "Junta de cierre, presentación y minuta",
        "Para la junta con el cliente: la minuta se completa al terminarla.",
    )
    b.parrafos(s.de_que_ano)
    b.seccion(
        "Qué revisamos",
        lista(frase(limpio(uno.get("nombre"))) for uno in s.caso.avance["rubros"] if uno.get("cuentas")),
    )
    for titulo, cliente in _AJUSTES.items():
        b.seccion(titulo, _uno_por_uno(s.ajustes_que(cliente)))
    b.seccion("Los demás ajustes", los_que_faltan_de_leer(b, s))
    lo_demas_por_corregir(b, s)
    b.seccion("Lo que sigue por corregir de la carta del año pasado", lista(_siguen(s, significativas=False)))
    sigue = ["La dirección firma la carta de manifestaciones con la fecha del informe."]
    sigue += (
        [f"El informe se entrega a más tardar el {larga(s.prometido)}."]
        if s.prometido and s.prometido >= s.caso.hoy
        else []
    )
    b.seccion("Lo que sigue", None if s.fechado else lista(sigue))
    b.seccion(
        "Minuta",
        b.hueco("el día, quiénes estuvieron y lo que se acordó", "lo que se acordó en la junta"),
        "| Acuerdo | Quién | Para cuándo |\n| --- | --- | --- |\n| <br> | | |\n| <br> | | |\n| <br> | | |",
    )
    return b.datos()
