"""La empresa en funcionamiento. Corre en la carpeta de trabajo.

marcha.py senales --desde -     las señales que dan las cifras de la balanza:
    {"archivo": RUTA, "hoja": "Balanza", "cuenta": "A", "saldo": "F", "grupos": {…}, "anterior": {"archivo", "hoja",
    "cuenta", "saldo"}}. `cuenta` y `saldo` son columnas; si deudor y acreedor van aparte, `saldo` es ["E", "F"]. En
    `grupos`, cómo empiezan las cuentas de activo, pasivo y capital y, si se sabe, de activo_circulante,
    pasivo_circulante, capital_social, ingresos, operacion (ventas, costo y gastos) e impuestos (por pagar). Una
    asociación no tiene capital_social: va vacío, []. Antes del cierre, "al_cierre": false
    De unos estados financieros: {"archivo": RUTA, "cifras": {…}, "anterior": {"archivo", "cifras"}}, en pesos. En `cifras`, los
    mismos grupos y `neta`: `capital` es todo el contable; `operacion` y `neta`, la utilidad de operación y la del ejercicio, en
    negativo si es pérdida; lo demás, en positivo
marcha.py concluir --desde -    lo que concluyó su papel, ya terminado:
    {"concluye": sin_duda|con_hechos|incertidumbre|no_adecuada, "revelada": true, "evaluacion_de": "el director, con su
    presupuesto", "evaluacion_hasta": "2027-12-31", "planes", "proyeccion": true, "no_quiso": false}

Sólo el socio que firma, desde la aplicación:
marcha.py socio --como asi|aparta --vio HUELLA [--razon T]

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date

from comun import correr, donde, exigir, la_persona, leer_desde, opciones, responder


def senales(args: list[str]) -> None:
    from firma.marcha.regla import anotar

    dadas = opciones(args, ["desde", "ejercicio"])
    responder({"ok": True, **anotar(*donde(dadas), leer_desde(*exigir(dadas, "desde")))})


def concluir(args: list[str]) -> None:
    from firma.marcha.conclusion import anotar

    dadas = opciones(args, ["desde", "ejercicio"])
    responder({"ok": True, **anotar(*donde(dadas), leer_desde(*exigir(dadas, "desde")))})


def socio(args: list[str]) -> None:
    from expediente.marcha import para_el_asistente
    from firma.marcha.decidir import decidir

    la_persona()
    dadas = opciones(args, ["como", "razon", "vio", "ejercicio"])
    como, razon, vio = (dadas.get(campo, "") for campo in ("como", "razon", "vio"))
    aqui = donde(dadas)
    decision = decidir(*aqui, como, razon, vio, date.today())
    dicho = (
        "Concluiste como su papel."
        if como == "asi"
        else "Te apartaste de lo que concluyó su papel: se vuelve a concluir."
    )
    responder({"ok": True, "mensaje": dicho, "para_el_asistente": para_el_asistente(*aqui, decision)})


if __name__ == "__main__":
    correr({"senales": senales, "concluir": concluir, "socio": socio})
