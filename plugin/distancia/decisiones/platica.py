"""Lo que hace falta para platicar una corrección lejos de su auditoría: la corrección, su aviso y la nota de su papel."""

import re
import shutil
from pathlib import Path
from typing import Any

from distancia.decisiones import copia
from expediente import Falla
from expediente.archivos import escribir
from expediente.correcciones import para_platicar
from expediente.nombres import plano

YA_NO = "Esa corrección ya no espera que la decidas."
_ARCHIVO = re.compile(r"\.[a-z][a-z0-9]{2,4}\b")


def _escrita(una: dict[str, Any]) -> str:
    aviso, insiste = una.get("aviso") or {}, una.get("insiste") or una.get("sostenida") or {}
    partes = {
        "Lo que se pide": una.get("que"),
        "Quién lo pide": una.get("de"),
        "De dónde salió": una["origen_texto"],
        "El papel": una.get("papel"),
        "Con qué choca": aviso.get("texto"),
        "Su fuente": aviso.get("fuente"),
        "Lo que dice la norma": aviso.get("cita"),
        "Por qué pesa": una["pesa"],
        "La razón de quien insiste": insiste.get("razon"),
    }
    return "".join(f"## {titulo}\n\n{dicho}\n\n" for titulo, dicho in partes.items() if dicho)


def _nota(suya: copia.Copia, una: dict[str, Any]) -> Path | None:
    """La del papel, que sí viaja en la copia."""
    for entrega in suya.entregas(str(una.get("rubro")), str(una.get("papel"))):
        ruta = (suya.carpeta / str(entrega.get("nota") or "")).resolve()
        if suya.carpeta in ruta.parents and ruta.is_file():
            return ruta
    return None


def _evidencia(suya: copia.Copia, una: dict[str, Any]) -> dict[str, str] | None:
    """
    El papel que cita el aviso, si es uno de los entregados: se le pide a su compu. Su fuente va antes que lo que menciona, y
    de dos nombres, el más largo: «Valuación de inventarios» también dice «Inventarios». Si su fuente es un archivo, es ése:
    «Estado de cuenta de bancos.pdf» lo dio la empresa, y no es el papel «Bancos».
    """
    aviso = una.get("aviso") or {}
    papeles = [
        {"id": str(entrega["id"]), "archivo": Path(str(entrega.get("archivo") or "")).name}
        for entrega in suya.todas_las_entregas()
        if entrega.get("id") and not entrega.get("nota")
    ]
    fuente, texto = (plano(aviso.get(campo) or "").replace(" (agente)", "") for campo in ("fuente", "texto"))
    es_archivo = bool(_ARCHIVO.search(fuente))
    nombres = [
        (nombre, papel)
        for papel in papeles
        for suyo in [plano(papel["archivo"]).replace(" (agente)", "")]
        for nombre in ([suyo] if es_archivo else [suyo, suyo.rpartition(".")[0]])
        if len(nombre) > 4
    ]
    nombres.sort(key=lambda par: -len(par[0]))
    if es_archivo:
        # Ahí empieza su nombre: «Cuentas de bancos.xlsx» no es «Bancos.xlsx».
        return next(
            (papel for nombre, papel in nombres if re.search(rf"(?:^|[^\w\s] ?){re.escape(nombre)}", fuente)), None
        )
    return next((papel for cita in (fuente, texto) for nombre, papel in nombres if nombre in cita), None)


def preparar(id: str, carpeta: str, salida: str) -> dict[str, Any]:
    suya = copia.abrir(carpeta)
    una = para_platicar(suya.correccion(id) or {})
    if una["espera"] not in ("socio", "prueba"):
        raise Falla(YA_NO)
    casa = Path(salida)
    casa.mkdir(mode=0o700, parents=True, exist_ok=True)
    escribir(casa / f"{id}.md", f"# {id}\n\n{_escrita(una)}".encode())
    if nota := _nota(suya, una):
        shutil.copyfile(nota, casa / "Nota del papel.md")
    return {"carpeta": str(casa), "correccion": una, "evidencia": _evidencia(suya, una)}
