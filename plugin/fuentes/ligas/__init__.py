"""
El legajo del equipo: lo terminado y lo aprobado, con sus fuentes, en la carpeta que todos comparten.

    Legajo 2026 (Varemo)/500 EFECTIVO/Bancos.xlsx                lo aprobado
    Legajo 2026 (Varemo)/500 EFECTIVO/Fuentes/Balanza.xlsx       de dónde salió
    Legajo 2026 (Varemo)/Por aprobar/500 EFECTIVO/Arqueo.xlsx    lo que todavía no aprueba nadie
"""
