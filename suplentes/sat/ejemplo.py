"""Lo que el SAT tendría de la empresa de ejemplo, sacado de sus mismos libros."""

import json
import sys
from datetime import date, timedelta
from pathlib import Path

sys.path.insert(0, str(Path(sys.argv[1], "plugin")))

from auditorias.ejemplo.cfdi import LA_EMPRESA, de_gastos, folio_fiscal  # noqa: E402
from auditorias.ejemplo.empresa import ARRENDADOR, TRANSPORTISTA, Tercero  # noqa: E402
from auditorias.ejemplo.fechas import Fechas  # noqa: E402
from auditorias.ejemplo.libros import Libros  # noqa: E402

libros = Libros(Fechas(date.today()))
ano = libros.fechas.ano
tiene = []


def suma(folio: str, de: Tercero, a: Tercero, fecha: date, total: int, tarda: int = 0, vigente: bool = True) -> None:
    tiene.append(
        {
            "uuid": folio_fiscal(folio, de),
            "emisor": de.rfc,
            "de": de.nombre,
            "receptor": a.rfc,
            "para": a.nombre,
            "fecha": f"{fecha} 10:15:00",
            "timbrado": f"{fecha + timedelta(days=tarda)} 10:16:00",
            "monto": total / 100,
            "vigente": vigente,
        }
    )


# De las seis facturas que trae la carpeta del cliente, una se timbró tarde, otra no existe y otra se canceló.
tarde, _, inventada, _, cancelada, _ = libros.ventas[-6:]
for venta in libros.ventas:
    if venta != inventada:
        suma(
            venta.folio,
            LA_EMPRESA,
            venta.de,
            venta.fecha,
            venta.total,
            9 * (venta == tarde),
            venta != cancelada,
        )
for compra in libros.compras:
    suma(compra.folio, compra.de, LA_EMPRESA, compra.fecha, compra.total)
for gasto in de_gastos(libros):
    suma(gasto.folio, gasto.de, LA_EMPRESA, gasto.fecha, gasto.total)

lista = [
    {
        "rfc": TRANSPORTISTA.rfc,
        "nombre": TRANSPORTISTA.nombre,
        "definitivo": f"10/08/{ano}",
        "presunto": f"16/03/{ano}",
    },
    {
        "rfc": ARRENDADOR.rfc,
        "nombre": ARRENDADOR.nombre,
        "desvirtuado": f"20/11/{ano - 1}",
        "presunto": f"04/06/{ano - 1}",
    },
    {"rfc": "XIN990909AA1", "nombre": "Otra Empresa Inventada, S.A. de C.V.", "presunto": f"02/02/{ano}"},
]
print(json.dumps({"rfc": LA_EMPRESA.rfc, "comprobantes": tiene, "lista": lista}))
