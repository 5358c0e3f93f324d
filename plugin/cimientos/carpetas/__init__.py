"""Lo que se lee de las carpetas del cliente y del equipo, sin cambiarlas."""
