"""La copia de una auditoría inventada, ya con su legajo cerrado, para enseñar cómo se inspecciona."""

from datetime import date, timedelta
from pathlib import Path
from typing import Any

from expediente.archivos import escribir_json

SOCIO = "Julián Ortega"
ENCARGADA = "Mariana Cordero"
AUXILIAR = "Luis Mora"
REVISORA = "Elena Duarte"

PAPELES = (
    ("100", "Planeación de la auditoría"),
    ("500", "Sumaria de efectivo"),
    ("500", "Conciliaciones bancarias"),
    ("510", "Confirmaciones de clientes"),
    ("520", "Toma física de inventarios"),
    ("800", "Corte de ventas"),
)
RIESGOS = (
    ("Fraude en el reconocimiento de ingresos", "concluido"),
    ("Que la dirección se salte los controles", "concluido"),
    ("Inventario lento u obsoleto sin estimar", "en_curso"),
)


def _calendario(ano: str, informe: date) -> dict[str, Any]:
    def antes(dias: int) -> str:
        return (informe - timedelta(days=dias)).isoformat()

    gente = [
        {"nombre": nombre, "estado": "cubierta", "confirmo": antes(200)} for nombre in (SOCIO, ENCARGADA, AUXILIAR)
    ]
    return {
        "legajo": {
            "informe_fechado": informe.isoformat(),
            "limite": antes(-60),
            "cerrado": antes(-52),
            "quien": ENCARGADA,
            "cambio": None,
            "cambiados": [],
        },
        "calendario": [
            {
                "clave": "independencia",
                "estado": "hecho",
                "texto": f"Todo el equipo la confirmó en {informe.year}.",
                "equipo": {"personas": gente},
            }
        ],
        "evidencia": {
            "riesgos": {"riesgos": [{"riesgo": uno, "significativo": True, "estado": va} for uno, va in RIESGOS]}
        },
        "calidad": {
            "socio_firma": {"persona_id": "p2", "nombre": SOCIO},
            "excluye": {"firma": "p2", "antes": {}, "equipo": [SOCIO, ENCARGADA, AUXILIAR]},
            "planeacion": {"politica": True, "aprobada": {"quien": SOCIO, "fecha": antes(150)}},
            "equipo": {"confirmado": {"quien": SOCIO, "fecha": antes(150)}},
            "decision": {
                "lleva": True,
                "quien": SOCIO,
                "razon": "Es el primer año con el despacho.",
                "revisor": {"persona_id": "p9", "nombre": REVISORA},
            },
            "terminada": {
                "quien": REVISORA,
                "fecha": antes(4),
                "conclusion": "Los juicios importantes y lo que se concluyó de ellos tienen sustento.",
            },
            "puntos": [{"clave": "discutido", "texto": "Una vez se insistió contra un aviso del asistente (C2)."}],
        },
    }


def dejar(carpeta: Path, hoy: date) -> Path:
    """Casi todo se hizo bien: un riesgo se quedó sin concluir y un papel se aprobó tarde."""
    ano, informe = str(hoy.year - 1), date(hoy.year, 3, 27)

    def papel(rubro: str, nombre: str, dias: int) -> dict[str, Any]:
        aprobacion = {"quien": ENCARGADA, "fecha": (informe - timedelta(days=dias)).isoformat()}
        return {"rubro": rubro, "nombre": nombre, "estado": "revisado", "aprobacion": aprobacion}

    papeles = [
        papel(rubro, nombre, dias) for (rubro, nombre), dias in zip(PAPELES, (140, 30, 28, 21, -3, 12), strict=True)
    ]
    registros = {
        "VISTA.json": {"solo_ver": True, "empresa": "Distribuidora Ejemplo", "ejercicio": ano},
        "_control/avance.json": {"version": 1, "ejercicios": {ano: {"papeles": papeles}}},
        "_control/pendientes.json": {"pendientes": []},
        "calculado/calendario.json": _calendario(ano, informe),
    }
    for ruta, dicho in registros.items():
        escribir_json(carpeta / ruta, dicho)
    return carpeta
