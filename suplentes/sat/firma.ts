// Comprobar lo firmado como lo haría el SAT, y una e.firma de prueba con que firmar.
import { execFileSync } from 'node:child_process';
import { createHash, createVerify, X509Certificate } from 'node:crypto';
import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';

/** El certificado con que se firmó `firmado`, o null si la firma no es de ese texto. */
export function quienFirmo(sobre: string, firmado: string): X509Certificate | null {
  const dato = (expresion: RegExp) => expresion.exec(sobre)?.[1] ?? '';
  const certificado = dato(/<(?:X509Certificate|o:BinarySecurityToken[^>]*)>([^<]+)</);
  const info = /<SignedInfo.*<\/SignedInfo>/s.exec(sobre)?.[0] ?? '';
  const huella = createHash('sha1').update(firmado).digest('base64');
  if (!certificado || dato(/<DigestValue>([^<]+)</) !== huella) return null;
  const suyo = new X509Certificate(Buffer.from(certificado, 'base64'));
  const firma = Buffer.from(dato(/<SignatureValue>([^<]+)</), 'base64');
  return createVerify('RSA-SHA1').update(info).verify(suyo.publicKey, firma) ? suyo : null;
}

export interface EFirma {
  cer: string;
  key: string;
  contrasena: string;
}

/** La de una empresa inventada: con ella sólo se entra al SAT suplente. */
export function hacerEFirma(carpeta: string, rfc: string, contrasena = 'girasoles'): EFirma {
  const [cer, key, clara] = [`${rfc}.cer`, `${rfc}.key`, `${rfc}.tmp`].map(n => join(carpeta, n));
  const suya = { cer: cer!, key: key!, contrasena };
  if (existsSync(suya.key)) return suya;
  mkdirSync(carpeta, { recursive: true });
  const openssl = (...args: string[]) => execFileSync('openssl', args, { stdio: 'ignore' });
  const quien = `/CN=De prueba/x500UniqueIdentifier=${rfc} \\/ XEXX010101000`;
  openssl(
    'req',
    '-x509',
    '-newkey',
    'rsa:2048',
    '-nodes',
    '-days',
    '900',
    '-subj',
    quien,
    '-keyout',
    clara!,
    '-outform',
    'DER',
    '-out',
    suya.cer,
  );
  openssl(
    'pkcs8',
    '-topk8',
    '-in',
    clara!,
    '-v2',
    'des3',
    '-passout',
    `pass:${contrasena}`,
    '-outform',
    'DER',
    '-out',
    suya.key,
  );
  rmSync(clara!);
  return suya;
}
