"""Una decisión que viaja a la compu que lleva la auditoría, cifrada, por la nube.

    {"id": "4f…", "tipo": "aprobar", "objeto": {"rubro": "500", "papel": "Bancos"}, "titulo": "Aprobar “Bancos”",
     "empresa": huella, "auditoria": "Añil, S.A.", "ejercicio": "2026", "compu": huella, "decidida": …,
     "vio": {"corrida": "20261009-170000", "entregado": {"Bancos (AGENTE).xlsx": "9f…"}}, "nota": "…"}

Todas las compus del despacho tienen su llave: que venga cifrada no dice de quién es. Eso lo dice la nube, por la cuenta con
que llegó; aquí no va ni se lee ningún nombre de quien decide.
"""

import re
from typing import Any, NamedTuple

from expediente.firma import PERSONA

SOCIO = "socio"
ENCARGADO = "encargado"
_LOS_DOS = (SOCIO, ENCARGADO)
TODAVIA_NO = "Esa compu todavía no sabe aplicar eso."


class Tipo(NamedTuple):
    titulo: str
    """Con lo que trae su objeto."""
    bitacora: str
    """Como se anota en la bitácora: sin nada que sea del cliente."""
    objeto: dict[str, str] = {}
    de: tuple[str, ...] = (SOCIO,)
    """Quién la puede mandar."""


_PAPEL = {"rubro": r".{1,60}", "papel": r".{1,300}"}
_PENDIENTE = {"pendiente": r"P\d{1,9}"}
_CORRECCION = {"correccion": r"C\d{1,9}"}
PIDE = {
    "instruir": "Instruir",
    "llego": "¿Ya llegó?",
    "corregir": "Corregir ahora",
    "hacer": "Hacer",
    "calificar": "Calificar",
    "aclarar": "Aclarar",
}

# Lo que decide quien firma, en “Antes de firmar”: cada elección, como se lee.
ELIGE = {
    "asi": "Concluir la empresa en funcionamiento como su papel",
    "aparta": "Apartarse de la conclusión de la empresa en funcionamiento",
    "sustantivo": "Se puede auditar, con un enfoque sólo sustantivo",
    "salvedad": "Se acepta, con la salvedad prevista",
    "no_aceptar": "No se acepta el encargo",
    "si": "Lleva revisión de calidad",
    "no": "No lleva revisión de calidad",
}

# Las que esta compu no conoce todavía no se mandan ni se aplican, y se dice.
TIPOS = {
    "aprobar": Tipo("Aprobar “{papel}”", "aprobar un papel", _PAPEL, _LOS_DOS),
    "cambio_papel": Tipo("Un cambio en “{papel}”", "un cambio en un papel", _PAPEL, _LOS_DOS),
    "volver_a_pedir": Tipo("Volver a pedir “{papel}”", "volver a pedir un papel", _PAPEL, _LOS_DOS),
    "pedir_papel": Tipo("Pedir “{papel}”", "pedir un papel", _PAPEL, _LOS_DOS),
    "pedir_al_asistente": Tipo(
        "{pide}: “{papel}”", "pedirle {que} al asistente", {**_PAPEL, "que": "|".join(PIDE)}, (ENCARGADO,)
    ),
    "asi_pendiente": Tipo("“Así” en {pendiente}", "“Así” en {pendiente}", _PENDIENTE, _LOS_DOS),
    "platica_pendiente": Tipo("Platicar {pendiente}", "platicar {pendiente}", _PENDIENTE, _LOS_DOS),
    "contestar": Tipo("Contestar {pregunta}", "contestar {pregunta}", {"pregunta": r"Q\d{1,9}"}, _LOS_DOS),
    "asi_periodo": Tipo("“Así” al periodo de la auditoría", "“Así” al periodo"),
    "asi_materialidad": Tipo("“Así” a la materialidad", "“Así” a la materialidad"),
    "autorizar": Tipo("Autorizar {correccion}", "autorizar {correccion}", _CORRECCION),
    "no_autorizar": Tipo("No autorizar {correccion}", "no autorizar {correccion}", _CORRECCION),
    "pedir": Tipo("Pedirle al cliente la prueba de {correccion}", "pedir la prueba de {correccion}", _CORRECCION),
    "socio_firma": Tipo("Que la firme {nombre}", "quién la firma", {"persona": PERSONA.pattern, "nombre": r".{1,120}"}),
    "marcha_concluir": Tipo("{elige}", "concluir la empresa en funcionamiento", {"como": "asi|aparta"}),
    "incorrecciones_concluir": Tipo(
        "Concluir de las incorrecciones sin corregir", "concluir de las incorrecciones sin corregir"
    ),
    "auditable": Tipo("{elige}", "si se puede auditar", {"salida": "sustantivo|salvedad|no_aceptar"}),
    "calidad_decidir": Tipo(
        "{elige}", "si lleva revisión de calidad", {"lleva": "si|no", "revisor": rf"(?:{PERSONA.pattern})?"}
    ),
    "calidad_terminar": Tipo("Terminar la revisión de calidad", "terminar la revisión de calidad"),
    "calidad_revisar": Tipo("Revisado", "un punto de la revisión de calidad", {"punto": r"[a-z]{1,40}"}),
    "aprobar_planeacion": Tipo("Aprobar la planeación", "aprobar la planeación"),
    "calidad_equipo": Tipo("El equipo y su tiempo", "el equipo y su tiempo", {"desde": r"(?:\d{4})?"}),
}
DE_UN_PAPEL = tuple(nombre for nombre, tipo in TIPOS.items() if "papel" in tipo.objeto)
DE_UNA_CORRECCION = ("autorizar", "no_autorizar", "pedir")
# Con el lugar del calendario donde está lo que se lee antes de decidirla.
DE_LA_FIRMA = {
    "marcha_concluir": ("marcha",),
    "auditable": ("auditable",),
    "incorrecciones_concluir": ("incorrecciones",),
    "calidad_decidir": ("calidad",),
    "calidad_terminar": ("calidad",),
    "calidad_revisar": ("calidad", "puntos"),
    "aprobar_planeacion": ("calidad", "planeacion"),
    "calidad_equipo": ("calidad", "equipo"),
}
DEL_REVISOR = ("calidad_terminar", "calidad_revisar")
DEL_SOCIO_QUE_FIRMA = (*DE_UNA_CORRECCION, *(tipo for tipo in DE_LA_FIRMA if tipo not in DEL_REVISOR))

_TEXTOS = {"titulo": 400, "auditoria": 200, "razon": 1500, "nota": 2000, "texto": 2000, "eleccion": 10}
_HUELLAS = ("id", "empresa", "compu")


def objeto_de(tipo: str, dicho: Any) -> dict[str, str] | None:
    """Sólo lo que le toca a ese tipo; None si algo falta o es otra cosa."""
    formas, dicho = TIPOS[tipo].objeto, dicho if isinstance(dicho, dict) else {}
    suyo = {campo: " ".join(str(dicho.get(campo) or "").split()) for campo in formas}
    return suyo if all(re.fullmatch(forma, suyo[campo]) for campo, forma in formas.items()) else None


def _con(frase: str, objeto: dict[str, str]) -> str:
    elige = next((ELIGE[dicho] for dicho in objeto.values() if dicho in ELIGE), "")
    return frase.format(**objeto, pide=PIDE.get(objeto.get("que", ""), ""), elige=elige)


def titulo(tipo: str, objeto: dict[str, str], de_que: object = None) -> str:
    """`de_que`: cómo se llama el pendiente o la pregunta, que sólo con su número no dice nada."""
    return _con(TIPOS[tipo].titulo, objeto) + (f": {de_que}" if de_que else "")


def en_la_bitacora(tipo: str, objeto: dict[str, str]) -> str:
    return _con(TIPOS[tipo].bitacora, objeto)[:80]


def a_quien_pone(tipo: str, objeto: dict[str, str]) -> dict[str, str | None]:
    """
    A firmar la auditoría, o a revisar su calidad; vacío si decide otra cosa. La nube lo tiene que saber, y lo demás que dice no
    (`app/distancia/decisiones/comun/pone.ts`).
    """
    if tipo == "socio_firma":
        return {"firma": objeto["persona"]}
    if tipo == "calidad_decidir":
        return {"revisa": (objeto["revisor"] if objeto["lleva"] == "si" else "") or None}
    return {}


def sana(dicha: Any, es: dict[str, Any]) -> bool:
    """Si lo que llegó tiene la forma de una decisión y es de lo que dice la nube. Su tipo puede ser de otra versión."""
    return (
        isinstance(dicha, dict)
        and all(re.fullmatch(r"[0-9a-f]{32}", str(dicha.get(campo))) for campo in _HUELLAS)
        and all(str(dicha.get(campo)) == str(es.get(campo)) for campo in (*_HUELLAS, "ejercicio"))
        and all(isinstance(dicha.get(campo), str) for campo in ("tipo", "titulo", "decidida"))
        and all(len(str(dicha.get(campo) or "")) <= largo for campo, largo in _TEXTOS.items())
        and all(isinstance(dicha.get(campo) or {}, dict) for campo in ("objeto", "vio", "platica"))
    )


def cortado(campo: str, dicho: Any) -> str:
    return str(dicho or "").strip()[: _TEXTOS[campo]]
