"""Las señales que dan las cifras del cierre de que la empresa podría no seguir operando.

El asistente dice qué cuenta es cada cosa y dónde están sus saldos; las cifras salen de la balanza, y la señal, de su regla.
De lo que falte no se dice que no hay señal: se dice que no se sabe.
"""

import os
import re
from collections.abc import Callable
from pathlib import Path
from typing import Any, NamedTuple

from equipo.entre_compus.papeles import despues_de_las_demas
from cimientos.formato.moneda import EN_PALABRAS, OTRA, PESOS, en_palabras, en_su_nombre
from expediente import Falla, ficha
from expediente.dinero import pesos
from expediente.marcha import SENALES
from firma.marcha.balanza import CERCA, Cuentas, Leida, NoSeLee, leer, se_leia_mal
from fuentes.ligas.indice import huella_si_se_lee

Cifras = dict[str, int]

FUNDAMENTO = "NIA 570 (Revisada), párrafo 10 y los ejemplos de su párrafo A3"
GRUPOS = {
    "activo": "todo el activo",
    "pasivo": "todo el pasivo",
    "capital": "el capital, sin la utilidad del ejercicio",
    "activo_circulante": "lo que se convierte en efectivo en un año",
    "pasivo_circulante": "lo que se paga en un año",
    "capital_social": "el que aportaron los socios",
    "ingresos": "las ventas, con sus devoluciones",
    "operacion": "ventas, costo y gastos de operación",
    "impuestos": "impuestos y cuotas por pagar",
}
SIN_ELLOS_NO = ("activo", "pasivo", "capital")
# Lo que sube o baja de un año a otro sin que diga nada.
SE_MUEVE = 0.2
SE_ACUMULAN = 0.5
_SIGNOS = {"USD": "US$", "EUR": "€", OTRA: "M.E. "}


def _pesos(centavos: int) -> str:
    return pesos(centavos / 100, 0)


def _crecio(cual: str, hoy: Cifras, antes: Cifras) -> float:
    if antes[cual] <= 0:
        raise KeyError(cual)
    return hoy[cual] / antes[cual] - 1


def _capital_contable(hoy: Cifras, _: Cifras) -> str | None:
    capital = hoy["activo"] - hoy["pasivo"]
    return f"Se debe más de lo que se tiene: el capital contable es de {_pesos(capital)}." if capital < 0 else None


def _capital_trabajo(hoy: Cifras, _: Cifras) -> str | None:
    tiene, debe = hoy["activo_circulante"], hoy["pasivo_circulante"]
    if tiene >= debe:
        return None
    return f"Lo que se paga en un año, {_pesos(debe)}, es más que lo que se tiene para pagarlo, {_pesos(tiene)}."


def _perdidas_capital(hoy: Cifras, _: Cifras) -> str | None:
    social, queda = hoy["capital_social"], hoy["activo"] - hoy["pasivo"]
    if social <= 0 or queda * 3 > social:
        return None
    if queda <= 0:
        return f"Del capital social, de {_pesos(social)}, ya no queda nada: es causa de disolución (LGSM, art. 229)."
    return f"De un capital social de {_pesos(social)} quedan {_pesos(queda)}: es causa de disolución (LGSM, art. 229)."


def _perdida(cual: str, como: str) -> Callable[[Cifras, Cifras], str | None]:
    return lambda hoy, _: f"{como} perdió {_pesos(-hoy[cual])}." if hoy[cual] < 0 else None


def _pasivos(hoy: Cifras, antes: Cifras) -> str | None:
    debe, vende = _crecio("pasivo", hoy, antes), _crecio("ingresos", hoy, antes)
    if debe <= 0 or debe - vende < SE_MUEVE:
        return None
    return f"El pasivo creció {debe:.0%} y los ingresos {'crecieron' if vende >= 0 else 'bajaron'} {abs(vende):.0%}."


def _impuestos(hoy: Cifras, antes: Cifras) -> str | None:
    if _crecio("impuestos", hoy, antes) < SE_ACUMULAN:
        return None
    return f"Se deben {_pesos(hoy['impuestos'])}; el año anterior eran {_pesos(antes['impuestos'])}."


def _ingresos(hoy: Cifras, antes: Cifras) -> str | None:
    vende = _crecio("ingresos", hoy, antes)
    return (
        f"Bajaron {-vende:.0%}: {_pesos(hoy['ingresos'])} contra {_pesos(antes['ingresos'])}."
        if -vende >= SE_MUEVE
        else None
    )


class Regla(NamedTuple):
    clave: str
    nombre: str
    corto: str
    """Como se dice dentro de una frase."""
    ver: Callable[[Cifras, Cifras], str | None]


REGLAS = (
    Regla("capital_contable", "Capital contable negativo", "el capital contable negativo", _capital_contable),
    Regla("capital_trabajo", "Capital de trabajo negativo", "el capital de trabajo negativo", _capital_trabajo),
    Regla(
        "perdidas_capital",
        "Pérdidas de dos terceras partes del capital social",
        "las pérdidas de dos terceras partes del capital social",
        _perdidas_capital,
    ),
    Regla(
        "perdida_operacion", "Pérdida de operación", "la pérdida de operación", _perdida("operacion", "En su operación")
    ),
    Regla("perdida_neta", "Pérdida del ejercicio", "la pérdida del ejercicio", _perdida("neta", "En el ejercicio")),
    Regla(
        "pasivos",
        "Pasivos que crecen más que los ingresos",
        "los pasivos que crecen más que los ingresos",
        _pasivos,
    ),
    Regla(
        "impuestos",
        "Impuestos y cuotas que se acumulan",
        "los impuestos y las cuotas que se acumulan",
        _impuestos,
    ),
    Regla("ingresos", "Ingresos que caen", "los ingresos que caen", _ingresos),
)
CONTRA_EL_ANTERIOR = ("pasivos", "impuestos", "ingresos")
"""Las que una empresa que empezó este año no puede dar."""


def hallar(hoy: Cifras, antes: Cifras) -> tuple[list[dict[str, Any]], list[str]]:
    """Las que hay, y las que no se pueden saber con esas cifras."""
    senales, sin_saber = [], []
    for regla in REGLAS:
        try:
            texto = regla.ver(hoy, antes)
        except KeyError:
            sin_saber.append(regla.clave)
            continue
        if texto:
            dicha = {"clave": regla.clave, "nombre": regla.nombre, "corto": regla.corto, "hay": True, "texto": texto}
            senales.append({**dicha, "fundamento": FUNDAMENTO})
    return senales, sin_saber


def _cifras(cuentas: Cuentas, grupos: dict[str, list[str]]) -> Cifras:
    def suma(cuales: list[str]) -> int:
        return sum(saldo for cuenta, saldo in cuentas.items() if cuenta.startswith(tuple(cuales)))

    hay = {cual: suma(prefijos) for cual, prefijos in grupos.items() if prefijos}
    # Lo que se debe, el capital y lo que se gana van en negativo en una balanza.
    cifras = {cual: saldo if cual.startswith("activo") else -saldo for cual, saldo in hay.items()}
    if "capital_social" in grupos:
        cifras.setdefault("capital_social", 0)  # Vacío: una asociación no tiene.
    cifras["neta"] = hay["activo"] + hay["pasivo"] + hay["capital"]
    de_resultados = [c for c in cuentas if not c.startswith(tuple(sum((grupos[g] for g in SIN_ELLOS_NO), [])))]
    if not any(cuentas[c] for c in de_resultados):
        # Ya con los resultados traspasados al capital, no dice cuánto se vendió ni cuánto se ganó.
        cifras = {cual: v for cual, v in cifras.items() if cual not in ("neta", "ingresos", "operacion")}
    return cifras


def _grupos(dados: Any) -> dict[str, list[str]]:
    if not isinstance(dados, dict) or not all(isinstance(v, list) for v in dados.values()):
        raise Falla("En “grupos” va, de cada cosa, la lista de cómo empiezan sus cuentas.")
    if sobra := next((uno for uno in dados if uno not in GRUPOS), None):
        raise Falla(f"No hay un grupo “{sobra}”: son {', '.join(GRUPOS)}.")
    grupos = {cual: ["".join(c for c in str(una) if c.isdigit()) for una in suyas] for cual, suyas in dados.items()}
    if falta := next((uno for uno in SIN_ELLOS_NO if not all(grupos.get(uno) or [""])), None):
        raise Falla(f"Falta cómo empiezan las cuentas de “{falta}”: {GRUPOS[falta]}.")
    return grupos


def _dichas(cifras: Any) -> Cifras:
    """Las de unos estados financieros, en pesos: ahí `capital` es todo el capital contable."""
    if not isinstance(cifras, dict) or any(cual not in (*GRUPOS, "neta") for cual in cifras):
        raise Falla(f"En “cifras” van {', '.join(GRUPOS)} y neta, cada una con su importe.")
    if not all(isinstance(v, int | float) and not isinstance(v, bool) for v in cifras.values()):
        raise Falla("Los importes van en pesos, con número.")
    centavos = {cual: round(valor * 100) for cual, valor in cifras.items()}
    if any(cual not in centavos for cual in SIN_ELLOS_NO):
        raise Falla(f"De los estados hacen falta {', '.join(SIN_ELLOS_NO)}.")
    if abs(centavos["activo"] - centavos["pasivo"] - centavos["capital"]) > CERCA:
        raise Falla("El activo no es igual al pasivo más el capital: revisa las cifras contra los estados.")
    return centavos


def _de_un_ano(trabajo: Path, dado: dict[str, Any], grupos: dict[str, list[str]]) -> tuple[Cifras, Leida]:
    """Con lo que se sabe de su balanza."""
    ruta = _de_la_auditoria(trabajo, Path(str(dado.get("archivo") or "")))
    if "cifras" in dado:
        return _dichas(dado["cifras"]), Leida({}, PESOS)
    acreedoras = [una for cual in ("pasivo", "capital", "ingresos") for una in grupos.get(cual, [])]
    leida = leer(ruta, dado, acreedoras, en_su_nombre(ficha.nombres(trabajo)))
    if "grupos" in dado:
        _exigir_que_empiecen(leida.cuentas, grupos)
    return _cifras(leida.cuentas, grupos), leida


def _exigir_que_empiecen(cuentas: Cuentas, grupos: dict[str, list[str]]) -> None:
    """Con 110-000-000, que junta a 111 y 112, “110” no sumaría nada: saldría una señal que no hay."""
    for una in dict.fromkeys(una for suyas in grupos.values() for una in suyas if una.endswith("0")):
        if not any(cuenta.startswith(una) for cuenta in cuentas):
            raise Falla(
                f"Ninguna cuenta de detalle empieza con “{una}”: si junta a otras, di cómo empiezan ellas, como “{una.rstrip('0')}”."
            )


def _con_su_escala(texto: str, por: int) -> str:
    """La cifra que se multiplicó lo dice: “En miles” se puede quedar arriba de una balanza que ya va completa."""
    if por == 1 or not re.search(r"[$€]|M\.E\.", texto):
        return texto
    return f"{texto.removesuffix('.')} (la balanza dice ir en {en_palabras(por)})."


def _sin_lo_escondido(nombre: str, leida: Leida) -> str:
    cuantos = "un renglón escondido o tachado"
    if leida.sin_contar > 1:
        cuantos = f"{leida.sin_contar:,} renglones escondidos o tachados"
    return f"En “{nombre}” no se {'contó' if leida.sin_contar == 1 else 'contaron'} {cuantos}: con eso no suma cero."


def _huella(ruta: Path) -> str | None:
    return (os.path.isfile(ruta) and huella_si_se_lee(ruta)) or None


def cambio(trabajo: Path, halladas: dict[str, Any]) -> bool:
    """Si el documento de donde salieron ya dice otra cosa; del que no está a la mano no se sabe."""
    leida = halladas.get("leida") or {}
    return bool(leida.get("huella")) and _huella(trabajo / leida["ruta"]) not in (None, leida["huella"])


def por_leer_otra_vez(trabajo: Path, ejercicio: str) -> str | None:
    """La balanza de la que una versión de antes pudo tomar otro importe. Las señales son las mismas; sus cifras, no."""
    halladas = SENALES.leer(trabajo)["ejercicios"].get(ejercicio) or {}
    leida = halladas.get("leida") or {}
    if "forma" in halladas or halladas.get("de") == "estados" or not las_que_hay(halladas) or not leida.get("huella"):
        return None
    sigue_igual = _huella(trabajo / leida["ruta"]) == leida["huella"]
    return halladas["actual"]["nombre"] if sigue_igual and se_leia_mal(trabajo / leida["ruta"]) else None


def las_que_hay(halladas: dict[str, Any] | None) -> list[dict[str, Any]]:
    return [una for una in (halladas or {}).get("senales") or [] if una.get("hay")]


def para_las_demas(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """Las cifras que se revisaron en esta compu, con las señales que dieron. Si su documento cambió sólo se sabe aquí."""
    halladas = SENALES.leer(trabajo)["ejercicios"].get(ejercicio)
    return halladas and {**halladas, "leida": None, "forma": None, "cambio": cambio(trabajo, halladas)}


def revisar(trabajo: Path, ejercicio: str, dado: Any) -> dict[str, Any]:
    """Las señales que dan esas cifras, como se anotan. Si la balanza no se puede leer, eso es lo que queda."""
    if not isinstance(dado, dict) or not isinstance(dado.get("anterior") or {}, dict):
        raise Falla("Se esperaba un registro con sus campos.")
    de_balanza, al_cierre = "cifras" not in dado, dado.get("al_cierre") is not False
    grupos = _grupos(dado.get("grupos")) if de_balanza else {}
    fecha = despues_de_las_demas(trabajo, ejercicio, "cifras_de_la_marcha")
    queda: dict[str, Any] = {"fecha": fecha, "actual": {"nombre": Path(str(dado.get("archivo"))).name}, "senales": []}
    ruta = _de_la_auditoria(trabajo, Path(str(dado.get("archivo") or "")))
    queda["leida"] = {
        "ruta": str(ruta.relative_to(trabajo) if ruta.is_relative_to(trabajo) else ruta),
        "huella": _huella(ruta),
    }
    # Con esto se lee otra vez sin preguntarle a nadie.
    queda["forma"] = {
        campo: dado[campo] for campo in ("hoja", "cuenta", "saldo", "grupos", "anterior") if campo in dado
    }
    try:
        (hoy, leida), antes = _de_un_ano(trabajo, dado, grupos), dado.get("anterior")
        moneda, leidas = leida.moneda, {queda["actual"]["nombre"]: leida}
        # Lo de unos meses no se compara con lo de un año.
        try:
            cifras, de_antes = _de_un_ano(trabajo, antes, grupos) if antes and al_cierre else ({}, leida)
            if de_antes.moneda != moneda:
                raise NoSeLee(f"va en {EN_PALABRAS[de_antes.moneda]}, y éste, en {EN_PALABRAS[moneda]}")
            if antes and al_cierre:
                leidas[Path(str(antes.get("archivo"))).name] = de_antes
        except NoSeLee as falla:
            cifras, queda["sin_anterior"] = {}, f"No se comparó con el año anterior: {falla}."
        queda["senales"], queda["sin_saber"] = hallar(hoy, cifras)
        if signo := _SIGNOS.get(moneda):
            queda["senales"] = [{**una, "texto": una["texto"].replace("$", signo)} for una in queda["senales"]]
        queda["senales"] = [{**una, "texto": _con_su_escala(una["texto"], leida.por)} for una in queda["senales"]]
        if aclara := " ".join(_sin_lo_escondido(nombre, una) for nombre, una in leidas.items() if una.sin_contar):
            queda["aclara"] = aclara
    except NoSeLee as falla:
        queda["no_se_pudo"] = str(falla)
    queda |= {} if al_cierre else {"al_cierre": False}
    return queda | ({} if de_balanza else {"de": "estados"})


def _de_la_auditoria(trabajo: Path, ruta: Path) -> Path:
    """Lo que el asistente nombra se lee sólo si él lo puede leer."""
    from expediente.apartados import estado

    if not ruta.name:
        raise Falla("Di en “archivo” de cuál documento son las cifras, también las de “anterior”.")
    entera = ruta if ruta.is_absolute() else trabajo / ruta
    if not entera.is_file():
        raise Falla(f"No encontré “{ruta.name}”: di su ruta completa.")
    if estado(trabajo, entera) not in (None, "se_usa"):
        raise Falla("Ese documento está apartado: no lo uses hasta que una persona lo decida.")
    return entera
