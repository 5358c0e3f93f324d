// Las copias de las carpetas del cliente, junto a lo que tarda el sistema en lo mismo: la primera, de 1 GB en
// 20,000 archivos, contra `cp -r`, y una sin novedades contra sólo recorrer la carpeta.
import { spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import {
  comparar,
  gasta,
  HACER,
  PYTHON,
  PYTHON_ENTORNO,
  python,
  RECORRER,
  tarda,
} from '../carpeta_grande.ts';
import type { Medida } from '../medida.ts';

const PROGRAMAS = join(RAIZ, 'plugin/programas');

/** Lo recién copiado se mira uno por uno; al rato ya no, y así es casi siempre. */
const AL_RATO = `
import runpy, sys
sys.argv = sys.argv[1:]
sys.path.insert(0, ${JSON.stringify(PROGRAMAS)})
import comun
from auditorias.copias import visto
visto.ASENTADO = 0
runpy.run_path(sys.argv[0], run_name="__main__")`;

/** Lo más que el proceso principal deja de contestar mientras sigue el avance de una copia. */
async function loMasQueSeDetiene(args: readonly string[], cwd: string): Promise<number> {
  const { porRenglones } = await import('../../app/cimientos/programas/principal/renglones.ts');
  const { avanceVacio, leerRenglon } = await import('../../app/auditorias/copias/comun/avance.ts');
  const va = avanceVacio();
  const hijo = spawn(PYTHON, args, { cwd, env: { ...process.env, ...PYTHON_ENTORNO } });
  porRenglones(hijo.stdout, renglon => leerRenglon(renglon, va));
  let peor = 0;
  let antes = performance.now();
  const reloj = setInterval(() => {
    const ahora = performance.now();
    peor = Math.max(peor, ahora - antes - 5);
    antes = ahora;
  }, 5);
  await new Promise(listo => hijo.once('close', listo));
  clearInterval(reloj);
  return peor;
}

export async function medir(): Promise<Medida[]> {
  const casa = mkdtempSync(join(tmpdir(), 'varemo-copias-'));
  try {
    const [cliente, equipo, trabajo] = ['cliente', 'equipo', 'Varemo/ACME'].map(n => join(casa, n));
    for (const carpeta of [cliente, equipo]) mkdirSync(carpeta!);
    python(['-c', HACER, cliente!]);
    const datos = { empresa: 'ACME', ejercicio: '2026', cliente, equipo, trabajo };
    const alta = Object.entries(datos).flatMap(([campo, valor]) => [`--${campo}`, valor!]);
    python([join(PROGRAMAS, 'alta.py'), 'guardar', '--json', ...alta]);
    const copiar = [join(PROGRAMAS, 'espejo_carpeta.py'), 'cliente', '--json'];
    const borrar = (carpeta: string) => rmSync(carpeta, { recursive: true, force: true });

    const [primera, cp] = comparar(
      () => {
        borrar(`${trabajo} (espejos)`);
        return gasta(PYTHON, copiar, trabajo);
      },
      () => {
        borrar(join(casa, 'cp'));
        return gasta('cp', ['-r', cliente!, join(casa, 'cp')]);
      },
    );
    python(['-c', AL_RATO, ...copiar], trabajo);
    const [sinNovedades, recorrer] = comparar(
      () => tarda(() => python(copiar, trabajo)),
      () => tarda(() => python(['-c', RECORRER, cliente!])),
    );
    borrar(`${trabajo} (espejos)`);
    const detenida = await loMasQueSeDetiene(copiar, trabajo!);
    return [
      {
        nombre: `Primera copia de 1 GB en 20,000 archivos, procesador (cp -r: ${Math.round(cp)} ms)`,
        valor: primera,
        limite: cp * 1.5,
        unidad: 'ms',
      },
      {
        nombre: `Copia sin novedades (recorrer la carpeta: ${Math.round(recorrer)} ms)`,
        valor: sinNovedades,
        limite: recorrer * 2,
        unidad: 'ms',
      },
      {
        nombre: 'Lo más que la aplicación se detiene mientras copia',
        valor: detenida,
        limite: 50,
        unidad: 'ms',
      },
    ];
  } finally {
    rmSync(casa, { recursive: true, force: true });
  }
}
