// La puerta de las carpetas: lo que cuesta mirar una auditoría grande en la que nada cambió, y lo que
// tarda en contestar una buena cuando diez se quedan calladas.
import { execFileSync } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as espera } from 'node:timers/promises';
import { puerta } from '../../app/cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { enMedio, type Medida } from '../medida.ts';

const PAPELES = 400;
const CORRIDAS = 3000;
const VUELTAS = 15;
const CADA = 2000;
const AYER = new Date(Date.now() - 24 * 60 * 60_000);

/** Los milisegundos de procesador de este proceso. */
function propios(): number {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
}

/** Los de sus lectores. */
function deLosLectores(): number {
  let total = 0;
  for (const pid of readdirSync('/proc').filter(uno => /^\d+$/.test(uno)))
    try {
      const campos = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]!.split(' ');
      if (Number(campos[1]) !== process.pid) continue;
      if (!readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes('lector.js')) continue;
      total += (Number(campos[11]) + Number(campos[12])) * 10;
    } catch {
      // Acabó mientras se miraba.
    }
  return total;
}

function auditoria(casa: string, nombre: string): string {
  const control = join(casa, nombre, '_control');
  mkdirSync(control, { recursive: true });
  return join(control, 'alta.json');
}

export async function medir(): Promise<Medida[]> {
  if (process.platform !== 'linux') return [];
  const casa = carpetaPasajera();
  const carpetas = [
    [join(casa, 'Grande', 'Papeles'), PAPELES],
    [join(casa, 'Grande', '_control', 'corridas'), CORRIDAS],
  ] as const;
  for (const [carpeta, cuantos] of carpetas) {
    mkdirSync(carpeta, { recursive: true });
    for (let n = 0; n < cuantos; n++) {
      const ruta = join(carpeta, `${n}.json`);
      writeFileSync(ruta, '{}');
      // Casi todo es de otros días.
      if (n % 100 > 0) utimesSync(ruta, AYER, AYER);
    }
  }
  const pasada = () => Promise.all(carpetas.map(([carpeta]) => puerta.listar(carpeta)));
  for (let vez = 0; vez < 20; vez++) await pasada();

  // Lo mejor que da esta compu: preguntarle al sistema por cada archivo, y nada más.
  const minimos: number[] = [];
  for (let vez = 0; vez < VUELTAS; vez++) {
    const antes = propios();
    for (const [carpeta] of carpetas)
      for (const nombre of readdirSync(carpeta)) statSync(join(carpeta, nombre));
    minimos.push(propios() - antes);
  }
  const minimo = (100 * enMedio(minimos)) / CADA;

  let gasto = -deLosLectores();
  for (let vez = 0; vez < VUELTAS; vez++) {
    // Sin lo que pasa mientras se espera: con quien arma las medidas también se habla cada segundo.
    const antes = propios();
    await pasada();
    gasto += propios() - antes;
    await espera(CADA);
  }
  gasto += deLosLectores();
  const reposo = (100 * gasto) / (VUELTAS * CADA);

  const buena = auditoria(casa, 'Buena');
  writeFileSync(buena, '{}');
  const calladas = Array.from({ length: 10 }, (_, n) => auditoria(casa, `Callada ${n}`));
  for (const alta of calladas) execFileSync('mkfifo', [alta]);
  const fallan = Promise.allSettled(calladas.map(puerta.leer));
  const desde = performance.now();
  await puerta.leer(buena);
  const tardo = performance.now() - desde;
  await fallan;
  return [
    {
      nombre: `Mirar cada 2 s una auditoría de ${PAPELES} papeles y ${CORRIDAS} corridas sin cambios (sólo preguntar por ellos: ${minimo.toFixed(2)} %)`,
      valor: reposo,
      limite: 1,
      unidad: '% de un núcleo',
    },
    {
      nombre: 'Leer de una auditoría buena mientras diez no contestan',
      valor: tardo,
      limite: 1500,
      unidad: 'ms',
    },
  ];
}
