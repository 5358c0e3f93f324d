"""Lo que llevan hecho los papeles de una auditoría, para su tablero."""
