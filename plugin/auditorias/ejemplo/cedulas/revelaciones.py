from auditorias.ejemplo.cedulas.caso import Caso, Pedido, hoja, papel, renglon
from cimientos.formato.fuentes import Fuente
from firma.revelaciones.libro import COLUMNAS, PREPARO

_SIN_NOTA = "sin nota de esto"
# NIF, de qué, lo que pide, cómo está, lo que falta y la nota en que se vio.
_LISTA = (
    ("NIF A-1", "La empresa", "A qué se dedica y con qué normas preparó sus estados", "Revelada", "", "Notas 1 y 2"),
    ("NIF C-1", "Efectivo", "De qué se forma", "Revelada", "", "Nota 3"),
    ("NIF C-3", "Clientes", "El saldo y lo que se estima no cobrar", "Revelada", "", "Nota 4"),
    (
        "NIF C-4",
        "Inventarios",
        "Cómo se valúan y con qué fórmula se asigna su costo",
        "No alcanza",
        "La nota trae el saldo y el costo de ventas; no dice que se valúan a costo promedio",
        "Nota 5",
    ),
    (
        "NIF C-6",
        "Mobiliario y equipo",
        "El método y las tasas con que se deprecia cada clase",
        "No alcanza",
        "La nota trae el costo y lo depreciado; no dice el método ni las tasas",
        "Nota 6",
    ),
    (
        "NIF C-19",
        "Préstamo bancario",
        "Sus vencimientos, su tasa y lo que se dio en garantía",
        "No alcanza",
        "La nota dice cuánto vence en un año; no dice la tasa ni que hay equipo de transporte en prenda",
        "Nota 7",
    ),
    ("NIF C-11", "Capital contable", "El capital social y sus acciones", "Revelada", "", "Nota 8"),
    (
        "NIF D-4",
        "Impuestos a la utilidad",
        "De qué se forma el impuesto del año y su tasa efectiva",
        "Falta",
        "La nota de impuestos a la utilidad",
        _SIN_NOTA,
    ),
    (
        "NIF D-3",
        "Beneficios a los empleados",
        "La PTU y lo que se le debe al personal cuando se va",
        "Falta",
        "La nota de beneficios a los empleados",
        _SIN_NOTA,
    ),
    (
        "NIF C-13",
        "Partes relacionadas",
        "Lo que se hizo con ellas y lo que gana la dirección",
        "Revelada",
        "",
        "Nota 9",
    ),
    ("NIF D-5", "Arrendamiento", "Lo que se gastó en rentas a corto plazo", "Revelada", "", "Nota 10"),
    ("NIF B-8", "Subsidiarias", "Las que se consolidan", "No aplica", "", _SIN_NOTA),
)


def contra_las_nif(caso: Caso) -> Pedido:
    notas = caso.documentos.notas
    return papel(
        "Comprobar que el borrador de las notas revela lo que las NIF piden para esta empresa.",
        [
            "Se hizo la lista de lo que piden las NIF, por los saldos de la balanza y lo que hace la empresa.",
            "Cada cosa se buscó en el borrador de las notas, nota por nota.",
        ],
        "Faltan las notas de impuestos a la utilidad y de beneficios a los empleados, y las de inventarios, mobiliario y equipo "
        "y préstamo bancario no dicen todo lo que se pide. Los párrafos de las NIF están por confirmar en el libro del despacho.",
        hoja(
            "Revelaciones",
            COLUMNAS,
            [
                renglon(Fuente(notas, donde), f"{nif}, normas de revelación (el párrafo, por confirmar)", *dicho, None)
                for nif, *dicho, donde in _LISTA
            ],
            total=False,
        ),
        hoja(
            "Borrador",
            ["Qué", "Lo que se anotó"],
            [renglon(Fuente(notas, "Completo"), PREPARO, "La empresa")],
            total=False,
        ),
    )
