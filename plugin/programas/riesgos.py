"""Los riesgos de la auditoría y lo que les respondió. Corre en la carpeta de la auditoría.

riesgos.py ver                 cada uno, con su número y los papeles que lo prueban
riesgos.py markdown [--docx ARCHIVO]
riesgos.py corregir --desde -  [--suma]    lo que el asistente pidió cambiarle a la matriz, cuando alguien lo confirma
riesgos.py concluir --id R3 --conclusion T --quien Q [--vio HUELLA]   una persona, desde la aplicación, con sus papeles aprobados
riesgos.py anotar --indicio "4101|corte" --quien Q [--vio "6|65"]    lo que proponen las pólizas, a la matriz de riesgos; una
                               persona, que leyó cuántas son y su puntaje más alto
riesgos.py descartar --indicio "4101|corte" --porque T --quien Q [--vio "6|65"]

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from comun import correr, donde, exigir, leer_desde, opciones, responder, responder_escrito


def ver(args: list[str]) -> None:
    from expediente import avance, riesgos

    trabajo, ejercicio = donde(opciones(args, ["ejercicio"]))
    suyo = riesgos.leer(trabajo, ejercicio)
    todos = riesgos.todos(suyo, avance.leer(trabajo, ejercicio))
    responder([{**uno, "papeles": riesgos.lo_prueban(suyo, uno)} for uno in todos])


def markdown(args: list[str]) -> None:
    from firma.evidencia import escrita

    dadas = opciones(args, ["ejercicio", "docx"])
    responder_escrito(dadas, escrita(*donde(dadas), "riesgos"))


def corregir(args: list[str]) -> None:
    from expediente import riesgos

    dadas = opciones(args, ["ejercicio", "desde"], ["suma"])
    (desde,) = exigir(dadas, "desde")
    responder({"ok": True, "id": riesgos.anotar(*donde(dadas), leer_desde(desde), "suma" in dadas)})


def concluir(args: list[str]) -> None:
    from firma.evidencia import riesgos

    dadas = opciones(args, ["ejercicio", "id", "conclusion", "quien", "vio"])
    id, conclusion = exigir(dadas, "id", "conclusion")
    riesgos.concluir(*donde(dadas), id, conclusion, dadas.get("quien", ""), dadas.get("vio", ""))
    responder({"ok": True})


def _decide(args: list[str], *pide: str) -> None:
    from firma.evidencia import indicios

    dadas = opciones(args, ["ejercicio", "indicio", "quien", "vio", *pide])
    (clave,) = exigir(dadas, "indicio")
    porque = dadas.get("porque", "") if pide else None
    indicios.decidir(*donde(dadas), clave, dadas.get("quien", ""), porque, dadas.get("vio", ""))
    responder({"ok": True})


def anotar(args: list[str]) -> None:
    _decide(args)


def descartar(args: list[str]) -> None:
    _decide(args, "porque")


if __name__ == "__main__":
    correr(
        {
            "ver": ver,
            "markdown": markdown,
            "corregir": corregir,
            "concluir": concluir,
            "anotar": anotar,
            "descartar": descartar,
        }
    )
