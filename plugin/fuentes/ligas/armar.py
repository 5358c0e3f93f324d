"""Pone al día el legajo del equipo. Lo que alguien cambió ahí nunca se pisa, y lo cortado se retoma."""

import errno
import os
import re
import shutil
import time
from collections.abc import Callable, Collection, Iterator
from contextlib import contextmanager, suppress
from hashlib import sha256
from pathlib import Path
from typing import Any, Literal

from cimientos.formato.firmas import firmar, las_que_tiene, sin_firmar
from cimientos.formato.igual import en_que_cambio, lo_que_dice
from cimientos.formato.libro import con_iniciales
from cimientos.formato.marca import marca_de, marcar
from cimientos.formato.partes import por_dentro
from expediente import Falla, alcance, alta, aprobaciones, avance, subidos
from expediente.archivos import UNA_HORA, ruta_aparte
from expediente.candado import candado_en
from expediente.dias import dia
from expediente.tiempos import ahora
from fuentes.ligas import al_entrar, indice, lo_dicho
from fuentes.ligas.cruces import Copia, Cruces
from fuentes.ligas.de_quien import CON_MARCA, DeQuien, anotar_dejado, como_se_guardo, de_las_demas, de_quien, es_la_misma, lo_dejado, marca_para, recordar
from fuentes.ligas.indice import CAMBIADO, FUENTES, POR_APROBAR, huella, huella_si_se_lee, lugar, visto
from fuentes.ligas.ligas import Direcciones
from fuentes.ligas.ligas import con_ligas as poner_ligas
from fuentes.ligas.lugares import Lugares
from fuentes.ligas.recoger import dice_otra_cosa, es_de_esta, recoger
from fuentes.ligas.su_nombre import regresar
from fuentes.ligas.sus_fuentes import sus_fuentes
from papeles.hechura import entregas
from papeles.hechura.fuentes import de_una_pasada
from papeles.revision import aprobados
from papeles.revision.abierto import abierto

# Cómo se hace la copia de un papel: al cambiarla, las que ya estaban se hacen de nuevo.
FORMA = 5
# Lo que se espera a que acabe de llegar un archivo a medias, en segundos.
POR_LLEGAR = 600
# Como empieza un libro que alguien guardó con contraseña: está entero.
CON_CONTRASENA = b"\xd0\xcf\x11\xe0"
# Cada cuántos segundos se anotan las fuentes que ya se dejaron.
ENTRE_FUENTES = 2
# Lo que contesta Windows de un archivo que otro programa no suelta.
RETENIDO = (errno.EACCES, errno.EPERM, errno.EBUSY, errno.ETXTBSY)
OCUPADO = "Ya se está poniendo al día el legajo de esta auditoría."
SIN_EQUIPO = "La carpeta del equipo no está a la mano."


@contextmanager
def que_siga(carpeta: Path) -> Iterator[Callable[[], None]]:
    """
    Da con qué exigir que esa carpeta sea la misma. Si a la mitad le cambian el nombre, o se va su disco, lo que falta se
    escribiría en una nueva, con el nombre de antes y sin lo demás.
    """
    try:
        numero = os.open(carpeta, os.O_RDONLY)
    except OSError as error:
        raise Falla(SIN_EQUIPO) from error

    def es_la_misma() -> bool:
        with suppress(OSError):
            return os.path.samestat(os.fstat(numero), carpeta.stat())
        return False

    # Hay discos de red que le cambian el número cada vez: ahí basta que esté.
    con_numero = es_la_misma()

    def exigir() -> None:
        if not (es_la_misma() if con_numero else carpeta.is_dir()):
            raise Falla(SIN_EQUIPO)

    try:
        yield exigir
    finally:
        os.close(numero)


def _como_abre(entrega: Path) -> Literal["bien", "despues", "nunca"]:
    """Bien, también la que alguien guardó con contraseña; después, la que retiene otro programa o está llegando."""
    try:
        dicho, cuando = entrega.read_bytes(), entrega.stat().st_mtime
    except OSError:
        return "despues"
    if dicho.startswith(CON_CONTRASENA) or entregas.sin_danos(entrega.suffix, dicho):
        return "bien"
    return "nunca" if time.time() - cuando > POR_LLEGAR else "despues"


# La carpeta de su rubro, el papel, lo que entregó y sus fuentes.
Puesto = tuple[str, dict[str, Any], Path, dict[str, str]]


def lo_que_se_lee(ruta: Path) -> str:
    """La huella de lo que dice un Word, lo haya guardado quien lo haya guardado."""
    try:
        dicho = lo_que_dice(".docx", ruta.read_bytes())
    except (Falla, OSError):
        return ""
    return sha256(repr(dicho).encode()).hexdigest()[:12]


class Legajo:
    def __init__(
        self,
        trabajo: Path,
        ejercicio: str,
        casa: Path,
        exigir_equipo: Callable[[], None],
        sellados: Collection[str] = (),
        al_cerrar: bool = False,
    ) -> None:
        self.trabajo, self.ejercicio, self.casa, self.exigir_equipo = trabajo, ejercicio, casa, exigir_equipo
        # Es lo último que se deja: se lee cada copia, aunque su fecha diga que nadie la tocó.
        self.al_cerrar = al_cerrar
        # Lo que ya se cerró no se vuelve a escribir: su versión nueva va junto.
        self.sellados = sellados
        self.alta = alta.leer(trabajo)
        self.antes: indice.Entradas = {}
        self.ahora: indice.Entradas = {}
        self.direcciones = Direcciones(self.alta, casa)
        self.cruces = Cruces(self.abre, [])
        self.lugares = Lugares()
        # Con otra carpeta del equipo, las ligas de antes ya no llevan a ningún lado.
        self.en = sha256(str(casa).encode()).hexdigest()[:12]
        self.abiertos: list[str] = []
        self.cambiando: list[str] = []
        self.sin_leer: list[str] = []
        # Los papeles que hoy no se dejan abrir: su copia y sus fuentes se quedan como están.
        self.sin_abrir: list[str] = []
        self.sin_carpeta: list[str] = []
        self.por_crear: list[str] = []
        self.juntos: list[dict[str, str]] = []
        self.repuestos: list[dict[str, str]] = []
        self.otras: list[dict[str, str]] = []
        # Los borradores que alguien llenó, y hoy dirían otra cosa.
        self.sin_reescribir: list[str] = []
        # Las copias aprobadas que alguien cambió.
        self.cambiadas: set[str] = set()
        self.pendientes = self.forma_nueva = 0
        self._anotado = time.monotonic()
        self._sin_sobras: set[Path] = set()

    # ---- Dejar un archivo ----

    def _ya_estaba(self, carpeta: str, entrada: dict[str, Any]) -> str | None:
        """Dónde quedó la vez pasada."""
        clave = ("tipo", "de", "origen")

        def es(relativa: str, campos: Collection[str]) -> bool:
            return all(self.antes[relativa].get(campo) == entrada.get(campo) for campo in campos)

        # Con las facturas de cada muestra son miles: primero lo que descarta a casi todas.
        origen = entrada.get("origen")
        de_ahi = [r for r, una in self.antes.items() if una.get("origen") == origen]
        suyas = [r for r in de_ahi if r not in self.ahora and os.path.dirname(r) == carpeta and es(r, clave)]
        if len(suyas) < 2:
            return next(iter(suyas), None)
        # Alguien cambió una, y junto quedó la versión nueva: se sigue con ésa.
        sigue = next(filter(self._es_mio, suyas), None)
        return sigue or next((relativa for relativa in suyas if es(relativa, entrada)), suyas[0])

    def _de_quien(self, relativa: str) -> DeQuien:
        entrada = self.antes.get(relativa) or {}
        return de_quien(self.trabajo, self.ejercicio, self.casa / relativa, entrada, a_fondo=self.al_cerrar)

    def _es_mio(self, relativa: str) -> bool:
        """Está como lo dejó esta compu, hoy o antes, y se puede cambiar."""
        return relativa not in self.sellados and self._de_quien(relativa) in ("mio", "de_antes")

    def _sin_leer(self, relativa: str, de: DeQuien | None = None) -> bool:
        """Hoy no se puede saber de quién es: se queda como está, y lo demás del legajo no lo espera."""
        if (de or self._de_quien(relativa)) != "sin_leer":
            return False
        self.sin_leer.append(os.path.basename(relativa))
        return True

    def _se_corto(self, relativa: str) -> bool:
        """El sincronizador dejó la mitad, y lo demás ya no llegó."""
        ruta = self.casa / relativa
        if relativa in self.sellados or not ruta.is_file() or self._de_quien(relativa) != "a_medias":
            return False
        return time.time() - ruta.stat().st_mtime > POR_LLEGAR and not ruta.read_bytes().startswith(CON_CONTRASENA)

    def _sigue(self, relativa: str, igual: bool) -> bool:
        """La copia de un papel se queda como está: es la que se dejó, o todavía no se sabe cuál es."""
        if relativa in self.sellados:
            return igual
        de, ruta = self._de_quien(relativa), self.casa / relativa
        if self._sin_leer(relativa, de):
            return True
        if de == "a_medias" and time.time() - ruta.stat().st_mtime < POR_LLEGAR:
            self.cambiando.append(ruta.name)
            return True
        if not relativa.startswith(f"{POR_APROBAR}/") and de in ("corregido", "ajeno", "a_medias"):
            if not abierto(ruta):
                self.cambiadas.add(relativa)
                return False
            self.abiertos.append(ruta.name)
            return True
        if igual and de == "mio" and self.antes[relativa].get("copia") != visto(ruta):
            hoy = {"copia": visto(ruta), "puesto": huella(ruta)}
            self.antes[relativa] = indice.sellada(relativa, {**self.antes[relativa], **hoy})
        # Lo corregido vuelve a su entrega en cuanto lo cierren.
        return igual and de in ("mio", "corregido")

    def _apartar(self, relativa: str, buena: Path) -> None:
        """
        Una copia aprobada que alguien cambió se queda junto, por si es una corrección: en su lugar va la `buena`. Si sólo la
        guardó otra vez, no hay qué guardar.
        """
        ruta, una = self.casa / relativa, self.antes[relativa]
        with suppress(Falla, OSError):
            if not {*en_que_cambio(ruta.suffix, buena.read_bytes(), ruta.read_bytes())} - {"ligas"}:
                ruta.unlink()
                return
        nombres = (f"{ruta.stem} ({CAMBIADO}{f' {n}' if n > 1 else ''}){ruta.suffix}" for n in range(1, 1000))
        junto = next(otra for nombre in nombres if not (otra := ruta.with_name(nombre)).exists())
        ruta.rename(junto)
        quien = str((una.get("firmas") or {}).get("Aprobó") or "").partition(",")[0]
        self.repuestos.append({"papel": str(una["de"]), "archivo": junto.name, "aprobo": quien})
        apartada = {"archivo": junto.name, "cuando": ahora()}
        self.antes[relativa] = indice.cambiada(relativa, una, {**una, "apartada": apartada})

    def _nombre(self, carpeta: str, nombre: str, nueva: str) -> str:
        """Uno que no pise nada: el que ya está con lo mismo es el mismo archivo."""
        raiz, extension = os.path.splitext(nombre)
        for n in range(1, 1000):
            relativa = os.path.join(carpeta, f"{raiz}{f' ({n})' if n > 1 else ''}{extension}")
            ruta = self.casa / relativa
            if relativa not in self.ahora and (not ruta.exists() or huella_si_se_lee(ruta) == nueva):
                return relativa
        raise Falla(f"Hay demasiados archivos que se llaman “{nombre}” en el legajo.")

    def lo_sigue_alguien(self, carpeta: str, entrada: dict[str, Any]) -> bool:
        """Una persona le escribió al borrador que se dejó ahí: ya es suyo. Con sólo abrirlo y guardarlo, no."""
        antes = self._ya_estaba(carpeta, entrada)
        ruta = self.casa / antes if antes else None
        if not antes or not ruta or not ruta.is_file() or self._es_mio(antes):
            return False
        una, dice = self.antes[antes], lo_que_se_lee(ruta)
        if una.get("decia") == dice:
            hoy = {**una, "puesto": huella(ruta)}
            # El que se dañó se escribe otra vez.
            self.antes[antes] = indice.cambiada(antes, una, hoy) if por_dentro(ruta.read_bytes()) else hoy
            return False
        # Que se quedó atrás se dice una vez; otra, si alguien le vuelve a escribir y la auditoría cambia después.
        atras = una.get("atras") or {"version": una.get("version")}
        if dice and atras["version"] != entrada["version"]:
            if atras.get("dice") != dice:
                self.sin_reescribir.append(str(entrada["de"]))
            self.antes[antes] = indice.cambiada(antes, una, {**una, "atras": {"version": entrada["version"], "dice": dice}})
        return True

    def _quitar_sobras(self, donde: Path) -> None:
        """Lo que quedó a medias en esa carpeta si la compu se apagó. Uno reciente puede ser de otra, que sigue."""
        if donde not in self._sin_sobras:
            self._sin_sobras.add(donde)
            for sobra in donde.glob(".*.varemo.tmp"):
                with suppress(OSError):
                    if time.time() - sobra.stat().st_mtime > UNA_HORA:
                        sobra.unlink()

    def dejar(
        self, carpeta: str, nombre: str, entrada: dict[str, Any], escribir_en: Callable[[Path], None]
    ) -> str | None:
        """Contesta en qué ruta del legajo quedó; None si ahora no se pudo."""
        antes = self._ya_estaba(carpeta, entrada)
        if antes and entrada["tipo"] in al_entrar.TIPOS and self._se_corto(antes):
            with suppress(OSError):
                (self.casa / antes).unlink()
        if antes and (self.casa / antes).is_file():
            anotada = self.antes[antes]
            igual = all(anotada.get(campo) == valor for campo, valor in entrada.items())
            igual = igual and indice.es_de_la_aplicacion(antes, anotada)
            if self._sigue(antes, igual) if entrada["tipo"] == "papel" else igual or self._sin_leer(antes):
                self.ahora[antes] = self.antes[antes]
                return antes
        donde = self.casa / carpeta
        self.exigir_equipo()
        try:
            donde.mkdir(parents=True, exist_ok=True)
        except OSError:
            self.por_crear.append(str(donde))
            self.sin_carpeta.append(str(entrada["de"]))
            return None
        self._quitar_sobras(donde)
        provisional = donde / f".{os.getpid()}.varemo.tmp"
        try:
            escribir_en(provisional)
            self.exigir_equipo()
            nueva = huella(provisional)
            con_marca = entrada["tipo"] in ("papel", "programa") and Path(nombre).suffix.lower() in CON_MARCA
            dentro = por_dentro(provisional.read_bytes()) if con_marca else ""
            # Aunque se haya perdido lo que esta compu dejó.
            sellado = antes or os.path.join(carpeta, nombre)
            if sellado in self.sellados and dentro and es_la_misma(self.casa / sellado, nueva, dentro):
                # Un Word no se escribe dos veces igual: otro junto al sellado diría lo mismo.
                como_esta = {"puesto": huella(self.casa / sellado), "copia": visto(self.casa / sellado), "por_dentro": dentro}
                self.ahora[sellado] = indice.sellada(sellado, {**entrada, **como_esta})
                return sellado
            if antes in self.cambiadas:
                self._apartar(antes, provisional)
            relativa = antes if antes and (self.casa / antes).is_file() and self._es_mio(antes) else None
            relativa = relativa or self._nombre(carpeta, nombre, nueva)
            destino = self.casa / relativa
            if destino.exists() and abierto(destino):
                raise PermissionError(errno.EACCES, "abierto")
            anotar_dejado(self.trabajo, nueva, como_se_guardo(provisional.read_bytes()) if con_marca else "")
            os.replace(provisional, destino)
        except OSError as error:
            if error.errno not in RETENIDO or not os.access(donde, os.W_OK):
                # No es que alguien lo tenga abierto: en esa carpeta no se puede escribir.
                raise
            self.abiertos.append(nombre)
            if antes:
                self.ahora[antes] = self.antes[antes]
            return antes
        finally:
            provisional.unlink(missing_ok=True)
        junto = {"papel": str(entrada["de"]), "archivo": os.path.basename(relativa)}
        # Se dice cuando queda ahí, y no cada vez que se pone al día. Junto a lo sellado, el otro sí es de esta compu.
        es_noticia = junto["archivo"] != nombre and relativa != antes and antes not in self.sellados
        if es_noticia and entrada["tipo"] == "papel" and junto not in self.juntos:
            self.juntos.append(junto)
        suya = {"puesto": nueva, "copia": visto(destino)}
        if con_marca:
            suya["por_dentro"] = dentro
        self.ahora[relativa] = indice.sellada(relativa, {**entrada, **suya})
        if apartada := self.antes.get(antes or "", {}).get("apartada"):
            self.ahora[relativa] = indice.sellada(relativa, {**self.ahora[relativa], "apartada": apartada})
        # Si algo corta lo que sigue, esto ya se sabe de quién es. Las fuentes son miles, y una sin anotar se reconoce por lo que dice.
        es_copia = entrada["tipo"] == "fuente" and "visto" in entrada
        if not es_copia or time.monotonic() > self._anotado + ENTRE_FUENTES:
            indice.guardar(self.trabajo, self.ejercicio, {**self.antes, **self.ahora})
            self._anotado = time.monotonic()
        return relativa

    def _la_cambiaron(self, relativa: str, origen: Path) -> bool:
        """La copia de un documento ya no dice lo que él. Con sólo abrirla y guardarla, sí lo dice."""
        ruta, una = self.casa / relativa, self.antes[relativa]
        if relativa in self.sellados or una.get("visto") != visto(origen) or not ruta.is_file():
            return False
        de = self._de_quien(relativa)
        if de == "sin_leer" or (de == "a_medias" and time.time() - ruta.stat().st_mtime < POR_LLEGAR):
            return False
        if de != "mio":
            bueno, hoy = origen.read_bytes(), ruta.read_bytes()
            try:
                if not ((dentro := por_dentro(bueno)) and dentro == por_dentro(hoy)) and en_que_cambio(ruta.suffix, bueno, hoy):
                    return True
            except Falla:
                return True
        if una.get("copia") != visto(ruta):
            self.antes[relativa] = indice.cambiada(relativa, una, {**una, "copia": visto(ruta)})
        return False

    def copiar(self, carpeta: str, origen: Path, entrada: dict[str, Any], nombre: str | None = None) -> str | None:
        def copia(destino: Path) -> None:
            shutil.copyfile(origen, destino)

        nombre = _que_viaje(nombre or origen.name)
        try:
            como_esta = visto(origen)
            antes = self._ya_estaba(carpeta, entrada) if entrada["tipo"] in ("fuente", "anexo") else None
            # Ya es de quien la cambió: la buena va junto, y a ella llevan las cifras.
            ajena = antes and self._la_cambiaron(antes, origen) and self.antes.pop(antes)
            relativa = self.dejar(carpeta, nombre, {**entrada, "visto": como_esta}, copia)
            if ajena and relativa and entrada["tipo"] == "anexo":
                # Lo que ahí corrigieron de una carta no se aprueba con su papel.
                self.otras.append({"papel": os.path.splitext(nombre)[0], "archivo": os.path.basename(str(antes))})
            elif ajena and relativa:
                self.juntos.append({"papel": nombre, "archivo": os.path.basename(relativa)})
            if visto(origen) == como_esta:
                return relativa
        except FileNotFoundError:
            pass
        except OSError:
            # Lo que alguien subió también puede estar en la nube sin bajar.
            if huella_si_se_lee(origen):
                raise
            self.sin_leer.append(origen.name)
            return None
        # Alguien lo estaba guardando: la siguiente vez se copia otra vez.
        self.cambiando.append(origen.name)
        return None

    # ---- Un papel con sus fuentes ----

    def _ligas(self, carpeta: str, fuentes: dict[str, str], antes: dict[str, Any]) -> dict[str, str]:
        """De cada documento, con qué se abre. Las que ya se sabían no se vuelven a preguntar."""
        sabidas = (antes.get("ligas") or {}) if antes.get("en") == self.en else {}
        ligas = {
            documento: (self.ahora[fuente] is self.antes.get(fuente) and sabidas.get(documento))
            or self.direcciones.desde(carpeta, fuente)
            for documento, fuente in fuentes.items()
        }
        self.pendientes += sum(url is None for url in ligas.values())
        return {documento: url for documento, url in ligas.items() if url}

    def copia(self, carpeta: str, papel: dict[str, Any], entrega: Path) -> Copia:
        """Dónde está o va a quedar."""
        entrada = {"tipo": "papel", "de": indice.quien(papel), "origen": None}
        antes = self._ya_estaba(carpeta, entrada)
        esta = antes and (self.casa / antes).is_file()
        relativa = antes if antes and esta else f"{carpeta}/{_sin_marca(entrega)}"
        return Copia(str(papel["rubro"]), str(papel["nombre"]), relativa, entrega)

    def _cruces(self, copia: Copia, antes: dict[str, Any]) -> dict[str, Any]:
        if copia.entrega.suffix.lower() not in CON_MARCA:
            return {}
        sigue = antes.get("en") == self.en and antes.get("visto") == visto(copia.entrega)
        return self.cruces.de(copia, antes.get("cruces") if sigue else None)

    def abre(self, carpeta: str, relativa: str) -> str | None:
        """Otro papel, desde esa carpeta. Su dirección en la nube se sabe hasta que está ahí."""
        if self.direcciones.de_aqui:
            return self.direcciones.desde(carpeta, relativa)
        ligas = (dicho.get(relativa, {}).get("liga") for dicho in (self.ahora, self.antes))
        return next(filter(None, ligas), None)

    def firmas(self, papel: dict[str, Any]) -> dict[str, str]:
        """Quién lo revisó y quién lo aprobó, con su día."""
        firmas = aprobaciones.quienes(self.trabajo, self.ejercicio, papel)
        dias = {titulo: dia(firma.get("fecha")) for titulo, firma in firmas.items()}
        return {
            titulo: con_iniciales(str(firma["quien"])) + (f", {cuando:%d/%m/%Y}" if (cuando := dias[titulo]) else "")
            for titulo, firma in firmas.items()
        }

    def _la_que_ya_habia(self, relativa: str, papel: dict[str, Any], entrega: Path) -> None:
        """
        La auditoría regresó de un respaldo, y lo que se aprobó después se aprueba otra vez: su copia ya está en el legajo, y la
        nueva va en su lugar. La que dice otra cosa se queda, porque puede ser la única; y la que lleva otra compu.
        """
        ruta = self.casa / relativa
        sabida = any(relativa in una for una in (self.antes, self.ahora, self.sellados))
        if papel["estado"] != "revisado" or sabida or not ruta.is_file() or relativa in de_las_demas(self.trabajo, self.ejercicio):
            return
        with suppress(Falla, OSError):
            firmas = las_que_tiene(ruta.read_bytes()) if ruta.suffix.lower() in CON_MARCA else {}
            if not dice_otra_cosa(ruta, {"firmas": firmas}, entrega):
                suya = {"tipo": "papel", "de": indice.quien(papel), "origen": None, "puesto": huella(ruta), "copia": visto(ruta)}
                self.antes[relativa] = indice.sellada(relativa, suya)

    def papel(self, carpeta: str, papel: dict[str, Any], entrega: Path, fuentes: dict[str, str]) -> None:
        entrada: dict[str, Any] = {"tipo": "papel", "de": indice.quien(papel), "origen": None}
        self._la_que_ya_habia(f"{carpeta}/{_sin_marca(entrega)}", papel, entrega)
        antes = self.antes.get(self._ya_estaba(carpeta, entrada) or "", {})
        cruces = self._cruces(self.copia(carpeta, papel, entrega), antes)
        ligas = self._ligas(carpeta, fuentes, antes) | {cita: uno["url"] for cita, uno in cruces.items() if uno["url"]}
        firmas = self.firmas(papel)
        entrada |= {"corrida": papel["corrida"], "visto": visto(entrega), "ligas": ligas, "cruces": cruces}
        entrada |= {"en": self.en, "derivado": {"forma": FORMA}, "firmas": firmas}
        con_marca = entrega.suffix.lower() in CON_MARCA
        marca = marca_para(self.trabajo, str(papel["corrida"]), entrega, antes) if con_marca else ""
        entrada |= {"marca": marca} if marca else {}
        sigue = lo_dicho.ya_leido(antes.get("dice")) if antes.get("visto") == entrada["visto"] else None
        entrada["dice"] = sigue or lo_dicho.leer(entrega)
        # Otra versión de un documento puede traer lo suyo en otro renglón.
        entrada["fuentes"] = {uno: self.ahora[suya]["puesto"][:12] for uno, suya in fuentes.items() if uno in ligas}

        def lugar_en(documento: str, lugar: str, cifra: float | None) -> str:
            return self.lugares.de(self.casa / fuentes[documento], lugar, cifra)

        def con_ligas(destino: Path) -> None:
            contenido = entrega.read_bytes()
            with suppress(Falla):  # Sin ligas ni firmas, pero igual al que se entregó.
                if ligas and con_marca:
                    contenido = poner_ligas(entrega, ligas, lugar_en)
                if con_marca:
                    contenido = marcar(firmar(contenido, firmas), marca)
            destino.write_bytes(contenido)

        if self.dejar(carpeta, _sin_marca(entrega), entrada, con_ligas) is None:
            return
        otra_forma = (antes.get("derivado") or entrada["derivado"]) != entrada["derivado"]
        if otra_forma and papel["estado"] == "revisado" and antes.get("visto") == entrada["visto"]:
            self.forma_nueva += 1

    def sus_anexos(self, carpeta: str, papel: dict[str, Any]) -> None:
        """Lo que entregó además se aprueba con él, y va a su lado."""
        for ruta in entregas.entregados(self.trabajo, papel["corrida"])[1:]:
            if entregas.hay_papel([ruta.name]):
                self.copiar(carpeta, ruta, {"tipo": "anexo", "de": indice.quien(papel), "origen": ruta.name}, _sin_marca(ruta))

    def lo_que_se_aprobo(self, carpeta: str, papel: dict[str, Any], entregado: dict[str, str]) -> None:
        """De un papel que alguien cambió después, la versión aprobada se queda; si no alcanzó a llegar, llega."""
        entrada: dict[str, Any] = {"tipo": "papel", "de": indice.quien(papel), "origen": None}
        relativa, suya = next(iter(entregado.items()))
        version = aprobados.version_aprobada(self.trabajo, str(papel["corrida"]), relativa, suya)
        antes = self._ya_estaba(carpeta, entrada)
        esta = antes and (self.casa / antes).is_file()
        cambio = version and antes and esta and antes not in self.sellados and self._de_quien(antes) in ("corregido", "ajeno")
        if version and antes and cambio and not abierto(self.casa / antes):
            self._apartar(antes, version)
            esta = False
        if version and not esta:
            nombre = Path(relativa)
            nombre = nombre.stem.removesuffix(entregas.MARCA) + nombre.suffix
            self.copiar(carpeta, version, {**entrada, "corrida": papel["corrida"]}, nombre)

    def sus_direcciones(self) -> None:
        """La de cada papel, para verlo en el navegador."""
        for relativa, una in list(self.ahora.items()):
            if una["tipo"] != "papel" or una.get("liga") or self.direcciones.de_aqui or self.direcciones.motivo:
                continue
            if liga := self.direcciones.web(relativa):
                self.ahora[relativa] = indice.cambiada(relativa, una, {**una, "liga": liga})
            else:
                self.pendientes += 1

    def _sin_cruzar(self) -> int:
        """Los cruces con un papel del legajo que todavía no lo abren."""
        suyos = (uno for una in self.ahora.values() for uno in una.get("cruces", {}).values())
        return sum(bool(uno["a"]) and not uno["url"] for uno in suyos)

    def _poner(self, papeles: list[Puesto]) -> None:
        self.cruces = Cruces(self.abre, [self.copia(*uno[:3]) for uno in papeles])
        for uno in papeles:
            if indice.quien(uno[1]) not in self.sin_abrir:
                self.papel(*uno)

    def _otra_vuelta(self, papeles: list[Puesto]) -> None:
        """Ya están todos: los que cruzan con uno nuevo llevan a él."""
        pendientes = self.pendientes
        # Primero lo de ahora: lo de otra carpeta del equipo también está anotado.
        self.antes = self.ahora | {r: una for r, una in self.antes.items() if r not in self.ahora}
        self.ahora = {relativa: una for relativa, una in self.ahora.items() if una["tipo"] != "papel"}
        self._poner(papeles)
        self.pendientes = pendientes + self._sin_cruzar()

    def _corrige(self, otra: Path, relativa: str) -> bool:
        """Es de la misma entrega, y dice algo que no dicen ni ella ni su copia, que además va firmada."""
        una = self.ahora[relativa]
        try:
            contenido = otra.read_bytes()
        except OSError:
            # Abierta en otro programa, o todavía en OneDrive: se mira en otra vuelta, y el legajo no la espera.
            return False
        entrega = entregas.papel_de(self.trabajo, una["corrida"])
        if not entrega or marca_de(contenido) != una["marca"]:
            return False
        with suppress(Falla, OSError):
            # También la que se aprobó en la compu de antes: ésa la firmó alguien, y no la corrigió.
            sin_nada = sin_firmar(marcar(contenido, ""), las_que_tiene(contenido))
            suyas = (entrega.read_bytes(), sin_nada), ((self.casa / relativa).read_bytes(), contenido)
            return all({*en_que_cambio(otra.suffix, buena, hoy)} - {"ligas"} for buena, hoy in suyas)
        return True

    @staticmethod
    def _es_de(ruta: Path, marca: str) -> bool:
        with suppress(OSError):
            return marca_de(ruta.read_bytes()) == marca
        return False

    def _anotadas(self) -> set[str]:
        return {lugar(relativa) for relativa in self.ahora}

    def _lugar(self, ruta: Path) -> str:
        return lugar(ruta.relative_to(self.casa).as_posix())

    def otras_versiones(self, dichas: set[tuple[str, str]]) -> None:
        """
        Lo que alguien corrigió en una copia mientras aquí se escribía queda con otro nombre, y no llega a su papel. Cada una se
        dice una vez; `dichas`, con la marca de su papel.
        """
        anotadas = self._anotadas()
        for relativa, una in list(self.ahora.items()):
            if not (marca := una.get("marca")):
                continue
            suya = self.casa / relativa.removeprefix(f"{POR_APROBAR}/")
            carpetas = suya.parent, self.casa / POR_APROBAR / suya.relative_to(self.casa).parent
            # Aquí todavía espera: la aprobó la compu de antes, después del respaldo del que regresó ésta.
            aprobada = suya if relativa.startswith(POR_APROBAR) and self._es_de(suya, marca) else None
            otras = [
                ruta.name
                for ruta in (ruta for carpeta in carpetas for ruta in sorted(carpeta.glob(f"*{suya.suffix}")))
                if lugar(ruta.name).startswith(lugar(suya.stem)) and f" ({CAMBIADO}" not in lugar(ruta.name)
                if self._lugar(ruta) not in anotadas and (ruta == aprobada or self._corrige(ruta, relativa))
            ]
            self.otras += [
                {"papel": str(una["de"]), "archivo": otra} | ({"aprobada": True} if aprobada and otra == aprobada.name else {})
                for otra in otras
                if (marca, otra) not in dichas
            ]
            if otras:
                self.ahora[relativa] = indice.cambiada(relativa, una, {**una, "otras": otras})

    # ---- Lo que ya no va ----

    def quitar_lo_que_paso(self, falta_un_papel: bool) -> None:
        """
        Lo que ya no está por aprobar. Lo aprobado se queda, y lo que cambió alguien también. Si al alcance le falta un papel que
        nadie sacó, todo: puede ser el suyo.
        """
        for relativa, una in self.antes.items():
            if relativa in self.ahora:
                continue
            # De lo que ya se aprobó y no tiene dónde quedar, ésta es la única copia del equipo.
            sin_otra = str(una["de"]) in (*self.sin_carpeta, *self.sin_abrir)
            # No se sabe cuáles cita el que no se deja abrir.
            la_cita = una["tipo"] == "fuente" and self.sin_abrir
            if falta_un_papel or sin_otra or la_cita or not relativa.startswith(f"{POR_APROBAR}/"):
                self.ahora[relativa] = una
                continue
            ruta = self.casa / relativa
            if ruta.is_file() and self._sin_leer(relativa):
                self.ahora[relativa] = una
                continue
            if ruta.is_file() and una["tipo"] == "papel" and self._de_quien(relativa) == "corregido":
                self._se_queda_fuera(relativa)
            if not ruta.is_file() or not self._es_mio(relativa):
                continue
            if abierto(ruta) or not self._quitar(ruta):
                self.ahora[relativa] = una
                self.abiertos.append(ruta.name)
        # El sincronizador puede regresar uno que ya se había quitado.
        dejado, anotadas = lo_dejado(self.trabajo), self._anotadas()
        for ruta in [*(self.casa / POR_APROBAR).glob("*/*")]:
            es_copia = ruta.suffix.lower() in CON_MARCA and self._lugar(ruta) not in anotadas
            if es_copia and ruta.is_file() and huella_si_se_lee(ruta) in dejado and not abierto(ruta):
                self._quitar(ruta)

    def _se_queda_fuera(self, relativa: str) -> None:
        """
        Una copia corregida que sigue abierta todavía puede volver a su entrega. Si ya hay otra versión del papel, se dice que
        no llegó; de la misma, lo dice `otras_versiones`.
        """
        una, ruta = self.antes[relativa], self.casa / relativa
        entrega = entregas.papel_de(self.trabajo, una.get("corrida"))
        if not entrega or any(otra.get("marca") == una.get("marca") for otra in self.ahora.values() if otra["tipo"] == "papel"):
            return
        if es_de_esta(una, entrega) and abierto(ruta):
            self.ahora[relativa] = una
            self.abiertos.append(ruta.name)
            return
        como_era = entregas.como_se_entrego(self.trabajo, una["corrida"], entrega.name)
        if dice_otra_cosa(ruta, una, como_era):
            self.otras.append({"papel": str(una["de"]), "archivo": ruta.name})

    def _quitar(self, ruta: Path) -> bool:
        """Con las carpetas que deja vacías. Lo que OneDrive está leyendo no se deja: contesta si se pudo."""
        try:
            ruta.unlink()
        except OSError:
            return False
        with suppress(OSError):
            for carpeta in ruta.parents:
                if carpeta == self.casa or any(carpeta.iterdir()):
                    break
                carpeta.rmdir()
        return True

    def _carpeta_de(self, rubro: str, nombre: str) -> str:
        """La que ya tiene, aunque al área se le cambie el nombre: en otra quedaría otra vez lo aprobado."""
        suya = indice.carpeta_del_rubro(rubro, nombre)
        papeles = (relativa for relativa, una in self.antes.items() if una["tipo"] == "papel" and str(una["de"]).endswith(f" ({rubro})"))
        ya = dict.fromkeys(relativa.removeprefix(f"{POR_APROBAR}/").partition("/")[0] for relativa in papeles)
        return suya if suya in ya else next((una for una in ya if (self.casa / una).is_dir()), suya)

    def lo_que_se_subio(self, rubros: dict[str, str]) -> None:
        """Lo que una persona subió para un rubro, junto a sus fuentes. `rubros`, la carpeta de cada uno."""
        equipo = self.casa.parent
        for relativa, uno in subidos.leer(self.trabajo, self.ejercicio).items():
            origen = Path(os.path.realpath(equipo / relativa))
            rubro = str(uno.get("rubro") or "")
            if rubro in rubros and origen.is_relative_to(os.path.realpath(equipo)) and origen.is_file():
                entrada = {"tipo": "adjunto", "de": str(uno.get("papel") or rubro), "origen": relativa}
                self.copiar(f"{rubros[rubro]}/{FUENTES}", origen, entrada)

    def _se_repuso(self, papel: dict[str, Any], entregado: dict[str, str]) -> bool:
        """Un aprobado que quedó dañado vuelve a ser lo que se aprobó. Si alguien ya lo había corregido, no: eso sólo está en su copia."""
        entrega, quien = entregas.papel_de(self.trabajo, papel.get("corrida")), indice.quien(papel)
        if not entrega or _como_abre(entrega) != "nunca" or abierto(entrega):
            return False
        anotadas = indice.comprobadas(self.trabajo, self.ejercicio).items()
        corregido = any(r.startswith(f"{POR_APROBAR}/") and (una["tipo"], una["de"]) == ("papel", quien) for r, una in anotadas)
        version = aprobados.version_aprobada(self.trabajo, str(papel["corrida"]), *next(iter(entregado.items())))
        if corregido or not version:
            return False
        entregas.copiar(entrega, ruta_aparte(self.trabajo, entrega.name))
        entregas.copiar(version, entrega)
        # Lo que alguien le cambió desde entonces ya no está en él: se dice.
        self.repuestos.append({"papel": quien, "aprobo": str((papel.get("aprobacion") or {}).get("quien") or "")})
        return True

    @de_una_pasada()
    def armar(self, ademas: "Ademas | None") -> dict[str, Any]:
        del_ano = avance.leer(self.trabajo, self.ejercicio)
        cambiados = aprobados.cambiados(self.trabajo, self.ejercicio, del_ano["papeles"])
        if [uno for uno in cambiados if self._se_repuso(**uno)]:
            cambiados = aprobados.cambiados(self.trabajo, self.ejercicio, del_ano["papeles"])
        for uno in cambiados:
            aprobados.como_listo(uno["papel"])
        # Lo demás lo pudo escribir el asistente: con eso se borraría un archivo de la gente.
        renombradas = regresar(self.casa, indice.comprobadas(self.trabajo, self.ejercicio))
        hechos = [papel for papel in del_ano["papeles"] if papel.get("estado") in ("listo", "revisado")]
        for papel in hechos:
            if papel["estado"] == "listo":
                recoger(self.trabajo, papel.get("corrida"))
        # También la del que se acaba de mandar corregir: quien lo pide suele haberle escrito antes.
        en_proceso = {indice.quien(papel) for papel in del_ano["papeles"]} - {indice.quien(papel) for papel in hechos}
        for relativa, una in indice.comprobadas(self.trabajo, self.ejercicio).items():
            if una["tipo"] == "papel" and una["de"] in en_proceso and relativa.startswith(f"{POR_APROBAR}/"):
                recoger(self.trabajo, una.get("corrida"))
        self.antes = indice.comprobadas(self.trabajo, self.ejercicio)
        recordar(self.trabajo, self.antes)
        dichas = {(str(una.get("marca")), otra) for una in self.antes.values() for otra in una.get("otras") or []}
        rubros = {str(uno["clave"]): self._carpeta_de(str(uno["clave"]), str(uno.get("nombre") or "")) for uno in del_ano["rubros"]}
        # Primero todas las fuentes: lo que va junto se pregunta una sola vez.
        papeles: list[Puesto] = []
        for papel in hechos:
            rubro = rubros.get(str(papel["rubro"])) or self._carpeta_de(str(papel["rubro"]), "")
            carpeta = rubro if papel["estado"] == "revisado" else f"{POR_APROBAR}/{rubro}"
            if entrega := entregas.papel_de(self.trabajo, papel.get("corrida")):
                if (como := _como_abre(entrega)) == "bien":
                    fuentes = sus_fuentes(self, carpeta, papel["corrida"])
                else:
                    fuentes = {}
                    self.sin_abrir.append(indice.quien(papel))
                    # Por el que ya no va a abrir no espera el legajo.
                    if como == "despues":
                        self.sin_leer.append(_sin_marca(entrega))
                papeles.append((carpeta, papel, entrega, fuentes))
        for uno in cambiados:
            rubro = str(uno["papel"]["rubro"])
            self.lo_que_se_aprobo(rubros.get(rubro) or self._carpeta_de(rubro, ""), **uno)
        self._poner(papeles)
        self.sus_direcciones()
        if self._sin_cruzar() and not self.direcciones.motivo:
            self._otra_vuelta(papeles)
        self.sus_direcciones()
        for carpeta, papel, *_ in papeles:
            self.sus_anexos(carpeta, papel)
        self.lo_que_se_subio(rubros)
        if ademas:
            ademas(self)
        self.quitar_lo_que_paso(bool(alcance.faltan(self.trabajo, self.ejercicio, del_ano["papeles"])))
        self.otras_versiones(dichas)
        al_entrar.poner(self, del_ano)
        self.exigir_equipo()
        indice.guardar(self.trabajo, self.ejercicio, self.ahora)
        motivo = self.direcciones.motivo
        return {
            "estado": "al_dia",
            "abiertos": self.abiertos,
            "cambiando": self.cambiando,
            "sin_leer": self.sin_leer,
            "sin_carpeta": self.sin_carpeta,
            "juntos": self.juntos,
            "repuestos": self.repuestos,
            "otras": self.otras,
            "sin_reescribir": self.sin_reescribir,
            "renombradas": renombradas,
            "ligas": {
                "pide": not self.direcciones.de_aqui,
                "pendientes": self.pendientes,
                "forma_nueva": self.forma_nueva,
                **({"motivo": motivo} if motivo else {}),
            },
            **({"por_crear": self.por_crear} if self.por_crear else {}),
        }


def _sin_marca(entrega: Path) -> str:
    return entrega.stem.removesuffix(entregas.MARCA) + entrega.suffix


def _que_viaje(nombre: str) -> str:
    """
    Hay nombres que acepta una Mac y no Windows ni OneDrive, como el de “Balanza 31/12/2026”: a las demás compus no llegaría. Uno que
    empieza con punto tampoco se sellaría.
    """
    return re.sub(r'[\\:*?"<>|\x00-\x1f]', "-", nombre).strip(" .") or "Documento"


# Lo que se escribe además de los papeles, cuando ya están.
Ademas = Callable[[Legajo], None]


def armar(
    trabajo: Path, ejercicio: str, sellados: Collection[str] = (), ademas: Ademas | None = None, al_cerrar: bool = False
) -> dict[str, Any]:
    casa = indice.casa(trabajo, ejercicio)
    if casa is None:
        return {"estado": "sin_equipo", "ligas": {"pide": True, "pendientes": 0, "motivo": "sin_carpeta"}}
    with que_siga(casa.parent) as exigir_equipo, candado_en(trabajo / "_control" / ".legajo", 0, OCUPADO):
        return Legajo(trabajo, ejercicio, casa, exigir_equipo, sellados, al_cerrar).armar(ademas)
