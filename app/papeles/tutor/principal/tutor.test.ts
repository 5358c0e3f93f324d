import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { crearTutor } from './crear.ts';
import { crearMandar } from './mandar.ts';

const cual = { trabajo: comoTrabajo('/a'), rubro: '500', papel: 'Bancos', quien: ' Ana \n' };

test('cada quien lo apaga para sí, también sin internet; sin su candado no está', async () => {
  const [datos, recursos] = [carpetaPasajera(), carpetaPasajera()];
  mkdirSync(join(recursos, 'plugin'));
  let yo: Partial<WhoAmI> | null = { personaId: 'p1', nombre: 'Ana López' };
  const corridos: string[][] = [];
  const crear = () =>
    crearTutor({
      datos,
      sistema: { recursos },
      conocida: (una: unknown): una is Trabajo => una === '/a',
      yo: () => yo,
      persona: async () => '',
      async programa(nombre: string, args: string[]) {
        corridos.push([nombre, ...args]);
        return { codigo: 0, salida: JSON.stringify({ hay: true, ok: true }) };
      },
    } as unknown as Parameters<typeof crearTutor>[0]).respuestas;
  let tutor = crear();
  assert.deepEqual(await tutor.tutorAjuste(), { candado: true, prendido: true });
  assert.deepEqual(await tutor.tutorDelPapel(cual), { hay: true, ok: true });
  assert.deepEqual(corridos.pop()?.slice(2, 6), [
    '--rubro=500',
    '--papel=Bancos',
    '--quien=Ana López',
    '--persona=p1',
  ]);
  await tutor.tutorCambiar({ prendido: false });
  yo = null;
  tutor = crear();
  assert.deepEqual(await tutor.tutorDelPapel(cual), { hay: false, prendido: true, apagado: true });
  yo = { personaId: 'p2', nombre: null };
  assert.equal((await tutor.tutorAjuste()).prendido, true);
  await tutor.tutorContestar({ ...cual, pregunta: 'q', opcion: null });
  assert.ok(corridos.at(-1)!.includes('--salto') && corridos.at(-1)!.includes('--quien=Ana'));
  assert.deepEqual(JSON.parse(readFileSync(join(datos, 'tutor.json'), 'utf8')), {
    personas: { p1: false },
    ultima: 'p2',
  });
  assert.ok(
    'error' in
      (await tutor.tutorContestar({
        ...cual,
        trabajo: comoTrabajo('/b'),
        pregunta: 'q',
        opcion: 1,
      })),
  );
  writeFileSync(join(recursos, 'plugin/candados.json'), '{"tutor": {"prendida": false}}');
  assert.equal((await tutor.tutorAjuste()).candado, false);
  for (const dicho of [
    await tutor.tutorCambiar({ prendido: true }),
    await tutor.tutorContestar({ ...cual, pregunta: 'q', opcion: 1 }),
  ])
    assert.deepEqual(dicho, { error: 'Esta versión no trae el modo tutor.' });
});

test('lo contestado llega a la nube de 50 en 50 y una sola vez; lo que falla espera', async t => {
  t.mock.method(Date, 'now', () => 1_000_000_000);
  let faltan = Array.from({ length: 120 }, (_, n) => ({ id: `T${n}`, resultado: 'acerto' }));
  const llegaron: number[] = [];
  let recibe: boolean[] = [];
  const mandarTutor = crearMandar({
    persona: async () => 'p1',
    async programa(_, [que, ids]) {
      if (que === 'mandadas') {
        const ya = ids!.replace('--ids=', '').split(',');
        faltan = faltan.filter(({ id }) => !ya.includes(id));
      }
      return { codigo: 0, salida: JSON.stringify({ respuestas: faltan }) };
    },
    async mandar({ respuestas }) {
      assert.ok(respuestas.every(una => !('id' in una)));
      llegaron.push(respuestas.length);
      return { ok: recibe.shift() ?? false };
    },
  });
  recibe = [true, false];
  await mandarTutor('/a');
  assert.deepEqual([llegaron.splice(0), faltan.length], [[50, 50], 70]);
  // Otra vuelta pronto no sale; al contestar sí, y las que se piden juntas no se repiten.
  await mandarTutor('/a');
  assert.deepEqual(llegaron, []);
  recibe = [true, true, true];
  await Promise.all([mandarTutor('/a', true), mandarTutor('/a', true), mandarTutor('/a')]);
  assert.deepEqual([llegaron, faltan.length], [[50, 20], 0]);
});
