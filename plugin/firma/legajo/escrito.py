"""Lo que queda escrito en el legajo al cerrarlo: qué se selló, qué quedó abierto y quién abrió la auditoría."""

from collections.abc import Iterable
from datetime import date
from itertools import groupby
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.formato.documento import escribir, tal_cual
from dudas.cliente.palabras import enumerar
from expediente.dias import dia, larga
from firma.sin_aprobar import despues_de

CIERRE = "Cierre del legajo.docx"
ESTADOS = {
    "listo": "Terminado, sin aprobar",
    "por_calificar": "Sin revisar ni aprobar",
    "calificando": "Sin revisar ni aprobar",
    "por_corregir": "Con correcciones por hacer",
    "espera": "No se hizo: le faltaba información",
}
SIN_HACER = "No se hizo"
YA_HECHO = {**ESTADOS, "espera": "Se hizo, y le faltaba información para corregirlo o completarlo"}
APROBADO_TARDE = "Se aprobó, y no alcanzó a llegar antes de cerrar"
SIN_LLEGAR = "Lo llevaba otra compu del equipo, y no llegó antes de cerrar"


class Bitacora(NamedTuple):
    """Quién abrió la auditoría; o por qué no se pudo copiar."""

    accesos: list[dict[str, Any]]
    falla: str = ""


class Cierre(NamedTuple):
    empresa: str
    ejercicio: str
    fechado: date
    limite: date
    cerrado: date
    quien: str
    corregido: dict[str, Any] | None = None
    """Si la fecha del informe se había anotado mal: lo que decía, quién la corrigió y cuándo."""


def _la_fecha(que: Cierre) -> str:
    suyo = que.corregido or {}
    decia, cuando = dia(suyo.get("decia")), dia(suyo.get("fecha"))
    if not decia or not cuando:
        return larga(que.fechado)
    return f"{larga(que.fechado)} (decía {larga(decia)}; la corrigió {tal_cual(suyo.get('quien'))} el {larga(cuando)})"


def _tabla(titulos: Iterable[str], filas: Iterable[Iterable[str]]) -> list[str]:
    titulos = list(titulos)
    return [
        "",
        f"| {' | '.join(titulos)} |",
        "|" + " --- |" * len(titulos),
        *(f"| {' | '.join(f)} |" for f in filas),
        "",
    ]


def _abiertos(papeles: list[dict[str, Any]], nombres: dict[str, str]) -> list[str]:
    """
    Todo lo que no se selló, diga lo que diga su estado. `de_antes`: de él se selló otra versión; `se_entrego`: ya se había hecho.
    """
    if not papeles:
        return ["", "## Lo que quedó abierto", "", "Ningún papel: todos los del alcance se aprobaron."]

    def como_quedo(papel: dict[str, Any]) -> str:
        if papel.get("no_llego"):
            return APROBADO_TARDE
        if papel.get("de_otra") and not papel.get("va_en_otra"):
            return SIN_LLEGAR
        de_antes = papel.get("de_antes")
        if not de_antes and not papel.get("se_entrego"):
            return ESTADOS.get(papel["estado"], SIN_HACER)
        dicho = YA_HECHO.get(papel["estado"], "Se estaba haciendo otra vez")
        return f"{dicho}; lo sellado es una versión que se aprobó antes" if de_antes else dicho

    filas = (
        (tal_cual(f"{p['rubro']} {nombres.get(str(p['rubro']), '')}"), tal_cual(p["nombre"]), como_quedo(p))
        for p in papeles
    )
    return [
        "",
        "## Lo que quedó abierto",
        "",
        "No se selló, y no es parte del legajo.",
        *_tabla(["Área", "Papel", "Cómo quedó"], filas),
    ]


def _sin_contar(conteos: list[tuple[str, str]]) -> list[str]:
    que = [f"“{tal_cual(titulo)}”{falta and f' ({falta})'}" for titulo, falta in conteos]
    return ["", f"Se armó para contarse y nadie lo contó: {enumerar(que)}."] if que else []


def _aparte(copias: list[str]) -> list[str]:
    cuales = enumerar([f"“{tal_cual(una)}”" for una in copias])
    que = "Lo que alguien le cambió o le marcó a un papel y quedó en una copia aparte no se selló"
    return ["", f"{que}: {cuales}."] if copias else []


def _fuera(salieron: list[dict[str, Any]]) -> list[str]:
    """Lo que no se hizo porque así se decidió."""
    if not salieron:
        return []
    filas = (
        (
            tal_cual(f"{p['nombre']} ({p['rubro']})"),
            tal_cual(p.get("quien")),
            larga(cuando) if (cuando := dia(p.get("fecha"))) else "",
            tal_cual(p.get("razon")),
        )
        for p in salieron
    )
    return [
        "",
        "## Lo que salió del alcance",
        "",
        "Lo decidió el socio que firma (NIA 300, párrafo 12).",
        *_tabla(["Papel", "Quién lo decidió", "Cuándo", "Por qué"], filas),
    ]


def _tarde(papeles: list[dict[str, Any]], fechado: date) -> list[str]:
    """Lo aprobado cuando el informe ya estaba fechado."""
    tarde = despues_de(papeles, fechado)
    if not tarde:
        return []
    filas = ((tal_cual(p["nombre"]), tal_cual(p["aprobacion"].get("quien")), larga(cuando)) for p, cuando in tarde)
    return [
        "",
        "## Aprobado después de la fecha del informe",
        "",
        "La evidencia se obtiene y se revisa a más tardar en esa fecha (NIA 700 (Revisada), párrafo 49, y NIA 220 (Revisada), "
        "párrafo 32).",
        *_tabla(["Papel", "Quién lo aprobó", "Cuándo"], filas),
    ]


def _quien_la_abrio(bitacora: Bitacora | None) -> list[str]:
    if bitacora is None:
        return []
    if bitacora.falla:
        # Por qué no contestó sólo le sirve a quien cierra: esto se lee años después.
        return [
            "",
            "## Quién abrió la auditoría",
            "",
            "Lo guarda la nube del despacho: el día del cierre no se pudo copiar aquí.",
        ]
    de_cada_quien: dict[str, list[date]] = {}
    for uno in bitacora.accesos:
        if (cuando := dia(uno.get("fecha"))) and uno.get("que", "abrio") == "abrio":
            quien = str(uno.get("nombre") or uno.get("persona") or "Una persona del despacho")
            de_cada_quien.setdefault(quien, []).append(cuando)
    filas = (
        (tal_cual(quien), str(len(dias)), larga(min(dias)), larga(max(dias))) for quien, dias in de_cada_quien.items()
    )
    # La nube no sabe por cuál de sus años la abrieron.
    de_todos = "Cada vez que alguien abrió la auditoría de esta empresa, en cualquiera de sus años."
    return [
        "",
        "## Quién abrió la auditoría",
        "",
        de_todos,
        *_tabla(["Persona", "Veces", "La primera", "La última"], filas),
    ]


def _lo_sellado(archivos: dict[str, str]) -> list[str]:
    """Por área, como están en su carpeta."""
    renglones: list[str] = []
    for carpeta, suyos in groupby(archivos.items(), key=lambda uno: uno[0].rpartition("/")[0]):
        titulo = carpeta.replace("/", ": ") or "A la entrada del legajo"
        filas = ((tal_cual(relativa.rpartition("/")[2]), huella[:16]) for relativa, huella in suyos)
        renglones += ["", f"### {tal_cual(titulo)}", *_tabla(["Archivo", "Huella"], filas)]
    return renglones


def escribir_cierre(
    ruta: Path,
    que: Cierre,
    papeles: list[dict[str, Any]],
    nombres: dict[str, str],
    archivos: dict[str, str],
    bitacora: Bitacora | None,
    salieron: list[dict[str, Any]],
    conteos: list[tuple[str, str]],
    aparte: list[str],
) -> None:
    tarde = (que.cerrado - que.limite).days
    a_tiempo = "" if tarde <= 0 else f", {'un día' if tarde == 1 else f'{tarde} días'} después del último"
    aprobados = [p for p in papeles if p["estado"] == "revisado" and not p.get("no_llego")]
    renglones = [
        "# Cierre del legajo",
        "",
        f"El legajo de la auditoría {que.ejercicio} de {tal_cual(que.empresa)} se cerró el {larga(que.cerrado)}. "
        "Desde ese día nada se borra de él, y todo cambio lleva su razón, quién lo hizo y cuándo (NIA 230, párrafos 14 a 16).",
        *_tabla(
            ["Qué", "Cuándo o quién"],
            [
                ("Fecha del informe", _la_fecha(que)),
                ("Último día para cerrarlo", f"{larga(que.limite)} (60 días después del informe)"),
                ("Se cerró", larga(que.cerrado) + a_tiempo),
                ("Lo cerró", tal_cual(que.quien)),
                ("Papeles aprobados", f"{len(aprobados)} de {len(papeles)}"),
                ("Lo que se selló", f"{len(archivos) + 1:,} archivos, con éste"),
            ],
        ),
        *_abiertos([p for p in papeles if p not in aprobados], nombres),
        *_sin_contar(conteos),
        *_aparte(aparte),
        *_fuera(salieron),
        *_tarde(aprobados, que.fechado),
        *_quien_la_abrio(bitacora),
        "",
        "## Lo que se selló",
        "",
        "La huella de un archivo (SHA-256) cambia con cualquier cosa que se le cambie. Estos son los primeros 16 signos de cada "
        "una; la de este documento quedó con el sello de quien lo cerró.",
        *_lo_sellado(archivos),
    ]
    escribir(ruta, "\n".join(renglones), f"{que.empresa} · Ejercicio {que.ejercicio}")
