"""Las auditorías inventadas de un despacho de ejemplo: chicas, con algo de todo lo que se mira y se decide desde lejos."""

from datetime import date, timedelta
from pathlib import Path
from typing import Any

from expediente.archivos import escribir, escribir_json, sin_esperar_al_disco

EJERCICIO = "2026"
RUBROS = {
    "500": "Efectivo en caja y bancos",
    "510": "Clientes",
    "520": "Inventarios",
    "2000": "Proveedores",
}
# Rubro, papel, en qué va en la compu de cada quien, y si se entregó como nota.
PAPELES = (
    ("500", "Conciliación bancaria", "listo", "pendiente", False),
    ("500", "Revisión de bancos", "listo", "elaborando", False),
    ("500", "Arqueo de caja", "listo", "pendiente", True),
    ("510", "Antigüedad de saldos", "revisado", "pendiente", False),
    ("510", "Estimación de cuentas incobrables", "por_corregir", "pendiente", False),
    ("520", "Toma física de inventarios", "espera", "pendiente", False),
    ("520", "Valuación a costo promedio", "pendiente", "listo", False),
    ("2000", "Confirmaciones de proveedores", "listo", "pendiente", False),
    ("2000", "Pasivos no registrados", "por_instruir", "revisado", False),
)
ARQUEO = """# Arqueo de caja

Se contó el fondo fijo de $25,000 frente a quien lo guarda: $18,450.00 en efectivo y $6,550.00 en comprobantes.

No hubo diferencia.
"""
ESTADO = """# Estado de la auditoría

Va la visita preliminar. De las cartas que se mandaron, faltan dos respuestas de proveedores; con ellas se cierra el rubro.
"""


def _hace(dias: float) -> str:
    hoy = date.today() - timedelta(days=int(dias))
    return f"{hoy.isoformat()}T{9 + int(dias * 7) % 8:02d}:20:00.000Z"


def _en(dias: int) -> str:
    return (date.today() + timedelta(days=dias)).isoformat()


def _entregar(trabajo: Path, ejercicio: str, corrida: str, papel: dict[str, Any], es_nota: bool) -> None:
    rubro, nombre = papel["rubro"], papel["nombre"]
    casa = f"entregas/{rubro} {RUBROS[rubro].upper()}/{ejercicio}"
    archivos = {f"{casa}/{nombre} (AGENTE){'.md' if es_nota else '.xlsx'}": ARQUEO if es_nota else nombre}
    if not es_nota:
        archivos[
            f"{casa}/REVISION_{nombre}.md"
        ] = f"# Nota de revisión — {nombre}\n\nSus totales cuadran con la balanza.\n"
    for ruta, dicho in archivos.items():
        escribir(trabajo / ruta, dicho.encode())
    suya = {"id": corrida, "estado": "terminada", "rubro": rubro, "papel": nombre, "ejercicio": ejercicio}
    escribir_json(trabajo / "_control" / "corridas" / corrida / "estado.json", {**suya, "entrega": list(archivos)})


def _papeles(trabajo: Path, ejercicio: str, segunda: bool) -> list[dict[str, Any]]:
    papeles = []
    for numero, (rubro, nombre, una, otra, es_nota) in enumerate(PAPELES):
        estado = otra if segunda else una
        papel: dict[str, Any] = {"rubro": rubro, "nombre": nombre, "estado": estado, "desde": _hace(numero + 1)}
        if estado in ("listo", "revisado", "por_corregir"):
            papel["corrida"] = f"{ejercicio}1012-1{numero}0000"
            _entregar(trabajo, ejercicio, papel["corrida"], papel, es_nota)
        if estado == "revisado":
            papel["aprobacion"] = {"quien": "Laura Medina", "fecha": papel["desde"]}
        if estado == "espera":
            papel["cierra"] = "El listado de existencias al corte"
        if estado == "por_corregir":
            papel["corregir"] = [{"n": 1, "que": "Falta la antigüedad de tres clientes.", "celdas": "D14:D16"}]
        papeles.append(papel)
    return papeles


def _visitas(ejercicio: str) -> dict[str, Any]:
    preliminar = {"desde": f"{ejercicio}-01", "hasta": f"{ejercicio}-09", "corte": f"{ejercicio}-09-30"}
    final = {"desde": f"{ejercicio}-10", "hasta": f"{ejercicio}-12", "cierre": f"{ejercicio}-12-31"}
    return {"recomendada": {"preliminar": preliminar, "final": final, "papeles": [], "fecha": _hace(3)}}


def _pendiente(ejercicio: str, id: str, titulo: str, pregunta: str, recomendacion: str, **mas: Any) -> dict[str, Any]:
    fundamento = {"cita": "NIA 500, párrafo 6", "por_que": "La evidencia tiene que bastar.", "verificado": False}
    suyo = {"estado": "abierta", "fecha": _hace(2), "a_quien": "el encargado", "fundamento": fundamento}
    return {
        "id": id,
        "ejercicio": ejercicio,
        **suyo,
        "titulo": titulo,
        "observado": titulo,
        "pregunta": pregunta,
        "recomendacion": recomendacion,
        "materialidad": "menor",
        **mas,
    }


def _pendientes(ejercicio: str) -> dict[str, Any]:
    de_bancos = {"rubro": "500", "papel": "Revisión de bancos"}
    return {
        "version": 1,
        "materialidades": {},
        "materialidades_recomendadas": {
            ejercicio: {
                "global": 3_900_000,
                "ejecucion": 2_730_000,
                "trivial": 195_000,
                "base": "El 1% de las ventas del año",
                "fecha": _hace(4),
            }
        },
        "pendientes": [
            _pendiente(
                ejercicio,
                "P1",
                "Un depósito de $4,150,000 sin factura",
                "¿Se pide la factura o el contrato?",
                "Pedir las dos cosas, porque sin ellas no se sabe si es un ingreso o un préstamo.",
                **{**de_bancos, "monto": 4_150_000, "materialidad": "global", "prioritario": True},
            ),
            _pendiente(
                ejercicio,
                "P7",
                "Una partida en conciliación desde noviembre",
                "¿Por qué sigue abierta?",
                "Cancelar el cheque, que tiene más de seis meses sin cobrarse.",
                **{**de_bancos, "monto": 18_600},
            ),
        ],
    }


def _correcciones(ejercicio: str) -> dict[str, Any]:
    aviso = {
        "tipo": "norma",
        "texto": "Tres clientes deben desde hace más de un año.",
        "fuente": "Antigüedad de saldos",
        "cita": "NIF C-3, párrafo 45",
        "monto": 4_200_000,
        "materialidad": "global",
    }
    una = {
        "id": "C1",
        "ejercicio": ejercicio,
        "fecha": _hace(2),
        "origen": "papel",
        "clase": "choca",
        "rubro": "510",
        "papel": "Estimación de cuentas incobrables",
        "de": "Luis Mora",
        "aviso": aviso,
        "que": "Quitar la estimación de los clientes con convenio",
        "resuelve": {"quien": "socio", "por_que": ["pasa la materialidad global"]},
        "estado": "espera_socio",
        "insiste": {"quien": "Luis Mora", "razon": "El cliente dice que van a pagar.", "fecha": _hace(1)},
    }
    return {"version": 1, "correcciones": [una]}


def _solicitudes(ejercicio: str) -> dict[str, Any]:
    pide = {"id": "S1", "area": "Almacén", "pide": "El listado de existencias al corte.", "visita": "preliminar"}
    return {
        "version": 1,
        "ejercicios": {
            ejercicio: {"solicitudes": [{**pide, "para": _en(5), "estado": "pendiente", "fecha": _hace(6)}]}
        },
    }


def _preguntas() -> dict[str, Any]:
    una = {"id": "Q4", "t": _hace(1), "tipo": "si_no", "estado": "abierta", "titulo": "El fondo fijo de caja"}
    dice = {"pregunta": "¿Subió a $25,000 en marzo?", "recomendacion": "Sí: así lo dice el recibo."}
    return {"preguntas": [{**una, **dice, "evidencia": "Recibo del fondo fijo, marzo"}]}


def dejar(trabajo: Path, nombre: str, ejercicio: str, *, segunda: bool = False) -> None:
    """`segunda`: la compu que hace los papeles que a la primera le faltan."""
    fecha = {"fecha": _en(40), "quien": "Laura Medina", "anotada": _hace(20)}
    firma = {"persona_id": "p1", "nombre": "Laura Medina"}
    with sin_esperar_al_disco():
        del_ano = {
            "preparacion": {"estado": "lista"},
            "rubros": [{"clave": clave, "nombre": suyo} for clave, suyo in RUBROS.items()],
            "papeles": _papeles(trabajo, ejercicio, segunda),
            "visitas": _visitas(ejercicio),
            "fechas": {"informe": fecha},
        }
        registros = {
            "alta": {"empresa": nombre, "ejercicios": {ejercicio: {"socio_firma": firma}}},
            "avance": {"version": 1, "ejercicios": {ejercicio: del_ano}},
            "pendientes": _pendientes(ejercicio),
            "correcciones": _correcciones(ejercicio),
            "solicitudes": _solicitudes(ejercicio),
            "preguntas": _preguntas(),
        }
        for cual, dicho in registros.items():
            escribir_json(trabajo / "_control" / f"{cual}.json", dicho)
        escribir(trabajo / "ESTADO_ACTUAL.md", ESTADO.encode())
