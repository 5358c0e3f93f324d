"""De dónde viene cada documento del ejemplo, su matriz de riesgos y lo que ya se concluyó de ella."""

from pathlib import Path
from typing import Any

from auditorias.ejemplo.cedulas.caso import Caso
from auditorias.ejemplo.cedulas.planeacion import RIESGOS as DE_LA_PLANEACION
from auditorias.ejemplo.empresa import ENCARGADA
from expediente import avance, origenes, riesgos
from firma.evidencia.riesgos import con_que
from fuentes.polizas.juntar import puntuar_el_ano

# El primero con que empieza su lugar. De la plantilla de personal nadie ha dicho nada.
_VIENEN = (
    ("equipo/Visita del corte/", "despacho"),
    ("equipo/Encargo/", "despacho"),
    ("equipo/Confirmaciones/", "tercero"),
    ("equipo/Pagos posteriores/", "tercero_por_la_empresa"),
    ("cliente/Bancos/", "tercero_por_la_empresa"),
    ("cliente/Contratos/", "tercero_por_la_empresa"),
    ("cliente/Activo fijo/Factura", "tercero_por_la_empresa"),
    ("cliente/", "empresa"),
)


def dejar(trabajo: Path, caso: Caso) -> None:
    d, ejercicio = caso.documentos, caso.fechas.ejercicio
    dejados = [
        f"{de}/{ruta}" for de, suyos in (("cliente", d.del_cliente()), ("equipo", d.del_equipo())) for ruta, _ in suyos
    ]
    origenes.anotar(
        trabajo,
        ejercicio,
        (
            (lugar, next(viene for empieza, viene in _VIENEN if lugar.startswith(empieza)), None)
            for lugar in dejados
            if not lugar.endswith(d.plantilla)
        ),
    )
    for dicho in _matriz():
        riesgos.anotar(trabajo, ejercicio, dicho)
    _concluir(trabajo, caso)
    puntuar_el_ano(trabajo, ejercicio, [d.diario])


def _matriz() -> list[dict[str, Any]]:
    def los(*papeles: str) -> list[dict[str, str]]:
        return [{"rubro": uno[:3], "papel": uno[4:]} for uno in papeles]

    de_la_planeacion = {
        area: {"riesgo": que, "afirmacion": afirmacion} for area, que, afirmacion, *_ in DE_LA_PLANEACION
    }
    return [
        {
            "id": "RN1",
            "papeles": los("800 Ingresos contra facturas", "800 Corte de ventas", "800 Notas de crédito posteriores"),
        },
        {"id": "RN2", "papeles": los("800 Asientos de diario")},
        {
            **de_la_planeacion["Inventarios"],
            "papeles": los("520 Toma física", "520 Valuación a costo promedio", "520 Mercancía de lento movimiento"),
        },
        {**de_la_planeacion["Pasivos"], "papeles": los("600 Pasivos no registrados")},
        {**de_la_planeacion["Impuestos"], "papeles": los("700 Conciliación contable y fiscal")},
        {
            **de_la_planeacion["Efectivo"],
            "papeles": los("500 Conciliaciones bancarias", "500 Confirmaciones de bancos"),
        },
        {**de_la_planeacion["Activo fijo"], "papeles": los("530 Altas del ejercicio")},
        {**de_la_planeacion["IVA"], "papeles": los("700 IVA por mes")},
        {**de_la_planeacion["Préstamo"], "papeles": los("600 Préstamo bancario")},
        # El que se vio al hacer los papeles.
        {"riesgo": "Que haya embargos o garantías sobre los vehículos", "afirmacion": "derechos", "papeles": []},
        # Sus papeles ya lo dicen en el alcance.
        {
            **de_la_planeacion["Clientes"],
            "papeles": [],
            "estimacion": {"incertidumbre": "alta", "complejidad": "baja", "subjetividad": "alta"},
        },
    ]


def _concluir(trabajo: Path, caso: Caso) -> None:
    """El del préstamo, cuando se aprobó su papel. Se sella con todo lo que el ejemplo trae decidido."""
    ejercicio = caso.fechas.ejercicio
    # Sus aprobaciones tampoco están selladas todavía: se toman como están escritas.
    del_ano = avance.AVANCE.como_esta(trabajo)["ejercicios"][ejercicio]
    conclusion = {
        "texto": "La empresa cumple: su capital contable es mayor que dos veces lo que le debe al banco. Se calculó con el"
        " contrato y la balanza del corte.",
        "quien": ENCARGADA,
        "fecha": caso.fechas.hace(10, 17),
        "con": con_que([avance.el_papel(del_ano, "600", "Préstamo bancario")]),
    }
    with riesgos.RIESGOS.cambiar(trabajo) as dato:
        suyo = dato["ejercicios"][ejercicio]
        (cual,) = (
            id for id, papeles in suyo["cubren"].items() if papeles == [{"rubro": "600", "papel": "Préstamo bancario"}]
        )
        suyo["conclusiones"] = {cual: conclusion}
