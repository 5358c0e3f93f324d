"""El programa de trabajo en Excel: un renglón por papel, con lo que se le hace, al día con el avance.

    _control/programa.json    {"libro": "Programa de trabajo 2026.xlsx", "ejercicios": {"2026": {"libro": …, "hace": {…}}}}

Cada columna se reconoce por su título: lo que alguien agregue en otras columnas, u otras hojas, se queda como está.
"""

import re
from collections.abc import Mapping
from contextlib import suppress
from datetime import date, datetime
from io import BytesIO
from itertools import count
from pathlib import Path
from typing import Any

from openpyxl import Workbook
from openpyxl.cell.cell import MergedCell
from openpyxl.styles import Alignment, Border, Font, PatternFill, Side
from openpyxl.worksheet.header_footer import HeaderFooterItem

from cimientos.formato import dibujos
from cimientos.formato.abrir import abrir_libro
from cimientos.formato.celdas import ultimo_renglon
from cimientos.formato.libro import FECHA, FONDO, LETRA, con_iniciales, con_liga
from cimientos.formato.pagina import alto_de, imprimir, pie_de, renglones_de
from equipo.entre_compus.papeles import como_van
from expediente import Falla, ajeno, alcance, alta, avance, ficha, reparto, visitas
from expediente.archivos import escribir
from expediente.del_ano import DelAno
from expediente.dias import dia
from expediente.nombres import plano, sin_invisibles
from expediente.pendientes import con_que_se_aprobo
from expediente.registro import Registro
from papeles.hechura import corridas, entregas
from papeles.revision import aprobados
from papeles.revision.abierto import abierto

HOJA = "Programa de trabajo"
DE_VAREMO = "Varemo"
COLUMNAS = {
    "Clave": 6,
    "Ref.": 7,
    "Rubro": 18,
    "Papel": 25,
    "Procedimientos": 52,
    "Cómo va": 14,
    "Desde": 11,
    "Qué falta": 29,
    "Lo aprobó": 17,
}
# Quién hace cada papel: la columna es de la gente, y Varemo sólo anota en ella lo que se aprueba en el reparto.
HACE = "Lo hace"
TAMBIEN_HACE = ("lo hace", "quien lo hace", "responsable", "asignado a", "asignado")
DE_CUAL_ES = ("Clave", "Papel")
ALTO_DE_EXCEL = 409
HASTA_SUS_TITULOS = 20
ESTADOS = {
    "pendiente": "Por hacer",
    "espera": "Espera información",
    "por_instruir": "Por instruir",
    "en_fila": "En fila",
    "elaborando": "Elaborando",
    "por_calificar": "Por calificar",
    "calificando": "Calificando",
    "por_corregir": "Por corregir",
    "listo": "Terminado",
    "revisado": "Revisado",
}
SIN_HACER = ("pendiente", "espera", "por_instruir", "en_fila", "elaborando")
LA_FINAL = "Espera la visita final"
NO_SE_HIZO = "No se hizo"
SALIO = "Fuera del alcance"


LIBROS = Registro("programa.json", {}, lambda dato: isinstance(dato.get("ejercicios", {}), dict), ajeno=ajeno.DE_VAREMO)


class NoAbre(Falla):
    """El libro está dañado o tiene contraseña: nada se le puede anotar."""


def como_va(trabajo: Path, del_ano: DelAno, papel: Mapping[str, Any], *, al_cerrar: bool = False) -> str:
    """Lo mismo que dice la lista de la aplicación. `al_cerrar`: como se lee en el legajo que se cierra, años después."""
    if papel.get("de_otra") and not papel.get("va_en_otra"):
        return "En otra compu"  # Lo empezó, y todavía no llega cómo va allá.
    if (al_cerrar or not avance.sigue_abierto(del_ano)) and papel.get("estado") in SIN_HACER:
        return ESTADOS["por_corregir"] if entregas.ya_se_entrego(trabajo, papel) else NO_SE_HIZO
    if visitas.espera_la_final(del_ano, papel):
        return LA_FINAL
    return ESTADOS.get(str(papel.get("estado")), str(papel.get("estado") or ""))


def _de_cada_ano(trabajo: Path, dicho: dict[str, Any]) -> dict[str, dict[str, Any]]:
    """El de cada ejercicio. Antes era uno para todos: el del año que dice su nombre."""
    if "ejercicios" in dicho or not dicho.get("libro"):
        return dicho.get("ejercicios") or {}
    suyos = alta.leer(trabajo)["ejercicios"]
    del_nombre = (uno for uno in suyos if uno in str(dicho["libro"]))
    return {next(del_nombre, min(suyos, default="")): dicho}


def _libros(trabajo: Path) -> dict[str, dict[str, Any]]:
    return _de_cada_ano(trabajo, LIBROS.leer(trabajo))


def _anotar_libro(trabajo: Path, ejercicio: str, suyo: dict[str, Any]) -> None:
    with LIBROS.cambiar(trabajo) as dato:
        libros = {**_de_cada_ano(trabajo, dict(dato)), ejercicio: suyo}
        dato.clear()
        dato.update(libro=libros[max(libros)]["libro"], ejercicios=libros)


def lugar(trabajo: Path, ejercicio: str) -> Path:
    """El libro que dice su registro, que siempre está dentro de la carpeta de trabajo."""
    libro = _libros(trabajo).get(ejercicio, {}).get("libro")
    suyo = Path(trabajo, str(libro or "")).resolve()
    if not libro or not suyo.is_relative_to(Path(trabajo).resolve()) or not suyo.is_file():
        raise Falla("Esta auditoría no tiene su programa de trabajo en Excel.")
    return suyo


def _procedimientos(trabajo: Path, papel: dict[str, Any]) -> str:
    """Los que ya se hicieron, como los dice el papel; mientras, los que se planearon."""
    de_aqui = papel.get("corrida") and not papel.get("va_en_otra")
    corrida = corridas.leer(trabajo, str(papel["corrida"])) if de_aqui else {}
    # Una corrección cambia unas celdas: lo que se hizo lo dice la corrida que lo escribió.
    while not corrida.get("procedimiento") and (corrida.get("corrige") or {}).get("de"):
        corrida = corridas.leer(trabajo, str(corrida["corrige"]["de"]))
    pasos = corrida.get("procedimiento") or papel.get("procedimientos") or []
    return "\n".join(f"{n}. {paso}" if len(pasos) > 1 else str(paso) for n, paso in enumerate(pasos, 1))


def _que_falta(trabajo: Path, papel: dict[str, Any], firma: dict[str, Any]) -> str:
    """
    De uno aprobado, lo que se quedó abierto; quién y cuándo ya lo dice su columna. El programa va al legajo: lo que le pasó a
    la compu al hacerlo no es de él.
    """
    if not firma:
        return str(papel.get("nota") or "") if papel.get("estado") == "espera" else ""
    abiertos = [uno.rstrip(".") for uno in con_que_se_aprobo(trabajo, firma)]
    return f"Se aprobó con esto por contestar: {'; '.join(abiertos)}" if abiertos else ""


def _renglones(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """De cada papel, lo que va en cada columna; los de un área, juntos."""
    del_ano = aprobados.leer(trabajo, ejercicio)
    areas = {plano(uno.get("clave", "")): n for n, uno in enumerate(del_ano["rubros"])}
    referencias = avance.referencias(del_ano)
    dichos = []
    # El que hizo otra compu de la auditoría va como está allá: en el legajo se lee el de todas.
    for papel in sorted(
        como_van(trabajo, ejercicio, del_ano["papeles"]),
        key=lambda uno: areas.get(plano(uno.get("rubro", "")), len(areas)),
    ):
        firma = papel.get("aprobacion") or {}
        cuando = dia(firma.get("fecha"))
        aprobo = con_iniciales(str(firma.get("quien") or "")) + (f", {cuando:%d/%m/%Y}" if cuando else "")
        valores = (
            str(papel.get("rubro", "")),
            referencias[str(papel.get("rubro", "")), str(papel.get("nombre", ""))],
            avance.nombre_del_rubro(del_ano, papel.get("rubro", "")),
            str(papel.get("nombre", "")),
            _procedimientos(trabajo, papel),
            como_va(trabajo, del_ano, papel),
            dia(papel.get("desde")),
            _que_falta(trabajo, papel, firma),
            aprobo,
        )
        # Lo pegado de Word trae saltos que Excel no admite.
        limpios = (sin_invisibles(uno) if isinstance(uno, str) else uno for uno in valores)
        dichos.append(dict(zip(COLUMNAS, limpios, strict=True)))
    # Del que salió sólo cambia cómo va, en el renglón que ya tenía.
    salieron = ((uno, dia(uno.get("fecha"))) for uno in alcance.salieron(del_ano))
    return dichos + [
        {"Clave": str(uno["rubro"]), "Papel": str(uno["nombre"]), "Cómo va": SALIO, "Desde": cuando, "Qué falta": ""}
        for uno, cuando in salieron
    ]


def _como_esta(valor: Any) -> Any:
    return valor.date() if isinstance(valor, datetime) else valor or ""


def _escribir(celda: Any, valor: str | date | None, sangria: int = 0) -> None:
    celda.value = valor or None
    de_fecha = isinstance(valor, date)
    celda.alignment = Alignment("center" if de_fecha else "left", "top", wrap_text=True, indent=sangria)
    celda.font, celda.border = Font(name=LETRA, size=10), Border(bottom=Side(style="hair", color="94A3B8"))
    if de_fecha:
        celda.number_format = FECHA
    elif valor:
        # Un nombre o una nota que empieza con «=» es texto, no una fórmula.
        celda.data_type = "s"


def _cuantos_titulos(hoja: Any, fila: int) -> int:
    return len({*map(plano, COLUMNAS)} & {plano(celda.value) for celda in hoja[fila] if celda.value})


def _de_titulos(hoja: Any) -> int:
    """En qué renglón están sus títulos: arriba, alguien pudo poner los datos de la empresa."""
    return max(range(1, min(hoja.max_row, HASTA_SUS_TITULOS) + 1), key=lambda fila: _cuantos_titulos(hoja, fila))


def _hoja(libro: Any) -> Any:
    """Le pueden cambiar el nombre, y ponerle antes una portada."""
    if HOJA in libro.sheetnames:
        return libro[HOJA]
    return max(libro.worksheets, key=lambda hoja: _cuantos_titulos(hoja, _de_titulos(hoja)))


def _titular(hoja: Any, columna: int, titulo: str, ancho: int) -> None:
    celda = hoja.cell(_de_titulos(hoja), columna, titulo)
    celda.font, celda.fill = Font(name=LETRA, size=10, bold=True), PatternFill("solid", fgColor=FONDO)
    celda.alignment = Alignment("center", "center", wrap_text=True)
    hoja.column_dimensions[celda.column_letter].width = ancho


def _columnas(hoja: Any) -> dict[str, int]:
    """En cuál está cada una. La que le falte a un libro de antes va al final, junto a las de la persona."""
    titulos = {plano(celda.value): celda.column for celda in hoja[_de_titulos(hoja)] if celda.value}
    orden = ["", *map(plano, COLUMNAS)]
    # A las que dicen cuál papel es les pueden cambiar el título: siguen entre las mismas dos.
    for titulo in map(plano, DE_CUAL_ES):
        antes, despues = (titulos.get(orden[orden.index(titulo) + n], 0) for n in (-1, 1))
        if titulo not in titulos and despues == antes + 2:
            titulos[titulo] = antes + 1
    # Después de todo lo que haya: una columna de la persona puede no tener título.
    siguiente = hoja.max_column + 1 if titulos else 1
    lugares = {}
    for titulo, ancho in COLUMNAS.items():
        if plano(titulo) not in titulos:
            _titular(hoja, siguiente, titulo, ancho)
            titulos[plano(titulo)], siguiente = siguiente, siguiente + 1
        lugares[titulo] = titulos[plano(titulo)]
    return lugares


def _se_lee(hoja: Any, fila: int, columna: int) -> Any:
    """Lo de varias celdas juntas es de la primera."""
    celda = hoja.cell(fila, columna)
    if isinstance(celda, MergedCell):
        juntas = next(una for una in hoja.merged_cells.ranges if celda.coordinate in una)
        celda = hoja.cell(juntas.min_row, juntas.min_col)
    return celda.value


def _filas(hoja: Any, columnas: dict[str, int]) -> dict[tuple[str, ...], int]:
    """En cuál está cada papel, por su clave y su nombre."""
    return {
        tuple(plano(_se_lee(hoja, fila, columnas[titulo]) or "") for titulo in DE_CUAL_ES): fila
        for fila in range(_de_titulos(hoja) + 1, ultimo_renglon(hoja) + 1)
    }


def _columna_de_quien(hoja: Any) -> int | None:
    return next((celda.column for celda in hoja[_de_titulos(hoja)] if plano(celda.value or "") in TAMBIEN_HACE), None)


def _anotar_quien(libro: Any, quienes: dict[str, str]) -> None:
    hoja = _hoja(libro)
    filas, columna = _filas(hoja, _columnas(hoja)), _columna_de_quien(hoja)
    if columna is None:
        columna = hoja.max_column + 1
        _titular(hoja, columna, HACE, 9)
    for llave, siglas in quienes.items():
        fila = filas.get(tuple(llave.split("|", 1)))
        if fila and not isinstance(celda := hoja.cell(fila, columna), MergedCell):
            _escribir(celda, siglas)


def lo_que_dice(trabajo: Path, ejercicio: str) -> dict[str, str]:
    """Las iniciales que alguien escribió junto a cada papel, sin las que anotó el reparto."""
    try:
        libro = abrir_libro(lugar(trabajo, ejercicio))
    except Exception:
        return {}  # Sin programa, o con uno que no abre, nadie ha dicho nada.
    hoja = _hoja(libro)
    columna = _columna_de_quien(hoja)
    if columna is None:
        return {}
    anotadas, dichas = _libros(trabajo)[ejercicio].get("hace") or {}, {}
    for papel, fila in _filas(hoja, _columnas(hoja)).items():
        suyas = str(hoja.cell(fila, columna).value or "").strip()
        if suyas and suyas != anotadas.get("|".join(papel)):
            dichas["|".join(papel)] = suyas
    return dichas


def _anotar(libro: Any, renglones: list[dict[str, Any]]) -> int:
    """Pone cada papel en su renglón, el que ya tenía o uno nuevo; contesta cuántos cambiaron."""
    hoja = _hoja(libro)
    columnas = _columnas(hoja)
    lugares = _filas(hoja, columnas)
    cambiaron, ultima = 0, max([_de_titulos(hoja), *(fila for clave, fila in lugares.items() if any(clave))])

    def libre(fila: int) -> bool:
        # Abajo de la lista, alguien pudo poner quién la elaboró y quién la revisó.
        suyas = [hoja.cell(fila, columna) for columna in columnas.values()]
        return not any(celda.value or isinstance(celda, MergedCell) for celda in suyas)

    for renglon in renglones:
        clave, papel = plano(renglon["Clave"]), plano(renglon["Papel"])
        # A quien le sobra la clave la borra: lo suyo sigue en el renglón que dice su nombre.
        fila = lugares.get((clave, papel)) or lugares.pop(("", papel), None)
        if fila is None and renglon["Cómo va"] == SALIO:
            continue
        if fila is None:
            fila = ultima = next(filter(libre, count(ultima + 1)))
        # Las de un mismo rubro se suelen juntar en una: en las demás no se puede escribir.
        todas = {titulo: hoja.cell(fila, columna) for titulo, columna in columnas.items()}
        celdas = {titulo: celda for titulo, celda in todas.items() if not isinstance(celda, MergedCell)}
        renglon = {titulo: _como_esta(celda.value) for titulo, celda in celdas.items()} | renglon
        if all(_como_esta(celda.value) == (renglon[titulo] or "") for titulo, celda in celdas.items()):
            continue
        cambiaron += 1
        for titulo, celda in celdas.items():
            # Va junto a un texto largo, que llega hasta su orilla.
            _escribir(celda, renglon[titulo], sangria=int(titulo == "Cómo va"))
        anchos = {titulo: hoja.column_dimensions[celda.column_letter].width for titulo, celda in celdas.items()}
        altos = (renglones_de(str(renglon[titulo] or ""), ancho) for titulo, ancho in anchos.items())
        hoja.row_dimensions[fila].height = min(ALTO_DE_EXCEL, alto_de(max(altos)))
    return cambiaron


def copiar_con_ligas(de: Path, a: Path, urls: dict[str, str], identidad: str, quedaron: dict[str, str]) -> None:
    """
    La del legajo: cada papel se abre desde su nombre. `urls` es de cada referencia; `identidad`, de qué auditoría es; `quedaron`, al
    cerrarlo, cómo quedó cada uno.
    """
    libro = abrir_libro(de)
    libro.properties.lastModifiedBy, libro.properties.identifier = DE_VAREMO, identidad
    hoja = _hoja(libro)
    columnas = _columnas(hoja)
    for fila in range(_de_titulos(hoja) + 1, ultimo_renglon(hoja) + 1):
        referencia = str(hoja.cell(fila, columnas["Ref."]).value)
        con_liga(hoja.cell(fila, columnas["Papel"]), urls.get(referencia))
        va = hoja.cell(fila, columnas["Cómo va"])
        if quedaron and va.value in (LA_FINAL, *map(ESTADOS.get, SIN_HACER)):
            va.value = quedaron.get(referencia, NO_SE_HIZO)
    _guardar(libro, a, de)


def _pie(trabajo: Path, ejercicio: str) -> str:
    return f"{ficha.razon_social(trabajo)} · {HOJA} · {ejercicio}"


def _poner_pie(hoja: Any, pie: str) -> bool:
    """A la empresa se le pudo corregir el nombre. El que alguien haya cambiado se queda."""
    suyo, de_cual = hoja.oddFooter.left, pie.partition(" · ")[2]

    def sin_forma(texto: str) -> str:
        # Al abrirlo, el «&3» de un nombre se toma por el tamaño de su letra.
        return re.sub(r"&\d+|\s", "", texto)

    if not (suyo.text or "").endswith(de_cual) or sin_forma(suyo.text) == sin_forma(pie_de(pie)):
        return False
    suyo.text = pie_de(pie)
    return True


def _guardar(libro: Any, ruta: Path, original: Path | None = None) -> None:
    """Con el logotipo y lo demás que alguien le haya puesto al que ya estaba."""
    contenido = BytesIO()
    if original:
        dibujos.quitar(libro)
    libro.save(contenido)
    escribir(ruta, dibujos.devolver(contenido.getvalue(), original) if original else contenido.getvalue())


def _es_de_varemo(ruta: Path) -> bool:
    """Lo armó, y algo lo cortó antes de anotarlo."""
    try:
        return abrir_libro(ruta, read_only=True).properties.creator == DE_VAREMO
    except Exception:
        return False


def crear(trabajo: Path, ejercicio: str) -> Path:
    """Lo arma en la carpeta de trabajo; si ya estaba, se queda el que hay. El que alguien borró o movió se arma otra vez."""
    with suppress(Falla):
        return lugar(trabajo, ejercicio)
    libro = Workbook()
    hoja = libro.worksheets[0]
    hoja.title = HOJA
    _anotar(libro, _renglones(trabajo, ejercicio))
    hoja.row_dimensions[1].height = 20
    hoja.freeze_panes = "E2"
    hoja.auto_filter.ref = hoja.dimensions
    imprimir(hoja, 1, _pie(trabajo, ejercicio))
    arriba = hoja.HeaderFooter.oddHeader = HeaderFooterItem()
    arriba.left.text = f"{HOJA}, ejercicio {ejercicio}"
    arriba.left.size, arriba.left.font = 13, f"{LETRA},Bold"
    hoja.page_margins.top = 0.9
    libro.properties.creator = DE_VAREMO
    ruta = Path(trabajo, f"Programa de trabajo {ejercicio}.xlsx")
    if not ruta.exists():
        _guardar(libro, ruta)
    elif not _es_de_varemo(ruta):
        raise Falla(f"Ya hay un archivo “{ruta.name}” en la carpeta de trabajo: cámbiale el nombre.")
    _anotar_libro(trabajo, ejercicio, {"libro": ruta.name})
    return ruta


def _era_de_todos(trabajo: Path, ejercicio: str) -> bool:
    """Un año que se anotaba en el libro de otro: le falta el suyo."""
    dicho = LIBROS.leer(trabajo)
    return bool(dicho) and "ejercicios" not in dicho and ejercicio not in _de_cada_ano(trabajo, dicho)


def sincronizar(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    if _era_de_todos(trabajo, ejercicio):
        crear(trabajo, ejercicio)
    ruta = lugar(trabajo, ejercicio)
    try:
        leido = ruta.read_bytes()
    except PermissionError:
        return {"estado": "abierto", "por_anotar": 0}
    except OSError as error:
        raise Falla("El programa de trabajo en Excel no se puede leer: revisa que abra.") from error
    try:
        libro = abrir_libro(BytesIO(leido))
    except Exception as error:
        raise NoAbre("El programa de trabajo en Excel está dañado o tiene contraseña: revisa que abra.") from error
    cambiaron = _anotar(libro, _renglones(trabajo, ejercicio))
    cambiaron = max(cambiaron, int(_poner_pie(_hoja(libro), _pie(trabajo, ejercicio))))
    dicho = _libros(trabajo)[ejercicio]
    anotadas, hoy = dicho.get("hace") or {}, reparto.siglas(trabajo, ejercicio)
    # Lo que alguien cambió después en su columna se queda: sólo se anota lo que cambió en el reparto.
    if nuevas := {papel: suyas for papel, suyas in hoy.items() if anotadas.get(papel, "") != suyas}:
        _anotar_quien(libro, nuevas)
        cambiaron = max(cambiaron, len(nuevas))
    if not cambiaron:
        return {"estado": "al_dia", "por_anotar": 0}
    try:
        # Quien lo guardó y lo cerró desde que se leyó dejó algo que aquí no está: se anota en la siguiente vuelta.
        if abierto(ruta) or ruta.read_bytes() != leido:
            return {"estado": "abierto", "por_anotar": cambiaron}
        _guardar(libro, ruta, ruta)
    except PermissionError:
        return {"estado": "abierto", "por_anotar": cambiaron}
    if nuevas:
        _anotar_libro(trabajo, ejercicio, {**dicho, "hace": {**anotadas, **nuevas}})
    return {"estado": "al_dia", "por_anotar": 0, "anotados": cambiaron}
