"""Las marcas que se escriben con una letra de símbolos, como las ve quien abre el documento."""

# Word las guarda aparte, y LibreOffice, como letras de este tramo.
SIMBOLOS = {
    **dict.fromkeys((0xF0FC, 0xF0FE, 0xF050, 0xF052), "✓"),
    **dict.fromkeys((0xF0FB, 0xF0FD, 0xF04F), "✗"),
    **dict.fromkeys((0xF06F, 0xF0A8, 0xF0A3, 0xF071, 0xF072), "☐"),
    **dict.fromkeys((0xF078, 0xF054), "☒"),
    **dict.fromkeys((0xF0B7, 0xF0A7), "•"),
}
_EN_SU_LETRA = {**SIMBOLOS, **{cual - 0xF000: visto for cual, visto in SIMBOLOS.items()}}


def es_de_simbolos(letra: str) -> bool:
    return letra.casefold().startswith("wingdings")


def en_su_letra(escrito: str) -> str:
    """Excel guarda la tecla: “ü” es una ✓."""
    return escrito.translate(_EN_SU_LETRA)
