"""Las comillas que ya traía un nombre, dentro de otras: “Bar ‘El Sol’”. La página las pone igual (`app/cimientos/texto/comun/comillas.ts`)."""

import re

# El código y a dónde lleva una liga se quedan como están.
_MARCAS = re.compile(r"`[^`\n]*`|\]\((?:<[^>]*>|[^)]*)\)|[“”‘’]")


def sencillas_adentro(texto: str) -> str:
    abiertas: list[str] = []

    def una(hallada: re.Match[str]) -> str:
        marca, adentro_de = hallada[0], abiertas[-1] if abiertas else ""
        if marca in "“‘":
            abiertas.append("‘" if marca == "‘" or adentro_de == "“" else "“")
            return abiertas[-1]
        if marca == "”":
            return "’" if abiertas and abiertas.pop() == "‘" else marca
        # Puede ser un apóstrofo.
        if marca == "’" and adentro_de == "‘":
            abiertas.pop()
        return marca

    return _MARCAS.sub(una, texto)
