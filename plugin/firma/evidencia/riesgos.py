"""Cada riesgo de la auditoría con los papeles que lo prueban, cómo van y lo que se concluyó de él (NIA 330)."""

from pathlib import Path
from typing import Any

from collections.abc import Mapping
from dudas.cliente.palabras import en_medio, enumerar, seguida
from expediente import Falla, avance, pendientes, sellos
from expediente import riesgos as matriz
from expediente.candado import candado
from expediente.leido import huella
from expediente.nombres import plano
from expediente.un_pendiente import es_del_papel
from firma.caso import Caso, en_su_compu
from papeles.revision import aprobados

ORDEN = ("sin_respuesta", "sin_conclusion", "en_curso", "concluido")
MINIMO = 20
LARGO = 1200
SE_NOMBRAN = 3
CAMBIO = "El riesgo o uno de sus papeles cambió mientras escribías: cancela y revísalo otra vez."


def _de_donde(riesgo: dict[str, Any], del_ano: Mapping[str, Any]) -> tuple[str, str]:
    """De qué parte de la auditoría sale, y cómo se lee."""
    if riesgo["id"].startswith("RN"):
        return "norma", "La norma, en toda auditoría"
    if riesgo["id"].startswith("RS"):
        return "planeacion", f"{riesgo['rubro']} {avance.nombre_del_rubro(del_ano, riesgo['rubro'])}".strip()
    if estimacion := riesgo.get("estimacion"):
        factores = enumerar([f"{factor} {estimacion[factor]}" for factor in matriz.FACTORES])
        return "estimaciones", f"Las estimaciones contables, con {factores}"
    desde = ", desde lo que señalan las pólizas" if riesgo.get("indicio") else ""
    return "matriz", f"La matriz de riesgos{desde}"


def con_que(papeles: list[Mapping[str, Any]]) -> dict[str, str]:
    """Con qué versión de cada papel se concluye: si después es otra, hay que volver a ver la conclusión."""
    return {
        f"{p.get('rubro')}|{p.get('nombre')}": f"{p.get('corrida')} {(p.get('aprobacion') or {}).get('fecha')}"
        for p in papeles
    }


def _de_que(riesgo: dict[str, Any]) -> dict[str, Any]:
    return {"riesgo": plano(riesgo["riesgo"]), "significativo": bool(riesgo.get("significativo"))}


def _es_otro(riesgo: dict[str, Any], conclusion: dict[str, Any] | None) -> bool:
    """Ya dice otra cosa que cuando se concluyó, o resultó significativo."""
    antes, hoy = (conclusion or {}).get("de"), _de_que(riesgo)
    return bool(antes) and antes not in (hoy, {**hoy, "significativo": True})


def _su_huella(riesgo: dict[str, Any]) -> str:
    return huella(con_que(riesgo["papeles"]), _de_que(riesgo), riesgo["conclusion"])


def de_la_auditoria(suyo: dict[str, Any], del_ano: Mapping[str, Any]) -> list[dict[str, Any]]:
    """`suyo`, lo que dice el registro de ese ejercicio; `del_ano`, su avance."""
    por_nombre = {(plano(p.get("rubro", "")), plano(p.get("nombre", ""))): p for p in del_ano["papeles"]}
    cubren, concluidos = suyo.get("cubren") or {}, suyo.get("conclusiones") or {}
    dichos, todos = [], matriz.todos(suyo, del_ano)
    repetidos = matriz.repetidos(suyo, todos)
    for riesgo in todos:
        id, otra_vez = riesgo["id"], repetidos.get(plano(riesgo["riesgo"]), {})
        if id == otra_vez.get("id"):
            continue
        riesgo = {**otra_vez, **riesgo}
        nombrados = [*riesgo.get("papeles", []), *cubren.get(id, []), *cubren.get(otra_vez.get("id"), [])]
        llaves = dict.fromkeys((plano(uno.get("rubro", "")), plano(uno.get("papel", ""))) for uno in nombrados)
        papeles = [por_nombre[llave] for llave in llaves if llave in por_nombre]
        conclusion = concluidos.get(id) or None
        aprobado = all(papel.get("estado") == "revisado" for papel in papeles)
        estado = "sin_conclusion" if papeles and aprobado else "en_curso" if papeles else "sin_respuesta"
        # Lo que se concluyó con otra versión de sus papeles se vuelve a ver: mientras, no está concluido.
        es_otro = _es_otro(riesgo, conclusion)
        cambio = es_otro or (bool(conclusion) and conclusion.get("con") != con_que(papeles))
        origen, donde = _de_donde(riesgo, del_ano)
        dichos.append(
            {
                "id": id,
                "riesgo": riesgo["riesgo"],
                "afirmacion": riesgo.get("afirmacion"),
                "significativo": bool(riesgo.get("significativo")),
                "origen": origen,
                "donde": donde,
                "indicio": riesgo.get("indicio"),
                "estado": "concluido" if conclusion and papeles and not cambio else estado,
                "papeles": papeles,
                "conclusion": conclusion,
                "cambio": cambio,
                "es_otro": es_otro,
            }
        )
    return sorted(dichos, key=lambda uno: (ORDEN.index(uno["estado"]), not uno["significativo"]))


def significativos(riesgos: list[dict[str, Any]]) -> dict[tuple[str, str], str]:
    """De cada papel, el riesgo significativo que cubre, para decirlo entre paréntesis; si son varios, el primero."""
    dichos: dict[tuple[str, str], str] = {}
    for riesgo in riesgos:
        for papel in riesgo["papeles"] if riesgo["significativo"] else ():
            dichos.setdefault(
                (str(papel.get("rubro", "")), str(papel.get("nombre", ""))),
                seguida(matriz.sin_aclarar(riesgo["riesgo"])),
            )
    return dichos


def ver(
    caso: Caso,
    riesgos: list[dict[str, Any]],
    niveles: dict[tuple[str, str], str],
    indicios: dict[str, Any] | None,
    polizas: str,
) -> dict[str, Any]:
    """`polizas`, lo que señalan en una frase: va con el riesgo de que la dirección se salte los controles."""
    from firma.evidencia.escrito import de_los_riesgos

    def responde(papel: dict[str, Any]) -> dict[str, Any]:
        rubro, nombre = str(papel.get("rubro", "")), str(papel.get("nombre", ""))
        dicho = {"rubro": rubro, "papel": nombre, "estado": papel["estado"], "aprobado": papel["estado"] == "revisado"}
        return {**dicho, "evidencia": niveles.get((rubro, nombre))}

    ejercicio, siguen = caso.ejercicio, pendientes.indicios_sin_decidir(caso.trabajo)
    fraudes = [
        (uno, str(uno["id"])) for uno in caso.pendientes if uno["id"] in siguen and uno.get("estado") == "abierta"
    ]
    # El de un papel que lleva otra compu está en ella.
    fraudes += [
        (uno, en_su_compu(otra))
        for otra in caso.las_demas
        for uno in otra.get("pendientes") or []
        if uno.get("posible_fraude")
    ]

    def sin_decidir(papeles: list[dict[str, Any]]) -> str:
        suyos = [(str(p.get("rubro", "")), str(p.get("nombre", ""))) for p in papeles]
        de_ellos = (
            f"“{uno.get('titulo')}” ({cual})" for uno, cual in fraudes if any(es_del_papel(uno, *p) for p in suyos)
        )
        return enumerar([*dict.fromkeys(de_ellos)])

    dichos = [
        {
            **{campo: valor for campo, valor in uno.items() if campo != "papeles"},
            "respuesta": [*map(responde, uno["papeles"])],
            "huella": _su_huella(uno),
            "posible_fraude": sin_decidir(uno["papeles"]),
        }
        for uno in riesgos
    ]
    for uno in dichos:
        if polizas and uno["id"] == "RN2":
            uno["polizas"] = polizas
    return {
        "ejercicio": ejercicio,
        "riesgos": dichos,
        "indicios": indicios,
        "cuantos": {estado: sum(uno["estado"] == estado for uno in dichos) for estado in ORDEN},
        "markdown": de_los_riesgos(dichos, ejercicio, indicios),
    }


def por_saber(riesgos: list[dict[str, Any]], *, significativos: bool = False) -> list[str]:
    """Lo que quien firma sabe antes, y no lo detiene. `significativos`: los demás no vienen, y se dice."""
    un_riesgo, varios_riesgos = (
        ("un riesgo significativo", "riesgos significativos") if significativos else ("un riesgo", "riesgos")
    )

    def dicho(estado: str, uno: str, varios: str, cita: str) -> list[str]:
        suyos = [f"“{en_medio(riesgo['riesgo'])}”" for riesgo in riesgos if riesgo["estado"] == estado]
        cuantos = uno if len(suyos) == 1 else f"{len(suyos)} {varios}"
        # Cuando son muchos, cuáles son se ve en su lista.
        cuales = f": {enumerar(suyos)}" if len(suyos) <= SE_NOMBRAN else ""
        return [f"{cuantos}{cuales} ({cita})"] if suyos else []

    return [
        *dicho(
            "sin_respuesta",
            f"{un_riesgo} no tiene un papel que lo pruebe",
            f"{varios_riesgos} no tienen un papel que los pruebe",
            "NIA 330, párrafo 6",
        ),
        *dicho(
            "sin_conclusion",
            "falta escribir lo que se concluyó de un riesgo",
            "riesgos tienen sus papeles aprobados y falta escribir lo que se concluyó",
            "NIA 330, párrafos 26 y 28",
        ),
    ]


def concluir(trabajo: Path, ejercicio: str, id: str, texto: str, quien: str, vio: str = "") -> None:
    """Lo escribe una persona, con los papeles del riesgo ya aprobados. `vio` es la huella de los que tuvo a la vista."""
    from equipo.entre_compus.papeles import como_van
    from firma.evidencia.quien import quien_decide

    texto, quien = " ".join(texto.split()), quien_decide(trabajo, quien)
    if not MINIMO <= len(texto) <= LARGO:
        raise Falla("Escribe la conclusión en una o dos frases, con lo que se probó.")
    with candado(trabajo):
        del_ano = aprobados.leer(trabajo, ejercicio)
        avance.exigir_abierto(del_ano)
        papeles = como_van(trabajo, ejercicio, del_ano["papeles"])
        suyos = de_la_auditoria(matriz.leer(trabajo, ejercicio), {**del_ano, "papeles": papeles})
        riesgo = next((uno for uno in suyos if uno["id"] == id), None)
        if riesgo is None:
            raise Falla("No se encontró ese riesgo.")
        if not riesgo["papeles"]:
            raise Falla("Ningún papel del alcance prueba ese riesgo todavía: sin él no hay qué concluir.")
        if faltan := [p for p in riesgo["papeles"] if p["estado"] != "revisado"]:
            dichos = [f"“{p['nombre']}”{', que lleva otra compu' if p.get('de_otra') else ''}" for p in faltan]
            raise Falla(f"Su conclusión se escribe cuando sus papeles estén aprobados: falta {enumerar(dichos)}.")
        # Hasta que se fecha el informe la corrige quien la leyó; a quien escribía la primera se le dice que ya está.
        fechado = del_ano["legajo"].get("fechado")
        if riesgo["conclusion"] and not riesgo["cambio"] and (fechado or vio != _su_huella(riesgo)):
            raise Falla(f"Ese riesgo ya lo concluyó {riesgo['conclusion']['quien']}.")
        if vio and vio != _su_huella(riesgo):
            raise Falla(CAMBIO)
        dicho = {
            "texto": texto,
            "quien": quien,
            "fecha": sellos.momento(trabajo)["fecha"],
            "con": con_que(riesgo["papeles"]),
            "de": _de_que(riesgo),
        }
        matriz.decidir(trabajo, ejercicio, "conclusiones", id, dicho)
