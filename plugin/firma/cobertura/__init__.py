"""El año cubierto: si cada cuenta importante se revisó completa, de enero al cierre. Informa: no detiene la fecha."""

from datetime import date
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import enumerar
from expediente import Falla, cuentas, riesgos, visitas
from expediente.un_pendiente import PASAN, cuanto_pesa
from expediente.tiempos import solo_cifras
from firma.caso import Caso, Dicho, Frase, quien_lo_aprueba
from firma.cobertura.periodos import Papel, Periodos
from firma.evidencia.riesgos import de_la_auditoria, significativos
from papeles.hechura.corridas import con_la_que_lo_hizo

Cuenta = dict[str, Any]

HECHOS = ("listo", "revisado")
SIN_VISITAS = (
    "Las visitas se deciden al preparar la auditoría: sin ellas no se sabe qué meses de cada cuenta revisa cada papel."
)
SIN_DECIDIRLAS = "No se decidieron las visitas: no se sabe qué meses de cada cuenta revisó cada papel."
SIN_CUENTAS = Frase(
    "Falta anotar las cuentas de la balanza con su saldo: sin ellas no se sabe cuáles son importantes.",
    " Las anota el asistente, en el chat.",
)
NO_SE_ANOTARON = "No se anotaron las cuentas de la balanza con su saldo: no se sabe cuáles eran importantes."
DE_ANTES = "se hizo antes de que esta cuenta entrara a su área"
SIN_MATERIALIDAD = "La materialidad no está decidida: por ahora sólo salen las que tienen un riesgo significativo."


def _por_que(cuenta: Cuenta, suyos: list[Papel], caso: Caso, riesgo_de: dict[tuple[str, str], str]) -> str | None:
    """Por qué es importante; None si no lo es."""
    materialidad, saldo = caso.materialidad or {}, abs(cuenta["saldo"])
    pasa = cuanto_pesa(saldo, caso.materialidad) in PASAN
    riesgo = next(
        (
            dicho
            for papel in suyos
            if (dicho := riesgo_de.get((str(papel.get("rubro", "")), str(papel.get("nombre", "")))))
        ),
        None,
    )
    # Un papel de toda el área no hace importante a una cuenta con centavos.
    if riesgo and not cuenta.get("papeles") and saldo <= float(materialidad.get("trivial") or 0):
        riesgo = None
    if pasa:
        return (
            f"Pasa la materialidad de ejecución y tiene un riesgo significativo: {riesgo}."
            if riesgo
            else ("Pasa la materialidad de ejecución.")
        )
    return f"Tiene un riesgo significativo: {riesgo}." if riesgo else None


def _es_de_antes(papel: Papel, cuenta: Cuenta) -> bool:
    """A quien lo hizo no se le pidió revisarla; a quien lo corrige, sólo lo que se corrige."""
    return papel.get("estado") in HECHOS and "" < visitas.cuando_se_hizo(papel) < solo_cifras(cuenta.get("desde"))


def _una(cuenta: Cuenta, rubro: str, razon: str, todos: list[Papel], periodos: Periodos) -> dict[str, Any]:
    suyos = [papel for papel in todos if not _es_de_antes(papel, cuenta)]
    visto = {id(papel): periodos.ve(papel) for papel in suyos}
    # Un tramo está visto si alguien lo vio y ninguno de los que lo revisan se quedó a medias.
    huecos = [
        dicho
        for tramo, dicho in periodos.tramos.items()
        if not any(tramo in visto[id(papel)] for papel in suyos)
        or any(tramo in periodos.pide(papel) - visto[id(papel)] for papel in suyos)
    ]
    por_aprobar = [papel for papel in suyos if papel.get("estado") == "listo"]
    frases = [f"Hueco: {enumerar(huecos)}."] if huecos else ["Revisada todo el año, con sus saldos al cierre."]
    if huecos and not suyos:
        frases.append("Ningún papel del alcance la revisa.")
    if huecos and por_aprobar:
        cuales = enumerar([str(papel.get("nombre", "")) for papel in por_aprobar])
        falta = f"Falta que {'lo' if len(por_aprobar) == 1 else 'los'} apruebe {quien_lo_aprueba(*por_aprobar)}"
        frases.append(f"{falta if periodos.sigue_abierta else 'Sin aprobar'}: {cuales}.")
    return {
        "cuenta": cuenta["cuenta"].strip(),
        "rubro": rubro,
        "razon": razon,
        "cubierta": not huecos,
        "texto": " ".join(frases),
        "papeles": [
            {"papel": str(papel.get("nombre", "")), "texto": periodos.texto(papel) if papel in suyos else DE_ANTES}
            for papel in todos
        ],
    }


def _resumen(total: int, con_hueco: int) -> str:
    cubiertas = total - con_hueco
    if total == 1:
        return f"La única cuenta importante {'tiene un hueco' if con_hueco else 'tiene todo el año cubierto'}."
    if not con_hueco:
        return f"Las {total:,} cuentas importantes tienen todo el año cubierto."
    if not cubiertas:
        return f"Ninguna de las {total:,} cuentas importantes tiene todo el año cubierto."
    return f"{cubiertas:,} de {total:,} cuentas importantes {'tiene' if cubiertas == 1 else 'tienen'} todo el año cubierto; {con_hueco:,} con hueco."


def _escrito(ejercicio: str, texto: str, dichas: list[dict[str, Any]]) -> str:
    partes = [f"# El año cubierto, ejercicio {ejercicio}", texto]
    for una in dichas:
        partes += [f"## {una['cuenta']}: {'cubierta' if una['cubierta'] else 'con hueco'}", una["razon"], una["texto"]]
        if una["papeles"]:
            partes.append("\n".join(f"- **{uno['papel']}:** {uno['texto']}." for uno in una["papeles"]))
    return "\n\n".join(partes) + "\n"


def _sin_lista(texto: str, estado: str | None = None) -> Dicho:
    return Dicho({"estado": estado, "texto": texto, "total": 0, "con_hueco": 0, "cuentas": [], "markdown": ""})


def ver(caso: Caso) -> Dicho:
    if not caso.avance["visitas"].get("decidida"):
        return _sin_lista(SIN_DECIDIRLAS if caso.fechado else SIN_VISITAS, "sin_visitas")
    de_la_balanza = [
        (str(rubro.get("clave", "")), una) for rubro in caso.avance["rubros"] for una in cuentas.del_rubro(rubro)
    ]
    if not de_la_balanza:
        # Sin alcance todavía no hay qué revisar; con el informe fechado ya nadie las anota, y así se lee en el legajo.
        return _sin_lista(NO_SE_ANOTARON if caso.fechado else SIN_CUENTAS) if caso.papeles else Dicho()
    periodos = Periodos(caso)
    riesgo_de = significativos(de_la_auditoria(riesgos.leer(caso.trabajo, caso.ejercicio), caso.avance))
    papeles = [
        con_la_que_lo_hizo(caso.trabajo, uno) if uno.get("estado") in HECHOS else uno for uno in caso.papeles_de_todas
    ]
    dichas = []
    for rubro, cuenta in de_la_balanza:
        suyos = cuentas.quienes_la_revisan(cuenta, rubro, papeles)
        if razon := _por_que(cuenta, suyos, caso, riesgo_de):
            dichas.append(_una(cuenta, rubro, razon, suyos, periodos))
    if not dichas:
        return _sin_lista(
            "Ninguna cuenta pasa la materialidad de ejecución ni tiene un riesgo significativo."
            if caso.materialidad
            else SIN_MATERIALIDAD
        )
    con_hueco = sum(not una["cubierta"] for una in dichas)
    texto = _resumen(len(dichas), con_hueco) + ("" if caso.materialidad else f" {SIN_MATERIALIDAD}")
    datos = {"estado": None, "texto": texto, "total": len(dichas), "con_hueco": con_hueco, "cuentas": dichas}
    return Dicho({**datos, "markdown": _escrito(caso.ejercicio, texto, dichas)})


def escrita(trabajo: Path, ejercicio: str) -> str:
    """La lista, como se copia."""
    datos = ver(Caso(trabajo, ejercicio, date.today())).datos or {}
    if not datos.get("markdown"):
        raise Falla(datos.get("texto") or "Todavía no hay papeles que revisen las cuentas.")
    return str(datos["markdown"])
