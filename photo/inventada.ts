// Una auditoría inventada en el disco, de la que contestan los programas de verdad un día fijo. Se borra al acabar.
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ultimoJson } from '../app/cimientos/programas/principal/respuesta.ts';
import type { Marco } from './marco.ts';
import { quitarDeFoto } from './utiles.ts';

export type Contesta = (programa: string, pide: string) => Promise<Record<string, unknown>>;

interface Inventada {
  escribir(registro: string, dicho: object): void;
  contesta: Contesta;
}

export async function enUnaInventada(
  { app }: Pick<Marco, 'app'>,
  hoy: string,
  registros: Readonly<Record<string, object>>,
  pasos: (cual: Inventada) => Promise<unknown>,
): Promise<void> {
  const cwd = mkdtempSync(join(tmpdir(), 'varemo-inventada-'));
  // Nadie selló lo que traen sus registros: sin las llaves de esta compu, vale como está escrito.
  const conEntorno = { VAREMO_SELLOS: join(cwd, 'sellos.json') };
  const escribir = (registro: string, dicho: object) =>
    writeFileSync(join(cwd, '_control', `${registro}.json`), JSON.stringify(dicho, null, 1));
  try {
    mkdirSync(join(cwd, '_control'));
    for (const [registro, dicho] of Object.entries(registros)) escribir(registro, dicho);
    await pasos({
      escribir,
      async contesta(programa, pide) {
        const { salida } = await app.programa(programa, [pide, '--json', '--hoy', hoy], {
          cwd,
          conEntorno,
        });
        const dicho = ultimoJson(salida);
        if (!dicho) throw new Error(`${programa} no contestó: ${salida.slice(-200)}`);
        return dicho as Record<string, unknown>;
      },
    });
  } finally {
    await quitarDeFoto(cwd);
  }
}
