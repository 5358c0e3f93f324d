// Entrar con el código que enseña la compu: la invitación va a la nube, y con el secreto se abren aquí las llaves.

import { ahoraEnTexto } from '../marco/reloj.ts';
import { soltarAvisos } from './avisos.ts';
import { abrirPieza, deHex, llavesDe, llavesDelCodigo } from './cifrado.ts';
import { type Emparejado, poner } from './guardado.ts';
import { pedir } from './pedir.ts';

const NO_ES = 'Ese no es un código de Varemo: cópialo otra vez en tu compu.';
const SIN_BLOQUEO =
  'Este celular no tiene bloqueo, o no lo dejó usar. Ponle uno en su configuración y vuelve a intentar.';
const PACIENCIA = 120_000;

/** La invitación y el secreto, vengan solos o al final de una dirección. */
export const codigoEn = (texto: string): [invitacion: string, secreto: string] | null => {
  const [, invitacion, secreto] = /(?:^|#)([\w-]{20,40})\.([\w-]{20,40})$/.exec(texto.trim()) ?? [];
  return invitacion && secreto ? [invitacion, secreto] : null;
};

const alAzar = () => crypto.getRandomValues(new Uint8Array(32));

/** Con la cara, la huella o el código de este celular: la página nunca los ve. */
async function crearBloqueo(): Promise<ArrayBuffer> {
  const algoritmos = [-7, -257].map(alg => ({ type: 'public-key' as const, alg }));
  const creado = await navigator.credentials
    .create({
      publicKey: {
        challenge: alAzar(),
        rp: { name: 'Varemo' },
        pubKeyCredParams: algoritmos,
        user: { id: alAzar(), name: 'Varemo', displayName: 'Varemo' },
        authenticatorSelection: {
          authenticatorAttachment: 'platform',
          userVerification: 'required',
          residentKey: 'discouraged',
        },
        timeout: PACIENCIA,
      },
    })
    .catch(() => null);
  if (!creado) throw new Error(SIN_BLOQUEO);
  return (creado as PublicKeyCredential).rawId;
}

const CON_BLOQUEO = 4;

/** Falla si la persona no lo abrió. */
export async function abrirBloqueo(id: ArrayBuffer): Promise<void> {
  const abierto = await navigator.credentials
    .get({
      publicKey: {
        challenge: alAzar(),
        userVerification: 'required',
        timeout: PACIENCIA,
        allowCredentials: [{ type: 'public-key', id, transports: ['internal'] }],
      },
    })
    .catch(() => null);
  const dicho = (abierto as PublicKeyCredential | null)?.response as
    | AuthenticatorAssertionResponse
    | undefined;
  // El byte que sigue a la huella de la página dice si de verdad se pidió el bloqueo.
  const banderas = dicho && new Uint8Array(dicho.authenticatorData)[32];
  if (!banderas || !(banderas & CON_BLOQUEO)) throw new Error('No se abrió. Inténtalo otra vez.');
}

function queAparato(): string {
  const conocido = /iPhone|iPad|Android/.exec(navigator.userAgent)?.[0];
  return conocido === 'Android' ? 'Celular Android' : (conocido ?? 'Celular');
}

export async function emparejar(codigo: string): Promise<Emparejado> {
  const suyo = codigoEn(codigo);
  if (!suyo) throw new Error(NO_ES);
  const [invitacion, secreto] = suyo;
  // Antes que nada: el código sirve una sola vez, y sin bloqueo no hay con qué cerrar.
  const bloqueo = await crearBloqueo();
  const aparato = queAparato();
  const dicho = await pedir(null, 'POST', '/v1/celulares/entrar', { invitacion, aparato });
  const epoca = Number(dicho.epoca);
  const delCodigo = await llavesDelCodigo(secreto, epoca);
  const espera = { t: 'llaves', e: epoca } as const;
  const abiertas = await abrirPieza(delCodigo, String(dicho.llaves), espera);
  const bases = JSON.parse(new TextDecoder().decode(abiertas)) as Record<string, string>;
  const de = (uso: string) => llavesDe(deHex(bases[uso] ?? ''));
  const emparejado: Emparejado = {
    id: String(dicho.id),
    acceso: String(dicho.acceso),
    bloqueo,
    llaves: {
      vista: await de('vista'),
      decision: await de('decision'),
      conteo: await de('conteo'),
    },
    yo: {
      persona: { id: String(dicho.persona), nombre: String(dicho.nombre) },
      despacho: String(dicho.despacho ?? ''),
      aparato,
      alta: ahoraEnTexto(),
      epoca,
    },
  };
  await poner('emparejado', 'yo', emparejado);
  await soltarAvisos().catch(() => {});
  // Que el navegador no lo borre para hacer lugar: si no quiere, sigue igual.
  await navigator.storage?.persist?.().catch(() => false);
  return emparejado;
}
