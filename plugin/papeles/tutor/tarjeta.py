"""La tarjeta de un papel. Se arma con lo que ya está escrito, sin el asistente: no gasta nada."""

import json
from functools import cache
from pathlib import Path
from typing import Any
from zlib import crc32

from collections.abc import Mapping
from expediente import Falla, avance, tutor
from expediente.excelencia import lectura_de
from expediente.nombres import plano
from expediente.persona import ALGUIEN
from papeles.tutor import fichas
from papeles.tutor.fichas import Ficha


@cache
def _normas() -> dict[str, tuple[str, str]]:
    return json.loads(Path(__file__).with_name("normas.json").read_text(encoding="utf-8"))


def _junta(dichas: list[str]) -> str:
    return dichas[0] if len(dichas) == 1 else f"{', '.join(dichas[:-1])} y {dichas[-1]}"


def _con_tema(nia: str) -> str:
    suya = _normas().get(nia)
    return f"la NIA {nia}, sobre {suya[0]}" if suya else f"la NIA {nia}"


def _nias(normas: list[str]) -> list[str]:
    """Sus números, sin párrafos: `NIA 505, párrafo 7` es la 505."""
    return [norma.removeprefix("NIA ")[:3] for norma in normas if norma.startswith("NIA ")]


def en_palabras(normas: list[str]) -> str:
    """`La NIA 505, sobre confirmaciones externas, y la NIA 520, sobre …; además, la NIF C-1`."""
    nias = _nias(normas)
    # Los códigos y los reglamentos: el CFF, el RLISR.
    demas = [f"{'el' if n[:1] in 'CR' else 'la'} {n}" for n in normas if not n.startswith("NIA ")]
    partes = []
    if nias:
        *antes, ultima = map(_con_tema, nias)
        partes.append(f"{', '.join(antes)}, y {ultima}" if antes else ultima)
    if demas:
        partes.append(("además, " if nias else "") + _junta(demas))
    dicho = "; ".join(partes)
    return dicho[:1].upper() + dicho[1:]


def _mayuscula(frase: str) -> str:
    return frase[:1].upper() + frase[1:].rstrip(".")


def _pregunta(tipo: str, texto: str, buena: str, otras: list[str], explica: str) -> dict[str, Any]:
    """La buena queda en un lugar que no se adivina, siempre el mismo para la misma pregunta."""
    lugar = crc32(f"{texto}{buena}".encode()) % 3
    opciones = [*otras[:lugar], buena, *otras[lugar:]]
    id = f"{tipo}-{crc32(json.dumps([texto, opciones]).encode()):08x}"
    return {"id": id, "tipo": tipo, "texto": texto, "opciones": opciones, "buena": lugar, "explicacion": explica}


def _de_norma(nias: list[str]) -> dict[str, Any] | None:
    normas = _normas()
    cual = next((nia for nia in nias if nia in normas), None)
    if cual is None:
        return None
    ajenas = [nia for nia in normas if nia not in nias]
    desde = crc32(cual.encode()) % len(ajenas)
    otras = [ajenas[(desde + salto) % len(ajenas)] for salto in (0, len(ajenas) // 2)]
    tema, pide = normas[cual]
    return _pregunta(
        "norma",
        f"Este papel cita la NIA {cual}, {tema}. ¿Qué pide esa norma?",
        _mayuscula(pide),
        [_mayuscula(normas[otra][1]) for otra in otras],
        f"Lo que pide la NIA {cual}: {pide}. Las otras dos son de otras normas: {', y '.join(map(_con_tema, otras))}.",
    )


def _de_lo_que_comprobo(papel: str, todas: dict[str, Ficha]) -> dict[str, Any] | None:
    if plano(papel) not in todas:
        return None
    suya = todas[plano(papel)].comprueba
    ajenas = sorted({ficha.comprueba for ficha in todas.values()} - {suya})
    if len(ajenas) < 2:
        return None
    desde = crc32(suya.encode()) % len(ajenas)
    otras = [ajenas[(desde + salto) % len(ajenas)] for salto in (0, len(ajenas) // 2)]
    return _pregunta(
        "probo",
        "¿Qué comprobó este papel?",
        _mayuscula(suya),
        list(map(_mayuscula, otras)),
        f"Comprobó esto: {suya.rstrip('.')}. Las otras dos son de otros papeles de la auditoría.",
    )


def _titulo(area: str, papel: Mapping[str, Any]) -> str:
    """«500 EFECTIVO - BANCOS»: así lo lee quien responde por la calidad."""
    return f"{papel['rubro']} {' - '.join(filter(None, (area, str(papel['nombre'])))).upper()}"


def _armar(trabajo: Path, ejercicio: str, rubro: str, papel: str) -> dict[str, Any] | None:
    del_ano = avance.leer(trabajo, ejercicio)
    suyo = avance.el_papel(del_ano, rubro, papel)
    todas = fichas.todas(trabajo)
    ficha, lectura = todas.get(plano(suyo["nombre"])), lectura_de(trabajo, ejercicio, suyo)
    if ficha is None and lectura is None:
        return None
    # Sin ficha se sabe qué se hizo, y no con qué norma.
    ficha = ficha or Ficha("", [], False)
    de_norma, de_probo = _de_norma(_nias(ficha.normas)), _de_lo_que_comprobo(suyo["nombre"], todas)
    return {
        "hay": True,
        "probo": _mayuscula(str(lectura["hizo"]) if lectura else ficha.comprueba) + ".",
        "norma": en_palabras(ficha.normas) if ficha.normas else "",
        "normas": ficha.normas,
        "por_verificar": ficha.por_verificar,
        **({"concluyo": _mayuscula(str(lectura["concluyo"])) + "."} if lectura and lectura.get("concluyo") else {}),
        "de_donde": "lector" if lectura else "ficha",
        "pregunta": (de_probo or de_norma) if lectura else (de_norma or de_probo),
        "instructivo": _titulo(avance.nombre_del_rubro(del_ano, suyo["rubro"]), suyo),
    }


def explicar(trabajo: Path, ejercicio: str, rubro: str, papel: str, quien: str, persona: str | None) -> dict[str, Any]:
    tarjeta = _armar(trabajo, ejercicio, rubro, papel)
    if tarjeta is None:
        return {"hay": False}
    del tarjeta["instructivo"]
    pregunta = tarjeta.pop("pregunta")
    if pregunta:
        tarjeta["pregunta"] = {campo: pregunta[campo] for campo in ("id", "texto", "opciones")}
    if suya := tutor.la_de(trabajo, ejercicio, rubro, papel, quien or ALGUIEN, persona):
        tarjeta["ya"] = suya.get("resultado")
    return tarjeta


def contestar(
    trabajo: Path,
    ejercicio: str,
    rubro: str,
    papel: str,
    pregunta: str,
    opcion: int | None,
    quien: str,
    persona: str | None,
) -> dict[str, Any]:
    """`opcion` en None es que la saltó."""
    tarjeta = _armar(trabajo, ejercicio, rubro, papel)
    suya = tarjeta and tarjeta["pregunta"]
    if not tarjeta or not suya or suya["id"] != pregunta:
        raise Falla("Esa pregunta ya es otra: cierra el papel y vuélvelo a abrir.")
    if opcion is not None and not 0 <= opcion < len(suya["opciones"]):
        raise Falla("Escoge una de las respuestas.")
    resultado = "salto" if opcion is None else "acerto" if opcion == suya["buena"] else "fallo"
    anotada = tutor.anotar(
        trabajo,
        {
            "ejercicio": ejercicio,
            "rubro": rubro,
            "papel": papel,
            "instructivo": tarjeta["instructivo"],
            "tipo": suya["tipo"],
            "resultado": resultado,
            "quien": quien or ALGUIEN,
            "persona": persona,
        },
    )
    return {"ok": True, "resultado": anotada["resultado"], "buena": suya["buena"], "explicacion": suya["explicacion"]}
