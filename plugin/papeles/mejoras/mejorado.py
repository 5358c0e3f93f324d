"""Lo que toca archivos de una mejora: comparar la versión de una persona, y regresar plantillas."""

from contextlib import closing, suppress
from pathlib import Path
from typing import Any

from cimientos.formato.abrir import para_leer
from cimientos.formato.comprimido import NO_SE_LEE
from cimientos.formato.marca import marca_de
from expediente import Falla, alta, avance, juntas, mejoras
from expediente.archivos import escribir, leer
from expediente.candado import candado
from expediente.nombres import plano
from expediente.vedado import parejo
from fuentes.ligas.de_quien import marca_para
from fuentes.ligas.indice import huella
from papeles.hechura import corridas, entregas

PLANTILLAS = "_PLANTILLAS PREDETERMINADAS"
INSTRUCTIVOS = "instructivos"
_TIPOS = {".xlsx": "un libro de Excel", ".xlsm": "un libro de Excel", ".docx": "un documento de Word"}


def _dentro(trabajo: Path, dicha: str | Path) -> Path:
    """La ruta, relativa a la auditoría; una que sale de ella, también por una liga, no vale."""
    casa = trabajo.resolve()
    ruta = Path(casa, dicha).resolve()
    if not ruta.is_relative_to(casa):
        raise Falla("Ese archivo no es de esta auditoría.")
    return ruta.relative_to(casa)


def _plantilla(trabajo: Path, dicha: str) -> Path:
    """Lo que una mejora cambia y se puede deshacer. Nada más: al deshacerla se escribe encima, o se quita."""
    plantilla = _dentro(trabajo, dicha)
    carpeta, *dentro = plantilla.parts or ("",)
    es_instructivo = parejo(f"/{carpeta}") == parejo(f"/{INSTRUCTIVOS}") and plantilla.suffix.lower() == ".md"
    if not dentro or not (es_instructivo or parejo(f"/{carpeta}") == parejo(f"/{PLANTILLAS}")):
        raise Falla(
            f"Sólo se guardan las plantillas de “{PLANTILLAS}” y los instructivos: lo que se entrega ya guarda su versión de antes."
        )
    return plantilla


def _lo_entregado(trabajo: Path, mejora: dict[str, Any]) -> tuple[str, Path]:
    """
    La corrida que lo entregó, aunque ya se esté corrigiendo, y el papel como salió de Varemo: en `entregas` pudo cambiarlo alguien,
    quizá quien manda su versión.
    """
    comentario = mejora["comentario"]
    papel = avance.el_papel(
        avance.leer(trabajo, alta.ejercicio_actual(trabajo, comentario.get("ejercicio"))),
        comentario["rubro"],
        comentario["papel"],
    )
    for corrida, _ in corridas.hacia_atras(trabajo, papel.get("corrida")):
        if suyo := entregas.papel_de(trabajo, corrida):
            salio = entregas.como_se_entrego(trabajo, corrida, suyo.name)
            return corrida, salio if salio.exists() else suyo
    raise Falla(f"No encontré lo que entregó Varemo de “{papel['nombre']}”: no hay con qué comparar tu versión.")


def _la_que_tenia(trabajo: Path, corrida: str, nombre: str, copia: Path) -> Path | None:
    """La versión que arregló, que ya pudo ser otra: lo dice la marca de su copia del legajo."""
    marca = marca_de(leer(copia))
    versiones = (
        entregas.como_se_entrego(trabajo, una, nombre) for una, _ in corridas.hacia_atras(trabajo, corrida) if marca
    )
    return next(
        (una for una in versiones if una.is_file() and marca_para(trabajo, una.parts[-3], una, {}) == marca), None
    )


def _donde(una: dict[str, str]) -> str | tuple[str, str]:
    """En su versión; lo que ahí ya no está, por lo que decía."""
    hoja, _, _ = una["celda"].rpartition("!")
    se_fue = "quitad" in una.get("con", "") or (not hoja and una["clase"] == "borrada")
    return (hoja, una["antes"]) if se_fue else una["celda"]


def comparar(trabajo: Path, id: str, archivo: str | None) -> dict[str, Any]:
    """Celda por celda, contra lo que entregó Varemo. Queda anotado."""
    mejora = mejoras.la(trabajo, id)
    suya = mejoras.carpeta(trabajo, mejora["comentario"]["id"])
    copias = [Path(archivo)] if archivo else [a for a in sorted(suya.glob("*")) if a.is_file()]
    if not copias or not Path(trabajo, copias[0]).is_file():
        raise Falla(f"{id} no trae ninguna versión arreglada a mano.")
    copia = _dentro(trabajo, copias[0])
    corrida, antes = _lo_entregado(trabajo, mejora)
    try:
        celdas = _lo_que_cambio(trabajo, copia, corrida, antes)
        _exigir_que_sea_de_este(trabajo, mejora, antes, trabajo / copia)
    except Falla as falla:
        _ya_no_espera(trabajo, mejora, str(falla))
        raise
    renglon = mejoras.anotar(trabajo, id, "comparacion", total=len(celdas), archivo=str(copia), celdas=celdas)
    if not celdas:
        _ya_no_espera(trabajo, mejora, "Dice lo mismo que la versión de Varemo.")
    return renglon


def _arriba(libro: Path) -> list[str]:
    """De qué empresa y de qué papel dice ser."""
    try:
        with closing(para_leer(libro)) as abierto:
            return [str(abierto.worksheets[0][celda].value or "") for celda in ("A1", "A2")]
    except (*NO_SE_LEE, IndexError) as error:
        raise Falla(
            f"“{libro.name}” no se pudo leer: ábrelo en Excel, guárdalo otra vez y escógelo de nuevo."
        ) from error


def _exigir_que_sea_de_este(trabajo: Path, mejora: dict[str, Any], antes: Path, copia: Path) -> None:
    """En la carpeta de junto, o en la de otro cliente, hay uno igual: todo habría cambiado."""
    if copia.suffix.lower() == ".docx":
        return
    (empresa, cual), (era_de, este) = _arriba(copia), _arriba(antes)
    if empresa != era_de and juntas.es_otro_cliente(empresa, str(trabajo), alta.nombres(alta.leer(trabajo))):
        # Lo de un cliente no se queda en la carpeta de otro, ni su nombre.
        if mejoras.carpeta(trabajo, mejora["comentario"]["id"]) in copia.parents:
            with suppress(OSError):
                copia.unlink()
        raise Falla("Ese archivo es de otro cliente: escoge tu versión de este papel.")
    del_ano = avance.leer(trabajo, alta.ejercicio_actual(trabajo, mejora["comentario"].get("ejercicio")))
    suyos = (plano(este), plano(mejora["comentario"]["papel"]))
    if plano(cual) not in suyos and any(plano(papel["nombre"]) == plano(cual) for papel in del_ano["papeles"]):
        raise Falla(f"Ese archivo es de otro papel, “{cual}”: escoge tu versión de éste.")


def _ya_no_espera(trabajo: Path, mejora: dict[str, Any], nota: str) -> None:
    """A quien se equivocó de archivo se le dice al escogerlo, y escoge otro: en éste no hay un cambio que hacerle a su papel."""
    if mejora["comentario"].get("via") == "mejorado" and not mejora.keys() & {"resultado", "deshecho"}:
        mejoras.resultado(trabajo, mejora["comentario"]["id"], {"estado": "no_aplica", "nota": nota})


def _lo_que_cambio(trabajo: Path, copia: Path, corrida: str, antes: Path) -> list[dict[str, str]]:
    from cimientos.formato.comparar import comparar as celdas_de
    from cimientos.formato.preparo import solo_su_dia

    if _TIPOS.get(antes.suffix) != _TIPOS.get(copia.suffix.lower()):
        raise Falla(f"Lo que entregó Varemo es {_TIPOS.get(antes.suffix, 'un texto')}: tu versión es de otro tipo.")
    celdas = [una for una in celdas_de(antes, trabajo / copia) if not solo_su_dia(una)]
    if (tenia := _la_que_tenia(trabajo, corrida, antes.name, trabajo / copia)) and tenia != antes:
        # Lo que se le corrigió al papel mientras ella lo arreglaba no lo regresó ella: sólo no lo tenía.
        suyas = {_donde(una) for una in celdas_de(tenia, trabajo / copia)}
        celdas = [una for una in celdas if _donde(una) in suyas]
    return celdas


def guardar_version(trabajo: Path, id: str, archivo: str) -> dict[str, Any]:
    """Una plantilla o un instructivo como está, antes de que la mejora lo cambie o lo estrene."""
    with candado(trabajo):
        mejora = mejoras.la(trabajo, id)
        plantilla = _plantilla(trabajo, archivo)
        suya, n = mejoras.carpeta(trabajo, mejora["comentario"]["id"]), len(mejora["versiones"]) + 1
        copia = None
        if (trabajo / plantilla).is_file():
            copia = suya.relative_to(trabajo) / "antes" / str(n) / plantilla.name
            escribir(trabajo / copia, leer(trabajo / plantilla, trabajo))
        return mejoras.anotar(trabajo, id, "version", archivo=str(plantilla), copia=copia and str(copia))


def deshacer(trabajo: Path, id: str, quien: str, razon: str) -> dict[str, Any]:
    """
    Cada plantilla regresa a como estaba; lo que se quita se guarda. Si algo lo corta, se vuelve a pedir: hasta
    que todas regresaron queda anotado.
    """
    with candado(trabajo):
        mejora = mejoras.la(trabajo, id)
        id = mejora["comentario"]["id"]
        if "deshecho" in mejora:
            raise Falla(f"{id} ya se deshizo.")
        # De cada una, la primera: es la de antes de todo.
        antes = {v["archivo"]: v.get("copia") for v in reversed(mejora["versiones"])}
        if not antes:
            raise Falla(f"{id} no cambió ninguna plantilla ni instructivo: no hay qué deshacer.")
        if otra := mejoras.la_que_siguio(trabajo, id):
            raise Falla(f"Lo que cambió {id} lo volvió a cambiar {otra}: deshaz primero {otra}.")
        quitado = mejoras.carpeta(trabajo, id) / "quitado"
        for archivo, copia in antes.items():
            _regresar(trabajo, quitado, archivo, copia)
        dejo = (mejora.get("resultado") or {}).get("dejo") or {}
        # Lo que una persona le escribió después que ella se fue también: ahí sigue.
        despues = [
            str((quitado / archivo).relative_to(trabajo))
            for archivo in antes
            if archivo in dejo and (quitado / archivo).is_file() and huella(quitado / archivo) != dejo[archivo]
        ]
        campos = {"quien": quien, "razon": razon, "archivos": list(antes), **({"despues": despues} if despues else {})}
        return mejoras.anotar(trabajo, id, "deshecho", **campos)


def _regresar(trabajo: Path, quitado: Path, archivo: str, copia: str | None) -> None:
    plantilla = trabajo / _plantilla(trabajo, archivo)
    de_antes = leer(trabajo / _dentro(trabajo, copia), trabajo) if copia else None
    de_hoy = leer(plantilla, trabajo) if plantilla.is_file() else None
    if de_hoy == de_antes:
        return
    if de_hoy is not None:
        escribir(quitado / archivo, de_hoy)
    if de_antes is not None:
        escribir(plantilla, de_antes)
    else:
        plantilla.unlink()
