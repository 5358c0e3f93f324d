"""El borrador de la carta de encargo. Corre en la carpeta de la auditoría.

encargo.py ver [--honorarios 250000 --de cobrado|cotizador] [--docx RUTA]

Sin honorarios, su monto queda por completar. Acepta --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date
from pathlib import Path

from comun import correr, donde, opciones, responder


def ver(args: list[str]) -> None:
    from agenda.encargo.carta import markdown
    from cimientos.formato.documento import como_se_lee, escribir

    dadas = opciones(args, ["ejercicio", "honorarios", "de", "docx"])
    trabajo, ejercicio = donde(dadas)
    texto = markdown(trabajo, ejercicio, date.today(), dadas.get("honorarios"), dadas.get("de"))
    if docx := dadas.get("docx"):
        escribir(Path(docx), texto, "Carta de encargo", "Borrador")
    responder({"ok": True, "markdown": como_se_lee(texto)})


if __name__ == "__main__":
    correr({"ver": ver})
