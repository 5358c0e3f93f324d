"""La toma física de un inventario y el arqueo de una caja. Corre en la carpeta de trabajo de la auditoría.

toma.py estado
toma.py ver --toma ID
toma.py escoger --archivo XLSX --titulo T --fecha D --valor N --azar N --piso N [--ensenar-cliente] --quien Q
toma.py arqueo --titulo T --saldo S --fecha D --quien Q
toma.py contar --toma ID --renglon N --contado C [--nota T] [--foto RUTA] --quien Q
toma.py agregar --toma ID --descripcion T --contado C [--codigo C] [--ubicacion U] [--unidad U] [--nota T] [--foto RUTA] --quien Q
toma.py arqueo-contar --toma ID --conteo JSON --quien Q    con -, el JSON va en la entrada
toma.py quitar --toma ID --quien Q
toma.py hoja --toma ID --xlsx RUTA [--para-contar]         a ciegas, para contar en papel
toma.py memorandum --toma ID --docx RUTA
toma.py ejemplo
"""

import json
from contextlib import suppress
from pathlib import Path
from typing import Any

from comun import Falla, correr, entrada, exigir, la_persona, opciones, responder

CUENTA_UNA_PERSONA = "Lo contado lo anota una persona, desde la aplicación."


def _trabajo() -> Path:
    from expediente import alta

    return alta.auditoria_de(Path.cwd())


def _entero(dadas: dict[str, str], nombre: str) -> int:
    dicho = dadas.get(nombre, "0")
    if not (dicho.isascii() and dicho.isdigit()):
        raise Falla(f"--{nombre} va en números enteros.")
    return int(dicho)


def _aqui(quien: str) -> dict[str, str]:
    return {"quien": quien, "desde": "compu"}


def estado(args: list[str]) -> None:
    from distancia.conteos import en_el_celular, ver

    opciones(args, [])
    trabajo = _trabajo()
    # Si algo cortó el último cambio, el celular se pone al día aquí. Lo que se lee no lo espera.
    with suppress(Falla, OSError):
        en_el_celular.al_dia(trabajo)
    responder(ver.estado(trabajo))


def ver(args: list[str]) -> None:
    from distancia.conteos import ver as vista

    (id,) = exigir(opciones(args, ["toma"]), "toma")
    try:
        responder(vista.ver(_trabajo(), id))
    except Falla as falla:
        responder({"error": str(falla)})


def escoger(args: list[str]) -> None:
    from distancia.conteos import anotar
    from distancia.conteos.escoger import Pedido

    la_persona(CUENTA_UNA_PERSONA)
    dadas = opciones(args, ["archivo", "titulo", "fecha", "valor", "azar", "piso", "quien", "vez"], ["ensenar-cliente"])
    archivo, titulo, fecha, quien = exigir(dadas, "archivo", "titulo", "fecha", "quien")
    pedido = Pedido(*(_entero(dadas, cual) for cual in ("valor", "azar", "piso")))
    if pedido.valor + pedido.azar < 1:
        raise Falla("Escoge cuántos renglones contar: al menos uno.")
    id = anotar.armar_lista(
        _trabajo(), Path(archivo), titulo, fecha, pedido, "ensenar-cliente" in dadas, quien, dadas.get("vez", "")
    )
    responder({"ok": True, "toma": {"id": id}})


def arqueo(args: list[str]) -> None:
    from distancia.conteos import anotar

    la_persona(CUENTA_UNA_PERSONA)
    dadas = opciones(args, ["titulo", "saldo", "fecha", "quien", "vez"])
    titulo, saldo, fecha, quien = exigir(dadas, "titulo", "saldo", "fecha", "quien")
    id = anotar.armar_arqueo(_trabajo(), titulo, saldo, fecha, quien, dadas.get("vez", ""))
    responder({"ok": True, "toma": {"id": id}})


def _con_foto(trabajo: Path, dadas: dict[str, str]) -> dict[str, Any]:
    from distancia.conteos import fotos

    return {**dadas, "foto": fotos.de_esta_compu(trabajo, dadas["foto"])} if "foto" in dadas else dadas


def contar(args: list[str]) -> None:
    from distancia.conteos import anotar

    la_persona(CUENTA_UNA_PERSONA)
    dadas = opciones(args, ["toma", "renglon", "contado", "nota", "foto", "quien"])
    id, renglon, _, quien = exigir(dadas, "toma", "renglon", "contado", "quien")
    trabajo = _trabajo()
    dicho = _con_foto(trabajo, dadas)
    with anotar.contando(trabajo, id) as dato:
        anotar.renglon(dato, id, renglon, dicho, _aqui(quien))
    responder({"ok": True})


def agregar(args: list[str]) -> None:
    from distancia.conteos import anotar

    la_persona(CUENTA_UNA_PERSONA)
    dadas = opciones(
        args, ["toma", "descripcion", "contado", "codigo", "ubicacion", "unidad", "nota", "foto", "vez", "quien"]
    )
    id, _, _, quien = exigir(dadas, "toma", "descripcion", "contado", "quien")
    trabajo = _trabajo()
    dicho = _con_foto(trabajo, dadas)
    with anotar.contando(trabajo, id) as dato:
        anotar.cosa(trabajo, dato, id, dicho, _aqui(quien))
    responder({"ok": True})


def arqueo_contar(args: list[str]) -> None:
    from distancia.conteos import anotar

    la_persona(CUENTA_UNA_PERSONA)
    id, dicho, quien = exigir(opciones(args, ["toma", "conteo", "quien"]), "toma", "conteo", "quien")
    try:
        conteo = json.loads(entrada() if dicho == "-" else dicho)
    except ValueError as error:
        raise Falla("No se entendió lo que hay en la caja.") from error
    with anotar.contando(_trabajo(), id) as dato:
        anotar.caja(dato, id, conteo, _aqui(quien))
    responder({"ok": True})


def quitar(args: list[str]) -> None:
    from distancia.conteos import anotar

    la_persona(CUENTA_UNA_PERSONA)
    anotar.quitar(_trabajo(), *exigir(opciones(args, ["toma", "quien"]), "toma", "quien"))
    responder({"ok": True})


def hoja(args: list[str]) -> None:
    from distancia.conteos import ver
    from distancia.conteos.papeles import contado, para_contar

    dadas = opciones(args, ["toma", "xlsx"], ["para-contar"])
    id, ruta = exigir(dadas, "toma", "xlsx")
    trabajo = _trabajo()
    escribir = para_contar.escribir if "para-contar" in dadas else contado.escribir
    escribir(Path(ruta), trabajo, ver.abrir(trabajo, id))
    responder({"ok": True})


def memorandum(args: list[str]) -> None:
    from distancia.conteos import ver
    from distancia.conteos.papeles import memorandum as papel

    id, ruta = exigir(opciones(args, ["toma", "docx"]), "toma", "docx")
    trabajo = _trabajo()
    papel.escribir(Path(ruta), trabajo, ver.abrir(trabajo, id))
    responder({"ok": True})


def ejemplo(args: list[str]) -> None:
    from distancia.conteos.ejemplo import ejemplo as armado

    opciones(args, [])
    responder(armado())


if __name__ == "__main__":
    correr(
        {
            "estado": estado,
            "ver": ver,
            "escoger": escoger,
            "arqueo": arqueo,
            "contar": contar,
            "agregar": agregar,
            "arqueo-contar": arqueo_contar,
            "quitar": quitar,
            "hoja": hoja,
            "memorandum": memorandum,
            "ejemplo": ejemplo,
        }
    )
