import assert from 'node:assert/strict';
import { mkdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import test from 'node:test';
import { setImmediate as pausa } from 'node:timers/promises';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { nuevaVuelta } from './fuentes.ts';
import { loQueContesta } from './lecturas.ts';

test('un programa corre otra vez cuando cambia algo de lo que él dijo que leyó, o llega lo que buscó', async () => {
  const trabajo = carpetaPasajera();
  const control = join(trabajo, '_control');
  mkdirSync(control);
  const escribir = (nombre: string, dice: string) => writeFileSync(join(control, nombre), dice);
  const como = (nombre: string) => {
    const datos = statSync(join(control, nombre), { throwIfNoEntry: false });
    return datos ? [datos.mtimeMs, datos.size] : null;
  };
  escribir('fechas.json', '1');
  let veces = 0;
  const fuente = loQueContesta(
    {
      anotar: () => {},
      alAcabar: () => {},
      avance: async () => null,
      async programa() {
        const leyo = ['fechas.json', 'sat.json'].map(uno => [join('_control', uno), como(uno)]);
        return { codigo: 0, salida: `${JSON.stringify({ leyo })}\n{"vez": ${++veces}}` };
      },
    },
    ['calendario.py', 'visor'],
  );
  const vez = async () => {
    await fuente(nuevaVuelta(trabajo, puerta));
    for (let i = 0; i < 5; i++) await pausa();
    return (await fuente(nuevaVuelta(trabajo, puerta)))?.vez;
  };
  assert.deepEqual([await vez(), await vez()], [1, 1]);
  escribir('otra.json', 'nadie la lee');
  assert.equal(await vez(), 1);
  escribir('fechas.json', '22');
  assert.equal(await vez(), 2);
  escribir('sat.json', 'ya llegó');
  assert.deepEqual([await vez(), await vez()], [3, 3]);
});
