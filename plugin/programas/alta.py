"""Da de alta una auditoría: revisa sus datos y los anota en su carpeta.

alta.py revisar --json --empresa … --ejercicio … --cliente … --equipo … [--legajo …] [--trabajo …]
alta.py guardar --json …            lo mismo y, si todo está bien, la guarda
alta.py vedado --para coordinador   las carpetas que su asistente no lee: trabaja con sus copias
"""

from pathlib import Path

from comun import Falla, correr, opciones, responder

from expediente import alta


def vedado(args: list[str]) -> None:
    if opciones(args, ["para"]).get("para") != "coordinador":
        raise Falla("Sólo se sabe qué le está vedado al coordinador.")
    responder(alta.vedadas(Path.cwd()))


if __name__ == "__main__":
    correr(
        {
            "revisar": lambda args: responder(alta.revisar(opciones(args, alta.CAMPOS))),
            "guardar": lambda args: responder(alta.guardar(opciones(args, (*alta.CAMPOS, "legajo-ejercicio")))),
            "vedado": vedado,
        }
    )
