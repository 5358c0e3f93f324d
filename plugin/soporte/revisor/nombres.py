"""Los nombres que nada de lo que sale puede llevar: los de las auditorías de esta compu y los de su gente."""

import json
import re
import unicodedata
from collections.abc import Iterable, Iterator
from itertools import chain, combinations
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla
from expediente.archivos import leer
from expediente.nombres import DE_SOCIEDAD, palabras, sin_sociedad

CLIENTE = "es el nombre de un cliente"
RFC = "es el RFC de un cliente"
DOMICILIO = "es la dirección de un cliente"
PERSONA = "es una persona de tus auditorías"
DESPACHO = "es el nombre de tu despacho"
EMPRESA = "es el nombre de una empresa"

SIN_SABER = "Ahora no se puede saber qué nombres no deben salir, porque una de tus auditorías no se deja leer: vuelve a intentarlo en un momento."

EN_LA_FICHA = re.compile(r"^(?:\|\s*|-\s+(?=\*\*))([^|:\n]+)[|:][|: ]*([^|\n]*)", re.MULTILINE)
"""Qué dato es, como lo haya escrito cada quien: “Domicilio fiscal”, “**RFC**”."""
DE_ALGUIEN = re.compile(
    r"\b(?:representante|apoderad|administrador|director|gerente|contador|contralor|tesorer|accionista|soci[oa]s?\b|consej|comisari|duen)"
)
# «Director General», «No Aplica» o «Por Confirmar».
NO_ES_NADIE = re.compile(rf"(?:no|sin|por|ver|persona)\b|.*{DE_ALGUIEN.pattern}")
SU_NOMBRE = re.compile(r"[^\W\d_a-záéíóúñ][\w'-]+(?:\s+(?:(?:de|del|la|las|los)\s+)*[^\W\d_a-záéíóúñ][\w'-]+)+")
# Lo que se escribe donde falta un dato: en un comentario se dice de cualquier cosa.
SIN_DATO = re.compile(
    r"(?:no (?:tiene|aplica|hay|se sabe)|sin (?:dato|datos|confirmar)|por (?:confirmar|definir|preguntar)|pendiente|falta|(?:el|la) mism[oa]|ningun[oa])"
)
CORTO = re.compile(r'\s*\("([^"]*)"\)')
TIPO = re.compile(
    r"\bS\.?\s?A\.?\s?(?:P\.?\s?I\.?\s?|B\.?\s?)?de\s+C\.?\s?[VY]\b\.?"
    r"|\bS\.?\s+de\s+R\.?\s?L\b\.?(?:\s+de\s+C\.?\s?V\b\.?)?|\b(?:S\.\s?C|A\.\s?C|S\.\s?A)\."
)
"""Como se escribe; en una imagen, la V se lee a veces como Y."""
CON_MAYUSCULAS = re.compile(r"(?:[^\W\d_a-záéíóúñ][\w&.'-]*,?[ \t]+(?:(?:de|del|la|las|los|el|y|e|&)[ \t]+)*)+$")
EMPIEZA_ANTES = re.compile(r"[^\W\d_a-záéíóúñ][\w&.'-]*[ \t]+(?:en|para|por|con)[ \t]+$")
ENLACES = {"de", "del", "la", "las", "los", "el", "y", "e", "en", "para", "por", "con", "a"}

# Con estas palabras se llama cualquiera: solas no dicen de quién se habla, ni con mayúscula.
DE_TODOS = set(
    "grupo servicios servicio comercial comercializadora comercializacion industrial industrias constructora "
    "construcciones distribuidora inmobiliaria transportes productos materiales sistemas asesores asesoria consultores "
    "consultoria corporativo empresa empresas compania sociedad nacional internacional integral integrales general mexico "
    "mexicana legal juridico contable contables fiscal norte sur oriente poniente centro bajio pacifico golfo sureste suroeste "
    "noreste noroeste occidente peninsula republica america hijos hermanos asociados soluciones ingenieria proyectos casa".split()
)
# Tampoco éstas: «San Luis» o «La Única» no son «San» ni «La».
NUNCA_SOLAS = (
    DE_TODOS
    | ENLACES
    | DE_SOCIEDAD
    | set(
        "al como cual don dona es esta este ha hay la lo mas me mi mis muy ni no nos o para por que san santa santo se ser si sin "
        "son su sus te tras tu tus u un una uno unos ya".split()
    )
)

# Lo que una empresa es o vende: en minúsculas se dice de cualquiera, y con mayúscula puede ser como le dicen.
GIROS = set(
    "hospital clinica consultorio laboratorio laboratorios farmacia optica medica colegio escuela universidad instituto "
    "fundacion club asociacion patronato sindicato fideicomiso condominio notaria agencia hotel restaurante cafeteria cafe "
    "comedor panaderia tortilleria dulceria carnes lacteos alimentos bebidas abarrotes tienda ferreteria papeleria "
    "refaccionaria refacciones autopartes llantera gasolinera taller motores autos camiones autotransportes logistica viajes "
    "turismo muebles ropa moda calzado zapateria uniformes textiles joyeria estetica gimnasio parque plaza torre residencial "
    "operadora promotora impulsora desarrolladora desarrollos arrendadora importadora exportadora proveedora suministros "
    "empacadora empaques fabrica manufacturas maquiladora aceros concretos cementos maderas pinturas vidrios plasticos quimicos "
    "agricola ganadera minera tecnologia software computacion telecomunicaciones editorial impresos publicidad eventos limpieza "
    "vigilancia seguros fianzas".split()
)

# Con mayúscula son un renglón de los estados financieros o una parte de un papel: nadie se llama sólo así.
DE_LAS_CUENTAS = set(
    "estado estados resultado resultados balance balanza capital social contable utilidad perdida ingresos egresos gastos "
    "costo costos venta ventas compras administracion operacion financieros intereses impuesto impuestos diferidos anticipos "
    "proveedores clientes acreedores deudores cuentas documentos cobrar pagar inventario inventarios toma fisica activo "
    "activos pasivo pasivos fijo fijos intangibles depreciacion amortizacion provision provisiones reserva legal nomina "
    "cedula cedulas sumaria analitica detalle papel hoja resumen total totales diferencia diferencias saldo saldos alcance "
    "hallazgos conclusion fundamento objetivo procedimiento contabilidad auxiliar conciliacion bancaria bancos efectivo "
    "confirmacion confirmaciones partes relacionadas general otros otras inversiones valores creditos prestamos "
    "bancarios cargo abono motivo referencia".split()
)


class Nombre(NamedTuple):
    palabras: tuple[str, ...]
    porque: str
    entero: bool = True
    """Es todo el nombre: su puro principio también se podría decir de otra cosa."""


def _principio(suyas: tuple[str, ...]) -> tuple[str, ...] | None:
    """Hasta su segunda palabra con peso, si tiene más: «María del Carmen Ruiz» es «María del Carmen»."""
    con_peso = [i for i, palabra in enumerate(suyas) if palabra not in ENLACES]
    return suyas[con_peso[0] : con_peso[1] + 1] if len(con_peso) > 2 else None


def _la_nombra(palabra: str) -> bool:
    """Ella sola, aunque sea corta, como «JLM»: el año de «Muebles Peñón 2026» o el «II» de «Lomas II» los dice cualquiera."""
    return len(palabra) > 1 and palabra not in NUNCA_SOLAS and not re.fullmatch(r"\d+|[ivx]+", palabra)


def _de_empresa(nombre: str, porque: str = CLIENTE) -> Iterator[Nombre]:
    """Sin su tipo de sociedad y como se le dice a diario: si es largo, sus dos primeras palabras; a «Grupo Peñón»,
    «Peñón»; a «Bugambilias del Sureste», «Bugambilias»; y a «Muebles y Diseños Peñón», «Muebles Peñón»."""
    suyas = tuple(sin_sociedad(nombre).split())
    if not suyas:
        return
    yield Nombre(suyas, porque)
    if principio := _principio(suyas):
        yield Nombre(principio, porque, entero=False)
    giro, propia, *_ = [palabra for palabra in suyas if palabra not in ENLACES] + ["", ""]
    if giro in DE_TODOS and _la_nombra(propia):
        yield Nombre((propia,), porque, entero=False)
    # «Distribuidora de Abarrotes y Bebidas del Bajío» también es «Bebidas del Bajío».
    con_peso = [i for i, palabra in enumerate(suyas) if palabra not in ENLACES]
    for desde in con_peso[1:-1] if porque == CLIENTE else ():
        yield Nombre(suyas[desde:], porque, entero=False)
    # Con quién trata el cliente puede ser cualquiera: «Apple» o «Google» se dicen de otra cosa.
    for una in suyas if porque == CLIENTE and len(suyas) > 1 else ():
        if _la_nombra(una):
            yield Nombre((una,), porque, entero=False)


def empresas_en(texto: str) -> Iterator[tuple[int, int]]:
    """Dónde se nombra a una con su tipo de sociedad: «Abarrotes del Centro, S.A. de C.V.»."""
    for tipo in TIPO.finditer(texto):
        if antes := CON_MAYUSCULAS.search(texto, max(0, tipo.start() - 120), tipo.start()):
            yield antes.start(), tipo.end()


def de_persona(nombre: str) -> Iterator[Nombre]:
    suyas = tuple(palabras(nombre))
    if suyas:
        yield Nombre(suyas, PERSONA)
    if principio := _principio(suyas):
        yield Nombre(principio, PERSONA)
        # «María del Carmen Ruiz Obregón» también es «Carmen Ruiz» y «Ruiz Obregón».
        for dos in combinations([palabra for palabra in suyas if palabra not in ENLACES], 2):
            yield Nombre(dos, PERSONA)


def _de_la_ficha(ruta: Path) -> Iterator[Nombre]:
    yield from _de_empresa(ruta.stem[len("EMPRESA_") :])
    for dato, celda in EN_LA_FICHA.findall(_leer(ruta)):
        que = " ".join(palabras(dato))
        suyas = tuple(palabras(celda.partition(",")[0]))
        if SIN_DATO.fullmatch(" ".join(suyas)):
            continue
        if que.startswith(("razon social", "nombre comercial")):
            for nombre in (CORTO.sub("", celda), *CORTO.findall(celda)):
                yield from _de_empresa(nombre)
        elif suyas and que.startswith(("rfc", "domicilio")):
            yield Nombre(suyas, RFC if que.startswith("rfc") else DOMICILIO)
        elif DE_ALGUIEN.search(que):
            for nombre in (uno for uno in SU_NOMBRE.findall(celda) if not NO_ES_NADIE.match(" ".join(palabras(uno)))):
                # «Acta Constitutiva» se dice también de otra cosa.
                yield from (uno._replace(entero=False) for uno in de_persona(nombre))


def _parece_persona(dicho: str) -> bool:
    """«Laura Campos», y no «El asistente» ni «La compu de Laura»."""
    con_peso = [palabra for palabra in dicho.split() if palabra not in ENLACES]
    return 1 < len(con_peso) < 6 and all(palabra.isalpha() and palabra[0].isupper() for palabra in con_peso)


def _quienes(dicho: Any) -> Iterator[str]:
    """A quién nombra un registro: cada cosa dice quién la hizo, de quién es o quién la pidió. La gente del despacho va con su número."""
    if isinstance(dicho, list):
        for uno in dicho:
            yield from _quienes(uno)
    elif isinstance(dicho, dict):
        la_dicen = {"quien", "de", "pidio"} | ({"nombre"} if {"confirmo", "persona_id"} & dicho.keys() else set())
        for clave, valor in dicho.items():
            if isinstance(valor, dict | list):
                yield from _quienes(valor)
            elif clave in la_dicen and isinstance(valor, str) and _parece_persona(valor):
                yield valor


def _leer(ruta: Path) -> str:
    """Uno que falta no dice ningún nombre. Del que no se deja leer valen los de antes de su último cambio; sin ellos, nada debe salir."""
    try:
        return unicodedata.normalize("NFC", leer(ruta).decode(errors="replace"))
    except (FileNotFoundError, IsADirectoryError, Falla):
        return ""
    except OSError as error:
        # Puede no dejarse nunca.
        de_antes = ruta.parent / "anteriores" / ruta.name
        if de_antes.is_file():
            return _leer(de_antes)
        raise Falla(SIN_SABER) from error


def _entendido(texto: str) -> Any:
    try:
        return json.loads(texto)
    except (ValueError, RecursionError):
        return None


def _textos(*dichos: Any) -> list[str]:
    juntos = [uno for dicho in dichos for uno in (dicho if isinstance(dicho, list) else [dicho])]
    return [uno for uno in juntos if isinstance(uno, str)]


def _alta(trabajo: Path) -> dict[str, Any]:
    alta = _entendido(_leer(trabajo / "_control" / "alta.json"))
    return alta if isinstance(alta, dict) else {}


def _su_despacho(alta: dict[str, Any]) -> dict[str, Any]:
    despacho = alta.get("despacho")
    return despacho if isinstance(despacho, dict) else {}


def _su_equipo(alta: dict[str, Any]) -> list[str]:
    """La gente del despacho que la lleva o la firma, también quien dejó de firmarla a medio año."""
    despacho = _su_despacho(alta)
    ejercicios = alta.get("ejercicios")
    del_ano = ejercicios.values() if isinstance(ejercicios, dict) else []
    socios = [socio for uno in del_ano for socio in (uno.get("socio_firma"), *(uno.get("firmaron") or []))]
    return _textos(
        despacho.get("equipo"),
        despacho.get("encargado"),
        *(socio.get("nombre") for socio in socios if isinstance(socio, dict)),
    )


def _de_una(trabajo: Path) -> Iterator[Nombre]:
    control = trabajo / "_control"
    alta = _alta(trabajo)
    # La carpeta se llama como su empresa: se sabe aunque su alta no se pueda leer.
    for empresa in _textos(alta.get("empresa") or trabajo.name, alta.get("identidad"), alta.get("se_llamo")):
        yield from _de_empresa(empresa)
    fichas = [*trabajo.glob("EMPRESA_*.md")]
    for ficha in fichas:
        yield from _de_la_ficha(ficha)

    for nombre in _textos(_su_despacho(alta).get("nombre")):
        yield from _de_empresa(nombre, DESPACHO)
    personas = _su_equipo(alta)
    for registro in (*control.glob("*.json"), *fichas):
        dicho = _leer(registro)
        personas += _quienes(_entendido(dicho))
        # Con quién trata el cliente: de ellos también se habla sin su tipo de sociedad.
        for desde, hasta in empresas_en(dicho):
            # De «Especialistas en Control Interno, S.C.» sólo se halla el final.
            es_final = EMPIEZA_ANTES.search(dicho, max(0, desde - 60), desde)
            for nombre in _de_empresa(dicho[desde:hasta], EMPRESA):
                yield nombre._replace(entero=False) if es_final else nombre
    for persona in dict.fromkeys(personas):
        yield from de_persona(persona)


def _copias() -> list[Path]:
    """Las de auditorías que llevan otras compus: tienen sus mismos registros."""
    from distancia.copias.lugar import ENCABEZADO, carpeta_de_copias

    return [una.parent for una in carpeta_de_copias().glob(f"*/{ENCABEZADO}")]


def de_las_auditorias(trabajos: list[Path], despacho: str = "", clientes: Iterable[str] = ()) -> list[Nombre]:
    """Los de todas, del más largo al más corto: uno puede venir dentro de otro."""
    todos: dict[tuple[str, ...], Nombre] = {}
    auditorias = map(_de_una, [*trabajos, *_copias()])
    for nombre in chain(_de_empresa(despacho, DESPACHO), *map(_de_empresa, clientes), *auditorias):
        suyo = todos.get(nombre.palabras)
        # El de un cliente, aunque alguien se apellide igual.
        if suyo is None or (nombre.entero, nombre.porque == CLIENTE) > (suyo.entero, suyo.porque == CLIENTE):
            todos[nombre.palabras] = nombre
    # A un cliente se le conoce hasta por dos letras.
    con_algo = (uno for uno in todos.values() if len("".join(uno.palabras)) > (1 if uno.porque == CLIENTE else 2))
    return sorted(con_algo, key=lambda nombre: -len("".join(nombre.palabras)))


def gente_de_las_auditorias(trabajos: list[Path]) -> list[str]:
    """La del despacho, con quienes ya no están en él."""
    return [una for trabajo in [*trabajos, *_copias()] for una in _su_equipo(_alta(trabajo))]
