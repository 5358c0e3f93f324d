"""Las páginas ya armadas: quedan en la auditoría mientras ninguno de los dos papeles cambie."""

import json
from hashlib import sha256
from pathlib import Path
from typing import Any

from equipo.comparacion.juntos.armar import Armadas, armar
from equipo.comparacion.pasada import espejo_del_equipo, la_de, poner_al_dia
from expediente import Falla
from expediente.archivos import escribir, leer
from expediente.contra_equipo import CONTRA, PAGINAS

DE_LIBRO_O_DOCUMENTO = (".xlsx", ".docx")
IGUALES = "Los dos se imprimen igual."


def _tipo(entrada: dict[str, Any]) -> str:
    """El de los dos; falla si no se pueden ver juntos."""
    comparacion = entrada.get("comparacion") or {}
    if comparacion.get("estado") not in ("igual", "diferencias"):
        raise Falla("Primero hay que compararlos: el del equipo todavía no está terminado.")
    procedimientos = comparacion.get("procedimientos")
    if procedimientos and not procedimientos.get("en_su_lugar"):
        raise Falla("Sus renglones no están en el mismo lugar: ábrelos y compáralos aparte.")
    tipos = {Path(entrada[lado]["archivo"]).suffix.lower() for lado in ("varemo", "equipo")}
    if len(tipos) > 1 or not tipos <= set(DE_LIBRO_O_DOCUMENTO):
        raise Falla("Sólo se ven juntos dos libros de Excel (.xlsx) o dos documentos de Word (.docx).")
    return tipos.pop()


def _estan(trabajo: Path, foto: dict[str, Any]) -> bool:
    """Una que no se pudo se intenta otra vez."""
    if not foto.get("paginas"):
        return bool(foto.get("igual"))
    return all((trabajo / una["archivo"]).is_file() for una in foto["paginas"])


def _armar(trabajo: Path, ejercicio: str, entrada: dict[str, Any]) -> Armadas:
    casa = espejo_del_equipo(trabajo, ejercicio)
    if casa is None:
        raise Falla("La copia de la carpeta del equipo no está a la mano.")
    try:
        de_varemo = leer(trabajo / entrada["varemo"]["ruta"], trabajo)
        del_equipo = leer(casa / entrada["equipo"]["local"], casa)
    except OSError as error:
        raise Falla("No se pudo leer uno de los dos: revisa que su carpeta esté a la mano.") from error
    return armar(_tipo(entrada), de_varemo, del_equipo, entrada)


def _guardar(trabajo: Path, entrada: dict[str, Any], hechas: Armadas) -> dict[str, Any]:
    if not hechas.paginas:
        return {"paginas": [], "igual": True, "nota": f"{IGUALES} {hechas.nota}".strip()}
    cual = sha256(json.dumps([entrada["id"], entrada["visto"]]).encode()).hexdigest()[:16]
    paginas = []
    for numero, una in enumerate(hechas.paginas, 1):
        archivo = f"{PAGINAS}/{cual}-{numero}.png"
        escribir(trabajo / archivo, una.imagen, asentar=False)
        paginas.append({"pagina": numero, "archivo": archivo, "cosas": una.cosas})
    return {"paginas": paginas, **({"nota": hechas.nota} if hechas.nota else {})}


def ver_juntos(trabajo: Path, ejercicio: str, rubro: str, papel: str) -> dict[str, Any]:
    """Las de ahora: si cambió alguno de los dos, se arman otra vez. Si no se puede, queda dicho por qué."""
    entrada = la_de(poner_al_dia(trabajo, ejercicio), rubro, papel)
    _tipo(entrada)
    foto = entrada["comparacion"].get("foto") or {}
    if _estan(trabajo, foto):
        return foto
    hechas, falla = None, None
    try:
        hechas = _armar(trabajo.resolve(), ejercicio, entrada)
    except Falla as dicha:
        falla = dicha
    # Con el registro en la mano: nadie toma sus imágenes por sobras de antes.
    with CONTRA.cambiar(trabajo) as dato:
        hoy = la_de(dato["ejercicios"][ejercicio]["papeles"], rubro, papel)
        if hoy["visto"] != entrada["visto"] or "comparacion" not in hoy:
            raise Falla("Uno de los dos cambió mientras se armaban: intenta otra vez.")
        foto = _guardar(trabajo, entrada, hechas) if hechas else {"paginas": [], "nota": str(falla)}
        hoy["comparacion"]["foto"] = foto
    if falla:
        raise falla
    return foto
