"""Lo que todos los papeles usan: los libros, los documentos que citan y cómo se escribe un papel."""

from collections.abc import Iterable
from typing import Any

from auditorias.ejemplo.documentos import Documentos
from auditorias.ejemplo.empresa import CUENTAS
from auditorias.ejemplo.libros import Libros, pesos

Pedido = dict[str, Any]


def f(formula: str, **como: str) -> dict[str, str]:
    return {"formula": formula, **como}


def resta(una: str, otra: str) -> dict[str, str]:
    """Al centavo: Excel guarda las fracciones con un pelo de más o de menos."""
    return f(f"=ROUND({una}{{fila}}-{otra}{{fila}},2)")


def renglon(fuente: str | None, *celdas: Any) -> dict[str, Any]:
    return {"celdas": list(celdas), **({"fuente": fuente} if fuente else {})}


def hoja(
    nombre: str,
    columnas: Iterable[str],
    renglones: Iterable[dict[str, Any]],
    total: bool | list[Any] = True,
    nota: str | None = None,
    cuentan: Iterable[str] = (),
) -> dict[str, Any]:
    return {
        "nombre": nombre,
        "columnas": list(columnas),
        "renglones": list(renglones),
        "total": total,
        "nota": nota,
        "cuentan": list(cuentan),
    }


def sumas(columnas: str, titulo: str = "Total") -> list[Any]:
    """El renglón del total; con `"BC EF"` suma esas columnas y deja vacía la D."""
    return [titulo, *(None if c == " " else f(f"=SUM({c}{{primera}}:{c}{{ultima}})") for c in columnas)]


def papel(objetivo: str, hizo: Iterable[str], conclusion: str, *hojas: dict[str, Any]) -> Pedido:
    return {"objetivo": objetivo, "procedimiento": list(hizo), "conclusion": conclusion, "hojas": list(hojas)}


def dinero(centavos: int) -> str:
    return f"${centavos / 100:,.2f}"


class Caso:
    """La auditoría de ejemplo que se está armando."""

    def __init__(self, libros: Libros) -> None:
        self.libros, self.fechas = libros, libros.fechas
        self.documentos = Documentos(libros)
        ventas = -libros.saldo("41")
        # Se baja a miles cerrados, como se decide.
        self.materialidad = ventas // 100 // 1_000_000 * 1_000_000
        self.ejecucion = self.materialidad * 70 // 100
        self.trivial = self.materialidad * 5 // 100

    def balanza(self, cuenta: str) -> str:
        return f"{self.documentos.balanza}, cuenta {cuenta}"

    def se_usa(self, cuenta: str) -> bool:
        return bool(self.libros.iniciales.get(cuenta) or self.libros.movimientos(cuenta))

    def saldo(self, cuenta: str) -> float:
        return pesos(self.libros.saldo(cuenta))

    def cruce(self, cuenta: str, total: str, signo: int = 1) -> dict[str, Any]:
        """El total de un papel contra la balanza: `cruce("1105", "{Antigüedad!H}")`."""
        suyo = renglon(
            self.balanza(cuenta),
            CUENTAS[cuenta].nombre,
            f(f"={total}"),
            signo * self.saldo(cuenta),
            resta("B", "C"),
        )
        return hoja("Cruce", ["Cuenta", "Según este papel", "Según la balanza", "Diferencia"], [suyo])

    def sumaria(self, area: str, conclusion: str) -> Pedido:
        """Las cuentas del área al empezar el año y al corte. Entre todas suman la balanza."""
        cuentas = [c for c, suya in CUENTAS.items() if suya.area == area and self.se_usa(c)]
        renglones = [
            renglon(
                self.balanza(cuenta),
                cuenta,
                CUENTAS[cuenta].nombre,
                pesos(self.libros.iniciales.get(cuenta, 0)),
                self.saldo(cuenta),
                resta("D", "C"),
            )
            for cuenta in cuentas
        ]
        columnas = ["Cuenta", "Nombre", "Al empezar el año", f"Al corte de {self.fechas.mes}", "Variación"]
        return papel(
            f"Reunir las cuentas del área {self.fechas.al_corte} y ver qué cambió desde el cierre anterior.",
            [
                "Se tomó el saldo de cada cuenta de la balanza del corte.",
                f"El saldo inicial se comparó con {self.documentos.balanza_anterior}: es el mismo, sin "
                f"diferencias.",
                "Cada cuenta mayor que la materialidad de ejecución tiene su propio papel.",
            ],
            conclusion,
            hoja("Sumaria", columnas, renglones),
        )
