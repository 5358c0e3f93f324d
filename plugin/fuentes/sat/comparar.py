"""Lo que el SAT tiene del año contra las facturas de la carpeta del cliente."""

from collections.abc import Callable, Iterable, Iterator
from contextlib import suppress
from datetime import date, datetime, timedelta
from pathlib import Path
from typing import Any

from auditorias.copias.estado import como_va
from dudas.cliente.palabras import enumerar
from expediente import Falla, alta
from expediente.archivos import escribir_json, leer_si_sirve
from expediente.candado import candado
from expediente.dias import larga
from expediente.tiempos import ahora
from fuentes.sat import bajada, lugar
from fuentes.sat.comprobantes import Comprobante, del_cliente, del_xml, guardados

EJEMPLOS = 5
# Lo que la ley deja para timbrar una factura después de su fecha.
A_TIEMPO = timedelta(hours=72)
# Con menos, casi nada se alcanza a cancelar.
RECIENTE = timedelta(days=15)
MONEDA = (
    "Los datos del SAT no dicen la moneda: mientras no esté su factura, una en dólares se suma aquí como si fuera en "
    "pesos. Antes de usar un monto, revisa la factura."
)


def copia_del_cliente(trabajo: Path, ejercicio: str) -> Path | None:
    """La de su carpeta, si ya la hay."""
    suya = alta.leer(trabajo)["ejercicios"][ejercicio]["espejos"].get("cliente")
    # Junto a ellos queda lo que ya quitó de su carpeta.
    copia = Path(suya, "archivos") if suya else None
    return copia if copia and copia.is_dir() else None


def _su_copia(trabajo: Path, ejercicio: str) -> Path:
    """A media primera copia, casi todo lo del SAT saldría como que le falta."""
    copia = copia_del_cliente(trabajo, ejercicio)
    va = como_va(copia.parent) if copia else {}
    if copia is None or (va.get("en_curso") and not va.get("termino")):
        raise Falla("Todavía no hay copia de la carpeta del cliente: espera a que termine de copiarse.")
    return copia


def lo_bajado(trabajo: Path, ejercicio: str) -> Iterator[tuple[str, Comprobante]]:
    """Cada comprobante de la empresa una vez, con su lado. El mismo puede estar en los dos si se facturó a sí misma."""
    datos = bajada.leer(trabajo, ejercicio)
    if not datos:
        return
    vistos: set[str] = set()
    for parte in bajada.del_ano(datos):
        for nombre in parte.get("archivos", []):
            for uno in guardados(lugar(trabajo, ejercicio) / "datos" / nombre):
                if uno.uuid not in vistos and uno.es_de(datos["rfc"], parte["lado"]):
                    vistos.add(uno.uuid)
                    yield parte["lado"], uno


def _bajadas(datos: dict[str, Any]) -> set[str]:
    """Las facturas que ya se bajaron por su folio."""
    return {una["folio"] for una in datos["folios"] if una["estado"] == "hecha"}


def con_su_cambio(
    trabajo: Path, ejercicio: str, suyas: dict[str, Comprobante] | None = None
) -> Callable[[Comprobante], Comprobante]:
    """Cada uno, con el tipo de cambio que dice su factura si ya está: la del cliente o la que se bajó."""
    bajadas = _bajadas(bajada.leer(trabajo, ejercicio) or {"folios": []})
    if suyas is None:
        copia = copia_del_cliente(trabajo, ejercicio)
        suyas = del_cliente(copia)[0] if copia else {}

    def con_el_suyo(uno: Comprobante) -> Comprobante:
        suya = suyas.get(uno.uuid)
        if suya is None and uno.uuid in bajadas:
            with suppress(OSError):
                suya = del_xml((lugar(trabajo, ejercicio) / "facturas" / f"{uno.uuid}.xml").read_bytes())
        return uno._replace(cambio=suya.cambio) if suya else uno

    return con_el_suyo


def sin_su_cambio(unos: Iterable[Comprobante]) -> str:
    n = len({uno.uuid for uno in unos if not uno.cambio})
    if not n:
        return ""
    van, montos = ("va", "su monto sale") if n == 1 else ("van", "sus montos salen")
    return f"{_facturas(n)} no {van} en pesos ni {'dice' if n == 1 else 'dicen'} a qué cambio: {montos} en cero y no se suma{'' if n == 1 else 'n'}."


def _ejemplo(uno: Comprobante, lado: str | None) -> dict[str, Any]:
    dicho = {"uuid": uno.uuid, "fecha": uno.fecha, "monto": uno.importe}
    return {**dicho, "lado": lado} if lado else dicho


def _prueba(
    id: str, titulo: str, que_hacer: str, fundamento: str, halladas: list[tuple[str | None, Comprobante]]
) -> dict[str, Any]:
    mayores = sorted(halladas, key=lambda una: -abs(una[1].importe))[:EJEMPLOS]
    return {
        "id": id,
        "titulo": titulo,
        "cuantos": len(halladas),
        "monto": round(sum(uno.importe for _, uno in halladas), 2),
        "que_hacer": que_hacer if halladas else "",
        "fundamento": fundamento,
        "ejemplos": [_ejemplo(uno, lado) for lado, uno in mayores],
    }


def sin_factura(trabajo: Path, ejercicio: str) -> list[str]:
    """Los folios vigentes que el SAT tiene y la carpeta del cliente no."""
    suyas = del_cliente(_su_copia(trabajo, ejercicio))[0]
    return [uno.uuid for _, uno in lo_bajado(trabajo, ejercicio) if _falta(uno, suyas)]


def _falta(uno: Comprobante, suyas: dict[str, Comprobante]) -> bool:
    return uno.vigente and uno.es_factura and uno.uuid not in suyas


def _tarde(uno: Comprobante) -> bool:
    return (
        bool(uno.fecha and uno.timbrado)
        and datetime.fromisoformat(uno.timbrado) - datetime.fromisoformat(uno.fecha) > A_TIEMPO
    )


def _pudo_cancelarse(trabajo: Path, ejercicio: str, datos: dict[str, Any]) -> str:
    """Lo que ya se bajó no se pide otra vez: de la preliminar a la final, el cliente pudo cancelar más."""
    casa = lugar(trabajo, ejercicio) / "datos"
    llegaron = [
        (casa / nombre).stat().st_mtime for parte in bajada.del_ano(datos) for nombre in parte.get("archivos", [])
    ]
    primero = date.fromtimestamp(min(llegaron)) if llegaron else date.today()
    if date.today() - primero < RECIENTE:
        return ""
    return (
        f"Parte de lo del SAT se bajó el {larga(primero)}: lo que se haya cancelado después no sale aquí. En la página "
        "del SAT, verifica que sigan vigentes las que revises."
    )


def comparar(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    datos = bajada.leer(trabajo, ejercicio)
    if datos is None:
        raise Falla("Todavía no se baja nada del SAT.")
    copia = _su_copia(trabajo, ejercicio)
    suyas, sin_timbre, sin_leer, sin_abrir = del_cliente(copia)
    bajadas, en_pesos = _bajadas(datos), con_su_cambio(trabajo, ejercicio, suyas)
    faltan, canceladas, tarde, vistos = [], [], [], set()
    for lado, uno in lo_bajado(trabajo, ejercicio):
        vistos.add(uno.uuid)
        if _falta(uno, suyas):
            faltan.append((lado, en_pesos(uno)))
        if not uno.vigente and uno.uuid in suyas:
            canceladas.append((lado, en_pesos(uno)))
        if uno.vigente and uno.es_factura and _tarde(uno):
            tarde.append((lado, en_pesos(uno)))
    llego = [(p["lado"], p["desde"], p["hasta"]) for p in bajada.del_ano(datos) if bajada.entera(p)]

    def debe_estar(una: Comprobante) -> bool:
        """No la de otro año o de otra empresa, ni la de unos días de los que todavía no llega todo."""
        cuando = una.fecha.replace(" ", "T")
        return any(una.es_de(datos["rfc"], lado) and desde <= cuando <= hasta for lado, desde, hasta in llego)

    sin_lado = (una for una in suyas.values() if una.uuid not in vistos and debe_estar(una))
    ajenas: list[tuple[str | None, Comprobante]] = [(None, una) for una in sin_lado]
    avisos = []
    va, copiada = bajada.resumen(datos, date.today()), como_va(copia.parent)
    if not va["terminado"]:
        avisos.append("Todavía falta bajar una parte del año: al terminar, compara otra vez.")
    if copiada.get("error") or copiada.get("termino") == "":
        avisos.append(
            "A la copia de la carpeta del cliente le faltan archivos por traer: cuando esté entera, compara otra vez."
        )
    # Si ya no le falta ninguna, las mandó de otro modo: el que no se abre se queda en su carpeta para siempre.
    completo = not avisos and not (sin_abrir and faltan)
    if sin_abrir:
        avisos.append(_sin_abrir(sin_abrir))
    if sin_timbre:
        avisos.append(
            f"{_facturas(sin_timbre)} de la carpeta del cliente no {_tiene(sin_timbre)} timbre: no se pueden buscar."
        )
    if sin_leer:
        avisos.append(
            f"{_facturas(sin_leer)} de la carpeta del cliente no se {'pudo' if sin_leer == 1 else 'pudieron'} leer."
        )
    if sin_cambio := sin_su_cambio(una for _, una in (*faltan, *canceladas, *tarde, *ajenas)):
        avisos.append(sin_cambio)
    por_bajar = sum(una.uuid not in bajadas for _, una in faltan)
    canceladas_despues = _pudo_cancelarse(trabajo, ejercicio, datos)
    de_las_canceladas = _prueba(
        "cancelada",
        "Facturas de la carpeta del cliente que el SAT tiene canceladas",
        "Revisa si siguen en la contabilidad y si otra las sustituyó.",
        "NIA 500, párrafo 7: se revisa que la información sirva y se pueda confiar en ella.",
        canceladas,
    )
    return {
        "ok": True,
        "cuando": ahora(),
        "registros": va["registros"],
        "completo": completo,
        **({"aviso": " ".join(avisos)} if avisos else {}),
        "nota": MONEDA,
        "pruebas": [
            _prueba(
                "sat_sin_factura",
                "En el SAT, sin su factura en la carpeta del cliente",
                f"{'Baja estas facturas y busca' if por_bajar else 'Busca'} cada una en la contabilidad: puede haber "
                "ventas o compras sin registrar.",
                "NIA 500, párrafo 9: lo que prepara la empresa se prueba con una fuente de fuera, para saber si "
                "está completo.",
                faltan,
            )
            | {"por_bajar": por_bajar},
            _prueba(
                "factura_sin_sat",
                "En la carpeta del cliente, y el SAT no la tiene",
                "Pregúntale al cliente de dónde salió. Una factura que el SAT no tiene no ampara nada.",
                "NIA 500, párrafo 11: si un documento no coincide con otra fuente, se averigua por qué.",
                ajenas,
            ),
            # También si no halló ninguna: es cuando más tranquiliza.
            de_las_canceladas | {"que_hacer": f"{de_las_canceladas['que_hacer']} {canceladas_despues}".strip()},
            _prueba(
                "timbrada_despues",
                "Fechadas en el ejercicio y timbradas después",
                "Revisa que la operación sí sea de esa fecha, sobre todo cerca del cierre.",
                "NIA 240, párrafo 27: los ingresos y el corte se revisan pensando en que pudieron moverse de fecha.",
                tarde,
            ),
        ],
    }


def _sin_abrir(nombres: list[str]) -> str:
    mas = len(nombres) - EJEMPLOS
    cuales = enumerar([*(f"“{uno}”" for uno in nombres[:EJEMPLOS]), *([f"{mas:,} más"] if mas > 0 else [])])
    pudo = "pudo" if len(nombres) == 1 else "pudieron"
    return f"No se {pudo} abrir {cuales}: si ahí vienen facturas, no se compararon. Pídelas sueltas o en otro .zip."


def _facturas(cuantas: int) -> str:
    return "Una factura" if cuantas == 1 else f"{cuantas:,} facturas"


def _tiene(cuantas: int) -> str:
    return "tiene" if cuantas == 1 else "tienen"


def poner(trabajo: Path, ejercicio: str, hecha: dict[str, Any]) -> None:
    """La de cada ejercicio, y por fuera la última. Una vacía quita la que había."""
    ruta = Path(trabajo, "_control", "sat_pruebas.json")
    with candado(trabajo):
        # Dañada, comparar otra vez tarda segundos.
        antes = leer_si_sirve(ruta, {})
        todas = {**antes.get("ejercicios", {}), ejercicio: hecha}
        escribir_json(ruta, {**hecha, "ejercicios": {ano: una for ano, una in todas.items() if una}})


def anotar(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Queda en el expediente. Si no se puede comparar, la de antes se queda."""
    hecha = comparar(trabajo, ejercicio)
    poner(trabajo, ejercicio, hecha)
    return hecha
