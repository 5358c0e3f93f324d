"""Lo que pasa al revisar un papel: lo que tiene abierto, si cuadra, si alguien lo cambió, y su aprobación."""
