// La aplicación de verdad, con una auditoría abierta: cuánto tarda en pintar y cuánto gasta quieta.

import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as espera } from 'node:timers/promises';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { buscarNavegador } from '../../escritorio/navegador/buscar.mjs';
import { encender } from '../../escritorio/navegador/proceso.ts';
import { primeraVentana } from '../../escritorio/navegador/vivo.ts';
import { enMedio, type Medida } from '../medida.ts';
import { pantalla } from './pantalla.mjs';

const REPETIDAS = 5;

/** El mismo navegador, con los mismos ajustes, abriendo una página vacía. */
async function paginaVacia(perfil: string): Promise<number> {
  const desde = performance.now();
  const navegador = encender({
    programa: buscarNavegador()!,
    perfil,
    direccion: 'data:text/html,vacía',
    ancho: 1280,
    alto: 840,
    sinVentana: false,
  });
  const { protocolo, sesion } = (await primeraVentana(navegador))!;
  const expression =
    "new Promise(r => new PerformanceObserver(r).observe({ type: 'paint', buffered: true }))";
  // La ventana nace en blanco y luego va a su página: la pregunta se pierde en el cambio.
  const pintar = (): Promise<unknown> =>
    protocolo.pedir('Runtime.evaluate', { expression, awaitPromise: true }, sesion).catch(pintar);
  await pintar();
  const tardo = performance.now() - desde;
  await navegador.cerrar();
  return tardo;
}

function abrirAplicacion(
  datos: string,
  entorno: NodeJS.ProcessEnv,
): { hijo: ChildProcess; pinto: Promise<number> } {
  const desde = performance.now();
  const hijo = spawn(process.execPath, ['dist/programas/main.js'], {
    env: { ...process.env, ...entorno, VAREMO_DATOS: datos, NODE_DEBUG: 'varemo' },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const pinto = new Promise<number>(listo =>
    createInterface({ input: hijo.stderr! }).on('line', r => {
      if (r.includes('primer cuadro de index')) listo(performance.now() - desde);
    }),
  );
  return { hijo, pinto };
}

async function cerrar(hijo: ChildProcess) {
  const acabo = new Promise(r => hijo.once('exit', r));
  hijo.kill('SIGTERM');
  await Promise.race([acabo, espera(5000)]);
  hijo.kill('SIGKILL');
}

/** Segundos de procesador y MB de memoria de un proceso de Linux. */
function gasto(pid: number): { segundos: number; mb: number } {
  const datos = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]!.split(' ');
  const memoria = /VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'));
  return {
    segundos: (Number(datos[11]) + Number(datos[12])) / 100,
    mb: Number(memoria?.[1]) / 1024,
  };
}

export async function medir(): Promise<Medida[]> {
  const ahi = await pantalla();
  if (!ahi) {
    console.log('Sin pantalla (ni Xvfb) no se mide la ventana.');
    return [];
  }
  Object.assign(process.env, ahi.entorno);
  const casa = carpetaPasajera();
  try {
    const trabajo = join(casa, 'Comercializadora del Norte');
    mkdirSync(join(trabajo, '_control'), { recursive: true });
    writeFileSync(
      join(trabajo, '_control', 'alta.json'),
      JSON.stringify({ empresa: 'Comercializadora del Norte', ejercicios: { 2026: {} } }),
    );
    const datos = join(casa, 'datos');
    mkdirSync(datos);
    writeFileSync(
      join(datos, 'auditorias.json'),
      JSON.stringify({ actual: trabajo, recientes: [trabajo] }),
    );

    // La primera vez, los dos arman su perfil: no cuenta.
    await paginaVacia(join(casa, 'vacio'));
    const primera = abrirAplicacion(datos, ahi.entorno);
    await primera.pinto;
    await cerrar(primera.hijo);

    const vacias: number[] = [];
    const nuestras: number[] = [];
    for (let i = 0; i < REPETIDAS; i++) {
      vacias.push(await paginaVacia(join(casa, 'vacio')));
      const { hijo, pinto } = abrirAplicacion(datos, ahi.entorno);
      nuestras.push(await pinto);
      await cerrar(hijo);
    }
    const vacia = enMedio(vacias);

    const { hijo, pinto } = abrirAplicacion(datos, ahi.entorno);
    await pinto;
    // Las primeras tareas corren en el primer medio minuto.
    await espera(35_000);
    const antes = gasto(hijo.pid!);
    await espera(10_000);
    const despues = gasto(hijo.pid!);
    await cerrar(hijo);

    return [
      {
        nombre: `Del arranque al primer cuadro (página vacía: ${Math.round(vacia)} ms)`,
        valor: enMedio(nuestras),
        limite: vacia * 1.5,
        unidad: 'ms',
      },
      {
        nombre: 'En reposo, procesador',
        valor: (despues.segundos - antes.segundos) * 10,
        limite: 1,
        unidad: '% de un núcleo',
      },
      {
        nombre: 'En reposo, memoria del proceso principal',
        valor: despues.mb,
        limite: 120,
        unidad: 'MB',
      },
    ];
  } finally {
    ahi.apagar();
  }
}
