"""Lo que el SAT tiene de la empresa, con la e.firma del cliente.

sat.py estado --trabajo T                        en qué va el último ejercicio
sat.py empresa --cer C                           de quién es ese certificado: `rfc` y `nombre`
sat.py bajar --trabajo T --cer C --key K         los datos del año; la contraseña llega por la entrada
sat.py xml --trabajo T --cer C --key K --de-las-pruebas    las facturas que le faltan al cliente, por su folio
sat.py pruebas --trabajo T                       lo compara con la carpeta del cliente
sat.py apartar --trabajo T                       quita lo bajado, que era de otra empresa

`--rfc` es el de la empresa que la persona leyó en el certificado: con otro no se le pide nada al SAT.
"""

import base64
import json
import sys
from collections.abc import Callable
from datetime import date
from pathlib import Path

from comun import correr, exigir, opciones, responder

from expediente import Falla, alta
from expediente.persona import entrada

SIN_LUGAR = (
    "No se pudo guardar lo que llegó: revisa que la compu tenga espacio y vuelve a intentarlo. "
    "Lo que ya se bajó no se pierde."
)


def _donde(dadas: dict[str, str]) -> tuple[Path, str]:
    trabajo = Path(exigir(dadas, "trabajo")[0])
    return trabajo, alta.ejercicio_actual(trabajo)


def estado(args: list[str]) -> None:
    from fuentes.sat import registro

    suyo = _donde(opciones(args, ["trabajo"]))
    if not registro(*suyo).exists():
        return responder({})
    from fuentes.sat import bajada

    datos = bajada.leer(*suyo)
    responder(bajada.resumen(datos, date.today()) if datos else {})


def empresa(args: list[str]) -> None:
    from fuentes.sat.efirma import Certificado

    suyo = Certificado(*exigir(opciones(args, ["cer"]), "cer"))
    responder({"rfc": suyo.rfc, "nombre": suyo.nombre()})


def _contrasena() -> str:
    try:
        return base64.b64decode(json.loads(entrada())["contrasena_b64"], validate=True).decode()
    except (ValueError, LookupError, TypeError):
        # Sin la causa: traería lo que se escribió.
        raise Falla("Falta la contraseña de la e.firma.") from None


def _bajar(dadas: dict[str, str], folios: Callable[[Path, str], list[str]] | None) -> None:
    from fuentes.sat.bajada import Bajada, de_quien_es, leer
    from fuentes.sat.comparar import copia_del_cliente
    from fuentes.sat.efirma import EFirma, exigir_de_la_empresa
    from fuentes.sat.fallas import MalaFirma
    from fuentes.sat.servicio import Servicio

    trabajo, ejercicio = _donde(dadas)
    cer, key = exigir(dadas, "cer", "key")

    def abrir() -> Servicio:
        firma = EFirma(cer, key, _contrasena())
        ya_bajado = de_quien_es(leer(trabajo, ejercicio))
        exigir_de_la_empresa(firma, copia_del_cliente(trabajo, ejercicio), dadas.get("rfc"), ya_bajado)
        return Servicio(firma)

    try:
        suyos = (lambda: folios(trabajo, ejercicio)) if folios else None
        responder(Bajada(trabajo, ejercicio, responder).correr(abrir, suyos))
    except MalaFirma as falla:
        responder({"ok": False, "efirma": True, "error": str(falla)})
    except Falla as falla:
        responder({"ok": False, "que_hacer": str(falla)})
    except OSError as error:
        # Lo último que se dijo fue el avance: sin esto, nadie sabría por qué se detuvo.
        print(f"sat: {error.strerror}", file=sys.stderr)
        responder({"ok": False, "que_hacer": SIN_LUGAR})


def bajar(args: list[str]) -> None:
    _bajar(opciones(args, ["trabajo", "cer", "key", "rfc"]), None)


def xml(args: list[str]) -> None:
    from fuentes.sat.comparar import sin_factura

    _bajar(opciones(args, ["trabajo", "cer", "key", "rfc"], ["de-las-pruebas"]), sin_factura)


def pruebas(args: list[str]) -> None:
    from fuentes.sat.comparar import anotar

    responder(anotar(*_donde(opciones(args, ["trabajo"]))))


def apartar(args: list[str]) -> None:
    from fuentes.sat.apartar import apartar as apartar_lo_bajado

    responder(apartar_lo_bajado(*_donde(opciones(args, ["trabajo"]))))


if __name__ == "__main__":
    correr({"estado": estado, "empresa": empresa, "bajar": bajar, "xml": xml, "pruebas": pruebas, "apartar": apartar})
