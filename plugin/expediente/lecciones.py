"""Lo que deja una auditoría al terminar, para la del año que sigue: las lecciones de su equipo y lo que opinó el cliente.

    {"version": 1, "ejercicios": {"2026": {
      "lecciones": {"bien": …, "mal": …, "cambiar": …, "quien": "Ana", "fecha": …},
      "copiada": {"quien": "Ana", "fecha": …},
      "opinion": {"trato": 5, "tiempos": 4, "utilidad": 5, "comentario": "", "quien": "Ana", "fecha": …}}}}

`copiada` es cuándo copió alguien las preguntas para el cliente: con eso, nadie más se las manda.
Las escribe una persona, desde la aplicación, y les llegan a las demás compus de la auditoría. `vio`, si está, es la fecha de cada
una de las que hubo antes en su lugar.
"""

from collections.abc import Iterator
from contextlib import contextmanager
from pathlib import Path
from typing import Any
from zlib import crc32

from expediente.ajeno import DE_VAREMO
from expediente.de_la_aplicacion import DeLaAplicacion
from expediente.persona import hay_persona
from expediente.tiempos import la_que_sigue

TEXTOS = ("bien", "mal", "cambiar")


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(suyo, dict) and all(isinstance(dicho, dict) for dicho in suyo.values()) for suyo in anos.values()
    )


LECCIONES = DeLaAplicacion("lecciones.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=DE_VAREMO)


def de_cada_ano(trabajo: Path) -> dict[str, dict[str, Any]]:
    return LECCIONES.leer(trabajo)["ejercicios"]


@contextmanager
def _cambiar(trabajo: Path, ejercicio: str) -> Iterator[dict[str, Any]]:
    with LECCIONES.cambiar(trabajo) as dato:
        if hay_persona():
            # Cuenta como lo dejó la aplicación desde la primera vez.
            dato.setdefault("sello", {"van": 0})
        yield dato["ejercicios"].setdefault(ejercicio, {})


def guardar(trabajo: Path, ejercicio: str, **dichas: dict[str, Any]) -> None:
    """`lecciones`, `copiada` u `opinion`: toma el lugar de la que hubiera."""
    with _cambiar(trabajo, ejercicio) as aqui:
        for cual, dicha in dichas.items():
            habia = aqui.get(cual)
            aqui[cual] = {**dicha, "vio": [*habia.get("vio", []), habia["fecha"]]} if habia else dicha


def _es_una(dicha: Any) -> bool:
    return isinstance(dicha, dict) and isinstance(dicha.get("fecha"), str) and isinstance(dicha.get("vio", []), list)


def _las_dos(*dichas: dict[str, Any]) -> dict[str, Any]:
    """Las lecciones que dos personas anotaron a la vez, con lo de cada una. En todas las compus quedan igual."""
    en_orden = sorted(dichas, key=_orden)

    def juntos(campo: str, con: str) -> str:
        return con.join(dict.fromkeys(uno for una in en_orden for uno in str(una.get(campo) or "").split(con) if uno))

    vio = sorted({fecha for una in dichas for fecha in (*una.get("vio", []), una["fecha"])})
    textos = {campo: juntos(campo, "\n") for campo in TEXTOS}
    # Por su hora se reconocen: las que juntan lo de otras personas no llevan la misma.
    fecha = la_que_sigue(en_orden[-1]["fecha"], 1 + crc32(" ".join(vio).encode()) % 999)
    return {**textos, "quien": juntos("quien", " y "), "fecha": fecha, "vio": vio}


def _orden(dicha: dict[str, Any]) -> tuple[str, str]:
    return dicha["fecha"], str(dicha.get("quien"))


def _con_las_de_otras(aqui: dict[str, Any], otras: list[dict[str, Any]]) -> dict[str, Any]:
    """
    La de aquí la cambia quien ya la había visto. Si se anotaron a la vez, de las lecciones no se pierde ninguna; lo que contestó el
    cliente es uno solo, y en todas las compus queda lo último que se anotó.
    """
    quedan = dict(aqui)
    for cual, dicha in (una for otra in otras for una in otra.items() if _es_una(una[1])):
        mia = quedan.get(cual)
        if mia is None or mia["fecha"] in dicha.get("vio", []):
            quedan[cual] = dicha
        elif dicha["fecha"] not in (mia["fecha"], *mia.get("vio", [])):
            # Las que ya dicen lo mismo, como las que juntó una versión de antes, no se juntan otra vez.
            dicen_otra_cosa = cual == "lecciones" and any(
                mia.get(campo) != dicha.get(campo) for campo in (*TEXTOS, "quien")
            )
            quedan[cual] = _las_dos(mia, dicha) if dicen_otra_cosa else max(mia, dicha, key=_orden)
    return quedan


def recibir(trabajo: Path, ejercicio: str, otras: list[dict[str, Any]]) -> None:
    """`otras`: las de ese año, como las dejó cada una de las demás compus."""
    aqui = de_cada_ano(trabajo).get(ejercicio, {})
    if _con_las_de_otras(aqui, otras) != aqui:
        with _cambiar(trabajo, ejercicio) as aqui:
            aqui.update(_con_las_de_otras(aqui, otras))
