// El panel con una auditoría grande: 400 papeles, 3,000 corridas y 300 pendientes. Lo que ocupa el hilo de
// la página al cambiar algo, y el del proceso principal en una vuelta sin novedades.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { abrirTodo } from '../../app/casa/renderer/de-prueba.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import type { Avance, EstadoDePapel } from '../../app/cimientos/panel/comun/avance.ts';
import { panelDePrueba } from '../../app/cimientos/panel/principal/de-prueba.ts';
import type { Medida } from '../medida.ts';

/**
 * Measures the panel from both ends with the same made-up audit. In the page, a script injected at
 * opening leaves functions on window that hand data to recibirCambios and answer how long the
 * painting took; the test side calls them by name and keeps the times. In the main process, the
 * audit is written to disk and panel rounds run over it while nothing changes. The page part ends
 * and closes before the disk part starts, so neither weighs on the other.
 */
const PAPELES = 400;
const CORRIDAS = 3000;
const PENDIENTES = 300;
const RUBROS = 20;
const VUELTAS = 25;
const ESTADOS: readonly EstadoDePapel[] = [
  'pendiente',
  'espera',
  'por_instruir',
  'en_fila',
  'elaborando',
  'por_calificar',
  'por_corregir',
  'listo',
  'revisado',
];

/**
 * Builds a new object on each call. Papers are dealt out by remainder: each of the 20 rubros gets
 * 20, and paper 17 goes to rubro 17 with state 17 % 9 = 8, 'revisado'. The corrida names match the
 * ids that corrida gives to the first 400.
 */
const avance = (): Avance => ({
  preparacion: { estado: 'lista' },
  rubros: Array.from({ length: RUBROS }, (_, i) => ({ clave: String(i), nombre: `Rubro ${i}` })),
  papeles: Array.from({ length: PAPELES }, (_, i) => ({
    rubro: String(i % RUBROS),
    nombre: `Conciliación de la cuenta ${i}`,
    estado: ESTADOS[i % ESTADOS.length]!,
    corrida: `corrida-${i}`,
    nota: `Falta el estado de cuenta ${i % 60} del banco.`,
  })),
});

/**
 * Only runs 3, 403, 803 and so on up to 2803 are in the queue: 8 of 3,000, and one of the 50 sent
 * to the page. The day goes from 10 to 29, so it has two digits without padding.
 */
const corrida = (i: number) => ({
  id: `corrida-${i}`,
  ejercicio: '2026',
  estado: i % 400 === 3 ? 'en_fila' : 'terminada',
  inicio: `2026-10-${10 + (i % 20)}T10:00:00.000Z`,
});

/** Lo que el hilo de la página tarda en pintar, con su acomodo. `abiertas`, con las listas abiertas. */
async function enLaPagina(): Promise<Medida[]> {
  // The data travels as JSON literals inside the script. tarda reads scrollHeight before stopping
  // the clock because that forces the browser to do the layout right there; without it only the
  // DOM changes would count. Each function makes its copy before calling tarda, so cloning is not
  // timed and recibirCambios gets a fresh object instead of the base that is edited later.
  const pagina = await abrirTodo(
    {},
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     import { plegar } from './cimientos/piezas/renderer/pliegues/pliegues.ts';
     const corridas = ${JSON.stringify(Array.from({ length: 50 }, (_, i) => corrida(i)))};
     const base = ${JSON.stringify(avance())};
     const ESTADOS = ${JSON.stringify(ESTADOS)};
     const panel = (trabajo, avance) => ({ trabajo, ejercicio: '2026', sinLeer: [], corridas, avance });
     const tarda = f => { const t = performance.now(); f(); $('#visor').scrollHeight; return performance.now() - t; };
     let vuelta = 0;
     const copia = () => JSON.parse(JSON.stringify(base));
     window.abrirPanel = () => {
       recibirCambios(null);
       const nuevo = panel('/otra' + ++vuelta, copia());
       return tarda(() => recibirCambios(nuevo));
     };
     window.cambiaUno = () => {
       base.papeles[17].estado = ESTADOS[++vuelta % ESTADOS.length];
       const cambios = { trabajo: '/a', avance: copia() };
       return tarda(() => recibirCambios(cambios));
     };
     window.cambiaTodo = () => {
       vuelta++;
       for (const [i, p] of base.papeles.entries()) {
         p.estado = ESTADOS[(i + vuelta) % ESTADOS.length];
         p.nota = 'Falta el documento ' + ((i + vuelta) % 60) + '.';
       }
       const cambios = { trabajo: '/a', avance: copia() };
       return tarda(() => recibirCambios(cambios));
     };
     window.empezar = () => recibirCambios(panel('/a', copia()));
     window.abrirListas = () => {
       for (const s of document.querySelectorAll('.visor-secciones .plegable:not([hidden])')) plegar(s, true);
     };`,
  );
  try {
    // The name must be one of the functions the script left on window. Each call moves vuelta
    // forward, so every repetition brings a state different from the one before and there is
    // something to paint.
    const medir = async (que: string) => {
      const tiempos: number[] = [];
      for (let i = 0; i < VUELTAS; i++) tiempos.push(await pagina.ver<number>(`${que}()`));
      // La más rápida: a las demás las atrasa lo que la compu haga aparte.
      return Math.min(...tiempos);
    };
    // La primera vez, con la página recién cargada.
    const abrir = await pagina.ver<number>('abrirPanel()');
    // The changes are addressed to '/a', but abrirPanel left '/otra1' showing, so '/a' has to be
    // loaded first. The lists are opened afterwards because abrirListas only finds sections
    // already in the document.
    await pagina.ver('empezar()');
    await pagina.ver('abrirListas()');
    // One after the other, since both edit the same base and the same vuelta.
    const [uno, todo] = [await medir('cambiaUno'), await medir('cambiaTodo')];
    return [
      {
        nombre: 'Pintar el panel de una auditoría que se abre',
        valor: abrir,
        limite: 150,
        unidad: 'ms',
      },
      {
        nombre: 'Cambia un papel, con todas las listas abiertas',
        valor: uno,
        limite: 16,
        unidad: 'ms',
      },
      {
        nombre: 'Cambian todos, con todas las listas abiertas',
        valor: todo,
        limite: 50,
        unidad: 'ms',
      },
    ];
  } finally {
    await pagina.cerrar();
  }
}

/** Cuánto ocupa el hilo del proceso principal una vuelta en la que nada cambió. */
async function sinNovedades(): Promise<Medida> {
  const trabajo = carpetaPasajera();
  const control = join(trabajo, '_control');
  const escribir = (nombre: string, dato: unknown) =>
    writeFileSync(join(control, nombre), JSON.stringify(dato));
  // Creates _control along the way, so it must come before the first escribir.
  mkdirSync(join(control, 'corridas'), { recursive: true });
  escribir('alta.json', { empresa: 'Grande', ejercicios: { 2026: {} } });
  escribir('avance.json', { version: 1, ejercicios: { 2026: avance() } });
  escribir('pendientes.json', {
    pendientes: Array.from({ length: PENDIENTES }, (_, i) => ({
      id: `P${i}`,
      titulo: `Duda ${i}`,
    })),
  });
  for (let i = 0; i < CORRIDAS; i++) {
    mkdirSync(join(control, 'corridas', `corrida-${i}`));
    escribir(join('corridas', `corrida-${i}`, 'estado.json'), corrida(i));
  }
  const panel = panelDePrueba(() => trabajo);
  // Three rounds go unmeasured, so that the first look at the 3,000 runs does not count as a round
  // without news.
  for (let i = 0; i < 3; i++) await panel.vuelta();
  const ocupado: number[] = [];
  for (let i = 0; i < VUELTAS; i++) {
    // The second reading, given this one, answers only the difference, and active leaves out the
    // time the loop sat idle: a round of 40 ms with 37 of waiting counts as 3.
    const antes = performance.eventLoopUtilization();
    await panel.vuelta();
    ocupado.push(performance.eventLoopUtilization(antes).active);
  }
  return {
    nombre: `Una vuelta del panel sin novedades, con ${CORRIDAS} corridas`,
    valor: Math.min(...ocupado),
    limite: 5,
    unidad: 'ms',
  };
}

export const medir = async (): Promise<Medida[]> => [...(await enLaPagina()), await sinNovedades()];
