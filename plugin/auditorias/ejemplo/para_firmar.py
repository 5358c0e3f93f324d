"""Lo que el ejemplo ya tiene anotado para firmar el informe."""

from datetime import date
from pathlib import Path

from auditorias.ejemplo.cedulas.caso import Caso
from auditorias.ejemplo.empresa import ABOGADOS, ADMINISTRADORA, AREAS, CONTADORA, ENCARGADA, MOROSO, SOCIO
from expediente import avance, borradores, giro, lecciones, litigios, pendientes, revelaciones
from expediente.auditable import AUDITABLE
from firma.auditable import decidir as se_puede
from firma.contexto import aprendido
from firma.contexto.borradores import comparar
from firma.marcha import regla as marcha
from firma.revelaciones import anotar, el_papel
from papeles.hechura import entregas

# Como si el despacho llevara otras tres empresas inventadas de su rama.
_APRENDIDO = {
    "estado": "listo",
    "empresas": 3,
    "nivel": "rama",
    "codigo": "4353",
    "texto": "En las auditorías de otras 3 empresas inventadas de su mismo giro.",
    "hallazgos": [
        {"tipo": tipo, "rubro": rubro, "rubro_nombre": AREAS.get(rubro, ""), "empresas": empresas, "veces": veces}
        for tipo, rubro, empresas, veces in (
            ("Inventario lento, obsoleto o con diferencias", "520", 3, 5),
            ("Cobro dudoso mal estimado", "510", 2, 3),
            ("Ventas o compras en otro periodo", "800", 2, 2),
            ("Funciones que lleva una sola persona", aprendido.SIN_RUBRO, 1, 1),
        )
    ],
}


def dejar_marcha(trabajo: Path, caso: Caso, copias: Path) -> None:
    """Las señales de su balanza, leídas como las de cualquier auditoría."""
    (ruta,) = copias.glob(f"cliente/**/{caso.documentos.balanza}")
    grupos = {
        "activo": ["1"],
        "pasivo": ["2"],
        "capital": ["3"],
        "capital_social": ["3101"],
        "activo_circulante": ["11"],
        "pasivo_circulante": [f"210{n}" for n in range(1, 10)],
        "ingresos": ["4"],
        "operacion": ["4", "5", "6"],
        "impuestos": ["2103", "2106", "2107", "2109"],
    }
    dicha = {"archivo": str(ruta), "hoja": "Balanza", "cuenta": "A", "saldo": "F", "grupos": grupos}
    marcha.anotar(trabajo, caso.fechas.ejercicio, {**dicha, "al_cierre": caso.fechas.es_final})


def dejar_auditable(trabajo: Path, caso: Caso) -> None:
    ejercicio = caso.fechas.ejercicio
    propuesta = {
        "senales": [
            {
                "texto": "Una de las dueñas firma cada pago y pone los precios, y nadie más puede dar crédito.",
                "fuente": f"la plática con {ADMINISTRADORA}",
            }
        ],
        "a_favor": f"El fondo de caja y el almacén los llevan otras personas, según {CONTADORA}, y hay factura de todo lo que se vende.",
        "recomienda": "sustantivo",
        "por_que": "Los controles no bastan para confiar en ellos, pero cada venta y cada pago se puede ver en su documento.",
    }
    propuesta = se_puede.proponer(trabajo, ejercicio, propuesta) | {"fecha": caso.fechas.hace(18)}
    decision = {
        "salida": "sustantivo",
        "razon": "Se ven todas las facturas de clientes y de ventas, no una muestra.",
        "nombre": SOCIO,
        "persona_id": "titular",
        "fecha": caso.fechas.hace(16, 17),
        "recomendaba": "sustantivo",
        "contra": False,
    }
    AUDITABLE.anotar(trabajo, ejercicio, propuesta=propuesta, decision=decision)


def dejar_lo_del_ano_pasado(trabajo: Path, caso: Caso) -> None:
    """Lo que dejó su auditoría anterior, cuando terminó."""
    ano = caso.fechas.ano
    suyo = {"quien": ENCARGADA, "fecha": f"{ano}-04-10T18:00:00.000Z"}
    lecciones.guardar(
        trabajo,
        str(ano - 1),
        lecciones={
            "bien": "El conteo del almacén se planeó con la empresa y se acabó en un día.",
            "mal": "Las confirmaciones de clientes se pidieron tarde y faltaron varias.",
            "cambiar": "Pedir las confirmaciones la semana del corte, y llamar a quien no conteste.",
            **suyo,
        },
        opinion={"trato": 5, "tiempos": 4, "utilidad": 5, "comentario": "Avísennos antes de cada visita.", **suyo},
    )


def dejar_revelaciones(trabajo: Path, caso: Caso) -> None:
    """Lo que dejó su papel, al otro día de aprobarse."""
    ejercicio, cuando = caso.fechas.ejercicio, caso.fechas.hace(1, 10)
    # Todavía no está sellado: se toma como está escrito.
    papel = el_papel(avance.AVANCE.como_esta(trabajo)["ejercicios"][ejercicio]["papeles"])
    assert papel
    archivo = entregas.papel_de(trabajo, papel["corrida"])
    assert archivo
    pedidos = anotar.guardar(trabajo, ejercicio, papel, archivo)["pendientes"]
    with pendientes.PENDIENTES.cambiar(trabajo) as dato:
        for id in pedidos:
            pendientes.PENDIENTES.la(dato, id)["fecha"] = cuando
    with revelaciones.REVELACIONES.cambiar(trabajo) as dato:
        dato["ejercicios"][ejercicio]["fecha"] = cuando


def dejar_abogados(trabajo: Path, caso: Caso) -> None:
    """Contestó directo: su carta está con las demás confirmaciones."""
    ejercicio, hoy = caso.fechas.ejercicio, date.today()
    carta = {"abogado": ABOGADOS.nombre, "asuntos": [f"Mercantil: cobrarle a {MOROSO.nombre} sus facturas"]}
    (id,) = litigios.anotar(trabajo, ejercicio, [carta])
    mandada = {"fecha": caso.fechas.hace(12)[:10], "medio": "correo", "quien": ENCARGADA}
    litigios.mandada(trabajo, ejercicio, id, mandada, hoy)
    dice = f"Lleva el cobro a {MOROSO.nombre} y no conoce demandas contra la empresa (“{caso.documentos.carta}”)"
    litigios.seguir(trabajo, ejercicio, id, {"estado": "directo", "que": dice, "fecha": caso.fechas.hace(3)[:10]}, hoy)


def dejar_contexto(trabajo: Path, caso: Caso, contabilidad: Path) -> None:
    """Su giro, la nómina de su balanza y lo que cambió del primer borrador al que sigue."""
    ejercicio, d = caso.fechas.ejercicio, caso.documentos
    nomina = sum(caso.saldo(cuenta) for cuenta in ("6101", "6102", "6111"))
    ventas = -sum(caso.saldo(cuenta) for cuenta in ("4101", "4102"))
    dicho = {
        "codigo": "4353",
        "nombre": "Comercio al por mayor de maquinaria y equipo para servicios y para actividades comerciales",
        "fuente": f"“{d.acta}”, a qué se dedica",
        "cifras": [{"cual": "nomina", "este": round(nomina, 2)}, {"cual": "ingresos", "este": round(ventas, 2)}],
        "archivo": d.balanza,
        "meses": caso.fechas.corte.month,
    }
    giro.anotar(trabajo, ejercicio, dicho)
    aprendido.guardar(trabajo, _APRENDIDO)
    for antes, ahora, hace in ((d.primer_borrador, d.borrador, 1), (d.primeras_notas, d.notas, 4)):
        suya = comparar(contabilidad / antes, contabilidad / ahora, ejercicio)
        borradores.guardar(trabajo, ejercicio, suya, caso.fechas.hace(hace, 14))
