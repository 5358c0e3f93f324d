"""Lo que sostiene a un papel. Corre en la carpeta de la auditoría.

legajo.py fuentes --corrida C    los documentos que cita, cada uno con su copia en esta compu; en `demas`, lo que se
                                 entregó además del papel; en `sin_aprobar`, los papeles en que se apoya y nadie aprueba
legajo.py armar                  pone al día el legajo del equipo: lo terminado y lo aprobado, con sus fuentes; ya
                                 cerrado, sólo revisa que siga como se selló
legajo.py cerrar --quien Q       copia lo último y lo sella; lo cierra una persona
legajo.py cambio --que … --razon … --quien Q      abre un cambio en el legajo cerrado
legajo.py terminar --cambio X1 --quien Q          ya se hizo
legajo.py clasificar --archivo RUTA --rubro R [--papel P]     lo que alguien subió desde el chat va a su rubro en el legajo
legajo.py copia --corrida C      la copia del papel que lleva de cada cifra a su fuente, si la hay
legajo.py donde --corrida C      la ruta y la liga de su copia en el legajo del equipo, o por qué no la hay
"""

from pathlib import Path

from comun import Falla, correr, donde, exigir, opciones, responder

from expediente import subidos
from fuentes.ligas import su_copia as la_del_legajo
from papeles.hechura import entregas
from papeles.hechura.fuentes import fuentes as las_fuentes
from papeles.revision import cuadre


def _de_cual(args: list[str]) -> tuple[Path, str]:
    dadas = opciones(args, ["ejercicio", "corrida"])
    trabajo, _ = donde(dadas)
    (corrida,) = exigir(dadas, "corrida")
    if "/" in corrida or corrida.startswith("."):
        raise Falla("Esa corrida no existe.")
    return trabajo, corrida


def fuentes(args: list[str]) -> None:
    trabajo, corrida = _de_cual(args)
    papeles = [ruta for ruta in entregas.entregados(trabajo, corrida) if entregas.hay_papel([ruta.name])]
    demas = [ruta.relative_to(trabajo.resolve()).as_posix() for ruta in papeles[1:]]
    sin_aprobar = cuadre.sin_aprobar(trabajo, corrida)
    responder({"fuentes": las_fuentes(trabajo, corrida), "demas": demas, "sin_aprobar": sin_aprobar})


def su_copia(args: list[str]) -> None:
    responder(la_del_legajo.donde(*_de_cual(args)))


def copia(args: list[str]) -> None:
    responder(la_del_legajo.con_ligas(*_de_cual(args)))


def armar(args: list[str]) -> None:
    from firma.legajo.cerrado import al_dia

    responder(al_dia(*donde(opciones(args, ["ejercicio"]))))


def cerrar(args: list[str]) -> None:
    from firma.legajo.cerrar import cerrar as cerrar_el_legajo

    dadas = opciones(args, ["ejercicio", "quien"])
    responder({"ok": True, **cerrar_el_legajo(*donde(dadas), *exigir(dadas, "quien"))})


def cambio(args: list[str]) -> None:
    from firma.legajo.cerrado import abrir

    dadas = opciones(args, ["ejercicio", "que", "razon", "quien"])
    responder({"ok": True, "cambio": abrir(*donde(dadas), *exigir(dadas, "que", "razon", "quien"))})


def terminar(args: list[str]) -> None:
    from firma.legajo.cerrado import terminar as terminar_el_cambio

    dadas = opciones(args, ["ejercicio", "cambio", "quien"])
    responder({"ok": True, "cambio": terminar_el_cambio(*donde(dadas), *exigir(dadas, "cambio", "quien"))})


def clasificar(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "archivo", "rubro", "papel"])
    quedo = subidos.clasificar(*donde(dadas), *exigir(dadas, "archivo", "rubro"), dadas.get("papel"))
    responder({"ok": True, "quedo": quedo})


if __name__ == "__main__":
    correr(
        {
            "armar": armar, "fuentes": fuentes, "copia": copia, "donde": su_copia,
            "cerrar": cerrar, "cambio": cambio, "terminar": terminar, "clasificar": clasificar,
        }
    )
