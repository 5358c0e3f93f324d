import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { compuDePrueba } from '../../faltas/principal/de-prueba.ts';
import { posponer, vista } from '../comun/vista.ts';
import { disco } from './tema.ts';

const AHORA = Date.parse('2026-10-04T15:00:00Z');

function compu(plataforma: NodeJS.Platform, altas: { prueba?: boolean }[], copias = false) {
  const suya = compuDePrueba(plataforma);
  const abiertas: string[] = [];
  const carpeta = join(suya.raiz, 'vistas');
  if (copias) {
    mkdirSync(join(carpeta, '4f-2026-9a'), { recursive: true });
    writeFileSync(join(carpeta, '4f-2026-9a', 'VISTA.json'), '{}');
  }
  const base = {
    ...suya,
    registro: { auditoriasDeLaCompu: async () => altas.map(alta => ({ trabajo: '/x', alta })) },
    escritorio: { abrirConSuPrograma: async (que: string) => abiertas.push(que) > 0 },
    ahora: () => AHORA,
  } as unknown as Base;
  const { respuestas } = disco({ base, copiasDelDespacho: { carpeta: () => carpeta } }).da;
  return { ...suya, disco: respuestas, abiertas };
}

test('sólo avisa una Mac con datos de clientes y FileVault apagado de verdad', async () => {
  const casos: [string, { prueba?: boolean }[], boolean, string | null, boolean][] = [
    ['echo "FileVault is On."', [{}], false, 'Protegida', false],
    ['echo "FileVault is Off."', [{}], false, 'Sin proteger', true],
    ['echo "FileVault is Off."', [{ prueba: true }], false, 'Sin proteger', false],
    ['echo "FileVault is Off."', [], true, 'Sin proteger', true],
    [
      'echo "FileVault is Off."; echo "Deferred enablement appears active"',
      [{}],
      false,
      null,
      false,
    ],
    ['echo "FileVault is Off."; exit 1', [{}], false, null, false],
  ];
  for (const [dice, altas, copias, pastilla, avisar] of casos) {
    const { disco, programa } = compu('darwin', altas, copias);
    programa('fdesetup', dice);
    const suya = await disco.disco();
    assert.deepEqual([suya?.pastilla ?? null, suya?.avisar ?? false], [pastilla, avisar], dice);
  }
});

test('el aviso se deja para dentro de un mes, y en Windows sólo se dice dónde verlo', async () => {
  const mac = compu('darwin', [{}]);
  mac.programa('fdesetup', 'echo "FileVault is Off."');
  assert.deepEqual(await mac.disco.posponerDisco(), { ok: true, hasta: posponer(AHORA) });
  assert.equal((await mac.disco.disco())?.avisar, false);
  for (const [hasta, avisar] of [
    [posponer(AHORA), false],
    [new Date(AHORA).toISOString(), true],
    ['mañana', true],
  ] as const)
    assert.equal(
      vista('darwin', 'apagado', { guardaDatos: true, hasta, ahora: AHORA })?.avisar,
      avisar,
    );

  const windows = compu('win32', [{}]);
  const suya = await windows.disco.disco();
  assert.deepEqual([suya?.estado, suya?.avisar, suya?.boton], ['windows', false, 'Abrir Cifrado']);
  assert.equal(await windows.disco.abrirDisco(), true);
  assert.deepEqual(windows.abiertas, ['ms-settings:deviceencryption']);
});
