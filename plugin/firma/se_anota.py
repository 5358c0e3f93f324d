"""De estos papeles, quien firma lee lo que concluyeron en su registro: sin él, parecería que no se han hecho."""

from pathlib import Path

from expediente import avance, estimaciones, saldos
from expediente.de_un_papel import el_papel
from expediente.papel import Papel
from firma.marcha.conclusion import SE_LLAMA

_CON = {
    SE_LLAMA: "marcha.py concluir",
    (saldos.SE_LLAMA,): "saldos_iniciales.py concluir",
    (estimaciones.SE_LLAMA,): "estimaciones.py anotar",
}


def que_falta(trabajo: Path, ejercicio: str, papel: Papel) -> str:
    """Lo que sigue de uno que acaba de pasar su revisión, para el asistente; casi ninguno lleva nada."""
    todos = avance.leer(trabajo, ejercicio)["papeles"]
    con = next(
        (con for nombres, con in _CON.items() if (el_papel(todos, *nombres) or {}).get("nombre") == papel["nombre"]), ""
    )
    return (
        f"Falta anotar lo que concluyó, con `{con}`: de ahí lo lee quien firma."
        if con and papel["estado"] == "listo"
        else ""
    )
