"""La ficha de la empresa, `EMPRESA_<nombre>.md`: lo que vale para todos los años, en siete secciones.

La lee la persona y también el asistente, que puede ordenarla: por eso se busca cada cosa por su texto.
"""

import os
import re
from collections.abc import Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, alta
from expediente.archivos import escribir, leer
from expediente.candado import candado
from expediente.entidad import entidad_de
from expediente.nombres import DE_SOCIEDAD, con_siglas

SECCIONES = (
    "Identidad",
    "Cómo llega la información",
    "Plantillas",
    "Cuentas que usan los papeles",
    "Trampas de la empresa",
    "Lo que falta preguntar",
    "Lo permanente de cada papel",
)
YA_NO_DICE = "En la ficha ya no está escrito así."
ENCABEZADO = (
    "> La escriben quien lleva la auditoría y su asistente, siempre con la prueba. Lo que entra solo lo revisa "
    "antes el asistente revisor, contra su fuente."
)

_RAZON_SOCIAL = re.compile(
    r"^\|[\s*]*Razón social[\s*]*\|[\s*]*([^|\n]*?)[\s*]*(?:\([^()|\n]*\)[\s*]*)*(?:\||$)", re.MULTILINE
)


def _la_que_hay(trabajo: Path) -> Path | None:
    return next(iter(sorted(Path(trabajo).glob("EMPRESA_*.md"))), None)


def archivo(trabajo: Path) -> Path:
    return _la_que_hay(trabajo) or Path(trabajo, f"EMPRESA_{alta.carpeta_de(alta.leer(trabajo)['empresa'])}.md")


def lo_que_dice(ruta: Path) -> str:
    """De ésta o de otra nota de la auditoría. Quien la abre en Windows la puede guardar con otras letras."""
    dicho = leer(ruta)
    if dicho.startswith((b"\xff\xfe", b"\xfe\xff")):
        return dicho.decode("utf-16", "replace")
    try:
        return dicho.decode("utf-8-sig")
    except UnicodeDecodeError:
        return dicho.decode("cp1252", "replace")


def _nueva(trabajo: Path) -> str:
    empresa = alta.leer(trabajo)["empresa"]
    secciones = "\n\n".join(f"## {n}. {titulo}" for n, titulo in enumerate(SECCIONES, 1))
    identidad = f"## 1. Identidad\n\n| Dato | |\n|---|---|\n| Razón social | {empresa} |"
    return f"# Ficha de {empresa}\n\n{ENCABEZADO}\n\n{secciones.replace('## 1. Identidad', identidad)}\n"


def _donde_lo_dice(nombres: list[str]) -> re.Pattern[str]:
    """El título y la razón social, si siguen como los puso Varemo; tras ella puede ir, entre comillas, cómo se le dice."""
    suyos = "|".join(re.escape(uno) for uno in sorted(nombres, key=len, reverse=True))
    lugar = rf'^(# Ficha de |\|\s*Razón social\s*\|\s*)({suyos})(?=\s*(?:\("[^"\n]*"\)\s*)*\|?\s*$)'
    return re.compile(lugar, re.MULTILINE)


def como_todas(trabajo: Path, dicho: str) -> str:
    """Con el nombre que dice en las demás compus: corregirlo en ésta no es haberle cambiado algo a la ficha."""
    suya = alta.leer(trabajo)
    alla = suya.get("en_las_demas") or {}
    return _donde_lo_dice(alta.nombres(suya)).sub(
        lambda hallado: hallado[1] + alla.get(_aqui(hallado), hallado[2]), dicho
    )


def _aqui(hallado: re.Match[str], nombre: str = "") -> str:
    """En el título, o en su tabla."""
    return f"{hallado[1][0]} {nombre or hallado[2]}"


def _con_su_tipo(nombre: str) -> bool:
    return not DE_SOCIEDAD.isdisjoint(con_siglas(nombre).split()[-1:])


def _es_mas_corto(hoy: str, formal: str) -> bool:
    """“Añil Norte” no es otra razón social que “Comercial Añil del Norte, S.A.”; “Índigo”, sí."""
    return {*con_siglas(hoy).split()} <= {*con_siglas(formal).split()} and _con_su_tipo(formal)


def _formal(trabajo: Path, suya: Mapping[str, Any]) -> str:
    """El que ha tenido su auditoría con su tipo de sociedad, si el de hoy es el mismo en corto."""
    nombres = alta.nombres(suya) or [trabajo.name]
    hoy = suya.get("empresa") or nombres[-1]
    return next((uno for uno in (hoy, *reversed(alta.de_antes(suya)), *nombres) if _es_mas_corto(hoy, uno)), hoy)


def razon_social(trabajo: Path, suya: Mapping[str, Any] | None = None) -> str:
    """Como va en un documento, aunque a su auditoría se le diga en corto, también desde que se dio de alta. `suya` es su alta."""
    suya = alta.leer(trabajo) if suya is None else suya
    formal = _formal(trabajo, suya)
    if _con_su_tipo(formal):
        return formal
    with suppress(Falla, OSError):  # Sin ella, como se llama en la lista.
        suya_ficha = _la_que_hay(trabajo)
        escrita = suya_ficha and _RAZON_SOCIAL.search(lo_que_dice(suya_ficha))
        # De la que ya cambió de nombre puede decir el de antes.
        suyos = [uno for uno in alta.nombres(suya) if escrita and _es_mas_corto(uno, escrita[1])]
        if escrita and _con_su_tipo(escrita[1]) and (not suyos or formal in suyos):
            return escrita[1]
    return formal


def nombres(trabajo: Path) -> list[str]:
    """Cómo se ha llamado la empresa, también si su razón social sólo la dice su ficha: sus documentos pueden decir cualquiera."""
    suya = alta.leer(trabajo)
    return [*dict.fromkeys([*alta.nombres(suya), razon_social(trabajo, suya)])]


def con_su_nombre(trabajo: Path, de_todas: str) -> str:
    """Lo que dice en todas, con el nombre de hoy. Queda anotado cuál decía."""
    suya = alta.leer(trabajo)
    formal = _formal(trabajo, suya)
    donde = _donde_lo_dice(alta.nombres(suya))
    alla = {_aqui(hallado, formal): hallado[2] for hallado in donde.finditer(de_todas) if hallado[2] != formal}
    if alla != suya.get("en_las_demas", {}):
        with alta.cambiar(trabajo) as suya:
            suya["en_las_demas"] = alla
    return donde.sub(lambda hallado: hallado[1] + formal, de_todas)


def corregir_el_nombre(trabajo: Path) -> None:
    with candado(trabajo):
        ruta = archivo(trabajo)
        dicho = lo_que_dice(ruta) if ruta.exists() else ""
        nuevo = con_su_nombre(trabajo, como_todas(trabajo, dicho))
        if nuevo != dicho:
            # Es de la misma hora: lo que alguien le anote en otra compu vale más que esto.
            era = ruta.stat().st_mtime + 1
            escribir(ruta, nuevo.encode())
            os.utime(ruta, (era, era))


def _renglon(ficha: dict[str, Any]) -> str:
    """Un renglón de su sección; en la identidad, uno de su tabla."""
    texto = " ".join(ficha["texto"].split())
    if ficha["seccion"] == 1 and ficha.get("que"):
        return f"| {ficha['que'].replace('|', '/')} | {texto.replace('|', '/')} |"
    de_que = ", ".join(f"**{ficha[campo]}**" for campo in ("papel", "que") if ficha.get(campo))
    return f"- {de_que}: {texto}" if de_que else f"- {texto}"


def lo_que_diria(ficha: Mapping[str, Any]) -> str:
    """Entero, como lo lee quien lo acepta: un cambio sólo lleva su texto."""
    de_que = [] if ficha.get("operacion") == "cambiar" else [ficha.get("papel"), ficha.get("que")]
    return ": ".join(filter(None, [", ".join(filter(None, de_que)), str(ficha["texto"])]))


def _agregar(dicho: str, ficha: dict[str, Any]) -> str:
    renglon, n = _renglon(ficha), ficha["seccion"]
    if renglon in dicho.splitlines():
        return dicho
    titulo = re.search(rf"^## {n}\b.*$", dicho, re.MULTILINE)
    if not titulo:
        return f"{dicho.rstrip()}\n\n## {n}. {SECCIONES[n - 1]}\n\n{renglon}\n"
    sigue = re.compile(r"^## ", re.MULTILINE).search(dicho, titulo.end())
    fin = sigue.start() if sigue else len(dicho)
    seccion = dicho[titulo.end() : fin].rstrip()
    if renglon.startswith("|") and (tabla := re.search(r"^\|.*(?:\n\|.*)*", seccion, re.MULTILINE)):
        # Después de ella puede haber otra cosa, y ahí ya no sería parte suya.
        corte = titulo.end() + tabla.end()
        return f"{dicho[:corte]}\n{renglon}{dicho[corte:]}"
    separa = "\n" if seccion.endswith("|") == renglon.startswith("|") and seccion else "\n\n"
    return f"{dicho[: titulo.end()]}{seccion}{separa}{renglon}\n\n{dicho[fin:]}".rstrip() + "\n"


def _cambiar(dicho: str, antes: str, texto: str) -> str:
    texto = " ".join(texto.split())
    # Lo nuevo puede repetir lo de antes con algo más.
    if texto in dicho and (antes in texto or antes not in dicho):
        return dicho
    if dicho.count(antes) != 1:
        raise Falla("Lo que decía la ficha ya cambió: pídele al asistente que lo proponga otra vez.")
    return dicho.replace(antes, texto)


def exigir_que_diga(trabajo: Path, antes: str) -> None:
    """Un cambio de algo que no está escrito así no lo podría aceptar nadie."""
    ruta = archivo(trabajo)
    veces = lo_que_dice(ruta).count(antes) if ruta.exists() else 0
    if veces == 0:
        raise Falla("La ficha no dice lo que pusiste en “antes”: cópialo de ella tal como está escrito.")
    if veces > 1:
        raise Falla("La ficha dice lo de “antes” en más de un lugar: copia también lo que sigue en su renglón.")


def _deshacer(dicho: str, ficha: dict[str, Any]) -> str:
    """Con lo de antes, tal como estaba escrito."""
    antes, texto = ficha["antes"], " ".join(ficha["texto"].split())
    # Lo de antes puede decir lo nuevo con algo más.
    if texto in antes and antes in dicho:
        return dicho
    if dicho.count(texto) != 1:
        raise Falla(YA_NO_DICE)
    return dicho.replace(texto, antes)


def _sin(dicho: str, ficha: dict[str, Any]) -> str:
    renglones, suyo = dicho.splitlines(keepends=True), _renglon(ficha)
    # El último puede no acabar en salto, y quien la abrió en Windows pudo dejar los suyos.
    cual = next((n for n, uno in enumerate(renglones) if uno.rstrip("\r\n") == suyo), None)
    if cual is None:
        raise Falla(YA_NO_DICE)
    return "".join(renglones[:cual] + renglones[cual + 1 :])


def poner_encabezado(trabajo: Path) -> str:
    """Que la ficha diga quién la cambia. Contesta cómo quedó: la que ya lo dice no se toca."""
    with candado(trabajo):
        ruta = archivo(trabajo)
        dicho = lo_que_dice(ruta) if ruta.exists() else ""
        if not dicho.strip():
            return "sin_ficha"
        if ENCABEZADO in dicho.splitlines():
            return "al_dia"
        titulo = re.match(r"\s*# .*\n", dicho)
        antes = titulo.group() if titulo else ""
        escribir(ruta, f"{antes}\n{ENCABEZADO}\n\n{dicho[len(antes) :].lstrip()}".lstrip().encode())
        return "puesto"


_DOMICILIO = re.compile(r"^\|([^|\n]*domicilio[^|\n]*)\|([^|\n]*)", re.IGNORECASE | re.MULTILINE)


def _su_estado(dicho: str) -> str | None:
    """El de su domicilio fiscal; el de una bodega puede ser otro."""
    suyos = [(cual.strip().lower(), donde) for cual, donde in _DOMICILIO.findall(dicho) if donde.strip()]
    # El que no dice cuál es, como “Domicilio”, antes que “Domicilio de la bodega”.
    _, donde = min(suyos, key=lambda uno: ("fiscal" not in uno[0], len(uno[0])), default=("", ""))
    return entidad_de(donde)


def anotar_su_estado(trabajo: Path, dicho: str, antes: str) -> None:
    """De él se traen las leyes. También el de la ficha que llega de otra compu."""
    entidad = _su_estado(dicho)
    if entidad or _su_estado(antes):
        with alta.ALTA.cambiar(trabajo) as suya:
            if entidad:
                suya["entidad"] = entidad
            else:
                suya.pop("entidad", None)


def anotar(trabajo: Path, ficha: dict[str, Any]) -> None:
    """Agrega o cambia lo que dice la propuesta. Hacerlo dos veces es lo mismo que una."""
    with candado(trabajo):
        ruta = archivo(trabajo)
        dicho = lo_que_dice(ruta) if ruta.exists() else _nueva(trabajo)
        if ficha.get("operacion") == "cambiar":
            nuevo = _cambiar(dicho, ficha["antes"], ficha["texto"])
        else:
            nuevo = _agregar(dicho, ficha)
        if nuevo != dicho:
            escribir(ruta, nuevo.encode())
    anotar_su_estado(trabajo, nuevo, dicho)


def _como_si_no(dicho: str, ficha: dict[str, Any]) -> str:
    return _deshacer(dicho, ficha) if ficha.get("operacion") == "cambiar" else _sin(dicho, ficha)


def sigue_ahi(trabajo: Path, ficha: dict[str, Any]) -> bool:
    ruta = archivo(trabajo)
    with suppress(Falla):
        _como_si_no(lo_que_dice(ruta) if ruta.exists() else "", ficha)
        return True
    return False


def quitar(trabajo: Path, ficha: dict[str, Any]) -> None:
    """Deja la ficha como si la propuesta no hubiera entrado."""
    with candado(trabajo):
        ruta = archivo(trabajo)
        dicho = lo_que_dice(ruta) if ruta.exists() else ""
        nuevo = _como_si_no(dicho, ficha)
        escribir(ruta, nuevo.encode())
    anotar_su_estado(trabajo, nuevo, dicho)
