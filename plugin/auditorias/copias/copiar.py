"""Trae a la copia todo lo que le falta, varios archivos a la vez: los de una nube los baja juntos."""

import os
import shutil
import time
from collections.abc import Callable, Iterator
from threading import Thread

from auditorias.copias.juntos import Grupo, por_carpeta, traer_juntos
from auditorias.copias.marcha import Marcha, Pedido
from auditorias.copias.traer import TRAMO, NoCabe, NoSeAcepta, SigueCambiando, al_disco, traer
from expediente import Falla

A_LA_VEZ = 4
# La pantalla no alcanza a enseñar más.
CADA = 0.1
# Un disco que contesta rápido trae cientos en ese rato: ahí varios a la vez se estorban y tardan el doble.
POCOS = 20
# Un archivo enorme baja completo antes de que se le pueda leer algo: se le espera.
SIN_MOVERSE = 3600.0

LLENO = "Se llenó el disco. Libera espacio y vuelve a copiar."
SE_FUE = (
    "La carpeta donde Varemo guarda esta copia ya no está en su lugar. Conecta su disco o regrésala, y vuelve a copiar."
)
OTRO_NOMBRE = "su nombre no se puede usar en esta compu"
MISMO_NOMBRE = "en esta compu se llama igual que otro de su carpeta"
CAMBIANDO = "alguien lo está guardando"
NO_SE_LEE = "no se dejó leer"
NO_BAJO = "la nube no lo bajó"
SE_MOVIO = "cambió de lugar mientras se copiaba"


class Hecho:
    """Cómo acabó cada archivo; los que no se copiaron, con su razón."""

    def __init__(self) -> None:
        self.nuevos: list[str] = []
        self.cambiados: list[str] = []
        # No se van a poder copiar mientras sigan así: se dicen, pero lo demás está completo.
        self.no_van: dict[str, str] = {}
        # Otra vez quizá sí.
        self.pendientes: dict[str, str] = {}
        # Estaban al empezar y ya no: los quitaron, o la carpeta entera dejó de estar.
        self.idos: list[str] = []
        # Los que sólo cambiaron de carpeta, y dónde estaban.
        self.movidos: dict[str, str] = {}
        # Los que ya no están en la original.
        self.quitados: list[str] = []
        # Del legajo de Varemo, los que salieron de “Por aprobar”, y dónde estaban: ya firmados, son otros archivos.
        self.aprobados: dict[str, str] = {}

    def otra_vuelta(self) -> None:
        """Lo que llegó se queda dicho; lo demás se vuelve a ver."""
        self.no_van, self.pendientes, self.idos = {}, {}, []

    def que_falto(self) -> str:
        archivo, por = next(iter(self.pendientes.items()))
        nombre = os.path.basename(archivo.rstrip("/"))
        cuantos = len(self.pendientes)
        quienes = "Faltó" if cuantos == 1 else f"Faltaron {cuantos:,}; el primero,"
        return f"{quienes} “{nombre}”, porque {por}. Lo demás ya está: vuelve a copiar en un rato."


class _Copiador(Thread):
    """Uno de los que traen archivos; todos toman de la misma lista."""

    def __init__(self, grupos: Iterator[Grupo], lugares: tuple[str, str, str], hecho: Hecho) -> None:
        super().__init__(daemon=True)
        self._grupos, self._lugares, self._hecho = grupos, lugares, hecho
        self.hechos = self.bytes = self.leidos = 0
        self.pedido: Pedido | None = None
        self.falla: Exception | None = None

    def _leyo(self, leidos: int) -> None:
        self.leidos = leidos

    def _se_fue(self) -> bool:
        """La copia, no la carpeta del cliente."""
        return not os.path.isdir(self._lugares[2])

    def _tropezo(self, pedido: Pedido, error: Exception) -> None:
        archivo, hecho = pedido.archivo, self._hecho
        if self._se_fue():
            raise error
        if isinstance(error, NoSeAcepta):
            hecho.no_van[archivo] = OTRO_NOMBRE
        elif isinstance(error, SigueCambiando):
            hecho.pendientes[archivo] = CAMBIANDO
        elif os.path.lexists(f"{self._lugares[0]}/{archivo}"):
            hecho.pendientes[archivo] = NO_BAJO if pedido.de_la_nube else NO_SE_LEE
        else:
            hecho.idos.append(archivo)

    def _llego(self, pedido: Pedido) -> None:
        self.hechos += 1
        self.bytes += pedido.bytes

    def _uno(self, pedido: Pedido) -> None:
        origen, archivos, llegando = self._lugares
        self.leidos, self.pedido = 0, pedido
        archivo = pedido.archivo
        try:
            traer(f"{origen}/{archivo}", f"{archivos}/{archivo}", llegando, self._leyo)
        except (NoSeAcepta, SigueCambiando, OSError) as error:
            self._tropezo(pedido, error)
            return
        (self._hecho.cambiados if pedido.cambio else self._hecho.nuevos).append(archivo)
        self._llego(pedido)

    def _juntos(self, grupo: Grupo) -> list[Pedido]:
        """Contesta los que faltan por traer."""
        llegaron = []
        self.leidos, self.pedido = 0, grupo.pedidos[0]
        for pedido in traer_juntos(self._lugares, grupo):
            llegaron.append(pedido.archivo)
            self._llego(pedido)
        self._hecho.nuevos += llegaron
        ya = set(llegaron)
        return [pedido for pedido in grupo.pedidos if pedido.archivo not in ya]

    def run(self) -> None:
        try:
            for grupo in self._grupos:
                for pedido in self._juntos(grupo) if len(grupo.pedidos) > 1 else grupo.pedidos:
                    self._uno(pedido)
        except Exception as falla:
            self.falla = Falla(SE_FUE) if self._se_fue() else falla
        self.pedido = None


def _esperar(otro: Callable[[], _Copiador], marcha: Marcha) -> None:
    """Hasta que acaben, o hasta que uno no pueda seguir. Empieza uno solo; si trae pocos, entra otro."""
    copian = [otro()]
    movido = time.monotonic()
    while vivos := [uno for uno in copian if uno.is_alive()]:
        if falla := next((uno.falla for uno in copian if uno.falla), None):
            raise falla
        antes = sum(uno.hechos for uno in copian)
        vivos[0].join(CADA)
        if len(copian) < A_LA_VEZ and vivos[0].is_alive():
            if sum(uno.hechos for uno in copian) - antes < POCOS:
                copian.append(otro())
        if marcha.decir(copian):
            movido = time.monotonic()
        elif time.monotonic() - movido > SIN_MOVERSE:
            raise Falla("La carpeta dejó de contestar a media copia. Lo ya copiado queda a salvo.")
    if falla := next((uno.falla for uno in copian if uno.falla), None):
        raise falla
    marcha.decir(copian)


def copiar_todos(
    origen: str, archivos: str, llegando: str, marcha: Marcha, pedidos: list[Pedido], hecho: Hecho
) -> None:
    if not pedidos:
        return
    no_van = set()
    try:
        for carpeta in {pedido.archivo.rpartition("/")[0] for pedido in pedidos}:
            try:
                os.makedirs(os.path.join(archivos, carpeta), exist_ok=True)
            except OSError as error:
                if isinstance(al_disco(error), NoCabe):
                    raise NoCabe() from error
                no_van.add(carpeta)
        os.makedirs(llegando, exist_ok=True)
        caben = [p for p in pedidos if os.path.dirname(p.archivo) not in no_van] if no_van else pedidos
        # Los enormes, al final: no detienen a los miles que llegan en un momento.
        en_orden = iter(por_carpeta(sorted(caben, key=lambda pedido: pedido.bytes > TRAMO)))
        lugares = (origen, archivos, llegando)

        def otro() -> _Copiador:
            copiador = _Copiador(en_orden, lugares, hecho)
            copiador.start()
            return copiador

        _esperar(otro, marcha)
    except NoCabe as lleno:
        shutil.rmtree(llegando, ignore_errors=True)
        raise Falla(LLENO) from lleno
    hecho.no_van |= {f"{carpeta}/": OTRO_NOMBRE for carpeta in no_van}
