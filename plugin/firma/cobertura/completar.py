"""Los papeles que se hicieron en la visita preliminar y nadie siguió hasta el cierre, los lleve la compu que los lleve."""

from collections.abc import Mapping, Sequence
from typing import Any

from dudas.cliente.palabras import enumerar
from expediente import cuentas, visitas
from expediente.dias import meses
from firma.caso import Caso, Dicho
from firma.minimo import SE_NOMBRAN
from papeles.hechura.corridas import con_la_que_lo_hizo


def _citados(papeles: Sequence[Mapping[str, Any]]) -> str:
    return enumerar([f"“{uno['nombre']}”" for uno in papeles], SE_NOMBRAN)


def ver(caso: Caso) -> Dicho:
    """No detiene la fecha: la pregunta quien la anota (`firma/por_preguntar.py`). En `papeles`, los que se le piden a esta compu."""
    suyos = [con_la_que_lo_hizo(caso.trabajo, uno) for uno in caso.papeles_de_todas]
    de_hoy = {**caso.avance, "papeles": suyos}
    sin_cuentas = not any(map(cuentas.del_rubro, caso.avance["rubros"]))
    faltan = visitas.de_la_preliminar(de_hoy) if sin_cuentas else visitas.sin_completar(de_hoy)
    if not faltan or not (plan := caso.avance["visitas"].get("decidida")):
        return Dicho()
    if sin_cuentas:
        # Sin ellas no se sabe cuáles cambian con el resto del año, como los bancos, y cuáles no, como la planeación.
        les_falta = "le falta" if len(faltan) == 1 else "les falta"
        texto = f"falta anotar las cuentas de la balanza con su saldo: sin ellas no se sabe si a {_citados(faltan)}, de la visita preliminar, {les_falta} revisar de {meses(plan['final']['desde'], plan['final']['hasta'])} (NIA 330, párrafo 22)"
        return Dicho({"texto": texto, "papeles": [], "sin_cuentas": True}, mas=[texto])
    alla = [uno for uno in faltan if uno.get("va_en_otra") and not uno.get("sin_acceso")]
    se_hizo = "se hizo" if len(faltan) == 1 else "se hicieron"
    texto = f"{_citados(faltan)} {se_hizo} en la visita preliminar, y falta revisar de {meses(plan['final']['desde'], plan['final']['hasta'])} (NIA 330, párrafo 22)"
    if alla:
        cuales = "" if len(alla) == len(faltan) else f"{_citados(alla)} "
        completa = (
            "se completa en la compu que lo lleva" if len(alla) == 1 else "se completan en la compu que los lleva"
        )
        texto = f"{texto}; {cuales}{completa}"
    aqui = [{"rubro": str(uno["rubro"]), "papel": uno["nombre"]} for uno in faltan if uno not in alla]
    return Dicho({"texto": texto, "papeles": aqui}, mas=[texto])
