"""De dónde salió cada cifra de un papel: los documentos que cita, y su copia en esta compu."""

import os
import re
from collections.abc import Callable, Iterable, Iterator
from contextlib import contextmanager, suppress
from contextvars import ContextVar
from filecmp import cmp
from functools import cache, partial
from pathlib import Path
from typing import Any

from auditorias.copias import de_antes
from auditorias.copias.apartado import apartados
from cimientos.recorrer import recorrer_entera
from expediente import alta, avance, origenes, saldos, tomas
from expediente.citado import donde_estaba
from expediente.dias import dia, larga
from expediente.nombres import plano
from expediente.tiempos import en_texto, solo_cifras
from papeles.hechura import corridas, entregas
from papeles.hechura.renglones import cuando_lo_tomo

CONTEO = "conteo/"
VA_CON_EL = "Se entregó con el papel"
DE = {
    "cliente": "De la carpeta del cliente",
    "equipo": "De la carpeta del equipo",
    "legajo": "Del legajo del año pasado",
}


def _citados(papel: Path) -> list[tuple[str, str]]:
    """Cada documento con el lugar que se tomó de él, como los dicen la última hoja del papel o su última tabla."""
    if papel.suffix == ".docx":
        from cimientos.formato.citas_en_word import citado

        return [*citado(papel)[1].items()]
    if papel.suffix not in (".xlsx", ".xlsm"):
        return []
    from cimientos.formato.fuentes import documentos

    return list(documentos(papel).values())


def _casas(trabajo: Path, ejercicio: str) -> dict[str, str]:
    """Dónde está la copia de cada carpeta. Un año cerrado que se movió con sus copias sigue nombrando las de antes."""
    espejos = alta.del_ano(trabajo, ejercicio)["espejos"]

    def donde(de: str) -> str:
        dicha, junto = os.path.join(espejos[de], "archivos"), os.path.join(
            f"{trabajo} (espejos)", ejercicio, de, "archivos"
        )
        return junto if dicha != junto and os.path.isdir(junto) and not os.path.isdir(dicha) else dicha

    return {de: donde(de) for de in filter(espejos.get, DE)}


def lo_posterior(trabajo: Path, ejercicio: str) -> dict[str, str]:
    """La copia de lo que la empresa ya dio para el año que sigue: mientras se cierra éste, ahí está lo que pasó después."""
    sigue = str(int(ejercicio) + 1) if ejercicio.isdigit() else ""
    casa = _casas(trabajo, sigue).get("cliente")
    return {f"cliente de {sigue}": casa} if casa else {}


def la_copia(trabajo: Path, ejercicio: str, lugar: str) -> Path:
    """La de un documento que está en `cliente/Bancos/Estado de cuenta.pdf`."""
    de, _, relativa = lugar.partition("/")
    return Path((_casas(trabajo, ejercicio) | lo_posterior(trabajo, ejercicio)).get(de, ""), relativa)


def _de_donde(de: str) -> str:
    return DE.get(de, f"De la carpeta del {de}")


_recorridas: ContextVar[dict[Any, Any]] = ContextVar("recorridas")


@contextmanager
def de_una_pasada() -> Iterator[None]:
    """Para quien pregunta por muchos papeles: las copias, con sus miles de facturas, se recorren una vez y no una por cada uno."""
    antes = _recorridas.set({})
    try:
        yield
    finally:
        _recorridas.reset(antes)


def _copias(casas: dict[str, str]) -> dict[str, list[tuple[str, str]]]:
    """Por el nombre de cada archivo copiado, de qué carpeta es y dónde quedó su copia."""
    sabidas, cuales = _recorridas.get({}), tuple(casas.items())
    if cuales not in sabidas:
        sabidas[cuales] = _recorrer(casas)
    return sabidas[cuales]


def _recorrer(casas: dict[str, str]) -> dict[str, list[tuple[str, str]]]:
    halladas: dict[str, list[tuple[str, str]]] = {}
    for de, casa in casas.items():
        for carpeta, carpetas, archivos in recorrer_entera(casa):
            carpetas.sort()
            donde = os.path.relpath(carpeta, casa)
            for archivo in sorted(archivos):
                suya = _de_donde(de)
                dicho = suya if donde == "." else f"{suya}, en “{donde}”"
                halladas.setdefault(plano(archivo), []).append((dicho, os.path.join(carpeta, archivo)))
    return halladas


def _suyas(copias: dict[str, list[tuple[str, str]]], documento: str) -> list[tuple[str, str]]:
    """Con su carpeta (`Enero/Estado de cuenta.pdf`) es uno solo, aunque varios se llamen igual."""
    dicho = plano(documento.replace("\\", "/").strip("/"))
    iguales = copias.get(dicho.rpartition("/")[2], [])
    return [una for una in iguales if plano(una[1].replace(os.sep, "/")).endswith(f"/{dicho}")]


def _como_es(ruta: str) -> tuple[int, int] | None:
    with suppress(OSError):
        datos = os.stat(ruta)
        return datos.st_size, datos.st_mtime_ns
    return None


def _es_el_mismo(una: str, otra: str) -> bool:
    with suppress(OSError):
        return cmp(una, otra, shallow=False)
    return False


def _sin_respaldos(suyas: list[tuple[str, str]]) -> list[tuple[str, str]]:
    """El que está igual en varias carpetas, como en un respaldo, es un solo documento."""
    distintas: list[tuple[str, str]] = []
    for una in suyas:
        if not any(_es_el_mismo(una[1], otra[1]) for otra in distintas):
            distintas.append(una)
    return distintas


def _antes_de_cambiar(casa: str, suya: str | Path, hecho: str) -> tuple[str, Path] | None:
    """La primera versión que se apartó de ese lugar desde entonces, y cuándo."""
    retirados = Path(casa).parent / "_control" / "retirados"
    veces = sorted(os.listdir(retirados)) if retirados.is_dir() else []
    return next(
        (
            (vez, retirados / vez / suya)
            for vez in veces
            if solo_cifras(vez) >= hecho and (retirados / vez / suya).is_file()
        ),
        None,
    )


def _los_que_habia(
    casas: dict[str, str], suyas: list[tuple[str, str]], estaba: list[Path], hecho: str
) -> list[tuple[str, str]]:
    """De varios que se llaman igual, los que no llegaron después de hacerse el papel; si no se sabe, todos."""

    def llego_despues(ruta: str) -> bool:
        casa = next(una for una in casas.values() if ruta.startswith(una + os.sep))
        como = _como_es(ruta)
        es_nuevo = como is not None and solo_cifras(en_texto(como[1] / 1e9)) > hecho
        # El que ya estaba y cambió es otro caso.
        return es_nuevo and not _antes_de_cambiar(casa, os.path.relpath(ruta, casa), hecho)

    # La fecha de un documento no dice cuándo llegó: antes vale dónde estaba cuando se leyó el papel.
    suyas = [una for una in suyas if Path(una[1]) in estaba] or suyas
    return [una for una in suyas if hecho and not llego_despues(una[1])] or suyas


def _donde_estan(
    trabajo: Path, ejercicio: str, documentos: Iterable[str], *, con_lo_posterior: bool = False, corrida: str = ""
) -> dict[str, list[tuple[str, str]]]:
    """
    De cada documento, sus copias; con la `corrida` de un papel, las que él pudo leer. El que se cita con su carpeta se halla aunque
    a ella le cambien el nombre.
    """
    casas = _casas(trabajo, ejercicio) | lo_posterior(trabajo, ejercicio)
    estaban = donde_estaba(trabajo, ejercicio, corrida) if corrida else {}

    def las_de(copias: dict[str, list[tuple[str, str]]], documento: str) -> list[tuple[str, str]]:
        suyas = _suyas(copias, documento)
        if corrida and len(suyas) > 1:
            estaba = [la_copia(trabajo, ejercicio, lugar) for lugar in estaban.get(documento, ())]
            suyas = _los_que_habia(casas, suyas, estaba, cuando_lo_leyo(trabajo, corrida, documento))
        # Después: el que llegó igual al que leyó no ocupa su lugar.
        return _sin_respaldos(suyas)

    copias = _copias(_casas(trabajo, ejercicio))
    estan = {documento: las_de(copias, documento) for documento in documentos}
    con_carpeta = {uno: plano(uno.replace("\\", "/").strip("/")) for uno, suyas in estan.items() if not suyas}
    faltan = {uno: dicho for uno, dicho in con_carpeta.items() if "/" in dicho}
    for casa in _casas(trabajo, ejercicio).values() if faltan else ():
        for ruta, _ in apartados(Path(casa).parent / "_control" / "retirados"):
            era = plano(ruta.replace(os.sep, "/"))
            for documento, dicho in faltan.items():
                if not estan[documento] and era.endswith(f"/{dicho}"):
                    iguales = [
                        una for una in copias.get(dicho.rpartition("/")[2], []) if _como_es(una[1]) == _como_es(ruta)
                    ]
                    estan[documento] = iguales if len(iguales) == 1 else []
    if con_lo_posterior and not all(estan.values()):
        despues = _copias(lo_posterior(trabajo, ejercicio))
        estan = {documento: suyas or las_de(despues, documento) for documento, suyas in estan.items()}
    return estan


def _retirados(casas: dict[str, str]) -> dict[str, Path]:
    """Donde cada copia guarda lo que apartó, por cómo se dice de dónde es."""
    return {_de_donde(de): Path(casa).parent / "_control" / "retirados" for de, casa in casas.items()}


def _apartadas(retirados: dict[str, Path], desde: str = "") -> dict[str, list[tuple[str, str]]]:
    """Lo que ya no está en las copias, por su nombre: de dónde era y cuándo se apartó. Basta lo último que se apartó."""
    halladas: dict[str, list[tuple[str, str]]] = {}
    for de, casa in retirados.items():
        suyas: dict[str, list[tuple[str, str]]] = {}
        for ruta, cuando in apartados(casa):
            if solo_cifras(Path(ruta).relative_to(casa).parts[0]) >= desde:
                suyas.setdefault(plano(os.path.basename(ruta)), [(f"{de}: se apartó {cuando} y ya no se usa", ruta)])
        for nombre, una in suyas.items():
            halladas.setdefault(nombre, []).extend(una)
    return halladas


def _ya_no_esta(trabajo: Path, ejercicio: str, documento: str) -> str:
    """De lo que se borró por ser de otro cliente, de dónde era; de lo demás no se sabe."""
    for de, casa in _casas(trabajo, ejercicio).items():
        if cuando := de_antes.borrado(Path(casa).parent / "_control", documento):
            return f"{DE[de]}: era de otro cliente, y se borró {cuando}"
    return ""


def por_aclarar(
    trabajo: Path, ejercicio: str, papel: str, documentos: Iterable[str]
) -> tuple[list[str], list[str], list[str]]:
    """
    De lo que cita un papel: lo que no está en las copias, aquello de lo que hay varios con ese nombre, y lo que nadie ha dicho
    de dónde viene. Lo del año pasado es evidencia sólo de sus saldos iniciales.
    """
    de_antes = saldos.SE_LLAMA in plano(papel)
    estan = en_las_copias(trabajo, ejercicio, documentos)
    dichos = origenes.leer(trabajo, ejercicio)
    sin_origen = [
        uno
        for uno, lugares in estan.items()
        if len(lugares) == 1 and (de_antes or not lugares[0].startswith("legajo/")) and lugares[0] not in dichos
        if not lugares[0].startswith(CONTEO)
    ]
    return (
        [uno for uno, lugares in estan.items() if not lugares],
        [uno for uno, lugares in estan.items() if len(lugares) > 1],
        sin_origen,
    )


def en_las_copias(
    trabajo: Path, ejercicio: str, documentos: Iterable[str], *, con_lo_posterior: bool = True, corrida: str = ""
) -> dict[str, list[str]]:
    """
    De cada documento, dónde está: `cliente/Bancos/Estado de cuenta.pdf`. Vacío, no está en las copias. Lo que contó el despacho
    tampoco, y está: `conteo/Almacén general`. `corrida`, la del papel que los cita.
    """
    casas = _casas(trabajo, ejercicio) | lo_posterior(trabajo, ejercicio)

    def lugar(ruta: str) -> str:
        de, casa = next((de, casa) for de, casa in casas.items() if ruta.startswith(casa + os.sep))
        return f"{de}/{os.path.relpath(ruta, casa).replace(os.sep, '/')}"

    estan = _donde_estan(trabajo, ejercicio, documentos, con_lo_posterior=con_lo_posterior, corrida=corrida)
    return {
        uno: [lugar(ruta) for _, ruta in suyas]
        or [f"{CONTEO}{una['titulo']}" for una in tomas.en_que_se_apoya(trabajo, ejercicio, [uno])]
        for uno, suyas in estan.items()
    }


def lo_dio_la_empresa(trabajo: Path, ejercicio: str, lugar: str) -> bool:
    """Está en su carpeta, y no hay uno igual entre lo que reúne el equipo."""
    if not lugar.startswith("cliente"):
        return False
    suya = la_copia(trabajo, ejercicio, lugar)
    del_equipo = _copias({de: casa for de, casa in _casas(trabajo, ejercicio).items() if de == "equipo"})
    return not any(_es_el_mismo(str(suya), ruta) for _, ruta in del_equipo.get(plano(suya.name), ()))


def su_copia(trabajo: Path, ejercicio: str, documento: str) -> Path | None:
    """La de ese documento, si hay una sola que se llame así."""
    suyas = sus_copias(trabajo, ejercicio, documento)
    return suyas[0] if len(suyas) == 1 else None


def sus_copias(trabajo: Path, ejercicio: str, documento: str) -> list[Path]:
    return [Path(ruta) for _, ruta in _donde_estan(trabajo, ejercicio, [documento])[documento]]


# “Balanza.xlsx, cuenta 1102”, como se dice en una frase.
_JUNTOS = re.compile(
    r"(?P<documento>.+?\.(?:xls[xm]?|pdf|docx?|csv|txt|xml|jpe?g|png))(?:\s*[,;:#]\s*(?P<lugar>.*))?",
    re.IGNORECASE | re.DOTALL,
)


def _de_un_papel(documento: str, papeles: Callable[[], list[str]]) -> str:
    """
    “Papel Sumaria de efectivo”, de `Sumaria de efectivo (AGENTE).xlsx`; vacío, si es un documento. `papeles`, los del alcance: el
    archivo de “Ventas: corte” no lleva sus dos puntos, y el de “Aceros, S.A.” no es un archivo por traer un punto.
    """
    nombre, dicho = Path(documento).stem, plano(documento)
    if nombre.endswith(entregas.MARCA):
        nombre = nombre.removesuffix(entregas.MARCA)
        return f"Papel {next((uno for uno in papeles() if entregas.nombre_de_archivo(uno) == nombre), nombre)}"
    es_uno = dicho.startswith("papel ") and any(f"{dicho},".startswith(f"papel {plano(uno)},") for uno in papeles())
    return documento if es_uno or re.match(r"(?:papel|materialidad) [^.]+$", dicho) else ""


def como_se_citan(trabajo: Path, ejercicio: str, dicho: Any) -> Any:
    """
    Lo que escribió el asistente, con cada `documento` por su nombre aunque haya dado su ruta; si hay varios iguales, con su
    carpeta. Otro papel y la materialidad no son documentos: con sus palabras se vigila que sigan iguales.
    """

    @cache
    def copias() -> dict[str, list[tuple[str, str]]]:
        return _copias(_casas(trabajo, ejercicio))

    @cache
    def despues() -> dict[str, list[tuple[str, str]]]:
        return _copias(lo_posterior(trabajo, ejercicio))

    @cache
    def papeles() -> list[str]:
        return [str(uno.get("nombre", "")) for uno in avance.leer(trabajo, ejercicio)["papeles"]]

    def cita(documento: str) -> str:
        suyas = _suyas(copias(), documento) if re.search(r"[/\\]", documento) else []
        if not suyas and re.search(r"[/\\]", documento) and len(suyas := _suyas(despues(), documento)) == 1:
            ruta, (casa,) = Path(suyas[0][1]), lo_posterior(trabajo, ejercicio).values()
            solo = len(despues()[plano(ruta.name)]) == 1 and plano(ruta.name) not in copias()
            # En éste puede haber otro que se llama igual, en la misma carpeta: `2027/cliente/archivos/Balanza.xlsx`.
            return ruta.name if solo else ruta.relative_to(Path(casa).parents[2]).as_posix()
        if len(suyas) != 1:
            return documento
        ruta = suyas[0][1]
        nombre = os.path.basename(ruta)
        casa = next(una for una in _casas(trabajo, ejercicio).values() if ruta.startswith(una + os.sep))
        return nombre if len(copias()[plano(nombre)]) == 1 else os.path.relpath(ruta, casa).replace(os.sep, "/")

    def ver(uno: Any) -> Any:
        if isinstance(uno, list):
            return [*map(ver, uno)]
        if not isinstance(uno, dict):
            return uno
        if isinstance(suya := uno.get("fuente"), str):
            uno = {**uno, "fuente": {"lugar": suya}}
        if not uno.get("documento") and (juntos := _JUNTOS.fullmatch(str(uno.get("lugar") or ""))):
            uno = juntos.groupdict("")
        if papel := _de_un_papel(str(uno.get("documento") or ""), papeles):
            return {"lugar": ", ".join(filter(None, (papel, uno.get("lugar"))))}
        return {
            campo: cita(valor) if campo == "documento" and isinstance(valor, str) else ver(valor)
            for campo, valor in uno.items()
        }

    return ver(dicho)


def los_que_nombra(trabajo: Path, ejercicio: str, texto: str) -> list[tuple[str, str]]:
    """
    De los documentos copiados, los que ese texto llama por su nombre: de dónde son y su copia. De varios que se llaman igual no
    se sabe cuál es.
    """
    dicho = plano(texto)
    return [
        suyas[0]
        for nombre, suyas in _copias(_casas(trabajo, ejercicio)).items()
        if len(suyas) == 1
        and "." in nombre
        and nombre in dicho
        and re.search(rf"(?<!\w){re.escape(nombre)}(?!\w)", dicho)
    ]


def con_su_norma_revisada(trabajo: Path, ejercicio: str, pendiente: Any) -> Any:
    """Uno del asistente: si la norma que dice haber leído no se pudo leer así, queda por verificar y con su razón."""
    from fuentes.leyes.citada import por_verificar

    suyo = pendiente.get("fundamento") if isinstance(pendiente, dict) else None
    if not isinstance(suyo, dict) or not suyo.get("leido"):
        return pendiente
    razon = por_verificar(
        str(suyo.get("cita")), str(suyo["leido"]), ejercicio, partial(los_que_nombra, trabajo, ejercicio)
    )
    return {**pendiente, "fundamento": {**suyo, "leido": None, "razon": razon}} if razon else pendiente


def citados(papel: Path) -> list[str]:
    """Los documentos que cita, por su nombre."""
    return list(dict.fromkeys(documento for documento, _ in _citados(papel)))


def solo_junta_papeles(papel: Path) -> bool:
    """Un memorándum que sólo cita otros papeles: lo que lo sostiene está en ellos."""
    if papel.suffix != ".docx":
        return False
    from cimientos.formato.citas_en_word import citado

    papeles, documentos = citado(papel)
    return bool(papeles) and not documentos


def cuando_lo_leyo(trabajo: Path, corrida: str, documento: str) -> str:
    """Para compararlo con cuándo cambió, en puras cifras."""
    estado, suyo = corridas.leer(trabajo, corrida), plano(documento)
    papel = entregas.papel_de(trabajo, corrida) if estado.get("corrige") else None
    return solo_cifras(
        cuando_lo_tomo(trabajo, corrida, papel, lambda cita: suyo in plano(cita), "fin") if papel else estado.get("fin")
    )


def fuentes(trabajo: Path, corrida: str) -> list[dict[str, Any]]:
    """
    `{archivo, de, lugar, ruta}`; sin `ruta`, su copia no está en esta compu. Un papel cita por nombre: si hay
    varios archivos con el mismo, van todos, cada uno con su carpeta. De uno que se apartó lo dice, y todavía se abre.
    """
    papel = entregas.papel_de(trabajo, corrida)
    citados = _citados(papel) if papel else []
    if not citados:
        return []
    estado = corridas.leer(trabajo, corrida)
    ejercicio = str(estado.get("ejercicio") or "")
    estan = _donde_estan(
        trabajo, ejercicio, [archivo for archivo, _ in citados], con_lo_posterior=True, corrida=corrida
    )
    propios, despues = _retirados(_casas(trabajo, ejercicio)), lo_posterior(trabajo, ejercicio)

    # Cada año, el cliente le pone los mismos nombres a sus documentos: el que se quitó de éste no es el del que sigue.
    adentro = tuple(casa + os.sep for casa in despues.values())
    del_que_sigue = {archivo: suyas for archivo, suyas in estan.items() if suyas and suyas[0][1].startswith(adentro)}
    for archivo, suyas in del_que_sigue.items():
        if hecho := cuando_lo_leyo(trabajo, corrida, archivo):
            eran = _suyas(_apartadas(propios, hecho), archivo)
            if eran and not any(_es_el_mismo(era, ruta) for _, era in eran for _, ruta in suyas):
                estan[archivo] = eran

    van_con_el = [trabajo / uno for uno in entregas.su_apoyo(trabajo, corrida) if (trabajo / uno).is_file()]
    for archivo, suyas in estan.items():
        suyo = next((uno for uno in van_con_el if plano(uno.name) == plano(Path(archivo).name)), None)
        if suyo and not suyas:
            estan[archivo] = [(VA_CON_EL, str(suyo))]

    del_sat = {"Del SAT": Path(f"{trabajo} (espejos)", ejercicio, "sat", "retirados")}
    for retirados in (propios | del_sat, _retirados(despues)):
        apartadas = {} if all(estan.values()) else _apartadas(retirados)
        estan = {archivo: suyas or _suyas(apartadas, archivo) for archivo, suyas in estan.items()}
    return [
        {"archivo": archivo, "de": de, "lugar": lugar, "ruta": ruta}
        for archivo, lugar in citados
        for de, ruta in estan[archivo] or [(_ya_no_esta(trabajo, ejercicio, archivo), None)]
    ]


def con_lo_que_cambio(trabajo: Path, corrida: str, suyas: list[dict[str, Any]]) -> list[dict[str, Any]]:
    """
    Las `fuentes` de un papel para quien lo revisa: junto a la que cambió después de hacerlo, como estaba. Con la de hoy, una
    cifra bien tomada parecería un error.
    """
    return [una for versiones in _versiones(trabajo, corrida, suyas) for una in versiones]


def _versiones(trabajo: Path, corrida: str, suyas: list[dict[str, Any]]) -> list[list[dict[str, Any]]]:
    """De cada fuente, la de hoy y, si cambió, como estaba."""
    if not suyas:
        return []
    estado = corridas.leer(trabajo, corrida)
    ejercicio = str(estado.get("ejercicio") or "")
    casas = _casas(trabajo, ejercicio) | lo_posterior(trabajo, ejercicio)

    def como_estaba(ruta: str, donde: str, hecho: str) -> Iterator[dict[str, str]]:
        """La de hoy está en `ruta`; la que leyó estaba en `donde`, o ahí se apartó."""
        for casa in casas.values() if hecho else ():
            retirados = Path(casa).parent / "_control" / "retirados"
            apartada = donde.startswith(f"{retirados}{os.sep}")
            if apartada or donde.startswith(casa + os.sep):
                suya = Path(*Path(donde).relative_to(retirados).parts[1:]) if apartada else os.path.relpath(donde, casa)
                vez, estaba = _antes_de_cambiar(casa, suya, hecho) or ("", Path())
                if (cambio := dia(vez)) and not _es_el_mismo(str(estaba), ruta):
                    yield {"de": f"Como estaba al hacer este papel: cambió el {larga(cambio)}", "ruta": str(estaba)}

    @cache
    def quitadas(hecho: str) -> dict[str, list[tuple[str, str]]]:
        return _apartadas(_retirados(casas), hecho)

    def en_otra_carpeta(suya: dict[str, Any], hecho: str) -> str:
        """La que se quitó después de hacerlo, si la de hoy es más nueva que el papel: la corrigieron y la dejaron en otro lado."""
        como = _como_es(suya["ruta"] or "")
        solo = sum(una["archivo"] == suya["archivo"] for una in suyas) == 1
        if not (como and solo and hecho and solo_cifras(en_texto(como[1] / 1e9)) > hecho):
            return ""
        eran = _suyas(quitadas(hecho), suya["archivo"])
        return eran[0][1] if len(eran) == 1 else ""

    def versiones(suya: dict[str, Any]) -> list[dict[str, Any]]:
        ruta, hecho = suya["ruta"] or "", cuando_lo_leyo(trabajo, corrida, suya["archivo"])
        antes = [*como_estaba(ruta, ruta, hecho)] or [*como_estaba(ruta, en_otra_carpeta(suya, hecho), hecho)]
        return [suya, *({**suya, **otra} for otra in antes)]

    return [*map(versiones, suyas)]


def como_se_leyeron(trabajo: Path, corrida: str) -> list[dict[str, Any]]:
    """Las `fuentes` que lo sostienen: de la que cambió después de hacerlo, `ruta` es como estaba, y `hoy`, la nueva."""
    versiones = _versiones(trabajo, corrida, fuentes(trabajo, corrida))
    return [{**hoy, "ruta": antes[0]["ruta"], "hoy": hoy["ruta"]} if antes else hoy for hoy, *antes in versiones]
