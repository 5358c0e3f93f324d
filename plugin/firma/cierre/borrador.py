"""Un borrador que dice lo que le falta: cada hueco queda entre corchetes en su texto y en su lista, nunca en uno solo."""

from collections.abc import Iterable
from typing import Any


def limpio(texto: object) -> str:
    """Lo que escribió alguien más, en un renglón."""
    return " ".join(str(texto or "").split())


class Borrador:
    def __init__(self, clave: str, titulo: str, para: str) -> None:
        self.clave, self.titulo, self.para = clave, titulo, para
        self.falta: list[str] = []
        self._partes: list[str] = []

    def hueco(self, que: str, falta: str | None = None) -> str:
        """`falta` lo nombra en la lista, si ahí se dice de otro modo."""
        if (falta or que) not in self.falta:
            self.falta.append(falta or que)
        return f"**[{que}]**"

    def parrafos(self, *dichos: str | None) -> None:
        self._partes += [dicho for dicho in dichos if dicho]

    def seccion(self, titulo: str, *dichos: str | None) -> None:
        """Sin nada que decir, tampoco hay título."""
        suyos = [dicho for dicho in dichos if dicho]
        if suyos:
            self._partes += [f"## {titulo}", *suyos]

    def arriba(self, *dichos: str) -> None:
        """A quién va y con qué fecha: se lee primero, y lo que ahí falte se nombra al final."""
        self._partes[:0] = dichos

    def datos(self, oir: str = "") -> dict[str, Any]:
        markdown = "\n\n".join([f"# {self.titulo}", *self._partes]) + "\n"
        return {
            "clave": self.clave,
            "titulo": self.titulo,
            "para": self.para,
            "falta": self.falta,
            "markdown": markdown,
            "oir": oir,
        }


def lista(cosas: Iterable[str]) -> str:
    return "\n".join(f"- {cosa}" for cosa in cosas)
