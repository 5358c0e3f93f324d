"""Hacer papeles: ponerlos en la fila de esta compu y escribirlos con el formato del despacho."""

from pathlib import Path

from asistente.servidores.protocolo import Datos, Servidor, lista, registro, texto
from expediente import Falla, alta, avance, calificacion
from expediente.calificacion import RESULTADOS
from expediente.de_quien_es import ASISTENTE, AUDITORIA, EQUIPO, PANEL, PAPEL, DeQuien

SERVIDOR = Servidor(
    "papeles",
    "Cada papel lo hace un asistente aparte, en la fila de esta compu: pídelo con lanzar_papel.",
)


@SERVIDOR.herramienta(
    "Pone un papel del alcance en la fila de esta compu. Arranca solo en cuanto haya lugar y sigue "
    "aunque se cierre la aplicación: no lo esperes. Uno por llamada.",
    {
        "papel": texto("Su nombre, como está en el alcance"),
        "rubro": texto("La clave de su rubro"),
        "corregir": lista(
            registro({"que": texto("Lo que hay que corregir"), "celdas": texto("Dónde")}, ["que"]),
            "Para corregirlo: parte de lo entregado y cambia sólo esto",
        ),
        "indicaciones": texto(
            "Lo que la persona pidió de él para esta vez, con sus palabras: quien lo hace no ve el chat"
        ),
        "mejoras": lista(texto("Como M3"), "Las que se aplican con esa corrección"),
        "esfuerzo": texto("Sólo si la persona lo pide", "max", "high", "medium"),
        "despues_de": texto("Otro papel que tiene que terminar antes"),
        "a_mano": {"type": "boolean", "description": "La persona lo acaba de pedir: va primero"},
    },
    ["papel"],
    escribe=DeQuien(ASISTENTE, PANEL, EQUIPO),
)
def lanzar_papel(datos: Datos) -> str:
    from fila.turnos.lanzar import lanzar_papel as lanzar

    campos = ("rubro", "corregir", "indicaciones", "mejoras", "esfuerzo", "despues_de", "a_mano")
    como = {campo: datos[campo] for campo in campos if datos.get(campo)}
    return lanzar(Path.cwd(), datos["papel"], **como)["texto"]


@SERVIDOR.herramienta(
    "Detiene un papel que se está haciendo, o lo quita de la fila si espera. El que ya estaba hecho sigue como estaba; los demás"
    " vuelven a estar pendientes.",
    {"papel": texto("Su nombre"), "rubro": texto("La clave de su rubro")},
    ["papel"],
    escribe=DeQuien(ASISTENTE, PANEL, EQUIPO),
)
def quitar_papel(datos: Datos) -> str:
    from fila.turnos.lanzar import quitar_papel as quitar

    return quitar(Path.cwd(), datos["papel"], datos.get("rubro"))


@SERVIDOR.herramienta(
    "Anota lo que dijo la revisión de un papel terminado: pasa, o lo que hay que corregir. Sin resultado, "
    "sólo avisa que ya lo estás revisando.",
    {
        "papel": texto("Su nombre"),
        "rubro": texto("La clave de su rubro"),
        "resultado": texto(
            "limpio; salvedad, de redacción o formato; metodo, la prueba no alcanza; cifra, una no es la de su "
            "fuente; no_pasa, se hace otra vez",
            *RESULTADOS,
        ),
        "nota": texto("Para la persona, en una frase"),
        "corregir": lista(
            registro(
                {
                    "que": texto("Qué se corrige, en una frase"),
                    "celdas": texto("Dónde, como Bancos!C12:C14"),
                    "pendientes": lista(texto("Como P3"), "De cuya respuesta depende"),
                },
                ["que"],
            )
        ),
        "fuera": texto("De uno corregido: si cambió algo que no se pidió, por qué está bien"),
    },
    ["papel", "rubro"],
    escribe=DeQuien(ASISTENTE, PANEL, EQUIPO),
)
def calificar_papel(datos: Datos) -> str:
    trabajo = alta.auditoria_de(Path.cwd())
    de_quien = (alta.ejercicio_actual(trabajo), datos["rubro"], datos["papel"])
    if datos.get("resultado"):
        from firma.se_anota import que_falta
        from papeles.calificacion.corregido import calificar

        papel = calificar(trabajo, *de_quien, datos)
        return (
            f"Pasa a la persona. {que_falta(trabajo, de_quien[0], papel)}".strip()
            if papel["estado"] == "listo"
            else "Queda por corregir."
        )
    from papeles.calificacion.sin_respaldo import para_quien_lo_revisa
    from papeles.hechura.encargo import lo_que_ya_se_sabe

    calificacion.empezar(trabajo, *de_quien)
    suyo = avance.el_papel(avance.leer(trabajo, de_quien[0]), datos["rubro"], datos["papel"])
    ya = lo_que_ya_se_sabe(trabajo, de_quien[0], str(suyo["rubro"]), suyo["nombre"])
    return "\n\n".join(
        filter(None, ["Anotado. Revísalo y dime el resultado.", ya, para_quien_lo_revisa(trabajo, de_quien[0], suyo)])
    )


@SERVIDOR.herramienta(
    "Da lo que entregó un papel terminado, como lo lee alguien de fuera: todas sus hojas, su nota de revisión y los nombres de lo "
    "que cita. No abre sus fuentes.",
    {
        "papel": texto("Su nombre"),
        "rubro": texto("La clave de su rubro"),
        "hoja": texto("Una sola de sus hojas, si son muchas"),
        "desde": {"type": "integer", "minimum": 1, "description": "Desde qué renglón de esa hoja"},
    },
    ["papel", "rubro"],
    escribe=None,
)
def leer_entregado(datos: Datos) -> str:
    from papeles.hechura.entregado import leer

    trabajo = alta.auditoria_de(Path.cwd())
    papel = avance.el_papel(avance.leer(trabajo, alta.ejercicio_actual(trabajo)), datos["rubro"], datos["papel"])
    return leer(trabajo, papel, datos.get("hoja"), int(datos.get("desde") or 1))


def _fuente(que_es: str) -> dict[str, object]:
    documento = (
        "El nombre de su archivo, completo; si hay varios iguales, con su carpeta. Sin él, no salió de un archivo"
    )
    return registro(
        {
            "documento": texto(documento),
            "lugar": texto("Dónde está: página 3, saldo final; o lo que dice su renglón, como cuenta 1102"),
        },
        (),
        que_es,
    )


_CELDA = {
    "anyOf": [
        {"type": ["string", "number", "null"]},
        registro(
            {
                "valor": {"type": ["string", "number", "null"]},
                "formula": texto("En lugar del valor, como =ROUND(B{fila}-C{fila},2): en inglés y con comas"),
                "tipo": texto("Una fórmula que da 0.083 y se lee 8.3%", "porcentaje"),
                "fuente": _fuente("Si no es la de su renglón"),
            }
        ),
    ]
}


def _de_otro_papel(que: str) -> dict[str, object]:
    return registro({"papel": texto("Su nombre"), "renglon": texto("Como empieza allá")}, ["papel", "renglon"], que)


_AJUSTE = registro(
    {
        "que": texto("Qué está mal, en una frase"),
        "cargo": texto("Su cuenta, con su nombre"),
        "abono": texto("Su cuenta, con su nombre"),
        "importe": _CELDA,
        "utilidad": texto("Cómo queda la del ejercicio", "sube", "baja", "igual"),
        "cliente": texto("Qué dijo de él: acepta, no_acepta, falta o, si fue sólo una parte, Aceptó $200,000.00"),
        "fuente": _fuente("De su importe, si no es una fórmula"),
    },
    ["que", "cargo", "abono", "importe", "utilidad"],
)
_AJUSTES = (
    "Los que propone este papel, en pesos: quedan en su propia hoja, y sólo de ahí se juntan contra la materialidad. El que ya propone"
    " otro papel no se repite, ni en su sumaria: contaría dos veces"
)
_REVISION = lista(
    registro({"titulo": texto(""), "texto": texto("")}, ["titulo", "texto"]),
    "La nota: qué se hizo, qué se decidió, qué se supuso, qué conviene que vea una persona",
)


@SERVIDOR.herramienta(
    "Escribe tu papel con el formato del despacho y su nota de revisión, y te regresa lo que calculan sus "
    "fórmulas. Si lo llamas otra vez, lo escribe de nuevo completo. En una fórmula, {fila} es su renglón, y "
    "{fila-1}, el de arriba; {primera} y {ultima}, los de su tabla; {Bancos!B}, el total de esa columna en otra hoja, y "
    "{Bancos!B:Banco Uno}, la celda del renglón que empieza así. Un texto nunca se calcula.",
    {
        "objetivo": texto("Qué se comprueba y de qué saldo"),
        "procedimiento": lista(texto("Un paso"), "Lo que se hizo, para que otro lo pueda repetir"),
        "hojas": lista(
            registro(
                {
                    "nombre": texto("De la pestaña"),
                    "columnas": lista(texto("Su título"), "La de las fuentes se agrega sola, al final"),
                    "renglones": lista(
                        registro(
                            {
                                "celdas": lista(_CELDA),
                                "fuente": _fuente("De sus cifras; en una comparación, cada una lleva la suya"),
                                "marcas": lista(texto("Como ✓"), "Lo que se le hizo a este renglón"),
                                "soporte": _de_otro_papel(
                                    "En una sumaria, el renglón que comprueba esta cifra; sin él, no lleva saldo auditado"
                                ),
                                "va_a": _de_otro_papel("El renglón de la sumaria a la que llega esta cifra"),
                            },
                            ["celdas"],
                        )
                    ),
                    "total": {
                        "anyOf": [{"type": "boolean"}, lista(_CELDA)],
                        "description": "Cierto suma las columnas con cifras; o sus celdas, una por una",
                    },
                    "cuentan": lista(texto("Su título"), "Las de piezas, días o facturas: sin centavos"),
                    "nota": texto("Algo que explicar de esta hoja"),
                },
                ["nombre", "columnas", "renglones"],
            )
        ),
        "marcas": lista(
            registro({"marca": texto("Como ✓"), "significa": texto("Qué se hizo")}, ["marca", "significa"]),
            "Las que lleven los renglones: su leyenda sale en cada hoja",
        ),
        "ajustes": lista(_AJUSTE, _AJUSTES),
        "conclusion": texto("Contesta el objetivo"),
        "revision": _REVISION,
    },
    ["objetivo", "procedimiento", "hojas", "conclusion", "revision"],
    roles=("papel",),
    escribe=DeQuien(ASISTENTE, PAPEL, EQUIPO),
)
def escribir_papel(datos: Datos) -> str:
    from papeles.hechura.escribir import escribir_papel as escribir

    return escribir(alta.auditoria_de(Path.cwd()), datos)["texto"]


@SERVIDOR.herramienta(
    "Llena la plantilla del despacho que está en tu mesa y deja lo demás como está, con su nota de revisión. Te "
    "regresa cómo quedaron las celdas y sus cuentas. Si lo llamas otra vez, la llena de nuevo completa.",
    {
        "celdas": lista(
            registro(
                {
                    "celda": texto("Como Arqueo!C12"),
                    "valor": {"type": ["string", "number", "null"]},
                    "formula": texto("En lugar del valor, como =B14-C14"),
                    "fuente": _fuente("Obligatoria si es una cifra"),
                },
                ["celda"],
            )
        ),
        "ajustes": lista(_AJUSTE, f"{_AJUSTES}. Aquí una fórmula dice su celda: =Arqueo!D21"),
        "revision": _REVISION,
    },
    ["celdas", "revision"],
    roles=("papel",),
    escribe=DeQuien(ASISTENTE, PAPEL, EQUIPO),
)
def llenar_plantilla(datos: Datos) -> str:
    from papeles.hechura.escribir import llenar_plantilla as llenar

    return llenar(alta.auditoria_de(Path.cwd()), datos["celdas"], datos["revision"], datos.get("ajustes"))


@SERVIDOR.herramienta(
    "Escribe en Word un papel que es carta, memorándum o informe, con el formato del despacho y su nota de "
    "revisión. Los que llevan cifras que se calculan o proponen un ajuste van con escribir_papel.",
    {
        "texto": texto(
            "En Markdown: títulos con #, listas, tablas, **negritas**. En uno interno, lo que sale de otro papel o de un "
            "documento lo abre: [$960,000.00](papel:Materialidad#Global), [el contrato](fuente:Contrato.pdf#página 2)"
        ),
        "interno": {
            "type": "boolean",
            "description": "Se queda en el legajo, como un memorándum: termina con quién lo preparó, revisó y aprobó",
        },
        "revision": _REVISION,
    },
    ["texto", "revision"],
    roles=("papel",),
    escribe=DeQuien(ASISTENTE, PAPEL, EQUIPO),
)
def escribir_documento(datos: Datos) -> str:
    from papeles.hechura.escribir import escribir_documento as escribir

    return escribir(alta.auditoria_de(Path.cwd()), datos["texto"], datos["revision"], bool(datos.get("interno")))


@SERVIDOR.herramienta(
    "Corrige celdas del papel que está en tu mesa, o frases si es de Word, y deja lo demás como estaba. Te regresa cómo quedaron.",
    {
        "celdas": lista(
            registro(
                {
                    "celda": texto("Como Bancos!B14; de un documento de Word, lo que dice hoy, tal cual"),
                    "valor": {"type": ["string", "number", "null"]},
                    "formula": texto("En lugar del valor, como =B14-C14"),
                    "fuente": _fuente("Si ahora sale de otro lado"),
                },
                ["celda"],
            )
        ),
        "ajustes": lista(
            _AJUSTE,
            "Para agregar o quitar uno: todos los del papel, también los que ya estaban, con lo que dijo el cliente. Aquí una"
            " fórmula dice su celda: =Bancos!D14",
        ),
    },
    roles=("papel",),
    escribe=DeQuien(ASISTENTE, PAPEL, EQUIPO),
)
def corregir_papel(datos: Datos) -> str:
    from papeles.hechura.escribir import corregir_papel as corregir

    return corregir(alta.auditoria_de(Path.cwd()), datos.get("celdas") or [], datos.get("ajustes"))


@SERVIDOR.herramienta(
    "Tu papel no se puede hacer todavía. Dilo y termina: no se entrega nada.",
    {
        "falta": texto("Una sola cosa, y empieza con “Falta …” o “Espera …”"),
        "cierra": texto("Qué documento o dato lo destraba"),
        "por_instruir": {
            "type": "boolean",
            "description": "No falta un documento: no se sabe cómo se hace este papel en este despacho",
        },
    },
    ["falta"],
    roles=("papel",),
    escribe=DeQuien(ASISTENTE, PANEL, EQUIPO),
)
def no_se_puede(datos: Datos) -> str:
    from papeles.hechura.escribir import no_se_puede as anotar

    trabajo = alta.auditoria_de(Path.cwd())
    anotar(trabajo, datos["falta"], datos.get("cierra"), bool(datos.get("por_instruir")))
    return "Queda anotado. Termina aquí."


@SERVIDOR.herramienta(
    "Deja un pedido para ti mismo, para después. No se pierde al cerrar la aplicación: te llega a su "
    "hora o cuando termine un papel.",
    {
        "que": texto("En pocas palabras, para la persona"),
        "pedido": texto("El pedido completo, como quieres recibirlo"),
        "cuando": texto("La hora, como 18:07 o 2026-10-09T18:07"),
        "tras": texto("O el papel que tiene que terminar antes"),
        "motivo": texto("Por qué hasta entonces"),
    },
    ["que", "pedido"],
    escribe=DeQuien(ASISTENTE, PANEL, AUDITORIA),
)
def programar(datos: Datos) -> str:
    from fila.turnos.programados import programar as dejar

    if not (datos.get("cuando") or datos.get("tras")):
        raise Falla("Di para cuándo: una hora, o tras cuál papel.")
    como = {campo: datos[campo] for campo in ("cuando", "tras", "motivo") if datos.get(campo)}
    dejar(alta.auditoria_de(Path.cwd()), datos["que"], datos["pedido"], **como)
    return "Queda programado."
