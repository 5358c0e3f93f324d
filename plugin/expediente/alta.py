"""El alta de una auditoría: de qué empresa es, sus ejercicios y sus carpetas. Sólo aquí se escribe."""

import os
import re
from collections.abc import Callable, Iterable, Iterator, Mapping
from contextlib import contextmanager, suppress
from contextvars import ContextVar
from hashlib import sha256
from pathlib import Path
from typing import Any, NotRequired

from cimientos.carpetas.alcance import DE_SERVIDOR, se_alcanza
from cimientos.forma import Forma, completar, sin_que_falte
from expediente import Falla, juntas, sellos
from expediente.ajeno import DE_VAREMO
from expediente.archivos import SIN_LUGAR, leer_json
from expediente.de_la_aplicacion import DeLaAplicacion
from expediente.junto_a_la_llave import es_un_alta
from expediente.nombres import con_siglas, plano
from expediente.tiempos import ahora
from expediente.vedado import adentro, al_dia, lugares, parejo

LLENO = "El disco de esa carpeta está lleno: libera espacio e inténtalo otra vez."
SIN_SU_DISCO = "No se alcanza la carpeta donde ya se trabaja esta empresa: conecta su disco e inténtalo otra vez."
SIN_ESCRIBIR = "Esta compu no deja que Varemo escriba en la carpeta donde ya se trabaja esta empresa: dale permiso e inténtalo otra vez."
SIN_PERMISO = "Esta compu no deja que Varemo lea esa carpeta: dale permiso o elige otra."
SIN_ALCANCE = (
    "Varemo no alcanza esa carpeta, porque está en un servidor de la red o en un disco que no es de esta compu: "
    "elige una de esta compu o de tu OneDrive."
)
NO_ES = "Esta carpeta no es de una auditoría: le falta su alta."
# Lo que dice en cuál auditoría y en cuál de sus ejercicios se pidió algo: «su carpeta//2026».
EN = "VAREMO_EN"
_PEDIDO: ContextVar[tuple[str, str] | None] = ContextVar("_PEDIDO", default=None)
SIN_EJERCICIO = "A esta auditoría le falta su ejercicio: revísala en su alta."
CAMPOS = ("empresa", "identidad", "ejercicio", "cliente", "equipo", "legajo", "trabajo")
AJENAS = ("cliente", "equipo", "legajo")
OBLIGATORIOS = ("empresa", "ejercicio", "cliente", "equipo")
RESERVADOS = {"CON", "PRN", "AUX", "NUL"} | {p + n for p in ("COM", "LPT") for n in "123456789¹²³"}


class SocioQueFirma(Forma, closed=True):
    """Quien firma un ejercicio, o lo firmaba."""

    persona_id: NotRequired[str]
    nombre: NotRequired[str]
    puso: NotRequired[str]
    desde: NotRequired[str]
    hasta: NotRequired[str]
    """Cuándo se puso al que sigue."""
    razon: NotRequired[str]
    firmaron: NotRequired[list["SocioQueFirma"]]
    """Los de antes, para las demás compus."""


class Ejercicio(Forma, closed=True):
    desde: NotRequired[str]
    carpetas: dict[str, str]
    espejos: dict[str, str]
    """Dónde está la copia de cada una."""
    socio_firma: NotRequired[SocioQueFirma]
    firmaron: NotRequired[list[SocioQueFirma]]
    """Los de antes."""
    legajo_de: NotRequired[str]
    """Su nombre en la carpeta de su legajo, si otra empresa usa la misma del equipo."""
    legajo_ejercicio: NotRequired[str]
    tamano: NotRequired[dict[str, str]]


class Alta(Forma, closed=True):
    empresa: str
    identidad: NotRequired[str]
    """El nombre permanente."""
    ejercicios: dict[str, Ejercicio]
    fuera: NotRequired[dict[str, Ejercicio]]
    """Los que alguien quitó de la lista de su compu. Sus archivos siguen ahí."""
    prueba: NotRequired[bool]
    ejemplo: NotRequired[bool]
    copia_socio: NotRequired[bool]
    """Sólo dice que no sale."""
    se_llamo: NotRequired[list[str]]
    nombre_desde: NotRequired[str]
    nombre_de: NotRequired[str | None]
    """Quien se lo cambió."""
    en_las_demas: NotRequired[dict[str, str]]
    """Cómo la nombra su ficha en las demás compus."""
    entidad: NotRequired[str]
    despacho: NotRequired[dict[str, Any]]
    sello: NotRequired[dict[str, Any]]
    registro: NotRequired[str]


def _cuentan(trabajo: Path, alta: dict[str, Any]) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    """El socio que firma un año es el que puso una persona."""
    con_socio = [(cual, uno) for cual, uno in alta.get("ejercicios", {}).items() if uno.get("socio_firma")]
    suyos = sellos.el_de_cada(trabajo, "poner_socio", lambda que: que["ejercicio"]) if con_socio else None
    if suyos is None:
        return
    for cual, uno in con_socio:
        socio = suyos[cual]["que"]["socio"] if cual in suyos else None
        if socio and uno["socio_firma"].get("persona_id") == socio["id"]:
            yield uno, {**uno, "socio_firma": {**uno["socio_firma"], "nombre": socio["nombre"]}}
        else:
            yield uno, {campo: valor for campo, valor in uno.items() if campo != "socio_firma"}


ALTA = DeLaAplicacion("alta.json", {}, es_un_alta, _cuentan, ajeno=DE_VAREMO)


def _completa(escrita: Any) -> Alta:
    for suyo in escrita.setdefault("ejercicios", {}).values():
        completar(suyo, "carpetas", "espejos")
    return escrita


def leer(trabajo: Path) -> Alta:
    if not ALTA.hay(trabajo):
        raise Falla(NO_ES)
    return _completa(ALTA.leer(trabajo))


def de_ese_ano(suya: Alta, ejercicio: str) -> Ejercicio:
    """Lo que dice de ese año; vacío si no lo lleva."""
    return suya["ejercicios"].get(ejercicio) or Ejercicio(carpetas={}, espejos={})


def del_ano(trabajo: Path, ejercicio: str) -> Ejercicio:
    return de_ese_ano(leer(trabajo), ejercicio)


def de_antes(suya: Mapping[str, Any]) -> list[str]:
    """Los nombres que ya no tiene; al final, el último."""
    dichos = suya.get("se_llamo")
    return [uno for uno in dichos if uno and isinstance(uno, str)] if isinstance(dichos, list) else []


def nombres(suya: Mapping[str, Any]) -> list[str]:
    """Cómo se ha llamado la empresa, primero el permanente: sus documentos pueden decir cualquiera."""
    dichos = [suya.get("identidad"), *de_antes(suya), suya.get("empresa")]
    return list(dict.fromkeys(uno for uno in dichos if uno and isinstance(uno, str)))


def anos(trabajo: Path) -> list[str]:
    """Los ejercicios que lleva, sin comprobar quién firma cada uno; ninguno, si es la de prueba o la de ejemplo."""
    if not ALTA.hay(trabajo):
        raise Falla(NO_ES)
    suya = ALTA.como_esta(trabajo)
    return [] if suya.get("prueba") else sorted(suya["ejercicios"])


def dicho_del_ano(trabajo: Path, ejercicio: Any) -> str:
    """Lo que sigue a lo que se le dice al asistente de algo decidido. Vacío si sólo lleva un ejercicio.

    Se pudo decidir mientras se veía otro, también uno ya cerrado, y el asistente trabaja en el que se ve.
    """
    if not ejercicio or len(anos(trabajo)) < 2:
        return ""
    return f" Es del ejercicio {ejercicio}, y lo que corras por esta respuesta también (--ejercicio {ejercicio})."


@contextmanager
def cambiar(trabajo: Path) -> Iterator[Alta]:
    """Para lo que otros anotan en el alta: quién firma, si manda copia, cómo se llama."""
    leer(trabajo)
    with ALTA.cambiar(trabajo) as escrita, sin_que_falte([escrita], "ejercicios"):
        with sin_que_falte(escrita["ejercicios"].values(), "carpetas", "espejos"):
            alta: Any = escrita
            yield alta


def auditoria_de(carpeta: Path) -> Path:
    """
    La auditoría en la que está esa carpeta, que puede ser una de sus subcarpetas. Una sesión corre sus comandos en sus
    borradores: ahí, la suya.
    """
    carpeta = carpeta.absolute()
    suya = os.environ.get("VAREMO_TRABAJO")
    for trabajo in (carpeta, *carpeta.parents, *([Path(suya)] if suya else [])):
        if ALTA.hay(trabajo):
            return trabajo
    raise Falla(NO_ES)


def abiertos(trabajo: Path) -> list[str]:
    """Los ejercicios en que todavía se trabaja, del más viejo al más nuevo."""
    from expediente import avance

    suyos = sorted(leer(trabajo)["ejercicios"])
    if not suyos:
        raise Falla(SIN_EJERCICIO)
    if len(suyos) < 2:
        return suyos
    cerrados = avance.cerrados(trabajo)
    return [uno for uno in suyos if uno not in cerrados]


@contextmanager
def en_el_ano(trabajo: Path, ejercicio: str) -> Iterator[None]:
    """Lo que se haga aquí adentro en esa auditoría es de ese ejercicio, si no dice otro."""
    antes = _PEDIDO.set((os.path.realpath(trabajo), ejercicio))
    try:
        yield
    finally:
        _PEDIDO.reset(antes)


def en_cada_ano(trabajo: Path) -> Iterator[str]:
    """Cada ejercicio abierto, para lo que corre solo: mientras se ve uno, lo que no diga cuál es de ése."""
    for ejercicio in abiertos(trabajo):
        with en_el_ano(trabajo, ejercicio):
            yield ejercicio


def el_pedido(trabajo: Path) -> str | None:
    """El que dijo quien pidió lo que se está haciendo; el de otra auditoría no dice nada de ésta."""
    carpeta, ejercicio = _PEDIDO.get() or ("", "")
    if not ejercicio:
        carpeta, _, ejercicio = os.environ.get(EN, "").rpartition("//")
    es_esta = carpeta and Path(os.path.realpath(carpeta)).is_relative_to(os.path.realpath(trabajo))
    return ejercicio if es_esta else None


def _lo_de_antes(suyos: Mapping[str, Ejercicio], siguen: list[str]) -> str:
    """Quien empezó algo cuando sólo había un año no sabe de cuál es, y a un agente nadie se lo contesta."""
    *antes, nuevo = sorted(siguen, key=lambda uno: suyos[uno].get("desde") or "")
    desde = suyos[nuevo].get("desde")
    if len(antes) != 1 or not desde:
        return ""
    return f" Lo que te hayan encargado antes de que se abriera el {nuevo} ({desde}) es del {antes[0]}."


def ejercicio_actual(trabajo: Path, pedido: str | None = None) -> str:
    """El que se pidió; si nadie dijo cuál, el que sigue abierto. Con dos abiertos no se adivina."""
    suyos = leer(trabajo)["ejercicios"]
    pedido = pedido or el_pedido(trabajo)
    if pedido and pedido not in suyos:
        raise Falla(
            f"Esta auditoría no lleva el ejercicio {pedido}: se abre con “Nueva auditoría”, con el mismo nombre de la empresa."
        )
    if not suyos:
        raise Falla(SIN_EJERCICIO)
    if pedido or len(suyos) == 1:
        return pedido or next(iter(suyos))
    siguen = abiertos(trabajo)
    if len(siguen) > 1:
        cuales = f"Esta auditoría tiene abiertos {' y '.join(siguen)}: di de cuál es (--ejercicio)."
        raise Falla(f"{cuales}{_lo_de_antes(suyos, siguen)}", por="falta_ejercicio")
    return siguen[0] if siguen else max(suyos)


def ano_a_la_vista(trabajo: Path) -> str:
    """Dónde se pregunta lo que es de toda la auditoría: en el que se ve o, si nadie lo dijo, en el más nuevo que sigue abierto."""
    return el_pedido(trabajo) or next(reversed(abiertos(trabajo)), None) or ejercicio_actual(trabajo)


def vedadas(trabajo: Path) -> list[str]:
    """Las carpetas ajenas, que el asistente no lee: trabaja con sus copias."""
    suya = leer(trabajo)
    ejercicios = [*suya["ejercicios"].values(), *suya.get("fuera", {}).values()]
    carpetas = (carpeta for uno in ejercicios for carpeta in uno["carpetas"].values())
    return list(dict.fromkeys(filter(None, carpetas)))


_NO_VA_EN_UNA_CARPETA = re.compile(r"[/\\:]")


def carpeta_de(empresa: str) -> str:
    """El nombre de su carpeta: el de la empresa, sin lo que Windows no acepta en una."""
    nombre = (
        re.sub(r'[*?"<>|]', "", _NO_VA_EN_UNA_CARPETA.sub("-", empresa)).strip(" .")[:80].rstrip(" .") or "Auditoría"
    )
    return f"_{nombre}" if nombre.split(".")[0].strip().upper() in RESERVADOS else nombre


def nombre_del_legajo(ejercicio: str, suyo: Mapping[str, Any]) -> str:
    """En la carpeta del equipo; la aplicación lo llama igual (`app/cimientos/nucleo/comun/altas.ts`). `suyo`: lo que el alta dice del año."""
    return " ".join(filter(None, ["Legajo", ejercicio, suyo.get("legajo_de"), "(Varemo)"]))


def falla_del_nombre(empresa: str) -> str | None:
    """Por qué una auditoría no se puede llamar así; el vacío se revisa aparte."""
    return "El nombre no puede pasar de 200 letras." if len(empresa) > 200 else None


def _una_adentro_de_otra(una: str, otra: str) -> bool:
    a, b = Path(una).resolve(), Path(otra).resolve()
    return a.is_relative_to(b) or b.is_relative_to(a)


def es_de_una_auditoria(carpeta: str) -> bool:
    """Si ahí trabaja Varemo alguna auditoría: en ella, adentro o más arriba."""
    try:
        auditorias = al_dia()["auditorias"]
    except FileNotFoundError:
        auditorias = []  # Esta compu todavía no tiene ninguna.
    # De las conocidas sólo se compara el nombre: su disco puede no contestar.
    conocidas = [parejo(ruta) for una in auditorias for ruta in una["propias"]]
    if any(adentro(una, otra) or adentro(otra, una) for una in lugares(carpeta) for otra in conocidas):
        return True
    # Una que esta compu no tiene en su lista, o sus copias.
    for arriba in (Path(carpeta), *Path(carpeta).parents):
        if any(ALTA.hay(Path(str(arriba).removesuffix(fin))) for fin in ("", " (espejos)")):
            return True
    return False


def _falla_de_la_carpeta(carpeta: str) -> str | None:
    try:
        os.scandir(carpeta).close()
    except PermissionError:
        return SIN_PERMISO
    except NotADirectoryError:
        return "Eso no es una carpeta: elige la carpeta donde está."
    except OSError:
        return "Esa carpeta ya no está: elígela otra vez." if se_alcanza(carpeta) else SIN_ALCANCE
    if es_de_una_auditoria(carpeta):
        return "En esa carpeta trabaja Varemo una auditoría: elige la carpeta original."
    return None


def _anterior(trabajo: str) -> Alta | None:
    """El alta que ya hay en esa carpeta de trabajo; falla si está pero no se entiende."""
    alta = leer_json(ALTA.ruta(Path(trabajo)))
    if ALTA.hay(Path(trabajo)) and not es_un_alta(alta):
        raise Falla("El alta que ya hay en esa carpeta no se puede leer: elige otra.")
    return None if alta is None else _completa(alta)


def _es_la_misma(una: str, otra: str) -> bool:
    """«Sol/Luna» no es «Sol-Luna», aunque a sus carpetas les toque el mismo nombre."""
    se_cambia = [_NO_VA_EN_UNA_CARPETA.findall(nombre) for nombre in (una, otra)]
    return con_siglas(una) == con_siglas(otra) and (
        se_cambia[0] == se_cambia[1] or carpeta_de(una).lower() != carpeta_de(otra).lower()
    )


def _de_la_misma_empresa(alta: Alta, trabajo: str, empresa: str, identidad: str | None) -> bool:
    """Otro tipo de sociedad ya es otra empresa: sus papeles nunca se juntan."""
    suyos = nombres(alta)
    if not suyos:
        # Una que no dice de quién es lleva el nombre de su carpeta.
        return con_siglas(identidad or empresa) == con_siglas(Path(trabajo).name)
    # El permanente distingue a dos que se llaman igual.
    if identidad:
        return _es_la_misma(identidad, suyos[0])
    return any(_es_la_misma(empresa, uno) for uno in suyos)


def _su_lugar(casa: Path, empresa: str, identidad: str | None) -> Path:
    """
    Donde trabaja, si no se escoge otro. A dos empresas de nombre largo que sólo cambian al final, como los fideicomisos de un
    banco, les toca la misma carpeta: la segunda va en una junto a ella.
    """
    suya = casa / carpeta_de(empresa)
    for n in range(2, 100):
        try:
            alta = _anterior(str(suya))
        except Falla:
            break  # Al revisarla se dice.
        if alta is None or _de_la_misma_empresa(alta, str(suya), empresa, identidad):
            break
        suya = casa / f"{carpeta_de(empresa)} ({n})"
    return suya


def _revisar_el_trabajo(datos: dict[str, Any], identidad: str | None) -> str | None:
    """Lo que conviene saber de su carpeta de trabajo; falla si no puede ser ésa."""
    trabajo = datos["trabajo"]
    if trabajo.startswith(DE_SERVIDOR):
        raise Falla(SIN_ALCANCE)
    if any(datos[campo] and _una_adentro_de_otra(trabajo, datos[campo]) for campo in AJENAS):
        raise Falla("Varemo no escribe en las carpetas del cliente, del equipo ni del legajo: elige otra.")
    alta = _anterior(trabajo)
    if alta is None:
        return None
    if not _de_la_misma_empresa(alta, trabajo, datos["empresa"], identidad):
        # La que cambió de lugar no escoge otra: sale de aquí con el nombre que ya tenía.
        suya = alta.get("empresa") or Path(trabajo).name
        si_es = "Si es ésta, escribe su nombre igual; si no, elige otra."
        raise Falla(f"En esa carpeta ya trabaja Varemo la auditoría de otra empresa, “{suya}”. {si_es}")
    if datos["ejercicio"] in alta["ejercicios"]:
        return f"Ya lleva {datos['ejercicio']}: al continuar, sus carpetas de ese año serán éstas."
    hoy = alta.get("empresa") or datos["empresa"]
    cual = "" if con_siglas(hoy) == con_siglas(datos["empresa"]) else f", que ahora se llama “{hoy}”"
    return f"Ya tienes otro año de esta empresa{cual}: éste se agrega a su misma carpeta."


def _lleva_el_anterior(datos: dict[str, Any]) -> bool:
    """El año anterior se llevó en esa misma carpeta: quién lo auditó no se le pregunta a nadie."""
    hay = _anterior(datos["trabajo"])
    suyos = hay["ejercicios"] if hay else {}
    return (datos["ejercicio"] or "").isdecimal() and str(int(datos["ejercicio"]) - 1) in suyos


def _sin_su_legajo(datos: dict[str, Any]) -> str | None:
    """El ya cerrado no se hace otra vez en otro lugar: la carpeta del equipo es la que lo tiene, y con otra se daría por perdido."""
    from expediente import avance

    trabajo, ejercicio = Path(datos["trabajo"] or ""), datos["ejercicio"]
    hay = _anterior(str(trabajo)) if datos["trabajo"] else None
    suyo = hay["ejercicios"].get(ejercicio) if hay else None
    if suyo is None or not avance.leer(trabajo, ejercicio)["legajo"].get("cerrado"):
        return None
    legajo = nombre_del_legajo(ejercicio, suyo)
    return None if Path(datos["equipo"], legajo).is_dir() else f"Ahí no está “{legajo}”: elige la carpeta en que está."


def _por_confirmar(datos: dict[str, Any], nombres: list[str], confirmadas: Iterable[str]) -> dict[str, str]:
    """Las que parecen de otro cliente, mientras la persona no diga que también son de esta empresa."""
    trabajo = datos["trabajo"]
    # Las que ya tenía se confirmaron al ponerlas.
    suyas = vedadas(Path(trabajo)) if trabajo and ALTA.hay(Path(trabajo)) else []
    sabidas = {parejo(ruta) for ruta in (*confirmadas, *suyas)}
    frases = {
        campo: juntas.de_otro_cliente(datos[campo], trabajo, nombres)
        for campo in AJENAS
        if datos[campo] and parejo(datos[campo]) not in sabidas
    }
    return {campo: frase for campo, frase in frases.items() if frase}


def revisar(dadas: dict[str, str], confirmadas: Iterable[str] = ()) -> dict[str, Any]:
    datos: dict[str, Any] = {campo: dadas.get(campo) for campo in CAMPOS if campo != "identidad"}
    empresa = datos["empresa"] = " ".join((datos["empresa"] or "").split())
    errores: dict[str, str] = {}
    avisos: dict[str, str] = {}
    sin_permiso = []

    casa = Path(os.environ.get("VAREMO_TRABAJOS") or Path.home() / "Varemo")
    lugar = _su_lugar(casa, empresa, dadas.get("identidad"))
    if falla := falla_del_nombre(empresa):
        errores["empresa"] = falla
    # La que ya tiene su carpeta se queda con ella, se llame como se llame.
    elif empresa and (suya := lugar.name) != empresa and not (datos["trabajo"] and Path(datos["trabajo"]).is_dir()):
        punto = suya == empresa.rstrip(".")
        cortada = len(suya) > 70 and empresa.startswith(carpeta_de(empresa))
        otra = "ya hay otra con ese nombre" if suya != carpeta_de(empresa) else "Windows no la deja llamarse igual"
        porque = "completo es muy largo para una carpeta" if cortada else otra
        avisos["empresa"] = "La auditoría se llama como la escribiste. Su carpeta " + (
            f"va sin el punto del final (“{suya}”): Windows no deja que el nombre de una carpeta termine en punto."
            if punto
            else f"se llama “{suya}”: {porque}."
        )
    if datos["ejercicio"] and not re.fullmatch(r"20\d\d|2100", datos["ejercicio"]):
        errores["ejercicio"] = "El ejercicio va con cuatro cifras, entre 2000 y 2100."
    for campo in AJENAS:
        # Si sólo se cambia una, las demás pueden no estar: a cada una le toca su turno.
        se_ve = dadas.get("cambia", campo) == campo
        if se_ve and datos[campo] and (falla := _falla_de_la_carpeta(datos[campo])):
            errores[campo] = falla
            if falla == SIN_PERMISO:
                sin_permiso.append(campo)
    cual = dadas.get("cambia") or "equipo"
    if (
        cual in juntas.LO_VE_EL_CLIENTE
        and cual not in errores
        and juntas.lo_ve_el_cliente(datos["cliente"], datos["equipo"])
    ):
        errores[cual] = juntas.LO_VE_EL_CLIENTE[cual]
    if dadas.get("cambia") == "equipo" and "equipo" not in errores and (falla := _sin_su_legajo(datos)):
        errores["equipo"] = falla
    if datos["legajo"] and parejo(datos["legajo"]) in {parejo(datos[c]) for c in ("cliente", "equipo") if datos[c]}:
        errores.setdefault(
            "legajo", "Ésa es la carpeta de este año: elige la del legajo del año pasado, o déjalo sin poner."
        )

    if not datos["trabajo"] and empresa and "empresa" not in errores:
        datos["trabajo"] = str(lugar)
    anterior_aqui = False
    if datos["trabajo"] and empresa:
        try:
            if aviso := _revisar_el_trabajo(datos, dadas.get("identidad")):
                avisos["trabajo"] = aviso
            anterior_aqui = _lleva_el_anterior(datos)
        except Falla as falla:
            errores["trabajo"] = str(falla)
    por_confirmar = {}
    if empresa and not errores:
        por_confirmar = _por_confirmar(datos, [empresa, dadas.get("identidad") or empresa], confirmadas)
    faltan = [campo for campo in (*OBLIGATORIOS, "trabajo") if not datos[campo]]
    return {
        "datos": datos,
        "errores": errores,
        "avisos": avisos,
        "faltan": faltan,
        "por_confirmar": por_confirmar,
        "listo": not errores and not faltan and not por_confirmar,
        "sin_permiso": sin_permiso,
        "anterior_aqui": anterior_aqui,
    }


def _ya_la_lleva(trabajo: Path) -> bool:
    """Esta compu tiene ahí una auditoría, aunque hoy no se alcance."""
    with suppress(FileNotFoundError):
        return parejo(str(trabajo)) in {parejo(ruta) for una in al_dia()["auditorias"] for ruta in una["propias"]}
    return False


def _donde_estaba(ejercicio: str, suyo: Mapping[str, Any]) -> Path | None:
    """La carpeta de trabajo junto a la que se hicieron las copias de ese año, si ya no está ahí."""
    for copia in map(Path, (suyo.get("espejos") or {}).values()):
        casa = str(copia.parent.parent)
        antes = Path(casa.removesuffix(" (espejos)"))
        with suppress(OSError):
            # Si la de antes sigue en su lugar, ésta se copió de ella, y cada una tiene lo suyo.
            if copia.parent.name == ejercicio and str(antes) != casa and not ALTA.ruta(antes).exists():
                return antes
    return None


def _traer_sus_copias(antes: Path, trabajo: Path, ejercicio: str, suyo: dict[str, Any]) -> None:
    """A la carpeta de trabajo que se movió sola la siguen sus copias, con lo que se bajó del SAT."""
    alla, aqui = (Path(f"{una} (espejos)", ejercicio) for una in (antes, trabajo))
    with suppress(OSError):  # En otro disco se copian otra vez.
        if aqui.exists():
            return
        aqui.parent.mkdir(parents=True, exist_ok=True)
        alla.rename(aqui)
        suyo["espejos"] = {campo: str(aqui / Path(ruta).name) for campo, ruta in suyo["espejos"].items()}
        alla.parent.rmdir()  # Ya sin ningún año.


def _traer_su_fila(
    mudar_su_fila: Callable[[Path, Path, str], None], antes: Path, trabajo: Path, ejercicio: str
) -> None:
    """Hasta que ese año tiene aquí sus carpetas: antes, sus papeles no tendrían qué leer."""
    with suppress(Falla, OSError):  # El alta ya quedó; el papel que no la siguió se puede pedir otra vez.
        if not _donde_estaba(ejercicio, leer(trabajo)["ejercicios"][ejercicio]):
            mudar_su_fila(antes, trabajo, ejercicio)


def _corto(empresa: str) -> str:
    """
    Con lo que se reconoce, que puede ir al principio o al final, y una seña: a dos de un grupo que sólo cambian en lo que no cupo les
    tocaría el mismo legajo.
    """
    if len(empresa) <= 60:
        return empresa
    principio, final = empresa[:26].rpartition(" ")[0], empresa[-26:].partition(" ")[2]
    return f"{principio}… {final} {sha256(plano(empresa).encode()).hexdigest()[:4]}"


def _nombre_de_su_legajo(
    datos: dict[str, Any], identidad: str, legajo_de: Callable[[Path, str, str], str | None]
) -> str | None:
    """
    Si otra empresa usa la misma carpeta del equipo, el legajo de ésta lleva su nombre: en uno solo se revolverían, y al cerrar el
    segundo se escribiría sobre lo sellado del primero. El que ya se empezó ahí se queda como estaba.
    """
    hay, equipo = _anterior(datos["trabajo"]) or Alta(empresa="", ejercicios={}), datos["equipo"]
    suyo = de_ese_ano(hay, datos["ejercicio"])
    antes = suyo["carpetas"].get("equipo")
    if antes and (parejo(antes) == parejo(equipo) or not Path(antes).is_dir()):
        return suyo.get("legajo_de")
    dicho = legajo_de(Path(equipo), datos["ejercicio"], identidad)
    if dicho is None:
        # Quien ya se lo puso pudo traerse su legajo a esta otra carpeta; y el año que sigue, la otra puede empezarlo a la vez.
        ya = next((de for uno in (suyo, *hay["ejercicios"].values()) if (de := uno.get("legajo_de"))), None)
        es_de_otra = juntas.es_el_equipo_de_otra(equipo, datos["trabajo"], [identidad, *nombres(hay)])
        dicho = ya or (identidad if es_de_otra else None)
    return carpeta_de(_corto(dicho)) if dicho else None


def _como_iba(alta: dict[str, Any], ejercicio: str, carpetas: dict[str, Any]) -> dict[str, Any] | None:
    """El año que se quitó de la lista, si se da de alta otra vez. A la de otro equipo no se le lleva quién firmaba la propia."""
    suyo = alta.get("fuera", {}).pop(ejercicio, None)
    return suyo if suyo and suyo["carpetas"].get("equipo") == carpetas.get("equipo") else None


def guardar(
    dadas: dict[str, str],
    confirmadas: Iterable[str] = (),
    sin_copia: Callable[[Path, str], bool] = lambda equipo, identidad: False,
    legajo_de: Callable[[Path, str, str], str | None] = lambda equipo, ejercicio, identidad: None,
    las_demas: Callable[[Path, str], list[dict[str, Any]]] = lambda trabajo, ejercicio: [],
    mudar_su_fila: Callable[[Path, Path, str], None] = lambda antes, trabajo, ejercicio: None,
) -> dict[str, Any]:
    """
    `sin_copia`: si otra compu que ya la lleva no deja salir su copia. La que apenas empieza tampoco. `legajo_de`: el nombre que lleva
    su legajo en las demás compus; vacío si ninguno, y None si ahí no se sabe. `mudar_su_fila`: lo que tenía en la fila de esta compu
    sigue a la carpeta que se movió.
    """
    revision = revisar(dadas, confirmadas)
    if not revision["listo"]:
        return {**revision, "guardado": False}
    datos = revision["datos"]
    trabajo, ejercicio = Path(datos["trabajo"]), datos["ejercicio"]
    carpetas = {campo: datos[campo] for campo in AJENAS if datos[campo]}
    espejos = Path(f"{trabajo} (espejos)", ejercicio)
    try:
        # De una cuyo disco no está no se olvida nada: ahí no empieza otra.
        trabajo.mkdir(parents=True, exist_ok=True)
        no_sale = False
        if not ALTA.ruta(trabajo).exists():
            sellos.olvidar(trabajo)
            no_sale = bool(datos["equipo"]) and sin_copia(
                Path(datos["equipo"]), dadas.get("identidad") or datos["empresa"]
            )
        hay = _anterior(str(trabajo))
        identidad = (hay and hay.get("identidad")) or dadas.get("identidad") or datos["empresa"]
        su_legajo = _nombre_de_su_legajo(datos, identidad, legajo_de)
        with ALTA.cambiar(trabajo) as alta:
            # El nombre con que se dio de alta la distingue siempre, aunque luego cambie el que se ve.
            alta.setdefault("identidad", identidad)
            if no_sale:
                alta["copia_socio"] = False
            # Otro año escrito con el nombre de antes no le quita el que ya se le cambió.
            datos["empresa"] = alta["empresa"] = alta.get("empresa") or datos["empresa"]
            suyos = alta.setdefault("ejercicios", {})
            movidos = {ano: antes for ano, suyo in suyos.items() if (antes := _donde_estaba(ano, suyo))}
            for ano, antes in movidos.items():
                _traer_sus_copias(antes, trabajo, ano, suyos[ano])
            anterior = "" if ejercicio in suyos else max((ano for ano in suyos if ano < ejercicio), default="")
            suyo = suyos.setdefault(ejercicio, _como_iba(alta, ejercicio, carpetas) or {"desde": ahora()})
            suyo.pop("legajo_de", None)
            suyo.update(carpetas=carpetas, espejos={campo: str(espejos / campo) for campo in carpetas})
            suyo.update({"legajo_de": su_legajo} if su_legajo else {})
            if del_legajo := dadas.get("legajo-ejercicio"):
                suyo["legajo_ejercicio"] = del_legajo
    except OSError as error:
        lleno = error.errno in SIN_LUGAR
        ya_es_suya = not lleno and _ya_la_lleva(trabajo)
        falla = "No se pudo guardar en esa carpeta: elige otro lugar."
        if ya_es_suya:
            falla = SIN_ESCRIBIR if trabajo.is_dir() else SIN_SU_DISCO
        revision["errores"]["trabajo"] = LLENO if lleno else falla
        # Con espacio, con su disco o con permiso, se guarda así como está.
        return {**revision, "listo": lleno or ya_es_suya, "guardado": False}
    for ano, antes in movidos.items():
        _traer_su_fila(mudar_su_fila, antes, trabajo, ano)
    if anterior:
        from expediente import grupo

        with suppress(Falla, OSError):  # El alta ya quedó: se dice otra vez al prepararla.
            grupo.seguir(trabajo, anterior, ejercicio, las_demas(trabajo, anterior))
    return {**revision, "guardado": True}
