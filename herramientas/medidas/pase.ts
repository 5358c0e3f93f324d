// El pase de cada minuto con 500 papeles en la fila, junto a lo que tarda Python en abrir y cerrar.
import { spawnSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { leerSistema } from '../../app/cimientos/nucleo/principal/sistema.ts';
import { elegirInterprete } from '../../app/cimientos/programas/principal/interprete.ts';
import type { Medida } from '../medida.ts';

const PAPELES = 500;
/** Cuenta la mejor: lo que tarda de más una vez es de la compu. */
const VECES = 15;

function armarFila(): string {
  const casa = carpetaPasajera();
  const fila = join(casa, 'fila');
  const trabajo = join(casa, 'trabajo');
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  mkdirSync(fila);
  // Sin internet no arranca ninguno: sólo se mide el pase.
  writeFileSync(join(fila, 'compu.json'), JSON.stringify({ tope: 4, sin_internet: true }));
  for (let n = 0; n < PAPELES; n++) {
    const desde = new Date(Date.UTC(2026, 9, 9, 18, 0, n)).toISOString();
    const entrada = {
      id: `20261009-180000-${n}`,
      estado: 'en_fila',
      papel: `Papel ${n}`,
      rubro: '500',
      ejercicio: '2026',
      trabajo,
      desde,
      en_fila_desde: desde,
      esfuerzo_pedido: 'max',
      entorno: { CLAUDE_CONFIG_DIR: join(casa, 'claude') },
    };
    writeFileSync(join(fila, `papel-${n}.json`), JSON.stringify(entrada, null, 1));
  }
  return fila;
}

export function medir(): Medida[] {
  const { PYTHON, PYTHON_ENTORNO } = elegirInterprete(leerSistema(''));
  const env = { ...process.env, ...PYTHON_ENTORNO, VAREMO_FILA: armarFila() };
  const correr = (...args: string[]) => {
    const inicio = performance.now();
    const { status, stdout } = spawnSync(PYTHON!, args, { env, encoding: 'utf8' });
    if (status !== 0) throw new Error('El pase de la fila falló.');
    return { tardo: performance.now() - inicio, stdout };
  };
  const pase = () => correr(join(RAIZ, 'plugin/programas/fila.py'), 'despachar', '--json');
  // El primero dice en cada papel por qué espera; los demás ya no cambian nada.
  const { esperan } = JSON.parse(pase().stdout);
  if (esperan.length !== PAPELES) throw new Error('El pase no vio todos los papeles.');
  const pases: number[] = [];
  const vacios: number[] = [];
  // Por turnos, para que lo que pase en la compu les toque a los dos.
  for (let vez = 0; vez < VECES; vez++) {
    pases.push(pase().tardo);
    vacios.push(correr('-c', 'pass').tardo);
  }
  return [
    {
      nombre: `Un pase de la fila con ${PAPELES} papeles (Python solo: ${Math.min(...vacios).toFixed(0)} ms)`,
      valor: Math.min(...pases),
      limite: 100,
      unidad: 'ms',
    },
  ];
}
