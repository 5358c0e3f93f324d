"""Qué tan fuerte es la evidencia de cada papel. Corre en la carpeta de la auditoría.

semaforo.py markdown [--docx ARCHIVO] [--ejercicio E]
semaforo.py origen --lugar L --viene V [--copia si|no] [--ejercicio E]
                                      de dónde viene un documento que ya citó un papel aprobado; lo corre el “Así” de su tarjeta
"""

from comun import correr, donde, exigir, la_persona, opciones, responder, responder_escrito
from expediente import origenes


def markdown(args: list[str]) -> None:
    from firma.evidencia import escrita

    dadas = opciones(args, ["ejercicio", "docx"])
    responder_escrito(dadas, escrita(*donde(dadas), "semaforo"))


def origen(args: list[str]) -> None:
    la_persona("Eso lo contesta una persona, en su tarjeta.")
    dadas = opciones(args, ["lugar", "viene", "copia", "ejercicio"])
    lugar, viene = exigir(dadas, "lugar", "viene")
    origenes.anotar(*donde(dadas), [(lugar, viene, {"si": True, "no": False}.get(dadas.get("copia", "")))])
    responder({"ok": True})


if __name__ == "__main__":
    correr({"markdown": markdown, "origen": origen})
