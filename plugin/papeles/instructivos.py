"""Cómo se hace cada papel. Varemo trae algunos; el que la auditoría tenga en `instructivos/` va primero y tapa al suyo.

Lo que decía el de Varemo cuando entró el de la auditoría se recuerda, renglón por renglón, en `_control/instructivos.json`:
si una versión nueva lo corrige, se ofrece juntarlos.

    {"Arqueo de caja.md": {"desde": …, "renglones": ["9f2c…", …], "quien": "Ana", "razon": "El nuestro ya lo dice."}}
"""

from collections.abc import Iterator
from hashlib import sha256
from pathlib import Path
from typing import Any

from cimientos import PLUGIN
from expediente import Falla, alta, avance
from expediente.nombres import plano
from expediente.registro import Registro
from expediente.tiempos import ahora

VISTOS = Registro("instructivos.json", {}, lambda dato: all(isinstance(uno, dict) for uno in dato.values()))


def _en(carpeta: Path) -> dict[str, Path]:
    return {plano(archivo.stem): archivo for archivo in sorted(carpeta.glob("*.md"))}


def de_varemo() -> dict[str, Path]:
    return _en(PLUGIN / "instructivos")


def de_la_auditoria(trabajo: Path) -> dict[str, Path]:
    """“GENERALES - REVELACIONES CONTRA LAS NIF” lleva antes su área: es el de ese papel."""
    suyos = _en(Path(trabajo, "instructivos"))
    return {nombre.partition(" - ")[2]: archivo for nombre, archivo in suyos.items() if " - " in nombre} | suyos


def todos(trabajo: Path) -> dict[str, Path]:
    """Por el nombre de su papel, el que se usa."""
    return de_varemo() | de_la_auditoria(trabajo)


def _renglones(archivo: Path) -> dict[str, str]:
    """Los que dicen algo, cada uno por su huella."""
    dichos = (" ".join(renglon.split()) for renglon in archivo.read_text(encoding="utf-8").splitlines())
    return {sha256(dicho.encode()).hexdigest()[:16]: dicho for dicho in dichos if dicho}


def _tapa(trabajo: Path) -> Iterator[tuple[str, Path, Path]]:
    """Los de Varemo que nadie lee aquí: el de la auditoría se llama igual."""
    suyos = de_la_auditoria(trabajo)
    for nombre, de_fabrica in de_varemo().items():
        if nombre in suyos:
            yield de_fabrica.name, suyos[nombre], de_fabrica


def tapados(trabajo: Path) -> list[dict[str, Any]]:
    """Las correcciones de Varemo que el instructivo de la auditoría no deja llegar a sus papeles."""
    vistos, hallados = VISTOS.leer(trabajo), []
    if faltan := {nombre: de_fabrica for nombre, _, de_fabrica in _tapa(trabajo) if nombre not in vistos}:
        with VISTOS.cambiar(trabajo) as dato:
            for nombre, de_fabrica in faltan.items():
                dato.setdefault(nombre, {"desde": ahora(), "renglones": list(_renglones(de_fabrica))})
        vistos = VISTOS.leer(trabajo)
    rubros = {plano(p["nombre"]): str(p["rubro"]) for a in alta.anos(trabajo) for p in avance.leer(trabajo, a)["papeles"]}
    for nombre, suyo, de_fabrica in _tapa(trabajo):
        antes, hoy, dice = set(vistos[nombre].get("renglones", [])), _renglones(de_fabrica), _renglones(suyo)
        # Lo que ya se juntó no falta.
        nuevos = [dicho for huella, dicho in hoy.items() if huella not in antes and huella not in dice]
        quitados = sum(huella not in hoy and huella in dice for huella in antes)
        if nuevos or quitados:
            papel = de_fabrica.stem
            de_cual = {"archivo": nombre, "rubro": rubros.get(plano(papel), ""), "papel": papel}
            hallados.append({**de_cual, "desde": vistos[nombre].get("desde"), "nuevos": nuevos, "quitados": quitados})
    return hallados


def tapado_visto(trabajo: Path, archivo: str, quien: str, razon: str) -> None:
    """Ya se juntaron, o se queda el de la auditoría: no se vuelve a ofrecer mientras Varemo no lo cambie otra vez."""
    de_fabrica = next((suyo for nombre, _, suyo in _tapa(trabajo) if nombre == archivo), None)
    if de_fabrica is None:
        raise Falla(f"El instructivo de la auditoría no tapa a ninguno que se llame “{archivo}”.")
    visto = {"desde": ahora(), "renglones": list(_renglones(de_fabrica)), "quien": quien, "razon": razon}
    with VISTOS.cambiar(trabajo) as dato:
        dato[archivo] = visto
