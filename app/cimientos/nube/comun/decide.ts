// Quién decide lo que alguien insistió sin fundamento: el socio que firma; lo de todos los días, también
// el encargado. Nadie más, y nadie sin su cuenta del despacho.

import { conMayuscula } from '../../texto/comun/fecha.ts';
import { plano } from '../../texto/comun/orden.ts';
import { puede, type QuienFirma } from './derechos.ts';
import { laFirmaba } from './palabras.ts';
import type { WhoAmI } from './registros.ts';

/** Si la persona de esta compu decide lo que espera al socio, y qué se le dice. */
export interface DecisionRight {
  puede: boolean;
  caso: 'sin_cuenta' | 'sin_nube' | 'sin_firma' | 'otro' | 'sin_papel' | 'puede';
  nota: string;
}

/** Quien no lo decide lo puede platicar: lo que sepa ayuda. */
const SI_SABES = 'Si sabes algo que ayude, platícalo.';
export const DEL_SOCIO = `Lo decide el socio que firma, desde su cuenta. ${SI_SABES}`;
export const DEL_ENCARGADO = `Lo decide el encargado de la auditoría. ${SI_SABES}`;

const SIGUE = 'Lo demás sigue.';

const EL_SOCIO =
  'Lo insistió alguien sin fundamento: no se aplica hasta que decidas tú, como el socio que firma esta ' +
  'auditoría. Se decide platicándolo: el asistente te enseña lo que pidió la persona, el aviso, la ' +
  'evidencia y la norma, y te pide tu argumento; luego lo confirmas aquí, con tu razón y tu cuenta. Lo de ' +
  'hechos (una cifra o un documento) no se autoriza sin prueba: se le pide al cliente o no se autoriza. ' +
  SIGUE;

/** `firmaba`: sin nadie que la firme hoy, quién lo hacía. */
export function puedeDecidir(
  yo: WhoAmI | null,
  firma: QuienFirma | null,
  firmaba?: string | null,
): DecisionRight {
  const no = (caso: DecisionRight['caso'], nota: string) => ({ puede: false, caso, nota });
  if (!yo)
    return no(
      'sin_cuenta',
      'Todavía no se comprueba tu cuenta del despacho en la nube (o no hay conexión): mientras, nadie lo ' +
        'autoriza desde aquí. Lo decide el socio que firma esta auditoría, desde su cuenta. ' +
        SIGUE,
    );
  if (yo.sinNube)
    return no(
      'sin_nube',
      'Se insistió sin fundamento, y desde una compu que no está conectada con un despacho nadie lo puede autorizar: ' +
        'retíralo, o platícalo con su fundamento. Si la firma un socio de tu despacho, lo decide él, desde su cuenta. ' +
        'Mientras, no se aplica ni se fecha el informe; lo demás sigue.',
    );
  if (!firma?.persona_id && firmaba)
    return no(
      'sin_firma',
      `Esta auditoría ${laFirmaba(firmaba)}: no se aplica hasta que se ponga quién la firma ahora, en “Lo que espera ` +
        `de ti”, y esa persona lo decida. ${SIGUE}`,
    );
  if (!firma?.persona_id)
    return no(
      'sin_firma',
      'Esta auditoría todavía no dice qué socio la firma, y sólo él lo autoriza: lo pone el encargado o un socio, ' +
        'en “Lo que espera de ti”. Mientras, no se aplica; lo demás sigue.',
    );
  const nombre = firma.nombre || 'el socio que firma esta auditoría';
  if (String(yo.personaId) !== String(firma.persona_id))
    return no(
      'otro',
      'Lo insistió alguien sin fundamento: no se aplica hasta que lo platique y lo decida el socio que ' +
        `firma esta auditoría${firma.nombre ? ` (${nombre})` : ''}, desde su cuenta. ${SIGUE}`,
    );
  if (!puede('autorizar', yo, ['firma']))
    return no(
      'sin_papel',
      `${conMayuscula(nombre)} firma esta auditoría, pero ya no tiene el papel de socio en el despacho: nadie lo puede ` +
        'autorizar hasta que el titular se lo devuelva (Tu cuenta › Personas del despacho) o se elija otro ' +
        'socio para firmarla.',
    );
  return { puede: true, caso: 'puede', nota: EL_SOCIO };
}

/** Si la auditoría no dice quién la lleva, cualquier encargado del despacho cuenta. */
export function esEncargado(yo: WhoAmI | null, encargados: readonly string[]): boolean {
  if (yo?.rol !== 'encargado' || !puede('autorizar_lo_diario', yo, ['encargado'])) return false;
  const nombres = encargados.map(plano).filter(Boolean);
  return nombres.length === 0 || nombres.includes(plano(yo.nombre));
}

const SIN_NADIE: readonly DecisionRight['caso'][] = ['sin_cuenta', 'sin_nube', 'sin_firma'];

/** Si decide ésta en particular; lo que no dice quién lo resuelve es del socio. */
export const decideEsta = (
  { puede, caso }: DecisionRight,
  soyEncargado: boolean,
  { resuelve }: { resuelve?: { quien?: string } | null },
): boolean =>
  puede || (soyEncargado && resuelve?.quien === 'encargado' && !SIN_NADIE.includes(caso));
