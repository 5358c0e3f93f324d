"""A la entrada del legajo: su índice, hecho de lo que hay en él, y el programa de trabajo."""

import json
from collections.abc import Callable, Collection, Mapping
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any, Protocol

from cimientos.de_nadie import es_de_nadie
from cimientos.formato.libro import con_iniciales
from cimientos.formato.preparo import QUIEN
from equipo.entre_compus.papeles import como_van, las_demas, sus_papeles
from expediente import Falla, avance, ficha
from expediente.alta import Alta
from expediente.del_ano import DelAno
from expediente.dias import dia
from expediente.nombres import plano
from expediente.pendientes import PENDIENTES
from fuentes.ligas import en_excel, indice, lo_dicho
from fuentes.ligas.de_quien import de_quien
from fuentes.ligas.indice import FUENTES, visto
from fuentes.ligas.ligas import Direcciones
from papeles.hechura import corridas, entregas
from papeles.lista import programa

HECHOS = ("listo", "revisado")
ENTREGADOS = ("por_calificar", "calificando", "por_corregir")
TIPOS = ("indice", "programa")

Papel = dict[str, Any]


def _las_demas(trabajo: Path) -> list[dict[str, Any]]:
    """Lo que dejaron las otras compus de esta auditoría."""
    from cimientos.nube import acceso
    from equipo.espera import leer_espera

    suyo = acceso.leer()
    espera = leer_espera(trabajo, suyo) if suyo else None
    return (espera or {}).get("compus", [])


def _con_su_dia(quien: Any, cuando: Any) -> str:
    suyo = dia(cuando)
    return con_iniciales(str(quien)) + (f", {suyo:%d/%m/%Y}" if suyo else "") if quien else ""


def _huella(dicho: Any) -> str:
    return sha256(json.dumps(dicho, sort_keys=True, default=str).encode()).hexdigest()[:12]


class Legajo(Protocol):
    """El que se está armando."""

    trabajo: Path
    ejercicio: str
    casa: Path
    al_cerrar: bool
    sellados: Collection[str]
    alta: Alta
    antes: indice.Entradas
    ahora: indice.Entradas
    direcciones: Direcciones

    def abre(self, carpeta: str, relativa: str) -> str | None:
        ...

    def dejar(
        self, carpeta: str, nombre: str, entrada: dict[str, Any], escribir_en: Callable[[Path], None]
    ) -> str | None:
        ...

    def firmas(self, papel: Mapping[str, Any]) -> dict[str, str]:
        ...


class _AlEntrar:
    def __init__(self, legajo: Legajo, del_ano: DelAno) -> None:
        self.legajo, self.del_ano = legajo, del_ano
        self.referencias = avance.referencias(del_ano)
        # Con un cambio abierto, lo que se selló sigue diciendo lo mismo.
        self.al_cerrar = legajo.al_cerrar or bool(del_ano["legajo"].get("cerrado"))
        # El que todavía hace otra compu va como está allá: el índice es uno, y dice lo mismo lo escriba quien lo escriba.
        otras = _las_demas(legajo.trabajo)
        estan = como_van(legajo.trabajo, legajo.ejercicio, del_ano["papeles"], otras)
        self.en_otra = {(str(p["rubro"]), str(p["nombre"])): p for p in estan if p.get("va_en_otra")}
        self.de_otras = {
            (str(p["rubro"]), plano(p["nombre"])): p for p, _ in sus_papeles(otras) if p.get("estado") in HECHOS
        }
        self.proponen_alla = [
            una for otra in las_demas(legajo.trabajo, legajo.ejercicio) for una in otra.get("ajustes") or []
        ]
        # Lo que se leyó de las copias de las demás compus, mientras no cambien.
        self.leidas: dict[str, Any] = {}
        self.con_ajustes_leidos: set[tuple[str, str]] = set()
        self.sabidas = next((una.get("leidas") or {} for una in legajo.antes.values() if una["tipo"] == "indice"), {})

    def _renglon(self, papel: Mapping[str, Any], *, url: str | None = None, **como: Any) -> en_excel.Renglon:
        rubro, nombre = str(papel.get("rubro", "")), str(papel.get("nombre", ""))
        area = f"{rubro} {avance.nombre_del_rubro(self.del_ano, rubro)}".strip()
        va = programa.como_va(
            self.legajo.trabajo, self.del_ano, self.en_otra.get((rubro, nombre), papel), al_cerrar=self.al_cerrar
        )
        dice = como.pop("dice", {})
        if dice.get("ajustes") is not None:
            self.con_ajustes_leidos.add((rubro, nombre))
        como |= {"conclusion": str(dice.get("conclusion") or ""), "ajustes": tuple(dice.get("ajustes") or ())}
        return en_excel.Renglon(area, self.referencias[rubro, nombre], nombre, va, url=url, **como)

    def _propone(self, papel: Mapping[str, Any]) -> list[Any] | None:
        """El que se entregó y todavía no se termina; None si no se sabe. Del que lleva otra compu, lo que ella leyó de él."""
        if alla := self.en_otra.get((str(papel["rubro"]), str(papel["nombre"]))):
            suyos = {una["corrida"]: una["dice"] for una in self.proponen_alla if una["de"] == indice.quien(papel)}
            # El que se está corrigiendo dice lo de su última entrega.
            return (
                suyos.get(alla.get("corrida"))
                if alla.get("estado") in ENTREGADOS
                else next(reversed(suyos.values()), None)
            )
        ultimo = entregas.con_su_ultima_entrega(self.legajo.trabajo, papel)
        entrega = (
            entregas.papel_de(self.legajo.trabajo, ultimo.get("corrida"))
            if ultimo.get("estado") in ENTREGADOS
            else None
        )
        dichos = lo_dicho.leer(entrega).get("ajustes") if entrega else None
        return None if dichos is None else [uno["dice"] for uno in dichos]

    def _de_aqui(self, papel: Mapping[str, Any]) -> tuple[en_excel.Renglon, str | None]:
        """Con la ruta de su copia, si ya la tiene."""
        legajo = self.legajo
        copias = (r for r in indice.de_su_entrega(legajo.ahora, papel) if "dice" in legajo.ahora[r])
        relativa = next(copias, None) if papel.get("estado") in HECHOS else None
        if relativa is None:
            # Sus ajustes también pesan, y dicen lo mismo los junte la compu que los junte.
            proponen = self._propone(papel)
            return (
                self._renglon(papel, dice={} if proponen is None else {"ajustes": [{"dice": uno} for uno in proponen]}),
                None,
            )
        firmas, corrida = legajo.firmas(papel), corridas.leer(legajo.trabajo, str(papel["corrida"]))
        firmado = {"reviso": firmas.get("Revisó", ""), "aprobo": firmas.get("Aprobó", "")}
        preparo = _con_su_dia(QUIEN, corridas.preparado(corrida) or papel.get("desde"))
        url, dice = legajo.abre(".", relativa), legajo.ahora[relativa]["dice"]
        return self._renglon(papel, url=url, dice=dice, preparo=preparo, **firmado), relativa

    def _de_otra(self, papel: Mapping[str, Any], suyo: Papel) -> tuple[en_excel.Renglon, str | None]:
        """Como lo dejó la compu que lo hizo, con su copia si ya llegó."""
        casa, lugares = self.legajo.casa, [(suyo.get("copia") or {}).get("lugar"), *(suyo.get("legajo") or [])]
        relativa = next((str(r) for r in lugares if r and indice.adentro(casa, str(r))), None)
        if relativa:
            como_esta = visto(casa / relativa)
            sabida = self.sabidas.get(relativa) or [None, None]
            sigue = lo_dicho.ya_leido(sabida[1]) if sabida[0] == como_esta else None
            self.leidas[relativa] = [como_esta, sigue or lo_dicho.leer(casa / relativa)]
        aprobo = _con_su_dia(suyo.get("aprobo"), suyo.get("aprobado") or suyo.get("desde"))
        reviso = _con_su_dia(suyo.get("primera_firma"), suyo.get("primera_fecha")) or aprobo
        url = self.legajo.direcciones.desde(".", relativa) if relativa else None
        firmado = {"preparo": _con_su_dia(QUIEN, suyo.get("acabo")), "reviso": reviso, "aprobo": aprobo}
        dice = self.leidas[relativa][1] if relativa else {}
        return self._renglon({**papel, "estado": suyo["estado"]}, url=url, dice=dice, **firmado), relativa

    def _los_papeles(self) -> list[tuple[en_excel.Renglon, str | None]]:
        """Área por área, aunque un papel se haya agregado después."""
        areas = [str(rubro["clave"]) for rubro in self.del_ano["rubros"]]
        todos = sorted(
            self.del_ano["papeles"], key=lambda p: areas.index(str(p["rubro"])) if str(p["rubro"]) in areas else 99
        )
        dichos, self.ordenados = [], []
        for papel in todos:
            suyo = self.de_otras.get((str(papel["rubro"]), plano(papel["nombre"])))
            es_de_otra = suyo and papel.get("estado") not in (*HECHOS, *ENTREGADOS)
            if suyo and es_de_otra:
                dichos.append(self._de_otra(papel, suyo))
                # Mientras no llega su copia, de sus ajustes no se sabe nada.
                self.ordenados.append({**papel, "corrida": suyo.get("corrida") if dichos[-1][1] else None})
            else:
                dichos.append(self._de_aqui(papel))
                es_de_aqui = (str(papel["rubro"]), str(papel["nombre"])) not in self.en_otra
                self.ordenados.append(entregas.con_su_ultima_entrega(self.legajo.trabajo, papel) if es_de_aqui else {})
        return dichos

    def _lo_demas(self, suyas: set[str | None]) -> list[en_excel.Renglon]:
        """Lo que haya puesto ahí quien sea."""
        legajo, hallados, dichos = self.legajo, [], {indice.lugar(una) for una in suyas if una}
        for ruta in sorted(legajo.casa.glob("**/*")):
            relativa = ruta.relative_to(legajo.casa)
            a_la_vista = (
                len(relativa.parts) > 1
                and FUENTES not in relativa.parts
                and not (es_de_nadie(ruta.name) or ruta.name.startswith((".", "~")))
            )
            if a_la_vista and ruta.is_file() and indice.lugar(relativa.as_posix()) not in dichos:
                url = legajo.direcciones.desde(".", relativa.as_posix())
                hallados.append(en_excel.Renglon("Otros archivos del legajo", "", relativa.as_posix(), url=url))
        return hallados

    def poner(self) -> None:
        legajo = self.legajo
        dichos = self._los_papeles()
        # De aquí los toman también los documentos del cierre y lo que detiene la fecha del informe.
        ajustes = [
            {
                "de": indice.quien(papel),
                "corrida": papel.get("corrida"),
                "dice": [uno["dice"] for uno in renglon.ajustes],
            }
            for papel, (renglon, _) in zip(self.ordenados, dichos, strict=True)
            if papel.get("corrida")
            and (str(papel.get("rubro", "")), str(papel.get("nombre", ""))) in self.con_ajustes_leidos
        ]
        renglones = [renglon for renglon, _ in dichos]
        renglones += self._lo_demas({relativa for _, relativa in dichos})
        materialidad = PENDIENTES.leer(legajo.trabajo)["materialidades"].get(legajo.ejercicio) or {}
        empresa = ficha.razon_social(legajo.trabajo, legajo.alta)
        dice = _huella([empresa, [renglon._replace(url=None) for renglon in renglones], materialidad])
        version = f"{dice}_{_huella([renglon.url for renglon in renglones])}"
        entrada = {"tipo": "indice", "de": "Índice del legajo", "origen": None, "version": version}
        entrada |= {"leidas": self.leidas, "ajustes": ajustes}
        de = en_excel.de_cual(str(legajo.alta.get("identidad") or legajo.alta.get("empresa") or ""))
        parecen = (una for una in legajo.casa.glob("*.xlsx") if en_excel.se_llama_asi(una))
        suyos = [una for una in parecen if en_excel.sin_tocar(una, de) and not en_excel.sobra(una)]
        sellados = {*map(indice.lugar, legajo.sellados)}
        # También el de otra compu: dicen lo mismo, y basta uno. Con el legajo cerrado, el que va junto al sellado.
        suyos.sort(key=lambda una: (indice.lugar(una.name) in sellados, len(una.name), una.name))
        if suyos:
            ruta, *de_mas = suyos
            # El que quedó con número porque apenas llegaba el de otra compu: ya nadie lo pondría al día, y así se sellaría.
            for otro in de_mas:
                if indice.lugar(otro.name) not in sellados:
                    with suppress(OSError):
                        otro.unlink()
            # Si ya dice lo de hoy se queda, lo haya escrito quien lo haya escrito: cada compu le ponía el suyo al de las demás.
            suya = en_excel.su_version(ruta)
            # Sin con qué saber aquí a dónde lleva cada renglón, también el de quien sí lo sabe.
            if legajo.direcciones.motivo and suya.startswith(f"{dice}_"):
                suya = version
            hoy = {"version": suya, "copia": visto(ruta), "puesto": indice.huella(ruta)}
            legajo.antes[ruta.name] = indice.sellada(ruta.name, {**entrada, **hoy})
        que = (de, version, empresa, legajo.ejercicio, renglones, materialidad)
        legajo.dejar("", en_excel.ARCHIVO, entrada, lambda destino: en_excel.escribir(destino, *que))
        quedaron = {uno.referencia: uno.va for uno in renglones if uno.referencia} if self.al_cerrar else {}
        self._el_programa({uno.referencia: uno.url for uno in renglones if uno.referencia and uno.url}, de, quedaron)

    def _el_programa(self, urls: dict[str, str], de: str, quedaron: dict[str, str]) -> None:
        """Al día, y cada papel se abre desde su nombre."""
        with suppress(Falla):  # No lo tiene, o alguien le cambió algo que hay que arreglar antes.
            programa.sincronizar(self.legajo.trabajo, self.legajo.ejercicio)
            libro = programa.lugar(self.legajo.trabajo, self.legajo.ejercicio)
            entrada = {"tipo": "programa", "de": libro.name, "origen": None, "visto": visto(libro), "ligas": urls}
            entrada |= {"al_cerrar": self.al_cerrar or None}
            antes, ruta = self.legajo.antes.get(libro.name), self.legajo.casa / libro.name
            if (
                antes
                and en_excel.sin_tocar(ruta, de)
                and de_quien(self.legajo.trabajo, self.legajo.ejercicio, ruta, antes) != "mio"
            ):
                # Lo dejó la compu en que se trabajaba, después del respaldo del que regresó ésta.
                self.legajo.antes[libro.name] = {
                    **antes,
                    "visto": None,
                    "copia": visto(ruta),
                    "puesto": indice.huella(ruta),
                }
            que = urls, de, quedaron
            self.legajo.dejar("", libro.name, entrada, lambda destino: programa.copiar_con_ligas(libro, destino, *que))


def poner(legajo: Legajo, del_ano: DelAno) -> None:
    # Los de antes se conservaron con lo demás: éstos van en su lugar.
    legajo.ahora = {relativa: una for relativa, una in legajo.ahora.items() if una["tipo"] not in TIPOS}
    # Antes del primer papel no hay a qué entrar.
    if legajo.casa.is_dir():
        _AlEntrar(legajo, del_ano).poner()
