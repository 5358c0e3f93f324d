"""La independencia del equipo: sin la de todos, o con una amenaza sin decidir, el informe no se fecha."""

from expediente.auditable import no_se_acepto
from expediente.dias import dia
from firma.caso import Caso, Dicho
from firma.independencia import equipo

NORMA = "NIA 220 (Revisada), párrafo 21"


def ver(caso: Caso) -> Dicho:
    if caso.fechado or no_se_acepto(caso.trabajo, caso.ejercicio):
        return Dicho()
    suyo = caso.equipo
    if suyo is None:
        anotada = caso.avance["fechas"].get("independencia") or {}
        falta = f"falta anotar que todo el equipo confirmó su independencia ({NORMA})"
        return Dicho(impide=[] if dia(anotada.get("fecha")) else [falta])
    impide = []
    if quienes := equipo.en(suyo, "sin_confirmar"):
        impide.append(f"falta confirmar la independencia de {suyo['anio']} de {quienes} ({NORMA})")
    if quienes := equipo.en(suyo, "sin_cuenta"):
        impide.append(f"falta anotar la declaración de independencia de {quienes} ({NORMA})")
    if n := suyo["amenazas"]:
        hay = "una amenaza" if n == 1 else f"{n} amenazas"
        impide.append(f"hay {hay} a la independencia con esta empresa sin decidir ({NORMA})")
    return Dicho(impide=impide)
