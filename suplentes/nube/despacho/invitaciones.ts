// Las invitaciones: cada una sirve una vez, vence a los siete días y une una compu a este despacho. Aquí queda sólo la
// huella de su código; la llave del despacho va junto a él, pero nunca llega a la nube.
import { randomBytes } from 'node:crypto';
import { PREFIJO_INVITACION } from '../../../app/cimientos/nube/comun/invitacion.ts';
import { PREFIJO_CREDENCIAL } from '../../../app/cimientos/nube/principal/config.ts';
import { diaEnMexico } from '../calidad/comun.ts';
import { type Despacho, huellaDeSecreto, type Persona } from '../datos.ts';
import { avisarle } from '../distancia/avisos.ts';
import { DIA, esCifrado, fechaDe, type Pedido, rechazar } from '../pedido.ts';

declare module '../datos.ts' {
  interface Despacho {
    invitaciones: Record<string, Invitacion>;
  }
}

const DURA = 7 * DIA;

export interface Invitacion {
  de: string;
  /** Quién la hizo, y en qué compu. */
  por?: string;
  en?: string;
  /** En milisegundos. */
  vence: number;
  /** Algo que sólo se abre con la llave del despacho: así sabe quien entra si la trae completa. */
  muestra?: string;
  usada?: string;
  /** El intento que la usó y la huella del acceso que se le dio. */
  dio?: { envio: string | null; acceso: string };
  /** Se hizo otra, o se canceló. */
  cancelada?: true;
}

const vigente = ({ usada, cancelada }: Invitacion) => !usada && !cancelada;

export const laPendiente = ({ invitaciones }: Despacho, persona: Persona): Invitacion | undefined =>
  Object.values(invitaciones).find(una => una.de === persona.id && vigente(una));

export function cancelar(despacho: Despacho, persona: Persona): void {
  const pendiente = laPendiente(despacho, persona);
  if (pendiente) pendiente.cancelada = true;
}

/** Las que hizo quien ya no entra: con una de ellas volvería, hasta con el nombre de otra persona. */
export function cancelarLasQueHizo(
  { invitaciones }: Despacho,
  quien: { por: string } | { en: string },
) {
  for (const una of Object.values(invitaciones))
    if (vigente(una) && ('por' in quien ? una.por === quien.por : una.en === quien.en))
      una.cancelada = true;
}

/** La única vez que se ve su código. */
export function invitar(
  { despacho, cuerpo, ahora, compu, persona: { id: por } }: Pedido,
  persona: Persona,
) {
  cancelar(despacho, persona);
  const codigo = PREFIJO_INVITACION + randomBytes(21).toString('base64url');
  const vence = ahora + DURA;
  const muestra = esCifrado(cuerpo.muestra) ? { muestra: cuerpo.muestra } : {};
  despacho.invitaciones[huellaDeSecreto(codigo)] = {
    de: persona.id,
    por,
    ...(compu && { en: compu }),
    vence,
    ...muestra,
  };
  return { id: persona.id, vence: diaEnMexico(vence), invitacion: codigo };
}

/** Un acceso nuevo para una compu de esa persona. */
export function darAcceso({ accesos }: Despacho, persona: Pick<Persona, 'id'>): string {
  const acceso = PREFIJO_CREDENCIAL + randomBytes(24).toString('base64url');
  accesos[huellaDeSecreto(acceso)] = { de: persona.id };
  return acceso;
}

/** Es el mismo intento, que se quedó sin respuesta: nadie ha entrado con el acceso que se le mandó. */
function sePerdio({ accesos, compus }: Despacho, { dio }: Invitacion, envio: string | null) {
  if (!dio || !envio || dio.envio !== envio || accesos[dio.acceso]?.quitado) return false;
  return !Object.values(compus).some(({ acceso }) => acceso === dio.acceso);
}

/** La cambia por un acceso. Quien la trae todavía no tiene ninguno. */
export function entrar({ despacho, cuerpo, envio, ahora }: Omit<Pedido, 'persona'>) {
  const codigo = String(cuerpo.invitacion ?? '');
  const huella = huellaDeSecreto(codigo);
  const suya = Object.hasOwn(despacho.invitaciones, huella) && despacho.invitaciones[huella];
  const persona = suya && despacho.personas.find(({ id }) => id === suya.de);
  if (!persona)
    return rechazar(403, 'Esa invitación no es de ningún despacho: cópiala como te la mandaron.');
  const pideOtra = 'pídele otra a quien te invitó.';
  const otraVez = sePerdio(despacho, suya, envio);
  if (suya.usada && !otraVez)
    return rechazar(403, `Esa invitación ya se usó el ${suya.usada}: ${pideOtra}`);
  // Quien la hizo pudo perder su acceso, o ya no administrar la cuenta.
  if (suya.cancelada)
    return rechazar(
      403,
      'Esa invitación ya no sirve: pídele otra a quien administra la cuenta de tu despacho.',
    );
  if (suya.vence <= ahora)
    return rechazar(403, `Esa invitación venció el ${diaEnMexico(suya.vence)}: ${pideOtra}`);
  suya.usada = diaEnMexico(ahora);
  delete persona.porVolver;
  if (otraVez) delete despacho.accesos[suya.dio!.acceso];
  const acceso = darAcceso(despacho, persona);
  Object.assign(despacho.accesos[huellaDeSecreto(acceso)]!, {
    desde: fechaDe(ahora),
    ...(suya.por && { invito: suya.por }),
  });
  // A esa persona se le dice en sus otras compus y en su celular: si no fue ella, ahí la saca.
  avisarle({ despacho, ahora }, persona.id);
  suya.dio = { envio, acceso: huellaDeSecreto(acceso) };
  const { muestra } = suya;
  return { acceso, despacho: despacho.nombre, nombre: persona.nombre, ...(muestra && { muestra }) };
}
