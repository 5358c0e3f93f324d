// «Cómo trabaja cada papel»: por qué uno tarda más que otro, cómo va hoy cada uno, lo que llevó y, en
// «Ahora», el porqué de los que corren.

import { TABLERO } from '../../../photo/ejemplo_tablero.ts';
import { conElChatDe } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import type { Corrida as DePapel } from '../../cimientos/panel/comun/avance.ts';
import { vecesDe } from '../turnos/comun/plan/planes.ts';
import { duracionDe } from './comun/duracion.ts';
import { vistaTablero } from './comun/vista.ts';

const PARTES = {
  '': '#trabaja-explica summary',
  '-papeles': '#trabaja-papeles .sub-boton',
  '-costo': '#trabaja-costo .sub-boton',
};

const DURACION = duracionDe([
  { clave: 'visita_preliminar', fecha: '2026-10-19' },
  { clave: 'informe', fecha: '2027-03-31' },
]);
const VISTA = vistaTablero(TABLERO, DURACION, null);

const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();
const corre = (papel: string, minutos: number, mas: Partial<DePapel>): DePapel => ({
  id: papel,
  papel,
  rubro: '500',
  ejercicio: '2026',
  estado: 'corriendo',
  inicio: hace(minutos),
  ...mas,
});

const GASTA = [
  ['Un papel a fondo, sin el asistente revisor', 'unos 3 %', 'unos 1 %'],
  ['Un papel normal, sin el asistente revisor', 'unos 2 %', 'unos 0.5 %'],
  ['El asistente revisor, aparte, por cada papel que revisa', 'unos 3 %', 'unos 1 %'],
  ['El asistente redactor, sólo con un instructivo nuevo', 'unos 5.5 %', 'unos 1.75 %'],
];
const CABEN = [
  ['unos 30', 'unos 120', 'unos 510', 'unos 2,700'],
  ['unos 25', 'unos 80', 'unos 340', 'unos 1,800'],
  ['unos 15', 'unos 50', 'unos 210', 'unos 1,100'],
  ['unos 7', 'unos 20', 'unos 85', 'unos 460'],
];
const TERMINOS = [
  'va a fondo',
  'va normal',
  'instructivo',
  'asistente revisor',
  'sorteo',
  'papel firme',
  'asistente redactor',
  'prueba desde cero',
];
/** Cada plan, como lo elige la persona: lo que dice cada tabla y de dónde sale. */
const PLANES = [
  {
    elegido: 'max_20x',
    foto: 'zz-como-trabaja-sin-5-horas',
    como: 'sin 5 horas',
    titulos: [
      ['', 'De tu límite de la semana'],
      ['', 'A la semana', 'Al mes', 'En esta auditoría'],
    ],
    gasta: ['unos 1 %'],
    caben: ['unos 120'],
    suyo: ['Ultra (el tuyo)', 'no la trae', 'unos 80'],
    dice: ['plan Ultra de Claude (antes se llamaba Max 20x)'],
  },
  {
    elegido: 'max_5x',
    foto: 'zz-como-trabaja-con-5-horas',
    como: 'con 5 horas',
    titulos: [
      ['', 'De tu límite de 5 horas', 'De tu límite de la semana'],
      ['', 'Cada 5 horas', 'A la semana', 'Al mes', 'En esta auditoría'],
    ],
    gasta: ['unos 12 %', 'unos 2 %'],
    caben: ['unos 8', 'unos 60'],
    suyo: ['Max (el tuyo)', 'unos 6', 'unos 35'],
    dice: [
      'Usar a fondo una ventana de 5 horas gasta unos 13 a 17 %',
      'que trae 5 veces lo de Pro a la semana (Ultra trae 10 veces lo de Pro; ',
      ', leído el 31 de octubre de 2026)',
    ],
  },
] as const;

/** Como lo nombran los programas, no la gente. */
const INTERNAS = ['agente juez', 'corrida en frío', 'esfuerzo máximo', 'esfuerzo medio', 'el juez'];

const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

export const tablero = recorrido({ nombre: 'tablero', etiqueta: 'tiempos' }, async marco => {
  const { js, dice, panel, clicEn, revisa, foto } = marco;
  await panel({ tablero: VISTA });
  await clicEn('#lista-trabaja .plegable-boton');
  const partes = await js(() =>
    [...document.querySelectorAll('#lista-trabaja .sub-boton')]
      .filter(uno => uno.checkVisibility())
      .map(uno => ({
        dice: uno.textContent!.replace(/\s+/g, ' ').trim(),
        cuenta: uno.querySelector('.cuenta')?.textContent ?? '',
        cerrada: uno.ariaExpanded === 'false',
      })),
  );
  dice(
    partes.length > 0 && partes.every(({ cuenta, cerrada }) => cuenta && cerrada),
    `cada parte empieza cerrada y dice cuántos trae: ${partes.map(una => una.dice).join(', ')}`,
  );
  await js(() => document.querySelector('#lista-trabaja')!.scrollIntoView({ block: 'start' }));
  await js(() => document.querySelector<HTMLElement>('#trabaja-explica summary')!.click());
  const suTexto = (await marco.lee('#lista-trabaja'))?.texto.toLowerCase() ?? '';
  await js(() => document.querySelector<HTMLElement>('#trabaja-explica summary')!.click());
  const internas = INTERNAS.filter(una => suTexto.includes(una));
  marco.crearDice('v')(
    ['a fondo', 'asistente revisor'].every(una => suTexto.includes(una)) && internas.length === 0,
    `con los nombres de todos los días (de los de adentro: ${internas.join(', ') || 'ninguno'})`,
  );
  await revisa('«Cómo trabaja cada papel», con sus partes cerradas');
  await foto('m2-trabaja-cerrado');
  await clicEn(PARTES['']);
  await clicEn(PARTES['-papeles']);
  const visto = await js(() => {
    const textos = (donde: ParentNode, que: string) =>
      [...donde.querySelectorAll(que)].map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
    const explica = document.querySelector('#trabaja-explica')!;
    const deTablas = (que: string) =>
      [...explica.querySelectorAll('table')].map(una =>
        [...una.querySelectorAll(que)].map(fila => textos(fila, 'th, td')),
      );
    const fila = (papel: string) =>
      [...document.querySelectorAll('#trabaja-lista > .fila-lista')].find(
        una => una.querySelector('.nombre-papel')?.textContent === papel,
      ) ?? document.createElement('div');
    const visor = document.querySelector('.visor')!;
    return {
      pregunta: textos(explica, 'summary')[0]!.replace(/[¿?]/g, ''),
      parrafos: textos(explica, '.como-cuerpo > .nota:not(.chica)'),
      filas: deTablas('tbody tr'),
      titulos: deTablas('thead tr').flat(),
      notas: textos(explica, '.nota-tabla'),
      terminos: textos(explica, '.termino').map(uno => uno.toLowerCase()),
      bancos: [...textos(fila('Revisión de bancos'), '.hoy-papel, .detalle-trabaja')],
      confirmaciones: textos(fila('Confirmaciones de clientes'), '.nota-papel')[0],
      cobranza: textos(fila('Cobranza posterior'), '.chip')[0],
      todo: [explica.textContent, ...textos(document, '.hoy-papel, .detalle-trabaja')].join(' '),
      sobra: visor.scrollWidth - visor.clientWidth,
    };
  });
  dice(
    visto.pregunta === 'Por qué un papel tarda más que otro' &&
      visto.parrafos.length === 2 &&
      visto.parrafos[0]!.startsWith('Si un papel tarda más que otro, no es que la app falle'),
    `arriba de la sección, plegada como pregunta, la explicación de por qué tardan distinto: ¿${visto.pregunta}? (${visto.parrafos.length} párrafos)`,
  );
  dice(
    igual(visto.filas[0], GASTA),
    `cuánto gasta cada agente, en porcentaje, cada renglón uno solo: ${JSON.stringify(visto.filas[0])}`,
  );
  dice(
    igual(visto.titulos, [
      ['', 'De tu límite de 5 horas', 'De tu límite de la semana'],
      ['', 'Cada 5 horas', 'A la semana', 'Al mes', 'En esta auditoría'],
      ['', 'Cada 5 horas', 'A la semana'],
    ]) &&
      visto.notas[0]?.startsWith('Cada renglón es un solo asistente: no se suman') &&
      visto.notas[0]?.includes('sólo ahí se suman los tres'),
    `los porcentajes son de tu límite de 5 horas y de la semana, y debajo: cada renglón es uno solo (${JSON.stringify(visto.titulos)} ${visto.notas[0]})`,
  );
  dice(
    igual(
      visto.filas[1]?.map(([, ...cuantos]) => cuantos),
      CABEN,
    ) &&
      visto.notas[1]?.startsWith('Al mes, lo de la semana × 4.3') &&
      visto.notas[1]?.includes(
        '× 23 semanas: de su visita preliminar (19 de octubre de 2026) a la fecha del informe (31 de marzo de 2027), según su calendario',
      ),
    `y cuántos caben cada 5 horas, a la semana, al mes (× 4.3) y en esta auditoría (de su calendario): ${JSON.stringify(visto.filas[1])} · ${visto.notas[1]}`,
  );
  dice(
    visto.todo.includes('plan Ultra de Claude') &&
      visto.todo.includes('Con el plan Max caben más o menos la mitad a la semana') &&
      !/dólar|US\$|\$\s?\d|—/.test(visto.todo),
    'dice de dónde salen las cifras (Ultra; con Max, la mitad a la semana), sin dinero y sin rayas largas',
  );
  const faltan = TERMINOS.filter(uno => !visto.terminos.some(suyo => suyo.includes(uno)));
  dice(
    faltan.length === 0,
    `las palabras del glosario, con su globo (faltan: ${faltan.join(', ')})`,
  );
  dice(
    igual(visto.bancos.slice(0, 2), [
      'Hoy va normal; el asistente revisor, uno de cada diez por sorteo.',
      'Tarda unos 8 min normal y unos 25 a fondo.',
    ]),
    `cada papel dice cómo va hoy y cuánto tarda: ${visto.bancos.join(' ')}`,
  );
  dice(
    visto.confirmaciones ===
      'Su última corrida normal falló: así sigue hasta que una pase sin falla.' &&
      visto.cobranza === 'Siempre a fondo',
    `y por qué (${visto.confirmaciones}; el de riesgo significativo dice «${visto.cobranza}»)`,
  );
  dice(visto.sobra <= 0, `el visor no se pasa a lo ancho (sobra ${visto.sobra}px)`);
  await clicEn(PARTES['-papeles']);
  await clicEn(PARTES['']);

  await clicEn(PARTES['']);
  for (const { elegido, foto: nombre, como, titulos, gasta, caben, suyo, dice: frases } of PLANES) {
    const plan = vecesDe({ detectado: 'max', elegido });
    await panel({ tablero: vistaTablero(TABLERO, DURACION, plan) });
    const suyas = await js(() => {
      const explica = document.querySelector('#trabaja-explica')!;
      const tablas = [...explica.querySelectorAll('table')].map(una =>
        [...una.rows].map(fila => [...fila.cells].map(celda => celda.textContent!.trim())),
      );
      explica
        .querySelector('.tabla-trabaja')!
        .scrollIntoView({ block: 'start', behavior: 'instant' });
      return { tablas, texto: explica.textContent!.replace(/\s+/g, ' ') };
    });
    const [deGasta, deCaben, planes] = suyas.tablas;
    // La de todos los planes sí nombra las 5 horas: las traen otros.
    const sinNombrarlas = !suyas.tablas.slice(0, 2).flat(2).join().includes('5 horas');
    dice(
      igual([deGasta![0], deCaben![0]], titulos) &&
        igual(deGasta![1]!.slice(1), gasta) &&
        igual(deCaben![1]!.slice(1, 1 + caben.length), caben) &&
        planes!.some(fila => igual(fila, suyo)) &&
        sinNombrarlas === (elegido === 'max_20x') &&
        frases.every(frase => suyas.texto.includes(frase)),
      `con el plan ${plan!.nombre}, ${como}: ${JSON.stringify([deGasta!.slice(0, 2), deCaben!.slice(0, 2), planes])}`,
    );
    await revisa(`«Cómo trabaja cada papel», ${como}`);
    await foto(nombre);
  }
  await conElChatDe(marco, 380, async () => {
    const tablas = await js(() =>
      [...document.querySelectorAll('#trabaja-explica .tabla-trabaja')].map(caja => {
        const celdas = [...caja.querySelectorAll<HTMLElement>('tbody tr > :first-child')];
        const alto = Number.parseFloat(getComputedStyle(celdas[0]!).lineHeight);
        return {
          renglones: Math.max(
            ...celdas.map(una => Math.round(una.getBoundingClientRect().height / alto - 0.4)),
          ),
          sobra: caja.scrollWidth - caja.clientWidth,
        };
      }),
    );
    marco.crearDice('v')(
      tablas.length > 0 && tablas.every(({ renglones, sobra }) => renglones <= 3 && sobra <= 1),
      `con el panel angosto, lo que dice cada renglón cabe en tres y nada se sale ${JSON.stringify(tablas)}`,
    );
  });
  await clicEn(PARTES['']);
  await panel({ tablero: VISTA });

  await enLasDos(marco, async sufijo => {
    for (const [nombre, boton] of Object.entries(PARTES)) {
      await clicEn(boton);
      await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), boton);
      await revisa(`«Cómo trabaja cada papel»${nombre}${sufijo}`);
      await foto(`como-trabaja${nombre}${sufijo}`);
      await clicEn(boton);
    }
  });

  await clicEn(PARTES['-papeles']);
  const queda = await js(() => {
    window.cerrarTodo();
    const abiertos = document.querySelectorAll(
      '#visor :is(.plegable-boton, .sub-boton)[aria-expanded="true"]',
    );
    const cajas = ['.tarjeta-avance', '.tarjeta-ahora', '#lista-trabaja', '#trabaja-lista > *'];
    return {
      abiertos: abiertos.length,
      sinContorno: [...cajas, '.redactar-caja', '.burbuja.suya', '.preparar-tarjeta'].filter(
        cual =>
          !getComputedStyle(document.querySelector(cual)!).boxShadow.includes(
            '0px 0px 0px 1px inset',
          ),
      ),
    };
  });
  dice(
    queda.abiertos === 0 && queda.sinContorno.length === 0,
    `al cerrar todo no queda ni una parte abierta, y cada caja tiene su contorno delgado ${JSON.stringify(queda)}`,
  );

  const CORREN = [
    corre('Arqueo de caja', 12, {
      esfuerzo: 'max',
      revision: 'juez',
      motivo_esfuerzo: 'primera',
      motivo_revision: 'primera',
    }),
    corre('Revisión de bancos', 5, {
      esfuerzo: 'medium',
      revision: 'programa',
      motivo_esfuerzo: 'probado',
      motivo_revision: 'sin_sorteo',
    }),
  ];
  await panel({ tablero: VISTA, corridas: CORREN });
  const [arqueo, bancos] = await js(() =>
    ['Arqueo de caja', 'Revisión de bancos'].map(papel => {
      const fila = [...document.querySelectorAll('#ahora-filas > .ahora-fila')].find(una =>
        una.querySelector('.ahora-titulo')?.textContent?.includes(papel),
      );
      const lee = (que: string) =>
        fila?.querySelector(que)?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
      const terminos = fila?.querySelectorAll('.ahora-porque .termino').length;
      return { porque: lee('.ahora-porque'), detalle: lee('.ahora-detalle'), terminos };
    }),
  );
  dice(
    arqueo!.porque ===
      'Va a fondo y con el asistente revisor: es su primera vez con esta empresa, tarda más.' &&
      arqueo!.terminos === 2,
    `en “Ahora”, el porqué del que va en máximo: ${arqueo!.porque}`,
  );
  dice(
    bancos!.porque === 'Va normal: ya está probado con esta empresa, tarda menos.' &&
      bancos!.detalle.endsWith('empezó hace 5 min · suele tardar unos 8 min'),
    `y el del que va en medio, con lo que suele tardar: ${bancos!.porque} (${bancos!.detalle})`,
  );
  await js(() => document.querySelector('#tarjeta-ahora')!.scrollIntoView({ behavior: 'instant' }));
  await foto('ahora-porque');
});
