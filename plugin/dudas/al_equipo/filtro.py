"""El filtro de la carpeta del equipo: lo del cliente llega a los papeles; lo que hizo el despacho, no; lo dudoso se
detiene hasta que alguien lo decida."""

import os
import re
from collections.abc import Iterable, Mapping
from datetime import date, timedelta
from pathlib import Path, PurePosixPath
from typing import Any

from expediente import Falla, alta, contra_equipo, filtro
from expediente.dias import corta, dia
from expediente.nombres import plano
from papeles.hechura.entregas import MARCA

ESPERA = timedelta(days=7)
"""Lo que se le da a alguien para decidirlo antes de decírselo."""
SON = {"cliente": "Es del cliente: ya llega a los papeles.", "despacho": "Es del despacho: no llega a los papeles."}
# Lo que sale de un sistema o de un escáner no es un papel de nadie.
_TIPOS = (".xlsx", ".xlsm", ".xlsb", ".xls", ".docx", ".doc")
_DEL_DESPACHO = re.compile(r"\b(?:cedulas?|sumarias?|papel(?:es)? (?:de )?trabajo)\b")
# Las que se le pagan cada mes al IMSS llenan la carpeta de la nómina.
_DE_GOBIERNO = re.compile(
    r"\bcedulas? (?:de )?(?:determinacion|identificacion|liquidacion|emision|cuotas|diferencias|imss|sua|infonavit|mensual"
    r"|bimestral|fiscal|profesional)\b"
)
_DEL_CLIENTE = re.compile(
    r"\b(?:balanzas?|auxiliar(?:es)?|estados? de cuenta|polizas?|facturas?|nominas?|kardex|catalogo de cuentas|libro mayor)\b"
)


def _dudoso(ruta: str) -> bool:
    """Se llama como algo del cliente y como algo que hace el despacho."""
    lugar = PurePosixPath(ruta)
    separado = re.sub(r"(?<=[a-z])(?=[A-Z])", " ", lugar.stem)
    nombre = " ".join(re.findall(r"[^\W\d_]+", plano(separado)))
    if lugar.suffix.lower() not in _TIPOS or MARCA.strip().lower() in lugar.stem.lower():
        return False
    return bool(_DEL_CLIENTE.search(nombre) and _DEL_DESPACHO.search(_DE_GOBIERNO.sub(" ", nombre)))


def _cual(uno: Mapping[str, Any]) -> tuple[object, object]:
    return uno.get("pesa"), uno.get("cambio")


def _como_esta(datos: os.stat_result) -> dict[str, int]:
    return {"pesa": datos.st_size, "cambio": datos.st_mtime_ns}


def _al_dia(
    anos: dict[str, Any], ejercicio: str, hay: Mapping[str, os.stat_result], en_duda: set[str]
) -> dict[str, Any]:
    """
    Olvida lo que ya no está. De lo decidido no se vuelve a preguntar, aunque lo muevan, le cambien el nombre, se vaya y
    regrese, o sea la misma carpeta de otro año.
    """
    antes = anos.get(ejercicio) or {}
    decididos = {(ruta, *_cual(uno)): uno for suyos in anos.values() for ruta, uno in suyos.items() if "es" in uno}
    idos = {_cual(uno): ruta for ruta, uno in antes.items() if "es" in uno and ruta not in hay}
    quedan = {ruta: antes[ruta] for ruta in idos.values()}
    for ruta, datos in hay.items():
        suyo = _como_esta(datos)
        ya = decididos.get((ruta, *_cual(suyo))) or quedan.pop(idos.get(_cual(suyo), ""), None)
        if ruta in en_duda:
            ya = antes.get(ruta) or ya or {"desde": date.today().isoformat(), "motivo": "En duda"}
        elif antes.get(ruta, {}).get("es") == "cliente":
            ya = antes[ruta]
        if ya:
            quedan[ruta] = {**ya, **suyo}
    return dict(sorted(quedan.items()))


def revisar(trabajo: Path, ejercicio: str, espejo: Path, hay: Mapping[str, os.stat_result]) -> None:
    """Detiene lo que acaba de llegar."""
    # El que ya se reconoció como el papel de alguien no está en duda.
    del_equipo = {*contra_equipo.del_equipo(trabajo)}
    en_duda = {ruta for ruta in hay if _dudoso(ruta) and str(espejo / "archivos" / ruta) not in del_equipo}
    anos = filtro.FILTRO.leer(trabajo)["ejercicios"]
    if _al_dia(anos, ejercicio, hay, en_duda) != anos.get(ejercicio, {}):
        with filtro.FILTRO.cambiar(trabajo) as dato:
            dato["ejercicios"][ejercicio] = _al_dia(dato["ejercicios"], ejercicio, hay, en_duda)


def detenidos(trabajo: Path, ejercicio: str, hoy: date, pedidos: Iterable[str]) -> list[dict[str, Any]]:
    """Los que llevan una semana o más sin que nadie los decida, del más viejo al más nuevo."""
    ya = {*pedidos}
    esperan = [
        (desde, ruta, uno["motivo"])
        for ruta, uno in filtro.leer(trabajo, ejercicio).items()
        if "es" not in uno and (desde := dia(uno.get("desde"))) and desde <= hoy - ESPERA
    ]
    return [
        {
            "archivo": PurePosixPath(ruta).name,
            "carpeta": None if "/" not in ruta else str(PurePosixPath(ruta).parent),
            "motivo": motivo,
            "desde_texto": corta(desde, hoy),
            "al_equipo": ruta in ya,
        }
        for desde, ruta, motivo in sorted(esperan)
    ]


def decididos(trabajo: Path, ejercicio: str) -> list[str]:
    """Dónde están. Otra compu de la auditoría puede no saberlo todavía."""
    return [ruta for ruta, uno in filtro.leer(trabajo, ejercicio).items() if "es" in uno]


def _los_que_se_llaman(archivo: str, rutas: Iterable[str]) -> list[str]:
    """Con su carpeta, o con su lugar en la copia, es uno solo. Cada disco compone los acentos a su modo."""
    dicho, planas = plano(archivo), {ruta: plano(ruta) for ruta in rutas}
    if "/" in dicho:
        return [
            ruta for ruta, suya in planas.items() if dicho in (suya, f"./{suya}") or dicho.endswith(f"/archivos/{suya}")
        ]
    return [ruta for ruta, suya in planas.items() if dicho == PurePosixPath(suya).name]


def decidir(trabajo: Path, ejercicio: str, archivo: str, es: str, quien: str) -> str:
    """
    `archivo`, con su carpeta si hay dos que se llaman igual. También uno del cliente que se tomó por el papel de alguien
    del equipo, porque se llaman igual.
    """
    if es not in SON:
        raise Falla("Un archivo es del cliente o del despacho.")
    espejo = alta.del_ano(trabajo, ejercicio)["espejos"].get("equipo") or ""
    casa = Path(espejo, "archivos")
    tomados = {
        str(Path(uno).relative_to(casa)) for uno in contra_equipo.del_equipo(trabajo) if Path(uno).is_relative_to(casa)
    }
    with filtro.FILTRO.cambiar(trabajo) as dato:
        suyos = dato["ejercicios"].setdefault(ejercicio, {})
        son = _los_que_se_llaman(archivo, {*suyos, *tomados})
        if len(son) != 1:
            raise Falla(
                "Hay más de uno que se llama así: di también su carpeta, o “./” si no está en ninguna."
                if son
                else "Ese archivo no está detenido en esta compu. Si lo detuvo otra, tráelo con `espejo_carpeta.py lo_nuevo --de equipo`."
            )
        hoy = date.today().isoformat()
        if son[0] not in suyos:
            suyos[son[0]] = {"desde": hoy, "motivo": "Se llama como un papel", **_como_esta((casa / son[0]).stat())}
        suyos[son[0]] |= {"es": es, "quien": quien, "fecha": hoy}
    return SON[es]
