"""Del legajo del año pasado se apunta todo lo que hay, y se copian sus papeles."""

from pathlib import Path

from auditorias.copias.arbol import Arbol
from expediente.archivos import escribir
from expediente.tiempos import en_texto

PAPELES = (
    *(".xls", ".xlsx", ".xlsm", ".xlsb", ".xltx", ".xltm"),
    *(".doc", ".docx", ".docm", ".dotx", ".dotm"),
)


def es_papel(nombre: str) -> bool:
    return nombre.lower().endswith(PAPELES)


def apuntar(arbol: Arbol, lista: Path) -> int:
    """Un renglón por archivo, con su nombre, lo que pesa y cuándo cambió."""
    renglones = ["archivo\tbytes\tcambio"]
    for carpeta, archivos in arbol.carpetas.items():
        for nombre, (pesa, cambio) in archivos.items():
            # Un tabulador en un nombre correría las columnas.
            archivo = " ".join((carpeta + nombre).replace("\t", " ").splitlines())
            renglones.append(f"{archivo}\t{pesa}\t{en_texto(cambio / 1e7)}")
    escribir(lista, ("\n".join(renglones) + "\n").encode(errors="replace"))
    return len(renglones) - 1
