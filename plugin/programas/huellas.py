"""Si un papel terminado sigue como Varemo lo entregó. Corre en la carpeta de la auditoría.

huellas.py antes_de_aprobar --rubro R --papel P     {estado: "igual"}, o "cambio" con su texto y su número; y en `vio`, la
                                                    huella de cada archivo como está
huellas.py revisado --id H2 --razon T               el cambio está bien: esa versión ya se puede aprobar
"""

from contextlib import suppress

from comun import correr, donde, exigir, la_auditoria, opciones, responder

from expediente import Falla, avance
from fuentes.ligas.recoger import recoger
from papeles.revision import aprobados, huellas


def antes_de_aprobar(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "rubro", "papel"])
    trabajo, ejercicio = donde(dadas)
    del_ano = avance.leer(trabajo, ejercicio)
    papel = avance.el_papel(del_ano, *exigir(dadas, "rubro", "papel"))
    corrida = str(papel.get("corrida"))
    if papel["estado"] == "listo" or aprobados.cambiados(trabajo, ejercicio, [papel]):
        # Lo que se abre es su copia: lo que alguien le corrigió se lee, y todavía no está en él. A lo ya cerrado no se le pone nada.
        with suppress(Falla, OSError):
            avance.exigir_abierto(del_ano)
            recoger(trabajo, corrida)
    vio = aprobados.lo_entregado(trabajo, corrida)
    # Con su copia, guardarlo sin cambiarlo mientras se revisa no obliga a empezar de nuevo.
    aprobados.guardar(trabajo, corrida, vio)
    cambio = huellas.cambio_fuera(trabajo, ejercicio, papel)
    revisado = {"revisado": huellas.ya_revisado(trabajo, corrida)}
    responder({**({"estado": "cambio", **cambio} if cambio else {"estado": "igual"}), "vio": vio, **revisado})


def revisado(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "id", "razon"])
    trabajo = la_auditoria()
    cambio = huellas.revisado(trabajo, *exigir(dadas, "id", "razon"))
    from firma.se_anota import que_falta

    sigue = que_falta(
        trabajo, str(cambio["ejercicio"]), {"rubro": cambio["rubro"], "nombre": cambio["papel"], "estado": "listo"}
    )
    responder({"ok": True, "cambio": cambio, **({"sigue": sigue} if sigue else {})})


if __name__ == "__main__":
    correr({"antes_de_aprobar": antes_de_aprobar, "revisado": revisado})
