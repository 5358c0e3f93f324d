"""La e.firma del cliente, abierta sólo mientras corre el programa. La contraseña y la llave pasan a `openssl`
por un tubo: nunca son un argumento, una variable del entorno ni un archivo.
"""

import base64
import os
import re
import subprocess
from collections.abc import Sequence
from pathlib import Path

from cimientos.carpetas.alcance import sin_alcance
from fuentes.sat.fallas import MalaFirma

# El RFC de su dueño va en el certificado como su identificador único; el de una empresa sigue con el de
# quien la representa.
DUENO = re.compile(rb"\x06\x03\x55\x04\x2d.{2,3}?((?:[A-Z&]|\xc3\x91|\xd1){3,4}\d{6}[A-Z\d]{3})", re.DOTALL)
TOPE = 32 * 1024
LARGA = 1000
"""Los bytes de una contraseña que `openssl` alcanza a leer. Una más larga tampoco cabría en el tubo."""
SIN_OPENSSL = "A esta compu le falta openssl, con el que se usa la e.firma: instálalo y vuelve a intentarlo."


def _tubo(secreto: bytes) -> int:
    """Cabe entero en el tubo: nadie tiene que esperar a que se lea."""
    lee, escribe = os.pipe()
    try:
        os.write(escribe, secreto)
    finally:
        os.close(escribe)
    return lee


def _openssl(args: Sequence[str], secreto: bytes = b"", entrada: bytes = b"") -> bytes | None:
    """Lo que contesta, o None si no pudo. `{}` en un argumento es el tubo con el secreto."""
    tubo = _tubo(secreto)
    try:
        hecho = subprocess.run(
            ["openssl", *(arg.format(tubo) for arg in args)],
            input=entrada,
            stdout=subprocess.PIPE,
            stderr=subprocess.DEVNULL,
            pass_fds=[tubo],
            check=False,
        )
    except FileNotFoundError:
        raise MalaFirma(SIN_OPENSSL) from None
    finally:
        os.close(tubo)
    return hecho.stdout if hecho.returncode == 0 else None


def _leer(ruta: str, cual: str) -> bytes:
    try:
        with open(ruta, "rb") as archivo:
            dicho = archivo.read(TOPE + 1)
    except OSError:
        raise MalaFirma(sin_alcance(ruta) or f"No se pudo leer {cual}: elígelo otra vez.") from None
    if not dicho or len(dicho) > TOPE:
        raise MalaFirma(f"Ese archivo no es {cual} de una e.firma: elige otro.")
    return dicho


class Certificado:
    """La parte pública de una e.firma: de quién es."""

    def __init__(self, cer: str) -> None:
        self.certificado = _leer(cer, "el certificado (.cer)")
        datos = _openssl(
            ["x509", "-inform", "DER", "-noout", "-serial", "-issuer", "-nameopt", "RFC2253,-esc_msb"],
            entrada=self.certificado,
        )
        duenos = DUENO.findall(self.certificado)
        if datos is None or not duenos:
            raise MalaFirma("Ese archivo no es el certificado (.cer) de una e.firma: elige otro.")
        self.rfc = duenos[-1].replace(b"\xc3\x91", b"\xd1").decode("latin-1")
        dichos = dict(r.split("=", 1) for r in datos.decode("utf-8", "replace").splitlines() if "=" in r)
        self.serie, self.emisor = str(int(dichos["serial"], 16)), dichos["issuer"].strip()

    def nombre(self) -> str:
        """Como lo escribió el SAT; vacío si no lo dice."""
        dicho = _openssl(
            [
                "x509",
                "-inform",
                "DER",
                "-noout",
                "-subject",
                "-nameopt",
                "sep_multiline,utf8,lname,space_eq",
            ],
            entrada=self.certificado,
        )
        partes = (r.strip().partition(" = ") for r in (dicho or b"").decode("utf-8", "replace").splitlines())
        suyos = {clave: valor.strip() for clave, _, valor in partes}
        return suyos.get("organizationName") or suyos.get("commonName") or ""


class EFirma(Certificado):
    def __init__(self, cer: str, key: str, contrasena: str) -> None:
        super().__init__(cer)
        cifrada = _leer(key, "la llave privada (.key)")
        if _openssl(["x509", "-inform", "DER", "-noout", "-checkend", "0"], entrada=self.certificado) is None:
            raise MalaFirma("Esa e.firma ya venció: pídele al cliente la vigente.")
        if "\n" in contrasena or "\0" in contrasena or len(contrasena.encode()) > LARGA:
            raise MalaFirma("Esa contraseña no abre la llave privada (.key): revísala con el cliente.")
        abrir = ["pkcs8", "-inform", "DER", "-passin", "fd:{}"]
        llave = _openssl(abrir, contrasena.encode() + b"\n", cifrada)
        if llave is None:
            raise MalaFirma("Esa contraseña no abre la llave privada (.key): revísala con el cliente.")
        self._llave = llave
        suya = _openssl(["pkey", "-in", "/dev/fd/{}", "-pubout"], llave)
        publica = _openssl(["x509", "-inform", "DER", "-noout", "-pubkey"], entrada=self.certificado)
        if suya is None or suya != publica:
            raise MalaFirma("El certificado y la llave privada no son de la misma e.firma: elige los dos otra vez.")

    def firmar(self, texto: bytes) -> str:
        """Con SHA-1, que es lo que pide el servicio del SAT."""
        firma = _openssl(["dgst", "-sha1", "-sign", "/dev/fd/{}"], self._llave, texto)
        if firma is None:
            raise MalaFirma("Esta compu no pudo firmar con la e.firma: revisa que su openssl acepte SHA-1.")
        return base64.b64encode(firma).decode()


def exigir_de_la_empresa(firma: EFirma, copia: Path | None, confirmado: str | None, ya_bajado: str | None) -> None:
    """Con la e.firma de otro cliente llegarían aquí las facturas de otra empresa. `confirmado` es el RFC que leyó la persona."""
    from cimientos.carpetas.facturas import de_quien

    if confirmado and confirmado != firma.rfc:
        raise MalaFirma(f"Ese certificado ya no es el de {confirmado}: elígelo otra vez.")
    if ya_bajado and ya_bajado != firma.rfc:
        raise MalaFirma(
            f"Esa e.firma es de {firma.rfc}, y lo que ya se bajó del SAT es de {ya_bajado}: elige la de esta empresa, o "
            "quita lo bajado si no es de ella."
        )
    suya = de_quien(copia) if copia else {"sabe": False}
    if suya["sabe"] and suya["rfc"] != firma.rfc:
        raise MalaFirma(
            f"Esa e.firma es de {firma.rfc}, y las facturas del cliente son de {suya['rfc']}: elige la de esta "
            "empresa."
        )
