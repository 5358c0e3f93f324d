import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { userInfo } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { armarCasa, sistemaDePrueba } from '../../app/asistente/sesiones/principal/de-prueba.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { encontrarse } from './encuentro.ts';
import { enPagina } from './pagina.ts';
import { crearRecorte } from './recorte.ts';

test('lo que se manda no trae la cuenta, el nombre ni las carpetas de nadie', () => {
  const recortar = crearRecorte({ '/home/ana': '/casa', '/home/ana/Cliente [1]': '/auditoria' }, [
    'Ana Robles-Díaz',
  ]);
  assert.deepEqual(
    recortar({
      cwd: '/home/ana/Cliente [1]/_control',
      organizationName: 'Despacho',
      tools: ['Read', 'mcp__cliente__leer'],
      mcp_servers: [{ name: 'cliente' }, { name: 'plugin:varemo:reglas' }],
      slash_commands: ['del-cliente'],
      texto: ['Esta semana, Ana (ana.r@despacho.mx): -home-ana-x', 3],
    }),
    {
      cwd: '/auditoria/_control',
      organizationName: '…',
      tools: ['Read', 'de la persona'],
      mcp_servers: ['de la persona', { name: 'plugin:varemo:reglas' }],
      slash_commands: 1,
      texto: ['Esta semana, alguien (alguien@correo): -casa-x', 3],
    },
  );
});

test('el primer encuentro dice qué hace y qué no quien contesta, y sólo eso', {
  skip: process.platform !== 'linux',
}, async () => {
  const casa = await armarCasa();
  const { entorno } = sistemaDePrueba(casa);
  const administrada = join(casa.raiz, 'administrada');
  mkdirSync(administrada);
  const permissions = { blockReadsOutsideWorkingDirectories: true };
  writeFileSync(join(administrada, 'managed-settings.json'), JSON.stringify({ permissions }));
  const oauthAccount = { emailAddress: 'ana@despacho.mx', displayName: 'Ana Robles' };
  mkdirSync(entorno.CLAUDE_CONFIG_DIR!, { recursive: true });
  writeFileSync(
    join(entorno.CLAUDE_CONFIG_DIR!, '.claude.json'),
    JSON.stringify({ oauthAccount, mcpServers: { cliente: {} } }),
  );

  for (const [cambios, mal] of [
    [{}, []],
    [{ VAREMO_SUPLENTE_CUENTA: 'ninguna' }, ['Tu cuenta puede trabajar']],
    [{ VAREMO_SUPLENTE_FALLA: 'sin_ganchos' }, ['Corre los candados que cuidan qué abre']],
    [{ VAREMO_SUPLENTE_VERSION: '2.1.298' }, ['Es de una versión que Varemo cuida completa']],
    [{ VAREMO_SUPLENTE_FALLA: 'retomar' }, ['Continúa otro día una plática']],
    [
      { VAREMO_CLAUDE_ADMINISTRADO: administrada },
      ['Encuentra, lee y cambia una nota de la auditoría'],
    ],
  ] as const) {
    const encuentro = await encontrarse({ ...entorno, ...cambios });
    const { suplente, hallado, contado } = encuentro;
    assert.equal(suplente, true);
    const fallan = hallado.filter(uno => uno.bien === false);
    assert.deepEqual(
      fallan.map(uno => uno.que),
      mal,
      JSON.stringify(fallan),
    );
    const pagina = enPagina(encuentro, 'contado.jsonl');
    assert.equal(pagina.includes('No funciona'), mal.length > 0);
    assert.ok(contado.includes('"init"'));
    for (const suyo of [casa.raiz, RAIZ, 'Prueba [2026]', ...Object.values(oauthAccount)])
      assert.ok(!contado.includes(suyo), suyo);
    if (userInfo().username !== 'root') assert.ok(!contado.includes(userInfo().username));
    // Sin nada raro, tampoco queda nada sin saberse.
    if (Object.keys(cambios).length === 0)
      assert.deepEqual(
        hallado.filter(uno => uno.bien === null),
        [],
      );
  }
});
