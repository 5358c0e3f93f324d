"""Una copia y su original: en qué se distinguen, cuánto falta y cómo se pone al día."""

import os
import shutil
from collections import Counter
from collections.abc import Callable, Iterator
from contextlib import contextmanager, suppress
from pathlib import Path
from typing import Any, NamedTuple

from auditorias.copias import de_antes
from auditorias.copias.apartado import apartar, conservar, esta_vez
from auditorias.copias.arbol import VUELTAS, Arbol, Ficha, ficha, recorrer
from auditorias.copias.copiar import MISMO_NOMBRE, NO_SE_LEE, SE_MOVIO, Hecho, copiar_todos
from auditorias.copias.juntos import recuperar
from auditorias.copias.marcha import Marcha, Pedido
from auditorias.copias.por_revisar import PorRevisar
from auditorias.copias.sabido import Sabido
from auditorias.copias.visto import Visto
from cimientos.recorrer import recorrer_entera
from expediente import Falla, alta, citado, origenes
from expediente.archivos import en_json, escribir, leer_json
from expediente.candado import candado_en
from expediente.tiempos import ahora
from expediente.vedado import adentro, parejo

Sirve = Callable[[str], bool]
# Las últimas en que algo se fue: ahí se busca lo que regresa.
VECES = 10
# Lo más que cambia una fecha de un disco a otro, 2 segundos, y lo más fino a que la redondean, como los cuenta `ficha`.
REDONDEO = 2 * 10**7
MILESIMA = 10**4


class SinPermiso(Exception):
    """El sistema no dejó leer la carpeta original."""


class Diferencia(NamedTuple):
    archivos: int
    bytes: int
    faltan: list[Pedido]
    # Ya no están en la carpeta original.
    sobran: list[str]
    visto: Visto


def _suma(pedidos: list[Pedido]) -> dict[str, int]:
    return {"archivos": len(pedidos), "bytes": sum(pedido.bytes for pedido in pedidos)}


def cualquiera(_nombre: str) -> bool:
    return True


def espejo_de(trabajo: Path, rol: str, ano: str | None = None) -> "Espejo":
    """El de ese ejercicio; si no se dice, el del último."""
    cual = alta.ejercicio_actual(trabajo, ano)
    ejercicio = alta.leer(trabajo)["ejercicios"][cual]
    origen, donde = ejercicio["carpetas"].get(rol), ejercicio["espejos"].get(rol)
    if not origen or not donde:
        raise Falla("Esta auditoría no tiene esa carpeta: elígela en su alta.")
    if alta.es_de_una_auditoria(origen):
        raise Falla("En esa carpeta trabaja Varemo una auditoría: elige la carpeta original.")
    # Un alta traída de otro lado puede señalar las copias de otra auditoría.
    if not adentro(parejo(os.path.realpath(donde)), parejo(f"{os.path.realpath(trabajo)} (espejos)")):
        raise Falla("Las copias de esta auditoría no están junto a ella: vuelve a elegir sus carpetas.")
    if rol == "legajo":
        return Espejo(origen, donde, con_legajos=True)
    return Espejo(origen, donde, Sabido(trabajo, rol, cual))


def _usados(trabajo: Path, rol: str, ano: str | None) -> frozenset[str]:
    """Lo que cita un papel ya entregado, y aquello de lo que alguien dijo de dónde viene: uno que se está haciendo lo abrió."""
    ejercicio = alta.ejercicio_actual(trabajo, ano)
    dichos = {*origenes.leer(trabajo, ejercicio), *citado.lugares(trabajo, ejercicio)}
    return frozenset(lugar.removeprefix(f"{rol}/") for lugar in dichos if lugar.startswith(f"{rol}/"))


def poner_al_dia(
    trabajo: Path,
    rol: str,
    sirve: Sirve = cualquiera,
    sola: bool = False,
    ano: str | None = None,
    algunos: bool = False,
) -> tuple[int, Hecho]:
    """Como `Espejo.poner_al_dia`. Lo que se dijo de un documento vale también donde está hoy."""
    espejo, usados = espejo_de(trabajo, rol, ano), _usados(trabajo, rol, ano)
    archivos, hecho = espejo.poner_al_dia(sirve, sola, usados, algunos)
    # El que se aprueba puede irse de donde estaba un rato antes de llegar ya firmado: del que se usa se sabe desde antes.
    salieron = (
        uno for uno in (*usados, *hecho.quitados) if "Por aprobar/" in uno and not Path(espejo.archivos, uno).exists()
    )
    estaban = {uno.replace("Por aprobar/", "", 1): uno for uno in salieron}
    hecho.aprobados = {uno: estaban[uno] for uno in hecho.nuevos if uno in estaban}
    movidos, aprobados = (
        {f"{rol}/{hoy}": f"{rol}/{antes}" for hoy, antes in de.items()} for de in (hecho.movidos, hecho.aprobados)
    )
    if movidos or aprobados:
        origenes.mover(trabajo, alta.ejercicio_actual(trabajo, ano), movidos, aprobados)
    return archivos, hecho


class Espejo:
    def __init__(self, origen: str, donde: str, sabido: Sabido | None = None, con_legajos: bool = False) -> None:
        self.con_legajos, self._sabido = con_legajos, sabido
        self.origen, self.donde = os.path.realpath(origen), Path(donde)
        self.archivos = os.path.join(donde, "archivos")
        self.control = self.donde / "_control"
        self.llegando = str(self.control / "llegando")
        self.retirados = str(self.control / "retirados")
        self.por_revisar = PorRevisar(self.control, self.archivos)

    # --- Lo que hay

    def estado(self) -> dict[str, Any]:
        """Si está dañado se vuelve a empezar: lo copiado se reconoce por sí mismo."""
        try:
            estado = leer_json(self.control / "estado.json")
        except Falla:
            estado = None
        return estado if isinstance(estado, dict) else {}

    def recorrer(self) -> Arbol:
        try:
            return recorrer(self.origen, self.con_legajos)
        except PermissionError as error:
            raise SinPermiso() from error
        except (FileNotFoundError, NotADirectoryError) as error:
            raise Falla(
                "Esa carpeta ya no está en su lugar. Conecta su disco y cópiala otra vez o, si la moviste, vuelve a elegirla.",
                por="ya_no_esta",
            ) from error
        except OSError as error:
            raise Falla("Esa carpeta no contesta: revisa tu disco o tu red e intenta otra vez.") from error

    def _igual(self, archivo: str, como: Ficha) -> bool:
        """Si la auditoría cambió de compu, su fecha ya no es exacta: la redondean el disco en que viajó y OneDrive."""
        copia = os.path.join(self.archivos, archivo)
        try:
            datos = os.lstat(copia)
            suya = ficha(datos)
            fechas = suya[1], como[1]
            redondeada = 0 < abs(fechas[0] - fechas[1]) <= REDONDEO and any(una % MILESIMA == 0 for una in fechas)
            # El que se guardó otra vez justo después de copiarlo es otro, aunque pese lo mismo.
            if redondeada and suya[0] == como[0] and como[1] + REDONDEO < datos.st_ctime_ns // 100:
                os.utime(copia, ns=(como[1] * 100, como[1] * 100), follow_symlinks=False)
                return True
            return suya == como
        except OSError:
            return False

    def comparar(self, arbol: Arbol, sirve: Sirve = cualquiera) -> Diferencia:
        visto = Visto(self.control / "visto.json", self.archivos)
        faltan: list[Pedido] = []
        sobran: list[str] = []
        cuantos = pesan = 0
        for carpeta, archivos in arbol.carpetas.items():
            suyos = archivos if sirve is cualquiera else {n: f for n, f in archivos.items() if sirve(carpeta + n)}
            cuantos += len(suyos)
            pesan += sum([como[0] for como in suyos.values()])
            if visto.sigue_igual(carpeta, suyos):
                continue
            copiados = visto.copiados(carpeta)
            distintos = [
                Pedido(carpeta + nombre, como[0], como[1], nombre in copiados, carpeta + nombre in arbol.en_la_nube)
                for nombre, como in suyos.items()
                if nombre not in copiados or not self._igual(carpeta + nombre, como)
            ]
            faltan += distintos
            sobran += [carpeta + nombre for nombre in copiados - archivos.keys()]
            if not distintos:
                visto.apuntar(carpeta, suyos)
        for carpeta in visto.carpetas() - arbol.carpetas.keys():
            sobran += [carpeta + nombre for nombre in visto.copiados(carpeta)]
        return Diferencia(cuantos, pesan, faltan, [] if arbol.ilegibles else sobran, visto)

    # --- Ponerla al día

    def _decir(self, estado: dict[str, Any]) -> None:
        # Si se pierde en un apagón, lo copiado se reconoce por sí mismo: no hay que esperar al disco.
        escribir(self.control / "estado.json", en_json(estado), asentar=False)

    @contextmanager
    def _copiando(self) -> Iterator[dict[str, Any]]:
        """Mientras copia se sabe quién y desde cuándo; `termino` es de la última que acabó bien."""
        estado = self.estado()
        copia = {"termino": "", **(estado.get("copia") or {}), "en_curso": True}
        copia.update(desde=ahora(), pid=os.getpid(), error="")
        estado.update(origen=self.origen, sin_permiso=False, copia=copia)
        self._decir(estado)
        try:
            yield copia
        except SinPermiso:
            estado["sin_permiso"] = True
            raise
        except Falla as falla:
            copia["error"] = str(falla)
            raise
        finally:
            copia["en_curso"] = False
            # En un disco lleno puede no caber ni esto: queda como cortada, y sigue al volver a abrir. Si su carpeta se fue, no se
            # hace otra en su lugar.
            with suppress(OSError):
                if self.control.is_dir():
                    self._decir(estado)

    def _es_la_de_antes(self) -> bool:
        """A la carpeta le cambiaron el nombre o el lugar: casi todo lo copiado sigue en ella, con su tamaño y su fecha."""
        try:
            arbol = self.recorrer()
        except (SinPermiso, Falla):
            return False
        if arbol.ilegibles:
            return False  # De lo que no se leyó no se sabe si sobra.
        que = self.comparar(arbol)
        copiados = sum(len(que.visto.copiados(carpeta)) for carpeta in que.visto.carpetas())
        return copiados > 2 * (len(que.sobran) + sum(falta.cambio for falta in que.faltan))

    def _soltar_otra(self) -> None:
        """Lo que se copió de otra carpeta se aparta, y no se mezcla con lo de ésta: un papel puede citarlo."""
        antes = self.estado().get("origen")
        if antes is None or parejo(antes) == parejo(self.origen) or self._es_la_de_antes():
            return
        shutil.rmtree(self.llegando, ignore_errors=True)
        try:
            if os.path.isdir(self.archivos):
                vez, cuantos = esta_vez(), sum(len(archivos) for _, _, archivos in recorrer_entera(self.archivos))
                # Antes de moverlo: si esto se corta, lo que ya se movió también se pregunta.
                de_antes.anotar(self.control, vez, antes, cuantos)
                apartar(self.archivos, self.retirados, os.listdir(self.archivos), vez)
                if self._sabido:
                    self._sabido.olvidar()
        except OSError as error:
            raise Falla(
                "No se pudo apartar la copia de la carpeta anterior: cierra sus archivos e intenta otra vez."
            ) from error
        for registro in ("visto.json", "por_revisar.jsonl", "estado.json"):
            (self.control / registro).unlink(missing_ok=True)

    def se_movieron(self, que: Diferencia) -> dict[str, str]:
        """Lo que sólo cambió de carpeta, como al renombrarla, y dónde estaba: no es nuevo."""
        estaban: dict[tuple[Any, ...], list[str]] = {}
        for sobra in que.sobran:
            with suppress(OSError):
                como = ficha(os.lstat(os.path.join(self.archivos, sobra)))
                estaban.setdefault((os.path.basename(sobra), *como), []).append(sobra)
        van = Counter((os.path.basename(uno.archivo), uno.bytes, uno.fecha) for uno in que.faltan)
        movidos = {}
        for uno in que.faltan:
            cual = os.path.basename(uno.archivo), uno.bytes, uno.fecha
            if not uno.cambio and van[cual] == 1 and len(estaban.get(cual, ())) == 1:
                movidos[uno.archivo] = estaban[cual][0]
        return movidos

    def _mover(self, que: Diferencia) -> dict[str, str]:
        """
        No se vuelve a bajar de la nube: es el mismo archivo con otro nombre, y el de antes se aparta como todo lo que ya no está.
        """
        hechos = {}
        for archivo, antes in self.se_movieron(que).items():
            # Donde el disco no sabe darle dos nombres, se copia otra vez.
            with suppress(OSError):
                lugar = os.path.join(self.archivos, archivo)
                os.makedirs(os.path.dirname(lugar), exist_ok=True)
                os.link(os.path.join(self.archivos, antes), lugar)
                hechos[archivo] = antes
        return hechos

    def _regresan(self, pedidos: list[Pedido]) -> set[str]:
        """Lo que se había ido y volvió igual, como al perder la nube media carpeta: el asistente ya lo vio."""
        veces = sorted(os.listdir(self.retirados), reverse=True)[:VECES] if os.path.isdir(self.retirados) else []
        nuevos = [uno for uno in pedidos if not uno.cambio] if veces else []

        def es_el_de(vez: str, uno: Pedido) -> bool:
            with suppress(OSError):
                return ficha(os.lstat(os.path.join(self.retirados, vez, uno.archivo))) == [uno.bytes, uno.fecha]
            return False

        sabidos = self._sabido.los_que_sabia(nuevos) if self._sabido and nuevos else []
        return {uno.archivo for uno in sabidos if any(es_el_de(vez, uno) for vez in veces)}

    def _retirar(self, sobran: list[str], vez: str) -> None:
        """Lo que ya no está en la original se aparta, no se borra: un papel puede citarlo."""
        apartar(self.archivos, self.retirados, sobran, vez)
        for carpeta in {os.path.dirname(archivo) for archivo in sobran} - {""}:
            try:
                os.removedirs(os.path.join(self.archivos, carpeta))
            except OSError:
                pass  # Todavía tiene algo.

    def _no_caben_juntos(self, arbol: Arbol) -> set[str]:
        """Donde no se distinguen mayúsculas, un archivo se quedaría en el lugar de otro."""
        if not os.path.exists(self.control / ".CANDADO"):
            return set()
        vistos: set[str] = set()
        repetidos = set()
        for carpeta, archivos in arbol.carpetas.items():
            for nombre in archivos:
                igual = parejo(f"/{carpeta}{nombre}")
                if igual in vistos:
                    repetidos.add(carpeta + nombre)
                vistos.add(igual)
        return repetidos

    def poner_al_dia(
        self, sirve: Sirve = cualquiera, sola: bool = False, usados: frozenset[str] = frozenset(), algunos: bool = False
    ) -> tuple[int, Hecho]:
        """
        Contesta cuántos archivos tiene ya la copia y cómo le fue a cada uno de los que faltaban. Lo que
        llega después de la primera, o a `sola`, queda por revisar. De `usados`, lo que usa un papel, se conserva cómo estaba. Falla
        con `Ocupado` si otro la está copiando y con `SinPermiso` si la original no se deja leer. Traer sólo `algunos` no dice si
        está entera: eso sigue como lo dejó la última que la copió.
        """
        with candado_en(self.control / ".candado", 0, "Ya se está copiando esta carpeta."):
            self._soltar_otra()
            if algunos:
                return self._copiar(sirve, False, usados)
            with self._copiando() as copia:
                if self._sabido and not copia["termino"]:
                    self._sabido.recordar()
                archivos, hecho = self._copiar(sirve, sola or bool(copia["termino"]), usados)
                if hecho.pendientes:
                    copia["error"] = hecho.que_falto()
                else:
                    copia["termino"] = ahora()
                return archivos, hecho

    def _copiar(self, sirve: Sirve, se_revisa: bool, usados: frozenset[str]) -> tuple[int, Hecho]:
        """Está entera cuando nada de lo que había se fue mientras: si se fue, se vuelve a ver qué hay."""
        archivos, hecho = 0, Hecho()
        for vuelta in range(VUELTAS):
            hecho.otra_vuelta()
            archivos = self._una_vuelta(sirve, hecho, se_revisa, usados, tenia=vuelta > 0)
            if not hecho.idos:
                break
        hecho.pendientes |= dict.fromkeys(hecho.idos, SE_MOVIO)
        return archivos, hecho

    def _una_vuelta(self, sirve: Sirve, hecho: Hecho, se_revisa: bool, usados: frozenset[str], tenia: bool) -> int:
        arbol = self.recorrer()
        recuperar(arbol, self.archivos, self.llegando)
        que = self.comparar(arbol, sirve)
        if not any(arbol.carpetas.values()) and (que.sobran or tenia):
            raise Falla(
                "Esa carpeta está vacía y antes no: revisa que tu nube o su disco estén conectados. "
                "Su copia se queda como estaba."
            )
        movidos = self._mover(que)
        hecho.movidos |= movidos
        if se_revisa:
            self.por_revisar.dejar_movidos(movidos)
        que = que._replace(faltan=[falta for falta in que.faltan if falta.archivo not in movidos])
        vez = esta_vez()
        self._retirar(que.sobran, vez)
        hecho.quitados += {*que.sobran}.difference(movidos.values())
        juntos = self._no_caben_juntos(arbol) if que.faltan else set()
        pedidos = [falta for falta in que.faltan if falta.archivo not in juntos]
        cambian = [falta.archivo for falta in pedidos if falta.cambio and falta.archivo in usados]
        conservar(self.archivos, self.retirados, cambian, vez)
        llegan = self._sabido.sin_saber(arbol, pedidos) if self._sabido else None
        estaban = {}
        if se_revisa:
            ya_no_estan = usados.intersection(que.sobran).difference(movidos.values())
            estaban = {archivo: os.path.join(self.retirados, vez, archivo) for archivo in (*cambian, *ya_no_estan)}
            # De lo que usa un papel ya se le dijo que no estaba: también se le dice que volvió.
            regresan = self._regresan(pedidos) - usados
            llegan = [uno for uno in (pedidos if llegan is None else llegan) if uno.archivo not in regresan]
        # Antes de traerlo: si la cortan, lo que alcanzó a llegar también se revisa.
        self.por_revisar.dejar(llegan or [], estaban)
        marcha = Marcha(que.archivos, que.bytes, pedidos)
        llegados = len(hecho.nuevos) + len(hecho.cambiados)
        copiar_todos(self.origen, self.archivos, self.llegando, marcha, pedidos, hecho)
        # También lo que dejó a medias una copia que cortaron justo al acabar.
        shutil.rmtree(self.llegando, ignore_errors=True)
        hecho.no_van |= dict.fromkeys(juntos, MISMO_NOMBRE) | arbol.ajenos
        hecho.pendientes |= dict.fromkeys(arbol.ilegibles, NO_SE_LEE)
        que.visto.guardar()
        if self._sabido:
            # El que faltó por copiar no es nuevo por eso: si lo es, ya está por revisar.
            self._sabido.guardar(arbol, {*self.por_revisar.archivos(), *hecho.no_van})
        return que.archivos - len(que.faltan) + len(hecho.nuevos) + len(hecho.cambiados) - llegados

    # --- Cuánto pesa

    def pesar(self, sirve: Sirve = cualquiera) -> dict[str, Any]:
        """No copia nada. Lo que vive en la nube ocupa dos veces: en su carpeta y en la copia."""
        que = self.comparar(self.recorrer(), sirve)
        de_la_copia = next(carpeta for carpeta in (self.donde, *self.donde.parents) if carpeta.exists())
        return {
            "archivos": que.archivos,
            "bytes": que.bytes,
            "faltan": _suma(que.faltan),
            "en_la_nube": _suma([falta for falta in que.faltan if falta.de_la_nube]),
            "libre": {
                "copia": shutil.disk_usage(de_la_copia).free,
                "original": shutil.disk_usage(self.origen).free,
                "mismo_disco": os.stat(de_la_copia).st_dev == os.stat(self.origen).st_dev,
            },
        }
