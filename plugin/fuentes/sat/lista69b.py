"""La lista pública del artículo 69-B, y los proveedores de la empresa que salen en ella.

La lista se queda junto a lo bajado de cada auditoría, y sólo la cambia una completa. Lo hallado va en
`_control/lista69b.json`: {"ejercicios": {"2026": {"ok": true, "hallados": […], …}}}.
"""

import csv
import re
import urllib.request
from collections import defaultdict
from datetime import date
from pathlib import Path
from typing import Any

from cimientos.formato.leer import en_columnas
from collections.abc import Mapping
from dudas.cliente.palabras import enumerar
from equipo.entre_compus.papeles import las_demas
from expediente import Falla, alta, avance, pendientes
from expediente.ajeno import DE_VAREMO
from expediente.archivos import escribir_json, leer_json
from expediente.dias import MESES, dia, larga
from expediente.dinero import pesos
from expediente.nombres import plano
from expediente.registro import Registro
from expediente.tiempos import ahora
from expediente.un_pendiente import cuanto_pesa
from fuentes.sat import bajada, lugar
from fuentes.sat.comparar import MONEDA, con_su_cambio, lo_bajado, sin_su_cambio
from fuentes.sat.comprobantes import Comprobante
from fuentes.sat.fallas import NoContesta
from fuentes.sat.servicio import abrir, direccion

OFICIAL = "https://omawww.sat.gob.mx"
RUTA = "/cifras_sat/Documents/Listado_Completo_69-B.csv"
TOPE = 60 * 2**20
RFC = re.compile(r"[A-ZÑ&]{3,4}\d{6}[A-Z\d]{3}")
SITUACIONES = {
    "definitivo": ("definitivo", "sat definitivos"),
    "presunto": ("presunto", "sat presuntos"),
    "desvirtuado": ("desvirtuado", "sat desvirtuados"),
    "sentencia favorable": ("sentencia_favorable", "sat sentencia favorable"),
}
SIGUE = ("definitivo", "presunto")
"""Con las que alguien está hoy en la lista."""
OTRA_FORMA = "La lista del 69-B llegó con otra forma y no se usó."
INCOMPLETA = "La lista del 69-B llegó incompleta y no se usó."
CUANTOS = 5000
"""Son muchos más, y nunca sale ninguno."""
VUELVE = "Vuelve a intentarlo más tarde. La lista también se puede ver en la página del SAT."

HALLADOS = Registro(
    "lista69b.json", {"ejercicios": {}}, lambda dato: isinstance(dato.get("ejercicios"), dict), ajeno=DE_VAREMO
)


def _fecha(dicha: str) -> str | None:
    """La primera que diga, de `15/07/2025` o `31 de mayo de 2026`."""
    if hallada := re.search(r"(\d{1,2})/(\d{1,2})/(\d{4})", dicha):
        d, m, a = map(int, hallada.groups())
    elif hallada := re.search(r"(\d{1,2}) de ([a-z]+) (?:de|del) (\d{4})", dicha.lower()):
        if hallada[2] not in MESES:
            return None
        d, m, a = int(hallada[1]), MESES.index(hallada[2]) + 1, int(hallada[3])
    else:
        return None
    try:
        return date(a, m, d).isoformat()
    except ValueError:
        return None


def entender(dicho: bytes) -> dict[str, Any]:
    """`{"actualizada": …, "contribuyentes": {RFC: {…}}}`. Falla si no es la lista."""
    try:
        texto = dicho.decode("utf-8-sig")
    except UnicodeDecodeError:
        texto = dicho.decode("cp1252", "replace")
    try:
        filas = en_columnas(texto, ",")
    except csv.Error:
        # Una página con su código adentro.
        raise Falla(OTRA_FORMA) from None
    cabeza = next((n for n, fila in enumerate(filas[:10]) if "rfc" in map(plano, fila)), None)
    if cabeza is None:
        raise Falla(OTRA_FORMA)
    titulos = [plano(titulo) for titulo in filas[cabeza]]

    def columna(*palabras: str) -> int:
        suya = next((n for n, t in enumerate(titulos) if all(p in t for p in palabras)), None)
        if suya is None:
            raise Falla(OTRA_FORMA)
        return suya

    rfc, nombre, situacion = titulos.index("rfc"), columna("nombre"), columna("situacion")
    publicada = {que: columna("publicacion", *donde.split(" ", 1)) for que, donde in SITUACIONES.values()}
    contribuyentes: dict[str, dict[str, Any]] = {}
    for fila in filas[cabeza + 1 :]:
        suyo = fila[rfc].strip(' "').upper() if len(fila) > max(rfc, nombre, situacion) else ""
        if not RFC.fullmatch(suyo):
            continue
        # Un nombre con sus comillas mal puestas se parte en sus comas, y recorre lo que sigue.
        for dicha in fila[situacion : situacion + len(fila) - len(titulos) + 1]:
            if plano(dicha.strip(' "')) in SITUACIONES:
                del fila[situacion : fila.index(dicha, situacion)]
                break
        dicha = plano(fila[situacion])
        que = next((clave for como, (clave, _) in SITUACIONES.items() if como in dicha), fila[situacion].strip())
        fechas = {cual: _fecha(fila[n]) if n < len(fila) else None for cual, n in publicada.items()}
        # A quien el SAT volvió a presumir sale dos veces: cuenta lo último.
        if (contribuyentes.get(suyo, {}).get("fecha") or "") > (fechas.get(que) or ""):
            continue
        contribuyentes[suyo] = {
            "nombre": fila[nombre].strip(),
            "situacion": que,
            "fecha": fechas.get(que),
            "desde": fechas["presunto"] or fechas.get(que),
            "definitivo": fechas["definitivo"],
        }
    if not contribuyentes:
        raise Falla(OTRA_FORMA)
    # Viene en orden alfabético: una cortada a la mitad no llega a la Z.
    llega = len(contribuyentes) >= CUANTOS and any(rfc.startswith("Z") for rfc in contribuyentes)
    ultima = next(fila for fila in reversed(filas) if fila)
    if not llega or len(ultima) < len(titulos):
        raise Falla(INCOMPLETA)
    actualizada = next((f for fila in filas[:cabeza] if (f := _fecha(" ".join(fila)))), None)
    return {"actualizada": actualizada, "contribuyentes": contribuyentes}


def _la_lista(trabajo: Path, ejercicio: str, bajar: bool) -> tuple[dict[str, Any], str | None]:
    """La de hoy; si no se pudo bajar, la que ya había y un aviso."""
    ruta = lugar(trabajo, ejercicio) / "lista69b.json"
    try:
        ya = leer_json(ruta)
    except Falla:
        ya = None  # Dañada: se baja otra.
    if ya and (not bajar or dia(ya["bajada"]) == date.today()):
        return ya, None
    try:
        nueva = entender(abrir(urllib.request.Request(direccion(OFICIAL, RUTA)), TOPE))
        # Sólo crece: una de pronto más chica viene incompleta.
        if ya and len(nueva["contribuyentes"]) < len(ya["contribuyentes"]) * 0.8:
            raise Falla(INCOMPLETA)
    except Falla as falla:
        if ya is None:
            raise
        frase = "El SAT no contesta." if isinstance(falla, NoContesta) else str(falla)
        return ya, f"{frase} Se usó la lista que ya estaba."
    nueva["bajada"] = ahora()
    escribir_json(ruta, nueva)
    return nueva, None


def _suma(suyos: list[Comprobante]) -> dict[str, Any]:
    """Lo que facturó: una nota de crédito o el recibo de un pago no es una factura más."""
    facturas = [uno.importe for uno in suyos if uno.efecto in ("I", "")]
    return {"comprobantes": len(facturas), "monto": round(sum(facturas), 2)}


def _hallado(rfc: str, en_lista: dict[str, Any], suyos: dict[str, list[Comprobante]]) -> dict[str, Any]:
    todos = [uno for del_ano in suyos.values() for uno in del_ano]
    anios = [{"anio": anio, **_suma(del_ano)} for anio, del_ano in sorted(suyos.items())]

    def despues(de: str | None) -> dict[str, Any]:
        return _suma([uno for uno in todos if de and uno.fecha[:10] > de])

    return {
        "rfc": rfc,
        **{campo: en_lista[campo] for campo in ("nombre", "situacion", "fecha", "desde")},
        "indicio": en_lista["situacion"] in SIGUE,
        # En el que sólo se le pagó, no facturó nada.
        "anios": [uno for uno in anios if uno["comprobantes"]],
        "monto": _suma(todos)["monto"],
        "despues_de_presuncion": despues(en_lista["desde"]),
        "despues_de_definitivo": despues(en_lista["definitivo"]),
    }


def _hasta_donde(trabajo: Path, anios: list[str]) -> str:
    """Lo que todavía no llega del SAT: de quien sólo facturó ahí no se sabe."""
    dichas = []
    for ano in anios:
        if not (datos := bajada.leer(trabajo, ano)):
            continue
        if not all(map(bajada.entera, bajada.del_ano(datos))):
            dichas.append(f"De {ano} todavía falta bajar una parte: quien sólo facturó en ella no se ha buscado.")
        elif llega := dia(bajada.resumen(datos, date.today()).get("hasta")):
            dichas.append(f"Se buscó en lo que se facturó hasta el {larga(llega)}.")
    return " ".join(dichas)


class _SinBajar(Falla):
    """No es que algo no conteste: de ningún año hay en qué buscar."""


def _revisar(trabajo: Path, ejercicio: str, bajar: bool, sin: str = "") -> dict[str, Any]:
    de_cada_ano = {
        ano: datos
        for ano in sorted(alta.leer(trabajo)["ejercicios"])
        if ano <= ejercicio and ano != sin and (datos := bajada.leer(trabajo, ano))
    }
    anios = [*de_cada_ano]
    if not anios:
        raise _SinBajar("Todavía no se baja del SAT quién le facturó a esta empresa.")
    va = bajada.resumen(de_cada_ano[anios[-1]], date.today())
    # Del último quizá todavía no se le pide nada al SAT.
    empresa = next(filter(None, (bajada.de_quien_es(de_cada_ano[ano]) for ano in reversed(anios))), "")
    lista, aviso = _la_lista(trabajo, ejercicio, bajar)
    en_lista = lista["contribuyentes"]
    proveedores: set[str] = set()
    cuantos = 0
    # Pueden ser más de un millón: sólo se guardan los de quien está en la lista.
    suyos: dict[str, dict[str, list[Comprobante]]] = defaultdict(lambda: defaultdict(list))
    for anio in anios:
        for _, uno in lo_bajado(trabajo, anio):
            if uno.vigente and uno.receptor == empresa != uno.emisor:
                cuantos += 1
                proveedores.add(uno.emisor)
                if uno.emisor in en_lista:
                    suyos[uno.emisor][anio].append(uno)
    for anio in {anio for por_ano in suyos.values() for anio in por_ano}:
        en_pesos = con_su_cambio(trabajo, anio)
        for por_ano in suyos.values():
            por_ano[anio] = [*map(en_pesos, por_ano[anio])]
    hallados = [_hallado(rfc, en_lista[rfc], por_ano) for rfc, por_ano in suyos.items()]
    hallados.sort(key=lambda uno: (not uno["indicio"], uno["situacion"] != "definitivo", -uno["monto"]))
    suya = _hallado(empresa, en_lista[empresa], {}) if empresa in en_lista else None
    campos = ("rfc", "nombre", "situacion", "fecha", "desde", "indicio")
    sin_cambio = sin_su_cambio(uno for por_ano in suyos.values() for unos in por_ano.values() for uno in unos)
    nota = " ".join(filter(None, (_hasta_donde(trabajo, anios), sin_cambio)))
    return {
        "ok": True,
        "anios": anios,
        "registros": va["registros"],
        "proveedores": len(proveedores),
        "comprobantes": cuantos,
        "con_indicio": sum(uno["indicio"] for uno in hallados),
        "lista": {
            **{campo: lista[campo] for campo in ("actualizada", "bajada")},
            "contribuyentes": len(en_lista),
        },
        "hallados": hallados,
        "empresa": {campo: suya[campo] for campo in campos} if suya else None,
        **({"aviso": aviso} if aviso else {}),
        **({"nota": nota} if nota else {}),
    }


EN_LA_LISTA = {
    "pregunta": "¿Cómo se comprueba que lo que facturó sí se recibió, y qué efecto tiene en los impuestos?",
    "recomendacion": "Pide con qué se comprueba que se recibió lo facturado. Si no lo hay, mide el efecto en los "
    "impuestos.",
}
YA_SALIO = {
    "pregunta": "¿Hay algo más que ponga en duda lo que facturó?",
    "recomendacion": "Si no lo hay, basta con que el SAT ya lo haya sacado de la lista.",
}


def _desde(uno: dict[str, Any]) -> str:
    suyo = dia(uno["fecha"])
    return f" desde el {larga(suyo)}" if suyo else ""


def _pendiente(uno: dict[str, Any], es_la_empresa: bool) -> dict[str, Any]:
    quien = uno["nombre"] or f"RFC {uno['rfc']}"
    dicho = {
        "a_quien": "el socio que firma",
        "resuelve": "socio",
        "comprobado": "La lista pública del SAT, contra los comprobantes que el SAT tiene de la empresa.",
        "prioritario": uno["situacion"] == "definitivo",
        "fundamento": {
            "cita": "Código Fiscal de la Federación, artículo 69-B; NIA 250",
            "por_que": "Es un posible incumplimiento de una ley con efecto directo en los estados financieros.",
        },
    }
    esta = f"está en la lista del 69-B del SAT como {uno['situacion']}{_desde(uno)}"
    if not uno["indicio"]:
        como = "ganó su juicio" if uno["situacion"] == "sentencia_favorable" else "desvirtuó lo que el SAT presumía"
        esta = f"estuvo en la lista del 69-B del SAT y ya salió{_desde(uno)}: {como}"
    if es_la_empresa:
        return dicho | {
            "titulo": f"La empresa misma {'está en' if uno['indicio'] else 'ya salió de'} la lista del 69-B",
            "observado": f"{quien} {esta}.",
            "pregunta": "¿Qué sigue con el cliente y con el informe?",
        }
    montos = enumerar([f"{pesos(a['monto'])} en {a['anio']}" for a in uno["anios"]])
    sin_facturas = "Lo que facturó es de antes: sólo hay recibos de pago o notas de crédito"
    facturo = f"Le facturó a la empresa {montos}" if montos else sin_facturas
    return dicho | {
        "titulo": f"Un proveedor {'está en' if uno['indicio'] else 'ya salió de'} la lista del 69-B: {quien}",
        "observado": f"{quien} (RFC {uno['rfc']}) {esta}. {facturo}.",
        **(EN_LA_LISTA if uno["indicio"] else YA_SALIO),
        **({"monto": uno["monto"], "comprobado": f"{dicho['comprobado']} {MONEDA}"} if montos else {}),
    }


def _indicio(uno: dict[str, Any]) -> str:
    """Con lo que se reconoce su pendiente."""
    return f"69-B {uno['rfc']} {uno['situacion']}"


def _al_dia(trabajo: Path, ejercicio: str, rfc: str, nuevo: dict[str, Any]) -> str | None:
    """El que sigue abierto dice lo de hoy, aunque el SAT lo tuviera en otra situación o haya facturado más: es la misma pregunta."""
    with pendientes.PENDIENTES.cambiar(trabajo) as dato:
        for uno in dato["pendientes"]:
            es_suyo = str(uno.get("indicio_de") or "").startswith(f"69-B {rfc} ")
            if not es_suyo or uno.get("estado") != "abierta" or str(uno.get("ejercicio")) != ejercicio:
                continue
            campos = ["observado", "prioritario", "monto", "indicio_de"]
            if uno["indicio_de"].endswith(SIGUE) != nuevo["indicio_de"].endswith(SIGUE):
                campos += ["titulo", "pregunta", "recomendacion"]
                uno["de_otra_pregunta"] = pendientes.hasta_la_de_antes(trabajo, uno)
            uno.update({campo: nuevo[campo] for campo in campos if campo in nuevo})
            uno["materialidad"] = cuanto_pesa(uno.get("monto"), dato["materialidades"].get(ejercicio))
            return str(uno["id"])
    return None


def _pesa_mas(hoy: dict[str, Any], antes: Mapping[str, Any], materialidad: dict[str, Any] | None) -> bool:
    """De la preliminar a la final pudo facturar mucho más que lo que se contestó."""
    pesos = [cuanto_pesa(uno.get("monto") or 0, materialidad) for uno in (hoy, antes)]
    return pesos[0] != pesos[1] and hoy.get("monto", 0) > (antes.get("monto") or 0)


def _anotar_pendientes(trabajo: Path, ejercicio: str, hecha: dict[str, Any]) -> dict[str, Any]:
    """
    Uno por cada quien: revisar otra vez no lo repite. Si ya se había contestado y el SAT cambió su situación, o ahora pesa más,
    otro. De quien ya salió de la lista no se pregunta, y el que se quedó abierto lo dice.
    """
    halladas = [(uno, False) for uno in hecha["hallados"]]
    if hecha["empresa"]:
        halladas.insert(0, (hecha["empresa"], True))
    if not halladas:
        return {"pendientes": []}
    del_ano = avance.leer(trabajo, ejercicio)
    try:
        avance.exigir_abierto(del_ano)
    except Falla:
        return {"pendientes": [], **({"sin_anotar": True} if any(uno["indicio"] for uno, _ in halladas) else {})}
    ya = [
        p
        for p in pendientes.PENDIENTES.todas(trabajo)
        if str(p.get("ejercicio")) == ejercicio and not pendientes.se_cerro_solo(p)
    ]
    # Lo que otra compu de la auditoría ya le preguntó al socio se contesta allá. Si hoy es otra cosa, no: allá no lo saben hasta que lo
    # vuelvan a revisar.
    otras = (otra for otra in las_demas(trabajo, ejercicio) if not otra.get("sin_acceso"))
    ya += [uno for otra in otras for uno in otra.get("de_la_69b") or []]
    materialidad = pendientes.PENDIENTES.leer(trabajo)["materialidades"].get(ejercicio)
    ids = []
    for uno, es_la_empresa in halladas:
        indicio = _indicio(uno)
        nuevo = {**_pendiente(uno, es_la_empresa), "indicio_de": indicio}
        suyo = _al_dia(trabajo, ejercicio, uno["rfc"], nuevo)
        suyos = (p for p in ya if p.get("indicio_de") == indicio)
        antes = max(suyos, key=lambda p: p.get("monto") or 0, default=None)
        if not suyo and antes and not _pesa_mas(nuevo, antes, materialidad):
            suyo = antes.get("id")
            if not suyo:
                continue
        if uno["indicio"]:
            ids.append(suyo or pendientes.nuevo(trabajo, ejercicio, nuevo))
    return {"pendientes": ids}


def sin_ese_ano(trabajo: Path, sin: str) -> dict[str, set[str]]:
    """
    Vuelve a buscar sin lo bajado de ese año, donde se había contado. De cada ejercicio, contesta los indicios que de todos
    modos salen.
    """
    siguen: dict[str, set[str]] = {sin: set()}
    with HALLADOS.cambiar(trabajo) as dato:
        for ejercicio, antes in [*dato["ejercicios"].items()]:
            if sin not in antes.get("anios", [ejercicio]):
                continue
            try:
                if not antes.get("ok"):
                    raise _SinBajar
                hecha = _revisar(trabajo, ejercicio, False, sin)
            except _SinBajar:
                del dato["ejercicios"][ejercicio]
                siguen[ejercicio] = set()
                continue
            suyos = filter(None, [*hecha["hallados"], hecha["empresa"]])
            siguen[ejercicio] = {_indicio(uno) for uno in suyos}
            queda = {campo: antes[campo] for campo in ("pendientes", "sin_anotar") if campo in antes}
            dato["ejercicios"][ejercicio] = {**queda, **hecha, "ejercicio": ejercicio, "cuando": ahora()}
    return siguen


def cruzar(trabajo: Path, ejercicio: str, bajar: bool) -> dict[str, Any]:
    try:
        hecha = _revisar(trabajo, ejercicio, bajar)
        hecha |= _anotar_pendientes(trabajo, ejercicio, hecha)
    except NoContesta:
        hecha = {
            "ok": False,
            "error": "No se pudo bajar la lista del 69-B: el SAT no contesta.",
            "que_hacer": VUELVE,
        }
    except Falla as falla:
        hecha = {"ok": False, "error": str(falla), "que_hacer": VUELVE}
    hecha |= {"ejercicio": ejercicio, "cuando": ahora()}
    with HALLADOS.cambiar(trabajo) as dato:
        antes = dato["ejercicios"].get(ejercicio) or {}
        if antes.get("ok") and not hecha["ok"]:
            # Que hoy no se pudiera no borra a quien ya se halló.
            hecha = {**antes, "aviso": f"{hecha['error']} Sigue lo que se halló la vez pasada."}
        dato["ejercicios"][ejercicio] = hecha
    return hecha
