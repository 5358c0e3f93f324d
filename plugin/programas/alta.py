"""Da de alta una auditoría: revisa sus datos y los anota en su carpeta.

alta.py revisar --json --empresa … --ejercicio … --cliente … --equipo … [--legajo …] [--trabajo …]
alta.py guardar --json …            lo mismo y, si todo está bien, la guarda
  --confirmada CARPETA …            la comparte otro cliente, y la persona dijo que también es de esta empresa
  --cambia cliente|equipo|legajo    de una que ya está, sólo se escoge otra vez ésa
alta.py nombre --nuevo N [--quien Q] --json                  cambia el nombre que se ve de la auditoría
  --trabaja                         su asistente está a la mitad de algo: todavía no se cambia, y ningún papel arranca
alta.py quitar --ejercicio Y [--trabaja] --json     ese año sale de la lista de esta compu; sus archivos se quedan
alta.py socio --persona P --quien Q [--razon R] [--ejercicio Y] --json    quién la firma; si ya la firma otro, con su razón
alta.py otro_despacho --json             esta compu cambió de despacho: la aplicación de Microsoft del de antes no es suya
alta.py otro_despacho --json --trabajo T    cambió con ésa: quien la firmaba ya no está
alta.py vedado --para coordinador   las carpetas que su asistente no lee: trabaja con sus copias
"""

from itertools import pairwise
from pathlib import Path

from comun import Falla, correr, donde, exigir, opciones, responder

from expediente import alta


def _lo_escrito(args: list[str]) -> tuple[dict[str, str], list[str]]:
    dadas = opciones(args, (*alta.CAMPOS, "legajo-ejercicio", "confirmada", "cambia"))
    return dadas, [valor for opcion, valor in pairwise(args) if opcion == "--confirmada"]


def _mudar_su_fila(antes: Path, trabajo: Path, ejercicio: str) -> None:
    # Tarda en cargarse, y casi nunca hace falta.
    from fila.turnos.mudar import mudar

    mudar(antes, trabajo, ejercicio)


def guardar(args: list[str]) -> None:
    from equipo.entre_compus.buscar import legajo_de, no_manda_su_copia
    from equipo.entre_compus.papeles import las_demas

    responder(alta.guardar(*_lo_escrito(args), no_manda_su_copia, legajo_de, las_demas, _mudar_su_fila))


def vedado(args: list[str]) -> None:
    if opciones(args, ["para"]).get("para") != "coordinador":
        raise Falla("Sólo se sabe qué le está vedado al coordinador.")
    responder(alta.vedadas(Path.cwd()))


def nombre(args: list[str]) -> None:
    from expediente import nombre

    dadas = opciones(args, ["nuevo", "quien"], ["trabaja"])
    if not dadas.get("nuevo", "").strip():
        raise Falla("Escribe el nombre de la empresa.")
    trabajo = alta.auditoria_de(Path.cwd())
    try:
        responder(nombre.cambiar(trabajo, dadas["nuevo"], dadas.get("quien"), trabaja="trabaja" in dadas))
    except Falla as falla:
        responder({"error": str(falla)})


def quitar(args: list[str]) -> None:
    from expediente import fuera

    dadas = opciones(args, ["ejercicio"], ["trabaja"])
    (ejercicio,) = exigir(dadas, "ejercicio")
    responder(fuera.quitar(alta.auditoria_de(Path.cwd()), ejercicio, "trabaja" in dadas))


def socio(args: list[str]) -> None:
    from cimientos.nube.socios import el_socio, socios
    from expediente import firma
    from expediente.derechos import SIN_DESPACHO

    dadas = opciones(args, ["persona", "quien", "razon", "ejercicio"])
    persona, quien = exigir(dadas, "persona", "quien")
    trabajo, ejercicio = donde(dadas)
    if persona == SIN_DESPACHO and firma.sin_despacho(trabajo, ejercicio):
        return responder(
            {"socio_firma": firma.poner(trabajo, ejercicio, {"id": persona, "nombre": quien}, quien, None)}
        )
    elegido, razon = el_socio(firma.revisar_persona(persona)), dadas.get("razon")
    ya = firma.la_de(trabajo, ejercicio)
    # Sin razón se pone donde faltaba: quien lo pide todavía no vio que otra persona ya puso a alguien más.
    es_otro = ya.get("persona_id") not in (None, elegido["id"])
    if es_otro and not razon and any(uno["id"] == ya.get("persona_id") for uno in socios()):
        nombre = ya.get("nombre") or firma.TITULAR_SIN_NOMBRE
        puso = ya.get("puso") or "alguien"
        raise Falla(f"Mientras tanto, {puso} ya puso quién la firma: {nombre}. Se puede cambiar después, con su razón.")
    responder({"socio_firma": firma.poner(trabajo, ejercicio, elegido, quien, razon)})


def otro_despacho(args: list[str]) -> None:
    from secrets import token_hex

    from cimientos.nube import microsoft
    from expediente import otro_despacho

    trabajo = opciones(args, ["trabajo"]).get("trabajo")
    if trabajo:
        otro_despacho.cambiar(Path(trabajo), f"p{token_hex(4)}")
    else:
        microsoft.olvidar()
    responder({"ok": True})


if __name__ == "__main__":
    correr(
        {
            "revisar": lambda args: responder(alta.revisar(*_lo_escrito(args))),
            "guardar": guardar,
            "nombre": nombre,
            "quitar": quitar,
            "socio": socio,
            "otro_despacho": otro_despacho,
            "vedado": vedado,
        }
    )
