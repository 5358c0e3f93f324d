"""Lo que puede salir mal al hablar con el SAT, con lo que la persona puede hacer."""

from expediente import Falla

QUEDA = "Lo que ya se bajó no se pierde."
NO_CONTESTA = (
    "El SAT no contesta. Revisa tu internet; si está bien, el servicio del SAT puede estar caído: vuelve a "
    f"intentarlo en un rato. {QUEDA}"
)
OTRO = (
    "El SAT no contesta. Quien contestó en su dirección no pudo probar que es el SAT: suele ser un antivirus "
    f"o la red del lugar. Prueba con otra red o pídele ayuda a quien la cuida. {QUEDA}"
)
CAMBIO = (
    "El SAT contestó algo que Varemo no entiende: puede estar en mantenimiento o haber cambiado su servicio. "
    f"Vuelve a intentarlo más tarde. {QUEDA}"
)


class MalaFirma(Falla):
    """La e.firma no sirve; al SAT no se le pidió nada."""


class NoContesta(Falla):
    """`llego` en False: es seguro que el SAT no recibió lo que se le pidió."""

    def __init__(self, frase: str = NO_CONTESTA, llego: bool = True) -> None:
        super().__init__(frase)
        self.llego = llego


class Rechazo(Falla):
    """El SAT contestó que no."""

    def __init__(self, frase: str, codigo: str = "") -> None:
        super().__init__(frase)
        self.codigo = codigo


class Detenido(Exception):
    """La persona pidió detenerse."""
