/*
 * Checks with real files in a temporary folder when a program runs again. The fake programs report
 * the date and size of what they read, and later rounds compare that with the disk; counting the
 * runs shows which changes matter.
 */
import assert from 'node:assert/strict';
import { mkdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import test from 'node:test';
import { setImmediate as pausa } from 'node:timers/promises';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { nuevaVuelta, respuestaDe } from './fuentes.ts';
import { cadaRato, loQueContesta } from './lecturas.ts';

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
        // La copia que todavía no se hace no detiene a lo demás.
        leyo.push([join(trabajo, 'sin copia', '_control', 'estado.json'), null]);
        // The list goes on its own line ahead of the answer, where loQueLeyo looks for it.
        return { codigo: 0, salida: `${JSON.stringify({ leyo })}\n{"vez": ${++veces}}` };
      },
    },
    ['calendario.py', 'visor'],
  );
  const vez = async () => {
    // The first round only starts the run; the second, with a new Vuelta because answers are
    // cached per Vuelta, picks up its result.
    await fuente(nuevaVuelta(trabajo, puerta));
    for (let i = 0; i < 5; i++) await pausa();
    return (await fuente(nuevaVuelta(trabajo, puerta)))?.vez;
  };
  assert.deepEqual([await vez(), await vez()], [1, 1]);
  escribir('otra.json', 'nadie la lee');
  assert.equal(await vez(), 1);
  // One byte becomes two, so the change shows even if the file's date barely moves.
  escribir('fechas.json', '22');
  assert.equal(await vez(), 2);
  // It was reported as null, that is, looked for and absent; appearing counts as a change.
  escribir('sat.json', 'ya llegó');
  assert.deepEqual([await vez(), await vez()], [3, 3]);
});

test('lo que se revisa cada rato no corre si nada de lo que leyó cambió; cada hora, de todos modos', async t => {
  const MINUTO = 60_000;
  // Exactly on the hour, so the five steps of six minutes add up to 30 and stay within it.
  let hora = 1_000 * 60 * MINUTO;
  t.mock.method(Date, 'now', () => hora);
  const trabajo = carpetaPasajera();
  const papel = join(trabajo, 'Bancos.xlsx');
  writeFileSync(papel, '1');
  let veces = 0;
  const revision = cadaRato(async () => {
    const { mtimeMs, size } = statSync(papel);
    veces++;
    return { codigo: 0, salida: JSON.stringify({ leyo: [['Bancos.xlsx', [mtimeMs, size]]] }) };
  });
  const fuente = respuestaDe({
    cuando: [revision.cuando],
    correr: async cwd => (await revision.programa('avance.py', ['cambiados'], { cwd })).codigo,
    alAcabar: () => {},
  });
  // Six minutes always lands in another five-minute slot, so cuando checks the files again.
  const tras = async (minutos: number) => {
    hora += minutos * MINUTO;
    await fuente(nuevaVuelta(trabajo, puerta));
    for (let i = 0; i < 5; i++) await pausa();
    return veces;
  };
  assert.deepEqual([await tras(0), await tras(6), await tras(6)], [1, 1, 1]);
  writeFileSync(papel, '22');
  assert.deepEqual([await tras(6), await tras(6), await tras(6)], [2, 2, 2]);
  // Thirty more minutes reach the next hour: it runs with the file untouched, and six minutes
  // later it doesn't.
  assert.deepEqual([await tras(30), await tras(6)], [3, 3]);
});
