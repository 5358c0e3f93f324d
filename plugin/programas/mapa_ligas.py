"""Las ligas de cada papel a sus fuentes, en el OneDrive del despacho.

mapa_ligas.py guardar --aplicacion APP:DIRECTORIO [--trabajo T]    la aplicación de Microsoft del despacho
mapa_ligas.py conectar --aplicacion APP:DIRECTORIO                 dice un código y espera a que se entre con él
mapa_ligas.py carpeta                                              si los papeles de esta auditoría las van a llevar
"""

from pathlib import Path

from comun import correr, donde, exigir, opciones, responder

from cimientos.nube import microsoft


def guardar(args: list[str]) -> None:
    from expediente import alta

    dadas = opciones(args, ["aplicacion", "trabajo"])
    suya, directorio = microsoft.leer_par(*exigir(dadas, "aplicacion"))
    microsoft.guardar(suya, directorio)
    if dadas.get("trabajo"):
        # La de antes, si el alta la trae, mandaría sobre la nueva.
        with alta.cambiar(Path(dadas["trabajo"])) as registro:
            despacho = registro.get("despacho")
            if isinstance(despacho, dict) and "microsoft" in despacho:
                despacho["microsoft"] = {"aplicacion": suya, "directorio": directorio}


def conectar(args: list[str]) -> None:
    (par,) = exigir(opciones(args, ["aplicacion"]), "aplicacion")
    microsoft.conectar(*microsoft.leer_par(par), responder)


def carpeta(args: list[str]) -> None:
    """`motivo` es por qué no; null, que sí. Sin él no se supo: no hubo internet."""
    from cimientos.nube import onedrive
    from expediente import alta

    trabajo, ejercicio = donde(opciones(args, ["ejercicio"]))
    suya = alta.leer(trabajo)
    equipo = suya["ejercicios"][ejercicio]["carpetas"].get("equipo")
    try:
        onedrive.abrir_carpeta(suya, equipo)
        responder({"motivo": None})
    except onedrive.SinLigas as falla:
        responder({"motivo": str(falla)})
    except onedrive.TodaviaNo:
        responder({"espera": True})
    except onedrive.SinRed:
        responder({})


if __name__ == "__main__":
    correr({"guardar": guardar, "conectar": conectar, "carpeta": carpeta})
