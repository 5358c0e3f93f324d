// La aplicación de verdad, con una auditoría abierta: cuánto tarda en pintar y cuánto gasta quieta.

import { type ChildProcess, spawn } from 'node:child_process';
import {
  chmodSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as espera } from 'node:timers/promises';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { ARMADO, RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { buscarPython } from '../../app/cimientos/programas/principal/paquetes.mjs';
import { buscarNavegador } from '../../escritorio/navegador/buscar.mjs';
import { encender } from '../../escritorio/navegador/proceso.ts';
import type { Datos } from '../../escritorio/navegador/protocolo.ts';
import { primeraVentana } from '../../escritorio/navegador/vivo.ts';
import { LLAVE } from '../../plugin/de-prueba.ts';
import { auditoriaDeAnos } from '../auditoria_de_anos.ts';
import { enMedio, type Medida } from '../medida.ts';
import { pantalla } from './pantalla.mjs';

const REPETIDAS = 5;
/** Los segundos que se mira quieta: lo de cada minuto cuenta. */
const REPOSO = 120;
/** Al abrir hace sus primeros encargos, y a los cinco minutos su respaldo; después ya sólo queda estar abierta. */
const ASIENTA = 345;

/** En su primera vuelta de cada hora lee todo otra vez: en un rato tan corto contaría por treinta. */
async function lejosDeLaHora(): Promise<void> {
  const HORA = 3_600_000;
  const VUELTA = 150_000;
  const desdeAntes = (Date.now() + REPOSO * 1000) % HORA;
  const tope = REPOSO * 1000 + VUELTA;
  if (desdeAntes < tope) await espera(tope - desdeAntes);
}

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
  const expression = `new Promise(r => new PerformanceObserver(vistos =>
    r(performance.now() - vistos.getEntries()[0].startTime)).observe({ type: 'paint', buffered: true }))`;
  const pregunta = { expression, awaitPromise: true, returnByValue: true };
  // La ventana nace en blanco y luego va a su página: la pregunta se pierde en el cambio.
  const pintar = (): Promise<Datos> =>
    protocolo.pedir('Runtime.evaluate', pregunta, sesion).catch(pintar);
  const hace: number = (await pintar()).result.value;
  const tardo = performance.now() - desde - hace;
  await navegador.cerrar();
  return tardo;
}

type Armar = () => Promise<{ path: string; contents: string | Uint8Array }[]>;

/** La carpeta de la aplicación como la tiene un despacho: sin lo de quien la hace, que la parte en más archivos. */
async function instalar(casa: string, armar: Armar): Promise<string> {
  const suya = join(casa, 'instalada');
  for (const { path, contents } of await armar()) {
    const lugar = join(suya, relative(RAIZ, path));
    mkdirSync(dirname(lugar), { recursive: true });
    writeFileSync(lugar, contents);
  }
  for (const que of ['package.json', 'plugin']) symlinkSync(join(RAIZ, que), join(suya, que));
  return suya;
}

function abrirAplicacion(
  cwd: string,
  datos: string,
  entorno: NodeJS.ProcessEnv,
): { hijo: ChildProcess; pinto: Promise<number> } {
  const desde = performance.now();
  const hijo = spawn(process.execPath, ['dist/programas/main.js'], {
    cwd,
    env: { ...process.env, ...entorno, VAREMO_DATOS: datos, NODE_DEBUG: 'varemo' },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const pinto = new Promise<number>(listo =>
    createInterface({ input: hijo.stderr! }).on('line', r => {
      const hace = /primer cuadro de index.* hace (-?\d+) ms/.exec(r)?.[1];
      if (hace) listo(performance.now() - desde - Number(hace));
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

interface Proceso {
  padre: number;
  /** Segundos de procesador, con los de los que abrió y ya acabaron. */
  segundos: number;
  mb: number;
  esNavegador: boolean;
}

/** Los de esta compu, que es Linux. */
function procesos(): Map<number, Proceso> {
  const hay = new Map<number, Proceso>();
  for (const pid of readdirSync('/proc').filter(uno => /^\d+$/.test(uno)))
    try {
      const [datos, estado, orden] = ['stat', 'status', 'cmdline'].map(que =>
        readFileSync(`/proc/${pid}/${que}`, 'utf8'),
      );
      const campos = datos!.slice(datos!.lastIndexOf(')') + 2).split(' ');
      const tiempos = campos.slice(11, 15).reduce((suma, uno) => suma + Number(uno), 0);
      hay.set(Number(pid), {
        padre: Number(campos[1]),
        segundos: tiempos / 100,
        mb: Number(/VmRSS:\s+(\d+)/.exec(estado!)?.[1] ?? 0) / 1024,
        esNavegador: /chrom|msedge/i.test(orden!),
      });
    } catch {
      // Acabó mientras se miraba.
    }
  return hay;
}

/** Lo que van gastando la aplicación y lo que abrió, y aparte su ventana, que es un navegador. */
function gasto(pid: number): { segundos: number; ventana: number; mb: number } {
  const hay = procesos();
  const suma = { segundos: 0, ventana: 0, mb: hay.get(pid)!.mb };
  const contar = (uno: number, enVentana: boolean) => {
    const { segundos, esNavegador } = hay.get(uno)!;
    const esVentana = enVentana || esNavegador;
    suma[esVentana ? 'ventana' : 'segundos'] += segundos;
    for (const [otro, { padre }] of hay) if (padre === uno) contar(otro, esVentana);
  };
  contar(pid, false);
  return suma;
}

/** Una auditoría de cinco años, en una compu que ya hizo sus primeros pasos y tiene a su asistente. */
function compuConSuAuditoria(casa: string): { datos: string; entorno: NodeJS.ProcessEnv } {
  const datos = join(casa, 'datos');
  const llaves = join(datos, 'llaves', 'sellos.json');
  mkdirSync(dirname(llaves), { recursive: true });
  writeFileSync(llaves, JSON.stringify({ llaves: [LLAVE] }));
  const trabajo = auditoriaDeAnos(join(casa, 'Varemo'), 5, { VAREMO_SELLOS: llaves });
  const ya = new Date().toISOString();
  const registros = {
    auditorias: { actual: trabajo, recientes: [trabajo] },
    primeros_pasos: { bienvenida: ya, completo: ya, cerrado: ya },
    leyes: { eleccion: 'fiscal', estados: [] },
  };
  for (const [cual, dice] of Object.entries(registros))
    writeFileSync(join(datos, `${cual}.json`), JSON.stringify(dice));
  const claude = join(ARMADO, 'programas', 'claude.js');
  chmodSync(claude, 0o755);
  const sinPaginas = ['DIPUTADOS', 'DOF', 'SAT', 'ESTADOS', 'SCJN'].map(sitio => [
    `VAREMO_SITIO_${sitio}`,
    'http://127.0.0.1:9/',
  ]);
  const entorno = {
    HOME: casa,
    // Sin él, cada programa del panel falla y se vuelve a intentar cada minuto.
    VAREMO_PYTHON: buscarPython(process.env.PATH ?? '').completo ?? '',
    VAREMO_CLAUDE: claude,
    VAREMO_FILA: join(casa, 'fila'),
    ...Object.fromEntries(sinPaginas),
  };
  return { datos, entorno };
}

export async function medir({ armarAplicacion }: { armarAplicacion: Armar }): Promise<Medida[]> {
  const ahi = await pantalla();
  if (!ahi) {
    console.log('Sin pantalla (ni Xvfb) no se mide la ventana.');
    return [];
  }
  Object.assign(process.env, ahi.entorno);
  const casa = carpetaPasajera();
  try {
    const { datos, entorno } = compuConSuAuditoria(casa);
    Object.assign(entorno, ahi.entorno);
    const instalada = await instalar(casa, armarAplicacion);

    // La primera vez, los dos arman su perfil: no cuenta.
    await paginaVacia(join(casa, 'vacio'));
    const primera = abrirAplicacion(instalada, datos, entorno);
    await primera.pinto;
    await cerrar(primera.hijo);

    const vacias: number[] = [];
    const nuestras: number[] = [];
    for (let i = 0; i < REPETIDAS; i++) {
      vacias.push(await paginaVacia(join(casa, 'vacio')));
      const { hijo, pinto } = abrirAplicacion(instalada, datos, entorno);
      nuestras.push(await pinto);
      await cerrar(hijo);
    }
    const vacia = enMedio(vacias);

    const { hijo, pinto } = abrirAplicacion(instalada, datos, entorno);
    await pinto;
    await espera(ASIENTA * 1000);
    await lejosDeLaHora();
    const antes = gasto(hijo.pid!);
    await espera(REPOSO * 1000);
    const despues = gasto(hijo.pid!);
    await cerrar(hijo);
    const enReposo = (cual: 'segundos' | 'ventana') =>
      (100 * (despues[cual] - antes[cual])) / REPOSO;

    return [
      {
        nombre: `Del arranque al primer cuadro (página vacía: ${Math.round(vacia)} ms)`,
        valor: enMedio(nuestras),
        limite: vacia * 1.5,
        unidad: 'ms',
      },
      {
        nombre: 'En reposo con una auditoría de cinco años, la aplicación y lo que abrió',
        valor: enReposo('segundos'),
        limite: 0.2,
        unidad: '% de un núcleo',
      },
      {
        nombre: 'En reposo, su ventana',
        valor: enReposo('ventana'),
        limite: 0.5,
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
