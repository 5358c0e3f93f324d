// El respaldo de una auditoría, junto a lo que tarda el sistema en lo mismo: el primero, de 1 GB en 20,000
// archivos, contra `tar` con el puro cifrado, y uno sin novedades contra sólo recorrer la carpeta.
import { randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { comparar, gasta, HACER, PYTHON, python, RECORRER } from '../carpeta_grande.ts';
import type { Medida } from '../medida.ts';

const PROGRAMA = join(RAIZ, 'plugin/programas/respaldo.py');
const TAR = 'tar -C "$1" -cf - . | openssl enc -aes-256-ctr -K "$3" -iv "$4" > "$2"';
const SEGUNDO = new Int32Array(new SharedArrayBuffer(4));

export async function medir(): Promise<Medida[]> {
  const casa = mkdtempSync(join(tmpdir(), 'varemo-respaldos-'));
  const [trabajo, destino, memoria] = ['ACME', 'otro disco', 'memoria'].map(n => join(casa, n));
  const borrar = (carpeta: string) => rmSync(carpeta, { recursive: true, force: true });
  try {
    mkdirSync(join(trabajo!, '_control'), { recursive: true });
    writeFileSync(join(trabajo!, '_control/alta.json'), '{"empresa": "ACME", "ejercicios": {}}');
    const nube = {
      url: 'https://nube.mx',
      licencia: `varemo_medida.${randomBytes(24).toString('hex')}`,
    };
    writeFileSync(join(casa, 'nube.json'), JSON.stringify(nube));
    python(['-c', HACER, trabajo!]);
    Object.assign(process.env, { VAREMO_NUBE: join(casa, 'nube.json'), VAREMO_RESPALDOS: memoria });
    const elegir = () => {
      for (const carpeta of [destino!, memoria!]) borrar(carpeta);
      mkdirSync(destino!);
      python([PROGRAMA, 'destino', '--elegir', destino!, '--json']);
    };
    const respaldar = [PROGRAMA, 'respaldar', '--forzar', '--json', '--trabajo', trabajo!];

    const [primero, tar] = comparar(
      () => {
        elegir();
        return gasta(PYTHON, respaldar);
      },
      () => {
        const llaves = [32, 16].map(mide => randomBytes(mide).toString('hex'));
        return gasta('bash', ['-c', TAR, 'tar', trabajo!, join(casa, 'tar'), ...llaves]);
      },
    );
    // Lo recién cambiado se lee otra vez; al rato ya no, y así es casi siempre.
    Atomics.wait(SEGUNDO, 0, 0, 2500);
    python(respaldar);
    const [sinNovedades, recorrer] = comparar(
      () => gasta(PYTHON, respaldar),
      () => gasta(PYTHON, ['-c', RECORRER, trabajo!]),
    );
    return [
      {
        nombre: `Primer respaldo de 1 GB en 20,000 archivos, procesador (tar cifrado: ${Math.round(tar)} ms)`,
        valor: primero,
        limite: tar * 2,
        unidad: 'ms',
      },
      {
        nombre: `Respaldo sin novedades, procesador (recorrer la carpeta: ${Math.round(recorrer)} ms)`,
        valor: sinNovedades,
        limite: recorrer * 2,
        unidad: 'ms',
      },
    ];
  } finally {
    borrar(casa);
  }
}
