"""Hacer papeles: ponerlos en la fila de esta compu y escribirlos con el formato del despacho."""

from pathlib import Path

from expediente import Falla, alta
from servidores.protocolo import Datos, Servidor, lista, registro, texto

SERVIDOR = Servidor(
    "papeles",
    "Cada papel lo hace un asistente aparte, en la fila de esta compu: pídelo con lanzar_papel.",
)


@SERVIDOR.herramienta(
    "Pone un papel del alcance en la fila de esta compu. Arranca solo en cuanto haya lugar y sigue "
    "aunque se cierre la aplicación: no lo esperes. Uno por llamada.",
    {
        "papel": texto("Su nombre, como está en el alcance"),
        "rubro": texto("La clave de su rubro"),
        "corregir": lista(
            registro(
                {"que": texto("Lo que hay que corregir"), "celdas": texto("Dónde")}, ["que"]
            ),
            "Para corregirlo: parte de lo entregado y cambia sólo esto",
        ),
        "esfuerzo": texto("Sólo si la persona lo pide", "max", "high", "medium"),
        "despues_de": texto("Otro papel que tiene que terminar antes"),
    },
    ["papel"],
)
def lanzar_papel(datos: Datos) -> str:
    from turnos.lanzar import lanzar_papel as lanzar

    campos = ("rubro", "corregir", "esfuerzo", "despues_de")
    como = {campo: datos[campo] for campo in campos if datos.get(campo)}
    return lanzar(Path.cwd(), datos["papel"], **como)["texto"]


@SERVIDOR.herramienta(
    "Deja un pedido para ti mismo, para después. No se pierde al cerrar la aplicación: te llega a su "
    "hora o cuando termine un papel.",
    {
        "que": texto("En pocas palabras, para la persona"),
        "pedido": texto("El pedido completo, como quieres recibirlo"),
        "cuando": texto("La hora, como 18:07 o 2026-10-09T18:07"),
        "tras": texto("O el papel que tiene que terminar antes"),
        "motivo": texto("Por qué hasta entonces"),
    },
    ["que", "pedido"],
)
def programar(datos: Datos) -> str:
    from turnos.programados import programar as dejar

    if not (datos.get("cuando") or datos.get("tras")):
        raise Falla("Di para cuándo: una hora, o tras cuál papel.")
    como = {campo: datos[campo] for campo in ("cuando", "tras", "motivo") if datos.get(campo)}
    dejar(alta.auditoria_de(Path.cwd()), datos["que"], datos["pedido"], **como)
    return "Queda programado."
