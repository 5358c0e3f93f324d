/*
 * Runs one sequence of calls over a single data folder, so each step depends on the ids that
 * earlier ones left recorded, and the collected notices are checked by position.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from './archivos.ts';
import { crearNoSeAplico } from './no_se_aplico.ts';

test('lo que no se aplicó se avisa una vez, también al abrir otra vez; lo de antes no es noticia', async () => {
  const datos = carpetaPasajera();
  const avisos: string[] = [];
  const notificar = async ({ titulo, texto }: { titulo: string; texto: string }) =>
    void avisos.push(`${titulo} | ${texto}`);
  const abrir = () => crearNoSeAplico({ cual: 'prueba', datos, notificar });
  const una = (id: string) => ({
    id,
    que: `“Así” en ${id}`,
    auditoria: 'Añil, 2026',
    porque: 'Ya la decidió Ana',
  });
  const decir = abrir();
  // With no record yet, P1 is remembered without a notice.
  await decir([una('P1')]);
  await decir([una('P1'), una('P2')]);
  await Promise.all([decir([una('P2')]), decir([una('P2')])]);
  // A new instance over the same folder reads the ids already recorded, so it stays silent.
  await abrir()([una('P1'), una('P2')]);
  assert.deepEqual(avisos, ['No se aplicó: “Así” en P2 | Añil, 2026: Ya la decidió Ana.']);
  await decir([una('P3'), una('P4')]);
  assert.equal(avisos[1], 'No se aplicaron 2 cosas que decidiste | “Así” en P3 y “Así” en P4.');
  const aprobar = ['Bancos', 'Caja'].map(papel => ({ ...una(papel), que: `Aprobar “${papel}”` }));
  await decir(aprobar);
  assert.match(avisos[2]!, /\| Aprobar “Bancos” y aprobar “Caja”\.$/);
  // Dos auditorías tienen cada una su P5; lo mismo, decidido en dos compus, se dice una vez.
  const p5 = una('P5');
  // Three new ids become two things: the first two share audit and wording, while the third
  // differs in audit, which also makes each name its audit in parentheses.
  await decir([p5, { ...p5, id: 'otra vez' }, { ...p5, id: 'de otra', auditoria: 'Cobre, 2026' }]);
  assert.match(
    avisos[3]!,
    /2 cosas .*\| “Así” en P5 \(Añil, 2026\) y “Así” en P5 \(Cobre, 2026\)\.$/,
  );
});
