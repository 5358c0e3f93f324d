"""Si la empresa podrá seguir operando: sus señales, su papel y la conclusión de quien firma, como van hoy."""

from collections.abc import Iterator
from datetime import date
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import enumerar
from expediente import saldos, visitas
from expediente.ajeno import exigir, lo_pide_una_sesion
from expediente.dias import meses_en
from expediente.marcha import MARCHA, SENALES, de_los_pendientes, la_ponen_en_duda
from expediente.nombres import plano
from expediente.un_pendiente import EN_DUDA
from firma.caso import Caso, Dicho, en_su_compu, falta_anotar, quien_lo_aprueba
from firma.marcha.conclusion import NIA, el_papel, en_palabras, lo_que_esta_mal, lo_que_vio
from firma.marcha.senales import CONTRA_EL_ANTERIOR, REGLAS, cambio, las_que_hay, revisar

Registro = dict[str, Any]

SE_NOMBRAN = 3
DE_QUE = "la empresa en funcionamiento"
CON_SENALES = (
    "con señales, se revisa la evaluación de la dirección, sus planes y si hay una incertidumbre material"
    f" ({NIA}, párrafo 16)"
)
SIGUE = f"La alerta sigue toda la auditoría ({NIA}, párrafos 10 y 11)."


def _frase(dicho: str) -> str:
    return f"{dicho[:1].upper()}{dicho[1:]}."


def cierre_de(caso: Caso) -> date:
    return visitas.cierre(caso.avance, caso.ejercicio)


def _las_de_todas(caso: Caso, de_aqui: Registro | None = None) -> list[Registro]:
    """
    Las cifras que se revisaron en cada compu de la auditoría. Una versión de antes sólo deja las que no dieron señales. `de_aqui`: las
    que ésta va a anotar.
    """
    de_aqui = de_aqui or SENALES.leer(caso.trabajo)["ejercicios"].get(caso.ejercicio)
    de_otras = (otra.get("cifras_de_la_marcha") or otra.get("cifras_sin_senales") for otra in caso.las_demas)
    return [unas for unas in (de_aqui, *de_otras) if unas]


def _las_ultimas(caso: Caso, de_aqui: Registro | None = None) -> Registro | None:
    """Valen las que se revisaron al último, en la compu que sea; antes, las del cierre."""

    def cual(unas: Registro) -> tuple[bool, str]:
        return not unas.get("no_se_pudo") and unas.get("al_cierre") is not False, str(unas.get("fecha") or "")

    return max(_las_de_todas(caso, de_aqui), key=cual, default=None)


def _se_dejan_de_ver(caso: Caso, de_aqui: Registro) -> Iterator[str]:
    """Las señales que hoy dan las cifras, vistas en la compu que sea, y que con ésas ya no se verían: detienen la fecha del informe."""
    siguen = {una["clave"] for una in las_que_hay(_las_ultimas(caso, de_aqui))}
    if se_van := [str(una["corto"]) for una in las_que_hay(_las_ultimas(caso)) if una["clave"] not in siguen]:
        cual = f"“{de_aqui['actual']['nombre']}”"
        como = f"{cual} no se pudo leer, y con eso" if de_aqui.get("no_se_pudo") else f"Con las cifras de {cual}"
        yield f"{como} ya no se {'ve' if len(se_van) == 1 else 'ven'} {enumerar(se_van)}."


def _con_su_palabra(caso: Caso, de_aqui: Registro, cifras: dict[str, float] | None) -> Iterator[str]:
    """
    Varemo lee la balanza del cierre. Que otra lo sea, o lo que dicen unos estados, lo dice el asistente: con eso no se da por visto
    lo que falta revisar, si nadie lo confirma.
    """
    from expediente.dinero import pesos

    nombre = de_aqui["actual"]["nombre"]
    meses = meses_en(plano(nombre))
    if cifras is None and (not meses or f"{cierre_de(caso):%m}" in meses):
        return
    ya_se_vieron = _sin_cifras(caso, _las_revisadas(caso, _las_ultimas(caso))) is None
    if not ya_se_vieron and not las_que_hay(de_aqui) and _sin_cifras(caso, de_aqui) is None:
        dichas = (
            enumerar([f"{cual} {pesos(cifras[cual])}" for cual in ("activo", "pasivo", "capital")]) if cifras else ""
        )
        con = f"Si “{nombre}” es del cierre{f' y dice {dichas}' if dichas else ''}"
        yield f"{con}, ya no falta ver las señales de {DE_QUE}: esas cifras no las dan."


def anotar(trabajo: Path, ejercicio: str, dado: Any) -> Registro:
    queda = revisar(trabajo, ejercicio, dado)
    if lo_pide_una_sesion():
        caso = Caso(trabajo, ejercicio, date.today())
        exigir([*_se_dejan_de_ver(caso, queda), *_con_su_palabra(caso, queda, dado.get("cifras"))])
    with SENALES.cambiar(trabajo) as dato:
        dato["ejercicios"][ejercicio] = queda
    return queda


def las_senales(caso: Caso) -> set[str]:
    """Por su clave: con otro importe siguen siendo las mismas."""
    cifras = {str(una.get("clave")) for una in las_que_hay(_las_ultimas(caso))}
    de_otras = {str(una) for otra in caso.las_demas for una in otra.get("ponen_en_duda") or []}
    return cifras | de_otras | {*la_ponen_en_duda(caso.trabajo, caso.ejercicio)}


def _en_su_compu(otra: Registro) -> str:
    """Con los pendientes que ahí la ponen en duda: los de una que ya no entra no se ven en otra parte."""
    suyos = (uno for cual in ("pendientes", "quedaron", "decidido") for uno in otra.get(cual) or [])
    titulos = [f"“{uno.get('titulo')}”" for uno in suyos if plano(uno.get("tema") or "") == plano(EN_DUDA)]
    return f"{en_su_compu(otra)}, {enumerar(titulos, SE_NOMBRAN)}" if titulos else en_su_compu(otra)


def _hay_nuevas(caso: Caso, socio: Registro | None) -> bool:
    """Señales que no se sabían cuando concluyó como su papel."""
    if not socio or socio["como"] != "asi" or "senales" not in socio or caso.fechado:
        return False
    # Lo que se concluyó antes dice de un pendiente sólo su número.
    return any(
        una not in socio["senales"] and una.partition(" ")[0] not in socio["senales"] for una in las_senales(caso)
    )


def _de_donde(halladas: Registro) -> str:
    if halladas.get("de") == "estados":
        return "los estados financieros del cierre"
    return "la balanza del cierre" if halladas.get("al_cierre") is not False else f"“{halladas['actual']['nombre']}”"


def _sin_cifras(caso: Caso, halladas: Registro | None) -> tuple[str, str, str] | None:
    """Por qué no se sabe si hay señales, el renglón y lo que lo explica; None si ya se revisó todo."""
    if halladas is None and caso.fechado:
        return (
            "no se revisó la balanza del cierre",
            "No se revisó la balanza del cierre, donde se ven las señales de sus cifras.",
            "",
        )
    if halladas is None:
        return (
            "todavía no se revisa la balanza del cierre",
            "Falta revisar la balanza del cierre: ahí se ven las señales de sus cifras.",
            SIGUE,
        )
    if falla := halladas.get("no_se_pudo"):
        pide = "" if caso.fechado else ": pide las cifras de sus estados financieros del cierre y del año anterior"
        detalle = f"Sin ella no se ven las señales de sus cifras ({falla}). {SIGUE}"
        return falla, f"La balanza del cierre no se pudo leer{pide}.", detalle
    if halladas.get("al_cierre") is False:
        falta = "no se revisó la balanza del cierre" if caso.fechado else "falta revisar la balanza del cierre"
        return falta, f"“{halladas['actual']['nombre']}” no da señales; {falta}.", SIGUE
    if not caso.fechado and (halladas.get("cambio") or cambio(caso.trabajo, halladas)):
        otra = f"“{halladas['actual']['nombre']}” cambió desde que se revisó"
        return otra, f"{otra}: falta ver las señales de sus cifras de hoy.", SIGUE
    es_nueva = saldos.es_nueva(caso.trabajo, caso.ejercicio)
    sin_saber = {*halladas.get("sin_saber", ())} - {*(CONTRA_EL_ANTERIOR if es_nueva else ())}
    if faltan := [regla.corto for regla in REGLAS if regla.clave in sin_saber]:
        falta = f"con las cifras que hay no se pueden ver {enumerar(faltan)}"
        # Si el del año pasado no se pudo leer, eso es lo que hay que arreglar.
        detalle = " ".join(filter(None, (_frase(falta), halladas.get("sin_anterior"), halladas.get("aclara"), SIGUE)))
        return falta, "Lo que se pudo revisar de las cifras del cierre no da señales.", detalle
    return None


def _con_lo_que_aclara(halladas: Registro | None, detalle: str) -> str:
    """Lo que de su balanza no se contó va junto a lo que se dice de ella."""
    return " ".join(filter(None, ((halladas or {}).get("aclara"), detalle)))


def _las_revisadas(caso: Caso, ultimas: Registro | None) -> Registro | None:
    """Las cifras del cierre que ya se revisaron enteras en una compu no se piden otra vez."""
    sin_ninguna = (unas for unas in _las_de_todas(caso) if not las_que_hay(unas))
    return next((unas for unas in sin_ninguna if _sin_cifras(caso, unas) is None), ultimas)


def _sin_senales(caso: Caso, halladas: Registro | None, base: Registro) -> Dicho:
    falta = _sin_cifras(caso, halladas)
    if falta is None:
        renglon = "Las cifras del cierre no dan señales de que la empresa deje de operar."
        detalle = None if caso.fechado else _con_lo_que_aclara(halladas, SIGUE)
        return Dicho({**base, "renglon": renglon, "renglon_detalle": detalle, "texto": renglon})
    no_se_pudo, renglon, detalle = falta
    if caso.fechado:
        detalle = detalle.removesuffix(SIGUE).strip() or None
    socio = f"de {DE_QUE} no se han visto las señales de sus cifras: {no_se_pudo} ({NIA}, párrafo 10)"
    datos = {**base, "renglon": renglon, "renglon_detalle": detalle, "texto": renglon, "no_se_pudo": no_se_pudo}
    return Dicho({**datos, "socio": socio}, mas=[socio])


def _que_impide(dicho: str, situacion: str, renglon: str, detalle: str | None, base: Registro) -> Dicho:
    datos = {**base, "situacion": situacion, "renglon": renglon, "renglon_detalle": detalle}
    # Mientras su papel no concluya, no se sabe si está bien revelado.
    return Dicho(
        {**datos, "texto": _frase(dicho), "impide": dicho}, impide=[dicho], incorrecciones=None if base["papel"] else ()
    )


def _concluida(caso: Caso, dicha: Registro, papel: Registro, socio: Registro | None, base: Registro) -> Dicho:
    conclusion, efecto = en_palabras(dicha, papel, cierre_de(caso))
    vista = lo_que_vio(conclusion, efecto, papel.get("corrida"))
    # Si después cambió lo que concluyó su papel, se le vuelve a preguntar.
    suya = socio if socio and socio.get("vio") in (vista, None) and caso.es_de_quien_firma(socio) else None
    nuevas = _hay_nuevas(caso, suya)
    suya = None if nuevas else suya
    lo_sabe = f"{DE_QUE}: {efecto} ({conclusion['cita']})"
    datos = {**base, "situacion": "concluida", "texto": _frase(lo_sabe), "efecto": efecto, "conclusion": conclusion}
    # Con lo que lee van las señales: la que llegue mientras no la vio.
    senales = sorted(las_senales(caso))
    datos |= {"del_papel": vista, "huella": lo_que_vio(vista, senales) if senales else vista}
    datos |= {"socio": lo_sabe, "socio_conclusion": suya}
    impide = None
    if nuevas:
        impide = f"hay señales sobre {DE_QUE} que no había cuando concluyó el socio que firma: se vuelve a concluir ({NIA}, párrafo 11)"
    elif suya is None:
        impide = (
            f"falta que el socio que firma concluya sobre {DE_QUE}, con la evidencia de su papel ({NIA}, párrafo 17)"
        )
    elif suya["como"] == "aparta":
        impide = f"el socio que firma se apartó de lo que concluyó el papel de {DE_QUE}: se vuelve a concluir ({NIA}, párrafo 17)"
    incorrecciones = [f"sobre {DE_QUE}, {una}" for una in lo_que_esta_mal(dicha)]
    return Dicho(
        {**datos, "impide": impide}, impide=[impide] if impide else [], mas=[lo_sabe], incorrecciones=incorrecciones
    )


def ver(caso: Caso) -> Dicho:
    halladas = _las_ultimas(caso)
    marcha = MARCHA.del_ano(caso.trabajo, caso.ejercicio)
    papel = el_papel(caso.papeles_de_todas)
    cifras = las_que_hay(halladas)
    de_balanza = (halladas or {}).get("de") != "estados"
    pendientes = [str(uno["id"]) for uno in de_los_pendientes(caso.trabajo, caso.ejercicio)]
    # Su papel y lo que se concluya de ellas son de todas las compus: las que se saben en otra cuentan igual.
    de_aqui = {*la_ponen_en_duda(caso.trabajo, caso.ejercicio)}
    en_otras = [
        _en_su_compu(otra)
        for otra in caso.las_demas
        # Una versión de antes sólo dejó dicho cuántas.
        if not de_aqui.issuperset(otra.get("ponen_en_duda") or []) or otra.get("senales_de_la_marcha")
    ]
    dicha = marcha.get("conclusion")
    # Lo que halló su papel también la pone en duda, aunque las cifras no lo digan y nadie lo haya aprobado.
    hallo = papel is not None and dicha is not None and dicha["concluye"] != "sin_duda"
    base: Registro = {
        "situacion": "sin_senales",
        "senales": len(cifras) + len(pendientes) + len(en_otras) + hallo,
        "balanza": [{campo: una[campo] for campo in ("nombre", "texto")} for una in cifras if de_balanza],
        "al_cierre": (halladas or {}).get("al_cierre") is not False,
        "papel": papel
        and {campo: papel.get(campo) for campo in ("nombre", "rubro", "estado", "corrida", "va_en_otra")},
        "firma": caso.la_firma or None,
    }
    aprobado = papel is not None and papel.get("estado") == "revisado"
    if papel and aprobado and dicha and caso.es_de_hoy(dicha, papel):
        return _concluida(caso, dicha, papel, marcha.get("socio"), base)
    # Lo que ya vio el socio se le vuelve a pedir: corregir el papel no quita que se apartó, ni lo que concluyó.
    lo_vio = papel is not None and marcha.get("socio")
    # Del que ya se aprobó no se supone que no halló nada.
    if not base["senales"] and not lo_vio and not aprobado:
        return _sin_senales(caso, _las_revisadas(caso, halladas), base)
    if papel is None:
        cuantas = enumerar(
            [*([f"{len(cifras)} en {_de_donde(halladas or {})}"] if cifras else []), *pendientes, *en_otras]
        )
        hay = f"hay señales sobre {DE_QUE} ({cuantas}) y su papel todavía no entra al alcance"
        detalle = _con_lo_que_aclara(halladas, _frase(CON_SENALES))
        return _que_impide(f"{hay}: {CON_SENALES}", "falta_papel", _frase(hay), detalle, base)
    if not aprobado:
        su_papel = f"su papel, “{papel['nombre']}”, todavía no lo aprueba {quien_lo_aprueba(papel)}"
        falta = f"falta la conclusión sobre {DE_QUE}: {caso.o_que_llegue(papel, su_papel)}"
        detalle = _con_lo_que_aclara(halladas, _frase(CON_SENALES)) if base["senales"] else None
        return _que_impide(f"{falta} ({NIA}, párrafo 16)", "en_curso", _frase(falta), detalle, base)
    falta = falta_anotar(papel, f"lo que concluyó “{papel['nombre']}” sobre {DE_QUE}")
    return _que_impide(f"{falta} ({NIA}, párrafo 17)", "por_concluir", _frase(falta), None, base)
