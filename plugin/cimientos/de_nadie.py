"""Lo que el sistema, o un programa abierto, deja en una carpeta: no es de nadie."""

_DEL_SISTEMA = {
    ".ds_store",
    "thumbs.db",
    "desktop.ini",
    "icon\r",
    "system volume information",
    "$recycle.bin",
    "lost+found",
}
_DE_PASO = ("~$", ".~lock.", ".Trash", ".Spotlight-V100", ".fseventsd")


def es_de_nadie(nombre: str) -> bool:
    """El nombre solo, sin su carpeta. Windows lo escribe a veces con mayúscula."""
    return nombre.startswith(_DE_PASO) or nombre.lower() in _DEL_SISTEMA
