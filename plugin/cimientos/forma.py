"""La forma de los registros que pasan de un barrio a otro: qué campos llevan, cuáles pueden faltar y en qué estados están.

    class Sello(Forma, closed=True):
        decide: str
        persona: NotRequired[str]

Lo que falta siempre se lee con `sello["decide"]`: un campo o un estado mal escritos no pasan la revisión de tipos. Al correr son
diccionarios como los demás, que se guardan tal cual. Lo que a uno guardado le puede faltar se pone al leerlo, y no se escribe:
`sin_que_falte`.
"""

from collections.abc import Iterable, Iterator
from contextlib import contextmanager
from typing import TYPE_CHECKING, Any

if TYPE_CHECKING:
    from typing_extensions import TypedDict as Forma  # pyright: ignore[reportUnusedImport]
else:

    class Forma:
        """El de Python todavía no sabe de `closed`."""

        def __init_subclass__(cls, **como: Any) -> None:
            pass

        def __new__(cls, *de: Any, **campos: Any) -> dict[str, Any]:
            return dict(*de, **campos)


_NO_ESTABA = object()


def completar(uno: dict[str, Any], *campos: str) -> None:
    """Para leerlo: esos campos, que son registros, están aunque el archivo no los diga."""
    for campo in campos:
        uno[campo] = uno.get(campo) or {}


@contextmanager
def sin_que_falte(cuales: Iterable[dict[str, Any]], *campos: str) -> Iterator[None]:
    """Para cambiarlos: como `completar`, y lo que al final siga vacío se queda escrito como estaba."""
    puestos = [(uno, campo, uno.get(campo, _NO_ESTABA)) for uno in cuales for campo in campos if not uno.get(campo)]
    for uno, campo, _ in puestos:
        uno[campo] = {}
    yield
    for uno, campo, antes in puestos:
        if uno.get(campo) == {}:
            if antes is _NO_ESTABA:
                del uno[campo]
            else:
                uno[campo] = antes
