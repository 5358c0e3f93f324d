// Nada se pierde cuando se corta, y lo que gasta cada cosa se sabe antes de pedirla: un papel, una tanda, la preparación
// y el paso al que van las 5 horas.

import { PANEL, recienDadaDeAlta } from '../../../photo/ejemplo_panel.ts';
import { TABLERO } from '../../../photo/ejemplo_tablero.ts';
import { limiteDeEjemplo } from '../../../photo/limite.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { mientrasNoEstabas } from '../../agenda/mientras/comun/partes.ts';
import type { Corrida, Papel } from '../../cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import { vistaTablero } from '../tablero/comun/vista.ts';
import { paraElPanel, programadoDe } from './comun/programados/registro.ts';
import { conMuestra, ritmo } from './comun/ritmo.ts';

const MINUTO = 60_000;
const AHORA = Date.now();
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);
const hace = (minutos: number) => new Date(AHORA - minutos * MINUTO).toISOString();

const PAUSADO =
  'Se pausó en orden: gastaba más del doble de lo que suele gastar este papel (pudo atorarse repitiendo lo mismo). Revisa su avance y vuelve a pedirlo si hace falta.';
const PAPELES: Papel[] = (
  [
    ['500', 'Revisión de bancos', 'listo', 'bancos'],
    ['500', 'Arqueo de caja', 'en_fila', 'arqueo-2'],
    ['500', 'Conciliaciones bancarias', 'pendiente', 'conciliaciones', PAUSADO],
    ['1500', 'Confirmaciones de clientes', 'por_instruir'],
    ['1500', 'Estimación de cuentas incobrables', 'por_instruir'],
    ['2000', 'Confirmaciones de proveedores', 'por_instruir'],
    ['2000', 'Pasivos no registrados', 'pendiente'],
  ] satisfies [string, string, Papel['estado'], string?, string?][]
).map(([rubro, nombre, estado, corrida, nota]) => ({
  rubro,
  nombre,
  estado,
  ...(corrida && { corrida }),
  ...(nota && { nota }),
}));

const VOLVIO: Corrida = {
  id: 'arqueo-2',
  rubro: '500',
  papel: 'Arqueo de caja',
  estado: 'en_fila',
  inicio: hace(3),
  en_fila_desde: hace(3),
  espera: 'esperando su turno',
  espera_tipo: 'turno',
  volvio: { por: 'corte', cuando: hace(41), de: 'arqueo-1' },
};

const GASTO = {
  max: { semanal: { pct: 1, corridas: 3 }, cinco: { pct: 6, corridas: 3 } },
  medium: { semanal: { pct: 0.5, corridas: 3 }, cinco: { pct: 3, corridas: 3 } },
};
const [BANCOS, ...DEMAS] = TABLERO.papeles;
const MEDIDO = {
  ...TABLERO,
  consumo: GASTO,
  papeles: [
    { ...BANCOS!, gasto: GASTO },
    ...DEMAS,
    { ...BANCOS!, rubro: '2000', papel: 'Pasivos no registrados', gasto: GASTO },
  ],
};

const PROGRAMADO = programadoDe({
  id: 'instruir',
  trabajo: PANEL.trabajo,
  que: 'Instruir los 3 papeles por instruir',
  pedido: 'Instruye los 3 papeles por instruir, primero los de la visita más cercana.',
  cuando: Math.round(AHORA / 1000) + 127 * 60,
  motivo: 'a esa hora se renuevan tus 5 horas',
})!;

const CORTADA: Partial<VisorRecord> = {
  avance: {
    rubros: [
      { clave: '500', nombre: 'Efectivo en caja y bancos' },
      { clave: '1500', nombre: 'Cuentas por cobrar' },
      { clave: '2000', nombre: 'Proveedores' },
    ],
    papeles: PAPELES,
    preparacion: { estado: 'lista' },
  },
  corridas: [VOLVIO],
  programados: [paraElPanel(PROGRAMADO, null, AHORA)],
  tablero: vistaTablero(MEDIDO, null, null),
  preguntas: [],
  calificarPedidas: [],
};

const SEMANA = AHORA + 72 * 60 * MINUTO;
const acabo = (id: string, papel: string, minutos: number, mas: Partial<Corrida>): Corrida => ({
  id,
  papel,
  rubro: '500',
  estado: 'detenida',
  fin: hace(minutos),
  ...mas,
});
const NUEVE_HORAS = mientrasNoEstabas({
  ausencia: { desde: AHORA - 540 * MINUTO, hasta: AHORA, semana: { pct: 34, hasta: SEMANA } },
  horas: 9,
  corridas: [
    acabo('bancos', 'Revisión de bancos', 420, { estado: 'terminada' }),
    acabo('arqueo-1', 'Arqueo de caja', 41, { siguio_en: 'arqueo-2', corte: true }),
    acabo('conciliaciones', 'Conciliaciones bancarias', 180, { vigilante: { paro: true } }),
  ],
  papeles: PAPELES,
  semana: { pct: 41, hasta: SEMANA },
})!;
const FICHA = 'Quitó 2 renglones vacíos de la ficha.';
const EXCEL = 'Volvió a revisar 2 archivos de Excel que la versión anterior creyó con contraseña.';

async function nadaSePierde(marco: Marco): Promise<void> {
  const { js, dice, panel, clicEn, lee, revisa, foto } = marco;
  const FILAS = '#ahora-filas > .ahora-fila';
  await js(() => document.querySelector('#tarjeta-ahora')!.scrollIntoView({ block: 'center' }));
  const [volvio, programado] = [
    await lee(`${FILAS}:first-child`),
    await lee(`${FILAS}:last-child`),
  ];
  dice(
    /^Volvió a la fila “Arqueo de caja” Se cortó de golpe hace \d+ min y volvió a su lugar: arranca solo/.test(
      volvio?.texto ?? '',
    ),
    `en «Ahora», lo que se cortó de golpe volvió solo a su lugar (${volvio?.texto})`,
  );
  dice(
    programado?.texto.startsWith('Programado “Instruir los 3 papeles por instruir”') &&
      programado.texto.includes('a esa hora se renuevan tus 5 horas · lo dejó el asistente') &&
      igual(programado.botones, [
        ['Hacerlo ya', ''],
        ['Quitar', 'quita'],
      ]),
    `y lo programado, con su hora y sus botones (${programado?.texto})`,
  );
  await revisa('«Ahora», con lo que volvió a la fila y lo programado');
  await foto('q2-ahora');
  await clicEn(`${FILAS}:last-child .boton-vidrio:not(.platicar-tarjeta)`);
  const pregunta = await lee(`${FILAS} .pregunta-quita`);
  dice(
    pregunta?.texto.includes('ahora, sin esperar la hora') && pregunta.texto.includes('gasta'),
    `«Hacerlo ya» dice que no espera la hora y lo que gasta (${pregunta?.texto})`,
  );
  await foto('q2-programado-ya');
  await clicEn(`${FILAS} .pregunta-quita .boton-texto`);

  const mientras = async (suyo: VisorRecord['mientras']) => {
    await panel({ ...CORTADA, mientras: suyo });
    await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
    return lee('#mientras');
  };
  const volver = await mientras({ ...NUEVE_HORAS, hechos: [FICHA] });
  dice(
    volver?.seVe &&
      [
        '1 se cortó de golpe y volvió solo a la fila',
        'se pausó porque gastaba',
        FICHA,
        'Se gastó: 7 puntos de tu semana de Claude (de 34 % a 41 %)',
      ].every(texto => volver.texto.includes(texto)),
    `al volver, lo que se cortó y siguió solo, lo que se pausó y lo que se arregló (${volver?.texto})`,
  );
  await revisa('«Mientras no estabas», con lo que se cortó');
  await foto('q2-mientras');
  const alDia = await mientras({
    horas: null,
    partes: [],
    gasto: null,
    hechos: [EXCEL],
  });
  dice(
    alDia?.seVe && alDia.texto.includes('Varemo se puso al día') && alDia.texto.includes(EXCEL),
    `lo que Varemo arregló solo se dice aunque nadie se haya ido (${alDia?.texto})`,
  );
  await foto('q2-limpieza');
  await panel(CORTADA);
}

async function unPapel({ js, dice, clicEn, lee, foto }: Marco): Promise<void> {
  const enSuRubro = async (clave: string, papel: string) => {
    await clicEn(`[data-rubro="${clave}"] > .rubro`);
    await js(() => document.querySelector('#papeles')!.scrollIntoView({ block: 'center' }));
    return js(
      cual =>
        [...document.querySelectorAll('#papeles .papel')]
          .find(una => una.querySelector('.nombre-papel')?.textContent === cual)
          ?.textContent?.replace(/\s+/g, ' ') ?? '',
      papel,
    );
  };
  await clicEn('#visor-rubros .plegable-boton');
  const hacer = await enSuRubro('2000', 'Pasivos no registrados');
  dice(
    hacer.includes('Unos 8 min · unos 0.5 % de tu semana'),
    `junto a «Hacer», lo que tarda y gasta, medido en esta compu (${hacer})`,
  );
  await foto('q2-hacer-gasto');
  const pausado = await enSuRubro('500', 'Conciliaciones bancarias');
  dice(
    pausado.includes('gastaba más del doble') && pausado.includes('vuelve a pedirlo'),
    `el que se pausó dice por qué y qué hacer (${pausado})`,
  );
  await foto('q2-vigilante');
  await clicEn('#visor-rubros .plegable-boton');

  await clicEn('#lista-trabaja .plegable-boton');
  await clicEn('#trabaja-papeles .sub-boton');
  await js(() => document.querySelector('#trabaja-papeles')!.scrollIntoView({ block: 'start' }));
  const bancos = (await lee('#trabaja-lista > .fila-lista'))?.texto;
  dice(
    bancos?.includes('A fondo: unos 25 min · unos 1 % de tu semana') &&
      bancos.includes('Normal: unos 8 min · unos 0.5 % de tu semana'),
    `y en «Cada papel», lo que lleva a fondo y normal (${bancos})`,
  );
  await foto('q2-tablero-esfuerzo');
  await clicEn('#lista-trabaja .plegable-boton');
}

/** Las 5 horas, con tres muestras de la última. */
function aEsteRitmo(): string {
  const hasta = AHORA + 160 * MINUTO;
  const muestras = (
    [
      [50, 44],
      [25, 52],
      [0, 61],
    ] as const
  ).reduce(
    (antes, [minutos, pct]) => conMuestra(antes, { pct, hasta }, AHORA - minutos * MINUTO),
    [] as ReturnType<typeof conMuestra>,
  );
  return ritmo(muestras, { pct: 61, hasta }, AHORA)!.texto!;
}

async function siCabe(marco: Marco): Promise<void> {
  const { js, dice, panel, clicEn, lee, revisa, foto } = marco;
  const limite = { ...limiteDeEjemplo(62, 61), ritmo: aEsteRitmo() };
  await js(suyo => window.pintarLimites(suyo), limite);
  await clicEn('#lista-instruir .plegable-boton');
  await clicEn('#instruir-todos button');
  const PREGUNTA = '#lista-instruir .pregunta-quita';
  const pregunta = await lee(PREGUNTA);
  dice(
    pregunta?.texto.includes('Varemo puede usar') &&
      /\bcabe\b/.test(pregunta.texto) &&
      pregunta.texto.includes('Son 3 papeles por instruir'),
    `antes de una tanda grande, si cabe en lo que queda (${pregunta?.texto})`,
  );
  await revisa('una tanda grande, con si cabe');
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), PREGUNTA);
  await foto('q2-tanda-cabe');
  await clicEn(`${PREGUNTA} .boton-texto`);

  await clicEn('#limites-boton');
  await js(() => document.querySelector('#limites-lateral')!.scrollIntoView({ block: 'center' }));
  const paso = await lee('#limite-ritmo');
  dice(
    paso?.seVe &&
      paso.texto.startsWith('A este ritmo, tus 5 horas') &&
      paso.texto.includes('se renuevan'),
    `abierto, el límite dice a qué paso van las 5 horas (${paso?.texto})`,
  );
  await foto('q2-a-este-ritmo');
  await clicEn('#limites-boton');

  await panel({
    ...recienDadaDeAlta({ estado: 'pendiente' }),
    prepGasto: { pct: 15, corridas: 1 },
  });
  const lleva = await lee('#preparar-lleva');
  dice(
    lleva?.texto ===
      'Preparar se lleva unos 15 % de tu semana (lo medido en esta compu); Varemo puede usar 28 % más (el último 10 % es para ti).',
    `y antes de preparar una auditoría, lo que se lleva (${lleva?.texto})`,
  );
  await revisa('«Preparar la auditoría», con lo que se lleva');
  await foto('q2-preparar');
}

export const gasto = recorrido({ nombre: 'gasto', etiqueta: 'q2' }, async marco => {
  await marco.panel(CORTADA);
  await marco.parte('nada se pierde', () => nadaSePierde(marco));
  await marco.parte('lo de un papel', () => unPapel(marco));
  await marco.parte('si cabe', () => siCabe(marco));
});
