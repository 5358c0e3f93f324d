"""El servicio web de descarga masiva del SAT, como lo publica: autenticarse, pedir, preguntar y bajar.

Cada petición va firmada con la e.firma. Lo firmado se escribe ya en su forma canónica: atributos en orden
alfabético, sin etiquetas vacías y con su espacio de nombres a la vista.
"""

import base64
import binascii
import hashlib
import os
import time
import urllib.request
import uuid
import xml.etree.ElementTree as ET
from datetime import UTC, datetime, timedelta
from typing import NamedTuple
from xml.sax.saxutils import escape

from cimientos.descargas import SinRespuesta, traer
from cimientos.nube.acceso import es_local
from fuentes.leyes.sitios import del_gobierno
from fuentes.sat.efirma import EFirma
from fuentes.sat.fallas import CAMBIO, NO_CONTESTA, OTRO, NoContesta, Rechazo
from fuentes.sat.lectura import leer_xml, llamado

PIDE = "https://cfdidescargamasivasolicitud.clouda.sat.gob.mx"
ENTREGA = "https://cfdidescargamasiva.clouda.sat.gob.mx"
ESPERA = 90
"""Los segundos que se le espera sin que mande nada."""
EN_TOTAL = 300
PAQUETE = 1800
"""Lo más que tarda una respuesta entera, y un paquete grande por una red lenta."""
TOPE = 400 * 2**20
FIRMA_DURA = 300

SOBRE = "http://schemas.xmlsoap.org/soap/envelope/"
DESCARGA = "http://DescargaMasivaTerceros.sat.gob.mx"
DSIG = "http://www.w3.org/2000/09/xmldsig#"
C14N = "http://www.w3.org/2001/10/xml-exc-c14n#"
WSS = "http://docs.oasis-open.org/wss/2004/01/oasis-200401-wss-"

ACEPTADA = "5000"
SIN_NADA = "5004"
# Ya se pidió igual, se agotó lo que deja pedir de ese tramo, o trae más de lo que entrega de una vez.
PARTIR = {"5002", "5003", "5005"}
# De un paquete: ya venció, o ya se bajó las veces que deja.
YA_NO_LO_DA = {"5007", "5008"}
LIMITE_DEL_DIA = "5011"
# De las canceladas sólo da sus datos, no la factura.
YA_CANCELADA = "5012"
FRASES = {
    "304": "El SAT dice que esa e.firma está revocada o vencida: pídele al cliente la vigente.",
    "305": "El SAT no acepta ese certificado: tiene que ser el de la e.firma, no el de los sellos para facturar.",
    "5001": "El SAT no deja que esa e.firma pida los comprobantes de esta empresa.",
    **dict.fromkeys(
        YA_NO_LO_DA,
        "El SAT ya no deja bajar otra vez uno de sus paquetes: pica “Seguir” para pedirlo de nuevo.",
    ),
    LIMITE_DEL_DIA: "El SAT ya no deja bajar más facturas hoy: mañana sigue con las que falten.",
}


class Verificada(NamedTuple):
    estado: str
    """1 aceptada, 2 en proceso, 3 terminada, 4 error, 5 rechazada, 6 vencida."""
    codigo: str
    comprobantes: int
    paquetes: list[str]


def direccion(oficial: str, ruta: str) -> str:
    # Otra dirección sólo para una compu de desarrollo, y nunca fuera de ella.
    suya = os.environ.get("VAREMO_SAT_URL", "")
    return (suya.rstrip("/") if es_local(suya) else oficial) + ruta


def abrir(pedido: urllib.request.Request, tope: int = TOPE, en_total: float = EN_TOTAL) -> bytes:
    """La respuesta completa; un error del SAT con su explicación también lo es."""
    try:
        codigo, _, cuerpo = traer(pedido, en_total, tope, ESPERA, del_gobierno)
    except SinRespuesta as falla:
        frase = {"certificado": OTRO, "de_mas": CAMBIO}.get(falla.causa, NO_CONTESTA)
        raise NoContesta(frase, falla.salio) from None
    if codigo in (502, 503, 504):
        raise NoContesta
    if codigo >= 300 and codigo != 500:
        raise NoContesta(CAMBIO)
    return cuerpo


def _sha1(texto: str) -> str:
    return base64.b64encode(hashlib.sha1(texto.encode(), usedforsecurity=False).digest()).decode()


def _atributos(de: dict[str, str]) -> str:
    return "".join(f' {n}="{escape(v, {chr(34): "&quot;"})}"' for n, v in sorted(de.items()))


class Servicio:
    def __init__(self, firma: EFirma) -> None:
        self.firma, self._permiso, self._vence = firma, "", 0.0

    def _firmado(self, firmado: str, uri: str, quien: str) -> str:
        def vacio(nombre: str, metodo: str) -> str:
            return f'<{nombre} Algorithm="{metodo}"></{nombre}>'

        info = (
            f'<SignedInfo xmlns="{DSIG}">{vacio("CanonicalizationMethod", C14N)}'
            f"{vacio('SignatureMethod', DSIG + 'rsa-sha1')}"
            f'<Reference URI="{uri}"><Transforms>{vacio("Transform", C14N)}</Transforms>'
            f"{vacio('DigestMethod', DSIG + 'sha1')}<DigestValue>{_sha1(firmado)}</DigestValue></Reference>"
            "</SignedInfo>"
        )
        return (
            f'<Signature xmlns="{DSIG}">{info}<SignatureValue>{self.firma.firmar(info.encode())}</SignatureValue>'
            f"<KeyInfo>{quien}</KeyInfo></Signature>"
        )

    def _mandar(self, ruta: str, accion: str, sobre: str, oficial: str = PIDE, permiso: str = "") -> ET.Element:
        encabezados = {"Content-Type": "text/xml; charset=utf-8", "SOAPAction": accion}
        if permiso:
            encabezados["Authorization"] = f'WRAP access_token="{permiso}"'
        pedido = urllib.request.Request(direccion(oficial, ruta), sobre.encode(), encabezados)
        raiz = leer_xml(abrir(pedido, en_total=PAQUETE if oficial == ENTREGA else EN_TOTAL))
        if raiz is None or raiz.tag != f"{{{SOBRE}}}Envelope":
            raise NoContesta(CAMBIO)
        if llamado(raiz, "Fault") is not None:
            if permiso:
                raise NoContesta(CAMBIO)
            raise Rechazo(
                "El SAT no reconoció esa e.firma: revisa que tu compu tenga bien su hora y, con el cliente, que sea "
                "la vigente.",
                "Fault",
            )
        return raiz

    def autenticar(self) -> str:
        if time.monotonic() < self._vence:
            return self._permiso
        ahora = datetime.now(UTC)
        de, a = (f"{cuando:%Y-%m-%dT%H:%M:%S}.000Z" for cuando in (ahora, ahora + timedelta(seconds=FIRMA_DURA)))
        u, o, suyo = (
            f"{WSS}wssecurity-utility-1.0.xsd",
            f"{WSS}wssecurity-secext-1.0.xsd",
            f"uuid-{uuid.uuid4()}-1",
        )
        tipo = f"{WSS}x509-token-profile-1.0#X509v3"
        horas = (
            f'<u:Timestamp xmlns:u="{u}" u:Id="_0"><u:Created>{de}</u:Created><u:Expires>{a}</u:Expires>'
            "</u:Timestamp>"
        )
        quien = (
            f'<o:SecurityTokenReference><o:Reference ValueType="{tipo}" URI="#{suyo}"></o:Reference>'
            "</o:SecurityTokenReference>"
        )
        certificado = base64.b64encode(self.firma.certificado).decode()
        raiz = self._mandar(
            "/Autenticacion/Autenticacion.svc",
            "http://DescargaMasivaTerceros.gob.mx/IAutenticacion/Autentica",
            f'<s:Envelope xmlns:s="{SOBRE}" xmlns:u="{u}"><s:Header>'
            f'<o:Security xmlns:o="{o}" s:mustUnderstand="1">{horas}'
            f'<o:BinarySecurityToken u:Id="{suyo}" ValueType="{tipo}" '
            f'EncodingType="{WSS}soap-message-security-1.0#Base64Binary">{certificado}</o:BinarySecurityToken>'
            f"{self._firmado(horas, '#_0', quien)}</o:Security></s:Header>"
            '<s:Body><Autentica xmlns="http://DescargaMasivaTerceros.gob.mx"></Autentica></s:Body></s:Envelope>',
        )
        dado = llamado(raiz, "AutenticaResult")
        if dado is None or not dado.text:
            raise NoContesta(CAMBIO)
        self._permiso, self._vence = dado.text, time.monotonic() + FIRMA_DURA - 60
        return self._permiso

    def olvidar_permiso(self) -> None:
        """Pudo vencer mientras la compu dormía."""
        self._vence = 0.0

    def _operar(self, que: str, dentro: str, pide: dict[str, str], servicio: str, oficial: str = PIDE) -> ET.Element:
        """`servicio`: su ruta y el nombre con que se le llama."""
        permiso = self.autenticar()
        abre, cierra = (
            f'<des:{que} xmlns:des="{DESCARGA}"><des:{dentro}{_atributos(pide)}>',
            f"</des:{dentro}></des:{que}>",
        )
        quien = (
            f"<X509Data><X509IssuerSerial><X509IssuerName>{escape(self.firma.emisor)}</X509IssuerName>"
            f"<X509SerialNumber>{self.firma.serie}</X509SerialNumber></X509IssuerSerial>"
            f"<X509Certificate>{base64.b64encode(self.firma.certificado).decode()}</X509Certificate></X509Data>"
        )
        ruta, nombre = servicio.split(" ")
        accion = "Descargar" if que.startswith("Peticion") else que
        return self._mandar(
            ruta,
            f"{DESCARGA}/{nombre}/{accion}",
            f'<s:Envelope xmlns:s="{SOBRE}"><s:Header></s:Header><s:Body>{abre}'
            f"{self._firmado(abre + cierra, '', quien)}{cierra}</s:Body></s:Envelope>",
            oficial,
            permiso,
        )

    def _pedir(self, que: str, pide: dict[str, str]) -> str:
        raiz = self._operar(
            que,
            "solicitud",
            {**pide, "RfcSolicitante": self.firma.rfc},
            "/SolicitaDescargaService.svc ISolicitaDescargaService",
        )
        dicho = _resultado(raiz, f"{que}Result")
        if dicho["CodEstatus"] == SIN_NADA:
            return ""
        if not dicho.get("IdSolicitud"):
            raise NoContesta(CAMBIO)
        return dicho["IdSolicitud"]

    def pedir_datos(self, lado: str, desde: str, hasta: str) -> str:
        """Los datos de cada comprobante de ese tramo, vigentes y cancelados. Contesta el número de la solicitud, vacío
        si el SAT ya dijo que no hay ninguno."""
        emitidos = lado == "emitidos"
        return self._pedir(
            "SolicitaDescargaEmitidos" if emitidos else "SolicitaDescargaRecibidos",
            {
                "EstadoComprobante": "Todos",
                "FechaInicial": desde,
                "FechaFinal": hasta,
                "RfcEmisor" if emitidos else "RfcReceptor": self.firma.rfc,
                "TipoSolicitud": "Metadata",
            },
        )

    def pedir_factura(self, folio: str) -> str:
        return self._pedir("SolicitaDescargaFolio", {"Folio": folio})

    def verificar(self, solicitud: str) -> Verificada:
        raiz = self._operar(
            "VerificaSolicitudDescarga",
            "solicitud",
            {"IdSolicitud": solicitud, "RfcSolicitante": self.firma.rfc},
            "/VerificaSolicitudDescargaService.svc IVerificaSolicitudDescargaService",
        )
        dicho = _resultado(raiz, "VerificaSolicitudDescargaResult")
        numero = dicho.get("NumeroCFDIs", "")
        paquetes = [uno.text for uno in raiz.iter() if uno.tag.endswith("}IdsPaquetes") and uno.text]
        # Aunque no diga cuántos, ningún paquete viene vacío.
        cuantos = max(int(numero) if numero.isdigit() else 0, len(paquetes))
        return Verificada(dicho.get("EstadoSolicitud", ""), dicho.get("CodigoEstadoSolicitud", ""), cuantos, paquetes)

    def bajar(self, paquete: str) -> bytes:
        raiz = self._operar(
            "PeticionDescargaMasivaTercerosEntrada",
            "peticionDescarga",
            {"IdPaquete": paquete, "RfcSolicitante": self.firma.rfc},
            "/DescargaMasivaService.svc IDescargaMasivaTercerosService",
            ENTREGA,
        )
        _resultado(raiz, "respuesta")
        dado = llamado(raiz, "Paquete")
        try:
            return base64.b64decode((dado.text if dado is not None else "") or "", validate=True)
        except binascii.Error:
            raise NoContesta(CAMBIO) from None


def _resultado(raiz: ET.Element, nombre: str) -> dict[str, str]:
    """Lo que contestó, si aceptó."""
    dicho = llamado(raiz, nombre)
    codigo = "" if dicho is None else dicho.get("CodEstatus", "")
    if dicho is None or not codigo:
        raise NoContesta(CAMBIO)
    if codigo not in (ACEPTADA, SIN_NADA):
        raise Rechazo(
            FRASES.get(codigo, f"El SAT no aceptó lo que se le pidió (código {codigo[:8]}): inténtalo más tarde."),
            codigo,
        )
    return dict(dicho.attrib)
