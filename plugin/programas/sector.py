"""La empresa contra su giro, en los datos públicos del INEGI. Corre en la carpeta de la auditoría.

sector.py ver                                       qué esperar de cada indicador en su analítico, y lo que se suele encontrar en
    el giro
sector.py tamano [--estrato 2 [--quien NOMBRE]]     cuántas personas trabajan en ella: lo que contestó alguien (1, hasta 10; 2,
    hasta 50; 3, hasta 250; 4, más) o, sin --estrato, las de su nómina timbrada
sector.py aprendido [--guardar] --trabajo CARPETA… [--ausente=CARPETA]…    lo que se halló en las auditorías de esas empresas; lo corre
    la aplicación. Las ausentes hoy no se alcanzan
sector.py tabla --de CARPETA --salida ARCHIVO       con los datos abiertos de los Censos Económicos, la tabla que trae Varemo;
    baja los que falten en esa carpeta

El giro se anota con la herramienta anotar_giro. Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from pathlib import Path

from comun import con_auditorias, correr, donde, exigir, la_auditoria, la_persona, opciones, responder


def ver(args: list[str]) -> None:
    from datetime import date

    from firma import contexto
    from firma.caso import Caso

    datos = contexto.ver(Caso(*donde(opciones(args, ["ejercicio"])), date.today())).datos or {}
    responder({clave: datos[clave] for clave in ("sector", "aprendido") if clave in datos})


def tamano(args: list[str]) -> None:
    from firma.contexto import tamano

    dadas = opciones(args, ["ejercicio", "estrato", "quien"])
    trabajo, ejercicio = donde(dadas)
    if "estrato" not in dadas:
        responder({"personas": tamano.contar(trabajo, ejercicio)})
        return
    quien = la_persona("El tamaño lo contesta una persona, desde la aplicación.").nombre(dadas.get("quien", ""))
    tamano.anotar(trabajo, ejercicio, dadas["estrato"], quien)
    responder({"ok": True})


def aprendido(args: list[str]) -> None:
    from firma.contexto import aprendido

    otras, resto = con_auditorias(args)
    dadas = opciones(resto, ["ejercicio", "ausente"], ["guardar"])
    trabajo = la_auditoria()
    dicho = aprendido.aprender(trabajo, [*map(Path, otras)], "ausente" in dadas)
    if "guardar" in dadas:
        aprendido.guardar(trabajo, dicho)
    responder(dicho)


def tabla(args: list[str]) -> None:
    from firma.contexto import censo

    de, salida = exigir(opciones(args, ["de", "salida"]), "de", "salida")
    responder({"giros": censo.armar(Path(de), Path(salida))})


if __name__ == "__main__":
    correr({"ver": ver, "tamano": tamano, "aprendido": aprendido, "tabla": tabla})
