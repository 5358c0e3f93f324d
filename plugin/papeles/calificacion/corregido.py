"""Un papel corregido se da por bueno sólo si cambió lo que su revisión pidió, o se explica lo demás."""

import re
from collections.abc import Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, avance, calificacion, mejoras
from expediente.aprobaciones import SIGUE, SIGUE_IGUAL
from expediente.nombres import plano
from expediente.papel import Papel
from expediente.tiempos import ahora
from papeles.calificacion.sin_respaldo import exigir_que_este
from papeles.hechura import corridas
from papeles.hechura.entregas import hay_papel

# Lo que se guarda para enseñarlo; de ahí en adelante sólo se cuenta.
CELDAS = 200


def _lugares(celdas: str) -> list[tuple[str | None, str, int, str, int]]:
    """`Bancos!B5:B9 y C2` en sus rangos."""
    hallados = re.findall(r"(?:'([^']+)'!|([^\s!,;:]+)!)?\$?([A-Z]{1,3})\$?(\d+)(?::\$?([A-Z]{1,3})\$?(\d+))?", celdas)
    return [(a or b or None, c, int(f), c2 or c, int(f2 or f)) for a, b, c, f, c2, f2 in hallados]


def _columna(letras: str) -> int:
    numero = 0
    for letra in letras:
        numero = numero * 26 + ord(letra) - 64
    return numero


def _se_pidio(celda: str, lugares: list[tuple[str | None, str, int, str, int]]) -> bool:
    hoja, _, lugar = celda.rpartition("!")
    partes = re.fullmatch(r"([A-Z]+)(\d+)", lugar)
    if partes is None:
        return True  # Un párrafo de Word: no hay con qué decir cuál se pidió.
    columna, fila = _columna(partes[1]), int(partes[2])
    return any(
        # De `Por cuenta!B5` sin comillas sólo se distingue la última palabra de su hoja.
        (suya is None or f" {hoja}".casefold().endswith(f" {suya}".casefold()))
        and _columna(c1) <= columna <= _columna(c2)
        and f1 <= fila <= f2
        for suya, c1, f1, c2, f2 in lugares
    )


def como_estaba(corrige: dict[str, Any] | None, porque: str | None = None) -> dict[str, Any] | None:
    """
    Lo que lleva un papel ya terminado al que no se le pudo cambiar lo que se pidió: sigue siendo el mismo. None
    si no estaba terminado.
    """
    if not corrige or "estaba" not in corrige:
        return None
    estaba = corrige["estaba"]
    # Lo que dijo su revisión lo lee quien lo aprueba: va en su propio renglón, y si tampoco se pudo otra vez, sigue ahí.
    suya = str(estaba.get("nota") or "")
    suya = suya.partition("\n")[2] if estaba.get("nota_por") == SIGUE_IGUAL else suya
    dicho = " ".join((porque or "").split()).rstrip(".")
    nota = (f"{SIGUE} {dicho}." if dicho else SIGUE) + (f"\n{suya}" if suya else "")
    return {**estaba, "corrida": corrige["de"], "nota": nota, "nota_por": SIGUE_IGUAL}


def lo_que_habia(entrada: dict[str, Any]) -> dict[str, Any] | None:
    """De lo que parte esa corrida o, si lo hace otra vez, lo que ya se había entregado: sigue ahí hasta que entregue otra cosa."""
    parte_de, estaba = entrada.get("corrige") or entrada.get("completa"), entrada.get("estaba")
    return {"de": estaba.get("corrida"), "estaba": estaba} if estaba and como_estaba(parte_de) is None else parte_de


def _con_su_anterior(trabajo: Path, corrida: str, entrega: list[str]) -> list[Path]:
    """El papel; lo que va con él no se compara celda por celda."""
    antes = corridas.carpeta(trabajo, corrida) / "antes"
    suyos = [r for r in entrega if r.endswith((".xlsx", ".docx")) and hay_papel([r])]
    return [Path(trabajo, r) for r in suyos if (antes / Path(r).name).exists()]


def _cambios(trabajo: Path, corrida: str, entrega: list[str]) -> list[dict[str, Any]]:
    from cimientos.formato.comparar import comparar
    from cimientos.formato.preparo import solo_su_dia

    libros = _con_su_anterior(trabajo, corrida, entrega)
    antes = corridas.carpeta(trabajo, corrida) / "antes"
    if not libros:
        raise Falla("No está la versión de antes para comparar: califícalo completo.")
    cambios = (cambio for libro in libros for cambio in comparar(antes / libro.name, libro))
    return [cambio for cambio in cambios if not solo_su_dia(cambio)]


def _de_mas(
    trabajo: Path,
    corrida: str,
    entrega: list[str],
    celdas: list[str],
    lugares: list[tuple[str | None, str, int, str, int]],
) -> set[str]:
    """Las que cambiaron sin que se pidiera. La fuente de lo que se pidió se pone al día sola."""
    from cimientos.formato.otra_fuente import la_dicen

    fuera = [una for una in celdas if not _se_pidio(una, lugares)]
    libros = [libro for libro in _con_su_anterior(trabajo, corrida, entrega) if libro.suffix == ".xlsx"]
    la_suya = {una: de for libro in libros if fuera for una, de in la_dicen(libro, fuera).items()}
    return {
        una
        for una in fuera
        if una not in la_suya or (la_suya[una] and not any(_se_pidio(otra, lugares) for otra in la_suya[una]))
    }


def _lo_pedido(corrige: dict[str, Any]) -> list[dict[str, Any]]:
    """Lo que se le encargó a quien lo corrigió."""
    que = corrige.get("que") or []
    dichas = [que] if isinstance(que, str) else que
    return [{"n": n, **(una if isinstance(una, dict) else {"que": str(una)})} for n, una in enumerate(dichas, 1)]


def _sin_calificar(trabajo: Path, estado: dict[str, Any]) -> Iterator[tuple[str, dict[str, Any]]]:
    """Lo que se hizo antes, si se pidió corregirlo sin haberlo calificado: tampoco eso le ha llegado a la persona."""
    while (estaba := estado.get("estaba") or {}).get("estado") == "por_calificar":
        estado = {}
        with suppress(Falla):  # De una dañada no se sabe qué cambió.
            estado = corridas.leer(trabajo, estaba["corrida"])
        yield estaba["corrida"], estado


def _con_lo_de_antes(ya: dict[str, Any], hoy: dict[str, Any]) -> dict[str, Any]:
    """Lo que se corrigió y no le llegó a la persona, porque faltaba corregir más, también es nuevo para ella."""
    celdas = [*ya["celdas"]]
    # Con un renglón de más, en ese lugar ya hay otra: es la misma si dice lo que se le dejó.
    dejadas = {(una["celda"], una["ahora"]): n for n, una in enumerate(celdas)}
    for una in hoy["celdas"]:
        if (n := dejadas.pop((una["celda"], una["antes"]), None)) is not None:
            celdas[n] = {**una, "antes": celdas[n]["antes"]}
        elif una not in ya["celdas"]:
            celdas.append(una)
    repetidas = len(ya["celdas"]) + len(hoy["celdas"]) - len(celdas)
    return {
        **ya,
        **hoy,
        "total": ya["total"] + hoy["total"] - repetidas,
        "celdas": celdas[:CELDAS],
        "correcciones": [*{plano(una["que"]): una for una in (*ya["correcciones"], *hoy["correcciones"])}.values()],
        "pendientes": sorted({*ya["pendientes"], *hoy["pendientes"]}),
    }


def _lo_corregido(
    trabajo: Path, papel: Papel, estado: dict[str, Any]
) -> tuple[dict[str, Any], list[str], list[dict[str, Any]]]:
    """Lo que cambió, celda por celda; las que ahora cambiaron sin que se pidiera, y lo que sigue por corregir."""
    desde, pedido, entrega = papel.get("corrida", ""), _lo_pedido(estado["corrige"]), estado.get("entrega", [])
    for corrida, suya in _sin_calificar(trabajo, estado):
        if not suya.get("corrige") or not _con_su_anterior(trabajo, corrida, entrega):
            break
        desde, pedido = corrida, [*_lo_pedido(suya["corrige"]), *pedido]
    pedido = [*{plano(una["que"]): una for una in pedido}.values()]
    pedidas, suyas = {plano(una["que"]) for una in pedido}, papel.get("corregir") or []
    # Lo que no se pidió porque esperaba una respuesta sigue por corregir.
    quedan = [una for una in suyas if una.get("pendientes") and plano(una["que"]) not in pedidas]
    halladas = [una for una in suyas if una not in quedan]
    # Lo que además se pidió; lo que después ya no se corrigió, no.
    ya = {plano(una["que"]) for una in (*halladas, *papel.get("quitadas", []))}
    correcciones = [*halladas, *(una for una in pedido if plano(una["que"]) not in ya)]
    lugares = _lugares(" ".join(str(c.get("celdas") or "") for c in [*correcciones, *pedido]))
    cambios = _cambios(trabajo, desde, entrega)
    # Sin celdas dichas no hay con qué saber cuáles son de más: las revisa quien lo califica.
    de_mas = _de_mas(trabajo, desde, entrega, [uno["celda"] for uno in cambios], lugares) if lugares else set[str]()
    for cambio in cambios:
        if cambio["celda"] in de_mas:
            cambio["fuera"] = True
    corregido = {
        "fecha": ahora(),
        "total": len(cambios),
        "celdas": cambios[:CELDAS],
        "correcciones": [{"n": c.get("n"), "que": c["que"]} for c in correcciones],
        "pendientes": sorted({p for c in correcciones for p in c.get("pendientes") or []}),
        "quitadas": papel.get("quitadas", []),
        # No lo encontró su revisión: alguien pidió cambiarlo ya terminado.
        **({} if papel.get("corregir") else {"a_peticion": True}),
    }
    if ya_corregido := papel.get("ya_corregido"):
        corregido = _con_lo_de_antes(ya_corregido, corregido)
    return corregido, [cambio["celda"] for cambio in cambios if cambio.get("fuera")], quedan


def calificar(trabajo: Path, ejercicio: str, rubro: str, nombre: str, dicho: dict[str, Any]) -> Papel:
    """Lo que dijo su revisión. Uno que sólo se corrigió y quedó bien, o con una salvedad, pasa con lo que le cambió."""
    papel = avance.el_papel(avance.leer(trabajo, ejercicio), rubro, nombre)
    estado, corrida = dict[str, Any](), papel.get("corrida", "")
    with suppress(Falla):  # De una dañada no se sabe si corregía: se califica completo.
        estado = corridas.leer(trabajo, corrida) if corrida else {}
    if (
        dicho.get("resultado") == "limpio"
        and not dicho.get("corregir")
        and papel["estado"] in calificacion.SE_CALIFICAN
    ):
        exigir_que_este(trabajo, ejercicio, papel)
    se_corrigio = estado.get("corrige") and _con_su_anterior(trabajo, corrida, estado.get("entrega", []))
    bien = dicho.get("resultado") == "limpio" or (dicho.get("resultado") == "salvedad" and dicho.get("nota"))
    if se_corrigio and bien and not dicho.get("corregir"):
        return pasar(trabajo, ejercicio, rubro, nombre, dicho.get("fuera"), dicho.get("nota"), dicho["resultado"])
    ya_corregido = papel.get("ya_corregido") if se_corrigio else None
    if se_corrigio and papel["estado"] != "por_corregir":
        with suppress(Falla):  # Quizá regresa justo porque no se deja abrir.
            ya_corregido = _lo_corregido(trabajo, papel, estado)[0]
    return calificacion.calificar(trabajo, ejercicio, rubro, nombre, dicho, ya_corregido)


def pasar(
    trabajo: Path,
    ejercicio: str,
    rubro: str,
    nombre: str,
    por_que_lo_demas: str | None,
    nota: str | None = None,
    resultado: str = "limpio",
) -> Papel:
    """Queda listo para la persona, con lo que cambió celda por celda."""
    del_ano = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ano)
    papel = avance.el_papel(del_ano, rubro, nombre)
    corrida = papel.get("corrida", "")
    estado = corridas.leer(trabajo, corrida) if corrida else {}
    if not estado.get("corrige") or papel["estado"] not in ("por_calificar", "calificando"):
        raise Falla(f"“{papel['nombre']}” no es un papel recién corregido.")
    if not nota:
        exigir_que_este(trabajo, ejercicio, papel)
    corregido, fuera, quedan = _lo_corregido(trabajo, papel, estado)
    if fuera and not por_que_lo_demas:
        cuales = ", ".join(fuera[:10]) + (f" y {len(fuera) - 10} más" if len(fuera) > 10 else "")
        raise Falla(f"Cambió algo que no se pidió: {cuales}. Regrésalo, o di por qué está bien con --fuera.")
    if fuera:
        corregido["fuera"] = por_que_lo_demas
    for id in estado["corrige"].get("mejoras", []):
        mejoras.llego_a_su_papel(trabajo, id)
    calificacion.guardar(trabajo, corrida, resultado, "programa", nota, [])
    if quedan:
        campos = {"corregir": quedan, "corregir_desde": corrida, "ya_corregido": corregido, "nota": nota}
        return avance.anotar_papel(trabajo, ejercicio, rubro, nombre, "por_corregir", **campos)
    # El que se corrigió antes de que alguien lo viera le llega a la persona como nuevo: lo revisa todo.
    nuevo = any(not suya.get("corrige") for _, suya in _sin_calificar(trabajo, estado))
    campos = {"corregido": None if nuevo else corregido, "quitadas": None, "nota": nota}
    return avance.anotar_papel(trabajo, ejercicio, rubro, nombre, "listo", **campos)
