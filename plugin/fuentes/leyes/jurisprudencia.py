"""Las tesis de la Suprema Corte, del repositorio de datos abiertos que ella publica. Son muchas: se traen por partes."""

import json
import shutil
from typing import Any

from expediente.archivos import escribir
from fuentes.leyes.biblioteca import Biblioteca
from fuentes.leyes.sitios import NoLlego, Sitios

POR_REVISION = 1000
DEL_TFJA = "La Revista del TFJA: todavía no se puede bajar sola. Consúltala en su página."


def _lista(sitios: Sitios, pagina: int) -> list[int]:
    contenido, _ = sitios.pedir("scjn", f"tesis/ids?page={pagina}")
    try:
        dicho = json.loads(contenido)
    except ValueError:
        dicho = None
    if not isinstance(dicho, list):
        raise NoLlego("contestó algo que no se entiende")
    return [int(uno) for uno in dicho if str(uno).isdigit()]


def _tesis(sitios: Sitios, numero: int) -> str:
    contenido, _ = sitios.pedir("scjn", f"tesis/{numero}")
    try:
        dicho = json.loads(contenido)
        rubro, texto = str(dicho["rubro"]).strip(), str(dicho["texto"]).strip()
        es_la_suya = str(dicho.get("idTesis", numero)) == str(numero)
    except (ValueError, LookupError, TypeError, AttributeError):
        raise NoLlego("contestó algo que no se entiende") from None
    if not es_la_suya:
        raise NoLlego("contestó otra tesis")
    return f"{rubro}\n\nRegistro digital: {numero}\n\n{texto}\n"


def quitar(biblioteca: Biblioteca) -> None:
    """Ya no se quiere: deja de ocupar el disco, y si se vuelve a pedir se baja desde el principio."""
    if biblioteca.vistas.pop("scjn", None) is not None:
        biblioteca.guardar()
    shutil.rmtree(biblioteca.base / "jurisprudencia", ignore_errors=True)


def revisar(sitios: Sitios, biblioteca: Biblioteca) -> dict[str, Any]:
    pagina = biblioteca.vistas.get("scjn")
    pagina = pagina if isinstance(pagina, int) and pagina >= 0 else 0
    traidas, sigue = 0, False
    avisos, faltan = [DEL_TFJA], []
    try:
        while numeros := _lista(sitios, pagina):
            if sigue := traidas >= POR_REVISION:
                break
            for numero in numeros:
                archivo = biblioteca.base / "jurisprudencia" / str(numero // 1000) / f"{numero}.txt"
                if not archivo.exists():
                    escribir(archivo, _tesis(sitios, numero).encode(), asentar=False)
                    traidas += 1
            biblioteca.vistas["scjn"] = pagina
            pagina += 1
    except NoLlego as error:
        avisos.append(f"Las tesis de la Suprema Corte: su página {error}.")
        faltan.append("tesis de la Suprema Corte")
    biblioteca.bajados += traidas
    biblioteca.guardar()
    return {"avisos": avisos, "faltan": faltan, "sigue": sigue}
