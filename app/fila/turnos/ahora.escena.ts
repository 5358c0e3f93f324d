// «Ahora» con de todo: lo que corre, lo que espera, lo que se cortó y lo que se dejó para después.

import { enHoja, pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { Corrida } from '../../cimientos/panel/comun/avance.ts';
import { paraElRenglon } from './comun/memoria/espera.ts';
import type { ScheduledRequestView } from './comun/programados/registro.ts';

const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();

const corrida = (papel: string, mas: Partial<Corrida>): Corrida => ({
  id: papel,
  papel,
  rubro: '510',
  ejercicio: '2026',
  estado: 'corriendo',
  inicio: hace(12),
  ...mas,
});

const CORRIDAS: Corrida[] = [
  corrida('Estimación para cuentas de cobro dudoso', {
    esfuerzo: 'max',
    motivo_esfuerzo: 'primera',
    revision: 'juez',
    motivo_revision: 'primera',
    ultima: { texto: 'Recalculando la estimación por antigüedad' },
  }),
  corrida('Valuación a costo promedio', {
    estado: 'en_fila',
    en_fila_desde: hace(6),
    espera_tipo: 'memoria',
    espera: 'espera memoria libre',
  }),
  corrida('Corte de entradas y salidas', {
    estado: 'en_fila',
    en_fila_desde: hace(2),
    espera_tipo: 'tope',
    espera: 'esperando su turno',
    volvio: { por: 'corte', cuando: hace(41) },
  }),
  corrida('Cobros posteriores al cierre', { sin_red: { desde: hace(3) } }),
  corrida('Arqueo de caja', { estado: 'interrumpida' }),
];

const PROGRAMADO: ScheduledRequestView = {
  id: 'p1',
  que: 'Instruir los 3 papeles por instruir',
  pedido: 'Instruye.',
  tras: null,
  cuando: Math.round(Date.now() / 1000) + 2 * 3600,
  trasPapel: null,
  trasEstado: null,
  vencido: false,
  de: null,
  quien: null,
  desde: null,
  motivo: 'a esa hora se renuevan tus 5 horas',
};

const VISOR = {
  corridas: CORRIDAS,
  memoriaFila: paraElRenglon([
    { nombre: 'Google Chrome', bytes: 0, tamano: '2.1 GB' },
    { nombre: 'Microsoft Excel', bytes: 0, tamano: '1.2 GB' },
  ]),
  programados: [PROGRAMADO],
};

/** Su corrección sólo cambia lo que encontró su revisión: no tarda lo que el papel entero. */
const CORRIGEN: Corrida[] = [
  corrida('Arqueo de caja', {
    corrige: { de: 'x' },
    esfuerzo: 'max',
    motivo_esfuerzo: 'primera',
    inicio: hace(1),
  }),
  corrida('Conciliación bancaria', {
    corrige: { de: 'y' },
    estado: 'en_fila',
    en_fila_desde: hace(1),
  }),
];

/** Entre el último renglón de la hoja y su orilla de abajo. */
const loQueSobra = ({ js }: Marco): Promise<number> =>
  js(() => {
    const [suya, ultima] = ['#ahora-hoja > .hoja', '#ahora-todos > :last-child'].map(
      cual => document.querySelector(cual)!.getBoundingClientRect().bottom,
    );
    return Math.round(suya! - ultima!);
  });

export const ahora = recorrido({ nombre: 'ahora' }, async marco => {
  const { js, dice, panel } = marco;
  await panel({ corridas: CORRIGEN });
  const corrigen = await js(() =>
    [...document.querySelectorAll('#ahora-filas > .ahora-fila')].map(fila =>
      fila.textContent!.replace(/\s+/g, ' ').trim(),
    ),
  );
  marco.crearDice('ah')(
    corrigen.some(
      fila =>
        fila.startsWith('Corrigiendo “Arqueo de caja”') &&
        fila.includes('sólo cambia lo que encontró su revisión') &&
        !/suele tardar|primera vez/.test(fila),
    ) && corrigen.some(fila => fila.startsWith('En fila la corrección de “Conciliación bancaria”')),
    `su corrección dice “Corrigiendo”, sin lo que tarda el papel completo: ${corrigen.join(' | ').slice(0, 300)}`,
  );
  await panel(VISOR);
  const tarjeta = await js(() => ({
    filas: document.querySelectorAll('#ahora-filas > *').length,
    ver: document.querySelector('#ahora-ver')!.textContent,
  }));
  dice(
    tarjeta.filas === 3 && /^Ver todos \([4-9]\)$/.test(tarjeta.ver!),
    `a la vista, lo primero; lo demás, en su hoja: ${tarjeta.filas} y “${tarjeta.ver}”`,
  );
  await enLasDos(marco, async sufijo => {
    // En la ventana de siempre, la tarjeta ya se ve en otras escenas.
    if (sufijo) {
      await js(() => document.querySelector('#tarjeta-ahora')!.scrollIntoView({ block: 'center' }));
      await pantalla(marco, 'm2-ahora-tres', 'Estimación para cuentas de cobro dudoso', sufijo);
    }
    await enHoja(marco, '#ahora-ver', 'ahora-hoja', async () => {
      const hoja = await js(() =>
        [...document.querySelectorAll('#ahora-todos > *')].map(una => una.textContent!),
      );
      dice(
        tarjeta.ver === `Ver todos (${hoja.length})` &&
          hoja.filter(una => /hace \d+ min/.test(una)).length >= 4,
        `la hoja los trae todos, con desde cuándo va cada uno: ${hoja.map(una => una.slice(0, 90)).join(' | ')}`,
      );
      const sobra = await loQueSobra(marco);
      dice(sobra <= 60, `es tan alta como lo que trae (le sobran ${sobra} px)`);
      await pantalla(marco, 'm2-ahora-todos', 'Lo que corre ahora', sufijo);
    });
  });
  await panel({ corridas: CORRIDAS.slice(0, 4) });
  await enHoja(marco, '#ahora-ver', 'ahora-hoja', async () => {
    const sobra = await loQueSobra(marco);
    dice(sobra >= 0 && sobra <= 60, `con cuatro, tampoco deja un hueco (le sobran ${sobra} px)`);
  });
});
