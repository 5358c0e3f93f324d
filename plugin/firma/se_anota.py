"""De estos papeles, quien firma lee lo que concluyeron en su registro: sin él, parecería que no se han hecho."""

from expediente import estimaciones, saldos
from expediente.nombres import plano
from firma.marcha.conclusion import SE_LLAMA

_CON = {
    **dict.fromkeys(SE_LLAMA, "marcha.py concluir"),
    saldos.SE_LLAMA: "saldos_iniciales.py concluir",
    estimaciones.SE_LLAMA: "estimaciones.py anotar",
}


def que_falta(papel: dict[str, str]) -> str:
    """Lo que sigue de uno que acaba de pasar su revisión, para el asistente; casi ninguno lleva nada."""
    con = next((con for nombre, con in _CON.items() if nombre in plano(papel["nombre"])), "")
    return f"Falta anotar lo que concluyó, con `{con}`: de ahí lo lee quien firma." if con and papel["estado"] == "listo" else ""
