"""Lo que dice un papel, renglón por renglón, lo haya hecho Varemo o una persona.

Cada quien acomoda el suyo a su manera: en otra hoja, con celdas combinadas, con las cifras en texto. Aquí queda qué es
cada renglón y qué trae. Lo que no se pudo leer se dice: nunca cuenta como igual.
"""

import re
from collections.abc import Iterator
from dataclasses import dataclass, field
from datetime import timedelta
from pathlib import Path
from typing import Any, NamedTuple

from openpyxl.utils import get_column_letter, range_boundaries
from openpyxl.utils.cell import coordinate_from_string, column_index_from_string

from cimientos.formato.fuentes import HOJA as FUENTES
from cimientos.formato.igual import lo_que_dice
from cimientos.formato.leer import leer as leer_en_texto
from equipo.comparacion.valores import cifra_de, dia_de, dia_de_excel, dia_en_palabras, es_marca
from expediente import Falla
from expediente.dias import MESES, dia
from expediente.nombres import plano

CIFRA, FECHA, MARCA, TEXTO = "cifra", "fecha", "marca", "texto"
CONCLUSION, NOTA, OBSERVACION = "conclusion", "nota", "observacion"
# De aquí en adelante una hoja no es un papel: es una lista que alguien pegó.
RENGLONES = 5000
CABEZA = 4
SIN_TITULO = "Total sin título"
_FIRMAS = {
    *("preparo", "elaboro", "elaborado por", "preparado por", "hizo", "hecho por", "realizo"),
    *("reviso", "revisado por", "superviso", "aprobo", "aprobado por", "autorizo", "vo.bo", "vobo"),
}
_DE_QUIEN_REVISA = {"reviso", "revisado por", "superviso", "aprobo", "aprobado por", "autorizo", "vo.bo", "vobo"}
_FECHAS_DE_FIRMA = {"fecha", "fecha de elaboracion", "fecha de revision"}
# Cómo se llama cada apartado de un papel, y qué es lo que lleva.
_APARTADOS = {
    **dict.fromkeys(("conclusion", "conclusiones", "resultado"), CONCLUSION),
    **dict.fromkeys(("nota", "notas", "comentario", "comentarios"), NOTA),
    **dict.fromkeys(("observacion", "observaciones", "hallazgos", "salvedades"), OBSERVACION),
    **dict.fromkeys(("marcas", "marcas de auditoria", "leyenda"), "marcas"),
    **dict.fromkeys(("objetivo", "alcance", "fuentes", "fuente", "lo que se tomo"), "aparte"),
    **dict.fromkeys(("lo que se hizo", "procedimiento", "procedimientos", "trabajo realizado"), "hecho"),
}
# Cada quien cita y cruza a su manera: es forma, no lo que dice el papel.
_DE_FORMA = re.compile(r"(?:ref|fuente|cruza|cruce|indice|p/?t$|hecho por|iniciales|hizo)")
# Las columnas de números que no son cifras. “No deducible” y “Subtotal” sí lo son.
_DE_CODIGO = re.compile(
    r"#|nº|num\b|numero|no(?:\.|$| de )|(?:no )?(?:(?:sub-?)?(?:cuenta|cta)|folio|poliza|factura|clave|cod|codigo|id|partida"
    r"|empleado|consec|consecutivo|renglon|rubro|cheque|transferencia|operacion|contrato|documento|docto|pedimento|remision"
    r"|recibo|orden|ticket|ano$|ejercicio$|sucursal|serie)\b"
)
_DE_CIFRAS = ("cantidad", "importe", "monto", "piezas", "saldo", "total", "unidades", "valor")
_SOLO_MES = re.compile(r"[a-z]+\.?(?:(?: de|[ /'-]) ?(\d{4}|\d\d))?")
_MESES = {mes[:3]: n for n, mes in enumerate(MESES)}


class NoContesta(Falla):
    """En un rato puede leerse: no es que el archivo esté mal."""


class Celda(NamedTuple):
    lugar: str
    columna: int
    titulo: str
    clase: str
    valor: float | str
    formula: str = ""


class Renglon(NamedTuple):
    hoja: str
    lugar: str
    titulo: str
    celdas: tuple[Celda, ...]
    apartado: str = ""
    # Lo que dice su título además de su nombre, por columna: si contestó, de cuándo a cuándo.
    dice: tuple[Celda, ...] = ()


@dataclass
class Papel:
    renglones: list[Renglon] = field(default_factory=list)
    # Lo escrito fuera de las tablas: la conclusión, las notas y las observaciones.
    dichos: list[Renglon] = field(default_factory=list)
    leyenda: dict[str, str] = field(default_factory=dict)
    hojas: list[str] = field(default_factory=list)
    # Lo de arriba de cada hoja: la empresa, el nombre del papel y quién lo hizo.
    cabeza: set[str] = field(default_factory=set)
    firma: int = 0
    reviso: str = ""
    # Lo que no se pudo leer, celda por celda, y lo demás en una frase.
    sin_leer: list[str] = field(default_factory=list)
    cortadas: list[str] = field(default_factory=list)
    imagenes: int = 0


def mes_de(titulo: str) -> int | None:
    """De “Ene”, “Septiembre” o “sep-26”."""
    palabra = re.match(r"[a-z]+", plano(titulo))
    hallado = _MESES.get(palabra[0][:3]) if palabra else None
    return hallado if hallado is not None and MESES[hallado].startswith(palabra[0].replace("set", "sep")) else None  # type: ignore[index]


def por_partes(dicho: object) -> set[str]:
    """De “Ref. 500-2 · Ejercicio 2026”, cada cosa."""
    return {plano(parte) for parte in str(dicho).split(" · ")}


def _limpio(texto: object) -> str:
    return plano(texto).strip(" :.;")


class _Hoja:
    """Una hoja de un libro; de un documento, todo él."""

    def __init__(self, papel: Papel, nombre: str, filas: dict[int, dict[int, Celda]]) -> None:
        self._papel, self._nombre, self._filas = papel, nombre, filas
        self._titulos: dict[int, str] = {}
        self._de_dos: dict[int, str] = {}
        self._apartado = ""
        self._firmadas: set[tuple[int, int]] = set()
        todas = [c for fila in filas.values() for c in fila.values() if c.clase == CIFRA]
        self._con_centavos = {c.columna for c in todas if c.formula or not float(c.valor).is_integer()}

    def leer(self) -> None:
        orden = sorted(self._filas)
        for fila in orden:
            if fila <= CABEZA:
                self._papel.cabeza.update(*(por_partes(c.valor) for c in self._filas[fila].values()))
        self._firmas(orden)
        anterior = 0
        for i, fila in enumerate(orden):
            celdas = [c for _, c in sorted(self._filas[fila].items()) if (fila, c.columna) not in self._firmadas]
            siguiente = self._filas[orden[i + 1]] if i + 1 < len(orden) and orden[i + 1] == fila + 1 else {}
            seguido, anterior = anterior == fila - 1, fila
            if celdas and not self._es_apartado(celdas):
                if self._son_titulos(celdas, siguiente, seguido):
                    # “Ajustes” puede ir arriba de “Debe” y “Haber”, junto a los títulos que sólo van en un renglón.
                    arriba = self._de_dos if seguido else {}
                    self._titulos, self._apartado = {**arriba, **{c.columna: str(c.valor) for c in celdas}}, ""
                elif self._van_en_dos(celdas, siguiente, orden[i + 2 :]):
                    self._de_dos = {c.columna: str(c.valor) for c in celdas}
                else:
                    self._renglon(fila, celdas)

    def _firmas(self, orden: list[int]) -> None:
        """Quién lo hizo, quién lo revisó y cuándo: no es lo que dice el papel."""
        for fila in orden:
            suyas = self._filas[fila]
            titulos = {
                c
                for c, celda in suyas.items()
                if celda.clase == TEXTO and self._de_firma(celda, suyas) and not self._es_columna(fila, c)
            }
            for columna in sorted(titulos):
                self._firmadas.add((fila, columna))
                titulo, _, junto = str(suyas[columna].valor).partition(":")
                dicho = junto.strip()
                al_lado = next((c for c in sorted(suyas) if c > columna), None)
                # Uno junto al otro, como encabezados, se firman debajo.
                lugar = (fila + 1, columna) if al_lado in titulos else (fila, al_lado or 0)
                suya = self._filas.get(lugar[0], {}).get(lugar[1])
                if not dicho and suya:
                    self._firmadas.add(lugar)
                    dicho = str(suya.valor)
                self._papel.firma += bool(dicho)
                if dicho and _limpio(titulo) in _DE_QUIEN_REVISA:
                    self._papel.reviso = dicho

    def _es_columna(self, fila: int, columna: int) -> bool:
        """Con varios debajo dice quién hizo cada renglón, no quién hizo el papel. “Revisó: LC” puede ir pegado a su tabla."""
        if ":" in str(self._filas[fila][columna].valor):
            return False
        debajo = [self._filas.get(fila + n, {}).get(columna) for n in (1, 2)]
        return all(c is not None and _limpio(str(c.valor).partition(":")[0]) not in _FIRMAS for c in debajo)

    @staticmethod
    def _de_firma(celda: Celda, suyas: dict[int, Celda]) -> bool:
        titulo, _, junto = str(celda.valor).partition(":")
        if _limpio(titulo) in _FIRMAS:
            return True
        # “Fecha” también es el título de una columna.
        al_lado = suyas.get(celda.columna + 1)
        return _limpio(titulo) in _FECHAS_DE_FIRMA and bool(dia_de(junto) or (al_lado and al_lado.clase == FECHA))

    def _es_apartado(self, celdas: list[Celda]) -> bool:
        """“Conclusión”, sola o con su texto en la misma celda o al lado."""
        primera = celdas[0]
        titulo, dos_puntos, junto = str(primera.valor).partition(":")
        cual = _APARTADOS.get(_limpio(titulo)) if primera.clase == TEXTO else None
        if cual is None or (len(celdas) > 1 and any(c.clase != TEXTO for c in celdas[1:])) or len(celdas) > 2:
            return False
        self._apartado, self._titulos = cual, {}
        dicho = junto.strip() if dos_puntos else ""
        if len(celdas) == 2:
            dicho = f"{dicho} {celdas[1].valor}".strip()
        if dicho:
            self._decir(primera, dicho)
        return True

    def _decir(self, celda: Celda, dicho: str) -> None:
        if self._apartado in (CONCLUSION, NOTA, OBSERVACION):
            self._papel.dichos.append(Renglon(self._nombre, celda.lugar, dicho, (), self._apartado))

    def _son_titulos(self, celdas: list[Celda], siguiente: dict[int, Celda], seguido: bool) -> bool:
        """Los de una tabla: puro texto, y abajo lo que trae cada columna."""
        if len(celdas) < 2 or any(c.clase not in (TEXTO, MARCA) for c in celdas):
            return False
        if any(len(str(c.valor)) > 60 for c in celdas):
            return False
        lleva = [siguiente[c.columna] for c in celdas if c.columna in siguiente]
        return (
            any(c.clase in (CIFRA, FECHA) for c in lleva)
            or (not self._titulos and len(lleva) > 1)
            or (not seguido and len(lleva) > 1 and any(c.clase == MARCA for c in lleva))
        )

    def _van_en_dos(self, celdas: list[Celda], siguiente: dict[int, Celda], quedan: list[int]) -> bool:
        """Los de arriba, si abajo siguen otros que no empiezan en su primera columna."""
        de_abajo = [c for _, c in sorted(siguiente.items())]
        if len(celdas) < 2 or not de_abajo or de_abajo[0].columna <= celdas[0].columna:
            return False
        cortos = all(c.clase in (TEXTO, MARCA) and len(str(c.valor)) <= 60 for c in celdas)
        return cortos and bool(quedan) and self._son_titulos(de_abajo, self._filas[quedan[0]], True)

    def _renglon(self, fila: int, celdas: list[Celda]) -> None:
        sola = celdas[0] if len(celdas) == 1 and celdas[0].clase == TEXTO else None
        if self._apartado == "marcas":
            self._de_la_leyenda(celdas)
            return
        if sola and self._apartado:
            if self._apartado == "hecho":
                self._papel.renglones.append(Renglon(self._nombre, sola.lugar, str(sola.valor), (), "hecho"))
            self._decir(sola, str(sola.valor))
            return
        # Arriba de todo van la empresa y el nombre del papel.
        if self._apartado == "aparte" or (sola and fila <= CABEZA):
            return
        celdas = [*map(_con_su_dia, [self._sin_marca(celdas[0]), *celdas[1:]])]
        palabras = next((i for i, c in enumerate(celdas) if c.clase == TEXTO), None)
        cifras_antes = any(c.clase == CIFRA and not self._es_codigo(c) for c in celdas[:palabras])
        mes = self._su_mes(fila, celdas[0])
        if (palabras is None or (cifras_antes and mes)) and self._va_primero(celdas):
            palabras = 0
            celdas = [celdas[0]._replace(clase=TEXTO, valor=mes or _sin_decimales(celdas[0].valor)), *celdas[1:]]
        if palabras is None:
            # Debajo de una tabla, puras cifras son su total.
            if all(c.clase == CIFRA for c in celdas) and celdas[0].columna > min(self._titulos, default=celdas[0].columna):
                trae = tuple(c._replace(titulo=self._titulos.get(c.columna, "")) for c in celdas)
                self._papel.renglones.append(Renglon(self._nombre, celdas[0].lugar, SIN_TITULO, trae))
            return
        corte = next((i for i, c in enumerate(celdas) if i > palabras and c.clase in (CIFRA, MARCA)), len(celdas))
        aparte = [c for c in celdas[:corte] if c.clase == FECHA or (c.clase == CIFRA and not self._es_codigo(c))]
        de_titulo = [c for c in celdas[:corte] if c not in aparte and not self._es_de_forma(c)]
        dichas = aparte + celdas[corte:]
        trae = tuple(c._replace(titulo=self._titulos.get(c.columna, "")) for c in dichas if not self._es_de_forma(c))
        titulo = _como_mes(" · ".join(_sin_decimales(c.valor) for c in de_titulo))
        if titulo:
            en_palabras = [c._replace(titulo=self._titulos.get(c.columna, "")) for c in de_titulo if c.clase == TEXTO]
            self._papel.renglones.append(
                Renglon(self._nombre, de_titulo[0].lugar, titulo, trae, dice=tuple(en_palabras[1:]))
            )

    def _sin_marca(self, primera: Celda) -> Celda:
        """“HP” o “3M”, en la primera columna, es un nombre."""
        es_nombre = re.fullmatch(r"\w\w", str(primera.valor)) and primera.columna == min(self._titulos, default=0)
        de_marcas = plano(self._titulos.get(primera.columna, "")).startswith("marca")
        return primera._replace(clase=TEXTO) if primera.clase == MARCA and es_nombre and not de_marcas else primera

    def _es_codigo(self, celda: Celda) -> bool:
        """Un número antes de las palabras es su cuenta o su folio, si no es de una columna de cifras."""
        titulo = plano(self._titulos.get(celda.columna, ""))
        if celda.formula or not float(celda.valor).is_integer() or titulo.startswith(_DE_CIFRAS):
            return False
        es_primera = celda.columna == min(self._titulos, default=0)
        return bool(_DE_CODIGO.match(titulo)) or ((es_primera or not titulo) and celda.columna not in self._con_centavos)

    def _va_primero(self, celdas: list[Celda]) -> bool:
        """Hay renglones que se llaman como su primera columna: su mes, su cuenta, la denominación de un billete."""
        return len(celdas) > 1 and celdas[0].columna == min(self._titulos, default=0)

    def _su_mes(self, fila: int, celda: Celda) -> str:
        """El que dice su primer día, o el último, si arriba y abajo van otros meses: en una lista de pagos es un día."""
        suyo, junto = _mes(celda), [self._filas.get(fila + n, {}).get(celda.columna) for n in (-1, 1)]
        otros = [_mes(una) for una in junto if una and una.clase == FECHA]
        return suyo if otros and all(otros) and suyo not in otros else ""

    def _es_de_forma(self, celda: Celda) -> bool:
        return bool(_DE_FORMA.match(plano(self._titulos.get(celda.columna, ""))))

    def _de_la_leyenda(self, celdas: list[Celda]) -> None:
        marca, _, significa = " ".join(str(c.valor) for c in celdas).partition(" ")
        if significa.strip():
            self._papel.leyenda[marca] = plano(significa)


def _con_su_dia(celda: Celda) -> Celda:
    suyo = dia_en_palabras(str(celda.valor)) if celda.clase == TEXTO else None
    return celda._replace(clase=FECHA, valor=suyo) if suyo else celda


def _mes(celda: Celda) -> str:
    """De una fecha que es su primer día, o el último."""
    suyo = dia(str(celda.valor))
    es_mes = suyo and 1 in (suyo.day, (suyo + timedelta(days=1)).day)
    return f"{MESES[suyo.month - 1]} {suyo.year}" if suyo and es_mes else ""


def _como_mes(titulo: str) -> str:
    """“ene-26”, “ENERO” y “Enero 2026” son el mismo."""
    hallado, mes = _SOLO_MES.fullmatch(plano(titulo)), mes_de(titulo)
    if not hallado or mes is None:
        return titulo
    anio = hallado[1] or ""
    return f"{MESES[mes].capitalize()} {'20' if len(anio) == 2 else ''}{anio}".strip()


def _sin_decimales(valor: float | str) -> str:
    return (
        f"{valor:g}"
        if isinstance(valor, float) and abs(valor) < 1e6
        else str(int(valor))
        if isinstance(valor, float)
        else valor
    )


def _celda(lugar: str, columna: int, dicho: object, formato: str, formula: str) -> Celda | None:
    """None si no dice nada."""
    if isinstance(dicho, float):
        if formato.startswith("fecha"):
            return Celda(lugar, columna, "", FECHA, dia_de_excel(dicho), formula)
        return Celda(lugar, columna, "", CIFRA, dicho, formula)
    tipo, _, texto = str(dicho).partition(" ")
    texto = " ".join(texto.split())
    if tipo == "b":
        texto = "Sí" if texto == "1" else "No"
    if not texto:
        return None
    if dia := dia_de(texto):
        return Celda(lugar, columna, "", FECHA, dia, formula)
    cifra = cifra_de(texto)
    if cifra is not None:
        return Celda(lugar, columna, "", CIFRA, cifra, formula)
    return Celda(lugar, columna, "", MARCA if es_marca(texto) else TEXTO, texto, formula)


def _unidas(filas: dict[int, dict[int, Celda]], rangos: list[str]) -> None:
    """Un título combinado hacia abajo lo es de todos sus renglones."""
    for rango in rangos:
        c1, f1, _, f2 = range_boundaries(rango)
        primera = filas.get(f1, {}).get(c1)
        if primera and primera.clase == TEXTO and f1 < f2 <= f1 + 200:
            for fila in range(f1 + 1, f2 + 1):
                if fila in filas:
                    filas[fila].setdefault(c1, primera._replace(lugar=f"{get_column_letter(c1)}{fila}"))


Hojas = dict[str, dict[int, dict[int, Celda]]]


def celdas_por_hoja(dicho: dict[str, dict[str, Any]], papel: Papel) -> Hojas:
    """Lo que vale cada celda de un libro, por su hoja, su renglón y su columna; lo que no se pudo leer queda en `papel`."""
    hojas: Hojas = {}
    for donde, valor in dicho["celdas"].items():
        hoja, _, lugar = donde.rpartition("!")
        if plano(hoja) == plano(FUENTES):
            continue
        letras, fila = coordinate_from_string(lugar)
        formula = valor if isinstance(valor, str) and valor.startswith("=") else ""
        vale = dicho["valores"].get(donde) if formula else valor
        # Una fórmula que nadie ha calculado, o que da un error.
        if vale is None or str(vale).startswith("e "):
            papel.sin_leer.append(donde)
            continue
        if fila > RENGLONES:
            if hoja not in papel.cortadas:
                papel.cortadas.append(hoja)
            continue
        columna = column_index_from_string(letras)
        celda = _celda(lugar, columna, vale, dicho["formatos"].get(donde, ""), formula)
        if celda:
            hojas.setdefault(hoja, {}).setdefault(fila, {})[columna] = celda
    return hojas


def _de_excel(tipo: str, contenido: bytes) -> Papel:
    dicho, papel = lo_que_dice(tipo, contenido), Papel()
    for nombre, filas in celdas_por_hoja(dicho, papel).items():
        _unidas(filas, dicho["unidas"].get(nombre, []))
        papel.hojas.append(nombre)
        _Hoja(papel, nombre, filas).leer()
    papel.imagenes = len(dicho["dibujos"]["imagenes"])
    return papel


def _de_word(ruta: Path, contenido: bytes) -> Papel:
    papel = Papel(hojas=["Documento"])
    filas: dict[int, dict[int, Celda]] = {}
    for n, renglon in enumerate(leer_en_texto(ruta).split("\n"), CABEZA + 1):
        lugar = f"Párrafo {n - CABEZA}"
        celdas = (_celda(lugar, c, f"s {dicho}", "", "") for c, dicho in enumerate(renglon.split(" | "), 1))
        filas[n] = {celda.columna: celda for celda in celdas if celda}
    _Hoja(papel, "Documento", filas).leer()
    papel.imagenes = len(lo_que_dice(".docx", contenido)["dibujos"]["imagenes"])
    return papel


def leer(ruta: Path) -> Papel:
    tipo = ruta.suffix.lower()
    if tipo in (".xls", ".doc"):
        raise Falla(f"Es un archivo antiguo ({tipo}), que aquí no se abre: que lo guarden como {tipo}x.")
    if tipo not in (".xlsx", ".xlsm", ".docx"):
        raise Falla("No es de Excel ni de Word: Varemo no lo puede comparar.")
    try:
        contenido = ruta.read_bytes()
    except OSError as error:
        raise NoContesta("No se pudo leer en este momento.") from error
    return _de_word(ruta, contenido) if tipo == ".docx" else _de_excel(tipo, contenido)


def todo_lo_dicho(papel: Papel) -> Iterator[str]:
    """Sus hojas y títulos: con eso se reconoce un papel."""
    yield from papel.hojas
    for uno in papel.renglones:
        yield uno.titulo
        yield from (c.titulo for c in uno.celdas)
