"""Lo último que esta compu le dijo a la nube de cada auditoría: la que hoy no se puede leer sigue siendo como se supo."""

import json
from collections.abc import Mapping
from contextlib import suppress
from typing import Any

from cimientos.nube import cifrado
from cimientos.nube.acceso import archivo
from expediente import Falla
from expediente.archivos import escribir_json, leer_si_sirve

Dichas = list[dict[str, Any]]


def lo_ultimo(llave: str, de_que: str, leidas: Mapping[str, Dichas | None]) -> dict[str, Dichas]:
    """
    Por su carpeta; None, la que no se pudo leer. Se recuerda con la llave del despacho: a otro no se le dice de quién era. Si falta
    alguna y lo recordado no se deja leer ahora, falla: escribirle encima lo olvidaría.
    """
    memoria = archivo().with_name(f"{archivo().stem}_{de_que}.json")
    try:
        recordado = leer_si_sirve(memoria)
    except Falla:
        if None in leidas.values():
            raise
        recordado = None
    sabido = json.loads(cifrado.descifrar(llave, recordado) or "{}")
    hoy = {cual: sabido.get(cual, []) if suyas is None else suyas for cual, suyas in leidas.items()}
    if hoy != sabido:
        # Sin lugar en el disco se dicen igual.
        with suppress(Falla, OSError):
            escribir_json(memoria, cifrado.cifrar(llave, json.dumps(hoy)))
    return hoy
