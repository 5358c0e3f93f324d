"""La evidencia en contra de las conclusiones importantes. Corre en la carpeta de la auditoría.

abogado.py ver                             lo que se halló y las conclusiones que faltan
abogado.py encargo --rubro R --papel P     lo que se le pasa tal cual a varemo:abogado, y la versión que va a revisar
abogado.py anotar --desde -                lo que contestó: {"rubro", "papel", "version", "revisado", "hallazgos": [{"peso":
    cambia|debilita|no_cambia, "conclusion", "evidencia", "como", "fuente": {"carpeta", "ruta", "lugar"}}]}

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date

from comun import correr, donde, exigir, leer_desde, opciones, responder


def ver(args: list[str]) -> None:
    from firma.caso import Caso
    from firma.excelencia import abogado
    from firma.excelencia.papeles import Revisados

    todos = Revisados(Caso(*donde(opciones(args, ["ejercicio"])), date.today()))
    responder(abogado.ver(todos) or {"hallazgos": [], "sin_hallazgos": [], "faltan": []})


def encargo(args: list[str]) -> None:
    from firma.excelencia import abogado

    dadas = opciones(args, ["ejercicio", "rubro", "papel"])
    responder(abogado.encargo(*donde(dadas), *exigir(dadas, "rubro", "papel")))


def anotar(args: list[str]) -> None:
    from firma.excelencia import abogado

    dadas = opciones(args, ["ejercicio", "desde"])
    responder(abogado.anotar(*donde(dadas), leer_desde(*exigir(dadas, "desde"))))


if __name__ == "__main__":
    correr({"ver": ver, "encargo": encargo, "anotar": anotar})
