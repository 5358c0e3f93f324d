"""Lo que el ejemplo tiene corregido contra un aviso del asistente: una de cada manera de quedar."""

from pathlib import Path
from typing import Any

from auditorias.ejemplo.cedulas.caso import Caso
from auditorias.ejemplo.empresa import AUXILIAR, ENCARGADA, LENTO, MOROSO, SOCIO
from auditorias.ejemplo.libros import dinero, pesos
from expediente import solicitudes
from expediente.correcciones import CORRECCIONES, importa
from expediente.pendientes import PENDIENTES
from expediente.un_pendiente import cuanto_pesa


def dejar(trabajo: Path, caso: Caso) -> None:
    fechas, d, libros = caso.fechas, caso.documentos, caso.libros
    varas = PENDIENTES.leer(trabajo)["materialidades"].get(fechas.ejercicio)

    def choca(hace: int, estado: str, papel: str, que: str, aviso: dict[str, Any], **mas: Any) -> dict[str, Any]:
        rubro, _, nombre = papel.partition(" ")
        suya = {
            "ejercicio": fechas.ejercicio,
            "fecha": fechas.hace(hace),
            "origen": "papel",
            "clase": "choca",
            "estado": estado,
            "rubro": rubro,
            "papel": nombre,
            "que": que,
            "de": AUXILIAR,
            "aviso": {"materialidad": cuanto_pesa(aviso.get("monto"), varas), **aviso},
        }
        pesa = importa(suya)
        return {**suya, "resuelve": {"quien": "socio" if pesa else "encargado", "por_que": pesa}, **mas}

    def insiste(hace: int, razon: str) -> dict[str, str]:
        return {"quien": AUXILIAR, "razon": razon, "fecha": fechas.hace(hace, 13)}

    def decidio(hace: int, decision: str, razon: str) -> dict[str, Any]:
        suya = {"decision": decision, "razon": razon, "quien": SOCIO, "fecha": fechas.hace(hace, 17)}
        platica = {"resultado": decision, "argumento": razon, "fecha": suya["fecha"]}
        return {"socio": {**suya, "firma": True, "comprobado": "nube"}, "platicas_socio": [platica]}

    piezas, valor = libros.piezas[LENTO.clave], pesos(libros.valor[LENTO.clave])
    prueba = {
        "area": "Almacén",
        "pide": "La nota con que salió prestado un refrigerador de barril antes del conteo.",
        "para": fechas.en(6),
    }
    (solicitud,) = solicitudes.pedir(trabajo, fechas.ejercicio, [prueba], SOCIO)

    CORRECCIONES.agregar(
        trabajo,
        choca(
            1,
            "aviso",
            "510 Estimación de cobro dudoso",
            f"Quitar a {MOROSO.nombre} de la estimación",
            {
                "tipo": "documento",
                "texto": "El abogado escribió que sigue sin pagar.",
                "fuente": d.carta,
                "monto": pesos(sum(una.total for una in libros.por_cobrar() if una.de == MOROSO)),
            },
            de=ENCARGADA,
        ),
        {
            "ejercicio": fechas.ejercicio,
            "fecha": fechas.hace(12),
            "origen": "papel",
            "clase": "sin_choque",
            "estado": "aplicada",
            "rubro": "600",
            "papel": "Proveedores por factura",
            "que": "Ordenar las facturas por proveedor",
            "de": ENCARGADA,
            "aplicada": {"fecha": fechas.hace(11, 13), "como": "Las facturas van por proveedor y por fecha."},
        },
        choca(
            2,
            "espera_socio",
            "520 Mercancía de lento movimiento",
            f"Dejar a su costo “{LENTO.nombre}”",
            {
                "tipo": "norma",
                "texto": "Sólo se vendieron 3 en el año: hay que comparar su costo con lo que dejaría venderlos.",
                "fuente": d.movimientos,
                "cita": "NIF C-4, Inventarios",
                "monto": valor,
                "cambia_conclusion": True,
            },
            insiste=insiste(2, "El gerente dice que en diciembre los remata todos a su precio de lista."),
        ),
        choca(
            3,
            "espera_socio",
            "800 Gastos de operación",
            "No revisar los recibos de estacionamiento",
            {
                "tipo": "alcance",
                "texto": "El programa pide revisar unos cuantos de cada concepto.",
                "fuente": "Programa de trabajo",
                "monto": 4_860,
            },
            insiste=insiste(3, "Son muchos y ninguno pasa de cien pesos."),
        ),
        choca(
            4,
            "espera_prueba",
            "520 Toma física",
            f"Poner {piezas} refrigeradores de barril, no {piezas - 1}",
            {
                "tipo": "cifra",
                "texto": f"El conteo firmado dice {piezas - 1}.",
                "fuente": d.conteo,
                "monto": pesos(LENTO.costo),
            },
            insiste=insiste(4, "El que falta estaba prestado a un cliente ese día."),
            platicas_socio=[
                {
                    "resultado": "pedir_al_cliente",
                    "argumento": "Si estaba prestado, tiene que haber una nota de salida.",
                    "fecha": fechas.hace(3, 18),
                }
            ],
            pedido={**prueba, "solicitud": solicitud},
        ),
        choca(
            11,
            "con_fundamento",
            "600 Préstamo bancario",
            "El préstamo se paga en 60 meses, no en 48",
            {
                "tipo": "documento",
                "texto": "El papel del año pasado lo calculó a 48 pagos.",
                "fuente": f"Préstamo bancario {fechas.ano - 1}",
                "monto": 1_200_000,
            },
            fundamento={
                "fuente": d.credito,
                "lugar": "cláusula primera",
                "dice": "Importe: $6,000,000.00, en 60 pagos mensuales iguales de $100,000.00 a capital.",
                "quien": AUXILIAR,
                "fecha": fechas.hace(11, 14),
            },
        ),
        choca(
            14,
            "aplicada",
            "800 Ingresos contra facturas",
            "Seguir hasta el almacén las ventas mayores, no todas",
            {
                "tipo": "criterio",
                "texto": "El memorándum de planeación dice que las ventas se revisan completas.",
                "fuente": "Memorándum de planeación",
            },
            insiste=insiste(14, "Con las veinte mayores se cubre casi la mitad del ingreso."),
            **decidio(
                13, "autoriza", "El total ya se compara completo, mes por mes, y el riesgo está en las ventas grandes."
            ),
            aplicada={"fecha": fechas.hace(12, 13), "como": "Se siguieron hasta el almacén las 20 ventas mayores."},
        ),
        choca(
            10,
            "no_autorizada",
            "500 Confirmaciones de bancos",
            "No pedirle confirmación al banco del préstamo",
            {
                "tipo": "alcance",
                "texto": f"Se le deben {dinero(-libros.saldo('2110'))}: pasa la materialidad.",
                "fuente": d.balanza,
                "monto": pesos(-libros.saldo("2110")),
            },
            insiste=insiste(10, "El banco tarda mucho y tenemos el contrato."),
            **decidio(9, "no_autoriza", "El contrato no dice cuánto se debe hoy. Que lo confirme el banco."),
        ),
        choca(
            5,
            "retirada",
            "530 Altas del ejercicio",
            "Quitar las computadoras del activo",
            {"tipo": "documento", "texto": "Su factura está a nombre de la empresa.", "fuente": d.laptops},
            retirada={"quien": AUXILIAR, "fecha": fechas.hace(5, 13)},
        ),
        choca(
            2,
            "cambiada",
            "600 Pasivos no registrados",
            "Provisionar la renta con un aumento",
            {"tipo": "documento", "texto": "La renta no cambia en la vigencia.", "fuente": d.renta},
            cambiada={
                "quien": AUXILIAR,
                "texto": "Provisionar la renta del mes, sin aumento",
                "fecha": fechas.hace(2, 13),
            },
        ),
    )
