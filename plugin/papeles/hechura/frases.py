"""Las frases con las que se escriben conclusiones, hallazgos y recomendaciones: las de Varemo, con las del despacho encima."""

import json
from pathlib import Path

from cimientos import PLUGIN
from expediente import politicas


def de_la_casa(trabajo: Path) -> list[dict[str, str]]:
    suyas = politicas.leer(trabajo).get("frases")
    propias = suyas if isinstance(suyas, dict) else {}
    varemo = json.loads(Path(PLUGIN, "frases_de_la_casa.json").read_text(encoding="utf-8"))["frases"]
    dichas = [(una, propias.get(una["clave"])) for una in varemo]
    return [
        {"titulo": una["titulo"], "texto": suya if isinstance(suya, str) and suya.strip() else una["texto"]}
        for una, suya in dichas
    ]
