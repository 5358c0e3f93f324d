"""El cambio que se le hace a un legajo ya cerrado: lo pide el asistente y lo abre una persona, en la tarjeta que eso le deja en su
chat. Cuenta con su sello.

La tarjeta es una pregunta como las demás, y dice qué se abre con ella:

    {"id": "Q3", "tipo": "si_no", …, "cambio": {"ejercicio": "2026", "que": "La sumaria", "razon": "Faltó aprobarla"}}
"""

from pathlib import Path

from expediente import Falla, avance, legajo, sellos
from expediente.candado import candado
from expediente.del_ano import DelAno
from expediente.preguntas import PREGUNTAS, SE_ESPERA, retirar
from expediente.tiempos import ahora


def _exigir_que_se_pueda(ejercicio: str, del_ano: DelAno) -> None:
    suyo = del_ano["legajo"]
    if not suyo.get("cerrado"):
        # Con el año que sigue ya abierto, lo que no dice de cuál es se toma por de ése.
        raise Falla(f"El legajo de {ejercicio} todavía no se cierra: sus papeles se cambian como siempre.")
    if otro := legajo.abierto(suyo):
        raise Falla(f"Ya hay un cambio abierto ({otro['id']}): termínalo antes de abrir otro.")


def pedir(trabajo: Path, ejercicio: str, que: str, razon: str) -> str:
    """Contesta el número de su tarjeta. La de antes ya no se contesta: se pide otra cosa."""
    _exigir_que_se_pueda(ejercicio, avance.leer(trabajo, ejercicio))
    with candado(trabajo):
        for una in PREGUNTAS.todas(trabajo):
            if una.get("estado") in SE_ESPERA and (una.get("cambio") or {}).get("ejercicio") == ejercicio:
                retirar(trabajo, una["id"], "El cambio se pidió otra vez.")
        tarjeta = {
            "t": ahora(),
            "tipo": "si_no",
            "estado": "abierta",
            "ejercicio": ejercicio,
            "titulo": "Un cambio al legajo cerrado",
            "pregunta": f"¿Se abre el de {ejercicio} para esto? {que}",
            "evidencia": razon,
            "fundamento": "NIA 230, párrafo 16",
            "cambio": {"ejercicio": ejercicio, "que": que, "razon": razon},
        }
        return PREGUNTAS.agregar(trabajo, tarjeta)[0]


def abrir(trabajo: Path, pedido: dict[str, str], quien: str) -> str:
    """`pedido`: lo que leyó en su tarjeta. Contesta cómo se llama el cambio."""
    ejercicio = pedido["ejercicio"]
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        ya = legajo.abierto(del_ano["legajo"]) or {}
        if all(ya.get(campo) == pedido[campo] for campo in ("que", "razon")):
            # Algo lo cortó antes de anotar su respuesta.
            return str(ya["id"])
        _exigir_que_se_pueda(ejercicio, del_ano)
        suyo = {
            "que": pedido["que"],
            "razon": pedido["razon"],
            "quien": quien,
            "fecha": sellos.momento(trabajo)["fecha"],
        }
        # La de la nube no sirve para saber qué papel se hizo después: ellos dicen la del reloj de esta compu.
        return legajo.abrir(trabajo, ejercicio, del_ano["legajo"], {**suyo, "desde": ahora()})
