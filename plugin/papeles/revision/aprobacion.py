"""Lo que se pide al aprobar un papel y lo que se contesta, descrito una sola vez.

`npm run forma` se lo escribe a la aplicación en `app/papeles/revision/comun/aprobacion.ts`: si aquí algo cambia de nombre, allá
no compila.
"""

from dataclasses import dataclass
from typing import Literal, NotRequired

from cimientos.forma import Forma


@dataclass(frozen=True, kw_only=True)
class Aprobacion:
    """Lo que decide quien aprueba un papel, con lo que tuvo a la vista."""

    rubro: str
    nombre: str
    quien: str
    nota: str = ""
    corrida: str | None = None
    """La que tuvo a la vista: si ya hay otra, no aprobó ésa."""
    vio: dict[str, str] | None = None
    """La huella de cada archivo entregado, como estaba al abrir la hoja."""
    vistos: list[str] | None = None
    """Los pendientes que leyó: con otro abierto no se aprueba."""
    sin_abrir: bool = False
    sin_fuentes: bool = False
    """Pudo abrir sus fuentes, y no abrió ninguna: se le pregunta antes."""
    confirmado: bool = False
    """Ya contestó que sí revisó sus cifras."""
    de_todos_modos: bool = False
    """Lo corrigió quien lo aprueba, y su nota dice por qué lo aprueba."""


class ParaElAsistente(Forma):
    """Algo que el asistente debe saber, y cómo se lee en el chat."""

    mensaje: NotRequired[str]
    visible: NotRequired[str]


class Aprobada(ParaElAsistente, closed=True):
    ok: Literal[True]
    falta_el_socio: NotRequired[Literal[True]]
    """Lleva dos firmas, y la suya es la primera."""


class PorConfirmar(Forma, closed=True):
    """Lo que se le pregunta antes de aprobarlo: todavía no se anotó nada."""

    confirmar: Literal[True]
    texto: str
    boton: str


class SinAprobar(ParaElAsistente, closed=True):
    error: str
    por: NotRequired[str]
    """Cómo se llama esa negativa, si es de las que la hoja dice a su modo."""
    cambio: NotRequired[str]
    """El número del cambio hecho fuera de Varemo."""
    corrigio: NotRequired[str]
    """Quien lo corrigió, que es quien pide aprobarlo."""
    otraVersion: NotRequired[Literal[True]]
    """Ya hay otra versión del papel."""


Respuesta = Aprobada | PorConfirmar | SinAprobar
