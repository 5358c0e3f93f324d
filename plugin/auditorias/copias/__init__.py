"""Las copias de las carpetas ajenas de una auditoría, en las que trabaja el asistente.

De la carpeta del cliente, la del equipo y el legajo sólo se lee. Cada copia vive junto a la carpeta de
trabajo: lo copiado, con sus mismos nombres, en `archivos`, y por dónde va, en `_control`.
"""
