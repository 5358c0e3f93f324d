"""Lo que había en el legajo cuando se cerró, con la huella de cada archivo, y lo que cambió después.

    {"2026": {"archivos": {"500 EFECTIVO/Bancos.xlsx": "9f…"}, "sin_aprobar": [{"rubro": "500", "papel": "Arqueo"}],
              "fechado": "2027-03-28", "empresa": "Comercial del Añil, S.A. de C.V.",
              "despues": [{"archivo": …, "que": "cambio", "huella": "4c…", "visto": "2027-06-02T18:00:00.000Z", "cambio": "X1"}]}}

`despues` dice cada diferencia que se ha visto, y el cambio que estaba abierto; sin él, nadie dijo por qué; `por_escribir`, que
falta decirlo en el legajo. `vistos` es cómo estaba en su disco cada archivo la última vez que se leyó y era el sellado.
`por_dentro`, de los de Office, la huella de lo que traen: SharePoint les cambia la otra al recibirlos, también a los que se
escribieron al cerrar. `en_otra`, que lo vigila otra compu, y cuál; `no_se_oye`, desde cuándo parece que ésa ya no lo revisa;
`siguio`, cuándo lo siguió ésta, como se lee en `relevo.py`; `desde`, que de antes no se sabe si algo cambió.
"""

import json
import os
import re
from collections.abc import Callable, Collection, Iterable, Iterator, Mapping
from contextlib import suppress
from functools import cache
from hashlib import sha256
from pathlib import Path
from typing import Any
from unicodedata import normalize

from cimientos.de_nadie import es_de_nadie
from equipo.entre_compus.papeles import las_demas, sus_papeles
from expediente import alcance, avance
from expediente.ajeno import DE_VAREMO
from expediente.de_la_aplicacion import DeLaAplicacion
from expediente.dias import por_mes
from expediente.legajo import cambios, por_copiar
from expediente.nombres import plano
from expediente.tiempos import ahora
from firma.caso import Caso
from fuentes.ligas import indice
from papeles.hechura.entregas import nombre_de_archivo

CAMBIOS = "Cambios después del cierre.docx"
# Lo que distingue a una diferencia de otra.
LLAVE = ("archivo", "que", "huella")
OTRA_VERSION = re.compile(r" \(1\)$|-(?=.)| ?\((?=[^()]*conflict)", re.IGNORECASE)
"""Donde empieza lo que un sincronizador le agrega al nombre: «Bancos-PC de Ana.xlsx», «Bancos (1).xlsx»."""


def _sano(dato: dict[str, Any]) -> bool:
    suyos = [uno for campo, uno in dato.items() if campo != "sello"]
    return all(isinstance(uno, dict) and isinstance(uno.get("archivos"), dict) for uno in suyos)


SELLADO = DeLaAplicacion("legajo_cerrado.json", {}, _sano, ajeno=DE_VAREMO)


def es_lo_que_se_sello(suyo: dict[str, Any], huella: str) -> bool:
    """Al cerrarlo. De dos compus que lo cerraron sin verse vale el de una, y el de la otra no es el que se vigila."""
    return bool(suyo.get("desde")) or huella_del_cierre(suyo["archivos"]) == huella


def del_ano(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """None si se cerró en otra compu, y aquí todavía no se sabe qué se selló: lo de ésta no se le pone encima."""
    if suyo := SELLADO.leer(trabajo).get(ejercicio):
        huella = avance.leer(trabajo, ejercicio)["legajo"].get("huella")
        return suyo if not huella or es_lo_que_se_sello(suyo, huella) else None
    return None


def archivos(casa: Path) -> Iterator[tuple[str, Path]]:
    """
    Los del legajo, en su orden. No son parte de él lo que sigue por aprobar, lo que alguien le cambió a uno aprobado ni lo
    que deja un programa abierto. Falla con OSError si una carpeta no se deja leer: no es que le falte lo que tiene.
    """

    def falla(error: OSError) -> None:
        raise error

    todos = (Path(carpeta, nombre) for carpeta, _, nombres in os.walk(casa, onerror=falla) for nombre in nombres)
    for ruta in sorted(todos, key=lambda una: (len(una.relative_to(casa).parts) > 1, una.parent, por_mes(una.name))):
        partes = ruta.relative_to(casa).parts
        de_paso = any(parte.startswith(".") for parte in partes) or es_de_nadie(ruta.name)
        sin_aprobar = partes[0] == indice.POR_APROBAR or f" ({indice.CAMBIADO}" in indice.lugar(ruta.name)
        if ruta.is_file() and not ruta.is_symlink() and not sin_aprobar and not de_paso:
            yield normalize("NFC", "/".join(partes)), ruta


def apartadas(casa: Path, sellados: Collection[str]) -> list[str]:
    """Las copias que quedan sin sellar con lo que alguien le cambió o le marcó a un papel."""
    marcas = [f" ({por}" for por in (indice.CAMBIADO, indice.VERSION_ANTERIOR)]
    suyas = (ruta for ruta in casa.rglob("*") if any(marca in indice.lugar(ruta.name) for marca in marcas))
    dichas = (
        normalize("NFC", ruta.relative_to(casa).as_posix())
        for ruta in suyas
        if ruta.is_file() and not es_de_nadie(ruta.name)
    )
    return sorted(una.rpartition("/")[2] for una in dichas if una not in sellados)


def sobra(ruta: Path) -> bool:
    """
    La segunda versión que deja OneDrive cuando dos compus escriben a la vez el índice o un documento del cierre, si nadie la
    completó. Lo que dice está en la buena. La de los cambios, siempre: tampoco la buena se vigila.
    """
    from firma.cierre.dejado import sin_completar
    from fuentes.ligas import en_excel

    buenas = [ruta.with_name(ruta.stem[: corte.start()] + ruta.suffix) for corte in OTRA_VERSION.finditer(ruta.stem)]
    es_de_los_cambios = any(normalize("NFC", una.name) == CAMBIOS for una in buenas)
    return en_excel.sobra(ruta) or es_de_los_cambios or (any(una.is_file() for una in buenas) and sin_completar(ruta))


def por_sellar(del_legajo: Iterable[tuple[str, Path]], *, menos: str) -> dict[str, Path]:
    """De sus `archivos`, sin lo que sobra ni `menos`, que la aplicación escribe aparte."""
    return {relativa: ruta for relativa, ruta in del_legajo if relativa != menos and not sobra(ruta)}


def como_estan(rutas: dict[str, Path]) -> tuple[dict[str, str], dict[str, str]]:
    """La huella de cada uno y, de los de Office, la de lo que traen."""
    estan = {relativa: indice.huella(ruta) for relativa, ruta in rutas.items()}
    return estan, {relativa: trae for relativa, ruta in rutas.items() if (trae := lo_que_trae(ruta))}


def huella_del_cierre(sellados: dict[str, str]) -> str:
    """La que se anota al cerrarlo: con ella cualquier compu sabe si eso fue lo que se selló."""
    return sha256(json.dumps(sellados, sort_keys=True).encode()).hexdigest()


def con_el_nombre_sellado(sellados: Collection[str], casa: Path) -> Iterator[tuple[str, Path]]:
    """Los del legajo. A lo sellado le pudieron cambiar las mayúsculas: es el mismo."""
    como = {indice.lugar(una): una for una in sellados}
    for relativa, ruta in archivos(casa):
        yield relativa if relativa in sellados else como.get(indice.lugar(relativa), relativa), ruta


def lo_que_trae(ruta: Path) -> str:
    """Vacía si no es de Office, o no se deja abrir."""
    from cimientos.formato.partes import por_dentro
    from fuentes.ligas.de_quien import CON_MARCA

    with suppress(OSError):
        return por_dentro(ruta.read_bytes()) if ruta.suffix.lower() in CON_MARCA else ""
    return ""


def lo_sellado(suyo: Mapping[str, Any]) -> dict[str, str]:
    """Lo que se vigila. Entre lo que se selló puede haber algo que dejó el sistema, que lo cambia y lo quita cuando quiere."""
    return {relativa: huella for relativa, huella in suyo["archivos"].items() if not es_de_nadie(Path(relativa).name)}


def es_el_sellado(suyo: dict[str, Any], relativa: str, ruta: Path, huella: str) -> bool:
    """`huella` es la de hoy."""
    traia = (suyo.get("por_dentro") or {}).get(relativa)
    return suyo["archivos"].get(relativa) == huella or bool(traia and traia == lo_que_trae(ruta))


def _diferencia(suyo: dict[str, Any], relativa: str, ruta: Path, huella: str) -> dict[str, str]:
    """La que ya se vio sigue siendo ésa, con su razón, si trae lo mismo."""
    trae = lo_que_trae(ruta)
    iguales = (
        una["huella"]
        for una in suyo.get("despues") or []
        if trae and (una["archivo"], una.get("trae")) == (relativa, trae)
    )
    que = "cambio" if relativa in suyo["archivos"] else "nuevo"
    return {"archivo": relativa, "que": que, "huella": next(iguales, huella), **({"trae": trae} if trae else {})}


def _visto(ruta: Path) -> list[int]:
    """Si algo de esto no cambió, no se lee otra vez: puede estar sólo en la nube."""
    datos = ruta.stat()
    return [datos.st_size, datos.st_mtime_ns, datos.st_ctime_ns]


def en_curso(legajo: Mapping[str, Any]) -> set[str]:
    """Los cambios que se le están haciendo: abiertos, o que todavía no llegan enteros."""
    return {uno["id"] for uno in cambios(legajo) if not uno.get("copiado")}


def llegaron(suyo: dict[str, Any], en_curso: Collection[str] = ()) -> set[str]:
    """Lo que se agregó con un cambio ya terminado: tampoco se borra. El índice lo escribe Varemo otra vez con cada cosa que llega."""
    from fuentes.ligas.en_excel import se_llama_asi

    despues = suyo.get("despues") or []
    # Lo que alguien puso y quitó antes de terminarlo no hace falta.
    quedaron = {una["archivo"] for una in despues if una.get("sigue")}
    con_razon = (
        una for una in despues if una["que"] == "nuevo" and una.get("cambio") and una["cambio"] not in en_curso
    )
    return {
        una["archivo"] for una in con_razon if una["archivo"] in quedaron and not se_llama_asi(Path(una["archivo"]))
    }


def _diferencias(
    suyo: dict[str, Any], casa: Path, en_curso: Collection[str], repuesto: Callable[[str, Path], bool]
) -> tuple[list[dict[str, str]], dict[str, list[int]]]:
    """
    Lo que no está como se selló y, de lo demás, cómo se vio. `en_curso`: los cambios que se le están haciendo; `repuesto`: si
    nadie lo cambió, y ya volvió a estar como se selló.
    """
    sellados, vistos = suyo["archivos"], suyo.get("vistos") or {}
    if not casa.is_dir():
        # Se dice la carpeta, y no cada archivo.
        return [{"archivo": casa.name, "que": "falta", "huella": ""}], vistos
    iguales, distintas, sin_leer, estan = {}, [], set(), set()
    for relativa, ruta in con_el_nombre_sellado(sellados, casa):
        estan.add(indice.lugar(relativa))
        como_esta = _visto(ruta)
        if relativa in sellados and vistos.get(relativa) == como_esta:
            iguales[relativa] = como_esta
        elif relativa != CAMBIOS and (relativa in sellados or not sobra(ruta)):
            huella = indice.huella_si_se_lee(ruta)
            if not huella:
                sin_leer.add(relativa)
            elif es_el_sellado(suyo, relativa, ruta, huella):
                iguales[relativa] = como_esta
            elif not repuesto(relativa, ruta):
                distintas.append(_diferencia(suyo, relativa, ruta, huella))
    # De lo que hoy no se deja leer vale lo último que se supo.
    distintas += [
        {c: una[c] for c in LLAVE} for una in suyo.get("despues") or [] if una["sigue"] and una["archivo"] in sin_leer
    ]
    faltan = {una for una in {*lo_sellado(suyo), *llegaron(suyo, en_curso)} if indice.lugar(una) not in estan}
    return [*distintas, *({"archivo": una, "que": "falta", "huella": ""} for una in sorted(faltan))], iguales


def con_su_razon(suyo: dict[str, Any], casa: Path) -> dict[str, bool]:
    """Los archivos que se agregaron con un cambio; de cada uno, si sigue como llegó."""
    dichos = [una for una in suyo.get("despues") or [] if una["que"] == "nuevo" and una.get("cambio")]
    estan = dict(archivos(casa)) if dichos else {}

    def sigue(una: dict[str, Any], ruta: Path) -> bool:
        return indice.huella_si_se_lee(ruta) == una["huella"] or bool(
            una.get("trae") and una["trae"] == lo_que_trae(ruta)
        )

    return {
        archivo: any(una["archivo"] == archivo and sigue(una, ruta) for una in dichos)
        for archivo, ruta in estan.items()
        if archivo in {una["archivo"] for una in dichos}
    }


def sin_razon(trabajo: Path, ejercicio: str) -> dict[str, str]:
    """
    Los archivos que hoy no están como se sellaron, y nadie dijo por qué; de cada uno, qué le pasó. Lo dice la compu que lo
    vigila.
    """
    suyo = del_ano(trabajo, ejercicio) or {}
    despues = [] if suyo.get("en_otra") else suyo.get("despues") or []
    return {una["archivo"]: una["que"] for una in despues if una.get("sigue") and not una.get("cambio")}


def _de_las_demas(otras: list[dict[str, Any]]) -> Iterator[tuple[str, dict[str, Any], list[str]]]:
    """De cada papel que llevan las demás compus, cuál es, su copia y dónde está lo que va con ella: sus fuentes y sus anexos."""
    for papel, _ in sus_papeles(otras):
        fuentes = [str(una["legajo"]) for una in papel.get("fuentes") or [] if una.get("legajo")]
        yield alcance.cual(papel), papel.get("copia") or {}, [*fuentes, *map(str, papel.get("anexos") or [])]


def otra_fecha(trabajo: Path, ejercicio: str) -> str | None:
    """
    La del informe con que se cerró, si después llegó otra: la corrigió alguien cuya compu todavía no sabía que ya se cerraba. Con
    un cambio ya queda dicho por qué.
    """
    legajo = avance.leer(trabajo, ejercicio)["legajo"]
    fechado = legajo.get("fechado") or {}
    corregido = fechado.get("corregido") or {}
    if not corregido or any(uno.get("fecha", "") > corregido["fecha"] for uno in cambios(legajo)):
        return None
    # Donde no se cerró sólo se sabe que se corrigió después.
    decia = corregido["decia"] if corregido["fecha"] > legajo.get("cerrado", "") else fechado["fecha"]
    suya = (del_ano(trabajo, ejercicio) or {}).get("fechado") or decia
    return str(suya) if suya != fechado["fecha"] else None


def como_quedo(caso: Caso) -> dict[str, list[str]]:
    """
    Lo que cambió sin que nadie dijera por qué (de eso, lo que no se selló está en `agregados`) y, aparte, los papeles aprobados que no
    se sellaron: su compu no tenía internet, o estaba apagada, cuando se cerró en otra.
    """

    def agregados(cambios: Mapping[str, str]) -> list[str]:
        return [archivo for archivo, que in cambios.items() if que == "nuevo"]

    cambiados = sin_razon(caso.trabajo, caso.ejercicio)
    # Lo revisa una sola compu.
    for otra in caso.las_demas:
        cambiados |= otra.get("cambio_sin_razon") or {}
    if por_copiar(caso.avance["legajo"]):
        # Con un cambio, apenas van a llegar.
        return {"cambiados": [*cambiados], "agregados": agregados(cambiados), "sin_entrar": []}
    entradas = indice.leer(caso.trabajo, caso.ejercicio)
    # Si se perdió lo que esta compu dejó en el legajo, lo que entró lo dice lo que se selló.
    sellados = () if entradas else (del_ano(caso.trabajo, caso.ejercicio) or {}).get("archivos", ())
    alla = {cual: (str(copia.get("lugar") or ""), fuentes) for cual, copia, fuentes in _de_las_demas(caso.las_demas)}

    def de_aqui(papel: dict[str, Any]) -> tuple[str, list[str]]:
        """Sus fuentes son las que esta compu agregó junto a su copia."""
        suyo = str(papel["rubro"]), nombre_de_archivo(papel["nombre"])
        suyas = (r for r in sellados if (r.partition(" ")[0], Path(r).stem) == suyo)
        copia = next(iter(indice.de_su_entrega(entradas, papel)), next(suyas, ""))
        junto = f"{os.path.dirname(copia)}/{indice.FUENTES}"
        fuentes = (
            r for r, que in cambiados.items() if que == "nuevo" and r in entradas and os.path.dirname(r) == junto
        )
        return copia, [*fuentes, *indice.sus_anexos(entradas, papel)]

    sin_entrar, tarde = [], set[str]()
    for papel in caso.papeles_de_todas:
        copia, fuentes = alla.get(alcance.cual(papel), ("", [])) if papel.get("va_en_otra") else de_aqui(papel)
        sellada = copia and not copia.startswith(f"{indice.POR_APROBAR}/") and cambiados.get(copia) != "nuevo"
        if papel.get("estado") == "revisado" and not sellada:
            sin_entrar.append(str(papel["nombre"]))
            tarde.update([copia, *fuentes])
    quedan = {uno: que for uno, que in cambiados.items() if uno not in tarde}
    return {"cambiados": [*quedan], "agregados": agregados(quedan), "sin_entrar": sin_entrar}


def revisar(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Lo que hoy no está como se selló. Lo que vuelve a estar como estaba ya no cuenta, y queda dicho que pasó."""
    from firma.legajo import reponer
    from fuentes.ligas.en_excel import sin_tocar

    suyo, casa = del_ano(trabajo, ejercicio), indice.casa(trabajo, ejercicio)
    if not suyo or not casa or suyo.get("en_otra"):
        return []
    legajo = avance.leer(trabajo, ejercicio)["legajo"]

    dichas = suyo.get("despues") or []
    llegados = {una.get("trae") for una in dichas if una["que"] == "nuevo"}
    # Lo que alguien ya dijo por qué cambió se queda así.
    con_su_cambio = {
        una["archivo"] for una in dichas if una["que"] == "cambio" and una.get("sigue") and una.get("cambio")
    }
    papeles = list[str]()

    def como_se_sello(relativa: str) -> reponer.Sellada:
        return suyo["archivos"].get(relativa), (suyo.get("por_dentro") or {}).get(relativa)

    def repuesto(relativa: str, ruta: Path) -> bool:
        """El índice que llegó con un cambio está en lugar del sellado porque alguien lo puso ahí: puede ser el único."""
        suya = trabajo, ejercicio, relativa, ruta, como_se_sello(relativa)
        if relativa in suyo["archivos"] and relativa not in con_su_cambio and reponer.reponer_papel(*suya):
            papeles.append(relativa)
            return True
        return lo_que_trae(ruta) not in llegados and reponer.reponer(*suya)

    hoy, vistos = _diferencias(suyo, casa, en_curso(legajo), repuesto)
    if papeles:
        # Junto a cada uno quedó lo que tenía encima: también se dice.
        hoy, vistos = _diferencias(suyo, casa, en_curso(legajo), repuesto)
    # Sin la carpeta del equipo no se sabe: OneDrive puede estar cerrado, o irse mientras se leía.
    if not casa.parent.is_dir():
        return []
    reponer.guardar_si_faltan(trabajo, ejercicio, {relativa: casa / relativa for relativa in vistos}, como_se_sello)
    cambio = por_copiar(legajo) or {}
    por = {"cambio": cambio["id"]} if cambio else {}
    alla = por_copiar(legajo, de_otra=True) or {}
    por_alla = {"cambio": alla["id"]} if alla else {}
    pedidos = {uno["id"]: uno for uno in cambios(legajo)}

    def cual(una: dict[str, Any]) -> tuple[str, ...]:
        return tuple(str(una.get(campo)) for campo in LLAVE)

    ultimo = next(reversed(cambios(legajo)), None)

    def del_ultimo(una: dict[str, Any]) -> dict[str, Any]:
        """El índice que otra compu puso al día con un cambio llega cuando aquí ya se terminó: lo escribió Varemo, y nadie lo tocó."""
        if not ultimo or una["que"] != "nuevo" or "/" in una["archivo"] or not sin_tocar(casa / una["archivo"]):
            return {}
        return {"cambio": ultimo["id"]}

    de_otras = [*_de_las_demas(las_demas(trabajo, ejercicio))] if por else []
    nuevos = {uno for _, copia, fuentes in de_otras for uno in (copia.get("lugar"), *fuentes)}
    aprobados = {
        (copia.get("lugar"), copia[cual])
        for _, copia, _ in de_otras
        for cual in ("sha256", "por_dentro")
        if copia.get(cual)
    }

    def es_de_otra(una: dict[str, Any]) -> bool:
        aprobado = any((una["archivo"], una.get(cual)) in aprobados for cual in ("huella", "trae"))
        return una["archivo"] in nuevos if una["que"] == "nuevo" else aprobado

    # En el legajo hay miles, y cada uno se busca en lo que dice cada cambio.
    @cache
    def se_llaman() -> set[str]:
        return {plano(Path(uno).name) for uno in (*suyo["archivos"], *(una["archivo"] for una in suyo["despues"]))}

    @cache
    def los_que_nombra(que: str) -> set[str]:
        """«12.pdf» no nombra a «2.pdf», ni «Segunda carta.pdf» a «Carta.pdf»."""
        dicho = plano(que)
        podrian = sorted((uno for uno in se_llaman() if uno in dicho), key=len, reverse=True)
        return {*re.findall(rf"(?<!\w)(?:{'|'.join(map(re.escape, podrian))})(?!\w)", dicho)}

    def lo_nombra(una: dict[str, Any]) -> dict[str, Any]:
        """Lo que ya había cambiado sin razón, y alguien abrió un cambio para darla: en él leyó cómo se llama."""
        nombre = plano(Path(una["archivo"]).name)
        despues = (uno for uno in pedidos.values() if (uno.get("desde") or uno["fecha"]) > una["visto"])
        return next(({"cambio": uno["id"]} for uno in despues if nombre in los_que_nombra(uno["que"])), {})

    def su_razon(una: dict[str, Any]) -> dict[str, Any]:
        """
        El archivo que cambió otra compu pudo llegar antes que su razón. La de un papel que ahí se aprobó sin saber que ya se
        cerraba se da después.
        """
        if dicha := lo_nombra(una):
            return dicha
        if es_de_otra(una):
            return por_alla
        return por if una["visto"] >= cambio.get("fecha", "") else {}

    def tomo_la_de_aqui(una: dict[str, Any]) -> bool:
        """Lo de otra compu llegó antes que su cambio, con otro abierto aquí a la vez."""
        este = pedidos.get(una["cambio"])
        a_la_vez = este and not este.get("de_otra") and alla.get("de_otra") and alla["fecha"] < este.get("hasta", "~")
        return bool(a_la_vez) and es_de_otra(una)

    sabidas = {
        cual(una): una
        if una.get("cambio") and not tomo_la_de_aqui(una)
        else {**una, **(su_razon(una) or del_ultimo(una))}
        for una in suyo.get("despues") or []
        if not es_de_nadie(Path(una["archivo"]).name)
    }
    nuevas = [
        {**una, "visto": ahora(), **((por_alla if es_de_otra(una) else por) or del_ultimo(una))}
        for una in hoy
        if cual(una) not in sabidas
    ]
    siguen = {cual(una) for una in hoy}
    despues = [{**una, "sigue": cual(una) in siguen} for una in (*sabidas.values(), *nuevas)]
    if (despues, vistos) != (suyo.get("despues", []), suyo.get("vistos")):
        with SELLADO.cambiar(trabajo) as dato:
            if despues != suyo.get("despues", []):
                dato[ejercicio]["por_escribir"] = True
            dato[ejercicio].update(despues=despues, vistos=vistos)
    return [una for una in despues if una["sigue"]]
