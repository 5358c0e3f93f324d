// Lo que se queda sin nadie cuando una persona se va del despacho o cambia de papel: se dice antes, con quién lo toma.

import { queSeSupo } from '../../../auditorias/lista/comun/respaldo.ts';
import type { Papel } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

/** Las auditorías van por su nombre. */
export interface ASuCargo {
  firma: readonly string[];
  encargado: readonly string[];
  /** Cuya calidad revisa. */
  revisa: readonly string[];
  /** Sólo las lleva su compu. `respaldo` es lo último que se supo de él. */
  sola: readonly { nombre: string; respaldo: string }[];
  /** Las lleva su compu, y también la de alguien más. */
  conOtras: readonly string[];
  /** Cuántos papeles de la calidad del despacho. */
  calidad: number;
  /** Ésos los asigna quien lo lee, que es el titular. */
  asignas: boolean;
}

const SE_NOMBRAN = 3;
const SIN_NOMBRE = 'una auditoría';

export type Conocidas = readonly { huella: string; nombre: string }[];

/** El de cada auditoría; vacío si no se conoce. */
export const nombresDe = (huellas: unknown, conocidas: Conocidas): string[] =>
  textos(huellas).map(una => conocidas.find(({ huella }) => huella === una)?.nombre ?? '');

/** Las que sólo tiene una compu: cada año puede estar en otra. */
export const lasSolas = (dichas: unknown, conocidas: Conocidas, ahora: number): ASuCargo['sola'] =>
  registros(dichas).map(({ empresa, ejercicio, respaldo }) => {
    const [nombre = ''] = nombresDe([empresa], conocidas);
    return { nombre: nombre && `${nombre}, ${ejercicio}`, respaldo: queSeSupo(respaldo, ahora) };
  });

/** Null con una nube que todavía no lo dice. */
export function aSuCargo(
  dicho: unknown,
  conocidas: Conocidas,
  { asignas = false, ahora = Date.now() } = {},
): ASuCargo | null {
  if (!esRegistro(dicho)) return null;
  const nombres = (huellas: unknown) => nombresDe(huellas, conocidas);
  return {
    firma: nombres(dicho.firma),
    encargado: nombres(dicho.encargado),
    revisa: nombres(dicho.revisa),
    sola: dicho.solas
      ? lasSolas(dicho.solas, conocidas, ahora)
      : nombres(dicho.sola).map(nombre => ({ nombre, respaldo: '' })),
    conOtras: nombres(dicho.con_otras),
    calidad: textos(dicho.calidad).length,
    asignas,
  };
}

export function lasNombra(auditorias: readonly string[]): string {
  const conNombre = auditorias.filter(Boolean).slice(0, SE_NOMBRAN);
  if (conNombre.length === 0)
    return auditorias.length === 1 ? SIN_NOMBRE : `${auditorias.length} auditorías`;
  const demas = auditorias.length - conNombre.length;
  return enumerar([...conNombre.map(una => `“${una}”`), ...(demas > 0 ? [`${demas} más`] : [])]);
}

const cada = (
  auditorias: readonly string[],
  frase: (cuales: string, una: boolean) => string,
): string[] =>
  auditorias.length > 0 ? [frase(lasNombra(auditorias), auditorias.length === 1)] : [];

const yaNoFirma = (cuales: string, una: boolean) =>
  `Firma ${cuales}: en “Lo que espera de ti” se pide qué socio ${una ? 'la' : 'las'} firma ahora.`;
const yaNoLleva = (cuales: string, una: boolean) =>
  `Es su encargado en ${cuales}: se ${una ? 'queda' : 'quedan'} sin encargado hasta que se ponga a alguien en “Quién lleva cada auditoría”.`;

/** Las que sólo tiene una compu, juntas si de su respaldo se sabe lo mismo. */
export function soloAhi(
  auditorias: ASuCargo['sola'],
  frase: (cuales: string, una: boolean) => string,
): string[] {
  const juntas = new Map<string, string[]>();
  for (const { nombre, respaldo } of auditorias)
    juntas.set(respaldo, [...(juntas.get(respaldo) ?? []), nombre]);
  return [...juntas].flatMap(([respaldo, suyas]) =>
    [...cada(suyas, frase), respaldo].filter(Boolean),
  );
}

const LO_ASIGNAS = 'mientras no se lo asignes a alguien más, aquí abajo, respondes tú.';
const LO_ASIGNA_EL_TITULAR =
  'mientras no se lo asigne a alguien más, responde el titular de la cuenta, y se le avisa.';

/** Al quitarle el acceso. Vacío si nada se queda sin nadie. */
export function alIrse(suyo: ASuCargo): string {
  const { firma, revisa, encargado, sola, conOtras, calidad, asignas } = suyo;
  return [
    ...cada(firma, yaNoFirma),
    ...cada(
      revisa,
      cuales =>
        `Revisa la calidad de ${cuales}: a quien firma se le pide que escoja a alguien más.`,
    ),
    ...cada(encargado, yaNoLleva),
    ...soloAhi(
      sola,
      (cuales, una) =>
        `Sólo su compu lleva ${cuales}: para seguir${una ? 'la' : 'las'} en otra, se regresa su respaldo.`,
    ),
    ...cada(
      conOtras,
      cuales =>
        `Los papeles de ${cuales} que hizo en su compu y nadie ha aprobado se hacen otra vez en otra: apruébenlos antes.`,
    ),
    ...(calidad > 0
      ? [`Responde por la calidad del despacho: ${asignas ? LO_ASIGNAS : LO_ASIGNA_EL_TITULAR}`]
      : []),
  ].join(' ');
}

/** Al dejar ese papel por otro. */
export function alCambiarDePapel({ firma, encargado }: ASuCargo, antes: Papel | null): string {
  const [frase = ''] =
    antes === 'socio' ? cada(firma, yaNoFirma) : antes ? cada(encargado, yaNoLleva) : [];
  return frase;
}
