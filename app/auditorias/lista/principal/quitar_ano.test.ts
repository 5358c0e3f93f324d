import assert from 'node:assert/strict';
import { test } from 'node:test';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearQuitarAno } from './quitar_ano.ts';

test('sale el año que se pidió; si era el único, toda la auditoría, y si se trabaja en ella, nada', async () => {
  const hecho: string[] = [];
  let trabajando = false;
  let salida = '';
  let sigue = true;
  let aparte: Record<string, string[]> = { 2026: ['Ana'] };
  const { quitarAno } = crearQuitarAno({
    async programa(_, args) {
      hecho.push(args.join(' '));
      return { codigo: 0, salida };
    },
    trabaja: () => trabajando,
    quitarAuditoria: trabajo => hecho.push(`toda ${trabajo}`),
    avisarAuditorias: () => {},
    async anunciarAuditorias() {
      hecho.push('anunciar');
      if (!sigue) aparte = {};
    },
    laLlevanAparte: () => aparte,
    anotar: () => {},
  });
  const pedir = () => enElAno('/v/a', '2026', () => quitarAno(comoTrabajo('/v/a')));
  const QUITAR = 'quitar --ejercicio 2026';
  const SE_TRABAJA = { error: 'Se está trabajando en ella: quítala cuando termine.' };
  for (const [trabaja, dicho, sale, ...pasos] of [
    [true, '{"ocupada":true}', SE_TRABAJA, `${QUITAR} --trabaja --json`],
    [false, 'Traceback', { error: 'No se pudo quitar: inténtalo otra vez.' }, `${QUITAR} --json`],
    [false, '{"entera":false}', { ok: true }, `${QUITAR} --json`, 'anunciar'],
    [false, '{"entera":true}', { ok: true }, `${QUITAR} --json`, 'toda /v/a', 'anunciar'],
  ] as const) {
    [trabajando, salida] = [trabaja, dicho];
    assert.deepEqual(await pedir(), sale);
    assert.deepEqual(hecho.splice(0), ['anunciar', ...pasos]);
  }
  // La otra se quitó mientras aquí todavía se leía que la llevan.
  sigue = false;
  assert.deepEqual(await pedir(), {
    error: 'Ya nadie más lleva a este cliente: la tuya se queda en la lista.',
  });
  assert.deepEqual(hecho, ['anunciar']);
});
