"""Juntar lo que es de toda la auditoría con lo que decidieron las demás compus."""

import re
from collections.abc import Collection, Iterable, Mapping, Sequence
from pathlib import Path
from typing import Any

from equipo.en_comun import archivos, calidad, contexto, diferencias, lugares, materialidad, partes, referencias
from equipo.en_comun.conflictos import Copia, por_decir
from equipo.en_comun.legajo import FECHAR
from equipo.en_comun.registro import EN_COMUN, del_ano
from equipo.en_comun.registro import vale as lo_que_dice
from equipo.en_comun.versiones import Version, cual, huella, nueva, sana
from expediente import alcance, avance
from expediente.tiempos import ahora, despues_de

# Cuántas cosas se recuerdan por decir, y cuántos renglones de un archivo se enseñan.
POR_DECIR = 200
RENGLONES = 12

Suyo = dict[str, Any]
Quien = dict[str, Any]
Perdida = tuple[str, Version, Version]
"""El lugar, lo que decía aquí y lo que quedó."""


def _como_se_ve(lugar: str, sabido: dict[str, Any], dice: str) -> dict[str, Any]:
    """La versión que reflejan los registros de aquí, que dicen `dice`. Quien cambie algo a partir de ella ya vio todas éstas."""
    vale = sabido["vale"]
    suya = {"cuando": vale["cuando"], "de": vale["de"], "vio": {**vale["vio"], **sabido.get("vistas", {})}}
    suyas, era = partes.de(lugar, vale), sabido.get("aqui") or {}
    antes = era.get("antes" if era.get("huella") == dice else "huella")
    demas = {"partes": suyas, "antes": antes}
    return {
        "huella": dice,
        "puesto": huella(vale["valor"]),
        **suya,
        **{campo: uno for campo, uno in demas.items() if uno},
    }


def _ver(sabido: dict[str, Any], *versiones: Version) -> None:
    """La última que se ha visto de cada compu."""
    vistas = sabido.setdefault("vistas", {})
    for una in versiones:
        vistas[una["de"]] = max(vistas.get(una["de"], ""), una["cuando"])


def _las_de_antes(lugar: str, sabido: dict[str, Any]) -> partes.Partes:
    """Lo que había en su lista, de lo que aquí se veía."""
    aqui = sabido.get("aqui") or {}
    # Antes no se anotaba.
    es_la_misma = aqui and "puesto" not in aqui and cual(aqui) == cual(sabido["vale"])
    return aqui.get("partes") or (partes.de(lugar, sabido["vale"]) if es_la_misma else {})


def _con_la_primera(lugar: str, mia: Version, habia: Version | None) -> Version:
    """Quien corrige la fecha del informe no es quien lo fechó: eso lo sigue diciendo la primera."""
    if lugar != FECHAR or not habia:
        return mia
    return {**mia, "antes": habia.get("antes") or {campo: habia[campo] for campo in ("valor", "cuando", "de", "vio")}}


def _con_lo_de_sus_otros_anos(dato: dict[str, Any], ejercicio: str, valores: lugares.Valores) -> Suyo:
    """
    Lo de ese año. La ficha, los mapas y el giro son los mismos en todos: lo que llegó por otro no se escribió aquí, y como
    versión nueva le ganaría a la que le sigue.
    """
    suyo = del_ano(dato, ejercicio)
    de_otros = [otro.get("lugares") or {} for ano, otro in dato["ejercicios"].items() if ano != ejercicio]
    for lugar in (uno for uno in valores if lugares.clase(uno) == "archivo" or uno == contexto.GIRO):
        for alla in (otro[lugar] for otro in de_otros if lugar in otro):
            sabido = suyo["lugares"].setdefault(lugar, {"vale": alla["vale"], "nacio": alla["nacio"]})
            for campo in ("vale", "aqui"):
                if hay := [uno[campo] for uno in (sabido, alla) if campo in uno]:
                    sabido[campo] = max(hay, key=cual)
            _ver(sabido, *({"de": de, "cuando": cuando} for de, cuando in alla.get("vistas", {}).items()))
    return suyo


def _sin_lo_que_se_dano(
    trabajo: Path, ejercicio: str, suyo: Suyo, valores: lugares.Valores, desde: dict[str, str]
) -> None:
    """
    Un registro dañado dice lo de antes de su último cambio, y nadie lo decidió otra vez: eso es lo que aquí se ve, y falta poner
    lo que vale. Como versión nueva se lo quitaría a todas. Lo que alguien decidió ya dañado sí es nuevo: de lo que no dice cuándo, lo
    que no es como estaba antes de ese cambio.
    """
    hoy = ahora()
    if not (danadas := lugares.se_danaron(trabajo, ejercicio, suyo.setdefault("enteros", hoy))):
        return
    suyo["enteros"] = hoy
    for lugar, valor in valores.items():
        aqui, dice, cuando = suyo["lugares"].get(lugar, {}).get("aqui"), huella(valor), desde.get(lugar)
        if not aqui or dice == aqui["huella"] or lugares.clase(lugar) not in danadas:
            continue
        if cuando <= aqui["cuando"] if cuando else dice == aqui.get("antes"):
            aqui.update(huella=dice, puesto=dice)
        else:
            aqui["partes"] = partes.de_una_danada(lugar, valor, aqui.get("partes") or {})


def _anotar_lo_que_diria_danado(trabajo: Path, ejercicio: str, suyo: Suyo) -> None:
    """De lo que cambió varias veces desde la última vez, lo de en medio; de los demás registros, lo que aquí se veía antes."""
    for lugar, valor in lugares.si_se_danara(trabajo, ejercicio).items():
        if aqui := suyo["lugares"].get(lugar, {}).get("aqui"):
            aqui["antes"] = huella(valor)


def _anotar_lo_de_aqui(
    suyo: Suyo, valores: lugares.Valores, desde: dict[str, str], compu: str, escritos: dict[str, Any]
) -> list[Perdida]:
    """
    Lo que cambió aquí desde la última vez es una versión nueva, hecha a partir de la que aquí se veía. `escritos`: los lugares
    como están en el registro, cuenten o no.
    """
    perdidas = []
    # Lo que nace aquí va después de todo lo que ya se conoce, diga lo que diga el reloj de cada compu.
    nace = despues_de(max((uno["nacio"][0] for uno in suyo["lugares"].values()), default=""))
    for n, (lugar, valor) in enumerate(valores.items()):
        sabido, dice = suyo["lugares"].get(lugar), huella(valor)
        # Lo que decide una persona deja de contar al cambiarlo: lo que aquí se veía lo sabe el registro.
        escrito = sabido or escritos.get(lugar) or {}
        aqui = escrito.get("aqui")
        if dice == (aqui["huella"] if aqui else huella(lugares.NADA)):
            # Aquí nadie lo cambió. Si no cuenta es que algo cortó la vuelta antes de poner lo de otra compu: ella lo vuelve a decir.
            if aqui and sabido is None:
                era = {"valor": valor, **{campo: aqui[campo] for campo in ("cuando", "de", "vio")}}
                suyo["lugares"][lugar] = {**escrito, "vale": era}
            continue
        if sabido is None:
            # Se decidió después de lo que ya había llegado; pero sólo vio lo que aquí se alcanzó a poner.
            habia = escrito["vale"] if sana(escrito.get("vale")) else None
            vio = {**aqui["vio"], aqui["de"]: aqui["cuando"]} if aqui else {}
            mia = {**nueva(valor, compu, habia, desde.get(lugar)), "vio": vio}
            mia = partes.con_las_suyas(lugar, _con_la_primera(lugar, mia, habia), {})
            suyo["lugares"][lugar] = sabido = {"vale": mia, "nacio": [nace, compu, n]}
            _ver(sabido, mia)
            sabido["aqui"] = _como_se_ve(lugar, sabido, dice)
            continue
        vale = sabido["vale"]
        if dice == huella(vale["valor"]):
            # Ya se había puesto, y algo cortó la vuelta antes de anotarlo.
            sabido["aqui"] = _como_se_ve(lugar, sabido, dice)
            continue
        mia = partes.con_las_suyas(lugar, nueva(valor, compu, aqui, desde.get(lugar)), _las_de_antes(lugar, sabido))
        if partes.se_perdio(lugar, mia, vale):
            perdidas.append((lugar, mia, vale))
        sabido["vale"] = partes.la_que_vale(lugar, mia, vale)
        _ver(sabido, mia)
        # Aquí se ve la suya, aunque valga otra: falta ponerla.
        sabido["aqui"] = _como_se_ve(lugar, {**sabido, "vale": mia}, dice)
    return perdidas


def _es_de_nacer(nacio: Any) -> bool:
    return isinstance(nacio, list) and [type(uno) for uno in nacio] == [str, str, int]


def _unir_lo_de_otra(suyo: Suyo, de_otra: dict[str, Any], mias: Collection[str]) -> list[Perdida]:
    perdidas = []
    for lugar, dicho in de_otra.items():
        otra, nacio = (dicho.get("vale"), dicho.get("nacio")) if isinstance(dicho, dict) else (None, None)
        if not sana(otra) or not lugares.sano(lugar, otra["valor"]) or not _es_de_nacer(nacio):
            continue
        sabido = suyo["lugares"].setdefault(lugar, {"vale": otra, "nacio": nacio})
        vale = sabido["vale"]
        # Cada quien se entera de lo suyo: lo de una tercera se le dice a ella.
        if vale["de"] in mias and partes.se_perdio(lugar, vale, otra):
            perdidas.append((lugar, vale, otra))
        _ver(sabido, vale, otra)
        sabido.update(vale=partes.la_que_vale(lugar, vale, otra), nacio=min(sabido["nacio"], nacio))
        referencias.unir(sabido, dicho)
    return perdidas


def _con_la_que_se_fecho(suyo: Suyo, mias: Collection[str]) -> list[Perdida]:
    """
    La materialidad con que se fechó el informe se queda: quien aceptó otra no sabía que ya estaba fechado. Todas las compus
    llegan a la misma versión.
    """
    con, sabido = materialidad.con_la_que_se_fecho(lo_que_dice(suyo["lugares"], FECHAR)), suyo["lugares"].get(
        materialidad.DECIDIDA
    )
    if not con or not sabido or sabido["vale"]["valor"] == con:
        return []
    habia = sabido["vale"]
    # Al fecharlo no se conocía la otra: a quien la aceptó se le dice que no quedó.
    sabido["vale"] = {**nueva(con, suyo["lugares"][FECHAR]["vale"]["de"], habia, habia["cuando"]), "vio": {}}
    _ver(sabido, sabido["vale"])
    return [(materialidad.DECIDIDA, habia, sabido["vale"])] if habia["de"] in mias else []


# ---- Lo que se le dice a su persona ----


def _como_se_lee(renglon: str) -> str:
    """Sin las marcas de su lista, su tabla o sus negritas."""
    celdas = [celda.strip(" -:") for celda in renglon.strip("|").split("|")] if renglon.startswith("|") else [renglon]
    return re.sub(r"^(?:[-*>#]+|\d+\.) +|\*\*|`", "", ": ".join(filter(None, celdas)))


def _de_un_archivo(perdida: Perdida, de: Quien, completo: str) -> dict[str, Any]:
    """`completo`: dónde se lee todo lo que decía."""
    lugar, mia, otra = perdida
    nombre, siguen = lugar.partition("/")[2], set(map(str.strip, otra["valor"].splitlines()))
    renglones = (uno.strip() for uno in mia["valor"].splitlines())
    faltan = [dice for uno in renglones if uno not in siguen and (dice := _como_se_lee(uno))]
    return {
        "cuando": ahora(),
        "de": de,
        "que": "preparado",
        "nombre": archivos.como_se_dice(nombre),
        "renglones": [uno[:300] for uno in faltan[:RENGLONES]],
        "renglones_total": len(faltan),
        "completo": completo,
    }


def _lo_perdido(
    trabajo: Path, perdidas: Iterable[Perdida], quienes: dict[str, Quien], decidieron: dict[str, str]
) -> list[dict[str, Any]]:
    dichas: dict[tuple[str, str], dict[str, Any]] = {}
    de_archivos = []
    for perdida in perdidas:
        lugar, mia, otra = perdida
        de, clase = quienes.get(otra["de"]) or {"compu": otra["de"]}, lugares.clase(lugar)
        if lugar in decidieron:
            de = {**de, "persona": decidieron[lugar]}
        if clase == "archivo":
            completo = archivos.guardar_copia(trabajo, lugar.partition("/")[2], mia["valor"])
            de_archivos.append(_de_un_archivo(perdida, de, completo))
        elif clase != "preparacion" and not lugares.se_propone(lugar):
            dichos = diferencias.en_palabras(lugar, mia["valor"], otra["valor"])
            if dichos is None:
                continue  # Las dos decidieron lo mismo.
            aqui, quedo = dichos
            parte = lugares.PARTES[clase]
            base = {"cuando": ahora(), "de": de, "que": parte.que, "nombre": parte.nombre, "versiones": []}
            una = dichas.setdefault((clase, otra["de"]), base)
            una["versiones"].append(
                {
                    "donde": lugares.donde(lugar, otra["valor"]),
                    "aqui": aqui,
                    "quedo": quedo,
                    "antes": mia["valor"],
                }
            )
    return [*dichas.values(), *de_archivos]


# ---- Poner aquí lo que quedó ----


def _faltan(suyo: Suyo, valores: lugares.Valores) -> tuple[lugares.Cambios, dict[str, str]]:
    """En el orden en que nacieron: una lista se lee igual en todas las compus."""
    faltan, de = {}, {}
    for lugar, sabido in sorted(suyo["lugares"].items(), key=lambda uno: uno[1]["nacio"]):
        vale, aqui = sabido["vale"], sabido.get("aqui")
        al_dia = aqui and cual(aqui) == cual(vale) and aqui.get("puesto", "") in ("", huella(vale["valor"]))
        if lugar not in valores or not al_dia:
            if valores.get(lugar) != vale["valor"]:
                faltan[lugar], de[lugar] = (valores.get(lugar), vale["valor"]), vale["de"]
            else:
                sabido["aqui"] = _como_se_ve(lugar, sabido, huella(vale["valor"]))
    return faltan, de


def _ordenar(trabajo: Path, ejercicio: str, suyo: Suyo, citados: dict[tuple[str, str], str]) -> list[dict[str, Any]]:
    """
    Un papel se cita por su lugar en su rubro: todas las compus los llevan en el orden en que nacieron, y el que ya se empezó se
    queda con el suyo. Contesta los que aquí ya se citaban de otro modo.
    """
    if not referencias.acomodar(avance.leer(trabajo, ejercicio), suyo["lugares"]):
        return []
    with avance.cambiar(trabajo, ejercicio) as este:
        referencias.acomodar(este, suyo["lugares"])
        ahora_son = avance.referencias(este)
    return [
        {"donde": cual[1], "aqui": antes, "quedo": ahora_son[cual]}
        for cual, antes in citados.items()
        if antes != ahora_son.get(cual, antes)
    ]


def _salieron(habia: Mapping[str, Any], puestos: set[str], faltan: lugares.Cambios) -> list[tuple[str, dict[str, Any]]]:
    """Los ya hechos aquí que el socio sacó del alcance en otra compu: quien los veía tiene que saber por qué ya no están."""
    hechos = map(lugares.del_papel, alcance.entregados(habia))
    return [(lugar, fuera) for lugar in hechos if lugar in puestos and (fuera := faltan[lugar][1].get(lugares.FUERA))]


SE_HACE_AQUI = (
    "Se hizo en una compu que ya no tiene acceso: si hay que corregirlo o completarlo, se hace aquí otra vez, entero."
)


def lleva(trabajo: Path, ejercicio: str) -> list[str]:
    """Los papeles que esta compu hace o ya hizo: las demás no los repiten."""
    papeles = avance.leer(trabajo, ejercicio)["papeles"]
    return [lugares.del_papel(p) for p in papeles if not avance.sin_empezar(p) and not p.get("de_otra")]


def _cede(papel: Mapping[str, Any]) -> bool:
    return avance.cede(papel) and not papel.get("de_otra")


_DE_UNO_HECHO = ("estado", "nota", "nota_por", "corregido", "primera_firma")


def _hecho(papel: Mapping[str, Any]) -> Any:
    """Cómo iba el que se hizo aquí: si el equipo regresa a él, le sigue faltando lo mismo. De antes sólo se sabe que se hizo."""
    return (
        {campo: papel[campo] for campo in (*_DE_UNO_HECHO, *_DE_SU_ESPERA) if campo in papel}
        if _cede(papel)
        else papel.get("hecho_aqui")
    )


_DE_SU_ESPERA = ("cierra", "llego", "pregunta", "parece", "no_es", "detenido", *avance.DE_SU_REVISION)


def _esperaba(papel: Mapping[str, Any]) -> dict[str, Any] | None:
    """Lo que aquí le faltaba al que ya lleva otra compu: si allá se deja, le sigue faltando."""
    if papel.get("de_otra"):
        return papel.get("esperaba_aqui")
    if papel.get("estado") not in ("espera", "por_instruir"):
        return None
    return {campo: papel[campo] for campo in ("estado", "nota", "nota_por", *_DE_SU_ESPERA) if campo in papel}


def _repartir(trabajo: Path, ejercicio: str, compu: str, otras: list[dict[str, Any]]) -> dict[str, list[str]]:
    """
    El que ya se hace o se hizo en otra no se hace aquí; el que allá se dejó vuelve a estar por hacer. Contesta los de cada
    compu que perdió el acceso: quien los veía terminados tiene que saber por qué ya no.
    """
    from papeles.hechura.entregas import papel_de

    compus = {una["compu"] for una in otras}
    fuera = {una["compu"] for una in otras if una.get("sin_acceso")}
    # Si lo llevan varias, manda la última: una que todavía entra.
    otras = sorted(otras, key=lambda una: una["compu"] not in fuera)
    sueltos: dict[str, list[str]] = {}
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        escogidos = {f"papel/{cual}": uno["compu"] for cual, uno in (del_ano.get("se_queda") or {}).items()}
        for papel in del_ano["papeles"]:
            lugar, de = lugares.del_papel(papel), papel.get("de_otra")
            llevan = {una["compu"]: una for una in otras if lugar in una["lleva"]}
            escogida = escogidos.get(lugar, "")
            una = llevan.get(escogida) or next(reversed(llevan.values()), None)
            hecho_aqui = _hecho(papel)
            como_iba = hecho_aqui if isinstance(hecho_aqui, dict) else {"estado": "listo"}
            # Del que esperaba algo para corregirse, la última corrida no entregó nada.
            entregado = como_iba.get("corregir_desde") or papel.get("corrida")
            el_unico = hecho_aqui and de in compus and not una
            if de and (escogida == compu or el_unico) and papel_de(trabajo, entregado):
                # El equipo se quedó con el que se hizo aquí, o ya es el único.
                avance.poner_estado(papel, **{"de_otra": None, "hecho_aqui": None, "esperaba_aqui": None, **como_iba})
            elif una and (avance.sin_empezar(papel) or (escogida in llevan and _cede(papel))):
                quien = una.get("persona") or "otra compu de tu equipo"
                nota = SE_HACE_AQUI if una["compu"] in fuera else f"Lo lleva {quien}."
                suyo = {"de_otra": una["compu"], "hecho_aqui": hecho_aqui or None, "esperaba_aqui": _esperaba(papel)}
                avance.poner_estado(papel, "espera", nota=nota, **dict.fromkeys(_DE_SU_ESPERA), **suyo)
            elif de in compus and not una and papel.get("estado") == "espera":
                # El que allá se acabó ya no espera lo que aquí le faltaba, aunque su compu ya no esté.
                antes = (de not in fuera and papel.get("esperaba_aqui")) or {"estado": "pendiente"}
                avance.poner_estado(papel, **{"de_otra": None, "esperaba_aqui": None, **antes})
                if de in fuera:
                    sueltos.setdefault(str(de), []).append(papel["nombre"])
    return sueltos


# ---- Completo ----


def anotar(trabajo: Path, ejercicio: str, compu: str) -> Suyo:
    """Lo que esta compu decidió desde la última vez. Contesta todo lo que se sabe."""
    valores, desde = lugares.leer(trabajo, ejercicio)
    escritos = del_ano(EN_COMUN.como_esta(trabajo), ejercicio)["lugares"]
    with EN_COMUN.cambiar(trabajo) as dato:
        suyo = _con_lo_de_sus_otros_anos(dato, ejercicio, valores)
        _sin_lo_que_se_dano(trabajo, ejercicio, suyo, valores, desde)
        perdidas = _anotar_lo_de_aqui(suyo, valores, desde, compu, escritos)
        referencias.fijar(suyo["lugares"], avance.leer(trabajo, ejercicio), lleva(trabajo, ejercicio), compu)
        _decir(trabajo, suyo, perdidas, suyo.get("quienes") or {})
        _anotar_lo_que_diria_danado(trabajo, ejercicio, suyo)
    return suyo


def _decir(
    trabajo: Path,
    suyo: Suyo,
    perdidas: list[Perdida],
    quienes: dict[str, Quien],
    decidieron: dict[str, str] | None = None,
) -> None:
    # Las copias en conflicto siguen ahí mientras nadie las borre: por muchas que sean, lo demás se dice.
    copias = [uno for uno in suyo["cambiado"] if uno["que"] == "conflicto"]
    demas = [uno for uno in suyo["cambiado"] if uno["que"] != "conflicto"]
    suyo["cambiado"] = [*copias, *[*demas, *_lo_perdido(trabajo, perdidas, quienes, decidieron or {})][-POR_DECIR:]]


def quienes_son(otras: list[dict[str, Any]]) -> dict[str, Quien]:
    return {
        una["compu"]: {campo: una.get(campo) for campo in ("compu", "persona", "nombre_compu", "sin_acceso")}
        for una in otras
    }


def _sin_las_que_se_fueron(suyo: Suyo, rutas: list[str]) -> list[dict[str, Any]]:
    return [uno for uno in suyo["cambiado"] if uno["que"] != "conflicto" or f"{uno['carpeta']}/{uno['copia']}" in rutas]


def anotar_conflictos(
    trabajo: Path, ejercicio: str, compu: str, copias: list[Copia], otras: list[dict[str, Any]]
) -> None:
    """Cada una se dice una vez, mientras está; la que se fue y regresa, otra."""
    rutas, dicho = [copia.ruta for copia in copias], del_ano(EN_COMUN.leer(trabajo), ejercicio)
    if dicho["conflictos"] == rutas and _sin_las_que_se_fueron(dicho, rutas) == dicho["cambiado"]:
        return
    with EN_COMUN.cambiar(trabajo) as dato:
        suyo = del_ano(dato, ejercicio)
        # Lo que dejó la compu de la copia puede estar llegando, y no leerse: ya se sabía de quién es.
        quienes = {**(suyo.get("quienes") or {}), **quienes_son(otras)}
        nuevas = por_decir(copias, suyo["conflictos"], compu, quienes, ahora())
        suyo["cambiado"] = [*_sin_las_que_se_fueron(suyo, rutas), *nuevas]
        suyo["conflictos"] = rutas


def juntar(
    trabajo: Path,
    ejercicio: str,
    mias: Sequence[str],
    otras: list[dict[str, Any]],
    decidieron: dict[str, str] | None = None,
) -> dict[str, str]:
    """
    `mias` es cómo se llama esta compu y cómo se llamaba antes de que la volvieran a invitar; `otras` son lo que dejó cada una de las
    demás; `decidieron`, de quién es cada lugar que la nube sabe. Contesta los que cambiaron aquí, y de qué compu son.
    """
    quienes, compu = quienes_son(otras), mias[0]
    valores, desde = lugares.leer(trabajo, ejercicio)
    escritos = del_ano(EN_COMUN.como_esta(trabajo), ejercicio)["lugares"]
    with EN_COMUN.cambiar(trabajo) as dato:
        suyo = _con_lo_de_sus_otros_anos(dato, ejercicio, valores)
        _sin_lo_que_se_dano(trabajo, ejercicio, suyo, valores, desde)
        perdidas = _anotar_lo_de_aqui(suyo, valores, desde, compu, escritos)
        referencias.fijar(suyo["lugares"], avance.leer(trabajo, ejercicio), lleva(trabajo, ejercicio), compu)
        ya_dichas = {una for una, quien in (suyo.get("quienes") or {}).items() if quien.get("sin_acceso")}
        suyo["quienes"] = quienes = {**(suyo.get("quienes") or {}), **quienes}
        # La que volvió a entrar lo sigue: si se le quita otra vez, se dice otra vez.
        entran = {una["compu"] for una in otras if not una.get("sin_acceso")}
        suyo["cambiado"] = [
            uno
            for uno in suyo["cambiado"]
            if uno["que"] != "sin_acceso" or (uno.get("de") or {}).get("compu") not in entran
        ]
        for una in otras:
            perdidas += _unir_lo_de_otra(suyo, una["lugares"], mias)
        perdidas += _con_la_que_se_fecho(suyo, mias)
        # De un lugar se dice una vez, contra lo que quedó.
        ultimas = {lugar: (lugar, mia, suyo["lugares"][lugar]["vale"]) for lugar, mia, _ in perdidas}
        _decir(trabajo, suyo, list(ultimas.values()), quienes, decidieron)
        faltan, de = _faltan(suyo, valores)
    habia, empezo = avance.leer(trabajo, ejercicio), ahora()
    citados = avance.referencias(habia)
    puestos = lugares.poner(trabajo, ejercicio, faltan, de) if faltan else set()
    movidos = _ordenar(trabajo, ejercicio, suyo, citados)
    if puestos or movidos:
        quedo, desde = lugares.leer(trabajo, ejercicio)
        with EN_COMUN.cambiar(trabajo) as dato:
            suyo = del_ano(dato, ejercicio)
            # Al ponerlo, el dañado se apartó.
            suyo["enteros"] = ahora()
            for lugar in puestos & quedo.keys():
                es_de_aqui = lugares.clase(lugar) != "archivo" and desde.get(lugar, "") > empezo
                if es_de_aqui and quedo[lugar] != faltan[lugar][1]:
                    continue  # Alguien lo decidió en ese instante: sale a las demás en la siguiente vuelta.
                sabido = suyo["lugares"][lugar]
                sabido["aqui"] = _como_se_ve(lugar, sabido, huella(quedo[lugar]))
            if movidos:
                de_quien = next((quienes[una] for una in de.values() if una in quienes), {})
                suyo["cambiado"].append({"cuando": ahora(), "de": de_quien, "que": "referencias", "versiones": movidos})
            if sin_ella := calidad.se_fecho_sin_ella(trabajo, ejercicio, puestos):
                por, dicho = sin_ella
                suyo["cambiado"].append(
                    {"cuando": ahora(), "de": quienes.get(de[por]), "que": "sin_su_revision", "versiones": [dicho]}
                )
            for lugar, fuera in _salieron(habia, puestos, faltan):
                dicho = {"donde": fuera["nombre"], "aqui": fuera.get("quien"), "quedo": fuera.get("razon")}
                suyo["cambiado"].append(
                    {"cuando": ahora(), "de": quienes.get(de[lugar]), "que": "salio", "versiones": [dicho]}
                )
    sueltos = _repartir(trabajo, ejercicio, compu, otras)
    # Aunque no llevara ninguno: lo que ahí se preguntaba ya no lo sigue nadie. Con el legajo cerrado, no hay qué seguir.
    nuevas = (
        {una["compu"] for una in otras if una.get("sin_acceso")} - ya_dichas if avance.sigue_abierto(habia) else set()
    )
    if se_fueron := [una for una in otras if una["compu"] in {*sueltos, *nuevas}]:
        with EN_COMUN.cambiar(trabajo) as dato:
            del_ano(dato, ejercicio)["cambiado"] += [
                {
                    "cuando": ahora(),
                    "de": quienes.get(una["compu"]),
                    "que": "en_otra_compu" if una.get("con_acceso") else "sin_acceso",
                    "versiones": [{"donde": uno} for uno in sueltos.get(una["compu"], [])],
                }
                for una in se_fueron
            ]
    return {lugar: de[lugar] for lugar in puestos}
