"""Los lugares de lo que es de toda la auditoría: qué dice cada uno en esta compu, y cómo se pone lo de otra."""

from pathlib import Path
from typing import Any, NamedTuple

from equipo.en_comun import (
    archivos,
    auditable,
    calidad,
    contexto,
    filtro,
    firma,
    incorrecciones,
    legajo,
    marcha,
    materialidad,
    pedido,
    riesgos,
    saldos,
)
from equipo.en_comun.nombres import SE_QUEDA, clase, del_papel, del_rubro
from equipo.entre_compus.notas import COMPU
from expediente import alcance, avance, cuentas, sellos
from expediente.auditable import AUDITABLE
from expediente.calidad import CALIDAD
from expediente.del_ano import DelAno
from expediente.dias import dia, larga, meses
from expediente.fechas import CUALES, sacar
from expediente.filtro import FILTRO
from expediente.giro import CONTEXTO
from expediente.incorrecciones import INCORRECCIONES
from expediente.marcha import MARCHA
from expediente.nombres import plano
from expediente.pendientes import PENDIENTES
from expediente.registro import DeUnEjercicio
from expediente.riesgos import RIESGOS
from expediente.saldos import SALDOS
from expediente.solicitudes import SOLICITUDES
from expediente.visitas import mover_lo_de_ella, ya_no_la_esperan

Valores = dict[str, Any]
Cambios = dict[str, tuple[Any, Any]]
"""De cada lugar, lo que había aquí y lo que debe quedar."""

DEL_PAPEL = ("rubro", "nombre", "procedimientos", "riesgo")
FUERA = "fuera"
"""El papel que sacó del alcance el socio que firma: su lugar lo dice, y sale en todas."""
DEL_RUBRO = ("clave", "nombre")
ABIERTA = ("abierta", "abierta_desde", "abrio")
DESDE = {"visitas": "fecha", "fecha": "anotada", SE_QUEDA: "fecha"}


NADA: dict[str, Any] = {}
"""Lo que se puede quitar sigue siendo un lugar: así también llega que alguien lo quitó."""


class Parte(NamedTuple):
    """Como la llama `traer`, y como se le dice a la persona."""

    que: str
    nombre: str


PARTES = {
    "visitas": Parte("visitas", "las visitas"),
    "rubro": Parte("alcance", "los rubros del alcance"),
    "papel": Parte("alcance", "los papeles del alcance"),
    "preparacion": Parte("preparacion", "la preparación"),
    "archivo": Parte("preparado", "lo preparado"),
    "fecha": Parte("calendario", "las fechas de la auditoría"),
    "materialidad": Parte("materialidad", "la materialidad"),
    "pedido": Parte("solicitudes", "lo que se le pide al cliente"),
    "legajo": Parte("calendario", "las fechas del informe y del legajo"),
    "calidad": Parte("calendario", "la calidad del encargo"),
    "auditable": Parte("calendario", "si la auditoría se puede hacer"),
    "marcha": Parte("calendario", "la empresa en funcionamiento"),
    "saldos": Parte("calendario", "quién auditó el año anterior"),
    "contexto": Parte("contexto", "el giro y el tamaño de la empresa"),
    "incorrecciones": Parte("calendario", "las incorrecciones sin corregir"),
    "firma": Parte("firma", "quién firma la auditoría"),
    "riesgo": Parte("matriz", "los riesgos de la auditoría"),
    "filtro": Parte("filtro", "de quién es un archivo de la carpeta del equipo"),
    SE_QUEDA: Parte("alcance", "cuál papel se queda"),
}


DE_OTRO_REGISTRO = {
    "materialidad": materialidad,
    "pedido": pedido,
    "legajo": legajo,
    "calidad": calidad,
    "auditable": auditable,
    "marcha": marcha,
    "incorrecciones": incorrecciones,
    "firma": firma,
    "riesgo": riesgos,
    "filtro": filtro,
    "saldos": saldos,
    "contexto": contexto,
}


_SE_ANOTA_EN = {
    "materialidad": PENDIENTES,
    "pedido": SOLICITUDES,
    "calidad": CALIDAD,
    "auditable": AUDITABLE,
    "marcha": MARCHA,
    "incorrecciones": INCORRECCIONES,
    "riesgo": RIESGOS,
    "filtro": FILTRO,
    "saldos": SALDOS,
    "contexto": CONTEXTO,
}


def se_danaron(trabajo: Path, ejercicio: str, desde: str) -> set[str]:
    """Las clases cuyo registro está dañado, o se dañó desde entonces: dicen lo de antes de su último cambio."""
    del_avance = PARTES.keys() - _SE_ANOTA_EN.keys() - {"archivo", "firma"}
    suyas = {que for que, registro in _SE_ANOTA_EN.items() if registro.se_dano(trabajo, desde)}
    return suyas | (del_avance if DeUnEjercicio(avance.AVANCE, ejercicio).se_dano(trabajo, desde) else set())


def se_propone(lugar: str) -> bool:
    """Lo dice el asistente, y falta que alguien lo decida."""
    return lugar.endswith(("/recomendada", auditable.PROPUESTA, marcha.CONCLUSION))


def _del_ano(del_ano: DelAno) -> Valores:
    visitas: Any = del_ano["visitas"]
    suyas: Valores = {f"visitas/{cual}": visitas[cual] for cual in ("recomendada", "decidida") if visitas.get(cual)}
    if visitas.get("abierta"):
        suyas["visitas/abierta"] = {campo: visitas[campo] for campo in ABIERTA if visitas.get(campo)}
    for rubro in del_ano["rubros"]:
        de_la_balanza = {"cuentas": dichas} if (dichas := cuentas.del_rubro(rubro)) else {}
        suyas[del_rubro(rubro)] = {**{campo: rubro.get(campo, "") for campo in DEL_RUBRO}, **de_la_balanza}
    for papel in del_ano["papeles"]:
        suyas[del_papel(papel)] = {campo: dicho for campo, dicho in papel.items() if campo in DEL_PAPEL and dicho}
    for papel in alcance.salieron(del_ano):
        suyas[del_papel(papel)] = {"rubro": papel["rubro"], "nombre": papel["nombre"], FUERA: papel}
    for escogido in del_ano.get("se_queda", {}).values():
        suyas[f"{SE_QUEDA}/{del_papel(escogido).partition('/')[2]}"] = escogido
    if del_ano["preparacion"].get("estado") == "lista":
        suyas["preparacion"] = "lista"
    fechas = del_ano["fechas"]
    return {**suyas, **{f"fecha/{cual}": fechas.get(cual) or NADA for cual in CUALES}}


def si_se_danara(trabajo: Path, ejercicio: str) -> Valores:
    """Lo que dirían los del avance y los riesgos, que casi no dicen desde cuándo."""
    return _del_ano(avance.como_estaba(trabajo, ejercicio)) | riesgos.si_se_danara(trabajo, ejercicio)


def leer(trabajo: Path, ejercicio: str) -> tuple[Valores, dict[str, str]]:
    """Lo que dice aquí cada lugar y, de los que se sabe, desde cuándo."""
    del_ano = avance.leer(trabajo, ejercicio)
    valores = _del_ano(del_ano)
    desde = {f"fecha/{cual}": cuando for cual, cuando in (del_ano.get("fechas_quitadas") or {}).items()}
    desde |= {
        lugar: str(valor.get(DESDE[clase(lugar)]) or valor.get("abierta_desde") or "")
        for lugar, valor in valores.items()
        if clase(lugar) in DESDE and valor != NADA
    }
    de_archivos = {f"archivo/{nombre}": dos for nombre, dos in archivos.leer(trabajo).items()}
    for suyos in (de_archivos, *(registro.leer(trabajo, ejercicio) for registro in DE_OTRO_REGISTRO.values())):
        for lugar, (valor, cuando) in suyos.items():
            valores[lugar], desde[lugar] = valor, cuando
    return valores, desde


def sano(lugar: str, valor: Any) -> bool:
    """Si lo que dejó otra compu tiene la forma de ese lugar."""
    que, _, cual = lugar.partition("/")
    if que == "archivo":
        return archivos.sano(cual, valor)
    if que == "preparacion":
        return valor == "lista"
    if not isinstance(valor, dict):
        return False
    if que in DE_OTRO_REGISTRO:
        return DE_OTRO_REGISTRO[que].sano(lugar, valor)
    if que == "fecha":
        return cual in CUALES and (valor == NADA or bool(dia(valor.get("fecha"))))
    if que == "visitas":
        return cual in ("recomendada", "decidida") or (
            cual == "abierta" and valor.get("abierta") in ("preliminar", "final")
        )
    if que == SE_QUEDA:
        dichos = all(isinstance(valor.get(c), str) for c in ("rubro", "nombre", "compu", "de", "quien", "fecha"))
        return dichos and bool(COMPU.fullmatch(valor["compu"])) and del_papel(valor).partition("/")[2] == cual
    if que == "rubro":
        return bool(cual) and del_rubro(valor) == lugar and isinstance(valor.get("nombre"), str)
    dicho = valor.get(FUERA, valor)
    suyo = (
        all(isinstance(uno.get(c), str) for uno in (valor, dicho) for c in ("rubro", "nombre"))
        if isinstance(dicho, dict)
        else False
    )
    return que == "papel" and suyo and del_papel(valor) == lugar == del_papel(dicho)


def _poner_uno(trabajo: Path, ejercicio: str, del_ano: DelAno, lugar: str, valor: Any) -> None:
    """Los rubros van antes que sus papeles."""
    que, _, cual = lugar.partition("/")
    if que == "preparacion":
        avance.ya_se_preparo(del_ano)
    elif que == "visitas":
        visitas: Any = del_ano["visitas"]
        if cual == "abierta":
            for campo in ABIERTA:
                visitas.pop(campo, None)
            visitas.update({campo: valor[campo] for campo in ABIERTA if campo in valor})
            ya_no_la_esperan(del_ano)
        else:
            if cual == "decidida":
                mover_lo_de_ella(trabajo, ejercicio, valor, visitas.get(cual) or {})
            visitas[cual] = valor
    elif que == "fecha":
        if valor:
            del_ano["fechas"][cual] = valor
        else:
            sacar(del_ano, cual)
    elif que == SE_QUEDA:
        # Allá lo escogió una persona; aquí cuenta con su sello.
        sellos.de_otra_compu(trabajo, SE_QUEDA, valor["quien"], {"ejercicio": ejercicio, "escogido": valor})
        del_ano.setdefault("se_queda", {})[cual] = valor
    elif que == "rubro":
        avance.agregar_rubro(del_ano, str(valor["clave"]), str(valor["nombre"]), cuentas=cuentas.del_rubro(valor))
    elif FUERA in valor:
        alcance.sacado_en_otra(trabajo, ejercicio, del_ano, valor[FUERA])
    elif papel := avance.buscar(del_ano, valor["rubro"], valor["nombre"]):
        avance.replanear(papel, valor.get("procedimientos") or [])
        papel.pop("riesgo", None)
        if "riesgo" in valor:
            papel["riesgo"] = valor["riesgo"]
    else:
        avance.agregar_papel(del_ano, **{campo: valor[campo] for campo in DEL_PAPEL if campo in valor})


def _sellar_la_final(trabajo: Path, ejercicio: str, valor: dict[str, Any], de: str) -> None:
    """Si allá la abrió una persona, aquí cuenta con su sello. Con una sola visita está abierta sin que nadie la abra."""
    if valor["abierta"] == "final" and (quien := str(valor.get("abrio") or "")):
        sellos.de_otra_compu(trabajo, "abrir", quien, {"ejercicio": ejercicio, "visita": "final", "de_otra": de})


def _cabe(del_ano: DelAno, lugar: str, valor: Any) -> bool:
    if lugar == "preparacion":
        # La que aquí va a la mitad se acaba aquí.
        return del_ano["preparacion"].get("estado") == "pendiente"
    rubros = {plano(rubro.get("clave", "")) for rubro in del_ano["rubros"]}
    return clase(lugar) != "papel" or FUERA in valor or plano(valor["rubro"]) in rubros


def poner(trabajo: Path, ejercicio: str, cambios: Cambios, de: dict[str, str]) -> set[str]:
    """Contesta cuáles quedaron. El que alguien cambió mientras tanto no se toca: es otra versión."""
    puestos = set()
    for lugar, (antes, valor) in cambios.items():
        if clase(lugar) == "archivo" and archivos.poner(trabajo, lugar.partition("/")[2], antes, valor):
            puestos.add(lugar)
    for que, registro in DE_OTRO_REGISTRO.items():
        if suyos := {lugar: dos for lugar, dos in cambios.items() if clase(lugar) == que}:
            puestos |= registro.poner(trabajo, ejercicio, suyos)
    del_avance = {lugar: dos for lugar, dos in cambios.items() if clase(lugar) not in ("archivo", *DE_OTRO_REGISTRO)}
    if not del_avance:
        return puestos
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        aqui = _del_ano(del_ano)
        for lugar in sorted(del_avance, key=lambda uno: clase(uno) == "papel"):
            antes, valor = del_avance[lugar]
            if aqui.get(lugar) == antes and _cabe(del_ano, lugar, valor):
                if lugar == "visitas/abierta":
                    _sellar_la_final(trabajo, ejercicio, valor, de[lugar])
                _poner_uno(trabajo, ejercicio, del_ano, lugar, valor)
                puestos.add(lugar)
    for valor in (del_avance[lugar][1] for lugar in puestos & del_avance.keys() if clase(lugar) == "papel"):
        if FUERA in valor:
            from dudas.correcciones.decidir import que_ya_no_se_haga

            que_ya_no_se_haga(trabajo, {"ejercicio": ejercicio, "rubro": valor["rubro"], "papel": valor["nombre"]})
    return puestos


def _plan(valor: Any) -> str:
    if valor.get("abierta"):
        return f"abierta la visita {valor['abierta']}"
    dichas = []
    for cual in ("preliminar", "final"):
        if isinstance(una := valor.get(cual), dict):
            empieza = dia(una.get("fecha"))
            cubre = meses(str(una.get("desde") or ""), str(una.get("hasta") or ""))
            corte = dia(una.get("corte") or una.get("cierre"))
            al = f", al {larga(corte)}" if corte else ""
            dichas.append(f"{cual}: {cubre}{al}" + (f", desde el {larga(empieza)}" if empieza else ""))
    solo = [
        f"“{uno.get('papel')}” sólo en la {uno.get('visita')}"
        for uno in valor.get("papeles") or []
        if isinstance(uno, dict)
    ]
    return "; ".join([*dichas, *solo])


def donde(lugar: str, valor: Any) -> str:
    """Para decirle a la persona qué cosa cambió."""
    if clase(lugar) == "visitas":
        return "La visita que está abierta" if lugar.endswith("abierta") else "El periodo de cada visita"
    if clase(lugar) in DE_OTRO_REGISTRO:
        return DE_OTRO_REGISTRO[clase(lugar)].donde(lugar, valor)
    if clase(lugar) == "fecha":
        dice = CUALES[lugar.partition("/")[2]]
        return dice[0].upper() + dice[1:]
    if clase(lugar) == SE_QUEDA:
        return f"Cuál “{valor['nombre']}” se queda"
    return f"El rubro {valor['clave']}" if clase(lugar) == "rubro" else f"El papel “{valor['nombre']}”"


def en_palabras(lugar: str, valor: Any) -> str:
    if clase(lugar) == "visitas":
        return _plan(valor) or "nada"
    if clase(lugar) in DE_OTRO_REGISTRO:
        return DE_OTRO_REGISTRO[clase(lugar)].en_palabras(valor)
    if clase(lugar) == "fecha":
        suya = dia(valor.get("fecha"))
        return larga(suya) if suya else "nada"
    if clase(lugar) == SE_QUEDA:
        return f"el de {valor['de']}"
    if clase(lugar) == "rubro":
        suyas = ", ".join(str(una["cuenta"]) for una in cuentas.del_rubro(valor))
        return f"{valor['nombre']}{f', con {suyas}' if suyas else ''}" or "nada"
    if fuera := valor.get(FUERA):
        return f"fuera del alcance: {fuera.get('razon')}"
    pasos = "; ".join(map(str, valor.get("procedimientos") or []))
    return " ".join(filter(None, [pasos, valor.get("riesgo") and f"Riesgo: {valor['riesgo']}"])) or "nada"
