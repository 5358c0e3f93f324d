"""Trae a la copia todo lo que le falta, varios archivos a la vez: los de una nube los baja juntos."""

import os
import shutil
import time
from collections.abc import Iterable, Iterator
from threading import Event, Lock, Thread

from espejos.marcha import CADA, Marcha, Pedido
from espejos.traer import TRAMO, NoCabe, NoSeAcepta, SigueCambiando, al_disco, traer
from expediente import Falla

A_LA_VEZ = 6
# Un archivo enorme baja completo antes de que se le pueda leer algo: se le espera.
SIN_MOVERSE = 3600.0

LLENO = "Se llenó el disco. Libera espacio y vuelve a copiar."
OTRA_LIGA = "es una liga a otra carpeta"
OTRO_NOMBRE = "su nombre no se puede usar en esta compu"
MISMO_NOMBRE = "en esta compu se llama igual que otro de su carpeta"
CAMBIANDO = "alguien lo está guardando"
NO_SE_LEE = "no se dejó leer"
NO_BAJO = "la nube no lo bajó"


class Hecho:
    """Cómo acabó cada archivo; los que no se copiaron, con su razón."""

    def __init__(self) -> None:
        self.nuevos: list[str] = []
        self.cambiados: list[str] = []
        # No se van a poder copiar mientras sigan así: se dicen, pero lo demás está completo.
        self.no_van: dict[str, str] = {}
        # Otra vez quizá sí.
        self.pendientes: dict[str, str] = {}

    def que_falto(self) -> str:
        archivo, por = next(iter(self.pendientes.items()))
        nombre = os.path.basename(archivo.rstrip("/"))
        cuantos = len(self.pendientes)
        quienes = "Faltó" if cuantos == 1 else f"Faltaron {cuantos}; el primero,"
        return f"{quienes} “{nombre}”, porque {por}. Lo demás ya está: vuelve a copiar en un rato."


class _Copia:
    def __init__(self, origen: str, archivos: str, llegando: str, marcha: Marcha) -> None:
        self.origen, self.archivos, self.llegando = origen, archivos, llegando
        self.marcha, self.hecho = marcha, Hecho()
        self.lleno = False
        self.falla: Exception | None = None
        self._toma = Lock()

    def _uno(self, pedido: Pedido) -> None:
        archivo, hecho = pedido.archivo, self.hecho
        self.marcha.empieza(archivo, pedido.bytes, pedido.de_la_nube)
        copiado = False
        try:
            traer(
                os.path.join(self.origen, archivo),
                os.path.join(self.archivos, archivo),
                self.llegando,
                lambda leidos: self.marcha.lleva(archivo, leidos),
            )
            copiado = True
            (hecho.cambiados if pedido.cambio else hecho.nuevos).append(archivo)
        except NoCabe:
            self.lleno = True
        except NoSeAcepta:
            hecho.no_van[archivo] = OTRO_NOMBRE
        except SigueCambiando:
            hecho.pendientes[archivo] = CAMBIANDO
        except OSError:
            # Si ya no está, lo quitaron mientras se copiaba lo demás.
            if os.path.lexists(os.path.join(self.origen, archivo)):
                hecho.pendientes[archivo] = NO_BAJO if pedido.de_la_nube else NO_SE_LEE
        finally:
            self.marcha.acaba(archivo, copiado)

    def _trabajar(self, pedidos: Iterator[Pedido], acabo: Event) -> None:
        try:
            while not (self.lleno or self.falla):
                with self._toma:
                    pedido = next(pedidos, None)
                if pedido is None:
                    break
                self._uno(pedido)
        except Exception as falla:
            self.falla = falla
        finally:
            acabo.set()

    def correr(self, pedidos: Iterable[Pedido]) -> Hecho:
        uno_a_uno = iter(pedidos)
        acabaron = [Event() for _ in range(A_LA_VEZ)]
        for acabo in acabaron:
            Thread(target=self._trabajar, args=(uno_a_uno, acabo), daemon=True).start()
        for acabo in acabaron:
            while not acabo.wait(CADA):
                self.marcha.decir()
                if time.monotonic() - self.marcha.movido > SIN_MOVERSE:
                    raise Falla("La carpeta dejó de contestar a media copia. Lo ya copiado queda a salvo.")
        self.marcha.decir()
        if self.falla:
            raise self.falla
        if self.lleno:
            shutil.rmtree(self.llegando, ignore_errors=True)
            raise Falla(LLENO)
        return self.hecho


def copiar_todos(
    origen: str, archivos: str, llegando: str, marcha: Marcha, pedidos: list[Pedido]
) -> Hecho:
    if not pedidos:
        return Hecho()
    no_van = {}
    for carpeta in {os.path.dirname(pedido.archivo) for pedido in pedidos}:
        try:
            os.makedirs(os.path.join(archivos, carpeta), exist_ok=True)
        except OSError as error:
            if isinstance(al_disco(error), NoCabe):
                raise Falla(LLENO) from error
            no_van[carpeta] = OTRO_NOMBRE
    os.makedirs(llegando, exist_ok=True)
    caben = [p for p in pedidos if os.path.dirname(p.archivo) not in no_van]
    # Los enormes, al final: no detienen a los miles que llegan en un momento.
    caben.sort(key=lambda pedido: pedido.bytes > TRAMO)
    hecho = _Copia(origen, archivos, llegando, marcha).correr(caben)
    hecho.no_van |= {f"{carpeta}/": por for carpeta, por in no_van.items()}
    return hecho
