"""Lo que alguien le cambiaría a un papel terminado, y en qué va. Sólo crece, por renglones:

    {"tipo": "comentario", "id": "M3", "fecha": …, "ejercicio": "2026", "rubro": "500", "papel": …, "texto": …, "quien": "Ana"}
    {"tipo": "resultado", "id": "M3", "estado": "papel", "nota": …, "destinos": ["entrega"]}

De cada clase vale el último renglón, salvo `version`: cada una es una plantilla como estaba antes. Los
demás son `comparacion`, de la versión que arregló una persona, `deshecho` y `regla`: si la regla general
que propuso una revisión ya se le mandó a Varemo (`folio`), por qué no salió (`no_salio`) o cómo la volvió a
escribir el asistente (`regla`). `regla_vista` dice desde cuándo la vio alguien, y `regla_aqui`, quién dijo que no saliera.
"""

from collections.abc import Iterable
from hashlib import sha256
from pathlib import Path
from typing import Any

from expediente import Falla, alta, aprobaciones, avance
from expediente.ajeno import lo_pide_una_sesion
from expediente.archivos import escribir, leer
from expediente.campos import a_la_vista, sin_como_escribirse, textos, uno_de
from expediente.candado import candado
from expediente.nombres import plano
from expediente.numeros import nuevos
from expediente.por_renglones import agregar, reponer, todos
from expediente.tiempos import UN_DIA, ahora, despues_de, minutos

TEXTO = 4000
QUIEN = 120
ESTADOS = (
    "papel",
    "empresa",
    "instructivo",
    "instructivo_paso",
    "instructivo_no_paso",
    "no_aplica",
    "al_socio",
)
DESTINOS = ("entrega", "empresa", "predeterminada", "instructivo")
NIVELES = ("forma", "fondo", "juicio")
CAUSAS = ("instructivo", "regla", "las_dos")


def _ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "mejoras.jsonl")


def reparar(trabajo: Path) -> None:
    """Lo que alguien pidió y todavía no se hace no se pierde si el registro se daña."""
    reponer(_ruta(trabajo))


def carpeta(trabajo: Path, id: str) -> Path:
    """Lo suyo: la versión que arregló una persona y las plantillas como estaban."""
    return Path(trabajo, "_control", "mejoras", id)


def todas(trabajo: Path) -> dict[str, dict[str, Any]]:
    return _por_numero(todos(_ruta(trabajo)))


def _por_numero(dichos: Iterable[dict[str, Any]]) -> dict[str, dict[str, Any]]:
    """En orden: `{"comentario", "resultado", "comparacion", "deshecho", "versiones": []}`."""
    juntas: dict[str, dict[str, Any]] = {}
    for renglon in dichos:
        id, tipo = renglon.get("id"), renglon.get("tipo")
        if not isinstance(id, str) or not isinstance(tipo, str):
            continue
        if tipo == "comentario":
            juntas[id] = {"comentario": renglon, "versiones": []}
        elif id in juntas:
            if tipo == "version":
                juntas[id]["versiones"].append(renglon)
            else:
                juntas[id][tipo] = renglon
    return juntas


def para_las_demas(trabajo: Path, cuantas: int) -> tuple[list[dict[str, Any]], int]:
    """
    Los renglones de las más nuevas, para las otras compus de la auditoría, y cuántas hay. Sus archivos se quedan aquí: de la
    versión de una persona va el nombre, que dice si es de Word, y de la foto, que la hay.
    """
    suyas = list(todas(trabajo).values())
    dichos = [
        {campo: valor for campo, valor in mejora[tipo].items() if campo != "celdas"}
        for mejora in suyas[-cuantas:]
        for tipo in ("comentario", "resultado", "comparacion", "deshecho", "regla", "regla_aqui")
        if tipo in mejora
    ]
    return dichos, len(suyas)


def la(trabajo: Path, id: str) -> dict[str, Any]:
    mejora = todas(trabajo).get(id.strip().upper())
    if mejora is None:
        raise Falla(f"No hay ninguna mejora con el número {id}.")
    return mejora


def la_que_siguio(trabajo: Path, id: str) -> str | None:
    """
    La última que cambió una de sus plantillas después que ella: regresarla se llevaría las dos. No lo dice su
    número: la que espera a la rutina se hace después de otra que se pidió para ya.
    """
    siguen = {cual for cual, mejora in todas(trabajo).items() if "deshecho" not in mejora}
    guardadas = (uno for uno in todos(_ruta(trabajo)) if uno.get("tipo") == "version" and uno.get("id") in siguen)
    suyas, otra = set(), None
    for cual, archivo in dict.fromkeys((una["id"], una["archivo"]) for una in guardadas):
        if cual == id:
            suyas.add(archivo)
        elif archivo in suyas:
            otra = cual
    return otra


def _le_falta(mejora: dict[str, Any]) -> dict[str, Any] | None:
    """Lo que se dice de una que todavía no acaba; None si ya no hay qué hacerle."""
    comentario, quedo = mejora["comentario"], mejora.get("resultado")
    if "deshecho" in mejora:
        return None
    if "regla_aqui" not in mejora and (no_salio := (mejora.get("regla") or {}).get("no_salio")):
        return {"regla_no_salio": no_salio}
    if quedo:
        # Si se cortó a media prueba, nadie más la acaba.
        return {"en_prueba": True} if quedo.get("estado") == "instructivo" else None
    # La que sólo es una regla general sale sola hacia Varemo.
    return None if comentario.get("causa") == "regla" else {}


def por_hacer(trabajo: Path, ejercicio: str | None = None) -> list[dict[str, Any]]:
    """Las que nadie ha atendido, también las que se pidieron para ya y no alcanzaron a salir; las que siguen a prueba, y
    aquéllas cuya regla general no salió porque traía algo de la auditoría. Las de otro año abierto se atienden en él: ahí está su
    papel, y aquí otro que se llama igual."""
    otros = {uno for uno in alta.abiertos(trabajo) if uno != ejercicio} if ejercicio else ()
    return [
        {**mejora["comentario"], "version": (mejora.get("comparacion") or {}).get("archivo"), **falta}
        for mejora in todas(trabajo).values()
        if mejora["comentario"].get("ejercicio") not in otros and (falta := _le_falta(mejora)) is not None
    ]


def sin_ver(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Lo que la gente le cambiaría a los papeles de ese año y el asistente todavía no toma."""
    suyas = (
        mejora["comentario"] for mejora in todas(trabajo).values() if not mejora.keys() & {"resultado", "deshecho"}
    )
    return [una for una in suyas if una.get("via") != "revision" and una.get("ejercicio") in (None, ejercicio)]


def ya_pedidas(trabajo: Path, rubro: str, papel: str, otras: Iterable[dict[str, Any]] = ()) -> list[str]:
    """Lo que la gente le pidió a ese papel y se le hizo, también en otros años o, según dejaron dicho `otras`, en otra compu."""
    de_cual = plano(rubro), plano(papel)
    alla = (_por_numero((otra.get("fondo") or {}).get("mejoras") or []) for otra in otras)
    pedidas = [
        suya
        for unas in (todas(trabajo), *alla)
        for mejora in unas.values()
        if (mejora.get("resultado") or {}).get("estado") == "papel" and "deshecho" not in mejora
        # La versión que alguien arregló a mano se ve en el papel que quedó.
        if "via" not in (suya := mejora["comentario"]) and (plano(suya["rubro"]), plano(suya["papel"])) == de_cual
    ]
    pedidas.sort(key=lambda una: str(una.get("fecha")))
    return [f"“{una['texto']}” ({', '.join(filter(None, (una['quien'], una.get('ejercicio'))))})" for una in pedidas]


def regla_vista(trabajo: Path, id: str, regla: str) -> dict[str, Any]:
    """Se vio entera en la lista de mejoras, como está escrita hoy. Cuenta la primera vez."""
    ya = la(trabajo, id).get("regla_vista") or {}
    return ya if ya.get("regla") == regla else anotar(trabajo, id, "regla_vista", regla=regla)


def dejar_regla(trabajo: Path, id: str, quien: str) -> dict[str, Any]:
    """Una persona dijo que no saliera."""
    if (la(trabajo, id).get("regla") or {}).get("folio"):
        raise Falla("Esa regla ya se le mandó a Varemo.")
    return anotar(trabajo, id, "regla_aqui", quien=quien)


def reglas_por_mandar(trabajo: Path) -> list[dict[str, str]]:
    """Las que propuso una revisión, llevan un día a la vista de alguien, que las pudo dejar aquí, y todavía no salen hacia Varemo."""
    pendientes = []
    for id, mejora in todas(trabajo).items():
        suya, vista = mejora.get("regla") or {}, mejora.get("regla_vista") or {}
        texto = suya.get("regla") or mejora["comentario"].get("regla")
        if not texto or mejora.keys() & {"deshecho", "regla_aqui"} or suya.get("folio") or suya.get("no_salio"):
            continue
        if vista.get("regla") == texto and (minutos(vista["fecha"], ahora()) or 0) >= UN_DIA:
            pendientes.append({"id": id, "regla": a_la_vista(texto)})
    return pendientes


def _que_se_pueda_mandar(regla: str) -> None:
    """Hacia Varemo salen sólo letras y signos de los que se teclean: sin uno, «2⅓» diría 2."""
    if signos := sin_como_escribirse(regla):
        raise Falla(f"En la regla general, di con palabras o con números lo que lleva {' '.join(signos)}")


def escribir_regla(trabajo: Path, id: str, texto: str) -> dict[str, Any]:
    """La misma regla, sin lo que traía de la auditoría."""
    mejora = la(trabajo, id)
    if not mejora["comentario"].get("regla"):
        raise Falla(f"{id} no propuso ninguna regla general.")
    if (mejora.get("regla") or {}).get("folio"):
        raise Falla(f"La regla de {id} ya se le mandó a Varemo.")
    if "regla_aqui" in mejora:
        raise Falla(f"Una persona dijo que la regla de {id} se queda aquí.")
    _que_se_pueda_mandar(texto)
    return anotar(trabajo, id, "regla", regla=texto[:TEXTO])


def anotar(trabajo: Path, id: str, tipo: str, **campos: Any) -> dict[str, Any]:
    """
    Agrega el renglón de algo que le pasó a una mejora. Lo que ya se aprobó fue antes, aunque el reloj de la compu vaya atrás del
    de la nube: de eso depende que no apruebe un papel quien lo arregló.
    """
    fecha = despues_de(max((una["fecha"] for una in aprobaciones.todas(trabajo)), default=""))
    renglon = {"tipo": tipo, "id": la(trabajo, id)["comentario"]["id"], "fecha": fecha, **campos}
    agregar(_ruta(trabajo), renglon)
    return renglon


def _como_esta(trabajo: Path, archivo: Path) -> dict[str, str]:
    return {"archivo": archivo.as_posix(), "huella": sha256(leer(trabajo / archivo, trabajo)).hexdigest()}


def dejo(trabajo: Path, plantilla: Path) -> None:
    """La que llevó una sesión: sólo ésa la puede quitar otra."""
    agregar(_ruta(trabajo), {"tipo": "dejada", "fecha": ahora(), **_como_esta(trabajo, plantilla)})


def la_dejo_una_sesion(trabajo: Path, plantilla: Path) -> bool:
    suya = _como_esta(trabajo, plantilla)
    return any(uno.get("tipo") == "dejada" and suya.items() <= uno.items() for uno in todos(_ruta(trabajo)))


def comentar(trabajo: Path, dado: dict[str, Any], version: Path | None = None) -> dict[str, Any]:
    """
    Lo anota y contesta su renglón. `version` es el archivo que arregló una persona: primero queda entera su
    copia y hasta entonces existe la mejora.
    """
    rubro, papel = (str(dado.get(campo) or "").strip() for campo in ("rubro", "papel"))
    texto = str(dado.get("texto") or "").strip()[:TEXTO]
    quien = str(dado.get("quien") or "").strip()[:QUIEN]
    for dicho, falta in (
        (rubro and papel, "No sé de qué papel es."),
        (texto, "Escribe qué le cambiarías."),
        (quien, "Escribe quién lo pide."),
    ):
        if not dicho:
            raise Falla(falta)
    # Se lee antes de tomar el candado: puede estar en un disco lento.
    contenido = _leer(version) if version else None
    with candado(trabajo):
        renglon: dict[str, Any] = {"rubro": rubro, "papel": papel, "texto": texto, "quien": quien}
        if dado.get("ejercicio"):
            renglon["ejercicio"] = str(dado["ejercicio"])
        if dado.get("ya"):
            renglon["ya"] = True
        if version:
            renglon["via"] = "mejorado"
        elif dado.get("via") == "revision":
            renglon |= {"via": "revision", "causa": uno_de(dado, "causa", CAUSAS, "instructivo")}
            # Sin ella no habría nada que mandarle a Varemo.
            renglon |= textos(dado, () if renglon["causa"] == "instructivo" else ("regla",), ("regla",))
            _que_se_pueda_mandar(renglon.get("regla", ""))
            if dado.get("nivel"):
                renglon["nivel"] = uno_de(dado, "nivel", NIVELES)
        if ya := _la_misma(trabajo, renglon, version, contenido):
            return ya
        (id,) = nuevos(trabajo, "M", todas(trabajo))
        if version and contenido is not None:
            escribir(carpeta(trabajo, id) / version.name, contenido)
        renglon = {"tipo": "comentario", "id": id, "fecha": ahora(), **renglon}
        agregar(_ruta(trabajo), renglon)
    return renglon


def _la_misma(
    trabajo: Path, renglon: dict[str, Any], version: Path | None, contenido: bytes | None
) -> dict[str, Any] | None:
    """La que nadie ha atendido y dice lo mismo: quien la pide otra vez no supo que había quedado."""
    for ya in todas(trabajo).values():
        dicho = {c: v for c, v in ya["comentario"].items() if c not in ("tipo", "id", "fecha")}
        if dicho != renglon or "resultado" in ya or "deshecho" in ya:
            continue
        copia = version and carpeta(trabajo, ya["comentario"]["id"]) / version.name
        if copia is None or (copia.is_file() and copia.read_bytes() == contenido):
            return ya["comentario"]
    return None


def _leer(version: Path) -> bytes:
    try:
        return version.read_bytes()
    except OSError as error:
        raise Falla(
            f"No se pudo leer “{version.stem}”: si lo tienes abierto, guárdalo, ciérralo e intenta otra vez."
        ) from error


def _esta_en_su_papel(mejora: dict[str, Any]) -> bool:
    return "entrega" in mejora.get("resultado", {}).get("destinos", [])


def llego_a_su_papel(trabajo: Path, id: str) -> None:
    """Mientras se corregía, el asistente pudo anotar a dónde más fue: eso se queda."""
    mejora = todas(trabajo).get(id)
    if mejora is None or _esta_en_su_papel(mejora):
        return
    ya = {c: v for c, v in mejora.get("resultado", {"estado": "papel"}).items() if c not in ("tipo", "id", "fecha")}
    if ya.get("estado") != "no_aplica":
        anotar(trabajo, id, "resultado", **ya | {"destinos": ["entrega", *ya.get("destinos", [])]})


def abrir_otra_vez(trabajo: Path, ids: Iterable[str]) -> None:
    """
    Las que se van a hacer después de decir que no, o de dejárselas al socio: con su comentario otra vez, están por hacer. La que ya
    está en su papel ahí sigue: por eso quien lo arregló no lo aprueba.
    """
    suyas = todas(trabajo) if ids else {}
    for mejora in (suyas.get(id.strip().upper(), {}) for id in ids):
        sin_hacer = mejora.get("resultado", {}).get("estado") in ("no_aplica", "al_socio") and not _esta_en_su_papel(
            mejora
        )
        if sin_hacer and "deshecho" not in mejora:
            lo_demas = (mejora[tipo] for tipo in ("comparacion", "regla") if tipo in mejora)
            agregar(_ruta(trabajo), mejora["comentario"], *mejora["versiones"], *lo_demas)


def _cambio(trabajo: Path, version: dict[str, Any]) -> bool:
    """Si una de sus plantillas ya no es la que se guardó antes."""
    hoy, copia = trabajo / version["archivo"], version.get("copia")
    return hoy.is_file() and (copia is None or leer(hoy, trabajo) != leer(trabajo / copia, trabajo))


def _exigir_que_cambiara(trabajo: Path, mejora: dict[str, Any]) -> None:
    """Quien la pidió lee que ya se corrigió."""
    pidio, anos = mejora["comentario"], (avance.leer(trabajo, ano) for ano in alta.leer(trabajo)["ejercicios"])
    se_hizo = (avance.se_hizo_desde(uno, pidio["rubro"], pidio["papel"], pidio["fecha"]) for uno in anos)
    if (
        pidio.get("via") != "revision"
        and not any(se_hizo)
        and not any(_cambio(trabajo, v) for v in mejora["versiones"])
    ):
        raise Falla(
            f"“{pidio['papel']}” sigue como cuando {pidio['quien']} pidió {pidio['id']}: lánzalo con `corregir` y su número en `mejoras`."
            " Si no se hace, di por qué con `no_aplica`.",
            por="no_le_toca",
        )


def _como_los_dejo(trabajo: Path, mejora: dict[str, Any]) -> dict[str, str]:
    """La huella de cada plantilla e instructivo que cambió: con otra, alguien le escribió después."""
    ya = (mejora.get("resultado") or {}).get("dejo") or {}
    suyos = {str(una["archivo"]) for una in mejora["versiones"]} - ya.keys()
    return ya | {
        archivo: _como_esta(trabajo, Path(archivo))["huella"]
        for archivo in sorted(suyos)
        if (trabajo / archivo).is_file()
    }


def resultado(trabajo: Path, id: str, dicho: dict[str, Any]) -> dict[str, Any]:
    """A dónde fue, según quien la revisó."""
    destinos = dicho.get("destinos") or []
    # A dónde fue ya dice cómo quedó: una plantilla es de su papel, y un instructivo empieza a prueba.
    como = ("instructivo" if "instructivo" in destinos else "papel") if destinos else None
    campos: dict[str, Any] = {"estado": uno_de(dicho, "estado", ESTADOS, como)}
    campos |= textos(dicho, (), ("nota", "porque", "evidencia", "foto", "pendiente"))
    if not set(destinos) <= set(DESTINOS):
        raise Falla(f"Los destinos son estos: {', '.join(DESTINOS)}.")
    # Cómo salió su prueba no la saca del papel: por eso quien lo arregló no lo aprueba.
    if campos["estado"] != "no_aplica" and _esta_en_su_papel(la(trabajo, id)):
        destinos = [*dict.fromkeys(("entrega", *destinos))]
    if destinos:
        campos["destinos"] = destinos
    if dicho.get("nivel"):
        campos["nivel"] = uno_de(dicho, "nivel", NIVELES)
    if campos["estado"] == "papel" and lo_pide_una_sesion():
        _exigir_que_cambiara(trabajo, la(trabajo, id))
    if campos["estado"] == "no_aplica" and "nota" not in campos:
        raise Falla("Di en “nota” por qué no se hace: lo lee quien la pidió.")
    if campos["estado"] == "al_socio" and "pendiente" not in campos:
        raise Falla("Lo que se le propone al socio lleva su pendiente: déjalo con anotar_pendiente y di su número.")
    if foto := campos.get("foto"):
        ruta = Path(trabajo, foto).resolve()
        if not ruta.is_relative_to(trabajo.resolve()) or not ruta.is_file():
            raise Falla("La foto va en la carpeta de la auditoría: di su ruta desde ahí.")
    if dicho.get("empresas") is not None:
        campos["empresas"] = int(dicho["empresas"])
    campos |= {campo: True for campo in ("forma", "entro", "instructivo") if dicho.get(campo)}
    if dejo := _como_los_dejo(trabajo, la(trabajo, id)):
        campos["dejo"] = dejo
    if dicho.get("socio"):
        # Lo que aceptó quien firma; las versiones de antes sólo decían que sí.
        campos["socio"] = dicho["socio"]
    return anotar(trabajo, id, "resultado", **campos)
