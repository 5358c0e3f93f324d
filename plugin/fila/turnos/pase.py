"""El pase de la fila: levanta lo que se cortó y arranca lo que quepa, en el orden que toca.

Corre cada minuto, casi siempre sin nada que mover: lo que sólo hace falta para mover un papel se trae
hasta entonces.
"""

import os
import time
from pathlib import Path
from typing import Any

from expediente.archivos import SIN_LUGAR
from expediente.tiempos import ahora, en_texto
from fila.turnos import entradas
from fila.turnos.cupo import TARDA_EN_OCUPAR, Compu, Espera
from fila.turnos.entradas import Entrada
from fila.turnos.silencio import Silencio

# Con cientos de papeles y un disco lento, los demás lo anotan en los siguientes pases: nadie se queda
# esperando a la fila.
ANOTA_HASTA = 2.0
SIN_CARPETA = Espera("carpeta", "su carpeta no está a la mano")
SIN_ESPACIO = Espera("carpeta", "ya no hay espacio en el disco de su carpeta")
POR_NOMBRE = Espera("nombre", "espera a que su auditoría cambie de nombre")
# De un papel que se cortó y cuya auditoría no se puede tocar. Sólo vale en este pase: no se guarda.
FUERA = "fuera"
# Lo que espera uno al que nadie le guarda su lugar.
NO_ESTAN = ("carpeta", "copia")
PAUSAS = {
    "corte": Espera("tope", "se cortó varias veces seguidas: deja pasar a los demás"),
    "internet": Espera("asistente", "espera a que Claude vuelva a contestar"),
}


def _esperar(entrada: Entrada, espera: Espera, silencio: Silencio, anotar: bool) -> None:
    """Dice por qué espera; en el disco, sólo cuando cambia."""
    antes = entrada.get("espera") or {}
    if (antes.get("tipo"), antes.get("frase")) == espera:
        return
    desde = antes["desde"] if antes.get("tipo") == espera.tipo else ahora()
    entrada["espera"] = {**espera._asdict(), "desde": desde}
    if anotar and not silencio.de(entrada):
        from papeles.hechura import corridas

        de_quien = (entrada["trabajo"], entrada["id"])
        corridas.anotar(*de_quien, espera_tipo=espera.tipo, espera=espera.frase)
        entradas.guardar(entrada)


def _se_esperan(entrada: Entrada, en_la_fila: dict[str, Entrada]) -> list[Entrada]:
    """Los que, uno tras otro, acaban esperando a éste; vacío si ninguno."""
    cadena = [entrada]
    while sigue := en_la_fila.get(cadena[-1].get("despues_de") or ""):
        if sigue in cadena:
            return cadena if sigue is entrada else []
        cadena.append(sigue)
    return []


def _suya(entrada: Entrada, en_la_fila: dict[str, Entrada]) -> Espera | None:
    """Lo que sólo detiene a ese papel."""
    primero = en_la_fila.get(entrada.get("despues_de") or "")
    # Si dos se esperan uno al otro, va el que toca antes: si no, ninguno arrancaría nunca.
    juntos = _se_esperan(entrada, en_la_fila) if primero else []
    if primero and not (juntos and entrada is next(e for e in en_la_fila.values() if e in juntos)):
        return Espera("relacion", f"va después de «{primero['papel']}»")
    por = (entrada.get("volvio") or {}).get("por")
    # Por el límite espera toda la fila, no cada papel.
    if entrada.get("no_antes", 0) > time.time() and por != "limite":
        return PAUSAS.get(por or "", PAUSAS["corte"])
    return None


def _de_otra(entrada: Entrada) -> bool:
    """
    Una sesión sólo alcanza su auditoría: los papeles de las demás los levanta y los arranca el pase de cada minuto.
    """
    suya = os.environ.get("VAREMO_TRABAJO") if "VAREMO_VEDADO" in os.environ else None
    return bool(suya) and os.path.realpath(entrada["trabajo"]) != os.path.realpath(str(suya))


def _levantar(entrada: Entrada, silencio: Silencio) -> Entrada | None:
    """Termina lo que alguien dejó a medias. Contesta cómo quedó en la fila."""
    corre = entrada["estado"] == "corriendo"
    if entradas.vive(entrada) if corre else not entrada.get("por_asentar"):
        return entrada
    from fila.turnos import cambios, procesos

    try:
        if silencio.de(entrada):
            raise TimeoutError
        if corre:
            return procesos.levantar(entrada)
        cambios.asentar(entrada)
        return entrada
    except Exception as falla:
        # No detiene a los demás ni les quita su lugar: se intenta en el siguiente pase.
        if isinstance(falla, cambios.PorEntregar):
            espera = Espera(falla.por, str(falla))
        else:
            lleno = getattr(falla, "errno", None) in SIN_LUGAR
            espera = SIN_ESPACIO if lleno else SIN_CARPETA
        dicha = {**espera._asdict(), "desde": entrada["en_fila_desde"]}
        return {**entrada, "estado": FUERA, "espera": dicha}


class Pase:
    """Se hace con la fila tomada: mientras, nadie más arranca papeles."""

    def __init__(self, levanta: bool = True) -> None:
        self.silencio = Silencio()
        self.todas = []
        for entrada in entradas.todas():
            if levanta and not _de_otra(entrada):
                quedo = _levantar(entrada, self.silencio)
            elif entrada["estado"] == "corriendo" and not entradas.vive(entrada):
                # Se cortó: vuelve a su lugar en el siguiente pase.
                quedo = {**entrada, "estado": "en_fila"}
            else:
                quedo = entrada
            if quedo:
                self.todas.append(quedo)
        self.corren = [e for e in self.todas if e["estado"] == "corriendo"]
        self.esperan = [e for e in self.todas if e["estado"] != "corriendo"]
        self.compu = Compu()
        self.por_nombrar = entradas.por_nombrar()

    def _que_lo_detiene(self, con_memoria: bool) -> Espera | None:
        recientes = en_texto(time.time() - TARDA_EN_OCUPAR)
        recien = sum(e.get("inicio", "") > recientes for e in self.corren)
        return (
            self.compu.freno()
            or self.compu.lleno(len(self.corren))
            or (self.compu.sin_memoria(recien) if con_memoria else None)
        )

    def _arrancar(self, entrada: Entrada) -> Espera | None:
        """Contesta por qué no arrancó, si no pudo."""
        from fila.turnos import procesos

        if entrada["estado"] == FUERA:
            return Espera(entrada["espera"]["tipo"], entrada["espera"]["frase"])
        if self.silencio.de(entrada):
            return SIN_CARPETA
        if self.por_nombrar and os.path.realpath(entrada["trabajo"]) == self.por_nombrar:
            return POR_NOMBRE
        falta = procesos.arrancar(entrada, self.silencio)
        if falta is None:
            entradas.barrer_candados(self.todas)
            self.esperan.remove(entrada)
            self.corren.append(entrada)
        return falta

    def despachar(self) -> None:
        en_la_fila = {e["llave"]: e for e in self.todas}
        hasta = time.monotonic() + ANOTA_HASTA
        detiene = self._que_lo_detiene(con_memoria=True)
        for entrada in list(self.esperan):
            if entrada["estado"] == FUERA:
                continue
            if _de_otra(entrada):
                if detiene or _suya(entrada, en_la_fila) or (entrada.get("espera") or {}).get("tipo") in NO_ESTAN:
                    continue
                return  # Le toca antes: quien la alcanza la arranca, y luego a ésta.
            try:
                espera = detiene or _suya(entrada, en_la_fila) or self._arrancar(entrada)
                if espera:
                    _esperar(entrada, espera, self.silencio, anotar=time.monotonic() < hasta)
                else:
                    detiene = self._que_lo_detiene(con_memoria=True)
            except Exception:
                continue  # Lo mismo.

    def ya(self, entrada: Entrada) -> str | None:
        """Lo arranca aunque falte memoria. Contesta por qué no, si no se pudo."""
        falta = self._que_lo_detiene(con_memoria=False) or self._arrancar(entrada)
        if falta is None:
            return None
        if entrada["estado"] != FUERA:
            # Cuando haya lugar, es el primero.
            entrada |= {"a_mano": True, "por_asentar": True}
            entradas.guardar(entrada)
        return falta.frase

    def ver(self) -> dict[str, Any]:
        freno = self.compu.freno()
        return {
            "tope": self.compu.tope,
            "frena": freno and freno.frase,
            "actualiza": bool(self.compu.dicho.get("actualizar")),
            "corriendo": [{c: e.get(c) for c in ("papel", "trabajo", "ejercicio", "inicio")} for e in self.corren],
            "esperan": [_en_espera(e) for e in self.esperan],
        }


def _en_espera(entrada: Entrada) -> dict[str, Any]:
    espera = entrada.get("espera") or {}
    return {
        "tipo": espera.get("tipo", "tope"),
        "razon": espera.get("frase", "arranca en un momento"),
        "llave": entrada["llave"],
        "papel": entrada["papel"],
        "trabajo": entrada["trabajo"],
        "ejercicio": entrada["ejercicio"],
        "desde": espera.get("desde") or entrada["en_fila_desde"],
        "corrida": entrada["id"],
    }


def despachar() -> dict[str, Any]:
    with entradas.acomodar():
        pase = Pase()
        pase.despachar()
        return {"ok": True, **pase.ver()}


def mirar() -> dict[str, Any]:
    """Cómo está la fila, sin mover nada."""
    return Pase(levanta=False).ver()


def ya(llave: str | None, corrida: str | None = None, trabajo: Path | None = None) -> dict[str, Any]:
    """El papel de esa llave, o el de esa corrida de esa auditoría."""

    def es(entrada: Entrada) -> bool:
        if llave:
            return entrada["llave"] == llave
        lugares = {os.path.realpath(una) for una in (entrada["trabajo"], trabajo or ".")}
        return entrada["id"] == corrida and len(lugares) == 1

    with entradas.acomodar():
        pase = Pase()
        entrada = next(filter(es, pase.todas), None)
        if entrada is None:
            return {"ok": False, "error": "Ese papel ya no está en la fila."}
        razon = None if entrada in pase.corren else pase.ya(entrada)
        return {"ok": True, "arranco": razon is None, **({"razon": razon} if razon else {})}


def detener(motivo: str, seguir: bool = False) -> dict[str, Any]:
    """Todos los que corren regresan a pendientes o, con `seguir`, a la fila. Los que esperan siguen en ella."""
    from fila.turnos import procesos

    with entradas.acomodar():
        detenidos = [e["papel"] for e in Pase().corren if procesos.detener(e, motivo, seguir)]
    return {"ok": True, "detenidos": detenidos}
