"""Lo que el sistema, o un programa abierto, deja en una carpeta: no es de nadie."""

_DEL_SISTEMA = {".ds_store", "thumbs.db", "desktop.ini", "icon\r"}
_DE_PASO = ("~$", ".~lock.")


def es_de_nadie(nombre: str) -> bool:
    """El nombre solo, sin su carpeta. Windows lo escribe a veces con mayúscula."""
    return nombre.startswith(_DE_PASO) or nombre.lower() in _DEL_SISTEMA
