"""Las pólizas del año: su puntaje de riesgo y cuáles se revisan. Corre en la carpeta de la auditoría.

polizas.py puntuar [--archivo A --archivo B]    sin archivo, las que la empresa le manda al SAT; con él, su diario o sus
    auxiliares, por su nombre en las copias. Contesta `primeras`, las de más puntaje con su porqué; `indicios`, las cuentas en que
    más se juntan, y en `mas`, cuántas otras hay: salen al leerlas otra vez, cuando ésas ya se decidieron
polizas.py muestra N [--archivo A]    las que se revisan, como lo pide el despacho, y por qué entró cada una

Las dos dicen en `falta` los meses de los que no hay ninguna y lo que hay que revisar de sus importes, y aceptan --ejercicio; sin él,
es el único que sigue abierto.
"""

from comun import con_su_ano, correr, donde, responder, varias

from expediente import Falla


def puntuar(args: list[str]) -> None:
    from fuentes.polizas.juntar import puntuar_el_ano

    dadas, args = con_su_ano(args)
    responder({"ok": True, **puntuar_el_ano(*donde(dadas), varias(args, "archivo"))})


def muestra(args: list[str]) -> None:
    from fuentes.polizas.muestra import muestra as de_este_ano

    dadas, args = con_su_ano(args)
    cuantas, *demas = args or [""]
    if not cuantas.isdecimal() or not 0 < int(cuantas) <= 1000:
        raise Falla("Di cuántas pólizas se revisan, de 1 a 1000.")
    responder({"ok": True, **de_este_ano(*donde(dadas), int(cuantas), varias(demas, "archivo"))})


if __name__ == "__main__":
    correr({"puntuar": puntuar, "muestra": muestra})
