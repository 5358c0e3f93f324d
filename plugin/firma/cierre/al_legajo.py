"""Los documentos del cierre y lo que contó el despacho, en el legajo desde que se abre la visita final."""

import os
from datetime import date
from hashlib import sha256
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import seguida
from expediente import Falla, ficha, tomas
from expediente.nombres import plano
from firma.caso import Caso
from firma.cierre import TIPO, en_la_final
from firma.cierre.dejado import CARPETA, anotar_lo_que_dice, lo_que_decia
from firma.cierre.escritos import para_el_legajo
from fuentes.ligas import indice
from fuentes.ligas.armar import Legajo
from fuentes.ligas.carpeta import lo_que_se_lee
from fuentes.ligas.indice import FUENTES
from papeles.hechura.entregas import nombre_de_archivo


def _seguir_el_de_otra(legajo: Legajo, relativa: str, entrada: dict[str, Any]) -> None:
    """
    El que dejó otra compu, si nadie le ha escrito, se pone al día como uno de ésta. Al cerrar, siempre: ella pudo estar apagada
    desde antes de fechar el informe.
    """
    ruta, una = legajo.casa / relativa, legajo.antes.get(relativa) or {}
    if not (decia := lo_que_decia(ruta)) or decia == una.get("decia") or decia != lo_que_se_lee(ruta):
        return
    hoy = {
        "puesto": indice.huella(ruta),
        "copia": indice.visto(ruta),
        "version": None if legajo.al_cerrar else una.get("version"),
    }
    legajo.antes[relativa] = indice.sellada(relativa, {**entrada, **hoy})


def _poner(legajo: Legajo, documento: dict[str, Any]) -> None:
    from cimientos.formato.documento import escribir

    titulo, markdown = documento["titulo"], documento["markdown"]
    de_cual = f"{ficha.razon_social(legajo.trabajo, legajo.alta)} · Ejercicio {legajo.ejercicio}"

    version = sha256(markdown.encode()).hexdigest()[:12]
    # Va en su encabezado: con otro se escribe otra vez, y el que alguien completó no se queda atrás por eso.
    entrada = {"tipo": TIPO, "de": titulo, "origen": None, "version": version, "de_cual": de_cual}
    relativa = f"{CARPETA}/{titulo}.docx"
    _seguir_el_de_otra(legajo, relativa, entrada)
    es_de_aqui = any((una.get("tipo"), una.get("de")) == (TIPO, titulo) for una in legajo.antes.values())
    # Junto al que ya completó una persona, otro borrador sólo estorba, y se sellaría con él.
    if legajo.lo_sigue_alguien(CARPETA, entrada) if es_de_aqui else (legajo.casa / relativa).is_file():
        return

    def en_word(destino: Path) -> None:
        escribir(destino, markdown, de_cual)
        entrada["decia"] = anotar_lo_que_dice(destino)

    legajo.dejar(CARPETA, f"{titulo}.docx", entrada, en_word)


def _lo_que_citan(legajo: Legajo, documentos: list[dict[str, Any]]) -> None:
    """Lo que nombran y ningún papel cita también es evidencia: va con ellos."""
    from papeles.hechura.fuentes import los_que_nombra

    dicho = "\n".join(str(uno["markdown"]) for uno in documentos)
    for de, ruta in los_que_nombra(legajo.trabajo, legajo.ejercicio, dicho):
        origen = os.path.relpath(ruta, legajo.trabajo)
        if not any(una.get("origen") == origen and CARPETA not in r for r, una in legajo.ahora.items()):
            legajo.copiar(f"{CARPETA}/{FUENTES}", Path(ruta), {"tipo": "fuente", "de": de, "origen": origen})


def lo_contado(legajo: Legajo) -> None:
    """De un almacén o de una caja: sólo está en esta compu, y es de las evidencias más fuertes. Con sus fotos."""
    from distancia.conteos.papeles import contado

    carpeta = f"{CARPETA}/{FUENTES}"
    for una in tomas.contadas(legajo.trabajo, legajo.ejercicio):
        suya = {"tipo": "fuente", "de": tomas.se_cita(una)}

        def en_excel(destino: Path, una: tomas.Toma = una) -> None:
            contado.escribir(destino, legajo.trabajo, una)

        titulo = str(una["titulo"])
        ya_lo_dice = plano(titulo).startswith(("conteo", "arqueo", "toma "))
        nombre = nombre_de_archivo(titulo if ya_lo_dice else f"Conteo de {titulo}")
        legajo.dejar(
            carpeta, f"{nombre}.xlsx", {**suya, "origen": una["id"], "version": tomas.su_version(una)}, en_excel
        )
        for foto in tomas.sus_fotos(una):
            # La que alguien borró no detiene el cierre.
            if (legajo.trabajo / foto).is_file():
                legajo.copiar(carpeta, legajo.trabajo / foto, {**suya, "origen": foto})


def los_del_cierre(legajo: Legajo) -> None:
    # Lo que propone un papel que el índice todavía no lee también va en ellos: al cerrar, ya no se escriben otra vez.
    caso = Caso(legajo.trabajo, legajo.ejercicio, date.today(), abre=True)
    if not en_la_final(caso):
        return
    lo_contado(legajo)
    suya = legajo.casa / CARPETA
    son_de_aqui = any(una.get("tipo") == TIPO for una in legajo.antes.values())
    # Los de otra compu de la misma auditoría: ella los pone al día, hasta que aquí se cierra.
    if not son_de_aqui and not legajo.al_cerrar and any(map(lo_que_decia, suya.glob("*.docx"))):
        return
    try:
        documentos = para_el_legajo(caso)
    except Falla as falla:
        # Sin ellos no se sella. Mientras, se quedan los que ya estaban.
        if legajo.al_cerrar:
            raise Falla(
                f"No se cerró: {seguida(str(falla))} Vuelve a intentarlo y, si sigue así, repórtalo en “Comentarios”."
            ) from falla
        return
    for documento in documentos:
        _poner(legajo, documento)
    _lo_que_citan(legajo, documentos)
