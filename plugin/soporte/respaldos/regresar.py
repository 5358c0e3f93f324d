"""De un respaldo a sus archivos, en ésta o en otra compu del despacho."""

import json
import os
import re
import shutil
import zlib
from collections.abc import Callable
from contextlib import suppress
from functools import lru_cache
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla, alta, sellos
from expediente.archivos import SIN_LUGAR, escribir_json, leer_json
from expediente.numeros import dejar_lugar
from expediente.tiempos import ahora, solo_cifras
from soporte.respaldos import guardado, lugar, memoria
from soporte.respaldos.cerradura import Cerradura, NoAbre
from soporte.respaldos.empacar import Lista, huella
from soporte.respaldos.salida import exigir_lugar

ABIERTAS = 8
"""Las piezas que se tienen a la mano: de una salen muchos archivos."""


class Regreso(NamedTuple):
    lista: Lista
    # Los que no salieron, cada uno con su porqué.
    problemas: dict[str, str]


def _por_que(error: Exception) -> str:
    if isinstance(error, NoAbre):
        return "su pieza está dañada"
    if isinstance(error, FileNotFoundError):
        return "su pieza ya no está"
    if isinstance(error, FileExistsError):
        return "en este disco se llama igual que otro"
    return "su pieza no se deja leer, o este disco no acepta su nombre"


def _adentro(ruta: str) -> bool:
    """Se queda en su carpeta, también en Windows."""
    return all(parte not in ("", ".", "..") for parte in ruta.split("/")) and not re.match(r"[A-Za-z]:|\\", ruta)


class Guardada:
    """Una instantánea, abierta."""

    def __init__(self, cerradura: Cerradura, carpeta: Path, nombre: str) -> None:
        self._cerradura, self._carpeta = cerradura, carpeta
        self.nombre, self.dicho = nombre, guardado.abrir(cerradura, carpeta, nombre)
        self._pieza = lru_cache(ABIERTAS)(self._abrir_pieza)

    def _abrir_pieza(self, nombre: str) -> bytes:
        relativa = guardado.de_pieza(nombre)
        return self._cerradura.abrir(relativa, (self._carpeta / relativa).read_bytes())

    def trozo(self, nombre: str, desde: int, mide: int) -> bytes:
        return self._pieza(nombre)[desde : desde + mide]

    def lista(self) -> Lista:
        try:
            return json.loads(zlib.decompress(b"".join(self.trozo(*donde) for donde in self.dicho["lista"])))
        except (ValueError, zlib.error) as error:
            raise NoAbre("lista") from error

    def _uno(self, lista: Lista, ruta: str, a: Path) -> None:
        _, fecha, _, trozos = lista["archivos"][ruta]
        lugar_suyo = a / ruta
        if not _adentro(ruta):
            raise NoAbre(ruta)
        lugar_suyo.parent.mkdir(parents=True, exist_ok=True)
        with open(lugar_suyo, "xb") as archivo:
            for nombre in trozos:
                dicho = self.trozo(*lista["trozos"][nombre])
                if huella(dicho) != nombre:
                    raise NoAbre(ruta)
                archivo.write(dicho)
        os.utime(lugar_suyo, ns=(fecha, fecha))

    def regresar(self, a: Path, va: Callable[[], None] = lambda: None, de_prueba: bool = False) -> Regreso:
        """
        Todo lo que se pueda: lo que está dañado no detiene a lo demás. Sólo falla si a `a` no le cabe; `de_prueba`, también si
        algo no se deja leer: de eso no se sabe si está bien.
        """
        lista, problemas = self.lista(), dict[str, str]()
        # Se sabe antes de empezar: a la mitad, ya no habría dejado guardar nada a nadie.
        exigir_lugar(a, sum(medida for medida, *_ in lista["archivos"].values()))
        for carpeta in lista["carpetas"]:
            if _adentro(carpeta):
                (a / carpeta).mkdir(parents=True, exist_ok=True)

        def donde(ruta: str) -> Any:
            trozos = lista["archivos"][ruta][3]
            return lista["trozos"][trozos[0]][:2] if trozos else ["", 0]

        for ruta in sorted(lista["archivos"], key=donde):
            try:
                self._uno(lista, ruta, a)
            except (NoAbre, OSError) as error:
                no_se_sabe = de_prueba and not isinstance(error, (NoAbre, FileNotFoundError))
                if no_se_sabe or getattr(error, "errno", None) in SIN_LUGAR:
                    raise
                problemas[ruta] = _por_que(error)
                if _adentro(ruta) and not isinstance(error, FileExistsError):
                    with suppress(OSError):
                        (a / ruta).unlink()
            va()
        return Regreso(lista, problemas)


def _auditorias_en(de: Path) -> list[Path]:
    """Las carpetas de respaldo que haya desde ahí: la de un despacho, una compu o una auditoría."""
    if (de / lugar.CARPETA).is_dir():
        de = de / lugar.CARPETA
    return sorted(una.parent for fin in ("", "*/", "*/*/") for una in de.glob(f"{fin}instantaneas") if una.is_dir())


def guardadas(cerradura: Cerradura, de: Path) -> list[dict[str, Any]]:
    """Qué se puede regresar de ahí. Las que son de otro despacho no se abren, y se dice."""
    halladas = []
    for carpeta in _auditorias_en(de):
        nombres = guardado.instantaneas(carpeta)
        una: dict[str, Any] = {"carpeta": str(carpeta), "instantaneas": nombres, "empresa": None}
        for nombre in reversed(nombres):
            try:
                dicho = guardado.abrir(cerradura, carpeta, nombre)
            except (NoAbre, OSError):
                continue
            una |= {campo: dicho.get(campo) for campo in ("empresa", "compu", "trabajo", "fecha", "archivos", "bytes")}
            break
        halladas.append(una)
    return halladas


def _olvidar_la_que_hubo(trabajo: Path) -> None:
    """
    Si en esa carpeta estuvo otra auditoría, lo que la aplicación todavía guarda de ella contaría en lugar de lo que regresó: sus
    carpetas, las de otro cliente, y lo que ahí se decidió.
    """

    def de_cual(suya: Any) -> Any:
        return (suya.get("identidad") or suya.get("empresa")) if isinstance(suya, dict) else None

    with suppress(Falla, OSError):
        regreso = leer_json(alta.ALTA.ruta(trabajo))
        if regreso and de_cual(regreso) != de_cual(alta.ALTA.como_esta(trabajo)):
            sellos.olvidar(trabajo)
            # Con las copias de sus carpetas va lo que se bajó del SAT: se queda, con otro nombre.
            copias = Path(f"{trabajo} (espejos)")
            if copias.is_dir():
                copias.rename(f"{copias} de la que hubo, {solo_cifras(ahora())}")


def _ya_conto(trabajo: Path) -> None:
    """
    En un respaldo de antes no viene cuántas horas mandó a la nube la compu que lo hizo. Ahí siguen contando: ésta manda sólo lo
    que lleve de más (`app/despacho/tiempo/principal/de_otra_compu.ts`).
    """
    control = alta.ALTA.ruta(trabajo).parent
    if not any(control.glob("tiempo_mandado_*.json")):
        for ejercicio in alta.ALTA.como_esta(trabajo).get("ejercicios") or {}:
            escribir_json(control / f"tiempo_mandado_{ejercicio}.json", {"ya_conto": True})


def a_una_carpeta(cerradura: Cerradura, carpeta: Path, cual: str, a: Path) -> dict[str, Any]:
    """A una carpeta nueva, que toma su nombre hasta que está completa."""
    nombres = guardado.instantaneas(carpeta)
    if not nombres or (cual and cual not in nombres):
        raise Falla("Ese respaldo no está en esa carpeta: pide la lista con “guardados”.")
    if a.exists() and (not a.is_dir() or any(a.iterdir())):
        raise Falla("La carpeta a donde se regresa tiene que ser nueva o estar vacía: nada se escribe encima.")
    llegando = a.with_name(f"{a.name} (regresando)")
    shutil.rmtree(llegando, ignore_errors=True)
    llegando.mkdir(parents=True)
    try:
        guardada = Guardada(cerradura, carpeta, cual or nombres[-1])
        lista, problemas = guardada.regresar(llegando)
    except (NoAbre, OSError) as error:
        shutil.rmtree(llegando, ignore_errors=True)
        if getattr(error, "errno", None) in SIN_LUGAR:
            raise
        if isinstance(error, OSError) and not isinstance(error, FileNotFoundError):
            # Se busca cuando ya se perdió todo: de uno que sólo no contesta no se dice que se dañó.
            raise Falla(
                "Ese respaldo ahora no se deja leer: revisa que su disco esté conectado, o que OneDrive lo haya bajado, y vuelve a intentarlo."
            ) from error
        raise Falla(
            "Ese respaldo no se pudo abrir: está dañado o es de otro despacho. Prueba con uno de otro día."
        ) from error
    if a.exists():
        a.rmdir()
    llegando.rename(a)
    _olvidar_la_que_hubo(a)
    with suppress(Falla, OSError):
        dejar_lugar(a)
    if guardada.dicho.get("compu") != memoria.nombre_de_la_compu():
        with suppress(Falla, OSError):
            _ya_conto(a)
    regresaron = len(lista["archivos"]) - len(problemas)
    return {
        "ok": not problemas,
        "carpeta": str(a),
        "de": guardada.dicho["fecha"],
        "archivos": regresaron,
        "problemas": problemas,
    }
