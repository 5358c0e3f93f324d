"""La Resolución Miscelánea Fiscal, sus modificaciones y sus anexos, de la página del SAT."""

import re
from datetime import date
from typing import Any

from fuentes.leyes.biblioteca import Biblioteca
from fuentes.leyes.leyes import exigir
from fuentes.leyes.novedades import Novedad
from fuentes.leyes.paginas import es_pdf, ligas, texto_de, ultima_fecha
from fuentes.leyes.sitios import SITIOS, YA_NO_ESTA, NoLlego, Sitios

RMF = "Resolución Miscelánea Fiscal"
DOCUMENTO = re.compile(r"(documentos(\d{4})/rmf/(?:[\w-]+/)*(\w[\w.,+~()-]{0,150})\.pdf)$", re.I)


def _publicada(archivo: str, dice: str) -> str:
    """La fecha del DOF que trae su nombre («DOF-28122025») o lo que dice su liga."""
    for dia, mes, ano in re.findall(r"(?<!\d)(\d\d)(\d\d)(20\d\d)(?!\d)", archivo):
        if int(dia) <= 31 and int(mes) <= 12:
            return f"{ano}-{mes}-{dia}"
    return ultima_fecha(dice) or "sin-fecha"


def revisar(sitios: Sitios, biblioteca: Biblioteca, hoy: date) -> dict[str, Any]:
    avisos: list[str] = []
    faltan: list[str] = []
    paginas: list[str] = []
    ya = {clave[4:8] for clave in biblioteca.normas if clave.startswith("rmf/")}
    for ano in (hoy.year, hoy.year - 1):
        # Hasta junio se audita el año pasado, con la suya: sus últimos cambios se publican ya en enero.
        if paginas and hoy.month > 6:
            break
        try:
            paginas.append(texto_de(*sitios.pedir("sat", f"normatividad_rmf_rgce{ano}.html")))
        except NoLlego as error:
            no_esta = str(error) == YA_NO_ESTA
            # En enero, la del año nuevo puede no estar todavía; la del pasado puede ya no estar, o ya se tiene.
            if not (no_esta or str(ano) in ya if paginas else no_esta and ano == hoy.year and hoy.month == 1):
                avisos = avisos or [f"{RMF} de {ano}: la página del SAT {error}."]
                faltan = [RMF]

    hallados = {}
    for n, pagina in enumerate(paginas):
        suyos = [(documento, dice) for liga, dice in ligas(pagina) if (documento := DOCUMENTO.search(liga))]
        # En enero, la del año nuevo también puede estar vacía.
        if not suyos and n == 0 and not (hoy.month == 1 and len(paginas) > 1):
            avisos, faltan = [f"{RMF}: el SAT cambió su página. Sigue la que ya tenías."], [RMF]
        for documento, dice in suyos:
            hallados.setdefault(documento[1], (documento[2], documento[3], dice))

    for ruta, (ano, archivo, dice) in hallados.items():
        clave, url = f"rmf/{ano}/{archivo.lower()}", SITIOS["sat"] + ruta
        if biblioteca.esta(clave, url=url):
            continue
        nombre = dice or archivo.replace("_", " ").replace("-", " ")
        try:
            documento, _ = sitios.pedir("sat", ruta)
            if not es_pdf(documento):
                raise NoLlego("no llegó como documento")
            exigir(".pdf", documento, re.compile(r"\b(?:miscelanea|resolucion|anexo)").search)
        except NoLlego as error:
            avisos.append(f"{nombre}: {error}.")
            faltan.append(nombre)
            continue
        fecha = _publicada(archivo, dice)
        datos = {"nombre": nombre, "corto": f"RMF {ano}", "url": url, "reforma": fecha}
        # La de un año que ya pasó no es nueva por bajarse hasta ahora.
        inicial = not ya or (ano not in ya and int(ano) < hoy.year)
        biblioteca.poner(
            clave, fecha, ".pdf", documento, Novedad("sat", f"RMF {ano}: {nombre}", fecha, url, inicial), **datos
        )
    return {"avisos": avisos, "faltan": faltan}
