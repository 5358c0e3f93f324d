"""Baja las leyes de sus páginas oficiales y revisa qué cambió en ellas.

normas.py --base B --perfil fiscal|completo [--estados todos|clave,clave] [--inicial] [--con-la-app]

Con `--con-la-app` acaba cuando acaba la aplicación.
"""

import os
import sys
import threading
import time
from datetime import date
from pathlib import Path

from comun import correr_sola, exigir, opciones, responder

from expediente import Falla
from expediente.candado import candado_en
from fuentes.leyes import dof, estados, jurisprudencia, leyes, rmf
from fuentes.leyes.biblioteca import Biblioteca
from fuentes.leyes.sitios import Sitios


def _acabar_con(quien: int) -> None:
    while os.getppid() == quien:
        time.sleep(1)
    os._exit(0)


def _estados(dichos: str) -> list[str]:
    if dichos == "todos":
        return list(estados.CLAVES)
    cuales = [uno for uno in dichos.split(",") if uno]
    if any(uno not in estados.CLAVES for uno in cuales):
        raise Falla("No se reconoce alguno de los estados.")
    return cuales


def revisar(args: list[str]) -> None:
    dadas = opciones(args, ["base", "perfil", "estados"], ["inicial", "con-la-app"])
    base, perfil = exigir(dadas, "base", "perfil")
    cuales = _estados(dadas.get("estados", ""))
    if "con-la-app" in dadas:
        threading.Thread(target=_acabar_con, args=(os.getppid(),), daemon=True).start()

    try:
        # La de una aplicación que se acaba de cerrar termina en un segundo.
        with candado_en(Path(base, ".candado"), ocupada="Otra parte de Varemo está revisando las leyes."):
            _revisar(Path(base), perfil, cuales)
    except OSError as error:
        # Lo que ya se bajó está en la biblioteca; lo demás sigue en la próxima.
        print(f"normas: {error.strerror}", file=sys.stderr)
        responder({"sin_revisar": "no se pudieron guardar, revisa que tu compu tenga espacio"})
    except Falla as falla:
        if not isinstance(falla.__cause__, OSError):
            raise
        # Escribirle encima olvidaría cuáles había: se revisan otra vez en un rato.
        print(f"normas: {falla}", file=sys.stderr)
        responder({"sin_revisar": "las que ya tenías no se dejaron leer"})


def _revisar(base: Path, perfil: str, cuales: list[str]) -> None:
    sitios, biblioteca, hoy = Sitios(), Biblioteca(base), date.today()
    fuentes = {
        "diputados": leyes.revisar(sitios, biblioteca),
        "dof": dof.revisar(sitios, biblioteca, hoy),
    }
    cambio, avisos = dof.tipo_de_cambio(sitios, biblioteca, hoy)
    fuentes["dof"]["avisos"] += avisos
    fuentes["dof"]["faltan"] += ["tipo de cambio"] * len(avisos)
    fuentes["sat"] = rmf.revisar(sitios, biblioteca, hoy)
    fuentes["estados"] = estados.revisar(sitios, biblioteca, cuales)
    if perfil == "completo":
        fuentes["scjn"] = jurisprudencia.revisar(sitios, biblioteca)
    else:
        jurisprudencia.quitar(biblioteca)
    for fuente, dicho in fuentes.items():
        dicho["novedades"] = biblioteca.novedades.de(fuente)
        for aviso in dicho["avisos"]:
            print(f"{fuente}: {aviso}", file=sys.stderr)
    responder(
        {
            "fuentes": fuentes,
            "documentos_bajados": biblioteca.bajados,
            "novedades_md": biblioteca.novedades.escribir(
                [uno for dicho in fuentes.values() for uno in dicho["avisos"]]
            ),
            "podado": biblioteca.podar(hoy),
            "ocupa": {"bytes": biblioteca.ocupa()},
            "tipo_de_cambio": cambio,
            # Sin las leyes federales no se revisó nada, aunque lo demás sí haya contestado.
            "sin_revisar": fuentes["diputados"]["sin_revisar"],
            "peticiones": sitios.peticiones,
            "contestadas": sitios.contestadas,
        }
    )


if __name__ == "__main__":
    correr_sola(revisar, sys.argv[1:])
