"""El cuadre completo: lee los archivos que escogió la persona, sin cambiarlos, y contesta lo que se anota de él."""

from collections import Counter
from collections.abc import Callable
from pathlib import Path
from typing import Any, NamedTuple, TypeVar

from cimientos.formato.moneda import en_su_nombre
from dudas.cliente.palabras import enumerar
from equipo.entre_compus.papeles import como_van, despues_de_las_demas
from expediente import Falla, avance, ficha
from expediente.tiempos import despues_de
from firma.cuadre.anterior import contra_lo_anterior
from firma.cuadre.contra_notas import contra_notas
from firma.cuadre.estados import RESULTADOS, SITUACION, Estados, Renglon, estados_de
from firma.cuadre.notas import Notas, notas_de
from firma.cuadre.papeles import cotejar
from firma.cuadre.sumas import sumar
from firma.cuadre.tablas import DE_EXCEL
from firma.cuadre.visto import del_ano_pasado, en_que_van

T = TypeVar("T")
ORDEN = ("balance", "suma", "papel", "nota", "anterior", "sin_papel")


class Archivos(NamedTuple):
    estados: Path
    notas: Path | None = None
    anterior: Path | None = None


def _o_dice(leer: Callable[[], T], sin_leer: list[str]) -> T | None:
    """Lo que es opcional y no se pudo leer se dice, y se sigue sin él."""
    try:
        return leer()
    except Falla as falla:
        sin_leer.append(str(falla).rstrip("."))
        return None


def _el_borrador(estados: Estados, ejercicio: int) -> dict[str, Any]:
    """Con lo que se compara el año que sigue."""
    suyos = [[r.hoja, r.clase, r.titulo, r.cifras[ejercicio]] for r in estados.renglones if ejercicio in r.cifras]
    return {"por": estados.por, "renglones": suyos}


def _guardado(borrador: dict[str, Any], ano: int) -> Estados:
    suyos = [
        Renglon(hoja, clase, 0, titulo, "", (), {ano: cifra}) for hoja, clase, titulo, cifra in borrador["renglones"]
    ]
    return Estados(suyos, None, borrador["por"], [], [], [])


class _Cuadre:
    def __init__(self, trabajo: Path, ejercicio: int, archivos: Archivos) -> None:
        self._trabajo, self._ano, self._archivos = trabajo, ejercicio, archivos
        if archivos.estados.suffix.lower() not in DE_EXCEL:
            raise Falla("El borrador final va en Excel (.xlsx): elige ése.")
        self._de_su_nombre = en_su_nombre(ficha.nombres(trabajo))
        self._estados = estados_de(archivos.estados, ejercicio, self._de_su_nombre)
        if not self._estados.renglones and (sin_leer := self._estados.sin_leer):
            raise Falla(f"{sin_leer[0][:1].upper()}{sin_leer[0][1:]}.")
        if not self._estados.renglones:
            raise Falla(
                f"En “{archivos.estados.name}” no están ni el balance ni los resultados: revisa que sea el borrador."
            )
        if (es_de := max(self._estados.anos())) != ejercicio:
            raise Falla(f"“{archivos.estados.name}” es de {es_de}: elige el borrador de {ejercicio}.")
        self._sin_leer = [*self._estados.sin_leer]
        self._nombres: dict[str, Any] = {"estados": archivos.estados.name}
        self._diferencias: list[dict[str, Any]] = []

    def _va_en_otra(self, ruta: Path, unidad: str | None) -> bool:
        """En otra moneda que el borrador, ninguna cifra coincidiría."""
        suya, la_del_borrador = en_que_van(unidad), en_que_van(self._estados.unidad)
        if suya != la_del_borrador:
            self._sin_leer.append(f"“{ruta.name}” va en {suya}, y el borrador, en {la_del_borrador}: no se compararon")
        return suya != la_del_borrador

    def _notas(self, totales: set[int]) -> dict[str, Any] | None:
        ruta = self._archivos.notas
        if ruta is None:
            return None
        # Se dieron, y lo que les pasó ya se dice.
        self._nombres["notas_sin_leer"] = ruta.name
        notas: Notas | None = _o_dice(lambda: notas_de(ruta, self._de_su_nombre), self._sin_leer)
        if notas is None:
            return None
        if not notas.todas:
            self._sin_leer.append(f"en “{ruta.name}” no se distingue dónde empieza cada nota: se revisan a mano")
            return None
        # Las del año pasado también traen su columna: contra ella, siempre coincidirían.
        de_cual = Counter(ano for nota in notas.todas for *_, ano in nota.cifras)
        if de_cual[self._ano - 2] > de_cual[self._ano]:
            self._sin_leer.append(f"“{ruta.name}” no es de {self._ano}: sus notas no se compararon con el borrador")
            return None
        if self._va_en_otra(ruta, notas.unidad):
            return None
        self._nombres["notas"] = self._nombres.pop("notas_sin_leer")
        dicho = contra_notas(self._estados, notas, totales, self._ano)
        self._diferencias += dicho.diferencias
        if dicho.no_estan:
            n = len(dicho.no_estan)
            cuales = enumerar(dicho.no_estan)
            self._sin_leer.append(
                f"el borrador cita {'la nota' if n == 1 else 'las notas'} {cuales}, que las notas no traen"
            )
        if dicho.sin_cifras:
            self._sin_leer.append(
                f"{enumerar(dicho.sin_cifras)} no {'traen' if dicho.sin_cifras[1:] else 'trae'} cifras que comparar"
            )
        if dicho.sin_saber:
            self._sin_leer.append(
                f"no se supo qué renglones suma el total de {enumerar(dicho.sin_saber)}: se revisa a mano"
            )
        return {"revisados": dicho.revisados, "completas": not (dicho.no_estan or dicho.sin_saber)}

    def _anterior(self, totales: set[int]) -> dict[str, Any] | None:
        ruta, ano = self._archivos.anterior, self._ano - 1
        suyo: Estados | None = (
            _o_dice(lambda: estados_de(ruta, ano, self._de_su_nombre), self._sin_leer) if ruta else None
        )
        if ruta and suyo and max(suyo.anos(), default=None) != ano:
            # El borrador de este año también trae las del pasado: contra ellas mismas, siempre coincidirían.
            self._sin_leer.append(f"“{ruta.name}” no es de {ano}: lo dictaminado de ese año no se pudo comparar con él")
            suyo = None
        if ruta and suyo and self._va_en_otra(ruta, suyo.unidad):
            suyo = None
        parte: dict[str, Any] = {"de": "archivo"}
        if ruta and suyo:
            self._nombres |= {"anterior": ruta.name, "anterior_de": "archivo"}
            self._sin_leer += suyo.sin_leer
        elif guardado := del_ano_pasado(self._trabajo, str(self._ano)):
            suyo = _guardado(guardado["borrador"], ano)
            tenia = any(una["tipo"] != "sin_papel" and not una.get("nuevo") for una in guardado["diferencias"])
            parte = {"de": "cuadre", "archivo": guardado["archivos"]["estados"], "con_diferencias": tenia}
            self._nombres["anterior_de"] = "cuadre"
        if suyo is None:
            return None
        dicho = contra_lo_anterior(self._estados, suyo, totales, self._ano)
        self._diferencias += dicho.diferencias
        return {**parte, "revisados": dicho.revisados, **({"sin_comparativo": True} if dicho.sin_comparativo else {})}

    def _fecha(self) -> str:
        """Lo ya aprobado fue antes, aunque el reloj de la compu vaya atrás del de la nube."""
        ano = str(self._ano)
        papeles = como_van(self._trabajo, ano, avance.leer(self._trabajo, ano)["papeles"])
        aprobados = (str((papel.get("aprobacion") or {}).get("fecha") or "") for papel in papeles)
        return max(despues_de_las_demas(self._trabajo, ano, "cuadre"), despues_de(max(aprobados, default="")))

    def hacer(self) -> dict[str, Any]:
        # De antes de leerlos: el papel que se apruebe mientras ya no es el que aquí se comparó.
        fecha = self._fecha()
        sumado = sumar(self._estados, self._ano)
        self._diferencias += sumado.diferencias
        if sumado.sin_saber:
            self._sin_leer.append(f"no se supo qué renglones suma {enumerar(sumado.sin_saber)}: se revisa a mano")
        if not any(uno.clase == RESULTADOS and self._ano in uno.cifras for uno in self._estados.renglones):
            self._sin_leer.append(f"en el borrador no está el estado de resultados de {self._ano}: falta revisarlo")
        de_antes = {uno.clase for uno in self._estados.renglones if self._ano - 1 in uno.cifras}
        for clase, cual in ((SITUACION, "el balance"), (RESULTADOS, "el estado de resultados")):
            if de_antes and clase in {uno.clase for uno in self._estados.renglones} - de_antes:
                self._sin_leer.append(f"en el borrador, {cual} no trae la columna de {self._ano - 1}: falta revisarla")
        # De lo que el borrador trae y no se pudo revisar no se dice que cuadra.
        completo = not self._sin_leer
        if ajenas := self._estados.ajenas:
            cuales = enumerar([f"“{una}”" for una in ajenas])
            una_sola = f"la hoja {cuales} no es de ningún estado: se revisa a mano"
            self._sin_leer.append(
                una_sola if len(ajenas) == 1 else f"las hojas {cuales} no son de ningún estado: se revisan a mano"
            )
        cotejado = cotejar(self._trabajo, self._ano, self._estados, sumado.totales)
        self._diferencias += cotejado.diferencias
        self._sin_leer += cotejado.sin_leer
        notas, anterior = self._notas(sumado.totales), self._anterior(sumado.totales)
        return {
            "fecha": fecha,
            "unidad": self._estados.unidad or ("miles de pesos" if cotejado.por == 1000 else None),
            "por": cotejado.por,
            "archivos": self._nombres,
            "fuera": self._estados.fuera,
            "sin_leer": list(dict.fromkeys(self._sin_leer)),
            "partes": {
                "sumas": {"balance": sumado.balance, "revisados": sumado.cuantas, "completas": completo},
                "papeles": {"revisados": cotejado.revisados, "a_mano": cotejado.a_mano},
                **({"notas": notas} if notas else {}),
                **({"anterior": anterior} if anterior else {}),
            },
            "diferencias": sorted(self._diferencias, key=lambda una: ORDEN.index(una["tipo"])),
            "borrador": _el_borrador(self._estados, self._ano),
        }


def cuadrar(trabajo: Path, ejercicio: str, archivos: Archivos) -> dict[str, Any]:
    return _Cuadre(trabajo, int(ejercicio), archivos).hacer()
