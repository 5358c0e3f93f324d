"""Los componentes del grupo, cuando la empresa consolida a otras: quién audita cada uno y qué se ha hecho con su auditor.

    {"version": 1, "ejercicios": {"2026": {"subsidiarias": "consolida", "desde": "2026-10-02T18:00:00.000Z", "componentes": [
      {"id": "G1", "nombre": "Fabricadora Muestra", "quien": "compu", "trabajo": …,
       "por_que": …, "cierre": "2026-09-30", "desde": "2026-10-02T18:00:00.000Z",
       "pasos": {"instrucciones": {"fecha": "2026-11-10", "donde": "Carta de instrucciones"}}}]}}}

`quien`: el mismo despacho en otra auditoría (`compu`), otro despacho o el equipo del grupo.
`desde` es cuándo se dijo quién lo audita, o si encabeza un grupo: si en otra compu se dijo otra cosa, vale la última. Lo que sólo sigue
del año pasado no lo trae.
Si esta compu lleva su auditoría no se escribe: aquí lo leería una sesión, que sólo sabe de la suya.
"""

from collections.abc import Iterator, Sequence
from datetime import date
from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.ajeno import exigir, lo_pide_una_sesion
from expediente.campos import textos, uno_de
from expediente.dias import exigir_dia, larga
from expediente.nombres import DE_SOCIEDAD, con_siglas, misma_empresa
from expediente.numeros import nuevos
from expediente.registro import Registro
from expediente.tiempos import despues_de
from expediente.vedado import al_dia, parejo

PASOS = {
    "competencia": "Su competencia y su independencia",
    "instrucciones": "Sus instrucciones por escrito",
    "regreso": "Lo que se le pidió de regreso",
    "posteriores": "Lo posterior al cierre",
}
QUIENES = ("compu", "otro", "equipo")
SUBSIDIARIAS = ("consolida", "participacion")
# Lo que dejaron las demás compus de la auditoría.
Otras = Sequence[dict[str, Any]]


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(suyo, dict)
        and isinstance(suyo.get("componentes"), list)
        and all(isinstance(uno, dict) and isinstance(uno.get("pasos"), dict) for uno in suyo["componentes"])
        for suyo in anos.values()
    )


def _debe(uno: dict[str, Any]) -> set[str]:
    """Los pasos que le faltan a su auditor."""
    return set() if uno.get("quien") == "equipo" else PASOS.keys() - uno["pasos"].keys()


def _pasa_al_equipo(uno: dict[str, Any], quien: str | None) -> Iterator[str]:
    if _debe(uno) and quien == "equipo":
        yield f"“{uno.get('nombre')}” lo audita el equipo del grupo: a nadie más se le pide nada de él."


def _ajeno(trabajo: Path, antes: dict[str, Any], despues: dict[str, Any]) -> Iterator[str]:
    """Lo que todavía debe el auditor de un componente se ve antes de firmar: lo debe alguien de fuera."""
    for ejercicio, queda in despues["ejercicios"].items():
        era = antes["ejercicios"].get(ejercicio, {"componentes": []})
        dijo_otra_cosa = queda.get("desde") != era.get("desde")
        if dijo_otra_cosa and not queda["componentes"] and queda.get("subsidiarias") not in SUBSIDIARIAS:
            yield "La auditoría no es de grupo."
        if era.get("subsidiarias") and queda.get("subsidiarias") not in (None, era["subsidiarias"]):
            yield f"Sus subsidiarias {'se consolidan' if queda['subsidiarias'] == 'consolida' else 'no se consolidan'}."
        quedan = {uno.get("id"): uno for uno in queda["componentes"]}
        for uno in era["componentes"]:
            hoy = quedan.get(uno.get("id"))
            if hoy is None:
                yield f"“{uno.get('nombre')}” no es un componente del grupo."
            else:
                yield from _pasa_al_equipo(uno, hoy.get("quien"))
        de_antes = {uno.get("id"): uno for uno in era["componentes"]}
        for hoy in queda["componentes"]:
            falta = _debe(de_antes.get(hoy.get("id"), {"pasos": {}}))
            for paso in (cual for cual in PASOS if cual in falta & hoy["pasos"].keys()):
                hecho = hoy["pasos"][paso]
                yield f"“{hoy.get('nombre')}”: ya está “{PASOS[paso]}”, el {larga(exigir_dia(hecho['fecha']))}. Se ve en “{hecho['donde']}”."


GRUPO = Registro("grupo.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=_ajeno)


def del_ejercicio(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """None si nadie ha dicho que sea de grupo."""
    return GRUPO.leer(trabajo)["ejercicios"].get(ejercicio)


def componentes(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    return list((del_ejercicio(trabajo, ejercicio) or {}).get("componentes", []))


def empresas(trabajo: Path, ejercicio: str, otras: Otras) -> list[str]:
    """
    El nombre de cada componente, se haya anotado en la compu que sea. También los de años anteriores: mientras no se anoten los de
    éste, su balanza no pasa por la de la empresa.
    """
    suyos = (
        uno
        for ano, suyo in GRUPO.leer(trabajo)["ejercicios"].items()
        if ano <= ejercicio
        for uno in suyo["componentes"]
    )
    de_otras = (uno for otra in otras for uno in otra.get("grupo") or [])
    return [*dict.fromkeys(str(uno.get("nombre")) for uno in (*suyos, *de_otras))]


def se_dijo(trabajo: Path, ejercicio: str, otras: Otras = ()) -> tuple[str, str | None]:
    """Cómo entran las subsidiarias a los estados, y desde cuándo: lo último que se dijo, en la compu que sea. None si no es de grupo."""
    suyo = del_ejercicio(trabajo, ejercicio) or {}
    dichos = [
        (suyo.get("desde"), suyo.get("subsidiarias")),
        *((una.get("subsidiarias_desde"), una.get("subsidiarias")) for una in otras),
    ]
    ultimo = max(str(desde or "") for desde, _ in dichos)
    return ultimo, next((como for desde, como in dichos if str(desde or "") == ultimo and como in SUBSIDIARIAS), None)


def subsidiarias(trabajo: Path, ejercicio: str, otras: Otras = ()) -> str | None:
    return se_dijo(trabajo, ejercicio, otras)[1]


def _desde_hoy(trabajo: Path, ejercicio: str, otras: Otras) -> str:
    """Lo que se dice ahora vale más que lo que ya se dijo, aunque el reloj de otra compu vaya adelante."""
    de_otras = (str(uno.get("desde") or "") for otra in otras for uno in otra.get("grupo") or [])
    return despues_de(max(se_dijo(trabajo, ejercicio, otras)[0], *de_otras, ""))


def es_de_grupo(trabajo: Path, ejercicio: str, otras: Otras) -> bool:
    desde, como = se_dijo(trabajo, ejercicio, otras)
    suyos = (*componentes(trabajo, ejercicio), *(uno for otra in otras for uno in otra.get("grupo") or []))
    # El que otra compu anotó antes de que se dijera que no es de grupo ya no cuenta.
    if como or any(not desde or str(uno.get("desde") or "") > desde for uno in suyos):
        return True
    # Al que se le quitaron todos sus componentes sigue siéndolo, mientras no se diga que no.
    return not desde and del_ejercicio(trabajo, ejercicio) is not None


def estados(trabajo: Path, ejercicio: str, otras: Otras) -> str:
    """Cómo se llaman los que se auditan."""
    consolida = subsidiarias(trabajo, ejercicio, otras) == "consolida"
    return "estados financieros consolidados" if consolida else "estados financieros"


def la_de(trabajo: Path, nombre: str) -> str | None:
    """La carpeta de trabajo de esa empresa, si su auditoría también la lleva esta compu. OSError en los comandos del
    asistente, que no alcanzan a ver las demás."""
    auditorias = al_dia()["auditorias"]
    otras = [una for una in auditorias if parejo(una["trabajo"]) != parejo(str(trabajo))]
    suyas = [una for una in otras if any(misma_empresa(nombre, suyo) for suyo in una.get("nombres") or ())]
    # Con o sin “SA de CV” es la misma; si así hay varias, sólo la que se llama igual.
    if len(suyas) > 1:
        suyas = [una for una in suyas if con_siglas(nombre) in map(con_siglas, una["nombres"])]
    return str(suyas[0]["trabajo"]) if suyas else None


def _pasos(dichos: Any) -> dict[str, dict[str, str]]:
    if not isinstance(dichos, list):
        raise Falla("Los pasos van en una lista.")
    pasos = {}
    for uno in dichos:
        suyo = textos(uno, ("paso", "fecha", "donde"))
        fecha = exigir_dia(suyo["fecha"])
        if fecha > date.today():
            raise Falla("Un paso se anota cuando ya se hizo: su fecha todavía no llega.")
        pasos[uno_de(suyo, "paso", PASOS)] = {"fecha": fecha.isoformat(), "donde": suyo["donde"]}
    return pasos


def _mismo_despacho(uno: Any, otro: Any) -> bool:
    """También dicho en corto: “Ejemplo” es “Ejemplo y Asociados, S.C.”."""
    corto, largo = sorted(({*con_siglas(dicho or "").split()} - DE_SOCIEDAD for dicho in (uno, otro)), key=len)
    return corto <= largo


def mismo_auditor(uno: dict[str, Any], otro: dict[str, Any]) -> bool:
    return uno.get("quien") == otro.get("quien") and _mismo_despacho(uno.get("despacho"), otro.get("despacho"))


def con_su_auditor(uno: dict[str, Any], otras: Otras) -> dict[str, Any]:
    """Con el último que se dijo, en la compu que sea: lo que se hizo con el de antes no vale para él."""
    suyos = (
        otro
        for otra in otras
        for otro in otra.get("grupo") or []
        if misma_empresa(otro.get("nombre"), uno.get("nombre"))
    )
    hoy = max((uno, *suyos), key=lambda este: str(este.get("desde") or ""))
    return (
        uno
        if mismo_auditor(hoy, uno)
        else {**uno, **{campo: hoy.get(campo) for campo in ("quien", "despacho", "desde")}, "pasos": {}}
    )


def anotar(trabajo: Path, ejercicio: str, dicho: Any, otras: Otras = ()) -> str:
    """Un componente, o lo nuevo de uno que ya está: lo que no se dice se queda como estaba, aquí o en `otras`."""
    suyo = textos(dicho, ("nombre",), ("que", "quien", "despacho", "trabajo", "por_que", "cierre"))
    if "quien" in suyo:
        uno_de(suyo, "quien", QUIENES)
    if "cierre" in suyo:
        suyo["cierre"] = exigir_dia(suyo["cierre"]).isoformat()
    pasos = _pasos(dicho.get("pasos") or [])
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    lo_era, desde = es_de_grupo(trabajo, ejercicio, otras), _desde_hoy(trabajo, ejercicio, otras)
    with GRUPO.cambiar(trabajo) as dato:
        componentes = dato["ejercicios"].setdefault(ejercicio, {"componentes": []})["componentes"]
        uno = next(
            (
                c
                for c in componentes
                if c.get("id") == suyo["nombre"].upper() or misma_empresa(c.get("nombre"), suyo["nombre"])
            ),
            None,
        )
        if uno:
            uno.update(con_su_auditor(uno, otras))
        de_otras = (
            c for otra in otras for c in otra.get("grupo") or [] if misma_empresa(c.get("nombre"), suyo["nombre"])
        )
        ya = uno or next((con_su_auditor(c, otras) for c in de_otras), {})
        quien = suyo.get("quien") or ya.get("quien")
        if quien is None or (quien == "otro" and not (suyo.get("despacho") or ya.get("despacho"))):
            estan = (
                ""
                if uno or not componentes
                else f" Si ya está, es uno de éstos: {'; '.join(str(c['nombre']) for c in componentes)}."
            )
            raise Falla(
                f"Falta decir quién lo audita: en “quien” y, si es otro despacho, su nombre en “despacho”.{estan}"
            )
        if quien == "equipo" and pasos:
            raise Falla("Lo trabaja el equipo del grupo: no tiene pasos con otro auditor.")
        if uno is None:
            if ya and lo_pide_una_sesion():
                # Lo último que se diga aquí vale también para la compu que lo anotó.
                exigir(_pasa_al_equipo(ya, quien))
            todos = [c.get("id") for del_ano in dato["ejercicios"].values() for c in del_ano["componentes"]]
            sabido = {campo: ya[campo] for campo in ("nombre", "quien", "despacho", "desde") if ya.get(campo)}
            uno = {"id": nuevos(trabajo, "G", todos)[0], **sabido, "pasos": {}}
            componentes.append(uno)
        if "nombre" in uno and (suyo["nombre"].upper() == uno["id"] or len(suyo["nombre"]) < len(str(uno["nombre"]))):
            # Se dijo de él con su número, o en corto.
            suyo["nombre"] = uno["nombre"]
        otro_despacho = (
            quien == "otro" and "despacho" in suyo and not _mismo_despacho(uno.get("despacho"), suyo["despacho"])
        )
        if uno.get("quien", quien) != quien or otro_despacho:
            # Lo que se evaluó y se le pidió a un auditor no vale para el que entra en su lugar.
            uno["pasos"] = {}
        # Si se había dicho que ya no encabeza un grupo, con esto se dice que sí.
        if "quien" in suyo or "despacho" in suyo or not lo_era:
            suyo["desde"] = desde
        uno.update(suyo)
        uno["pasos"].update(pasos)
        # Lo decía una versión de antes.
        uno.pop("auditoria", None)
    return str(uno["id"])


def decir_subsidiarias(trabajo: Path, ejercicio: str, como: str, otras: Otras = ()) -> None:
    """Que la auditoría es de grupo, y cómo entran sus subsidiarias a los estados."""
    uno_de({"subsidiarias": como}, "subsidiarias", SUBSIDIARIAS)
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    desde = _desde_hoy(trabajo, ejercicio, otras)
    with GRUPO.cambiar(trabajo) as dato:
        dato["ejercicios"].setdefault(ejercicio, {"componentes": []}).update(subsidiarias=como, desde=desde)


def seguir(trabajo: Path, antes: str, ejercicio: str, otras: Otras) -> None:
    """
    Al empezar otro año, la empresa que encabezaba un grupo lo sigue encabezando: su carta de encargo sale antes de que alguien lo
    vuelva a decir. Sus componentes, y lo que se hace con su auditor, se anotan cada año. `otras` son las de `antes`.
    """
    if como := subsidiarias(trabajo, antes, otras):
        with GRUPO.cambiar(trabajo) as dato:
            # Cada compu que lo empieza lo escribe: lo que alguien diga ese año, en la que sea, vale más.
            dato["ejercicios"].setdefault(ejercicio, {"componentes": [], "subsidiarias": como})


def quitar(trabajo: Path, ejercicio: str, id: str | None, paso: str | None, otras: Otras = ()) -> bool:
    """
    Lo que se anotó por error: un paso, un componente o, sin decir cuál, que la auditoría sea de grupo. Contesta si también lo anotó
    otra compu: se sigue viendo hasta que se quita en ella.
    """
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    desde = _desde_hoy(trabajo, ejercicio, otras)
    with GRUPO.cambiar(trabajo) as dato:
        suyo = dato["ejercicios"].get(ejercicio) or {"componentes": []}
        if id is None:
            if suyo["componentes"]:
                raise Falla("Tiene componentes anotados: quita primero cada uno.")
            dato["ejercicios"][ejercicio] = {"componentes": [], "desde": desde}
            return False
        uno = next((c for c in suyo["componentes"] if c.get("id") == id.strip().upper()), None)
        if uno is None:
            raise Falla(f"En esta compu no se anotó un componente {id}: el que anotó otra se quita en ella.")
        if paso is None:
            suyo["componentes"].remove(uno)
        elif uno["pasos"].pop(paso, None) is None:
            raise Falla(f"Ese paso no estaba anotado. Son: {', '.join(PASOS)}.")
    iguales = (c for otra in otras for c in otra.get("grupo") or [] if misma_empresa(c.get("nombre"), uno["nombre"]))
    return any(paso is None or paso in c["pasos"] for c in iguales)
