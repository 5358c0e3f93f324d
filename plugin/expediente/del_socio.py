"""Un registro con algo que decide el socio que firma, una vez por ejercicio.

    MARCHA = DelSocio("marcha.json", "socio", "concluir_marcha")

    {"version": 1, "ejercicios": {"2026": {"conclusion": {…}, "socio": {"como": "asi", "nombre": "Julián", …}}}}

Lo demás lo anota el asistente. Lo que decidió el socio es lo que dice su sello, aunque alguien lo quite de lo escrito.
"""

from collections.abc import Callable, Iterator
from pathlib import Path
from typing import Any

from expediente import sellos
from expediente.ajeno import SELLADO
from expediente.comprobados import Decide
from expediente.registro import Registro

DelAno = dict[str, Any]


def por_ejercicio(dato: Any) -> bool:
    ejercicios = dato.get("ejercicios")
    return isinstance(ejercicios, dict) and all(isinstance(uno, dict) for uno in ejercicios.values())


class DelSocio(Registro):
    def __init__(self, nombre: str, campo: str, clase: Decide) -> None:
        self.campo = campo
        self.clase: Decide = clase
        super().__init__(nombre, {"version": 1, "ejercicios": {}}, por_ejercicio, self._cuentan, ajeno=SELLADO)

    def _como_cuenta(self, trabajo: Path, ejercicio: str, escrito: DelAno) -> DelAno:
        suyos = sellos.el_de_cada(trabajo, self.clase, lambda que: que["ejercicio"])
        if suyos is None:
            return escrito
        sin_decidir = {campo: valor for campo, valor in escrito.items() if campo != self.campo}
        return {**sin_decidir, self.campo: suyos[ejercicio]["que"][self.campo]} if ejercicio in suyos else sin_decidir

    def _cuentan(self, trabajo: Path, dato: dict[str, Any]) -> Iterator[tuple[DelAno, DelAno]]:
        for ejercicio, suyo in dato["ejercicios"].items():
            yield suyo, self._como_cuenta(trabajo, ejercicio, suyo)

    def del_ano(self, trabajo: Path, ejercicio: str) -> DelAno:
        return self._como_cuenta(trabajo, ejercicio, self.como_esta(trabajo)["ejercicios"].get(ejercicio, {}))

    def cada_vez(self, trabajo: Path, ejercicio: str) -> Iterator[DelAno]:
        """Lo que se decidió, también lo que después otro decidió de nuevo."""
        yield self.del_ano(trabajo, ejercicio).get(self.campo) or {}
        yield from (sello["que"][self.campo] for sello in sellos.de(trabajo, self.clase, ejercicio=ejercicio) or ())

    def anotar(self, trabajo: Path, ejercicio: str, **dicho: Any) -> None:
        """Lo que no decide el socio."""
        with self.cambiar(trabajo) as dato:
            dato["ejercicios"].setdefault(ejercicio, {}).update(dicho)

    def decidir(self, trabajo: Path, ejercicio: str, como: Callable[[DelAno], dict[str, Any]]) -> dict[str, Any]:
        """`como` arma la decisión con lo que el registro dice en ese momento; si falla, no se decide nada."""
        with self.cambiar(trabajo) as dato:
            suyo = dato["ejercicios"].setdefault(ejercicio, {})
            decidido = como(suyo)
            sellos.sellar(trabajo, self.clase, decidido["nombre"], self._que(ejercicio, decidido))
            suyo[self.campo] = decidido
        return decidido

    def decidido_en_otra(self, trabajo: Path, ejercicio: str, antes: Any, decidido: dict[str, Any]) -> bool:
        """Lo que decidió en otra compu de la auditoría; aquí cuenta con su sello. Si ya no se ve lo de `antes`, no se toca."""
        with self.cambiar(trabajo) as dato:
            sigue = self.del_ano(trabajo, ejercicio).get(self.campo) == antes
            if sigue:
                sellos.de_otra_compu(trabajo, self.clase, decidido["nombre"], self._que(ejercicio, decidido))
                dato["ejercicios"].setdefault(ejercicio, {})[self.campo] = decidido
        return sigue

    def _que(self, ejercicio: str, decidido: Any) -> dict[str, Any]:
        return {"ejercicio": ejercicio, self.campo: decidido}

    def trae(self, trabajo: Path) -> Iterator[dict[str, Any]]:
        """Lo ya decidido en una auditoría que llega, para sellarlo una vez."""
        for ejercicio, suyo in self.como_esta(trabajo)["ejercicios"].items():
            if decidido := suyo.get(self.campo):
                quien = str(decidido.get("nombre") or "")
                yield {"decide": self.clase, "quien": quien, "que": self._que(ejercicio, decidido)}
