"""Trae de la nube del despacho la independencia de su gente con la empresa de esta auditoría."""

from pathlib import Path
from typing import Any

from cimientos.nube import acceso, auditorias
from cimientos.nube.acceso import Acceso
from cimientos.nube.cual import de_quien
from cimientos.nube.pedir import NO_SE_ENTIENDE, Negado, pedir
from cimientos.nube.socios import socios
from expediente import Falla, alta, avance, independencia
from expediente.dias import dia
from expediente.nombres import plano
from expediente.tiempos import ahora


def _textos(lista: object) -> list[str]:
    return [str(uno) for uno in lista] if isinstance(lista, list) else []


def _con(lista: object, campo: str) -> list[dict[str, Any]]:
    return [uno for uno in lista if isinstance(uno, dict) and uno.get(campo)] if isinstance(lista, list) else []


def instantanea(dicho: dict[str, Any]) -> dict[str, Any]:
    personas = [
        {"id": str(una["id"]), "nombre": str(una.get("nombre") or ""), "confirmo": una.get("confirmo") or None}
        for una in _con(dicho.get("personas"), "id")
    ]
    yo = str(dicho["yo"]) if dicho.get("yo") else None
    return {
        "anio": str(dicho.get("anio") or ""),
        "hoy": dicho.get("hoy"),
        "traido": ahora(),
        "de": "nube del despacho",
        "personas": personas,
        "abiertas": [
            {
                "persona": str(una["persona"]),
                "nombre": str(una.get("nombre") or ""),
                "cuantas": una["cuantas"] if isinstance(una.get("cuantas"), int) else 1,
                "clases": _textos(una.get("clases")),
            }
            for una in _con(dicho.get("abiertas"), "persona")
        ],
        "deciden": _textos(dicho.get("deciden")),
        "puede_decidir": dicho.get("puede_decidir") is True,
        "yo": yo,
        "lleva": {"id": yo, "nombre": next((una["nombre"] for una in personas if una["id"] == yo), None)}
        if yo
        else None,
    }


def _se_fueron(antes: dict[str, Any], estan: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """
    Cada año la nube sólo dice de quien sigue en el despacho: de los demás vale lo último que alcanzaron a confirmar. Se guarda
    también lo de quien todavía no confirma la de este año, que se puede ir antes.
    """
    ya = {una["id"] for una in estan if una["confirmo"]}
    dichas: dict[str, dict[str, Any]] = {}
    for una in (*_con(antes.get("se_fueron"), "id"), *_con(antes.get("personas"), "id")):
        dichas[una["id"]] = {**una, "confirmo": una.get("confirmo") or dichas.get(una["id"], {}).get("confirmo")}
    return [una for id, una in dichas.items() if una["confirmo"] and id not in ya]


def _se_llamaban(antes: dict[str, Any], todos: list[dict[str, Any]]) -> dict[str, str]:
    """Los papeles dicen el nombre que cada quien tenía al firmarlos, y en el despacho se corrige."""
    hoy = {una["id"]: una["nombre"] for una in todos}
    dichos = {
        **(antes.get("se_llamaban") or {}),
        **{str(una.get("nombre") or ""): una["id"] for una in _con(antes.get("personas"), "id")},
    }
    return {nombre: id for nombre, id in dichos.items() if nombre and id in hoy and hoy[id] != nombre}


def _con_sus_encargados_de_hoy(trabajo: Path, foto: dict[str, Any], antes: dict[str, Any]) -> None:
    """
    El alta nombra a sus encargados: a quien puso el despacho, con su nombre de hoy, y ya no a quien la llevaba hasta entonces,
    aunque se haya ido. Sin ninguno, cualquier encargado del despacho cuenta.
    """
    hoy, dirige, dirigia = {una["id"]: una["nombre"] for una in foto["personas"]}, foto["dirige"], antes.get("dirige")
    todas = *_con(antes.get("se_fueron"), "id"), *_con(antes.get("personas"), "id"), *foto["personas"]
    personas = [(str(una.get("nombre") or ""), una["id"]) for una in todas]
    de_quien = {plano(nombre): id for nombre, id in (*foto["se_llamaban"].items(), *personas)}
    dichos = _textos((alta.leer(trabajo).get("despacho") or {}).get("encargado"))
    ya_no = {id for id in de_quien.values() if id not in hoy or (id == dirigia and dirige != dirigia)}
    siguen = [una for una in dichos if de_quien.get(plano(una)) not in ya_no]
    quedan: dict[str, str] = {}
    for una in (*siguen, *(hoy.get(de_quien.get(plano(una), "")) for una in siguen), hoy.get(dirige)):
        if una:
            quedan.setdefault(plano(una), una)
    if [*quedan.values()] != dichos:
        with alta.cambiar(trabajo) as suya:
            suya["despacho"] = {**(suya.get("despacho") or {}), "encargado": [*quedan.values()]}


def _en_otras_compus(suyo: Acceso, empresa: str, anos: list[str]) -> dict[str, list[str]] | None:
    """Quiénes más llevan cada año; None si no se pudo saber."""
    try:
        suyas = [una for una in auditorias.lista(suyo) if una["huella"] == empresa]
    except Falla:
        return None
    return {
        ano: sorted({nombre.strip() for una in suyas if una["ejercicio"] == ano for nombre in una["personas"]} - {""})
        for ano in anos
    }


def _quien_la_dirige(suyo: Acceso, empresa: str, antes: str | None, yo: object) -> str | None:
    """A quién se le puso como su encargado, aunque todavía no haga nada en ella; sin saberlo, el de antes."""
    try:
        encargados = pedir(suyo, "/v1/encargados").get("encargados")
    except Negado as no:
        # A un auxiliar no se lo dice: si quien la llevaba era él, ya no.
        return None if no.codigo == 403 and antes == yo else antes
    except Falla:
        return antes
    return encargados.get(empresa) if isinstance(encargados, dict) else antes


def _son_socios() -> list[str] | None:
    """Sus ids; None si no se pudo saber."""
    try:
        return sorted(uno["id"] for uno in socios())
    except Falla:
        return None


def _fechados(trabajo: Path, anos: list[str]) -> dict[str, str]:
    """Cuándo se anotó. La de ese año queda como estaba cuando se fechó su informe: eso es lo que se revisa después."""
    dichos = {ano: avance.leer(trabajo, ano)["legajo"].get("fechado") for ano in anos}
    return {ano: str(fechado.get("anotado") or "") for ano, fechado in dichos.items() if fechado}


def _ano(momento: str) -> str:
    return str(dia(momento) or "")[:4]


def _no_alcanzo(foto: dict[str, Any], anotado: str) -> bool:
    """El informe se fechó después de la última vez que esta compu preguntó. La nube sólo dice la de este año."""
    return bool(foto.get("personas")) and str(foto.get("traido") or "") < anotado and _ano(anotado) == _ano(ahora())


def _como_estaba(foto: dict[str, Any], anotado: str, hoy: dict[str, Any]) -> dict[str, Any]:
    """Con la de quien confirmó antes de que se fechara: la compu donde se fechó sí la supo."""
    if not _no_alcanzo(foto, anotado) or hoy["anio"] != _ano(anotado):
        return foto
    ya = {
        una["id"]: una if foto.get("anio") == hoy["anio"] else {**una, "confirmo": None}
        for una in _con(foto["personas"], "id")
    }
    a_tiempo = [una for una in hoy["personas"] if una["confirmo"] and str(una["confirmo"]) <= anotado]
    ya |= {una["id"]: {**una, **ya.get(una["id"], {}), "confirmo": una["confirmo"]} for una in a_tiempo}
    # Con esto ya no se vuelve a preguntar, aunque el reloj de esta compu vaya atrás.
    return {**foto, "anio": hoy["anio"], "personas": [*ya.values()], "traido": max(hoy["traido"], anotado)}


def traer(trabajo: Path) -> dict[str, Any]:
    """La de todos sus años. `otra_vez`: algo no se pudo saber, y conviene preguntar pronto."""
    suyo = acceso.leer()
    empresa = de_quien(suyo, trabajo) if suyo else None
    if suyo is None or empresa is None:
        return {"sin_nube": True}
    anos = alta.anos(trabajo)
    fechados = _fechados(trabajo, anos)
    siguen = [ano for ano in anos if ano not in fechados]
    if not siguen and not any(
        _no_alcanzo(independencia.leer(trabajo, ano), anotado) for ano, anotado in fechados.items()
    ):
        return {"ok": True, "cambio": False}
    try:
        dicho = pedir(suyo, f"/v1/despacho/independencia?empresa={empresa}")
    except Negado as no:
        if no.codigo == 404:
            return {"sin_ruta": True}
        raise
    if not isinstance(dicho.get("personas"), list):
        raise Falla(NO_SE_ENTIENDE)

    def fechadas(antes: dict[str, Any], hoy: dict[str, Any]) -> dict[str, Any]:
        # El informe se pudo fechar mientras la nube contestaba.
        suyas = _fechados(trabajo, anos).items()
        return {ano: _como_estaba(independencia.del_ano(antes, ano), anotado, hoy) for ano, anotado in suyas}

    if not siguen:
        hoy = instantanea(dicho)
        return {
            "ok": True,
            "cambio": independencia.guardar(trabajo, lambda antes: {**antes, "fechadas": fechadas(antes, hoy)}),
        }
    otras, son_socios = _en_otras_compus(suyo, empresa, siguen), _son_socios()
    dirige = _quien_la_dirige(suyo, empresa, independencia.INDEPENDENCIA.leer(trabajo).get("dirige"), dicho.get("yo"))

    def nueva(antes: dict[str, Any]) -> dict[str, Any]:
        # Una lista que no se pudo leer no saca a nadie del equipo.
        de_antes = {ano: independencia.del_ano(antes, ano) for ano in anos}
        foto = instantanea(dicho)
        se_fueron = _se_fueron(antes, foto["personas"])
        foto |= {"se_llamaban": _se_llamaban(antes, [*se_fueron, *foto["personas"]]), "dirige": dirige}
        _con_sus_encargados_de_hoy(trabajo, foto, antes)
        return {
            **foto,
            "se_fueron": se_fueron,
            "equipos": {ano: de_antes[ano]["equipo"] for ano in siguen} if otras is None else otras,
            "socios": antes.get("socios") if son_socios is None else son_socios,
            "fechadas": fechadas(antes, foto),
        }

    return {"ok": True, "cambio": independencia.guardar(trabajo, nueva), "otra_vez": otras is None}
