"""Lo que se cuenta en una auditoría: las listas de un inventario y los arqueos de una caja.

    {"tomas": [{"id": "t-3f09a6c1", "tipo": "inventario", "titulo": "Almacén general", "fecha": "2026-12-31", "ejercicio": "2026",
                "renglones": [{"n": 1, "codigo": "00123", "libros": "1200", "costo": "420", "conteo": {"contado": "1190", …},
                               "antes": []}], "agregados": [], "arqueo": None}],
     "quitadas": [], "recibidos": {"9f…": "2026-12-31T18:00:00.000Z"}, "aparte": {}}

Aquí escriben la aplicación y lo que llega de los celulares, cada quien con el candado de la auditoría. Nada de lo contado se
borra: lo que dejó de valer queda en `antes`, una lista que se quitó en `quitadas`, y lo que llegó sin tener dónde ir, en
`aparte`. `anotado` es cuándo llegó aquí cada conteo: el de un celular sin señal, después de contarse. `recibidos` son los de
celular que ya están: uno que llega dos veces cuenta una.
"""

import re
from collections.abc import Iterable, Iterator
from hashlib import sha256
from pathlib import Path
from typing import Any

from expediente.ajeno import DE_VAREMO
from expediente.archivos import en_json
from expediente.de_la_aplicacion import DeLaAplicacion
from expediente.nombres import plano

INVENTARIO = "inventario"
ARQUEO = "arqueo"
SE_QUITO = "Se quitó con todo lo contado"
_LISTAS = ("tomas", "quitadas")
_REGISTROS = ("recibidos", "aparte")

Toma = dict[str, Any]


def _sano(dato: dict[str, Any]) -> bool:
    listas, registros = [dato.get(campo) for campo in _LISTAS], [dato.get(campo) for campo in _REGISTROS]
    return all(isinstance(uno, dict) for uno in registros) and all(
        isinstance(una, list) and all(isinstance(toma, dict) and "id" in toma and "tipo" in toma for toma in una)
        for una in listas
    )


TOMAS = DeLaAplicacion(
    "toma.json", {"version": 1, "tomas": [], "quitadas": [], "recibidos": {}, "aparte": {}}, _sano, ajeno=DE_VAREMO
)


def la(dato: dict[str, Any], id: str) -> Toma | None:
    return next((una for una in dato["tomas"] if una["id"] == id), None)


def del_ano(trabajo: Path, ejercicio: str) -> list[Toma]:
    return [una for una in TOMAS.leer(trabajo)["tomas"] if una.get("ejercicio") == ejercicio]


def _contado(una: Toma) -> Iterator[tuple[str, Toma, list[Toma]]]:
    """Qué es, lo que vale y lo que valía antes."""
    if arqueo := una["arqueo"]:
        yield from [(una["titulo"], arqueo["contado"], arqueo["antes"])] if arqueo["contado"] else []
    yield from (
        (uno["descripcion"] or uno["codigo"], uno["conteo"], uno["antes"]) for uno in una["renglones"] if uno["conteo"]
    )
    yield from ((uno["descripcion"], uno, []) for uno in una["agregados"])


def contadas(trabajo: Path, ejercicio: str) -> list[Toma]:
    return [una for una in del_ano(trabajo, ejercicio) if any(_contado(una))]


def ya_no_estan(trabajo: Path, ejercicio: str) -> list[Toma]:
    """Las que se quitaron ya contadas, si no se contó otra que se llame igual; de varias iguales, la última."""
    hay = {plano(una["titulo"]) for una in contadas(trabajo, ejercicio)}
    quitadas = (
        una for una in TOMAS.leer(trabajo)["quitadas"] if una.get("ejercicio") == ejercicio and any(_contado(una))
    )
    return [*{cual: una for una in quitadas if (cual := plano(una["titulo"])) not in hay}.values()]


def sus_fotos(una: Toma) -> list[str]:
    """También las de lo que se contó otra vez."""
    conteos = (uno for _, hoy, antes in _contado(una) for uno in (hoy, *antes))
    return list(dict.fromkeys(str(uno["foto"]) for uno in conteos if uno.get("foto")))


def su_version(una: Toma) -> str:
    return sha256(en_json(una)).hexdigest()[:12]


def se_cita(una: Toma) -> str:
    return f"Conteo de “{una['titulo']}”"


def la_cita(una: Toma, cita: str) -> bool:
    suya = rf"conteo de [“\"']?{re.escape(plano(una['titulo']))}[”\"']?\s*(?:[,.;:(].*)?"
    return bool(re.fullmatch(suya, plano(cita)))


def en_que_se_apoya(trabajo: Path, ejercicio: str, citas: Iterable[str], *, quitadas: bool = False) -> list[Toma]:
    """Las ya contadas que nombran esas citas: “Conteo de “Almacén general”, renglón 7”. Con `quitadas`, también las que ya no están."""
    dichas = {*citas}
    todas = [*contadas(trabajo, ejercicio), *(ya_no_estan(trabajo, ejercicio) if quitadas else ())]
    return [una for una in todas if any(la_cita(una, dicha) for dicha in dichas)]


def _cuanto(conteo: Toma) -> Any:
    """De una caja, lo que suma."""
    from decimal import Decimal  # sólo aquí: lo demás lo lee el panel a cada rato, y tarda en cargarse

    if "denominaciones" not in conteo:
        return Decimal(conteo["contado"])
    papeles = sum(Decimal(uno["importe"]) for uno in (*conteo["vales"], *conteo["comprobantes"]))
    return papeles + sum(Decimal(valor) * int(piezas) for valor, piezas in conteo["denominaciones"].items())


def lo_que_cambio(una: Toma, desde: str) -> list[str]:
    """
    Lo que a esa hora no estaba, o decía otra cosa. Lo que se contó sin señal llega después: cuenta cuándo se anotó aquí, y no
    cuándo se contó.
    """
    if quitada := una.get("quitada"):
        return [SE_QUITO] if quitada["cuando"] > desde else []
    dichos = []
    for que, hoy, antes in _contado(una):
        ya = [uno for uno in (*antes, hoy) if uno.get("anotado", uno["cuando"]) <= desde]
        valia = max(ya, key=lambda uno: uno["cuando"]) if ya else None
        if valia is None:
            dichos.append(f"{que}: {_cuanto(hoy):,}, que faltaba")
        elif _cuanto(valia) != _cuanto(hoy):
            dichos.append(f"{que}: de {_cuanto(valia):,} a {_cuanto(hoy):,}")
    return dichos


def _cuanto_va(una: Toma) -> Toma:
    suya = {campo: una[campo] for campo in ("id", "tipo", "titulo", "fecha")}
    if una["tipo"] == ARQUEO:
        return {**suya, "contado": una["arqueo"]["contado"] is not None}
    return {**suya, "total": len(una["renglones"]), "contados": sum(r["conteo"] is not None for r in una["renglones"])}


def _sus_cifras(una: Toma) -> list[dict[str, str]]:
    """Lo que no se puede contar otra vez. Lo que se vio en el almacén, y en la lista no está, no tiene `libros`."""
    if arqueo := una["arqueo"]:
        contado = arqueo["contado"]
        return [{"que": una["titulo"], "libros": arqueo["saldo"], "contado": str(_cuanto(contado))}] if contado else []
    return [
        {"que": uno["descripcion"] or uno["codigo"], "libros": uno["libros"], "contado": uno["conteo"]["contado"]}
        for uno in una["renglones"]
        if uno["conteo"]
    ] + [{"que": uno["descripcion"], "contado": uno["contado"]} for uno in una["agregados"]]


def para_las_demas(trabajo: Path, ejercicio: str) -> list[Toma]:
    """Lo que las otras compus de la auditoría saben de cada una: cuál es, cuánto va y, por si ésta se pierde, lo contado."""
    return [{**_cuanto_va(una), "cifras": _sus_cifras(una)} for una in del_ano(trabajo, ejercicio)]


def sin_contar(trabajo: Path, ejercicio: str) -> list[tuple[str, str]]:
    """Lo que se armó para contarse y nadie contó: cómo se llama, y cuánto le falta si se contó una parte."""
    quedan = []
    for una in map(_cuanto_va, del_ano(trabajo, ejercicio)):
        total, contados = una.get("total", 1), una.get("contados", int(una.get("contado", False)))
        if contados < total:
            quedan.append((una["titulo"], f"{total - contados} de sus {total} renglones" if contados else ""))
    return quedan
