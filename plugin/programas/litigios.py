"""Las cartas a los abogados de la empresa. Corre en la carpeta de la auditoría.

litigios.py ver                 cada una, con su número y cómo va
litigios.py anotar --desde -    [{"abogado": "Bufete Norte, S.C.", "de": fuera|casa, "asuntos": ["Laboral: la demanda de un chofer"]}]
litigios.py carta --abogado L1 [--docx ARCHIVO]
litigios.py mandada --abogado L1 --fecha 2027-01-20 --medio correo|mensajeria|plataforma|otro [--nombre ABOGADO]
    el día en que se mandó; otra vez, lo corrige
litigios.py seguimiento --abogado L1 --estado segundo_envio|por_la_empresa|directo|validada|alternativos|no_aplica|por_mandar
    --que T [--fecha F]    se mandó otra vez; contestó por la empresa o directo; se comprobó que él la mandó; se hizo otro
    procedimiento; ya no hace falta; o no se había mandado. En `que`, lo que dijo o lo que se hizo, y dónde se ve
    Lo que dijo antes se queda. Una sesión dice si esto se suma (--ademas) o va en lugar de algo que se anotó mal (--corrige, con lo
    que decía); `enviada` quita lo último, si no era de él
    En `fecha`, el día en que pasó; sin ella, hoy
litigios.py hallado --desde -   {"provisiones": [200000], "honorarios": 15000, "por_revelar": 1}: lo que a los estados les falta
    registrar, en pesos, y cuántos asuntos les falta revelar como pasivo contingente; {} cuando ya se corrigió

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date

from comun import correr, donde, exigir, leer_desde, opciones, responder, responder_escrito


def ver(args: list[str]) -> None:
    from firma import litigios
    from firma.caso import Caso

    responder(litigios.ver(Caso(*donde(opciones(args, ["ejercicio"])), date.today())).datos or {"cartas": []})


def anotar(args: list[str]) -> None:
    from expediente import litigios
    from expediente.nombres import se_lee_igual

    dadas = opciones(args, ["ejercicio", "desde"])
    trabajo, ejercicio = donde(dadas)
    antes = {carta["id"]: carta.get("asuntos", []) for carta in litigios.LITIGIOS.todas(trabajo)}
    ids = litigios.anotar(trabajo, ejercicio, leer_desde(*exigir(dadas, "desde")))
    hoy = {carta["id"]: carta.get("asuntos", []) for carta in litigios.LITIGIOS.todas(trabajo)}
    # Su respuesta pasaría por ser también de lo que nunca se le preguntó.
    sigue = [
        f"La carta {id} ya se mandó, y no llevaba “{uno}”: si es otro asunto, deja un pendiente para que se le pregunte a su abogado."
        for id in ids
        if litigios.confirmacion_de(trabajo, ejercicio, id)
        for uno in hoy[id]
        if not any(se_lee_igual(uno, otro) for otro in antes.get(id, []))
    ]
    responder({"ok": True, "ids": ids, **({"sigue": " ".join(sigue)} if sigue else {})})


def carta(args: list[str]) -> None:
    from firma.litigios import carta_de

    dadas = opciones(args, ["ejercicio", "abogado", "docx"])
    responder_escrito(dadas, carta_de(*donde(dadas), *exigir(dadas, "abogado")))


def mandada(args: list[str]) -> None:
    from expediente import litigios
    from expediente.dias import exigir_dia, larga

    dadas = opciones(args, ["ejercicio", "abogado", "fecha", "medio", "quien", "nombre"])
    id, fecha, *_ = exigir(dadas, "abogado", "fecha", "medio", "quien")
    suya = litigios.mandada(*donde(dadas), id, dadas, date.today())
    el_dia = larga(exigir_dia(fecha))
    texto = f"Anotada: la carta a {suya['abogado']} se mandó el {el_dia}; su seguimiento va con las confirmaciones."
    responder({"ok": True, "texto": texto})


def seguimiento(args: list[str]) -> None:
    from equipo.entre_compus.papeles import las_demas
    from expediente import litigios

    dadas = opciones(args, ["ejercicio", "abogado", "estado", "que", "fecha", "quien", "corrige"], ["ademas"])
    (id,) = exigir(dadas, "abogado")
    suya = donde(dadas)
    litigios.seguir(*suya, id, dadas, date.today(), las_demas(*suya))
    responder({"ok": True})


def hallado(args: list[str]) -> None:
    from expediente import litigios

    dadas = opciones(args, ["ejercicio", "desde"])
    responder({"ok": True, **litigios.anotar_hallado(*donde(dadas), leer_desde(*exigir(dadas, "desde")))})


if __name__ == "__main__":
    correr(
        {
            "ver": ver,
            "anotar": anotar,
            "carta": carta,
            "mandada": mandada,
            "seguimiento": seguimiento,
            "hallado": hallado,
        }
    )
