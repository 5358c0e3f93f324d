"""Lo que el despacho suele encontrar en las empresas de un giro, de las demás auditorías de esta compu.

De cada hallazgo sólo sale su área y de qué clase es. Lo que decía, sus cifras y de qué empresa era se quedan en su auditoría.
"""

import re
from collections import Counter, defaultdict
from collections.abc import Iterable, Iterator, Mapping
from pathlib import Path
from typing import Any, NamedTuple

from expediente import Falla, alta, avance, giro, observaciones
from expediente.ajeno import DE_VAREMO
from expediente.nombres import palabras, plano
from expediente.pendientes import PENDIENTES
from expediente.registro import Registro
from expediente.tiempos import ahora
from firma.contexto.tabla import NIVELES

APRENDIDO = Registro("aprendido_del_giro.json", {"version": 1}, lambda dato: isinstance(dato, dict), ajeno=DE_VAREMO)
EMPRESAS = 2
"""De una sola se sabría de cuál es."""
SIN_RUBRO = "sin rubro"

# En este orden: un hallazgo es de la primera clase que nombra.
_CLASES = (
    ("Revelaciones que faltan en las notas", r"^revelar en las notas"),
    # “Al corte de septiembre” sólo dice de cuándo es un saldo.
    (
        "Ventas o compras en otro periodo",
        r"(?<!\bal )(?<!fecha de )\bcorte\b|otro (?:mes|periodo|ejercicio|ano)|despues del cierre",
    ),
    (
        "Partes relacionadas sin contrato o sin revelar",
        r"partes? relacionadas?|intercompania|\bsocios? (?:le|de) prest",
    ),
    (
        "Cobro dudoso mal estimado",
        r"cobro dudoso|incobrable|estimacion de (?:clientes|cuentas)|dej(?:o|aron) de contestar",
    ),
    ("Clientes que no confirman o con diferencias", r"confirmacion\w* de clientes?|cliente\w* (?:no )?confirm"),
    (
        "Inventario lento, obsoleto o con diferencias",
        r"lento|obsolet|conteo|toma fisica|existencias?|inventarios?|almacen",
    ),
    ("Costo mal valuado", r"valuacion|costo (?:promedio|de ventas|unitario)"),
    ("Pasivos sin registrar", r"pasivos? (?:sin|no) registr|recibo\w* que llego despues|no registrad|sin provision"),
    ("Gastos sin comprobante", r"sin (?:factura|comprobante|cfdi|soporte)|no deducible"),
    (
        "Conciliaciones bancarias con partidas abiertas",
        r"deposito(?!s? en garantia)|conciliacion|comision\w* (?:del )?ban|cheque|transferencia",
    ),
    ("Caja sin control", r"fondo (?:fijo|de caja)|arqueo|efectivo en caja"),
    (
        "Activo fijo sin documentos o mal depreciado",
        r"depreciacion|activo fijo|montacargas|vehiculo|maquinaria|equipos? de (?:transporte|computo|oficina|reparto)",
    ),
    ("Impuestos por aclarar", r"\biva\b|\bisr\b|\bptu\b|impuesto|declaracion|\bsat\b"),
    ("Nómina y cuotas con diferencias", r"nomina|imss|infonavit|sueldo|obligaciones laborales"),
    ("Funciones que lleva una sola persona", r"misma persona|segregacion|sin autorizacion|no autoriz"),
    ("Juicios y contingencias", r"demanda|juicio|litigio|abogado|contingencia"),
)


class Hallazgo(NamedTuple):
    clase: str
    rubro: str
    rubro_nombre: str


def clase_de(texto: str) -> str | None:
    dicho = plano(texto)
    return next((clase for clase, dice in _CLASES if re.search(dice, dicho)), None)


def _de_una(trabajo: Path) -> Iterator[Hallazgo]:
    """Los de todos sus años. Lo que no se sabe de qué clase es no cuenta."""
    pendientes = PENDIENTES.todas(trabajo)
    for ejercicio in alta.leer(trabajo)["ejercicios"]:
        del_ano = avance.leer(trabajo, ejercicio)
        for uno in pendientes:
            if str(uno.get("ejercicio")) == ejercicio and uno.get("observado"):
                rubro = str(uno.get("rubro") or "")
                if clase := clase_de(f"{uno.get('titulo')} {uno.get('observado')}"):
                    yield Hallazgo(clase, rubro, avance.nombre_del_rubro(del_ano, rubro) if rubro else "")
        for una in observaciones.del_ejercicio(trabajo, ejercicio):
            if clase := clase_de(f"{una.get('titulo')} {una.get('observado')}"):
                yield Hallazgo(clase, "", "")


class _Empresa(NamedTuple):
    codigo: str
    hallazgos: list[Hallazgo]


def _las_demas(trabajo: Path, otras: Iterable[Path]) -> tuple[list[_Empresa], bool]:
    """Dos auditorías de la misma empresa son una; la suya y la de ejemplo no cuentan. Y si alguna no se pudo leer."""

    def de(suya: Mapping[str, Any]) -> str:
        return str(palabras(suya.get("identidad") or suya.get("empresa") or ""))

    empresas: dict[str, _Empresa] = {}
    propia, falto = de(alta.leer(trabajo)), False
    for otra in otras:
        try:
            suya, suyo = alta.leer(otra), giro.leer(otra)
            if not suyo or suya.get("ejemplo") or de(suya) == propia:
                continue
            hallazgos = list(_de_una(otra))
        except (Falla, OSError):
            falto = True
            continue
        empresas.setdefault(de(suya), _Empresa(suyo["codigo"], [])).hallazgos.extend(hallazgos)
    return list(empresas.values()), falto


def _del_mismo_giro(codigo: str, empresas: list[_Empresa]) -> tuple[str, list[_Empresa]]:
    """Las que más se le parecen: se generaliza sólo lo que haga falta para juntar dos."""
    for largo in range(len(codigo), 2, -1):
        suyas = [una for una in empresas if una.codigo[:largo] == codigo[:largo]]
        if len(suyas) >= EMPRESAS:
            return codigo[:largo], suyas
    return codigo, []


def _conocidos(trabajo: Path, empresas: list[_Empresa]) -> dict[str, str]:
    """Los rubros que se pueden nombrar: los de esta auditoría y los que se llaman igual en otras dos. El de una sola puede
    decir de quién es, como el nombre de una obra."""
    en = Counter(
        (rubro, nombre) for una in empresas for rubro, nombre in {(h.rubro, h.rubro_nombre) for h in una.hallazgos}
    )
    suyos = avance.leer(trabajo, alta.ejercicio_actual(trabajo))["rubros"]
    return {
        **{rubro: nombre for (rubro, nombre), cuantas in en.items() if rubro and cuantas >= EMPRESAS},
        **{str(uno.get("clave")): str(uno.get("nombre") or "") for uno in suyos},
    }


def _juntar(empresas: list[_Empresa], conocidos: dict[str, str]) -> list[dict[str, Any]]:
    en, veces = Counter[str](), Counter[str]()
    rubros: dict[str, Counter[str]] = defaultdict(Counter)
    for una in empresas:
        en.update({uno.clase for uno in una.hallazgos})
        for uno in una.hallazgos:
            veces[uno.clase] += 1
            if uno.rubro in conocidos:
                rubros[uno.clase][uno.rubro] += 1
    hechos = []
    for clase in sorted(en, key=lambda una: (-en[una], -veces[una], una)):
        rubro = rubros[clase].most_common(1)[0][0] if rubros[clase] else SIN_RUBRO
        nombre = conocidos.get(rubro, "")
        hechos.append(
            {"tipo": clase, "rubro": rubro, "rubro_nombre": nombre, "empresas": en[clase], "veces": veces[clase]}
        )
    return hechos


def aprender(trabajo: Path, otras: Iterable[Path], faltan: bool = False) -> dict[str, Any]:
    """`faltan`: hay otras que hoy no se alcanzan. Lo que ya se sabía con ellas no se olvida porque su disco no esté."""
    if alta.leer(trabajo).get("ejemplo"):
        # Se le enseña a cualquiera: de las demás no entra nada.
        return _sin_fecha(trabajo)
    suyo = giro.leer(trabajo)
    if suyo is None:
        return {"estado": "sin_giro", "texto": "Se sabe cuando la empresa tenga su giro."}
    todas, falto = _las_demas(trabajo, otras)
    codigo, empresas = _del_mismo_giro(suyo["codigo"], todas)
    if (antes := ver(trabajo)) and (faltan or falto) and len(empresas) < antes.get("empresas", 0):
        return _sin_fecha(trabajo)
    hallazgos = _juntar(empresas, _conocidos(trabajo, empresas))
    if not hallazgos:
        return {
            "estado": "pocas",
            "texto": "Todavía hay muy pocas empresas de su giro para decir qué se suele encontrar.",
        }
    nivel = NIVELES[len(codigo)]
    como = "de su mismo giro" if codigo == suyo["codigo"] else f"de su {nivel} ({codigo})"
    return {
        "estado": "listo",
        "empresas": len(empresas),
        "nivel": nivel,
        "codigo": codigo,
        "hallazgos": hallazgos,
        "texto": f"En las auditorías de {len(empresas)} empresas {como} que lleva tu despacho en la misma compu.",
    }


def _sin_fecha(trabajo: Path) -> dict[str, Any]:
    return {campo: valor for campo, valor in APRENDIDO.leer(trabajo).items() if campo not in ("version", "fecha")}


def guardar(trabajo: Path, dicho: dict[str, Any]) -> None:
    """Sólo si cambió: el panel mira ese archivo."""
    if _sin_fecha(trabajo) != dicho:
        with APRENDIDO.cambiar(trabajo) as dato:
            dato.clear()
            dato.update({"version": 1, "fecha": ahora(), **dicho})


def ver(trabajo: Path) -> dict[str, Any] | None:
    """Mientras se junta otra vez, lo de un giro que el asistente ya corrigió no es del suyo."""
    dicho, suyo = APRENDIDO.leer(trabajo), giro.leer(trabajo)
    es_del_suyo = suyo is None or suyo["codigo"].startswith(dicho.get("codigo") or "")
    return dicho if dicho.get("estado") and es_del_suyo else None
