"""Las comillas que ya traía un nombre, dentro de otras: “Bar ‘El Sol’”. La página las pone igual (`app/cimientos/texto/comun/comillas.ts`)."""

import re

# El código y a dónde lleva una liga se quedan como están.
_MARCAS = re.compile(r"`[^`\n]*`|\]\((?:<[^>]*>|[^)]*)\)|[“”‘’]")


def _en_pares(texto: str) -> dict[int, str]:
    """Las que abren y cierran de verdad: un texto cortado deja abiertas, y «‘» y «’» pueden ser apóstrofos."""
    pares: dict[int, str] = {}
    abiertas: list[tuple[str, int]] = []
    for hallada in _MARCAS.finditer(texto):
        marca, lugar = hallada[0], hallada.start()
        if marca in "“‘":
            abiertas.append((marca, lugar))
        elif marca == "”" or (marca == "’" and abiertas and abiertas[-1][0] == "‘"):
            while marca == "”" and abiertas and abiertas[-1][0] == "‘":
                abiertas.pop()
            if abiertas:
                pares |= {abiertas.pop()[1]: "abre", lugar: "cierra"}
    return pares


def sencillas_adentro(texto: str) -> str:
    pares, abiertas = _en_pares(texto), [""]

    def una(hallada: re.Match[str]) -> str:
        marca, hace = hallada[0], pares.get(hallada.start())
        if hace == "abre":
            abiertas.append("‘" if marca == "‘" or abiertas[-1] == "“" else "“")
            return abiertas[-1]
        if hace == "cierra":
            return "’" if abiertas.pop() == "‘" else "”"
        return marca

    return _MARCAS.sub(una, texto)
