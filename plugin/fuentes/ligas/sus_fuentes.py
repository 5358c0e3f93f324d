"""Qué copia de cada documento acompaña a un papel en el legajo: la que leyó, aunque después haya cambiado o ya no esté."""

import os
from pathlib import Path
from typing import Any

from expediente.nombres import plano
from expediente.tiempos import en_texto, solo_cifras
from fuentes.ligas import indice
from fuentes.ligas.carpeta import Carpeta
from fuentes.ligas.indice import FUENTES, POR_APROBAR, huella_si_se_lee, visto
from papeles.hechura.fuentes import VA_CON_EL, como_se_leyeron, cuando_lo_leyo

# Con lo que empieza el origen de una fuente que sólo queda en el legajo.
YA_NO_ESTA = "ya no está"


def _ya_copiada(legajo: Carpeta, carpeta: str, origen: str) -> str | None:
    suyas = (r for r, una in legajo.ahora.items() if una.get("origen") == origen)
    return next((r for r in suyas if os.path.dirname(r) == f"{carpeta}/{FUENTES}"), None)


def _las_que_habia(legajo: Carpeta, carpeta: str, documento: str) -> indice.Entradas:
    """Las copias de ese documento que ya tiene su rubro, por aprobar o no."""
    rubro, dicho = carpeta.removeprefix(f"{POR_APROBAR}/"), plano(documento.replace("\\", "/").strip("/"))
    return {
        relativa: una
        for relativa, una in legajo.antes.items()
        if una["tipo"] == "fuente" and plano(str(una.get("origen"))).endswith(f"/{dicho}")
        if os.path.dirname(relativa).removeprefix(f"{POR_APROBAR}/") == f"{rubro}/{FUENTES}"
        and (legajo.casa / relativa).is_file()
    }


def _la_que_se_leyo(legajo: Carpeta, carpeta: str, corrida: str, documento: str, hoy: Path) -> indice.Entradas:
    """De un documento que cambió después de hacer el papel, si cómo estaba se perdió con las copias."""
    hecho = cuando_lo_leyo(legajo.trabajo, corrida, documento)

    def ya_estaba(como: list[int]) -> bool:
        return solo_cifras(en_texto(como[1] / 1e9)) <= hecho

    def se_perdio(una: dict[str, Any]) -> bool:
        origen = legajo.trabajo / str(una["origen"])
        return not origen.is_file() or visto(origen) != una["visto"]

    try:
        habia = _las_que_habia(legajo, carpeta, documento) if hecho and not ya_estaba(visto(hoy)) else {}
        de_entonces = {
            r: una for r, una in habia.items() if una.get("visto") and ya_estaba(una["visto"]) and se_perdio(una)
        }
    except OSError:
        return {}
    ultima = max((una["visto"][1] for una in de_entonces.values()), default=0)
    suyas = {
        r: una
        for r, una in de_entonces.items()
        if una["visto"][1] == ultima and una.get("puesto") != huella_si_se_lee(hoy)
    }
    for relativa, una in suyas.items():
        # Ya no es la copia de lo que hoy está en su lugar.
        origen = f"{YA_NO_ESTA}/{str(una['origen']).removeprefix(f'{YA_NO_ESTA}/')}"
        suyas[relativa] = legajo.antes[relativa] = indice.cambiada(relativa, una, {**una, "origen": origen})
    return suyas


def _conservar(legajo: Carpeta, carpeta: str, suyas: indice.Entradas) -> list[str]:
    """
    Lo que no está en esta compu, como en la auditoría que regresó de su respaldo: la copia que ya tenía el legajo puede ser
    la única, y sigue a su papel.
    """
    if aqui := [relativa for relativa in suyas if os.path.dirname(relativa) == f"{carpeta}/{FUENTES}"]:
        legajo.ahora |= {relativa: suyas[relativa] for relativa in aqui if relativa not in legajo.ahora}
        return aqui
    quedan = []
    for relativa, una in suyas.items():
        entrada = {campo: una[campo] for campo in ("tipo", "de", "origen")}
        ya = _ya_copiada(legajo, carpeta, entrada["origen"])
        suya = ya or legajo.copiar(f"{carpeta}/{FUENTES}", legajo.casa / relativa, entrada)
        if suya and not ya:
            # De cuándo es lo dice el documento, y no su copia.
            legajo.ahora[suya] = indice.cambiada(
                suya, legajo.ahora[suya], {**legajo.ahora[suya], "visto": una.get("visto")}
            )
        quedan.append(suya)
    return [*filter(None, quedan)]


def sus_fuentes(legajo: Carpeta, carpeta: str, corrida: str, anexos: dict[str, str]) -> dict[str, str]:
    """
    De cada documento que cita, su copia en el legajo: la que se leyó. La que llegó después queda junto. `anexos`, las de lo que entregó
    con él, que ya están a su lado.
    """

    def copiar(de: str, ruta: str) -> str | None:
        entrada = {"tipo": "fuente", "de": de, "origen": os.path.relpath(ruta, legajo.trabajo)}
        ya = _ya_copiada(legajo, carpeta, entrada["origen"])
        return ya or legajo.copiar(f"{carpeta}/{FUENTES}", Path(ruta), entrada)

    copias: dict[str, list[str]] = {}
    todas = como_se_leyeron(legajo.trabajo, corrida)
    for una in todas:
        if una["de"] == VA_CON_EL:
            copias.setdefault(una["archivo"], []).extend(filter(None, [anexos.get(os.path.basename(una["ruta"]))]))
            continue
        es_una = una["ruta"] and not una.get("hoy") and sum(otra["archivo"] == una["archivo"] for otra in todas) == 1
        if es_una and (leida := _la_que_se_leyo(legajo, carpeta, corrida, una["archivo"], Path(una["ruta"]))):
            copias.setdefault(una["archivo"], []).extend(_conservar(legajo, carpeta, leida))
            copiar(una["de"], una["ruta"])
        elif una["ruta"]:
            copias.setdefault(una["archivo"], []).extend(filter(None, [copiar(una["de"], una["ruta"])]))
        elif not una["de"]:
            copias.setdefault(una["archivo"], []).extend(
                _conservar(legajo, carpeta, _las_que_habia(legajo, carpeta, una["archivo"]))
            )
        if una.get("hoy"):
            copiar(una["de"], una["hoy"])
    # De dos que se llaman igual no se sabe cuál es: ninguna cifra lleva a una que quizá no sea.
    return {documento: suyas[0] for documento, suyas in copias.items() if len(set(suyas)) == 1}
