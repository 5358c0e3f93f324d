"""Lo que dicen igual todos sus papeles."""

import time
from datetime import datetime
from typing import Any

from distancia.conteos.cifras import numero
from expediente.dias import exigir_dia, hora, larga
from expediente.tomas import ARQUEO, Toma

# Más cifras, Excel las redondea: va como texto.
CIFRAS = 15


def del_dia(toma: Toma) -> str:
    return larga(exigir_dia(toma["fecha"]))


def que_es(toma: Toma) -> str:
    return "Arqueo de caja" if toma["tipo"] == ARQUEO else "Toma física"


def hoy() -> str:
    return time.strftime("%d/%m/%Y")


def en_celda(texto: str | None) -> int | float | str | None:
    """Un número para Excel, si ahí cabe entero."""
    if texto is None:
        return None
    valor = numero(texto)
    if len(valor.as_tuple().digits) > CIFRAS:
        return texto
    return int(valor) if valor == valor.to_integral_value() else float(valor)


def cuando(momento: str) -> str:
    """La hora de aquí."""
    try:
        suyo = datetime.fromisoformat(momento.replace("Z", "+00:00")).astimezone()
    except ValueError:
        return ""
    return f"{suyo:%d/%m/%Y} {hora(suyo)}"


def quien_conto(conteo: dict[str, Any]) -> str:
    return f"{conteo['quien']}, {cuando(conteo['cuando'])}"


def los_que_contaron(toma: Toma) -> list[str]:
    conteos = [uno["conteo"] for uno in toma["renglones"] if uno["conteo"]] + toma["agregados"]
    conteos += [toma["arqueo"]["contado"]] if toma["arqueo"] and toma["arqueo"]["contado"] else []
    return list(dict.fromkeys(uno["quien"] for uno in sorted(conteos, key=lambda uno: uno["cuando"])))


def preparo(toma: Toma) -> str:
    suyo = next(iter(los_que_contaron(toma)), toma["creada"]["quien"])
    return suyo[:1].upper() + suyo[1:]


def plural(cuantos: int, uno: str, varios: str) -> str:
    return f"{cuantos:,} {uno if cuantos == 1 else varios}"
