"""La empresa contra lo típico de su giro y, si se sabe, de las de su tamaño."""

from typing import Any

from cimientos.candados import prendido
from expediente import giro
from firma.caso import Caso
from firma.contexto import cifras, tamano
from firma.contexto.indicadores import INDICADORES, Indicador, de_la_empresa, estado, lectura, rango, sin_que
from firma.contexto.tabla import TODOS, Nivel, Tipico, niveles, tabla

Registro = dict[str, Any]
SIN_GIRO = "Todavía no tiene giro: el asistente lo toma de la constancia de situación fiscal (su actividad principal)."
FALTAN = "faltan las cifras de la empresa (del borrador de los estados financieros o de la balanza)"
SOLO_EL_PAIS = "de este giro sólo se sabe lo de todo el país, y la empresa se compara con su año anterior"
_SIN_SABER: Tipico = [None, None, None]


def _indicador(
    uno: Indicador, nivel: Nivel, del_tamano: Nivel | None, estrato: str, suyas: list[cifras.Fuente]
) -> Registro:
    del_giro = nivel.tipico[TODOS].get(uno.clave, _SIN_SABER)
    de_su_tamano = del_tamano.tipico[estrato].get(uno.clave) if del_tamano else None
    con_rango = de_su_tamano and None not in de_su_tamano[:2]
    empresa = de_la_empresa(uno, suyas)
    archivo = empresa.pop("de", None)
    valor, antes = empresa.get("empresa"), empresa.get("anterior")
    como = estado(valor, de_su_tamano if con_rango and de_su_tamano else del_giro)
    contra = "de las de su tamaño" if con_rango else "del giro"
    cambio = (valor - antes) / abs(antes) if valor is not None and antes else None
    falta = sin_que(uno, suyas)
    dicho: Registro = {
        "clave": uno.clave,
        "nombre": uno.nombre,
        "forma": uno.forma,
        **dict(zip(("p25", "p75", "pais"), del_giro, strict=True)),
        "giro_texto": rango(del_giro, uno.forma),
        **empresa,
        "estado": como,
        "de": archivo,
        "lectura": lectura(uno, como, contra, cambio, falta),
    }
    if como == "sin_cifra":
        dicho["falta"] = falta
    if con_rango and de_su_tamano:
        suyo = dict(zip(("p25", "p75", "pais"), de_su_tamano, strict=True))
        dicho |= {"contra": "tamano", "tamano": {**suyo, "texto": rango(de_su_tamano, uno.forma)}}
    return dicho


def _resumen(indicadores: list[Registro], de: str) -> str:
    tipico = "lo típico de las de su tamaño" if any("contra" in uno for uno in indicadores) else "lo típico del giro"
    con_cifra = [uno for uno in indicadores if uno["estado"] in ("dentro", "arriba", "abajo")]
    fuera = sum(uno["estado"] != "dentro" for uno in con_cifra)
    if not con_cifra:
        return f"{de}: {SOLO_EL_PAIS if any('empresa' in uno for uno in indicadores) else FALTAN}."
    if len(con_cifra) == 1:
        return f"{de}: el indicador de la empresa {'sale de' if fuera else 'está en'} {tipico}."
    if not fuera:
        return f"{de}: los {len(con_cifra)} indicadores de la empresa están en {tipico}."
    return (
        f"{de}: {fuera} de {len(con_cifra)} indicadores de la empresa {'sale' if fuera == 1 else 'salen'} de {tipico}."
    )


def _tamano(caso: Caso, suyos: list[Nivel]) -> tuple[Registro | None, Nivel | None]:
    """Su tamaño, y de qué nivel del giro sale lo de las empresas como ella."""
    if not prendido(tamano.CANDADO) or not any(set(nivel.tipico) - {TODOS} for nivel in suyos):
        return None, None
    dicho = tamano.ver(caso.trabajo, caso.alta, caso.ejercicio)
    suyo = next((nivel for nivel in suyos if dicho["estrato"] in nivel.tipico), None) if dicho["estrato"] else None
    if suyo and suyo is not suyos[0]:
        dicho["aviso"] = (
            f"De su {suyos[0].nivel} no hay datos de cada tamaño: lo de su tamaño sale de su {suyo.nivel} {suyo.codigo} "
            f"({suyo.nombre})."
        )
    return dicho, suyo


def ver(caso: Caso) -> Registro:
    del_inegi, suyo = tabla(caso.alta), giro.leer(caso.trabajo)
    base: Registro = {}
    if suyo is not None:
        base["giro"] = {"scian": suyo["codigo"], **{campo: suyo.get(campo) for campo in ("nombre", "fuente")}}
    if del_inegi is None:
        return {**base, "estado": "sin_tabla", "texto": "Esta copia de Varemo no trae los datos del INEGI."}
    if suyo is None:
        return {"estado": "sin_giro", "texto": SIN_GIRO}
    suyos = [nivel for nivel in niveles(del_inegi, suyo["codigo"]) if nivel.tipico.get(TODOS)]
    if not suyos:
        return {**base, "estado": "sin_sector", "texto": f"Los datos del INEGI no traen el giro {suyo['codigo']}."}
    nivel = suyos[0]
    como_es, del_tamano = _tamano(caso, suyos)
    de_donde = cifras.fuentes(caso)
    indicadores = [
        _indicador(uno, nivel, del_tamano, como_es["estrato"] if como_es else "", de_donde)
        for uno in INDICADORES
        if uno.clave in nivel.tipico[TODOS]
    ]
    listo = any("empresa" in uno for uno in indicadores)
    datos: Registro = {
        **base,
        "estado": "listo" if listo else "sin_cifras",
        "texto": _resumen(indicadores, f"Con los datos de su {nivel.nivel} {del_inegi['de']}"),
        "fuente": del_inegi["fuente"],
        "sector": {
            "codigo": nivel.codigo,
            "nivel": nivel.nivel,
            "nombre": nivel.nombre,
            "mismo": nivel.codigo == suyo["codigo"],
        },
        "fuera": sum(uno["estado"] in ("arriba", "abajo") for uno in indicadores),
        "indicadores": indicadores,
    }
    if archivos := [uno["de"] for uno in indicadores if uno["de"]]:
        datos["cifras_de"] = archivos[0]
        for uno in indicadores:
            if "empresa" in uno and uno["de"] != archivos[0]:
                de_donde = f"“{uno['de']}”" if uno["de"] else "la balanza del alcance"
                uno["nota"] = f"La cifra de la empresa, de {de_donde}. {uno.get('nota', '')}".strip()
    return datos | ({"tamano": como_es} if como_es else {})
