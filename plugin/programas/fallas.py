"""Lo que falló de Varemo en las auditorías de esta compu.

fallas.py papeles --desde 2026-10-09T18:00:00.000Z --json --trabajo T …    los papeles que no pudieron terminar
"""

from comun import con_auditorias, correr, exigir, opciones, responder


def papeles(args: list[str]) -> None:
    from soporte.fallas.papeles import que_fallaron

    trabajos, resto = con_auditorias(args)
    (desde,) = exigir(opciones(resto, ["desde"]), "desde")
    responder({"papeles": que_fallaron(trabajos, desde)})


if __name__ == "__main__":
    correr({"papeles": papeles})
