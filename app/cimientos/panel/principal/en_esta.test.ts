/*
 * Checks when a decision is answered: hastaVerse makes the change, then yaSeLee alternates releer
 * with acabe until the program has nothing unread or the rounds run out.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { hastaVerse, yaSeLee } from './en_esta.ts';
import { nuevaVuelta, respuestaDe } from './fuentes.ts';

test('a quien decidió algo se le contesta cuando el panel ya dice cómo quedó, también si quedó igual', async () => {
  let anotado = { chip: 'Por decidir' };
  let seVe: string | null = null;
  const programa = respuestaDe({
    cuando: [async () => anotado],
    async correr() {
      // Read before the pause, so a run already under way answers «Por decidir» even though the
      // decision lands meanwhile.
      const { chip } = anotado;
      await pausa(30);
      return chip;
    },
    alAcabar() {},
  });
  const releer = async () => {
    seVe = await programa(nuevaVuelta('/a', puerta));
  };
  const decidir = hastaVerse(
    async () => {
      // A new object every time: respuestaDe compares with Object.is, so the second pass runs the
      // program again though the chip is equal.
      anotado = { chip: 'No lleva' };
      return { dicho: {} };
    },
    yaSeLee({ releer }, programa),
  );
  // El que ya corría leyó lo de antes.
  await releer();
  const desde = performance.now();
  for (const _ of ['otra cosa', 'lo mismo']) {
    await decidir({}, 'calidad.py', []);
    assert.equal(seVe, 'No lleva');
  }
  assert.ok(performance.now() - desde < 4000, 'no espera a que cambie lo que no va a cambiar');
});

test('no se espera a que alguien lea lo de una auditoría que ya se quitó de la lista', async () => {
  let vueltas = 0;
  const releer = async () => void vueltas++;
  // Here acabe stays true for 50 rounds; the cap of three ends it.
  await yaSeLee({ releer }, { acabe: async () => vueltas < 50 })();
  assert.ok(vueltas < 50);
});
