"""La fila de trabajo de esta compu: qué papeles se hacen y cuáles esperan.

fila.py despachar                        arranca lo que quepa; es el pase de cada minuto
fila.py ver                              qué corre, qué espera y por qué
fila.py ya --llave L | --corrida C       arranca ese papel aunque falte memoria
fila.py detener --motivo T [--seguir]    regresa a pendientes los que corren; con `seguir`, a la fila
fila.py lanzar --papel P [--rubro R] [--ejercicio A] [--esfuerzo max|medium] [--despues-de P]
               [--a-mano] [--corregir]   lo pone en la fila; corre en la carpeta de su auditoría
fila.py quitar --papel P [--rubro R]     lo saca de la fila; también corre en la carpeta de su auditoría
fila.py programar --que T --pedido T [--cuando 18:07] [--tras PAPEL] [--motivo T]
fila.py programado --id I --enviado | --quitar
"""

from pathlib import Path

from comun import Falla, correr, exigir, opciones, responder

from fila.turnos import pase


def despachar(args: list[str]) -> None:
    opciones(args, [])
    responder(pase.despachar())


def ver(args: list[str]) -> None:
    opciones(args, [])
    responder(pase.mirar())


def ya(args: list[str]) -> None:
    dadas = opciones(args, ["llave", "corrida"])
    responder(pase.ya(dadas.get("llave"), dadas.get("corrida"), Path.cwd()))


def detener(args: list[str]) -> None:
    dadas = opciones(args, ["motivo"], ["seguir"])
    (motivo,) = exigir(dadas, "motivo")
    responder(pase.detener(motivo, "seguir" in dadas))


def lanzar(args: list[str]) -> None:
    from fila.turnos.lanzar import lanzar_papel

    dadas = opciones(args, ["papel", "rubro", "ejercicio", "esfuerzo", "despues-de"], ["a-mano", "corregir"])
    (papel,) = exigir(dadas, "papel")
    responder(
        lanzar_papel(
            Path.cwd(),
            papel,
            dadas.get("rubro"),
            ejercicio=dadas.get("ejercicio"),
            esfuerzo=dadas.get("esfuerzo"),
            despues_de=dadas.get("despues-de"),
            a_mano="a-mano" in dadas,
            corregir="corregir" in dadas,
        )
    )


def quitar(args: list[str]) -> None:
    from fila.turnos.lanzar import quitar_papel

    dadas = opciones(args, ["papel", "rubro"])
    (papel,) = exigir(dadas, "papel")
    responder({"ok": True, "texto": quitar_papel(Path.cwd(), papel, dadas.get("rubro"))})


def programar(args: list[str]) -> None:
    from expediente.alta import auditoria_de
    from fila.turnos import programados

    dadas = opciones(args, ["que", "pedido", "cuando", "tras", "motivo"])
    que, pedido = exigir(dadas, "que", "pedido")
    cuando, tras, motivo = (dadas.get(campo) for campo in ("cuando", "tras", "motivo"))
    trabajo = auditoria_de(Path.cwd())
    hecho = programados.programar(trabajo, que, pedido, cuando=cuando, tras=tras, motivo=motivo)
    responder({"ok": True, "id": hecho["id"]})


def programado(args: list[str]) -> None:
    from fila.turnos import programados

    dadas = opciones(args, ["id"], ["enviado", "quitar"])
    (cual,) = exigir(dadas, "id")
    if not dadas.keys() & {"enviado", "quitar"}:
        raise Falla("Di si ya se envió o si se quita.")
    responder({"ok": True, "estaba": programados.quitar(cual)})


if __name__ == "__main__":
    correr(
        {
            "despachar": despachar,
            "ver": ver,
            "ya": ya,
            "detener": detener,
            "lanzar": lanzar,
            "quitar": quitar,
            "programar": programar,
            "programado": programado,
        }
    )
