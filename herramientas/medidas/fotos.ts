// Lo que cuesta que la aplicación se fotografíe y se revise.
import { join } from 'node:path';
import { abrirTodo } from '../../app/casa/renderer/de-prueba.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { ARMADO } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { crearFoto } from '../../photo/foto.ts';
import { ORDEN } from '../../photo/orden.ts';
import { crearJs } from '../../photo/pagina.ts';
import { repartir } from '../../photo/repartir.ts';
import { enMedio, type Medida } from '../medida.ts';

/**
 * Compares a complete photo of the app with the bare window capture, and times a batch of scenes.
 * Both medians come from the same open window, one after the other, so they share the same page
 * and the same computer. After them repartir gets the built program and the names of the first
 * ESCENAS entries of ORDEN, while that window is still open.
 */
const VECES = 15;
/** Cuánto tardan todas lo dice `npm run fotos`. */
const ESCENAS = 8;

/**
 * Runs the task one at a time, so no run slows another, and lets enMedio pick from the 15
 * durations.
 */
async function mediana(tarea: () => Promise<unknown>): Promise<number> {
  const tiempos: number[] = [];
  for (let vez = 0; vez < VECES; vez++) {
    const desde = performance.now();
    await tarea();
    tiempos.push(performance.now() - desde);
  }
  return enMedio(tiempos);
}

export async function medir(): Promise<Medida[]> {
  const carpeta = carpetaPasajera();
  const { ventana, cerrar } = await abrirTodo({}, `import '../photo/pagina/iniciar.ts';`);
  try {
    const foto = crearFoto({
      ventana,
      js: crearJs(ventana),
      archivo: nombre => join(carpeta, `${nombre}.png`),
      enWindows: false,
      alEsperar() {},
      alTomar() {},
    });
    // This is the divisor: a capture of 40 ms and a complete photo of 100 ms give 2.5, within the
    // limit of 3, however fast the computer is.
    const captura = await mediana(() => ventana.foto());
    const completa = await mediana(() => foto('medida'));

    // Read again while the result is built, once repartir has finished: 30,000 ms become 30 s.
    const desde = performance.now();
    await repartir({
      programa: join(ARMADO, 'programas', 'main.js'),
      carpeta,
      escenas: ORDEN.slice(0, ESCENAS).map(({ nombre }) => nombre),
    });
    return [
      {
        nombre: 'Una foto con todo revisado, contra la pura captura',
        valor: completa / captura,
        limite: 3,
        unidad: 'veces',
      },
      {
        nombre: `${ESCENAS} escenas, de día y de noche`,
        valor: (performance.now() - desde) / 1000,
        limite: 60,
        unidad: 's',
      },
    ];
  } finally {
    // Also runs when a photo or a scene fails, so the window does not stay open.
    await cerrar();
  }
}
