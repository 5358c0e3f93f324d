"""La copia de cada auditoría que se mira desde otras compus del despacho. Sólo lo corre la aplicación.

vista.py publicar --trabajo T… [--forzar]   manda las que cambiaron; con --forzar, todas
vista.py servir --desde - --trabajo T…      los papeles que pidieron de ellas: [{id, empresa, ejercicio, papel}]
vista.py prender                            la auditoría en que se corre manda su copia
vista.py apagar                             ya no la manda, y se borra de la nube
vista.py bajar                              las que puede ver esta persona, a VAREMO_VISTAS
vista.py las_de_aqui                        las que ya se bajaron, sin preguntarle a la nube
vista.py pedir --empresa E --compu C --papel ID
vista.py papel --pedido ID                  en qué va; si ya llegó, dónde quedó
vista.py ejemplo --salida CARPETA [--trabajo T]     las de un despacho inventado, sin la nube
"""

from pathlib import Path

from comun import Accion, correr, exigir, leer_desde, o_su_falla, opciones, responder, varias


def _trabajos(args: list[str]) -> list[Path]:
    return [Path(uno) for uno in varias(args, "trabajo")]


def publicar(args: list[str]) -> None:
    from distancia.copias.publicar import publicar

    trabajos = _trabajos([uno for uno in args if uno != "--forzar"])
    responder(publicar(trabajos, "--forzar" in args))


def _mandar(manda: bool) -> Accion:
    def accion(args: list[str]) -> None:
        from distancia.copias.publicar import mandar
        from expediente import alta

        opciones(args, [])
        o_su_falla(lambda: mandar(alta.auditoria_de(Path.cwd()), manda))

    return accion


def bajar(args: list[str]) -> None:
    from distancia.copias.bajar import bajar

    opciones(args, [])
    o_su_falla(bajar)


def las_de_aqui(args: list[str]) -> None:
    from distancia.copias.bajar import las_de_aqui

    opciones(args, [])
    responder(las_de_aqui())


def servir(args: list[str]) -> None:
    from distancia.copias.papeles import servir

    # «--desde -» va antes de las auditorías, que se repiten.
    desde = exigir(opciones(args[:2], ["desde"]), "desde")
    responder(servir(leer_desde(*desde), _trabajos(args[2:])))


def pedir(args: list[str]) -> None:
    from distancia.copias.papeles import pedir_papel

    cual = exigir(opciones(args, ["empresa", "compu", "papel"]), "empresa", "compu", "papel")
    responder(pedir_papel(*cual))


def papel(args: list[str]) -> None:
    from distancia.copias.papeles import como_va

    (id,) = exigir(opciones(args, ["pedido"]), "pedido")
    o_su_falla(lambda: como_va(id))


def ejemplo(args: list[str]) -> None:
    from distancia.copias.ejemplo import dejar

    dadas = opciones(args, ["salida", "trabajo"])
    (salida,) = exigir(dadas, "salida")
    responder(dejar(Path(salida).absolute(), Path(dadas["trabajo"]) if dadas.get("trabajo") else None))


if __name__ == "__main__":
    correr(
        {
            "publicar": publicar,
            "prender": _mandar(True),
            "apagar": _mandar(False),
            "bajar": bajar,
            "las_de_aqui": las_de_aqui,
            "servir": servir,
            "pedir": pedir,
            "papel": papel,
            "ejemplo": ejemplo,
        }
    )
