// Los pendientes en las palabras con que se ven: en qué van, cuándo vencen y qué son todos juntos.

import { esperaRespuesta } from '../../../agenda/teespera/comun/teespera.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { type CorreSola, quienAplica } from '../../../cimientos/preguntas/comun/acciones/frases.ts';
import {
  conMayuscula,
  deIso,
  diasEntre,
  fechaCorta,
} from '../../../cimientos/texto/comun/fecha.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { aQuienDecide } from '../../correcciones/comun/quien.ts';
import type { DeOtro } from './corregir.ts';
import type { Pendiente, Pendientes, Vence } from './panel.ts';
import { claveVence, type PorPeso, type Repetido } from './peso.ts';

const PRONTO = 7;
const uno = (n: number, singular: string, plural: string) => (n === 1 ? singular : plural);

/** «vence el 16 de octubre, antes de la visita final», y con qué urgencia. */
export function textoVence({ fecha, por }: Vence, hoy = new Date()): Pastilla {
  const dia = fecha ? deIso(fecha) : null;
  if (!dia) return { texto: por, tono: 'warn' };
  const faltan = diasEntre(hoy, dia);
  const cuando = `${faltan < 0 ? 'venció' : 'vence'} el ${fechaCorta(dia, hoy)}`;
  return {
    texto: por ? `${cuando}, ${por}` : cuando,
    tono: faltan < 0 ? 'rojo' : faltan <= PRONTO ? 'warn' : '',
  };
}

const enMayuscula = ({ texto, tono }: Pastilla): Pastilla => ({ texto: conMayuscula(texto), tono });

interface ComoSeLee {
  /** Lo que ya se dijo una vez para casi todos. */
  repetido?: Repetido | undefined;
  /** Quien lo lee es el socio que firma. */
  firma?: boolean;
  /** La rutina corre a su hora. Si no, lo contestado espera a que alguien pida “Revisar lo nuevo”. */
  sola?: CorreSola;
  /** La respuesta es de quien lo lee. */
  suya?: boolean;
  /** Lo que se insistió sin fundamento. */
  decide?: LoDecide;
}

/** Quien lo lee; nadie, en una compu sin despacho; u otra persona. */
export type LoDecide = 'yo' | 'nadie' | 'otro';

function enQueVa(p: Pendiente, { sola, suya, decide }: ComoSeLee): Pastilla | null {
  const quien = sola === true ? 'la rutina' : quienAplica(sola);
  const { apartado, aporto, aviso, contestada, espera, insistio } = p;
  if (aviso) return { texto: `Ojo: el asistente ${suya ? 'te ' : ''}dejó un aviso`, tono: 'warn' };
  if (espera === 'prueba') return { texto: 'Espera la prueba del cliente', tono: 'warn' };
  if (espera) {
    const dicho = {
      yo: 'Lo decides tú',
      nadie: 'No se aplica',
      otro: `Espera ${aQuienDecide(espera)}`,
    };
    const insistieron = insistio.quien ? `${insistio.quien} insistió` : 'se insistió';
    return { texto: `${dicho[decide ?? 'otro']}: ${insistieron} sin fundamento`, tono: 'warn' };
  }
  if (!contestada)
    return aporto && { texto: `Con información nueva: ${quien} la revisa`, tono: '' };
  if (contestada.aplicada) return { texto: 'Ya se usa la corregida', tono: 'ok' };
  if (apartado && contestada.eleccion === 'asi')
    return { texto: `No se usa: ${quien} pide otra copia`, tono: 'ok' };
  const hace = contestada.eleccion === 'asi' || contestada.fundamento ? 'aplica' : 'revisa';
  return { texto: `Contestada: ${quien} la ${hace}`, tono: 'ok' };
}

export function pastillasDe(
  p: Pendiente,
  { repetido, firma = false, sola = true, suya = true, decide = 'otro' }: ComoSeLee = {},
): Pastilla[] {
  const n = p.detenidos.length;
  const chips: (Pastilla | null | false)[] = [
    p.detiene &&
      !p.contestada && {
        texto: n > 0 ? `Detiene ${n} ${uno(n, 'papel', 'papeles')}` : 'Detiene trabajo',
        tono: 'warn',
      },
    p.prioritario && { texto: 'Prioritario', tono: 'azul' },
    p.delSocio &&
      !p.contestada && {
        texto: firma ? 'Lo decides tú: firmas esta auditoría' : 'Lo decide el socio que firma',
        tono: 'warn',
      },
    enQueVa(p, { sola, suya, decide }),
    p.delPrograma
      ? { texto: 'Del programa de trabajo', tono: '' }
      : p.sinPapel && !p.deUnaPlantilla && { texto: 'Sin su papel en el avance', tono: '' },
    ...p.corrige.map(
      (papel): Pastilla => ({
        texto: `Con ${suya ? 'tu' : 'la'} respuesta se corrige “${papel}”`,
        tono: 'warn',
      }),
    ),
    p.vence !== null &&
      claveVence(p.vence) !== claveVence(repetido?.vence ?? null) &&
      enMayuscula(textoVence(p.vence)),
  ];
  return chips.filter(chip => chip !== null && chip !== false);
}

/** Con el legajo cerrado ya nada vence, se aplica ni detiene a nadie. */
export const pastillasYaCerrado = ({ contestada }: Pendiente): Pastilla[] =>
  contestada ? [{ texto: 'Contestada', tono: '' }] : [];

export const ASI_QUEDARON =
  'Los que siguen abiertos con el legajo ya cerrado: para contestar alguno, antes se abre un cambio.';
/** Lo lee también quien la lleva. */
export const YA_SE_CERRO = 'El legajo ya se cerró: para contestarlo, antes se abre un cambio.';

/** Al pie de su hoja: qué hace cada botón. */
export function comoSeContesta(conAsi: boolean, deOtro: string | null, sola: CorreSola): string {
  const aplica = `${quienAplica(sola)} aplica lo que`;
  if (conAsi)
    return `“Así” acepta lo que recomienda el asistente. Para otra cosa, platícalo: ${aplica} se decida.`;
  if (deOtro) return `${deOtro.replace(/\.$/, '')}: ${aplica} él decida.`;
  return `Para contestarlo o cambiar lo que se contestó, platícalo: ${aplica} se decida.`;
}

/** Lo que casi todos tienen igual. */
export function pastillasRepetidas({ vence, sinCuanto }: Repetido, total: number): Pastilla[] {
  const chips: Pastilla[] = [];
  if (vence) {
    const { texto, tono } = textoVence(vence);
    chips.push({ texto: `${vence.n} de ${total}: ${texto}`, tono });
  }
  if (sinCuanto) chips.push({ texto: `${sinCuanto} de ${total}: falta saber cuánto`, tono: '' });
  return chips;
}

/** La cuenta de la sección dice lo mismo que «Lo que espera de ti», o por qué no. */
export function cuentaPendientes(
  abiertas: readonly Pendiente[],
  yaSeDecidio: (p: Pendiente) => boolean,
  deOtro: DeOtro,
) {
  const esperan = abiertas.filter(p => esperaRespuesta(p) && !yaSeDecidio(p));
  const ya = abiertas.length - esperan.length;
  // Si ninguno le toca a quien lo lee, allá no hay con qué comparar.
  const algunoLeToca = esperan.some(p => !deOtro(p));
  const de = (quien: ReturnType<DeOtro>) => {
    const n = algunoLeToca ? esperan.filter(p => deOtro(p) === quien).length : 0;
    return n > 0 && `${n} del ${quien}`;
  };
  const partes = [
    ya > 0 && `${ya} ya ${uno(ya, 'contestado', 'contestados')}`,
    de('encargado'),
    de('socio'),
  ].filter(parte => parte !== false);
  return {
    texto: abiertas.length,
    tono: esperan.length > 0 ? ('warn' as const) : ('' as const),
    detalle: partes.join(' · ') || null,
  };
}

const SON_PREGUNTAS = 'No son errores probados: son preguntas, cada una con su fundamento.';

/** Si son muchos, los que pesan menos esperan en su rubro; a veces todos. */
export function queSon({ abiertas, vara }: Pendientes, { primero, porRubro }: PorPeso): string {
  if (abiertas.length === 0) return '';
  if (primero.length === 0)
    return `${SON_PREGUNTAS} Están por rubro: de ninguna se sabe que detenga el trabajo ni que pase la materialidad.`;
  const detienen = abiertas.some(p => p.detiene) ? 'las que detienen el trabajo y ' : '';
  const luego =
    porRubro.length > 0 ? ' Si prefieres verlas desde su rubro, hasta abajo están todas.' : '';
  return `${SON_PREGUNTAS} Primero van ${detienen}las que pasan la materialidad${vara ? `: ${vara}` : ''}.${luego}`;
}

/** El que cerró el asistente, con su porqué. */
export const seCerro = ({ id, titulo, con }: Pendientes['cerradas'][number]): string =>
  `${id}, “${titulo}” (${sinPunto(con)})`;

/** De qué papel o tema es, y de qué rubro. */
export const dondeVa = ({ papel, tema, rubro }: Pendiente, nombre: (rubro: string) => string) =>
  [papel || tema, rubro && nombre(rubro)].filter(Boolean).join(' · ');

/** Los que no son de ningún papel: salen junto a los de su rubro, o aparte si su rubro no está en el avance. */
export function sinSuPapel(abiertas: readonly Pendiente[], claves: readonly string[]) {
  const sueltos = abiertas.filter(p => p.sinPapel && !p.delPrograma);
  const planas = new Set(claves.map(plano));
  return {
    de: (clave: string) => sueltos.filter(({ rubro }) => rubro && plano(rubro) === plano(clave)),
    sinRubro: sueltos.filter(({ rubro }) => !planas.has(plano(rubro))),
  };
}

/** Dónde más salen los que no son de un papel; vacío si no hay. En una copia no está el botón del programa de trabajo. */
export function sonSueltos(abiertas: readonly Pendiente[], enUnaCopia = false): string {
  const sueltos = abiertas.filter(p => p.sinPapel && (p.rubro || (p.delPrograma && !enUnaCopia)));
  const n = sueltos.length;
  const cuantos = n === 1 ? 'Uno no es' : `${n} no son`;
  const losDemas = enUnaCopia ? '' : '; los del programa de trabajo, en su botón de arriba';
  return n === 0
    ? ''
    : `${cuantos} de un papel en particular: también ${n === 1 ? 'sale' : 'salen'} en su rubro y al aprobar los papeles de ese rubro${losDemas}.`;
}
