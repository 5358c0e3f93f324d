"""Lo que se le pide al equipo por lo que se vio en las carpetas: cada cosa con sus archivos y su porqué."""

import re
from collections import Counter
from collections.abc import Container, Iterable, Iterator
from pathlib import Path, PurePosixPath
from typing import Any, NamedTuple

from dudas.cliente import puntos
from dudas.cliente.palabras import enumerar, seguida
from equipo.entre_compus.papeles import las_demas
from expediente import avance, grupo, integridad, solicitudes
from expediente.auditable import no_se_acepto
from expediente.nombres import plano

_CARTA = "carta de encargo"
_YA_SE_ABRE = re.compile(r"\b(?:sin (?:contrasena|clave|password)|desbloquead[oa])\b")


class EnArchivo(NamedTuple):
    ruta: str
    """En su copia."""
    cosas: list[str]
    pide: str
    """Su renglón en el mensaje, después de su nombre."""

    def para_ver(self) -> dict[str, Any]:
        lugar = PurePosixPath(self.ruta)
        carpeta = "" if lugar.parent == PurePosixPath() else str(lugar.parent)
        return {"archivo": lugar.name, "carpeta": carpeta, "cosas": self.cosas}


class Cosa(NamedTuple):
    tipo: str
    titulo: str
    porque: str
    archivos: list[EnArchivo]
    pide: str = ""
    """Si no es de ningún archivo."""

    def renglones(self) -> list[str]:
        """Uno por archivo; con su carpeta si otro se llama igual."""
        nombres = [PurePosixPath(uno.ruta).name for uno in self.archivos]
        return (
            [self.pide]
            if self.pide
            else [
                f"“{uno.ruta if nombres.count(nombre) > 1 else nombre}”{uno.pide}"
                for uno, nombre in zip(self.archivos, nombres, strict=True)
            ]
        )

    def lo_pedido(self) -> list[str]:
        return [f"{self.tipo}:{uno.ruta}:{'; '.join(uno.cosas)}" for uno in self.archivos] or [self.tipo]


def _sin_repetir(visto: dict[str, Any]) -> Iterator[tuple[str, dict[str, Any]]]:
    """El mismo archivo puede estar en la carpeta del equipo y en la del cliente."""
    ya = set()
    for suyos in visto["archivos"].values():
        for ruta, (pesa, cambio, hallado) in suyos.items():
            cual = PurePosixPath(ruta).name, pesa, cambio
            if cual not in ya:
                ya.add(cual)
                yield ruta, hallado


def _nombre(ruta: str) -> str:
    """Sin lo que sólo dice que ya se abre: «Nómina (sin contraseña)» es «Nómina»."""
    return " ".join(re.findall(r"\w+", _YA_SE_ABRE.sub(" ", plano(PurePosixPath(ruta).stem).replace("_", " "))))


def _por_sacar(hallado: dict[str, list[str]]) -> Iterator[Cosa]:
    if hallado:
        yield Cosa(
            "sacar",
            "Vuelvan a sacar del sistema, tal cual y todos el mismo día:",
            "si a un reporte le agregan algo, o entre uno y otro cambia una póliza, ya no se sabe cuál saldo es el bueno.",
            [EnArchivo(ruta, cosas, f" {'; '.join(map(seguida, cosas))}.") for ruta, cosas in sorted(hallado.items())],
        )


def _tipo(ruta: str) -> str:
    """“Bancos.xlsx” no es “Bancos.pdf”; lo de un zip sale con cualquiera."""
    return PurePosixPath(ruta).suffix[:4].lower().replace(".zip", "")


def _como_se_reconocen(rutas: Iterable[str]) -> dict[str, set[str]]:
    """Por su lugar en la carpeta y, el único de su tipo que se llama así en ella, por su nombre."""
    suyos = {ruta: f"{_nombre(ruta)}{_tipo(ruta)}" for ruta in rutas}
    cuantos = Counter(suyos.values())
    return {ruta: {plano(ruta), *([nombre] if cuantos[nombre] == 1 else [])} for ruta, nombre in suyos.items()}


def _ya_se_abren(visto: dict[str, Any]) -> set[str]:
    """
    Lo que el equipo vuelve a mandar queda en su carpeta, y el que tiene contraseña sigue en la del cliente. Si éste se guardó después,
    es otra versión; menos si el del equipo llegó cuando él ya estaba: es su original, que dice una fecha de antes.
    """
    del_equipo, del_cliente = (visto["archivos"].get(de, {}) for de in ("equipo", "cliente"))
    abren = dict[str, tuple[int, int]]()
    for ruta, unos in _como_se_reconocen(del_equipo).items():
        if not del_equipo[ruta][2].get("contrasena"):
            abren |= dict.fromkeys({*unos, _nombre(ruta)}, _cuando(del_equipo[ruta]))

    def ya(uno: str, cerrado: tuple[int, int]) -> bool:
        return uno in abren and (abren[uno][0] >= cerrado[0] or abren[uno][1] > cerrado[1])

    return {
        ruta
        for ruta, unos in _como_se_reconocen(del_cliente).items()
        if any(ya(uno, _cuando(del_cliente[ruta])) for uno in unos)
    }


def _cuando(visto: list[Any]) -> tuple[int, int]:
    """Se guardó y llegó. Lo segundo no se sabe de lo que miró una versión de antes."""
    return visto[1], visto[2].get("llego", 0)


def _con_contrasena(archivos: dict[str, dict[str, Any]], ya_se_abren: Container[str]) -> Iterator[Cosa]:
    otra_vez = {
        _nombre(ruta)
        for ruta, hallado in archivos.items()
        if not hallado.get("contrasena") and _YA_SE_ABRE.search(plano(ruta))
    }
    cerrados = [
        ruta
        for ruta, hallado in archivos.items()
        if hallado.get("contrasena") and ruta not in ya_se_abren and _nombre(ruta) not in otra_vez
    ]
    if cerrados:
        yield Cosa(
            "contrasena",
            "Mándenlos sin contraseña, o dígannos cuál es:",
            "sin ella no se pueden leer, y lo que dicen no entra a ningún papel.",
            [EnArchivo(ruta, ["No se abre sin su contraseña"], "") for ruta in cerrados],
        )


def _hojas(archivos: dict[str, dict[str, Any]]) -> Iterator[Cosa]:
    suyas = {ruta: hallado["hojas"] for ruta, hallado in archivos.items() if hallado.get("hojas")}
    if suyas:
        yield Cosa(
            "hojas",
            "Manden otra vez, sin lo que es de otra empresa:",
            "lo de otra empresa es confidencial, y no debe estar en esta auditoría.",
            [EnArchivo(ruta, [_escondida(una) for una in hojas], f": {_sin(hojas)}.") for ruta, hojas in suyas.items()],
        )


def _escondida(hoja: str) -> str:
    return f"La hoja escondida “{hoja}” trae el RFC de otra empresa"


def _sin(hojas: list[str]) -> str:
    nombres = enumerar([f"“{una}”" for una in hojas])
    if len(hojas) == 1:
        return f"quiten la hoja escondida {nombres}, que trae el RFC de otra empresa"
    return f"quiten las hojas escondidas {nombres}, que traen el RFC de otra empresa"


def _la_carta(trabajo: Path, ejercicio: str, ya_se_pide: Iterable[str]) -> Iterator[Cosa]:
    """Si alguien anotó que se firmó, o ya se pide de otra manera, no hace falta."""
    anotada = avance.leer(trabajo, ejercicio)["fechas"].get("carta")
    if not anotada and not any(_CARTA in plano(uno) for uno in ya_se_pide):
        yield Cosa(
            "carta",
            f"La carta de encargo firmada, la de {ejercicio}:",
            "se firma antes de empezar, y el informe no se fecha sin ella (NIA 210, párrafo 10).",
            [],
            "No la vimos en la carpeta del equipo ni en la del cliente: si ya la tienen, súbanla.",
        )


def por_pedir(trabajo: Path, ejercicio: str, pendientes: Iterable[puntos.Punto]) -> list[Cosa]:
    visto = integridad.leer(trabajo, ejercicio)
    if (
        not visto["archivos"]
        or not avance.sigue_abierto(avance.leer(trabajo, ejercicio))
        or no_se_acepto(trabajo, ejercicio)
    ):
        return []
    archivos = dict(_sin_repetir(visto))
    al_cliente = (
        una["pide"] for una in solicitudes.leer(trabajo, ejercicio)["solicitudes"] if una["estado"] == "pendiente"
    )
    ya_se_pide = [*(uno.pide for uno in pendientes), *al_cliente]
    return [
        *_por_sacar((visto.get("balanzas") or {}).get("hallado") or {}),
        *_con_contrasena(archivos, _ya_se_abren(visto)),
        # En un grupo, las demás empresas también son de la auditoría.
        *(() if grupo.es_de_grupo(trabajo, ejercicio, las_demas(trabajo, ejercicio)) else _hojas(archivos)),
        *(_la_carta(trabajo, ejercicio, ya_se_pide) if visto.get("falta_carta") else ()),
    ]
