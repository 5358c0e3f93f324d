import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contactos } from './contactos.ts';
import { type Hallazgos, NADA } from './hallazgos.ts';
import { type FotoTomada, resumen } from './resumen.ts';

const foto = (nombre: string, hallazgos: Partial<Hallazgos> = {}): FotoTomada => ({
  nombre,
  cielo: 'dia',
  hallazgos: { ...NADA, ...hallazgos },
});
const PARTIDA = 'una pastilla partida en 2 renglones: «12 por hacer»';
const A_MANO = 'un rótulo en negritas, puesto a mano, más grande que su texto: «Listo:»';

const FOTOS = [
  foto('panel', { vacios: ['undefined'], forma: [A_MANO], colores: [['por hacer', 'gris']] }),
  foto('chat', { forma: [PARTIDA], colores: [['listo', 'verde']] }),
  // Otra vez la misma foto: sólo cambia lo que halló.
  foto('panel', { crudos: ['en_fila'], forma: [PARTIDA], colores: [['por hacer', 'amarillo']] }),
  foto('hoja', { vacios: ['NaN', 'null'], mac: ['Finder'] }),
];

test('el resumen dice cada falla con su foto, y lo repetido una sola vez', () => {
  const renglones = resumen({ fotos: FOTOS, cuantas: 3, enWindows: false });
  const uno = (etiqueta: string) => renglones.filter(r => r.startsWith(`[${etiqueta}] `));
  assert.deepEqual(uno('estados'), [
    '[estados] FALLA ningún estado interno en lo que se ve: panel (en_fila)',
  ]);
  assert.deepEqual(uno('vacios'), [
    '[vacios] FALLA ningún «null» ni «undefined» suelto en lo que se ve: panel (undefined); hoja (NaN, null)',
  ]);
  assert.deepEqual(uno('forma-visto'), [
    `[forma-visto] panel: ${A_MANO}`,
    `[forma-visto] chat: ${PARTIDA}`,
  ]);
  assert.match(uno('forma')[0]!, new RegExp(`^\\[forma\\] FALLA .*: chat \\(${PARTIDA}\\)$`));
  assert.deepEqual(uno('colores-visto'), [
    '[colores-visto] “por hacer”: gris, en panel; amarillo, en panel',
  ]);
  assert.match(uno('colores')[0]!, /^\[colores\] FALLA /);
  // Otra palabra, sólo donde se trabaja un papel.
  const deColores = (...nombres: string[]) =>
    resumen({
      fotos: nombres.map((nombre, i) => foto(nombre, { colores: [['falta', `color ${i}`]] })),
      cuantas: 2,
      enWindows: false,
    }).find(una => una.startsWith('[colores] '))!;
  assert.match(deColores('aprobar', 'q1-avance'), /FALLA .*“falta”: color 0, en aprobar; color 1/);
  assert.match(deColores('aprobar', 'calendario'), /^\[colores\] OK /);
  assert.match(uno('nombres')[0]!, /^\[nombres\] OK {4}.* \(3 fotos\)$/);
  assert.deepEqual(uno('windows'), []);
  assert.match(resumen({ fotos: FOTOS, cuantas: 3, enWindows: true }).at(-1)!, /hoja \(Finder\)$/);
});

test('la hoja de contactos pone lo hallado junto a su foto, escrito tal cual', () => {
  const hoja = contactos([
    { escena: 'x', ms: 1, renglones: [], fotos: [foto('a', { vacios: ['<b>'] })] },
  ]);
  assert.match(hoja, /<img src="dia-a\.png".*&lt;b&gt;/);
});
