"""Qué documentos cita cada papel terminado, y qué son. Abrir cientos de papeles tarda: lo leído se recuerda.

    _control/citado.json
    {"2026": {"papeles": {"20261009-170000": {"visto": […], "copias": […], "cita": {"Balanza.xlsx": ["cliente/Balanza.xlsx"]}}},
              "archivos": {"cliente/Balanza.xlsx": {"como": […], "copia": false}},
              "sat": {"con": […], "hay": {"cliente/Factura.xml": {"de": "tercero", "vigente": true}}}}}

Sale de los papeles y de las copias: si se pierde o se daña, se vuelve a leer.
"""

import os
import re
import time
import zlib
from collections import defaultdict
from collections.abc import Iterable, Mapping, Sequence
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.lecturas import falto, leyo
from expediente import Falla, alta, avance, citado, tomas
from expediente.archivos import como_esta, en_json, escribir, leer_json
from expediente.esperas import es_otra_version, sin_su_version
from expediente.nombres import plano
from firma.evidencia.facturas import en_el_sat
from fuentes.sat import lugar as lugar_del_sat
from papeles.hechura import entregas
from papeles.hechura.fuentes import (
    CONTEO,
    citados,
    de_una_pasada,
    en_las_copias,
    la_copia,
    lo_posterior,
    solo_junta_papeles,
)
from papeles.revision.cuadre import conteos

# Lo que se lee de una vez; con lo que falte, se sigue en la siguiente.
HASTA = 1.0
IMAGENES = (".jpg", ".jpeg", ".png", ".tif", ".tiff", ".heic", ".bmp", ".gif", ".webp")
LO_MAS_GRANDE = 20 * 2**20
_LUGAR = re.compile(r"(cliente( de \d+)?|equipo|legajo|conteo)/")
_JUNTOS = re.compile(rb"/ObjStm\b.*?stream\r?\n", re.DOTALL)


def _visto(ruta: str) -> list[Any] | None:
    leyo(ruta)
    try:
        datos = os.stat(ruta)
    except OSError:
        return None
    return [ruta, datos.st_size, datos.st_mtime_ns]


def _sano(uno: Any) -> bool:
    """El asistente escribe en esa carpeta: de lo recordado se toma sólo lo que pudo salir de las copias."""

    def es_lugar(lugar: Any) -> bool:
        return isinstance(lugar, str) and bool(_LUGAR.match(lugar)) and ".." not in lugar.split("/")

    return (
        isinstance(uno, dict)
        and isinstance(uno.get("visto"), list)
        and isinstance(next(iter(uno["visto"]), None), str)
        and isinstance(uno.get("cita"), dict)
        and all(isinstance(suyos, list) and all(map(es_lugar, suyos)) for suyos in uno["cita"].values())
    )


def _sat_sano(dicho: Any) -> dict[str, Any]:
    hay = dicho.get("hay") if isinstance(dicho, dict) else None
    buenas = isinstance(hay, dict) and all(
        isinstance(una, dict) and una.get("de") in ("tercero", "empresa") and "vigente" in una for una in hay.values()
    )
    return dicho if buenas else {}


def _sin_letras(ruta: Path) -> bool:
    """Un PDF sin ninguna letra es una hoja escaneada. Del que no se deja leer no se sabe: se toma como está."""
    if ruta.stat().st_size > LO_MAS_GRANDE:
        return False
    dicho = ruta.read_bytes()
    if b"/Font" in dicho or b"/Encrypt" in dicho:
        return False
    for juntos in _JUNTOS.finditer(dicho):
        try:
            if b"/Font" in zlib.decompressobj().decompress(dicho[juntos.end() :]):
                return False
        except zlib.error:
            return False
    return True


def _es_copia(ruta: Path) -> bool:
    extension = ruta.suffix.lower()
    try:
        return extension in IMAGENES or (extension == ".pdf" and _sin_letras(ruta))
    except OSError:
        return False


def _su_nombre(archivo: str) -> str:
    return plano(archivo).rpartition("/")[2]


def quien_usa(trabajo: Path, ejercicio: str, rol: str, archivos: dict[str, bool]) -> dict[str, list[str]]:
    """
    De cada archivo de esa copia, los papeles ya entregados que lo citan; también del que ya no está en ella. De uno nuevo, y por eso
    va en cierto, los que citan otra versión suya. De los que llevan las demás compus se sabe lo que dejaron dicho: la suya puede
    tardar días en revisar lo nuevo.
    """
    from equipo.entre_compus.papeles import las_demas

    alla = [
        (
            f"“{papel['nombre']}” ({papel['rubro']}, en la compu de {otra.get('persona') or 'alguien más'})",
            str(una.get("archivo")),
            [],
        )
        for otra in las_demas(trabajo, ejercicio)
        for papel in otra.get("papeles") or []
        for una in papel.get("fuentes") or []
    ]
    # El que se está corrigiendo quizá ya lo leyó como estaba.
    papeles = [
        entregas.con_su_ultima_entrega(trabajo, papel)
        for papel in avance.leer(trabajo, ejercicio)["papeles"]
        if papel.get("corrida")
    ]
    leidos = Citado(trabajo, ejercicio).de(papeles, completo=True)
    de_aqui = [
        (
            f"“{papel['nombre']}” ({papel['rubro']})",
            documento,
            [uno for uno in lugares if la_copia(trabajo, ejercicio, uno).is_file()],
        )
        for papel in papeles
        for documento, lugares in leidos.get(papel["corrida"], {}).items()
    ]

    def lo_cita(archivo: str, nuevo: bool, documento: str, lugares: list[str]) -> bool:
        # Del que ya no está donde se leyó, se sabe por su nombre.
        este = f"{rol}/{archivo}" in lugares if lugares else f"/{plano(archivo)}".endswith(f"/{plano(documento)}")
        return not este and es_otra_version(archivo, documento) if nuevo else este

    # Pueden llegar miles de archivos, y citarse miles: cada uno se busca sólo donde podría estar.
    citas, donde = [*de_aqui, *alla], defaultdict[Any, list[int]](list)
    for n, (_, documento, lugares) in enumerate(citas):
        for cual in (sin_su_version(documento), *(lugares or [_su_nombre(documento)])):
            donde[cual].append(n)

    def lo_usan(archivo: str, nuevo: bool) -> list[str]:
        cuales = [sin_su_version(archivo)] if nuevo else [f"{rol}/{archivo}", _su_nombre(archivo)]
        podrian = sorted({n for cual in cuales for n in donde.get(cual, ())})
        return [*dict.fromkeys(citas[n][0] for n in podrian if lo_cita(archivo, nuevo, *citas[n][1:]))]

    return {archivo: lo_usan(archivo, nuevo) for archivo, nuevo in archivos.items()}


def sin_papel(trabajo: Path, ejercicio: str, contadas: list[dict[str, Any]], de_otras: Iterable[str] = ()) -> list[str]:
    """De lo que contó el despacho, lo que no cita ningún papel de esta compu, ni está entre lo que citan los `de_otras`."""
    if not contadas:
        return []
    # El que se está corrigiendo dice lo que decía.
    papeles = [
        entregas.con_su_ultima_entrega(trabajo, papel)
        for papel in avance.leer(trabajo, ejercicio)["papeles"]
        if papel.get("corrida")
    ]
    citan = [documento for cita in Citado(trabajo, ejercicio).de(papeles, completo=True).values() for documento in cita]
    dichas = {plano(uno) for uno in (*citan, *de_otras)}

    def la_citan(una: dict[str, Any]) -> bool:
        # Donde no se contó se cita su Excel. “Reembolsos de caja chica.xlsx” es otra cosa que lo contado en la caja chica.
        suyo = re.escape(plano(entregas.nombre_de_archivo(str(una["titulo"]))))
        su_excel = re.compile(rf"(?=.*\b(?:contado|conteo|arqueo|toma)\b).*(?<!\w){suyo}(?: ?\([^()]*\))*\.xls\w?")
        return any(tomas.la_cita(una, dicha) or su_excel.fullmatch(dicha) for dicha in dichas)

    return [str(una["titulo"]) for una in contadas if not la_citan(una)]


class Citado:
    """De una auditoría, en un ejercicio."""

    def __init__(self, trabajo: Path, ejercicio: str) -> None:
        self._trabajo, self._ejercicio = trabajo, ejercicio
        self._ruta = citado.ruta(trabajo)
        try:
            self._todo = leer_json(self._ruta) or {}
            suyo = self._todo.get(ejercicio) or {}
            self._papeles = {corrida: uno for corrida, uno in (suyo.get("papeles") or {}).items() if _sano(uno)}
            self._sat = _sat_sano(suyo.get("sat"))
            self.archivos = {lugar: uno for lugar, uno in (suyo.get("archivos") or {}).items() if isinstance(uno, dict)}
        except (Falla, AttributeError, TypeError, ValueError):
            self._todo, self._papeles, self.archivos, self._sat = {}, {}, {}, {}
        self._espejos = alta.del_ano(trabajo, ejercicio)["espejos"]

    def _copias_de(self) -> list[Any]:
        """Cómo están las copias: un documento que no estaba pudo llegar."""
        despues = (Path(casa).parent for casa in lo_posterior(self._trabajo, self._ejercicio).values())
        estados = (Path(casa, "_control", "estado.json") for casa in (*self._espejos.values(), *despues) if casa)
        return [visto[2] for estado in estados if (visto := _visto(str(estado)))]

    @de_una_pasada()
    def de(self, papeles: Sequence[Mapping[str, Any]], *, completo: bool = False) -> dict[str, dict[str, list[str]]]:
        """
        Por la corrida de cada uno. Falta el que no está en esta compu, el que sólo junta otros y, si no se pide `completo`, el que
        todavía no se alcanza a leer.
        """
        hasta, copias, cambio, faltan = time.monotonic() + HASTA, self._copias_de(), False, False
        dichos: dict[str, dict[str, list[str]]] = {}
        for papel in papeles:
            corrida = str(papel.get("corrida") or "")
            suyo = self._papeles.get(corrida) or {}
            # Una corrida entrega una sola vez: su papel sigue donde estaba.
            igual = suyo and suyo["visto"] == _visto(suyo["visto"][0])
            if igual and suyo.get("copias") != copias and self._estan(suyo["cita"]):
                suyo["copias"], cambio = copias, True
            if not igual or suyo.get("copias") != copias:
                entrega = entregas.papel_de(self._trabajo, corrida) if corrida else None
                alcanza = completo or time.monotonic() <= hasta
                faltan |= entrega is not None and not alcanza
                if entrega is not None and alcanza and entregas.se_abre(entrega):
                    # Del que ya no está queda dónde estaba: si regresa, se dice.
                    cita = {
                        uno: lugares or (suyo.get("cita") or {}).get(uno, [])
                        for uno, lugares in self._leer(entrega, corrida).items()
                    }
                    suyo = {"visto": _visto(str(entrega)), "copias": copias, "cita": cita}
                    if solo_junta_papeles(entrega):
                        suyo["junta"] = True
                    self._papeles[corrida], cambio = suyo, True
                elif not igual:
                    continue  # Del que sigue igual vale lo que ya se leyó, mientras le toca otra vez.
            if not suyo.get("junta"):
                dichos[corrida] = self._sin_los_quitados(suyo["cita"])
        if cambio:
            self._guardar()
        if faltan:
            falto(self._ruta)
        return dichos

    def _sin_los_quitados(self, cita: dict[str, list[str]]) -> dict[str, list[str]]:
        """Un conteo se puede quitar después de hacer el papel: ya no está, aunque se haya leído cuando estaba."""
        if not any(lugar.startswith(CONTEO) for suyos in cita.values() for lugar in suyos):
            return cita
        hay = {f"{CONTEO}{una['titulo']}" for una in tomas.contadas(self._trabajo, self._ejercicio)}
        return {
            documento: [lugar for lugar in suyos if not lugar.startswith(CONTEO) or lugar in hay]
            for documento, suyos in cita.items()
        }

    def en_el_sat(self, lugares: set[str]) -> dict[str, dict[str, Any]]:
        """De cada factura que está allá, de quién es y si vale. Se buscan otra vez cuando se baja algo más."""
        facturas = sorted(uno for uno in lugares if uno.lower().endswith(".xml"))
        bajado = _visto(str(lugar_del_sat(self._trabajo, self._ejercicio) / "bajada.json")) if facturas else None
        if not bajado:
            return {}
        if self._sat.get("con") != [bajado, facturas]:
            try:
                hay = en_el_sat(self._trabajo, self._ejercicio, facturas)
            except (Falla, OSError):
                # Sin lo bajado, de ellas se sabe lo que dijo quien las abrió.
                return {}
            self._sat = {"con": [bajado, facturas], "hay": hay}
            self._guardar()
        return self._sat["hay"]

    def _estan(self, cita: dict[str, list[str]]) -> bool:
        """Cada documento sigue donde se halló: a su carpeta le pudieron cambiar el nombre."""

        def esta(lugar: str) -> bool:
            return lugar.startswith(CONTEO) or la_copia(self._trabajo, self._ejercicio, lugar).is_file()

        return all(any(map(esta, lugares)) for lugares in cita.values())

    def _leer(self, entrega: Path, corrida: str) -> dict[str, list[str]]:
        cita = en_las_copias(self._trabajo, self._ejercicio, citados(entrega), corrida=corrida)
        for lugar in (lugar for suyos in cita.values() for lugar in suyos):
            ruta = la_copia(self._trabajo, self._ejercicio, lugar)
            # El escaneado que la empresa cambió después por su original se llama igual.
            como = [*(como_esta(ruta) or ())]
            if como and self.archivos.get(lugar, {}).get("como") != como:
                self.archivos[lugar] = {"como": como, "copia": _es_copia(ruta)}
        # Lo que contó el despacho con la aplicación no está en las copias.
        suyos = conteos(self._trabajo, self._ejercicio, entrega, quitadas=True)
        return cita | {tomas.se_cita(una): [f"{CONTEO}{una['titulo']}"] for una in suyos}

    def _guardar(self) -> None:
        suyo = {"papeles": self._papeles, "archivos": self.archivos, "sat": self._sat}
        with suppress(OSError, Falla):
            escribir(self._ruta, en_json({**self._todo, self._ejercicio: suyo}), asentar=False)
