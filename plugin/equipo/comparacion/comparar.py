"""En qué dicen distinto dos papeles que son el mismo. Contesta la `comparacion` de su registro.

    emparejar.py   cuál renglón de uno es cuál del otro
    columnas.py    cuál columna es cuál, y si va en miles
    cifras.py      cuándo dos cifras dicen lo mismo
    monedas.py     en qué moneda va cada una
    palabras.py    cuándo dos textos dicen lo mismo
    tablas.py      lo que traen los renglones
    en_blanco.py   lo que dejan sin decir
    asientos.py    un ajuste en un renglón, o en dos
    dichos.py      lo que va en palabras
    derivadas.py   lo que cambia sólo porque cambió otra cosa
"""

from typing import Any

from equipo.comparacion.dichos import (
    comparar_cortes,
    comparar_dichos,
    comparar_listas,
    comparar_procedimientos,
    es_de_palabras,
)
from equipo.comparacion.emparejar import cifras
from equipo.comparacion.hallado import Hallado, no_se_pudo
from equipo.comparacion.papel import Papel
from equipo.comparacion.tablas import Tablas, los_solos


def comparar(varemo: Papel, equipo: Papel) -> dict[str, Any]:
    hallado = Hallado()
    solos_v, solos_e = Tablas(hallado, varemo, equipo).comparar()
    procedimientos = None
    if de_palabras := es_de_palabras(varemo) and es_de_palabras(equipo):
        procedimientos = comparar_procedimientos(hallado, varemo, equipo)
        solos_v, solos_e = ([r for r in solos if cifras(r)] for solos in (solos_v, solos_e))
    los_solos(hallado, "varemo", varemo, solos_v, equipo)
    los_solos(hallado, "equipo", equipo, solos_e, varemo)
    comparar_cortes(hallado, varemo, equipo)
    comparar_dichos(hallado, varemo, equipo, sueltos=not de_palabras)
    if not de_palabras:
        comparar_listas(hallado, varemo, equipo)
    falta = _sin_comparar(varemo, equipo)
    dicha = hallado.contar(procedimientos, max(varemo.firma, equipo.firma), falta)
    # Lo que no se leyó no se da por igual.
    if dicha["estado"] == "igual" and any((varemo.sin_leer, equipo.sin_leer, varemo.cortadas, equipo.cortadas)):
        return no_se_pudo(f"Lo que se pudo leer es igual, pero falta lo demás. {falta}")
    return dicha


def _cuantas(n: int, una: str, varias: str) -> str:
    return f"{n} {una if n == 1 else varias}"


def _sin_comparar(varemo: Papel, equipo: Papel) -> str:
    """Lo que no se leyó de cada uno, en una frase; vacía si se leyó todo."""
    frases = []
    for de, papel in (("en el de Varemo", varemo), ("en el del equipo", equipo)):
        if papel.sin_leer:
            donde = ", ".join(papel.sin_leer[:3]) + (" y otras" if len(papel.sin_leer) > 3 else "")
            frases.append(
                f"{_cuantas(len(papel.sin_leer), 'cifra', 'cifras')} {de} ({donde}), porque no se entienden, Excel no las ha calculado o dan error"
            )
        if papel.cortadas:
            frases.append(f"lo último de {', '.join(f'“{h}”' for h in papel.cortadas)} {de}, que es muy larga")
    if equipo.imagenes > varemo.imagenes:
        frases.append(f"{_cuantas(equipo.imagenes, 'imagen', 'imágenes')} en el del equipo")
    return f"No se comparó: {'; '.join(frases)}." if frases else ""
