"""El grupo: quién audita cada componente y qué falta de él antes de fechar (NIA 600). Informa: no detiene la fecha."""

from datetime import date
from typing import Any

from dudas.cliente.palabras import enumerar, seguida
from expediente import avance, grupo, visitas
from expediente.dias import dia, larga
from expediente.nombres import misma_empresa, plano
from firma.caso import Caso, Dicho, Frase

Registro = dict[str, Any]

PAPEL = "Auditoría de grupo"
NIA = "NIA 600 (Revisada)"


def _informe(caso: Caso) -> date | None:
    """El día en que se fechó; si todavía no, para cuándo se prometió."""
    fechado = caso.avance["legajo"].get("fechado") or {}
    prometido = caso.avance["fechas"].get("informe") or {}
    return dia(fechado.get("fecha")) or dia(prometido.get("fecha"))


def _quien(uno: Registro) -> str:
    if uno.get("quien") == "otro":
        return f"Otro despacho, {uno.get('despacho')}"
    if uno.get("quien") == "equipo":
        return "El equipo del grupo"
    # Puede llevarla otra compu del despacho.
    return "El mismo despacho, en otra auditoría"


def _como_va(estado: str, faltan: list[str], informe: date | None) -> tuple[str, str, str]:
    """Su pastilla, su color y cómo va, en palabras."""
    total = len(grupo.PASOS)
    if estado == "equipo":
        return "Lo hace el equipo", "", "Su trabajo va en los papeles de esta auditoría."
    if estado == "listo":
        return "Listo", "listo", "Sus cuatro pasos están hechos."
    falta = f"Falta: {'; '.join(map(seguida, faltan))}."
    if estado == "vencido" and informe:
        chip = "Falta 1" if len(faltan) == 1 else f"Faltan {len(faltan)}"
        return chip, "rojo", f"{falta} Ya pasó la fecha del informe del grupo ({larga(informe)})."
    return "Por empezar" if estado == "por_empezar" else f"{total - len(faltan)} de {total} pasos", "espera", falta


def _componente(caso: Caso, uno: Registro, informe: date | None) -> Registro:
    propio = uno.get("quien") == "equipo"
    pasos = []
    for clave, titulo in () if propio else grupo.PASOS.items():
        hecho = dia((uno["pasos"].get(clave) or {}).get("fecha"))
        fecha = {"fecha": hecho.isoformat(), "fecha_texto": larga(hecho)} if hecho else {}
        pasos.append({"clave": clave, "titulo": titulo, "hecho": hecho is not None, **fecha})
    faltan = [paso["titulo"] for paso in pasos if not paso["hecho"]]
    if propio or not faltan:
        estado = "equipo" if propio else "listo"
    elif informe and informe < caso.hoy:
        estado = "vencido"
    else:
        estado = "por_empezar" if len(faltan) == len(pasos) else "por_hacer"
    chip, tono, texto = _como_va(estado, faltan, informe)
    datos = {
        **{campo: uno.get(campo) for campo in ("id", "nombre", "que", "por_que")},
        "quien_texto": _quien(uno),
        "trabajo_texto": uno.get("trabajo"),
        "pasos": pasos,
        "total_pasos": len(pasos),
        "estado": estado,
        "chip": chip,
        "tono": tono,
        "texto": texto,
    }
    if uno.get("quien") == "compu" and not uno.get("alla"):
        from firma.grupo.de_aqui import como_va

        datos["avance"] = {"texto": como_va(caso.trabajo, uno, caso.ejercicio)}
    cierre = dia(uno.get("cierre"))
    if cierre and cierre != visitas.cierre(caso.avance, caso.ejercicio):
        datos["cierre_texto"] = larga(cierre)
    return datos


def _resumen(listos: int, por_hacer: int, del_equipo: int) -> str:
    total = listos + por_hacer + del_equipo
    if total == 0:
        return "Todavía no se anota ningún componente."
    if total == 1:
        como = "ya está listo" if listos else "tiene pasos por hacer" if por_hacer else "trabaja el equipo del grupo"
        return f"Un componente, que {como}."
    partes = [
        (listos, f"{listos} listo{'s' if listos > 1 else ''}"),
        (por_hacer, f"{por_hacer} con pasos por hacer"),
        (del_equipo, f"{del_equipo} que trabaja el equipo del grupo"),
    ]
    return f"{total} componentes: {enumerar([parte for cuantos, parte in partes if cuantos])}."


def _por_saber(componentes: list[Registro], faltan: list[str], fechado: bool) -> list[str]:
    if not componentes:
        return [f"en el grupo todavía no se anota ningún componente ({NIA}, párrafo 22)"]
    if not faltan:
        return []
    evaluan = "lo que regresó su auditor y lo posterior se evalúan antes de fechar"
    if fechado:
        evaluan = "el informe se fechó sin que se anotaran"
    tienen, estan = (
        ("1 componente tiene", "está") if len(faltan) == 1 else (f"{len(faltan)} componentes tienen", "están")
    )
    return [
        Frase(
            f"en el grupo, {tienen} pasos por hacer ({'; '.join(faltan)}",
            f"; {estan} en “El grupo”",
            f"): {evaluan} ({NIA}, párrafos 45, 49 y 51)",
        )
    ]


def _de_todas(caso: Caso) -> list[Registro]:
    """Los de esta compu y los que se anotaron en las demás; de uno que está en varias, el último auditor que se dijo, con sus pasos."""
    todos = [{**grupo.con_su_auditor(uno, caso.las_demas)} for uno in grupo.componentes(caso.trabajo, caso.ejercicio)]
    for n, otra in enumerate(caso.las_demas, 1):
        for uno in otra.get("grupo") or []:
            este = next((ya for ya in todos if misma_empresa(ya.get("nombre"), uno.get("nombre"))), None)
            if este is None:
                # Cada compu les pone su número.
                este = {**grupo.con_su_auditor(uno, caso.las_demas), "id": f"{uno.get('id')}-{n}", "alla": True}
                todos.append(este)
            if grupo.mismo_auditor(uno, este):
                este["pasos"] = {**uno["pasos"], **este["pasos"]}
            # Quien aquí sólo anotó un paso no dijo lo demás, que ya se dijo allá.
            for campo in ("que", "trabajo", "por_que", "cierre"):
                este[campo] = este.get(campo) or uno.get(campo)
    return todos


def ver(caso: Caso) -> Dicho:
    papel = next((uno for uno in caso.papeles_de_todas if plano(uno.get("nombre")) == plano(PAPEL)), None)
    if papel is None and not grupo.es_de_grupo(caso.trabajo, caso.ejercicio, caso.las_demas):
        return Dicho()
    informe = _informe(caso)
    todos = [_componente(caso, uno, informe) for uno in _de_todas(caso)]
    # Son muchos y a la vista quedan los primeros: los que tienen algo por hacer.
    componentes = sorted(todos, key=lambda uno: uno["estado"] in ("listo", "equipo"))
    estados = [uno["estado"] for uno in componentes]
    vencidos, listos, del_equipo = map(estados.count, ("vencido", "listo", "equipo"))
    por_hacer = len(estados) - listos - del_equipo
    if not componentes:
        cuenta, tono = "Sin componentes", "warn"
    elif vencidos:
        cuenta, tono = f"{vencidos} tarde", "rojo"
    elif por_hacer:
        cuenta, tono = f"{por_hacer} por hacer", ""
    elif papel is None and avance.sigue_abierto(caso.avance):
        cuenta, tono = "Sin papel", "warn"
    else:
        cuenta, tono = "Al día", "ok"
    datos = {
        "es_grupo": True,
        "ejercicio": caso.ejercicio,
        "texto": _resumen(listos, por_hacer, del_equipo),
        "cuenta": cuenta,
        "tono": tono,
        "subsidiarias": grupo.subsidiarias(caso.trabajo, caso.ejercicio, caso.las_demas),
        "por_hacer": por_hacer,
        "vencidos": vencidos,
        "componentes": componentes,
        "papel": papel and {"nombre": papel["nombre"], "listo": papel.get("estado") in ("listo", "revisado")},
    }
    faltan = [str(uno["nombre"]) for uno in componentes if uno["estado"] not in ("listo", "equipo")]
    return Dicho(datos, mas=_por_saber(componentes, faltan, caso.fechado))
