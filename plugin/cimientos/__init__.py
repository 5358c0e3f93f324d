"""Lo que usan todos los demás: la nube del despacho, el formato de los papeles y las carpetas ajenas."""

from pathlib import Path

PLUGIN = Path(__file__).resolve().parent.parent
