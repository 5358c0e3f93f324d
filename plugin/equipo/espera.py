"""Lo que espera en las otras compus de una auditoría, como lo muestra ésta (`app/equipo/entre_compus/`)."""

from collections import defaultdict
from collections.abc import Iterable
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from equipo import sin_valer
from equipo.decisiones.decision import sana
from equipo.decisiones.registro import DEL_EQUIPO
from equipo.en_comun import quien_aprobo
from equipo.en_comun.carpeta import por_traer
from equipo.en_comun.registro import cambiado
from equipo.entre_compus import aprobados_alla, estados
from equipo.entre_compus.lugar import Auditoria, la_de
from expediente import alcance, alta, avance
from expediente.nombres import plano
from expediente.tiempos import en_texto

_DE_LA_COMPU = ("compu", "persona", "nombre_compu")
_LO_QUE_LLEVA = (
    "publicado",
    "materialidad",
    "pendientes",
    "preguntas",
    "corregir",
    "papeles",
    "por_hacer",
    "cedidos",
    "fondo",
    "copias",
    "fila",
    "decidido",
    "preparando",
    "prepara_en_pausa",
)
_DICHO = ("rid", "quien", "fecha", "eleccion", "texto")
_SE_FUE = "A la compu que lo llevaba se le quitó el acceso antes de que le llegara."
_YA_ES_OTRA = "La auditoría pasó a otra compu antes de que le llegara a la que lo llevaba."
_DE_UN_RESPALDO = "La auditoría regresó de un respaldo de antes de que se aplicara."

Respondidas = dict[tuple[str, str, str], dict[str, Any]]


def _respondidas(ejercicio: str, mio: dict[str, Any], otras: list[dict[str, Any]]) -> Respondidas:
    """
    Por compu, clase y número, lo último que alguien contestó y en qué va. Lo que no le valió a alguien más sólo se le dice a él,
    y quien contestó lee lo suyo aunque otro haya contestado lo mismo después.
    """
    hechas = {una["compu"]: una.get("hechas") or {} for una in [mio, *otras]}
    ahora_es = {una["compu"]: una["ahora_es"] for una in otras if una.get("ahora_es")}
    suyas: Respondidas = {}
    leyo: dict[tuple[str, str, str], Any] = {}
    for de in [mio, *otras]:
        # Un papel se llama igual cada año.
        for una in (una for una in de.get("respuestas") or [] if sana(una) and una["ejercicio"] == ejercicio):
            para = ahora_es.get(una["para"], una["para"])
            cual, fin = (para, una["clase"], una["id"]), hechas.get(una["para"], {}).get(una["rid"]) or {}
            if una.get("negada"):
                fin = {"estado": "no_aplicada", "razon": una["negada"]}
            dicha = {
                **{campo: una.get(campo) for campo in _DICHO},
                "mia": de is mio,
                "estado": fin.get("estado") or "por_aplicar",
                "razon": fin.get("razon"),
                "aplicada": fin.get("fecha"),
                # Allá no se aplica hasta que la nube sepa de quién es, aunque ya le haya llegado.
                **({"sin_nube": True} if de is mio and not una.get("en_la_nube") else {}),
            }
            ya, huella = suyas.get(cual), (una.get("vio") or {}).get("huella")
            if de is not mio:
                if dicha["estado"] == "no_aplicada":
                    continue
                if ya and ya["mia"] and ya["estado"] != "no_aplicada" and leyo[cual] == huella:
                    # Escribirle a su asistente no es contestarlo.
                    if una["clase"] != "papel" and "platica" not in (ya["eleccion"], una["eleccion"]):
                        continue
            if not ya or ya["fecha"] < dicha["fecha"]:
                suyas[cual], leyo[cual] = dicha, huella
    return suyas


def _espera_otra_vez(una: dict[str, Any], aplicada: str, otras: list[dict[str, Any]]) -> bool:
    """Se aplicó después del respaldo del que la auditoría regresó en otra compu, y ahí está como si nadie lo hubiera decidido."""
    for otra in otras:
        suya = (otra.get("sigue_a") or {}).get(una["para"]) or {}
        if "van" in suya and aplicada > en_texto(suya["van"]):
            if una["clase"] == "papel":
                listos = (uno["id"] for uno in otra.get("papeles") or [] if uno.get("estado") == "listo")
                return una["eleccion"] == "aprobar" and una["id"] in listos
            abiertos = (uno for cual in ("pendientes", "preguntas") for uno in otra.get(cual) or [])
            return una["eleccion"] != "platica" and any(
                uno["id"] == una["id"] and not uno.get("contestada") for uno in abiertos
            )
    return False


def _no_aplicadas(
    mio: dict[str, Any], otras: list[dict[str, Any]], cambiado: list[dict[str, Any]]
) -> list[dict[str, Any]]:
    """
    Lo que alguien decidió aquí y no se aplicó, con qué vale: allá ya no está, alguien más lo contestó después, o esa compu ya
    no entra. Lo que decidió igual otra vez, y eso sí quedó, ya no es noticia.
    """
    hechas = {una["compu"]: una for una in otras}

    def que_decidio(una: dict[str, Any]) -> tuple[Any, ...]:
        return tuple(una.get(campo) for campo in ("para", "ejercicio", "clase", "id", "eleccion", "texto"))

    def fin_de(una: dict[str, Any]) -> dict[str, Any]:
        return ((hechas.get(una["para"]) or {}).get("hechas") or {}).get(una["rid"]) or {}

    quedaron = {
        que_decidio(una): una["fecha"] for una in mio.get("respuestas") or [] if fin_de(una).get("estado") == "aplicada"
    }
    # La primera vez: lo que ya se leyó no vuelve a ser noticia.
    se_supo = {
        (una.get("de") or {}).get("compu"): una["cuando"]
        for una in reversed(cambiado)
        if una.get("que") == "sin_acceso"
    }
    dichas = []
    for una in mio.get("respuestas") or []:
        if una["fecha"] < quedaron.get(que_decidio(una), ""):
            continue
        alla = hechas.get(una["para"]) or {}
        fin = fin_de(una) or ({"estado": "no_aplicada", "razon": una["negada"]} if una.get("negada") else {})
        se_fue = not fin and alla.get("sin_acceso") and not alla.get("ahora_es")
        if se_fue:
            razon, desde = (
                _YA_ES_OTRA if alla.get("la_siguen") else _SE_FUE,
                se_supo.get(una["para"]) or alla.get("la_siguen") or "",
            )
            fin = {"estado": "no_aplicada", "razon": razon, "fecha": max(una["fecha"], desde)}
        elif (
            alla.get("la_siguen")
            and fin.get("estado") == "aplicada"
            and _espera_otra_vez(una, str(fin.get("fecha")), otras)
        ):
            fin = {"estado": "no_aplicada", "razon": _DE_UN_RESPALDO, "fecha": alla["la_siguen"]}
        if fin.get("estado") == "no_aplicada":
            suyo = {
                campo: una.get(campo)
                for campo in ("rid", "ejercicio", "clase", "id", "titulo", "eleccion", "texto", "quien")
            }
            # Lo que no dijo ella se supo aquí.
            suyo["compu"] = una["para"] if fin == fin_de(una) else None
            dichas.append(
                {
                    **suyo,
                    "razon": fin.get("razon"),
                    "fecha": fin.get("fecha") or una["fecha"],
                    "persona": alla.get("persona"),
                }
            )
    return dichas


def _donde_esta_apartado(compus: list[dict[str, Any]]) -> dict[str, dict[str, dict[str, Any]]]:
    """El mismo documento, en cada compu que lo apartó."""
    donde: dict[str, dict[str, dict[str, Any]]] = defaultdict(dict)
    for una in compus:
        for documento in filter(None, (p.get("apartado") for p in una.get("pendientes") or [])):
            donde[str(documento)][una["compu"]] = {campo: una.get(campo) for campo in _DE_LA_COMPU}
    return donde


def _es_de(a: dict[str, Any], una: dict[str, Any]) -> bool:
    """Lo que se le pasa a alguien es suyo en todas sus compus."""
    return a.get("compu") == una["compu"] or (bool(a.get("persona")) and a["persona"] == una.get("persona"))


def _quedaron(mio: dict[str, Any], otras: list[dict[str, Any]]) -> dict[str, list[str]]:
    """
    De cada compu que ya no la lleva, los pendientes que nadie ha preguntado en otra: quien sigue su trabajo no los ve en ninguna
    parte. Los del socio se le dicen a él, antes de firmar.
    """
    vivas = [mio, *(una for una in otras if not una.get("sin_acceso"))]
    siguen = {
        plano(str(uno.get("titulo")))
        for una in vivas
        for cual in ("pendientes", "decidido", "resueltos")
        for uno in una.get(cual) or []
    }

    def suyos(una: dict[str, Any]) -> list[str]:
        # Lo de una plantilla o un archivo de esa compu se fue con ella.
        de_todos = (uno for uno in una.get("quedaron") or [] if not (uno.get("de_plantilla") or uno.get("solo_ahi")))
        titulos = (str(uno.get("titulo")) for uno in de_todos if uno.get("para") != "socio")
        return [titulo for titulo in titulos if plano(titulo) not in siguen]

    return {una["compu"]: suyos(una) for una in otras if una.get("sin_acceso")}


def _deshechas(mio: dict[str, Any], otras: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """Las aprobaciones que se deshicieron porque una compu regresó a como estaba antes. Las de una vuelta se dicen juntas."""
    dichas: dict[tuple[str, str], dict[str, Any]] = {}
    for una in [mio, *otras]:
        for uno in una.get("deshechas") or []:
            suya = {"que": "deshecha", "cuando": uno["fecha"], "de": una, "mia": una is mio, "versiones": []}
            versiones = dichas.setdefault((una["compu"], uno["fecha"]), suya)["versiones"]
            versiones.append({"donde": uno.get("nombre"), "aqui": uno.get("aprobo")})
    return [*dichas.values()]


def armar(
    ejercicio: str,
    mio: dict[str, Any],
    otras: list[dict[str, Any]],
    pasadas: dict[str, Any],
    cambiado: list[dict[str, Any]],
    no_valio: Iterable[dict[str, Any]] = (),
) -> dict[str, Any]:
    """
    `mio` y `otras` son lo que publicó cada compu; `cambiado`, lo que aquí se juntó y hay que decir; `no_valio`, lo que su persona decidió
    para todas cuando ya se había decidido otra cosa.
    """
    respondidas, no_aplicadas = _respondidas(ejercicio, mio, otras), [*_no_aplicadas(mio, otras, cambiado), *no_valio]

    # La que volvió a entrar, con otro nombre o con el suyo, sigue con lo que llevaba: nada de eso está otra vez por hacer.
    regresaron = {una["compu"] for una in otras if una.get("ahora_es") or not una.get("sin_acceso")}
    cambiado = [
        una
        for una in cambiado
        if una.get("que") != "sin_acceso" or (una.get("de") or {}).get("compu") not in regresaron
    ] + _deshechas(mio, otras)

    quedaron = _quedaron(mio, otras)

    def con_lo_que_quedo(una: dict[str, Any]) -> dict[str, Any]:
        # Una vez, aunque sus papeles se hayan soltado en varias: en la última, que puede ser la única sin leer.
        return (
            {"quedaron": quedaron.pop(una["de"]["compu"], [])}
            if una.get("que") in ("sin_acceso", "en_otra_compu")
            else {}
        )

    def de_quien(una: dict[str, Any]) -> dict[str, Any]:
        tuya = bool(una.get("persona")) and una["persona"] == mio.get("persona")
        return {**{campo: una.get(campo) for campo in _DE_LA_COMPU}, **({"tuya": True} if tuya else {})}

    fuera = {una["compu"] for una in otras if una.get("sin_acceso") and not una.get("ahora_es")}
    otras = [una for una in otras if not una.get("ahora_es") and (una.get("papeles") or not una.get("la_siguen"))]
    apartados = _donde_esta_apartado([*otras, mio])
    siguen = [una for una in otras if not una.get("sin_acceso")]

    def ya_no_le_llega(pasada: dict[str, Any] | None) -> bool:
        a = (pasada or {}).get("a") or {}
        return a.get("compu") in fuera and not any(_es_de(a, una) for una in [mio, *siguen])

    def con_su_respuesta(de: str, clase: str, uno: dict[str, Any]) -> dict[str, Any]:
        suya = respondidas.get((de, clase, uno["id"]))
        pasada = _es_de((uno.get("pasada") or {}).get("a") or {}, mio)
        tambien = [donde for compu, donde in apartados.get(str(uno.get("apartado")), {}).items() if compu != de]
        return {
            **uno,
            **({"respondida": suya} if suya else {}),
            **({"pasada": None} if ya_no_le_llega(uno.get("pasada")) else {}),
            **({"para_mi": True} if pasada else {}),
            **({"tambien_en": tambien} if tambien else {}),
        }

    def como_se_ve(una: dict[str, Any]) -> dict[str, Any]:
        clases = {"pendientes": "pendiente", "preguntas": "pregunta", "papeles": "papel", "por_hacer": "papel"}
        listas = {
            # Una plantilla corregida es de esa compu: la decide quien la usa.
            lista: [
                con_su_respuesta(una["compu"], clase, uno)
                for uno in una.get(lista) or []
                if not uno.get("de_plantilla")
            ]
            for lista, clase in clases.items()
        }
        suyo = de_quien(una) | {campo: una.get(campo) for campo in _LO_QUE_LLEVA}
        # Lo de todos los días también lo decide el socio que firma, como en la copia a la que lo lleva su botón.
        avisos = sum(una.get(campo) or 0 for campo in ("esperan_socio", "esperan_encargado"))
        return {**suyo, **listas, "avisos": avisos}

    return {
        "activo": bool(otras),
        "ejercicio": ejercicio,
        "compu": mio.get("compu"),
        "compus": [como_se_ve(una) for una in otras],
        "gente": [{campo: una.get(campo) for campo in _DE_LA_COMPU} for una in siguen],
        "pasadas": {id: una for id, una in pasadas.items() if not ya_no_le_llega(una)},
        "copias": mio.get("copias") or {},
        "cambiado": [
            {**una, "de": de_quien(una["de"]), **con_lo_que_quedo(una)} if una.get("de") else una
            for una in reversed(cambiado)
        ][::-1],
        "no_aplicadas": no_aplicadas,
        "avisado": any(una.get("avisado") for una in otras),
    }


def auditoria(trabajo: Path, acceso: Acceso, *, aunque_no_este: bool = False) -> Auditoria | None:
    """None si no la llevan varias."""
    de_muestra = alta.leer(trabajo).get("ejemplo") or not acceso.compu
    return None if de_muestra else la_de(trabajo, alta.ejercicio_actual(trabajo), acceso, aunque_no_este=aunque_no_este)


def sin_lo_que_salio(trabajo: Path, ejercicio: str, otras: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """El papel que salió del alcance ya no espera a nadie, aunque la compu que lo hizo siga apagada y no lo sepa."""
    fuera = {alcance.cual(uno) for uno in alcance.salieron(avance.leer(trabajo, ejercicio))}
    return [
        {**una, "papeles": [uno for uno in una.get("papeles") or [] if alcance.cual(uno) not in fuera]} for una in otras
    ]


def leer_espera(trabajo: Path, acceso: Acceso, *, preguntar: bool = False) -> dict[str, Any] | None:
    """
    Lo que se sabe hoy de las demás, sin cambiar nada. Con `preguntar`, la nube dice de quién es lo que acaban de aprobar: no
    espera a la siguiente vuelta.
    """
    suya = auditoria(trabajo, acceso, aunque_no_este=True)
    if suya is None:
        return None
    llave = acceso.llave
    como_estan = estados.como_estan(trabajo, suya.equipo, llave, suya.huella, suya.ejercicio, suya.mias)
    # La primera vez es de la vuelta, que sabe lo que aquí ya contaba.
    if preguntar and aprobados_alla.comprobados(trabajo, suya.ejercicio) is not None:
        quien_aprobo.comprobar(suya, [], como_estan)
    otras = estados.como_cuentan(trabajo, llave, suya.ejercicio, suya.mias, como_estan)
    mio = estados.mio(trabajo, llave, {"auditoria": suya.huella, "ejercicio": suya.ejercicio, "compu": suya.compu})
    del_equipo = DEL_EQUIPO.leer(trabajo)
    # Lo que se acaba de contestar ya se ve, aunque falte dejarlo.
    mio["respuestas"] = list(del_equipo["mandadas"].values())
    otras = sin_lo_que_salio(trabajo, suya.ejercicio, otras)
    no_valio = sin_valer.lo_de(trabajo, suya.ejercicio, mio, otras)
    espera = armar(suya.ejercicio, mio, otras, del_equipo["pasadas"], cambiado(trabajo, suya.ejercicio), no_valio)
    # De un año cerrado, con otro abierto, las compus ya no se pasan nada.
    return espera if suya.ejercicio in alta.abiertos(trabajo) else {**espera, "ya_no_viaja": True}


def falta_traer(trabajo: Path, acceso: Acceso) -> bool:
    """Si las demás decidieron algo que aquí todavía no se junta. No abre nada suyo."""
    suya = auditoria(trabajo, acceso)
    return suya is not None and por_traer(suya)
