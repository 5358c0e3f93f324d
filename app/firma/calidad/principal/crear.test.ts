import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { MomentoJunta } from '../comun/puente.ts';
import { crearCalidadDelEncargo } from './crear.ts';

test('al programa le llega lo que escribió la persona, cada cosa en su opción; lo que no existe, no', async () => {
  const corridos: string[][] = [];
  const avisadas: string[] = [];
  const { calidadDecidir, calidadEquipo, calidadJunta, calidadRevisar } = crearCalidadDelEncargo({
    async enEsta(_, programa, args) {
      corridos.push([programa, ...args]);
      return { dicho: {} };
    },
    socios: async () => ({ lista: [] }),
    avisarAlRevisor: trabajo => avisadas.push(trabajo),
    copiaApagada: () => true,
  });
  const en = { trabajo: '/a' as Trabajo, ejercicio: '2026', vio: '9f' };
  const decision = { ...en, revisor: 'p2', razon: '--lleva=no\n' };
  // The casts let values outside the type through, as a caller across the bridge could send them.
  // Both bad requests must end before anything runs or anyone is notified.
  assert.ok('error' in (await calidadDecidir({ ...decision, lleva: '--x' as 'si' })));
  const junta = { ...en, asistieron: 'Ana', minuta: `Uno\n\n${'x'.repeat(4000)}`, quien: ' ' };
  assert.ok('error' in (await calidadJunta({ ...junta, momento: 'otra' as MomentoJunta })));
  assert.deepEqual([corridos, avisadas], [[], []]);

  const no = await calidadDecidir({ ...decision, lleva: 'no' });
  await calidadRevisar({ ...en, punto: 'riesgos', nota: ' \n' });
  await calidadEquipo({ ...en, razon: 'Sí', desde: 2019 });
  await calidadJunta({ ...junta, momento: 'riesgos' });
  const [decidio, reviso, confirmo, anoto] = corridos.map(uno => uno.slice(1));
  const fin = ['--vio=9f', '--ejercicio=2026'];
  // Sin revisión no va quién la revisa, aunque antes se haya escogido.
  assert.deepEqual(decidio, ['decidir', '--lleva=no', '--razon=--lleva=no', ...fin]);
  // The note was only a space and a line break, so it ends up as null and its option is missing.
  assert.deepEqual(reviso, ['revisar', '--punto=riesgos', ...fin]);
  assert.deepEqual(confirmo, ['equipo', '--desde=2019', '--razon=Sí', ...fin]);
  // The minutes were 5 + 4000 characters and are cut to 3000, with their line breaks kept.
  assert.equal(anoto![3]!.length, '--minuta='.length + 3000);
  assert.match(anoto![3]!, /=Uno\n\nx/);
  assert.equal(anoto![4], '--quien=Alguien del equipo');
  // Four calls succeeded, but only the decision notifies.
  assert.deepEqual(avisadas, ['/a']);

  // Quien la revisa sólo la ve en su copia.
  const si = await calidadDecidir({ ...decision, lleva: 'si' });
  assert.deepEqual(
    [no, si].map(dicho => 'ok' in dicho && /copia .* apagada/.test(dicho.mensaje)),
    [false, true],
  );
});
