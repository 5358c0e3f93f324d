"""Manda a la nube la copia de cada auditoría de esta compu. Sale cifrada, y sólo lo que cambió."""

import time
from base64 import b64encode
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella
from cimientos.nube.cual import Cual, cual, de_quien
from cimientos.nube.pedir import Negado, NoContesta, exigir_acceso, pedir
from distancia.copias.epoca import exigir
from distancia.copias.paquete import Copia, Paquete, cerrar, empacar, por_tandas
from equipo.entre_compus.notas import nombre_de_la_compu
from expediente import Falla, alta, avance
from expediente.tiempos import ahora, en_texto

LO_DECIDE = "Lo deciden el titular, el socio o el encargado."
CAMBIO_LA_LLAVE = "La llave de las copias cambió mientras se mandaba."


def _manda(trabajo: Path) -> bool:
    return alta.leer(trabajo).get("copia_socio") is not False


def _cual(acceso: Acceso, suya: Cual) -> Copia:
    return Copia(suya.empresa, suya.ejercicio, huella(acceso.llave, "compu", acceso.compu or ""))


def _quitar(acceso: Acceso, trabajo: Path, suya: Cual) -> None:
    """A quien se unió con ella apagada se la prende quien lo decide, desde su compu: sale a la siguiente."""
    if pedir(acceso, "/v1/vistas/quitar", {"empresa": suya.empresa}).get("apagada") is False:
        _anotar(trabajo, True)


def _subir(acceso: Acceso, copia: Copia, paquete: Paquete, ya: set[str]) -> None:
    faltan = {nombre: cifrar for nombre, cifrar in paquete.piezas.items() if nombre not in ya}
    for tanda in por_tandas(faltan):
        piezas = {nombre: b64encode(pieza).decode() for nombre, pieza in tanda.items()}
        pedir(acceso, "/v1/vistas/piezas", {**copia._asdict(), "piezas": piezas})


def encabezado(empresa: str, persona: str, compu: str, paquete: Paquete) -> dict[str, Any]:
    """Lo que dice de sí la copia; la hora que cuenta es la de la nube."""
    return {
        "empresa": empresa,
        "compu": {"persona": persona or None, "nombre": compu},
        "mandada": ahora(),
        "archivos": paquete.manifiesto,
    }


def _publicar(acceso: Acceso, trabajo: Path, suya: Cual, forzar: bool) -> None:
    # Armarla tarda: sólo si la nube la va a recibir.
    copia = _cual(acceso, suya)
    hay = pedir(acceso, "/v1/vistas/como-esta", copia._asdict())
    if hay.get("copia") is not True:
        return
    from distancia.conteos import sus_papeles
    from distancia.copias.contenido import armar, esta_cerrada

    cerrada = esta_cerrada(trabajo, suya.ejercicio)
    if cerrada and hay.get("cerrada"):
        return
    epoca = exigir(acceso, hay["epoca"])
    with suppress(Falla, OSError):
        sus_papeles.preguntar(trabajo, suya.ejercicio)
    paquete = empacar(acceso.llave, epoca, copia, armar(trabajo, acceso.llave, suya))
    if not forzar and hay.get("alDia") and set(hay["suyas"]) == paquete.piezas.keys():
        return
    _subir(acceso, copia, paquete, set(hay["piezas"]))
    # La hora, para que una compu que perdió su cuenta no repita un número.
    version = max(int(time.time()), int(hay.get("version") or 0) + 1)
    empresa = alta.leer(trabajo).get("empresa") or trabajo.name
    dicho = encabezado(empresa, acceso.persona, nombre_de_la_compu(), paquete)
    manifiesto = b64encode(cerrar(acceso.llave, epoca, copia, version, dicho)).decode()
    quedo = pedir(
        acceso,
        "/v1/vistas/publicar",
        {
            **copia._asdict(),
            "version": version,
            "epoca": epoca,
            "cerrado": cerrada,
            "manifiesto": manifiesto,
            "piezas": list(paquete.piezas),
        },
    )
    if quedo.get("ok") is not True and quedo.get("copia") is not False:
        raise Falla(CAMBIO_LA_LLAVE if "epoca" in quedo else "La nube perdió una parte de la copia.")


def publicar_una(acceso: Acceso, trabajo: Path, forzar: bool) -> None:
    suya = cual(acceso, trabajo)
    if suya is None:
        return
    try:
        if _manda(trabajo):
            _publicar(acceso, trabajo, suya, forzar)
    except Falla:
        # Si alguien la apagó mientras se mandaba, ya no importa qué falló.
        if _manda(trabajo):
            raise
    if not _manda(trabajo):
        _quitar(acceso, trabajo, suya)


def _los_que_salen(trabajo: Path, forzar: bool) -> list[str]:
    """
    Los años abiertos y, cada hora, los que ya se cerraron: su copia lo dice, y la nube la deja ir. La del que se acaba de
    cerrar no espera: en ella todavía se pide algo.
    """
    abiertos, hace_una_hora = alta.abiertos(trabajo), en_texto(time.time() - 3600)
    return [
        *abiertos,
        *(
            uno
            for uno in alta.anos(trabajo)
            if uno not in abiertos
            and (forzar or avance.leer(trabajo, uno)["legajo"].get("cerrado", "") > hace_una_hora)
        ),
    ]


def _de_sus_anos(acceso: Acceso, trabajo: Path, forzar: bool) -> None:
    """Uno que falla no detiene a los demás."""
    fallas: list[Exception] = []
    for ejercicio in _los_que_salen(trabajo, forzar):
        try:
            with alta.en_el_ano(trabajo, ejercicio):
                publicar_una(acceso, trabajo, forzar)
        except NoContesta:
            raise
        except (Falla, OSError, LookupError, ValueError) as falla:
            fallas.append(falla)
    if fallas:
        raise fallas[0]


def publicar(trabajos: list[Path], forzar: bool) -> dict[str, Any]:
    acceso = exigir_acceso()
    dichas = []
    for trabajo in trabajos:
        try:
            _de_sus_anos(acceso, trabajo, forzar)
            dichas.append({"trabajo": str(trabajo)})
        except NoContesta as falla:
            dichas.append({"trabajo": str(trabajo), "error": str(falla)})
            return {"auditorias": dichas, "sin_red": True}
        except (Falla, OSError, LookupError, ValueError) as falla:
            # Su carpeta no está a la mano, o algo de ella está dañado: las demás se mandan igual.
            frase = str(falla) if isinstance(falla, Falla) else f"no se pudo armar ({type(falla).__name__})"
            dichas.append({"trabajo": str(trabajo), "error": frase})
    return {"auditorias": dichas}


def mandar(trabajo: Path, manda: bool) -> dict[str, bool]:
    """Si esta auditoría manda su copia. Al apagarla se borra de la nube, y de las compus en su siguiente vuelta."""
    acceso = exigir_acceso()
    empresa = de_quien(acceso, trabajo)
    if empresa is None:
        raise Falla("La de prueba no sale de esta compu.")
    antes = _manda(trabajo)
    _anotar(trabajo, manda)
    try:
        pedir(acceso, "/v1/vistas/mandar", {"empresa": empresa, "manda": manda})
    except Falla as falla:
        # Si no se sabe que se borró, no se dice que se apagó.
        _anotar(trabajo, antes)
        # Quién puede lo sabe la nube, por la cuenta de quien lo pide.
        raise Falla(LO_DECIDE) if isinstance(falla, Negado) and falla.codigo == 403 else falla from None
    return {"manda": manda}


def _anotar(trabajo: Path, manda: bool) -> None:
    with alta.cambiar(trabajo) as suya:
        if manda:
            suya.pop("copia_socio", None)
        else:
            suya["copia_socio"] = False
