"""Lo que documenta cualquier auditoría: el control interno, el fraude y las partes relacionadas."""

from auditorias.ejemplo.cedulas.caso import Caso, Pedido, hoja, papel, renglon
from auditorias.ejemplo.empresa import (
    ADMINISTRADORA,
    ALMACENISTA,
    AUXILIAR,
    CAJERA,
    CONTADORA,
    ENCARGADA,
    MOROSO,
    PLANTILLA,
    SOCIO,
)
from auditorias.ejemplo.libros import dinero
from cimientos.formato.fuentes import Fuente

OTRO_DUENO = "Tomás Muestra Ruiz"


def control_interno(caso: Caso) -> Pedido:
    d, libros, ultima = caso.documentos, caso.libros, caso.libros.ventas[-1]
    pagada = max((una for una in libros.compras if una.folio in libros.pagadas), key=lambda una: una.fecha)
    controles = (
        (
            Fuente(d.emitidas, ultima.folio),
            "Ventas",
            "Que se registre una venta sin entregar",
            "Nada se factura sin su salida del almacén",
            "Sí",
            f"Se siguió la factura {ultima.folio}, del pedido a su salida",
        ),
        (
            Fuente(d.clientes, MOROSO.nombre),
            "Crédito a clientes",
            "Que se le venda a quien no va a pagar",
            f"{ADMINISTRADORA} autoriza cada crédito",
            "No: después nadie revisa a quién se le dio",
            f"{MOROSO.nombre} dejó de pagar, y nadie había visto si podía",
        ),
        (
            Fuente(d.arqueo, "quién estuvo"),
            "Caja",
            "Que falte dinero del fondo",
            f"Lo guarda {CAJERA}, que no lleva la contabilidad",
            "Sí",
            "Se contó delante de ella, con sus comprobantes",
        ),
        (
            Fuente(d.conteo, "cómo está"),
            "Almacén",
            "Que falte mercancía",
            f"Una sola llave, la de {ALMACENISTA}, y un conteo al corte",
            "Sí",
            "Se vio cerrado y se recontó",
        ),
        (
            Fuente(d.recibidas, pagada.folio),
            "Pagos",
            "Que se pague algo que no se compró",
            f"{ADMINISTRADORA} firma cada pago con su factura a la vista",
            "Sí",
            f"Se siguió la factura {pagada.folio}, de su entrada al almacén a su pago",
        ),
        (
            Fuente(d.diario, "asientos del corte"),
            "Asientos de diario",
            "Que alguien cambie un registro sin que se note",
            f"Ninguno: los hace {CONTADORA} y nadie los revisa",
            "No",
            "Ninguno lleva la firma de otra persona",
        ),
    )
    platica = f"Plática con {ADMINISTRADORA}, {caso.dia(19)}"
    lo_demas = (
        ("El ambiente", "Los dueños dirigen la empresa y están ahí todos los días; no hay reglas escritas"),
        ("Cómo ven sus riesgos", "Los platican cada mes, con los resultados; no lo escriben"),
        ("Los programas", "Uno de contabilidad y uno de almacén, comprados; cada quien entra con su clave"),
        ("Cómo se registra", f"{CONTADORA} captura cada factura y cada pago el mismo día"),
        ("Quién vigila que se cumpla", f"{ADMINISTRADORA}; nadie de fuera lo revisa"),
    )
    columnas = ["Dónde", "Qué puede salir mal", "El control", "¿Alcanza?", "¿Se usa? Lo que se vio"]
    return papel(
        "Saber qué controles importan para los estados financieros, si están bien pensados y si de verdad se usan.",
        [
            f"{AUXILIAR} preguntó a {ADMINISTRADORA} y a {CONTADORA} cómo se hace cada cosa.",
            "De cada control siguió una operación de principio a fin: con preguntar no basta (NIA 315 (Revisada)).",
            "Se vio si alcanza para evitar el error, o para hallarlo a tiempo.",
        ],
        "Cuatro de los seis controles están bien pensados y se usan. Los del crédito a clientes y de los asientos de "
        "diario no alcanzan: van por escrito a la empresa. En ninguno se confía para probar menos.",
        hoja("Controles", columnas, [renglon(*uno) for uno in controles], total=False, marcas="F"),
        hoja("Lo demás", ["De qué", "Cómo es"], [renglon(platica, *uno) for uno in lo_demas], total=False, marcas="P"),
    )


def fraude(caso: Caso) -> Pedido:
    junta = f"Junta del equipo, {caso.dia(19)}"
    platicado = (
        ("Las ventas", "Adelantar ventas para verse mejor ante el banco", "Ver el corte y todas las facturas del año"),
        (
            "Los asientos de diario",
            "Que la dirección cambie un resultado",
            "Ver los hechos a mano al cierre, con su documento",
        ),
        ("El almacén", "Que salga mercancía sin factura", "Recontar y comparar con las salidas"),
    )
    preguntas = (
        (ADMINISTRADORA, "¿Dónde cree que podría haber un fraude?", "En el almacén: por eso hay una sola llave"),
        (ADMINISTRADORA, "¿Qué hace la empresa para evitarlo?", "Ella firma cada pago y autoriza cada crédito"),
        (ADMINISTRADORA, "¿Sabe de alguno, o lo sospecha?", "No"),
        (CONTADORA, "¿Alguien le ha pedido registrar algo sin documento?", "No"),
        (ALMACENISTA, "¿Ha salido mercancía sin su remisión?", "Sólo un refrigerador a reparar: falta su vale"),
    )
    return papel(
        "Platicar en el equipo dónde podría haber un fraude, y preguntarle a quien dirige la empresa y a otros lo que saben.",
        [
            f"Lo platicaron {SOCIO}, {ENCARGADA} y {AUXILIAR} antes de evaluar los riesgos (NIA 240).",
            f"{ENCARGADA} le preguntó a quien dirige la empresa, y aparte a quien registra y a quien guarda la mercancía.",
            "Lo que contestaron se compara con lo que se halle en los demás papeles.",
        ],
        "Nadie sabe de un fraude ni lo sospecha. Lo que se decidió revisar está en “Evaluación de riesgos”. El vale que "
        "falta se le pidió a la empresa.",
        hoja(
            "Plática del equipo",
            ["Dónde", "Cómo podría pasar", "Qué se decidió hacer"],
            [renglon(junta, *uno) for uno in platicado],
            total=False,
        ),
        hoja(
            "Preguntas",
            ["A quién", "Qué se preguntó", "Qué contestó"],
            [renglon(f"Plática con {uno[0]}, {caso.dia(19)}", *uno, marcas="P") for uno in preguntas],
            total=False,
        ),
    )


def relacionadas(caso: Caso) -> Pedido:
    d = caso.documentos
    donde = (
        (Fuente(d.emitidas, "todo el año"), "Ventas a alguno de ellos", "Nada"),
        (Fuente(d.recibidas, "todo el año"), "Compras o servicios de alguno de ellos", "Nada"),
        (Fuente(d.auxiliar, "todo el año"), "Préstamos, retiros o pagos a su nombre", "Nada"),
        (Fuente(d.dictamen, "completo"), "Otras que dijera la auditoría del año pasado", "Ninguna"),
    )
    quienes = (
        (
            Fuente(d.acta, "accionistas"),
            ADMINISTRADORA,
            "Tiene el 60% de las acciones y dirige la empresa",
            "Sólo su sueldo",
            "✓",
        ),
        (Fuente(d.acta, "accionistas"), OTRO_DUENO, "Tiene el 40% de las acciones", "Ninguna", "✓"),
        (
            f"Plática con {ADMINISTRADORA}, {caso.dia(18)}",
            "Otras empresas de los dos",
            "Serían de los mismos dueños",
            "Dijo que no tienen otras",
            "P",
        ),
    )
    suyo = f"Sólo el suyo: {dinero(PLANTILLA[0][2])} al mes"
    return papel(
        "Saber quiénes son las partes relacionadas de la empresa, qué operaciones tuvo con ellas y si están reveladas.",
        [
            f"Se tomaron del acta, y {ENCARGADA} preguntó si hay otras.",
            "Se buscaron por su nombre en las ventas, las compras y el banco (NIA 550).",
            "Lo que conteste la dirección se confirma en su carta de manifestaciones.",
        ],
        "Son los dos dueños. Fuera del sueldo de quien dirige, no hay operaciones con ellos."
        + ("" if caso.fechas.es_final else " Se vuelve a buscar con las cifras del cierre."),
        hoja(
            "Quiénes son",
            ["Quién", "Por qué lo es", "Operaciones del año"],
            [renglon(fuente, *dicho, marcas=marca) for fuente, *dicho, marca in quienes],
            total=False,
        ),
        hoja(
            "Dónde se buscó",
            ["Qué se buscó", "Qué se halló"],
            [
                *(renglon(*uno) for uno in donde),
                renglon(f"Plática con {ADMINISTRADORA}, {caso.dia(18)}", "Sueldos a alguno de ellos", suyo, marcas="P"),
            ],
            total=False,
            marcas="F",
        ),
    )
