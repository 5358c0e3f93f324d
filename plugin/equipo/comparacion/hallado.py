"""Lo que se va hallando al comparar, como queda en el registro."""

from collections import defaultdict
from typing import Any

from equipo.comparacion.cifras import corto
from equipo.comparacion.emparejar import Pareja

TIPOS = ("cifra", "conclusion", "nota", "mes", "dato", "marca")
# Las que se guardan; de las demás se dice cuántas son.
GUARDADAS = 60


def _cuales(par: Pareja) -> tuple[str, ...]:
    return tuple(dicho for renglon in par for dicho in (renglon.hoja, renglon.lugar))


class Hallado:
    def __init__(self) -> None:
        self.cuentas = {tipo: {"iguales": 0, "distintas": 0} for tipo in TIPOS}
        self.distintas: list[dict[str, Any]] = []
        self.solos: list[dict[str, Any]] = []
        # De cada par de renglones, lo que ya se dijo que es distinto.
        self._dichas: dict[tuple[str, ...], list[tuple[str, str]]] = defaultdict(list)
        self.ceros = 0
        # De cada hoja de Varemo, la del equipo que dice lo mismo.
        self.hojas: list[list[str]] = []
        # Llevan los mismos renglones, aunque ninguna cifra coincida.
        self.mismos_renglones = False

    def igual(self, tipo: str, cuantas: int = 1) -> None:
        self.cuentas[tipo]["iguales"] += cuantas

    def distinta(
        self,
        tipo: str,
        par: Pareja,
        que: str,
        celdas: tuple[str, str],
        valores: tuple[str, str],
        cuantas: int = 1,
        diferencia: float | None = None,
    ) -> dict[str, Any]:
        uno, otro = par
        son_la_misma = celdas[0] == celdas[1] and uno.hoja == otro.hoja
        dicha = {
            "tipo": tipo,
            "que": corto(que),
            "hoja": uno.hoja,
            **({"hoja_equipo": otro.hoja} if otro.hoja != uno.hoja else {}),
            "celda": celdas[0] if son_la_misma else dict(zip(("varemo", "equipo"), celdas, strict=True)),
            "varemo": corto(valores[0]),
            "equipo": corto(valores[1]),
            **({} if diferencia is None else {"diferencia": diferencia}),
        }
        self.distintas.append(dicha)
        self._dichas[_cuales(par)].append(valores)
        self.cuentas[tipo]["distintas"] += cuantas
        return dicha

    def sin_lo_dicho(self, par: Pareja) -> tuple[str, str]:
        """Lo que dicen esos renglones, menos lo que ya se dijo que es distinto."""
        uno, otro = par[0].titulo, par[1].titulo
        for suyo, del_otro in self._dichas.get(_cuales(par), ()):
            uno, otro = uno.replace(suyo, "", 1), otro.replace(del_otro, "", 1)
        return uno, otro

    def solo(self, quien: str, tipo: str, que: str, hoja: str, lugar: str, texto: str = "") -> None:
        dicho = {"tipo": tipo, "quien": quien, "que": corto(que), "hoja": hoja, "celda": {quien: lugar}}
        self.solos.append({**dicho, **({"texto": corto(texto)} if texto else {})})

    def contar(self, procedimientos: dict[str, Any] | None, firma: int, falta: str) -> dict[str, Any]:
        """`falta`: lo que no se comparó, en una frase."""
        iguales = sum(c["iguales"] for c in self.cuentas.values())
        # Un saldo que cambia mueve todos los totales que salen de él: esas cifras se cuentan aparte.
        derivan = sum("deriva" in d for d in self.distintas)
        propias = sum(c["distintas"] for c in self.cuentas.values()) - derivan
        orden = sorted(
            self.distintas, key=lambda d: (bool(d.get("deriva")), TIPOS.index(d["tipo"]), -abs(d.get("diferencia", 0)))
        )
        solos = sorted(self.solos, key=lambda s: s["tipo"] == "procedimiento")
        derivan_de_mas = min(derivan, len(orden[GUARDADAS:]))
        sobran = len(orden[GUARDADAS:]) - derivan_de_mas
        nada_igual = not iguales and not procedimientos
        if nada_igual and not (self.mismos_renglones and self.cuentas["cifra"]["distintas"]):
            return no_se_pudo("No se halló ningún dato que esté en los dos: revisa que sean el mismo papel.")
        return {
            "estado": "diferencias" if orden or solos or procedimientos else "igual",
            "cuentas": self.cuentas,
            "diferencias": orden[:GUARDADAS],
            "solo_uno": solos[:GUARDADAS],
            "hojas": self.hojas,
            "ignoradas": {"firma": firma, "ceros": self.ceros},
            **({"mas": sobran} if sobran else {}),
            **({"derivan_de_mas": derivan_de_mas} if derivan_de_mas else {}),
            **({"solos_de_mas": len(solos[GUARDADAS:])} if solos[GUARDADAS:] else {}),
            **({"procedimientos": procedimientos} if procedimientos else {}),
            # Dos conciliaciones, cada una de su banco, también llevan los mismos renglones.
            **({"muchas": True} if propias + len(solos) > (1 if nada_igual else max(iguales, 12)) else {}),
            **({"sin_comparar": falta} if falta else {}),
        }


def no_se_pudo(razon: str) -> dict[str, Any]:
    return {"estado": "no_se_pudo", "razon": razon}
