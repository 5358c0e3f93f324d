// Cómo se dice cada mejora: en la hoja de su papel y en la lista del equipo.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import type { Comentario } from './leer.ts';
import type { Mejora } from './panel.ts';

interface Estado extends Pill {
  nota?: string;
}

const EN_SU_PAPEL: Readonly<Record<string, Estado>> = {
  papel: { tono: 'ok', texto: 'Se corrigió el papel' },
  plantilla: { tono: 'ok', texto: 'Se cambió su plantilla' },
  empresa: { texto: 'Va a la ficha de la empresa', nota: 'Con el visto bueno de una persona.' },
  instructivo: { texto: 'Va al instructivo', nota: 'Se prueba antes de usarse.' },
  no_aplica: { tono: 'warn', texto: 'No se hace' },
  instructivo_paso: {
    tono: 'ok',
    texto: 'Ya está en el instructivo',
    nota: 'Pasó su prueba desde cero.',
  },
  instructivo_no_paso: { tono: 'warn', texto: 'No pasó su prueba desde cero' },
  al_socio: {
    tono: 'warn',
    texto: 'Se le propone al socio',
    nota: 'Al socio que firma: no entra solo.',
  },
  deshecho: { texto: 'Se deshizo' },
};

/** En qué quedó lo que alguien pidió para un papel, con su nota. */
export function comoQuedo({ resultado }: Comentario): { pastilla: Pill; nota: string } {
  if (!resultado) return { pastilla: { texto: 'Por revisar' }, nota: 'Lo ve el asistente.' };
  const { nota, ...pastilla }: Estado = EN_SU_PAPEL[resultado.estado] ?? {
    texto: resultado.estado,
  };
  return { pastilla, nota: [resultado.nota, nota].filter(Boolean).join(' ') };
}

export const COMO_LLEGO: Readonly<Record<Mejora['via'], string>> = {
  mejorado: 'lo mejoró a mano',
  ya: 'lo pidió ya',
  rutina: 'lo pidió para la rutina',
  revision: 'encontró qué arreglar para que no vuelva a suceder',
};

const DE_DONDE = {
  instructivo: 'Del instructivo',
  regla: 'Una regla general',
  las_dos: 'Del instructivo y una regla general',
} as const;

/** Cómo va, qué tanto pesa, de dónde salió y a dónde fue, sin decir dos veces lo mismo. */
export function pastillasDe(mejora: Mejora): Pill[] {
  const { estado, tono, nivel, causa, reglaEstado, destinos, forma, cambios } = mejora;
  const que = mejora.deWord ? 'párrafo' : 'celda';
  const yaLoDice = /instructivo/i.test(estado);
  const dice = (texto: string) => !(yaLoDice && /instructivo/i.test(texto));
  return [
    { texto: estado, tono },
    ...(nivel ? [{ texto: nivel }] : []),
    ...(causa && !(yaLoDice && causa === 'instructivo') ? [{ texto: DE_DONDE[causa] }] : []),
    ...(reglaEstado ? [{ texto: reglaEstado.texto, tono: reglaEstado.tono }] : []),
    ...destinos.filter(dice).map(texto => ({ texto })),
    ...(forma ? [{ texto: 'Cambió la forma', tono: 'azul' }] : []),
    ...(cambios === null
      ? []
      : [{ texto: cambios === 1 ? `1 ${que} cambió` : `${cambios} ${que}s cambiaron` }]),
  ];
}

/** El tono de la cuenta de la sección. */
export const tonoDeTodas = (mejoras: readonly Mejora[], tapados: number): 'azul' | 'ok' | 'warn' =>
  tapados > 0
    ? 'warn'
    : mejoras.some(({ tono }) => tono === 'azul' || tono === 'warn')
      ? 'azul'
      : 'ok';
