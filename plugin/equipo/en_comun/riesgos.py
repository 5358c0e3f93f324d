"""Los riesgos de la auditoría, los papeles que los prueban, lo que una persona concluyó de cada uno y lo que decidió de lo que
proponen las pólizas.

Cada compu le pone su número a los de la matriz: entre ellas se reconocen por lo que dicen.
"""

from pathlib import Path
from typing import Any

from expediente import riesgos, sellos
from expediente.numeros import nuevos

MATRIZ = "riesgo/matriz/"
CUBREN = "riesgo/cubren/"
CONCLUSION = "riesgo/conclusion/"
PROPUESTA = "riesgo/propuesta/"
DONDE = {
    CUBREN: "Los papeles que prueban un riesgo",
    CONCLUSION: "Lo que se concluyó de un riesgo",
    PROPUESTA: "Lo que proponen las pólizas de la cuenta",
}
DECIDIDO = {CONCLUSION: "conclusiones", PROPUESTA: "decisiones"}
"""Lo que decide una persona, y dónde queda en el registro."""
CAMPOS = {CONCLUSION: ("texto", "quien", "fecha"), PROPUESTA: ("decision", "quien", "fecha")}


def _de(lugar: str) -> tuple[str, str]:
    """Qué dice de un riesgo, y de cuál."""
    que = next((uno for uno in (MATRIZ, CUBREN, *DECIDIDO) if lugar.startswith(uno)), "")
    return que, lugar.removeprefix(que)


def _valores(suyo: dict[str, Any]) -> dict[str, Any]:
    matriz = {str(uno["id"]): uno for uno in suyo.get("riesgos", []) if uno.get("riesgo") and uno.get("id")}

    def de(id: str) -> str:
        # Los de la norma y los de la planeación se llaman igual en todas.
        return riesgos.clave(matriz[id]) if id in matriz else id

    return {
        **{f"{MATRIZ}{de(id)}": {c: v for c, v in uno.items() if c != "id"} for id, uno in matriz.items()},
        **{f"{CUBREN}{de(id)}": {"papeles": papeles} for id, papeles in (suyo.get("cubren") or {}).items()},
        **{
            f"{que}{de(id)}": dicha
            for que, campo in DECIDIDO.items()
            for id, dicha in (suyo.get(campo) or {}).items()
            if dicha
        },
    }


def si_se_danara(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    return _valores(riesgos.RIESGOS.como_estaba(trabajo)["ejercicios"].get(ejercicio, {}))


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    """Lo que dice cada uno, y desde cuándo. De lo que decide una persona, lo que selló."""
    return {
        lugar: (uno, str(uno.get("fecha") or "")) for lugar, uno in _valores(riesgos.leer(trabajo, ejercicio)).items()
    }


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    que, cual = _de(lugar)
    if que == MATRIZ:
        return (
            isinstance(valor.get("riesgo"), str)
            and riesgos.clave(valor) == cual
            and riesgos.es_estimacion(valor.get("estimacion"))
        )
    if que == CUBREN:
        papeles = valor.get("papeles")
        return isinstance(papeles, list) and all(
            isinstance(uno, dict) and all(isinstance(uno.get(campo), str) for campo in ("rubro", "papel"))
            for uno in papeles
        )
    if que not in DECIDIDO or not all(isinstance(valor.get(c), str) for c in CAMPOS[que]):
        return False
    if que == CONCLUSION:
        return isinstance(valor.get("con"), dict)
    cifras = all(type(valor.get(campo)) is int for campo in ("polizas", "puntaje_max"))
    return cifras and (
        valor["decision"] == "matriz" or (valor["decision"] == "descartado" and isinstance(valor.get("porque"), str))
    )


def _en_la_matriz(trabajo: Path, matriz: list[dict[str, Any]], cual: str, valor: dict[str, Any]) -> None:
    uno = next((r for r in matriz if r.get("riesgo") and riesgos.clave(r) == cual), None)
    if uno is None:
        uno = {"id": nuevos(trabajo, "R", (r.get("id") for r in matriz))[0]}
        matriz.append(uno)
    id = uno["id"]
    uno.clear()
    uno.update(id=id, **valor)


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    """Contesta cuáles quedaron: el que alguien cambió mientras tanto no se toca."""
    puestos = set()
    with riesgos.RIESGOS.cambiar(trabajo) as dato:
        suyo = dato["ejercicios"].setdefault(ejercicio, {})
        matriz, aqui = suyo.setdefault("riesgos", []), _valores(suyo)
        # Primero cada riesgo, y luego lo que se dice de él.
        for lugar, (antes, valor) in sorted(cambios.items(), key=lambda uno: not uno[0].startswith(MATRIZ)):
            que, cual = _de(lugar)
            if aqui.get(lugar) != antes:
                continue
            if que == MATRIZ:
                _en_la_matriz(trabajo, matriz, cual, valor)
            else:
                id = next((str(r["id"]) for r in matriz if r.get("riesgo") and riesgos.clave(r) == cual), cual)
                if que == CUBREN:
                    suyo.setdefault("cubren", {})[id] = valor["papeles"]
                else:
                    # Allá lo decidió una persona; aquí cuenta con su sello.
                    campo = DECIDIDO[que]
                    que_dice = {"id": f"{ejercicio} {campo} {id}", "dicho": valor}
                    sellos.de_otra_compu(trabajo, "riesgo", valor["quien"], que_dice)
                    suyo.setdefault(campo, {})[id] = valor
            puestos.add(lugar)
    return puestos


def donde(lugar: str, valor: dict[str, Any]) -> str:
    que, cual = _de(lugar)
    if que == PROPUESTA:
        return f"{DONDE[que]} {cual.partition('|')[0]}"
    return DONDE.get(que) or f"“{valor['riesgo']}”"


def en_palabras(valor: dict[str, Any]) -> str:
    if "papeles" in valor:
        return ", ".join(uno["papel"] for uno in valor["papeles"]) or "nada"
    if "decision" in valor:
        return "va a la matriz de riesgos" if valor["decision"] == "matriz" else f"se descartó: {valor['porque']}"
    es = "es significativo" if valor.get("significativo") else ""
    return valor.get("texto") or ", ".join(filter(None, [valor.get("afirmacion"), es])) or "nada"
