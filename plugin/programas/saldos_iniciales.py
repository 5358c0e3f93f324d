"""Los saldos con que arranca el año de la auditoría en que se está.

saldos_iniciales.py ver         lo que ya se dijo; `anterior` falta si nadie ha dicho quién auditó
saldos_iniciales.py anterior --audito otro|nadie|despacho|nueva --fuente F [--nombre DESPACHO]    quién auditó el año
    anterior; nueva, si la empresa empezó en éste
saldos_iniciales.py concluir --concluye bien|sin_evidencia|incorreccion|politicas    lo que dice su papel, ya terminado: no traen
    incorrecciones materiales; no hubo evidencia suficiente; traen una sin corregir; o las políticas no son las mismas

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, exigir, opciones, responder

from expediente import saldos
from expediente.campos import uno_de
from firma.saldos import se_llevo_aqui


def ver(args: list[str]) -> None:
    trabajo, ejercicio = donde(opciones(args, ["ejercicio"]))
    antes = str(int(ejercicio) - 1)
    # El que se llevó aquí mismo no se le pregunta a nadie.
    aqui = se_llevo_aqui(trabajo, antes)
    sabido = (
        {"anterior": {"audito": "despacho", "fuente": f"La auditoría de {antes} se llevó aquí mismo"}} if aqui else {}
    )
    responder(sabido | saldos.del_ano(trabajo, ejercicio))


def anterior(args: list[str]) -> None:
    dadas = opciones(args, ["audito", "nombre", "fuente", "quien", "ejercicio"])
    trabajo, ejercicio = donde(dadas)
    audito = uno_de(dadas, "audito", saldos.AUDITO)
    fuente, quien = exigir(dadas, "fuente", "quien")
    responder(saldos.anotar_anterior(trabajo, ejercicio, audito, fuente, quien, dadas.get("nombre", "").strip()))


def concluir(args: list[str]) -> None:
    dadas = opciones(args, ["concluye", "ejercicio"])
    responder({"ok": True, **saldos.concluir(*donde(dadas), *exigir(dadas, "concluye"))})


if __name__ == "__main__":
    correr({"ver": ver, "anterior": anterior, "concluir": concluir})
