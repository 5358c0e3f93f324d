"""La forma de los registros que pasan de un barrio a otro: qué campos llevan, cuáles pueden faltar y en qué estados están.

    class Sello(Forma, closed=True):
        decide: str
        persona: NotRequired[str]

Lo que falta siempre se lee con `sello["decide"]`: un campo o un estado mal escritos no pasan la revisión de tipos. Al correr son
diccionarios como los demás, que se guardan tal cual.
"""

from typing import TYPE_CHECKING, Any

if TYPE_CHECKING:
    from typing_extensions import TypedDict as Forma
else:

    class Forma:
        """El de Python todavía no sabe de `closed`."""

        def __init_subclass__(cls, **como: Any) -> None:
            pass

        def __new__(cls, *de: Any, **campos: Any) -> dict[str, Any]:
            return dict(*de, **campos)
