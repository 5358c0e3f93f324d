"""Si un papel sigue diciendo lo mismo que el papel del que tomó una cifra, que la materialidad decidida y que lo que contó el
despacho en un almacén o en una caja.

Se sabe por lo que cita cada renglón, en su fuente o en con qué cruza: “Papel Sumaria de efectivo, renglón Bancos”,
“Materialidad de ejecución” o “Conteo de “Almacén general”, renglón 7”. Una sumaria lleva lo que se debe en negativo: cuenta de cuánto es, no su signo. Lo que no
cuadra queda como pendiente del papel, una vez por diferencia; cuando ya cuadra, se cierra.
"""

import re
from collections.abc import Iterator
from contextlib import suppress
from functools import partial
from pathlib import Path
from typing import Any

from cimientos.formato.importes import es_clave
from expediente import Falla, avance, tomas, visitas
from expediente.archivos import escribir_json, leer_json
from expediente.candado import candado
from expediente.del_ano import DelAno
from expediente.dinero import con_comas
from expediente.nombres import plano
from expediente.papel import Papel
from expediente.pendientes import PENDIENTES, Pendiente, actualizar, atender, nuevo, se_cerro_solo, ya_no_pasa
from papeles.hechura import corridas, entregas
from papeles.hechura.fuentes import citados
from papeles.hechura.renglones import Cifra, Cita, cuando_lo_tomo, renglones, si_se_lee
from papeles.revision import aprobados

CENTAVO = 0.005
_DE_OTRO = re.compile(
    r"papel\s+[“\"]?(?P<papel>.+?)[”\"]?,\s*(?:hoja [^,]+,\s*)?rengl[oó]n\s+[“\"]?(?P<renglon>.+?)[”\"]?\.?",
    re.IGNORECASE,
)
_MATERIALIDADES = {
    "materialidad global": "global",
    "materialidad de ejecucion": "ejecucion",
    "materialidad trivial": "trivial",
}


def _se_lee(archivo: Path) -> bool:
    """De uno dañado o con contraseña no se sabe qué dice, ni en qué se apoya."""
    return si_se_lee(archivo) is not None if archivo.suffix == ".xlsx" else entregas.se_abre(archivo)


def _papel(del_ano: DelAno, nombre: str, rubro: str | None) -> Papel | None:
    """El que se llama así; si hay varios, el de ese rubro."""
    suyos = [p for p in del_ano["papeles"] if plano(p.get("nombre", "")) == plano(nombre)]
    # Citado por su archivo, que no lleva diagonales ni dos puntos.
    suyos = suyos or [
        p for p in del_ano["papeles"] if plano(entregas.nombre_de_archivo(p.get("nombre", ""))) == plano(nombre)
    ]
    del_rubro = [p for p in suyos if rubro and plano(p.get("rubro", "")) == plano(rubro)]
    return next(iter(del_rubro or suyos), None)


def _mas_cerca(unas: list[float], otras: list[float]) -> tuple[float, float]:
    """
    Las que más se parecen, por lo que miden: entre dos chicas siempre hay menos pesos. Una diferencia en cero no es la cifra que se
    busca, salvo que no haya otra.
    """
    unas, otras = ([c for c in cifras if c] or cifras for cifras in (unas, otras))
    return min(((a, b) for a in unas for b in otras), key=lambda par: _distancia(par) / (max(map(abs, par)) or 1))


def _distancia(par: tuple[float, float]) -> float:
    return abs(abs(par[0]) - abs(par[1]))


def _las_que_cuentan(
    cita: Cita, suyas: list[Cifra], otras: list[Cifra], ejercicio: str
) -> tuple[list[Cifra], list[Cifra]]:
    """Las de la columna que cita. Que coincida su número de cuenta, o el saldo del año pasado, no dice nada de las demás."""

    def de_antes(una: Cifra) -> bool:
        anos = re.findall(r"\b20\d\d\b", una.columna)
        return ejercicio not in anos and bool(anos or re.search(r"\b(?:anterior|inicial|pasado)\b", una.columna))

    suyas = [una for una in suyas if una.columna and f", {una.columna}, " in f", {cita.columnas}, "] or suyas
    suyas, otras = ([una for una in cifras if not es_clave(una.columna)] or cifras for cifras in (suyas, otras))
    if all({de_antes(una) for una in cifras if una.valor} == {True, False} for cifras in (suyas, otras)):
        suyas, otras = ([una for una in cifras if not de_antes(una)] for cifras in (suyas, otras))
    return suyas, otras


def _diferencia(renglon: str, de: str, suyas: list[Cifra], otras: list[Cifra]) -> dict[str, Any] | None:
    if not otras:
        return None
    aqui, alla = _mas_cerca(*([float(una.valor) for una in cifras] for cifras in (suyas, otras)))
    if _distancia((aqui, alla)) <= CENTAVO:
        return None
    return {"renglon": renglon, "de": de, "aqui": aqui, "alla": alla}


def _por_titulo(libro: Path) -> dict[str, list[Cifra]] | None:
    if (suyos := si_se_lee(libro)) is None:
        return None
    suyas: dict[str, list[Cifra]] = {}
    for titulo, cifras, _ in suyos:
        suyas.setdefault(plano(titulo), []).extend(cifras)
    return suyas


def diferencias(
    trabajo: Path, ejercicio: str, papel: Papel, archivo: Path
) -> tuple[list[dict[str, Any]], dict[str, dict[str, list[Cifra]] | None], list[str]]:
    """
    `{renglon, de, aqui, alla}`, lo que se leyó de cada papel que cita (None, si no se dejó) y las citas de un renglón que allá no
    está.
    """
    del_ano = avance.leer(trabajo, ejercicio)
    decididas = PENDIENTES.leer(trabajo)["materialidades"].get(ejercicio) or {}
    leidos: dict[str, dict[str, list[Cifra]] | None] = {}
    sin_hacer = set[str]()
    halladas, perdidas = [], []
    for renglon, cifras, cita in ((r, cifras, uno) for r, cifras, citas in renglones(archivo) for uno in citas):
        cual = _MATERIALIDADES.get(plano(cita.dicha))
        if cual and cual in decididas:
            halladas.append(
                _diferencia(
                    renglon, cita.dicha, *_las_que_cuentan(cita, cifras, [Cifra("", decididas[cual])], ejercicio)
                )
            )
        elif dicha := _DE_OTRO.fullmatch(cita.dicha):
            otro = _papel(del_ano, dicha["papel"], str(papel["rubro"]))
            if otro is None or otro is papel:
                continue
            nombre = str(otro["nombre"])
            if nombre not in leidos:
                suyo = entregas.papel_de(trabajo, otro.get("corrida"))
                # Del que lleva otra compu, aquí no se sabe.
                if suyo is None and not otro.get("de_otra"):
                    sin_hacer.add(nombre)
                leidos[nombre] = _por_titulo(suyo) if suyo and suyo.suffix == ".xlsx" else {}
            otras = (leidos[nombre] or {}).get(plano(dicha["renglon"]), [])
            if not otras and (leidos[nombre] or nombre in sin_hacer):
                perdidas.append(cita.dicha)
            halladas.append(_diferencia(renglon, nombre, *_las_que_cuentan(cita, cifras, otras, ejercicio)))
    return [una for una in halladas if una], leidos, perdidas


def conteos(trabajo: Path, ejercicio: str, archivo: Path, *, quitadas: bool = False) -> list[tomas.Toma]:
    """Los del despacho en que se apoya; con `quitadas`, también los que ya no están."""
    if not (tomas.del_ano(trabajo, ejercicio) or (quitadas and tomas.ya_no_estan(trabajo, ejercicio))):
        return []
    en_excel = archivo.suffix in (".xlsx", ".xlsm")
    citas = (cita.dicha for _, _, suyas in renglones(archivo) for cita in suyas) if en_excel else citados(archivo)
    return tomas.en_que_se_apoya(trabajo, ejercicio, citas, quitadas=quitadas)


def _su_corrida(papel: Papel) -> str:
    if corrida := papel.get("corrida"):
        return corrida
    raise Falla(f"“{papel['nombre']}” todavía no se ha hecho.")


def _contados_despues(trabajo: Path, ejercicio: str, papel: Papel, archivo: Path) -> list[dict[str, Any]]:
    """Lo que se contó otra vez, llegó de un celular o se quitó cuando el papel ya se hacía."""
    suyos = conteos(trabajo, ejercicio, archivo, quitadas=True)
    desde = (
        cuando_lo_tomo(trabajo, _su_corrida(papel), archivo, partial(tomas.la_cita, una), "inicio") for una in suyos
    )
    cambios = ((una, tomas.lo_que_cambio(una, inicio)) for una, inicio in zip(suyos, desde, strict=True) if inicio)
    return [{"de": tomas.se_cita(una), "cambio": dicho} for una, dicho in cambios if dicho]


def en_palabras(trabajo: Path, ejercicio: str, papel: Papel, archivo: Path) -> list[str]:
    """Para el asistente, lo que ese libro dice distinto de los papeles que cita."""
    halladas, _, perdidas = (
        diferencias(trabajo, ejercicio, papel, archivo) if archivo.suffix == ".xlsx" else ([], {}, [])
    )
    return [
        *(
            f"“{una['renglon']}” dice {con_comas(una['aqui'])}, y en “{una['de']}” es {con_comas(una['alla'])}."
            for una in halladas
        ),
        *(f"Ese papel todavía no se hace, o no tiene ese renglón: {cita}." for cita in perdidas),
    ]


def _los_que_cita(archivo: Path) -> list[str]:
    if archivo.suffix == ".docx":
        from cimientos.formato.citas_en_word import citado

        dichas = citado(archivo)[0]
    else:
        dichas = (
            [cita.dicha for _, _, citas in renglones(archivo) for cita in citas] if archivo.suffix == ".xlsx" else []
        )
    # “Papel de trabajo ISR.xlsx” es un documento de la empresa.
    documentos = tuple(f"{plano(uno)}," for uno in citados(archivo))
    return [
        *dict.fromkeys(
            cita["papel"]
            for cita in map(_DE_OTRO.fullmatch, dichas)
            if cita and not plano(cita[0]).startswith(documentos)
        )
    ]


def fuera_del_alcance(trabajo: Path, ejercicio: str, archivo: Path) -> list[str]:
    """En una frase, los papeles en que dice apoyarse y que la auditoría no tiene. La materialidad se cita aunque no sea uno."""
    del_ano = avance.leer(trabajo, ejercicio)
    faltan = [uno for uno in _los_que_cita(archivo) if plano(uno) != "materialidad" and not _papel(del_ano, uno, None)]
    return [f"Ningún papel del alcance se llama así: {'; '.join(faltan)}."] if faltan else []


def sin_aprobar(trabajo: Path, corrida: str) -> list[str]:
    """Los papeles en que se apoya éste y que todavía no aprueba nadie: se dice, y no detiene a quien lo revisa."""
    archivo, suya = entregas.papel_de(trabajo, corrida), corridas.leer(trabajo, corrida)
    if archivo is None or archivo.suffix not in (".xlsx", ".docx"):
        return []
    ejercicio = str(suya.get("ejercicio"))
    del_ano = avance.leer(trabajo, ejercicio)
    nombres = dict.fromkeys(map(plano, _los_que_cita(archivo)))
    citados = (_papel(del_ano, nombre, str(suya.get("rubro"))) for nombre in nombres)
    # Del que lleva otra compu, aquí no se sabe.
    papeles = [uno for uno in citados if uno and not uno.get("de_otra")]
    cambiaron = [uno["papel"] for uno in aprobados.cambiados(trabajo, ejercicio, papeles)]
    return [str(uno["nombre"]) for uno in papeles if uno.get("estado") != "revisado" or uno in cambiaron]


def _de_un_conteo(papel: Papel, una: dict[str, Any]) -> dict[str, Any]:
    cambio = una["cambio"]
    mas = f"; y {len(cambio) - 10} más" if len(cambio) > 10 else ""
    return {
        "titulo": f"{una['de']}: cambió después de hacer este papel",
        "observado": f"{'; '.join(cambio[:10])}{mas}.",
        "pregunta": "¿Se pone al día este papel?",
        "recomendacion": (
            "Sí: lo que tomó de ese conteo ya no tiene en qué apoyarse."
            if cambio == [tomas.SE_QUITO]
            else "Sí, con lo que se contó al último: se hizo con lo de antes."
        ),
        "papel": papel["nombre"],
        "rubro": str(papel["rubro"]),
        "cuadre": {"de": una["de"]},
        "fundamento": {
            "cita": "NIA 230, párrafo 8",
            "por_que": "El papel dice lo que el despacho vio, y no lo que se corrigió después.",
        },
    }


def _la_de(una: dict[str, Any]) -> str:
    """De la materialidad, cuál: el renglón “De ejecución” también toma la global."""
    return f"la {una['de'].lower()} que se decidió" if plano(una["de"]) in _MATERIALIDADES else f"la de “{una['de']}”"


def _pendiente(papel: Papel, una: dict[str, Any]) -> dict[str, Any]:
    if "cambio" in una:
        return _de_un_conteo(papel, una)
    de_materialidad, decidida = plano(una["de"]) in _MATERIALIDADES, _la_de(una)
    return {
        "titulo": f"“{una['renglon']}” no cuadra con {decidida}",
        "observado": f"Aquí dice {con_comas(una['aqui'])}; {decidida} es {con_comas(una['alla'])}.",
        "pregunta": "¿Cuál de las dos es la buena?",
        "recomendacion": f"Usar {con_comas(una['alla'])}: este papel la tomó de ahí y se quedó con la de antes.",
        "papel": papel["nombre"],
        "rubro": str(papel["rubro"]),
        "monto": round(_distancia((una["aqui"], una["alla"])), 2),
        "cuadre": {"renglon": una["renglon"], "de": una["de"]},
        "fundamento": {
            "cita": "NIA 320, párrafo 12" if de_materialidad else "NIA 230, párrafo 8",
            "por_que": "Los papeles de una auditoría se sostienen entre sí: la misma cifra no puede ser dos.",
        },
    }


def _ya_se_pregunto(papel: Papel, una: dict[str, Any], ya: list[Pendiente]) -> bool:
    """
    Y quizá ya se contestó. Una versión de antes decía el medio centavo como lo redondea `round`, y no decía cuál materialidad: es la
    misma pregunta.
    """
    de_antes = {**una, **{cual: round(una[cual], 2) for cual in ("aqui", "alla") if cual in una}}
    dichos = {_pendiente(papel, como)["observado"] for como in (una, de_antes)}
    dichos |= {dicho.replace(_la_de(una), "la que se decidió para el ejercicio") for dicho in dichos}
    return any(p["observado"] in dichos and not se_cerro_solo(p) for p in ya)


def _preguntados(trabajo: Path, ejercicio: str, papel: Papel) -> list[Pendiente]:
    de_este = plano(papel["nombre"]), plano(papel["rubro"])
    return [
        p
        for p in PENDIENTES.todas(trabajo)
        if p.get("cuadre")
        and str(p.get("ejercicio")) == ejercicio
        and (plano(p.get("papel", "")), plano(p.get("rubro", ""))) == de_este
    ]


def _anotar(
    trabajo: Path, ejercicio: str, papel: Papel, halladas: list[dict[str, Any]], sin_comparar: set[str]
) -> bool:
    """Contesta si cambió algún pendiente. `sin_comparar`, los papeles con los que hoy no se pudo: no se sabe si ya cuadra."""
    del_ano = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ano)
    # Al de la preliminar no se le recomienda la cifra del cierre: se completa.
    if visitas.antes_de_la_final(del_ano["visitas"], corridas.con_la_que_lo_hizo(trabajo, papel)):
        del_cierre = {plano(una["de"]) for una in halladas if _de_otro_corte(trabajo, del_ano, papel, una["de"])}
        halladas, sin_comparar = [
            una for una in halladas if plano(una["de"]) not in del_cierre
        ], sin_comparar | del_cierre
    with candado(trabajo):
        ya = _preguntados(trabajo, ejercicio, papel)
        siguen = [_pendiente(papel, una) for una in halladas]
        antes = PENDIENTES.leer(trabajo)
        for una, suyo in zip(halladas, siguen, strict=True):
            iguales = [p for p in ya if p.get("cuadre") == suyo["cuadre"]]
            abierto = next((p for p in iguales if p.get("estado") == "abierta"), None)
            if _ya_se_pregunto(papel, una, iguales):
                continue
            if abierto:
                cambian = ("titulo", "observado", "recomendacion", "monto")
                actualizar(
                    trabajo, abierto["id"], {campo: suyo[campo] for campo in cambian if campo in suyo}, es_otra=True
                )
            else:
                nuevo(trabajo, ejercicio, suyo)
        for p in ya:
            suyo = p.get("cuadre") or {}
            cuadra = suyo not in [s["cuadre"] for s in siguen] and plano(suyo.get("de") or "") not in sin_comparar
            if p.get("estado") == "abierta" and cuadra:
                with suppress(Falla):  # Alguien lo acaba de contestar: eso se lee antes.
                    atender(trabajo, p["id"], None, ya_no_pasa("Ya dicen lo mismo."))
        return PENDIENTES.leer(trabajo) != antes


def _firma(trabajo: Path, ejercicio: str, papel: Papel, cita: list[str]) -> list[Any]:
    """Cambia cuando puede haber otra diferencia."""
    del_ano = avance.leer(trabajo, ejercicio)
    contado = tomas.TOMAS.ruta(trabajo)
    firma: list[Any] = [
        PENDIENTES.leer(trabajo)["materialidades"].get(ejercicio),
        contado.stat().st_mtime_ns if contado.exists() else None,
    ]
    for uno in [papel, *(_papel(del_ano, nombre, str(papel["rubro"])) for nombre in cita)]:
        archivo = entregas.papel_de(trabajo, uno.get("corrida")) if uno else None
        datos = archivo.stat() if archivo else None
        firma.append(datos and [str(archivo), datos.st_mtime_ns, datos.st_size])
    return firma


def _visto(trabajo: Path, papel: Papel) -> Path:
    return corridas.carpeta(trabajo, _su_corrida(papel)) / "cuadre.json"


def _ya_se_vio(trabajo: Path, papel: Papel, leidos: dict[str, Any], firma: list[Any]) -> None:
    """
    Abrirlos todos tarda: mientras nada cambie no se abren otra vez. Si uno no se dejó leer, sí: con él no se comparó nada, y quizá
    vuelve igual que estaba.
    """
    if None not in leidos.values():
        escribir_json(_visto(trabajo, papel), {"cita": [*leidos], "firma": firma})


def _sigue_igual(trabajo: Path, ejercicio: str, papel: Papel) -> bool:
    """Desde la última vez que se anotó lo que no cuadra."""
    with suppress(Falla, KeyError, TypeError):
        dicho = leer_json(_visto(trabajo, papel))
        return bool(dicho["firma"] == _firma(trabajo, ejercicio, papel, dicho["cita"]))
    return False


def _de_otro_corte(trabajo: Path, del_ano: DelAno, papel: Papel, de: str) -> bool:
    """Uno de los dos llega al corte de la preliminar y el otro al cierre: no tienen por qué decir lo mismo."""
    otro, suyas = _papel(del_ano, de, str(papel["rubro"])), del_ano["visitas"]
    if otro is None or "preliminar" not in (suyas.get("decidida") or {}) or suyas.get("abierta") != "final":
        return False
    return (
        len({visitas.antes_de_la_final(suyas, corridas.con_la_que_lo_hizo(trabajo, uno)) for uno in (papel, otro)}) > 1
    )


def revisar(trabajo: Path, ejercicio: str, nombre: str, rubro: str | None, anotar: bool) -> dict[str, Any]:
    """
    Lo que no cuadra. Con `anotar` queda como pendiente, `anoto` dice si cambió alguno, y mientras nada cambie no
    se vuelve a buscar.
    """
    nada = {"diferencias": [], "anoto": False}
    papel = _papel(avance.leer(trabajo, ejercicio), nombre, rubro)
    archivo = entregas.papel_de(trabajo, papel.get("corrida")) if papel else None
    if papel is None or archivo is None or archivo.suffix not in (".xlsx", ".docx"):
        return nada
    if anotar and _sigue_igual(trabajo, ejercicio, papel):
        return nada
    if not _se_lee(archivo):
        return nada
    halladas, leidos, perdidas = (
        diferencias(trabajo, ejercicio, papel, archivo) if archivo.suffix == ".xlsx" else ([], {}, [])
    )
    halladas += _contados_despues(trabajo, ejercicio, papel, archivo)
    if not anotar:
        return {"diferencias": halladas}
    firma = _firma(trabajo, ejercicio, papel, [*leidos])
    sin_comparar = {plano(nombre) for nombre, suyos in leidos.items() if not suyos}
    sin_comparar |= {plano(suya["papel"]) for suya in map(_DE_OTRO.fullmatch, perdidas) if suya}
    anoto = _anotar(trabajo, ejercicio, papel, halladas, sin_comparar)
    _ya_se_vio(trabajo, papel, leidos, firma)
    return {"diferencias": halladas, "anoto": anoto}


def _que_cambio(una: dict[str, Any]) -> str:
    if "cambio" in una:
        return f"{una['de']} ({una['cambio'][0]})"
    return f"“{una['renglon']}” dice {con_comas(una['aqui'])}, y {_la_de(una)} es {con_comas(una['alla'])}"


def ya_no_cuadran(trabajo: Path, ejercicio: str) -> Iterator[tuple[str, str]]:
    """Los aprobados, que ya nadie abre, con una cifra que cambió donde la tomaron y por la que no se ha preguntado: cuál, y qué."""
    del_ano = avance.leer(trabajo, ejercicio)
    for papel in (uno for uno in del_ano["papeles"] if uno.get("estado") == "revisado"):
        with suppress(Falla, OSError):
            archivo = entregas.papel_de(trabajo, papel.get("corrida"))
            if (
                archivo is None
                or archivo.suffix not in (".xlsx", ".docx")
                or _sigue_igual(trabajo, ejercicio, papel)
                or not _se_lee(archivo)
            ):
                continue
            ya = _preguntados(trabajo, ejercicio, papel)
            halladas, leidos, _ = (
                diferencias(trabajo, ejercicio, papel, archivo) if archivo.suffix == ".xlsx" else ([], {}, [])
            )
            halladas += _contados_despues(trabajo, ejercicio, papel, archivo)
            if not (halladas or any(not se_cerro_solo(p) for p in ya)):
                _ya_se_vio(trabajo, papel, leidos, _firma(trabajo, ejercicio, papel, [*leidos]))
            for una in halladas:
                if not _ya_se_pregunto(papel, una, ya) and not _de_otro_corte(trabajo, del_ano, papel, una["de"]):
                    yield str(papel["nombre"]), _que_cambio(una)
                    break
