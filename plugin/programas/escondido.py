"""Los documentos que traían instrucciones para un asistente o texto escondido. Corre en la auditoría.

escondido.py apartar --archivo RUTA --donde D     se le pregunta al encargado, y deja de usarse; D es dónde estaba («la página 3»,
                                                  «una nota al pie»), sin copiarlo. Si Varemo no lo halla ahí, sólo lo deja de usar
                                                  el papel que lo dice
escondido.py resolver --id D3 --se-usa|--no-se-usa --razon R --quien Q [--cerrar]
                                                  lo decide una persona, desde la aplicación
"""

from pathlib import Path

from comun import Falla, correr, exigir, la_persona, opciones, responder

from expediente import alta, apartados


def apartar(args: list[str]) -> None:
    archivo, donde = exigir(opciones(args, ["archivo", "donde"]), "archivo", "donde")
    suyo = apartados.apartar(alta.auditoria_de(Path.cwd()), Path(archivo), donde)
    sigue = (
        {"aviso": "Varemo no lo halló: no lo uses tú. Los demás papeles lo siguen usando hasta que alguien lo revise."}
        if apartados.lo_dejan_otros(suyo)
        else {}
    )
    responder({"ok": True, "id": suyo["id"], "pendiente": suyo["pendiente"], **sigue})


def resolver(args: list[str]) -> None:
    persona = la_persona("Eso lo decide una persona, desde la aplicación.")
    dadas = opciones(args, ["id", "razon", "quien"], ["se-usa", "no-se-usa", "cerrar"])
    id, razon, quien = exigir(dadas, "id", "razon", "quien")
    if ("se-usa" in dadas) == ("no-se-usa" in dadas):
        raise Falla("Di si se usa o no.")
    trabajo, quien = alta.auditoria_de(Path.cwd()), persona.nombre(quien)
    responder(apartados.resolver(trabajo, id, "se-usa" in dadas, razon, quien, "cerrar" in dadas))


if __name__ == "__main__":
    correr({"apartar": apartar, "resolver": resolver})
