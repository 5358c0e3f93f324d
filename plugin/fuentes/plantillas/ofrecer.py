"""Ofrece a la biblioteca de todos los despachos la forma de los papeles que aprobó el asistente revisor.

    _control/plantillas_ofrecidas.json    {"formas": {"2026 Arqueo de caja (500)": {"corrida": …, "forma": huella}}}
"""

import base64
import re
from collections.abc import Iterator
from hashlib import sha256
from pathlib import Path

from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import Negado, pedir
from expediente import Falla, alta, avance, ficha
from expediente.ajeno import DE_VAREMO
from expediente.archivos import leer_json
from expediente.campos import a_la_vista
from expediente.papel import Papel
from expediente.registro import Registro
from fuentes.plantillas.de_ejemplo import forma, hacer, se_puede_decir
from papeles.hechura import corridas, entregas

# Lo que la nube rechaza por lo que trae, y no por quién lo manda ni por cuándo: lo rechazaría siempre.
POR_LO_QUE_TRAE = (400, 413, 422)

OFRECIDAS = Registro(
    "plantillas_ofrecidas.json", {"formas": {}}, lambda dato: isinstance(dato.get("formas"), dict), ajeno=DE_VAREMO
)


def _sin_nombres(clave: str, empresas: tuple[str, ...]) -> bool:
    """La de un área casi siempre es su número; con palabras, se revisa como lo demás."""
    return not re.search(r"[^\W\d_]{4}", clave) or se_puede_decir(clave, empresas)


def _aprobados(trabajo: Path, empresas: tuple[str, ...]) -> Iterator[tuple[str, Papel, Path]]:
    for ejercicio in alta.leer(trabajo)["ejercicios"]:
        for papel in avance.leer(trabajo, ejercicio)["papeles"]:
            if papel.get("estado") not in ("listo", "revisado") or not se_puede_decir(str(papel["nombre"]), empresas):
                continue
            if not _sin_nombres(str(papel["rubro"]), empresas):
                continue
            dicho = leer_json(corridas.carpeta(trabajo, str(papel.get("corrida"))) / "calificacion.json") or {}
            entrega = entregas.papel_de(trabajo, papel.get("corrida"))
            if (dicho.get("por"), dicho.get("resultado")) == ("juez", "limpio") and entrega:
                if entrega.suffix == ".xlsx":
                    yield ejercicio, papel, entrega


def ofrecer(acceso: Acceso, trabajo: Path) -> int:
    """Lo que no se pudo mandar sale la próxima vez. Contesta cuántas salieron."""
    if alta.leer(trabajo).get("prueba"):
        return 0
    salieron, empresas = 0, tuple(ficha.nombres(trabajo))
    for ejercicio, papel, entrega in _aprobados(trabajo, empresas):
        de, vista = f"{ejercicio} {papel['nombre']} ({papel['rubro']})", str(papel.get("corrida"))
        formas = OFRECIDAS.leer(trabajo)["formas"]
        if de in formas and formas[de]["corrida"] == vista:
            continue
        try:
            ejemplo = hacer(entrega, empresas)
        except Falla:
            # Éste no se ofrece; los demás sí.
            huella = None
        else:
            huella = sha256(forma(ejemplo).encode()).hexdigest()
            # El de otro año suele salir igual.
            if all(huella != una["forma"] for una in formas.values()):
                suya = {campo: a_la_vista(str(papel[de])) for campo, de in (("papel", "nombre"), ("rubro", "rubro"))}
                suya["forma"] = huella
                try:
                    pedir(acceso, "/v1/plantillas/ofrecer", {**suya, "ejemplo": base64.b64encode(ejemplo).decode()})
                    salieron += 1
                except Negado as no:
                    if no.codigo not in POR_LO_QUE_TRAE:
                        raise
        with OFRECIDAS.cambiar(trabajo) as dato:
            dato["formas"][de] = {"corrida": vista, "forma": huella}
    return salieron
