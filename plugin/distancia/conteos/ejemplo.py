"""Un almacén a medio contar y una caja chica: lo que contestan `estado` y `ver`, sin ninguna auditoría."""

import time
from decimal import Decimal
from typing import Any

from distancia.conteos import anotar
from distancia.conteos.escoger import Pedido, escoger
from distancia.conteos.inventario import Inventario
from distancia.conteos.renglon import Renglon
from distancia.conteos.ver import corta, vista
from expediente.tiempos import en_texto
from expediente.tomas import ARQUEO, INVENTARIO

LISTA = "t-3f09a6c1"
CAJA = "t-b72e50d8"
_COSAS = (
    ("FR-1042", "Filtro de aire industrial 24 × 24", "Pasillo 3, anaquel B", "pza", "1200", "420", "1190"),
    ("BT-0310", "Bomba de transferencia de 3 HP", "Patio 2", "pza", "36", "18400", "36"),
    ("TB-2208", "Tubería de acero de 2 pulgadas", "Nave 1, fondo", "m", "482.5", "312.45", "482.5"),
    ("MT-0117", "Motor eléctrico trifásico de 15 HP", "Nave 1, jaula", "pza", "14", "45200", None),
    ("GN-0021", "Guantes de nitrilo, caja con 100", "Pasillo 7, anaquel A", "caja", "250", "185.5", None),
    ("CA-3390", "Cinta de aislar negra de 19 mm", "Pasillo 7, anaquel D", "pza", "900", "38", None),
)
_CONTADOS = {
    "FR-1042": ("1190", 24, ""),
    "TB-2208": ("482.5", 41, ""),
    "BT-0310": ("35", 9, "Falta una: su etiqueta sigue en el anaquel."),
}


def _renglon(fila: int, cosa: tuple[str | None, ...]) -> Renglon:
    existencia, costo = Decimal(str(cosa[4])), Decimal(str(cosa[5]))
    codigo, descripcion, ubicacion, unidad = map(str, cosa[:4])
    del_cliente = Decimal(cosa[6]) if cosa[6] else None
    return Renglon(fila, codigo, descripcion, ubicacion, unidad, existencia, costo, existencia * costo, del_cliente)


def ejemplo() -> dict[str, Any]:
    ahora = time.time()
    cierre = f"{time.gmtime(ahora).tm_year - 1}-12-31"

    def hace(minutos: int, desde: str = "celular") -> dict[str, str]:
        quien = "Laura Medina" if desde == "celular" else "Ana Solís"
        return {"quien": quien, "cuando": en_texto(ahora - 60 * minutos), "desde": desde}

    inventario = Inventario(
        "Inventario al 31 de diciembre.xlsx",
        "Existencias",
        [_renglon(n, cosa) for n, cosa in enumerate(_COSAS, 2)],
        [],
        [],
    )
    agregado = {
        "clave": "a1",
        "codigo": "",
        "descripcion": "Tarima con válvulas sin etiqueta",
        "ubicacion": "Junto al andén 4",
        "unidad": "pza",
        "contado": "16",
        "foto": "_control/fotos_toma/tarima.jpg",
        "en_lista": False,
        **hace(31),
        "nota": "El almacenista dice que llegaron el lunes y falta darles entrada.",
    }
    almacen = {
        "id": LISTA,
        "tipo": INVENTARIO,
        "titulo": "Almacén general",
        "fecha": cierre,
        "ensenar_cliente": False,
        **escoger(inventario, Pedido(4, 2, 5), "ejemplo"),
        "agregados": [agregado],
        "arqueo": None,
    }
    caja = {
        "id": CAJA,
        "tipo": ARQUEO,
        "titulo": "Caja chica de oficina",
        "fecha": cierre,
        "renglones": [],
        "agregados": [],
        "arqueo": {"saldo": "5000.00", "contado": None, "antes": []},
    }
    dato = {"tomas": [almacen, caja]}
    for uno in almacen["renglones"]:
        if suyo := _CONTADOS.get(uno["codigo"]):
            contado, minutos, nota = suyo
            anotar.renglon(
                dato, LISTA, uno["n"], {"contado": contado, "nota": nota}, hace(minutos, "compu" if nota else "celular")
            )
    anotar.caja(
        dato,
        CAJA,
        {
            "denominaciones": {"500": "3", "200": "4", "100": "7", "10": "12"},
            "vales": [{"concepto": "Jorge Peña, viáticos a Toluca", "importe": "1200.00"}],
            "comprobantes": [{"concepto": "Ticket de papelería", "importe": "586.50"}],
            "nota": "Estuvo presente la cajera, Rosa Ibarra.",
        },
        hace(52),
    )
    tomas = (almacen, caja)
    return {
        "estado": {"prendida": True, "tomas": [corta(una) for una in tomas]},
        "ver": {una["id"]: vista(una) for una in tomas},
    }
