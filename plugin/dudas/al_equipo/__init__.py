"""Lo que se le pide al equipo."""
