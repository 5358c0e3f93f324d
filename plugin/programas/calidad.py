"""La calidad del encargo. Corre en la carpeta de trabajo, y sólo desde la aplicación. Con `--vio`, la huella de lo que leyó.

El socio que firma:
calidad.py decidir --lleva si|no --razon T [--revisor PERSONA] --vio HUELLA     sin despacho, el nombre de alguien de fuera
calidad.py planeacion --razon T --vio HUELLA           aprueba la materialidad, los riesgos y el programa, como están hoy
calidad.py equipo --razon T [--desde AÑO] --vio HUELLA
calidad.py familiaridad --razon T --vio HUELLA

Quien la revisa:
calidad.py revisar --punto CLAVE [--nota T] --vio HUELLA
calidad.py terminar --conclusion T --vio HUELLA

Cualquiera del equipo:
calidad.py junta --momento riesgos|pruebas --asistieron T --minuta T --quien Q

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from collections.abc import Callable

from comun import correr, donde, la_persona, opciones, responder


def _accion(nombre: str, campos: tuple[str, ...], mensaje: str) -> Callable[[list[str]], None]:
    def hacer(args: list[str]) -> None:
        from firma.calidad import decidir

        la_persona()
        dadas = opciones(args, [*campos, "ejercicio"])
        getattr(decidir, nombre)(*donde(dadas), *(dadas.get(campo, "") for campo in campos))
        responder({"ok": True, "mensaje": mensaje})

    return hacer


ACCIONES = {
    "decidir": (("lleva", "revisor", "razon", "vio"), "Listo: quedó con tu nombre."),
    "terminar": (("conclusion", "vio"), "Listo: quedó la conclusión, con su nombre y su fecha."),
    "planeacion": (("razon", "vio"), "Aprobaste la planeación: ya corren los papeles de pruebas."),
    "revisar": (("punto", "nota", "vio"), "Quedó revisado, con la fecha de hoy."),
    "equipo": (("razon", "desde", "vio"), "Confirmaste que el equipo tiene la competencia y el tiempo."),
    "familiaridad": (("razon", "vio"), "Quedó tu razón: no hace falta rotar ni que otro la revise."),
    "junta": (("momento", "asistieron", "minuta", "quien"), "Quedó la minuta de la junta, con su fecha."),
}

if __name__ == "__main__":
    correr({nombre: _accion(nombre, *suya) for nombre, suya in ACCIONES.items()})
