"""En qué va la auditoría de ejemplo: sus áreas, sus papeles, quién los aprobó y las visitas."""

from pathlib import Path
from typing import Any

from auditorias.ejemplo.alcance import Papel, alcance
from auditorias.ejemplo.cedulas.caso import Caso
from auditorias.ejemplo.cuentas import cuentas_de
from auditorias.ejemplo.empresa import AREAS, ENCARGADA, SOCIO
from auditorias.ejemplo.entregas import Entregas
from expediente import avance, pendientes, visitas
from expediente.archivos import escribir_json
from papeles.hechura import entregas
from papeles.revision.aprobar import nota_de
from papeles.revision.huellas import huella


def dejar_papeles(trabajo: Path, caso: Caso) -> None:
    fechas, hechas = caso.fechas, Entregas(trabajo, caso)
    with avance.cambiar(trabajo, fechas.ejercicio) as del_ano:
        for clave, nombre in AREAS.items():
            avance.agregar_rubro(del_ano, clave, nombre, cuentas=cuentas_de(clave, caso))
        for papel in alcance(caso):
            campos = {**papel.campos, **(hechas.hacer(papel) if papel.hacer else {})}
            desde = campos.pop("desde", fechas.hace(papel.hace or 20, 11))
            if papel.estado == "revisado":
                desde = fechas.hace(papel.hace - 1, 17)
                campos["aprobacion"] = _aprobar(trabajo, papel, campos["corrida"], desde)
            if papel.nombre == "Corte de ventas":
                pausada = {"estado": "detenida", "vigilante": {"paro": True, "gastado": 412_000}}
                campos["corrida"] = hechas.corrida(papel, motivo=papel.campos["nota"], **pausada)[0]
            suyo = avance.agregar_papel(del_ano, papel.rubro, papel.nombre, estado=papel.estado, **campos)
            suyo["desde"] = desde
        del_ano["preparacion"] = {
            "estado": "lista",
            "inicio": fechas.hace(21, 10),
            "desde": fechas.hace(21, 13),
            "tardo_min": 148,
        }


def _aprobar(trabajo: Path, papel: Papel, corrida: str, cuando: str) -> dict[str, Any]:
    quien = SOCIO if papel.rubro == "100" else ENCARGADA
    de_cual = {"rubro": papel.rubro, "papel": papel.nombre, "corrida": corrida}
    archivo = entregas.papel_de(trabajo, corrida)
    assert archivo
    version = {"pendientes": [], "huella": huella(archivo)}
    return {"fecha": cuando, "fecha_de": "compu", **de_cual, "quien": quien, **version}


def anotar_lo_abierto(trabajo: Path, ejercicio: str) -> None:
    """Cada aprobación dice qué pendientes del papel seguían abiertos ese día."""
    # Todavía no están selladas y por eso no cuentan: se toman como están escritas.
    dicho = avance.AVANCE.como_esta(trabajo)
    for papel in dicho["ejercicios"][ejercicio]["papeles"]:
        if aprobacion := papel.get("aprobacion"):
            suyos = pendientes.del_papel(trabajo, ejercicio, papel["rubro"], papel["nombre"])
            ids = [uno["id"] for uno in suyos if uno["fecha"] < aprobacion["fecha"]]
            aprobacion["pendientes"] = ids
            papel["nota"] = nota_de(aprobacion["quien"], aprobacion["fecha"], ids, "")
    escribir_json(avance.AVANCE.ruta(trabajo), dicho)


def decidir_visitas(trabajo: Path, caso: Caso) -> None:
    """La que va ahora acaba en unos días."""
    fechas = caso.fechas
    pronto = fechas.en(12)
    ano, hasta = fechas.ano, f"{fechas.corte:%Y-%m}"
    final = {"desde": f"{ano}-01", "hasta": f"{ano}-12", "cierre": f"{ano}-12-31", "fecha": pronto}
    plan: dict[str, Any] = {"final": final}
    if not fechas.es_final:
        corte = fechas.corte.isoformat()
        plan["preliminar"] = {"desde": f"{ano}-01", "hasta": hasta, "corte": corte, "fecha": pronto}
        final.update(desde=f"{ano}-{fechas.corte.month + 1:02d}", fecha=fechas.visita_final.isoformat())
        razon = "Se revisan hasta el día del informe."
        plan["papeles"] = [{"rubro": "800", "papel": "Hechos posteriores", "visita": "final", "razon": razon}]
    visitas.recomendar(trabajo, fechas.ejercicio, plan)
    visitas.decidir(trabajo, fechas.ejercicio, None, ENCARGADA)
    with avance.cambiar(trabajo, fechas.ejercicio) as del_ano:
        suyas = del_ano["visitas"]
        suyas.get("recomendada", {})["fecha"] = fechas.hace(21, 12)
        suyas.get("decidida", {})["fecha"] = suyas["abierta_desde"] = fechas.hace(21, 16)
