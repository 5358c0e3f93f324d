"""Lo que parece que ya llegó para los papeles que esperan. Corre en la carpeta de trabajo.

esperas.py revisar [--ejercicio A]    {"papeles": [{rubro, nombre, archivo, ruta, de, mas, en_copia}]}

Sólo ve los nombres de los archivos: si uno es lo que faltaba lo dice quien lo abre, con `avance.py llego`.
"""

from comun import correr, donde, opciones, responder

from expediente import esperas


def revisar(args: list[str]) -> None:
    responder({"papeles": esperas.revisar(*donde(opciones(args, ["ejercicio"])))})


if __name__ == "__main__":
    correr({"revisar": revisar})
