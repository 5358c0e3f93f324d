"""Lo que alguien corrige en la copia de un papel por aprobar es una corrección del papel."""

from pathlib import Path

from cimientos.formato.marca import marcar
from cimientos.formato.partes import por_dentro
from expediente.archivos import escribir
from fuentes.ligas import indice
from fuentes.ligas.de_quien import CON_MARCA, anotar_dejado, como_se_guardo, de_quien
from fuentes.ligas.indice import huella_si_se_lee, visto
from fuentes.ligas.su_copia import la_copia
from papeles.hechura import corridas, entregas
from papeles.revision.abierto import abierto


def recoger(trabajo: Path, corrida: str | None) -> None:
    """Vuelve a su entrega, y ahí se revisa como cualquier cambio. Si las dos cambiaron, cada una se queda."""
    entrega = entregas.papel_de(trabajo, corrida)
    hallada = la_copia(trabajo, str(corrida)) if entrega else None
    if not entrega or not hallada or hallada[1].get("corrida") != corrida:
        return
    copia, entrada = hallada
    if entrada.get("copia") == visto(copia) or entrada.get("visto") != visto(entrega) or abierto(copia):
        return
    como_esta, suya, ejercicio = visto(copia), huella_si_se_lee(copia), str(corridas.leer(trabajo, str(corrida)).get("ejercicio") or "")
    if not suya:
        return
    if de_quien(trabajo, ejercicio, copia, entrada) == "corregido":
        # Abrir un libro carga mucho, y casi nunca hace falta.
        from cimientos.formato.firmas import sin_firmar
        from fuentes.ligas.ligas import sin_ligas

        ligas, firmas = entrada.get("ligas"), entrada.get("firmas")
        contenido = sin_ligas(copia, ligas) if ligas else copia.read_bytes()
        contenido = sin_firmar(contenido, firmas) if firmas else contenido
        if visto(copia) != como_esta:
            return  # Todavía la están guardando.
        escribir(entrega, marcar(contenido, "") if copia.suffix.lower() in CON_MARCA else contenido)
    # Si el sincronizador regresa ésta después, ya es una de antes.
    contenido = copia.read_bytes() if copia.suffix.lower() in CON_MARCA else b""
    dentro = por_dentro(contenido)
    anotar_dejado(trabajo, suya, como_se_guardo(contenido))
    indice.anotar(trabajo, copia, {**entrada, "puesto": suya, "por_dentro": dentro, "copia": como_esta})
